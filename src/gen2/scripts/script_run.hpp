// `ScriptRun`: a running script of a map, as its commands see it. A command that takes time returns only when it is over.
#pragma once

#include "base/fiber.hpp"
#include "gen2/creatures/learn_move.hpp"
#include "gen2/scripts/script_machine.hpp"

namespace gen2 {

class ScriptRun final : public render::Conversation {
 public:
  ScriptRun(ScriptMachine& vm, std::string_view key, const Ref<Actor>& npc);

  ScriptMachine& vm;
  World& world;
  Game& game;
  const Ref<Actor> npc;  // the one that was talked to; may be null

  void jump(std::string_view key);
  void call(std::string_view key);
  void back();  // returns from a call; without one the script is over
  void end() { places_.clear(); }
  void runUntilWait();  // runs until it waits or is over
  bool over() const { return over_; }

  void answer(double result) { vm.result = result; }
  void answer(bool result) { vm.result = result; }
  void tell(std::string_view text) { say(text, vm.buffers); }
  Ref<Actor> actor(const Value& name) const;  // `name` none: the one that was talked to
  // Opens a screen with options, waits for one of the callbacks, and removes the screen.
  Value screen(std::string_view id, const Ref<Table>& options, std::initializer_list<std::string_view> callbacks);
  int choose(const std::vector<std::string>& rows);    // from 1; 0: B
  void dialogue(std::function<void(Dialogue&)> body);  // runs a dialogue and waits until it is over
  void reportProblem(std::string_view what) const;

 private:
  struct Place {
    std::string key;
    int row = 1;
  };
  static constexpr int MOST_ROWS_AT_ONCE = 512;  // rows without a wait between them

  void resume() override;
  std::string line(std::string_view text) const override;
  void run();
  void play(const Value& row);
  void cleanUp();

  std::vector<Place> places_;  // the last one is running
  int rowsAtOnce_ = 0;
  bool over_ = false;
  Fiber fiber_;  // the last member, so destroyed first: its stack may still use all the others
};

struct Command {
  std::string_view name;
  void (*run)(ScriptRun& script, Args operands);
};
std::span<const Command> flowCommands();
std::span<const Command> goodsCommands();
std::span<const Command> stageCommands();
inline std::string_view text(Args a, size_t at = 0) { return argument(a, at).text(); }
inline int number(Args a, size_t at = 0, int otherwise = 0) { return argument(a, at).whole(otherwise); }

struct Special {
  std::string_view name;
  void (*run)(ScriptRun& script, Args operands);
};
std::span<const Special> specials();

}  // namespace gen2
