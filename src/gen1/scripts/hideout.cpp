// The bottom of the gang's hideout: the member who drops the lift's key, and the boss.
#include "core/ids/gen1_flags.hpp"
#include "core/ids/gen1_lines.hpp"
#include "core/ids/gen1_maps.hpp"
#include "core/ids/gen1_objects.hpp"
#include "core/ids/gen1_trainers.hpp"
#include "gen1/battle/battle_setup.hpp"
#include "gen1/scripts/story.hpp"
#include "render/transition.hpp"

namespace gen1 {
namespace {

constexpr int KEEPER = 4;  // the member who has the key

// The flag makes this a one-time event, because hideoutVictory and hideoutKeeper can both get
// here. Without it, a talk after the key was picked up would show the key on the floor again.
void dropKey(Overworld& ow) {
  if (hasFlag(ow, flags::EVENT_GANG_DROPPED_LIFT_KEY)) return;
  setFlag(ow, flags::EVENT_GANG_DROPPED_LIFT_KEY);
  showObject(ow, maps::GANG_HIDEOUT_B4F, objects::GANGHIDEOUTB4F_LIFT_KEY);
}

// Either sign is enough: the event flag, or the entry in defeatedTrainers under the key made from
// the map and KEEPER.
bool keeperBeaten(Overworld& ow) {
  return hasFlag(ow, flags::EVENT_BEAT_GANG_HIDEOUT_4_TRAINER_2) ||
         ow.game.save->get("defeatedTrainers")[defeatedKey(maps::GANG_HIDEOUT_B4F, KEEPER)].truthy();
}

// While he is unbeaten the talk only starts the battle and returns, so the key doesn't fall in
// that talk. Once he is beaten, a talk says the text and then calls dropKey, which does nothing
// from the second time on.
void hideoutKeeper(Scene& scene, std::string_view text) {
  if (!scene.npc) return;
  if (!scene.ow.trainerDefeated(*scene.npc)) return engage(scene, scene.npc);
  scene.say(text);
  dropKey(scene.ow);
}

// In the third edition the key falls at the end of the battle, in the others at the first talk after it.
void hideoutVictory(Overworld& ow) {
  // The hook isn't told who was beaten, so keeperBeaten has to be asked; otherwise a victory over
  // somebody else on this floor would drop the key.
  if (isVessik(ow.game) && keeperBeaten(ow)) dropKey(ow);
}

void boss(Scene& scene) {
  Overworld& ow = scene.ow;
  Game& game = scene.game;
  const Ref<Actor> boss = scene.npc;
  if (!boss) return;
  // Either record of the victory ends the talk here, so the battle can't be started twice.
  if (ow.trainerDefeated(*boss) || scene.has(flags::EVENT_BEAT_GANG_HIDEOUT_BOSS))
    return scene.say(lines::GangHideoutB4FBossWeShallMeetAgain);
  scene.nextBox.opening = [&ow] {
    ow.playTrainerMusic(classes::OPP_BOSS);
    return render::SoundHandle();
  };
  scene.say(lines::GangHideoutB4FBossImpressedYouGotHere);
  // Undoes the turn towards the player that the talk caused, provided an earlier facing was kept.
  if (boss->facingBeforeTalk) boss->facing = *boss->facingBeforeTalk;
  scene.endBattleText = lines::GangHideoutB4FBossWhatCannotBe;
  // Any result other than "win" leaves before something is recorded, so the boss stays and can be
  // challenged again.
  if (scene.fight([&] { return newTrainer(game, classes::OPP_BOSS, 1); }) != "win") return;
  // This battle is started with fight and not with engage, so the defeat is written here by hand,
  // under the same kind of key that keeperBeaten reads.
  game.save->child("defeatedTrainers").set(std::string_view(defeatedKey(maps::GANG_HIDEOUT_B4F, boss->index())), true);
  scene.set(flags::EVENT_BEAT_GANG_HIDEOUT_BOSS);
  scene.say(lines::GangHideoutB4FBossWeShallMeetAgain);
  // The script waits until the transition calls done. The swap of the boss for the item is handed
  // to the transition as a callback, so it happens in its course and not at once.
  scene.await([&](Scene::Done done) {
    auto dark = [&ow] {
      hideObject(ow, maps::GANG_HIDEOUT_B4F, objects::GANGHIDEOUTB4F_BOSS);
      showObject(ow, maps::GANG_HIDEOUT_B4F, objects::GANGHIDEOUTB4F_CORP_SCOPE);
    };
    game.stack->push(base::make<render::Transition>(game, dark, std::move(done), render::TransitionOptions{.fadeIn = 32}));
  });
}

constexpr TalkRow HIDEOUT_TALK[] = {
    {texts::TEXT_GANGHIDEOUTB4F_GANG3, [](Scene& scene) { hideoutKeeper(scene, lines::GangHideoutB4FGang3AfterBattle); }},
    {texts::TEXT_GANGHIDEOUTB4F_GANG, [](Scene& scene) { hideoutKeeper(scene, lines::GangHideoutB4FGangAfterBattle); }},
    {texts::TEXT_GANGHIDEOUTB4F_BOSS, boss},
};
constexpr MapModule HIDEOUT_MAPS[] = {{.map = maps::GANG_HIDEOUT_B4F, .talk = HIDEOUT_TALK, .onVictory = hideoutVictory}};

}  // namespace

std::span<const MapModule> hideoutMaps() { return HIDEOUT_MAPS; }

}  // namespace gen1
