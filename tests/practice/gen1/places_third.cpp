// What is different in the third edition: the mentor waits beside tall grass, and one ball lies on his table.
#include "practice/gen1/places.hpp"

namespace practice::gen1 {
namespace {

Place& find(std::vector<Place>& places, std::string_view id) {
  return *std::find_if(places.begin(), places.end(), [&](const Place& place) { return place.id == id; });
}

void redraw(Place& place, int x, int y, std::string_view letters) {
  size_t width = place.plan.find('\n', 1);  // a plan begins with a line end
  place.plan.replace(1 + size_t(y) * width + size_t(x), letters.size(), letters);
}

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
          {"EMBRUIN", "BEAR", 10, 4, "left"}};
}

}  // namespace

void makeThird(std::vector<Place>& places) {
  Place& town = find(places, "HOME_TOWN");
  redraw(town, 10, 0, "gg");
  redraw(town, 10, 1, "gg");
  town.people[0].x = 10;
  town.people[0].y = 4;

  // The table reaches up to the wall of books: one takes the ball from the left or from below.
  Place& lab = find(places, "MENTORS_LAB");
  redraw(lab, 6, 2, ".ttt");
  redraw(lab, 6, 3, ".ttt");
  lab.people = laboratory();

  find(places, "TOWN2_CITY").people.push_back({"TUTOR", "OLD_MAN", 18, 9, "down", "script", true});
  find(places, "TOWN2_KIVCENTER").people.push_back({"ASSISTANT", "MOUSE", 3, 1, "down", "script"});
  Place& forest = find(places, "FIRST_FOREST");
  redraw(forest, 13, 15, "s");
  forest.signs.push_back({13, 15, "LEAVING_SIGN", "script"});
}

}  // namespace practice::gen1
