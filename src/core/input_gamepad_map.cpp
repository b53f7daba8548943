/*
 * Answers questions about pad names and button numbers from small constant tables, in which the
 * first match wins. The only state is `nx`, which chooses between the Switch's tables and the
 * common ones. `Input::applyBindings` copies the tables of `gamepadBindings` and `rawBindings` and
 * lays the player's rebinds over them, while the `map` functions answer from the tables alone and
 * know no rebinds. Apart from that, `initGamepadMappings` hands controller mappings to the
 * devices.
 */
#include "core/input_gamepad_map.hpp"

#include "host/events.hpp"
#include "host/system.hpp"

namespace core {

using PadBinding = GamepadMap::PadBinding;
using RawBinding = GamepadMap::RawBinding;

static constexpr PadBinding DEFAULT_GAMEPAD_BINDINGS[] = {
    {"dpup", "up"}, {"dpdown", "down"}, {"dpleft", "left"}, {"dpright", "right"},
    {"a", "a"},     {"b", "b"},         {"start", "start"}, {"back", "select"},
};
// The Switch: "a" is the lower face button and "b" the right one, as on every pad, but this console confirms with the right one.
static constexpr PadBinding NX_GAMEPAD_BINDINGS[] = {
    {"dpup", "up"}, {"dpdown", "down"}, {"dpleft", "left"}, {"dpright", "right"},
    {"a", "b"},     {"b", "a"},         {"start", "start"}, {"back", "select"},
};

// Common pads have their menu buttons at 7 and 8 or at 9 and 10.
static constexpr RawBinding RAW_BUTTON_BINDINGS[] = {{1, "a"}, {2, "b"}, {7, "select"}, {8, "start"}, {9, "select"}, {10, "start"}};
// 7 and 8 are absent here, so `Input` gets no default binding for them on the Switch;
// `mapRawButton` still finds them in the common table.
static constexpr RawBinding NX_RAW_BUTTON_BINDINGS[] = {{1, "b"}, {2, "a"}, {9, "select"}, {10, "start"}};
static constexpr RawBinding RAW_TO_GAMEPAD_BUTTON[] = {
    {1, "a"},          {2, "b"},           {3, "x"},      {4, "y"},      {5, "leftshoulder"}, {6, "rightshoulder"},
    {7, "back"},       {8, "start"},       {9, "back"},   {10, "start"}, {11, "triggerleft"}, {12, "triggerright"},
    {13, "leftstick"}, {14, "rightstick"}, {15, "guide"},
};

// No name on the right is itself an alias, so one look-up is enough and normalizing a name twice
// changes nothing.
static constexpr PadBinding PAD_ALIASES[] = {
    {"lefttrigger", "triggerleft"}, {"righttrigger", "triggerright"}, {"lsup", "leftstick_up"},  {"lsdown", "leftstick_down"},
    {"lsleft", "leftstick_left"},   {"lsright", "leftstick_right"},   {"rsup", "rightstick_up"}, {"rsdown", "rightstick_down"},
    {"rsleft", "rightstick_left"},  {"rsright", "rightstick_right"},
};

// clang-format off
static constexpr std::string_view POLLABLE_PAD_BUTTONS[] = {
    "a", "b", "x", "y", "back", "guide", "start", "leftstick", "rightstick", "leftshoulder", "rightshoulder",
    "dpup", "dpdown", "dpleft", "dpright", "triggerleft", "triggerright",
    "leftstick_up", "leftstick_down", "leftstick_left", "leftstick_right",
    "rightstick_up", "rightstick_down", "rightstick_left", "rightstick_right",
    "misc1", "paddle1", "paddle2", "paddle3", "paddle4", "touchpad",
};
// clang-format on

static std::string_view lookUp(std::span<const PadBinding> bindings, std::string_view pad) {
  for (const PadBinding& binding : bindings)
    if (binding.pad == pad) return binding.button;
  return {};
}
static std::string_view lookUp(std::span<const RawBinding> bindings, int number) {
  for (const RawBinding& binding : bindings)
    if (binding.number == number) return binding.button;
  return {};
}

// Both tables must keep the same length: arrays of different sizes have no common type here that
// turns into a span.
std::span<const PadBinding> GamepadMap::gamepadBindings() const { return nx ? NX_GAMEPAD_BINDINGS : DEFAULT_GAMEPAD_BINDINGS; }

std::span<const RawBinding> GamepadMap::rawBindings() const {
  // These two differ in length, so one side has to be made a span explicitly for the expression to
  // compile.
  return nx ? std::span<const RawBinding>(NX_RAW_BUTTON_BINDINGS) : RAW_BUTTON_BINDINGS;
}

std::string_view GamepadMap::mapGamepadButton(std::string_view pad) const { return lookUp(gamepadBindings(), pad); }

std::string_view GamepadMap::mapRawButton(int number) const {
  std::string_view button = lookUp(rawBindings(), number);
  // On the Switch 1 gives "b" from its own table, and 7, which is not in it, gives "select" from
  // the common one. A number in neither, such as 3, gives an empty text.
  return button.empty() ? lookUp(RAW_BUTTON_BINDINGS, number) : button;
}

// The Switch needs no table of its own here.
std::string_view GamepadMap::mapRawToGamepadButton(int number) const { return lookUp(RAW_TO_GAMEPAD_BUTTON, number); }

std::string_view GamepadMap::mapLauncherButton(std::string_view pad) const {
  static constexpr PadBinding SWAPPED[] = {{"a", "b"}, {"b", "a"}, {"x", "y"}, {"y", "x"}};
  if (pad == "back") return "select";
  // Only the four face buttons change places, and only on the Switch; other names come back as
  // they are. The result may then be a view of the caller's own text, which has to live as long.
  std::string_view swapped = nx ? lookUp(SWAPPED, pad) : "";
  return swapped.empty() ? pad : swapped;
}

std::string_view GamepadMap::displayChordDigit(std::string_view pad) const {
  static constexpr PadBinding DIGITS[] = {{"y", "5"}, {"x", "6"}, {"leftshoulder", "7"}};
  // The digit follows the handheld's button and not the pad's name: "2" goes with A, "3" with B.
  // On the Switch pad "a" means "b" and so gives "3".
  if (pad == "a" || pad == "b") return mapGamepadButton(pad) == "a" ? "2" : "3";
  return lookUp(DIGITS, pad);
}

std::string_view GamepadMap::normalizePad(std::string_view pad) {
  std::string_view name = lookUp(PAD_ALIASES, pad);
  // An unknown name is no error and passes through, as a view of the argument.
  return name.empty() ? pad : name;
}

bool GamepadMap::isPollable(std::string_view pad) {
  // Names such as "joy5" aren't in the list, which keeps raw joystick buttons out of `padPoll_`.
  return std::find(std::begin(POLLABLE_PAD_BUTTONS), std::end(POLLABLE_PAD_BUTTONS), pad) != std::end(POLLABLE_PAD_BUTTONS);
}

// Null gives false, so an event without a joystick is handled as one from a raw joystick.
bool GamepadMap::ignoreRawForJoystick(const host::Joystick* joystick) { return joystick && joystick->isGamepad(); }

bool GamepadMap::isAccelerometer(const host::Joystick* joystick) {
  if (!joystick) return false;
  std::string name = joystick->name();
  // Lower case for ASCII letters only: 'A' is 65 and becomes 97, which is 'a'. The word may then
  // stand anywhere in the name.
  for (char& c : name) c = c >= 'A' && c <= 'Z' ? char(c + 32) : c;
  return name.find("accelerometer") != std::string::npos;
}

void initGamepadMappings(host::Events& devices, host::System& system, FunctionRef<Result<std::string>(const std::string& name)> read) {
  auto own = system.env("SDL_GAMECONTROLLERCONFIG");
  // Asked only when the first variable isn't set at all; one that is set but empty counts as set,
  // and then neither adds a mapping.
  if (!own) own = system.env("SDL_GAMECONTROLLERCONFIG_FILE");
  if (own && !own->empty()) devices.addMappings(*own);
  // A database that can't be read is simply left out.
  if (auto database = read("gamecontrollerdb.txt")) devices.addMappings(*database);
}

}  // namespace core
