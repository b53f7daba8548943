// Maps as they are written down: a plan, with the people and things in it. Names follow from the roles: `HOMETOWN_MENTOR` is the mentor of
// `HOME_TOWN`, `TEXT_HOMETOWN_MENTOR` what he says, `_HomeTownMentorText` the line if it is only one.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "practice/scenery.hpp"

namespace practice::gen1 {

struct Door {
  int x, y;
  std::string_view to;
  int door;  // number of the one it leads to, from 1
};

struct Sign {
  int x, y;
  std::string_view role;
  std::string_view kind = {};  // "script": says nothing by itself; "statue"
};

struct Person {
  std::string_view role, sprite;
  int x, y;
  std::string_view facing = "down";
  std::string_view kind = {};  // "script", "nurse", "pc"; "walk" for those who only chat and wander
  bool hidden = false;         // until a script shows them
  std::string_view trainer = {};
  int party = 0, range = 0;
  std::string_view event = {};
  std::string_view item = {};
};

struct HiddenItem {  // lies hidden in the cell
  int x, y;
  std::string_view item;
};

struct Neighbour {
  std::string_view side, map;
  int offset;  // its first column or row lies at this one of ours
};

struct Place {
  std::string_view id, tileset, border;  // two rows of two letters around the map
  std::string plan;
  std::vector<Door> doors = {};
  std::vector<Neighbour> neighbours = {};
  std::vector<Sign> signs = {};
  std::vector<Person> people = {};
  std::string_view grass = {}, water = {};  // "25: 50 DEZ_007 3, …": rate, then share of 256, species and level
  std::string_view stock = {};              // of the clerk
  std::vector<HiddenItem> hiddenItems = {};
  bool dark = false;  // until the player lights it up
};

std::vector<Place> homeTown();
std::vector<Place> secondTown();
std::vector<Place> roads();
void makeThird(std::vector<Place>& places);  // changes all of them for the third edition

std::vector<Look> outdoorLooks(), indoorLooks(), laboratoryLooks(), shopLooks(), centreLooks(), gymLooks(), forestLooks();

}  // namespace practice::gen1
