// `ShiftedRows`: moves single rows of a battler's picture aside, for ripples; they are straight again when the routine has ended.
#pragma once

#include "gen3/battle_anims/flow.hpp"

namespace gen3 {

class ShiftedRows {
 public:
  ShiftedRows(TaskFlow& flow, int position) : who_(flow.shown(position)) {
    if (who_) {
      who_->hShift = std::make_unique<BattlerPresent::RowShift>();
      mine_ = who_->hShift.get();
    }
  }
  ShiftedRows(const ShiftedRows&) = delete;
  ShiftedRows& operator=(const ShiftedRows&) = delete;
  ~ShiftedRows() {
    if (stillMine()) who_->hShift.reset();
  }
  void keep() { mine_ = nullptr; }  // the rows stay moved when the routine ends
  void set(int line, int by) {      // `line`: of the screen
    if (stillMine() && line >= 0 && line < 160) mine_->rows[size_t(line)] = int16_t(by);
  }

 private:
  bool stillMine() const { return who_ && mine_ && who_->hShift.get() == mine_; }  // another routine may have replaced them
  BattlerPresent* who_;
  BattlerPresent::RowShift* mine_ = nullptr;
};

// The handheld's wave: how far each line is scrolled. With each step it moves on.
class ScanWave {
 public:
  ScanWave(int frequency, int amplitude, int delay = 0) : length_(256 / frequency), delay_(delay), left_(delay) {
    for (int i = 0; i < 256; ++i) scroll_[size_t(i)] = int16_t(handheld::cdiv(handheld::sine(i * frequency) * amplitude, 256));
  }
  int at(int line) const { return line + offset_ < 256 ? scroll_[size_t(line) + size_t(offset_)] : 0; }  // counted from its first line
  void step() {
    if (left_ > 0) {
      --left_;
      return;
    }
    left_ = delay_;
    offset_ = (offset_ + 1) % length_;
  }

 private:
  std::array<int16_t, 256> scroll_;
  int length_, delay_, left_, offset_ = 0;
};

}  // namespace gen3
