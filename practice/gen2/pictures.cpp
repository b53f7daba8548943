/*
 * Hands the pictures of this generation to the cartridge by name, along with the icon table and
 * the sprite palettes. writePictures fills one Drawings store from the art lists and passes it on;
 * a lookup there yields the drawing or, failing that, an oval patterned after the name, so the
 * game has something to show for every name asked for. Backs take a longer way: they are cropped
 * to 24 × 24 and doubled to 48 × 48.
 */
#include <set>

#include "practice/gen1/tables.hpp"
#include "practice/gen2/tables.hpp"
#include "practice/gen3/new_creatures.hpp"
#include "practice/words/words.hpp"

namespace practice::gen2 {
namespace {

// A placeholder for a picture that is not drawn yet.
Picture plain(std::string_view name, int width, int height) {
  Picture picture(width, height);
  size_t seed = 0;
  for (char letter : name) seed = seed * 31 + size_t(letter);
  // The half-axes are 0.70 to 0.94 of half the picture, so the oval stays inside it. With width 48
  // and seed % 7 = 3, rx is 24 * 0.82 = 19.68.
  double cx = width / 2., cy = height / 2., rx = cx * (0.7 + double(seed % 7) * 0.04), ry = cy * (0.7 + double(seed / 7 % 7) * 0.04);
  for (int y = 0; y < height; ++y) {
    for (int x = 0; x < width; ++x) {
      double far = std::hypot((x + 0.5 - cx) / rx, (y + 0.5 - cy) / ry);
      // Outside is 0, the thin rim 3, the inside a chequerboard of 6 × 6 squares in 1 and 2. At x
      // = 7, y = 0 and an even seed the sum is odd, which gives 2.
      picture.set(x, y, far > 1 ? 0 : far > 0.92 ? 3 : uint8_t(size_t(x / 6 + y / 6) + seed) % 2 + 1);
    }
  }
  return picture;
}

// Twice as large; corners become round where both sides agree.
Picture doubled(const Picture& small) {
  Picture large(small.width * 2, small.height * 2);
  for (int y = 0; y < small.height; ++y) {
    for (int x = 0; x < small.width; ++x) {
      uint8_t here = small.at(x, y), up = small.at(x, y - 1), down = small.at(x, y + 1), left = small.at(x - 1, y),
              right = small.at(x + 1, y);
      // Straight strokes have equal neighbours on two opposite sides and stay as they are. With up
      // = left = 3 and the rest 0, only the top left quarter becomes 3. At the rim this reads one
      // pixel outside the picture.
      bool edge = up != down && left != right;
      large.set(x * 2, y * 2, edge && left == up ? left : here);
      large.set(x * 2 + 1, y * 2, edge && up == right ? right : here);
      large.set(x * 2, y * 2 + 1, edge && left == down ? left : here);
      large.set(x * 2 + 1, y * 2 + 1, edge && down == right ? right : here);
    }
  }
  return large;
}

// The first generation shows 28 × 28 pixels of a back doubled; here 24 × 24 have room, from where the figure begins.
Picture back(const Picture& first) {
  int top = 28, left = 28, right = 0;
  for (int y = 0; y < 28; ++y)
    for (int x = 0; x < 28; ++x)
      if (first.at(x, y)) {
        top = std::min(top, y);
        left = std::min(left, x);
        right = std::max(right, x);
      }
  // The window is centred on the figure and kept within the 28 columns, hence at most 4. Columns 6
  // to 25 give 15 - 12 = 3; an empty picture gives 2, 4.
  int x = std::clamp((left + right) / 2 - 12, 0, 4), y = std::min(top, 4);
  return doubled(first.part(x, y, 24, 24));
}

class Drawings {
 public:
  explicit Drawings(Cartridge& cartridge) : cartridge_(cartridge) {
    // Each group is a copy, so its pictures can be moved out. If two groups share a name, the
    // later one wins.
    for (auto group : {creatureArt(), storyCreatureArt(), peopleArt(), sceneArt("tobrin"), gen2CreatureArt()})
      for (Artwork& art : group) drawn_[std::string(art.name)] = std::move(art.picture);
  }
  // The size counts only for the placeholder; an existing drawing keeps its own.
  Picture find(const std::string& name, int width, int height) const {
    auto found = drawn_.find(name);
    return found == drawn_.end() ? plain(name, width, height) : found->second;
  }
  bool has(const std::string& name) const { return drawn_.contains(name); }
  void write(const std::string& name, const Picture& picture, Cartridge::Clear clear = Cartridge::Clear::Edge) {
    cartridge_.picture(name, picture, clear);
  }

 private:
  Cartridge& cartridge_;
  std::map<std::string, Picture> drawn_;
};

void writeCreaturePictures(Cartridge& cartridge, Drawings& drawings) {
  auto icons = table();
  std::set<std::string_view> known;
  for (const CreatureInfo& words : creatureInfo()) {
    // A creature with a role borrows the drawing of that role, but its files are still named after
    // its own species.
    std::string id = speciesId(words.number), file = lower(id), drawing = words.role.empty() ? file : lower(words.role);
    std::string front = "battle/front/", behind = "battle/back/";
    drawings.write(front + file, drawings.find(front + drawing, 48, 48));
    // The placeholder is made at full size directly; back() would crop and double it like a
    // drawing.
    drawings.write(behind + file, drawings.has(behind + drawing) ? back(drawings.find(behind + drawing, 32, 32)) : plain(file, 48, 48));
    icons->set(Value(id), table({{"image", "assets/generated/icons/" + std::string(words.icon) + ".png"}}));
    // Creatures may share an icon: the table gets a row for each creature, the picture is written
    // once.
    if (known.insert(words.icon).second) {
      std::string icon = "icons/" + std::string(words.icon);
      drawings.write(icon, drawings.find(icon, 16, 32));
    }
  }
  cartridge.data("icons", icons);
  const std::string letters = lower(speciesId(LETTER_CREATURE)) + "_";
  // Files count from 1, letterCreature from 0. The back is the front mirrored, so column 0 takes
  // column 47.
  for (int letter = 1; letter <= 26; ++letter) {
    const Picture type = gen3::letterCreature(letter - 1);
    Picture front(48, 48), behind(48, 48);
    front.paste(type, 3, 6);
    for (int y = 0; y < 48; ++y)
      for (int x = 0; x < 48; ++x) behind.set(x, y, front.at(47 - x, y));
    drawings.write("battle/front/" + letters + std::to_string(letter), front);
    drawings.write("battle/back/" + letters + std::to_string(letter), behind);
  }
}

// The colours of people's clothes on the map; those without a row are brown.
constexpr std::pair<std::string_view, int> SLOTS[] = {
    {"PLAYER", 1},  {"PLAYER_BICYCLE", 1}, {"PLAYER_SURFING", 1}, {"RIVAL", 2},     {"GIRL", 8},    {"SISTER", 7},
    {"MOTHER", 3},  {"NURSE", 8},          {"CLERK", 2},          {"SCIENTIST", 5}, {"FISHER", 2},  {"BOY", 3},
    {"GAMBLER", 7}, {"KITE_BOY", 6},       {"GARDENER", 3},       {"SCOUT", 3},     {"BOSS", 5},    {"GYM_GUIDE", 2},
    {"WOMAN", 7},   {"BALL", 4},           {"KIVDEX", 1},         {"PAPER", 5},     {"BOULDER", 5}, {"MOUSE", 8},
    {"BIRD", 2},    {"BEAR", 4},           {"OLD_MAN", 4},        {"DIGGER", 6},    {"MENTOR", 4}};

void writeSprites(Cartridge& cartridge) {
  gen1::writePeople(cartridge);
  std::vector<Value> ids;
  std::vector<Cartridge::Record> rows;
  for (auto [id, slot] : SLOTS) {
    ids.push_back(id);
    rows.push_back({slot});
  }
  // The rows carry no id, so ids and rows must grow together and in the same order.
  if (cartridge.edition() == "nevrin")
    for (std::string_view id : {"PLAYER_GIRL", "PLAYER_BICYCLE_GIRL", "PLAYER_SURFING_GIRL"}) {
      ids.push_back(id);
      rows.push_back({1});
    }
  cartridge.list("sprite", ids);
  cartridge.records("sprites", "sprite", "*", {{"palette", "u8"}}, rows);
}

}  // namespace

void writePictures(Cartridge& cartridge) {
  Drawings drawings(cartridge);
  writeCreaturePictures(cartridge, drawings);
  for (const TrainerArt& trainer : TRAINERS) {
    std::string name = "battle/trainers/" + std::string(trainer.picture);
    drawings.write(name, drawings.find(name, 56, 56));
  }
  // Leaders are not in the Drawings store and are written straight from their own list.
  for (const Artwork& leader : leaderArt()) drawings.write(std::string(leader.name), leader.picture);
  drawings.write("battle/back/player", back(drawings.find("battle/back/player", 32, 32)));
  drawings.write("battle/trainers/player", drawings.find("battle/trainers/player", 56, 56));
  drawings.write("battle/back/girl", back(girlBack()));
  drawings.write("battle/trainers/girl", girl());
  drawings.write("battle/hud", drawings.find("battle/hud", 128, 16), Cartridge::Clear::Everywhere);
  drawings.write("battle/balls", drawings.find("battle/balls", 32, 8));
  writeLetters(cartridge);
  writeScreens(cartridge, drawings.find("battle/anim0", 128, 40));
  writeSprites(cartridge);
}

}  // namespace practice::gen2
