/*
 * Builds the parts that show a battle, joins them and hands them out as one `Presentation`. Cues
 * between parts run through callbacks that the constructor sets: a script's throw goes to
 * `catching_`, and the scene draws sparks and streaks through their owners.
 */
#include "gen3/game/screen_presentation.hpp"

#include "gen3/battle_anims/routines.hpp"
#include "gen3/video/ui.hpp"

namespace gen3 {

static AnimNames allRoutines() {
  AnimNames names;
  addAnimations(names);
  return names;
}

// Members are built in the order of their declaration in the class. `switches_` is given `events_`
// before that one is built, so its constructor must not use it yet.
ScreenPresentation::ScreenPresentation(Game& game)
    : quiet_(game),
      names_(allRoutines()),
      vm_(names_, game.cosmetic()),
      host_(vm_, game.tasks, *game.kivvet),
      scene_(*game.ui, host_),
      screen_(game, host_, scene_),
      launcher_(game, host_, scene_.battlers.pics),
      out_(game, screen_, host_, launcher_),
      intro_(game, host_, launcher_, out_, [this] { return scene_.backdrop.pictureName(); }),
      switches_(game, screen_, host_, out_, quietPresentation_.switches, events_),
      events_(game, screen_, host_, launcher_, switches_),
      catching_(game, screen_, host_, scene_.battlers.pics, quietPresentation_.catching),
      streaks_(game, screen_, vm_, [this](int position) { return scene_.battlers.middleOf(*screen_.state(), position, {}); }),
      exp_(game, screen_, host_, launcher_, streaks_, quietPresentation_.exp),
      evolution_(game, host_, quietPresentation_.evolution) {
  vm_.audio = game.audio;
  host_.balls.cache = &game.cache;
  // These callbacks hold `this`, so the object must not move afterwards.
  scene_.sparks = [this, &game] { host_.balls.draw(*game.ui); };
  vm_.throwBall = [this](bool byTrainer) { return catching_.throwForScript(byTrainer); };
  scene_.streaks = [this] { streaks_.draw(); };
}

Presentation ScreenPresentation::faces() {
  return {screen_, host_, events_, intro_, switches_, catching_, exp_, evolution_, scene_.backdrop};
}

}  // namespace gen3
