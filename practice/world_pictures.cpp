/*
 * Turns the imported files of one edition into PNG pictures and a text listing. `drawGen3World`
 * first saves sheets of sprites, then goes through the layouts of the manifest and, for each map,
 * writes its listing and its picture. `Drawer` looks up the files by path and decodes them as they
 * are needed. A map is drawn in three steps whose order decides what hides what: the lower layer,
 * the people, then the upper layer if there is one.
 */
#include "practice/world_pictures.hpp"

#include <fstream>

#include "base/save_serializer.hpp"
#include "host/image_data.hpp"
#include "practice/imported.hpp"
#include "practice/scenery.hpp"

namespace practice {
namespace {

using base::Value;
using host::ImageData;
using host::Pixel;

// Reads two bytes, the low one first: 0x34, 0x12 give 0x1234. The casts keep bytes from 0x80 up
// from turning negative where `char` is signed; `at` throws past the end.
int word(std::string_view bytes, size_t at) {
  return static_cast<unsigned char>(bytes.at(at)) | static_cast<unsigned char>(bytes.at(at + 1)) << 8;
}

class Drawer {
 public:
  explicit Drawer(const std::string& edition)
      : root_(edition + "/data/generated/gba/"), files_(importedFiles(edition).files), events_(data("scripts/bundle.tdat")["events"]) {}

  Value maps() { return data("native/manifest.tdat")["layouts"]; }

  ImageData map(const std::string& id, const Value& layout) {
    std::string_view cells = file("native/" + std::string(layout["file"].text()));
    const std::string folder = "native/pairs/" + std::string(layout["pair"].text()) + "/";
    const std::string_view palettes = file(folder + "palettes.bin");
    const int width = word(cells, 10), height = word(cells, 12);
    // The cells begin after a header of 16 bytes and a block of two-byte entries, whose sides are
    // bytes 14 and 15: with 2 by 2 entries, at 16 + 8 = 24.
    const size_t first = 16 + size_t(cells.at(14)) * size_t(cells.at(15)) * 2;
    ImageData image(width * CELL, height * CELL);
    auto lay = [&](std::string_view index, bool covers) {
      const int count = word(index, 8);
      std::map<int, int> slots;
      // Maps a number used by the cells to the position of its picture in this index file. The
      // numbers start at byte 10, two bytes each, and the pictures follow them.
      for (int i = 0; i < count; ++i) slots.emplace(word(index, 10 + size_t(i) * 2), i);
      for (int cell = 0; cell < width * height; ++cell) {
        // Each cell takes four bytes, of which the first two are its number. With 100 numbers, the
        // picture in slot 2 starts at 10 + 200 + 2 * CELL * CELL. A number that the index lacks
        // makes `at` throw.
        const size_t picture = 10 + size_t(count) * 2 + size_t(slots.at(word(cells, first + size_t(cell) * 4))) * CELL * CELL;
        for (int i = 0; i < CELL * CELL; ++i) {
          const auto colour = static_cast<unsigned char>(index.at(picture + size_t(i)));
          // In the covering layer, the first of every sixteen colours (0, 16, 32 and so on) is
          // transparent and lets the people show through.
          if (!covers || colour % 16)
            image.set(cell % width * CELL + i % CELL, cell / width * CELL + i / CELL, pixel(word(palettes, colour * 2u)));
        }
      }
    };
    lay(file(folder + "mids.idx"), false);
    // Must stand between the two layers, so that the upper one can hide people.
    people(id, image);
    if (files_.contains(root_ + folder + "mids_over.idx")) lay(file(folder + "mids_over.idx"), true);
    return image;
  }

  // Every picture of a folder, the first frame of each, by number.
  ImageData sheet(const std::string& folder, int width, int height) {
    constexpr int ACROSS = 16;
    // Sorted by number, because paths sort as text, with "10" before "2". If several files begin
    // with the same number, the first path wins.
    std::map<int, std::string_view> found;
    for (const auto& [path, bytes] : files_)
      if (path.starts_with(root_ + folder) && path.ends_with(".rgba"))
        found.emplace(std::atoi(path.c_str() + root_.size() + folder.size()), bytes);
    // Rounds the rows up: 16 pictures take one row, 17 take two.
    ImageData image(ACROSS * width, int(found.size() + ACROSS - 1) / ACROSS * height, {200, 210, 220, 255});
    int at = 0;
    for (auto [number, bytes] : found) {
      // The height follows from the size, at four bytes a pixel: 16384 bytes at width 64 are 64
      // rows. Rows beyond `height`, the later frames, are cut off.
      if (auto whole = ImageData::raw(width, int(bytes.size()) / width / 4, bytes))
        for (int i = 0; i < width * std::min(height, whole->height()); ++i)
          if (Pixel pixel = whole->at(i % width, i / width); pixel.a)
            image.set(at % ACROSS * width + i % width, at / ACROSS * height + i / width, pixel);
      // Counts pictures that could not be read too, which leaves their place empty.
      ++at;
    }
    return image;
  }

  // Lists people and things with their places, and all their texts, box by box.
  void list(const std::string& id, std::ostream& out) {
    const Value bundle = data("scripts/bundle.tdat"), ways = data("warps.tdat")[id];
    out << "\n== " << id << "\n";
    // Lists count from 1 and end at the first missing entry.
    for (int n = 1; !ways[n].isNone(); ++n)
      out << "  way " << n << " at " << ways[n]["x"].whole() << "," << ways[n]["y"].whole() << " to "
          << ways[n]["destMap"].text("wherever one came from") << "\n";
    for (auto [kind, what] : {std::pair{"objects", "somebody"}, {"bgEvents", "sign"}, {"coordEvents", "step"}}) {
      const Value events = events_[id][kind];
      for (int n = 1; !events[n].isNone(); ++n)
        out << "  " << what << " " << n << " at " << events[n]["x"].whole() << "," << events[n]["y"].whole() << " "
            << events[n]["scriptKey"].text() << "\n";
    }
    for (const auto& [key, words] : *bundle["text"].table()) {
      if (!key.text().starts_with(id + ".")) continue;
      std::string said(words.text());
      // Replaces line breaks by " / " and new boxes by " || ", so that each text stays on one
      // line: "Hi\nyou\fBye" becomes "Hi / you || Bye".
      for (size_t at = 0; (at = said.find_first_of("\n\f", at)) != said.npos;) said.replace(at, 1, said[at] == '\n' ? " / " : " || ");
      out << "  " << key.text().substr(id.size() + 1) << ": " << said << "\n";
    }
  }

 private:
  // The view points into `files_`; a path that is not there throws.
  std::string_view file(const std::string& path) const { return files_.at(root_ + path); }
  // Decodes the file anew at each call, so `events_` keeps the part that both the listing and the
  // picture need.
  Value data(const std::string& path) const {
    base::SaveSerializer::Limits limits;
    limits.allowArray = true;
    limits.maxNodes = 4'000'000;
    return Value(base::SaveSerializer::decode(file(path), limits).value());
  }
  static Pixel pixel(int colour) {
    // Five bits a channel, red lowest, stretched to 0 to 255: 31 becomes 255 and 16 becomes 131.
    auto channel = [&](int shift) { return uint8_t((colour >> shift & 31) * 255 / 31); };
    return {channel(0), channel(5), channel(10), 255};
  }

  // Draws all people, also those whom a flag hides at first.
  void people(const std::string& id, ImageData& image) {
    const Value objects = events_[id]["objects"];
    for (int n = 1; !objects[n].isNone(); ++n) {
      const Value who = objects[n];
      const std::string sheet = "ow_sprites/" + std::to_string(who["graphicsId"].whole());
      const Value size = data(sheet + ".meta");
      const int width = size["width"].whole(), height = size["height"].whole(), way = who["movementType"].whole();
      // Sprites of fewer than three frames, or lower than 32 pixels, always show frame 0. Movement
      // 10 shares frame 2 with movement 9 and is mirrored below.
      const int frame = size["frameCount"].whole() < 3 || height < 32 ? 0 : way == 7 ? 1 : way == 9 || way == 10 ? 2 : 0;
      std::string_view pixels = file(sheet + ".rgba");
      for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x) {
          const size_t at = size_t(((frame * height + y) * width + (way == 10 ? width - 1 - x : x)) * 4);
          auto byte = [&](size_t i) { return static_cast<uint8_t>(pixels.at(at + i)); };
          // Centres the figure on its cell and sets its feet on the lower edge; a figure taller
          // than a cell reaches into the one above.
          if (byte(3))
            image.set(who["x"].whole() * CELL + x + (CELL - width) / 2, (who["y"].whole() + 1) * CELL - height + y,
                      {byte(0), byte(1), byte(2), 255});
        }
    }
  }

  // `root_` and `files_` must be declared before `events_`, whose initial value is read through
  // both.
  const std::string root_;
  const std::map<std::string, std::string>& files_;
  const Value events_;
};

}  // namespace

void drawGen3World(const std::filesystem::path& folder, const std::string& edition) {
  Drawer drawer(edition);
  std::filesystem::create_directories(folder);
  auto save = [&](const std::string& name, const ImageData& image) {
    std::ofstream(folder / (name + ".png"), std::ios::binary) << image.encodePng();
  };
  save("creatures", drawer.sheet("kivvet/pics/front/", 64, 64));
  save("creatures_rare", drawer.sheet("kivvet/pics/front_shiny/", 64, 64));
  save("creatures_behind", drawer.sheet("kivvet/pics/back/", 64, 64));
  save("icons", drawer.sheet("kivvet/icons/", 32, 32));
  save("trainers", drawer.sheet("trainers/front/", 64, 64));
  save("people", drawer.sheet("ow_sprites/", 16, 32));
  // Nine times the height shows up to nine frames of each sprite, one below the other.
  save("people_walking", drawer.sheet("ow_sprites/", 16, 32 * 9));
  const Value maps = drawer.maps();
  std::ofstream who(folder / "who.txt");
  for (const auto& [id, layout] : *maps.table()) {
    const std::string name(id.text());
    drawer.list(name, who);
    save(name, drawer.map(name, layout));
  }
}

}  // namespace practice
