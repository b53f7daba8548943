// `Battle`: one battle of generation 2. It draws nothing, waits for nothing and reads no input: the caller passes an action for each turn
// (`battle_rules.hpp`) and shows the events that come back. It fights with the party's own creatures, so what it changes on them is kept.
#pragma once

#include "gen2/battle/battle_event.hpp"

namespace gen2 {

namespace sides {
inline constexpr std::string_view PLAYER = "player", ENEMY = "enemy";
constexpr std::string_view other(std::string_view side) { return side == PLAYER ? ENEMY : PLAYER; }
}  // namespace sides

enum BattleType {
  BATTLETYPE_NORMAL,
  BATTLETYPE_CANLOSE,  // a loss has a text of its own, and the story goes on
  BATTLETYPE_DEBUG,
  BATTLETYPE_TUTORIAL,
  BATTLETYPE_FISH,
  BATTLETYPE_ROAMING,
  BATTLETYPE_CONTEST,
  BATTLETYPE_FORCESHINY,  // neither side can leave it, by running or by a move
  BATTLETYPE_TREE,
  BATTLETYPE_TRAP,  // as FORCESHINY
  BATTLETYPE_FORCEITEM,
  BATTLETYPE_SHRINE,  // no running
  BATTLETYPE_BEAST,   // no running
};

struct Stages : Object {  // −6 … +6, of the active creature of a side
  RECORD(Stages)
  static constexpr std::string_view ORDER[] = {"attack", "defense", "speed", "specialAttack", "specialDefense", "accuracy", "evasion"};
  int attack = 0, defense = 0, speed = 0, specialAttack = 0, specialDefense = 0, accuracy = 0, evasion = 0;

  int* find(std::string_view stat);  // null: no such stat
  int of(std::string_view stat) const;
};

struct Screens : Object {  // turns left on a side; absent: down
  RECORD(Screens)
  std::optional<int> lightScreen, reflect, safeguard;
};

struct FutureSight : Object {  // an attack that hits in a later turn
  RECORD(FutureSight)
  int count = 4, damage = 0;
};

// A value for each side. Mods read it as `stages.player`.
template <class T>
struct PerSide : Object {
  RECORD(PerSide)
  T player{}, enemy{};
  T& of(std::string_view side) { return side == sides::PLAYER ? player : enemy; }
  const T& of(std::string_view side) const { return side == sides::PLAYER ? player : enemy; }
};

struct BattleSide : Object {
  RECORD(BattleSide)
  int index = 1;  // 1 the player's, 2 the enemy's
  std::string key;
  std::vector<Ref<Dez>> battlers;
  Ref<Table> screens, hazards, tokens;  // for mods to fill
  BattleSide() : screens(table()), hazards(table()), tokens(table()) {}
};

struct Battle : Object {
  RECORD(Battle)
  static const Operation OPERATIONS[20];  // for the handlers of mods
  static constexpr Alias ALIASES[] = {{"random", "randomFunction"}, {"_moveOrder", "moveIds"}};

  struct Options {
    Ref<Table> party;  // null: no creatures
    Ref<Dez> wild;     // the opponent; null: a trainer
    Value trainer;  // {`class`, `classId`, `name`, `party`, `memberId`, `index`, `baseMoney`, `attributes`, `items`, `winText`, `lossText`}
    Ref<Table> save;  // null, as in a link battle: no badges, no money
    std::optional<int> roaming;
    Random* random = nullptr;  // none: the game's
    Value battleType;          // number or name
    bool battleTower = false;
    Value timeOfDay;  // "MORN" … "DARK" or 0 … 3
  };
  static Ref<Battle> make(Game& game, const Options& options);

  Game& game;  // used only for its dataset, texts and hooks
  Random& chance;
  Ref<Table> data;
  Value rng, randomFunction;  // as mods draw: rng(n) 1 … n, rng(low, high); random(n) 0 … n − 1
  int random(int n) { return chance.draw(0, n - 1); }

  // --- sides
  Ref<Table> party, enemyParty;  // lists of `Dez`
  int playerIndex = 1, enemyIndex = 1;
  Ref<Dez> player, enemy;  // on the field. Null only where a party is empty
  Value trainer;           // none: wild
  Ref<Table> save;
  bool wild = false;
  std::optional<int> roaming, battleType;
  bool inBattleTowerBattle = false;
  Value timeOfDay;

  // --- progress
  BattleEvents events;
  int turn = 0;
  bool over = false;
  std::optional<std::string> outcome;  // "win" "lose" "run" "caught" "fled" "draw"
  bool endedEmitted = false, turnOpen = false;
  std::optional<std::string> pendingPlayerMove, pendingEnemyMove;  // until the order of the turn is known
  std::optional<std::string> firstMover;                           // "player" "enemy"
  bool faintInterrupt = false;                                     // no more attacks in this turn
  bool forcedSwitch = false;                                       // a creature was blown away: nothing follows in this turn
  int runAttempts = 0;
  bool runRefused = false;  // running was refused, which does not cost the turn
  bool pendingSwitch = false, pendingEnemySwitch = false;
  std::optional<int> pendingEnemyIndex;
  Ref<Dez> faintAnnounced, enemyFaintAnnounced, participantsCleared;
  Ref<Gen2BattleEvent> moveEvent;  // of the move that runs now; later steps change it
  int copyDepth = 0;               // how many moves have called one another
  Ref<Table> participants;         // set of places in the party: those that have faced this enemy
  int payDay = 0;
  Value prize;  // `PrizeAward`
  bool amuletCoin = false, caughtHandled = false;

  // --- the field
  Ref<PerSide<Ref<Stages>>> stages;
  std::optional<std::string> weather;  // "rain" "sun" "sandstorm"
  int weatherTurns = 0;
  Ref<PerSide<bool>> spikes;  // they hurt every creature that comes out on that side
  Ref<PerSide<Ref<Screens>>> screens;
  std::vector<Ref<BattleSide>> sides;
  Value field;  // a mod's, with `tokens`

  // --- state for the rules of single moves
  std::optional<std::string> moveRuleFirstSide, moveRuleLastSide, moveRuleSwitching;
  int moveRuleLastDamage = 0, moveRuleLastTurn = 0;
  Ref<Dez> moveRuleTurnDez;
  Ref<PerSide<int>> moveRulePursuitSpent;  // the turn in which PURSUIT has struck already
  Ref<PerSide<Ref<FutureSight>>> moveRuleFutureSight;
  Value identifiedMatchups, moveIds;

  // --- link
  bool linkBattle = false, mirrored = false;  // `mirrored`: set on one of the two machines, so that ties end as on the other
  int rngDraws = 0;

  // --- shared by the rules
  std::string_view sideOf(const Dez& dez) const { return player == &dez ? sides::PLAYER : sides::ENEMY; }
  Ref<Dez> active(std::string_view side) const { return side == sides::PLAYER ? player : enemy; }
  Ref<Dez> opponentOf(const Dez& dez) const { return player == &dez ? enemy : player; }
  Table& partyOf(const Dez& dez) const { return player == &dez ? *party : *enemyParty; }
  Stages& stagesOf(const Dez& dez) const { return *stages->of(sideOf(dez)); }
  Screens& screensOf(const Dez& dez) const { return *screens->of(sideOf(dez)); }
  Value moveDef(std::string_view id) const { return data->get("moves")[id]; }
  Value itemDef(std::string_view id) const { return data->get("items")[id]; }
  Value speciesDef(const Dez& dez) const { return data->get("kivvet")[dez.species]; }
  Value typeChart() const { return data->get("type_chart"); }

  explicit Battle(Game& game, Random& chance);
};

// The state that a creature loses when it leaves the field; created on first use.
inline Volatile& volatileOf(Dez& dez) {
  if (!dez.volatiles) dez.volatiles = base::make<Volatile>();
  return *dez.volatiles;
}
inline int maxHpOf(const Dez& dez, int otherwise = 1) { return dez.maxHp > 0 ? dez.maxHp : dez.stats ? dez.stats->hp : otherwise; }

}  // namespace gen2
