// Rain, snow and ash that fall within the scene, in front of houses and behind them, and how they tint the land. The game draws all other
// weather itself.
#pragma once

#include <optional>

#include "voxel/cells.hpp"
#include "voxel/particles.hpp"

namespace voxel {

enum class Precipitation : uint8_t { Rain, Storm, Downpour, Snow, Ash };

std::optional<Precipitation> precipitationOf(int weather);  // from the game's weather number
double windOf(std::optional<Precipitation> falling);        // px that the top of a tree sways

struct Weather3d {
  void update(const AirStep& step, std::optional<Precipitation> now, Random& chance);
  std::optional<Colour> tint() const;  // none: no precipitation. Components may exceed 1
  void build(Shape& plain) const;
  void reset();

  struct Flake {
    Vector at;
    double phase = 0, speed = 1;
  };
  std::optional<Precipitation> kind;  // still set while it ends
  std::vector<Flake> flakes;

 private:
  void move(const AirStep& step, Random& chance);
  double level_ = 0, time_ = 0, flash_ = 0, nextFlash_ = 8;
};

}  // namespace voxel
