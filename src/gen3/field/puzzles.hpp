// Puzzles of single places: the rock that wanders, the island where somebody hides.
#pragma once

#include "gen3/session/player_state.hpp"

namespace gen3 {

class Field;

class RockPuzzle {
 public:
  explicit RockPuzzle(Field& field) : field_(field) {}

  bool incrementStepCount() { return false; }
  int interact() { return 3; }  // 0 too many steps, 1 it moved on, 2 solved, 3 solved long ago

 private:
  [[maybe_unused]] Field& field_;
};

class HideAndSeekIsland {
 public:
  explicit HideAndSeekIsland(Field& field) : field_(field) {}

  bool isHider(const ObjectEvent&) const { return false; }
  void updateStepCounter() {}
  bool shouldShakeGrass() const { return false; }
  std::string_view hiderDirection(ObjectEvent&) { return {}; }  // empty: it stays

 private:
  [[maybe_unused]] Field& field_;
};

}  // namespace gen3
