// Animated metatiles: each film advances whether it is visible or not.
#include "gen3/video/tileset_pairs.hpp"

namespace gen3 {

void NativeTileset::stepAnimations() { ++clock_; }

void NativeTileset::animate(Loaded& pair) {
  for (MetatileAnimation& animation : pair.prepared.animations) {
    // The frame follows from the clock alone, so a pair that was out of sight needs no catching
    // up: with 8 steps and 4 frames, clock 50 gives 50 / 8 = 6 and 6 % 4 = 2.
    const int frame = int(clock_ / animation.steps % animation.count());
    if (frame == animation.shown) continue;
    animation.shown = frame;
    const Ref<host::Image>& image = animation.over ? pair.overImage : pair.image;
    for (size_t i = 0; image && i < animation.places.size(); ++i)
      image->replace(animation.frames[size_t(frame) * animation.places.size() + i], animation.places[i].first, animation.places[i].second);
  }
}

void NativeTileset::refresh() {
  for (const std::string& name : visible_) {
    const auto known = pairs_.find(name);
    if (known == pairs_.end() || !known->second) continue;
    // Recolouring comes first, as it replaces the whole picture; animate then paints the current
    // frames over it.
    if (known->second->recoloured) recolour(*known->second);
    animate(*known->second);
  }
}

}  // namespace gen3
