/*
 * Builds screens by id and puts them on the game's stack: `build` tries the mod's builder first,
 * then the built-in one. A mod's plain table is wrapped in a record that forwards the stack's
 * calls to the functions in the table. `AskedScreen` shares its pending answer with the callback
 * it hands to the screen, so whichever side answers first uses it up.
 */
#include "core/screens.hpp"

#include "base/guard.hpp"
#include "base/logger.hpp"
#include "core/game.hpp"

namespace core {
namespace {

// The mod's table is the record's `extraFields`, so that both sides see each other's changes.
struct ModScreen : ScreenState {
  RECORD(ModScreen)
  ModScreen(events::Runtime& runtime, Ref<Table> made) : runtime_(runtime) {
    extraFields = std::move(made);
    screenId = extraFields->get("screenId").text();
    name = extraFields->get("name").text();
    // The stack may ask for these flags before the first update.
    readFlags();
  }
  void enter(Args arguments) override {
    std::vector<Value> all{extraFields};
    all.insert(all.end(), arguments.begin(), arguments.end());
    run("enter", all);
  }
  void exit() override { run("exit", std::array<Value, 1>{extraFields}); }
  void update(double dt) override {
    run("update", std::array<Value, 2>{extraFields, dt});
    // The functions may have changed the flags in the table. A change made in `enter` or by a key
    // press therefore takes effect only after the next update.
    readFlags();
  }
  void draw() override {
    if (const Value& body = extraFields->get("draw"); body.isFunction()) runtime_.runDrawing(body, std::array<Value, 1>{extraFields});
  }

  // A screen that has one of these functions takes all such presses.
  bool onKeyPressed(std::string_view key) override { return takes("onKeyPressed", key); }
  bool onKeyReleased(std::string_view key) override { return takes("onKeyReleased", key); }
  bool onGamepadPressed(std::string_view button) override { return takes("onGamepadPressed", button); }
  bool onJoystickPressed(int number) override { return takes("onJoystickPressed", number); }
  void onGamepadReleased(std::string_view button) override { takes("onGamepadReleased", button); }
  void onJoystickReleased(int number) override { takes("onJoystickReleased", number); }

 private:
  bool takes(const char* operation, const Value& press) {
    // Looked up before the call, since the function may remove itself from the table. What it
    // returns does not matter: its presence alone takes the press.
    const bool there = extraFields->get(operation).isFunction();
    run(operation, std::array<Value, 2>{extraFields, press});
    return there;
  }
  void run(const char* operation, Args arguments) {
    if (const Value& body = extraFields->get(operation); body.isFunction()) runtime_.run(body, arguments);
  }
  void readFlags() {
    const std::pair<const char*, bool*> flags[] = {{"isOpaque", &isOpaque},         {"isMenu", &isMenu},
                                                   {"isBattle", &isBattle},         {"isOverworld", &isOverworld},
                                                   {"isFixedSpeed", &isFixedSpeed}, {"isMinigame", &isMinigame}};
    for (auto [key, flag] : flags) *flag = extraFields->get(key).truthy();
    // A table without `update` is only a picture, so `stopsWorld` lets the world below it go on.
    isPassive = !extraFields->get("update").isFunction();
  }

  events::Runtime& runtime_;
};
FIELDS(ModScreen, screenId, name)

}  // namespace

Ref<ScreenState> screenFrom(events::Runtime& runtime, const Value& made) {
  if (Table* table = made.table()) return make<ModScreen>(runtime, table);
  return made.as<ScreenState>();
}

Ref<ScreenState> Screens::buildMod(Game& game, std::string_view id, const Value& builder, Args arguments) {
  Ref<Function> function = builder.function();
  auto failed = failed_.find(id);
  // A failure is tied to the function, not just to the id: another builder under the same id gets
  // its own try.
  if (!function || (failed != failed_.end() && failed->second == function)) return nullptr;
  std::vector<Value> all{Ref<Object>(&game)};
  all.insert(all.end(), arguments.begin(), arguments.end());
  // The guard spans the builder's call and the wrapping of its result, so an error in either one
  // leads to the built-in screen.
  auto made = guard([&] { return screenFrom(game.runtime, function->call(all)[0]); });
  if (made && *made) return *made;
  Logger::error("mod screen '%s' failed: %s -- using builtin", id, made ? "it built nothing" : made.error());
  failed_.insert_or_assign(std::string(id), function);
  return nullptr;
}

Ref<ScreenState> Screens::build(Game& game, std::string_view id, Args arguments) {
  Ref<ScreenState> state = buildMod(game, id, game.data->get("screens")[id], arguments);
  if (auto own = builtIn_.find(id); !state && own != builtIn_.end()) state = own->second.make(game, arguments);
  // A screen that brings its own id keeps it, even if it was built under another.
  if (state && state->screenId.empty()) state->screenId = id;
  return state;
}

Ref<ScreenState> Screens::push(Game& game, std::string_view id, Args arguments) {
  Ref<ScreenState> state = build(game, id, arguments);
  if (state) game.stack->push(state);
  return state;
}

Results Screens::call(Game& game, std::string_view id, std::string_view operation, Args arguments) const {
  auto screen = builtIn_.find(id);
  // Looks only at built-in screens, even where a mod has replaced the screen of this id.
  if (screen == builtIn_.end()) return {};
  auto found = screen->second.operations.find(operation);
  return found == screen->second.operations.end() ? Results() : found->second(game, arguments);
}

void AskedScreen::open(Game& game, std::string_view id, std::span<const Value> arguments, Answer done) {
  std::vector<Value> all(arguments.begin(), arguments.end());
  auto push = [&](const Value& answer) {
    all.push_back(answer);
    return game.screens.push(game, id, Args(all));
  };
  open(push, std::move(done));
}

void AskedScreen::open(Opening push, Answer done) {
  // The callback holds the answer jointly with this object, so it can still be called after
  // `waiting_` has changed.
  auto waiting = waiting_ = std::make_shared<Answer>(std::move(done));
  Ref<ScreenState> opened = push(function([waiting](Args given) {
    // Emptied before it runs: a second call does nothing, and `then` may itself open the next
    // screen.
    if (auto then = std::exchange(*waiting, nullptr)) then(argument(given, 0));
    return Results();
  }));
  if (waiting != waiting_) return;  // its answer has opened the next one already
  if (!opened) return answer({});
  // The callback may have been called during `push` already; the shared answer is then empty and
  // `lost` stays false.
  screen_ = opened;
}

bool AskedScreen::lost(const StateStack& stack) const {
  // Both tests are needed: `waiting_` stays set after the screen has answered, but what it points
  // to is empty by then.
  return waiting_ && *waiting_ &&
         std::none_of(stack.states.begin(), stack.states.end(), [&](const auto& state) { return state.get() == screen_.get(); });
}

void AskedScreen::answer(const Value& with) {
  // Both are cleared before `then` runs, so it may call `open` again, and a late callback from the
  // old screen finds nothing to call.
  auto waiting = std::exchange(waiting_, nullptr);
  if (auto then = waiting ? std::exchange(*waiting, nullptr) : nullptr) then(with);
}

void leave(StateStack& stack, const ScreenState* state) {
  auto& states = stack.states;
  auto at = std::find_if(states.begin(), states.end(), [&](const auto& s) { return s.get() == state; });
  if (at == states.end()) return;
  // With A, B, C on the stack, leaving B sets C aside, pops B with its `exit` and event, and puts
  // C back: A, C. C sees neither `exit` nor `enter`. A screen that B's `exit` pushes ends up below
  // C.
  std::vector<Ref<ScreenState>> above(at + 1, states.end());
  states.erase(at + 1, states.end());
  stack.pop();
  states.insert(states.end(), above.begin(), above.end());
}

}  // namespace core
