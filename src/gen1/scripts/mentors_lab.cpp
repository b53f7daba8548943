// The mentor's laboratory of the first two editions: three balls, the rival's first battle, the parcel and the KIVDEX.
#include "gen1/scripts/mentors_lab.hpp"

#include "core/ids/gen1_species.hpp"
#include "core/ids/gen1_trainers.hpp"

namespace gen1 {

using namespace lab;

namespace {

// Handed to `MENTOR_TALK` and `stepToTheDoor` as a template argument, so the shared scripts turn
// the right person.
constexpr int LAB_MENTOR = 5;  // map object

struct Ball {
  std::string_view object, species, chosen, question;
  int x;             // the ball's column; the rival's place is below it
  size_t countered;  // the ball that the rival takes against it
};
// The last number makes a cycle: Fire (0) is answered by Water (1), Water by Grass (2), Grass by
// Fire (0). It is an index into this same array, and the talk rows and `rivalsBall` also pick
// balls by position, so reordering the rows means changing all of these together.
constexpr Ball STARTER_BALLS[] = {
    {objects::MENTORSLAB_STARTER_FIRE_KIV_BALL, species::STARTER_FIRE, flags::EVENT_CHOSE_STARTER_FIRE, lines::MentorsLabBallYouWantFire, 6,
     1},
    {objects::MENTORSLAB_STARTER_WATER_KIV_BALL, species::STARTER_WATER, flags::EVENT_CHOSE_STARTER_WATER,
     lines::MentorsLabBallYouWantWater, 7, 2},
    {objects::MENTORSLAB_STARTER_GRASS_KIV_BALL, species::STARTER_GRASS, flags::EVENT_CHOSE_STARTER_GRASS,
     lines::MentorsLabBallYouWantGrass, 8, 0},
};

// `starterChoice` counts from 1, hence the subtraction: choice 2 is Water at index 1, whose
// `countered` of 2 gives the Grass ball in column 8. Call it only once a starter has been chosen,
// because there is no entry for "none".
const Ball& rivalsBall(const Game& game) { return STARTER_BALLS[STARTER_BALLS[starterChoice(game) - 1].countered]; }

// Runs as one talk from the question to the rival's answer. Two checks come first: with a starter
// already taken, or before the mentor has been followed in, the ball yields just a line of text.
void chooseBall(Scene& scene, const Ball& ball) {
  if (scene.has(flags::EVENT_GOT_STARTER)) {
    faceObject(scene.ow, LAB_MENTOR, "down");
    return scene.say(lines::MentorsLabMentor1LastDez);
  }
  if (!scene.has(flags::EVENT_FOLLOWED_MENTOR_INTO_LAB)) return scene.say(lines::MentorsLabBallThose);
  scene.screen("DexEntryMenu", {table({{"species", ball.species}, {"forceOwned", true}})});
  // A "no" returns before any flag, object or party has changed, so this ball or another can be
  // looked at again.
  if (!scene.ask(ball.question)) return;

  hideObject(scene.ow, maps::MENTORS_LAB, ball.object);
  scene.say(lines::MentorsLabBallEnergetic);
  // Has to be set before `say`, as it belongs to the box that opens next.
  scene.nextBox.sound = sounds::Get_Key_Item;
  scene.say(lines::MentorsLabBallReceived, speciesName(scene.game, ball.species));
  playCommand(scene, "give_kivvet", {ball.species, 5});
  // Closes the choice: from here on each ball stops at the first check above, and `stepToTheDoor`
  // goes over from holding the player back to the rival's challenge.
  scene.set(flags::EVENT_GOT_STARTER);
  scene.set(ball.chosen);

  // If the player took Fire, `countered` is 1, so the rival walks to column 7, row 4, looks up at
  // the Water ball and takes it.
  const Ball& taken = STARTER_BALLS[ball.countered];
  playCommand(scene, "move_npc_to", {RIVAL, taken.x, 4});
  faceObject(scene.ow, RIVAL, "up");
  scene.say(lines::MentorsLabRivalIllTakeThisOne);
  hideObject(scene.ow, maps::MENTORS_LAB, taken.object);
  scene.nextBox.sound = sounds::Get_Key_Item;
  scene.say(lines::MentorsLabRivalReceivedDez, speciesName(scene.game, taken.species));
}

// The starter is tested before the walk into the lab, since a player who has one would otherwise
// still be told to choose. After it, the battle flag decides between the boast and the impatient
// line.
constexpr ScriptRow LAB_RIVAL_TALK[] = {
    {"face_player"},
    {"check_flag", flags::EVENT_GOT_STARTER},
    {"jump_if_true", "starter"},
    {"check_flag", flags::EVENT_FOLLOWED_MENTOR_INTO_LAB},
    {"jump_if_true", "choose"},
    {"show_text", lines::MentorsLabRivalGrampsIsntAround},
    {"jump", "end"},
    {"label", "choose"},
    {"show_text", lines::MentorsLabRivalGoAheadAndChoose},
    {"jump", "end"},
    {"label", "starter"},
    {"check_flag", flags::EVENT_BATTLED_RIVAL_IN_MENTORS_LAB},
    {"jump_if_true", "waiting"},
    {"show_text", lines::MentorsLabRivalMyDezLooksStronger},
    {"jump", "end"},
    {"label", "waiting"},
    {"show_text", lines::MentorsLabRivalFedUpWithWaiting},
};

void enterMentorsLab(Overworld& ow, const Arrival&) {
  Ref<Actor> rival = ow.npcByIndex(RIVAL);
  // Between the choice and the battle the rival belongs below the ball he took, not at his place
  // in the map's data; after Fire that is (7, 4). The starter flag must be tested before
  // `rivalsBall`, which needs a choice, and `rival` is null while he is hidden.
  if (rival && hasFlag(ow, flags::EVENT_GOT_STARTER) && !hasFlag(ow, flags::EVENT_BATTLED_RIVAL_IN_MENTORS_LAB))
    rival->place(rivalsBall(ow.game).x, 4);
  placeLabObjects(ow);
}

// Built anew for each challenge, because the walk to the player and the way out depend on where
// both stand.
std::vector<ScriptRow> rivalsChallenge(const Overworld& ow, const Actor& rival, core::Cell player) {
  std::vector<ScriptRow> rows{
      {"face_object", RIVAL, "down"},
      {"face_player_dir", "up"},
      {"stop_music"},
      {"play_music", songs::Music_MeetRival},
      {"show_text", lines::MentorsLabRivalIllTakeYouOn},
  };
  // The route is worked out here, before the first row runs, so no row placed ahead of it may move
  // the rival or the player.
  approach(rows, ow, rival, player);
  // Lets the rival pass beside the player. With the player at (4, 6) and the rival above at (4,
  // 5), he steps right to (5, 5), then down to (5, 6) and four more rows to the exit, while the
  // player's gaze follows him.
  const std::string_view aside = player.x == 4 ? "right" : "left";
  rows.insert(rows.end(), {
                              {"save_end_battle_text", lines::MentorsLabRivalPickedTheWrongDez},
                              {"start_battle", "trainer", classes::OPP_RIVAL1, starterParty},
                              {"heal_party"},
                              {"set_flag", flags::EVENT_BATTLED_RIVAL_IN_MENTORS_LAB},
                              {"show_text", lines::MentorsLabRivalSmellYouLater},
                              {"stop_music"},
                              {"play_music", songs::Music_MeetRival, rivalStart},
                              {"move_npc", RIVAL, aside, 1},
                              {"face_player_dir", aside},
                              {"move_npc", RIVAL, "down", 1},
                              {"face_player_dir", "down"},
                              {"move_npc", RIVAL, "down", 4},
                              {"hide_object", maps::MENTORS_LAB, objects::MENTORSLAB_RIVAL},
                              {"play_music", songs::Music_MentorsLab},
                          });
  return rows;
}

// The rows use both constructors of `TalkRow`: script tables for the people, and lambdas without
// captures, which convert to function pointers, for the balls.
constexpr TalkRow MENTORS_LAB_TALK[] = {
    {texts::TEXT_MENTORSLAB_RIVAL, LAB_RIVAL_TALK},
    {texts::TEXT_MENTORSLAB_MENTOR1, MENTOR_TALK<LAB_MENTOR, false>},
    {texts::TEXT_MENTORSLAB_STARTER_FIRE_KIV_BALL, [](Scene& scene) { chooseBall(scene, STARTER_BALLS[0]); }},
    {texts::TEXT_MENTORSLAB_STARTER_WATER_KIV_BALL, [](Scene& scene) { chooseBall(scene, STARTER_BALLS[1]); }},
    {texts::TEXT_MENTORSLAB_STARTER_GRASS_KIV_BALL, [](Scene& scene) { chooseBall(scene, STARTER_BALLS[2]); }},
};
constexpr MapModule MENTORS_LAB_MAPS[] = {
    {.map = maps::MENTORS_LAB, .talk = MENTORS_LAB_TALK, .onEnter = enterMentorsLab, .onStep = stepToTheDoor<LAB_MENTOR, rivalsChallenge>}};

}  // namespace

void lab::approach(std::vector<ScriptRow>& rows, const Overworld& ow, const Actor& rival, core::Cell player) {
  // Stays "left" only if none of the four cells is walkable; the rival then turns without walking.
  std::string_view facing = "left";
  // The first walkable neighbour in this order wins, so the cell above the player is preferred.
  for (std::string_view side : {"up", "left", "right", "down"}) {
    core::Cell target = player + core::towards(side);
    if (!ow.map->isWalkableCell(target.x, target.y)) continue;
    const Route route = straightRoute({rival.cellX, rival.cellY}, target);
    // Joins equal steps into one row each: down, down, down, left becomes "down" 3 and "left" 1.
    // `same` starts at 1, so the loop always advances, and an empty route adds no walk.
    for (size_t i = 0, same; i < route.size(); i += same) {
      for (same = 1; i + same < route.size() && route[i + same] == route[i];) ++same;
      rows.push_back({"move_npc", RIVAL, route[i], int(same)});
    }
    // The rival looks back at the player: standing above him, he faces down.
    facing = core::opposite(side);
    break;
  }
  rows.push_back({"face_object", RIVAL, facing});
}

void lab::placeLabObjects(Overworld& ow) {
  // `npcByName` finds only visible people, so a mentor who is already there is not shown a second
  // time. This matters because the function runs on every entry.
  if (hasFlag(ow, flags::EVENT_FOLLOWED_MENTOR_INTO_LAB) && !ow.npcByName(objects::MENTORSLAB_MENTOR1))
    showObject(ow, maps::MENTORS_LAB, objects::MENTORSLAB_MENTOR1);
  if (!hasFlag(ow, flags::EVENT_GOT_KIVDEX)) return;
  hideObject(ow, maps::MENTORS_LAB, objects::MENTORSLAB_KIVDEX1);
  hideObject(ow, maps::MENTORS_LAB, objects::MENTORSLAB_KIVDEX2);
}

// `MapScripts` keeps pointers to the modules, so the span must refer to an array that lives as
// long as the program.
std::span<const MapModule> mentorsLabMaps() { return MENTORS_LAB_MAPS; }

}  // namespace gen1
