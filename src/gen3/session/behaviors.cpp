/*
 * Answers the tests of a cell's behaviour that depend on numbers looked up by name. Each lookup
 * goes through `MB::strictId` when a test first runs and is kept in a static of that function, so
 * later calls just compare numbers. Tests for several names keep a sorted list that `among`
 * searches, and the broad warp tests are put together from the narrower ones.
 */
#include "gen3/session/behaviors.hpp"

#include <algorithm>
#include <vector>

#include "gen3/session/mb.hpp"
#include "import/cell_codes.hpp"

namespace gen3 {

// Defines a test for a single name. The static sits inside the function, so each test looks up its
// own number at its first call and not at program start. An empty `id` compares unequal to a
// number, which gives false.
#define NAMED(predicate, name)                 \
  bool Behaviors::predicate(Id id) {           \
    static const int own = MB::strictId(name); \
    return id == own;                          \
  }
NAMED(isMuddySlope, "MUDDY_SLOPE")
NAMED(isBumpySlope, "BUMPY_SLOPE")
NAMED(isCrackedFloor, "CRACKED_FLOOR")
NAMED(isCrackedFloorHole, "CRACKED_FLOOR_HOLE")
NAMED(isAshGrass, "ASHGRASS")
NAMED(isSecretBaseJumpMat, "SECRET_BASE_JUMP_MAT")
NAMED(isSecretBaseSpinMat, "SECRET_BASE_SPIN_MAT")
NAMED(isIsolatedVerticalRail, "ISOLATED_VERTICAL_RAIL")
NAMED(isIsolatedHorizontalRail, "ISOLATED_HORIZONTAL_RAIL")
NAMED(isVerticalRail, "VERTICAL_RAIL")
NAMED(isHorizontalRail, "HORIZONTAL_RAIL")
NAMED(isPlankBridge, "PLANK_BRIDGE")
NAMED(isFloatingVerticalLogTop, "FLOATING_VERTICAL_LOG_TOP")
NAMED(isFloatingVerticalLogBottom, "FLOATING_VERTICAL_LOG_BOTTOM")
NAMED(isFloatingHorizontalLogLeft, "FLOATING_HORIZONTAL_LOG_LEFT")
NAMED(isFloatingHorizontalLogRight, "FLOATING_HORIZONTAL_LOG_RIGHT")
NAMED(isDeepSouthWarp, "DEEP_SOUTH_WARP")
NAMED(isGymB1FWarp, "GYM_B1F_WARP")
NAMED(isGymWarp, "GYM_WARP")
NAMED(isMountainHole, "MOUNTAIN_HOLE")
#undef NAMED

// The sorted ids of these names.
static std::vector<int> idsOf(std::initializer_list<std::string_view> names) {
  std::vector<int> ids;
  for (std::string_view name : names) ids.push_back(MB::strictId(name));
  std::ranges::sort(ids);
  return ids;
}
// The search is binary, so `ids` must be in ascending order. The test of `id` comes first because
// an empty one must not be dereferenced.
static bool among(const std::vector<int>& ids, Behaviors::Id id) { return id && std::ranges::binary_search(ids, *id); }

bool Behaviors::isSurfable(Id id) {
  // The fixed numbers ascend and the appended ones come sorted from `idsOf`, so no further sort is
  // done. This holds as long as `DUNMERE_BASE` lies above 0x53; a number added to the first list
  // must keep its place in the order.
  static const std::vector<int> WATERS = [] {
    std::vector<int> ids{0x10, 0x11, 0x12, 0x13, 0x15, 0x1A, 0x1B, 0x50, 0x51, 0x52, 0x53};
    // Of the second family's names only those with a number of their own: some others share theirs with walkable cells of the first.
    for (int own : idsOf({"POND_WATER", "INTERIOR_DEEP_WATER", "DEEP_WATER", "WATERFALL", "CITY_DEEP_WATER", "OCEAN_WATER", "NO_SURFACING",
                          "SEAWEED", "SEAWEED_NO_SURFACING", "EASTWARD_CURRENT", "WESTWARD_CURRENT", "NORTHWARD_CURRENT",
                          "SOUTHWARD_CURRENT", "WATER_DOOR", "WATER_SOUTH_ARROW_WARP", "UNUSED_6F"}))
      if (own >= import::DUNMERE_BASE) ids.push_back(own);
    return ids;
  }();
  return among(WATERS, id);
}

bool Behaviors::isFloatingLog(Id id) {
  static const std::vector<int> LOGS =
      idsOf({"FLOATING_VERTICAL_LOG_TOP", "FLOATING_VERTICAL_LOG_BOTTOM", "FLOATING_HORIZONTAL_LOG_LEFT", "FLOATING_HORIZONTAL_LOG_RIGHT"});
  return among(LOGS, id);
}

bool Behaviors::isNonAnimDoor(Id id) {
  static const std::vector<int> DOORS = idsOf({"CAVE_DOOR", "WATER_DOOR", "DEEP_SOUTH_WARP"});
  return among(DOORS, id);
}
bool Behaviors::isGym1FWarp(Id id) {
  static const int own = MB::strictId("GYM_1F_WARP");
  return id == 0x68 || id == own;
}
bool Behaviors::isWarpPad(Id id) {
  static const int own = MB::strictId("HIDEOUT_WARP");
  return id == 0x67 || id == own;
}
bool Behaviors::isUnionRoomWarp(Id id) {
  static const int own = MB::strictId("BRIDGE_OVER_OCEAN");
  return id == 0x71 || id == own;
}
bool Behaviors::isArrowWarpBehavior(Id id) {
  static const std::vector<int> ARROWS = idsOf({"STAIRS_OUTSIDE_WRECK", "WATER_SOUTH_ARROW_WARP", "SEA_CAVE_ENTRANCE"});
  return within(id, 0x62, 0x65) || among(ARROWS, id);
}
// Arrow and stair warps are not asked for here: a cell with 0x62 or 0x6C needs
// `isArrowWarpBehavior` or `isStairWarpBehavior`.
bool Behaviors::isStepWarpBehavior(Id id) {
  return isWarpDoor(id) || isLadder(id) || isEscalator(id) || isNonAnimDoor(id) || isGym1FWarp(id) || isWarpPad(id) || isFallWarp(id) ||
         isUnionRoomWarp(id) || isGymB1FWarp(id) || isGymWarp(id) || isMountainHole(id);
}
// A named warp that gets a test of its own must be entered here too, or `isWarpMetatileBehavior`
// may miss it.
bool Behaviors::isDunmereWarp(Id id) {
  static const std::vector<int> WARPS =
      idsOf({"WATER_DOOR", "DEEP_SOUTH_WARP", "GYM_B1F_WARP", "GYM_1F_WARP", "HIDEOUT_WARP", "MOUNTAIN_HOLE", "GYM_WARP",
             "BRIDGE_OVER_OCEAN", "WATER_SOUTH_ARROW_WARP", "SEA_CAVE_ENTRANCE", "STAIRS_OUTSIDE_WRECK"});
  return among(WARPS, id);
}
// The range takes in the fixed numbers of doors, ladders, arrows and stairs. 0x71 lies outside it
// and is named separately, so that 0x70 stays out.
bool Behaviors::isWarpMetatileBehavior(Id id) { return within(id, 0x60, 0x6F) || id == 0x71 || isDunmereWarp(id); }

}  // namespace gen3
