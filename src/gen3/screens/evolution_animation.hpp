// `EvolutionAnimation`: the animation of an evolution as the handheld showed it, with its own sprites, palettes and scanline effects.
#pragma once

#include "gen3/video/index_images.hpp"
#include "gen3/video/ppu.hpp"
#include "gen3/video/tasks.hpp"

namespace gen3 {

class EvolutionAnimation {
 public:
  EvolutionAnimation(render::Assets& assets, const host::ImageData& before, const host::ImageData& after);

  void step();  // a logic step
  bool draw();  // false: this machine cannot show it, or the pictures have more colours than a palette

 private:
  enum Who { BEFORE, AFTER };
  void loadPicture(Who who, const host::ImageData& picture);
  void alternateForms();
  void brighten();

  render::Assets& assets_;
  IndexImages images_;
  Ppu ppu_;
  Tasks tasks_;
  int clock_ = 0;
  bool complete_ = true;
};

}  // namespace gen3
