// `NameEntry`: enters a name letter by letter. B deletes; it leaves only if nothing was typed yet, so that deleting a whole name does not
// leave by mistake.
#pragma once

#include "render/menu.hpp"

namespace render {

class NameEntry {
 public:
  NameEntry(Theme& theme, size_t most) : theme_(theme), most_(std::clamp(most, size_t(1), size_t(16))) {}

  bool update(const core::Input& input);  // true: the player has finished
  std::string name() const;               // without blanks around it; empty: none
  void paint() const;                     // draws from the third line on

 private:
  Theme& theme_;
  HeldDirection direction_;
  std::string name_;
  size_t most_;
  int row_ = 0, column_ = 0;  // the row below the letters: case and END
  bool lower_ = false, written_ = false;
};

}  // namespace render
