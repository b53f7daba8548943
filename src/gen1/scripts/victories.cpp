/*
 * Keeps a constant table of what a win over certain trainers grants, and turns its rows into saved
 * state and battle text. A caller finds the row by trainer class and party, then `apply` records
 * the win once, using the row's own flag as the guard. The machine is not handed over by `apply`,
 * which leaves `gotFlag` alone; `machine` merely names the item. `endText` joins the lines for the
 * battle screen and picks their jingle through `badgeSoundFor`. Rows live as long as the program,
 * so a found pointer stays valid.
 */
#include "gen1/scripts/victories.hpp"

#include "core/ids/gen1_flags.hpp"
#include "core/ids/gen1_items.hpp"
#include "core/ids/gen1_lines.hpp"
#include "core/ids/gen1_maps.hpp"
#include "core/ids/gen1_objects.hpp"
#include "core/ids/gen1_sounds.hpp"
#include "core/ids/gen1_trainers.hpp"
#include "gen1/scripts/commands.hpp"

namespace gen1 {
namespace {

using Labels = std::string_view[];

// In each leader's row the `_BADGE` list becomes `dialogue`, `_PRE` becomes `tmPre` and `_TM`
// becomes `tmDialogue`. The order inside a list is the order in which the lines are shown.
constexpr Labels LEADER1_BADGE = {lines::Town3GymLeader1ReceivedBadge, lines::Town3GymLeader1BadgeInfo},
                 LEADER1_PRE = {lines::Town3GymLeader1WaitTakeThis},
                 LEADER1_TM = {lines::Town3GymLeader1ReceivedTm34, lines::Town3GymLeader1Tm34Explanation};
constexpr Labels LEADER2_BADGE = {lines::Town4GymLeader2ReceivedBadge}, LEADER2_PRE = {lines::Town4GymLeader2BadgeInfo},
                 LEADER2_TM = {lines::Town4GymLeader2ReceivedTm11};
constexpr Labels LEADER3_BADGE = {lines::Town5GymLtLeader3ReceivedBadge}, LEADER3_PRE = {lines::Town5GymLtLeader3BadgeInfo},
                 LEADER3_TM = {lines::Town5GymLtLeader3ReceivedTm24, lines::Town5GymLtLeader3Tm24Explanation};
constexpr Labels LEADER4_BADGE = {lines::Town7GymLeader4ReceivedBadge}, LEADER4_PRE = {lines::Town7GymLeader4BadgeInfo},
                 LEADER4_TM = {lines::Town7GymLeader4ReceivedTm21, lines::Town7GymLeader4Tm21Explanation};
constexpr Labels LEADER5_BADGE = {lines::Town8GymLeader5ReceivedBadge}, LEADER5_PRE = {lines::Town8GymLeader5BadgeInfo},
                 LEADER5_TM = {lines::Town8GymLeader5ReceivedTm06, lines::Town8GymLeader5Tm06Explanation};
constexpr Labels LEADER6_BADGE = {lines::Town9GymLeader6ReceivedBadge}, LEADER6_PRE = {lines::Town9GymLeader6BadgeInfo},
                 LEADER6_TM = {lines::Town9GymLeader6ReceivedTm46, lines::Town9GymLeader6Tm46Explanation};
constexpr Labels LEADER7_BADGE = {lines::Town10GymLeader7ReceivedBadge}, LEADER7_PRE = {lines::Town10GymLeader7BadgeInfo},
                 LEADER7_TM = {lines::Town10GymLeader7ReceivedTm38, lines::Town10GymLeader7Tm38Explanation};
constexpr Labels BOSS_BADGE = {lines::Town2GymBossReceivedBadge}, BOSS_PRE = {lines::Town2GymBossBadgeInfo},
                 BOSS_TM = {lines::Town2GymBossReceivedTm27, lines::Town2GymBossTm27Explanation};
constexpr Labels COMPANY_BOSS = {lines::CorpCo11FBossLostAgain}, DOJO_MASTER = {lines::FightingDojoKarateMasterPrizeOffer};

// Applied together with the badge: this win takes two people off their maps, while the last gym's
// win below brings one in and sets two event flags.
constexpr MapObject LEADER1_HIDES[] = {{maps::TOWN3_CITY, objects::TOWN3CITY_YOUNGSTER}, {maps::ROUTE_22, objects::ROUTE22_RIVAL1}};
constexpr MapObject BOSS_SHOWS[] = {{maps::ROUTE_22, objects::ROUTE22_RIVAL2}};
constexpr Labels BOSS_EVENTS = {flags::EVENT_2ND_ROUTE22_RIVAL_BATTLE, flags::EVENT_ROUTE22_RIVAL_WANTS_BATTLE};

constexpr std::string_view ITEM = sounds::Get_Item1, KEY = sounds::Get_Key_Item;

// Rows without field names depend on the order of the members in `Victory`. Many neighbours are
// string views, so two swapped values would still compile. `OPP_BOSS` has two rows, party 3 for
// the gym and party 2 for the company, so the class alone does not identify a win. An empty `{}`
// before the last sound means no badge sound.
constexpr Victory TABLE[] = {
    {classes::OPP_LEADER1, 1, flags::EVENT_BEAT_LEADER1, items::R1_BADGE_1, "TM34", flags::EVENT_GOT_TM34, lines::Town3GymLeader1Tm34NoRoom,
     flags::EVENT_BEAT_TOWN3_GYM_TRAINER_0, 1, ITEM, ITEM, LEADER1_BADGE, LEADER1_PRE, LEADER1_TM, LEADER1_HIDES},
    {classes::OPP_LEADER2, 1, flags::EVENT_BEAT_LEADER2, items::R1_BADGE_2, "TM11", flags::EVENT_GOT_TM11, lines::Town4GymLeader2Tm11NoRoom,
     flags::EVENT_BEAT_TOWN4_GYM_TRAINER_0, 2, KEY, ITEM, LEADER2_BADGE, LEADER2_PRE, LEADER2_TM},
    {classes::OPP_LT_LEADER3,
     1,
     flags::EVENT_BEAT_LT_LEADER3,
     items::R1_BADGE_3,
     "TM24",
     flags::EVENT_GOT_TM24,
     lines::Town5GymLtLeader3Tm24NoRoom,
     flags::EVENT_BEAT_TOWN5_GYM_TRAINER_0,
     3,
     {},
     KEY,
     LEADER3_BADGE,
     LEADER3_PRE,
     LEADER3_TM},
    {classes::OPP_LEADER4,
     1,
     flags::EVENT_BEAT_LEADER4,
     items::R1_BADGE_4,
     "TM21",
     flags::EVENT_GOT_TM21,
     lines::Town7GymLeader4Tm21NoRoom,
     flags::EVENT_BEAT_TOWN7_GYM_TRAINER_0,
     7,
     {},
     ITEM,
     LEADER4_BADGE,
     LEADER4_PRE,
     LEADER4_TM},
    {classes::OPP_LEADER5,
     1,
     flags::EVENT_BEAT_LEADER5,
     items::R1_BADGE_5,
     "TM06",
     flags::EVENT_GOT_TM06,
     lines::Town8GymLeader5Tm06NoRoom,
     flags::EVENT_BEAT_TOWN8_GYM_TRAINER_0,
     6,
     {},
     KEY,
     LEADER5_BADGE,
     LEADER5_PRE,
     LEADER5_TM},
    {classes::OPP_LEADER6, 1, flags::EVENT_BEAT_LEADER6, items::R1_BADGE_6, "TM46", flags::EVENT_GOT_TM46, lines::Town9GymLeader6Tm46NoRoom,
     flags::EVENT_BEAT_TOWN9_GYM_TRAINER_0, 7, KEY, ITEM, LEADER6_BADGE, LEADER6_PRE, LEADER6_TM},
    {classes::OPP_LEADER7, 1, flags::EVENT_BEAT_LEADER7, items::R1_BADGE_7, "TM38", flags::EVENT_GOT_TM38,
     lines::Town10GymLeader7Tm38NoRoom, flags::EVENT_BEAT_TOWN10_GYM_TRAINER_0, 7, KEY, ITEM, LEADER7_BADGE, LEADER7_PRE, LEADER7_TM},
    {classes::OPP_BOSS,
     3,
     flags::EVENT_BEAT_BOSS,
     items::R1_BADGE_8,
     "TM27",
     flags::EVENT_GOT_TM27,
     lines::Town2GymBossTm27NoRoom,
     flags::EVENT_BEAT_TOWN2_GYM_TRAINER_0,
     8,
     ITEM,
     ITEM,
     BOSS_BADGE,
     BOSS_PRE,
     BOSS_TM,
     {},
     BOSS_SHOWS,
     BOSS_EVENTS},
    {.trainerClass = classes::OPP_BOSS, .party = 2, .flag = flags::EVENT_BEAT_CORP_CO_BOSS, .dialogue = COMPANY_BOSS},
    {.trainerClass = classes::OPP_BLACKBELT,
     .party = 1,
     .flag = flags::EVENT_BEAT_KARATE_MASTER,
     .retired = flags::EVENT_BEAT_FIGHTING_DOJO_TRAINER_0,
     .retiredCount = 4,
     .dialogue = DOJO_MASTER},
    {.trainerClass = classes::OPP_ELITE1, .party = 1, .flag = flags::EVENT_BEAT_ELITE1S_ROOM_TRAINER_0},
    {.trainerClass = classes::OPP_ELITE2, .party = 1, .flag = flags::EVENT_BEAT_ELITE2S_ROOM_TRAINER_0},
    {.trainerClass = classes::OPP_ELITE3, .party = 1, .flag = flags::EVENT_BEAT_ELITE3S_ROOM_TRAINER_0},
    {.trainerClass = classes::OPP_ELITE4, .party = 1, .flag = flags::EVENT_BEAT_ELITE4},
};

// On the battle screen these names mean other sounds than on the map.
constexpr std::pair<std::string_view, std::string_view> BADGE_SOUNDS[] = {{sounds::Get_Item1, sounds::Level_Up},
                                                                          {sounds::Get_Key_Item, sounds::Ball_Poof}};

// Counts the non-empty pieces between form feeds: "A\fB" gives 2, while "A\f" gives 1 and an empty
// text 0. When no further form feed is found, `std::min` turns `npos` into the text's size, and
// `at` then steps past the end and stops the loop.
int pages(std::string_view text) {
  int count = 0;
  for (size_t at = 0; at <= text.size();) {
    size_t end = std::min(text.find('\f', at), text.size());
    count += end > at;
    at = end + 1;
  }
  return count;
}

}  // namespace

// A party number below 1 is looked up as 1, so 0 finds the same row as 1.
const Victory* Victories::find(std::string_view trainerClass, int party) {
  for (const Victory& row : TABLE)
    if (row.trainerClass == trainerClass && row.party == std::max(party, 1)) return &row;
  return nullptr;
}

bool Victories::apply(Overworld& ow, const Victory& victory) {
  Table& flags = ow.game.save->child("flags");
  // This check comes before any change, so a repeated win cannot hide or show people again.
  if (flags.get(victory.flag).truthy()) return false;
  flags.set(victory.flag, true);
  if (!victory.badge.empty()) ow.game.save->child("inventory").set(victory.badge, 1);
  std::string retired(victory.retired);
  for (int i = 0; i < victory.retiredCount; ++i) {
    // Just the last character is replaced, so the name must end in one digit and the count may not
    // pass 10. With `EVENT_BEAT_TOWN4_GYM_TRAINER_0` and a count of 2, the flags ending in 0 and 1
    // are set. Rows without such trainers have count 0, which keeps `back()` from being called on
    // an empty string.
    retired.back() = char('0' + i);
    flags.set(std::string_view(retired), true);
  }
  for (std::string_view event : victory.events) flags.set(event, true);
  for (const MapObject& gone : victory.hide) hideObject(ow, gone.map, gone.object);
  for (const MapObject& come : victory.show) showObject(ow, come.map, come.object);
  return true;
}

std::string_view Victories::badgeSoundFor(const Game& game, const Victory& victory) {
  // In this edition the second badge has no jingle in battle, whatever sound its row names.
  if (victory.badge == items::R1_BADGE_2 && game.services.versions.get() == "vessik") return {};
  // The row names the sound as the map plays it: `Get_Key_Item` becomes `Ball_Poof` here. A name
  // without a pair, or an empty one, is returned unchanged.
  for (auto [map, battle] : BADGE_SOUNDS)
    if (victory.badgeSound == map) return battle;
  return victory.badgeSound;
}

std::string Victories::machine(const Game& game, const Victory& victory) {
  return victory.machine.empty() ? std::string() : itemCalled(game, victory.machine);
}

Victories::EndText Victories::endText(const Game& game, const Victory& victory) {
  EndText made;
  for (std::string_view label : victory.dialogue) {
    Value line = game.dataset["text"][label];
    if (line.text().empty()) continue;
    // Taken from the first line that has text, so it is the number, from 1, of that line's last
    // page. If the first line has two pages and the next has one, the joined text has three and
    // `jinglePage` is 2.
    if (made.jinglePage == 0) made.jinglePage = pages(line.text());
    if (!made.text.empty()) made.text += '\f';
    made.text += line.text();
  }
  if (!made.text.empty()) made.jingle = badgeSoundFor(game, victory);
  // Without a jingle the page goes back to 0, so a page number always comes with a sound.
  if (made.jingle.empty()) made.jinglePage = 0;
  return made;
}

}  // namespace gen1
