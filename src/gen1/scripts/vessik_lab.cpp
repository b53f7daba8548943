// The laboratory of the third edition: one ball, which the rival takes, and a starter that stays outside of its ball.
#include "core/ids/gen1_species.hpp"
#include "core/ids/gen1_trainers.hpp"
#include "gen1/scripts/mentors_lab.hpp"
#include "sound/sound.hpp"

namespace gen1 {

using namespace lab;

namespace {

constexpr int VESSIK_LAB_MENTOR = 3;
// The cell is where he ends up after the scene at the ball, so that leaving and coming back in
// finds him in the same place.
constexpr core::Cell BEFORE_THE_BALL{7, 4};  // where the rival waits

// With waiting off, the script goes on to its next rows while the rival is still walking.
Value fastBeside(Game&) { return table({{"stepFrames", 16}, {"wait", false}}); }

constexpr ScriptRow BALL_ALONE[] = {{"show_text", lines::MentorsLabBallThose}};

// Used when the player stands in the rival's way. The rival's third cell doesn't wait, so the
// player is turned to him and pushed 2 cells right during the same movement. The closing wait
// gives both time to finish.
constexpr ScriptRow SHOVED[] = {
    {"walk_npc", RIVAL, "right 2", doublePace},
    {"walk_npc", RIVAL, "right 1", fastBeside},
    {"face_player_dir", "left"},
    {"move_player", "right", 2},
    {"wait", 20},
};
// The same 3 cells as in SHOVED, but in one go, as nobody has to be moved.
constexpr ScriptRow ASIDE[] = {{"walk_npc", RIVAL, "right 3", doublePace}};

// The ball is hidden right as he takes it, before his lines. The rival's starter gets a first
// value here; the battle in vessikRivalsChallenge replaces it.
constexpr ScriptRow TAKES_BALL[] = {
    {"face_object", RIVAL, "up"},
    {"hide_object", maps::MENTORS_LAB, objects::MENTORSLAB_FOLLOWER_KIV_BALL},
    {"set_field", "rivalStarter", 1},
    {"show_text", lines::MentorsLabRivalTakesBall1},
    {"text_sound", sounds::Get_Key_Item},
    {"show_text", lines::MentorsLabRivalTakesBall2},
    {"show_text", lines::MentorsLabRivalTakesBall3},
    {"show_text", lines::MentorsLabRivalTakesBall4},
    {"show_text", lines::MentorsLabRivalTakesBall5},
};

// The player has to have reached the mentor already, as the first rows only turn the two to each
// other. The follower counts as being in its ball from here until the scene after the rival's
// battle.
constexpr ScriptRow GIFT[] = {
    {"face_player_dir", "up"},
    {"face_object", VESSIK_LAB_MENTOR, "down"},
    {"show_text", lines::MentorsLabMentor1Gift},
    {"text_sound", sounds::Get_Key_Item},
    {"show_text", lines::MentorsLabMentor1ReceivedFollower,
     [](Game& game) -> Value {
       // The name is looked up when the line is shown, because it needs the game, and it fills the
       // place called "RAM" in the text.
       return table({{"RAM", speciesName(game, species::FOLLOWER)}});
     }},
    {"give_kivvet", species::FOLLOWER, 5},
    {"set_catch_rate", 1, 0xA3},
    {"set_field", "followerInBall", true},
    {"set_flag", flags::EVENT_GOT_STARTER},
    {"set_flag", flags::EVENT_CHOSE_FOLLOWER},
};

// Before the mentor has asked the player to choose, the ball only shows a text; once he has a
// starter, it does nothing.
void followersBall(Scene& scene) {
  Overworld& ow = scene.ow;
  if (scene.has(flags::EVENT_GOT_STARTER)) return;
  if (!scene.has(flags::EVENT_MENTOR_ASKED_TO_CHOOSE_DEZ)) return scene.play(BALL_ALONE);
  // Kept from the start, because SHOVED moves the player and the way to the mentor below depends
  // on where he stood at first.
  const bool inTheWay = ow.player->cellY == 4;
  playCommand(scene, "emote", {RIVAL, "shock"});
  walk(scene, ow.npcByIndex(RIVAL), "down");
  if (inTheWay)
    scene.play(SHOVED);
  else
    scene.play(ASIDE);
  scene.play(TAKES_BALL);
  // Both ways are meant to end on one cell. From (7, 4) the push leads to (9, 4), and the longer
  // way goes by (8, 5) and (5, 5) to (5, 3). From (6, 3) one step left reaches the same cell.
  walk(scene, ow.player, inTheWay ? "left 1 down 1 left 3 up 2" : "left 1");
  scene.play(GIFT);
}

// The latest stage is tested first: the earlier flag may still be set when the player has his
// starter, and would otherwise bring up the wrong line.
constexpr ScriptRow VESSIK_LAB_RIVAL_TALK[] = {
    {"face_player"},
    {"check_flag", flags::EVENT_GOT_STARTER},
    {"jump_if_true", "starter"},
    {"check_flag", flags::EVENT_FOLLOWED_MENTOR_INTO_LAB_2},
    {"jump_if_true", "better"},
    {"show_text", lines::MentorsLabRivalGrampsIsntAround},
    {"jump", "end"},
    {"label", "better"},
    {"show_text", lines::MentorsLabRivalGoAheadAndChoose},
    {"jump", "end"},
    {"label", "starter"},
    {"show_text", lines::MentorsLabRivalMyDezLooksStronger},
};

// Between the gift and the battle the rival belongs beside the ball's table, so a player who comes
// in again finds him there. Before and after that stage he is left alone.
void enterVessikLab(Overworld& ow, const Arrival&) {
  Ref<Actor> rival = ow.npcByIndex(RIVAL);
  if (rival && hasFlag(ow, flags::EVENT_GOT_STARTER) && !hasFlag(ow, flags::EVENT_BATTLED_RIVAL_IN_MENTORS_LAB))
    rival->place(BEFORE_THE_BALL.x, BEFORE_THE_BALL.y);
  placeLabObjects(ow);
}

// Passes a function, not a sound, so the cry is played when the text box calls for it. Without
// sound the function does nothing.
Value followersVoice(Game& game) {
  Value speak = function([&game](Args) {
    if (game.sound) game.sound->playFollowerCry(game.data, 2);
    return Results();
  });
  return table({{"preSound", speak}});
}

// Returns the rows and runs nothing itself. The positions are read while the list is built, so it
// has to be built for the moment at which it runs.
std::vector<ScriptRow> vessikRivalsChallenge(const Overworld& ow, const Actor& rival, core::Cell player) {
  std::vector<ScriptRow> rows{
      {"face_object", RIVAL, "down"},
      {"face_player_dir", "up"},
      {"stop_music"},
      {"play_music", songs::Music_MeetRival},
      {"show_text", lines::MentorsLabRivalIllTakeYouOn},
  };
  // Adds the rival's walk to the player at this point, after his challenge and before the battle.
  approach(rows, ow, rival, player);
  // The rival leaves past the player: right if the player is in column 4, else left. The player
  // turns the same way to watch him go by.
  const std::string_view aside = player.x == 4 ? "right" : "left";
  // Won or lost, the party is healed, the battle counts as fought and the story goes on. The
  // rival's starter is set to 3 first; a loss jumps over the next setting and keeps 3, a win
  // changes it to 2. Near the end "followerInBall" is cleared before the follower is spawned to
  // walk outside.
  rows.insert(rows.end(), {
                              {"save_end_battle_text", lines::MentorsLabRivalPickedTheWrongDez},
                              {"start_battle", "trainer", classes::OPP_RIVAL1, 1},
                              {"heal_party"},
                              {"set_flag", flags::EVENT_BATTLED_RIVAL_IN_MENTORS_LAB},
                              {"set_field", "rivalStarter", 3},
                              {"check_battle_result", "win"},
                              {"jump_if_false", "leave"},
                              {"set_field", "rivalStarter", 2},
                              {"label", "leave"},
                              {"wait", 20},
                              {"show_text", lines::MentorsLabRivalSmellYouLater},
                              {"stop_music"},
                              {"play_music", songs::Music_MeetRival, rivalStart},
                              {"move_npc", RIVAL, aside, 1},
                              {"move_npc", RIVAL, "down", 1},
                              {"face_player_dir", aside},
                              {"walk_npc", RIVAL, "down 1", doublePace},
                              {"face_player_dir", "down"},
                              {"walk_npc", RIVAL, "down 4", doublePace},
                              {"hide_object", maps::MENTORS_LAB, objects::MENTORSLAB_RIVAL},
                              {"play_music", songs::Music_MentorsLab},
                              {"face_player_dir", "up"},
                              {"set_field", "followerInBall", false},
                              {"show_text", lines::MentorsLabFollowerDislikesBalls1, false, followersVoice},
                              {"spawn_follower"},
                              {"show_text", lines::MentorsLabFollowerDislikesBalls2},
                          });
  return rows;
}

constexpr TalkRow VESSIK_LAB_TALK[] = {{texts::TEXT_MENTORSLAB_RIVAL, VESSIK_LAB_RIVAL_TALK},
                                       {texts::TEXT_MENTORSLAB_MENTOR1, MENTOR_TALK<VESSIK_LAB_MENTOR, true>},
                                       {texts::TEXT_MENTORSLAB_FOLLOWER_KIV_BALL, followersBall}};
// The step handler is shared with the laboratory's common code and gets its mentor and the
// function that builds the challenge as template arguments.
constexpr MapModule VESSIK_LAB_MAPS[] = {{.map = maps::MENTORS_LAB,
                                          .talk = VESSIK_LAB_TALK,
                                          .onEnter = enterVessikLab,
                                          .onStep = stepToTheDoor<VESSIK_LAB_MENTOR, vessikRivalsChallenge>}};

}  // namespace

std::span<const MapModule> vessikLabMaps() { return VESSIK_LAB_MAPS; }

}  // namespace gen1
