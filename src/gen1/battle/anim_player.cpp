/*
 * Compiles one named animation into timed steps and events, then plays the result frame by frame.
 * start() sets up a Run, and compile() walks the record's rows, each of which can load a sheet,
 * start a sound, and play a screen effect or a run of tile blocks. Everything is appended to
 * steps_ and events_; an event is stamped with the frames compiled so far, so the order of the
 * calls is the timing. The Run's buffer carries the picture from one step to the next. Afterwards
 * update() counts the steps down, and pollEffects() hands out the events whose frame has come.
 */
#include "gen1/battle/anim_player.hpp"

#include <stdexcept>

#include "base/guard.hpp"
#include "base/logger.hpp"
#include "base/table.hpp"

namespace gen1 {

enum class BlockMirroring { None, Both, Across, Place };  // how a block of tiles is mirrored for the other side's turn

// What some moves do after every block of tiles. `left`: the blocks still to play, this one included.
struct BlockEffect {
  std::string_view name;
  // Both tests get `left` after the block has been played; it counts down, so the last block has
  // 1.
  bool (*flashes)(int left);
  bool (*acts)(int left) = [](int) { return false; };
  std::string_view effect{};
  // With 0 the event takes no time of its own; otherwise the picture is held this long after it.
  int frames = 0;
};

namespace {

// How many frames a screen effect holds up the animation.
constexpr std::pair<std::string_view, int> EFFECT_FRAMES[] = {
    {"SE_DARK_SCREEN_FLASH", 4},     {"SE_FLASH_SCREEN_LONG", 48},   {"SE_DARK_SCREEN_PALETTE", 0},
    {"SE_LIGHT_SCREEN_PALETTE", 0},  {"SE_DARKEN_DEZ_PALETTE", 0},   {"SE_RESET_SCREEN_PALETTE", 0},
    {"SE_SHAKE_SCREEN", 72},         {"SE_SHAKE_ENEMY_HUD", 69},     {"SE_DELAY_ANIMATION_10", 10},
    {"SE_SLIDE_DEZ_OFF", 24},        {"SE_SLIDE_ENEMY_DEZ_OFF", 24}, {"SE_SLIDE_DEZ_HALF_OFF", 19},
    {"SE_SLIDE_DEZ_UP", 14},         {"SE_SLIDE_DEZ_DOWN", 21},      {"SE_SLIDE_DEZ_DOWN_AND_HIDE", 19},
    {"SE_MOVE_DEZ_HORIZONTALLY", 3}, {"SE_RESET_DEZ_POSITION", 3},   {"SE_SHAKE_BACK_AND_FORTH", 96},
    {"SE_BOUNCE_UP_AND_DOWN", 108},  {"SE_SQUISH_DEZ_PIC", 25},      {"SE_MINIMIZE_DEZ", 6},
    {"SE_SHOW_DEZ_PIC", 3},          {"SE_SHOW_ENEMY_DEZ_PIC", 3},   {"SE_HIDE_DEZ_PIC", 3},
    {"SE_HIDE_ENEMY_DEZ_PIC", 3},    {"SE_BLINK_DEZ", 78},           {"SE_BLINK_ENEMY_DEZ", 78},
    {"SE_FLASH_DEZ_PIC", 4},         {"SE_FLASH_ENEMY_DEZ_PIC", 4},  {"SE_TRANSFORM_DEZ", 4},
    {"SE_SUBSTITUTE_DEZ", 3},        {"SE_WAVY_SCREEN", 128},
};
constexpr int SE_PAUSE_FRAMES = 8;  // any other effect

// Looked up by the text that `idEffects` has for the animation. Blizzard, for example, flashes
// when 13, 9, 5 and 1 blocks are left; the rock slide shakes at 11 to 8, 15 frames each time, and
// flashes at 1.
constexpr BlockEffect BLOCK_EFFECTS[] = {
    {"AnimationFlashScreen", [](int) { return true; }},
    {"FlashScreenEveryFourFrameBlocks", [](int left) { return left % 4 == 0; }},
    {"FlashScreenEveryEightFrameBlocks", [](int left) { return left % 8 == 0; }},
    {"DoBlizzardSpecialEffects", [](int left) { return left % 4 == 1 && left <= 13; }},
    {"DoExplodeSpecialEffects", [](int left) { return left % 4 == 0; }, [](int left) { return left == 1; }, "SE_HIDE_ATTACKER_PIC"},
    {"DoRockSlideSpecialEffects", [](int left) { return left == 1; }, [](int left) { return left >= 8 && left <= 11; },
     "SE_ROCK_SLIDE_SHAKE", 15},
};

// Gives an empty Value when `table` is no table, so callers can chain lookups and test just the
// end result.
Value at(const Value& table, const Value& key) { return table.isTable() ? table.table()->get(key) : Value(); }

}  // namespace

// Working state of one compilation. `id` and `options` refer to the arguments of start(), so a Run
// must not outlive that call.
struct AnimPlayer::Run {
  std::string_view id;
  bool attackerIsPlayer;
  const Options& options;
  bool isToss;
  const BlockEffect* blockEffect = nullptr;
  std::vector<AnimSprite> buffer{}, trail{};  // the tiles shown; for GROWL also the previous notes
  // Index in `buffer` where the next block starts writing.
  size_t cursor = 0;
  bool shadesSwapped = false;  // the two middle shades are swapped: a better ball in flight
};

struct AnimPlayer::Block {
  Value tiles;
  uint8_t x, y;
  int mode, delay, tileset;
  BlockMirroring turn;
};

// --- compiling an animation

void AnimPlayer::addEvent(std::string_view effect, std::string_view sound) {
  // The event falls due as the next added step begins. One added after the last step is due at the
  // total length, so events must be polled once more after the last update().
  events_.push_back({steps_.frames, std::string(effect), std::string(sound)});
}

void AnimPlayer::flash(Run& run) {
  addEvent("SE_DARK_SCREEN_FLASH");
  // Added after the event, so the flash starts together with these four frames, which hold the
  // current tiles.
  steps_.add(4, run.buffer);
}

Result<> AnimPlayer::start(std::string_view id, bool attackerIsPlayer, const Options& options) {
  steps_.clear();
  events_.clear();
  stepIndex_ = eventCursor_ = 0;
  stepLeft_ = elapsed_ = 0;
  // The enemy's turn has other animations for these two. The id changes before any lookup, so the
  // record and the block effect both follow the new one.
  if (!attackerIsPlayer && id == "AMNESIA") id = "CONF_ANIM";
  if (!attackerIsPlayer && id == "REST") id = "SLP_ANIM";
  auto compiled = guard([&] {
    if (!data_["moveAnims"].isTable() || !data_["idEffects"].isTable()) throw std::runtime_error("no animations");
    Value animation = data_["moveAnims"][id];
    // Not a failure: no steps exist, so isDone() is true at once and the battle goes on.
    if (!animation.isTable()) return warnOnce("move " + std::string(id), "AnimPlayer: no animation data for move %s", id);
    Run run{.id = id,
            .attackerIsPlayer = attackerIsPlayer,
            .options = options,
            .isToss = id == "TOSS_ANIM" || id == "GREATTOSS_ANIM" || id == "ULTRATOSS_ANIM"};
    auto special = std::ranges::find(BLOCK_EFFECTS, data_["idEffects"][id].text(), &BlockEffect::name);
    if (special != std::end(BLOCK_EFFECTS)) run.blockEffect = special;
    compile(run, animation);
  });
  // An error can strike halfway through the rows; without this the half-built animation would
  // play.
  if (!compiled) {
    steps_.clear();
    events_.clear();
  }
  // With no steps there is no first duration to read.
  if (!isDone()) stepLeft_ = steps_.steps[0].dur;
  return compiled;
}

void AnimPlayer::compile(Run& run, const Value& animation) {
  const Table* rows = animation["seq"].table();
  if (!rows) throw std::runtime_error("no steps");
  for (size_t i = 1; i <= rows->length(); ++i) {
    const Value& row = rows->get(double(i));
    // An effect wins over a subanimation in the same row. The sheet's loading time comes before
    // the sound: a sheet of 64 tiles delays it by 64 / 8 + 1 = 9 frames.
    bool effect = row["effect"].isText(), tiles = !effect && !row["subanim"].isNone();
    if (tiles) loadTileset(run, row["tileset"].whole());
    if (row["sound"].isText()) addEvent({}, row["sound"].text());
    if (effect) playEffect(run, row["effect"].text());
    if (tiles) playSubanimation(run, row);
  }
}

// The handheld copies eight tiles a frame.
void AnimPlayer::loadTileset(Run& run, int tileset) { steps_.add(data_["tilesheets"][tileset]["tiles"].whole(79) / 8 + 1, run.buffer); }

// An effect is either a computed shape, which supplies its own tiles, or a plain name that holds
// the current picture for a fixed time.
void AnimPlayer::playEffect(Run& run, std::string_view effect) {
  const AnimShape* shape = animShape(effect);
  // Emptied first, so that no old tiles show while the shape's sheet loads.
  if (shape) run.buffer.clear();
  addEvent(effect);
  if (!shape) {
    auto found = std::ranges::find(EFFECT_FRAMES, effect, &std::pair<std::string_view, int>::first);
    int frames = found == std::end(EFFECT_FRAMES) ? SE_PAUSE_FRAMES : found->second;
    // AnimSteps::add() raises 0 to 1, so effects without duration must not reach it.
    if (frames > 0) steps_.add(frames, run.buffer);
    return;
  }
  // Tests whether a sheet is given, not its number: sheet 0 counts too.
  if (shape->tileset) loadTileset(run, *shape->tileset);
  shape->steps(steps_, run.attackerIsPlayer, data_);
  if (!shape->clean) steps_.add(1);
  if (shape->flash) flash(run);
}

// Plays the blocks of one subanimation, mirrored or in reverse order as its type and the attacking
// side demand. An unknown subanimation is skipped with a warning, but a missing delay makes the
// whole start() fail.
void AnimPlayer::playSubanimation(Run& run, const Value& row) {
  Value played = at(data_["subanims"], row["subanim"]);
  const Table* blocks = played["blocks"].table();
  if (!blocks) {
    std::string name = toText(row["subanim"]);
    return warnOnce("subanimation " + name, "AnimPlayer: %s references unknown subanimation %s", run.id, name);
  }
  if (!row["delay"].isNumber()) throw std::runtime_error("a step without its delay");
  static constexpr std::pair<std::string_view, BlockMirroring> TURNS[] = {
      {"HVFLIP", BlockMirroring::Both}, {"HFLIP", BlockMirroring::Across}, {"COORDFLIP", BlockMirroring::Place}};
  BlockMirroring turn = BlockMirroring::None;
  Value type = played["type"];
  // The reverse of the other types: this one is mirrored on the player's turn and shown as it is
  // on the enemy's.
  if (type == "ENEMY") {  // authored for the enemy's turn
    if (run.attackerIsPlayer) turn = BlockMirroring::Across;
  } else if (!run.attackerIsPlayer) {
    for (const auto& [name, how] : TURNS)
      if (type == name) turn = how;
  }
  bool backwards = !run.attackerIsPlayer && type == "REVERSE";
  int count = int(blocks->length());
  // Each rock of the ball repeats the whole list; 0 shakes play nothing.
  for (int pass = run.options.shakes.value_or(1); pass > 0; --pass) {
    run.cursor = 0;
    int left = count;
    for (int i = 1; i <= count; ++i) {
      // Backwards, a list of 5 is read as 5, 4, 3, 2, 1.
      const Value& entry = blocks->get(backwards ? count + 1 - i : i);
      Value tiles = at(data_["frameBlocks"], entry["block"]), place = at(data_["baseCoords"], entry["coord"]);
      if (!tiles.isTable() || !place.isTable()) {
        warnOnce("block " + toText(entry["block"]) + " " + toText(entry["coord"]), "AnimPlayer: %s references missing frame block/coord",
                 run.id);
        continue;
      }
      playBlock(run, {.tiles = tiles,
                      .x = uint8_t(place["x"].whole()),
                      .y = uint8_t(place["y"].whole()),
                      .mode = entry["mode"].whole(),
                      .delay = std::clamp(row["delay"].whole(), 0, 0xFFFF),
                      .tileset = row["tileset"].whole(),
                      .turn = turn});
      if (run.isToss && left == 11) addEvent("SFX_BALL_TOSS");
      // Once per pass, after its first block: the sound starts and the picture rests for 40
      // frames.
      if (run.options.shakes && left == count) {
        addEvent("SFX_TINK");
        steps_.add(40, run.buffer);
      }
      // Switched after the block, so the first one has normal shades and the next one swapped
      // shades.
      if (run.isToss && run.options.ballFlicker) run.shadesSwapped = !run.shadesSwapped;
      afterBlock(run, left--);
    }
  }
}

// Works out one tile's place and flips. Sums wrap at 256, since `x` and `y` are bytes.
static AnimSprite placeSprite(const Value& tile, uint8_t x, uint8_t y, BlockMirroring turn) {
  uint8_t dx = uint8_t(tile["x"].whole()), dy = uint8_t(tile["y"].whole());
  AnimSprite sprite{.tile = tile["tile"].whole(), .xf = tile["xflip"].truthy(), .yf = tile["yflip"].truthy()};
  bool second = tile["pal1"].truthy();
  if (second) sprite.obp = ObjectShades::OBP1;
  sprite.x = x + dx;
  sprite.y = y + dy;
  if (turn == BlockMirroring::Both) {
    bool plain = !second && !tile["prio"].truthy();  // a tile with any other attribute loses its flips, as on the handheld
    sprite.xf = plain && !sprite.xf;
    sprite.yf = plain && !sprite.yf;
    // x is the left edge plus 8, so 168 − x mirrors an 8-wide tile on the 160-wide screen: 40
    // (edge 32) becomes 128 (edge 120). 136 − y does the same within the upper 112 rows.
    sprite.x = 168 - sprite.x;
    sprite.y = 136 - sprite.y;
  } else if (turn == BlockMirroring::Across) {
    sprite.xf = !sprite.xf;
    sprite.x = 168 - sprite.x;
    sprite.y += 40;
  } else if (turn == BlockMirroring::Place) {
    // Mirrors the block's base and leaves its inner layout and flips alone: base 40 with dx 8
    // gives 136, where a full mirroring would give 120.
    sprite.x = 168 - x + dx;
    sprite.y = 136 - y + dy;
  }
  return sprite;
}

// Tiles take the places of earlier ones in the buffer; what is not written over stays on the screen.
void AnimPlayer::playBlock(Run& run, const Block& block) {
  size_t end = run.cursor;
  for (size_t j = 1; j <= block.tiles.table()->length(); ++j, ++end) {
    AnimSprite sprite = placeSprite(block.tiles[int(j)], block.x, block.y, block.turn);
    sprite.ts = block.tileset;
    if (run.shadesSwapped && sprite.obp == ObjectShades::F0) sprite.obp = ObjectShades::F0X;
    if (end < run.buffer.size())
      run.buffer[end] = sprite;
    else
      run.buffer.push_back(sprite);
  }
  // Mode 2 adds no time, so the next block joins the same picture. Mode 3 shows the picture and
  // writes on behind it. Mode 4 shows it but leaves the cursor, so the next block overwrites this
  // one.
  if (block.mode >= 2 && block.mode <= 4) {
    if (block.mode != 2) steps_.add(block.delay, run.buffer);
    if (block.mode != 4) run.cursor = end;
    return;
  }
  // Every other mode ends the picture, and the next block starts from the front.
  run.cursor = 0;
  if (run.id == "GROWL") {  // each note stays for two blocks
    // `buffer` is not cleared on this path; the next block overwrites it from index 0, while
    // `trail` keeps the note before.
    std::vector<AnimSprite> both = run.buffer;
    both.insert(both.end(), run.trail.begin(), run.trail.end());
    steps_.add(block.delay, both);
    run.trail = run.buffer;
  } else {
    steps_.add(block.delay + 1, run.buffer);
    run.buffer.clear();
  }
}

void AnimPlayer::afterBlock(Run& run, int left) {
  const BlockEffect* effect = run.blockEffect;
  if (!effect) return;
  // The flash comes before the action, so a block that has both shows them in that order.
  if (effect->flashes(left)) flash(run);
  if (!effect->acts(left)) return;
  addEvent(effect->effect);
  if (effect->frames) steps_.add(effect->frames, run.buffer);
}

void AnimPlayer::warnOnce(const std::string& key, std::string_view format, const Value& a, const Value& b) {
  // Keys outlast start(), so a gap in the data is reported once per player object, not once per
  // animation.
  if (warned_.insert(key).second) Logger::warn(format, a, b);
}

// --- playing

void AnimPlayer::update() {
  if (isDone()) return;
  ++elapsed_;
  // Durations are at least 1, so the countdown reaches 0 exactly: steps of 4 and 3 frames are over
  // after 7 calls.
  if (--stepLeft_ == 0 && ++stepIndex_ < steps_.steps.size()) stepLeft_ = steps_.steps[stepIndex_].dur;
}

// Stopping at the first event not yet due is enough, as frames never decrease along the list. The
// span points into events_ and is void after the next start().
std::span<const AnimEvent> AnimPlayer::pollEffects() {
  size_t from = eventCursor_;
  while (eventCursor_ < events_.size() && events_[eventCursor_].frame <= elapsed_) ++eventCursor_;
  return std::span(events_).subspan(from, eventCursor_ - from);
}

std::span<const AnimSprite> AnimPlayer::sprites() const { return isDone() ? std::span<const AnimSprite>() : steps_.shown(stepIndex_); }

// Works on a copy, since the shades change from F0 to E4 once the animation no longer runs.
std::vector<AnimSprite> AnimPlayer::finalSprites() const {
  if (steps_.steps.empty()) return {};
  auto shown = steps_.shown(steps_.steps.size() - 1);
  std::vector<AnimSprite> kept(shown.begin(), shown.end());
  for (AnimSprite& sprite : kept)
    if (sprite.obp == ObjectShades::F0 || sprite.obp == ObjectShades::F0X) sprite.obp = ObjectShades::E4;
  return kept;
}

}  // namespace gen1
