// `Daycare`: who stays with the couple, what they learn there, and the egg that nobody saw coming.
#pragma once

#include "base/table.hpp"

namespace gen3 {

class Field;

class Daycare {
 public:
  explicit Daycare(Field& field) : field_(field) {}

  std::optional<int> step() { return {}; }  // every step: the place in the party (from 1) of an egg that hatches

 private:
  [[maybe_unused]] Field& field_;
};

}  // namespace gen3
