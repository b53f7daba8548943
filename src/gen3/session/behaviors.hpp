// `Behaviors`: tests for kinds of cells, by the number of a cell's behaviour. Without a behaviour every test is false.
#pragma once

#include <optional>

#include "base/rooms.hpp"

namespace gen3 {

// Stateless tests on an optional number. Comparing an empty optional with a number gives false, so
// the tests written as `==` need no check of their own. Tests with a body here use fixed numbers;
// those that are just declared look numbers up by name.
struct Behaviors {
  using Id = std::optional<int>;

  // Water
  static bool isSurfable(Id id);
  // `isSurfable` is true for this number as well, and for the four currents below. Code that
  // treats such water differently has to ask the narrower test first.
  static bool isWaterfall(Id id) { return id == 0x13; }
  static bool isEastwardCurrent(Id id) { return id == 0x50; }
  static bool isWestwardCurrent(Id id) { return id == 0x51; }
  static bool isNorthwardCurrent(Id id) { return id == 0x52; }
  static bool isSouthwardCurrent(Id id) { return id == 0x53; }
  static bool isHotSprings(Id id) { return id == 0x28; }

  // Floors that move the player, or react to steps
  static bool isIce(Id id) { return id == 0x23; }
  static bool isThinIce(Id id) { return id == 0x26; }
  static bool isCrackedIce(Id id) { return id == 0x27; }
  static bool isStrengthButton(Id id) { return id == 0x20; }
  // The numbers run east, west, north, south, both for walking and for sliding. `DIRECTIONS` is
  // ordered down, up, left, right, so a direction's number cannot be had from an offset.
  static bool isWalkEast(Id id) { return id == 0x40; }
  static bool isWalkWest(Id id) { return id == 0x41; }
  static bool isWalkNorth(Id id) { return id == 0x42; }
  static bool isWalkSouth(Id id) { return id == 0x43; }
  static bool isSlideEast(Id id) { return id == 0x44; }
  static bool isSlideWest(Id id) { return id == 0x45; }
  static bool isSlideNorth(Id id) { return id == 0x46; }
  static bool isSlideSouth(Id id) { return id == 0x47; }
  static bool isPuzzleHouseSlipperyFloor(Id id) { return id == 0x48; }
  static bool isSpinRight(Id id) { return id == 0x54; }
  static bool isSpinLeft(Id id) { return id == 0x55; }
  static bool isSpinUp(Id id) { return id == 0x56; }
  static bool isSpinDown(Id id) { return id == 0x57; }
  // Covers the four spinning directions; 0x58, which stops the spin, lies just outside the range.
  static bool isSpinTile(Id id) { return within(id, 0x54, 0x57); }
  static bool isStopSpinning(Id id) { return id == 0x58; }
  // True for the grass variant 0xD1 too, so `isCyclingRoadPullDownGrass` has to be asked as well
  // where the two differ.
  static bool isCyclingRoadPullDown(Id id) { return within(id, 0xD0, 0xD1); }
  static bool isCyclingRoadPullDownGrass(Id id) { return id == 0xD1; }
  static bool isMuddySlope(Id id);
  static bool isBumpySlope(Id id);
  static bool isCrackedFloor(Id id);
  static bool isCrackedFloorHole(Id id);
  static bool isAshGrass(Id id);
  static bool isSecretBaseJumpMat(Id id);
  static bool isSecretBaseSpinMat(Id id);

  // Sides that block the way
  static bool isEastBlocked(Id id) { return id == 0x30 || id == 0x34 || id == 0x36; }
  static bool isWestBlocked(Id id) { return id == 0x31 || id == 0x35 || id == 0x37; }
  // A cell may block two sides: 0x34 blocks east and north, 0x35 west and north, 0x36 east and
  // south, 0x37 west and south. Such a number has to stand in both tests.
  static bool isNorthBlocked(Id id) { return id == 0x32 || id == 0x34 || id == 0x35; }
  static bool isSouthBlocked(Id id) { return id == 0x33 || id == 0x36 || id == 0x37; }

  // Rails, planks and logs
  static bool isIsolatedVerticalRail(Id id);
  static bool isIsolatedHorizontalRail(Id id);
  static bool isVerticalRail(Id id);
  static bool isHorizontalRail(Id id);
  static bool isPlankBridge(Id id);
  static bool isFloatingVerticalLogTop(Id id);
  static bool isFloatingVerticalLogBottom(Id id);
  static bool isFloatingHorizontalLogLeft(Id id);
  static bool isFloatingHorizontalLogRight(Id id);
  static bool isFloatingLog(Id id);

  // Doors and warps
  static bool isWarpDoor(Id id) { return id == 0x69; }
  static bool isLadder(Id id) { return id == 0x61; }
  static bool isNonAnimDoor(Id id);
  static bool isDeepSouthWarp(Id id);
  static bool isGym1FWarp(Id id);
  static bool isGymB1FWarp(Id id);
  static bool isGymWarp(Id id);
  static bool isMountainHole(Id id);
  static bool isWarpPad(Id id);
  static bool isUnionRoomWarp(Id id);
  static bool isFallWarp(Id id) { return id == 0x66; }
  static bool isEscalator(Id id) { return within(id, 0x6A, 0x6B); }
  static bool isArrowWarpBehavior(Id id);
  // Follows directly on the escalators' 0x6A and 0x6B; neither range includes the other's numbers.
  static bool isStairWarpBehavior(Id id) { return within(id, 0x6C, 0x6F); }
  static bool isStepWarpBehavior(Id id);      // warps that start when the player steps on them
  static bool isWarpMetatileBehavior(Id id);  // cells on which a warp of the map is active
  static bool isDunmereWarp(Id id);           // … in the second family only

 private:
  // Both ends belong to the range: 0x54 to 0x57 accepts four numbers. The check of `id` must stay
  // in front of the dereferences.
  static bool within(Id id, int first, int last) { return id && *id >= first && *id <= last; }
};

}  // namespace gen3
