// `GamepadMap`: which button of a pad or joystick means which button of the handheld, before the player's own rebinds.
// The launcher and every game share it. Pads that the machine recognises speak by name ("a", "dpup"); all others only by
// number.
#pragma once

#include <span>
#include <string>
#include <string_view>

#include "base/function_ref.hpp"
#include "base/result.hpp"

namespace host {
class Events;
class Joystick;
class System;
}  // namespace host

namespace core {

struct GamepadMap {
  bool nx = false;  // the Switch: A and B lie the other way round there

  static constexpr double TRIGGER_ON = 0.4, TRIGGER_OFF = 0.2;

  struct PadBinding {
    std::string_view pad, button;
  };
  struct RawBinding {
    int number;  // from 1
    std::string_view button;
  };
  std::span<const PadBinding> gamepadBindings() const;
  std::span<const RawBinding> rawBindings() const;

  // An empty text: nothing is bound.
  std::string_view mapGamepadButton(std::string_view pad) const;
  std::string_view mapRawButton(int number) const;
  std::string_view mapRawToGamepadButton(int number) const;
  std::string_view mapLauncherButton(std::string_view pad) const;
  std::string_view displayChordDigit(std::string_view pad) const;  // the digit key it stands for while Select is held

  static std::string_view normalizePad(std::string_view pad);  // "lsup" is "leftstick_up"
  static bool isPollable(std::string_view pad);                // its state can be asked for by name

  // Whether its raw buttons, axes and hats only repeat the pad's own events.
  static bool ignoreRawForJoystick(const host::Joystick* joystick);
  // A phone's motion sensor: gravity would steer the player.
  static bool isAccelerometer(const host::Joystick* joystick);
};

// The player's own controller mappings, from the environment and "gamecontrollerdb.txt". `read`: the program's files.
void initGamepadMappings(host::Events& devices, host::System& system, FunctionRef<Result<std::string>(const std::string& name)> read);

}  // namespace core
