// What is different in the third edition: the mentor waits beside tall grass, one ball lies on his table, two of the gang lie in wait
// at four places, and there are two houses more.
#include "practice/gen1/places.hpp"
#include "practice/gen1/story_places.hpp"

namespace practice::gen1 {
namespace {

// The id must be among the places, as the result of the search is used without a test for the end.
// The reference holds only until a place is added to the list.
Place& placeOf(std::vector<Place>& places, std::string_view id) {
  return *std::find_if(places.begin(), places.end(), [&](const Place& place) { return place.id == id; });
}

// Overwrites letters in row y from column x on, leaving the length of the plan unchanged. A row
// takes its width plus one for the line break: in HOME_TOWN, 24 wide, (10, 1) is at 1 + 25 + 10 =
// 36. The letters must end within the row, or they overwrite the break.
void redraw(Place& place, int x, int y, std::string_view letters) {
  size_t start = place.plan.find_first_not_of('\n'), width = place.plan.find('\n', start) - start;
  place.plan.replace(start + size_t(y) * (width + 1) + size_t(x), letters.size(), letters);
}
void redrawColumn(Place& place, int x, int top, int bottom, std::string_view letter) {
  for (int y = top; y <= bottom; ++y) redraw(place, x, y, letter);
}

// Four by four cells, with the door in the second column.
void build(std::vector<Place>& places, std::string_view where, int x, int y, std::string_view wall, Place house) {
  Place& land = placeOf(places, where);
  for (int row = 0; row < 4; ++row) redraw(land, x, y + row, wall);
  redraw(land, x + 1, y + 3, "D");
  // Added at the end, so the numbers of the older doors stay valid. It leads to door 1 of the
  // house, which is the left mat as long as the house arrives without doors.
  land.doors.push_back({x + 1, y + 3, house.id, 1});
  for (int mat : {3, 4}) {
    // The size is read after the new door was added and so is its number: as the sixth door of the
    // land, it makes both mats lead to 6.
    house.doors.push_back({mat, 7, land.id, int(land.doors.size())});
    redraw(house, mat, 7, "m");
  }
  // Comes last, because the list may move its places when it grows, and land would then refer to
  // nothing.
  places.push_back(std::move(house));
}

// One ball takes the place of three. It lies at (7, 3), the left end of the table once makeThird
// has moved that to columns 7 to 9.
std::vector<Person> laboratory() {
  return {{"RIVAL", "RIVAL", 4, 3, "down", "script"},
          {"FOLLOWER_KIV_BALL", "BALL", 7, 3, "down", "script"},
          {"MENTOR1", "MENTOR", 5, 2, "down", "script", true},
          {"KIVDEX1", "KIVDEX", 2, 1},
          {"KIVDEX2", "KIVDEX", 3, 1},
          {"MENTOR2", "MENTOR", 5, 10, "up", "", true},
          {"GIRL", "GIRL", 1, 9, "down", "walk"},
          {"SCIENTIST1", "SCIENTIST", 2, 8, "down", "walk"},
          {"SCIENTIST2", "SCIENTIST", 9, 9, "left"},
          {"PET", "BEAR", 10, 4, "left"}};
}

// Their scenes count people by number, and the cells where they wait must block the way.
void hideDuo(std::vector<Place>& places) {
  auto first = [](int x, int y, bool hidden = true) { return Person{"DUO1", "DIGGER", x, y, "down", "script", hidden}; };
  auto second = [](int x, int y, bool hidden = true) { return Person{"DUO2", "GARDENER", x, y, "down", "script", hidden}; };

  Place& cave = placeOf(places, "MT_CRAG_B2F");
  // DUO1 becomes the second person and moves the later ones up by one; DUO2 goes to the end and
  // moves nobody.
  cave.people.insert(cave.people.begin() + 1, first(9, 3));
  cave.people.push_back(second(9, 4));
  redrawColumn(cave, 10, 1, 4, "W");
  redraw(cave, 1, 5, "WW.WWWWWWW");

  Place& hideout = placeOf(places, "GANG_HIDEOUT_B4F");
  // The last two are copied out before the list is replaced, and follow again behind the new
  // people. DUO2 comes before DUO1 here.
  std::vector<Person> finds(hideout.people.end() - 2, hideout.people.end());
  hideout.people = {hideout.people[0], second(25, 10), first(24, 10),
                    Person{"GANG", "GAMBLER", 9, 9, "down", "script", false, "OPP_GANG", 15, 0, "EVENT_BEAT_GANG_HIDEOUT_4_TRAINER_2"}};
  hideout.people.insert(hideout.people.end(), finds.begin(), finds.end());
  redraw(hideout, 22, 6, "hh.");
  // Columns 23 and 26 enclose a passage two cells wide, and the two at (24, 10) and (25, 10) fill
  // its whole width. Row 14 of column 23 is left as it was.
  redrawColumn(hideout, 23, 7, 13, "h");
  redraw(hideout, 23, 15, "h");
  redrawColumn(hideout, 26, 7, 15, "h");

  Place& tower = placeOf(places, "KIVVET_TOWER_7F");
  tower.people = {first(10, 8), second(11, 8), tower.people.back()};
  // The gap lies at columns 10 and 11, the same two in which the pair stands.
  redraw(tower, 1, 12, "YYYYYYYYY..YYYYYYY");

  Place& company = placeOf(places, "CORP_CO_11F");
  // The person who was last ends up between the two. Both are visible from the start here, unlike
  // at the other three places.
  company.people.insert(company.people.end() - 1, second(2, 8, false));
  company.people.push_back(first(3, 8, false));
  redraw(company, 3, 4, ".hhhhh");
}

}  // namespace

// Works in place and needs the complete list, since each place is looked up by id. New people
// mostly go to the end, which keeps the numbers of those before them.
void makeThird(std::vector<Place>& places) {
  Place& town = placeOf(places, "HOME_TOWN");
  redraw(town, 10, 0, "gg");
  redraw(town, 10, 1, "gg");
  town.people[0].x = 10;
  town.people[0].y = 4;

  // The table reaches up to the wall of books, so the player takes the ball from the left or from below.
  Place& lab = placeOf(places, "MENTORS_LAB");
  redraw(lab, 6, 2, ".ttt");
  redraw(lab, 6, 3, ".ttt");
  lab.people = laboratory();

  Place& lesson = placeOf(places, "TOWN2_CITY");
  lesson.people.push_back({"TUTOR", "OLD_MAN", 18, 9, "down", "script", true});
  redraw(lesson, 19, 12, ",..,");  // no lamps on the path by which he leaves
  Place& forest = placeOf(places, "FIRST_FOREST");
  redraw(forest, 13, 15, "s");
  forest.signs.push_back({13, 15, "LEAVING_SIGN", "script"});

  for (Place& place : places)
    if (place.tileset == "CENTRE") place.people.push_back({"ASSISTANT", "MOUSE", 3, 1, "down", "script"});
  placeOf(places, "TOWN3_KIVCENTER").people.push_back({"COOLTRAINER", "SCOUT", 8, 3, "left", "script"});
  // A role that does not occur changes nothing, but a map that is not in the list is not allowed.
  for (auto [map, role] : {std::pair{"MUSEUM_2F", "HIKER"},
                           {"TOWN7_MANSION_1F", "OLD_WOMAN"},
                           {"TOWN7_MANSION_3F", "PROGRAMMER"},
                           {"TOWN7_MANSION_3F", "WRITER"}})
    for (Person& person : placeOf(places, map).people)
      if (person.role == role) person.kind = "script";

  placeOf(places, "TOWN7_MANSION_1F").people.push_back({"PET3", "BIRD", 9, 7, "left"});
  for (Person& person : placeOf(places, "TOWN4_CITY").people)
    if (person.role == "CREATURE") person.role = "CREATURE3";
  // No new name is the old name of a later pair, so nobody is renamed twice. Keep it so when
  // adding pairs.
  for (auto [role, here] :
       {std::pair{"CLERK1", "CLERK"}, {"CLERK2", "MIDDLE_AGED_MAN2"}, {"FISHING_GURU", "FISHING_GURU1"}, {"GENTLEMAN", "FISHING_GURU2"}})
    for (Person& person : placeOf(places, "GAME_CORNER").people)
      if (person.role == role) person.role = here;

  Place& club = placeOf(places, "KIVVET_FAN_CLUB");
  // Found by position, so this depends on the order of people in the club.
  club.people[1].role = "FAN_A3";
  placeOf(places, "ROUTE_18_GATE_2F").people[0].role = "COOK";
  for (int x : {1, 6}) redraw(club, x, 0, "B");

  placeOf(places, "ROUTE_24").people.push_back({"STARTER_GIVER", "KITE_BOY", 14, 3, "down", "script"});
  placeOf(places, "TOWN5_CITY").people.push_back({"OFFICER", "SCOUT", 16, 6, "left", "script"});
  // Clears the row above the new house, which takes columns 22 to 25 and rows 3 to 6 with its door
  // at (23, 6). The ff stands right beside it.
  redraw(placeOf(places, "TOWN4_CITY"), 22, 2, ",,,,,,");
  for (int y : {3, 4, 5}) redraw(placeOf(places, "TOWN4_CITY"), 26, y, "ff");
  build(places, "TOWN4_CITY", 22, 3, "AAAA",
        home("TOWN4_CARERS_HOUSE", PARLOUR,
             {{"CARER", "WOMAN", 5, 3, "left", "script"},
              {"GRASS_STARTER", "BEAR", 1, 5, "right", "script"},
              {"PET2", "MOUSE", 6, 5, "left", "script"},
              {"PET3", "BIRD", 6, 1, "down", "script"}}));

  // The house covers rows 6 to 9, so these are the two rows in front of its door at (23, 9).
  for (int y : {10, 11}) redraw(placeOf(places, "ROUTE_20"), 22, y, ",,,,");
  build(places, "ROUTE_20", 22, 6, "BBBB",
        home("BEACH_HOUSE", "B1,0 B3,0 B5,0 c7,1 C0,4,2,1 r3,3,2,2 p0,6 p7,6",
             {{"KEEPER", "FISHER", 1, 3, "down", "script"}, {"FOLLOWER", "FOLLOWER", 6, 4, "left", "script"}},
             {{1, 0, "POSTER1", "script"}, {3, 0, "POSTER2", "script"}, {5, 0, "POSTER3", "script"}, {7, 1, "PRINTER", "script"}}));

  hideDuo(places);
}

}  // namespace practice::gen1
