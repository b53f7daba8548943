// The avatar leaves and arrives through the air: with the fly bird, or spinning as it teleports.
#include <cmath>

#include "gen3/field/field.hpp"
#include "gen3/field/field_effects_running.hpp"
#include "gen3/field/field_view.hpp"
#include "gen3/field/player.hpp"

namespace gen3::effect {
namespace {

constexpr int AVATAR_X = 120, AVATAR_Y = 72, ORDINARY = 2;  // the avatar's place on the handheld's screen; its usual sprite priority

// `turn` counts 256 parts of a circle.
int sine(int turn, int size) {
  // The table is built once, on the first call, with entries in 256ths. The mask wraps turns that
  // are negative or above 255. The shift rounds down: sine(129, 120) is 120 * -6 >> 8 = -3.
  static const auto TABLE = [] {
    std::array<int, 256> made;
    for (size_t i = 0; i < made.size(); ++i) made[i] = int(std::lround(256 * std::sin(double(i) * M_PI / 128)));
    return made;
  }();
  return size * TABLE[size_t(turn & 255)] >> 8;
}
// A cosine runs a quarter circle ahead of the sine, and a quarter is 64 of 256 parts.
int cosine(int turn, int size) { return sine(turn + 64, size); }

void turn(PlayerState& avatar) {
  static constexpr std::string_view ROUND[] = {"down", "left", "up", "right"};
  // An unknown facing becomes "down". From "right", at index 3, (3 + 1) % 4 leads back to "down".
  const auto now = std::ranges::find(ROUND, std::string_view(avatar.facing));
  avatar.facing = now == std::end(ROUND) ? "down" : ROUND[(now - ROUND + 1) % 4];
}

// Heights of the avatar as it jumps onto the bird and off it.
constexpr int JUMP_ON[] = {-4, -6, -8, -10, -11, -12, -12, -12, -11, -10, -9, -8, -6, -4, 0, 0};
// One entry is used per step, added to the height at which the avatar let go of the bird. The last
// 8 makes up for the 8 px that `fly` seats the rider above the bird.
constexpr int JUMP_OFF[] = {-2, -4, -5, -6, -7, -8, -8, -8, -7, -7, -6, -5, -3, -2, 0, 2, 4, 8};

}  // namespace

// --- the bird

void Bird::Scaling::step() {
  // `scale` counts in 256ths and `rot` in 65536ths of a circle. The step with k at 0 sets or
  // shifts the start value, so each flight needs a new Scaling.
  switch (kind) {
    case Kind::Leave:
      if (k == 0) {
        scale = 8;
        rot = -30 * 256;
      } else if (k <= 30) {
        scale += 28;
      }
      break;
    case Kind::Return:
      if (k == 0) {
        scale = 256;
        rot = 64 * 256;
      } else if (k <= 22) {
        scale -= 10;
      }
      break;
    case Kind::Out:
      scale += 24;
      break;
    case Kind::In:
      scale += k == 0 ? 512 : -16;
  }
  ++k;
}

void Bird::leave(int gender) {
  if (done) return;
  // The start values are set on the first call only. swoop() clears `began` and `done`, which is
  // what lets a bird be used for another path.
  if (!std::exchange(began, true)) {
    scaling = Scaling{Scaling::Kind::Leave};
    x = gender == 0 ? 128 : 118;
    y = -48;
    d1 = 64;
    d2 = 256;
  }
  // d2 is the speed in 256ths of a turn unit and grows by 96 per call. From 64, d1 passes 129 on
  // the 18th call, by which time the scale has reached 8 + 16 * 28 = 456.
  d1 += d2 / 256;
  x2 = cosine(d1, 120);
  y2 = sine(d1, 120);
  if (d2 < 2048) d2 += 96;
  if (d1 > 129) {
    done = true;
    scaling.reset();
  }
}

void Bird::goBack(int gender) {
  if (done) return;
  if (!std::exchange(began, true)) {
    scaling = Scaling{Scaling::Kind::Return};
    x = gender == 0 ? 112 : 100;
    y = -32;
    d1 = 240;
    d2 = 2048;
    d4 = 128;
  }
  const int speed = d2 / 256;
  d1 = (d1 + speed) % 256;
  // d1 wraps at 256, so the distance covered is summed separately in d3 and decides the end.
  d3 += speed;
  x2 = cosine(d1, 32);
  y2 = sine(d1, 120);
  if (d2 > 256) d2 -= d4;
  if (d4 < 256) d4 += 24;
  // The speed never falls below one unit per call, so d3 is sure to reach 60. It has 42 after nine
  // calls and 60 after 27.
  d2 = std::max(d2, 256);
  if (d3 >= 60) {
    done = invisible = true;
    scaling.reset();
  }
}

// Px from the avatar. On a picture larger than the handheld's the distances grow, so that the bird still enters and leaves at the edge.
Cell Bird::place(const Field& field) const {
  // On a view 480 px wide, a bird 60 px left of the avatar's place ends up -60 * 480 / 240 = -120
  // px away. Views under 240 by 160 are treated as that size.
  const int w = std::max(field.view->viewW(), 2 * AVATAR_X), h = std::max(field.view->viewH(), 160);
  return {(x + x2 - AVATAR_X) * w / (2 * AVATAR_X), (y + y2 - AVATAR_Y) * h / 160};
}

void Bird::fly(const Field& field, int width, int speed) {
  constexpr int SITS = 8;
  // Half a circle takes the bird from `width` on the right to the same distance on the left,
  // dipping to the avatar's height at turn 64. Speed 4 needs 32 calls, speed 2 needs 64.
  x2 = cosine(d2, width);
  y2 = sine(d2, AVATAR_Y);
  d2 = (d2 + speed) % 256;
  // The rider gets the bird's own offset, less the seat height, so both move as one until
  // `attached` is cleared.
  if (attached) {
    field.game.player->spriteXOffset = place(field).x;
    field.game.player->spriteYOffset = place(field).y - SITS;
  }
  if (d2 >= 128) done = true;
}

void Bird::step(const Field& field, int gender) {
  switch (routine) {
    case Routine::None:
      break;
    case Routine::Leave:
      leave(gender);
      break;
    case Routine::Swoop:
      fly(field, 140, 4);
      break;
    case Routine::WithPlayer:
      fly(field, 180, 2);
      if (d2 >= 128) scaling.reset();
      break;
    case Routine::Return:
      goBack(gender);
  }
  // This follows the routine, because a routine that has just finished may have dropped the
  // scaling.
  if (scaling) scaling->step();
}

void Bird::swoop() {
  // The path starts afresh, but `frame`, `scaling` and `invisible` are kept as they are.
  routine = Routine::Swoop;
  x = AVATAR_X;
  y = x2 = y2 = d1 = d2 = d3 = d4 = 0;
  began = done = attached = false;
}

void Bird::carry(int with, Scaling::Kind kind) {
  // The turn in d2 is not reset, so the ride goes on from where the swoop has got to. A new bird
  // needs swoop() first.
  attached = true;
  frame = with;
  scaling = Scaling{kind};
  routine = Routine::WithPlayer;
}

void Bird::draw(Stage& stage, const Camera& camera) const {
  constexpr float SIDE = 64, HALF = SIDE / 2;
  const EffectSheet* sheet = invisible ? nullptr : stage.sheets.load("fly_bird", {64, 64, 5});
  const auto quad = sheet ? sheet->quad(frame) : std::nullopt;
  host::Graphics* graphics = stage.graphics();
  if (!quad || !sheet->image || !graphics) return;
  const PlayerState& avatar = *stage.field.game.player;
  const Cell away = place(stage.field);
  const float centerX = float(avatar.px) - camera.x + 8 + float(away.x), centerY = float(avatar.py) - camera.y + float(away.y);
  graphics->setColor({});
  if (!scaling) return graphics->draw(sheet->image, *quad, centerX - HALF, centerY - HALF);
  const float size = float(scaling->scale) / 256;
  // The handheld clips a scaled sprite to twice its size, so above that only the middle is drawn.
  if (scaling->rot == 0 && size > 2) {
    // At size 3 the middle 2 * 64 / 3 = 42.7 px are drawn threefold, which makes 128 px, twice the
    // frame.
    const float shown = SIDE / size;
    const host::Quad middle{quad->x + HALF - shown, quad->y + HALF - shown, 2 * shown, 2 * shown};
    return graphics->draw(sheet->image, middle, centerX, centerY, {.sx = size, .sy = size, .ox = shown, .oy = shown});
  }
  // A `rot` of 64 * 256 is a quarter circle, and the minus sign reverses its direction for the
  // renderer.
  const float angle = -float(scaling->rot) * 2 * float(M_PI) / 65536;
  graphics->draw(sheet->image, *quad, centerX, centerY, {.angle = angle, .sx = size, .sy = size, .ox = HALF, .oy = HALF});
}

// --- flying with the bird

bool FlyOut::step(Stage& stage, int&) {
  PlayerState& avatar = *stage.field.game.player;
  switch (state) {
    case State::LeaveBall:
      avatar.fieldMoveAnim = 1;
      bird = Bird{.routine = Bird::Routine::Leave};
      state = State::WaitLeave;
      break;
    case State::WaitLeave:
      avatar.fieldMoveAnim = !bird->done;
      if (bird->done) {
        avatar.facing = "left";
        wait = 16;
        state = State::Swoop;
      }
      break;
    case State::Swoop:
      if (--wait > 0) break;
      stage.play("SE_M_FLY", 151);
      bird->swoop();
      state = State::JumpOn;
      break;
    case State::JumpOn:
      if (++wait < 8) break;
      avatar.flyRide = true;
      avatar.facing = "left";
      jump = wait = 0;
      state = State::FlyOff;
      break;
    case State::FlyOff:
      if (++wait < 10) break;
      // Only the first ten heights are used. A jump still running would overwrite the rider's
      // offset, as it is applied after bird->step.
      jump.reset();
      // Frames 1 and 3 serve the way out and 2 and 4 the way in, for genders 0 and 1.
      bird->carry(gender * 2 + 1, Bird::Scaling::Kind::Out);
      state = State::WaitOff;
      break;
    case State::WaitOff:
      if (!bird->done) break;
      // The offsets of the ride would otherwise stay on the avatar after the effect has ended.
      avatar.spriteXOffset = avatar.spriteYOffset = 0;
      avatar.flyRide = false;
      stage.field.player->setVisible(false);
      return true;
  }
  bird->step(stage.field, gender);
  if (jump) {
    avatar.spriteYOffset = JUMP_ON[*jump];
    if (++*jump == std::ssize(JUMP_ON)) jump.reset();
  }
  return false;
}

void FlyOut::drawFront(Stage& stage, const Camera& camera) const {
  if (bird) bird->draw(stage, camera);
}

bool FlyIn::step(Stage& stage, int&) {
  PlayerState& avatar = *stage.field.game.player;
  switch (state) {
    case State::Swoop:
      avatar.flyRide = true;
      avatar.facing = "left";
      stage.field.player->setVisible(true);
      bird.emplace().swoop();
      bird->carry(gender * 2 + 2, Bird::Scaling::Kind::In);
      // At the ride's speed of 2, the 33rd step uses turn 64, where x2 is 0 and y2 is 72: exactly
      // the avatar's place.
      wait = 33;
      state = State::WithBird;
      break;
    case State::WithBird:
      // Once the scale is down to 256 the bird has its normal size, so it changes to its plain
      // frame and the faster swoop.
      if (bird->scaling && bird->scaling->scale == 256) {
        bird->scaling.reset();
        bird->frame = 0;
        bird->routine = Bird::Routine::Swoop;
      }
      if (--wait > 0) break;
      bird->attached = false;
      // The jump starts from the rider's last offset, so the avatar does not jerk when it lets go.
      baseY = avatar.spriteYOffset;
      wait = 0;
      state = State::JumpOff;
      break;
    case State::JumpOff:
      avatar.spriteYOffset = baseY + JUMP_OFF[wait];
      if (++wait == std::ssize(JUMP_OFF)) state = State::Pose;
      break;
    case State::Pose:
      if (!bird->done) break;
      avatar.spriteXOffset = avatar.spriteYOffset = 0;
      avatar.flyRide = false;
      stage.field.player->startFieldMove(wait = 24);
      state = State::Return;
      break;
    case State::Return:
      if (--wait > 0) break;
      avatar.fieldMoveAnim = 1;
      // Needed before Return: `done` is still set from the flight, and goBack would leave at once.
      bird->swoop();
      bird->routine = Bird::Routine::Return;
      state = State::WaitReturn;
      break;
    case State::WaitReturn:
      avatar.fieldMoveAnim = 1;
      if (!bird->done) break;
      bird.reset();
      wait = 16;
      state = State::End;
      break;
    case State::End:
      avatar.fieldMoveAnim = --wait > 0;
      if (wait > 0) break;
      avatar.facing = "down";
      return true;
  }
  if (bird) bird->step(stage.field, gender);
  return false;
}

void FlyIn::drawFront(Stage& stage, const Camera& camera) const {
  if (bird) bird->draw(stage, camera);
}

// --- teleporting

bool TeleportOut::step(Stage& stage, int&) {
  constexpr int EVERY = 8, ROUNDS = 8, FAST = 4, GONE = 168;
  PlayerState& avatar = *stage.field.game.player;
  if (!rising) {
    // A turnIn of 0 turns the avatar at once, and after that every eighth step.
    if (turnIn == 0 || --turnIn == 0) {
      turn(avatar);
      turnIn = EVERY;
      ++turns;
    }
    // The rise begins after at least eight turns, and only when the avatar faces the way it did at
    // the start.
    if (turns < ROUNDS || avatar.facing != from) return false;
    rising = true;
    turnIn = FAST;
    stage.play("SE_WARP_IN", 39);
    return false;
  }
  if (--turnIn <= 0) {
    turnIn = FAST;
    turn(avatar);
  }
  height += speed;
  avatar.spriteYOffset = -height;
  // The speed doubles every four steps until it is at least 8, so the avatar shoots upward.
  if (--change <= 0) {
    change = FAST;
    if (speed < 8) speed *= 2;
  }
  if (height > 8) avatar.oamPriority = 1;
  if (height < GONE) return false;
  avatar.spriteYOffset = 0;
  avatar.oamPriority = ORDINARY;
  stage.field.player->setVisible(false);
  return true;
}

bool TeleportIn::step(Stage& stage, int&) {
  constexpr int FAST = 4, EVERY = 8, SLOWS = -48, ROUNDS = 4;
  PlayerState& avatar = *stage.field.game.player;
  if (landed) {
    avatar.spriteYOffset = 0;
    if (--turnIn > 0) return false;
    turn(avatar);
    turnIn = EVERY;
    // At least five turns follow the landing, and then as many more as it takes to face down.
    return ++turns > ROUNDS && avatar.facing == "down";
  }
  y2 += speed;
  avatar.oamPriority = y2 >= -8 ? ORDINARY : 1;
  // Within the last 48 px the speed drops by one at even heights. It stops at 1, so the avatar is
  // sure to reach the ground.
  if (y2 >= SLOWS && speed > 1 && y2 % 2 == 0) --speed;
  if (--turnIn == 0) {
    turnIn = FAST;
    turn(avatar);
  }
  if (y2 >= 0) {
    y2 = 0;
    landed = true;
    // Makes the first slow turn come on the very next step.
    turnIn = 1;
  }
  avatar.spriteYOffset = y2;
  return false;
}

}  // namespace gen3::effect
