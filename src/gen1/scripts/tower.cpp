// The tower of graves: the rival on the second floor, the gang and their captive at the top, and the freed caretaker's gift.
#include "core/ids/gen1_flags.hpp"
#include "core/ids/gen1_items.hpp"
#include "core/ids/gen1_lines.hpp"
#include "core/ids/gen1_maps.hpp"
#include "core/ids/gen1_objects.hpp"
#include "core/ids/gen1_sounds.hpp"
#include "core/ids/gen1_trainers.hpp"
#include "gen1/scripts/story.hpp"

namespace gen1 {
namespace {

// --- the rival; his way out depends on where the player met him

std::vector<ScriptRow> rivalRows(int column) {
  // Both ways out lead 4 right and 4 down. Column 15 takes "down 2 right 4 down 2"; any other
  // column starts with a step to the right. The rival's song plays during the walk, and the map's
  // own music returns once he is hidden. If the battle row reports false, the rows end before the
  // flag is set and he stays.
  return {
      {"face_player"},
      {"check_flag", flags::EVENT_BEAT_KIVVET_TOWER_RIVAL},
      {"jump_if_true", "beaten"},
      {"show_text", lines::KivvetTower2FRivalWhatBringsYouHere},
      {"save_end_battle_text", lines::KivvetTower2FRivalDefeated},
      {"rival_battle", classes::OPP_RIVAL2, 4},
      {"jump_if_false", "end"},
      {"set_flag", flags::EVENT_BEAT_KIVVET_TOWER_RIVAL},
      {"show_text", lines::KivvetTower2FRivalHowIsYourDex},
      {"play_music", songs::Music_MeetRival, rivalStart},
      {"walk_npc", 1, column == 15 ? "down 2 right 4 down 2" : "right 1 down 2 right 1 down 2 right 2"},
      {"hide_object", maps::KIVVET_TOWER_2F, objects::KIVVETTOWER2F_RIVAL},
      {"play_default_music"},
      {"jump", "end"},
      {"label", "beaten"},
      {"show_text", lines::KivvetTower2FRivalHowIsYourDex},
  };
}

bool meetRival(Overworld& ow, int x, int y) {
  // The two cells touch 14, 5 from the right and from below. Facing left from 15, 5 or up from 14,
  // 6 therefore looks at the same cell.
  bool first = x == 15 && y == 5, second = x == 14 && y == 6;
  Ref<Actor> rival = ow.npcByIndex(1);
  // A running script must not be cut off by a second one, and the rows need the rival as their
  // person, so without him nothing starts.
  if (hasFlag(ow, flags::EVENT_BEAT_KIVVET_TOWER_RIVAL) || !(first || second) || ow.runner->isRunning() || !rival) return false;
  ow.player->facing = first ? "left" : "up";
  playSong(ow.game, songs::Music_MeetRival);
  ow.runner->run(rivalRows(x), {.npc = rival});
  return true;
}

void enterSecondFloor(Overworld& ow, const Arrival&) {
  // The flag is set some rows before the rival is hidden, so arrival goes by the flag and not by
  // whether those rows ran to their end.
  if (hasFlag(ow, flags::EVENT_BEAT_KIVVET_TOWER_RIVAL)) hideObject(ow, maps::KIVVET_TOWER_2F, objects::KIVVETTOWER2F_RIVAL);
}

// --- the gang at the top; each member walks to the stairs, around the player if he is in the way

struct Guard {
  // Used by the walk row and matched with WayOut::guard; the object's name finds the person and
  // hides him.
  int index;
  std::string_view object, beaten, text;
};
constexpr Guard GUARDS[] = {
    {1, objects::KIVVETTOWER7F_GANG1, flags::EVENT_BEAT_KIVVETTOWER_7_TRAINER_0, lines::KivvetTower7FGang1AfterBattle},
    {2, objects::KIVVETTOWER7F_GANG2, flags::EVENT_BEAT_KIVVETTOWER_7_TRAINER_1, lines::KivvetTower7FGang2AfterBattle},
    {3, objects::KIVVETTOWER7F_GANG3, flags::EVENT_BEAT_KIVVETTOWER_7_TRAINER_2, lines::KivvetTower7FGang3AfterBattle},
};
struct WayOut {
  int guard, x, y;  // the player's cell
  std::string_view route;
};
constexpr std::string_view STRAIGHT = "down 5";  // also from any other cell
// With the player at 9, 12, guard 1 goes right 1, down 5, left 1 and ends five cells below his
// start, as on the straight way. Not all detours keep the column: from 10, 11 he ends one cell
// further right.
constexpr WayOut WAYS_OUT[] = {
    {1, 9, 12, "right 1 down 5 left 1"}, {1, 10, 11, "down 1 right 1 down 4"}, {2, 12, 10, "left 1 down 6"},
    {2, 11, 9, "down 3 left 1 down 2"},  {3, 9, 8, "right 1 down 6"},
};

void enterTop(Overworld& ow, const Arrival&) {
  // Goes by the battle flags, so a guard who was beaten but had not yet walked off is gone on the
  // next arrival.
  for (const Guard& guard : GUARDS)
    if (hasFlag(ow, guard.beaten)) hideObject(ow, maps::KIVVET_TOWER_7F, guard.object);
  if (hasFlag(ow, flags::EVENT_RESCUED_MR_CARETAKER)) hideObject(ow, maps::KIVVET_TOWER_7F, objects::KIVVETTOWER7F_MR_CARETAKER);
}

// Sends off one guard for each victory: the first in the table who is beaten and still present.
// This relies on npcByName finding nobody for a hidden guard; otherwise the first one beaten would
// be chosen again after the next battle.
void towerGuardLeaves(Overworld& ow) {
  if (ow.runner->isRunning()) return;
  for (const Guard& guard : GUARDS) {
    Ref<Actor> npc = ow.npcByName(guard.object);
    if (!npc || !hasFlag(ow, guard.beaten)) continue;
    std::string_view route = STRAIGHT;
    // The player's cell at this moment picks the detour. With guard 3 and the player at 9, 8 it is
    // "right 1 down 6"; without a matching row the straight way stays.
    for (const WayOut& way : WAYS_OUT)
      if (way.guard == guard.index && way.x == ow.player->cellX && way.y == ow.player->cellY) route = way.route;
    // The guard is hidden after his walk, so that he is seen going to the stairs.
    std::vector<ScriptRow> rows{
        {"show_text", guard.text}, {"walk_npc", guard.index, route}, {"hide_object", maps::KIVVET_TOWER_7F, guard.object}};
    return ow.queueScript(std::move(rows), {.npc = npc});
  }
}

// The warp comes last: the flags are set and the people moved before the player arrives, so
// enterHouse already finds the rescue flag.
constexpr ScriptRow RESCUE[] = {
    {"face_player"},
    {"show_text", lines::KivvetTower7FMrCaretakerRescue},
    {"set_flag", flags::EVENT_RESCUED_MR_CARETAKER},
    {"set_flag", flags::EVENT_RESCUED_MR_CARETAKER_2},
    {"show_object", maps::MR_CARETAKERS_HOUSE, objects::MRCARETAKERSHOUSE_MR_CARETAKER},
    {"hide_object", maps::TOWN9_CITY, objects::TOWN9CITY_GANG8},
    {"show_object", maps::TOWN9_CITY, objects::TOWN9CITY_GANG9},
    {"hide_object", maps::KIVVET_TOWER_7F, objects::KIVVETTOWER7F_MR_CARETAKER},
    {"warp", maps::MR_CARETAKERS_HOUSE, 3, 7, "up"},
};

// --- the caretaker's house

void enterHouse(Overworld& ow, const Arrival&) {
  if (hasFlag(ow, flags::EVENT_RESCUED_MR_CARETAKER)) showObject(ow, maps::MR_CARETAKERS_HOUSE, objects::MRCARETAKERSHOUSE_MR_CARETAKER);
}

// The flute's flag is checked before the rescue, because the rescue flag stays set after the gift.
// The other way round, a later talk would offer the flute again. Before the rescue he just talks
// about the dex.
constexpr ScriptRow TOWER_CARETAKER[] = {
    {"face_player"},
    {"check_flag", flags::EVENT_GOT_KIV_FLUTE},
    {"jump_if_true", "helped"},
    {"check_flag", flags::EVENT_RESCUED_MR_CARETAKER},
    {"jump_if_false", "dex"},
    {"show_text", lines::MrCaretakersHouseMrCaretakerThisMayHelp},
    {"give_item", items::KIV_FLUTE, 1, false, lines::MrCaretakersHouseMrCaretakerNoRoom},
    {"show_text", lines::MrCaretakersHouseMrCaretakerReceivedFlute},
    {"set_flag", flags::EVENT_GOT_KIV_FLUTE},
    {"show_text", lines::MrCaretakersHouseMrCaretakerFluteExplanation},
    {"jump", "end"},
    {"label", "helped"},
    {"show_text", lines::MrCaretakersHouseMrCaretakerHasMyFluteHelped},
    {"jump", "end"},
    {"label", "dex"},
    {"show_text", lines::MrCaretakersHouseMrCaretakerAboutTheDex},
};

// The rows are built when the talk starts, since the way out depends on the player's column at
// that time. They contain a battle and so run as a script of their own.
constexpr TalkRow TOWER_RIVAL_TALK[] = {{texts::TEXT_KIVVETTOWER2F_RIVAL,
                                         [](Scene&scene) { continueWith(scene, rivalRows(scene.ow.player->cellX)); }}},
                  TOP_TALK[] = {{texts::TEXT_KIVVETTOWER7F_MR_CARETAKER, RESCUE}},
                  CARETAKER_TALK[] = {{texts::TEXT_MRCARETAKERSHOUSE_MR_CARETAKER, TOWER_CARETAKER}};
// The top floor alone has a victory handler, which makes each beaten guard leave without another
// talk.
constexpr MapModule TOWER_MAPS[] = {
    {.map = maps::KIVVET_TOWER_2F, .talk = TOWER_RIVAL_TALK, .onEnter = enterSecondFloor, .onStep = meetRival},
    {.map = maps::KIVVET_TOWER_7F, .talk = TOP_TALK, .onEnter = enterTop, .onVictory = towerGuardLeaves},
    {.map = maps::MR_CARETAKERS_HOUSE, .talk = CARETAKER_TALK, .onEnter = enterHouse},
};

}  // namespace

std::span<const MapModule> towerMaps() { return TOWER_MAPS; }

}  // namespace gen1
