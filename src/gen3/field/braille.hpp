// `Braille`: sealed rooms of the third region. Each opens when the player uses the right move on the right cells; one asks for a walk
// around its floor, one for certain species in the first and last slot of the party.
#pragma once

#include <functional>

#include "gen3/session/cells.hpp"

namespace gen3 {

class Field;
struct Game;

class Braille {
 public:
  explicit Braille(Field& field) : field_(field) {}

  struct Chamber;
  const Chamber* chamberHere() const;    // the chamber that a move can open where the player stands; null: none
  std::string_view chamberMove() const;  // "DIG" …; empty: none
  bool open(std::string_view move);      // false: that move opens nothing here
  bool shouldDoIceGolemPuzzle();         // records the player's cell → the whole loop has been walked
  bool checkChamberPartyOrder() const;
  void shake(bool longer, std::function<void()> done = {});
  void installSpecials();

  static constexpr int STEPS = 36;
  static const std::array<Cell, STEPS> ICE_GOLEM_PATH;  // in the order of the bits that record it

 private:
  Field& field_;
};

}  // namespace gen3
