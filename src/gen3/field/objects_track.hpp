// `Track`: the movements that a script has a person carry out. Only `Objects`' own source files include this.
#pragma once

#include "gen3/field/movement_types.hpp"
#include "gen3/field/objects.hpp"

namespace gen3 {

struct Objects::Action {
  enum class Kind { Face, Walk, Jump, Delay, Emote, Hide, Show, LockFacing, UnlockFacing, FacePlayer, Break } kind = Kind::Delay;
  std::string_view dir = {};
  std::string emote = {};
  int frames = 1, cells = 1;
};

struct Objects::Track {
  Value localId;
  Ref<Person> who;  // null: the avatar
  std::vector<Action> actions;
  std::function<void()> done;
  size_t at = 0;
  int elapsed = 0;  // steps of the current action; 0: it has not begun
  bool over = false;
};

}  // namespace gen3
