// Options of the machine that act in a running game, and the keys that change them. Each generation decides when such a key may act.
#pragma once

#include "core/game.hpp"

namespace owner {

// Applies the options that all generations share; sound, colours and touch controls each one applies itself, before this. True: a stored
// panel effect no longer exists and was set to "off", so the options must be written. `width` and `height`: of the handheld's picture.
bool applyOptions(core::Game& game, int width, int height);

void applyPerformance(core::Game& game);  // after a change of the device's performance tier: applies only its caps
void cycleTilt(core::Game& game);
void cycleZoom(core::Game& game);
void stepZoom(core::Game& game, int direction);                                              // writes once, when the wheel rests
bool passKey(core::Game& game, std::string_view key, const Value& top, const Value& world);  // true: a drawing pass of a mod used the key

}  // namespace owner
