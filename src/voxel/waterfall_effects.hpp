// Effects at the foot of a waterfall: drifting mist, falling drops, and froth on the pool.
#pragma once

#include "voxel/height_grid.hpp"
#include "voxel/particles.hpp"

namespace voxel {

struct WaterfallEffects {
  void setFalls(const HeightGrid& grid, bool sameMap);  // `sameMap`: existing particles are kept
  void reset();
  bool isActive() const { return !falls.empty() || !mist.empty() || !spray.empty() || !froth.empty(); }
  void update(const AirStep& step, Random& chance);
  void build(double shiftX, double shiftY, const Colour& tint, Shape& glow) const;

  struct Source {
    Waterfall fall;
    double owed = 0;  // the fraction of the next puff that is due
  };
  struct Puff {  // positions are relative to the landscape
    Vector at, speed;
    double life = 0, size = 0, phase = 0, age = 0;
  };
  struct Drop {
    Vector at, speed;
    double ground = 0, age = 0;
  };
  std::vector<Source> falls;
  std::vector<Puff> mist, froth;
  std::vector<Drop> spray;

 private:
  void rise(const Source& source, double power, double budget, Random& chance);
  double time_ = 0;
};

}  // namespace voxel
