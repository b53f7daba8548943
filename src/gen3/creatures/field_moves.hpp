// `FieldMoves`: which moves work outside of battle, which creature of the party knows them, which badge they need, and what each would do.
// Nothing here changes the game: `Field::runFieldMove` carries out the results.
#pragma once

#include <functional>

#include "gen3/creatures/kivvet.hpp"
#include "gen3/session/cells.hpp"

namespace gen3 {

struct CutPlan {  // the cells of grass that a cut removes, row by row
  int side = 3, reach = 1;
  std::vector<Cell> cells;
};

// What a field move will do if the player agrees.
struct FieldMoveResult {
  bool ok = false;
  std::string ask;              // a question to ask first; empty: none
  std::string action;           // "cut_tree" "surf" "fly" …
  std::string text;             // the reason of a refusal, or the announcement of the move
  std::string_view badge = {};  // set if a missing badge is the reason: the move that needs it
  Ref<Creature> dez;
  std::optional<int> slot;  // in the party, from 0
  std::string se;           // played when the cut-in ends
  Value target;             // the local id of a tree or a rock
  std::optional<int> flag;  // a flag that the move sets
  struct Place {
    std::string map;
    std::optional<int> x, y;
  };
  std::optional<Place> warp;
  std::string failText, failKey;
  std::optional<int> cost;  // HP that "softboiled" takes
  bool alreadyActive = false, hasEncounter = false;
  std::optional<CutPlan> cutPlan;
};

struct CutGrassQuery {
  int x = 0, y = 0, elevation = 0;
  std::function<int(int x, int y)> elevationAt;
  std::function<std::optional<int>(int x, int y)> behavior;
  std::function<bool(int x, int y)> impassable;
};

// The player's surroundings, as `Field::moveContext` fills them in.
struct FieldMoveContext {
  Ref<Creature> dez;  // chosen in the menu; null: the party is searched
  std::string mapId, facing = "down";
  int x = 0, y = 0;
  Ref<ObjectEvent> facingObject;
  Value facingLocalId() const;
  bool isSurfing = false, isFacingWater = false, isFacingWaterfall = false, isFastCurrent = false, onCyclingRoad = false;
  int mapType = 0;
  bool isCave = false, canEscapeRope = false;
  std::optional<FieldMoveResult::Place> escapeWarp, lastHealWarp;
  bool hasCuttableGrass = false, hyperCutter = false;
  std::optional<CutGrassQuery> cutGrassQuery;
  bool hasWildEncounters = false;
  std::string_view chamber = {};  // the move that opens the sealed chamber where the player stands
  std::function<bool()> canDive;  // down or up; called last, since it may run a map script
};

struct FieldMoves {
  static constexpr int NOBODY = 6;
  struct Move {
    std::string_view key;
    int id;
  };
  static constexpr Move MOVES[] = {{"CUT", 15},         {"FLY", 19},         {"SURF", 57},         {"STRENGTH", 70}, {"FLASH", 148},
                                   {"ROCK_SMASH", 249}, {"WATERFALL", 127},  {"DIVE", 291},        {"DIG", 91},      {"TELEPORT", 100},
                                   {"SOFTBOILED", 135}, {"MILK_DRINK", 208}, {"SWEET_SCENT", 230}, {"HEADBUTT", 29}, {"SECRET_POWER", 290}};
  static std::string_view keyOf(int move);                       // empty: no field move
  static std::optional<int> normalizeMoveId(const Value& move);  // accepts a number, a name in any spelling, or a record with an `id`

  static bool isWaterfallBehavior(std::optional<int> behaviour) { return behaviour == 0x13; }
  static bool isOutdoors(int mapType) { return mapType == 1 || mapType == 2 || mapType == 3 || mapType == 6; }
  static bool isDungeon(int mapType, bool cave) { return cave || mapType == 4; }

  // --- tables of the edition (field_moves.cpp)
  // "FLASH_ACTIVE" …; none: the edition has no such flag.
  static std::optional<int> sysFlag(const Game& game, std::string_view key);
  static std::vector<int> tempSysFlags(const Game& game);                   // cleared on the next map
  static std::optional<int> gfxId(const Game& game, std::string_view key);  // "CUT_TREE" "ROCK_SMASH_ROCK" "PUSHABLE_BOULDER"
  static std::optional<int> badgeFlag(const Game& game, std::string_view move);
  static bool hasBadge(const Game& game, std::string_view move);  // true for a move that needs none
  static std::string_view menuBadgeKey(const Game& game, std::string_view move);
  struct User {
    Ref<Creature> dez;
    int slot = NOBODY;
  };
  static User partyMoveUser(Game& game, std::string_view move);  // "CUT" …: the first creature of the party that knows it
  static std::string textKey(const Game& game, std::string_view key);
  static std::string text(const Game& game, std::string_view key);  // empty: there is no such text
  static std::string dezText(const Game& game, std::string_view key, const Ref<Creature>& dez, std::optional<int> move = {});
  static std::string dezName(const Game& game, const Ref<Creature>& dez);

  // A door in a valley that opens with Cut, used from the cell below it.
  struct ValleyDoor {
    std::string_view map, facing;
    int x, y, flag, doorX, doorY, doorOpen;
  };
  static constexpr ValleyDoor VALLEY_DOOR{"BK_ISLANDCHAIN_VALLEY", "up", 24, 25, 0x2E3, 24, 24, 0x358};
  static bool valleyDoorCutCheck(const Game& game, const FieldMoveContext& context);

  // --- chosen in the party's menu (field_moves_menu.cpp)
  static FieldMoveResult fromMenu(Game& game, const Value& move, const FieldMoveContext& context);
  static bool hasMenuHandler(int move);
  static std::span<const std::string_view> menuOrder(const Game& game);  // empty: in the order of the creature's moves
  static bool hasMovePp(const Ref<Creature>& dez, int move);
  static bool softboiledTargetOk(const Ref<Creature>& user, const Ref<Creature>& recipient);
  struct Transfer {
    bool ok = false;
    int user = 0, recipient = 0;  // their new HP
  };
  static Transfer softboiledTransfer(const Ref<Creature>& user, const Ref<Creature>& recipient, std::optional<int> cost = {});

  // --- obstacles in front of the player (field_moves_obstacles.cpp): results have a question, a text, or neither
  static FieldMoveResult tryCutOW(Game& game, const FieldMoveContext& context);
  static FieldMoveResult tryRockSmashOW(Game& game, const FieldMoveContext& context);
  static FieldMoveResult tryStrengthOW(Game& game, const FieldMoveContext& context);
  static FieldMoveResult trySurfOW(Game& game, const FieldMoveContext& context);
  static FieldMoveResult tryWaterfallOW(Game& game, const FieldMoveContext& context);

  // --- grass and boulders (field_moves_grass.cpp)
  using ReadCell = std::function<int(int x, int y)>;
  using WriteCell = std::function<void(int x, int y, int mid)>;
  static std::optional<int> mowed(int mid);  // the first family's metatile after the cut; none: not grass
  static int mowGrass3x3(int x, int y, const ReadCell& read, const WriteCell& write, const std::function<bool(int x, int y)>& filter = {});
  static bool isKivGrass(std::optional<int> behaviour);
  static bool isAshGrass(std::optional<int> behaviour);
  static bool isCuttableGrass(std::optional<int> behaviour);
  static std::optional<CutPlan> cutGrassPlan(const CutGrassQuery& query, bool hyper);
  static std::optional<int> cutGrassMetatile(const Game& game, int mid);
  static void fixLongGrass(const Game& game, int x, int y, int side, const ReadCell& read, const WriteCell& write);
  struct Push {
    bool passable = false;
    int x = 0, y = 0;
  };
  static Push canPushBoulder(const ObjectEvent* boulder, std::string_view dir, const std::function<bool(int x, int y)>& passable);
};

}  // namespace gen3
