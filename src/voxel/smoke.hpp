// Smoke from chimneys. Most homes have one, always the same ones, and its puffs lean with the wind.
#pragma once

#include "voxel/height_grid.hpp"
#include "voxel/particles.hpp"

namespace voxel {

struct Smoke {
  void setStacks(const HeightGrid& grid);  // chimneys that remain keep their smoke
  void reset();
  void update(const AirStep& step, bool wet, Random& chance);  // `wet`: in rain chimneys smoke more
  void build(double shiftX, double shiftY, Shape& chimneys, Shape& smoke) const;

  struct Stack {  // positions are relative to the landscape
    double x = 0, y = 0, foot = 0, top = 0;
    double next = 0;  // seconds until the next puff
  };
  struct Puff {
    Vector at;
    double life = 0, phase = 0, age = 0;
  };
  std::vector<Stack> stacks;
  std::vector<Puff> puffs;
  int seen = 0;  // visible chimneys

 private:
  double time_ = 0;
};

}  // namespace voxel
