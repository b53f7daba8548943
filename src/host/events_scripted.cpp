#include "host/events_scripted.hpp"

namespace host {

std::unique_ptr<Events> scriptedEvents() { return std::make_unique<ScriptedEvents>(); }

void ScriptedEvents::keyEvent(std::string_view key, bool pressed) {
  if (pressed)
    keys.emplace(key);
  else if (auto at = keys.find(key); at != keys.end())
    keys.erase(at);
  Event event;
  event.kind = pressed ? Event::Kind::KeyPressed : Event::Kind::KeyReleased;
  event.name = key;
  event.scancode = scancodeOf(key);
  post(std::move(event));
}

bool ScriptedEvents::isScancodeDown(std::string_view scancode) const {
  return std::any_of(keys.begin(), keys.end(), [&](const std::string& key) { return scancodeOf(key) == scancode; });
}

}  // namespace host
