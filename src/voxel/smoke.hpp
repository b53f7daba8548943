// Most homes have a chimney, always the same ones, and from each rise soft puffs that lean into the wind.
#pragma once

#include "voxel/height_grid.hpp"
#include "voxel/particles.hpp"

namespace voxel {

struct Smoke {
  void setStacks(const HeightGrid& grid);  // what smokes already goes on as it did
  void reset();
  void update(const AirStep& step, bool wet, Random& chance);  // wet: a fire is lit
  void build(double shiftX, double shiftY, Shape& chimneys, Shape& smoke) const;

  struct Stack {  // places are those of the land
    double x = 0, y = 0, foot = 0, top = 0;
    double next = 0;  // seconds until the next puff
  };
  struct Puff {
    Vector at;
    double life = 0, phase = 0, age = 0;
  };
  std::vector<Stack> stacks;
  std::vector<Puff> puffs;
  int seen = 0;  // stacks in view

 private:
  double time_ = 0;
};

}  // namespace voxel
