// The settings of the on-screen pad that are kept for a player, and where its controls lie until they are moved.
#pragma once

#include <array>
#include <optional>
#include <string>

#include "base/table.hpp"

namespace host {
class System;
}

namespace touch {

enum PadControl : uint8_t { DPAD, BUTTON_A, BUTTON_B, START, SELECT, HOTBAR, SHOULDER_L, SHOULDER_R };
constexpr std::array<std::string_view, 8> CONTROLS = {"dpad", "a", "b", "start", "select", "hotbar", "l", "r"};
constexpr std::array<std::string_view, 2> ORIENTATIONS = {"portrait", "landscape"};
constexpr double SCALE_MIN = 0.6, SCALE_MAX = 1.6, SCALE_STEP = 0.1;
double clampScale(double scale);  // NaN: 1

struct PadZone {  // units of the window
  double cx = 0, cy = 0, w = 0;
  double h = 0;  // 0: round
  double height() const { return h > 0 ? h : w; }
};
using PadLayout = std::array<PadZone, CONTROLS.size()>;
PadLayout defaultLayout(double width, double height, double ox = 0, double oy = 0, double scale = 1);

struct PadPlace {  // a centre, as fractions of the area that the display leaves free
  double x = 0, y = 0;
  bool operator==(const PadPlace&) const = default;
};
struct PadBucket {  // the places for one orientation
  std::array<std::optional<PadPlace>, CONTROLS.size()> positions{};
  double scale = 1;
  bool operator==(const PadBucket&) const = default;
};

struct PadConfig {
  bool enabled = true;
  std::string skin;  // empty: none
  std::array<PadBucket, ORIENTATIONS.size()> layouts{};

  static PadConfig of(const Value& stored);  // from any value, even a broken one
  Ref<Table> record() const;
  bool operator==(const PadConfig&) const = default;
};

// What `TouchControls::applyOptions` is given for a generation. Generation 3 keeps places of its own in its block of the options; switch
// and skin belong to the machine. An older file has them in that block too: they move, and `moved` asks for the options to be written.
struct PadOptions {
  Ref<Table> record;
  bool moved = false;
};
PadOptions padOptions(Table& options, int generation);
Ref<Table> storedPadOptions(const PadConfig& config, const Table& options, int generation);  // the reverse: a partial record

constexpr std::string_view HAPTIC_DEFAULT = "light";
std::string_view normalizeHaptics(const Value& level);
std::string_view hapticLabel(const Value& level);
std::string_view cycleHaptics(const Value& level, int direction = 1);
bool buzz(host::System& system, const Value& level);  // one vibration; false: there was none

}  // namespace touch
