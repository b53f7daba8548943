/*
 * Adds up the time for which a quit chord is held on a pad or the keyboard, and calls leave_ at
 * HOLD.
 */
#include "shell/emergency_quit.hpp"

namespace shell {

static bool chordOn(const host::Joystick& pad) {
  if (pad.isGamepad()) return pad.isDown("start") && (pad.isDown("back") || pad.isDown("guide"));
  // Unmapped pads have these buttons at 7 and 8, or at 9 and 10.
  return (pad.rawButton(7) || pad.rawButton(9)) && (pad.rawButton(8) || pad.rawButton(10));
}

bool EmergencyQuit::held() const {
  for (const host::JoystickPtr& pad : events_.joysticks())
    if (chordOn(*pad)) return true;
  return (events_.isDown("escape") && events_.isDown("return")) || (events_.isDown("lalt") && events_.isDown("f4"));
}

void EmergencyQuit::check(double dt) {
  // A single frame without the chord starts the count again from zero.
  time_ = held() ? time_ + dt : 0;
  if (time_ >= HOLD) leave_();
}

}  // namespace shell
