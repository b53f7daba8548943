/*
 * Runs a ride over a fixed length of waves and keeps the best score in the save. `update` moves
 * the course forward, then hands the step to `ride` on the water or `fly` in the air, and `fly`
 * calls `land` at touchdown. A bad landing puts the rider under water, where the course goes on
 * without control. The water is a pure function of distance, so physics and picture agree without
 * sharing a stored wave.
 */
#include "gen1/screens/surfing_minigame.hpp"

#include <numbers>

#include "render/renderer.hpp"

namespace gen1 {

static constexpr double COURSE = 9000;                                             // px
static constexpr double TOP_SPEED = 3.2, SLOW = 1.2, HIGHEST = 3, GRAVITY = 0.09;  // px a step, and what each step takes from a jump
static constexpr double SPIN = 0.13, CROOKED = 0.8;                                // radians: a step's turn, and what a landing forgives
static constexpr int SURFER_X = 56, SEA_LEVEL = 100, SUNK_STEPS = 50, PRAISE_STEPS = 70, LANDED = 5;
static constexpr std::string_view RIDER = "FOLLOWER", BEST = "surfHiScore";

// The water's height at `x`, and its slope.
static double waterAt(double x) { return 15 * std::sin(x / 44) + 6 * std::sin(x / 17 + 1); }
// The derivative of `waterAt`, term by term. Change both together, or the board will no longer lie
// along the drawn water.
static double climbAt(double x) { return 15. / 44 * std::cos(x / 44) + 6. / 17 * std::cos(x / 17 + 1); }

SurfingMinigame::SurfingMinigame(Game& game, Value finish) : Screen(game, "SurfingMinigame", std::move(finish)) {
  isMenu = false;
  isMinigame = true;
  playSceneMusic(game, "surf");
}

void SurfingMinigame::update(double) {
  bool over = distance_ >= COURSE;
  // B ends the ride at any time. A ends it only past the course, since before that it is the jump
  // button.
  if (pressed("b") || (over && pressed("a"))) {
    theme->press();
    return finish();
  }
  if (over) return;
  distance_ += speed_;
  if (praiseLeft_ > 0) --praiseLeft_;
  if (underwaterLeft_ > 0) {
    --underwaterLeft_;
    return;
  }
  // This pair of values is the only record of being airborne; `land` sets both to zero to return
  // to riding.
  if (height_ > 0 || climbSpeed_ > 0)
    fly();
  else
    ride();
}

void SurfingMinigame::ride() {
  double slope = climbAt(distance_ + SURFER_X);
  // Screen y grows downwards, so rising water needs a negative angle.
  angle_ = -std::atan(slope);
  // A slope of 0.2 is the balance point: steeper water costs speed, anything flatter gains it.
  speed_ = std::clamp(speed_ - slope * 0.02 + 0.004, SLOW, TOP_SPEED);  // downhill is faster
  if (!pressed("a")) return;
  theme->play("Ledge_Jump");
  // The take-off grows with slope and speed: slope 0.5 at speed 2 gives 1.2 + 1.6 = 2.8, and at
  // speed 3 the sum of 3.6 is cut to 3. Flat or falling water gives the bare 1.2.
  climbSpeed_ = std::min(1.2 + 1.6 * std::max(0.0, slope) * speed_, HIGHEST);
  turnedAngle_ = 0;
  height_ = climbSpeed_;
}

void SurfingMinigame::fly() {
  double before = waterAt(distance_ + SURFER_X - speed_), now = waterAt(distance_ + SURFER_X);
  // Height is measured from the water, so the water's own rise is taken off. Climbing 2 while the
  // water rises 0.5 adds 1.5. `speed_` does not change in flight, so subtracting it gives exactly
  // the previous position.
  height_ += climbSpeed_ - (now - before);
  climbSpeed_ -= GRAVITY;
  double spin = SPIN * (game.input->isDown("right") - game.input->isDown("left"));
  angle_ += spin;
  turnedAngle_ += spin;
  if (height_ <= 0) land(climbAt(distance_ + SURFER_X));
}

void SurfingMinigame::land(double slope) {
  height_ = climbSpeed_ = 0;
  // The water lies at minus `atan(slope)`, so the sum is the angle between board and water.
  // `remainder` brings it to between -π and π, so full turns do not count as crooked.
  double crooked = std::remainder(angle_ + std::atan(slope), 2 * std::numbers::pi);
  if (std::abs(crooked) > CROOKED) {
    theme->play("Collision");
    underwaterLeft_ = SUNK_STEPS;
    speed_ = SLOW;
    return;
  }
  // Rounding counts an almost complete turn. Left and right turning cancel out in `turnedAngle_`.
  // One turn scores 5 + 50 = 55, two score 155, three 305.
  int turns = int(std::round(std::abs(turnedAngle_) / (2 * std::numbers::pi)));
  lastTrick_ = LANDED + 50 * turns * (turns + 1) / 2;
  score_ += lastTrick_;
  praiseLeft_ = PRAISE_STEPS;
  if (turns > 0) theme->play("Purchase");
}

void SurfingMinigame::finish() {
  // Taking the larger value means a poor or abandoned ride never lowers the record.
  game.save->set(BEST, std::max(score_, game.save->get(BEST).whole()));
  close();
}

void SurfingMinigame::paint() {
  host::Graphics& g = *theme->graphics;
  auto surface = [&](int x) { return std::round(float(SEA_LEVEL - waterAt(distance_ + x))); };
  colour("BLUEMON", {0, 0, 160, 144});
  // Laid after the full-screen palette, in columns two pixels wide that end at the surface, so the
  // rider's colours follow the wave.
  for (int x = SURFER_X - 24; x < SURFER_X + 24; x += 2) colour(RIDER, {float(x), 0, 2, surface(x)});  // above the water
  static constexpr host::Color WATER{170 / 255.f, 170 / 255.f, 170 / 255.f};
  for (int x = 0; x < 160; x += 2) {
    float top = surface(x);
    g.setColor(WATER);
    g.rectangle(true, {float(x), top, 2, 144 - top});
    ink();
    g.rectangle(true, {float(x), top, 2, 2});
  }
  float y = float(SEA_LEVEL - waterAt(distance_ + SURFER_X) - height_) + (underwaterLeft_ > 0 ? 14 : 0);
  {
    // The inner block confines the shift and rotation to rider and board; the score after it is
    // placed on the upright screen again.
    host::Saved moved(g);
    g.translate(SURFER_X, y);
    g.rotate(float(angle_));
    g.setColor({});
    std::string path(game.dataset["icons"][RIDER]["image"].text());
    if (auto rider = path.empty() ? nullptr : theme->assets.image(path))
      g.draw(rider, host::Quad{0, 0, 16, 16}, 8, -18, {.sx = -1});  // mirrored, to look ahead
    ink();
    const float board[] = {-16, -3, 14, -3, 18, -6, 14, 1, -13, 1};
    g.polygon(true, board);
  }
  text(game.strings("SCORE %d", score_), 1, 1);
  textRight(game.strings("BEST %d", std::max(score_, game.save->get(BEST).whole())), 19, 3);  // beside a long score there is no room
  // The last step can overshoot the course, so the share is capped at 1 to keep the bar within 144
  // pixels.
  g.rectangle(true, {8, 20, float(144 * std::min(1.0, distance_ / COURSE)), 2});
  if (distance_ >= COURSE) {
    box(2, 5, 16, 5);
    return text(game.strings.lookup("THE WAVE ENDS."), 3, 7);
  }
  if (praiseLeft_ > 0 && lastTrick_ > LANDED) text("+" + std::to_string(lastTrick_), 6, (y - 44) / 8);
}

SurfHiScore::SurfHiScore(Game& game, Value done) : Screen(game, "SurfHiScore", std::move(done)) {}

void SurfHiScore::update(double) {
  if (pressed("a") || pressed("b")) {
    theme->press();
    close();
  }
}

void SurfHiScore::paint() {
  box(0, 0, 20, 18);
  // Counts encoded characters instead of bytes: nine of them on 20 columns start at 5.5.
  auto centred = [&](std::string_view words, float y) { text(words, (20 - float(theme->font.encode(words).size())) / 2, y); };
  centred(game.strings.lookup("BEST RIDE"), 2);
  creature(RIDER, 80, 92);
  centred(game.strings("%d POINTS", game.save->get(BEST).whole()), 13);
  centred(game.save->get("player")["name"].text(), 15);
}

}  // namespace gen1
