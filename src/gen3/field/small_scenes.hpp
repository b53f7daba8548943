// Small scenes that belong to single things of the map: a computer that lights up, an escalator, the machine that heals.
#pragma once

#include <functional>

#include "base/rooms.hpp"

namespace gen3 {

class Field;

class SmallScenes {
 public:
  explicit SmallScenes(Field& field) : field_(field) {}

  void updatePc() {}       // early in a step
  void updateSpecial() {}  // late: escalators and the like
  bool specialActive() const { return false; }
  void stopEscalator() {}

  bool startHealing() { return false; }  // the machine of a healing centre → it runs
  void waitHealing(std::function<void()> done) { done(); }
  bool healing() const { return false; }
  void drawHealing(float /*camX*/, float /*camY*/) {}

  void reset() {}

 private:
  [[maybe_unused]] Field& field_;
};

}  // namespace gen3
