// `LearnMove`: teaches a creature a move and asks which one to forget. The battle or menu that starts it provides functions for messages
// and questions; without them a move is only learned into a free slot.
#pragma once

#include "gen3/creatures/kivvet.hpp"

namespace gen3 {

class LearnMove {
 public:
  enum class Words { Field, Battle, Relearner };
  struct Options {
    std::string displayName = {};  // empty: the creature's own name
    Words words = Words::Field;
    bool headless = false;  // without messages, questions and waits
    std::function<void(std::string_view text, std::function<void()> read)> pushMsg = {};
    std::function<void(std::string_view prompt, std::function<void(bool yes)> answer)> askYesNo = {};
    std::function<void(const std::vector<std::string>& labels, std::function<void(int index)> answer)> askForget = {};  // from 0; else none
    // The battle's texts by id, filled with the names of the creature and the move.
    std::function<std::string(std::string_view id, std::string_view name, std::string_view move)> battleText = {};
    std::function<void(bool learned)> onDone = {};
  };

  explicit LearnMove(Game& game) : game_(game) {}

  void reset();  // without callbacks
  bool busy() const { return active_; }
  bool waitingChoice() const { return waitingChoice_; }
  int move() const { return move_; }  // the move being taught

  void begin(const Ref<Creature>& dez, int move, Options options);
  struct Lesson {
    int level, move;
  };
  std::vector<Lesson> movesForLevels(const Creature& dez, std::span<const int> levels) const;
  // Teaches the moves of these levels one after the other; `onDone` is called once, with true, at the end. False: there was nothing to
  // learn.
  bool beginQueue(const Ref<Creature>& dez, std::span<const int> levels, Options options);

 private:
  enum class Line { Learned, Try, WhichMove, Stop, NotLearned, HmMove, Poof, Forgot, And, LearnedInstead };
  std::vector<std::string> pages(Line line, std::string_view forgotten = {}) const;
  void say(std::vector<std::string> pages, std::function<void()> then);
  void tryToLearn();
  void askDelete();
  void askStop();
  void askWhich();
  void forget(int slot);
  void giveUp();
  void finish(bool learned);
  void nextLesson();
  void fanfare() const;

  Game& game_;
  Ref<Creature> dez_;
  int move_ = 0;
  std::string name_, moveName_;
  Options options_;
  bool active_ = false, waitingChoice_ = false;
  int run_ = 0;  // identifies the current run: answers to earlier ones are ignored

  struct Queue {
    Ref<Creature> dez;
    std::vector<Lesson> lessons;
    size_t next = 0;
    Options options;
  };
  std::optional<Queue> queue_;
};

}  // namespace gen3
