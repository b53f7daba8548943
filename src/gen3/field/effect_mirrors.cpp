/*
 * Draws upside-down copies of people on the reflecting cells below them, then paints the ground's
 * middle layer back over those cells. One frame's `draw` gathers the current map's objects, those
 * of maps near the view, and the player, and hands each to the private `draw`, which looks for
 * reflecting ground, picks an image and cuts it along cell borders. Cells that receive a piece are
 * put in `reflectionCells_`; `coverReflections` uses and empties that list. `dunmere_`, set at the
 * start of a frame, decides which floors reflect and how colours are found, so it must be set
 * before the lookups.
 */
#include "gen3/field/effect_mirrors.hpp"

#include "base/logger.hpp"
#include "gen3/field/collision.hpp"
#include "gen3/field/connections.hpp"
#include "gen3/field/field.hpp"
#include "gen3/field/field_view.hpp"
#include "gen3/field/ghosts.hpp"
#include "gen3/field/map.hpp"
#include "gen3/field/player.hpp"
#include "gen3/scripts/space.hpp"
#include "gen3/video/tileset_native.hpp"

namespace gen3 {

// Rounds down rather than towards zero, so that −1 px lies in cell −1; the cast alone would put it
// in cell 0.
static int cellOf(float px) { return int(std::floor(px / CELL)); }

// --- where the ground reflects

bool EffectMirrors::reflects(Cell cell) const {
  return isFloor(field_.collision->worldBehavior(cell.x, cell.y), dunmere_ ? Floor::Reflective : Floor::KestmarReflective);
}

// ICE is in both lists of reflecting floors, so an ice cell passes the first test and is told
// apart by the second. Other reflecting cells count as water.
auto EffectMirrors::kindAt(Cell cell) const -> Kind {
  if (!reflects(cell)) return Kind::None;
  return isFloor(field_.collision->worldBehavior(cell.x, cell.y), Floor::Ice) ? Kind::Ice : Kind::Water;
}

// The first hit decides the kind: nearer rows come first, then the middle column, then the sides
// from the inside out. The sprite's own row is not examined. While it walks, both the cell it goes
// to and the one it leaves count, so the reflection lasts through the step.
auto EffectMirrors::reflectionNear(Cell now, Cell before, int w, int h) const -> Kind {
  // If CELL is 16, a 16×32 sprite gives wide 1 and high 2: just the two cells straight below. A
  // 32×32 one gives wide 2 and also looks one column to each side.
  const int wide = (w + 8) / CELL, high = (h + 8) / CELL;
  auto found = [&](int x, int y) {
    const Kind kind = kindAt(now + Cell{x, y});
    return kind == Kind::None ? kindAt(before + Cell{x, y}) : kind;
  };
  for (int y = 1; y <= high; ++y) {
    if (const Kind kind = found(0, y); kind != Kind::None) return kind;
    for (int x = 1; x < wide; ++x)
      for (const Cell from : {now, before})
        for (const int side : {x, -x})
          if (const Kind kind = kindAt(from + Cell{side, y}); kind != Kind::None) return kind;
  }
  return Kind::None;
}

// The cell being left is asked first, so its bridge holds until the step is over. The result, 0 to
// 3, is also the index into HEIGHTS in `draw`.
int EffectMirrors::bridgeUnder(const ReflectedSprite& who) const {
  for (const Cell cell : {who.before, who.now}) {
    const Behaviors::Id id = field_.collision->worldBehavior(cell.x, cell.y);
    for (const auto& [floor, type] : {std::pair(Floor::LowBridge, 1), {Floor::MiddleBridge, 2}, {Floor::HighBridge, 3}})
      if (isFloor(id, floor)) return type;
  }
  return 0;
}

// --- colours

std::optional<int> EffectMirrors::paletteTag(int graphicsId, int bridge) {
  const Table* personLooks = stage_.sheets.personLooks();
  const Value look = personLooks ? personLooks->get("gfx")[graphicsId] : Value();
  // Also catches a missing `personLooks`, which is dereferenced from here on. Without a tag the
  // caller keeps the sprite's own image.
  if (!look.isTable()) return {};
  auto number = [](const Value& value) { return value.isNumber() ? std::optional(value.whole()) : std::nullopt; };
  const int none = personLooks->get("palTagNone").whole(0x11FF), slot = look["slot"].whole(), own = look["reflectionTag"].whole(none);
  // The usual tag goes through two tables: the slot is mapped to its reflection slot, or stays
  // itself if the map has no entry, and that slot gives the tag.
  const std::optional<int> usual = number(personLooks->get("slotTags")[personLooks->get("reflectionMap")[slot].whole(slot)]);
  if (own == none) return usual;
  if (bridge && !look["noReflectionLoad"].truthy()) return own;
  // Slots 0 and 10 have lists of their own, looked up by the sprite's palette tag. A tag that is
  // not listed falls back to the usual one.
  const char* list = slot == 0 ? "playerReflections" : slot == 10 ? "specialReflections" : nullptr;
  const std::optional<int> special = list ? number(personLooks->get(list)[look["paletteTag"].whole()]) : std::nullopt;
  return special ? special : usual;
}

// Recolours the whole sheet, so quads for the original fit the copy. The entry is inserted before
// the work begins: a failure stays null and is not tried again until `invalidate`. References to
// map entries stay valid while others are added.
const Ref<host::Image>& EffectMirrors::recoloured(const ReflectedSprite& who, int tag) {
  const auto [known, made] = recoloured_.try_emplace({who.graphicsId, tag});
  Ref<host::Image>& image = known->second;
  const Table* personLooks = stage_.sheets.personLooks();
  if (!made || !personLooks || !stage_.graphics()) return image;
  const Value palettes = personLooks->get("palettes"), from = palettes[personLooks->get("gfx")[who.graphicsId]["paletteTag"].whole()],
              to = palettes[tag];
  if (!from.isTable() || !to.isTable()) return image;
  auto colour = [](const Value& rgb) { return host::Pixel{uint8_t(rgb[1].whole()), uint8_t(rgb[2].whole()), uint8_t(rgb[3].whole())}; };
  auto key = [](const host::Pixel& p) { return p.r << 16 | p.g << 8 | p.b; };
  std::map<int, host::Pixel> colours;
  // Ends with the shorter palette. If a colour occurs twice in the source palette, the later entry
  // wins.
  for (int i = 2; from[i].isTable() && to[i].isTable(); ++i) colours[key(colour(from[i]))] = colour(to[i]);  // 1 is transparent
  host::ImageData pixels = who.sprite.pixels;
  // The sheet holds colours, not palette numbers, so pixels are matched by colour. Transparent
  // pixels and colours outside the palette stay as they are, and alpha is kept.
  for (host::Pixel& p : pixels.pixels())
    if (const auto other = p.a ? colours.find(key(p)) : colours.end(); other != colours.end())
      p = {other->second.r, other->second.g, other->second.b, p.a};
  return image = stage_.graphics()->newImage(pixels);
}

int EffectMirrors::scale() const {
  static constexpr auto FACTORS = [] {
    // Pairs of change per step and number of steps. The counts add up to 48, the cycle of `step`,
    // and the changes to 0, so the wrap has no jump. `stretch` runs between 4 and −4: 65536 / 252
    // gives 260, 65536 / 260 gives 252.
    constexpr int RUNS[][2] = {{1, 4}, {0, 8}, {-1, 4}, {0, 8}, {-1, 4}, {0, 8}, {1, 4}, {0, 8}};
    std::array<int, 48> made{};
    int at = 0, stretch = 0;
    for (const auto& [change, count] : RUNS)
      for (int i = 0; i < count; ++i) made[size_t(at++)] = 65536 / (256 - (stretch += change));
    return made;
  }();
  return FACTORS[size_t(wobble_)];
}

// --- who is reflected

void EffectMirrors::draw(const EffectCamera& camera) {
  // Reset before the early returns, so that `drawn` does not repeat an older frame's count.
  drawn_ = 0;
  const Game& game = field_.game;
  if (!game.owSprites || !stage_.graphics()) return;
  dunmere_ = game.profile().dunmere();
  if (dunmere_ && !stage_.sheets.dunmere()) return;
  for (const Ref<ObjectEvent>& object : field_.objects->forDraw()) addObject(*object, {}, camera);
  // Someone just outside the view can still have a reflection inside it, so maps up to this far
  // away are included.
  constexpr float MARGIN = 64;
  const float right = camera.x + float(field_.view->viewW()) + MARGIN, bottom = camera.y + float(field_.view->viewH()) + MARGIN;
  for (const MapState::Placed& map : *game.map.world) {
    const Cell size = Connections::sizeOf(*map.def);
    const float x = float(map.ox * CELL), y = float(map.oy * CELL);
    if (x >= right || y >= bottom || x + float(size.x * CELL) <= camera.x - MARGIN || y + float(size.y * CELL) <= camera.y - MARGIN)
      continue;
    if (const auto* people = field_.ghosts->forDraw(map.id))
      for (const Ref<ObjectEvent>& object : *people) addObject(*object, {map.ox, map.oy}, camera);
  }
  addPlayer(camera);
  // Comes after all the reflections, because the cover has to lie on top of them.
  coverReflections(camera);
}

// `corner` is the origin of the object's map in cells of the current map; adding it puts everyone
// into one coordinate system. It is zero for the current map's own objects.
void EffectMirrors::addObject(const ObjectEvent& object, Cell corner, const EffectCamera& camera) {
  if (!object.visible || object.hidden || object.invisible || object.hideReflection || !object.virtualId.isNone()) return;
  OwSprites& sprites = *field_.game.owSprites;
  Value look = object.graphicsId;
  if (look.isNone() && field_.game.space) look = field_.game.space->resolveObjectGraphicsId(object.def);
  // A sprite on another map is not loaded just for its reflection.
  const OwSprite* sprite = !look.isNumber() ? nullptr : corner == Cell{} ? sprites.getDraw(look.whole()) : sprites.peekDraw(look.whole());
  if (!sprite) return;
  const Cell at = Cell{object.cellX, object.cellY} + corner;
  // During a step `now` is the target and `before` the cell being left; at rest they are equal.
  draw({.graphicsId = look.whole(),
        .sprite = *sprite,
        .pose = OwSprites::pose(*sprite, object.facing, field_.objects->walkPhase(object), object.stepFlip, {.frame = object.customFrame}),
        .now = object.moving ? Cell{object.targetX, object.targetY} + corner : at,
        .before = at,
        .x = float(object.px) + float(corner.x * CELL),
        .y = float(object.py) + float(corner.y * CELL),
        .x2 = dunmere_ ? float(object.raiseX) : 0,
        .y2 = dunmere_ ? float(object.raiseY) : 0},
       camera);
}

void EffectMirrors::addPlayer(const EffectCamera& camera) {
  OwSprites& sprites = *field_.game.owSprites;
  const PlayerState& avatar = *field_.game.player;
  const Player& player = *field_.player;
  const int look = sprites.playerGraphicsId();
  const OwSprite* sprite = player.isVisible() && !avatar.hideReflection ? sprites.getDraw(look) : nullptr;
  if (!sprite) return;
  // Only one source sets `frame`: the surf jump goes before the acro frame. Likewise a field move
  // suppresses the fishing frame, though the fishing offset still applies.
  OwSprites::PoseOptions options{.frame = player.surfJumpFrame(), .running = player.runPose()};
  if (!options.frame) options.frame = player.acroFrame();
  const auto fishing = field_.fishingPose();
  options.fieldMoveFrame = player.fieldMoveFrame();
  if (fishing && !options.fieldMoveFrame) options.fishFrame = fishing->frame;
  const Cell at{avatar.cellX, avatar.cellY};
  draw({.graphicsId = look,
        .sprite = *sprite,
        .pose = OwSprites::pose(*sprite, avatar.facing, player.walkPhase(), player.drawFlip(), options),
        .now = avatar.moving ? Cell{avatar.targetX, avatar.targetY} : at,
        .before = at,
        .x = float(avatar.px),
        .y = float(avatar.py),
        .x2 = fishing ? float(fishing->x) : 0,
        .y2 = (fishing ? float(fishing->y) : 0) + float(dunmere_ ? player.jumpSpriteY() : 0)},
       camera);
}

// --- one reflection

void EffectMirrors::draw(const ReflectedSprite& who, const EffectCamera& camera) {
  const int w = who.sprite.width, h = who.sprite.height;
  const Kind kind = reflectionNear(who.now, who.before, w, h);
  if (kind == Kind::None) return;
  const int bridge = dunmere_ ? bridgeUnder(who) : 0;
  Ref<host::Image> image = who.sprite.image;
  int lower = 0;
  if (dunmere_) {
    // A null image means that recolouring failed; the sprite's own colours are used then.
    if (const auto tag = paletteTag(who.graphicsId, bridge))
      if (const auto& other = recoloured(who, *tag)) image = other;
    static constexpr int HEIGHTS[] = {0, 12, 28, 44};
    const Table* personLooks = stage_.sheets.personLooks();
    if (!personLooks || !personLooks->get("gfx")[who.graphicsId]["noReflectionLoad"].truthy()) lower = HEIGHTS[bridge];
  } else if (const OwSprite* mirrored = field_.game.owSprites->getReflectionDraw(who.graphicsId)) {
    image = mirrored->image;
  }
  if (!image) return;
  ++drawn_;

  // Centres the picture on the cell: a 32 px sprite on a 16 px cell starts 8 px to the left. `y2`
  // is subtracted because the image is mirrored: a sprite raised by 8 px (−8) has its reflection 8
  // px lower. Rounding keeps the pieces on whole pixels.
  const float left = std::floor(who.x + float(CELL - w) / 2 + who.x2), top = std::floor(who.y + 14 + float(lower) - who.y2);
  // The −1 keeps a box that ends exactly on a cell border from reaching into the next cell.
  for (int y = cellOf(top); y <= cellOf(top + float(h) - 1); ++y)
    for (int x = cellOf(left); x <= cellOf(left + float(w) - 1); ++x) {
      if (!reflects({x, y})) continue;
      const float x0 = std::max(left, float(x * CELL)), y0 = std::max(top, float(y * CELL));
      const host::Rect part{x0, y0, std::min(left + float(w), float(x * CELL + CELL)) - x0,
                            std::min(top + float(h), float(y * CELL + CELL)) - y0};
      reflectionCells_.push_back({x, y});
      if (dunmere_ && kind == Kind::Water) {
        drawWater(who, image, part, left, top, camera);
        continue;
      }
      const float column = part.x - left, row = part.y - top;
      // `drawFlipped` mirrors a piece only within its own box, so the piece must be taken from the
      // mirrored place in the frame. With h 32 and frame 1, the top 2 rows of the reflection come
      // from sheet rows 62 and 63, the bottom of that frame.
      const host::Quad quad{who.pose.hflip ? float(w) - column - part.w : column, float(who.pose.frame * h + h) - row - part.h, part.w,
                            part.h};
      stage_.draw({image, quad, part.x, part.y, who.pose.hflip, true}, camera);
    }
}

// Water stretches and shrinks the picture about its middle. Columns that stay adjacent are drawn in one go.
void EffectMirrors::drawWater(const ReflectedSprite& who, const Ref<host::Image>& image, const host::Rect& part, float left, float top,
                              const EffectCamera& camera) {
  const int w = who.sprite.width, h = who.sprite.height, turn = who.pose.hflip ? -1 : 1;
  // On water row r shows frame row h − r, one lower on screen than on ice. Row 0 would read row h,
  // which belongs to the next frame, so drawing starts at row 1.
  const int first = std::max(int(part.y - top), 1), end = int(part.y + part.h - top);
  if (end <= first) return;
  // Maps a screen column to a sheet column, so a scale above 256 narrows the picture. With w 16
  // and no flip, scale 252 sends columns 8 and 9 both to 8, and scale 260 sends column 0 to −1,
  // outside the frame.
  auto columnAt = [&](int at) { return (scale() * turn * (at - w / 2) >> 8) + w / 2; };
  const int to = int(part.x + part.w - left);
  for (int from = int(part.x - left); from < to;) {
    const int column = columnAt(from);
    // A run ends where a sheet column is repeated or skipped.
    int next = from + 1;
    while (next < to && columnAt(next) == column + (next - from) * turn) ++next;
    int begin = from, last = next - 1;
    // Columns outside the frame would show a neighbour's pixels or none. They can only lie at the
    // ends of a run, so trimming both ends is enough.
    auto inside = [&](int at) { return columnAt(at) >= 0 && columnAt(at) < w; };
    while (begin <= last && !inside(begin)) ++begin;
    while (last >= begin && !inside(last)) --last;
    if (begin <= last) {
      // With a flip the sheet columns fall as the screen columns rise, so the left edge is the
      // smaller of the two ends.
      const host::Quad quad{float(std::min(columnAt(begin), columnAt(last))), float(who.pose.frame * h + h - end + 1),
                            float(last - begin + 1), float(end - first)};
      stage_.draw({image, quad, left + float(begin), top + float(first), turn < 0, true}, camera);
    }
    from = next;
  }
}

// --- ground that covers reflections

static constexpr std::string_view MASK = R"(
uniform sampler2D mask;

vec4 effect(vec4 color, sampler2D image, vec2 uv, vec2 pixel) {
  vec4 texel = texture(image, uv);
  return vec4(texel.rgb, texel.a * texture(mask, uv).a) * color;
}
)";

// For reflections that were covered up or drawn outside `draw`: queues the cells the area touches
// and covers them at once.
void EffectMirrors::cover(const host::Rect& area, const EffectCamera& camera) {
  for (int y = cellOf(area.y); y <= cellOf(area.y + area.h - 1); ++y)
    for (int x = cellOf(area.x); x <= cellOf(area.x + area.w - 1); ++x) reflectionCells_.push_back({x, y});
  coverReflections(camera);
}

void EffectMirrors::coverReflections(const EffectCamera& camera) {
  host::Graphics* graphics = stage_.graphics();
  // The flag is exchanged last, so the single attempt is not spent while graphics are missing.
  // After a failure the warning is not repeated and reflections stay uncovered.
  if (!reflectionCells_.empty() && graphics && !std::exchange(maskMade_, true)) {
    auto made = graphics->newShader(MASK);
    if (!made) Logger::warn("[game3/field] mirror images lie over the ground: %s", made.error());
    mask_ = made.value_or(nullptr);
  }
  if (!reflectionCells_.empty() && graphics && mask_) drawCover(*graphics, camera);
  // Happens even if nothing could be drawn; otherwise the cells would pile up into later frames.
  reflectionCells_.clear();
}

// Draws the ground's picture with its alpha multiplied by that of the middle layer's image. Both
// are read at the same coordinates, so the two images must share one layout. The shader and colour
// that were set before are put back.
void EffectMirrors::drawCover(host::Graphics& graphics, const EffectCamera& camera) {
  const Game& game = field_.game;
  const MapDef* def = game.map.def.get();
  if (!game.tilesets || !def || !def->midLayout) return;
  const Ref<host::Shader> before = graphics.shader();
  const host::Color colour = graphics.color();
  graphics.setColor({});
  const TilesetPair* shown = nullptr;
  for (const Cell cell : reflectionCells_) {
    const Map::WorldMid mid = field_.map->worldMidAt(cell.x, cell.y, *def);
    const TilesetPair* pair = game.tilesets->resident(mid.pair);
    const auto slot = pair && pair->midImage ? pair->slotFor(mid.mid) : std::nullopt;
    // Cells whose tileset or middle image is not at hand are left uncovered.
    if (!slot) continue;
    if (pair != shown) {
      graphics.setShader(nullptr);  // flushes the draws that use the previous mask
      mask_->send("mask", Ref<host::Surface>(pair->midImage.get()));
      graphics.setShader(mask_);
      shown = pair;
    }
    graphics.draw(pair->image, pair->quad(*slot), float(cell.x * CELL) - camera.x, float(cell.y * CELL) - camera.y);
  }
  graphics.setShader(before);
  graphics.setColor(colour);
}

}  // namespace gen3
