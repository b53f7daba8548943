// `ListView`: rows below each other, one of them chosen. Longer lists scroll around it; left and right turn pages.
#pragma once

#include "gen3/screens/dez_draw.hpp"

namespace gen3 {

struct ListView {
  int shown = 6;  // rows at once
  int row = 0, count = 1;

  void resize(int rows) {
    count = std::max(rows, 1);
    row = std::clamp(row, 0, count - 1);
  }
  bool moveCursor(const Ui& ui, std::string_view way, bool turnsPages = true);  // → whether another one is chosen
  bool onLast() const { return row == count - 1; }                              // the row that closes the list, where it has one
  int first() const { return std::clamp(row - shown / 2, 0, std::max(0, count - shown)); }

  struct Look {
    float x, y, w, pitch;  // of the first row, in px; words begin 10 px further to the right
  };
  void paint(const DezDraw& draw, const Look& look, FunctionRef<void(int row, float y)> words) const;
};

}  // namespace gen3
