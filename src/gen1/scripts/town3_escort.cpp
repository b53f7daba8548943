// The museum's town: a youngster leads a player who leaves too early back to the gym, walking in step with him.
#include "core/ids/gen1_flags.hpp"
#include "core/ids/gen1_lines.hpp"
#include "core/ids/gen1_maps.hpp"
#include "core/ids/gen1_objects.hpp"
#include "core/ids/gen1_sounds.hpp"
#include "gen1/scripts/route.hpp"
#include "gen1/scripts/story.hpp"
#include "sound/music.hpp"

namespace gen1 {
namespace {

constexpr int GYM_GUIDE_OBJECT = 5;
// Starting from (35, 16), where standAt puts him, the guide ends on (12, 18) after 41 cells. Each
// player's route in PLANS has to match that length, head start included, so that the two stay in
// step.
constexpr std::string_view GUIDES_ROUTE = "down 2 left 15 up 5 left 11 down 5 right 3";

struct Plan {
  int x, y;  // where the player stands
  std::string_view route;
  // A route of 40 cells needs a head start of 1 to come out even with the guide's 41 cells.
  int headStart = 0;  // the guide's, in cells
};
// Every route ends on (11, 18), directly left of the guide. From (35, 17) the player first steps
// left and back right, which fills the time until the guide has come down and gone ahead. A new
// starting cell needs its own route with the same end and the same total.
constexpr Plan PLANS[] = {
    {34, 16, "right 1 down 2 left 15 up 5 left 11 down 5 right 2"},
    {35, 17, "left 1 right 1 down 1 left 15 up 5 left 11 down 5 right 2"},
    {37, 18, "left 17 up 5 left 11 down 5 right 2", 1},
    {37, 19, "left 1 up 1 left 16 up 5 left 11 down 5 right 2"},
    {36, 17, "left 1 down 1 left 15 up 5 left 11 down 5 right 2", 1},
};

// The result points into the constexpr table, so it stays valid while the script runs. Null means
// that no route starts from the player's cell.
const Plan* planOf(std::span<const Plan> plans, const Actor& player) {
  for (const Plan& plan : plans)
    if (plan.x == player.cellX && plan.y == player.cellY) return &plan;
  return nullptr;
}

// The guide keeps this place and direction, even if the talk has turned him.
void standAt(const Ref<Actor>& guide, int x, int y, std::string_view facing) {
  if (!guide) return;
  guide->place(x, y);
  guide->facing = facing;
  guide->facingBeforeTalk.reset();
}

// Runs both from a step and from talking to the guide. A player who talks from a cell without a
// plan just hears the first line; the plan is looked up before that line and tested after it.
void escortToGym(Scene& scene) {
  Overworld& ow = scene.ow;
  const Plan* plan = planOf(PLANS, *ow.player);
  scene.say(lines::Town3CityYoungsterFollowMe);
  if (!plan) return;
  Ref<Actor> guide = ow.npcByIndex(GYM_GUIDE_OBJECT);
  playSong(scene.game, songs::Music_MuseumGuy);
  walkTogether(scene, guide, routeFrom(GUIDES_ROUTE), routeFrom(plan->route), size_t(plan->headStart));
  // The guide stands on (12, 18) and the player on (11, 18), so left turns him to the player.
  if (guide) guide->facing = "left";
  if (scene.game.music) scene.game.music->playMap(scene.game.data, maps::TOWN3_CITY);
  scene.say(lines::Town3CityYoungsterGoTakeOnTheLeader);
  walk(scene, guide, "right 5");
  // After the last 5 cells he is on (17, 18). He is put back on his own cell, so that GUIDES_ROUTE
  // starts from the right place next time.
  standAt(guide, 35, 16, "down");
}

// True tells the caller that the step started the script. The cell (34, 16) is in PLANS but not
// here: from there the escort begins only by talking.
bool stepInTownThree(Overworld& ow, int x, int y) {
  static constexpr core::Cell CELLS[] = {{35, 17}, {36, 17}, {37, 18}, {37, 19}};
  // Stops for good once the gym leader is beaten, and never starts over a running script or moves
  // still queued.
  if (hasFlag(ow, flags::EVENT_BEAT_LEADER1) || ow.runner->isRunning() || !ow.scriptMoves.empty()) return false;
  if (std::find(std::begin(CELLS), std::end(CELLS), core::Cell{x, y}) == std::end(CELLS)) return false;
  ow.runner->run(escortToGym);
  return true;
}

// --- to the museum, led by the guide who asked whether the player has seen it

constexpr int MUSEUM_GUIDE = 3;
constexpr std::string_view TO_THE_MUSEUM = "up 6 left 13 up 3 left 1";
// The four cells around the guide's place at (27, 17). Each route takes 23 cells, like his own,
// and ends on (14, 8) while he ends on (13, 8).
constexpr Plan MUSEUM_PLANS[] = {
    {27, 18, "up 7 left 13 up 3"},
    {27, 16, "left 1 right 1 up 5 left 13 up 3"},
    {26, 17, "right 1 up 6 left 13 up 3"},
    {28, 17, "left 1 up 6 left 13 up 3"},
};

constexpr TalkRow TOWN_THREE_ESCORT_TALK[] = {{texts::TEXT_TOWN3CITY_YOUNGSTER, escortToGym}};
constexpr MapModule TOWN_THREE_ESCORT_MAPS[] = {{.map = maps::TOWN3_CITY, .talk = TOWN_THREE_ESCORT_TALK, .onStep = stepInTownThree}};

}  // namespace

// Unlike escortToGym, this does nothing at all without a plan: no music and no line.
void museumEscort(Scene& scene) {
  Overworld& ow = scene.ow;
  const Plan* plan = planOf(MUSEUM_PLANS, *ow.player);
  if (!plan) return;
  Ref<Actor> guide = ow.npcByIndex(MUSEUM_GUIDE);
  playSong(scene.game, songs::Music_MuseumGuy);
  walkTogether(scene, guide, routeFrom(TO_THE_MUSEUM), routeFrom(plan->route));
  standAt(guide, 13, 8, "up");
  if (scene.game.music) scene.game.music->playMap(scene.game.data, maps::TOWN3_CITY);
  scene.say(lines::Town3CitySuperNerd1Arrival);
  walk(scene, guide, "down 4");
  standAt(guide, 27, 17, "down");
}

std::span<const MapModule> townThreeEscortMaps() { return TOWN_THREE_ESCORT_MAPS; }

}  // namespace gen1
