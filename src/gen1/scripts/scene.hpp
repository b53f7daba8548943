// `Scene`: a script while it runs, as its commands and our own scenes use it. Whatever takes time waits inside the call and
// returns when it is over.
#pragma once

#include "base/fiber.hpp"
#include "gen1/scripts/overworld.hpp"
#include "render/theme.hpp"

namespace gen1 {

class Scene : public std::enable_shared_from_this<Scene> {
 public:
  using Done = std::function<void()>;

  Scene(ScriptRunner& runner, Script script, RunOptions options);
  void start() { resume(); }

  Overworld& ow;
  Game& game;
  const Ref<Actor> npc;  // who was talked to; may be missing

  // Starts something and waits until it calls back.
  void await(FunctionRef<void(Done done)> start);
  // The same for what calls back with an answer.
  template <class T>
  T awaitAnswer(FunctionRef<void(std::function<void(T)> done)> start) {
    auto answer = std::make_shared<T>();
    await([&](Done done) {
      start([answer, done = std::move(done)](T given) {
        *answer = std::move(given);
        done();
      });
    });
    return *answer;
  }
  void until(FunctionRef<bool()> met);  // asked now and in every step that the map takes
  void pause(int steps);

  void play(const Script& script);            // in the midst of this one
  void jump(const Value& target);             // of the rows that play
  bool next(std::string_view command) const;  // whether that row comes next
  void end() { ended_ = true; }
  // The scene ends here, and this goes on without it: the runner is idle by then. `done` ends the talk.
  void leaveWith(std::function<void(Done done)> last) { last_ = std::move(last); }

  bool has(std::string_view flag) const { return game.save->get("flags")[flag].truthy(); }
  void set(std::string_view flag) { game.save->child("flags").set(flag, true); }

  // --- texts: a label of the dataset's `text`, or the words themselves
  // `fill`: what stands for "{RAM:name}" and "{NUM:name}": one value for all, or a table by name, with "RAM" and "NUM" for the rest.
  // Without it "{RAM:…}" is the game's string buffer.
  void say(std::string_view text, const Value& fill = {}, const Value& options = {});
  bool ask(std::string_view text, const Value& fill = {}, const Value& options = {});
  std::string words(std::string_view text, const Value& fill = {}) const;
  Ref<core::ScreenState> leaveUp(std::string_view text, const Value& fill = {});  // it stays; take it away with `core::leave`
  struct NextBox {                                                                // what rows have armed for the next box
    Value options;
    std::string sound, cry;                        // once all of it is typed: one of them
    bool button = true;                            // after it
    std::string pageSound;                         // once the first page is typed
    std::function<render::SoundHandle()> opening;  // with the box
    void arm(std::string_view jingle, std::string_view species = {}, bool thenButton = true) {
      sound = jingle;
      cry = species;
      button = thenButton;
    }
  } nextBox;

  // Opens a screen by its id and waits for its answer. One that does not exist answers none.
  Value screen(std::string_view id, std::initializer_list<Value> arguments = {});

  // --- battles. Made only when the run does not go on from a checkpoint that has it already.
  using Outcome = std::string;  // "win" "lose" "run" "caught"; empty: it could not begin
  Outcome fight(FunctionRef<Ref<BattleState>()> make, bool demonstration = false);
  std::string endBattleText;  // of the next one
  Outcome lastOutcome;

  bool result = false;  // of the last row that tests something

 private:
  friend struct ScriptRunner;
  struct Waiting;
  struct Place {  // in the rows that play
    const Script* script = nullptr;
    int row = 1, next = 1;
  };

  void resume();
  void run();
  void complain(const std::string& what) const;
  void playRow(Place& place);
  void box(const std::string& text, const Value& options, std::function<void(bool)> choice, Done done);
  Value checkpointOrigin(const BattleState& battle) const;

  ScriptRunner& runner_;
  const Script script_;
  RunOptions options_;
  Place* place_ = nullptr;
  int first_ = 1;                                  // row
  static constexpr int MOST_ROWS_AT_ONCE = 10000;  // without waiting for anything
  int rowsAtOnce_ = 0;
  bool ended_ = false;
  std::function<void(Done)> last_;
  std::vector<Ref<core::ScreenState>> leftUp_;  // nobody else takes them away when the script fails
  Ref<BattleState> battle_;                     // that runs, or waits to go on
  bool restored_ = false;
  FunctionRef<bool()>* met_ = nullptr;
  Fiber fiber_;  // the last member: what stands on it may use all others until it has gone
};

}  // namespace gen1
