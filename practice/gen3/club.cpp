// A desk where one finds somebody to fight, and the room with the table.
#include "practice/gen3/places.hpp"

namespace practice::gen3 {

// Here back is a whole destination, map, 255 and cell, while room is only a name. The answers 0, 1
// and 2 become 1, 2 and 3 in VAR_0x8004, and 3 is then turned into 5; a result of 3 or more ends
// the talk.
static std::string talkOf(const std::string& room, const std::string& back) {
  return R"(
club
  "Would you like to fight somebody who is not here?" no -> club.chat
  "Splendid! How many of you?"
  choose [ONE EACH,TWO EACH,FOUR FRIENDS] 1 1 0 0
  compare VAR_RESULT 3
  goto_if 4 @club.bye
  copy_var VAR_0x8004 VAR_RESULT
  add_var VAR_0x8004 1
  compare VAR_0x8004 3
  goto_if 5 @club.call
  set_var VAR_0x8004 5
  -> club.call
club.call
  "I shall ask around. Would somebody please hold the string?"
  special TryBattleLinkup
  compare VAR_RESULT 1
  goto_if 5 @club.nobody
  "There is somebody at the other end! Mind the string."
  set_warp dynamic )" +
         back + R"(
  warp )" +
         room + R"( 255 3 4
club.chat
  "Or only to talk?" no -> club.bye
  special EnterChatRoom
  -> club.bye
club.nobody
  "The string came back with nobody on it."
club.bye
  "I am here all day. So is the string."
)";
}

// The hall must already be among the places, and its talk must end with a line break, since
// substr(1) takes off the one that the new text begins with. The way back leads to the cell below
// the clerk: for a clerk at 5, 2 it is 5, 3.
void addClub(World& world, std::string_view hall, int x, int y) {
  const auto at = std::find_if(world.places.begin(), world.places.end(), [&](const Place& place) { return place.id == hall; });
  const std::string prefix(world.prefix);
  at->people.push_back({"CLERK", x, y, 8, "club"});
  at->talk +=
      talkOf(prefix + "COLOSSEUM", prefix + std::string(hall) + " 255 " + std::to_string(x) + " " + std::to_string(y + 1)).substr(1);
  Place room{.id = "COLOSSEUM",
             .pair = at->pair,
             .border = at->border,
             .section = at->section,
             .plan = R"(
WWWWWWWW
........
..CCCC..
..CCCC..
........
........
CCC..CCC
...mm...)",
             .type = 8,
             .song = at->song,
             .ways = {{3, 7, {}, 1}, {4, 7, {}, 1}}};
  // The seats lie left and right of the table, which fills columns 2 to 5 of rows 2 and 3.
  constexpr int SEATS[][2] = {{1, 2}, {6, 2}, {1, 3}, {6, 3}};
  room.talk = "\nleave\n  special CloseLink\n";  // whoever goes out lets the string go
  // These two cells are the only gap in row 6, so nobody reaches the mats without passing them.
  // Players arrive at 3, 4, above the gap, and do not set it off.
  for (int x : {3, 4}) room.steps.push_back({x, 6, "VAR_TEMP_1", 0, "leave"});
  for (int seat = 0; seat < 4; ++seat) {
    static constexpr std::string_view NAMES[] = {"seat0", "seat1", "seat2", "seat3"};
    room.steps.push_back({SEATS[seat][0], SEATS[seat][1], "VAR_TEMP_1", 0, NAMES[seat]});
    room.talk += std::string(NAMES[seat]) + "\n  set_var VAR_0x8005 " + std::to_string(seat) + "\n  special EnterColosseumPlayerSpot\n";
  }
  // This comes last because a growing vector may move its places, after which the iterator to the
  // hall no longer holds.
  world.places.push_back(std::move(room));
}

}  // namespace practice::gen3
