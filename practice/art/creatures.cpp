/*
 * Gathers the icon art first, then draws five families of drawings in turn and appends each under
 * its name.
 */
#include "practice/art/draw_lists.hpp"

namespace practice {

std::vector<Artwork> creatureArt() {
  std::vector<Artwork> art = iconArt();
  for (auto family : {starterDrawings(), meadowDrawings(), oddDrawings(), followerDrawings(), fossilDrawings()})
    for (const Drawing& drawing : family) art.push_back({drawing.name, drawing.draw()});
  return art;
}

}  // namespace practice
