// The end of the league: the rival is the champion, the mentor leads the way, and the team enters the hall of fame.
#include "core/ids/gen1_flags.hpp"
#include "core/ids/gen1_lines.hpp"
#include "core/ids/gen1_maps.hpp"
#include "core/ids/gen1_objects.hpp"
#include "core/ids/gen1_sounds.hpp"
#include "core/ids/gen1_trainers.hpp"
#include "gen1/scripts/story.hpp"

namespace gen1 {
namespace {

constexpr int CHAMPION_RIVAL = 1, CHAMPIONS_MENTOR = 2;

// The path from the door runs three steps up, one right and one up. It is a script of its own,
// queued ahead of CHAMPION.
constexpr ScriptRow WALK_INTO_HALL[] = {{"move_player", "up", 3}, {"move_player", "right", 1}, {"move_player", "up", 1}};

// The check at the top ends the scene if the rival was already beaten in this run. After
// rival_battle the result is true only on a win, so a loss jumps to the end before either flag is
// set and the whole scene can play again. The last rows set pendingHallOfFame before the warp,
// because enterHall reads it on arrival.
constexpr ScriptRow CHAMPION[] = {
    {"face_player"},
    {"check_flag", flags::EVENT_BEAT_CHAMPION_RIVAL_THIS_RUN},
    {"jump_if_true", "end"},
    {"set_option", "animations", true},
    {"show_text", lines::ChampionsRoomRivalIntro},
    {"play_music", songs::Music_FinalBattle},
    {"save_end_battle_text", lines::ChampionsRoomRivalDefeated},
    {"rival_battle", classes::OPP_RIVAL3, 1},
    {"jump_if_false", "end"},
    {"set_flag", flags::EVENT_BEAT_CHAMPION_RIVAL_THIS_RUN},
    {"set_flag", flags::EVENT_BEAT_CHAMPION_RIVAL},
    {"show_text", lines::ChampionsRoomRivalAfterBattle},
    {"fade_music", 10},
    {"wait", 100},
    {"play_music", songs::Music_Cities1,
     [](Game&) -> Value {
       // The table is built when the row runs. "keep" sets the overworld's keepMusic, and "tempo"
       // is handed to the song.
       return table({{"keep", true}, {"tempo", 232}});
     }},
    {"show_text", lines::ChampionsRoomMentorCallsThePlayer},
    {"show_object", maps::CHAMPIONS_ROOM, objects::CHAMPIONSROOM_MENTOR},
    {"move_npc", CHAMPIONS_MENTOR, "up", 5},
    {"face_player_dir", "left"},
    {"face_object", CHAMPION_RIVAL, "left"},
    {"face_object", CHAMPIONS_MENTOR, "down"},
    {"load_player_starter_name"},
    {"show_text", lines::ChampionsRoomMentorCongratulations},
    {"face_object", CHAMPIONS_MENTOR, "right"},
    {"show_text", lines::ChampionsRoomMentorDisappointedWithRival},
    {"face_object", CHAMPIONS_MENTOR, "down"},
    {"show_text", lines::ChampionsRoomMentorComeWithMe},
    {"move_npc", CHAMPIONS_MENTOR, "up", 2},
    {"hide_object", maps::CHAMPIONS_ROOM, objects::CHAMPIONSROOM_MENTOR},
    {"move_player", "left", 1},
    {"move_player", "up", 3},
    {"set_field", "pendingHallOfFame", true},
    {"warp", maps::HALL_OF_FAME, 4, 7, "up"},
};

// With the flag set, or with the player on a row above 7, nothing is queued: arriving at row 6
// does nothing, at row 7 it starts the scene.
void enterChampionsRoom(Overworld& ow, const Arrival&) {
  if (hasFlag(ow, flags::EVENT_BEAT_CHAMPION_RIVAL_THIS_RUN) || ow.player->cellY < 7) return;  // the hall of fame lies to the north
  ow.queueScript(WALK_INTO_HALL);
  // The rival is passed as the script's npc because face_player does nothing without one.
  ow.queueScript(CHAMPION, {.npc = ow.npcByName(objects::CHAMPIONSROOM_RIVAL)});
}

// --- the hall of fame

constexpr ScriptRow INDUCTION[] = {
    {"move_player", "up", 5}, {"face_object", 1, "left"}, {"face_player_dir", "right"}, {"show_text", lines::HallOfFameMentor},
    {"record_hall_of_fame"},
};

// Answering no skips every row after the question. The town is stored as the last outdoor place,
// since the warp itself leads to a room upstairs.
constexpr ScriptRow MACHINE[] = {
    {"ask", "Return to\nHOME TOWN?"},
    {"jump_if_false", "end"},
    {"heal_party"},
    {"remember_outdoor", maps::HOME_TOWN, 5, 6},
    {"warp", maps::HOME_HOUSE_2F, 3, 6, "down"},
};

// The computer juts out of the wall and answers on two cells, for which the cartridge's map has no signs.
void addMachine(Map& map) {
  // The rows go into the map's definition itself, so a second call on the same definition must
  // find them and add nothing. Table rows count from 1.
  Table& signs = map.def->child("signs");
  bool known = false;
  for (size_t i = 1; i <= signs.length(); ++i) known |= signs.get(double(i))["text"] == texts::TEXT_HALLOFFAME_PC;
  // Adds the cells (4, 1) and (5, 1). `known` does not change in this loop, so either both are
  // added or neither.
  for (int x : {4, 5})
    if (!known) signs.append(table({{"x", x}, {"y", 1}, {"text", texts::TEXT_HALLOFFAME_PC}}));
  // Has to follow the additions, or the map would not take in the new signs.
  map.readSigns();
}

void enterHall(Overworld& ow, const Arrival&) {
  Table& save = *ow.game.save;
  showObject(ow, maps::HALL_OF_FAME, objects::HALLOFFAME_MENTOR);  // shown, and with no toggle left in the save
  // Has to follow showObject, which writes the very toggle that this line takes out.
  save.child("objectToggles").child(maps::HALL_OF_FAME).set(objects::HALLOFFAME_MENTOR, {});
  addMachine(*ow.map);
  if (!save.get("pendingHallOfFame").is(true)) return;
  // Cleared before the induction is queued, so a later arrival, as by leaving and coming back,
  // does not record the team again.
  save.set("pendingHallOfFame", false);
  ow.queueScript(INDUCTION);
}

constexpr TalkRow CHAMPION_TALK[] = {{texts::TEXT_CHAMPIONSROOM_RIVAL, CHAMPION}},
                  HALL_OF_FAME_TALK[] = {{texts::TEXT_HALLOFFAME_PC, MACHINE}};
constexpr MapModule CHAMPION_MAPS[] = {
    {.map = maps::CHAMPIONS_ROOM, .talk = CHAMPION_TALK, .onEnter = enterChampionsRoom},
    {.map = maps::HALL_OF_FAME, .talk = HALL_OF_FAME_TALK, .onEnter = enterHall},
};

}  // namespace

std::span<const MapModule> championMaps() { return CHAMPION_MAPS; }

}  // namespace gen1
