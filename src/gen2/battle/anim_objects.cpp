/*
 * Moves, animates and lays out the sprites of a battle animation. A queued object takes the first
 * free slot of a fixed pool; in each frame its function moves it, its frameset yields a row, and
 * the sprite set named there is added to a list that starts empty. Index 0 marks a free slot, so
 * searching for 0 finds room and clearing the index ends an object. Positions are bytes and wrap
 * at 256.
 */
#include "gen2/battle/anim_objects.hpp"

#include <stdexcept>

namespace gen2 {
namespace {

constexpr std::string_view FUNCTION_PREFIX = "BATTLE_ANIM_FUNC_";
constexpr uint8_t FLAGS = OAM_PRIO | OAM_YFLIP | OAM_XFLIP;

// A quarter of a turn, in 1/256.
constexpr int QUARTER[17] = {0, 25, 50, 74, 98, 121, 142, 162, 181, 198, 213, 226, 237, 245, 251, 255, 256};

// A tile of 8 pixels turned over within its own cell.
uint8_t mirror(uint8_t offset, bool flip) { return uint8_t(flip ? -(offset + 8) : offset); }

struct Placed {
  uint8_t flags, x, y;
};

// Where and how flipped the object is drawn. Scripts are written for the player's attack; the enemy's is its mirror image.
Placed place(const AnimObject& o, const AnimEnv& env) {
  // Only the priority bit is passed on here, so flips stored in the object's flags count for the
  // enemy's attack alone.
  if (env.playerAttacks()) return {uint8_t(o.oamFlags & OAM_PRIO), uint8_t(o.x + o.xOffset), uint8_t(o.y + o.yOffset)};
  if (!(o.oamFlags & FIX_COORDS)) return {o.oamFlags, uint8_t(o.x + o.xOffset), uint8_t(o.y + o.yOffset)};
  bool higher = env.animId == "KINESIS" || env.animId == "SOFTBOILED" || env.animId == "MILK_DRINK";
  // A `fixY` of 0xff moves the object 40 pixels down. Any other value is the sum of the old and
  // the new height: 136 with y at 56 gives 80, or 72 for the three animations named above.
  int y = o.fixY == 0xff ? o.y + 40 : o.fixY - o.y - (higher ? 8 : 0);
  // `xOffset` is subtracted, so sideways movement turns round, while `yOffset` is still added and
  // keeps its direction.
  return {o.oamFlags, uint8_t(180 - o.x - o.xOffset), uint8_t(y + o.yOffset)};
}

}  // namespace

uint8_t sine(int angle, uint8_t amplitude) {
  // Steps 17 to 31 read the quarter backwards, and bit 5 selects the negative half. For angle 40
  // and amplitude 16 the step is 8, 181 * 16 / 256 is 11, and the result is -11, or 0xf5.
  int step = angle & 31, size = QUARTER[step > 16 ? 32 - step : step] * amplitude / 256;
  return uint8_t(angle & 32 ? -size : size);
}

const Value& valueAt(const Value& table, const Value& key) { return table.isTable() ? table.table()->get(key) : NONE; }

Value named(const Value& order, const Value& id) {
  if (!id.isNumber()) return id;
  // Ids count from 0, table entries from 1. A number beyond the list comes back unchanged.
  const Value& name = valueAt(order, id.number() + 1);
  return name.isNone() ? id : name;
}

AnimFunction animFunction(std::string_view name) {
  if (!name.starts_with(FUNCTION_PREFIX)) return nullptr;
  name.remove_prefix(FUNCTION_PREFIX.size());
  for (auto functions : {travelFunctions(), placeFunctions()})
    for (const NamedFunction& function : functions)
      if (function.name == name) return function.run;
  return nullptr;
}

AnimObjects::AnimObjects(const Value& data, const Value& constants, const AnimEnv& env, BgScreen& screen)
    : env(env),
      screen(screen),
      objects(data["objects"]),
      framesets(data["framesets"]),
      oamsets(data["oamsets"]),
      objectOrder(constants["battleAnimObjectOrder"]),
      framesetOrder(constants["battleAnimFramesetOrder"]),
      framesetIds(table()) {
  if (!framesetOrder.isTable()) return;
  // The list turned round, so that a row can name its frameset while the object holds one byte.
  // The counter relies on the table being walked in list order.
  for (int i = 0; const auto& entry : *framesetOrder.table()) framesetIds->set(entry.value, i++);
}

void AnimObjects::clear() {
  structs.fill({});
  lastIndex = 0;
  oamCount = 0;
}

// `lastIndex` stays as it is: objects queued later go on counting and do not start at 1 again.
void AnimObjects::clearObjs() { std::fill_n(structs.begin(), 7, AnimObject()); }

AnimObject* AnimObjects::queue(const Value& row, uint8_t x, uint8_t y, uint8_t param, uint8_t tileId) {
  // The search comes before the counter is raised, so a failed call uses up no index.
  AnimObject* object = findByIndex(0);
  if (!row.isTable() || !object) return nullptr;
  *object = {.index = ++lastIndex,  // after 256 objects this is 0 once, and the object never shows
             .oamFlags = uint8_t(row["flags"].whole()),
             .fixY = uint8_t(row["fixY"].whole()),
             .framesetId = uint8_t(framesetIds->get(row["frameset"]).whole()),
             .tileId = tileId,
             .x = x,
             .y = y,
             .param = param,
             .func = animFunction(row["func"].text()),
             .palette = row["palette"]};
  return object;
}

AnimObject* AnimObjects::findByIndex(int index) {
  for (AnimObject& object : structs)
    if (object.index == index) return &object;
  return nullptr;
}

uint8_t AnimObjects::framesetId(std::string_view name) const {
  const Value& id = framesetIds->get(name);
  if (id.isNone()) throw std::runtime_error("unknown battle anim frameset: " + std::string(name));
  return uint8_t(id.whole());
}

// The row that this frame shows; none: nothing.
Value AnimObjects::getFrame(AnimObject& o) const {
  const Value& name = valueAt(framesetOrder, o.framesetId + 1);
  const Value& rows = valueAt(framesets, name);
  // Restart and end rows are followed by another read in the same frame. The limit turns a
  // frameset made only of such rows into an error instead of a hang.
  for (int tries = 0; tries < 64; ++tries) {
    // The duration counts the frames after the first: a row with 3 is shown in four frames.
    if (o.duration) {
      --o.duration;
      return valueAt(rows, o.frame + 1);
    }
    // The increment wraps 0xff to 0, which makes the first row of the table the first one shown.
    const Value& row = valueAt(rows, ++o.frame + 1);
    if (row.isNone()) return {};
    Value kind = row[1];
    if (kind == "restart") {
      o.frame = 0xff;
    } else if (kind == "end") {  // repeats the row before it for ever
      // With the end row at 5, `frame` falls to 3 and the next pass reads row 4 with its full
      // duration again.
      o.frame -= 2;
    } else {
      if (kind != "delete") o.duration = uint8_t(row[2].whole());
      return row;
    }
  }
  throw std::runtime_error("battle anim frameset never yields a frame: " + toText(name));
}

bool AnimObjects::updateOam(AnimObject& o) {
  Placed placed = place(o, env);
  Value row = getFrame(o);
  const Value name = row[1];
  if (name == "delete") o.deinit();
  const Value& set = valueAt(oamsets, name);
  if (!set.isTable() || name == "wait" || name == "delete") return false;

  // Flips are combined by xor, so a flipped row in a flipped object is upright again. These flags
  // also mirror the offsets below; a sprite's own flips turn only its tile.
  uint8_t flags = uint8_t((row[3].whole() ^ placed.flags) & FLAGS), tile = uint8_t(o.tileId + set["vtile"].whole());
  Value sprites = set["sprites"];
  if (!sprites.isTable()) return false;
  for (const auto& [key, sprite] : *sprites.table()) {
    // Checked before adding, so a set that ends exactly at the limit still reports room and the
    // next object is moved.
    if (oamCount == OAM_LIMIT) return true;
    OamEntry& entry = oamList[oamCount++];
    uint8_t own = uint8_t(sprite["attr"].whole());
    entry.attr = ((own ^ flags) & FLAGS) | (own & OAM_PAL1);
    entry.y = uint8_t(placed.y + mirror(uint8_t(sprite["y"].whole()), flags & OAM_YFLIP));
    entry.x = uint8_t(placed.x + mirror(uint8_t(sprite["x"].whole()), flags & OAM_XFLIP));
    entry.tile = uint8_t(tile + sprite["tile"].whole());
    entry.palette = o.palette;
  }
  return false;
}

void AnimObjects::playFrame() {
  oamCount = 0;
  for (AnimObject& object : structs) {
    if (!object.index) continue;
    if (object.func) object.func(*this, object);
    if (updateOam(object)) return;  // the sprite list is full: the objects behind this one are neither moved nor drawn in this frame
  }
}

}  // namespace gen2
