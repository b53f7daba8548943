// `MoveUse`: what the handler of a move effect is given; and the lists of handlers. A handler does everything that its move does: no
// damage, status or side effect follows.
#pragma once

#include "gen2/battle/battle_rules.hpp"
#include "gen2/battle/effects.hpp"

namespace gen2 {

struct MoveUse {
  Battle& b;
  Dez &user, &target;
  const Value& def;  // the move's row
  std::string_view moveId;
  bool sureHit;

  std::string userName() const { return battlerName(b, &user); }
  std::string targetName() const { return battlerName(b, &target); }
  bool misses() const { return !sureHit && !accuracyRoll(b, def, user, target); }
  void fail() const { failWith("But it failed!"); }
  template <class... V>
  void failWith(std::string_view source, const V&... values) const {
    markMissed(b);
    say(b, source, values...);
  }
};

struct MoveRow {
  std::string_view effect;
  void (*run)(const MoveUse& m);
};
std::span<const MoveRow> guardMoves();   // battle_accuracy.cpp
std::span<const MoveRow> copyMoves();    // moves_copy.cpp
std::span<const MoveRow> statMoves();    // moves_stat.cpp
std::span<const MoveRow> fieldMoves();   // moves_field.cpp
std::span<const MoveRow> hpMoves();      // moves_hp.cpp
std::span<const MoveRow> switchMoves();  // moves_switch.cpp
std::span<const MoveRow> lateMoves();    // move_rules.cpp

void runMoveEffect(const Value& record, const MoveUse& m);

}  // namespace gen2
