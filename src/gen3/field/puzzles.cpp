/*
 * Runs two puzzles, each bound to one island map and driven by a count of the player's steps.
 * Their progress lies in the game's variables and flags, which scripts share. Each touch of the
 * rock compares the steps since the last touch with a limit, then moves the rock on, sends it back
 * to the start or solves the puzzle. The hider moves at most one cell each time the player has
 * reached a new one, and the step count settles where and when it shows itself. Both constructors
 * register script functions that hold `this`, so the puzzles must exist whenever a script calls
 * them.
 */
#include "gen3/field/puzzles.hpp"

#include "gen3/audio/audio.hpp"
#include "gen3/field/collision.hpp"
#include "gen3/field/effects_dunmere.hpp"
#include "gen3/field/field.hpp"
#include "gen3/field/field_effects.hpp"
#include "gen3/field/movement_types.hpp"
#include "gen3/field/objects.hpp"
#include "gen3/scripts/space.hpp"
#include "gen3/video/ow_sprites.hpp"

namespace gen3 {

// Needs a session; callers check for one or run only while a game is going on. Without a store of
// its own the session itself holds the variables.
static Value storeOf(const Game& game) { return game.session->store ? Value(game.session->store) : Value(game.session); }

// --- the rock puzzle

struct RockPlace {
  Cell at;
  int cap;  // most steps between two touches; 0: no limit
  std::array<host::Pixel, 3> colours;
};
// The index is the value of `VAR_ALTFORM_INTERACTION_NUM`. The table has 11 entries, so `LAST`
// must not exceed 10, or `clamp` would let reads pass its end.
static constexpr RockPlace PLACES[] = {
    {{15, 12}, 0, {{{33, 33, 33}, {82, 82, 82}, {140, 140, 140}}}},   {{11, 14}, 4, {{{41, 33, 33}, {82, 82, 82}, {140, 140, 140}}}},
    {{15, 8}, 8, {{{49, 33, 33}, {90, 82, 82}, {148, 148, 140}}}},    {{19, 14}, 8, {{{66, 33, 33}, {115, 82, 82}, {156, 148, 140}}}},
    {{12, 11}, 8, {{{74, 33, 33}, {123, 82, 82}, {165, 156, 140}}}},  {{18, 11}, 4, {{{99, 33, 33}, {140, 82, 82}, {173, 156, 140}}}},
    {{15, 14}, 4, {{{99, 33, 33}, {148, 82, 82}, {181, 165, 140}}}},  {{11, 14}, 4, {{{107, 33, 33}, {156, 82, 82}, {189, 165, 140}}}},
    {{19, 14}, 6, {{{123, 33, 33}, {173, 82, 82}, {197, 173, 148}}}}, {{15, 15}, 3, {{{132, 33, 33}, {181, 82, 82}, {206, 173, 148}}}},
    {{15, 10}, 3, {{{206, 33, 33}, {255, 82, 82}, {255, 206, 156}}}}};

RockPuzzle::RockPuzzle(Field& field) : field_(field) {
  if (Space* space = field.game.space)
    space->specials["RockPuzzleTouch"] = [this](ScriptContext&) { return Space::SpecialAnswer{.result = interact()}; };
}

RockPuzzle::~RockPuzzle() {
  if (field_.game.owSprites) field_.game.owSprites->setObjectPalette(OBJ_EVENT_GFX_METEORITE, {}, {}, {});
}

// Negative numbers and NaN fail the comparison and give 0. The limit is applied before the
// conversion, so a huge number cannot overflow the int; 2.7 gives 2.
int RockPuzzle::clamp(double num) { return num >= 0 ? int(std::min(std::floor(num), double(LAST))) : 0; }
Cell RockPuzzle::coords(int num) { return PLACES[clamp(num)].at; }
std::span<const host::Pixel> RockPuzzle::palette(int num) { return PLACES[clamp(num)].colours; }
std::string RockPuzzle::paletteKey(int num) { return "puzzle_rock_" + std::to_string(clamp(num)); }
// The first place has no limit, and neither has a number outside the table; `interact` then
// accepts however many steps.
std::optional<int> RockPuzzle::stepCap(int num) { return num >= 1 && num <= LAST ? std::optional(PLACES[num].cap) : std::nullopt; }

bool RockPuzzle::isPuzzleIsland(std::string_view map) const {
  constexpr int MAP_GROUP = 2, MAP_NUM = 56;
  const Game& game = field_.game;
  if (map.empty() || game.profile().dunmere()) return false;
  // Also accepts the map that the catalog lists under this group and number, in case its id is a
  // different one.
  return map == MAP_ID || game.catalog.mapIdFor(MAP_GROUP, MAP_NUM) == map;
}

bool RockPuzzle::incrementStepCount() {
  const Game& game = field_.game;
  if (!game.session || !isPuzzleIsland(game.session->map)) return false;
  constexpr int MOST = 99;
  const int steps = game.flags.getVar(storeOf(game), VAR_ALTFORM_INTERACTION_STEP_COUNTER) + 1;
  // The count runs to 99 and then starts again at 0.
  game.flags.setVar(storeOf(game), VAR_ALTFORM_INTERACTION_STEP_COUNTER, steps > MOST ? 0 : steps);
  return true;
}

int RockPuzzle::interact() {
  const Game& game = field_.game;
  const Value store = storeOf(game);
  if (game.flags.getFlag(store, FLAG_SYS_ALTFORM_AWAKENED)) return SolvedBefore;
  const int num = game.flags.getVar(store, VAR_ALTFORM_INTERACTION_NUM);
  const int steps = game.flags.getVar(store, VAR_ALTFORM_INTERACTION_STEP_COUNTER);
  // Each touch starts a new count, whether it was in time or not. After the puzzle is solved the
  // count is no longer touched.
  game.flags.setVar(store, VAR_ALTFORM_INTERACTION_STEP_COUNTER, 0);
  const std::optional<int> cap = stepCap(num);
  // The limit itself is still in time. At number 2, with a limit of 8, the 8th step leads to
  // number 3 and a 9th back to 0. The last place solves the puzzle only if its own limit is kept.
  if (!(cap && steps > *cap) && num == LAST) {
    game.flags.setFlag(store, FLAG_SYS_ALTFORM_AWAKENED, true);
    return Solved;
  }
  const int next = cap && steps > *cap ? 0 : num + 1;
  moveRock(next);
  game.flags.setVar(store, VAR_ALTFORM_INTERACTION_NUM, next);
  return next ? Moved : TooManySteps;
}

ObjectEvent* RockPuzzle::rock() const {
  // The known id is tried first, but another object may carry it, so the graphics must match;
  // otherwise the first live object with them is taken.
  ObjectEvent* first = field_.objects->find(LOCALID_ROCK);
  if (first && first->graphicsId == OBJ_EVENT_GFX_METEORITE) return first;
  for (const Ref<ObjectEvent>& object : field_.objects->live().order)
    if (object->graphicsId == OBJ_EVENT_GFX_METEORITE) return object.get();
  return nullptr;
}

void RockPuzzle::colourRock(int num) const {
  if (OwSprites* sprites = field_.game.owSprites)
    sprites->setObjectPalette(OBJ_EVENT_GFX_METEORITE, paletteKey(num), palette(num), palette(0));
}

// Puts the rock at its recorded place at once, without the sliding effect or the sound of
// `moveRock`.
void RockPuzzle::placeRock() {
  const ObjectEvent* object = isPuzzleIsland(field_.game.map.current) ? rock() : nullptr;
  if (!object) return;
  const int num = clamp(field_.game.flags.getVar(storeOf(field_.game), VAR_ALTFORM_INTERACTION_NUM));
  field_.objects->setObjectXY(object->localId, coords(num).x, coords(num).y);
  colourRock(num);
}

bool RockPuzzle::moveRock(int num) {
  num = clamp(num);
  const Game& game = field_.game;
  const ObjectEvent* object = rock();
  if (object) colourRock(num);
  if (game.audio) game.audio->playSe(num ? "SE_ALTFORM_MOVE" : "SE_M_CONFUSE_RAY");
  // The sound plays even if no rock is there; the result tells whether the effect really began.
  // `interact` ignores it and records the new number anyway.
  return object && field_.effects->startMovePuzzleRock(object->localId, coords(num).x, coords(num).y, moveFrames(num));
}

// --- hide and seek. The hider's moves follow from the step counter; no random numbers are drawn.

static constexpr Cell ROCKS[] = {{14, 9}, {18, 9}, {9, 10}, {13, 13}};

HideAndSeekIsland::HideAndSeekIsland(Field& field) : field_(field) {
  if (!field.game.space) return;
  auto& specials = field.game.space->specials;
  specials["SetHiderAboveGrass"] = [this](ScriptContext&) {
    setHiderAboveGrass();
    return Space::SpecialAnswer{};
  };
  specials["DestroyHiderEmergingGrassSprite"] = [this](ScriptContext&) {
    destroyGrass();
    return Space::SpecialAnswer{};
  };
}

bool HideAndSeekIsland::onMap() const { return field_.game.session && field_.game.session->map == MAP; }

bool HideAndSeekIsland::isHider(const ObjectEvent& object) const {
  static constexpr std::string_view NAME = "OBJ_EVENT_GFX_HIDER";
  if (!onMap()) return false;
  // The graphics may be given by name or by number, in the live object or in its definition, so
  // all four combinations are compared.
  const Value own = !object.def["graphicsId"].isNone() ? object.def["graphicsId"] : object.def["gfx"];
  if (object.graphicsId == NAME || own == NAME) return true;
  const auto number = field_.game.constantSet().id("event_objects", NAME);
  return number && (object.graphicsId == *number || own == *number);
}

bool HideAndSeekIsland::isPlayingHideAndSeek() const {
  if (!onMap()) return false;
  const Game& game = field_.game;
  // Either flag ends the game of hide and seek; a flag that the constants lack is passed over.
  for (std::string_view name : {"FLAG_CAUGHT_HIDER", "FLAG_HIDE_HIDER"})
    if (const auto flag = game.constantSet().flag(name); flag && game.flags.getFlag(storeOf(game), int(*flag))) return false;
  return true;
}

// Without this variable `counter` reads 0 and `setCounter` does nothing.
static std::optional<int> counterVar(const Game& game) {
  const auto var = game.constantSet().var("VAR_HIDE_AND_SEEK_ISLAND_STEP_COUNTER");
  return var ? std::optional(int(*var)) : std::nullopt;
}

int HideAndSeekIsland::counter() const {
  const auto var = counterVar(field_.game);
  return var ? field_.game.flags.getVar(storeOf(field_.game), *var) : 0;
}

void HideAndSeekIsland::setCounter(int value) const {
  if (const auto var = counterVar(field_.game)) field_.game.flags.setVar(storeOf(field_.game), *var, value);
}

void HideAndSeekIsland::updateStepCounter() {
  constexpr int ROUND = 9999;
  if (!onMap()) return;
  const int next = counter() + 1;
  // The highest count stored here is 9998; the next step gives 0.
  setCounter(next >= ROUND ? 0 : next);
}

bool HideAndSeekIsland::shouldShakeGrass() const {
  const int steps = counter();
  // Every fourth count shakes the grass, such as 8 but not 9, unless the hider has already come
  // out.
  return steps != ABOVE_GRASS && steps % 4 == 0;
}

// Returns the hider's next direction, or nothing if it stays, and also sets whether it is visible.
// It flees from the cell that the player has just left; the new cell is merely barred and settles
// ties.
std::string_view HideAndSeekIsland::hiderDirection(ObjectEvent& hider) {
  const PlayerState& player = *field_.game.player;
  const Cell before{player.prevCellX, player.prevCellY};
  const Cell now = player.moving ? Cell{player.targetX, player.targetY} : Cell{player.cellX, player.cellY};
  if (before == now) return {};
  const int steps = counter();
  // Visible on every eighth count, at rest on every ninth: at 16 it shows itself and may move, at
  // 18 it is hidden and stays.
  hider.invisible = steps % 8 != 0;
  if (steps % 9 == 0) return {};

  const Cell me{hider.cellX, hider.cellY}, way = before - me;
  auto open = [&](std::string_view dir) {
    const Cell to = me + deltaOf(dir);
    // The hider keeps to the grass and never enters the player's cell.
    return !(to == now) && FieldMoves::isKivGrass(field_.collision->behavior(to.x, to.y));
  };
  // A rock between player and hider is cover: the hider moves so that it stays between them.
  for (const Cell& rock : ROCKS) {
    // True if the player came from the rock's column and the hider is beyond the rock. With the
    // rock at (14, 9), the player from (14, 7) and the hider at (13, 11), `way.x` is 1, so it
    // steps right into cover. Already in that column, it backs straight away.
    if (before.x == rock.x && !(before.y < rock.y ? me.y <= rock.y : me.y >= rock.y)) {
      if (way.x == 1 && open("right")) return "right";
      if (way.x == -1 && open("left")) return "left";
      if (const std::string_view away = way.y > 0 ? "up" : "down"; way.x == 0 && open(away)) return away;
    }
    if (before.y == rock.y && !(before.x < rock.x ? me.x <= rock.x : me.x >= rock.x)) {
      if (way.y == 1 && open("down")) return "down";
      if (way.y == -1 && open("up")) return "up";
      if (const std::string_view away = way.x > 0 ? "left" : "right"; way.y == 0 && open(away)) return away;
    }
  }

  const std::string_view aside = way.x < 0 && open("right") ? "right" : way.x > 0 && open("left") ? "left" : "";
  const std::string_view along = way.y > 0 && open("up") ? "up" : way.y < 0 && open("down") ? "down" : "";
  // If it can flee along both axes, even counts choose up or down and odd ones left or right.
  if (!along.empty()) return aside.empty() || steps % 2 == 0 ? along : aside;
  if (!aside.empty()) return aside;

  auto either = [&](bool first, std::string_view one, bool second, std::string_view other) -> std::string_view {
    if (first && open(one)) return one;
    if (second && open(other)) return other;
    return {};
  };
  std::string_view found;
  // The player is in the same row and the straight way out is blocked. The hider dodges sideways,
  // first away from where the player is heading, then to whichever side is open.
  if (way.y == 0) found = either(now.y > me.y, "up", now.y < me.y, "down");
  if (found.empty() && way.y == 0) found = either(true, "up", true, "down");
  if (found.empty() && way.x == 0) found = either(now.x > me.x, "left", now.x < me.x, "right");
  if (found.empty() && way.x == 0) found = either(true, "right", true, "left");
  if (!found.empty()) return found;

  std::array<std::string_view, 4> ways;
  size_t count = 0;
  for (std::string_view dir : {"up", "right", "down", "left"})
    if (open(dir)) ways[count++] = dir;
  // Last resort: the count picks among the open cells. With three open and a count of 7, the
  // remainder 1 takes the second. With none open the hider stays.
  return count ? ways[size_t(steps) % count] : std::string_view();
}

// Moves the hider each time the player has entered another cell.
void HideAndSeekIsland::hide(Person& hider) {
  constexpr int FAST = 8, WALK = 16;
  const PlayerState& player = *field_.game.player;
  const Cell now{player.cellX, player.cellY};
  if (player.moving || now == seen_) return;
  // Noted even while nobody is playing, so a cell reached before the game begins does not move the
  // hider later.
  seen_ = now;
  if (!isPlayingHideAndSeek()) return;
  if (const std::string_view dir = hiderDirection(hider); !dir.empty())
    hider.begin(hider.cell() + deltaOf(dir), dir, std::clamp(player.stepFrames, FAST, WALK));
}

void HideAndSeekIsland::setHiderAboveGrass() {
  constexpr int VAR_0x8004 = 0x8004;
  const Game& game = field_.game;
  const auto& people = field_.objects->live().order;
  const auto hider = std::ranges::find_if(people, [this](const Ref<ObjectEvent>& object) { return isHider(*object); });
  if (hider == people.end()) return;
  (*hider)->invisible = false;
  // With the value 1 the hider only becomes visible; the counter and the grass stay as they are.
  if (game.flags.getVar(storeOf(game), VAR_0x8004) == 1) return;
  setCounter(ABOVE_GRASS);
  grass_ = nullptr;
  FxDunmere* effects = field_.effects->dunmere();
  if (!effects) return;
  // The effect lasts as long as `grass_` owns this token, since `keep` holds only a weak pointer.
  // Clearing `grass_`, as `destroyGrass` does, ends it.
  auto shown = std::make_shared<bool>(true);
  FxEntry* entry = effects->spawnAt(
      "long_grass", {(*hider)->cellX, (*hider)->cellY}, {8, 8},
      {.layer = FxEntry::Layer::Front, .keep = [mine = std::weak_ptr(shown)] { return !mine.expired(); }, .stopOnEnd = false});
  if (!entry) return;
  // Holds the grass at its current frame instead of letting the animation play.
  entry->playing.paused = true;
  grass_ = std::move(shown);
}

void HideAndSeekIsland::destroyGrass() { grass_ = nullptr; }

}  // namespace gen3
