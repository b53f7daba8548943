/*
 * Runs the stack of screens: pushing and popping call `enter` and `exit` and then raise events, an
 * update goes to the top screen, and drawing goes upwards from the lowest one that can be seen.
 * Screens may change the stack from within their own calls, so the code holds references and looks
 * at the stack anew after such calls.
 */
#include "core/state_stack.hpp"

#include <algorithm>

#include "core/screens.hpp"

namespace core {

FIELDS(ScreenState, screenId, name, isOpaque, isMenu, isBattle, isOverworld, isFixedSpeed, isMinigame)

constexpr Operation StateStack::OPERATIONS[3] = {
    {"push",  // a screen, or a mod's table for one; what follows goes to its `enter`
     [](Args a) {
       StateStack& stack = self<StateStack>(a);
       Ref<ScreenState> state = screenFrom(stack.runtime_, argument(a, 1));
       // The first two arguments are the stack and the screen.
       if (state) stack.push(state, a.subspan(2));
       return Results(state);
     }},
    {"top", [](Args a) { return Results(self<StateStack>(a).top()); }},
    {"pop", [](Args a) { return Results(self<StateStack>(a).pop()); }},
};
FIELDS(StateStack, states)

using events::Event;
using events::Hook;

void StateStack::push(Ref<ScreenState> state, Args arguments) {
  states.push_back(state);
  // The screen is on the stack already, so what its `enter` pushes lies above it. The event comes
  // last.
  state->enter(arguments);
  if (runtime_.wants(Event::ScreenPushed)) runtime_.emit(Event::ScreenPushed, table({{"state", state}}));
}

Ref<ScreenState> StateStack::pop() {
  if (states.empty()) return nullptr;
  Ref<ScreenState> state = std::move(states.back());
  states.pop_back();
  if (updating_) left_.push_back(state);
  // `exit` sees the stack without this screen, and `state` keeps the screen alive until the event
  // is out.
  state->exit();
  if (runtime_.wants(Event::ScreenPopped)) runtime_.emit(Event::ScreenPopped, table({{"state", state}}));
  return state;
}

void StateStack::clear() {
  while (!states.empty()) pop();
}

// Whether a function of a mod's screen was switched off after failing: such a screen could no longer close itself.
static bool isOver(const ScreenState& state) {
  // Only screens with a mod's table can be over.
  if (!state.extraFields) return false;
  return std::ranges::any_of(std::array{"update", "onKeyPressed", "onGamepadPressed", "onJoystickPressed"}, [&](const char* name) {
    auto* operation = dynamic_cast<events::ModFunction*>(state.extraFields->get(name).function());
    return operation && operation->handler.off();
  });
}

void StateStack::update(double dt) {
  updating_ = true;
  if (Ref<ScreenState> state = top()) {
    state->update(dt);
    // The update may have pushed or popped screens; without the first test, `pop` could close the
    // wrong one.
    if (state == top() && isOver(*state)) pop();
  }
  updating_ = false;
  left_.clear();
}

bool StateStack::renderVisible(const ScreenState* state) const {
  if (!state) return false;
  if (!runtime_.wantsHook(Hook::ScreenRenderVisible)) return true;
  const Value arguments[] = {Ref<ScreenState>(const_cast<ScreenState*>(state))};
  // The fallback answers true, and only an explicit false hides the screen.
  return !runtime_
              .call(
                  Hook::ScreenRenderVisible, [](Args) { return Results(true); }, arguments)[0]
              .is(false);
}

bool StateStack::fixedSpeed() const {
  return std::any_of(states.begin(), states.end(), [](const auto& state) { return state->isFixedSpeed || state->isMinigame; });
}

size_t StateStack::visibleBase() const {
  // Counts down from the top. An opaque screen that the hook hides covers nothing, so the search
  // goes on below it. Without a visible opaque one, drawing starts at 0.
  for (size_t i = states.size(); i-- > 0;)
    if (states[i]->isOpaque && renderVisible(states[i].get())) return i;
  return 0;
}

void StateStack::draw() {
  // The size is read anew each round and the screen is held by a reference, in case drawing
  // changes the stack.
  for (size_t i = visibleBase(); i < states.size(); ++i)
    if (Ref<ScreenState> state = states[i]; renderVisible(state.get())) state->draw();
}

}  // namespace core
