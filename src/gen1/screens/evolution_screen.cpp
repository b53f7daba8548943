/*
 * Plays an evolution and answers whether it took place; the creature itself is not changed here,
 * that is left to the caller's callback. The animation starts only after the first text, runs by a
 * step count, and ends in finish(), which brings back the earlier music before it closes.
 */
#include "gen1/creatures/sprites.hpp"
#include "gen1/screens/bag_menu.hpp"
#include "sound/sound.hpp"

namespace gen1 {

static constexpr int ROUND = 8, EVOLUTION_LENGTH = ROUND * 36;  // eight rounds, each shorter than the last

EvolutionScreen::EvolutionScreen(Game& game, Ref<Creature> creature, std::string species, Value done, bool stone)
    : Screen(game, "EvolutionScreen", std::move(done)), creature_(std::move(creature)), species_(std::move(species)), stone_(stone) {}

void EvolutionScreen::enter(Args) {
  if (!creature_) return close(false);
  if (game.music) {
    songBefore_ = game.music->current();
    if (std::string song = game.music->special(game.data, "evolution"); !song.empty()) game.music->play(game.data, song);
  }
  say(game.romText("_IsEvolvingText", "What? %s\nis changing!", Kivvet::displayName(game.data, *creature_)), [this] { step_ = 0; });
}

void EvolutionScreen::update(double) {
  if (step_ < 0) return;
  if (!stone_ && pressed("b")) return finish(false);
  if (++step_ >= EVOLUTION_LENGTH) finish(true);
}

void EvolutionScreen::finish(bool evolved) {
  std::string before = Kivvet::displayName(game.data, *creature_), after(game.dataset["kivvet"][species_]["name"].text(species_));
  if (game.sound) game.sound->playCry(game.data, evolved ? species_ : creature_->species);
  auto then = [this, evolved] {
    if (game.music && !songBefore_.empty()) game.music->play(game.data, songBefore_);
    close(evolved);
  };
  // Both values are below 0, so update() stands still while the text is open; -2 tells paint() to
  // show the new form.
  step_ = evolved ? -2 : -1;
  if (!evolved) return say(game.romText("_StoppedEvolvingText", "Huh? %s\nstayed as it was!", before), then);
  say(game.romText("_EvolvedText", "%s turned\ninto %s!", before, after), then, render::TextBox::soundOpts(game, "Get_Item2"));
}

void EvolutionScreen::paint() {
  if (step_ < 0) return creature(step_ == -2 ? species_ : creature_->species, 80, 80);
  // Rounds last 64, 56 and so on down to 8 steps, 288 together, and the new form fills the second
  // half of each. Step 100 is 36 into the second round, past its middle at 28, so the new form
  // shows.
  int round = 8 * ROUND, into = step_;
  while (into >= round && round > ROUND) {
    into -= round;
    round -= ROUND;
  }
  const bool changed = into >= round / 2;
  colour("BLACK", standing(Sprites::of(game.data, changed ? species_ : creature_->species, true).path, 80, 80));
}

}  // namespace gen1
