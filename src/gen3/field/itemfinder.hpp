// `Itemfinder`: chimes and points where something lies hidden.
#pragma once

#include <functional>

#include "base/table.hpp"

namespace gen3 {

class Field;

class Itemfinder {
 public:
  struct Found {
    bool underfoot = false;
    Value item;                           // the event of the map
    int itemX = 0, itemY = 0, dings = 0;  // where it lies, from the player
  };
  struct Task {
    Found result;
    std::string_view facing = "down";
    std::function<void(std::string_view textKey, std::function<void()> done)> onMessage;
    std::function<void()> onDone;
  };

  explicit Itemfinder(Field& field) : field_(field) {}

  std::optional<Found> scan() { return {}; }
  std::string_view textKey(std::string_view /*result*/) const { return {}; }  // "nothing" "nearby" "onTop"
  void start(Task task) {
    if (task.onDone) task.onDone();
  }
  void update() {}
  void draw() {}  // on the picture of 240×160
  void reset() {}

 private:
  [[maybe_unused]] Field& field_;
};

}  // namespace gen3
