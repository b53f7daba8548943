/*
 * Plays a throw as one routine that is suspended at each `ShowFlow` wait and resumed by `step`
 * once a frame. The routine sets position, turn and lid, and `step` turns these into the ball on
 * the stage; the creature's scale and offset are written directly. `fly` chooses the path: dodge,
 * or take in, fall, and then break open or shake. The ball's place is `at_` plus `off_`, and
 * `settle` folds the offset into `at_` before a new path starts there.
 */
#include "gen3/battle_view/thrown_ball.hpp"

#include "gen3/audio/audio.hpp"
#include "gen3/battle_view/show_flow.hpp"
#include "gen3/video/handheld.hpp"

namespace gen3 {

using namespace handheld;

static constexpr uint16_t BLACK = 0, BALL_WHITE = 0x7FFF;

ThrownBall::ThrownBall(AnimHost& host, const Throw& how)
    : host_(host), how_(how), dez_(host.vm.present[size_t(how.target)]), shown_(host.vm.stage.ball), at_(how.from), flow_([this] {
        fly();
      }) {
  shown_ = {.battler = how.target, .ballId = BallOpen::kindOf(how.item)};
  if (!how.byTrainer) play("SE_BALL_THROW");
}

void ThrownBall::play(std::string_view sound) const {
  if (host_.vm.audio) host_.vm.audio->playSe(sound);
}

bool ThrownBall::step() {
  // The arm moves before the routine resumes, so `fly` sees this frame's count when it waits for
  // the throw.
  if (how_.byTrainer) arm_.step(host_.vm.stage.player, how_.leans);
  if (!flow_.resume()) {
    shown_.visible = false;
    shown_.blend.reset();
    return false;
  }
  // Counts the frames since `moveLid` and stops at 11, where `lidRests` becomes true. The first
  // five show picture 1, the later ones `lid_`.
  lidMoved_ = std::min(lidMoved_ + 1, LID + 1);
  const auto [x, y] = middle();
  shown_.visible = !gone_;
  shown_.x = float(x);
  shown_.y = float(y);
  shown_.frame = lidMoved_ <= LID / 2 ? 1 : lid_;
  shown_.rot = float(-turned_ * M_PI / 0x8000);
  return true;
}

// --- the flight

void ThrownBall::fly() {
  constexpr int FRAMES = 34, HEIGHT = -40, ABOVE = 16;
  if (how_.byTrainer) {
    ShowFlow::until([this] { return arm_.hasThrown(); });
    play("SE_BALL_THROW");
    ShowFlow::frame();
  }
  const auto [x, y] = host_.vm.places.center(how_.target);
  Flight way(at_, {x, y - ABOVE}, FRAMES, HEIGHT);
  ShowFlow::frame();
  for (; way.step(); ShowFlow::frame()) off_ = {way.x, way.y + way.arcY};
  if (how_.ending == Dodged) {
    dodge();
  } else {
    takeIn();
    fall();
    if (how_.ending == AtOnce)
      breakOpen();
    else
      shakes();
  }
  decided = true;
  ShowFlow::frame();
}

void ThrownBall::dodge() {
  constexpr int FRAMES = 34, ASIDE = 8, GROUND = 144, WIDE = 32, OUT_OF_SIGHT = 65;
  ShowFlow::frame();
  settle();
  // The arc is added to x here, not y, so the ball swerves sideways as it drops. The loop ends
  // once its middle reaches y 65, before the path's end at 144.
  Flight way(at_, {at_.x - ASIDE, GROUND}, FRAMES, WIDE);
  do {
    if (!way.step()) break;
    off_ = {way.x + way.arcY, way.y};
    ShowFlow::frame();
  } while (middle().y < OUT_OF_SIGHT);
}

// --- the creature goes in

void ThrownBall::takeIn() {
  constexpr int OPEN = 10, SHRINK = 28, SOUND = 10;
  settle();
  moveLid(2);
  host_.balls.open(how_.target, at_, how_.item, BallOpen::Way::In);
  play("SE_BALL_OPEN");
  ShowFlow::wait(1 + OPEN);

  // The way to the ball in 1/256 pixel per frame. For a distance of 28 pixels `rise` is 256, and
  // frame 28 gives an offset of -28; the scale is then 256/1152, about 0.22.
  const int rise = int((how_.middle + dez_.oy - float(at_.y)) * 256 / SHRINK);
  for (int frame = 1; frame <= SHRINK; ++frame) {
    ShowFlow::frame();
    if (frame == SOUND) play("SE_BALL_TRADE");
    dez_.scale = 256.f / float(256 + 32 * frame);
    dez_.oy = float(-rise * frame >> 8);
  }
  ShowFlow::frame();
  dez_.scale = 1;
  dez_.visible = false;
  ShowFlow::frame();
  moveLid(0);
  ShowFlow::frame();
  ShowFlow::until([this] { return lidRests(); });
}

// It bounces four times, lower each time.
void ThrownBall::fall() {
  constexpr int HEIGHT = 40, DOWN = 64;
  static constexpr std::string_view SOUNDS[] = {"SE_BALL_BOUNCE_1", "SE_BALL_BOUNCE_2", "SE_BALL_BOUNCE_3", "SE_BALL_BOUNCE_4"};
  // The base moves to the ground and the offset takes back the same 40 pixels, so the ball does
  // not jump.
  at_.y += HEIGHT;
  off_.y = -HEIGHT;
  ShowFlow::frame();
  // Angle 64 is a quarter turn, where the height is 0. The first round only drops from 40; the
  // others first rise from the angle left over, to 30, 20 and 10, at a faster pace.
  for (int jump = 0, angle = 0; jump < 4; ++jump) {
    const int pace = jump + 4, height = HEIGHT - 10 * jump;
    for (; angle > 0; angle -= pace, ShowFlow::frame()) off_.y = -Cos(angle, height);
    for (angle = 0; angle < DOWN; ShowFlow::frame()) {
      off_.y = -Cos(angle, height);
      if ((angle += pace) < DOWN) continue;
      play(SOUNDS[jump]);
      if (jump == 3) off_.y = 0;
    }
  }
}

// --- it shakes

void ThrownBall::shakes() {
  constexpr int REST = 31;
  for (int shaken = 1, way = 1;; ++shaken, way = -way) {
    ShowFlow::wait(REST - 1);
    shake(way);
    ShowFlow::frame();
    if (how_.ending == Holds && shaken == 3) return click();
    // Relies on the numbers of `Ending`: `AfterTwo` is 2, so the ball opens after the second
    // shake.
    if (how_.ending == shaken) return breakOpen();
  }
}

static constexpr int TURN = 768;

// Counted in `TURN`, the ball turns to -9, is set back to -8, then rolls to +5 and to 0. The rolls
// move it 3 pixels, 5 back and 2 forward, so turn and place both end where they began.
void ThrownBall::shake(int way) {
  turned_ = -TURN * way;
  play("SE_BALL");
  ShowFlow::frame();
  roll(8, way);
  turned_ += TURN * way;
  ShowFlow::frame();
  roll(13, -way);
  roll(5, way);
}

void ThrownBall::roll(int frames, int way) {
  constexpr int PIXEL = 256, SPEED = 176;
  for (int part = 0; frames > 0; --frames, ShowFlow::frame()) {
    if (part >= PIXEL) {
      off_.x += way;
      part -= PIXEL;
    } else {
      part += SPEED;
    }
    turned_ -= TURN * way;
  }
}

// --- it breaks open, or holds

void ThrownBall::breakOpen() {
  constexpr int REST = 31, GROW = 12;
  ShowFlow::wait(REST);
  moveLid(2);
  turned_ = 0;
  host_.balls.open(how_.target, middle(), how_.item, BallOpen::Way::Out);
  play("SE_BALL_OPEN");
  dez_.visible = true;
  for (int frame = 0; frame <= GROW; ++frame, ShowFlow::frame()) {
    dez_.scale = float(40 + 18 * frame) / 256;
    if (frame) dez_.oy = float((0x1000 - 288 * frame) >> 8);
    // The lid rests at frame 11, so the ball vanishes just before the creature has its full size.
    gone_ = lidRests();
  }
  dez_.scale = 1;
  dez_.oy = 0;
  gone_ = true;
  ShowFlow::frame();
}

void ThrownBall::click() {
  struct Star {
    int x, y, height;
  };
  static constexpr Star STARS[] = {{10, 2, -3}, {15, 0, -4}, {-10, 2, -4}};
  constexpr int DARK = 6;
  ShowFlow::wait(1 + 39);
  play("SE_BALL_CLICK");
  shown_.blend = Blend{DARK, BLACK};
  const Point at = middle();
  for (const Star& star : STARS) host_.balls.star(at, {at.x + star.x, at.y + star.y}, star.height);
  ShowFlow::wait(20);
  host_.balls.fadeThrownBall(DARK, 0, BLACK, 2);
  ShowFlow::wait(35);
  // Set before the wait of 220 frames, so the result can be told while `step` still returns true.
  decided = true;
  if (Audio* audio = host_.vm.audio) {
    audio->stopAll();
    audio->playSe(audio->resolveSong("MUS_CAUGHT_INTRO"));
  }
  ShowFlow::wait(220);

  ShowFlow::frame();
  host_.balls.fadeThrownBall(0, 16, BALL_WHITE);
  for (int part = 15; part >= 0; --part) {
    ShowFlow::wait(2);
    shown_.alpha = float(part) / 16;
  }
  ShowFlow::frame();
  gone_ = true;
  ShowFlow::until([this] { return !host_.balls.isFading(); });
  ShowFlow::frame();
}

}  // namespace gen3
