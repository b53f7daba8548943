// `Gen3Battler`: the creature at one of a battle's up to four positions, with all that the fight has done to it. A creature that is
// switched out and comes in again gets a new one. Mods and the comparison of linked machines reach each field by its name.
#pragma once

#include "gen3/creatures/creature.hpp"

namespace gen3 {

// --- positions: 0 and 2 are the player's, 1 and 3 the foe's; 2 and 3 exist only in double battles

enum class Side : uint8_t { Player, Enemy };
constexpr Side sideOf(int position) { return position % 2 ? Side::Enemy : Side::Player; }
constexpr int partnerOf(int position) { return (position + 2) % 4; }
constexpr int oppositeOf(int position) { return position ^ 1; }

struct OwnPosition {  // arrays are indexed by it, so mods can read but not write it
  int position = 0;
  OwnPosition(int position = 0) : position(position) {}
  operator int() const { return position; }
};

enum class Stat : uint8_t { Attack, Defense, Speed, SpAtk, SpDef, Accuracy, Evasion };

struct Stages : Object {
  RECORD(Stages)
  static constexpr int LIMIT = 6;
  int attack = 0, defense = 0, speed = 0, spAtk = 0, spDef = 0, accuracy = 0, evasion = 0;
  int& operator[](Stat stat);
};

struct Flag {  // for mods it is true or absent, never false
  bool on = false;
  Flag(bool on = false) : on(on) {}
  operator bool() const { return on; }
};

// Moves and stats that a battler has only until it leaves the field, by "transform" or by copying a move. Its creature keeps its own.
struct OwnMoves : Object {
  RECORD(OwnMoves)
  Ref<Table> moves, pp;                                   // four each
  std::array<bool, 4> permanent{true, true, true, true};  // slots whose PP are written back to the creature
  std::array<bool, 4> sketched{};                         // … and the move itself
  // Of the battler whose form was copied.
  std::optional<int> species, attack, defense, speed, spAtk, spDef;
  Ref<SixStats> ivs;
};

}  // namespace gen3

namespace base {

template <>
struct As<gen3::Flag> {
  static Value get(const gen3::Flag& flag) { return flag ? Value(true) : Value(); }
  static bool set(gen3::Flag& flag, const Value& value) {
    if (!value.isNone() && !value.isFlag()) return false;
    flag = value.truthy();
    return true;
  }
};
template <>
struct As<gen3::Side> {  // "player" "enemy"
  static Value get(const gen3::Side& side) { return side == gen3::Side::Player ? "player" : "enemy"; }
  static bool set(gen3::Side& side, const Value& value) {
    if (value != "player" && value != "enemy") return false;
    side = value == "player" ? gen3::Side::Player : gen3::Side::Enemy;
    return true;
  }
};
template <>
struct As<gen3::OwnPosition> {
  static Value get(const gen3::OwnPosition& own) { return int(own); }
  static bool set(gen3::OwnPosition&, const Value&) { return false; }
};

}  // namespace base

namespace gen3 {

struct Gen3Battler : Object {
  RECORD(Gen3Battler)
  static const Alias ALIASES[21];
  static constexpr int DID_NOT_LAND = 0xFFFF;  // in `expLastLandedMove`

  // Which creature it is.
  OwnPosition id;
  Side side = Side::Player;  // follows from `id`
  Ref<Creature> dez;         // the record in the party itself, never a copy
  Ref<OwnMoves> battleMoves;
  std::optional<int> partyIndex;  // from 1
  int participants = 0;           // of a foe: the player's party slots that have faced it, a bit each
  int species = 0, type1 = 0;
  std::optional<int> type2;                      // absent: it has one type
  std::optional<int> ability, expTracedAbility;  // `expTracedAbility` wins
  ItemNumber item;
  Ref<Stages> stages = make<Stages>();
  bool fainted = false, zeroed = false;  // `zeroed`: the player's empty position in a safari battle
  int isFirstTurn = 2;
  Flag transformed;
  Ref<Table> expTransform;  // `species` `type1` `type2` `personality`

  // What harms or restricts it.
  Status status;
  std::optional<int> toxicCounter, sleepTurns, confusionTurns;
  std::optional<std::string> modStatus;
  Ref<Table> modStatusState;
  Flag expNightmare, expCursed, expSeeded, expInfatuated, expTrapped, expTormented, expIdentified;
  Ref<Gen3Battler> expSeedSource, expInfatuatedWith, expTrappedBy, expTrapSource, expBideTarget;
  std::optional<Side> expInfatuatedBy, expLockedOnBy;
  std::optional<int> expTrapTurns, expTrapMove, expTauntedTurns, expYawnTurns, expDisabledMove, expDisableTurns, expEncoreMove,
      expEncoreSlot, expEncoreTurns, expPerishTurns, expLockedOn, expLockedOnById;
  Flag perishSong;

  // What protects or prepares it, and what its ability and item have done.
  Flag expFocusEnergy, focusEnergy, expIngrain, expFlashFire, expGrudge, expImprison, expDestinyBond, minimized, defenseCurl, mudSport,
      waterSport, rage;
  std::optional<int> substituteHP, expCharged, expStockpile, expProtectStreak, expTruantCounter, expWeatherFormForm, expUsedHeldItem;
  Flag expKnockedOff, expFocusBanded, expIntimidatePending, expIntimidated, expTracePending, expTraced;

  // Moves that last several turns.
  std::optional<int> expLockedMove, expLockedSlot, twoTurnMove, twoTurnTarget, bideTurns, expBideDamage, expRampageTurns, expUproarTurns,
      expRolloutTimer, expFuryCutter, expRechargeTurns, choicedMove;
  std::optional<std::string> semiInvulnerable;  // "ON_AIR" "UNDERGROUND" "UNDERWATER"
  Flag expMustRecharge;

  // The last moves that it used, and that hit it.
  std::optional<int> lastMoveId, expLastResulting, expLastPrinted, expLastTakenMove, expLastLandedMove, expLastHitByType, expLastHitById;

  // This turn.
  Flag expProtected, expEnduring, expHelpingHand, expMagicCoat, expSnatch, flinched, expMovedThisTurn, expUnableToMove,
      expLightningRodRedirected, statLoweredMsg;
  std::optional<int> expTurnOrder, lastPhysicalDamageTaken, lastSpecialDamageTaken, lastPhysicalById, lastSpecialById, expHurtById;
  std::optional<Side> expHurtBy;
  int damageTakenThisTurn = 0;

  // Done once for each faint.
  Flag faintAnnounced, expGiven, dunlowResultFaint, faintFriendship;
  const Creature* modFainted = nullptr;  // the creature whose faint mods have been told of

  // Linked battles.
  Ref<Table> enigmaBerry;
  Flag linkPeer;

  // As it fights now: from `battleMoves` if there are any, else from its creature.
  Table* moves() const { return battleMoves ? battleMoves->moves.get() : dez ? dez->moves.get() : nullptr; }
  Table* pp() const { return battleMoves ? battleMoves->pp.get() : dez ? dez->pp.get() : nullptr; }
  int move(int slot) const { return moves() ? moves()->get(slot).whole() : 0; }  // from 1; 0: none
  int slotOf(int move) const;                                                    // 0: it does not know the move
  int stat(Stat stat) const;                                                     // one of the first five, without its stage
  OwnMoves& ensureBattleMoves();                                                 // from now on changes last only until it leaves the field
  bool is(int type) const { return type1 == type || type2 == type; }
  void drop();  // clears references to other battlers, which would keep each other alive: call it when it leaves or the battle ends
};

}  // namespace gen3
