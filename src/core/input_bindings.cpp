// How the player's rebinds are laid over the default bindings of `Input`.
#include <charconv>

#include "core/input.hpp"

namespace core {

namespace {
struct DefaultKey {
  std::string_view key, button;
};
}  // namespace
static constexpr DefaultKey DEFAULT_BINDINGS[] = {
    {"up", "up"},       {"w", "up"},          {"down", "down"},    {"s", "down"},     {"left", "left"},     {"a", "left"},
    {"right", "right"}, {"d", "right"},       {"z", "a"},          {"return", "a"},   {"space", "a"},       {"x", "b"},
    {"backspace", "b"}, {"kpenter", "start"}, {"escape", "start"}, {"tab", "select"}, {"rshift", "select"}, {"lshift", "select"},
    {"q", "l"},         {"lctrl", "l"},       {"e", "r"},          {"rctrl", "r"},
};
// The shoulders stand here and, as "l" and "r", among the button bindings too; `padAction` decides
// at the press which of the two counts.
static constexpr GamepadMap::PadBinding DEFAULT_PAD_ACTIONS[] = {
    {"rightshoulder", "speedUp"},
    {"triggerright", "speedUp"},
    {"leftshoulder", "speedDown"},
    {"triggerleft", "speedDown"},
};
static constexpr std::string_view DIRECTIONS[] = {"up", "down", "left", "right"};

static bool isPadAction(std::string_view action) { return action == "speedUp" || action == "speedDown"; }

static bool isDirection(std::string_view button) {
  return std::find(std::begin(DIRECTIONS), std::end(DIRECTIONS), button) != std::end(DIRECTIONS);
}

// "joy5" stands among the pad names for button 5 of a raw joystick.
static std::optional<int> rawNumber(std::string_view pad) {
  int number = 0;
  if (!pad.starts_with("joy")) return {};
  // The whole rest must be a number: "joy5" gives 5, while "joy", "joy5x", "joy-1" and a number
  // too large for an `int` give nothing.
  auto [end, error] = std::from_chars(pad.data() + 3, pad.data() + pad.size(), number);
  if (error != std::errc{} || end != pad.data() + pad.size() || number < 0) return {};
  return number;
}

// Builds the tables anew from the defaults, then lays the rebinds over them: buttons first, then
// the speed actions. That order settles conflicts, so a pad button claimed by both a button and a
// speed action goes to the action. An overlay that is no table leaves the defaults.
void Input::applyBindings(const Value& overlay) {
  keyBindings.clear();
  padBindings.clear();
  joyBindings.clear();
  padActions.clear();
  joyActions.clear();
  explicitPadActions_.clear();
  stickBindings_.clear();
  padPoll_.clear();

  for (const auto& [key, button] : DEFAULT_BINDINGS) keyBindings.emplace(key, button);
  for (const auto& [pad, button] : gamepads.gamepadBindings()) padBindings.emplace(pad, button);
  padBindings.emplace("leftshoulder", "l");
  padBindings.emplace("rightshoulder", "r");
  for (const auto& [number, button] : gamepads.rawBindings()) joyBindings.emplace(number, button);
  for (const auto& [pad, action] : DEFAULT_PAD_ACTIONS) padActions.emplace(pad, action);

  // By name, so that of two that claim one key the later name wins on every machine.
  std::map<std::string_view, Value> rebinds;
  if (const Table* given = overlay.table())
    for (const auto& [action, binding] : *given)
      if (action.isText()) rebinds.emplace(action.text(), binding);
  // Events are looked up by their normalized name, so a rebind to "lsup" has to be stored as
  // "leftstick_up".
  auto padOf = [](const Value& binding) { return std::string(GamepadMap::normalizePad(binding["pad"].text())); };

  for (const auto& [action, binding] : rebinds) {
    if (isPadAction(action)) continue;
    Value key = binding.isText() ? binding : binding["key"];
    // Only the named key changes hands. With "a" rebound to "x", that key stops pressing "b",
    // while "z" goes on pressing "a".
    if (key.isText()) keyBindings.insert_or_assign(std::string(key.text()), action);
    if (std::string pad = padOf(binding); !pad.empty()) {
      padBindings.insert_or_assign(pad, action);
      // If the speed action stayed, `gamepadpressed` would find it and not press the button.
      padActions.erase(pad);
    }
  }
  // Rebinding a speed action frees the pad buttons it had by default, even if the rebind names no
  // pad.
  for (const auto& rebind : rebinds)
    if (isPadAction(rebind.first)) std::erase_if(padActions, [&](const auto& bound) { return bound.second == rebind.first; });
  for (const auto& [action, binding] : rebinds) {
    std::string pad = padOf(binding);
    if (!isPadAction(action) || pad.empty()) continue;
    // With "speedUp" on "leftshoulder", that button loses "l" and its default "speedDown". The set
    // of explicit ones makes the action count even while the shoulders belong to the game.
    padActions.insert_or_assign(pad, action);
    explicitPadActions_.insert(pad);
    padBindings.erase(pad);
  }

  for (const auto& [pad, button] : padBindings)
    if (auto number = rawNumber(pad)) joyBindings.insert_or_assign(*number, button);
  for (const auto& [pad, action] : padActions) {
    auto number = rawNumber(pad);
    if (!number) continue;
    joyActions.insert_or_assign(*number, action);
    // `joystickpressed` doesn't ask `joyAction`, so a number that has an action must not stay
    // among the buttons.
    joyBindings.erase(*number);
  }

  // On the Switch nothing is polled.
  for (const auto& [pad, button] : padBindings)
    if (!gamepads.nx && GamepadMap::isPollable(pad))
      padPoll_.push_back({pad, button, "pad:" + pad, !gamepads.displayChordDigit(pad).empty()});

  for (std::string_view direction : DIRECTIONS) stickBindings_.emplace("leftstick_" + std::string(direction), direction);
  // With "up" on "rightstick_up", "leftstick_up" is taken out and the left stick keeps its other
  // three directions.
  for (const auto& [pad, button] : padBindings) {
    // A direction bound to the right stick replaces that of the left one.
    if (pad.starts_with("rightstick") && isDirection(button)) stickBindings_.erase("leftstick_" + button);
    stickBindings_.erase(pad);
  }

  // The direction that a stick is held in may be bound to something else now: release it until the stick moves again.
  for (std::string stick : {"pad:leftstick_", "pad:rightstick_"})
    for (std::string_view direction : DIRECTIONS) release(stick + std::string(direction));
  // Forgetting the direction makes the next value beyond the threshold count as a change, which
  // presses what is bound now. Otherwise `stickAxisEvents` would see the same direction and report
  // nothing.
  left_.direction = right_.direction = -1;
}

std::string_view Input::padAction(std::string_view pad, bool shoulders) const {
  pad = GamepadMap::normalizePad(pad);
  // With `shoulders`, "rightshoulder" gives no action and so presses "r"; without, it gives
  // "speedUp". The triggers aren't affected. The returned view points into `padActions` and ends
  // with the next `applyBindings`.
  if (shoulders && (pad == "leftshoulder" || pad == "rightshoulder") && !explicitPadActions_.contains(pad)) return {};
  auto bound = padActions.find(pad);
  return bound == padActions.end() ? std::string_view() : bound->second;
}

std::string_view Input::joyAction(int number) const {
  // The defaults put nothing here: an entry comes from a speed action rebound to a name such as
  // "joy5".
  auto bound = joyActions.find(number);
  return bound == joyActions.end() ? std::string_view() : bound->second;
}

}  // namespace core
