// Motions while the player chooses: the battler whose turn it is bounces, the target of a move blinks or glows.
#include "gen3/battle/catch_tutorial.hpp"
#include "gen3/battle_view/battle_screen.hpp"
#include "gen3/video/handheld.hpp"
#include "gen3/video/ui.hpp"

namespace gen3 {

// Advances the bounces, the blinking target and the glow of a move's targets by one step whenever
// `handleInput` calls `tick`. `mode` decides which of them run, and their state stays in
// `bounces_`, `target_` and `preview_` between steps. The glow belongs to double battles. In a
// catching lesson the same steps also time the choices that are made in place of the player.
static constexpr int THINKS = 64, LOOKS = 80;

void BattleScreen::tick() {
  const bool chooses = mode == Mode::Menu || mode == Mode::Moves || mode == Mode::Target || mode == Mode::Message;
  if (chooses) {
    if (mode == Mode::Menu)
      for (Bounce what : {Bounce::Healthbox, Bounce::Dez}) bounce(what, active, CHOOSER);
    if (mode == Mode::Target && target_) {
      bounce(Bounce::Healthbox, target_->cursor, AT_CURSOR);
      for (int position = 0; position < 4; ++position)
        if (position != target_->cursor) bounces_[size_t(Bounce::Healthbox)][size_t(position)].reset();
    }
    moveBounces();
    // The target changes between shown and hidden every 8 steps.
    if (target_ && --target_->counter <= 0) {
      target_->counter = BLINK;
      target_->hidden = !target_->hidden;
    }
    stepTutorialMenu();
  } else if (mode != Mode::Bag && mode != Mode::Party) {
    endBounces();
  }
  if (!state() || !state()->isDouble) return;
  if (mode == Mode::Moves) previewMove();
  stepPreview();
}

// --- bounces

void BattleScreen::bounce(Bounce what, int position, int speed) {
  auto& wave = bounces_[size_t(what)][size_t(position)];
  // A wave that already runs is left alone, so asking for it in each step does not restart it. The
  // two kinds start a quarter turn apart.
  if (!wave) wave = Wave{speed, what == Bounce::Healthbox ? 128 : 192};
}

void BattleScreen::moveBounces() {
  for (auto& kind : bounces_)
    for (auto& wave : kind) {
      // A new wave rests for one step at 0 before it moves.
      if (!wave || std::exchange(wave->fresh, false)) continue;
      wave->y = (handheld::sine(wave->phase) >> 8) + 1;
      // A full turn is 256: about 37 steps at speed 7, and 17 at speed 15.
      wave->phase = (wave->phase + wave->speed) % 256;
    }
}

// --- the catching lesson: the cursor waits, moves to an entry, waits again and chooses it

void BattleScreen::stepTutorialMenu() {
  if (!tutorialStep_ || headless_ || (mode != Mode::Menu && mode != Mode::Moves)) return;
  auto& [pointed, frames] = *tutorialStep_;
  const auto step = catchTutorial ? catch_tutorial::peek(*state()).step : catch_tutorial::Step::Bag;
  if (++frames < (mode == Mode::Moves ? LOOKS : THINKS)) return;
  frames = 0;
  if (step != catch_tutorial::Step::Throw) select();
  // The first wait ends with pointing, the second with choosing: the bag takes 64 + 64 steps, a
  // move 64 + 80. A throw needs one wait and makes no sound.
  if (step != catch_tutorial::Step::Throw && pointed++ == 0) {
    if (step == catch_tutorial::Step::Fight)
      openMoveMenu();
    else
      menuIndex = 2;
    return;
  }
  tutorialStep_.reset();
  if (catchTutorial)
    submitAction(catch_tutorial::take(*state()).action);
  else
    openTutorialBag();
}

// --- the positions that the highlighted move would hit

static constexpr int HELPING_HAND = 270;
static constexpr int PREVIEW_ALL[] = {114, 195, 201, 240, 241, 258, 300, 346}, PREVIEW_ALLIES[] = {54, 113, 115, 215, 219, 312};

void BattleScreen::previewMove() {
  const Gen3Battler* who = chooser();
  if (!who) return;
  const int move = who->move(moveIndex), partner = partnerOf(active), bits = targetBits(*who, move);
  std::array<bool, 4> met{};
  auto meets = [&](std::initializer_list<int> positions) {
    for (int position : positions) met[size_t(position)] = true;
  };
  // The level at which the glow starts; 0 puts the lights out, as for moves whose target is chosen
  // or random.
  int light = 8;
  switch (bits) {
    case MoveRow::SELECTED:
    case MoveRow::DEPENDS:
    case MoveRow::USER_OR_SELECTED:
    case MoveRow::RANDOM:
      meets({0, 1, 2, 3});
      light = 0;
      break;
    case MoveRow::BOTH:
    case MoveRow::OPPONENTS_FIELD:
      meets({1, 3});
      break;
    case MoveRow::USER:
      if (std::ranges::find(PREVIEW_ALL, move) != std::end(PREVIEW_ALL))
        meets({0, 1, 2, 3});
      else if (std::ranges::find(PREVIEW_ALLIES, move) != std::end(PREVIEW_ALLIES))
        meets({0, 2});
      else
        meets({move == HELPING_HAND ? partner : active});
      break;
    case MoveRow::FOES_AND_ALLY:
      meets({1, 3, partner});
      break;
    default:
      light = 0;
  }
  fadePreview(met, light, 8);
}

void BattleScreen::fadePreview(std::array<bool, 4> positions, int from, int delay) {
  // `previewMove` asks in every step, but a running fade is left to finish. After that the next
  // request starts it again, so the glow repeats.
  if (preview_.active) return;
  preview_.active = true;
  preview_.positions = positions;
  // The wait counts as already over, so the first level is written without delay.
  preview_.delay = preview_.delayed = delay;
  preview_.level = from;
  stepPreview();
}

void BattleScreen::resetPreview() {
  // Stops a running fade, which would make `clearPreview` do nothing, but keeps the lit levels
  // until that has written 0.
  preview_ = {.lit = preview_.lit};
  clearPreview();
}

void BattleScreen::stepPreview() {
  Preview& p = preview_;
  if (!p.active) return;
  if (p.finishing) {
    // Stays active for five more steps, which holds back the next fade, then forgets all but the
    // lit levels.
    if (p.ended++ == 4) p = {.lit = p.lit};
    return;
  }
  if (!p.writes) {
    // With a delay of 8, a level lasts 10 steps: 8 of waiting, one to get ready and one to write.
    // A glow from 8 writes 8, 6, 4, 2 and 0.
    if (p.delayed < p.delay) {
      ++p.delayed;
      return;
    }
    p.delayed = 0;
  } else {
    for (size_t position = 0; position < 4; ++position)
      if (p.positions[position]) p.lit[position] = p.level;
  }
  p.writes = !p.writes;
  if (p.writes) return;
  if (p.level == 0)
    p.finishing = true;
  else
    p.level = std::max(p.level - 2, 0);
}

}  // namespace gen3
