#include "gen3/battle_anims/routines.hpp"

namespace gen3 {

// args: 0 what, 1 frames between steps, 2 and 3 from and to (sixteenths), 4 colour
static void fade(TaskFlow& f) {
  f.vm->tints.beginFade(f.tinted(f.args[0]), f.args[1], f.args[2], f.args[3], uint16_t(f.args[4]));
  do f.frame();
  while (f.vm->tints.isFading());
}

void addColors(AnimNames& names) { add(names, {}, {{"SimplePaletteBlend", task<fade>}, {"_noGfx_SimplePaletteBlend", task<fade>}}); }

}  // namespace gen3
