// `Dive`: down to the bottom of the sea, and up again.
#pragma once

#include "base/table.hpp"

namespace gen3 {

class Field;

class Dive {
 public:
  explicit Dive(Field& field) : field_(field) {}

  bool enabled() const { return false; }
  void install() {}     // what scripts start by number
  void syncAvatar() {}  // every step: under water or not, as the map has it
  bool tryDiveDown() { return false; }
  bool tryEmerge() { return false; }
  bool useDive(int /*slot*/, const Value& /*dez*/) { return false; }
  bool isActive() const { return false; }
  void reset() {}

 private:
  [[maybe_unused]] Field& field_;
};

}  // namespace gen3
