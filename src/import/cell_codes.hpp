// What a cell of a generation-3 map can be, by name and number, and the collision code that follows from it. Both families of cartridges
// share one space of numbers: what the first knows keeps its own, what only the other has stands above. Importers and the running game
// share this table; it is a header alone, without anything to link.
#pragma once

#include <cstdint>
#include <initializer_list>
#include <string_view>

namespace import {

// One name of one number. Several rows may carry the same number, as "RUNNING_DISALLOWED" and
// "NO_RUNNING" do with 0x0A, so a name leads to one number while a number may have more than one
// name.
struct CellBehaviour {
  std::string_view name;
  int id;
};

// Where the numbers of the second family begin. The first family ends at 0xD1, which is 209, so
// the two ranges cannot meet. A number from the upper range does not fit into a byte: "LONG_GRASS"
// is 256, and cut to eight bits it would read as 0, "NORMAL".
inline constexpr int DUNMERE_BASE = 256;
// The order of rows with the same number matters, because the first is the name that the checks
// below compare. "CITY_DEEP_WATER" and "CRATER_DEEP_WATER" are both 263, and `isSurfable` lists
// only the former: with these two rows swapped, 263 would no longer be water to surf on. A new
// alias therefore belongs below the name already in use. Numbers may have gaps, such as
// DUNMERE_BASE + 9.
inline constexpr CellBehaviour BEHAVIOURS[] = {
    {"NORMAL", 0x00},
    {"UNUSED_01", 0x01},
    {"TALL_GRASS", 0x02},
    {"CAVE", 0x08},
    {"RUNNING_DISALLOWED", 0x0A},
    {"NO_RUNNING", 0x0A},
    {"INDOOR_ENCOUNTER", 0x0B},
    {"MOUNTAIN_TOP", 0x0C},
    {"POND_WATER", 0x10},
    {"FAST_WATER", 0x11},
    {"DEEP_WATER", 0x12},
    {"WATERFALL", 0x13},
    {"OCEAN_WATER", 0x15},
    {"PUDDLE", 0x16},
    {"SHALLOW_WATER", 0x17},
    {"UNDERWATER_BLOCKED_ABOVE", 0x19},
    {"UNUSED_WATER", 0x1A},
    {"CYCLING_ROAD_WATER", 0x1B},
    {"BIKE_ROAD_WATER", 0x1B},
    {"STRENGTH_BUTTON", 0x20},
    {"SAND", 0x21},
    {"SEAWEED", 0x22},
    {"ICE", 0x23},
    {"THIN_ICE", 0x26},
    {"CRACKED_ICE", 0x27},
    {"HOT_SPRINGS", 0x28},
    {"ROCK_STAIRS", 0x2A},
    {"SAND_CAVE", 0x2B},
    {"IMPASSABLE_EAST", 0x30},
    {"IMPASSABLE_WEST", 0x31},
    {"IMPASSABLE_NORTH", 0x32},
    {"IMPASSABLE_SOUTH", 0x33},
    {"IMPASSABLE_NORTHEAST", 0x34},
    {"IMPASSABLE_NORTHWEST", 0x35},
    {"IMPASSABLE_SOUTHEAST", 0x36},
    {"IMPASSABLE_SOUTHWEST", 0x37},
    {"JUMP_EAST", 0x38},
    {"JUMP_WEST", 0x39},
    {"JUMP_NORTH", 0x3A},
    {"JUMP_SOUTH", 0x3B},
    {"WALK_EAST", 0x40},
    {"WALK_WEST", 0x41},
    {"WALK_NORTH", 0x42},
    {"WALK_SOUTH", 0x43},
    {"SLIDE_EAST", 0x44},
    {"SLIDE_WEST", 0x45},
    {"SLIDE_NORTH", 0x46},
    {"SLIDE_SOUTH", 0x47},
    {"SLIPPERY_PUZZLE_FLOOR", 0x48},
    {"EASTWARD_CURRENT", 0x50},
    {"WESTWARD_CURRENT", 0x51},
    {"NORTHWARD_CURRENT", 0x52},
    {"SOUTHWARD_CURRENT", 0x53},
    {"SPIN_RIGHT", 0x54},
    {"SPIN_LEFT", 0x55},
    {"SPIN_UP", 0x56},
    {"SPIN_DOWN", 0x57},
    {"STOP_SPINNING", 0x58},
    {"CAVE_DOOR", 0x60},
    {"LADDER", 0x61},
    {"EAST_ARROW_WARP", 0x62},
    {"WEST_ARROW_WARP", 0x63},
    {"NORTH_ARROW_WARP", 0x64},
    {"SOUTH_ARROW_WARP", 0x65},
    {"FALL_WARP", 0x66},
    {"REGULAR_WARP", 0x67},
    {"GYM_FLOOR_WARP", 0x68},
    {"WARP_DOOR", 0x69},
    {"UP_ESCALATOR", 0x6A},
    {"DOWN_ESCALATOR", 0x6B},
    {"UP_RIGHT_STAIR_WARP", 0x6C},
    {"UP_LEFT_STAIR_WARP", 0x6D},
    {"DOWN_RIGHT_STAIR_WARP", 0x6E},
    {"DOWN_LEFT_STAIR_WARP", 0x6F},
    {"UNION_ROOM_WARP", 0x71},
    {"COUNTER", 0x80},
    {"BOOKSHELF", 0x81},
    {"KIVMART_SHELF", 0x82},
    {"PC", 0x83},
    {"SIGNPOST", 0x84},
    {"REGION_MAP", 0x85},
    {"TELEVISION", 0x86},
    {"KIVVET_CENTER_SIGN", 0x87},
    {"KIVMART_SIGN", 0x88},
    {"CABINET", 0x89},
    {"KITCHEN", 0x8A},
    {"DRESSER", 0x8B},
    {"SNACKS", 0x8C},
    {"CABLE_CLUB_WIRELESS_MONITOR", 0x8D},
    {"BATTLE_RECORDS", 0x8E},
    {"QUESTIONNAIRE", 0x8F},
    {"FOOD", 0x90},
    {"ULTIMATE_GOAL_SIGN", 0x91},
    {"HIGHEST_AUTHORITY_SIGN", 0x92},
    {"PLAN_DRAWING", 0x93},
    {"PAINTING", 0x94},
    {"POWER_MACHINE", 0x95},
    {"TELEPHONE", 0x96},
    {"COMPUTER", 0x97},
    {"ADVERTISING_POSTER", 0x98},
    {"FOOD_SMELLS_TASTY", 0x99},
    {"TRASH_BIN", 0x9A},
    {"CUP", 0x9B},
    {"PORTHOLE", 0x9C},
    {"WINDOW", 0x9D},
    {"BLINKING_LIGHTS", 0x9E},
    {"NEATLY_LINED_UP_TOOLS", 0x9F},
    {"IMPRESSIVE_MACHINE", 0xA0},
    {"VIDEO_GAME", 0xA1},
    {"BURGLARY", 0xA2},
    {"HIDEOUT_MONITOR", 0xA3},
    {"CYCLING_ROAD_PULL_DOWN", 0xD0},
    {"CYCLING_ROAD_PULL_DOWN_GRASS", 0xD1},
    // Only on cartridges of the second family.
    {"LONG_GRASS", DUNMERE_BASE + 0},
    {"LONG_GRASS_SOUTH_EDGE", DUNMERE_BASE + 1},
    {"SHORT_GRASS", DUNMERE_BASE + 2},
    {"ASHGRASS", DUNMERE_BASE + 3},
    {"DEEP_SAND", DUNMERE_BASE + 4},
    {"FOOTPRINTS", DUNMERE_BASE + 5},
    {"INTERIOR_DEEP_WATER", DUNMERE_BASE + 6},
    {"CITY_DEEP_WATER", DUNMERE_BASE + 7},
    {"CRATER_DEEP_WATER", DUNMERE_BASE + 7},
    {"UNUSED_CITY_DEEP_WATER_2", DUNMERE_BASE + 8},
    {"NO_SURFACING", DUNMERE_BASE + 10},
    {"SEAWEED_NO_SURFACING", DUNMERE_BASE + 11},
    {"REFLECTION_UNDER_BRIDGE", DUNMERE_BASE + 12},
    {"UNUSED_6F", DUNMERE_BASE + 13},
    {"WATER_DOOR", DUNMERE_BASE + 14},
    {"WATER_SOUTH_ARROW_WARP", DUNMERE_BASE + 15},
    {"DEEP_SOUTH_WARP", DUNMERE_BASE + 16},
    {"STAIRS_OUTSIDE_WRECK", DUNMERE_BASE + 17},
    {"SEA_CAVE_ENTRANCE", DUNMERE_BASE + 18},
    {"TIDAL_CAVE_ENTRANCE", DUNMERE_BASE + 18},
    {"GYM_DOOR", DUNMERE_BASE + 19},
    {"GYM_1F_WARP", DUNMERE_BASE + 20},
    {"GYM_B1F_WARP", DUNMERE_BASE + 21},
    {"GYM_WARP", DUNMERE_BASE + 22},
    {"HIDEOUT_WARP", DUNMERE_BASE + 23},
    {"MOUNTAIN_HOLE", DUNMERE_BASE + 24},
    {"BRIDGE_OVER_OCEAN", DUNMERE_BASE + 25},
    {"BRIDGE_OVER_POND_LOW", DUNMERE_BASE + 26},
    {"BRIDGE_OVER_POND_MED", DUNMERE_BASE + 27},
    {"BRIDGE_OVER_POND_HIGH", DUNMERE_BASE + 28},
    {"BRIDGE_OVER_POND_MED_EDGE_1", DUNMERE_BASE + 29},
    {"BRIDGE_OVER_POND_MED_EDGE_2", DUNMERE_BASE + 30},
    {"BRIDGE_OVER_POND_HIGH_EDGE_1", DUNMERE_BASE + 31},
    {"BRIDGE_OVER_POND_HIGH_EDGE_2", DUNMERE_BASE + 32},
    {"PLANK_BRIDGE", DUNMERE_BASE + 33},
    {"FLOATING_VERTICAL_LOG_TOP", DUNMERE_BASE + 34},
    {"FLOATING_VERTICAL_LOG_BOTTOM", DUNMERE_BASE + 35},
    {"FLOATING_HORIZONTAL_LOG_LEFT", DUNMERE_BASE + 36},
    {"FLOATING_HORIZONTAL_LOG_RIGHT", DUNMERE_BASE + 37},
    {"ISOLATED_VERTICAL_RAIL", DUNMERE_BASE + 38},
    {"ISOLATED_HORIZONTAL_RAIL", DUNMERE_BASE + 39},
    {"VERTICAL_RAIL", DUNMERE_BASE + 40},
    {"HORIZONTAL_RAIL", DUNMERE_BASE + 41},
    {"BUMPY_SLOPE", DUNMERE_BASE + 42},
    {"MUDDY_SLOPE", DUNMERE_BASE + 43},
    {"CRACKED_FLOOR", DUNMERE_BASE + 44},
    {"CRACKED_FLOOR_HOLE", DUNMERE_BASE + 45},
    {"JUMP_NORTHEAST", DUNMERE_BASE + 46},
    {"JUMP_NORTHWEST", DUNMERE_BASE + 47},
    {"JUMP_SOUTHEAST", DUNMERE_BASE + 48},
    {"JUMP_SOUTHWEST", DUNMERE_BASE + 49},
    {"SECRET_BASE_WALL", DUNMERE_BASE + 50},
    {"SECRET_BASE_JUMP_MAT", DUNMERE_BASE + 51},
    {"SECRET_BASE_SPIN_MAT", DUNMERE_BASE + 52},
    {"UNUSED_BRIDGE", DUNMERE_BASE + 53},
    {"BIKE_BRIDGE_OVER_BARRIER", DUNMERE_BASE + 54},
};

// −1 for an unknown name.
constexpr int behaviourId(std::string_view name) {
  // Any alias is found here, but the way back gives the first name: "BIKE_ROAD_WATER" leads to
  // 0x1B, and `behaviourName` turns 0x1B into "CYCLING_ROAD_WATER".
  for (const CellBehaviour& row : BEHAVIOURS)
    if (row.name == name) return row.id;
  // No row has this number, so it can be passed on: `cellCode` makes 0x07 of it for a blocked cell
  // and 0 for an open one.
  return -1;
}

// The first of a number's names; empty for a number without one.
constexpr std::string_view behaviourName(int id) {
  for (const CellBehaviour& row : BEHAVIOURS)
    if (row.id == id) return row.name;
  // The empty name equals none of the names listed below, so a number without a name falls through
  // every check by name.
  return {};
}

// Compares by the first name of the number, so the list must hold first names. "BIKE_ROAD_WATER"
// in a list would never match, as 0x1B is called "CYCLING_ROAD_WATER" here. A misspelt name does
// not match either, and nothing reports it.
constexpr bool isOneOf(int behaviour, std::initializer_list<std::string_view> names) {
  std::string_view name = behaviourName(behaviour);
  for (std::string_view other : names)
    if (name == other) return true;
  return false;
}

// Water to surf on. The sea floor without a way up does not count: there the player walks.
constexpr bool isSurfable(int behaviour) {
  // Some of these cells are ways out as well: "WATER_DOOR" and "WATER_SOUTH_ARROW_WARP" get a warp
  // code from `cellCode`, not the 0x29 of water. Whoever needs to know whether a cell is water has
  // to ask here and not look for 0x29 in the grid.
  return isOneOf(behaviour, {"POND_WATER", "FAST_WATER", "DEEP_WATER", "WATERFALL", "OCEAN_WATER", "UNUSED_WATER", "CYCLING_ROAD_WATER",
                             "EASTWARD_CURRENT", "WESTWARD_CURRENT", "NORTHWARD_CURRENT", "SOUTHWARD_CURRENT", "INTERIOR_DEEP_WATER",
                             "CITY_DEEP_WATER", "WATER_DOOR", "WATER_SOUTH_ARROW_WARP", "UNUSED_6F"});
}

// The code of a cell in the collision grid. `blocked`: the map closes the cell.
constexpr uint8_t cellCode(bool blocked, int behaviour) {
  struct Row {
    std::string_view name;
    uint8_t code;
  };
  // Cells whose code does not follow from the general rules at the end. The left column holds
  // first names, which cover their aliases: "TIDAL_CAVE_ENTRANCE" shares 274 with
  // "SEA_CAVE_ENTRANCE" and so gets 0x70 too. The right column is a different space of numbers
  // from the behaviours: "TALL_GRASS" is behaviour 0x02 but code 0x18.
  constexpr Row ROWS[] = {
      {"TALL_GRASS", 0x18},
      {"LONG_GRASS", 0x14},
      {"LONG_GRASS_SOUTH_EDGE", 0x14},
      {"FALL_WARP", 0x76},
      {"MOUNTAIN_HOLE", 0x76},
      {"REGULAR_WARP", 0x72},
      {"HIDEOUT_WARP", 0x72},
      {"WARP_DOOR", 0x71},
      {"GYM_DOOR", 0x71},
      {"CAVE_DOOR", 0x71},
      {"WATER_DOOR", 0x71},
      {"DOWN_ESCALATOR", 0x6B},
      {"DEEP_SOUTH_WARP", 0x70},
      {"WATER_SOUTH_ARROW_WARP", 0x70},
      {"STAIRS_OUTSIDE_WRECK", 0x70},
      {"SEA_CAVE_ENTRANCE", 0x70},
      {"GYM_1F_WARP", 0x70},
      {"GYM_B1F_WARP", 0x70},
      {"GYM_WARP", 0x70},
      {"JUMP_EAST", 0xA0},
      {"JUMP_WEST", 0xA1},
      {"JUMP_NORTH", 0xA2},
      {"JUMP_SOUTH", 0xA3},
      {"JUMP_SOUTHEAST", 0xA4},
      {"JUMP_SOUTHWEST", 0xA5},
      {"JUMP_NORTHEAST", 0xA6},
      {"JUMP_NORTHWEST", 0xA7},
  };
  // Being closed outweighs the behaviour: blocked tall grass gives 0x07, not 0x18. Only a counter
  // stays recognisable when closed; an open one matches nothing below and gives 0.
  if (blocked) return behaviour == behaviourId("COUNTER") ? 0x90 : 0x07;
  std::string_view name = behaviourName(behaviour);
  // The rows must come before the two rules below, which would answer differently for some of
  // them. "REGULAR_WARP" is 0x67 and would get 0x70 from the range instead of 0x72; "WATER_DOOR"
  // would become plain water, 0x29, instead of 0x71.
  for (const Row& row : ROWS)
    if (row.name == name) return row.code;
  if (isSurfable(behaviour)) return 0x29;
  // This goes by number, so "LADDER", 0x61, gives 0x70 without a row, and 0x71 is the one warp
  // outside the range. Warps of the second family lie above 255 and are not caught here:
  // "GYM_WARP", 278, would become 0, a plain open cell, if its row were missing. A new one needs a
  // row of its own.
  return (behaviour >= 0x60 && behaviour <= 0x6F) || behaviour == 0x71 ? 0x70 : 0;  // all other cells that lead out
}

}  // namespace import
