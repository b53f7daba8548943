// `FieldActor`: a sprite of the map's picture that is sorted by depth: people, the avatar, effects.
#pragma once

#include <functional>
#include <optional>
#include <span>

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
  std::optional<int> priority = {}, subpriority = {};  // set: they replace what follows from its position
  bool fixedPriority = false, fixedClass = false;
  float sortBias = 0;
  std::function<void(float camX, float camY)> draw = {};  // empty: the view draws it

  // How the view draws it if `draw` is empty.
  int graphicsId = -1;  // −1: `object` or its definition names a picture, or it has none
  std::string_view facing = "down";
  int walkPhase = 0;
  bool stepFlip = false, running = false, bow = false;
  std::optional<int> frame = {}, fieldMoveFrame = {}, fishFrame = {};
  float alpha = 1;
  std::optional<float> sortY = {};          // px; absent: `y`
  const ObjectEvent* disguiseOf = nullptr;  // drawn right in front of this one
};

// The order in which actors are drawn, as the handheld sorts its sprites.
struct DrawOrder {
  struct Place {
    size_t actor;
    int subpriority;  // the higher, the further back
    float row;
    int index;
  };
  std::vector<Place> under, over;  // drawn before and after the map layer that covers people's heads

  void sort(std::span<const FieldActor> actors, float camY);
  static int classOf(int elevation);  // 0 is frontmost; below 2: above roofs and tree tops
};

}  // namespace gen3
