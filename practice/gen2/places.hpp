// The maps of TICKHAVEN as they are written down: a plan, who and what is in it, and what they do. A script is called after its map and
// role ("yard.mentor"), and so is an object ("YARD_MENTOR").
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "practice/scenery.hpp"

namespace practice::gen2 {

struct Door {
  int x, y;
  std::string_view to;
  int door;  // number of the one it leads to, from 1
};

struct Person {
  std::string_view role, sprite;
  int x, y;
  std::string_view facing = "down", move = "stay";
  std::string_view event = {};  // hidden while it is set
  std::string_view item = {};   // lies on the ground; without a script
  std::string_view trainer = {};
  int party = 0, range = 0;
  std::string_view battle = {}, won = {}, after = {};  // what a trainer says
  int from = 0, to = 0;                                // o'clock; absent at other hours
  std::vector<int> days = {};                          // 0 is Sunday
  std::string_view beaten = {};                        // event of a trainer whose battle a script begins
};

struct Sign {
  int x, y;
  std::string_view script;
};

struct HiddenItem {  // lies hidden in the cell
  int x, y;
  std::string_view item;
};

struct SceneTrigger {  // a cell on which a scene begins
  int x, y;
  std::string_view script;
  int scene = 0;
};

struct Connection {
  std::string_view side, map;
  int offset;  // its first column or row lies at this one of ours
};

struct Place {
  std::string_view id, environment, tileset, border;  // two rows of two letters around the map
  int landmark = 0;
  std::string plan;
  std::vector<Door> doors = {};
  std::vector<Connection> connections = {};
  std::vector<Sign> signs = {};
  std::vector<Person> people = {};
  std::vector<HiddenItem> hiddenItems = {};
  std::vector<SceneTrigger> sceneTriggers = {};
  std::string_view scripts = {};
  std::string_view healPoint = {};  // "4 3"
  std::string_view townFly = {};
  std::string_view callbacks = {};            // "tiles=reopen"
  std::vector<std::string_view> scenes = {};  // run on entry, by scene
  bool dark = false;
};

std::vector<Place> townPlaces(), roadPlaces(), cavePlaces();
std::vector<Place> allPlaces();

std::vector<Look> looksOf(std::string_view tileset);  // "OUTDOORS" "CAVES" "GYMS" "HALLS" "HOMES" "HOUSE" "SHOP" "CENTRE"
int slotOf(uint8_t colourCode);                       // where the colours of a tile lie, 1 to 8

}  // namespace practice::gen2
