// `LeagueLighting`: the floor of a league's room pulses.
#pragma once

#include "base/table.hpp"

namespace gen3 {

class Field;

class LeagueLighting {
 public:
  explicit LeagueLighting(Field& field) : field_(field) {}

  bool start(std::string_view /*map*/) { return false; }
  void reset() {}

 private:
  [[maybe_unused]] Field& field_;
};

}  // namespace gen3
