// The fourth town's rival, and the inventor who became half a creature in his cottage at the end of the road.
#include "core/ids/gen1_flags.hpp"
#include "core/ids/gen1_items.hpp"
#include "core/ids/gen1_lines.hpp"
#include "core/ids/gen1_maps.hpp"
#include "core/ids/gen1_objects.hpp"
#include "core/ids/gen1_trainers.hpp"
#include "gen1/scripts/story.hpp"

namespace gen1 {
namespace {

// A false result of the battle jumps to "end" before the flag is set, so the rival stays and can
// be fought again. After a win he walks off first and is hidden then, so that the player sees him
// leave. With the flag set, a talk goes straight to the last line.
constexpr ScriptRow CITY_RIVAL[] = {
    {"face_player"},
    {"check_flag", flags::EVENT_BEAT_TOWN4_RIVAL},
    {"jump_if_true", "beaten"},
    {"show_text", lines::Town4CityRivalBeforeBattle},
    {"save_end_battle_text", lines::Town4CityRivalDefeated},
    {"rival_battle", classes::OPP_RIVAL1, 7},
    {"jump_if_false", "end"},
    {"set_flag", flags::EVENT_BEAT_TOWN4_RIVAL},
    {"show_text", lines::Town4CityRivalVisitedTheTinker},
    {"walk_npc", 1, "right 1 down 6"},
    {"hide_object", maps::TOWN4_CITY, objects::TOWN4CITY_RIVAL},
    {"jump", "end"},
    {"label", "beaten"},
    {"show_text", lines::Town4CityRivalVisitedTheTinker},
};

constexpr ScriptRow OLD_WOMAN[] = {{"face_player"}, {"show_text", lines::Town4TradeHouseOldWoman}};

void halfCreature(Scene& scene) {
  Overworld& ow = scene.ow;
  // Both answers lead on to the request; a no merely adds a line before it.
  if (!scene.ask(lines::TinkersHouseTinkerKivvetNotAKivvet)) scene.say(lines::TinkersHouseTinkerKivvetInsists);
  scene.say(lines::TinkersHouseTinkerKivvetRunTheSeparator);
  // Facing down, the player is above him and blocks the straight way. The detour of right 1, up 2,
  // left 1, up 1 ends three cells up in the same column, just where "up 3" ends.
  if (ow.player->facing == "down") {  // the player stands in his way
    ow.followerSees(Overworld::FollowerMoment::TinkerWalksAroundPlayer);
    walk(scene, scene.npc, "right 1 up 2 left 1 up 1");
  } else {
    walk(scene, scene.npc, "up 3");
  }
  // walk() returns after the last step, so he vanishes at the machine and not on the way.
  hideObject(ow, maps::TINKERS_HOUSE, objects::TINKERSHOUSE_TINKER_KIVVET);
  scene.set(flags::EVENT_TINKER_SAID_USE_CELL_SEPARATOR);
  ow.followerSees(Overworld::FollowerMoment::TinkerEnteredMachine);
}

// The ticket's flag guards the gift and the change of guards together. Later talks jump past both
// to the last line, which the first talk reaches as well.
constexpr ScriptRow TICKET[] = {
    {"face_player"},
    {"check_flag", flags::EVENT_GOT_SS_TICKET},
    {"jump_if_true", "instead"},
    {"show_text", lines::TinkersHouseTinker1Thanks},
    {"give_item", items::S_S_TICKET, 1, false, lines::TinkersHouseTinker1NoRoom},
    {"show_text", lines::TinkersHouseTinker1ReceivedTicket},
    {"set_flag", flags::EVENT_GOT_SS_TICKET},
    // The way round the fence leads through the house whose door the guard blocked.
    {"show_object", maps::TOWN4_CITY, objects::TOWN4CITY_GUARD1},
    {"hide_object", maps::TOWN4_CITY, objects::TOWN4CITY_GUARD2},
    {"label", "instead"},
    {"show_text", lines::TinkersHouseTinker1GoInsteadOfMe},
};

constexpr ScriptRow COLLECTION[] = {{"face_player"}, {"show_text", lines::TinkersHouseTinker2RareDez}};

void enterCottage(Overworld& ow, const Arrival&) {
  // The ticket counts as proof that the inventor has been helped. If the flag for the machine is
  // missing all the same, the people and the four flags are brought to that later stage, so that
  // he does not ask for help again.
  if (hasFlag(ow, flags::EVENT_GOT_SS_TICKET) && !hasFlag(ow, flags::EVENT_USED_CELL_SEPARATOR_ON_TINKER)) {
    hideObject(ow, maps::TINKERS_HOUSE, objects::TINKERSHOUSE_TINKER_KIVVET);
    showObject(ow, maps::TINKERS_HOUSE, objects::TINKERSHOUSE_TINKER1);
    for (std::string_view flag : {flags::EVENT_TINKER_SAID_USE_CELL_SEPARATOR, flags::EVENT_USED_CELL_SEPARATOR_ON_TINKER,
                                  flags::EVENT_MET_TINKER, flags::EVENT_MET_TINKER_2})
      setFlag(ow, flag);
  }
  // This must come after the block above, which may just have shown TINKER1: once the player has
  // left after helping, TINKER2 takes his place.
  if (hasFlag(ow, flags::EVENT_LEFT_TINKERS_HOUSE_AFTER_HELPING)) {
    hideObject(ow, maps::TINKERS_HOUSE, objects::TINKERSHOUSE_TINKER_KIVVET);
    hideObject(ow, maps::TINKERS_HOUSE, objects::TINKERSHOUSE_TINKER1);
    showObject(ow, maps::TINKERS_HOUSE, objects::TINKERSHOUSE_TINKER2);
  }
  // The block above can set this flag too, and then the follower has no first visit to react to.
  if (!hasFlag(ow, flags::EVENT_MET_TINKER_2)) ow.followerSees(Overworld::FollowerMoment::TinkersHouseEntered);
}

// After leaving the cottage: if the inventor was left in the machine, his story starts again.
void enterRoute(Overworld& ow, const Arrival&) {
  // Cleared before the returns below, so that it happens on each arrival, whatever the stage of
  // the story.
  ow.game.save->set("followerMapScriptActive", {});
  if (hasFlag(ow, flags::EVENT_LEFT_TINKERS_HOUSE_AFTER_HELPING)) return;
  // The inventor has not been met in his own shape. His request is forgotten and the half creature
  // stands in the cottage again, so a later visit can begin from the start.
  if (!hasFlag(ow, flags::EVENT_MET_TINKER_2)) {
    ow.game.save->child("flags").set(flags::EVENT_TINKER_SAID_USE_CELL_SEPARATOR, {});
    return showObject(ow, maps::TINKERS_HOUSE, objects::TINKERSHOUSE_TINKER_KIVVET);
  }
  // He has been met but has not yet given the ticket. Nothing changes, so that he is still there
  // to hand it over.
  if (!hasFlag(ow, flags::EVENT_GOT_SS_TICKET)) return;
  // From here on the first check returns early, so this change of people is made once.
  // enterCottage repeats the part inside the cottage on each visit.
  setFlag(ow, flags::EVENT_LEFT_TINKERS_HOUSE_AFTER_HELPING);
  hideObject(ow, maps::ROUTE_24, objects::ROUTE24_COOLTRAINER_M1);
  hideObject(ow, maps::TINKERS_HOUSE, objects::TINKERSHOUSE_TINKER1);
  showObject(ow, maps::TINKERS_HOUSE, objects::TINKERSHOUSE_TINKER2);
}

constexpr TalkRow CITY_TALK[] = {{texts::TEXT_TOWN4CITY_RIVAL, CITY_RIVAL}},
                  CITY_TRADE_TALK[] = {{texts::TEXT_TOWN4TRADEHOUSE_OLD_WOMAN, OLD_WOMAN}},
                  COTTAGE_TALK[] = {{texts::TEXT_TINKERSHOUSE_TINKER_KIVVET, halfCreature},
                                    {texts::TEXT_TINKERSHOUSE_TINKER1, TICKET},
                                    {texts::TEXT_TINKERSHOUSE_TINKER2, COLLECTION}};
// enterRoute hangs on the route and not on the cottage, because it has to act after the player has
// left. It ignores where the player came from, so the flags alone decide what it does.
constexpr MapModule TINKER_MAPS[] = {
    {.map = maps::TOWN4_CITY, .talk = CITY_TALK},
    {.map = maps::TOWN4_TRADE_HOUSE, .talk = CITY_TRADE_TALK},
    {.map = maps::TINKERS_HOUSE, .talk = COTTAGE_TALK, .onEnter = enterCottage},
    {.map = maps::ROUTE_25, .onEnter = enterRoute},
};

}  // namespace

std::span<const MapModule> tinkerMaps() { return TINKER_MAPS; }

}  // namespace gen1
