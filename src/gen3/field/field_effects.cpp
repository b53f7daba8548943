// Steps all running effects, and starts those that other services ask for.
#include "gen3/field/field_effects.hpp"

#include <cmath>

#include "gen3/field/collision.hpp"
#include "gen3/field/effect_mirrors.hpp"
#include "gen3/field/effects_dunmere.hpp"
#include "gen3/field/field.hpp"
#include "gen3/field/field_effects_running.hpp"
#include "gen3/field/field_move_show.hpp"
#include "gen3/field/field_view.hpp"
#include "gen3/field/fixture_animations.hpp"
#include "gen3/field/fldeff_misc.hpp"
#include "gen3/field/objects.hpp"
#include "gen3/field/player.hpp"
#include "gen3/field/weather.hpp"
#include "gen3/video/ow_sprites.hpp"

namespace gen3 {

// The members are built in the order in which the header declares them, and `stage_` must come
// first because the mirrors and `dunmere_` take a reference to it. The callback given to the
// weather service holds `this`.
FieldEffects::FieldEffects(Field& field)
    : field_(field),
      stage_(std::make_unique<EffectStage>(field)),
      mirrors_(std::make_unique<EffectMirrors>(*stage_)),
      dunmere_(std::make_unique<FxDunmere>(*stage_)),
      misc_(std::make_unique<FldeffMisc>(field)) {
  installHandlers();
  field_.weatherService->coverWorldRect = [this](const host::Rect& area, float camX, float camY) { mirrors_->cover(area, {camX, camY}); };
}
// Takes back the callback that holds `this`, so the weather service must still exist at this
// point.
FieldEffects::~FieldEffects() { field_.weatherService->coverWorldRect = {}; }

FxDunmere* FieldEffects::dunmere() const { return stage_->sheets.dunmere() ? dunmere_.get() : nullptr; }

// Drops all pictures, which are then loaded again. Running effects go on.
void FieldEffects::invalidate() {
  stage_->newFrame();
  stage_->sheets.invalidate();
  mirrors_->invalidate();
  dunmere_->invalidate();
}

// --- a step

void FieldEffects::step() {
  updateGroundEffects();
  field_.fixtures->stepWarpArrow();
  if (grass_ && grass_->step()) grass_ = nullptr;
  stepRunning();
  mirrors_->step();
  if (FxDunmere* own = dunmere()) own->step();
  // Must follow `stepRunning`, which has by then removed the effects that ended in this step.
  resolveWaiters();
  field_.fixtures->stepHealing();
  field_.moveShow->step();
}

// Effects that start meanwhile are stepped for the first time in this step, after all others.
void FieldEffects::stepRunning() {
  // Goes by index and reads the size anew each time, since a step or a `done` may call `start` and
  // make the vector grow.
  for (size_t i = 0; i < running_.size(); ++i) {
    if (!running_[i]) continue;
    // While an effect steps, its slot is null. If it goes on, it returns to the same slot; if it
    // has ended, the slot is already empty when `done` runs, so a `count` made there leaves it
    // out.
    std::unique_ptr<Running> now = std::move(running_[i]);
    ++now->timer;
    if (!std::visit([&](auto& it) { return it.step(*stage_, now->timer); }, now->what))
      running_[i] = std::move(now);
    else if (now->done)
      now->done();
  }
  // Only now, so that the indexes hold during the loop.
  std::erase(running_, nullptr);
}

// The reference stays good when the vector grows, because each effect has its own allocation; it
// ends with the effect.
auto FieldEffects::start(Running running) -> Running& { return *running_.emplace_back(std::make_unique<Running>(std::move(running))); }

int FieldEffects::count(std::string_view kind) const {
  return int(std::ranges::count_if(running_, [&](const auto& running) { return running && running->kind() == kind; }));
}

// --- tall grass

// The last frame stays while the avatar stands in the grass.
bool FieldEffects::Grass::step() {
  // A frame of duration 10 gives way on the tenth step. After `leaving` is set, the remaining
  // frames still play, and true comes only when the last one has run its time again.
  if (++timer < frames[at].duration) return false;
  timer = 0;
  if (at + 1 < frames.size()) {
    ++at;
    return false;
  }
  return leaving;
}

void FieldEffects::tallGrassAt(int cx, int cy, bool seekEnd) {
  // Grass that is already leaving starts over, even on the same cell.
  if (grass_ && grass_->cell == Cell{cx, cy} && !grass_->leaving) return;
  EffectSheets& sheets = stage_->sheets;
  Grass grass{.cell = {cx, cy}};
  // If the long grass sheet cannot be loaded, the default sheet of `Grass` is used.
  if (isFloor(field_.collision->behavior(cx, cy), Floor::LongGrass) && sheets.load("long_grass")) grass.sheet = "long_grass";
  const EffectSheet* sheet = sheets.load(grass.sheet, {16, 16, 5});
  if (!sheet) return;
  if (const EffectAnimation commands = sheet->anim(0))
    for (const EffectCommand& command : *commands)
      if (command.op == EffectCommand::Op::Frame) grass.frames.push_back({command.number, command.duration});
  // Without frame commands the animation takes 50 steps and comes to rest on frame 0.
  if (grass.frames.empty()) grass.frames = {{1, 10}, {2, 10}, {3, 10}, {4, 10}, {0, 10}};
  if (seekEnd) grass.at = grass.frames.size() - 1;
  grass_ = std::make_unique<Grass>(std::move(grass));
}

void FieldEffects::leaveTallGrass() {
  if (grass_) grass_->leaving = true;
}
void FieldEffects::clearTallGrass() { grass_ = nullptr; }

void FieldEffects::startCutGrass(int cx, int cy, Done done) {
  effect::CutGrass cut;
  const auto chance = uint32_t(field_.game.logicStep) * 2654435761u;  // varies each time without using the game's random numbers
  for (size_t i = 0; i < cut.leaves.size(); ++i) {
    // Leaves fly off 45° apart. Each takes four bits of `chance`, moved on by three, so the speed
    // lies between 1.2 and 2.1375. The −1 lifts them: at speed 1.2, leaf 2 gets 0.2 downwards and
    // leaf 6 gets −2.2.
    const double angle = double(i) * M_PI / 4, speed = 1.2 + (chance >> i * 3 & 15) / 16.0;
    cut.leaves[i] = {float(cx * CELL + 4), float(cy * CELL + 4), float(std::cos(angle) * speed), float(std::sin(angle) * speed - 1)};
  }
  start({.what = cut, .done = std::move(done)});
}

// --- light

bool FieldEffects::animateFlashLevel(int from, int to) {
  FieldView& view = *field_.view;
  const int radius = view.radiusForLevel(from), dest = view.radiusForLevel(to), speed = dunmere() ? 1 : 2;
  // With equal radii there is nothing to animate: the level is set at once and false tells the
  // caller that no effect was started.
  if (radius == dest) {
    view.setFlashLevel(to);
    return false;
  }
  view.setFlashRadius(radius);
  // `delta` carries the direction: from radius 60 to 20 at speed 2 it is −2.
  start({.what = effect::FlashLevel{.radius = radius, .dest = dest, .delta = radius < dest ? speed : -speed, .level = to}});
  return true;
}

// `done` is called once it is light.
void FieldEffects::startFlash(Done done) {
  start({.what = effect::Flash()});
  const int level = field_.view->getFlashLevel();
  if (level != 0) animateFlashLevel(level, 0);
  // `done` goes to whichever effect was started last: the change of level if one runs, otherwise
  // the flash itself.
  running_.back()->done = std::move(done);
}

// At least 1, since `bgFlashAlpha` divides by the length.
void FieldEffects::startBgFlash(int duration) { start({.what = effect::BgFlash{std::max(duration, 1)}}); }

float FieldEffects::bgFlashAlpha() const {
  for (const auto& running : running_)
    if (const auto* flash = running ? std::get_if<effect::BgFlash>(&running->what) : nullptr)
      return std::max(0.f, 1 - float(running->timer) / float(flash->length));
  return 0;
}

void FieldEffects::startLandingShake(Done done) { start({.what = effect::CameraShake(), .done = std::move(done)}); }
void FieldEffects::startSweetScent(Done done) { start({.what = effect::SweetScent(), .done = std::move(done)}); }

// --- flying and teleporting

static int genderOf(const Field& field) {
  // The gender may be stored as a number or as a word; anything but 1 and "female" gives 0.
  const Value gender = field.game.session ? field.game.session->gender : Value();
  return gender == 1 || gender == "female";
}

void FieldEffects::startFlyOut(Done flownOff) { start({.what = effect::FlyOut{.gender = genderOf(field_)}, .done = std::move(flownOff)}); }
void FieldEffects::startFlyIn(Done done) { start({.what = effect::FlyIn{.gender = genderOf(field_)}, .done = std::move(done)}); }

void FieldEffects::startTeleportOut(Done risen) {
  const std::string_view from = directionName(directionNumber(field_.game.player->facing));
  start({.what = effect::TeleportOut{.from = std::string(from)}, .done = std::move(risen)});
}

void FieldEffects::startTeleportIn(Done done) {
  PlayerState& avatar = *field_.game.player;
  const effect::TeleportIn in;
  // Set before the effect's first step, so that the avatar does not appear at its normal height
  // when it becomes visible.
  avatar.spriteYOffset = in.y2;
  avatar.oamPriority = 1;
  field_.player->setVisible(true);
  stage_->play("SE_WARP_IN", 39);
  start({.what = in, .done = std::move(done)});
}

// --- the rock puzzle

// The rock is at its new cell at once; only its picture moves there.
bool FieldEffects::startMovePuzzleRock(const Value& localId, int x, int y, int frames) {
  ObjectEvent* rock = field_.objects->find(localId);
  if (!rock) return false;
  const double px = rock->px, py = rock->py;
  field_.objects->setObjectXY(localId, x, y);
  // Puts the picture back where it was before `setObjectXY`; the effect gets the same start and
  // the new cell as its goal.
  rock->px = px;
  rock->py = py;
  start({.what = effect::RockMove{localId, px, py, double(x * CELL), double(y * CELL), std::max(frames, 1)},
         .effectName = "FLDEFF_MOVE_PUZZLE_ROCK"});
  return true;
}

bool FieldEffects::startDestroyPuzzleRock(const Value& localId, const Value& graphicsId) {
  const ObjectEvent* rock = field_.objects->find(localId);
  if (!rock) return false;
  const Value look = graphicsId.isNumber() ? graphicsId : rock->graphicsId;
  const OwSprite* sprite = field_.game.owSprites && look.isNumber() ? field_.game.owSprites->getDraw(look.whole()) : nullptr;
  const int w = sprite ? sprite->width : 32, h = sprite ? sprite->height : 32;
  // The picture is centred across the cell, and its lower edge lies 4 px above that of the cell.
  // All shards start from this one corner.
  effect::RockDestroy destroy{.localId = localId,
                              .px = rock->px,
                              .py = rock->py,
                              .fromX = float(rock->px) + float(CELL - w) / 2,
                              .fromY = float(rock->py) + float(CELL - h - 4)};
  destroy.shards.fill({destroy.fromX, destroy.fromY});
  start({.what = std::move(destroy), .effectName = "FLDEFF_DESTROY_PUZZLE_ROCK"});
  stage_->play("SE_THUNDER2", 81);
  return true;
}

// --- emotes

namespace {
struct EmoteLook {
  std::string_view name;
  int frame;  // the first of its three frames
  bool sounds = false;
};
constexpr EmoteLook EMOTES[] = {{"exclamation", 0, true}, {"x", 3}, {"double_exclamation", 6, true}, {"smile", 9}, {"question", 12},
                                {"question_mark", 12}};
struct BounceLook {
  std::string_view key, effectName;
};
// The first row also serves names that are not in the table, so it has to stay first.
constexpr BounceLook BOUNCES[] = {
    {"exclamation", "FLDEFF_EXCLAMATION_MARK_ICON"}, {"question", "FLDEFF_QUESTION_MARK_ICON"}, {"heart", "FLDEFF_HEART_ICON"}};
}  // namespace

// Without a list of emotes in the profile, `EMOTES` gives the frame and the sound, and an unknown
// name still starts an effect, so that `done` is not lost. With a list, the emote bounces and its
// frame is the name's position there.
void FieldEffects::startEmote(ObjectEvent* over, std::string_view name, Done done) {
  effect::Emote emote{.over = over};
  const auto frames = field_.game.profile().field.emotes;
  if (frames.empty()) {
    if (const auto* look = std::ranges::find(EMOTES, name, &EmoteLook::name); look != std::end(EMOTES)) {
      emote.base = look->frame;
      if (look->sounds) stage_->play("SE_PIN", 21);
    }
    start({.what = std::move(emote), .done = std::move(done)});
    return;
  }
  const std::string_view key = name == "question_mark" ? "question" : name;
  const auto* look = std::ranges::find(BOUNCES, key, &BounceLook::key);
  if (look == std::end(BOUNCES)) look = BOUNCES;
  // Searches for the key of the row found, not the name asked for, so that an unknown name gets
  // the exclamation mark's picture. In a list of "heart", "exclamation", "question", the name
  // "question_mark" gives 2; a key that is absent gives 0.
  const auto frame = std::ranges::find(frames, look->key);
  emote.bounces = true;
  emote.base = emote.frame = frame == frames.end() ? 0 : int(frame - frames.begin());
  start({.what = std::move(emote), .done = std::move(done), .effectName = look->effectName});
}

}  // namespace gen3
