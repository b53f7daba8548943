// `FieldActor`: one thing of the map's picture that stands among others and is drawn in their order.
#pragma once

#include <functional>
#include <optional>

#include "gen3/session/player_state.hpp"

namespace gen3 {

struct FieldActor {
  enum class Kind { Player, Object, Follower, Effect, Mod };
  Kind kind = Kind::Object;
  float x = 0, y = 0;  // px in the world: the corner of its cell
  int elevation = 3;
  float height = 32;
  Ref<ObjectEvent> object;                             // of `Kind::Object`
  std::string_view effect = {};                        // the sheet, of `Kind::Effect`
  int index = 0;                                       // in the list it came from
  std::optional<int> priority = {}, subpriority = {};  // set: it does not follow from the place
  bool fixedPriority = false, fixedClass = false;
  float sortBias = 0;
  std::function<void(float camX, float camY)> draw = {};  // empty: the view draws it
};

}  // namespace gen3
