// `Choice`: a box of rows, of which the player chooses one. Long lists scroll. Every question is answered once, unless `reset` closes it.
#pragma once

#include "gen3/video/window.hpp"
#include "render/menu.hpp"

namespace gen3 {

struct ChoicePlace {
  int left = 30, top = 8;  // in cells; the box is moved to where it fits
  int rows = 0;            // rows that show at once; 0: as many as there is room for
  bool cancels = true;     // B answers, too
};

class Choice {
 public:
  static constexpr int CANCEL = 127;
  static constexpr ChoicePlace YES_NO{30, 8};

  explicit Choice(Game& game) : game_(game) {}

  void yesNo(std::function<void(bool yes)> answer, const ChoicePlace& place = YES_NO);
  void multi(std::vector<std::string> labels, int start, std::function<void(int row)> answer, const ChoicePlace& place = {});  // from 0

  bool active() const { return active_; }
  bool takesButtons() const;  // also true to the end of the step in which it closed
  int index() const { return index_; }
  const std::string& label() const { return labels_[size_t(index_)]; }  // the label under the cursor, while the choice is open
  void move(int rows);                                                  // wraps at both ends
  void confirm() { answer(index_); }
  void cancel();
  void tick();   // once a logic step: the player's buttons
  void reset();  // closed without an answer
  void draw();

 private:
  void answer(int row);
  int visible() const { return std::min(place_.rows, int(labels_.size())); }

  Game& game_;
  std::vector<std::string> labels_;
  std::function<void(int)> answer_;
  ChoicePlace place_;
  render::HeldDirection direction_;
  int width_ = 0, index_ = 0, top_ = 0;
  bool active_ = false;
  int since_ = -1;  // the step in which it opened or closed
};

}  // namespace gen3
