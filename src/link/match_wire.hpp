// Messages between two players of different generations: their common table, their parties, then their choices. Every message is checked
// here; a refusal is one word.
#pragma once

#include "link/neutral_table.hpp"

namespace links {

struct MatchMove {
  int id = 0, pp = 0, ppUps = 0;
  bool operator==(const MatchMove&) const = default;
};
struct MatchDez {  // with the stats of its own game
  int species = 0, level = 1, hp = 1, maxHp = 1, attack = 1, defense = 1, spAtk = 1, spDef = 1,
      speed = 1;  // `species`: its national number
  std::vector<MatchMove> moves;
  std::string nickname;  // empty: none
  int gender = 2;        // 0 male, 1 female
  int friendship = 0;
  std::array<int, 6> ivs{};  // HP, attack, defence, speed, special attack, special defence
  bool operator==(const MatchDez&) const = default;
};
using MatchParty = std::vector<MatchDez>;

struct MatchAction {
  enum Kind : uint8_t { Move, Switch, Forfeit } kind = Forfeit;
  int slot = 0;         // of a move, from 1; 0: there is no choice. For a switch the party slot
  bool locked = false;  // the creature must go on with its move
  bool operator==(const MatchAction& o) const { return kind == o.kind && (kind == Forfeit || slot == o.slot); }
};
struct MatchTurn {
  int turn = 0;
  MatchAction action;
};
struct MatchPick {  // the replacement for a fainted creature
  int turn = 0, slot = 0;
};
struct MatchHash {
  int turn = 0;
  std::string hash;
};

namespace wire {

constexpr int MAX_TURN = 4096;

Ref<Table> table(const NeutralTable& table);
Ref<Table> party(const MatchParty& party);
Ref<Table> action(int turn, const MatchAction& action);
Ref<Table> replace(int turn, int slot);
Ref<Table> hash(int turn, std::string_view hash);
Ref<Table> bye(std::string_view why);  // "forfeit" "desync" "illegal" "timeout" "quit" "error" "bad_table" "bad_party"

// The `seat` that the link adds to a message is ignored.
Result<NeutralTable> readTable(const Value& message, int generation);
Result<MatchParty> readParty(const Value& message, const NeutralTable& table);
Result<MatchTurn> readAction(const Value& message);
Result<MatchPick> readReplace(const Value& message);
Result<MatchHash> readHash(const Value& message);
Result<std::string> readBye(const Value& message);

}  // namespace wire
}  // namespace links
