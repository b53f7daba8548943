/*
 * Keeps the held keys and the event queue of a scripted keyboard in step.
 */
#include "host/events_scripted.hpp"

namespace host {

void ScriptedEvents::keyEvent(std::string_view key, bool pressed) {
  if (pressed)
    keys.emplace(key);
  else if (auto at = keys.find(key); at != keys.end())
    keys.erase(at);
  post(Event::key(key, pressed, false, scancodeOf(key)));
}

// Derived from the held names: if `places` maps "a" to "q", holding "a" makes "q" down.
bool ScriptedEvents::isScancodeDown(std::string_view scancode) const {
  return std::any_of(keys.begin(), keys.end(), [&](const std::string& key) { return scancodeOf(key) == scancode; });
}

}  // namespace host
