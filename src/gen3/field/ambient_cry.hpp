// `AmbientCry`: now and then the cry of one of the map's wild creatures is heard.
#pragma once

#include <string_view>

#include "base/rooms.hpp"

namespace gen3 {

class Field;

class AmbientCry {
 public:
  enum State { INIT, FIRST, RESET, WAIT, IDLE };

  explicit AmbientCry(Field& field) : field_(field) {}

  int choose(std::string_view map);  // the species to be heard on this map; 0: none. Draws random numbers.
  void resetTask() {
    state_ = INIT;
    delay_ = 0;
  }
  bool tick();  // once a step; false: paused
  void update();

  int species() const { return species_; }
  bool isWaterDez() const { return isWaterDez_; }
  State state() const { return state_; }
  int delay() const { return delay_; }  // steps until the next cry

 private:
  void localWildDez(std::string_view map);
  int swarmDivisor() const;
  void play();

  Field& field_;
  int species_ = 0;
  bool isWaterDez_ = false;  // heard only while the player is on water
  State state_ = INIT;
  uint16_t delay_ = 0;
};

}  // namespace gen3
