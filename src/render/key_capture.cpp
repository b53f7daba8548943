#include "render/key_capture.hpp"

namespace render {

static constexpr int PATIENCE = 5 * 60;  // steps until nobody waits for a button any more

void KeyCapture::begin(std::string_view action) {
  action_ = action;
  patience_ = PATIENCE;
}

void KeyCapture::stop() {
  if (!listens()) return;
  action_.clear();
  game_.input->disarmCapture();
  game_.input->reset();  // the button that was bound acts from its next press on
}

void KeyCapture::step() {
  core::Input& input = *game_.input;
  if (!input.captureArmed) {  // the press that chose the row has to end first
    if (!input.isDown("a")) input.armCapture();
    return;
  }
  for (const auto& event : input.takeCaptureEvents()) {
    if (!event.pressed) continue;
    if (event.kind == "touch") return stop();
    if (event.kind == "joy") return bind("pad", "joy" + std::to_string(event.value.whole()));
    return bind(event.kind, std::string(event.value.text()));
  }
  if (--patience_ <= 0) stop();
}

bool KeyCapture::keyPressed(std::string_view key) {
  if (!listens()) return !taken_.empty() && key == taken_;
  if (!game_.input->captureArmed) return true;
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
  auto parts = [](const Value& binding) { return table({{"key", binding.isText() ? binding : binding["key"]}, {"pad", binding["pad"]}}); };
  Ref<Table> all = table();
  if (Value before = game_.options->get("bindings"); before.isTable())
    for (const auto& [action, binding] : *before.table()) {
      Ref<Table> own = parts(binding);
      if (own->get(part) == name) own->set(part, {});  // whoever had it loses it
      if (own->size() > 0) all->set(action, own);
    }
  Ref<Table> own = parts(all->get(Value(action_)));
  own->set(part, name);
  all->set(Value(action_), own);
  game_.options->set("bindings", all);
  stop();
  changed_();
}

static std::string capitals(std::string_view name) {
  std::string text(name);
  for (char& c : text)
    if (c >= 'a' && c <= 'z') c = char(c - 32);
  return text;
}

std::string KeyCapture::boundTo(std::string_view action, size_t letters) const {
  std::vector<std::string> names;
  auto add = [&](std::string_view name) {
    std::string shown = capitals(name);
    if (!name.empty() && std::find(names.begin(), names.end(), shown) == names.end()) names.push_back(std::move(shown));
  };
  Value own = game_.options->get("bindings")[action];
  add(own.isText() ? own.text() : own["key"].text());
  add(own["pad"].text());
  for (const auto* bound : {&game_.input->keyBindings, &game_.input->padBindings, &game_.input->padActions})
    for (const auto& [name, target] : *bound)
      if (target == action) add(name);
  std::string all;
  for (const std::string& name : names)
    if (all.empty() || all.size() + 1 + name.size() <= letters) all += (all.empty() ? "" : " ") + name;
  return all;
}

}  // namespace render
