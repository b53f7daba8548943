// Cells that send the player back: two locked gyms, and the guards at both ends of the bicycle road.
#include "core/ids/gen1_items.hpp"
#include "core/ids/gen1_lines.hpp"
#include "core/ids/gen1_maps.hpp"
#include "gen1/scripts/story.hpp"

namespace gen1 {
namespace {

bool carries(const Overworld& ow, std::string_view item) { return !ow.game.save->get("inventory")[item].isNone(); }

// After the text the player turns down and leaves the cell. If checkLedgeHop returns true, the
// scripted step is left out, so the player is not moved twice.
void shutOut(Scene& scene, std::string_view text) {
  scene.say(text);
  Overworld& ow = scene.ow;
  ow.player->facing = "down";
  if (!ow.checkLedgeHop("down")) playCommand(scene, "move_player", {"down", 1});
}

bool island(Overworld& ow, int x, int y) {
  // Any other cell, or the key in the bag, returns false before a script starts.
  if (x != 18 || y != 4 || carries(ow, items::SECRET_KEY)) return false;
  ow.runner->run([](Scene& scene) { shutOut(scene, lines::Town10IslandGymDoorLocked); });
  return true;
}

// Four cells of one column; the guard sits beside the topmost.
bool bikeGate(Overworld& ow, int x, int y, int top, std::string_view stop, std::string_view explanation) {
  Value bicycle = ow.game.save->get("inventory")[items::BICYCLE];
  // A missing entry and a count of 0 both mean that there is no bicycle. With top 7 the gate
  // covers y 7 to 10 in column 4.
  if (x != 4 || y < top || y > top + 3 || (!bicycle.isNone() && bicycle != 0)) return false;
  ow.runner->run([=](Scene& scene) {
    scene.say(stop);
    // From y 9 with top 7 the player walks up 2, to the cell beside the guard. On the topmost cell
    // the difference is 0 and the walk is left out.
    if (y > top) playCommand(scene, "move_player", {"up", y - top});
    scene.say(explanation);
    playCommand(scene, "move_player", {"right", 1});
  });
  return true;
}

// The two road gates share bikeGate and differ in their texts and in the topmost cell: 7 covers y
// 7 to 10, 3 covers y 3 to 6.
constexpr MapModule STEP_GATE_MAPS[] = {
    {.map = maps::TOWN2_CITY, .onStep = townTwoGates},
    {.map = maps::TOWN10_ISLAND, .onStep = island},
    {.map = maps::ROUTE_16_GATE_1F,
     .onStep = [](Overworld& ow, int x,
                  int y) { return bikeGate(ow, x, y, 7, lines::Route16Gate1FGuardWait, lines::Route16Gate1FGuardNoPedestrians); }},
    {.map = maps::ROUTE_18_GATE_1F,
     .onStep = [](Overworld& ow, int x,
                  int y) { return bikeGate(ow, x, y, 3, lines::Route18Gate1FGuardExcuseMe, lines::Route18Gate1FGuardNeedABicycle); }},
};

}  // namespace

// Serves both gates of the town with one step handler: the cell 32, 8 is the gym door, and other
// cells go on to townTwoNorthPath.
bool townTwoGates(Overworld& ow, int x, int y) {
  static constexpr std::string_view BADGES[] = {items::R1_BADGE_1, items::R1_BADGE_2, items::R1_BADGE_3, items::R1_BADGE_4,
                                                items::R1_BADGE_5, items::R1_BADGE_6, items::R1_BADGE_7};
  if (x != 32 || y != 8) return townTwoNorthPath(ow, x, y);
  // All seven badges must be in the inventory; a single missing one keeps the door shut.
  if (std::all_of(std::begin(BADGES), std::end(BADGES), [&](std::string_view badge) { return carries(ow, badge); })) return false;
  ow.runner->run([](Scene& scene) { shutOut(scene, lines::Town2CityGymDoorLocked); });
  return true;
}

std::span<const MapModule> stepGateMaps() { return STEP_GATE_MAPS; }

}  // namespace gen1
