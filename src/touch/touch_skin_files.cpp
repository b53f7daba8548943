// The native skin file, and the bytes of skins wherever they lie.
#include "base/save_serializer.hpp"
#include "base/table.hpp"
#include "touch/touch_skin_parts.hpp"

namespace touch {

// --- bytes

// Outside the program's tree only full paths count: a plain name never means the folder in which the program was started.
static bool hostPath(std::string_view path) { return path.starts_with('/') || (path.size() > 2 && path[1] == ':'); }

// Looks in the program's tree first and then, for full paths, on the host. The reported size is
// tested before reading, so an oversized file is not loaded, and for the tree the actual length is
// tested again in case the report was wrong. A folder, an absent file and one above the limit all
// end in the same error or in the host's own.
Result<std::string> readFile(host::Files& files, const std::string& path, size_t most) {
  auto sound = [&](const std::optional<host::FileInfo>& info) {
    return info && info->type == host::FileInfo::Type::File && info->size >= 0 && uint64_t(info->size) <= most;
  };
  if (sound(files.info(path)))
    if (auto bytes = files.read(path); bytes && bytes->size() <= most) return bytes;
  if (!hostPath(path) || !sound(host::NativeFiles::info(path))) return fail("unreadable " + path);
  return host::NativeFiles::read(path);
}

std::vector<std::string> listDir(host::Files& files, const std::string& path) { return files.list(path); }

bool isDir(host::Files& files, const std::string& path) {
  auto info = files.info(path);
  return info && info->type == host::FileInfo::Type::Folder;
}

// Refuses any component that is exactly "..", with either kind of slash as separator; "a..b"
// passes. A colon, as in a drive letter, and control characters are refused too. An empty path and
// a leading slash pass, so callers have to deal with those themselves.
bool insideSkin(std::string_view relative) {
  // Without the cast, bytes above 127 would be negative where char is signed, and every name with
  // non-ASCII letters would be refused.
  for (char c : relative)
    if (static_cast<unsigned char>(c) < 32 || c == ':') return false;
  while (!relative.empty()) {
    size_t end = std::min(relative.find_first_of("/\\"), relative.size());
    if (relative.substr(0, end) == "..") return false;
    relative.remove_prefix(std::min(end + 1, relative.size()));
  }
  return true;
}

// An empty result means that the path was refused or consists of slashes alone. Otherwise
// "img\x.png" under root "skins/a" gives "skins/a/img/x.png", while a leading slash ignores the
// root: "/assets/x.png" gives "assets/x.png".
std::string joinPath(std::string_view root, std::string_view relative) {
  if (!insideSkin(relative)) return {};
  std::string path(relative);
  std::replace(path.begin(), path.end(), '\\', '/');
  if (path.starts_with("./")) path.erase(0, 2);
  // For a path of nothing but slashes the search returns npos, and substr would throw without the
  // min.
  if (path.starts_with('/')) return path.substr(std::min(path.find_first_not_of('/'), path.size()));
  return std::string(root) + "/" + path;
}

// --- pictures

static size_t bigEndian(std::string_view bytes, size_t at, int count) {
  // The caller must make sure that at + count lies within the bytes. The cast keeps high bytes
  // from turning negative: 0x01 0x90 gives 256 + 144 = 400.
  size_t value = 0;
  for (int i = 0; i < count; ++i) value = value << 8 | uint8_t(bytes[at + size_t(i)]);
  return value;
}

// Reads the dimensions from the header without decoding, so callers can apply their pixel limits
// first. A result does not mean that the rest of the picture is intact, and a zero size is passed
// on as it is.
std::optional<PictureSize> pictureSize(std::string_view bytes) {
  if (bytes.starts_with("\x89PNG\r\n\x1a\n")) {
    // The width occupies bytes 16 to 19 and the height bytes 20 to 23, so 24 bytes must be there.
    if (bytes.size() < 24) return {};
    return PictureSize{bigEndian(bytes, 16, 4), bigEndian(bytes, 20, 4)};
  }
  if (!bytes.starts_with("\xFF\xD8\xFF")) return {};
  // Starts behind the two-byte start marker and goes from segment to segment. The last byte read
  // is at + 8, which the bound covers; the walk ends without a result when a segment does not
  // begin with 0xFF.
  for (size_t at = 2; at + 9 < bytes.size() && bytes[at] == '\xFF';) {
    uint8_t marker = uint8_t(bytes[at + 1]);
    if (marker == 0xFF) {  // padding
      ++at;
      continue;
    }
    // The frame headers in this range carry the size. 0xC4, 0xC8 and 0xCC lie between them but are
    // no frame headers, and reading a size from a Huffman table (0xC4) would give nonsense.
    bool frame = marker >= 0xC0 && marker <= 0xCF && marker != 0xC4 && marker != 0xC8 && marker != 0xCC;
    // JPEG stores the height before the width, hence the reversed offsets.
    if (frame) return PictureSize{bigEndian(bytes, at + 7, 2), bigEndian(bytes, at + 5, 2)};
    // The length counts its own two bytes but not the marker's two. A segment at 2 with length 16
    // is followed by one at 20. The step is at least 2, so even a length of zero cannot stall the
    // loop.
    at += 2 + bigEndian(bytes, at + 2, 2);
  }
  return {};
}

// Common end of decode and decodeBytes: checks the size, decodes, makes the surface and enters the
// picture in the cache under key. The pixels argument is the caller's remaining budget and shrinks
// with each picture that passes the size check.
SkinArt TouchSkin::keep(std::string key, std::string_view bytes, size_t& pixels) {
  const auto size = pictureSize(bytes);
  const size_t most = std::min(pixels, budget::SKIN_PICTURE_PIXELS);
  // Dividing by the width avoids an overflow in width times height. With 1000 pixels left, a width
  // of 40 allows a height of up to 25.
  if (!size || size->width == 0 || size->height == 0 || size->width > most || size->height > most / size->width) return nullptr;
  // Taken off before decoding, so a damaged picture uses up budget as well.
  pixels -= size->width * size->height;
  auto data = host::ImageData::decode(bytes);
  if (!data) return nullptr;
  // Without graphics the picture still has its width and height, which is enough for
  // applyImageAspect and applyPixelScale. Its surface then stays null.
  auto picture = std::make_shared<SkinPicture>(SkinPicture{data->width(), data->height(), nullptr});
  if (graphics_) picture->surface = graphics_->newImage(*data);
  if (picture->surface) picture->surface->setFilter(host::Filter::Linear);
  // The cache holds weak references, so a picture lives as long as some skin uses it. Dead entries
  // are swept on each insertion, which keeps the map from growing with old keys.
  std::erase_if(pictures_, [](const auto& known) { return known.second.expired(); });
  pictures_[std::move(key)] = picture;
  return picture;
}

SkinArt TouchSkin::decode(const std::string& path, size_t& pixels) {
  if (path.empty()) return nullptr;
  auto info = files_.info(path);
  // Size and time belong to the key, so that a replaced picture is read anew.
  std::string key = path + ":" + (info ? std::to_string(info->size) + ":" + std::to_string(info->modified) : "");
  // A cached picture costs nothing from the pixel budget. If its last user is gone, the lock fails
  // and the file is read again.
  if (auto known = pictures_.find(key); known != pictures_.end())
    if (SkinArt picture = known->second.lock()) return picture;
  auto bytes = readFile(files_, path, budget::SKIN_PICTURE);
  return bytes ? keep(std::move(key), *bytes, pixels) : nullptr;
}

SkinArt TouchSkin::decodeImage(const std::string& path) {
  // Each call starts with a full budget, unlike the loading of a whole skin, where all pictures
  // share one.
  size_t pixels = budget::SKIN_PICTURE_PIXELS;
  return decode(path, pixels);
}

SkinArt TouchSkin::decodeBytes(std::string_view bytes, const std::string& name, size_t& pixels) {
  // These bytes have no file time to tell versions apart, so length and hash take its place.
  // Loading the same data again under the same name shares one picture.
  std::string key = "bytes:" + name + ":" + std::to_string(bytes.size()) + ":" + std::to_string(Text::hashOf(bytes));
  if (auto known = pictures_.find(key); known != pictures_.end())
    if (SkinArt picture = known->second.lock()) return picture;
  return keep(std::move(key), bytes, pixels);
}

// --- reading "skin.tdat"

template <class T>
struct Word {
  // The tables below are read in both directions, by meant for loading and by wordFor for saving,
  // so a new word needs just one row.
  std::string_view word;
  T means;
};
static constexpr Word<Orient> ORIENTS[] = {{"portrait", Orient::Portrait}, {"landscape", Orient::Landscape}, {"any", Orient::Any}};
static constexpr Word<Anchor> ANCHORS[] = {
    {"top", Anchor::Top}, {"bottom", Anchor::Bottom}, {"left", Anchor::Left}, {"right", Anchor::Right}};

// An absent or unknown word gives None and does not fail the file, so T needs a None member.
template <class T, size_t N>
static T meant(const Word<T> (&words)[N], const Value& value) {
  for (const auto& row : words)
    if (value == row.word) return row.means;
  return T::None;
}
// None has no row and gives an empty value, which meant turns back into None when read.
template <class T, size_t N>
static Value wordFor(const Word<T> (&words)[N], T meaning) {
  for (const auto& row : words)
    if (row.means == meaning) return row.word;
  return {};
}

// Numbers and flags are accepted as text, so a page named 5 without quotes keeps that name. Tables
// and absent values take the fallback.
static std::string textOf(const Value& value, std::string_view otherwise) {
  return value.isText() || value.isNumber() || value.isFlag() ? toText(value) : std::string(otherwise);
}

// No table means no box, but an empty table means the box 0, 0, 1, 1. For a viewport that is the
// difference between having none and covering the whole page.
static std::optional<SkinBox> boxOf(const Value& value) {
  if (!value.isTable()) return {};
  return SkinBox{numberOf(value["x"], 0), numberOf(value["y"], 0), numberOf(value["w"], 1), numberOf(value["h"], 1)};
}

// In the file w and h are full sizes, whereas rangeX and rangeY are half of them; controlTable
// doubles them again. Negative sizes are made positive. The page must have its rangeMod and
// alphaMod by now, since they are the defaults here.
static SkinControl readControl(const Value& from, const SkinPage& page) {
  SkinControl control = newControl(textOf(from["bind"], "nul"), numberOf(from["x"], 0.5), numberOf(from["y"], 0.5),
                                   std::fabs(numberOf(from["w"], 0.1)), std::fabs(numberOf(from["h"], 0.1)), from["shape"] == "radial");
  control.rangeMod = numberOf(from["rangeMod"], page.rangeMod);
  control.alphaMod = numberOf(from["alphaMod"], page.alphaMod);
  control.reachUp = numberOf(from["reachUp"], 1);
  control.reachDown = numberOf(from["reachDown"], 1);
  control.reachLeft = numberOf(from["reachLeft"], 1);
  control.reachRight = numberOf(from["reachRight"], 1);
  control.imagePath = from["image"].text();
  control.pressedImagePath = from["imagePressed"].text();
  control.nextTarget = pageName(from["nextTarget"].text());
  control.movable = from["movable"].is(true);
  control.exclusive = from["exclusive"].is(true);
  double sector = std::floor(numberOf(from["sector"], 0));
  // The range is tested before the conversion, as converting a huge or NaN double to int is
  // undefined. 3.7 gives 3, 9 gives 0, and hits treats 0 as no restriction to a sector.
  control.sector = sector >= 1 && sector <= 8 ? int(sector) : 0;
  control.areaKind = from["areaKind"].text();
  if (Value names = from["areaNames"]; names.isTable()) {
    auto side = [&](const char* name) { return std::string(names[name].text()); };
    control.areaNames = AreaNames{side("up"), side("down"), side("left"), side("right")};
  }
  return control;
}

static SkinPage readPage(const Value& from, int index) {
  SkinPage page;
  page.index = index;
  page.name = pageName(textOf(from["name"], "page" + std::to_string(index)));
  page.imagePath = from["image"].text();
  // Full screen is the default: only an explicit false turns it off.
  page.fullScreen = !from["fullScreen"].is(false);
  page.rangeMod = numberOf(from["rangeMod"], 1);
  page.alphaMod = numberOf(from["alphaMod"], 1);
  page.aspect = numberOf(from["aspect"], DEFAULT_ASPECT);
  page.aspectFromCfg = from["fitAspect"].is(true);
  page.orient = meant(ORIENTS, from["orient"]);
  // Falls back on the name, so the name has to be read before this.
  if (page.orient == Orient::None) page.orient = namedOrient(page.name);
  page.screenRemainder = from["screenFit"] == "remainder";
  page.anchor = meant(ANCHORS, from["anchor"]);
  page.rect = boxOf(from["rect"]).value_or(SkinBox());
  page.viewport = boxOf(from["viewport"]);
  page.viewportFill = from["viewport"]["fill"].is(true);
  Value controls = from["controls"];
  // Lists count from 1 and end at the first gap. An entry that is no table is skipped here, while
  // parseNative refuses the whole file for such a page.
  for (int i = 1; !controls[i].isNone(); ++i)
    if (controls[i].isTable()) page.controls.push_back(readControl(controls[i], page));
  return page;
}

// Turns text into pages and controls and opens no files. The caller supplies id, root and
// configPath and loads the pictures. saveTo also calls this to prove that its own output can be
// read.
Result<Skin> parseNative(std::string_view text) {
  SaveSerializer::Limits limits;
  limits.maxBytes = budget::SKIN_CONFIG;
  limits.allowComments = limits.allowArray = true;
  limits.rootName = "skin.tdat";
  auto root = SaveSerializer::decode(text, limits);
  // The compared text begins with the rootName set above, so the two have to be changed together.
  if (!root && root.error() == "skin.tdat root must be a table") return fail("skin.tdat returned no table");
  if (!root) return fail("skin.tdat does not parse: " + root.error());
  Value pages = (*root)->get("pages");
  // A result therefore has at least one page, which load relies on when it takes pages[0].
  if (!pages.isTable() || pages[1].isNone()) return fail("skin.tdat has no pages");
  Skin skin;
  size_t controls = 0;
  for (int i = 1; !pages[i].isNone(); ++i) {
    if (!pages[i].isTable()) return fail("page " + std::to_string(i) + " is not a table");
    skin.pages.push_back(readPage(pages[i], i));
    controls += skin.pages.back().controls.size();
    // Tested after each page, so a file with far too many pages is given up early.
    if (skin.pages.size() > MOST_PAGES || controls > MOST_CONTROLS) return fail("skin.tdat has too many pages or controls");
  }
  skin.name = textOf((*root)->get("name"), "");
  skin.author = textOf((*root)->get("author"), "");
  skin.notes = textOf((*root)->get("notes"), "");
  skin.format = "native";
  return skin;
}

// --- writing it

static Value present(std::string_view text) { return text.empty() ? Value() : Value(text); }
// Flags are written only when set, because the reader takes an absent one for false.
static Value present(bool flag) { return flag ? Value(true) : Value(); }
// The usual number must be the default that readControl applies. If page and control both have a
// rangeMod of 1.5, nothing is written for the control, and reading fills in the page's 1.5 again.
static Value unless(double usual, double number) { return number == usual ? Value() : Value(number); }
static Ref<Table> boxTable(const SkinBox& box) { return table({{"x", box.x}, {"y", box.y}, {"w", box.w}, {"h", box.h}}); }

static Ref<Table> controlTable(const SkinControl& control, const SkinPage& page) {
  Value names;
  if (const auto& of = control.areaNames)
    names = table({{"up", present(of->up)}, {"down", present(of->down)}, {"left", present(of->left)}, {"right", present(of->right)}});
  return table({{"bind", control.spec},
                {"x", control.x},
                {"y", control.y},
                {"w", 2 * control.rangeX},
                {"h", 2 * control.rangeY},
                {"shape", control.radial ? "radial" : "rect"},
                {"rangeMod", unless(page.rangeMod, control.rangeMod)},
                {"alphaMod", unless(page.alphaMod, control.alphaMod)},
                {"reachUp", unless(1, control.reachUp)},
                {"reachDown", unless(1, control.reachDown)},
                {"reachLeft", unless(1, control.reachLeft)},
                {"reachRight", unless(1, control.reachRight)},
                {"image", present(control.imagePath)},
                {"imagePressed", present(control.pressedImagePath)},
                {"nextTarget", present(control.nextTarget)},
                {"movable", present(control.movable)},
                {"exclusive", present(control.exclusive)},
                {"sector", unless(0, control.sector)},
                {"areaKind", present(control.areaKind)},
                {"areaNames", names}});
}

// Writes what readPage understands. Decoded images, PDF data and the pixelCoords flags are left
// out, so coordinates must already be fractions, as load leaves them.
static Ref<Table> pageTable(const SkinPage& page) {
  Ref<Table> controls = list();
  for (const SkinControl& control : page.controls) controls->append(controlTable(control, page));
  Ref<Table> result = table({{"name", page.name},
                             {"image", present(page.imagePath)},
                             {"fullScreen", page.fullScreen},
                             {"rangeMod", page.rangeMod},
                             {"alphaMod", page.alphaMod},
                             {"aspect", page.aspect},
                             {"fitAspect", present(page.aspectFromCfg)},
                             {"screenFit", page.screenRemainder ? Value("remainder") : Value()},
                             {"anchor", wordFor(ANCHORS, page.anchor)},
                             {"orient", wordFor(ORIENTS, page.orient)},
                             {"controls", controls}});
  // The default box is left out, and readPage puts the same default back.
  if (page.rect != SkinBox()) result->set("rect", boxTable(page.rect));
  if (page.viewport) {
    Ref<Table> viewport = boxTable(*page.viewport);
    viewport->set("fill", present(page.viewportFill));
    result->set("viewport", viewport);
  }
  return result;
}

// A skin without a name is written under its id. Empty author and notes give empty values, which
// parseNative reads back as empty text.
Ref<Table> toNative(const Skin& skin) {
  Ref<Table> pages = list();
  for (const SkinPage& page : skin.pages) pages->append(pageTable(page));
  return table({{"name", skin.name.empty() ? skin.id : skin.name},
                {"author", present(skin.author)},
                {"notes", present(skin.notes)},
                {"format", 1},
                {"pages", pages}});
}

Result<std::string> serialize(const Skin& skin) { return SaveSerializer::encode(toNative(skin)); }

}  // namespace touch
