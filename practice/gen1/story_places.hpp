// The maps of the later story, written small: a plan is some ground and what stands on it, doors come in pairs and number themselves.
#pragma once

#include "practice/gen1/places.hpp"
#include "practice/gen1/tables.hpp"
#include "practice/gen1/texts.hpp"

namespace practice::gen1 {

using TileSets = std::vector<std::pair<std::string_view, std::vector<Look>>>;

// Call it after the places written by hand are made: it opens their ways onward.
void addStory(std::vector<Place>& places, TileSets& sets);
void pinBlocks(std::string_view tileset, TileSet& set,
               const std::vector<Look>& looks);  // gives fixed numbers to blocks that scripts put on a map
std::span<const Line> laterLines(), cityLines(), lastLines();

// Call each right after the function that writes the table it adds to.
void writeStoryItems(Cartridge& cartridge);
void writeStorySpecies(Cartridge& cartridge);
void writeStoryTrainers(Cartridge& cartridge);
void writeStoryField(Cartridge& cartridge);
void addStorySongs(Table& mapSongs);
void addStoryIcons(Table& icons);

// --- for `story_*.cpp`

struct DoorPair {  // both sides lead to each other; `mats` cells side by side at the far end
  std::string_view from;
  int x, y;
  std::string_view to;
  int toX, toY, mats = 1;
};
struct Connection {
  std::string_view map, side, next;
  int offset;  // the next map's first column or row lies at this one of ours
};
struct Region {
  std::vector<Place> places;
  std::vector<DoorPair> doorPairs;
  std::vector<Connection> connections = {};
};
Region museumTown(), bridgeTown(), portTown(), towerTown(), storeTown(), companyCity(), meadowTown(), islandTown(), league();
std::vector<Region> storyRegions();

// "G10,14,8,4 .5,8": letters with a cell and, if it is not only one, a size. Doors and signs get their letters by themselves.
std::string land(int width, int height, std::string_view things);  // a lawn among trees
std::string room(int width, int height, std::string_view things);  // a floor below a wall
std::string cave(int width, int height, std::string_view things);  // rock all around

Place inside(std::string_view id, std::string_view tileset, int width, int height, std::string_view things, std::vector<Person> people = {},
             std::vector<Sign> signs = {}, std::string_view stock = {});
// Rooms with a table for two, and a free place to its right.
inline constexpr std::string_view PARLOUR = "b0,0,2,1 o3,0 e6,0 t2,3,2,2 r1,3 r1,4 r4,3 r4,4 p7,6";
inline constexpr std::string_view STUDY = "b0,0,3,1 o4,0 b6,0,2,1 b0,1 y7,2 t2,3,2,1 r1,3 r4,3 p0,6 p7,6";
inline constexpr std::string_view KITCHEN = "k0,0,2,2 o3,0 o5,0 t2,3,2,2 d7,1 d7,3 p0,6";
inline constexpr std::string_view HUT = "o1,0 w3,0,2,1 o6,0 d0,1 C0,4 t2,3,2,1 r2,4,2,1 y7,6";
Place home(std::string_view id, std::string_view things, std::vector<Person> people, std::vector<Sign> signs = {});  // of 8 × 8 cells
Place centre(std::string_view id, std::vector<Person> guests = {});
Place shop(std::string_view id, std::string_view stock);
Place gym(std::string_view id, char obstacle, std::vector<Person> people);  // the leader at (4,1), trainers at (1,8) and (8,5)

}  // namespace practice::gen1
