#include "practice/gen3/pictures.hpp"

#include <cmath>

#include "practice/cartridge.hpp"
#include "practice/gen3/metatiles.hpp"
#include "practice/gen3/newcomers.hpp"

namespace practice::gen3 {
namespace {

// Paper that touches the edge is see-through, paper inside a figure stays white.
Picture cutOut(const Picture& drawn) {
  Picture made(drawn.width, drawn.height, 1);
  std::vector<std::pair<int, int>> open;
  auto visit = [&](int x, int y) {
    if (!made.inside(x, y) || drawn.at(x, y) || !made.at(x, y)) return;
    made.set(x, y, 0);
    open.emplace_back(x, y);
  };
  for (int x = 0; x < drawn.width; ++x) visit(x, 0), visit(x, drawn.height - 1);
  for (int y = 0; y < drawn.height; ++y) visit(0, y), visit(drawn.width - 1, y);
  while (!open.empty()) {
    auto [x, y] = open.back();
    open.pop_back();
    visit(x - 1, y), visit(x + 1, y), visit(x, y - 1), visit(x, y + 1);
  }
  for (size_t i = 0; i < made.shades.size(); ++i)
    if (made.shades[i]) made.shades[i] = uint8_t(1 + drawn.shades[i]);
  return made;
}

Picture doubled(const Picture& small) {
  Picture made(small.width * 2, small.height * 2);
  for (int y = 0; y < made.height; ++y)
    for (int x = 0; x < made.width; ++x) made.set(x, y, small.at(x / 2, y / 2));
  return made;
}

Picture ball(int side) {
  Picture made(side, side);
  for (int y = 0; y < side; ++y) {
    for (int x = 0; x < side; ++x) {
      double far = std::hypot(x + 0.5 - side / 2., y + 0.5 - side / 2.) / (side / 2.);
      made.set(x, y, far > 0.95 ? 0 : far > 0.85 ? 3 : uint8_t(1 + (x / 4 + y / 4) % 2));
    }
  }
  return made;
}

}  // namespace

Picture framed(const Picture& picture) {
  Picture made(SIDE, SIDE);
  made.paste(cutOut(picture), (SIDE - picture.width) / 2, SIDE - picture.height);
  return made;
}

Pictures::Pictures() {
  for (auto group : {creatureArt(), newcomerArt(), visitorArt(), strangerArt(), peopleArt(), sceneArt("tobrin")})
    for (Artwork& art : group) drawn_[std::string(art.name)] = std::move(art.picture);
}

const Picture* Pictures::find(const std::string& name) const {
  auto at = drawn_.find(name);
  return at == drawn_.end() ? nullptr : &at->second;
}

Picture Pictures::front(const std::string& name) const {
  const Picture* found = find(name);
  return framed(found ? *found : ball(48));
}

Picture Pictures::back(const std::string& name) const {
  const Picture* found = find(name);
  return framed(doubled(found ? found->part(0, 0, 28, 28) : ball(28)));
}

Picture Pictures::creature(std::string_view folder, int species, const CreatureWords& words) const {
  if (species == LETTER_CREATURE) return framed(letterCreature(0));
  std::string name = std::string(folder) + lower(words.role), plain = std::string(folder) + lower(speciesId(species));
  if (words.role.empty() || !find(name)) name = plain;
  return folder == "battle/back/" ? back(name) : front(name);
}

Picture Pictures::icon(std::string_view name) const {
  const Picture* found = find("icons/" + std::string(name));
  return cutOut(doubled(found ? *found : Picture(ball(16)).part(0, 0, 16, 32)));
}

std::vector<uint16_t> colours(char name, char shadow) {
  std::vector<uint16_t> made = {0};
  for (uint16_t colour : dye(name)) made.push_back(colour);
  if (shadow) made[3] = dye(shadow)[1];  // whoever is of two kinds has something of both
  return made;
}

}  // namespace practice::gen3
