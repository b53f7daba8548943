/*
 * Turns the player's next press into a binding, stored in the options table under "bindings", and
 * reads the bindings back as text for a page. begin() names the action, step() arms the input's
 * capture and polls its events, and keyPressed() takes keyboard keys; both lead to bind(), which
 * rewrites the table and calls changed_. A non-empty action_ is the whole listening state, and
 * stop() is what ends it. taken_ outlives it, so that repeats and the release of the key just used
 * are still swallowed.
 */
#include "render/key_capture.hpp"

namespace render {

static constexpr int PATIENCE = 5 * 60;  // steps until it stops waiting for a button

// A binding is either the key's name as plain text or a table with a "key" part, so both shapes
// are compared; pad buttons do not count.
bool KeyCapture::isChosen(const Table& options, std::string_view key) {
  if (const Table* bindings = options.get("bindings").table())
    for (const auto& [action, binding] : *bindings)
      if (binding == key || binding["key"] == key) return true;
  return false;
}

void KeyCapture::begin(std::string_view action) {
  action_ = action;
  patience_ = PATIENCE;
}

void KeyCapture::stop() {
  // Without this, a stray call would reset the input in the middle of play.
  if (!listens()) return;
  action_.clear();
  game_.input->disarmCapture();
  game_.input->reset();  // the button that was bound acts from its next press on
}

void KeyCapture::forget() {
  game_.options->set("bindings", table());
  changed_();
}

void KeyCapture::step() {
  core::Input& input = *game_.input;
  if (!input.captureArmed) {  // the press that chose the row has to end first
    // Patience does not run down before capture is armed, because this branch returns first.
    if (!input.isDown("a")) input.armCapture();
    return;
  }
  // The first press decides and the rest of the events are dropped; releases are passed over, and
  // a touch cancels.
  for (const auto& event : input.takeCaptureEvents()) {
    if (!event.pressed) continue;
    if (event.kind == "touch") return stop();
    // Joystick buttons are filed as pad buttons under a made-up name: number 7 becomes "joy7".
    if (event.kind == "joy") return bind("pad", "joy" + std::to_string(event.value.whole()));
    return bind(event.kind, std::string(event.value.text()));
  }
  if (--patience_ <= 0) stop();
}

// While listening but not yet armed, a key is swallowed without being bound. Once listening has
// ended, only repeats of the taken key are swallowed.
bool KeyCapture::keyPressed(std::string_view key) {
  if (!listens()) return !taken_.empty() && key == taken_;
  if (!game_.input->captureArmed) return true;
  // Set before bind(), which ends the listening. It is set even for a key that bind() refuses, so
  // a held Escape cancels and does nothing more.
  taken_ = key;
  bind("key", taken_);
  return true;
}

bool KeyCapture::keyReleased(std::string_view key) {
  if (taken_.empty() || key != taken_) return false;
  taken_.clear();
  return true;
}

void KeyCapture::bind(std::string_view part, const std::string& name) {
  if (part == "key" && action_.starts_with("speed")) return stop();  // only pads have buttons for that
  if (name == "escape" || alwaysLeavesGame(name)) return stop();     // Escape cancels
  const core::Input& input = *game_.input;
  auto bound = [&] {
    if (!name.starts_with("joy")) return part == "key" ? input.keyBindings : input.padBindings;
    core::Input::Bindings<std::string> buttons;  // joysticks that report only the numbers of their buttons
    for (const auto& [number, button] : input.joyBindings) buttons.emplace("joy" + std::to_string(number), button);
    return buttons;
  };
  auto first = [](const core::Input::Bindings<std::string>& buttons, std::string_view action) {
    const auto at = std::ranges::find_if(buttons, [&](const auto& binding) { return binding.second == action; });
    return at == buttons.end() ? std::string() : at->first;
  };
  // A copy from before the change: it tells which button the action gives up and which action
  // owned the new one.
  const auto before = bound();
  const std::string freed = first(action_.starts_with("speed") ? input.padActions : before, action_);
  const std::string other = before.contains(name) ? before.find(name)->second : "";
  // Brings both shapes of a binding to one table, so that changing the key keeps the pad button
  // and the other way round.
  auto parts = [](const Value& binding) { return table({{"key", binding.isText() ? binding : binding["key"]}, {"pad", binding["pad"]}}); };
  Ref<Table> all = table();
  if (Value chosen = game_.options->get("bindings"); chosen.isTable())
    for (const auto& [action, binding] : *chosen.table()) {
      Ref<Table> own = parts(binding);
      if (own->get(part) == name) own->set(part, {});  // taken away from the action that had it
      if (own->size() > 0) all->set(action, own);
    }
  Ref<Table> own = parts(all->get(Value(action_)));
  own->set(part, name);
  all->set(Value(action_), own);
  game_.options->set("bindings", all);
  // This empties action_, so the code below may use only the locals. bound() is then asked again
  // after changed_(), to see the bindings as they are by then.
  stop();
  changed_();
  // An action that would be left without any button gets the one that was freed: without A nothing could be bound any more.
  if (freed.empty() || !first(bound(), other).empty() || std::ranges::find(ACTIONS, other, &Action::first) == std::end(ACTIONS)) return;
  // With A on "z" and B on "x", binding "x" to A frees "z"; if B has no other key, it gets "z", so
  // the two swap.
  own = parts(all->get(Value(other)));
  own->set(part, freed);
  all->set(Value(other), own);
  changed_();
}

static constexpr std::pair<std::string_view, std::string_view> KEY_NAMES[] = {
    {"return", "ENTER"},       {"kpenter", "KEYPAD ENTER"}, {"escape", "ESC"},         {"lshift", "LEFT SHIFT"},
    {"rshift", "RIGHT SHIFT"}, {"lctrl", "LEFT CTRL"},      {"rctrl", "RIGHT CTRL"},   {"lalt", "LEFT ALT"},
    {"ralt", "RIGHT ALT"},     {"pageup", "PAGE UP"},       {"pagedown", "PAGE DOWN"}, {"capslock", "CAPS LOCK"}};
static constexpr std::pair<std::string_view, std::string_view> PAD_NAMES[] = {
    {"dpup", "UP"},          {"dpdown", "DOWN"},    {"dpleft", "LEFT"},     {"dpright", "RIGHT"},   {"leftshoulder", "L1"},
    {"rightshoulder", "R1"}, {"triggerleft", "L2"}, {"triggerright", "R2"}, {"leftstick", "STICK"}, {"rightstick", "STICK 2"}};

static std::string capitals(std::string_view name) {
  std::string text(name);
  for (char& c : text) c = c == '_' ? ' ' : c >= 'a' && c <= 'z' ? char(c - 32) : c;
  return text;
}

// Names outside the table are shown in capitals, with spaces for underscores.
static std::string named(std::string_view name, std::span<const std::pair<std::string_view, std::string_view>> known) {
  auto row = std::find_if(known.begin(), known.end(), [&](const auto& entry) { return entry.first == name; });
  return row == known.end() ? capitals(name) : std::string(row->second);
}

static std::string padNamed(std::string_view name) {
  if (name.starts_with("joy")) return "BUTTON " + std::string(name.substr(3));
  return "PAD " + named(name, PAD_NAMES);  // a key may have the same name
}

std::string KeyCapture::boundTo(std::string_view action, size_t letters) const {
  std::vector<std::string> names;
  auto add = [&](std::string_view name, bool pad) {
    std::string shown = pad ? padNamed(name) : named(name, KEY_NAMES);
    // Compared as shown, so two buttons that read the same are listed once.
    if (!name.empty() && std::find(names.begin(), names.end(), shown) == names.end()) names.push_back(std::move(shown));
  };
  Value own = game_.options->get("bindings")[action];
  add(own.isText() ? own.text() : own["key"].text(), false);
  add(own["pad"].text(), true);
  const core::Input& input = *game_.input;
  for (const auto* bound : {&input.keyBindings, &input.padBindings, &input.padActions})
    for (const auto& [name, target] : *bound)  // a pad's shoulders are L and R where the game has them
      if (target == action && (bound != &input.padActions || !input.padAction(name, input.shoulderGameplay).empty()))
        add(name, bound != &input.keyBindings);
  // The first name goes in even if it is too long; later ones only if they fit, and a long one
  // does not stop a shorter one after it. With 12 letters, ENTER, Z, SPACE and X give "ENTER, Z,
  // X".
  std::string all;
  for (const std::string& name : names)
    if (all.empty() || all.size() + 2 + name.size() <= letters) all += (all.empty() ? "" : ", ") + name;
  return all;
}

}  // namespace render
