/*
 * Queues the pending evolutions and opens one scene for each `update` call; a battle that is
 * headless at the start goes to `quiet_` instead.
 */
#include "gen3/battle_view/evolution_show.hpp"

#include "base/logger.hpp"
#include "gen3/audio/audio.hpp"

namespace gen3 {

void EvolutionShow::reset() {
  pending_.clear();
  next_ = 0;
  done_ = {};
}

bool EvolutionShow::begin(std::vector<Evolution::Pending> pending, Say say, Done done) {
  reset();
  if (host_.vm.headless || pending.empty()) return quiet_.begin(std::move(pending), std::move(say), std::move(done));
  pending_ = std::move(pending);
  say_ = std::move(say);
  done_ = std::move(done);
  return true;
}

// Not called while a scene is open. If the battle has become headless, the rest evolves without scenes.
bool EvolutionShow::update() {
  if (host_.vm.headless) {
    // Those before `next_` have had their scene: of three with `next_` 1, the last two go on.
    // `done_` is held back because it is called below.
    pending_.erase(pending_.begin(), pending_.begin() + ptrdiff_t(next_));
    quiet_.begin(std::exchange(pending_, {}), say_, {});
  }
  if (busy()) {
    show(pending_[next_++]);
    return false;
  }
  // Taken out first because `reset` clears it, and called last so that the callback finds an empty
  // queue.
  const Done done = std::exchange(done_, {});
  reset();
  if (done) done();
  return true;
}

void EvolutionShow::show(const Evolution::Pending& one) {
  constexpr int VICTORY = 311;
  Value song;
  if (game_.audio) {
    const auto& playing = game_.audio->currentSong();
    const std::optional<int> victory = game_.audio->role("victoryWild");
    song = playing ? playing->id : Value(victory.value_or(VICTORY));
  }
  const Ref<Table> scene = table({{"dez", one.dez}, {"target", one.toSpecies}, {"canStop", true}, {"savedSong", song}, {"battle", true}});
  if (game_.screens.push(game_, "evolution_scene", scene)) return;
  Logger::warn("[game3/evo] evolution scene failed to open: no layer pushed");
  // Without a scene nothing else would evolve the creature, so it is done here, unless it already
  // has the new species.
  if (one.dez->species != one.toSpecies) Evolution(game_).apply(one.dez, one.toSpecies);
}

}  // namespace gen3
