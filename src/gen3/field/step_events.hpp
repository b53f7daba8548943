// `StepEvents`: everything that happens by the number of steps: repels, friendship, poison, eggs, the safari.
#pragma once

#include <deque>

#include "gen3/session/player_state.hpp"

namespace gen3 {

class Field;

class StepEvents {
 public:
  explicit StepEvents(Field& field) : field_(field) {}

  void update();       // once a step of the clock
  bool step();         // after each cell walked; true: the party has fainted
  bool showPending();  // messages, a hatching egg or the safari's end, if the cell itself triggered nothing; true: one of them began
  void flush();        // shows waiting messages at once
  bool isBusy() const { return locks_ != nullptr; }
  bool poisonEffectActive() const { return mosaic_ > 0; }
  std::optional<int> bgMosaic() const;

 private:
  std::optional<int> countSteps(std::string_view counter, int rounds);  // none: the edition does not count it
  void updateRepel();
  void updateFriendship();
  bool applyPoison();  // → the whole party has fainted
  void hideAndSeek();
  bool hatch();
  bool lockForMessages();
  void showNextMessage();
  void whiteOut();
  void release();

  Field& field_;
  int mosaic_ = 0;  // remaining steps of the poison effect
  std::deque<std::string> messages_;
  bool messagesStarted_ = true, partyFainted_ = false;
  std::optional<int> egg_;             // party slot of an egg that hatches after the messages
  std::shared_ptr<const void> locks_;  // the field's set of locks while this class holds one; another set means a restarted field
};

}  // namespace gen3
