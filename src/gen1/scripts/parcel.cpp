// The first errand: the clerk's parcel, the old man on the second town's north path, the rival's sister and her map.
#include "core/ids/gen1_flags.hpp"
#include "core/ids/gen1_items.hpp"
#include "core/ids/gen1_lines.hpp"
#include "core/ids/gen1_maps.hpp"
#include "core/ids/gen1_objects.hpp"
#include "gen1/scripts/story.hpp"

namespace gen1 {
namespace {

// --- the mart

constexpr ScriptRow CALL_AND_HAND_OVER[] = {
    {"show_text", lines::Town2MartClerkCallOut},
    {"move_player", "up", 2},
    {"move_player", "left", 1},
    {"give_item", items::MENTORS_PARCEL, 1, lines::Town2MartClerkParcelQuest},
    {"set_flag", flags::EVENT_GOT_MENTORS_PARCEL},
};

// The flags are tested from the last stage of the errand back to the first, so the furthest
// progress decides. A delivered parcel or a missing starter leads to the shop, and a parcel still
// on its way leads to the greeting. Only with the starter and neither parcel flag do the rows fall
// through to the handover. The flag set there sends the next talk to "greet", so the parcel is not
// given twice.
constexpr ScriptRow PARCEL_CLERK[] = {
    {"check_flag", flags::EVENT_MENTOR_GOT_PARCEL},
    {"jump_if_true", "shop"},
    {"check_flag", flags::EVENT_GOT_MENTORS_PARCEL},
    {"jump_if_true", "greet"},
    {"check_flag", flags::EVENT_GOT_STARTER},
    {"jump_if_false", "shop"},
    {"show_text", lines::Town2MartClerkCallOut},
    {"give_item", items::MENTORS_PARCEL, 1, lines::Town2MartClerkParcelQuest},
    {"set_flag", flags::EVENT_GOT_MENTORS_PARCEL},
    {"jump", "end"},
    {"label", "greet"},
    {"show_text", lines::Town2MartClerkGreetTheMentor},
    {"jump", "end"},
    {"label", "shop"},
    {"open_mart", texts::TEXT_TOWN2MART_CLERK},
};

// --- the second town

constexpr ScriptRow SLEEPY_OLD_MAN[] = {
    {"show_text", lines::Town2CityOldManSleepyPrivateProperty},
    {"move_player", "down", 1},
};

// The jump tests the answer to the question just asked: yes gets the brush-off and ends, no leads
// to the explanation, the demo and the closing advice. "end" has no label row in these scripts;
// jumping to it finishes the script.
constexpr ScriptRow OLD_MAN[] = {
    {"face_player"},
    {"ask", lines::Town2CityOldManHurry},
    {"jump_if_false", "explain"},
    {"show_text", lines::Town2CityOldManBrushOff},
    {"jump", "end"},
    {"label", "explain"},
    {"show_text", lines::Town2CityOldManExplainCatching},
    {"old_man_demo"},
    {"show_text", lines::Town2CityOldManWeakenTheTarget},
};

// The mentor swaps the old man's two objects when he hands out the KIVDEX; a save from a cartridge has only the flag for it.
void enterParcelTown(Overworld& ow, const Arrival&) {
  if (!hasFlag(ow, flags::EVENT_GOT_KIVDEX)) return;
  // Both calls run on every entry once the flag is set, so it makes no difference whether the swap
  // was made before.
  hideObject(ow, maps::TOWN2_CITY, objects::TOWN2CITY_OLD_MAN_SLEEPY);
  showObject(ow, maps::TOWN2_CITY, objects::TOWN2CITY_OLD_MAN);
}

// --- the rival's house, and the scientist in the house behind the forest

constexpr ScriptRow SISTER[] = {
    {"face_player"},
    {"check_flag", flags::EVENT_GOT_TOWN_MAP},
    {"jump_if_true", "use"},
    {"check_flag", flags::EVENT_GOT_KIVDEX},
    {"jump_if_false", "lab"},
    {"show_text", lines::SemmetsHouseSister1Offer},
    {"give_item", items::TOWN_MAP, 1, false, lines::SemmetsHouseSister1BagFull},
    {"hide_object", maps::SEMMETS_HOUSE, objects::SEMMETSHOUSE_TOWN_MAP},
    {"show_text", lines::SemmetsHouseSister1ReceivedMap},
    {"set_flag", flags::EVENT_GOT_TOWN_MAP},
    {"jump", "end"},
    {"label", "use"},
    {"show_text", lines::SemmetsHouseSister1UseTheMap},
    {"jump", "end"},
    {"label", "lab"},
    {"show_text", lines::SemmetsHouseSister1RivalIsAtTheLab},
};

constexpr ScriptRow SCIENTIST[] = {{"face_player"}, {"show_text", lines::Route2TradeHouseScientist}};

constexpr TalkRow MART_TALK[] = {{texts::TEXT_TOWN2MART_CLERK, PARCEL_CLERK}},
                  PARCEL_TOWN_TALK[] = {{texts::TEXT_TOWN2CITY_OLD_MAN_SLEEPY, SLEEPY_OLD_MAN}, {texts::TEXT_TOWN2CITY_OLD_MAN, OLD_MAN}},
                  SISTER_TALK[] = {{texts::TEXT_SEMMETSHOUSE_SISTER1, SISTER}},
                  ROUTE_TRADE_TALK[] = {{texts::TEXT_ROUTE2TRADEHOUSE_SCIENTIST, SCIENTIST}};

// enterTownTwoMart and townTwoNorthPath are defined further down, outside the unnamed namespace,
// so other scripts can call them too. Their signatures must keep matching the hooks they fill
// here.
constexpr MapModule PARCEL_MAPS[] = {
    {.map = maps::TOWN2_MART, .talk = MART_TALK, .onEnter = enterTownTwoMart},
    {.map = maps::TOWN2_CITY, .talk = PARCEL_TOWN_TALK, .onEnter = enterParcelTown, .onStep = townTwoNorthPath},
    {.map = maps::SEMMETS_HOUSE,
     .talk = SISTER_TALK,
     .onEnter = [](Overworld& ow, const Arrival&) { setFlag(ow, flags::EVENT_ENTERED_SEMMETS_HOUSE); }},
    {.map = maps::ROUTE_2_TRADE_HOUSE, .talk = ROUTE_TRADE_TALK},
};

}  // namespace

void enterTownTwoMart(Overworld& ow, const Arrival&) {
  // These are the same three conditions that PARCEL_CLERK tests, so walking in and talking to the
  // clerk agree on when the parcel is due; change them together. With the starter and no parcel
  // flag the handover is queued. It then sets EVENT_GOT_MENTORS_PARCEL, and the next entry returns
  // here.
  if (hasFlag(ow, flags::EVENT_MENTOR_GOT_PARCEL) || hasFlag(ow, flags::EVENT_GOT_MENTORS_PARCEL) || !hasFlag(ow, flags::EVENT_GOT_STARTER))
    return;
  ow.queueScript(CALL_AND_HAND_OVER);
}

bool townTwoNorthPath(Overworld& ow, int x, int y) {
  // Only the cell (19, 9) is blocked, and only until the KIVDEX is there. The script moves the
  // player one cell down, off this cell, so each new attempt to pass starts it again. A script
  // already under way is not interrupted.
  if (hasFlag(ow, flags::EVENT_GOT_KIVDEX) || x != 19 || y != 9 || ow.runner->isRunning()) return false;
  ow.runner->run(SLEEPY_OLD_MAN);
  // True reports that the step has started a script; false means that nothing happened here.
  return true;
}

// The span points into a constexpr array with static storage, so it stays valid after the return.
std::span<const MapModule> parcelMaps() { return PARCEL_MAPS; }

}  // namespace gen1
