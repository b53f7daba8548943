// Chooses the transition into a battle. Numbers up to the champion's are those of all editions; what follows differs by family.
#pragma once

#include "gen3/session/game.hpp"

namespace gen3 {

enum TransitionId {
  TRANSITION_BLUR,
  TRANSITION_SWIRL,
  TRANSITION_SHUFFLE,
  TRANSITION_BIG_KIVBALL,
  TRANSITION_KIVBALLS_TRAIL,
  TRANSITION_CLOCKWISE_WIPE,
  TRANSITION_RIPPLE,
  TRANSITION_WAVE,
  TRANSITION_SLICE,
  TRANSITION_WHITE_BARS_FADE,
  TRANSITION_GRID_SQUARES,
  TRANSITION_ANGLED_WIPES,
  TRANSITION_ELITE_FOUR_1,
  TRANSITION_CHAMPION = TRANSITION_ELITE_FOUR_1 + 4,
  TRANSITION_SPIRAL  // of the first family alone
};

struct TransitionPlace {  // where a battle takes place
  enum Terrain { Normal, Cave, Flash, Water };
  static Terrain of(const Game& game, std::optional<int> behavior, int mapType, std::string_view mapKind, int flashLevel);

  Terrain terrain = Normal;
  int playerLevel = 5, foeLevel = 3;
  bool pyramid = false;
};
int pickWild(const Game& game, const TransitionPlace& place);
int pickTrainer(const Game& game, const TransitionPlace& place, int trainer,
                std::optional<int> trainerClass);  // no class: a facility's trainer
int pickForFacility(const Game& game, std::string_view facility,
                    Random& chance);  // `facility`: "dome", "pyramid" or another battle facility

}  // namespace gen3
