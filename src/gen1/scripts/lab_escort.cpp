// The first steps out of town: the mentor calls the player back, walks him to the laboratory and lets him choose. In the third
// edition he catches the follower on the way.
#include "core/ids/gen1_flags.hpp"
#include "core/ids/gen1_lines.hpp"
#include "core/ids/gen1_maps.hpp"
#include "core/ids/gen1_objects.hpp"
#include "core/ids/gen1_sounds.hpp"
#include "core/ids/gen1_species.hpp"
#include "gen1/battle/battle_setup.hpp"
#include "gen1/scripts/route.hpp"
#include "gen1/scripts/story.hpp"
#include "sound/music.hpp"

namespace gen1 {
namespace {

constexpr int COLUMN = 10;    // the walk to the laboratory starts here
constexpr int LAB_RIVAL = 1;  // map object of the laboratory

// The mentor's way; the player follows a cell behind him.
constexpr std::string_view TO_THE_DOOR = "down 5 left 1 down 5 right 3 up 1", TO_THE_DOOR_VESSIK = "down 6 left 1 down 5 right 3 up 1";

// The name is tried first; the index is used only when no object goes by that name.
Ref<Actor> find(const Overworld& ow, std::string_view name, int index) {
  Ref<Actor> named = ow.npcByName(name);
  return named ? named : ow.npcByIndex(index);
}

// The mentor calls, and only then the player turns and sees him.
void callOut(Scene& scene) {
  Overworld& ow = scene.ow;
  auto bubble = base::make<Emote>();
  bubble->frames = 60;
  bubble->object = ow.player;
  bubble->bubble = Emote::EXCLAMATION;
  // The text box runs this while the words are still on show, through onOverlap. It holds the
  // overworld by reference, hence the whileAlive around it.
  Value noticed = function(whileAlive(ow, [&ow, bubble](Args) {
    if (ow.player) ow.player->facing = "down";
    ow.emote = bubble;
    return Results();
  }));
  scene.say(lines::HomeTownMentorHeyWait, {}, table({{"auto", table({{"delay", 10}, {"overlap", 60}, {"onOverlap", noticed}})}}));
  // The bubble belongs to the call only, so it is taken off once the text is over.
  ow.emote = nullptr;
}

// The player is still in the row above the mentor here, and the column decides only which way the
// mentor turns. The result of the fight isn't looked at: the walk goes on however the
// demonstration ends.
void catchFollower(Scene& scene, const Ref<Actor>& mentor, int column) {
  scene.say(lines::HomeTownMentorNearMiss);
  if (mentor) mentor->facing = column == COLUMN ? "right" : "left";
  scene.pause(2);
  scene.fight(
      [&] {
        Ref<BattleState> battle = newWild(scene.game, species::FOLLOWER, 5);
        makeOldManDemo(*battle, true, false);
        return battle;
      },
      true);
  if (mentor) mentor->facing = "up";
  scene.say(lines::HomeTownMentorRelief);
  scene.say(lines::HomeTownMentorComeAlong);
}

void speech(Scene& scene) {
  static constexpr std::string_view TEXTS[] = {lines::MentorsLabRivalFedUpWithWaiting, lines::MentorsLabMentor1ChooseADez,
                                               lines::MentorsLabRivalWhatAboutMe, lines::MentorsLabMentor1BePatient};
  // The pauses stand between the texts, so the first one has none before it. The flag follows the
  // last text, so it is not set while the speech is still going on.
  for (std::string_view text : TEXTS) {
    if (text != TEXTS[0]) scene.pause(3);
    scene.say(text);
  }
  scene.set(flags::EVENT_MENTOR_ASKED_TO_CHOOSE_DEZ);
}

// Two map objects play the mentor: MENTORSLAB_MENTOR2 walks in from the door, then
// MENTORSLAB_MENTOR1 takes his place at the desk. The player follows after that, from the cell (5,
// 11) where the warp put him, 8 up to (5, 3).
void walkToTheDesk(Scene& scene) {
  Overworld& ow = scene.ow;
  walk(scene, find(ow, objects::MENTORSLAB_MENTOR2, isVessik(scene.game) ? 6 : 8), "up 3");
  hideObject(ow, maps::MENTORS_LAB, objects::MENTORSLAB_MENTOR2);
  showObject(ow, maps::MENTORS_LAB, objects::MENTORSLAB_MENTOR1);
  scene.pause(3);
  faceObject(ow, LAB_RIVAL, "down");  // the rival watches the player walk in
  walk(scene, ow.player, "up 8");
  // This flag also keeps stepInHomeTown from starting the escort a second time.
  scene.set(flags::EVENT_FOLLOWED_MENTOR_INTO_LAB);
  scene.set(flags::EVENT_FOLLOWED_MENTOR_INTO_LAB_2);
  faceObject(ow, LAB_RIVAL, "up");
  // The escort's song is replaced by the laboratory's own music only now, when the walk is over.
  if (scene.game.music) scene.game.music->playMap(scene.game.data, maps::MENTORS_LAB);
  speech(scene);
}

void escortToLab(Scene& scene) {
  Overworld& ow = scene.ow;
  const bool vessik = isVessik(scene.game);
  // Read before anybody moves, since the player's column decides the mentor's approach and the
  // step aside later on.
  const int column = ow.player->cellX;
  callOut(scene);
  // He has to be shown before find looks for him below.
  showObject(ow, maps::HOME_TOWN, objects::HOMETOWN_MENTOR);
  const Ref<Actor> mentor = find(ow, objects::HOMETOWN_MENTOR, 1);
  if (mentor) mentor->facing = "up";
  scene.pause(6);
  // The approach ends in the cell below the player, who stands in row 0 in the third edition and
  // in row 1 in the others. From column 11 the goal is therefore (11, 1) or (11, 2).
  const Route approach = vessik ? straightRoute({10, 4}, {column, 1}) : straightRoute({8, 5}, {column, 2});
  for (std::string_view step : approach) walk(scene, mentor, step);
  if (vessik)
    catchFollower(scene, mentor, column);
  else
    scene.say(lines::HomeTownMentorItIsUnsafe);

  if (vessik) playSong(scene.game, songs::Music_MuseumGuy);
  // The fixed way to the door begins at COLUMN, so both first move over to it. From column 11 each
  // walks "left 1"; from column 10 nothing is needed.
  if (mentor && column > COLUMN) {
    const std::string aside = "left " + std::to_string(column - COLUMN);
    walk(scene, mentor, aside);
    walk(scene, ow.player, aside);
  }
  // The third edition starts a row higher and so needs "down 6" in place of "down 5". From (10, 1)
  // or (10, 2) both ways lead through (10, 7), (9, 7), (9, 12) and (12, 12) to the door at (12,
  // 11).
  const Route steps = routeFrom(vessik ? TO_THE_DOOR_VESSIK : TO_THE_DOOR);
  Route behind = steps;
  // The extra "down" takes the player into the cell where the mentor started. From there he
  // repeats the mentor's steps, and so stays one cell behind and ends at the same door.
  behind.insert(behind.begin(), "down");
  walkTogether(scene, mentor, steps, behind);
  // The mentor changes maps before the warp, because walkToTheDesk looks for him as soon as the
  // laboratory is entered.
  hideObject(ow, maps::HOME_TOWN, objects::HOMETOWN_MENTOR);
  showObject(ow, maps::MENTORS_LAB, objects::MENTORSLAB_MENTOR2);
  ow.doorWarp = true;
  scene.await([&](Scene::Done done) { ow.startWarpTo(maps::MENTORS_LAB, 5, 11, "up", std::move(done), true); });
  walkToTheDesk(scene);
}

// Sets off the escort on the row at the town's edge, in whatever column the player stands. Answers
// true only if the escort was started. Either flag, the escort done or the starter owned, leaves
// the way out open.
bool stepInHomeTown(Overworld& ow, int, int y) {
  const bool vessik = isVessik(ow.game);
  if (y != (vessik ? 0 : 1) || hasFlag(ow, flags::EVENT_FOLLOWED_MENTOR_INTO_LAB) || hasFlag(ow, flags::EVENT_GOT_STARTER)) return false;
  // The runner must be free, or a step made by another script would start the escort in the middle
  // of it.
  if (ow.runner->isRunning()) return false;
  ow.player->facing = vessik ? "up" : "down";
  playSong(ow.game, songs::Music_MeetProfMentor);
  ow.runner->run(escortToLab);
  return true;
}

// The mentor waits in the street for the new champion, until he is beaten as well. The rival's sister gets up once she has given away her
// map.
void enterHomeTown(Overworld& ow, const Arrival&) {
  // Before the champion rival is beaten his state isn't touched here, as the escort shows and
  // hides him itself. Afterwards the last argument is true until he is beaten too, and then false.
  if (hasFlag(ow, flags::EVENT_BEAT_CHAMPION_RIVAL))
    showObject(ow, maps::HOME_TOWN, objects::HOMETOWN_MENTOR, !hasFlag(ow, flags::EVENT_BEAT_PROF_MENTOR));
  if (!hasFlag(ow, flags::EVENT_GOT_TOWN_MAP) || !hasFlag(ow, flags::EVENT_ENTERED_SEMMETS_HOUSE) ||
      hasFlag(ow, flags::EVENT_SISTER_WALKING))
    return;
  // The flag makes the swap of the two sister objects happen once. It is done on arrival in the
  // town, so the player isn't in her house to see it.
  setFlag(ow, flags::EVENT_SISTER_WALKING);
  hideObject(ow, maps::SEMMETS_HOUSE, objects::SEMMETSHOUSE_SISTER1);
  showObject(ow, maps::SEMMETS_HOUSE, objects::SEMMETSHOUSE_SISTER2);
}

constexpr MapModule LAB_ESCORT_MAPS[] = {{.map = maps::HOME_TOWN, .onEnter = enterHomeTown, .onStep = stepInHomeTown}};

}  // namespace

std::span<const MapModule> labEscortMaps() { return LAB_ESCORT_MAPS; }

}  // namespace gen1
