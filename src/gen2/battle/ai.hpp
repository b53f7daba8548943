// `Ai`: how trainers choose. Every usable move starts with the same score, the layers of the trainer's class lower or raise it, and the
// lowest one wins. It keeps nothing between two decisions, and draws random numbers only where a layer needs them.
#pragma once

#include <span>

#include "events/contexts.hpp"
#include "gen2/battle/battle_rules.hpp"

namespace gen2 {

// The board as the trainer sees it. "Enemy" is the side that decides. What is unknown is absent, and the layers that need it do nothing.
struct Gen2AiView : Object {
  RECORD(Gen2AiView)
  std::optional<int> enemyHp, playerHp, enemyMaxHp, playerMaxHp, enemyLevel, playerLevel;
  std::optional<bool> enemyFaster;
  std::optional<std::string> enemyStatus, playerStatus, weather;
  std::optional<int> enemyTurns, playerTurns;  // moves used since it came out
  Ref<Stages> stages, playerStages;
  Value enemyTypes, playerTypes;
  std::optional<int> playerMatchupScore;

  std::optional<std::string> playerLastMove;
  std::optional<int> playerLastMovePp, playerLastMoveMatchup;  // against its own types
  std::optional<bool> playerLastMoveSpecial;
  std::optional<int> playerPhysicalMoves, playerSpecialMoves, playerFuryCutter;
  Ref<Table> playerUsedEffects;  // used as a set, like all tables here
  std::optional<bool> playerToxic, playerLeechSeed, playerCharged, playerFlying, playerFlyingUp, playerUnderground, playerLockOn,
      playerIdentified, playerCursed, playerNightmare, playerTrapped, playerRollout, playerSpecialType, playerLastDez;

  std::optional<bool> enemyToxic, enemyLeechSeed, enemyRage, enemyConfused, enemySpikes, enemyPartyStatus, enemyHasBench,
      enemyInaccurateEffectiveMove;
  std::optional<int> enemyRageCount, enemyProtectCount, enemyFuryCutterCount, enemyPerishCount, enemySleepTurns;
  Ref<Table> knownEffects, enemyMoveIds;
  std::optional<int> hiddenPowerPower, hiddenPowerMatchup;
};

struct AiSide : Object {
  RECORD(AiSide)
  int level = 1;
  std::optional<int> hp;
  Ref<Stats> stats;
  std::string gender = "unknown";
  std::optional<std::string> status;
  bool attract = false, nightmare = false, confused = false;
  Value types;
};

struct AiContext : Object {
  RECORD(AiContext)
  std::vector<Ref<MoveEntry>> moves;  // usable now
  Value moveDef;                      // as a function, for mods
  Ref<AiSide> attacker, defender;
  Ref<Stages> attackerStages, defenderStages;
  Value typeChart;
  Ref<Table> data;
  int flags = 0;  // the class's AI word
  Random* random = nullptr;
  std::optional<int> enemyHp, enemyMaxHp, playerLastPower;
  int enemyTurns = 0, playerTurns = 0;
  Ref<Gen2AiView> smart;
};

struct AiLayerView : Object {  // one for each decision; the second half changes with the move
  RECORD(AiLayerView)
  Ref<AiContext> context;
  Random* random = nullptr;
  int flags = 0;
  Ref<AiSide> attacker, defender;
  int best = 0;  // the highest expected damage of all its moves

  Value move;
  int damage = 0;
  bool damaging = false;
  std::optional<std::string> status;  // set if inflicting it is all that the move does
};

struct Ai {
  static constexpr int BASE_SCORE = 20, DISMISS = 10, BASE_SWITCH_SCORE = 10;
  enum Flag {
    BASIC = 0x001,
    SETUP = 0x002,
    TYPES = 0x004,
    OFFENSIVE = 0x008,
    SMART = 0x010,
    OPPORTUNIST = 0x020,
    AGGRESSIVE = 0x040,
    CAUTIOUS = 0x080,
    STATUS = 0x100,
    RISKY = 0x200
  };
  static int flagsOf(const Value& attributes);  // of a trainer class: eight bytes
  static int switchFlagsOf(const Value& attributes);

  // --- which move (ai.cpp, ai_layers.cpp, ai_smart.cpp)
  struct Choice {
    std::optional<std::string> move;  // none: nothing has PP left
    std::vector<int> scores;          // of the moves with PP left, in their order
  };
  static Choice choose(Game& game, const Ref<AiContext>& context);
  static void registerInto(const Register& add);

  using Layer = int (*)(const AiLayerView& view, const Value& move, int score);
  struct LayerRow {
    std::string_view id;
    Flag flag;
    Layer score;
  };
  static std::span<const LayerRow> layers();  // in the order in which they run
  static int smart(const AiLayerView& view, const Value& move, int score);
  static void lockOnPostPass(std::vector<int>& scores, const std::vector<Value>& moves);
  static int matchupOf(const AiLayerView& view, const Value& move);  // tenths

  // --- switching and items (ai_switch.cpp)
  struct BenchEntry {
    int index;  // its place in the party
    bool resists, superEffective;
  };
  struct Switch {
    int weight = 0;  // 0x10: resists; 0x20: also hits super effectively; 0x30: last turn of a perish count
    int index = 0;   // 0: stay
  };
  static Switch switchScore(std::span<const BenchEntry> bench, std::optional<int> perishCount, int matchupScore);
  static bool shouldSwitch(const Value& attributes, int weight, Random& random);

  struct ItemState {
    Value items;  // list of ids
    bool isHighestLevel = false;
    int hp = 0, maxHp = 1;
    std::optional<std::string> status;
    int enemyTurns = 0;
  };
  static std::optional<std::string> chooseItem(const ItemState& state);
  static std::optional<int> healAmount(std::string_view item);  // 0: all; none: it heals nothing
};

// The board of a running battle, for its trainer.
Ref<Gen2AiView> smartAiState(Battle& b);

}  // namespace gen2
