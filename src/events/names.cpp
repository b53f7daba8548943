/*
 * Translates events and hooks to their texts and back. The tables come from the same lists as the
 * enumerators, so an enumerator's value is its index.
 */
#include "events/names.hpp"

#include <iterator>

namespace events {

#define TEXT(id, name) name,
static constexpr std::string_view EVENT_NAMES[] = {EVENTS(TEXT)};
static constexpr std::string_view HOOK_NAMES[] = {HOOKS(TEXT)};
#undef TEXT

std::string_view nameOf(Event event) { return EVENT_NAMES[static_cast<size_t>(event)]; }
std::string_view nameOf(Hook hook) { return HOOK_NAMES[static_cast<size_t>(hook)]; }

// Compares exactly, from the first entry on; the index found becomes the enumerator.
template <class T, size_t N>
static std::optional<T> named(const std::string_view (&names)[N], std::string_view name) {
  for (size_t i = 0; i < N; ++i)
    if (names[i] == name) return static_cast<T>(i);
  return {};
}
std::optional<Event> eventNamed(std::string_view name) { return named<Event>(EVENT_NAMES, name); }
std::optional<Hook> hookNamed(std::string_view name) { return named<Hook>(HOOK_NAMES, name); }

}  // namespace events
