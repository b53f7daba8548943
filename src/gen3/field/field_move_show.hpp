// `FieldMoveShowDez`: the creature that crosses the picture before it uses a move outside of battle.
#pragma once

#include <functional>

#include "base/table.hpp"

namespace gen3 {

class Field;

class FieldMoveShowDez {
 public:
  struct Options {
    bool pose = true, noDuck = false;
  };
  explicit FieldMoveShowDez(Field& field) : field_(field) {}

  void start(const Value& dez, const Options& options, std::function<void()> done);  // a creature or its number
  void step();
  void draw();  // on the picture of 240×160
  bool isActive() const { return active_; }
  void reset();
  void invalidate();

 private:
  [[maybe_unused]] Field& field_;
  bool active_ = false;
  std::function<void()> done_;
};

}  // namespace gen3
