/*
 * Runs the cut-in as a small state machine that moves on once per step(), while draw() shows
 * whatever state it finds. start() fills a fresh Show; step() first counts down the pose, then
 * moves the band through its numbered phases and, as long as the band is not finished, moves the
 * portrait too. The two wait for each other: the end of phase 3 creates the portrait, and phase 4
 * lasts until the portrait is done. Pictures are loaded on first use while drawing and never
 * influence the timing, so callbacks come after the same number of steps without them.
 */
#include "gen3/field/field_move_show.hpp"

#include "base/logger.hpp"
#include "gen3/audio/audio.hpp"
#include "gen3/creatures/kivvet.hpp"
#include "gen3/field/field.hpp"
#include "gen3/field/field_view.hpp"
#include "gen3/field/player.hpp"
#include "gen3/video/ui.hpp"

namespace gen3 {

// With these numbers the portrait goes from x = 320 to STOP in 10 steps of 20, rests for 30 steps,
// then needs 10 more to reach -80, the first position below GONE.
static constexpr int POSE = 24, SPEED = 20, STOP = 120, HOLD = 30, GONE = -64, MIDDLE = 80, SCROLL = 16;

void FieldMoveShowDez::start(const Value& value, const Options& options, std::function<void()> done) {
  const Game& game = field_.game;
  // A plain species number has no creature behind it, so it gets personality 0 and is not shiny.
  const Ref<Creature> dez = value.isNumber() ? nullptr : Creature::from(value, game.kivvet);
  Show show{.species = dez ? dez->species : value.whole(), .noDuck = options.noDuck, .posed = options.pose, .done = std::move(done)};
  const uint32_t personality = dez ? dez->personality : 0;
  show.picture = {
      .species = Kivvet::picSpecies(show.species, personality), .shiny = dez && Kivvet::isShiny(*dez), .personality = personality};
  const int type = game.map.def ? game.map.def->mapType : 0;
  // The map type picks the style of the band for the whole show. No map counts as type 0 and so
  // gets the indoor one.
  show.outdoors = (type >= 1 && type <= 3) || type == 5 || type == 6;
  if (options.pose) {
    show.pose = POSE;
    field_.player->startFieldMove(POSE);
  }
  show_ = std::move(show);
}

// --- a step

void FieldMoveShowDez::step() {
  if (!show_) return;
  Show& show = *show_;
  // A pose of 24 swallows 23 steps; the 24th brings it to 0 and already falls through to phase 1.
  if (show.pose > 0 && --show.pose > 0) return;
  PlayerState& avatar = *field_.game.player;
  if (show.posed) avatar.fieldMoveAnim = 1;  // keeps the avatar's pose until the show is over
  // The band moves first. A portrait it has just created therefore makes its first move within the
  // same step, from 320 to 300.
  if (!(show.outdoors ? stepOutdoors(show) : stepIndoors(show))) return stepPortrait(show);
  // `show` refers into `show_`, so the callback is moved out before the reset destroys it. Calling
  // it after the reset keeps a show that it starts from being wiped.
  const auto done = std::move(show.done);
  if (show.posed) avatar.fieldMoveAnim = 0;
  show_.reset();
  if (done) done();  // may start the next show
}

// Phases 1 and 2 have no case and just let a step pass. Phase 3 opens the band in 20 steps: the
// left edge needs 15 (240 by 16), but the top needs 20 (80 to 40 by 2). Phase 5 closes it in 7,
// and phase 6 hides the last line one step before the show ends.
bool FieldMoveShowDez::stepOutdoors(Show& show) {
  if (show.phase >= 3 && show.phase <= 5) show.offset -= SCROLL;
  switch (show.phase) {
    case 3:
      show.left = std::max(0, show.left - SCROLL);
      show.top = std::max(TOP, show.top - 2);
      show.bottom = std::min(TOP + HEIGHT, show.bottom + 2);
      if (show.left || show.top != TOP || show.bottom != TOP + HEIGHT) return false;
      show.portrait = Portrait();
      break;
    case 4:
      if (!show.portrait->done) return false;
      break;
    case 5:
      show.top = std::min(MIDDLE, show.top + 6);
      show.bottom = std::max(MIDDLE + 1, show.bottom - 6);
      if (show.top != MIDDLE || show.bottom != MIDDLE + 1) return false;
      break;
    case 6:
      show.hidden = true;
      break;
    case 7:
      return true;
  }
  ++show.phase;
  return false;
}

// Phase 3 uncovers 16 columns, one per step, and creates the portrait on the 17th step. Phase 5
// has no case, so the full band stays for one more step before phase 6 clears the columns the same
// way.
bool FieldMoveShowDez::stepIndoors(Show& show) {
  if (show.phase >= 3 && show.phase <= 6) show.offset -= SCROLL;
  switch (show.phase) {
    case 3:
      if (show.revealed < COLUMNS) {
        ++show.revealed;
        return false;
      }
      show.portrait = Portrait();
      break;
    case 4:
      if (!show.portrait->done) return false;
      break;
    case 6:
      if (show.cleared < COLUMNS) {
        ++show.cleared;
        return false;
      }
      break;
    case 7:
      return true;
  }
  ++show.phase;
  return false;
}

void FieldMoveShowDez::stepPortrait(Show& show) {
  if (!show.portrait || show.portrait->done) return;
  Portrait& portrait = *show.portrait;
  using State = Portrait::State;
  if (portrait.state == State::Wait) {
    if (--portrait.hold == 0) portrait.state = State::Off;
  } else if (portrait.state == State::Off && portrait.x < GONE) {
    portrait.done = true;
  } else {
    portrait.x -= SPEED;
    // Passing this line means the portrait has just arrived, so the cry is played once, at the
    // stop and not on the way out.
    if (portrait.state == State::Off || portrait.x > STOP) return;
    portrait = {.state = State::Wait, .x = STOP, .hold = HOLD};
    Audio* audio = field_.game.audio;
    if (audio && show.noDuck)
      audio->playCry(show.species, Audio::CryOptions{.volume = 125, .noDuck = true});
    else if (audio)
      audio->playCry(show.species);
  }
}

// --- the picture

const Ref<host::Image>& FieldMoveShowDez::band(bool outdoors) {
  Band& band = bands_[outdoors];
  // `read` also remembers a failed load, so a missing file is not read and warned about in every
  // frame. An image that is no longer alive is loaded again.
  if (band.read && (!band.image || band.image->alive())) return band.image;
  band = {.read = true};
  const Game& game = field_.game;
  const std::string path =
      game.cache.paths.CACHE_ROOT + "/field_effects/field_move_streaks_" + (outdoors ? "outdoors" : "indoors") + ".rgba";
  const auto bytes = field_.game.cache.read(path);
  const auto pixels = host::ImageData::raw(WIDTH, HEIGHT, bytes ? std::string_view(*bytes) : std::string_view());
  if (pixels)
    band.image = game.ui->graphics->newImage(*pixels);
  else
    Logger::warn("field move streaks missing from the cache: %s", path);
  return band.image;
}

// Clears `read` as well, so a picture that was missing before gets another try.
void FieldMoveShowDez::invalidate() {
  for (Band& band : bands_) band = {};
}

// The band of streaks, which repeats. Without its picture a plain band with moving lines is drawn.
void FieldMoveShowDez::drawBand(const Show& show, int left, int right, int top, int bottom) {
  if (left >= right || top >= bottom) return;
  host::Graphics& graphics = *field_.game.ui->graphics;
  // `offset` runs below zero, and % keeps the sign in C++. The second step makes it positive: x =
  // 0 with offset -16 gives -16, then 240.
  auto column = [&](int x) { return ((x + show.offset) % WIDTH + WIDTH) % WIDTH; };
  if (const Ref<host::Image>& image = band(show.outdoors)) {
    // Each piece ends where the picture ends. Starting from column 240 the first piece is 16 wide
    // and the next one begins at column 0.
    for (int x = left; x < right;) {
      const int from = column(x), width = std::min(right - x, WIDTH - from);
      graphics.draw(image, {float(from), float(top - TOP), float(width), float(bottom - top)}, float(x), float(top));
      x += width;
    }
    return;
  }
  graphics.setColor(show.outdoors ? host::Color{.36f, .55f, .85f, 1} : host::Color{.2f, .2f, .32f, 1});
  graphics.rectangle(true, {float(left), float(top), float(right - left), float(bottom - top)});
  graphics.setColor({1, 1, 1, .55f});
  // The factor 37 shifts the dashes from row to row. With offset 0 and x = 0, row 46 lands on 70
  // and stays empty, while row 58 lands on 2 and is drawn.
  for (int row = TOP + 6; row < TOP + HEIGHT; row += 12)
    for (int x = left; row >= top && row < bottom && x < right; ++x)
      if (column(x + row * 37) % 96 < 48) graphics.rectangle(true, {float(x), float(row), 1, 2});
  graphics.setColor({});
}

void FieldMoveShowDez::draw(int wide) {
  Ui* ui = field_.game.ui;
  if (!show_ || show_->pose > 0 || !ui || !ui->graphics) return;
  const Show& show = *show_;
  ui->graphics->setColor({});
  const int bottom = TOP + HEIGHT;
  // The view may be wider than the handheld's picture in its middle: movements are stretched to run from edge to edge.
  wide = std::max(SCREEN, wide);
  const int margin = (wide - SCREEN) / 2;
  // For a view of 480 the margin is 120, so 0 becomes -120 and 240 becomes 360. The clamp is
  // needed because 16 columns of 16 reach 256, past the screen's edge.
  auto across = [&](int x) { return std::min(x, SCREEN) * wide / SCREEN - margin; };
  if (show.outdoors && !show.hidden && show.phase >= 3)
    drawBand(show, across(show.left), across(SCREEN), std::max(show.top, TOP), std::min(show.bottom, bottom));
  // The right edge grows while columns are revealed, and in phase 6 the left edge follows it, so
  // the band is wiped in the same direction. Once all columns are revealed, the next branch draws
  // the full width.
  if (!show.outdoors && show.phase == 3 && show.revealed < COLUMNS)
    drawBand(show, across(COLUMN), across(COLUMN * (show.revealed + 1)), TOP, bottom);
  else if (!show.outdoors && show.phase >= 3 && show.phase <= 5)
    drawBand(show, across(0), across(SCREEN), TOP, bottom);
  else if (!show.outdoors && show.phase == 6)
    drawBand(show, across(COLUMN * show.cleared), across(SCREEN), TOP, bottom);

  if (!show.portrait || show.portrait->done) return;
  const Ref<host::Image>& picture = show_->image;
  // Marked as read before the attempt, so a missing picture is looked for once per show. `picture`
  // is a reference and sees the image stored here.
  if (!std::exchange(show_->read, true))
    if (const auto pixels = DezPics(field_.game).pixels("front", show.picture)) show_->image = ui->graphics->newImage(*pixels);
  if (!picture) return;
  const int w = picture->width(), h = picture->height();
  // Only the path is stretched, not the picture. The stop remains at 120, the middle of the
  // screen; in a view of 480 the start at 320 becomes 520.
  const int x = STOP + (show.portrait->x - STOP) * wide / SCREEN - w / 2, y = MIDDLE - h / 2;
  ui->graphics->draw(picture, float(x), float(y));
}

}  // namespace gen3
