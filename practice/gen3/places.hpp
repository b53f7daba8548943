// Maps of generation 3 as they are written down. Ids stand without the edition's prefix; scripts are those of the map's own `talk`.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "practice/gen3/metatiles.hpp"

namespace practice::gen3 {

// What lies around a map.
constexpr std::string_view INDOORS = "XX\nXX", WOODS = "TT\nTT", SEA = "ww\nww", ROCKS = "RR\nRR", CAVE_WALLS = "WW\nWW";

struct Warp {
  int x, y;
  std::string_view to;  // empty: back to where the player came from
  int warp;             // number of the one it leads to, from 1
};

struct Neighbour {
  std::string_view side, map;  // also "dive", "emerge"
  int offset = 0;              // its first column or row lies at this one of ours
};

struct Person {
  std::string_view graphics;  // without OBJ_EVENT_GFX_
  int x, y;
  int movement = 8;  // 1 looks around, 2 wanders, 7 to 10 face up, down, left, right
  std::string_view script = {},
                   flag = {};  // "timetable", "ferry" and "sparring" write themselves; a "driver" has a talk and goes on with "@ferry"
  int range = 1, trainerType = 0;
  int berryTree = 0;               // the berry tree that this object is
  std::string_view disguise = {};  // what the trainer hides behind
};

struct Sign {
  int x, y;
  std::string script;
  int side = 0;  // 1 is read from below only
};

struct HiddenItem {  // lies hidden in the cell
  int x, y;
  std::string_view item;  // empty: coins
  int quantity = 1;
  bool underfoot = false;
};

struct StepTrigger {  // a cell that does something when the player steps on it
  int x, y;
  std::string_view variable;
  int value = 0;
  std::string_view script = {};  // none: a weather, by the number of its trigger
  int weather = 0;
};

// "5 2 3, …": share, species and levels of each slot in order.
struct Wild {
  int land = 0, water = 0, rocks = 0;  // encounter rates; 0: no creatures
  std::string_view onLand = {}, onWater = {}, underRocks = {}, onHook = {};
  std::string_view otherLand = {};  // while VAR_VARIANT_CAVE_WILD_SET is 1
};

struct Place {
  std::string_view id, pair, border, section;
  std::string plan;
  int type = 1;               // 1 town, 3 road, 4 cave, 5 under water, 8 house
  int group = 0, number = 0;  // 0, 0: whatever comes next
  std::string_view song = "MUS_HOUSE";
  std::vector<Warp> warps = {};
  std::vector<Neighbour> neighbours = {};
  std::vector<Person> people = {};
  std::vector<Sign> signs = {};
  std::vector<HiddenItem> hiddenItems = {};
  std::vector<StepTrigger> stepTriggers = {};
  std::string talk = {};  // see `script_text.hpp`; scripts called onEnter, onLoad, onReturnToField, onDiveWarp belong to the map
  Wild wild = {};
  int weather = 2, floor = 0;
  bool cave = false;
  std::vector<Patch> patches = {};
  int scene = 0;                 // the number of its battles' background; 0: follows from the ground
  std::string_view ticket = {};  // a flag that the player needs before ferries go there
};

struct HealPoint {
  std::string_view map;
  int x, y, healer;
};

struct World {
  std::string_view prefix;  // of map ids
  std::vector<TilesetPair::Style> pairs;
  std::vector<Place> places;
  std::string_view startMap;
  int startX, startY;
  std::string_view rideMap = {};  // the map that is shown during the ride
  int rideX = 0, rideY = 0;
  std::vector<HealPoint> healPoints;  // by number, from 1
  std::string_view ferryTalk;         // before the player chooses a destination
  std::string_view ferryStays;        // for players without the ticket
  std::string_view talk;              // scripts of no map: standard ones, and those that rules call by label
  std::string_view swaps = {};        // "DEZ_123 DEZ_127, …": this edition has the second wherever the table says the first
};

std::vector<Place> league(bool dunmere);  // where the story ends

// A script in which the rival fights, with a party that depends on the player's first one, and goes on at "<script>.then". `kind` as
// for `trainer_battle`; the third line is for the rival's own victories, where they cost nothing.
std::string rivalTalk(std::string_view script, std::string_view kind, std::string_view meeting, std::string_view before,
                      std::string_view defeat, std::string_view victory = {});

World kestmarWorld();
std::vector<Place> kestmarWilds();
World dunmereWorld(bool older);  // `older`: the sealed chambers open by other moves
std::vector<Place> dunmereIsles(), dunmereFarIsles(), dunmereChambers(bool older);

// Generation 1's plan of a place.
std::string planOf(std::string_view id);

std::vector<TilesetPair::Style> commonPairs(bool dunmere);

// A stall for every kind of ground, with its name on a sign. The player enters and leaves through the first way of `from`.
void addLinkClub(World& world, std::string_view hall, int x, int y);  // where players of several machines meet

Place fair(std::string_view pair, std::string_view from, int warp, bool dunmere);
Place fairTent(std::string_view pair, int back, bool dunmere);   // the dark one; `back`: the last way of the fair
std::vector<Place> battleFacilityRooms();                        // the rooms to which the referee at the fair leads
Place fairGames(std::string_view pair, int back, bool dunmere);  // the coin games; `back`: the way of the fair that leads in

}  // namespace practice::gen3
