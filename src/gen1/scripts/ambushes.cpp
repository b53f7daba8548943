// The rival's meetings with the player on the way, and the thief who took a machine.
#include "core/ids/gen1_flags.hpp"
#include "core/ids/gen1_items.hpp"
#include "core/ids/gen1_lines.hpp"
#include "core/ids/gen1_maps.hpp"
#include "core/ids/gen1_objects.hpp"
#include "core/ids/gen1_sounds.hpp"
#include "core/ids/gen1_trainers.hpp"
#include "gen1/scripts/story.hpp"
#include "sound/music.hpp"

namespace gen1 {
namespace {

using Rows = std::vector<ScriptRow>;

// Starts a meeting and tells the caller whether it did. The check for a running script comes
// first, so a refused start changes neither the player's facing nor the music.
bool ambush(Overworld& ow, Rows rows, std::string_view facing = {}, std::optional<int> tempo = {}) {
  if (ow.runner->isRunning()) return false;
  if (!facing.empty()) ow.player->facing = facing;
  if (ow.game.music) ow.game.music->play(ow.game.data, songs::Music_MeetRival, true, {.tempo = tempo});
  // The script goes on after this call has returned, so the rows are moved into the runner rather
  // than lent to it.
  ow.runner->run(std::move(rows));
  return true;
}

// Every meeting runs the same way: the rival talks, fights, talks again and leaves.
struct Meeting {
  // The texts are views that must outlast the script; the meetings here fill them from constants
  // and literals.
  std::string_view map, object;
  // The number by which the rows address the rival on the map. It must mean the same person as
  // `object`, which is the name used to show and hide him.
  int index;
  std::string_view defeated, after, flag, rival;
  int base;
  // Where the script jumps after a lost battle. With "end" the remaining rows are skipped, hiding
  // included; another name becomes a label just before the hiding.
  std::string_view wayOut, afterLoss = "end";
  RowArgument::Make song = rivalStart;
};
// Adds the common second half to the rows that brought the rival here. After a win the flag is set
// before he talks and walks off; after a loss it stays unset, so the meeting can happen again.
void fight(Rows& rows, const Meeting& m) {
  rows.insert(rows.end(), {
                              {"save_end_battle_text", m.defeated},
                              {"rival_battle", m.rival, m.base},
                              {"jump_if_false", m.afterLoss},
                              {"set_flag", m.flag},
                              {"show_text", m.after},
                              {"play_music", songs::Music_MeetRival, m.song},
                              {"walk_npc", m.index, m.wayOut},
                              {"play_default_music"},
                          });
  if (m.afterLoss != "end") rows.push_back({"label", m.afterLoss});
  // Must stay the last row: the label added above it lets a lost battle reach the hiding too.
  rows.push_back({"hide_object", m.map, m.object});
}

// --- the road west of the second town: before the first badge, and after the eighth

Value slowly(Game&) { return table({{"start", "rival"}, {"tempo", 100}}); }

bool westRoute(Overworld& ow, int x, int y) {
  // The road is two cells high here, and both are watched so that the player can't walk past.
  if (x != 29 || (y != 4 && y != 5)) return false;
  const bool above = y == 4;
  // Open from getting the KIVDEX until the first leader is beaten. If both meetings are possible,
  // the first one goes ahead.
  bool first = hasFlag(ow, flags::EVENT_GOT_KIVDEX) && !hasFlag(ow, flags::EVENT_BEAT_LEADER1) &&
               !hasFlag(ow, flags::EVENT_BEAT_ROUTE22_RIVAL_1ST_BATTLE);
  bool second = hasFlag(ow, flags::EVENT_BEAT_BOSS) && !hasFlag(ow, flags::EVENT_BEAT_ROUTE22_RIVAL_2ND_BATTLE);
  if (!first && !second) return false;
  // Also the rival's number on the map, which is why it equals the `index` in the meeting below.
  const int visit = first ? 1 : 2;
  // The ways out start where the rival stood to talk and end on one cell. First visit: from (29,5)
  // right 2 down 5, or from (28,5) up 1 right 3 down 6 around the player, both reach (31,10).
  // Second visit: both reach (25,5).
  Meeting meeting = first ? Meeting{maps::ROUTE_22,
                                    objects::ROUTE22_RIVAL1,
                                    1,
                                    lines::Route22Rival1Defeated,
                                    lines::Route22Rival1AfterBattle,
                                    flags::EVENT_BEAT_ROUTE22_RIVAL_1ST_BATTLE,
                                    classes::OPP_RIVAL1,
                                    4,
                                    above ? "right 2 down 5" : "up 1 right 3 down 6"}
                          : Meeting{maps::ROUTE_22,
                                    objects::ROUTE22_RIVAL2,
                                    2,
                                    lines::Route22Rival2Defeated,
                                    lines::Route22Rival2AfterBattle,
                                    flags::EVENT_BEAT_ROUTE22_RIVAL_2ND_BATTLE,
                                    classes::OPP_RIVAL2,
                                    10,
                                    above ? "left 4" : "left 3"};
  // Gives the song after the battle the same tempo of 100 that `ambush` gets for the song before
  // it.
  if (second && !first) meeting.song = slowly;
  // With the player at (29,4) the rival stops below at (29,5) and they face down and up; with the
  // player at (29,5) he stops to the left at (28,5) and they face left and right.
  Rows rows{
      {"show_object", maps::ROUTE_22, meeting.object},
      {"move_npc_to", visit, above ? 29 : 28, 5},
      {"face_player_dir", above ? "down" : "left"},
      {"face_object", visit, above ? "up" : "right"},
      {"show_text", first ? lines::Route22Rival1BeforeBattle : lines::Route22Rival2BeforeBattle},
  };
  fight(rows, meeting);
  return ambush(ow, std::move(rows), "left", first ? std::nullopt : std::optional(100));
}

// --- the fourth town: its bridge, and the thief behind the burgled house

constexpr ScriptRow THIEF[] = {
    {"face_player"},
    {"check_flag", flags::EVENT_GOT_TM28},
    {"jump_if_true", "leave"},
    {"check_flag", flags::EVENT_BEAT_TOWN4_GANG_THIEF},
    {"jump_if_true", "return"},
    {"show_text", lines::Town4CityGangChallenge},
    {"save_end_battle_text", lines::Town4CityGangGiveUp},
    {"start_battle", "trainer", classes::OPP_GANG, 5},
    {"jump_if_false", "end"},
    {"label", "return"},
    {"show_text", lines::Town4CityGangReturnTheTm},
    {"set_flag", flags::EVENT_BEAT_TOWN4_GANG_THIEF},
    {"give_item", items::TM_DIG, 1, false, lines::Town4CityGangNoRoom},
    {"set_flag", flags::EVENT_GOT_TM28},
    {"show_text", lines::Town4CityGangReceivedTm28},
    {"show_text", lines::Town4CityGangBetterGetMoving},
    {"label", "leave"},
    {"fade", "out"},
    // The way through the burgled house joins both halves of the town.
    {"show_object", maps::TOWN4_CITY, objects::TOWN4CITY_GUARD1},
    {"hide_object", maps::TOWN4_CITY, objects::TOWN4CITY_GUARD2},
    {"hide_object", maps::TOWN4_CITY, objects::TOWN4CITY_GANG},
    {"fade", "in"},
};

// Two separate events share this map's steps: the thief in column 30, and the rival on row 6. The
// thief's part returns by itself when its cell matches.
bool townFour(Overworld& ow, int x, int y) {
  if (!hasFlag(ow, flags::EVENT_BEAT_TOWN4_GANG_THIEF) && x == 30 && (y == 7 || y == 9)) {
    Ref<Actor> thief = ow.npcByIndex(2);
    if (ow.runner->isRunning() || !thief) return false;
    // The watched cells are rows 7 and 9, so the player turns toward row 8 between them.
    ow.player->facing = y < 8 ? "down" : "up";
    // Run directly instead of through `ambush`, so the rival's song does not start. The thief is
    // passed along as the person the script is about.
    ow.runner->run(THIEF, {.npc = thief});
    return true;
  }
  if (hasFlag(ow, flags::EVENT_BEAT_TOWN4_RIVAL) || y != 6 || (x != 20 && x != 21)) return false;
  // He is put down at row 2 in the player's column and walks 3 down to row 5, directly above the
  // player on row 6.
  Rows rows{
      {"show_object", maps::TOWN4_CITY, objects::TOWN4CITY_RIVAL},
      {"place_npc", 1, x, 2, "down"},
      {"walk_npc", 1, "down 3"},
      {"face_object", 1, "down"},
      {"show_text", lines::Town4CityRivalBeforeBattle},
  };
  // The way out first steps aside into the other column, as the player stands right below. "leave"
  // has him hidden after a lost battle as well, though the flag stays unset.
  fight(rows, {maps::TOWN4_CITY, objects::TOWN4CITY_RIVAL, 1, lines::Town4CityRivalDefeated, lines::Town4CityRivalVisitedTheTinker,
               flags::EVENT_BEAT_TOWN4_RIVAL, classes::OPP_RIVAL1, 7, x == 20 ? "right 1 down 6" : "left 1 down 6", "leave"});
  return ambush(ow, std::move(rows), "up");
}

// Checked on each arrival, so the guard goes the first time the player enters after beating the
// champion.
void enterTownFour(Overworld& ow, const Arrival&) {
  if (hasFlag(ow, flags::EVENT_BEAT_CHAMPION_RIVAL)) hideObject(ow, maps::TOWN4_CITY, objects::TOWN4CITY_CAVE_GUARD);
}

// --- the company's seventh floor, the ship's second

bool company(Overworld& ow, int x, int y) {
  if (hasFlag(ow, flags::EVENT_BEAT_CORP_CO_RIVAL) || x != 3 || (y != 2 && y != 3)) return false;
  // He stops one cell below the player, at (3,3) or (3,4), which is why `ambush` turns the player
  // down.
  Rows rows{
      {"show_object", maps::CORP_CO_7F, objects::CORPCO7F_RIVAL},
      {"show_text", lines::CorpCo7FRivalFirst},
      {"move_npc_to", 9, 3, y + 1},
      {"face_object", 9, "up"},
      {"show_text", lines::CorpCo7FRivalWaitedHere},
  };
  // Both ways end at (5,3). From (3,4) the rival goes left, up and across row 2, because the
  // player on (3,3) blocks the direct way.
  fight(rows, {maps::CORP_CO_7F, objects::CORPCO7F_RIVAL, 9, lines::CorpCo7FRivalDefeated, lines::CorpCo7FRivalGoodLuck,
               flags::EVENT_BEAT_CORP_CO_RIVAL, classes::OPP_RIVAL2, 7, y == 2 ? "right 2" : "left 1 up 2 right 3 down 1"});
  return ambush(ow, std::move(rows), "down");
}

bool ship(Overworld& ow, int x, int y) {
  if (hasFlag(ow, flags::EVENT_BEAT_SHIP_RIVAL) || y != 8 || (x != 36 && x != 37)) return false;
  const bool left = x == 36;
  Rows rows{
      {"show_object", maps::SHIP_2F, objects::SHIP2F_RIVAL},
      {"move_npc_to", 2, 36, left ? 7 : 8},
      {"face_object", 2, left ? "down" : "right"},
  };
  // At column 37 the rival stands beside the player at (36,8), so the player has to turn. At
  // column 36 he stands above, and the player's facing is left as it is.
  if (!left) rows.push_back({"face_player_dir", "left"});
  rows.push_back({"show_text", lines::Ship2FRivalBeforeBattle});
  fight(rows, {maps::SHIP_2F, objects::SHIP2F_RIVAL, 2, lines::Ship2FRivalDefeated, lines::Ship2FRivalAfterBattle,
               flags::EVENT_BEAT_SHIP_RIVAL, classes::OPP_RIVAL2, 1, left ? "right 1 down 5" : "down 4"});
  return ambush(ow, std::move(rows));
}

// Talking runs the same script as stepping near. Once the thief is beaten the step no longer
// starts it, so this row is how a player still without the machine gets it; the script then jumps
// past the battle to "return".
constexpr TalkRow THIEF_TALK[] = {{texts::TEXT_TOWN4CITY_GANG, THIEF}};
constexpr MapModule AMBUSH_MAPS[] = {
    {.map = maps::ROUTE_22, .onStep = westRoute},
    {.map = maps::TOWN4_CITY, .talk = THIEF_TALK, .onEnter = enterTownFour, .onStep = townFour},
    {.map = maps::CORP_CO_7F, .onStep = company},
    {.map = maps::SHIP_2F, .onStep = ship},
};

}  // namespace

std::span<const MapModule> ambushMaps() { return AMBUSH_MAPS; }

}  // namespace gen1
