// Starts, steps and ends the small effects of the dunmere family's field.
#include "gen3/field/effects_dunmere.hpp"

#include "gen3/field/field.hpp"
#include "gen3/field/objects.hpp"

namespace gen3 {

// Running effects live in one list of owned entries, so the pointer handed to a caller stays good
// while the list grows, until that entry ends. The start functions fill in options and go through
// `spawnAt` to `spawn`, which appends nothing without a loaded sheet. `step` advances the entries
// and then the disguises of the map's objects. Callbacks may start or stop effects in the middle
// of a step, so ended entries are first set to null and swept afterwards.
FxEntry* FxDunmere::spawn(std::string_view sheet, FxEntry entry) {
  const EffectSheet* loaded = stage_.sheets.load(sheet);
  if (!loaded) return nullptr;
  entry.sheet = sheet;
  entry.playing = EffectAnim(loaded->anim(entry.anim), entry.seek);
  entry.playing.paused = entry.delay > 0;
  return entries_.emplace_back(std::make_unique<FxEntry>(std::move(entry))).get();
}

// Overwrites x and y of the entry. The offset is in px from the cell's corner and gives the middle
// of the frame, since `pictureOf` subtracts half of its size.
FxEntry* FxDunmere::spawnAt(std::string_view sheet, Cell cell, Cell offset, FxEntry entry) {
  entry.x = float(cell.x * CELL + offset.x);
  entry.y = float(cell.y * CELL + offset.y);
  return spawn(sheet, std::move(entry));
}

void FxDunmere::play(FxEntry& entry, int anim) {
  const EffectSheet* sheet = stage_.sheets.load(entry.sheet);
  entry.playing = EffectAnim(sheet ? sheet->anim(anim) : nullptr);
}

// An entry in the middle of its own step is out of the list, so its callbacks do not find it here.
bool FxDunmere::isActive(std::string_view effectName) const {
  return std::ranges::any_of(entries_, [&](const auto& entry) { return entry && entry->effectName == effectName; });
}

int FxDunmere::count(std::string_view sheet) const {
  return int(std::ranges::count_if(entries_, [&](const auto& entry) { return entry && entry->sheet == sheet; }));
}

void FxDunmere::stopEffect(std::string_view effectName) {
  for (auto& entry : entries_)
    if (entry && entry->effectName == effectName) entry = nullptr;
}

// --- a step

// An effect that ends may start another, which is then stepped for the first time at once.
void FxDunmere::step() {
  // Goes by index and reads the size anew each time: a callback may append, which would invalidate
  // iterators.
  for (size_t i = 0; i < entries_.size(); ++i) {
    if (!entries_[i]) continue;
    // Taken out of its slot so that it outlives its own callbacks, whatever they do to the list.
    std::unique_ptr<FxEntry> entry = std::move(entries_[i]);
    const bool over = stepEntry(*entry);
    if (!over)
      entries_[i] = std::move(entry);
    else if (entry->onDone)
      entry->onDone();
  }
  std::erase(entries_, nullptr);
  stepObjects();
}

bool FxDunmere::stepEntry(FxEntry& entry) {
  ++entry.timer;
  // A delay of 3 returns early in two steps and starts in the third; a delay of 1 starts in the
  // first. `timer` counts the waiting steps, too.
  if (entry.delay > 0) {
    if (--entry.delay > 0) return false;
    entry.playing.paused = false;
  }
  if (entry.onStep && entry.onStep(entry)) return true;
  if (entry.keep && !entry.keep()) return true;
  if (entry.along) {
    const PlayerState& avatar = *field_.game.player;
    const float px = float(avatar.px), py = float(avatar.py);
    entry.x = px + float(entry.along->x);
    entry.y = py + float(entry.along->y);
    // Movement alone does not cut an animation short: it starts again only if it has ended.
    if (entry.restart && (px != entry.lastX || py != entry.lastY)) {
      entry.lastX = px;
      entry.lastY = py;
      if (entry.playing.ended) entry.playing.restart();
    }
  }
  // Moves by whole pixels and keeps the remainder: a rise of .5 lifts the effect by one pixel
  // every second step.
  if (entry.rise) {
    const float whole = std::floor(entry.risen += entry.rise);
    entry.risen -= whole;
    entry.y -= whole;
  }
  entry.playing.tick();
  if (!entry.playing.ended) return false;
  if (!entry.endWait) return entry.stopOnEnd;
  // With `endWait`, `stopOnEnd` has no say. A wait of 34 gives 33 in the step in which the
  // animation ends and falls below zero 34 steps later; only then does `onDone` run.
  entry.hidden = true;
  return --*entry.endWait < 0;
}

// --- disguises and berry trees

void FxDunmere::stepObjects() {
  for (const Ref<ObjectEvent>& object : field_.objects->live().order) {
    if (object->disguise.isNone() && object->berryTree.isNone()) readDisguiseAndTree(*object);
    if (!object->disguise.isTable()) continue;
    EffectAnim* anim = disguiseOf(*object);
    // Holds its frame until a script sets "revealing"; "done" then tells `addObject` to stop
    // drawing the disguise.
    anim->paused = !object->disguise["revealing"].truthy();
    anim->tick();
    if (anim->ended && !anim->paused) object->disguise.table()->set("done", true);
  }
  std::erase_if(disguises_, [](const Disguise& disguise) { return !disguise.wearer; });
}

// Takes disguise and tree from the map's definition of the object.
void FxDunmere::readDisguiseAndTree(ObjectEvent& object) {
  if (const Value sheet = object.def["disguise"]; sheet.isText()) object.disguise = Value(table({{"sheet", sheet}}));
  if (const Value id = object.def["berryTree"]; id.isNumber()) object.berryTree = Value(table({{"id", id}, {"visible", true}}));
}

// Creates the animation on first use. The pointer leads into a vector, so use it before another
// disguise is added or erased.
EffectAnim* FxDunmere::disguiseOf(const ObjectEvent& object) {
  for (Disguise& disguise : disguises_)
    if (disguise.wearer.get() == &object) return &disguise.anim;
  const EffectSheet* sheet = stage_.sheets.load(object.disguise["sheet"].text());
  disguises_.push_back({const_cast<ObjectEvent*>(&object), EffectAnim(sheet ? sheet->anim(0) : nullptr)});
  return &disguises_.back().anim;
}

// --- effects that other services start

FxEntry* FxDunmere::startWaterSurfacing(Cell cell) {
  return spawnAt("water_surfacing", cell, {8, 8}, {.effectName = "FLDEFF_WATER_SURFACING", .stopOnEnd = false});
}

FxEntry* FxDunmere::startSparkle(Cell cell, Done done) {
  return spawnAt("small_sparkle", cell, {8, 8},
                 {.layer = Layer::Front, .effectName = "FLDEFF_SPARKLE", .endWait = 34, .onDone = std::move(done)});
}

FxEntry* FxDunmere::startBerryTreeSparkle(Cell cell) {
  return spawnAt("sparkle", cell, {8, 4}, {.layer = Layer::Front, .effectName = "FLDEFF_BERRY_TREE_GROWTH_SPARKLE"});
}

FxEntry* FxDunmere::startAsh(Cell cell, std::optional<int> metatile, int delay) {
  // Runs first when the delay is over, and `shown` lets it set the metatile only once. The delay
  // is at least 1 because an entry without one could be drawn before the metatile has changed.
  auto change = [this, cell, metatile, shown = false](FxEntry&) mutable {
    if (!std::exchange(shown, true) && metatile) field_.setMetatile(cell.x, cell.y, *metatile, false);
    return false;
  };
  return spawnAt("ash", cell, {8, 8},
                 {.layer = Layer::Front, .effectName = "FLDEFF_ASH", .delay = std::max(delay, 1), .onStep = std::move(change)});
}

FxEntry* FxDunmere::startAshPuff(Cell cell, Done done) {
  return spawnAt(stage_.sheets.nameAt(32, "ash_puff"), cell, {8, 8},
                 {.layer = Layer::Front, .effectName = "FLDEFF_ASH_PUFF", .onDone = std::move(done)});
}

FxEntry* FxDunmere::startAshLaunch(Cell cell, Done done) {
  return spawnAt(stage_.sheets.nameAt(33, "ash_launch"), cell, {8, 8},
                 {.layer = Layer::Front, .effectName = "FLDEFF_ASH_LAUNCH", .onDone = std::move(done)});
}

FxEntry* FxDunmere::startSandPillar(Cell cell, Done done) {
  return spawnAt("sand_pillar", cell, {8, 0}, {.layer = Layer::Front, .effectName = "FLDEFF_SAND_PILLAR", .onDone = std::move(done)});
}

}  // namespace gen3
