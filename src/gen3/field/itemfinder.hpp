// `Itemfinder`: searches for hidden items, chimes and points to the nearest one.
#pragma once

#include <functional>
#include <optional>
#include <vector>

#include "base/table.hpp"

namespace gen3 {

class Field;

class Itemfinder {
 public:
  struct Found {
    bool underfoot = false;
    Value item;                           // the event of the map
    int itemX = 0, itemY = 0, dings = 0;  // cells from the player; the number of chimes
  };
  struct Task {
    Found result;
    std::string facing = "down";
    std::function<void(std::string_view textKey, std::function<void()> done)> onMessage;
    std::function<void()> onDone;
  };
  struct Sprite {
    int anim = 0;                            // 0 to 3 arrows, 4 the star
    int dx = 0, dy = 0, curX = 0, curY = 0;  // in 256ths of a pixel
    int x = 0, y = 0, turn = 0;              // px on the screen; `turn` in 256ths of a full turn
  };

  explicit Itemfinder(Field& field) : field_(field) {}

  std::optional<Found> scan() const;
  std::string_view textKey(std::string_view result) const;  // "nothing" "nearby" "onTop"
  void start(Task task);
  bool isActive() const { return task_.has_value(); }
  const std::vector<Sprite>& sprites() const { return sprites_; }
  void update();  // once a step
  void draw();    // on the picture of 240×160

 private:
  void reset();
  void runTask();
  void chime();

  Field& field_;
  std::optional<Task> task_;
  int timer_ = 0, played_ = 0, remaining_ = 0, number_ = 0;
  bool message_ = false;
  std::vector<Sprite> sprites_;
};

}  // namespace gen3
