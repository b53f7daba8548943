// `Gen2BattleEvent`: one thing that happened in a battle. A whole turn is decided before its first event is shown, so code that shows
// events reads these and never the creatures' records.
#pragma once

#include "gen2/creatures/dez.hpp"

namespace gen2 {

struct Gen2BattleEvent : Object {
  RECORD(Gen2BattleEvent)
  // "message" "damage" "heal" "stage" "move" "status" "weather" "send" "run" "faint" "money" "experience" "level" "transform" "identity"
  // "text-pause" "baton-pass" "choose-switch" "choose-forget" "trainer-return" "win-text"
  std::string kind;
  std::optional<std::string> side;  // "player" "enemy"
  std::optional<std::string> text;

  // message
  std::optional<std::string> sfx, moveAnim;
  std::optional<bool> waitSfx, textPause, dropSub;

  // damage, heal, send, level
  std::optional<int> amount, hp, maxHp, level, experience, index;
  std::optional<double> effectiveness;  // × 10
  std::optional<bool> critical;
  Value anim;  // a name; false: no animation; absent: it belongs to the move just announced
  std::optional<std::string> animSide, animMove;
  Ref<Stats> stats;

  // stage, status, weather
  std::optional<std::string> stat, weather;
  std::optional<int> stages;
  Value status;  // absent: cured; false in "send": none

  // move
  Value move;  // its id; for "choose-forget" the `MoveEntry`
  std::optional<std::string> moveName, afterAnim;
  std::optional<bool> wasVanished, missed, deferAnim, animDelay;
  std::optional<int> animParam;

  // send, transform, identity
  Ref<Dez> dez;
  std::optional<std::string> species, from, partySpecies;
  std::optional<bool> replacement, cleared;
  Value award;  // of "money"
};

using BattleEvents = std::vector<Ref<Gen2BattleEvent>>;

// What a side does in a turn.
struct Gen2BattleAction : Object {
  RECORD(Gen2BattleAction)
  std::string kind = "move";        // "switch" "item" "run" "skip"
  std::optional<std::string> move;  // its id; absent: no usable move is left
  std::optional<int> index;         // of "switch": place in the party, from 1
  std::optional<std::string> item;  // its effect has been applied already
  std::optional<int> target;
};

}  // namespace gen2
