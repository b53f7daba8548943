// `AnimSteps`: a compiled animation, in steps of so many frames, each with the small tiles it shows. `AnimShape`: six patterns of balls,
// drops, leaves and petals that the handheld computed instead of reading them from a list.
#pragma once

#include <optional>
#include <span>
#include <vector>

#include "base/value.hpp"

namespace gen1 {

// How the three shades of a tile are shown. X: the two middle ones exchanged. F0 exists on the SGB only; elsewhere it is shown as E4.
enum class ObjectShades : uint8_t { F0, F0X, E4, E4X, OBP1 };

struct AnimSprite {
  uint8_t x = 0, y = 0;  // as the handheld counts: the tile's left edge is at x − 8, its top at y − 16
  int tile = 0, ts = 0;  // `ts`: the sheet that has the tile
  bool xf = false, yf = false;
  ObjectShades obp = ObjectShades::F0;
  bool operator==(const AnimSprite&) const = default;
};

struct AnimSteps {
  struct Step {
    int dur;
    size_t from, count;  // range in `sprites`
  };
  std::vector<Step> steps;
  std::vector<AnimSprite> sprites;
  int frames = 0;  // the sum of all steps

  void add(int dur, std::span<const AnimSprite> shown = {});  // a step lasts at least one frame
  void clear();
  std::span<const AnimSprite> shown(size_t step) const { return std::span(sprites).subspan(steps[step].from, steps[step].count); }
};

struct AnimShape {
  std::string_view effect;
  std::optional<int> tileset;  // loaded before the animation
  bool clean, flash;           // `clean`: ends without an empty frame; `flash`: ends with a flash
  void (*steps)(AnimSteps& out, bool attackerIsPlayer, const Value& data);  // raises an error where `data` lacks something
};
const AnimShape* animShape(std::string_view effect);  // null: `effect` is none of the six

}  // namespace gen1
