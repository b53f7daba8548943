// `AmbientCry`: now and then somebody of the map's wild creatures calls from out of sight.
#pragma once

#include <string_view>

#include "base/rooms.hpp"

namespace gen3 {

class Field;

class AmbientCry {
 public:
  enum State { INIT, FIRST, RESET, WAIT, IDLE };

  explicit AmbientCry(Field& field) : field_(field) {}

  int choose(std::string_view map);  // the species that calls on this map; 0: none. Draws.
  void resetTask() { state_ = INIT, delay_ = 0; }
  bool tick();  // a step; false: held back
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
  bool isWaterDez_ = false;  // it calls only where one swims
  State state_ = INIT;
  uint16_t delay_ = 0;
};

}  // namespace gen3
