// Fireflies over grass and woods at night, and by day an occasional flock of birds that leaves the trees.
#pragma once

#include "voxel/height_grid.hpp"
#include "voxel/particles.hpp"

namespace voxel {

struct Critters {
  void setSpots(const HeightGrid& grid);  // when a new landscape was built
  void reset();
  void update(const AirStep& step, double night, bool birdsMayLeave, Random& chance);
  void build(double shiftX, double shiftY, Shape& glow, Shape& plain) const;

  struct Fly {  // positions are relative to the landscape
    Vector at;
    double phase = 0, speed = 1, life = 0;
  };
  struct Bird {
    Vector at, speed;
    double phase = 0, delay = 0, age = 0;
  };
  std::vector<Fly> flies;
  std::vector<Bird> birds;
  int flocks = 0;  // flocks so far

 private:
  const Vector* pick(const std::vector<Vector>& spots, const AirStep& step, bool spread, Random& chance) const;
  void moveFlies(const AirStep& step, Random& chance);
  void sendFlock(const AirStep& step, Random& chance);

  std::vector<Vector> trees_, low_;  // treetops; everything that sways
  double time_ = 0, nextFlock_ = 1.5, glow_ = 0;
};

}  // namespace voxel
