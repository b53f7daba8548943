/*
 * Turns drawings of four shades into pictures whose pixels are numbers in a palette of up to three
 * dyes. The constructor gathers drawings by name; front, back, creature and icon look one up, cut
 * it out, enlarge it where needed and tone it. Cutting must come before toning, which skips what
 * was marked as clear. The palettes made by colours follow the numbering of ink, so both must
 * change together.
 */
#include "practice/gen3/pictures.hpp"

#include <cmath>

#include "practice/cartridge.hpp"
#include "practice/gen3/metatiles.hpp"
#include "practice/gen3/new_creatures.hpp"

namespace practice::gen3 {
namespace {

constexpr uint8_t CLEAR = 255;

// Paper that touches the edge is see-through, paper inside a figure stays white.
Picture cutOut(const Picture& drawn) {
  // Fills inwards from all four edges. visit turns away inked pixels and those marked before, as
  // neither is 0, so no pixel is stacked twice and the loop ends.
  Picture made = drawn;
  std::vector<std::pair<int, int>> open;
  auto visit = [&](int x, int y) {
    if (!made.inside(x, y) || made.at(x, y)) return;
    made.set(x, y, CLEAR);
    open.emplace_back(x, y);
  };
  for (int x = 0; x < drawn.width; ++x) {
    visit(x, 0);
    visit(x, drawn.height - 1);
  }
  for (int y = 0; y < drawn.height; ++y) {
    visit(0, y);
    visit(drawn.width - 1, y);
  }
  while (!open.empty()) {
    auto [x, y] = open.back();
    open.pop_back();
    visit(x - 1, y);
    visit(x + 1, y);
    visit(x, y - 1);
    visit(x, y + 1);
  }
  return made;
}

int dyeOf(Dye part, Who who) {
  if (who == Who::Person) return part == Dye::Skin ? 1 : part == Dye::Dark || part == Dye::Thing ? 2 : 0;
  return part == Dye::Coat ? 0 : part == Dye::Pale || part == Dye::Skin ? 1 : 2;
}

// From four shades to the tones of each dye; where shadow begins it is only half as dark.
Picture toned(const Picture& cut, Who who) {
  Picture made(cut.width, cut.height);
  auto dye = [&](int x, int y) { return dyeOf(Dye(cut.dyeAt(x, y)), who); };
  for (int y = 0; y < cut.height; ++y)
    for (int x = 0; x < cut.width; ++x) {
      const uint8_t shade = cut.at(x, y);
      if (shade == CLEAR) continue;
      auto lit = [&](int i, int j) { return cut.at(i, j) < 2 && dye(i, j) == dye(x, y); };
      // A half tone needs light of the same dye to the left or above, and more shadow at the lower
      // right, so thin shadows stay full. In dye 1 it gives 1 + 5 + 2 = 8 instead of 9.
      const bool half = shade == 2 && (lit(x - 1, y) || lit(x, y - 1)) && cut.at(x + 1, y + 1) == 2;
      made.set(x, y, ink(dye(x, y), half ? 2 : TONE_OF[shade]));
    }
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

// Twice as large; corners become round where both sides agree.
Picture doubled(const Picture& small) {
  Picture made(small.width * 2, small.height * 2);
  for (int y = 0; y < small.height; ++y)
    for (int x = 0; x < small.width; ++x) {
      auto same = [&](int dx, int dy, int ex, int ey) {
        const int ax = x + dx, ay = y + dy, bx = x + ex, by = y + ey;
        return small.inside(ax, ay) && small.inside(bx, by) && small.at(ax, ay) == small.at(bx, by);
      };
      const bool line = same(0, -1, 0, 1) || same(-1, 0, 1, 0);
      for (int i = 0; i < 4; ++i) {
        const int dx = i % 2 ? 1 : -1, dy = i / 2 ? 1 : -1;
        // Where the two neighbours at this corner agree, it takes their shade and the dye of the
        // one beside it. If opposite neighbours agree, a line may run through, and all four
        // corners keep the pixel's own.
        const int from = !line && same(dx, 0, 0, dy) ? x + dx : x;
        made.set(x * 2 + i % 2, y * 2 + i / 2, small.at(from, y));
        made.setDye(x * 2 + i % 2, y * 2 + i / 2, small.dyeAt(from, y));
      }
    }
  return made;
}

Picture framed(const Picture& picture, Who who) {
  Picture made(SIDE, SIDE);
  made.paste(toned(cutOut(picture), who), (SIDE - picture.width) / 2, SIDE - picture.height);
  return made;
}

Pictures::Pictures() {
  for (auto group : {creatureArt(), storyCreatureArt(), gen2CreatureArt(), gen3CreatureArt(), peopleArt(), sceneArt("tobrin")})
    for (Artwork& art : group) drawn_[std::string(art.name)] = std::move(art.picture);
  drawn_["battle/back/" + lower(speciesId(WEATHER_CREATURE))] = weatherCreature(true)[0];
}

const Picture* Pictures::find(const std::string& name) const {
  auto at = drawn_.find(name);
  return at == drawn_.end() ? nullptr : &at->second;
}

Picture Pictures::front(const std::string& name, Who who) const {
  const Picture* found = find(name);
  return framed(found ? *found : ball(48), who);
}

Picture Pictures::back(const std::string& name, Who who) const {
  const Picture* found = find(name);
  // Cut while still whole, so that the edges of the 28 × 28 part do not open white areas inside
  // the figure. Doubled to 56 × 56, it lands at (4, 8).
  const Picture large = toned(doubled(cutOut(found ? *found : ball(28)).part(0, 0, 28, 28)), who);
  Picture made(SIDE, SIDE);
  made.paste(large, (SIDE - large.width) / 2, SIDE - large.height);
  return made;
}

Picture Pictures::creature(std::string_view folder, int species, const CreatureInfo& words) const {
  if (species == LETTER_CREATURE) return framed(letterCreature(0));
  std::string name = std::string(folder) + lower(words.role), plain = std::string(folder) + lower(speciesId(species));
  // The drawing of the role goes first. Without a role, or without a drawing of it, the species'
  // own name is looked up.
  if (words.role.empty() || !find(name)) name = plain;
  return folder == "battle/back/" ? back(name) : front(name);
}

Picture Pictures::icon(std::string_view name) const {
  const Picture* found = find("icons/" + std::string(name));
  return toned(doubled(cutOut(found ? *found : Picture(ball(16)).part(0, 0, 16, 32))), Who::Creature);
}

// The mask drops the bit that each five-bit channel shifts into the one below. 31 and 31 give 15 +
// 15 = 30, so nothing carries over, but the lowest bit is lost.
static uint16_t between(uint16_t one, uint16_t other) { return uint16_t((one >> 1 & 0x3DEF) + (other >> 1 & 0x3DEF)); }

std::vector<uint16_t> colours(std::string_view dyes) {
  constexpr size_t PALE = 1;
  std::vector<uint16_t> made = {0};
  for (size_t i = 0; i < dyes.size(); ++i) {
    const auto [light, base, dark, outline] = dye(dyes[i]);
    // Five entries for each dye, in the order of the tones: with the clear entry in front, three
    // dyes fill exactly 16.
    for (uint16_t colour : {i == PALE ? light : between(light, base), base, between(base, dark), dark, outline}) made.push_back(colour);
  }
  return made;
}

}  // namespace practice::gen3
