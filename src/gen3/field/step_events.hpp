// `StepEvents`: what counts steps: repels, friendship, poison, eggs, the safari.
#pragma once

#include <deque>

#include "gen3/session/player_state.hpp"

namespace gen3 {

class Field;

class StepEvents {
 public:
  explicit StepEvents(Field& field) : field_(field) {}

  void update();   // once a step of the clock
  bool step();     // the avatar has walked a cell; true: nobody can go on
  bool speakUp();  // what can wait, once the cell itself had its word; true: something took over
  void flush();    // what waits happens now
  bool isBusy() const { return locks_ != nullptr; }
  bool poisonEffectActive() const { return mosaic_ > 0; }
  std::optional<int> bgMosaic() const;

 private:
  std::optional<int> count(std::string_view counter, int rounds);  // none: the edition does not count it
  void repel();
  void friendship();
  bool poison();  // → nobody can go on
  void hideAndSeek();
  bool hatch();
  bool takeOver();
  void speak();
  void whiteOut();
  void release();

  Field& field_;
  int mosaic_ = 0;  // steps that are left of it
  std::deque<std::string> lines_;
  bool spoken_ = true, lost_ = false;
  std::optional<int> egg_;             // its place in the party: it hatches when all is said
  std::shared_ptr<const void> locks_;  // of the field while we hold it: another set is another field
};

}  // namespace gen3
