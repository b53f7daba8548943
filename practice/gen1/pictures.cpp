/*
 * Writes the pictures of creatures, trainers, icons and scenes, then the font, along with the
 * tables for icons and font. Drawings collects the finished art by name, and its write takes a
 * placeholder from plain where a name has none. A misspelt name therefore shows up as a
 * placeholder and not as an error.
 */
#include "practice/gen1/story_places.hpp"
#include "practice/gen1/tables.hpp"

namespace practice::gen1 {
namespace {

// A placeholder for a picture that is not drawn yet.
Picture plain(std::string_view name, int width, int height) {
  Picture picture(width, height);
  // Length and last letter of the name choose one of three shifts of the pattern; the name must
  // not be empty.
  size_t seed = name.size() + size_t(name.back());
  double cx = width / 2., cy = height / 2.;
  for (int y = 0; y < height; ++y) {
    for (int x = 0; x < width; ++x) {
      double far = std::hypot((x + 0.5 - cx) / cx, (y + 0.5 - cy) / cy);
      // In row 16 of a 32 by 32 picture, column 0 is white, 1 and 2 are the dark rim, and the
      // squares begin at 3.
      picture.set(x, y, far > 0.95 ? 0 : far > 0.8 ? 3 : uint8_t((x / 4 + y / 4 + int(seed % 3)) % 3));
    }
  }
  return picture;
}

class Drawings {
 public:
  Drawings(Cartridge& cartridge) : cartridge_(cartridge) {
    // Elements of a braced list are constant, so group is a copy from which pictures can be moved.
    // If two groups share a name, the later picture stays.
    for (auto group : {creatureArt(), peopleArt(), sceneArt(cartridge.edition())})
      for (Artwork& art : group) drawn_[std::string(art.name)] = std::move(art.picture);
  }
  void write(const std::string& name, int width, int height, Cartridge::Clear clear = Cartridge::Clear::Edge) {
    // width and height serve the placeholder alone; a drawing keeps its own size.
    auto found = drawn_.find(name);
    cartridge_.picture(name, found == drawn_.end() ? plain(name, width, height) : found->second, clear);
  }

 private:
  Cartridge& cartridge_;
  std::map<std::string, Picture> drawn_;
};

}  // namespace

void writePictures(Cartridge& cartridge) {
  Drawings drawings(cartridge);
  auto icons = table();
  for (const SpeciesArt& species : speciesOf(cartridge.edition())) {
    drawings.write("battle/front/" + lower(species.id), 56, 56);
    drawings.write("battle/back/" + lower(species.id), 32, 32);
    // Only names the file; the picture comes from the loop over ICONS, so the icon must be listed
    // there.
    icons->set(species.id, table({{"image", "assets/generated/icons/" + std::string(species.icon) + ".png"}}));
  }
  for (std::string_view icon : ICONS) drawings.write("icons/" + std::string(icon), 16, 32);
  for (const TrainerArt& trainer : TRAINERS) drawings.write("battle/trainers/" + std::string(trainer.picture), 56, 56);
  for (const char* name : {"battle/trainers/duo", "battle/trainers/player"}) drawings.write(name, 56, 56);
  for (std::string_view back : BACKS) drawings.write("battle/back/" + std::string(back), 32, 32);
  for (const Wanted& wanted : WANTED) {
    // Height decides first: 144 makes a scene even under battle/. A battle/ picture exactly 56
    // wide does not count as tiles.
    bool tiles = wanted.name.starts_with("battle/") && wanted.width > 56, scene = wanted.height == 144;
    drawings.write(std::string(wanted.name), wanted.width, wanted.height,
                   scene   ? Cartridge::Clear::No
                   : tiles ? Cartridge::Clear::Everywhere
                           : Cartridge::Clear::Edge);
  }
  for (const Artwork& art : storyCreatureArt()) cartridge.picture(std::string(art.name), art.picture, Cartridge::Clear::Edge);
  addStoryIcons(*icons);
  cartridge.data("icons", icons);

  cartridge.picture("font", letters(), Cartridge::Clear::Everywhere);
  auto chars = table();
  for (int code = 0x20; code < 0x7F; ++code) chars->set(Value(std::string(1, char(code))), code);
  for (const FontCode& letter : LETTERS) chars->set(letter.text, letter.code);
  cartridge.data(
      "font",
      table({{"image", "assets/generated/font.png"},
             {"chars", chars},
             {"border", table({{"tl", FRAME.tl}, {"h", FRAME.h}, {"tr", FRAME.tr}, {"v", FRAME.v}, {"bl", FRAME.bl}, {"br", FRAME.br}})},
             {"hud", table({{"image", "assets/generated/battle/hud.png"}, {"first", 0x60}})}}));
}

}  // namespace practice::gen1
