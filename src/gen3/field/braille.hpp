// `Braille`: sealed rooms of the third region. Each opens when the player uses the right move on the right spot; one wants a walk all round
// its floor, one asks who leads the party.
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
  const Chamber* due() const;        // where the player stands; null: nothing opens here
  std::string_view dueMove() const;  // "DIG" …; empty: none
  bool open(std::string_view move);  // false: that move opens nothing here
  bool shouldDoIceGolemPuzzle();     // notes the player's cell → all of the loop is walked
  bool checkChamberPartyOrder() const;
  void shake(bool longer, std::function<void()> done = {});
  void installSpecials();

  static constexpr int STEPS = 36;
  static const std::array<Cell, STEPS> ICE_GOLEM_PATH;  // in the order of its bits

 private:
  Field& field_;
};

}  // namespace gen3
