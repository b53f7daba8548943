/*
 * Brings creatures onto the field in small steps for callers to combine: lay or throw the balls,
 * open them, let the creatures grow, slide in the boxes, cry. Timed steps go through `begin`,
 * which hands a task to the host and returns a flag, and `waitFor`, which holds the caller until
 * that flag is set. What is seen changes directly in the stage and the battlers of the host's VM.
 * `openBalls` has to come before `emerge`, which carries on from the size and offset it leaves.
 */
#include "gen3/battle_view/intro_sendout.hpp"

#include <numbers>

#include "gen3/audio/audio.hpp"

namespace gen3 {

// Gives the music back too, in case a show is broken off between `lowerMusic` and `restoreMusic`.
void SendOut::reset() {
  motions.reset();
  restoreMusic();
}

// The flag is shared because the task can outlast this call: a caller may do other things first
// and wait later, or not at all.
auto SendOut::begin(int frames, std::function<void(double u, int frame)> step) -> DoneFlag {
  auto over = std::make_shared<bool>(false);
  host_.tweenStage(frames, std::move(step), [over] { *over = true; });
  return over;
}

// If the battle has become headless, the host has dropped the task: then there is nothing to wait for.
void SendOut::waitFor(const DoneFlag& over) {
  ShowFlow::until([&] { return *over || !host_.busy(); });
}

void SendOut::sound(const char* effect) const {
  if (game_.audio && !host_.vm.headless) game_.audio->playSe(effect);
}

// --- out of their balls

BattleStage::Ball& SendOut::ball(int position) {
  auto& ball = stage().balls[size_t(position)];
  if (!ball) {
    ball = BattleStage::Ball();
    ball->battler = position;
  }
  return *ball;
}

AnimPlaces::Point SendOut::landing(int position) const {
  constexpr int BELOW = 24;
  const auto [x, y] = host_.vm.places.center(position);
  return {x, y + BELOW};
}

static int itemOf(const Gen3Battler* who) { return who && who->dez ? who->dez->kivball.value_or(0) : 0; }

void SendOut::layBalls(const Positions& who) {
  for (int position : who) {
    const auto [x, y] = landing(position);
    ball(position) = {
        .visible = true, .x = float(x), .y = float(y), .battler = position, .ballId = BallOpen::kindOf(itemOf(st().at(position)))};
  }
}

void SendOut::throwBalls(const Positions& who) {
  constexpr int FLIES = 25, BOW = 120;
  constexpr double TURN = 2 * std::numbers::pi * 25 / 256;
  const AnimPlaces::Point hand = st().kivdude ? AnimPlaces::Point{32, 64} : AnimPlaces::Point{48, 70};
  // Sets the balls up afresh with their kind and place; after that only the place changes, to the
  // hand.
  layBalls(who);
  for (int position : who) {
    ball(position).x = float(hand.x);
    ball(position).y = float(hand.y);
  }
  animate(FLIES, [this, who, hand](double u, int frame) {
    for (int position : who) {
      BattleStage::Ball& one = ball(position);
      const auto [x, y] = landing(position);
      one.x = float(hand.x + (x - hand.x) * u);
      // The bow is highest halfway: at u = .5 it lifts the ball 120 * .25 = 30 px above the
      // straight line.
      one.y = float(hand.y + (y - hand.y) * u - BOW * u * (1 - u));
      one.rot = float(frame * TURN);
    }
  });
}

void SendOut::openBalls(const Positions& who) {
  sound("SE_BALL_OPEN");
  for (int position : who) {
    ball(position).frame = 1;
    ball(position).rot = 0;
    if (!host_.vm.headless) host_.balls.open(position, landing(position), itemOf(st().at(position)), BallOpen::Way::Out);
    BattlerPresent& comes = shown(position);
    comes.visible = true;
    comes.alpha = 1;
    comes.ox = 0;
    // Offset 16 and scale .16 are what `emerge` computes for u = 0, so the picture does not jump
    // between the two steps.
    comes.oy = 16;
    comes.scale = .16f;
    comes.darken = 0;
  }
}

void SendOut::emerge(const Positions& who) {
  constexpr int GROWS = 12;
  animate(GROWS, [this, who](double u, int) {
    for (int position : who) {
      shown(position).oy = float(16 * (1 - u));
      shown(position).scale = float(.16 + .84 * u);
      ball(position).frame = u < .5 ? 1 : 2;
    }
  });
  for (int position : who) ball(position).visible = false;
}

// Boxes at even positions come in from the right, those at odd ones from the left.
void SendOut::slideBoxes(const Positions& who, int frames) {
  constexpr float AWAY = 115;
  const auto place = [this, who](double u) {
    for (int position : who) stage().healthbox[size_t(position)].ox = float((position % 2 ? -AWAY : AWAY) * (1 - u));
  };
  for (int position : who) stage().healthbox[size_t(position)].visible = true;
  // Moves the boxes away before the first timed step; until then they would stand at whatever
  // offset they had before.
  place(0);
  animate(frames, [place](double u, int) { place(u); });
}

// --- cries

static constexpr int FAINTLY = 11, FIRST_OF_TWO = 1, FIRST_AND_FAINTLY = 12;

int SendOut::releaseCryMode(const Gen3Battler& who) {
  const std::string_view level = hpBarLevel(Adapter::hp(&who), Adapter::maxHp(&who));
  return !who.status.empty() || level == "yellow" || level == "red" ? FAINTLY : 0;
}

void SendOut::cry(int position, int mode, bool several) {
  constexpr int ASIDE = 25;
  const Gen3Battler* who = st().at(position);
  if (who && who->species && game_.audio && !host_.vm.headless)
    game_.audio->playCry(who->species, {.mode = mode, .pan = position % 2 ? ASIDE : -ASIDE, .release = several, .multi = st().multi});
}

void SendOut::waitForCry() {
  ShowFlow::until([this] { return !game_.audio || host_.vm.headless || game_.audio->isCryFinished(); });
}

void SendOut::cryInTurn(const Positions& who) {
  const bool several = who.size() > 1;
  for (int position : who) {
    const int alone = st().at(position) ? releaseCryMode(*st().at(position)) : 0;
    // Of several, the first cries in a mode of its own: 12 if it is weak, otherwise 1. The others,
    // and one that is alone, use 11 or 0.
    const bool first = several && position == who.front();
    cry(position, !first ? alone : alone ? FIRST_AND_FAINTLY : FIRST_OF_TWO, several);
    waitForCry();
  }
  restoreMusic();
}

void SendOut::lowerMusic() {
  constexpr int HALF = 128;
  // Acts only from `Loud`, so a second call changes nothing. In a multi battle, music that has
  // already stopped is left alone, or `restoreMusic` would start it again.
  if (!game_.audio || music_ != Music::Loud || (st().multi && game_.audio->isBgmStopped())) return;
  music_ = st().multi ? Music::Paused : Music::Low;
  if (st().multi)
    game_.audio->pauseBgm();
  else
    game_.audio->setBgmVolume(HALF);
}

void SendOut::restoreMusic() {
  constexpr int FULL = 256;
  // Reads and clears the state in one go, so a second call does nothing. Only `lowerMusic` sets
  // another state, and it does so after checking `audio`, which is therefore not checked again.
  const Music was = std::exchange(music_, Music::Loud);
  if (was == Music::Paused) game_.audio->resumeBgm();
  if (was == Music::Low) game_.audio->setBgmVolume(FULL);
}

// --- sparkles and motions

auto SendOut::sparkle(const Positions& who) -> DoneFlag {
  auto over = std::make_shared<bool>(false);
  Positions rare = who;
  std::erase_if(rare, [this](int position) {
    const Gen3Battler* one = st().at(position);
    return !one || !one->dez || !Kivvet::isShiny(*one->dez);
  });
  *over = rare.empty() || host_.vm.headless;
  // With nobody to sparkle, or headless, the flag is set from the start and a wait on it ends at
  // once.
  if (!*over) launcher_.launchShiny(rare, [over] { *over = true; });
  return over;
}

void SendOut::awaitMotions(const Positions& who) {
  ShowFlow::until([&] { return std::ranges::none_of(who, [this](int position) { return motions.busy(position); }); });
}

}  // namespace gen3
