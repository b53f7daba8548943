// `Gen3Battler`: the creature at one of a battle's up to four positions, with all that the fight has done to it. A creature that is
// switched out and comes in again gets a new one. Mods, the trainers' thinking and the comparison of two linked machines reach each field
// by its name.
#pragma once

#include "gen3/creatures/creature.hpp"

namespace gen3 {

// --- positions: 0 and 2 are the player's, 1 and 3 the foe's; the last two exist in double battles alone

enum class Side : uint8_t { Player, Enemy };
constexpr Side sideOf(int position) { return position % 2 ? Side::Enemy : Side::Player; }
constexpr int partnerOf(int position) { return (position + 2) % 4; }
constexpr int oppositeOf(int position) { return position ^ 1; }

struct OwnPosition {  // tables are looked up by it: mods read it and cannot write another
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

struct Flag {  // true or not there at all, never false
  bool on = false;
  Flag(bool on = false) : on(on) {}
  operator bool() const { return on; }
};

// Moves that somebody has for this stay alone: transformed, or copied from a foe. His creature keeps its own.
struct OwnMoves : Object {
  RECORD(OwnMoves)
  Ref<Table> moves, pp;                                   // four each
  std::array<bool, 4> permanent{true, true, true, true};  // whose PP go back to the creature
  std::array<bool, 4> sketched{};                         // … and the move itself
  // Of whom he became.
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
    return flag = value.truthy(), true;
  }
};
template <>
struct As<gen3::Side> {  // "player" "enemy"
  static Value get(const gen3::Side& side) { return side == gen3::Side::Player ? "player" : "enemy"; }
  static bool set(gen3::Side& side, const Value& value) {
    if (value != "player" && value != "enemy") return false;
    return side = value == "player" ? gen3::Side::Player : gen3::Side::Enemy, true;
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

  // Who it is.
  OwnPosition id;
  Side side = Side::Player;  // follows from it
  Ref<Creature> dez;         // the party's own record, always
  Ref<OwnMoves> battleMoves;
  std::optional<int> partyIndex;  // from 1
  int participants = 0;           // of a foe: who of the player's party has faced him, a bit each
  int species = 0, type1 = 0;
  std::optional<int> type2;                      // absent: he has one type
  std::optional<int> ability, expTracedAbility;  // the second wins
  ItemNumber item;
  Ref<Stages> stages = make<Stages>();
  bool fainted = false, zeroed = false;  // `zeroed`: nobody stands there, in a safari battle
  int isFirstTurn = 2;
  Flag transformed;
  Ref<Table> expTransform;  // `species` `type1` `type2` `personality`

  // What ails him.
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

  // What he has prepared.
  Flag expFocusEnergy, focusEnergy, expIngrain, expFlashFire, expGrudge, expImprison, expDestinyBond, minimized, defenseCurl, mudSport,
      waterSport, rage;
  std::optional<int> substituteHP, expCharged, expStockpile, expProtectStreak, expTruantCounter, expWeatherFormForm, expUsedHeldItem;
  Flag expKnockedOff, expFocusBanded, expIntimidatePending, expIntimidated, expTracePending, expTraced;

  // Moves of several turns.
  std::optional<int> expLockedMove, expLockedSlot, twoTurnMove, twoTurnTarget, bideTurns, expBideDamage, expRampageTurns, expUproarTurns,
      expRolloutTimer, expFuryCutter, expRechargeTurns, choicedMove;
  std::optional<std::string> semiInvulnerable;  // "ON_AIR" "UNDERGROUND" "UNDERWATER"
  Flag expMustRecharge;

  // His last moves, and those that met him.
  std::optional<int> lastMoveId, expLastResulting, expLastPrinted, expLastTakenMove, expLastLandedMove, expLastHitByType, expLastHitById;

  // This turn.
  Flag expProtected, expEnduring, expHelpingHand, expMagicCoat, expSnatch, flinched, expMovedThisTurn, expUnableToMove,
      expLightningRodRedirected, statLoweredMsg;
  std::optional<int> expTurnOrder, lastPhysicalDamageTaken, lastSpecialDamageTaken, lastPhysicalById, lastSpecialById, expHurtById;
  std::optional<Side> expHurtBy;
  int damageTakenThisTurn = 0;

  // Done once for each faint.
  Flag faintAnnounced, expGiven, dunlowResultFaint, faintFriendship;
  const Creature* modFainted = nullptr;  // mods know that it lies there

  // Linked battles.
  Ref<Table> enigmaBerry;
  Flag linkPeer;

  // As he fights now: what is his own for this stay, else his creature's.
  Table* moves() const { return battleMoves ? battleMoves->moves.get() : dez ? dez->moves.get() : nullptr; }
  Table* pp() const { return battleMoves ? battleMoves->pp.get() : dez ? dez->pp.get() : nullptr; }
  int move(int slot) const { return moves() ? moves()->get(slot).whole() : 0; }  // from 1; 0: none
  int slotOf(int move) const;                                                    // 0: he does not know it
  int stat(Stat stat) const;                                                     // one of the first five, without its stage
  OwnMoves& ensureBattleMoves();                                                 // from now on changes end with his stay
  bool is(int type) const { return type1 == type || type2 == type; }
  void drop();  // clears references to other battlers, which would keep each other alive: call it when he leaves or the battle ends
};

}  // namespace gen3
