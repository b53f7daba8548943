// The third edition's lesson in catching: first the old man fails, later he shows it again on request.
#include "core/ids/gen1_flags.hpp"
#include "core/ids/gen1_lines.hpp"
#include "core/ids/gen1_maps.hpp"
#include "core/ids/gen1_objects.hpp"
#include "gen1/scripts/story.hpp"

namespace gen1 {
namespace {

// The flag is set straight after the failed demo and before the tutor walks off, so from then on a
// talk gives just the closing line and the step on 19,9 no longer starts the lesson.
void lesson(Scene& scene) {
  Overworld& ow = scene.ow;
  if (scene.has(flags::EVENT_COMPLETED_CATCH_TRAINING)) return scene.say(lines::Town2CityTutorLosingMyTouch);
  const bool straight = ow.player->cellX == 19;
  scene.say(lines::Town2CityTutorApology);
  playCommand(scene, "old_man_demo", {"fail"});
  scene.set(flags::EVENT_COMPLETED_CATCH_TRAINING);
  scene.say(lines::Town2CityTutorLosingMyTouch);
  // The tutor is about to step right and go down that column, so a follower below row 9 in column
  // 18 goes two cells: from 18,10 to 20,10, not to 19,10 in his way. With the player in column 19
  // he goes straight down, and the follower stays put.
  if (Ref<Actor> follower = straight ? nullptr : ow.followerActor())  // the follower makes way
    walk(scene, follower, follower->cellX == 18 && follower->cellY > 9 ? "right 2" : "right");
  walk(scene, scene.npc, straight ? "down 6" : "right 1 down 6");
  hideObject(ow, maps::TOWN2_CITY, objects::TOWN2CITY_TUTOR);
}

// The "jump" to "end" keeps an accepted lesson from running on into the refusal under "no".
constexpr ScriptRow AGAIN[] = {
    {"face_player"},
    {"ask", lines::Town2CityOldManShowYouAgain},
    {"jump_if_false", "no"},
    {"show_text", lines::Town2CityOldManWatchClosely},
    {"old_man_demo"},
    {"set_flag", flags::EVENT_COMPLETED_CATCH_TRAINING_AGAIN},
    {"show_text", lines::Town2CityOldManWeakenTheTarget},
    {"jump", "end"},
    {"label", "no"},
    {"show_text", lines::Town2CityOldManNotGoodEnough},
};

// Rebuilt from the flags on each entry: with the KIVDEX the tutor stands here, after his lesson
// neither man does, and once the mart has set the spawn flag the old man does.
void enterLessonTown(Overworld& ow, const Arrival&) {
  if (!hasFlag(ow, flags::EVENT_GOT_KIVDEX)) return;
  const bool walks = hasFlag(ow, flags::EVENT_SPAWNED_OLD_MAN_1);
  hideObject(ow, maps::TOWN2_CITY, objects::TOWN2CITY_OLD_MAN_SLEEPY);
  showObject(ow, maps::TOWN2_CITY, objects::TOWN2CITY_TUTOR, !walks && !hasFlag(ow, flags::EVENT_COMPLETED_CATCH_TRAINING));
  showObject(ow, maps::TOWN2_CITY, objects::TOWN2CITY_OLD_MAN, walks);
}

bool stepInLessonTown(Overworld& ow, int x, int y) {
  if (townTwoGates(ow, x, y)) return true;
  Ref<Actor> tutor = ow.npcByName(objects::TOWN2CITY_TUTOR);
  bool due = hasFlag(ow, flags::EVENT_GOT_KIVDEX) && !hasFlag(ow, flags::EVENT_COMPLETED_CATCH_TRAINING);
  // The tutor may be absent and another script may be running; both leave the step alone. Column
  // 19 also makes `lesson` choose the straight way down.
  if (!due || x != 19 || y != 9 || !tutor || ow.runner->isRunning()) return false;
  tutor->facing = "right";
  ow.player->facing = "left";
  ow.runner->run(lesson, {.npc = tutor});
  return true;
}

void enterMart(Overworld& ow, const Arrival& from) {
  enterTownTwoMart(ow, from);
  bool due = hasFlag(ow, flags::EVENT_GOT_MENTORS_PARCEL) && hasFlag(ow, flags::EVENT_COMPLETED_CATCH_TRAINING);
  if (!due || hasFlag(ow, flags::EVENT_SPAWNED_OLD_MAN_1)) return;
  // Setting this flag makes the swap happen once; `enterLessonTown` reads it later and keeps the
  // same man in place.
  setFlag(ow, flags::EVENT_SPAWNED_OLD_MAN_1);
  hideObject(ow, maps::TOWN2_CITY, objects::TOWN2CITY_TUTOR);
  showObject(ow, maps::TOWN2_CITY, objects::TOWN2CITY_OLD_MAN);
}

constexpr TalkRow VESSIK_LESSON_TALK[] = {{texts::TEXT_TOWN2CITY_TUTOR, lesson}, {texts::TEXT_TOWN2CITY_OLD_MAN, AGAIN}};
constexpr MapModule VESSIK_LESSON_MAPS[] = {
    {.map = maps::TOWN2_CITY, .talk = VESSIK_LESSON_TALK, .onEnter = enterLessonTown, .onStep = stepInLessonTown},
    {.map = maps::TOWN2_MART, .onEnter = enterMart}};

}  // namespace

std::span<const MapModule> vessikLessonMaps() { return VESSIK_LESSON_MAPS; }

}  // namespace gen1
