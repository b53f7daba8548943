// The link club: its desk, and the rooms with the tables.
#include "practice/gen3/places.hpp"

namespace practice::gen3 {

// The clerk's script. The choice of a battle is copied to VAR_0x8004 before
// HasEnoughMonsForDoubleBattle is called, because VAR_RESULT is used again for its answer. One is
// added to it: ONE EACH becomes 1, TWO EACH 2 and FOUR FRIENDS 3, which is replaced by 5 before
// TryBattleLinkup. Battle and trade meet again in club.answer, which reads the result of either
// linkup.
static constexpr std::string_view TALK = R"(
club
  "Would you like to meet somebody who is not here?" no -> club.bye
  choose [FIGHT,TRADE,TALK,WALK ABOUT] 1 1 0 0
  compare VAR_RESULT 0
  goto_if 1 @club.fight
  compare VAR_RESULT 1
  goto_if 1 @club.trade
  compare VAR_RESULT 2
  goto_if 1 @club.chat
  compare VAR_RESULT 3
  goto_if 5 @club.bye
  "Upstairs, then! It is the room without a staircase. Close your eyes."
  special SetCableClubWarp
  special DoCableClubWarp
club.fight
  "Splendid! How many of you?"
  choose [ONE EACH,TWO EACH,FOUR FRIENDS] 1 1 0 0
  compare VAR_RESULT 3
  goto_if 4 @club.bye
  copy_var VAR_0x8004 VAR_RESULT
  add_var VAR_0x8004 1
  compare VAR_0x8004 1
  goto_if 1 @club.call
  special HasEnoughMonsForDoubleBattle
  compare VAR_RESULT 0
  goto_if 5 @club.few
  compare VAR_0x8004 3
  goto_if 5 @club.call
  set_var VAR_0x8004 5
  -> club.call
club.few
  "Two each means two each. I can count one of yours that is awake."
club.call
  "I shall ask around. Would somebody please hold the string?"
  special TryBattleLinkup
  -> club.answer
club.trade
  "I shall ask around. Please hold your friend, and the string."
  special TryTradeLinkup
  -> club.answer
club.answer
  compare VAR_RESULT 1
  goto_if 5 @club.nobody
  "There is somebody at the other end! Mind the string."
  special SetCableClubWarp
  special DoCableClubWarp
club.chat
  special EnterChatRoom
  -> club.bye
club.nobody
  "The string came back with nobody on it."
club.bye
  "I am here all day. So is the string."
)";

// The hall must already be in world.places, since the result of the search is used as it is. The
// label given to the clerk has to match the first one in TALK.
void addLinkClub(World& world, std::string_view hall, int x, int y) {
  const auto at = std::find_if(world.places.begin(), world.places.end(), [&](const Place& place) { return place.id == hall; });
  at->people.push_back({"CLERK", x, y, 8, "club"});
  at->talk += TALK.substr(1);
  // What the rooms share with the hall is read here, before new places are pushed and the iterator
  // may no longer hold. The two warps lie on the mats in columns 3 and 4 of the last row.
  const Place room{.pair = at->pair,
                   .border = at->border,
                   .section = at->section,
                   .plan = R"(
WWWWWWWW
........
.1CCCC2.
.1CCCC2.
........
........
CCC..CCC
...mm...)",
                   .type = 8,
                   .song = at->song,
                   .warps = {{3, 7, {}, 1}, {4, 7, {}, 1}}};
  // These are the cells marked 1 and 2 in the plan: columns 1 and 6 of rows 2 and 3. The first two
  // are the upper pair, which is why the trade room can use seats 0 and 1 alone.
  constexpr int SEATS[][2] = {{1, 2}, {6, 2}, {1, 3}, {6, 3}};
  static constexpr std::string_view NAMES[] = {"seat0", "seat1", "seat2", "seat3"};
  Place colosseum = room, trades = room, everybody = room;
  trades.plan = R"(
WWWWWWWW
........
.1CCCC2.
..CCCC..
........
........
CCC..CCC
...mm...)";
  colosseum.id = "COLOSSEUM";
  trades.id = "TRADE_CENTER";
  everybody.id = "UNION_ROOM";
  // A seat has its own script here, because its number must be in VAR_0x8005 before
  // EnterColosseumPlayerSpot runs. The trade seats share one script and pass no number.
  for (int seat = 0; seat < 4; ++seat) {
    colosseum.stepTriggers.push_back({SEATS[seat][0], SEATS[seat][1], "VAR_TEMP_1", 0, NAMES[seat]});
    colosseum.talk +=
        "\n" + std::string(NAMES[seat]) + "\n  set_var VAR_0x8005 " + std::to_string(seat) + "\n  special EnterColosseumPlayerSpot";
  }
  colosseum.talk += "\n";
  for (int seat : {0, 1}) trades.stepTriggers.push_back({SEATS[seat][0], SEATS[seat][1], "VAR_TEMP_1", 0, "seat"});
  trades.talk = "\nseat\n  special EnterTradeSeat\n";
  everybody.plan = R"(
WWWWWWWWWWWW
............
..CC....CC..
............
............
..CC....CC..
............
............
CCCC....CCCC
.....mm.....)";
  everybody.warps = {{5, 9, {}, 1}, {6, 9, {}, 1}};
  // The references let the move reach the three rooms themselves. A list of Place values would
  // hold const copies, which cannot be moved from.
  for (Place& place : {std::ref(colosseum), std::ref(trades), std::ref(everybody)}) world.places.push_back(std::move(place));
}

}  // namespace practice::gen3
