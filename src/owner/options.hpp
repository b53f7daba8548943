// What options of the machine do in a running game, and the keys that change them. When a key may act is each generation's question.
#pragma once

#include "core/game.hpp"

namespace owner {

// All that every generation heeds; its own sound, colours and touch controls it does itself, before this. True: a stored panel effect is
// gone and now reads "off", so the options want writing. `width` and `height`: of the handheld's picture.
bool applyOptions(core::Game& game, int width, int height);

void applyPerformance(core::Game& game);  // a new tier of the device: only its caps
void cycleTilt(core::Game& game);
void cycleZoom(core::Game& game);
void stepZoom(core::Game& game, int direction);                                              // writes once, when the wheel rests
bool passKey(core::Game& game, std::string_view key, const Value& top, const Value& world);  // a mod's pass took it

}  // namespace owner
