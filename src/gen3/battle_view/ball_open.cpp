/*
 * Plays the opening of a ball, one frame per tick(). open() queues a burst of sparks and a tint
 * and starts the flash; from then on tick() moves, adds and removes them. Flash and thrown ball
 * share the one fade in fade_, so a tint that finds it busy tries again in the next tick. Colour
 * levels from 0 to 16 go into vm_ for others to draw, while draw() paints just the sparks.
 */
#include "gen3/battle_view/ball_open.hpp"

#include "gen3/video/handheld.hpp"
#include "gen3/video/ui.hpp"

namespace gen3 {

using namespace handheld;

static constexpr uint16_t WHITE = 0x7FFF;
static constexpr uint32_t LANDSCAPE = 1, THROWN = 1 << 16;  // the palette rows of `fade_`

// --- flights

// The lowest bit of a speed is its sign, and is added along with it.
static int speed(int way, int frames) { return (u16(std::abs(way) * 256) / frames & ~1) | int(way < 0); }
// Speeds are in 1/256 px. For -40 px in 24 frames speed() makes 10240 / 24 = 426 odd, 427; 24
// steps add up to 10248, and 10248 >> 8 = 40 is negated here. For +40 the speed stays 426, the sum
// is 10224 and the flight ends at 39.
static int gone(uint16_t far, int speed) { return speed & 1 ? -(far >> 8) : far >> 8; }

// `frames` must not be 0, and a distance must stay below 256 px, since 16 bits hold it with 8 for
// the fraction. turn_ spreads half a circle over the flight, so the arc comes back to about 0.
Flight::Flight(Point from, Point to, int frames, int height)
    : left_(frames),
      speedX_(speed(to.x - from.x, frames)),
      speedY_(speed(to.y - from.y, frames)),
      height_(height),
      turn_(0x8000 / frames) {}

bool Flight::step() {
  if (left_ == 0) return false;
  --left_;
  farX_ = u16(farX_ + speedX_);
  farY_ = u16(farY_ + speedY_);
  x = gone(farX_, speedX_);
  y = gone(farY_, speedY_);
  turned_ += turn_;
  arcY = Sin(turned_ >> 8, height_);
  return true;
}

// --- sparks, by kind of ball

bool BallOpen::growing(Spark& s) {
  if (s.age++ == 0) return true;
  s.x = Sin(s.angle, s.wide);
  s.y = Cos(s.angle, s.wide);
  s.wide += 2;
  return s.wide < 50;
}

bool BallOpen::fan(Spark& s) {
  s.x = Sin(s.angle, s.wide);
  s.y = Cos(s.angle, s.high);
  s.angle = u8(s.angle + s.turn);
  s.wide += s.growX;
  s.high += s.growY;
  return ++s.age < 51;
}

bool BallOpen::repeat(Spark& s) {
  s.x = Sin(s.angle, s.wide);
  // The height of the swing itself swings with the angle, so y goes through two waves while x goes
  // through one: a widening figure of eight.
  s.y = Cos(s.angle, Sin(s.angle, s.wide));
  s.angle = u8(s.angle + 6);
  ++s.wide;
  return ++s.age < 51;
}

bool BallOpen::premier(Spark& s) {
  s.x = Sin(s.angle, s.wide);
  s.y = Cos(s.angle, Sin(s.angle % 64, s.wide));
  s.angle = u8(s.angle + 10);
  ++s.wide;
  return ++s.age < 51;
}

bool BallOpen::falling(Spark& s) {
  s.hidden = !s.hidden;
  const bool flies = s.flight.step();
  s.x = s.flight.x;
  s.y = s.flight.y + s.flight.arcY;
  return flies;
}

// By kind. Kind 0 has no rings: its sparks come one by one.
const std::array<BallOpen::Pattern, 12> BallOpen::PATTERNS{{{0, {}},
                                                            {0, {{{0, 8, 32, fan, 8, 2, 2}, {9, 8, 32, fan, 8, 2, 2}}}},
                                                            {0, {{{0, 8, 32, fan, 4, 1, 1}}}},
                                                            {5, {{{0, 10, 25, fan, 5, 1, 1}}}},
                                                            {1, {{{0, 8, 32, fan, 8, 2, 1}, {0, 8, 32, fan, 8, 1, 2}}}},
                                                            {2, {{{0, 8, 32, fan, 4, 1, 1}}}},
                                                            {2, {{{0, 8, 32, fan, 10, 1, 2}}}},
                                                            {3, {{{0, 10, 25, fan, 5, 1, 1}}}},
                                                            {5, {{{0, 12, 21, repeat}}}},
                                                            {5, {{{0, 8, 32, fan, 10, 2, 1}}}},
                                                            {4, {{{0, 8, 32, fan, 8, 2, 2}, {9, 8, 32, fan, 8, 2, 2}}}},
                                                            {4, {{{0, 8, 32, premier}}}}}};

// Adds the sparks due at this age and answers whether more are to come. Kind 0 gives one spark per
// tick at ages 0 to 15, which is twice around the circle of 256 in steps of 32.
bool BallOpen::spawn(Burst& burst) {
  const int age = burst.age++;
  if (burst.kind == 0) {
    sparks_.push_back({.at = burst.at, .look = 0, .move = growing, .angle = age % 8 * 32});
    return age < 15;
  }
  const Pattern& pattern = PATTERNS[size_t(burst.kind)];
  int last = 0;
  for (const Ring& ring : pattern.rings) {
    last = std::max(last, ring.frame);
    for (int i = 0; ring.frame == age && i < ring.count; ++i)
      sparks_.push_back({.at = burst.at,
                         .look = pattern.look,
                         .move = ring.move,
                         .angle = i * ring.apart,
                         .turn = ring.turn,
                         .growX = ring.growX,
                         .growY = ring.growY});
  }
  return age < last;
}

void BallOpen::star(Point at, Point to, int height) {
  constexpr int FRAMES = 24, LOOK = 1;
  sparks_.push_back({.at = at, .look = LOOK, .move = falling, .flight = Flight(at, to, FRAMES, height)});
}

// --- colours

int BallOpen::kindOf(int item) {
  static constexpr int KINDS[] = {0, 4, 3, 1, 0, 2, 5, 6, 7, 8, 9, 10, 11};
  return item > 0 && item < int(std::size(KINDS)) ? KINDS[item] : 0;
}

const BallOpen::Art& BallOpen::art() {
  if (art_) return *art_;
  // Filled before the file is read, so that a failed load is remembered and not tried again.
  // `cache` therefore has to be set before the first ball opens.
  art_.emplace();
  const std::string folder = "kivvet/battle/ball_open/";
  const Ref<Table> file = cache ? cache->loadDataTable(cache->paths.CACHE_ROOT + "/" + folder + "manifest.tdat") : nullptr;
  if (!file) return *art_;
  // The place in this table becomes the kind that show() looks up, so the order of entries
  // matters.
  if (const Table* colors = file->get("fadeColors").table())
    for (const auto& [kind, color] : *colors)
      art_->colors.push_back(Palette::rgb(color["r"].whole(), color["g"].whole(), color["b"].whole()));
  const Value sheet = file->get("sheet");
  art_->sheet = folder + std::string(sheet.isText() ? sheet.text() : "particles.rgba");
  art_->w = file->get("sheetW").whole(64);
  art_->h = file->get("sheetH").whole(8);
  return *art_;
}

void BallOpen::show(const Tint& tint, int level) {
  const std::vector<uint16_t>& colors = art().colors;
  std::optional<Blend>& shown = vm_.present[size_t(tint.position)].ballTint;
  shown.reset();
  if (level > 0 && size_t(tint.kind) < colors.size()) shown = Blend{level, colors[size_t(tint.kind)]};
}

// The colour of a creature that comes out fades together with the flash; one that goes in takes the colour on and keeps it.
bool BallOpen::step(Tint& tint) {
  // The fade to white from open() still holds fade_, so this fails until that has ended. Its
  // success starts the way back, and the colour follows from the next tick.
  if (tint.waits) {
    tint.waits = !fadeLandscape(16, 0);
    return true;
  }
  if (tint.steps <= 16) {
    show(tint, tint.way == Way::Out ? 16 - tint.steps : tint.steps);
    ++tint.steps;
    return true;
  }
  // A tint of a creature that goes in stays listed until the flash can fade back, or the landscape
  // would remain white.
  return tint.way == Way::In && !fadeLandscape(16, 0);
}

bool BallOpen::begin(uint32_t rows, int from, int to, uint16_t color, int delay) {
  if (fade_.active) return false;
  fade_.begin(rows, delay, from, to, color);
  stepFade();
  return true;
}

bool BallOpen::fadeLandscape(int from, int to) { return begin(LANDSCAPE, from, to, WHITE, 0); }
bool BallOpen::fadeThrownBall(int from, int to, uint16_t color, int delay) { return begin(THROWN, from, to, color, delay); }

void BallOpen::stepFade() {
  fade_.step([this](uint32_t rows, int level, uint16_t color) {
    if (rows & LANDSCAPE) vm_.stage.bgFlash = level;
    if (rows & THROWN) vm_.stage.ball.blend = Blend{level, color};
  });
}

// --- a ball opens

int BallOpen::open(int position, Point at, int item, Way way) {
  const int kind = kindOf(item);
  bursts_.push_back({kind, {u8(at.x), u8(at.y - 5)}});
  // Two tints on one position would both write its ballTint.
  std::erase_if(tints_, [&](const Tint& old) { return old.position == position; });
  tints_.push_back({.position = position, .kind = kind, .way = way, .waits = way == Way::Out});
  show(tints_.back(), way == Way::Out ? 16 : 0);
  fadeLandscape(0, 16);
  return kind;
}

void BallOpen::add(std::function<bool()> stepper) { steppers_.push_back(std::move(stepper)); }

void BallOpen::reset() {
  steppers_.clear();
  sparks_.clear();
  bursts_.clear();
  tints_.clear();
  fade_ = {};
}

// Sparks move before bursts add new ones, so a burst's new spark has shown = 0 and is not drawn
// until the next tick. The fade goes before the tints, which then see its state of this tick. A
// stepper must not call add() or reset(), as they change the list being walked.
void BallOpen::tick() {
  std::erase_if(steppers_, [](const auto& stepper) { return !stepper(); });
  std::erase_if(sparks_, [](Spark& spark) {
    if (!spark.move(spark)) return true;
    ++spark.shown;
    return false;
  });
  stepFade();
  std::erase_if(bursts_, [this](Burst& burst) { return !spawn(burst); });
  std::erase_if(tints_, [this](Tint& tint) { return !step(tint); });
}

// --- a frame

void BallOpen::draw(Ui& ui) {
  struct Look {
    int hold, count;
    std::array<int, 6> cells;
  };
  // A cell number from 16 up is that number less 16, drawn mirrored: MIRRORED itself is cell 0
  // turned round.
  constexpr int CELL = 8, MIRRORED = 16;
  constexpr float MIDDLE = 4;
  static constexpr Look LOOKS[] = {{1, 6, {0, 1, 2, MIRRORED, 2, 1}}, {1, 1, {3}}, {1, 1, {4}}, {1, 1, {5}}, {4, 2, {6, 7}}, {1, 1, {7}}};
  if (sparks_.empty() || !ui.graphics || art().sheet.empty()) return;
  const UiSheet& sheet = ui.pictures.file(art().sheet, art().w, art().h);
  if (!sheet.image) return;
  // Backwards, so that older sparks lie on top.
  for (size_t i = sparks_.size(); i-- > 0;) {
    const Spark& spark = sparks_[i];
    if (!spark.shown || spark.hidden) continue;
    const Look& look = LOOKS[size_t(spark.look)];
    // With hold 4 and two cells, a `shown` of 1 to 4 gives the first, 5 to 8 the second and 9 the
    // first again.
    const int cell = look.cells[size_t((spark.shown - 1) / look.hold % look.count)];
    ui.graphics->draw(sheet.image, {float(cell % MIRRORED * CELL), 0, CELL, CELL}, float(spark.at.x + spark.x), float(spark.at.y + spark.y),
                      {.sx = cell < MIRRORED ? 1.f : -1.f, .ox = MIDDLE, .oy = MIDDLE});
  }
}

}  // namespace gen3
