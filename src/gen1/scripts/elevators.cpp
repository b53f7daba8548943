// Elevators: the car's doors lead to the floor that was chosen last. The floors are those maps whose doors lead into the car.
#include "core/ids/gen1_items.hpp"
#include "core/ids/gen1_lines.hpp"
#include "core/ids/gen1_maps.hpp"
#include "core/ids/gen1_objects.hpp"
#include "gen1/scripts/story.hpp"
#include "render/list_menu.hpp"

namespace gen1 {
namespace {

// Points a lift car's doors at a floor by rewriting the warps in the car's map data. floorsOf
// finds the floors, enterElevator picks the one the player came from, and panel lets another be
// chosen. Both go through setElevatorExit, which also writes the choice to the save.
// restoreElevatorExit reads it from there and sets the doors again.
struct Floor {
  std::string map, label;
  int warp = 0, number = 0;
};

// Label and number come from the map's id: one that ends in "_10F" gives "10F" and 10. An id
// without an underscore is its own label, since npos + 1 wraps to 0.
std::vector<Floor> floorsOf(const Game& game, std::string_view car) {
  std::vector<Floor> floors;
  for (const auto& [id, map] : *game.dataset["maps"].table()) {
    Floor floor{std::string(id.text()), std::string(id.text().substr(id.text().rfind('_') + 1))};
    Value warps = map["warps"];
    // Warps count from 1, so 0 means that no door leads into the car. If several do, the last one
    // is kept.
    for (int i = 1; warps[i].isTable(); ++i)
      if (warps[i]["destMap"] == car) floor.warp = i;
    if (!floor.warp || floor.map == car) continue;
    size_t digits = floor.label.find_first_of("0123456789");
    // Sorting by number puts 9F before 10F, which sorting by text would not. A label without
    // digits gets 0 and comes first.
    floor.number = digits == floor.label.npos ? 0 : std::atoi(floor.label.c_str() + digits);
    floors.push_back(std::move(floor));
  }
  std::stable_sort(floors.begin(), floors.end(), [](const Floor& a, const Floor& b) { return a.number < b.number; });
  return floors;
}

// All the car's warps get the same target, so it does not matter which door tile the player leaves
// by.
void pointDoorsTo(const Map& car, const Value& map, const Value& warp) {
  Value warps = car.def->get("warps");
  for (int i = 1; warps[i].isTable(); ++i) {
    warps[i].table()->set("destMap", map);
    warps[i].table()->set("destWarp", warp);
  }
}

void setElevatorExit(const Overworld& ow, const Floor& floor) {
  pointDoorsTo(*ow.map, floor.map, floor.warp);
  ow.game.save->set("elevatorExit", table({{"map", floor.map}, {"warp", floor.warp}}));
}

void restoreElevatorExit(Overworld& ow) {
  const Value exit = ow.game.save->get("elevatorExit");
  // A saved floor is used only if its map is in the loaded data; otherwise the lowest-numbered
  // floor serves.
  if (ow.game.dataset["maps"][exit["map"].text()].isTable()) return pointDoorsTo(*ow.map, exit["map"], exit["warp"]);
  if (const std::vector<Floor> floors = floorsOf(ow.game, ow.map->id); !floors.empty())  // no floor was chosen yet
    pointDoorsTo(*ow.map, floors.front().map, floors.front().warp);
}

// Without a ride the doors lead back to the floor from which the player came.
void enterElevator(Overworld& ow, const Arrival& from) {
  std::vector<Floor> floors = floorsOf(ow.game, ow.map->id);
  if (floors.empty()) return;
  auto came = std::find_if(floors.begin(), floors.end(), [&](const Floor& floor) { return floor.map == from.map; });
  Floor exit = came == floors.end() ? floors.front() : *came;
  Value door = ow.game.dataset["maps"][from.map]["warps"][from.warp];
  // A floor may have several doors into the car. If warps 3 and 4 both lead here, floorsOf reports
  // 4, but a player who came through 3 is sent back to 3. The check on destMap keeps out a warp
  // that leads elsewhere.
  if (came != floors.end() && door["destMap"] == ow.map->id) exit.warp = from.warp;
  setElevatorExit(ow, exit);
}

int chooseFloor(Scene& scene, const std::vector<Floor>& floors) {  // from 1; 0: none
  std::vector<render::ListRow> rows;
  rows.reserve(floors.size() + 1);
  // The row's value is worked out before the row is added, so the first floor gets 1, and 0 stays
  // free for cancel.
  for (const Floor& floor : floors) rows.push_back({floor.label, int(rows.size()) + 1});
  rows.push_back({.label = std::string(scene.game.strings.lookup("CANCEL")), .value = 0, .cancel = true});
  return scene.awaitAnswer<int>([&](const auto& done) {
    render::ListOptions options{.kind = "elevator_floors", .itemBox = true};
    options.onChoose = [done](const render::ListRow& row, render::ListMenu& list) {
      // The value is copied before the list closes, as the row is only a reference handed in by
      // the list.
      int floor = row.value.whole();
      list.close();
      done(floor);
    };
    options.onCancel = [done] { done(0); };
    scene.game.stack->push(base::make<render::ListMenu>(scene.game, "", std::move(rows), std::move(options)));
  });
}

// An empty key means that the panel is open to everyone. The doors change only after the shaking
// screen; a cancelled choice leaves them and the save as they were.
void panel(Scene& scene, int leadIn, std::string_view key = {}) {
  Overworld& ow = scene.ow;
  if (!key.empty() && scene.game.save->get("inventory")[key].isNone()) return scene.say(lines::GangHideoutElevatorNeedsAKey);
  std::vector<Floor> floors = floorsOf(scene.game, ow.map->id);
  scene.nextBox.options = table({{"instant", isVessik(scene.game)}});
  Ref<core::ScreenState> question = scene.sayAndKeep(lines::ElevatorWhichFloor);
  int chosen = chooseFloor(scene, floors);
  // sayAndKeep leaves the question standing under the menu, so it has to be taken away here,
  // before the return for a cancelled choice.
  core::leave(*scene.game.stack, question.get());
  if (!chosen) return;
  scene.screen("ElevatorShake", {Ref<Object>(&ow), leadIn});
  // Menu values start at 1 and the vector at 0. This must be the same vector the menu was built
  // from, or the index would name another floor.
  setElevatorExit(ow, floors[size_t(chosen) - 1]);
}

constexpr TalkRow COMPANY_PANEL[] = {{texts::TEXT_CORPCOELEVATOR_ELEVATOR, [](Scene&scene) { panel(scene, 12); }}},
                  STORE_PANEL[] = {{texts::TEXT_TOWN7MARTELEVATOR, [](Scene&scene) { panel(scene, 9); }}},
                  HIDEOUT_PANEL[] = {{texts::TEXT_GANGHIDEOUTELEVATOR, [](Scene&scene) { panel(scene, 12, items::LIFT_KEY); }}};
constexpr MapModule ELEVATOR_MAPS[] = {
    {.map = maps::CORP_CO_ELEVATOR, .talk = COMPANY_PANEL, .onEnter = enterElevator, .onRestore = restoreElevatorExit},
    {.map = maps::TOWN7_MART_ELEVATOR, .talk = STORE_PANEL, .onEnter = enterElevator, .onRestore = restoreElevatorExit},
    {.map = maps::GANG_HIDEOUT_ELEVATOR, .talk = HIDEOUT_PANEL, .onEnter = enterElevator, .onRestore = restoreElevatorExit},
};

}  // namespace

std::span<const MapModule> elevatorMaps() { return ELEVATOR_MAPS; }

}  // namespace gen1
