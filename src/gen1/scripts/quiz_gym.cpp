// The seventh gym: a right answer opens a gate, a wrong one brings its guardian.
#include "core/ids/gen1_flags.hpp"
#include "core/ids/gen1_lines.hpp"
#include "core/ids/gen1_maps.hpp"
#include "core/ids/gen1_objects.hpp"
#include "core/ids/gen1_sounds.hpp"
#include "gen1/scripts/story.hpp"

namespace gen1 {
namespace {

// Runs a gym of six quiz machines, each tied to one gate, one flag and one guardian. Pressing a
// machine from below starts quiz: the right answer sets the flag and redraws the gates, the wrong
// one brings the guardian over for a battle. A gate counts as open if its flag is set or its
// guardian is recorded as defeated. The blocks are worked out from that state on entering the map,
// after a right answer and after a victory.
constexpr int OPEN = 0x0E;

struct Machine {
  int x, y;  // used from below
  bool answer;
  int bx, by, closed;  // its gate
  int guardian;        // map object
  std::string_view unlocked, question, lecture;
};
// The order is fixed by other code: quiz treats entries 0 and 1 specially, and guardian<INDEX>
// picks its entry by position. Entry 0 belongs to map object 3, entry 5 to object 8. The closed
// block differs for the fourth gate, so it is kept for each machine.
constexpr Machine QUIZ_MACHINES[] = {
    {15, 7, true, 9, 3, 0x54, 3, flags::EVENT_TOWN10_GYM_GATE0_UNLOCKED, lines::Town10GymQuizQuestion1, lines::Town10GymQuizLecture1},
    {10, 1, false, 6, 3, 0x54, 4, flags::EVENT_TOWN10_GYM_GATE1_UNLOCKED, lines::Town10GymQuizQuestion2, lines::Town10GymQuizLecture2},
    {9, 7, false, 6, 6, 0x54, 5, flags::EVENT_TOWN10_GYM_GATE2_UNLOCKED, lines::Town10GymQuizQuestion3, lines::Town10GymQuizLecture3},
    {9, 13, false, 3, 8, 0x5F, 6, flags::EVENT_TOWN10_GYM_GATE3_UNLOCKED, lines::Town10GymQuizQuestion4, lines::Town10GymQuizLecture4},
    {1, 13, true, 2, 6, 0x54, 7, flags::EVENT_TOWN10_GYM_GATE4_UNLOCKED, lines::Town10GymQuizQuestion5, lines::Town10GymQuizLecture5},
    {1, 7, false, 2, 3, 0x54, 8, flags::EVENT_TOWN10_GYM_GATE5_UNLOCKED, lines::Town10GymQuizQuestion6, lines::Town10GymQuizLecture6},
};

bool guardianBeaten(const Overworld& ow, const Machine& machine) {
  return ow.game.save->get("defeatedTrainers")[defeatedKey(maps::TOWN10_GYM, machine.guardian)].truthy();
}

// Open and closed blocks are both written, so the result doesn't depend on what stood there
// before. For the first machine, block (9, 3) becomes 0x0E when open and 0x54 when not. The
// default argument lets the entry hook and the other callers share this function.
void setQuizGates(Overworld& ow, const Arrival& = {}) {
  for (const Machine& machine : QUIZ_MACHINES)
    ow.replaceBlock(machine.bx, machine.by, hasFlag(ow, machine.unlocked) || guardianBeaten(ow, machine) ? OPEN : machine.closed);
}

void unlock(Overworld& ow, const Machine& machine) {
  // The early return keeps the sound to the first opening. Only the flag changes here; the caller
  // must run setQuizGates afterwards to change the block.
  if (hasFlag(ow, machine.unlocked)) return;
  setFlag(ow, machine.unlocked);
  render::Theme::of(ow.game).play(sounds::Go_Inside);
}

void quizGymVictory(Overworld& ow) {
  // The hook isn't told who was beaten, so all machines are checked. Gates unlocked earlier stay
  // silent.
  for (const Machine& machine : QUIZ_MACHINES)
    if (guardianBeaten(ow, machine)) unlock(ow, machine);
  setQuizGates(ow);
}

void quiz(Scene& scene, const Machine& machine) {
  Overworld& ow = scene.ow;
  // The machine is recognised by its address, so callers must pass a reference into QUIZ_MACHINES;
  // a copy would match neither this test nor the next.
  const bool second = &machine == &QUIZ_MACHINES[1];
  scene.say(&machine == &QUIZ_MACHINES[0] ? lines::Town10GymQuizIntro : lines::Town10GymQuizShortIntro);
  if (scene.ask(machine.question) == machine.answer) {
    // This has to be set before say, which opens the box it belongs to.
    scene.nextBox.opening = [&game = scene.game] { return render::Theme::of(game).play(sounds::Get_Item1); };
    scene.say(lines::Town10GymQuizRight);
    unlock(ow, machine);
    return setQuizGates(ow);
  }
  render::Theme::of(scene.game).play(sounds::Denied);
  scene.say(lines::Town10GymQuizWrong);
  Ref<Actor> guardian = ow.npcByIndex(machine.guardian);
  // Without a guardian, or with one already beaten, a wrong answer ends with the text and no
  // battle.
  if (!guardian || ow.trainerDefeated(*guardian)) return;
  // The second machine's guardian takes one step more than the others and ends below the player
  // instead of to his right. The player is turned to match.
  walk(scene, guardian, second ? "left 1 up 1" : "left 1");
  ow.player->facing = second ? "down" : "right";
  guardian->facePlayer(*ow.player);
  engage(scene, guardian);
}

bool pressInQuizGym(Overworld& ow, int x, int y) {
  if (ow.player->facing != "up") return false;
  for (const Machine& machine : QUIZ_MACHINES)
    if (machine.x == x && machine.y == y) {
      // The reference outlives the loop because the machines are in static storage, so the scene
      // may use it later.
      ow.runner->run([&machine](Scene& scene) { quiz(scene, machine); });
      return true;
    }
  return false;
}

// In the third edition a guardian lectures until his gate is open.
template <size_t INDEX>
void guardian(Scene& scene) {
  const Machine& machine = QUIZ_MACHINES[INDEX];
  Overworld& ow = scene.ow;
  if (!scene.npc) return;
  bool beaten = ow.trainerDefeated(*scene.npc);
  // Only Vessik has the lecture, and it comes before the guardian turns to the player. In the
  // other editions talking leads straight to battle.
  if (!beaten && isVessik(scene.game) && !scene.has(machine.unlocked)) return scene.say(machine.lecture);
  scene.npc->facePlayer(*ow.player);
  if (!beaten) return engage(scene, scene.npc);
  // A beaten guardian's words come from the trainer data for this map and object, with "..." as
  // the fallback.
  Value after = scene.game.dataset.trainerHeader(ow.map->def->get("label").text(), scene.npc->index())["after"];
  scene.say(after.text("..."));
}

constexpr TalkRow QUIZ_GYM_TALK[] = {
    {texts::TEXT_TOWN10GYM_TRAINER2, guardian<0>, true}, {texts::TEXT_TOWN10GYM_TRAINER3, guardian<1>, true},
    {texts::TEXT_TOWN10GYM_TRAINER4, guardian<2>, true}, {texts::TEXT_TOWN10GYM_TRAINER5, guardian<3>, true},
    {texts::TEXT_TOWN10GYM_TRAINER6, guardian<4>, true}, {texts::TEXT_TOWN10GYM_TRAINER7, guardian<5>, true},
};
constexpr MapModule QUIZ_GYM_MAPS[] = {
    {.map = maps::TOWN10_GYM, .talk = QUIZ_GYM_TALK, .onEnter = setQuizGates, .onInteract = pressInQuizGym, .onVictory = quizGymVictory}};

}  // namespace

std::span<const MapModule> quizGymMaps() { return QUIZ_GYM_MAPS; }

}  // namespace gen1
