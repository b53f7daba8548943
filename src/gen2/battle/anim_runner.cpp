/*
 * Interprets an animation's script and drives the background effects and objects from it. Each
 * step runs script rows up to a pause, then the effects, then queues the objects those effects
 * asked for, and moves the objects last, so that whatever was queued already shows in the same
 * frame. `start` has to come before `step`, as it points the cursor at a script and clears what
 * the last run left. Commands change the state through the runner they are given; `runCommands`
 * decides when the script is over.
 */
#include "gen2/battle/anim_runner.hpp"

namespace gen2 {
namespace {

constexpr int ROWS_A_FRAME = 512;  // a script that reads more rows without a pause is ended

}  // namespace

// The entries are lambdas without captures, which convert to plain function pointers, so all state
// has to be reached through `r`.
struct AnimRunner::Command {
  std::string_view name;
  void (*run)(AnimRunner& r, const Value& row);  // its arguments are row[2] and on
};

// The other commands of the handheld's scripts change nothing that can be seen: `oamon`, `oamoff`, `updateactorpic`, `minimize` and those
// without a name. They are skipped, as unknown ones are.
const AnimRunner::Command AnimRunner::COMMANDS[] = {
    {"obj", [](auto& r, auto& row) { r.queueObject(r.objects.row(row[2]), row[3].whole(), row[4].whole(), row[5].whole()); }},
    {"1gfx", [](auto& r, auto& row) { r.loadGfx(row, 1); }},
    {"2gfx", [](auto& r, auto& row) { r.loadGfx(row, 2); }},
    {"3gfx", [](auto& r, auto& row) { r.loadGfx(row, 3); }},
    {"4gfx", [](auto& r, auto& row) { r.loadGfx(row, 4); }},
    {"5gfx", [](auto& r, auto& row) { r.loadGfx(row, 5); }},
    {"incobj",
     [](auto& r, auto& row) {
       // An object that has ended has lost its index and is not found; the command then does
       // nothing.
       if (AnimObject* object = r.objects.findByIndex(row[2].whole())) object->incJt();
     }},
    {"setobj",
     [](auto& r, auto& row) {
       if (AnimObject* object = r.objects.findByIndex(row[2].whole())) object->jt = uint8_t(row[3].whole());
     }},
    {"battlergfx_1row", [](auto& r, auto&) { r.loadBattlerGfx(2); }},  // 1 and 2 are swapped, as on the handheld
    {"battlergfx_2row", [](auto& r, auto&) { r.loadBattlerGfx(1); }},
    {"checkkivball", [](auto& r, auto&) { r.var = r.hooks.kivballWobble ? r.hooks.kivballWobble() : 0; }},
    {"transform", [](auto& r, auto&) { r.attackersPicture() = {PicOverride::Transform}; }},
    {"raisesub", [](auto& r, auto&) { r.attackersPicture() = {PicOverride::Substitute}; }},
    {"dropsub", [](auto& r, auto&) { r.attackersPicture() = {PicOverride::Own}; }},
    {"minimizeopp", [](auto& r, auto&) { r.attackersPicture() = {PicOverride::Minimize}; }},  // despite its name this changes the attacker
    {"beatup", [](auto& r, auto&) { r.attackersPicture() = {PicOverride::BeatUp, r.param}; }},
    {"clearobjs", [](auto& r, auto&) { r.objects.clearObjs(); }},
    {"keepsprites", [](auto& r, auto&) { r.keepSprites = true; }},
    {"sound", [](auto& r, auto& row) { r.playSound(row[2].whole(), row[3].whole()); }},
    {"cry", [](auto& r, auto& row) { r.playCry(row[2].whole()); }},
    {"bgp", [](auto& r, auto& row) { r.bg.bgp = uint8_t(row[2].whole()); }},
    {"obp0", [](auto& r, auto& row) { r.bg.obp0 = uint8_t(row[2].whole()); }},
    {"obp1", [](auto& r, auto& row) { r.bg.obp1 = uint8_t(row[2].whole()); }},
    {"resetobp0", [](auto& r, auto&) { r.bg.obp0 = r.env.sgb ? 0xf0 : 0xe0; }},
    {"bgeffect",
     [](auto& r, auto& row) { r.bg.queue(row[2], uint8_t(row[3].whole()), uint8_t(row[4].whole()), uint8_t(row[5].whole())); }},
    {"incbgeffect", [](auto& r, auto& row) { r.bg.incEffect(row[2]); }},
    {"setvar", [](auto& r, auto& row) { r.var = uint8_t(row[2].whole()); }},
    {"incvar", [](auto& r, auto&) { r.var = uint8_t(r.var + 1); }},
    {"if_var_equal",
     [](auto& r, auto& row) {
       if (row[2] == r.var) r.jumpTo(row[3]);
     }},
    {"if_param_equal",
     [](auto& r, auto& row) {
       if (row[2] == r.param) r.jumpTo(row[3]);
     }},
    {"if_param_and",
     [](auto& r, auto& row) {
       // One common bit is enough: a mask of 4 jumps when `param` is 6.
       if (row[2].whole() & r.param) r.jumpTo(row[3]);
     }},
    {"jumpuntil",
     [](auto& r, auto& row) {
       // Uses `param` up: with 3 the jump is taken three times, and the fourth time the script
       // goes on below.
       if (!r.param) return;
       --r.param;
       r.jumpTo(row[2]);
     }},
    {"jump", [](auto& r, auto& row) { r.jumpTo(row[2]); }},
    {"loop", [](auto& r, auto& row) { r.loop(row[2].whole(), row[3]); }},
    {"call",
     [](auto& r, auto& row) {
       // The cursor already stands on the row after the call, which is where `ret` resumes.
       r.parent = r.cursor;  // calls do not nest: there is only one place to return to
       r.inSubroutine = true;
       r.jumpTo(row[2]);
     }},
};

// Members are initialised in the order of their declaration. `env` and `bg` must stay ahead of
// `objects`, which keeps references to both; they have to refer to the members here and not to
// `options`, which ends with the constructor.
AnimRunner::AnimRunner(AnimOptions options)
    : env(std::move(options.env)),
      bg(options.constants, env, options.dropped, options.strict),
      objects(options.data, options.constants, env, bg),
      param(options.param),
      scripts(options.data["scripts"]),
      gfx(options.data["gfx"]),
      gfxOrder(options.constants["battleAnimGfxOrder"]),
      sfxOrder(std::move(options.sfxOrder)),
      hooks(std::move(options.hooks)) {}

Value AnimRunner::scriptForMove(const Value& data, std::string_view animId) { return data["moves"][animId]; }

void AnimRunner::start(const Value& scriptKey) {
  objects.clear();
  bg.reset();
  picOverride = {};
  tileDict.fill({});
  loaded.clear();
  parent = {};
  // `param` is not reset here, so a second start goes on with whatever `jumpuntil` left of it.
  var = delay = frames = 0;
  loops = 0;
  inSubroutine = inLoop = stopped = keepSprites = false;
  jumpTo(scriptKey);
}

bool AnimRunner::step() {
  if (stopped) return false;
  ++frames;
  runCommands();
  bg.playFrame();
  // Effects only note the objects they want. These are queued before the objects are played, and
  // the list is emptied afterwards, or the same ones would be queued again in the next frame.
  for (const BgEffects::Spawn& spawn : bg.spawns) queueObject(objects.objects[spawn.object], spawn.x, spawn.y, spawn.param);
  bg.spawns.clear();
  objects.playFrame();
  // Set after the sprites have been listed, so the offset shows in the next frame at the earliest.
  if (AnimObject& first = objects.structs[0]; bg.rolloutYOffset && first.index) first.yOffset = *bg.rolloutYOffset;
  if (!stopped) return true;

  // The objects have been played once more in this last frame, so there is a fresh list either to
  // drop or to leave standing in the enemy's colours.
  if (!keepSprites) {
    objects.clearOam();
  } else {
    const Value palette("PAL_BATTLE_OB_ENEMY");
    for (OamEntry& entry : oam()) entry.palette = palette;
  }
  return false;
}

void AnimRunner::runCommands() {
  // The frame that reads the pause is not counted: after a wait of 3 in frame 1 the script goes on
  // in frame 5, and after a wait of 0 in frame 2.
  if (delay) {
    --delay;
    return;
  }
  for (int read = 0; read < ROWS_A_FRAME; ++read) {
    const Value row = valueAt(cursor.rows, cursor.index);
    if (row.isNone()) break;
    // Moved on before the command runs, because jumps replace the cursor and `call` saves it.
    ++cursor.index;
    const Value name = row[1];
    if (name == "wait") {
      delay = std::max(0, row[2].whole());
      return;
    }
    if (name == "ret") {
      // Outside a subroutine this row ends the script.
      if (!inSubroutine) break;
      inSubroutine = false;
      cursor = parent;
      continue;
    }
    const Command* command = std::ranges::find(COMMANDS, name.text(), &Command::name);
    if (command != std::end(COMMANDS)) command->run(*this, row);
  }
  // Reached by the final `ret`, by running out of rows, and by reading too many of them; a pause
  // returns earlier.
  stopped = true;
}

// Starts at row 1 of the target. An unknown key gives a cursor without rows, and the next read
// ends the animation.
void AnimRunner::jumpTo(const Value& key) { cursor = {valueAt(scripts, key)}; }

void AnimRunner::queueObject(const Value& row, int x, int y, int param) {
  // The tile offset is looked up once and kept in the object, so the sheet has to be loaded
  // before; later loads do not change it.
  objects.queue(row, uint8_t(x), uint8_t(y), uint8_t(param), uint8_t(tileOffsetFor(row["gfx"])));
}

int AnimRunner::tileOffsetFor(const Value& gfx) const {
  for (const TileEntry& entry : tileDict)
    if (entry.gfx == gfx) return entry.tile;
  // A sheet that is not loaded counts as starting at tile 0.
  return 0;
}

// Loads sheets one behind the other, always from the first tile on.
void AnimRunner::loadGfx(const Value& row, int count) {
  // Sheets of 16 and 20 tiles start at 0 and 16. `count` must not exceed the entries of
  // `tileDict`, and entries beyond it keep what an earlier load put there.
  for (int i = 0, tile = 0; i < count && tile < MAX_ANIM_TILES; ++i) {
    Value sheet = row[i + 2];
    if (sheet.isNone()) return;
    sheet = named(gfxOrder, sheet);
    const int tiles = std::clamp(valueAt(gfx, sheet)["tiles"].whole(), 0, 256);
    tileDict[i] = {sheet, tile};
    loaded.push_back({sheet, tile, tiles});
    tile += tiles;
  }
}

// The rows where the two battlers touch are the last tiles: rows of 7 from the enemy's picture, then rows of 6 from the player's.
void AnimRunner::loadBattlerGfx(int rows) {
  auto free = std::ranges::find_if(tileDict, [](const TileEntry& entry) { return entry.gfx.isNone(); });
  // Both entries are needed side by side; with fewer than two left nothing is loaded.
  if (tileDict.end() - free < 2) return;
  // One row puts the feet at 79 - 6 = 73 and the head at 66; two rows give 67 and 53.
  int feet = MAX_ANIM_TILES - rows * 6, head = feet - rows * 7;
  free[0] = {"BATTLE_ANIM_GFX_PLAYERHEAD", head};
  free[1] = {"BATTLE_ANIM_GFX_ENEMYFEET", feet};
  // The picture is the other battler's: the tiles filed under PLAYERHEAD are rows of the enemy's
  // picture.
  loaded.push_back({free[0].gfx, head, rows * 7, Sheet::Enemy, rows});
  loaded.push_back({free[1].gfx, feet, rows * 6, Sheet::Player, rows});
}

void AnimRunner::playSound(int packed, int id) {
  if (!hooks.sound) return;
  // Bit 0 is the side as seen in the player's attack, and bits 2 to 7 are the duration: 0x0d means
  // right, with duration 3.
  bool right = packed & 1;
  if (!env.playerAttacks()) right = !right;
  const Value& label = valueAt(sfxOrder, double(id) + 1);
  hooks.sound({.label = label.text(), .panning = right ? 0x0f : 0xf0, .duration = (packed & 0xff) >> 2, .id = id});
}

void AnimRunner::playCry(int variant) {
  // The mask keeps the index within the four lengths; the pitch is passed as 0 for each of them.
  constexpr int LENGTHS[] = {0xc0, 0x40, 0, 0};
  if (hooks.cry) hooks.cry(env.playerAttacks(), 0, LENGTHS[variant & 3]);
}

// Loops do not nest. A count of 0 repeats for ever.
void AnimRunner::loop(int count, const Value& target) {
  if (!inLoop && count) {
    inLoop = true;
    loops = uint8_t(count - 1);
  } else if (inLoop && loops-- == 0) {
    loops = 0;
    inLoop = false;
    return;
  }
  jumpTo(target);
}

}  // namespace gen2
