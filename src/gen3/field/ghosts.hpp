// `Ghosts`: the people of the maps around the current one, seen over the edge and in the way there.
#pragma once

#include "gen3/field/objects.hpp"

namespace gen3 {

class Ghosts {
 public:
  static constexpr int FADE_WINDOW = 3;
  static constexpr int TICK_MARGIN_SCREENS = 1;

  explicit Ghosts(Field& field) : field_(field) {}

  void sync();
  void update();
  const std::vector<Ref<ObjectEvent>>* forDraw(std::string_view mapId) const;  // null: nobody was made there
  bool blocksOn(std::string_view mapId, const MapDef& def, int tx, int ty);
  void capture(std::string_view mapId);
  bool adopt(std::string_view mapId);  // false: there is no such pool
  void openFadeWindow() { fadeWindow_ = FADE_WINDOW; }
  void clear();

 private:
  Field& field_;
  std::map<std::string, std::shared_ptr<ObjectEventPool>, std::less<>> pools_;
  int fadeWindow_ = 0;
};

}  // namespace gen3
