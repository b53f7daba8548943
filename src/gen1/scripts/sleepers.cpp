// Two sleeping creatures that each block a road until the flute wakes them, and the two machines of the safari town.
#include "core/ids/gen1_flags.hpp"
#include "core/ids/gen1_items.hpp"
#include "core/ids/gen1_lines.hpp"
#include "core/ids/gen1_maps.hpp"
#include "core/ids/gen1_objects.hpp"
#include "core/ids/gen1_sounds.hpp"
#include "core/ids/gen1_species.hpp"
#include "gen1/scripts/story.hpp"

namespace gen1 {
namespace {

// What differs between the two roads. The templates below take a reference to one of these
// constants, so a single set of rows serves both, with the texts and ids filled in at compile
// time.
struct Sleeper {
  std::string_view map, object, flag;  // `flag`: the road is free
  std::string_view asleep, wokeUp, beaten;
};
constexpr Sleeper ROUTE_12{maps::ROUTE_12,
                           objects::ROUTE12_SLEEPER,
                           flags::EVENT_BEAT_ROUTE12_SLEEPER,
                           lines::Route12SleeperSleeping,
                           lines::Route12SleeperWokeUp,
                           lines::Route12SleeperCalmedDown};
constexpr Sleeper ROUTE_16{maps::ROUTE_16,
                           objects::ROUTE16_SLEEPER,
                           flags::EVENT_BEAT_ROUTE16_SLEEPER,
                           lines::Route16SleeperSleeping,
                           lines::Route16SleeperWokeUp,
                           lines::Route16SleeperWentBackToTheMountains};

// Talking changes nothing: the creature sleeps on until the flute is played.
template <const Sleeper& S>
constexpr ScriptRow ASLEEP[] = {{"show_text", S.asleep}};
// The creature is hidden before the battle, so the road is already clear when the player is back
// on the map. The flag goes to the battle command and has no row of its own. Only a win shows the
// last text; after another outcome the jump to "end" skips it.
template <const Sleeper& S>
constexpr ScriptRow WAKE[] = {
    {"show_text", S.wokeUp},        {"hide_object", S.map, S.object}, {"static_battle", species::SLEEPER, 30, S.flag},
    {"check_battle_result", "win"}, {"jump_if_false", "end"},         {"show_text", S.beaten},
};
// Read when the player plays the flute.
template <const Sleeper& S>
Value sleeperWake(Game& game) {
  // Puts the constant rows into a new table on each call, together with the object and the flag
  // they belong to, so the reader needs to know neither road.
  return table({{"objName", S.object}, {"beatFlag", S.flag}, {"script", Script(WAKE<S>).toTable(game)}});
}
template <const Sleeper& S>
void enterSleepersRoute(Overworld& ow, const Arrival&) {
  // Hiding is repeated on each arrival for as long as the flag is set, so the road stays free on
  // later visits.
  if (hasFlag(ow, S.flag)) hideObject(ow, S.map, S.object);
}

// The flag row follows the gift, and once it is set a talk leads straight to the explanation. The
// jump to "end" is needed because rows run on past a label: without it the first talk would go on
// into "explain".
constexpr ScriptRow SECRET_HOUSE_GURU[] = {
    {"face_player"},
    {"check_flag", flags::EVENT_GOT_HM03},
    {"jump_if_true", "explain"},
    {"show_text", lines::SafariZoneSecretHouseFishingGuruYouHaveWon},
    {"give_item", items::HM_SURF, 1, false, lines::SafariZoneSecretHouseFishingGuruNoRoom},
    {"show_text", lines::SafariZoneSecretHouseFishingGuruReceivedHm03},
    {"set_flag", flags::EVENT_GOT_HM03},
    {"jump", "end"},
    {"label", "explain"},
    {"show_text", lines::SafariZoneSecretHouseFishingGuruHm03Explanation},
};

// The gift flag is tested before the teeth, so after the trade only the explanation is left.
// Without the teeth, yes and no just lead to different texts, and the next talk starts the same
// way. With them, the teeth are taken before the gift is handed over, and its flag is set last.
// Each branch but the last ends with a jump to "end", or it would run on into the next one.
constexpr ScriptRow WARDEN[] = {
    {"face_player"},
    {"check_flag", flags::EVENT_GOT_HM04},
    {"jump_if_true", "explain"},
    {"check_item", items::GOLD_TEETH},
    {"jump_if_true", "teeth"},
    {"ask", lines::WardensHouseWardenMumble1},
    {"jump_if_false", "no"},
    {"show_text", lines::WardensHouseWardenMumble2},
    {"jump", "end"},
    {"label", "no"},
    {"show_text", lines::WardensHouseWardenMumble3},
    {"jump", "end"},
    {"label", "teeth"},
    {"text_sound", sounds::Get_Item1},
    {"show_text", lines::WardensHouseWardenGaveTheTeeth},
    {"show_text", lines::WardensHouseWardenPoppedInHisTeeth},
    {"take_item", items::GOLD_TEETH, 1},  // makes room for what follows
    {"set_flag", flags::EVENT_GAVE_GOLD_TEETH},
    {"show_text", lines::WardensHouseWardenThanks},
    {"give_item", items::HM_STRENGTH, 1},
    {"show_text", lines::WardensHouseWardenReceivedHm04},
    {"set_flag", flags::EVENT_GOT_HM04},
    {"jump", "end"},
    {"label", "explain"},
    {"show_text", lines::WardensHouseWardenHm04Explanation},
};

constexpr TalkRow TALK_12[] = {{texts::TEXT_ROUTE12_SLEEPER, ASLEEP<ROUTE_12>, true}},
                  TALK_16[] = {{texts::TEXT_ROUTE16_SLEEPER, ASLEEP<ROUTE_16>, true}},
                  GURU_TALK[] = {{texts::TEXT_SAFARIZONESECRETHOUSE_FISHING_GURU, SECRET_HOUSE_GURU}},
                  WARDEN_TALK[] = {{texts::TEXT_WARDENSHOUSE_WARDEN, WARDEN}};
// Both maps use the same entry name, so the waking script can be asked for without knowing which
// of the two roads the player is on.
constexpr MapEntry WAKE_12[] = {{"sleeperWake", sleeperWake<ROUTE_12>}}, WAKE_16[] = {{"sleeperWake", sleeperWake<ROUTE_16>}};
constexpr MapModule SLEEPER_MAPS[] = {
    {.map = maps::ROUTE_12, .talk = TALK_12, .onEnter = enterSleepersRoute<ROUTE_12>, .entries = WAKE_12},
    {.map = maps::ROUTE_16, .talk = TALK_16, .onEnter = enterSleepersRoute<ROUTE_16>, .entries = WAKE_16},
    {.map = maps::SAFARI_ZONE_SECRET_HOUSE, .talk = GURU_TALK},
    {.map = maps::WARDENS_HOUSE, .talk = WARDEN_TALK},
};

}  // namespace

// The span points to a constant array, so it stays valid for the whole run of the program.
std::span<const MapModule> sleeperMaps() { return SLEEPER_MAPS; }

}  // namespace gen1
