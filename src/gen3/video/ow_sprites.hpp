// `OwSprites`: how people and things on the map look, by the cartridge's numbers.
#pragma once

#include <functional>

#include "gen3/session/game.hpp"
#include "gen3/video/asset_prepare.hpp"
#include "gen3/video/asset_stream.hpp"
#include "host/graphics.hpp"

namespace gen3 {

// One sheet, as it came from the cache. The record stays the same until `invalidate`.
struct OwSprite : PreparedSheet {
  Ref<host::Image> image;  // null without graphics

  host::Quad quad(int frame) const { return {0, float(frame * height), float(width), float(height)}; }
};

class OwSprites {
 public:
  explicit OwSprites(Game& game);

  bool ready() const;                              // the edition has sheets
  void prefetch(int graphicsId);                   // loads ahead a sheet that is needed soon
  const OwSprite* getDraw(int graphicsId);         // loads it when needed; null: there is none
  const OwSprite* peekDraw(int graphicsId) const;  // never loads
  const OwSprite* getReflectionDraw(int graphicsId);
  struct Size {
    int width = 16, height = 32;
  };
  Size sizeOf(int graphicsId);  // known without a picture, too

  struct PoseOptions {
    std::optional<int> frame = {};  // this frame, whatever the other options say
    bool running = false, bow = false;
    std::optional<int> fieldMoveFrame = {}, fishFrame = {};
    float alpha = 1;
  };
  struct Pose {
    int frame = 0;
    bool hflip = false;
  };
  static Pose pose(const OwSprite& sprite, std::string_view facing, int phase, bool flip, const PoseOptions& options);
  // Draws with the feet on the cell whose corner is `x`, `y`.
  bool draw(host::Graphics& graphics, int graphicsId, float x, float y, float camX, float camY, std::string_view facing, int phase,
            bool flip, const PoseOptions& options);

  int playerGraphicsId() const;  // for the avatar's current state
  struct Timed {
    int frame = 0;
    bool ended = false;
  };
  static Timed fieldMoveFrame(int elapsed, std::string_view kind = {});
  static Timed fishingFrame(std::string_view facing, std::string_view anim, int age);  // "takeout" "putaway" "hooked"
  struct Offset {
    int x = 0, y = 0;
  };
  static Offset fishingOffset(std::string_view facing, int frame);

  // Replaces exactly these colours of a sheet by others; an empty key restores its own.
  bool setObjectPalette(int graphicsId, std::string_view key, std::span<const host::Pixel> target, std::span<const host::Pixel> source);
  void invalidate();

 private:
  struct Recolour {
    std::string key;
    std::array<host::Pixel, 16> target, source;
    size_t count = 0;
    bool shown = false;  // the picture has these colours already
  };
  Stream::Work preparation(const std::string& graphicsId, AssetStream::Where where);
  void upload(int graphicsId, PreparedSheet&& sheet);
  void recolour(OwSprite& sprite, Recolour& colours) const;

  Game& game_;
  std::map<int, std::unique_ptr<OwSprite>> sprites_, reflections_;  // null: it cannot be read
  std::map<int, Recolour> recolours_;
  mutable std::optional<bool> ready_;
  mutable const std::array<Profile::Field::Poses, 2>* poseNames_ = nullptr;
  mutable std::array<std::array<int, 6>, 2> poses_{};  // the numbers of those names
  AssetStream stream_;
  core::Caches::Entry entry_;
};

}  // namespace gen3
