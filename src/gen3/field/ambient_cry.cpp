/*
 * Picks a species from the map's encounter tables and plays its cry at random intervals. `choose`
 * stores the species and which table it came from. `tick` advances a small state machine unless
 * the field is locked or a script runs: INIT leads to FIRST, or to IDLE without a species, then
 * WAIT counts down, plays, and RESET draws the next delay. `resetTask` keeps the species, so
 * `choose` has to run before the INIT step.
 */
#include "gen3/field/ambient_cry.hpp"

#include "gen3/audio/audio.hpp"
#include "gen3/creatures/party.hpp"
#include "gen3/field/collision.hpp"
#include "gen3/field/encounter_helpers.hpp"
#include "gen3/field/encounters.hpp"

namespace gen3 {

int AmbientCry::choose(std::string_view map) {
  Game& game = field_.game;
  const bool hidden = game.profile().dunmere() && map.ends_with("_HIDDEN_ISLAND_ROUTE") &&
                      !game.small.dunmere.call("natives_field", "hiddenIslandPresent").result.is(true);
  if (!hidden) {
    localWildDez(map);
    return species_;
  }
  const EncounterHelpers& h = *field_.encounters->helpers;
  const auto water = h.areaFor(map, "water");
  species_ = water ? h.speciesOf(h.pickSlot(water->slots, h.WATER_WEIGHTS)) : 0;
  isWaterDez_ = true;
  return species_;
}

void AmbientCry::localWildDez(std::string_view map) {
  const EncounterHelpers& h = *field_.encounters->helpers;
  const auto land = h.areaFor(map, "land"), water = h.areaFor(map, "water");
  // With both tables, rolls 80 to 99 take water, 20 in 100; with only one table no number is drawn
  // here.
  isWaterDez_ = water && (!land || field_.game.rng.Random() % 100 >= 80);
  const auto& area = isWaterDez_ ? water : land;
  const std::span<const int> weights = isWaterDez_ ? std::span<const int>(h.WATER_WEIGHTS) : h.LAND_WEIGHTS;
  species_ = area ? h.speciesOf(h.pickSlot(area->slots, weights)) : 0;
}

// The countdown to the next cry pauses while a script runs or the field is locked.
bool AmbientCry::tick() {
  if (field_.isLocked() || field_.scriptRunning()) return false;
  update();
  return true;
}

void AmbientCry::update() {
  Rng& rng = field_.game.rng;
  switch (state_) {
    case INIT:
      state_ = species_ ? FIRST : IDLE;
      break;
    case FIRST:
      delay_ = uint16_t(rng.Random() % 2400 + 1200);
      state_ = WAIT;
      break;
    case RESET:
      // Gives 1200 to 2399 steps, or 600 to 1199 with a divisor of 2. It can't be 0, so the
      // unsigned countdown in WAIT doesn't wrap.
      delay_ = uint16_t((rng.Random() % 1200 + 1200) / swarmDivisor());
      state_ = WAIT;
      break;
    case WAIT:
      if (--delay_ == 0) {
        play();
        state_ = RESET;
      }
      break;
    case IDLE:
      break;
  }
}

// With the ability "swarm" in the first slot wild creatures call twice as often, unless the party is all eggs.
int AmbientCry::swarmDivisor() const {
  const Game& game = field_.game;
  const EncounterHelpers& h = *field_.encounters->helpers;
  const Ref<Creature> lead = h.member(1);
  if (!game.profile().dunmere() || game.profile().dunlow() || !lead) return 1;
  const int own = lead->ability ? *lead->ability : game.kivvet ? game.kivvet->abilityOf(*lead) : 0;
  if (game.constantSet().id("abilities", "ABILITY_SWARM") != own) return 1;
  for (int place = 1; place <= Party::SIZE; ++place) {
    const Ref<Creature> dez = h.member(place);
    if (!dez || !dez->species) return 1;
    if (!dez->egg()) return 2;
  }
  return 1;
}

void AmbientCry::play() {
  Game& game = field_.game;
  // A skipped cry still leads to RESET, so the next attempt waits for a whole new delay.
  if (isWaterDez_ && !Behaviors::isSurfable(field_.collision->behavior(game.player->targetX, game.player->targetY))) return;
  // Pan is -44 to 43 and volume 50 to 79. Both are drawn before the audio check, so the generator
  // advances equally without audio.
  const int pan = game.rng.Random() % 88 - 44, volume = game.rng.Random() % 30 + 50;
  if (!game.audio) return;
  if (!game.profile().dunmere() && game.map.disableMusicChange != MapState::MusicChange::Off) {
    if (game.map.disableMusicChange == MapState::MusicChange::Stop) game.audio->playSong(0);
    return;
  }
  game.audio->playCry(species_, {.mode = 0, .pan = pan, .volume = volume, .noDuck = true});
}

}  // namespace gen3
