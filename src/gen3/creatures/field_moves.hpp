// `FieldMoves`: which moves work outside of battle, who of the party knows them, what an edition asks for them, and what each would do.
// Nothing here changes the game: the field carries the answers out.
#pragma once

#include <functional>

#include "gen3/creatures/kivvet.hpp"
#include "gen3/session/cells.hpp"

namespace gen3 {

struct CutPlan {  // the grass that one cut takes, row by row
  int side = 3, reach = 1;
  std::vector<Cell> cells;
};

// What a field move would do, once the player agrees: made where it is chosen, carried out by the field.
struct FieldMoveResult {
  bool ok = false;
  std::string ask;              // a question first; empty: none
  std::string action;           // "cut_tree" "surf" "fly" …
  std::string text;             // of a refusal: why; of a move: its announcement
  std::string_view badge = {};  // whose absence refused it, by its move
  Ref<Creature> dez;
  std::optional<int> slot;  // in the party, from 0
  std::string se;           // played when the cut-in ends
  Value target;             // the local id of a tree or a rock
  std::optional<int> flag;  // that it sets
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

// Where the player stands and what lies before him, as the field sees it.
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
  std::string_view chamber = {};  // the move that opens the sealed room in which he stands
  std::function<bool()> canDive;  // down or up; asked last, since a map's script may have to say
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
  static std::string_view keyOf(int move);                       // empty: works in battle alone
  static std::optional<int> normalizeMoveId(const Value& move);  // a number, a name however it is written, or a record with an `id`

  static bool isWaterfallBehavior(std::optional<int> behaviour) { return behaviour == 0x13; }
  static bool isOutdoors(int mapType) { return mapType == 1 || mapType == 2 || mapType == 3 || mapType == 6; }
  static bool isDungeon(int mapType, bool cave) { return cave || mapType == 4; }

  // --- what the edition has (field_moves.cpp)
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
  static User partyMoveUser(Game& game, std::string_view move);  // "CUT" …: the first of the party who knows it
  static std::string textKey(const Game& game, std::string_view key);
  static std::string text(const Game& game, std::string_view key);  // empty: neither the cartridge nor we have words for it
  static std::string dezText(const Game& game, std::string_view key, const Ref<Creature>& dez, std::optional<int> move = {});
  static std::string dezName(const Game& game, const Ref<Creature>& dez);

  // A door in a valley that a cut opens, seen from the cell below it.
  struct ValleyDoor {
    std::string_view map, facing;
    int x, y, flag, doorX, doorY, doorOpen;
  };
  static constexpr ValleyDoor VALLEY_DOOR{"BK_ISLANDCHAIN_VALLEY", "up", 24, 25, 0x2E3, 24, 24, 0x358};
  static bool valleyDoorCutCheck(const Game& game, const FieldMoveContext& context);

  // --- chosen in the party's menu (field_moves_menu.cpp)
  static FieldMoveResult fromMenu(Game& game, const Value& move, const FieldMoveContext& context);
  static bool hasMenuHandler(int move);
  static std::span<const std::string_view> menuOrder(const Game& game);  // empty: as the creature learned them
  static bool hasMovePp(const Ref<Creature>& dez, int move);
  static bool softboiledTargetOk(const Ref<Creature>& user, const Ref<Creature>& recipient);
  struct Transfer {
    bool ok = false;
    int user = 0, recipient = 0;  // their new HP
  };
  static Transfer softboiledTransfer(const Ref<Creature>& user, const Ref<Creature>& recipient, std::optional<int> cost = {});

  // --- what stands in the way (field_moves_obstacles.cpp): a question, a line, or neither
  static FieldMoveResult tryCutOW(Game& game, const FieldMoveContext& context);
  static FieldMoveResult tryRockSmashOW(Game& game, const FieldMoveContext& context);
  static FieldMoveResult tryStrengthOW(Game& game, const FieldMoveContext& context);
  static FieldMoveResult trySurfOW(Game& game, const FieldMoveContext& context);
  static FieldMoveResult tryWaterfallOW(Game& game, const FieldMoveContext& context);

  // --- grass and boulders (field_moves_grass.cpp)
  using ReadCell = std::function<int(int x, int y)>;
  using WriteCell = std::function<void(int x, int y, int mid)>;
  static std::optional<int> mowed(int mid);  // of the first family; none: no grass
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
