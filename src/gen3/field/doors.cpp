/*
 * Finds the door at a map cell, chooses its sound and runs the animation of one door at a time. A
 * lookup goes from the cell's metatile number to a row of the door manifest, and the cell's
 * behaviour then confirms or rejects it. Opening and closing both go through `start`, which fills
 * `active_`; `update` advances that record once per call and `complete` ends it. An opened door
 * stays in `active_` on hold until it is released, reset or replaced, while a closed one is
 * removed. A cell without a manifest entry still gets a sound and its callback, only no picture.
 */
#include "gen3/field/doors.hpp"

#include "base/logger.hpp"
#include "gen3/audio/audio.hpp"
#include "gen3/field/collision.hpp"
#include "gen3/field/field.hpp"
#include "gen3/field/map.hpp"
#include "gen3/session/mb.hpp"
#include "gen3/video/ui.hpp"

namespace gen3 {

using Mode = Doors::Active::Mode;

// --- which cells are doors

const Table& Doors::manifest() const {
  // Loaded on first use. A missing manifest is replaced by an empty table, so the load and the log
  // line aren't repeated and lookups simply find no row.
  if (manifest_) return *manifest_;
  const Game& game = field_.game;
  manifest_ = field_.game.cache.loadDataTable(game.cache.paths.CACHE_ROOT + "/doors/manifest.tdat");
  if (!manifest_) {
    Logger::info("[game3/doors] no door manifest in the cache; door animations are off");
    manifest_ = table();
  }
  return *manifest_;
}

// Also finds a map by its name without a prefix, or with the cartridge's "MAP_".
Ref<MapDef> Doors::mapOf(std::string_view id) const {
  auto withoutPrefix = [](std::string_view name) {
    // Both prefixes are tried once, in this order: "BK_MAP_X" becomes "X", but "MAP_BK_X" becomes
    // "BK_X".
    for (std::string_view prefix : {"BK_", "MAP_"})
      if (name.starts_with(prefix)) name.remove_prefix(prefix.size());
    return name;
  };
  const MapState& state = field_.game.map;
  // The current map's definition is preferred, even if the two names differ in their prefix. After
  // that come the id as given, the name with "BK_", and the bare name; null if none is known.
  if (state.def && (withoutPrefix(state.current) == withoutPrefix(id))) return state.def;
  if (Ref<MapDef> def = field_.map->defOf(id)) return def;
  const std::string key(withoutPrefix(id));
  if (Ref<MapDef> def = field_.map->defOf("BK_" + key)) return def;
  return field_.map->defOf(key);
}

static std::string lower(std::string_view text) {
  std::string made(text);
  // The cast is needed because `tolower` is undefined for negative `char` values.
  for (char& letter : made) letter = char(std::tolower(uint8_t(letter)));
  return made;
}

// The same metatile number is a door in one tileset and something else in another. Asked only where the cell's behaviour is unknown.
static bool belongsTo(std::string_view tag, std::string_view pair) {
  static constexpr std::pair<std::string_view, std::string_view> ALSO[] = {
      {"dept_store", "department_store"}, {"cable_club", "network"}, {"cable_club", "kivvet_center"}};
  // A row without a tag, or tagged "primary", fits every tileset pair.
  if (tag.empty() || tag == "primary") return true;
  const std::string name = lower(pair);
  return name.find(lower(tag)) != name.npos ||
         std::ranges::any_of(ALSO, [&](const auto& other) { return other.first == tag && name.find(other.second) != name.npos; });
}

// "gTileset_General" and "general" are one name.
static std::string normal(std::string_view name) {
  constexpr std::string_view PREFIX = "gTileset_";
  if (name.starts_with(PREFIX)) name.remove_prefix(PREFIX.size());
  std::string made = lower(name);
  std::erase(made, '_');
  return made;
}

Value Doors::rowsOfPair(std::string_view pair) const {
  // The index is built once, from "primary|secondary" to the pair's doors. Both sides go through
  // `normal`, so a `pair` of "general__dept_store" finds the row of "gTileset_General" and
  // "gTileset_DeptStore" under "general|deptstore".
  if (!pairs_) {
    pairs_ = table();
    if (const Table* rows = manifest().get("pairs").table())
      for (const auto& [place, row] : *rows)
        if (row.isTable()) pairs_->set(Value(normal(row["primary"].text()) + "|" + normal(row["secondary"].text())), row["doors"]);
  }
  const size_t gap = pair.find("__");
  // Without "__", or with nothing after it, there is no secondary tileset to look for.
  if (gap == pair.npos || gap + 2 >= pair.size()) return {};
  const std::string key = normal(pair.substr(0, gap)) + "|" + normal(pair.substr(gap + 2));
  return pairs_->get(std::string_view(key));
}

std::optional<DoorEntry> Doors::lookUp(std::string_view map, int x, int y) const {
  const Ref<MapDef> def = mapOf(map);
  const LayoutNative* layout = def ? def->midLayout.get() : nullptr;
  if (!layout) return {};
  // The map's own pair takes precedence over that of its layout.
  const std::string_view pair = def->pair.empty() ? layout->pair : def->pair;
  const int mid = layout->midAt(x, y);
  // The "dunmere" family lists doors by tileset pair and then metatile; the others have one list
  // by metatile number for all tilesets, which is why only they need `belongsTo`.
  const bool paired = manifest().get("family") == "dunmere";
  const Value row = (paired ? rowsOfPair(pair) : manifest().get("by_mid"))[mid];
  if (!row.isTable()) return {};

  const Behaviors::Id behavior = field_.collision->behaviorOn(def.get(), x, y);
  const bool known = behavior.has_value(), door = Behaviors::isWarpDoor(behavior);
  // With pairs, a row is dropped only if the behaviour is known and is neither a warp door nor
  // GYM_DOOR. Without pairs, a known behaviour must be a warp door, and an unknown one leaves the
  // decision to the tileset tag.
  if (paired ? known && !door && behavior != MB::id("GYM_DOOR") : known ? !door : !belongsTo(row["tileset"].text(), pair)) return {};
  DoorEntry entry{
      .tile = std::string(row["tile"].text()), .file = std::string(row["file"].text()), .sound = std::string(row["sound"].text())};
  entry.size = paired ? (row["size_type"] == 2 ? "2x2" : "1x2") : row["size"].text();
  entry.sheet = manifest().get("doors")[entry.tile];
  return entry;
}

std::optional<DoorEntry> Doors::getDoorEntryAt(std::string_view map, int x, int y) const {
  const std::string_view live = field_.game.map.current;
  if (!live.empty())
    if (auto door = lookUp(live, x, y)) return door;
  // If `map` is the current map, it has just been searched, so a second lookup is skipped.
  return live == map ? std::nullopt : lookUp(map, x, y);
}

// --- sounds

// The effect's name, or its number where the cartridge has no such name.
std::string Doors::effectFor(std::string_view name, int otherwise) const {
  return field_.game.constantSet().song(name) ? std::string(name) : std::to_string(otherwise);
}

std::string Doors::soundFor(std::string_view kind) const {
  const Game& game = field_.game;
  // A sound from the profile wins if its constant exists in this game. An empty kind counts as
  // "normal"; any kind but "sliding" falls back to the ordinary door sound.
  for (const Profile::Named& own : game.profile().field.doorSounds)
    if (own.name == (kind.empty() ? "normal" : kind) && game.constantSet().song(own.constant)) return std::string(own.constant);
  return kind == "sliding" ? effectFor("SE_SLIDING_DOOR", 18) : effectFor("SE_DOOR", 241);
}

// `kind` carries the door's tile name here, "exit" if no door is meant, or nothing if the cell has
// no entry; `start` relies on the empty case to pick a kind itself.
auto Doors::getSoundForWarp(std::string_view map, int x, int y, bool door) const -> Sound {
  if (!door) return {effectFor("SE_EXIT", 238), "exit"};
  if (const auto entry = getDoorEntryAt(map, x, y)) return {soundFor(entry->sound), entry->tile};
  const bool torvane = field_.game.constantSet().game == "torvane";
  return {torvane ? effectFor("SE_DOOR", 241) : effectFor("SE_SLIDING_DOOR", 18), {}};
}

// --- the door that opens or closes

auto Doors::start(std::string_view map, int x, int y, Mode mode, const Options& options, Done done) -> const Active& {
  Sound sound = getSoundForWarp(map, x, y);
  if (!options.sound.empty()) sound.effect = options.sound;
  const auto entry = getDoorEntryAt(map, x, y);
  Active made{.mapId = std::string(map), .x = x, .y = y, .mode = mode, .onDone = std::move(done)};
  if (entry) {
    made.tile = entry->tile;
    made.sheetFile = entry->file;
    made.soundKind = entry->sound;
    if (!entry->size.empty()) made.size = entry->size;
  }
  // Without an entry the kind is judged by the effect, after `options.sound` has had its say.
  made.kind = !sound.kind.empty() ? sound.kind : sound.effect == effectFor("SE_SLIDING_DOOR", 18) ? "sliding" : "normal";
  // Frame 0 is shut and frame 2 fully open, which is also what `isOpen` tests.
  made.frame = mode == Mode::Open ? 0 : 2;
  made.targetFrame = mode == Mode::Open ? 2 : 0;
  // A door is heard as it begins to open, and as it falls shut.
  const bool heard = options.playSound.value_or(mode != Mode::DelayClose);
  // A closing sound is stored for `complete`; an opening one is played at once. A delayed close is
  // silent unless `playSound` asks for it.
  if (heard && mode != Mode::Open) made.sound = sound.effect;
  if (heard && mode == Mode::Open && field_.game.audio) field_.game.audio->playSe(sound.effect);
  // Replaces a door that is still moving; its `onDone` is dropped without being called.
  active_ = std::move(made);
  return *active_;
}

auto Doors::open(std::string_view map, int x, int y, const Options& options, Done done) -> const Active& {
  return start(map, x, y, Mode::Open, options, std::move(done));
}
auto Doors::close(std::string_view map, int x, int y, const Options& options, Done done) -> const Active& {
  return start(map, x, y, Mode::Close, options, std::move(done));
}
auto Doors::closeAfterDelay(std::string_view map, int x, int y, int delay, const Options& options, Done done) -> const Active& {
  start(map, x, y, Mode::DelayClose, options, std::move(done));
  // Set after `start`, which builds a new record. A delay of 3 lets three updates pass before the
  // door begins to close; 0 and 1 both take one.
  active_->delayTimer = delay;
  return *active_;
}

void Doors::complete() {
  // The callback is moved out first, because the record may be gone by the time it is called, or
  // replaced by the callback itself. The sound below is saved before the reset for the same
  // reason.
  const Done done = std::exchange(active_->onDone, {});
  active_->frame = active_->targetFrame;
  if (active_->mode == Mode::Open) {
    active_->mode = Mode::Hold;
  } else {
    const std::string sound = std::move(active_->sound);
    active_.reset();
    if (!sound.empty() && field_.game.audio) field_.game.audio->playSe(sound);
  }
  if (done) done();  // may start the next one
}

void Doors::update() {
  if (!active_ || active_->mode == Mode::Hold) return;
  // Comes before the delay is looked at, so a delayed close without a picture ends at the next
  // update.
  if (active_->tile.empty()) return complete();  // there is no animation
  if (active_->mode == Mode::DelayClose) {
    if (--active_->delayTimer <= 0) {
      active_->mode = Mode::Close;
      active_->timer = 0;
    }
    return;
  }
  // With 4 ticks a frame, an opening door reaches frame 1 at update 4 and frame 2 at update 8, and
  // completes at update 12, so the last frame is shown for its full time too.
  if (++active_->timer < FRAME_TICKS) return;
  active_->timer = 0;
  if (active_->frame == active_->targetFrame) return complete();
  active_->frame += active_->frame < active_->targetFrame ? 1 : -1;
}

void Doors::release() { active_.reset(); }

// --- the picture

static constexpr host::Color INTERIOR{.05f, .07f, .10f, 1};

void Doors::draw(host::Graphics& graphics, float camX, float camY, int canvasW, int canvasH) {
  if (!active_ || active_->tile.empty()) return;
  const Value row = manifest().get("doors")[active_->tile];
  const int frameW = row["frame_width"].whole(), frameH = row["frame_height"].whole(), frames = row["frames"].whole();
  const std::string& own = active_->sheetFile;
  const UiSheet none;
  // Sizes and frame count must be at least 1 before the sheet is requested; otherwise `none` leads
  // to the plain panels.
  const bool listed = row.isTable() && row["width"].whole() >= 1 && row["height"].whole() >= 1 && frames >= 1 && field_.game.ui;
  const UiSheet& sheet =
      listed ? field_.game.ui->pictures.file("doors/" + (own.empty() ? std::string(row["file"].text()) : own), frameW, frameH) : none;

  const float x = float(active_->x * CELL) - camX, y = float(active_->y * CELL) - camY;
  const int w = sheet.image ? frameW : CELL, h = sheet.image ? frameH : CELL;
  const float top = h > CELL ? y - CELL : y;  // a taller door also covers the cell above
  if (x + float(w) <= 0 || top + float(h) <= 0 || x >= float(canvasW) || top >= float(canvasH)) return;
  if (!sheet.image) return drawPlain(graphics, x, y);
  // The dark interior goes under the sheet, and the colour is then reset so that the picture isn't
  // tinted.
  graphics.setColor(INTERIOR);
  graphics.rectangle(true, {x, top, float(w), float(h)});
  graphics.setColor({});
  // The clamp keeps a sheet with fewer than three frames on its last one.
  graphics.draw(sheet.image, sheet.frame(std::min(active_->frame, frames - 1)), x, top);
}

// Fallback without the door's sheet: plain panels that slide or swing away.
void Doors::drawPlain(host::Graphics& graphics, float x, float y) const {
  // A shut door draws nothing and leaves the map's own tile visible. Frame 1 adds half-open panels
  // to the interior, frame 2 shows the interior alone.
  if (active_->frame == 0) return;
  graphics.setColor(INTERIOR);
  graphics.rectangle(true, {x + 1, y + 1, 14, 15});
  if (active_->frame == 1) {
    const bool pair = active_->tile == "SlidingDouble", glass = pair || active_->soundKind == "sliding";
    const host::Color fill = glass ? host::Color{.65f, .80f, .88f, .95f} : host::Color{.62f, .42f, .24f, .95f},
                      edge = glass ? host::Color{.35f, .50f, .60f, 1} : host::Color{.35f, .22f, .10f, 1};
    auto panel = [&](float left, float width) {
      const host::Rect place{x + left, y + 1, width, 14};
      graphics.setColor(fill);
      graphics.rectangle(true, place);
      graphics.setColor(edge);
      graphics.rectangle(false, place);
    };
    if (pair) {
      // Two leaves, at 1 to 5 and 11 to 15, leave a gap of 6 in the middle; the single panel below
      // covers 8 to 15 and leaves the left side open.
      panel(1, 4);
      panel(11, 4);
    } else {
      panel(8, 7);
      const float at = x + (glass ? 10 : 11), line[] = {at, y + 2, at, y + 13};
      graphics.setColor(glass ? host::Color{.85f, .95f, 1, .8f} : host::Color{.45f, .28f, .14f, .8f});
      graphics.line(line);
    }
  }
  graphics.setColor({});
}

}  // namespace gen3
