// `Screens`: builds the screens of generations 1 and 2 by id. A mod's builder (dataset `screens`) comes before the game's own, which stands
// in when the mod's fails. Also how a screen leaves the stack while others lie on it.
#pragma once

#include <functional>
#include <map>
#include <string>

#include "core/state_stack.hpp"

namespace core {

struct Game;

class Screens {
 public:
  using Builder = std::function<Ref<ScreenState>(Game& game, Args arguments)>;
  using Operation = std::function<Results(Game& game, Args arguments)>;
  struct BuiltIn {
    Builder make;
    std::map<std::string, Operation, std::less<>>
        operations{};  // functions of the screen that can be called without opening it: "renderPrint"
  };

  void builtIn(std::string id, BuiltIn screen) { builtIn_.insert_or_assign(std::move(id), std::move(screen)); }

  // Null for an unknown id: callers go on without the screen.
  Ref<ScreenState> build(Game& game, std::string_view id, Args arguments);
  Ref<ScreenState> push(Game& game, std::string_view id, Args arguments);
  template <class... V>
  Ref<ScreenState> push(Game& game, std::string_view id, const V&... values) {
    const std::array<Value, sizeof...(V)> list{Value(values)...};
    return push(game, id, Args(list));
  }
  Results call(Game& game, std::string_view id, std::string_view operation, Args arguments) const;  // nothing where there is none

  void invalidate() { failed_.clear(); }  // the mods were loaded anew

 private:
  Ref<ScreenState> buildMod(Game& game, std::string_view id, const Value& builder, Args arguments);

  std::map<std::string, BuiltIn, std::less<>> builtIn_;
  std::map<std::string, Ref<Function>, std::less<>> failed_;  // builders of mods that failed: not called again
};

// A screen whose answer the caller waits for. It gets a callback as its last argument. An unknown screen answers none at once.
class AskedScreen {
 public:
  using Answer = std::function<void(const Value& answer)>;
  using Opening = FunctionRef<Ref<ScreenState>(const Value& answer)>;
  void open(Opening push, Answer done);  // for a screen that takes the callback in another way
  void open(Game& game, std::string_view id, std::span<const Value> arguments, Answer done);
  // It was closed without an answer, and no screen that it opened can still give one. Ask only while nothing lies over the map.
  bool lost(const StateStack& stack) const;
  void answer(const Value& answer);  // only the first call counts

 private:
  Weak<ScreenState> screen_;
  std::shared_ptr<Answer> waiting_;
};

// A screen as a mod hands it out: a record of ours, or a plain table with some of `enter`, `exit`, `update`, `draw`.
Ref<ScreenState> screenFrom(events::Runtime& runtime, const Value& made);

// Takes a screen off the stack wherever it lies; what lies on it stays.
void leave(StateStack& stack, const ScreenState* state);

}  // namespace core
