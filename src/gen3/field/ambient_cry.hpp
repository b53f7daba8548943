// `AmbientCry`: now and then somebody of the map's wild creatures calls.
#pragma once

#include "base/table.hpp"

namespace gen3 {

class Field;

class AmbientCry {
 public:
  explicit AmbientCry(Field& field) : field_(field) {}

  void choose(std::string_view /*map*/) {}
  void resetTask() {}
  bool tick() { return false; }  // false: held back

 private:
  [[maybe_unused]] Field& field_;
};

}  // namespace gen3
