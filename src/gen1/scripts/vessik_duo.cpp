// The third edition's duo: four times the two recite their motto, fight together and vanish.
#include "core/ids/gen1_flags.hpp"
#include "core/ids/gen1_lines.hpp"
#include "core/ids/gen1_maps.hpp"
#include "core/ids/gen1_objects.hpp"
#include "core/ids/gen1_sounds.hpp"
#include "core/ids/gen1_trainers.hpp"
#include "gen1/scripts/story.hpp"

namespace gen1 {
namespace {

struct Member {
  int index;
  std::string_view object;
};
// Tells duoAmbush where to put the rows that show the two: ahead of the motto or after it. Always
// adds no such rows, so those two have to be on the map already.
enum class Shown { BeforeMotto, AfterMotto, Always };
// One ambush as data. The code tells the sites apart by address, so a site must be passed on by
// reference; a copy would match none of the special cases.
struct Site {
  std::string_view map;
  int party;
  std::string_view flag;
  Member leader, other;  // the leader walks in first, speaks first and leaves first
  Shown shown;
  std::string_view motto, before, defeated, parting;
};
// The leader is not always the first of the two by object name: in the hideout and at the company
// DUO2 leads. The index moves and turns a member, while the object name shows and hides him, so
// both have to mean the same character.
constexpr Site CAVE_SITE{maps::MT_CRAG_B2F,
                         42,
                         flags::EVENT_BEAT_CAVE_3_DUO,
                         {2, objects::MTCRAGB2F_DUO1},
                         {6, objects::MTCRAGB2F_DUO2},
                         Shown::BeforeMotto,
                         lines::MtCragB2FDuoMotto,
                         lines::MtCragB2FDuoBeforeBattle,
                         lines::MtCragB2FDuoDefeated,
                         lines::MtCragB2FDuoParting},
    HIDEOUT_SITE{maps::GANG_HIDEOUT_B4F,
                 43,
                 flags::EVENT_BEAT_HIDEOUT_4_DUO,
                 {2, objects::GANGHIDEOUTB4F_DUO2},
                 {3, objects::GANGHIDEOUTB4F_DUO1},
                 Shown::AfterMotto,
                 lines::GangHideoutB4FDuoMotto,
                 lines::GangHideoutB4FDuoBeforeBattle,
                 lines::GangHideoutB4FDuoDefeated,
                 lines::GangHideoutB4FDuoParting},
    TOWER_SITE{maps::KIVVET_TOWER_7F,
               44,
               flags::EVENT_BEAT_GHOST_TOWER_7_DUO,
               {1, objects::KIVVETTOWER7F_DUO1},
               {2, objects::KIVVETTOWER7F_DUO2},
               Shown::BeforeMotto,
               lines::KivvetTower7FDuoMotto,
               lines::KivvetTower7FDuoBeforeBattle,
               lines::KivvetTower7FDuoDefeated,
               lines::KivvetTower7FDuoParting},
    COMPANY_SITE{maps::CORP_CO_11F,
                 45,
                 flags::EVENT_BEAT_COMPANY_11F_DUO,
                 {4, objects::CORPCO11F_DUO2},
                 {6, objects::CORPCO11F_DUO1},
                 Shown::Always,
                 lines::CorpCo11FDuoMotto,
                 lines::CorpCo11FDuoBeforeBattle,
                 lines::CorpCo11FDuoDefeated,
                 lines::CorpCo11FDuoParting};

// How the two reach the player from one particular cell: a route for each, and the direction he
// faces at its end.
struct Approach {
  std::string_view leader, leaderFacing, other, otherFacing;
};

Value held(Game&) { return table({{"hold", 510}}); }
Value parting(Game&) { return table({{"auto", table({{"delay", 64}})}}); }

// While they recite, the player notices them and turns.
template <bool UP>
Value reciting(Game& game) {
  // The counter lives in the function made here, so each recital starts from zero. The bubble
  // appears on call 11 and goes on call 71, 60 calls later like its own frame count, and at that
  // moment the player turns. The delay of 91 leaves 20 more after the turn. The player is checked
  // each time, as he may be absent.
  auto& ow = static_cast<Overworld&>(*game.overworld);
  Value tick = function(whileAlive(ow, [&ow, count = 0](Args) mutable {
    ++count;
    if (ow.player && count == 11) {
      ow.emote = base::make<Emote>();
      ow.emote->frames = 60;
      ow.emote->object = ow.player;
      ow.emote->bubble = Emote::EXCLAMATION;
    } else if (ow.player && count == 71) {
      ow.emote = nullptr;
      ow.player->facing = UP ? "up" : "down";
    }
    return Results();
  }));
  return table({{"auto", table({{"delay", 91}, {"tick", tick}})}});
}

// Adds two rows, the leader's first.
void addForBoth(std::vector<ScriptRow>& rows, std::string_view command, const Site& site) {
  for (const Member& member : {site.leader, site.other}) rows.push_back({command, site.map, member.object});
}

// Builds the whole scene as rows and hands them to the runner; true means that it has started. The
// site's flag is set only in the last row, so the ambush comes again until it has been won.
bool duoAmbush(Overworld& ow, const Site& site, const Approach& way) {
  if (hasFlag(ow, site.flag) || ow.runner->isRunning()) return false;
  std::vector<ScriptRow> rows{{"stop_music"}, {"play_music", songs::Music_MeetVillainDuo}};
  if (site.shown == Shown::BeforeMotto) addForBoth(rows, "show_object", site);
  // At the company the two come up from below, so the player turns down; at the other sites he
  // turns up.
  rows.push_back({"text_opts", &site == &COMPANY_SITE ? reciting<false> : reciting<true>});
  rows.push_back({"show_text", site.motto});
  if (site.shown == Shown::AfterMotto) addForBoth(rows, "show_object", site);
  // In the cave the player goes from (3, 5) to (3, 4) before the two come, and their routes are
  // measured for that cell.
  if (&site == &CAVE_SITE) rows.push_back({"walk_npc", "player", "up 1"});
  if (&site == &COMPANY_SITE) rows.push_back({"follower_make_way"});  // one of the two comes from behind
  // The leader's walk and turn come before the other's. After the battle only a win jumps to
  // "won"; any other result falls through to the rows added next.
  rows.insert(rows.end(), {
                              {"walk_npc", site.leader.index, way.leader, doublePace},
                              {"face_object", site.leader.index, way.leaderFacing, held},
                              {"walk_npc", site.other.index, way.other, doublePace},
                              {"face_object", site.other.index, way.otherFacing, held},
                              {"show_text", site.before},
                              {"save_end_battle_text", site.defeated},
                              {"start_battle", "trainer", classes::OPP_GANG, site.party},
                              {"check_battle_result", "win"},
                              {"jump_if_true", "won"},
                          });
  // These rows run only after a battle that was not won. In the cave and the hideout the two are
  // hidden again, so that the next attempt can bring them on afresh.
  if (&site == &CAVE_SITE || &site == &HIDEOUT_SITE) addForBoth(rows, "hide_object", site);
  // The jump keeps a lost battle from running into the parting below it, where the flag would be
  // set.
  rows.insert(rows.end(), {
                              {"jump", "end"},
                              {"label", "won"},
                              {"face_object", site.leader.index, "down", held},
                              {"face_object", site.other.index, "down", held},
                              {"text_opts", parting},
                              {"show_text", site.parting},
                              {"stop_music"},
                              {"play_music", songs::Music_MeetVillainDuo},
                              {"fade", "out"},
                          });
  // The two vanish between the fade out and the fade in, while the screen is dark.
  addForBoth(rows, "hide_object", site);
  rows.insert(rows.end(), {{"fade", "in"}, {"play_default_music"}, {"set_flag", site.flag}});
  ow.runner->run(std::move(rows));
  return true;
}

// The fossil guard has the first say on each step, and if he acts the duo waits. One of the two
// fossils must have been taken. The call of duoAmbush stands last in the condition, because it
// starts the scene as soon as it is reached.
bool duoInCave(Overworld& ow, int x, int y) {
  if (fossilGuard(ow, x, y)) return true;
  bool taken = hasFlag(ow, flags::EVENT_GOT_DOME_FOSSIL) || hasFlag(ow, flags::EVENT_GOT_HELIX_FOSSIL);
  return x == 3 && y == 5 && taken && duoAmbush(ow, CAVE_SITE, {"left 6", "down", "left 5", "left"});
}

bool duoInHideout(Overworld& ow, int x, int y) {
  // Two cells side by side trigger the scene. The leader comes down column 25, the other down
  // column 24. With the player on (25, 14) the leader stops above him after 3 cells, and the other
  // goes 4, to stand beside him and look right. On (24, 14) the two swap parts.
  if (y != 14 || (x != 24 && x != 25)) return false;
  return duoAmbush(ow, HIDEOUT_SITE,
                   x == 25 ? Approach{"down 3", "down", "down 4", "right"} : Approach{"down 4", "left", "down 3", "down"});
}

bool duoInTower(Overworld& ow, int x, int y) {
  // As in the hideout, but with the leader in the left column: on (11, 12) he goes 4 down to stand
  // left of the player and the other stops above.
  if (y != 12 || (x != 10 && x != 11)) return false;
  return duoAmbush(ow, TOWER_SITE, x == 11 ? Approach{"down 4", "right", "down 3", "down"} : Approach{"down 3", "down", "down 4", "left"});
}

// The boss's own scene goes first. For the duo, one member stops below the player and the other
// goes a cell further to stand beside him. On (3, 3) the leader ends on the left, looking right;
// on (2, 3) the other ends on the right, looking left. Further left, both routes shift by one
// column on the way up.
bool duoInCompany(Overworld& ow, int x, int y) {
  if (companyBoss(ow, x, y)) return true;
  if (y != 3 || x > 3) return false;
  if (x == 3) return duoAmbush(ow, COMPANY_SITE, {"up 5", "right", "up 4", "up"});
  return duoAmbush(ow, COMPANY_SITE,
                   x == 2 ? Approach{"up 4", "up", "up 5", "left"} : Approach{"up 2 left 1 up 2", "up", "up 3 left 1 up 2", "left"});
}

// Talking to either of the two just repeats the motto; it starts no battle and sets no flag.
template <const Site& SITE>
constexpr ScriptRow MOTTO[] = {{"face_player"}, {"show_text", SITE.motto}};

constexpr TalkRow DUO_CAVE_TALK[] = {{texts::TEXT_MTCRAGB2F_DUO1, MOTTO<CAVE_SITE>}, {texts::TEXT_MTCRAGB2F_DUO2, MOTTO<CAVE_SITE>}},
                  DUO_HIDEOUT_TALK[] = {{texts::TEXT_GANGHIDEOUTB4F_DUO1, MOTTO<HIDEOUT_SITE>},
                                        {texts::TEXT_GANGHIDEOUTB4F_DUO2, MOTTO<HIDEOUT_SITE>}},
                  DUO_TOWER_TALK[] = {{texts::TEXT_KIVVETTOWER7F_DUO1, MOTTO<TOWER_SITE>},
                                      {texts::TEXT_KIVVETTOWER7F_DUO2, MOTTO<TOWER_SITE>}},
                  DUO_COMPANY_TALK[] = {{texts::TEXT_CORPCO11F_DUO1, MOTTO<COMPANY_SITE>},
                                        {texts::TEXT_CORPCO11F_DUO2, MOTTO<COMPANY_SITE>}};
constexpr MapModule VESSIK_DUO_MAPS[] = {
    {.map = maps::MT_CRAG_B2F, .talk = DUO_CAVE_TALK, .onStep = duoInCave},
    {.map = maps::GANG_HIDEOUT_B4F, .talk = DUO_HIDEOUT_TALK, .onStep = duoInHideout},
    {.map = maps::KIVVET_TOWER_7F, .talk = DUO_TOWER_TALK, .onStep = duoInTower},
    {.map = maps::CORP_CO_11F, .talk = DUO_COMPANY_TALK, .onStep = duoInCompany},
};

}  // namespace

std::span<const MapModule> vessikDuoMaps() { return VESSIK_DUO_MAPS; }

}  // namespace gen1
