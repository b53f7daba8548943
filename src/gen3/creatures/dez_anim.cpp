/*
 * Moves, turns, scales or tints a creature's picture over a number of ticks, while an optional
 * list of cells changes the frame of its sheet. battleFront, battleBack and summary prepare a
 * sprite through begin, and step then advances it by one tick until done is true. run leaves the
 * stepping to a frame task; without tasks the caller does it. All progress is kept in the Sprite,
 * so one DezAnim can serve many of them.
 */
#include "gen3/creatures/dez_anim.hpp"

#include <cmath>
#include <numbers>

#include "gen3/creatures/dez_pics.hpp"

namespace gen3 {

// --- motions, each starting and ending in the resting pose

static constexpr double PI = std::numbers::pi;
// Gives `times` full swings while u goes from 0 to 1. Whole and half values end at zero, as the
// resting pose needs.
static double wave(double u, double times) { return std::sin(u * times * 2 * PI); }
// Rises from 0 to 1 at the middle and falls back to 0.
static double hill(double u) { return std::sin(u * PI); }

using Pose = DezAnim::Transform;

// The order matters: battleBack picks a row by its position, and motionNamed takes the first row
// whose word fits. A new or moved row changes the motions of existing creatures.
static constexpr DezAnim::Motion MOTIONS[] = {
    {"SHAKE", 32, [](double u, Pose& pose) { pose.x2 = 3 * wave(u, 6) * hill(u); }},
    {"VIBRATE", 40, [](double u, Pose& pose) { pose.x2 = u < 1 ? (int(u * 40) % 2 ? 1 : -1) : 0; }},
    {"JUMP", 36, [](double u, Pose& pose) { pose.y2 = -10 * std::abs(wave(u, 1)); }},
    {"HOP", 36, [](double u, Pose& pose) { pose.y2 = -6 * std::abs(wave(u, 1.5)); }},
    {"BOUNCE", 44,
     [](double u, Pose& pose) {
       pose.y2 = -8 * std::abs(wave(u, 1));
       // Runs at twice the pace of the jump: at u = 0.25 the picture is at -8 with full height, at
       // 0.125 near -5.7 with 0.9 of it.
       pose.sy = 1 - 0.1 * std::abs(wave(u, 2));
     }},
    {"SWING", 60, [](double u, Pose& pose) { pose.rotation = 0.2 * wave(u, 2); }},
    {"SWAY", 60,
     [](double u, Pose& pose) {
       pose.x2 = 6 * wave(u, 1);
       pose.rotation = 0.08 * wave(u, 1);
     }},
    {"ROTATE", 40, [](double u, Pose& pose) { pose.rotation = u < 1 ? u * 2 * PI : 0; }},
    {"SPIN", 40, [](double u, Pose& pose) { pose.sx = std::cos(u * 2 * PI); }},
    {"STRETCH", 40,
     [](double u, Pose& pose) {
       // The opposite signs make the picture narrow as it grows tall: 0.85 by 1.2 at u = 0.25,
       // then 1.15 by 0.8 at 0.75.
       pose.sx = 1 - 0.15 * wave(u, 1);
       pose.sy = 1 + 0.2 * wave(u, 1);
     }},
    {"SHRINK", 40, [](double u, Pose& pose) { pose.sx = pose.sy = 1 - 0.3 * hill(u); }},
    {"GROW", 40, [](double u, Pose& pose) { pose.sx = pose.sy = 1 + 0.25 * hill(u); }},
    {"SLIDE", 48, [](double u, Pose& pose) { pose.x2 = 12 * wave(u, 1); }},
    {"FLICKER", 40, [](double u, Pose& pose) { pose.invisible = u < 1 && int(u * 20) % 2; }},
    {"FLASH", 40, [](double u, Pose& pose) { pose.blend = 0.8 * std::abs(wave(u, 1)); }},
    {"GLOW", 48,
     [](double u, Pose& pose) {
       pose.blend = 0.6 * hill(u);
       // Set on each call, because step starts each tick with a fresh pose.
       pose.color = {1, 0.9f, 0.4f};
     }},
};

// The word may stand anywhere in the name and in either case, so "front_shake_fast" finds SHAKE.
static const DezAnim::Motion* motionNamed(std::string_view name) {
  std::string upper(name);
  for (char& c : upper) c = c >= 'a' && c <= 'z' ? char(c - 32) : c;
  for (const DezAnim::Motion& motion : MOTIONS)
    if (upper.find(motion.word) != std::string::npos) return &motion;
  return nullptr;
}

// --- tables

Ref<Table> DezAnim::load(DatasetCache& cache) {
  Ref<Table> tables = cache.loadDataTable(cache.paths.CACHE_ROOT + "/" + std::string(FILE));
  // Later code uses some of these parts as tables without a check, so a file that lacks one is
  // refused as a whole.
  for (const char* part : {"species", "lists", "functions", "animIds", "animDelays"})
    if (tables && !tables->get(part).isTable()) return nullptr;
  return tables;
}

bool DezAnim::hasFrontAnimation(int species) const { return tables_ && !tables_->get("animIds")[species].isNone(); }

static Ref<Table> cellsOf(const Ref<Table>& tables, int species, int number) {
  if (!tables) return nullptr;
  // Animations are numbered from 0 but entries from 1, so animation 1 is entry 2.
  const Value id = tables->get("species")[species][number + 1];
  const Value list = id.isNone() ? Value() : tables->get("lists").table()->get(id);
  return list["cmds"].table();
}

bool DezAnim::hasTwoFramesAnimation(int species) const { return bool(cellsOf(tables_, species, 1)); }

// --- a sprite

DezAnim::SpriteRef DezAnim::newSprite(int species) const {
  auto sprite = std::make_shared<Sprite>();
  sprite->species = species;
  return sprite;
}

void DezAnim::begin(Sprite& sprite, int species, const Motion* motion, std::function<void()> cry, bool still) const {
  sprite.species = species;
  sprite.clock = 0;
  sprite.pose = {};
  sprite.motion = still ? nullptr : motion;
  // Without a motion there is no delay either, and the cry sounds in the first step.
  sprite.delay = sprite.motion && tables_ ? std::max(0, tables_->get("animDelays")[species].whole()) : 0;
  sprite.cry = std::move(cry);
}

void DezAnim::battleFront(Sprite& sprite, int species, bool noCry, int panMode, const Options& options) const {
  const Value id = tables_ ? tables_->get("animIds")[species] : Value();
  const Value name = id.isNone() ? Value() : tables_->get("functions").table()->get(id);
  std::function<void()> cry;
  // Copies the function and its arguments, because the cry is called in a later step, when
  // `options` may be gone.
  if (!noCry && options.cry) cry = [call = options.cry, species, panMode] { call(species, panMode); };
  begin(sprite, species, motionNamed(name.text()), std::move(cry), options.noAnimations);
}

void DezAnim::battleBack(Sprite& sprite, int species, int nature, const Options& options) const {
  // A negative nature counts as 0, and larger ones wrap around the 16 motions: 17 gives the
  // second, VIBRATE.
  begin(sprite, species, &MOTIONS[size_t(std::max(0, nature)) % std::size(MOTIONS)], {}, options.noAnimations);
  // begin has just set the species' delay, which is not used for the back picture.
  sprite.delay = 0;
}

void DezAnim::summary(Sprite& sprite, int species, bool noCry, const Options& options) const {
  battleFront(sprite, species, noCry, 0, options);
  // Must follow battleFront, which sets the species whose cells are looked up here.
  startSpriteAnim(sprite, 1);
}

void DezAnim::startSpriteAnim(Sprite& sprite, int number) const {
  sprite.cells = number > 0 ? cellsOf(tables_, sprite.species, number) : nullptr;
  sprite.cell = 1;
  sprite.cellClock = 0;
}

static void stepCells(DezAnim::Sprite& sprite) {
  if (!sprite.cells) return;
  const Value cell = sprite.cells->get(sprite.cell);
  if (!cell[1].isNumber()) {  // the end of the list: back to the first frame
    sprite.cells = nullptr;
    return;
  }
  sprite.pose.frame = std::max(0, cell[1].whole());
  // A row {1, 8} shows frame 1 for eight ticks. The frame is written in each of them, since step
  // has cleared the pose.
  if (++sprite.cellClock < cell[2].whole(1)) return;
  ++sprite.cell;
  sprite.cellClock = 0;
}

void DezAnim::step(Sprite& sprite) {
  // The callback is taken out before the call, so it runs once and may set another for the next
  // step. It comes before the test of done because it may choose the motion that keeps the sprite
  // going.
  if (auto choose = std::exchange(sprite.callback, {})) choose(sprite);
  if (done(sprite)) return;
  // Holds back the cry and the cells as well as the motion.
  if (sprite.delay > 0) {
    --sprite.delay;
    return;
  }
  if (auto cry = std::exchange(sprite.cry, {})) cry();
  sprite.pose = {};
  stepCells(sprite);
  if (!sprite.motion) return;
  // The clock is raised first, so a motion of 32 frames runs from 1/32 to exactly 1.
  sprite.motion->at(double(++sprite.clock) / sprite.motion->frames, sprite.pose);
  if (sprite.clock < sprite.motion->frames) return;
  sprite.motion = nullptr;
  // Removes what rounding or a tint has left, but keeps the frame, as the cells may run longer
  // than the motion.
  sprite.pose = {.frame = sprite.pose.frame};
}

// A waiting cry counts as unfinished, or a sprite without motion would never reach the step that
// plays it.
bool DezAnim::done(const Sprite& sprite) { return sprite.stopped || (!sprite.callback && !sprite.motion && !sprite.cells && !sprite.cry); }

void DezAnim::run(const SpriteRef& sprite, Handlers handlers) const {
  if (!tasks_ || !sprite) return;
  // Both functions hold the shared pointer, so the sprite lives as long as its task needs it.
  auto each = [sprite, onStep = std::move(handlers.onStep)] {
    if (sprite->stopped) return true;
    step(*sprite);
    if (onStep) onStep(*sprite);
    return done(*sprite);
  };
  auto last = [sprite, onDone = std::move(handlers.onDone)](int) {
    // A stopped sprite ends without onDone.
    if (!sprite->stopped && onDone) onDone(*sprite);
  };
  sprite->task = tasks_->spawn(std::move(each), std::move(last))->id;
}

void DezAnim::stop(Sprite& sprite) const {
  // Set before the cancel, so that onDone stays silent should the task's last function still run.
  sprite.stopped = true;
  sprite.pose = {};
  if (tasks_ && sprite.task) tasks_->cancel(std::exchange(sprite.task, 0));
}

// --- on the screen

Ref<host::Image> DezAnim::framePic(int species, int frame, bool shiny) const {
  return pics_ ? pics_->sheetPic(species, frame, shiny) : nullptr;
}

void DezAnim::draw(host::Graphics& graphics, const Sprite& sprite, const Ref<host::Image>& image, float x, float y, float scale) {
  const Transform& pose = sprite.pose;
  if (!image || pose.invisible) return;
  // x and y give the picture's middle. Offsets grow with the scale: 12 pixels of SLIDE become 36
  // at scale 3. The pose's frame is not read here, so `image` must already show it.
  graphics.draw(Ref<host::Surface>(image.get()), x + float(pose.x2) * scale, y + float(pose.y2) * scale,
                {.angle = float(pose.rotation),
                 .sx = float(pose.sx) * scale,
                 .sy = float(pose.sy) * scale,
                 .ox = float(image->width()) / 2,
                 .oy = float(image->height()) / 2});
}

}  // namespace gen3
