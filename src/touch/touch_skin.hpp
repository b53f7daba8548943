// Touch skins: artwork that frames the game picture and carries controls. `Skin` is what every file form is read into; the functions here
// are its rules, `TouchSkin` the library of skins and the one that is chosen. Skins are untrusted files: sizes are checked before anything
// is unpacked, and no path leaves the skin.
#pragma once

#include <array>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "base/result.hpp"
#include "base/value.hpp"
#include "host/graphics.hpp"

namespace host {
class Files;
}
namespace core {
class FrameWindow;
}

namespace touch {

// --- the record -------------------------------------------------------------------------------------------------------

struct SkinBox {  // fractions of what it lies in, or units of the surface; y grows downward
  double x = 0, y = 0, w = 1, h = 1;
  bool operator==(const SkinBox&) const = default;
  bool contains(double px, double py) const { return px >= x && py >= y && px <= x + w && py <= y + h; }
};

// A decoded picture. Its size is known without graphics, too; `surface` is null there.
struct SkinPicture {
  int width = 0, height = 0;
  Ref<host::Image> surface;
};
using SkinArt = std::shared_ptr<const SkinPicture>;

enum class Orient : uint8_t { None, Portrait, Landscape, Any };  // Any: unlocks a page whose name says one of them
enum class Anchor : uint8_t { None, Top, Bottom, Left, Right };

struct AreaNames {  // side binds of a directional area; empty: none
  std::string up, down, left, right;
  bool operator==(const AreaNames&) const = default;
};

struct SkinControl {
  // Set all five only by `setBind`.
  std::string spec = "nul";                        // names joined with "|"
  std::vector<std::string_view> buttons, hotkeys;  // handheld buttons and hotkey actions; the texts are constants
  std::vector<std::string> keys;                   // keyboard keys, lower case
  bool decorative = true;                          // binds nothing: art alone

  double x = 0.5, y = 0.5, rangeX = 0.05, rangeY = 0.05;  // centre and half extents, as parts of the page box
  bool radial = false;                                    // an ellipse, else a rectangle
  double rangeMod = 1;                                    // scale of the hit extents while a touch holds the control
  double alphaMod = 1;                                    // scale of the art's opacity while pressed, when there is no picture for that
  double reachUp = 1, reachDown = 1, reachLeft = 1, reachRight = 1;  // scale of the hit extent on that side

  std::string imagePath, pressedImagePath;  // relative to the skin's root; empty: none
  SkinArt image, pressedImage;
  std::string nextTarget;                   // page that `overlay_next` leads to; empty: the next one
  bool movable = false, exclusive = false;  // not used here, but kept when the skin is written again
  std::optional<double> saturatePct;
  std::optional<bool> pixelCoords;  // its own unit while the file is read; none: the page's

  int sector = 0;        // 1 … 8: only this eighth around the centre counts; 0: all of it
  std::string areaKind;  // the directional area it was part of
  std::optional<AreaNames> areaNames;
  bool operator==(const SkinControl&) const = default;
};

struct SkinPage {
  int index = 1;
  std::string name;
  std::string imagePath;  // base image; empty: none
  SkinArt image;
  std::string pdfPath, rasterData, rasterName;  // art that came wrapped in a PDF
  bool fullScreen = true;                       // false: the page box is fitted to `aspect`
  bool normalized = true, pixelCoords = false;
  double rangeMod = 1, alphaMod = 1;  // defaults of its controls
  double aspect = 16.0 / 9;           // width over height
  bool aspectFromCfg = false, aspectFromImage = false;
  Orient orient = Orient::None;
  bool screenRemainder = false;  // the picture takes the largest strip that the page box leaves free
  Anchor anchor = Anchor::None;
  SkinBox rect;                     // the page box within the area the page is fitted into
  std::optional<SkinBox> viewport;  // the game's picture, as a part of the page box
  bool viewportFill = false;        // the picture fills the viewport, instead of being fitted
  double mappingWidth = 0, mappingHeight = 0;
  std::vector<SkinControl> controls;  // in this order, later ones on top
  bool operator==(const SkinPage&) const = default;
};

struct Skin {
  std::string id, name, author, notes;
  std::string root;        // folder that its paths start from
  std::string configPath;  // the file it was read from
  std::string format;      // "native", "retroarch", "delta"
  std::string source;      // "user", "bundled"
  std::vector<SkinPage> pages;
  std::vector<std::string> warnings;  // each once, in order

  std::string system, identifier;     // only of a Delta skin
  std::vector<std::string> pdfFiles;  // likewise

  void warn(std::string text);
};

constexpr double DEFAULT_ASPECT = 16.0 / 9, PORTRAIT_ASPECT = 9.0 / 16;
// More than any skin needs; a file that claims more is refused.
constexpr size_t MOST_PAGES = 256, MOST_CONTROLS = 8192;

// --- binds and areas --------------------------------------------------------------------------------------------------

struct BindName {
  std::string_view name, means;
};
std::span<const BindName> hotkeys();               // names of hotkey actions
std::string_view gbButton(std::string_view name);  // the button of that name; empty: none

struct AreaDefault {
  std::string_view kind, up, down, left, right;
};
std::span<const AreaDefault> areaDefaults();

extern const double SECTOR_SPAN;

// What an editor offers as a bind, in this order. Any "key:…" besides.
extern const std::array<std::string_view, 20> BINDS;

SkinControl& setBind(SkinControl& control, std::string_view spec);
std::string describeBind(std::string_view spec);  // "GB A + GB START", "decoration"
SkinControl newControl(std::string_view spec, double x, double y, double w, double h, bool radial = false);
std::vector<SkinControl> expandSectors(const SkinControl& base, const AreaNames& names);      // eight sectors over the whole area
std::vector<SkinControl> expandDirectional(const SkinControl& base, const AreaNames& names);  // eight cells of a pad
bool sectorHit(int sector, double dx, double dy);

// --- file forms -------------------------------------------------------------------------------------------------------

std::map<std::string, std::string, std::less<>> parseConfig(std::string_view text);
Result<Skin> parseOverlay(std::string_view text);  // an overlay configuration: pages and warnings
std::string toRetroArchConfig(const Skin& skin);
Result<Skin> parseNative(std::string_view text);  // "skin.tdat"
Ref<Table> toNative(const Skin& skin);
Result<std::string> serialize(const Skin& skin);

// A path below `root`, or empty: the path would leave the skin. One that begins with "/" starts at the program's own tree.
std::string joinPath(std::string_view root, std::string_view relative);
// False for what would leave a skin: "..", drive letters, control characters. For typed, imported and exported paths.
bool insideSkin(std::string_view relative);

// --- places -----------------------------------------------------------------------------------------------------------
// The surface is what the skin is laid out on, in units: normally the whole window. Null as page: none.

struct SkinViewport : SkinBox {
  bool fill = false;  // the picture fills it, instead of being fitted
};
struct ControlGeometry {
  double x = 0, y = 0, rangeX = 0, rangeY = 0;  // centre and half extents on the surface
};

bool applyImageAspect(SkinPage& page);    // sets the aspect from the base image, unless the file names one. False: nothing changed
Orient pageOrient(const SkinPage* page);  // its lock: None, Portrait or Landscape
bool hasOrientPair(const Skin& skin);     // there are pages locked to either
SkinBox pageBox(const SkinPage* page, const SkinBox& surface);
ControlGeometry controlGeometry(const SkinPage& page, const SkinControl& control, const SkinBox& surface);
// `held`: the touch holds this control already, which widens it by its `rangeMod`.
bool hits(const SkinPage& page, const SkinControl& control, const SkinBox& surface, double px, double py, bool held = true);
// Scale factors that stretch a picture over a box; none for a picture without a size.
std::optional<std::pair<double, double>> imageFit(double iw, double ih, double w, double h);
std::optional<SkinViewport> pageViewport(const SkinPage* page, const SkinBox& surface);

// --- the library and the chosen skin ----------------------------------------------------------------------------------

struct SkinEntry {
  std::string id, root;
  std::string source;   // "user", "bundled"
  std::string archive;  // its archive; empty: a folder
};
struct InstalledSkin {
  std::string id;
  std::vector<std::string> warnings;
};
struct SavedSkin {
  std::string folder;
  std::vector<std::string> failed;  // art that could not be read
  int copied = 0;
};
struct ExportedSkin {
  std::string path;
  std::vector<std::string> missing, warnings;
};
struct DeltaOptions {
  std::string path{};  // empty: in the export folder
  std::string system = "gbc";
  std::string identifier{};      // empty: made from the id
  std::string gameTypePrefix{};  // what the format puts before the system's name; empty: cannot be written
};
struct ScreenHole {
  SkinBox viewport;           // as parts of the picture
  int width = 0, height = 0;  // px
};

// One for the life of the program, made by the shell. Main thread.
class TouchSkin {
 public:
  static constexpr const char *USER_ROOT = "skins", *BUNDLED_ROOT = "assets/skins", *EXPORT_ROOT = "skins/_export";
  static constexpr const char* PDF_ONLY_MESSAGE = "This skin uses PDF artwork with no extractable image. Ask the author for a PNG version.";

  // `graphics` may be null: pictures then have a size and no surface.
  TouchSkin(host::Files& files, core::FrameWindow& window, host::Graphics* graphics = nullptr)
      : files_(files), window_(window), graphics_(graphics) {}

  // The chosen skin. Read it freely; change it only by the functions below.
  std::shared_ptr<Skin> active;
  int pageIndex = 1;                   // from 1
  bool autoOrient = true;              // pages follow the display; the studio turns it off
  std::optional<SkinBox> surfaceRect;  // the area it is laid out on instead of the window
  bool overlayLive = false;            // touches act on the skin

  std::shared_ptr<Skin> setActive(std::shared_ptr<Skin> skin);  // null: none. Back to page 1.
  Result<std::shared_ptr<Skin>> select(std::string_view id);    // from the library; "" selects none; a failure changes nothing
  void setSurface(const SkinBox& rect);                         // without a size: the window again
  void clearSurface() { surfaceRect.reset(); }
  void setOverlayLive(bool on) { overlayLive = on; }
  SkinBox surface() const;  // the area that the skin is laid out on now

  // The current page, which follows the display; null without a skin. Cheap enough for every frame.
  SkinPage* page();
  SkinPage* setPage(double position);        // wraps at both ends
  SkinPage* setPage(std::string_view name);  // an unknown name changes nothing
  SkinPage* nextPage(std::string_view target = {});
  void syncOrientation(double w, double h);

  // Where the current page wants the game's picture; the renderer's `skinRect`.
  std::optional<SkinViewport> viewport(const SkinBox& surface);
  std::optional<std::pair<double, double>> screenCenter(const SkinBox& surface, const SkinPage* page = nullptr);
  bool drawable() const { return active != nullptr; }
  bool hasViewport();
  bool decorativeOnly();

  // The library. Each of these reads the folders anew and opens every archive: never once a frame.
  std::vector<SkinEntry> list();  // sorted by id
  std::optional<SkinEntry> find(std::string_view id);
  std::string nameOf(const SkinEntry& entry);                                             // the name that its author gave it; else its id
  Result<std::shared_ptr<Skin>> load(const std::string& root, std::string_view id = {});  // with its pictures
  static std::optional<std::pair<std::string, std::string>> archiveId(std::string_view name);  // id and extension
  Result<InstalledSkin> installArchive(std::string_view name, std::string_view bytes);
  Result<> remove(std::string_view id);

  // Making skins. Nothing is written before `saveTo`, `importImage` or an export.
  static std::shared_ptr<Skin> newSkin(std::string_view id = {});
  static std::shared_ptr<Skin> clone(const Skin& skin);  // shares the pictures
  static std::vector<std::string> assetPaths(const Skin& skin);
  SkinArt resolveImage(const std::string& root, std::string_view relative);  // null: none
  std::vector<std::string> listImages(const std::string& root);
  Result<std::string> importImage(Skin& skin, std::string_view name, std::string_view bytes);  // the path to use in the skin
  std::optional<ScreenHole> detectViewport(const std::string& root, std::string_view imagePath);
  Result<SavedSkin> saveTo(Skin& skin, std::string_view id = {});  // as the player's own skin, which `skin` then becomes
  Result<ExportedSkin> exportNative(const Skin& skin, std::string_view path = {});
  Result<ExportedSkin> exportRetroArch(const Skin& skin, std::string_view path = {});
  Result<ExportedSkin> exportDelta(const Skin& skin, const DeltaOptions& options);

  // A picture anywhere in the program's tree, for the built-in pad too; null: none, or not readable.
  SkinArt decodeImage(const std::string& path);

  struct Config {
    std::string path, format, prefix;  // `prefix`: where a Delta skin's art lies below the root
  };
  std::optional<Config> findConfig(const std::string& root);

 private:
  struct Loading;
  struct Packing;
  bool writable() const;
  bool mount(const std::string& archive, const std::string& point);
  void unmount(const std::string& archive);
  void scan(const std::string& root, std::string_view source, std::vector<SkinEntry>& entries);
  Result<Skin> parse(const Config& config, const std::string& root);
  // `pixels`: how many may still be unpacked. What a picture claims is taken off, whether it is sound or not.
  SkinArt keep(std::string key, std::string_view bytes, size_t& pixels);
  SkinArt decode(const std::string& path, size_t& pixels);
  SkinArt decodeBytes(std::string_view bytes, const std::string& name, size_t& pixels);
  Result<std::string> writeArchive(std::string path, const Packing& packing);

  host::Files& files_;
  core::FrameWindow& window_;
  host::Graphics* graphics_;
  std::map<std::string, std::weak_ptr<const SkinPicture>> pictures_;
  std::map<std::string, std::string> mounted_;  // point → the archive that stands there
};

}  // namespace touch
