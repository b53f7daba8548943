// The eight gym leaders, and the texts of the statues at their doors.
#include "core/ids/gen1_flags.hpp"
#include "core/ids/gen1_items.hpp"
#include "core/ids/gen1_lines.hpp"
#include "core/ids/gen1_maps.hpp"
#include "core/ids/gen1_objects.hpp"
#include "core/ids/gen1_trainers.hpp"
#include "gen1/scripts/story.hpp"
#include "gen1/scripts/victories.hpp"
#include "render/transition.hpp"

namespace gen1 {
namespace {

// True: the bag had no room for the leader's machine after the battle, so it is offered again.
bool machineIsDue(Scene& scene, const Victory& victory) {
  // Victories without a gotFlag have no machine to follow up, and a set flag means it has been
  // received.
  if (victory.gotFlag.empty() || scene.has(victory.gotFlag)) return false;
  Value held = scene.game.save->get("inventory")[Victories::machine(scene.game, victory)];
  // None in the bag means it is still owed. With one or more there, the flag is merely late, so it
  // is set below and the talk goes on as usual.
  if (held.number() <= 0) return true;
  scene.set(victory.gotFlag);
  return false;
}

// The last leader leaves for good while the screen is black.
void farewell(Scene& scene) {
  // The scene waits until the transition reports that it is done; hiding the leader is handed over
  // as a step of that transition, not done at once.
  scene.await([&](Scene::Done done) {
    Overworld& ow = scene.ow;
    auto leave = [&ow] { hideObject(ow, maps::TOWN2_GYM, objects::TOWN2GYM_BOSS); };
    scene.game.stack->push(base::make<render::Transition>(scene.game, leave, std::move(done), render::TransitionOptions{.fadeIn = 32}));
  });
}

void talk(Scene& scene, std::string_view leader, int party, std::string_view repeat) {
  // The result is used without a check, so each leader and party number in the talk tables needs a
  // matching victory.
  const Victory& victory = *Victories::find(leader, party);
  Overworld& ow = scene.ow;
  // Before the win a talk means battle, and nothing below is reached. After it, a machine still
  // owed comes first, then the repeated advice.
  if (!scene.has(victory.flag)) {
    auto [text, jingle, page] = Victories::endText(scene.game, victory);
    return engage(scene, scene.npc, {.endText = text, .jingle = jingle, .jinglePage = page});
  }
  // Returning here also keeps the last leader in place while his machine is due; if farewell ran
  // first, nobody would be left to offer it.
  if (machineIsDue(scene, victory)) return scene.endWith([&ow, &victory](Scene::Done done) { ow.offerGymTm(victory, std::move(done)); });
  scene.say(repeat);
  // The badge singles out the last leader, the only one who goes away after his advice.
  if (victory.badge == items::R1_BADGE_8) farewell(scene);
}

// The number is the party used to find the victory: 3 for the last leader, 1 for the others. The
// lambdas capture nothing, so they can stand in a constant table.
constexpr TalkRow
    LEADER1[] = {{texts::TEXT_TOWN3GYM_LEADER1, [](Scene&s) { talk(s, classes::OPP_LEADER1, 1, lines::Town3GymLeader1PostBattleAdvice); }}},
    LEADER2[] = {{texts::TEXT_TOWN4GYM_LEADER2, [](Scene&s) { talk(s, classes::OPP_LEADER2, 1, lines::Town4GymLeader2Tm11Explanation); }}},
    LEADER3[] = {{texts::TEXT_TOWN5GYM_LT_LEADER3,
                  [](Scene&s) { talk(s, classes::OPP_LT_LEADER3, 1, lines::Town5GymLtLeader3PostBattleAdvice); }}},
    LEADER4[] = {{texts::TEXT_TOWN7GYM_LEADER4, [](Scene&s) { talk(s, classes::OPP_LEADER4, 1, lines::Town7GymLeader4PostBattleAdvice); }}},
    LEADER5[] = {{texts::TEXT_TOWN8GYM_LEADER5, [](Scene&s) { talk(s, classes::OPP_LEADER5, 1, lines::Town8GymLeader5PostBattleAdvice); }}},
    LEADER6[] = {{texts::TEXT_TOWN9GYM_LEADER6, [](Scene&s) { talk(s, classes::OPP_LEADER6, 1, lines::Town9GymLeader6PostBattleAdvice); }}},
    LEADER7[] = {{texts::TEXT_TOWN10GYM_LEADER7,
                  [](Scene&s) { talk(s, classes::OPP_LEADER7, 1, lines::Town10GymLeader7PostBattleAdvice); }}},
    LAST_LEADER[] = {{texts::TEXT_TOWN2GYM_BOSS, [](Scene&s) { talk(s, classes::OPP_BOSS, 3, lines::Town2GymBossPostBattleAdvice); }}};

// The statues write names in capitals.
std::string capitals(std::string_view name) {
  // Works on a copy and shifts only a to z by 32, so "a" (97) becomes "A" (65). Digits, spaces and
  // the bytes of accented letters stay as they are.
  std::string made(name);
  for (char& c : made)
    if (c >= 'a' && c <= 'z') c = char(c - 32);
  return made;
}

Value city(Game& game) {  // the town outside the gym's door
  // The name comes from the last outdoor map in the save, so it depends on where the player came
  // in; its id stands in when no name is listed.
  std::string_view outside = game.save->get("lastOutdoor")["id"].text();
  return capitals(game.dataset["field"]["townMap"]["locations"][outside]["name"].text(outside));
}
template <const std::string_view& LEADER>
Value leader(Game& game) {
  return capitals(game.dataset["trainers"][LEADER]["name"].text());
}

// City and leader are functions because their names are looked up in the running game; the badge
// is a fixed id.
template <const std::string_view& LEADER, const std::string_view& BADGE>
constexpr MapEntry STATUE[] = {{"city", city}, {"leader", leader<LEADER>}, {"badge", BADGE}};

constexpr MapModule GYM_MAPS[] = {
    {.map = maps::TOWN3_GYM, .talk = LEADER1, .entries = STATUE<classes::OPP_LEADER1, items::R1_BADGE_1>},
    {.map = maps::TOWN4_GYM, .talk = LEADER2, .entries = STATUE<classes::OPP_LEADER2, items::R1_BADGE_2>},
    {.map = maps::TOWN5_GYM, .talk = LEADER3, .entries = STATUE<classes::OPP_LT_LEADER3, items::R1_BADGE_3>},
    {.map = maps::TOWN7_GYM, .talk = LEADER4, .entries = STATUE<classes::OPP_LEADER4, items::R1_BADGE_4>},
    {.map = maps::TOWN8_GYM, .talk = LEADER5, .entries = STATUE<classes::OPP_LEADER5, items::R1_BADGE_5>},
    {.map = maps::TOWN9_GYM, .talk = LEADER6, .entries = STATUE<classes::OPP_LEADER6, items::R1_BADGE_6>},
    {.map = maps::TOWN10_GYM, .talk = LEADER7, .entries = STATUE<classes::OPP_LEADER7, items::R1_BADGE_7>},
    {.map = maps::TOWN2_GYM, .talk = LAST_LEADER, .entries = STATUE<classes::OPP_BOSS, items::R1_BADGE_8>},
};

}  // namespace

std::span<const MapModule> gymMaps() { return GYM_MAPS; }

}  // namespace gen1
