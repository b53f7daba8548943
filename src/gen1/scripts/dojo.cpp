// The dojo: its master, and the choice of one of two creatures once he is beaten.
#include "core/ids/gen1_flags.hpp"
#include "core/ids/gen1_lines.hpp"
#include "core/ids/gen1_maps.hpp"
#include "core/ids/gen1_objects.hpp"
#include "core/ids/gen1_species.hpp"
#include "gen1/scripts/story.hpp"

namespace gen1 {
namespace {

// Runs the battle with the dojo's master and then lets the player take one of two creatures. The
// battle starts from a talk with him or from a step onto one tile, and both ways end in this
// function. Beating him opens the balls; taking one sets its own flag and
// EVENT_DEFEATED_FIGHTING_DOJO, which closes the choice.
void challengeMaster(Scene& scene) {
  engage(scene, scene.npc, {.endText = scene.words(lines::FightingDojoKarateMasterDefeated), .rewardShown = false});
}

void master(Scene& scene) {
  // The latest stage is tested first: after the prize is taken the master is still beaten, and the
  // test below would offer it again.
  if (scene.has(flags::EVENT_DEFEATED_FIGHTING_DOJO)) return scene.say(lines::FightingDojoKarateMasterStayAndTrain);
  if (!scene.npc) return;
  if (scene.has(flags::EVENT_BEAT_KARATE_MASTER) || scene.ow.trainerDefeated(*scene.npc))
    return scene.say(lines::FightingDojoKarateMasterPrizeOffer);
  challengeMaster(scene);
}

bool stepInDojo(Overworld& ow, int x, int y) {
  // Only tile (4, 3) counts, and neither a beaten master nor a running script lets the scene
  // start.
  if (x != 4 || y != 3 || hasFlag(ow, flags::EVENT_BEAT_KARATE_MASTER) || ow.runner->isRunning()) return false;
  Ref<Actor> master = ow.npcByName(objects::FIGHTINGDOJO_KARATE_MASTER);
  if (!master || ow.trainerDefeated(*master)) return false;
  ow.player->facing = "right";
  master->facePlayer(*ow.player);
  ow.runner->run(challengeMaster, {.npc = master});
  return true;
}

struct DojoPrize {
  std::string_view object, species, flag, question;
};
// Both prizes have static storage, which dojoBall needs to take them as template arguments by
// reference.
constexpr DojoPrize KICK{objects::FIGHTINGDOJO_KICKFIGHTER_KIV_BALL, species::KICKFIGHTER, flags::EVENT_GOT_KICKFIGHTER,
                         lines::FightingDojoBallWantKickfighter},
    PUNCH{objects::FIGHTINGDOJO_PUNCHFIGHTER_KIV_BALL, species::PUNCHFIGHTER, flags::EVENT_GOT_PUNCHFIGHTER,
          lines::FightingDojoBallWantPunchfighter};

// Each prize gets a plain function of its own, which the talk table can hold without captured
// data.
template <const DojoPrize& PRIZE>
void dojoBall(Scene& scene) {
  // Either flag closes both balls, so the second creature cannot be had after the first.
  if (scene.has(KICK.flag) || scene.has(PUNCH.flag)) return scene.say(lines::FightingDojoBallDontBeGreedy);
  if (!scene.has(flags::EVENT_BEAT_KARATE_MASTER)) return scene.say("You'll have to\nbeat the master\nfirst!");
  // The species counts as seen even if the player then declines.
  markSeen(*scene.game.save, PRIZE.species);
  scene.screen("DexEntryMenu", {PRIZE.species});
  if (!scene.ask(PRIZE.question)) return;
  playCommand(scene, "give_kivvet", {PRIZE.species, 30, false, true});
  // Without a place for the creature the scene ends before the ball is hidden or a flag set, so
  // the player can come back for it.
  if (!scene.result) return scene.say(lines::BoxIsFull);
  hideObject(scene.ow, maps::FIGHTING_DOJO, PRIZE.object);
  scene.set(PRIZE.flag);
  scene.set(flags::EVENT_DEFEATED_FIGHTING_DOJO);
}

bool readDojoBoard(Overworld& ow, int x, int y) {
  struct Board {
    int x, y;
    std::string_view text;
  };
  static constexpr Board BOARDS[] = {{3, 9, lines::FightingDojo},
                                     {6, 9, lines::FightingDojo},
                                     {4, 0, lines::EnemiesOnEverySide},
                                     {5, 0, lines::WhatGoesAroundComesAround}};
  if (ow.player->facing != "up") return false;
  for (const Board& board : BOARDS)
    if (board.x == x && board.y == y) {
      // The text is captured by value, because the script may run after this loop has ended.
      ow.runner->run([text = board.text](Scene& scene) { scene.say(text); });
      return true;
    }
  return false;
}

constexpr TalkRow DOJO_TALK[] = {{texts::TEXT_FIGHTINGDOJO_KARATE_MASTER, master},
                                 {texts::TEXT_FIGHTINGDOJO_KICKFIGHTER_KIV_BALL, dojoBall<KICK>},
                                 {texts::TEXT_FIGHTINGDOJO_PUNCHFIGHTER_KIV_BALL, dojoBall<PUNCH>}};
constexpr MapModule DOJO_MAPS[] = {{.map = maps::FIGHTING_DOJO, .talk = DOJO_TALK, .onStep = stepInDojo, .onInteract = readDojoBoard}};

}  // namespace

std::span<const MapModule> dojoMaps() { return DOJO_MAPS; }

}  // namespace gen1
