// Animated metatiles: each film advances whether it is visible or not.
#include "gen3/video/tileset_pairs.hpp"

namespace gen3 {

void NativeTileset::stepAnimations() { ++clock_; }

void NativeTileset::animate(Loaded& pair) {
  for (MetatileFilm& film : pair.prepared.films) {
    const int frame = int(clock_ / film.steps % film.count());
    if (frame == film.shown) continue;
    film.shown = frame;
    const Ref<host::Image>& image = film.over ? pair.overImage : pair.image;
    for (size_t i = 0; image && i < film.places.size(); ++i)
      image->replace(film.frames[size_t(frame) * film.places.size() + i], film.places[i].first, film.places[i].second);
  }
}

void NativeTileset::refresh() {
  for (const std::string& name : visible_) {
    const auto known = pairs_.find(name);
    if (known == pairs_.end() || !known->second) continue;
    if (known->second->recoloured) recolour(*known->second);
    animate(*known->second);
  }
}

}  // namespace gen3
