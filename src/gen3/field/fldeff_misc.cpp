/*
 * Starts field effects by name and carries out the furniture effects of secret bases. A table maps
 * each name to a method, which usually calls begin() for a token, shows a creature or spawns a
 * sprite or task, and calls finish() at the end. The script's wait ends once the token is no
 * longer the current one for that name, so each path through such a method has to reach finish().
 * Sprites and tasks outlive the method that creates them, and therefore carry their own copies of
 * the token, cells and counters. Changes to the map go through metatile labels.
 */
#include "gen3/field/fldeff_misc.hpp"

#include <cmath>

#include "gen3/audio/audio.hpp"
#include "gen3/field/collision.hpp"
#include "gen3/field/effects_dunmere.hpp"
#include "gen3/field/field.hpp"
#include "gen3/field/field_effects.hpp"
#include "gen3/field/player.hpp"
#include "gen3/field/travel.hpp"
#include "gen3/scripts/space.hpp"
#include "gen3/session/mb.hpp"

namespace gen3 {

using Layer = FxDunmere::Layer;

// --- running effects, and scripts that wait for them

struct FldeffMisc::Row {
  std::string_view name;
  // A plain function pointer: the lambdas in the table capture nothing and get the object as an
  // argument.
  bool (*start)(FldeffMisc& misc, std::string_view name);
};
const FldeffMisc::Row FldeffMisc::ROWS[] = {
    {"FLDEFF_USE_CUT_ON_TREE", [](FldeffMisc& m, std::string_view name) { return m.moveWithSound(name, "SE_M_CUT"); }},
    {"FLDEFF_USE_ROCK_SMASH", [](FldeffMisc& m, std::string_view name) { return m.moveWithSound(name, "SE_M_ROCK_THROW"); }},
    {"FLDEFF_USE_STRENGTH", [](FldeffMisc& m, std::string_view name) { return m.moveWithSound(name, {}); }},
    {"FLDEFF_USE_SURF", [](FldeffMisc& m, std::string_view) { return m.surf(); }},
    {"FLDEFF_USE_WATERFALL", [](FldeffMisc& m, std::string_view) { return m.waterfall(); }},
    {"FLDEFF_USE_DIVE", [](FldeffMisc& m, std::string_view name) { return m.dive(name); }},
    {"FLDEFF_USE_SECRET_POWER_CAVE",
     [](FldeffMisc& m, std::string_view name) {
       return m.secretPower(name, {"secret_power_cave", "SE_M_ROCK_THROW", 20});
     }},
    {"FLDEFF_USE_SECRET_POWER_TREE",
     [](FldeffMisc& m, std::string_view name) {
       // The number is the step at which the entrance toggles. The effect lasts 40 steps, so here
       // the toggle falls into the very last one, just before the sprite ends.
       return m.secretPower(name, {"secret_power_tree", "SE_M_SCRATCH", 40});
     }},
    {"FLDEFF_USE_SECRET_POWER_SHRUB",
     [](FldeffMisc& m, std::string_view name) {
       return m.secretPower(name, {"secret_power_shrub", "SE_M_POISON_POWDER", 20});
     }},
    {"FLDEFF_NPCFLY_OUT", [](FldeffMisc& m, std::string_view name) { return m.npcFlyOut(name); }},
    {"FLDEFF_PCTURN_ON", [](FldeffMisc& m, std::string_view name) { return m.pcTurnOn(name); }},
    {"FLDEFF_SECRET_BASE_PC_TURN_ON", [](FldeffMisc& m, std::string_view name) { return m.pcTurnOn(name); }},
    {"FLDEFF_SAND_PILLAR", [](FldeffMisc& m, std::string_view name) { return m.sandPillar(name); }},
    {"FLDEFF_HALL_OF_FAME_RECORD", [](FldeffMisc& m, std::string_view name) { return m.hallOfFameRecord(name); }},
    {"FLDEFF_SPARKLE", [](FldeffMisc& m, std::string_view name) { return m.sparkle(name); }},
    {"FLDEFF_WATER_SURFACING", [](FldeffMisc& m, std::string_view) { return m.waterSurfacing(); }},
    {"FLDEFF_SKY_TITAN_SPOTLIGHT", [](FldeffMisc&, std::string_view) { return false; }},  // for a scene that no edition here has
};

// An empty result means that the name is not in the table, which differs from false, the answer of
// a known effect that did not start.
std::optional<bool> FldeffMisc::start(std::string_view name) {
  const Row* row = std::ranges::find(ROWS, name, &Row::name);
  if (row == std::end(ROWS)) return {};
  // Passes on the table's own name, not the caller's. It is a literal and stays valid for
  // callbacks that run long after this call.
  return row->start(*this, row->name);
}

// If an effect is started again, scripts wait for the end of the latest start.
auto FldeffMisc::begin(std::string_view name, bool holds) -> RunningEffect {
  // The token's number does not matter; it is compared by address. Each start makes a new one, and
  // the copies held by callbacks keep it alive, so its address cannot be reused meanwhile.
  RunningEffect effect{name, std::make_shared<const int>()};
  active_[name] = effect.token;
  // Effects that do not hold the script leave its wait untouched. A script that wants to wait for
  // those has to do so by other means.
  if (holds && field_.scriptRunning()) field_.game.space->vm.ctx.stateWait = [this, effect] { return !isRunning(effect); };
  return effect;
}

bool FldeffMisc::isRunning(const RunningEffect& effect) const {
  const auto now = active_.find(effect.name);
  return now != active_.end() && now->second == effect.token;
}

void FldeffMisc::finish(const RunningEffect& effect) {
  // A late end of an earlier start does nothing here, because the name already belongs to a newer
  // token.
  if (isRunning(effect)) active_.erase(effect.name);
}

FxDunmere& FldeffMisc::effects() const { return *field_.effects->dunmere(); }

void FldeffMisc::play(std::string_view sound) const {
  if (field_.game.audio && !sound.empty()) field_.game.audio->playSe(sound);
}

// Leaves the cell unchanged if the edition has no metatile of that name.
void FldeffMisc::setMetatile(Cell cell, std::string_view label, bool impassable) {
  if (const auto mid = field_.game.constantSet().id("metatile_labels", label)) field_.setMetatile(cell.x, cell.y, int(*mid), impassable);
}

void FldeffMisc::showDez(std::function<void()> done, const FieldMoveShowDez::Options& options) {
  // Argument 0 counts party members from 0, the party's slots from 1: argument 2 means slot 3. If
  // that slot yields no creature, slot 1 is tried. If there is still none, the show is skipped and
  // `done` is called at once, so the move goes on and no script is left waiting.
  const Game& game = field_.game;
  Ref<Creature> dez;
  if (game.session && game.session->party)
    for (const int slot : {field_.effects->fieldEffectArgument(0) + 1, 1})
      if (!dez) dez = Creature::at(*game.session->party, slot, game.kivvet);
  if (dez)
    field_.moveShow->start(Value(dez), options, std::move(done));
  else
    done();
}

// --- moves

bool FldeffMisc::moveWithSound(std::string_view name, std::string_view sound) {
  const RunningEffect effect = begin(name, true);
  showDez(
      [this, effect, sound] {
        play(sound);
        finish(effect);
      },
      {});
  return true;
}

bool FldeffMisc::surf() {
  // The field stays locked through the show and the start of surfing, and is unlocked by the
  // callback of startSurfing(). No token is taken here, so the lock is what holds things back.
  field_.lock();
  if (field_.game.audio) field_.game.audio->startSurfMusic();
  showDez([this] { field_.player->startSurfing([this] { field_.unlock(); }); }, {.noDuck = true});
  return true;
}

bool FldeffMisc::waterfall() {
  showDez([this] { field_.travel->rideWaterfall(); }, {.pose = false});
  return true;
}

bool FldeffMisc::dive(std::string_view name) {
  const RunningEffect effect = begin(name, true);
  showDez(
      [this, effect] {
        const Value arguments[] = {field_.effects->fieldEffectArgument(1)};
        // The script's wait ends as soon as this call returns, whatever the dive still does
        // afterwards.
        field_.game.small.dunmere.call("dive", "start", "FldEff_UseDive", {}, arguments);
        finish(effect);
      },
      {});
  return true;
}

bool FldeffMisc::secretPower(std::string_view name, const SecretPower& power) {
  constexpr int LENGTH = 40;
  const RunningEffect effect = begin(name, true);
  showDez(
      [this, effect, power] {
        // The cell is read after the show, when the sprite is about to appear, and then kept for
        // the toggle, so the sprite and the entrance stay on the same cell.
        const Cell ahead = field_.facingCell();
        const Behaviors::Id kind = field_.collision->behavior(ahead.x, ahead.y);
        const bool right = kind && kind == MB::id("SECRET_BASE_SPOT_TREE_RIGHT");
        play(power.sound);
        // The sprite does not stop with its animation (`stopOnEnd` is false); it ends when
        // `onStep` returns true, at step 40. Trees on the right have an animation of their own,
        // number 2.
        const FxEntry* sprite = effects().spawnAt(
            power.sheet, ahead, {8, 8},
            {.anim = right ? 2 : 0,
             .layer = Layer::Front,
             .stopOnEnd = false,
             .onStep =
                 [this, ahead, opens = power.opens](FxEntry& entry) {
                   if (entry.timer == opens) {
                     const Value arguments[] = {ahead.x, ahead.y};
                     field_.game.small.dunmere.call("secretBase", "toggleEntrance", "ToggleSecretBaseEntranceMetatile", {}, arguments);
                   }
                   return entry.timer >= LENGTH;
                 },
             .onDone = [this, effect] { finish(effect); }});
        // Without a sprite there is no `onDone`, and the script would wait for ever.
        if (!sprite) finish(effect);
      },
      {});
  return true;
}

// --- sprites

static Cell screenCorner(const PlayerState& avatar) { return {int(avatar.px) - 112, int(avatar.py) - 72}; }

// The bird swoops down to the avatar and up again on the other side.
bool FldeffMisc::npcFlyOut(std::string_view name) {
  const RunningEffect effect = begin(name, false);
  play("SE_M_FLY");
  const FxEntry* bird = effects().spawn("bird", {.layer = Layer::Front,
                                                 .effectName = name,
                                                 .stopOnEnd = false,
                                                 .onStep =
                                                     [this, turn = 0](FxEntry& entry) mutable {
                                                       // Read anew at each step, so the path stays fixed to
                                                       // the screen if the avatar moves.
                                                       const Cell corner = screenCorner(*field_.game.player);
                                                       // 128 is half a turn. At 0 the bird is at x = 120 +
                                                       // 140 = 260, y = 0; at 64 it is at 120, 72, over the
                                                       // avatar; at 128 it is at x = -20, y = 0. It thus
                                                       // crosses from right to left in 33 steps of 4.
                                                       const double angle = turn * M_PI / 128;
                                                       entry.x = float(corner.x + 120 + std::floor(140 * std::cos(angle)));
                                                       entry.y = float(corner.y + std::floor(72 * std::sin(angle)));
                                                       return std::exchange(turn, turn + 4) >= 128;
                                                     },
                                                 .onDone = [this, effect] { finish(effect); }});
  if (!bird) finish(effect);
  return true;
}

// The screen flickers: on, off, on, off, on.
bool FldeffMisc::pcTurnOn(std::string_view name) {
  constexpr int EVERY = 4, LAST = 20;
  const RunningEffect effect = begin(name, true);
  // The cell is taken at the start, so later turns of the avatar do not matter. The metatile
  // changes at counts 4, 8, 12, 16 and 20; 20 / 4 = 5 is odd, so the last change leaves the screen
  // on, and the effect ends in that same step.
  field_.game.tasks.spawn([this, effect, cell = field_.facingCell(), count = 0]() mutable {
    const int now = count++;
    if (now > 0 && now % EVERY == 0) setMetatile(cell, now / EVERY % 2 ? "METATILE_SecretBase_PC_On" : "METATILE_SecretBase_PC");
    if (now < LAST) return false;
    finish(effect);
    return true;
  });
  return true;
}

void FldeffMisc::pcTurnOff(bool registered) {
  play("SE_PC_OFF");
  // This happens at once, with no token, so scripts have nothing to wait for.
  setMetatile(field_.facingCell(), registered ? "METATILE_SecretBase_RegisterPC" : "METATILE_SecretBase_PC", true);
}

bool FldeffMisc::sandPillar(std::string_view name) {
  static constexpr Cell BESIDE[] = {{8, 16}, {8, -16}, {-8, 0}, {24, 0}};  // by the avatar's facing
  constexpr int FALLS = 18;
  const RunningEffect effect = begin(name, true);
  field_.lock();
  const PlayerState& avatar = *field_.game.player;
  const int way = directionNumber(avatar.facing);
  // The pillar takes two cells: the base, which the avatar faces, and the top, one cell above it.
  // `beside` is an offset in pixels from the avatar, chosen by the facing number, which counts
  // from 1.
  const Cell base = field_.facingCell(), top = base + Cell{0, -1}, beside = BESIDE[way - 1];
  auto crumble = [this, base, top, broken = 0](FxEntry& entry) mutable {
    if (!entry.playing.ended) return false;
    // `broken` serves as a flag and as a clock: it holds the step at which the pillar broke, so
    // this part runs once and the base follows 18 steps later.
    if (!broken) {
      play("SE_M_ROCK_THROW");
      const LayoutNative* cells = field_.game.map.def ? field_.game.map.def->midLayout.get() : nullptr;
      const auto wall = field_.game.constantSet().id("metatile_labels", "METATILE_SecretBase_SandOrnament_TopWall");
      // A top that stands against the wall turns back into plain wall and stays impassable.
      // Elsewhere the broken top is put there.
      if (cells && wall && cells->midAt(top.x, top.y) == *wall)
        setMetatile(top, "METATILE_SecretBase_Wall_TopMid", true);
      else
        setMetatile(top, "METATILE_SecretBase_SandOrnament_BrokenTop");
      // The base shows bare ground for the 18 steps of the fall, and then becomes impassable
      // rubble.
      setMetatile(base, "METATILE_SecretBase_Ground");
      broken = entry.timer;
    }
    if (entry.timer < broken + FALLS) return false;
    setMetatile(base, "METATILE_SecretBase_SandOrnament_BrokenBase", true);
    return true;
  };
  // Also called directly when no sprite could be made; otherwise the field would stay locked and
  // the script would keep waiting.
  auto done = [this, effect] {
    field_.unlock();
    finish(effect);
  };
  const FxEntry* pillar = effects().spawn("sand_pillar", {.x = float(avatar.px) + float(beside.x),
                                                          .y = float(avatar.py) + float(beside.y),
                                                          .layer = way == 1 ? Layer::Front : Layer::Actor,
                                                          .effectName = name,
                                                          .stopOnEnd = false,
                                                          .onStep = crumble,
                                                          .onDone = done});
  if (!pillar) done();
  return true;
}

// One ball appears for each creature of the party; then all of them light up.
bool FldeffMisc::hallOfFameRecord(std::string_view name) {
  static constexpr Cell BALLS[] = {{0, 0}, {6, 0}, {0, 4}, {6, 4}, {0, 8}, {6, 8}};
  constexpr int EACH = 25, SHINES = 32, LENGTH = 150;
  const RunningEffect effect = begin(name, false);
  const Ref<Table>& party = field_.game.session->party;
  // Limited to the number of places in BALLS, since the count also bounds the index into it.
  const int count = party ? std::min(int(party->length()), int(std::size(BALLS))) : 0;
  const Cell corner = screenCorner(*field_.game.player) + Cell{117, 52};
  // Shared between the task, which sets it, and the balls, which read it. Both go on after this
  // method has returned.
  const auto shining = std::make_shared<bool>(false);
  // With 6 balls, they appear at steps 0, 25 and so on up to 125. They light up at 150 + 32 = 182,
  // and the effect ends at 300. An empty party still takes 150 steps.
  field_.game.tasks.spawn([this, effect, count, corner, shining, t = 0]() mutable {
    if (t % EACH == 0 && t / EACH < count) {
      play("SE_BALL");
      const Cell at = corner + BALLS[t / EACH];
      effects().spawn("kivball_glow", {.x = float(at.x),
                                       .y = float(at.y),
                                       .layer = Layer::Front,
                                       .keep = [this, effect] { return isRunning(effect); },
                                       .stopOnEnd = false,
                                       .onStep =
                                           [this, shining, shone = false](FxEntry& ball) mutable {
                                             // `shone` belongs to the single ball and makes the
                                             // change of animation happen once; starting it at
                                             // each step would hold it at its first frame. The
                                             // ball goes when its `keep` finds the effect
                                             // finished.
                                             if (*shining && !std::exchange(shone, true)) effects().play(ball, 1);
                                             return false;
                                           }});
    }
    ++t;
    *shining = t >= EACH * count + SHINES;
    if (t < EACH * count + LENGTH) return false;
    finish(effect);
    return true;
  });
  return true;
}

bool FldeffMisc::sparkle(std::string_view name) {
  const RunningEffect effect = begin(name, false);
  const Cell cell{field_.effects->fieldEffectArgument(0), field_.effects->fieldEffectArgument(1)};
  // If no sparkle could be started, its callback will not come, so the effect is finished here.
  if (!effects().startSparkle(cell, [this, effect] { finish(effect); })) finish(effect);
  return true;
}

// The rings last as long as the script that started them.
bool FldeffMisc::waterSurfacing() {
  FxEntry* rings = effects().startWaterSurfacing({field_.effects->fieldEffectArgument(0), field_.effects->fieldEffectArgument(1)});
  if (!rings) return false;
  const Space* space = field_.game.space;
  // The number of the run is compared too, so a script that starts right after this one does not
  // keep the old rings alive.
  rings->keep = [this, space, run = space ? space->vm.runs() : 0] { return field_.scriptRunning() && space->vm.runs() == run; };
  return true;
}

// --- furniture of secret bases

void FldeffMisc::popBalloon(int base, int x, int y) {
  // A metatile that is not listed here still pops, but without a sound, because play() skips an
  // empty name.
  static constexpr std::pair<std::string_view, std::string_view> SOUNDS[] = {{"METATILE_SecretBase_RedBalloon", "SE_BALLOON_RED"},
                                                                             {"METATILE_SecretBase_BlueBalloon", "SE_BALLOON_BLUE"},
                                                                             {"METATILE_SecretBase_YellowBalloon", "SE_BALLOON_YELLOW"},
                                                                             {"METATILE_SecretBase_MudBall", "SE_MUD_BALL"}};
  constexpr int EVERY = 7, SOUNDS_AT = 2, LAST = 3;
  std::string_view sound;
  for (const auto& [label, own] : SOUNDS)
    if (field_.game.constantSet().id("metatile_labels", label) == base) sound = own;
  field_.game.tasks.spawn([this, sound, base, x, y, count = 0]() mutable {
    // Acts on every 7th step: at 7 the cell shows base + 1, at 14 base + 2 with the sound, at 21
    // base + 3, and the task ends. The metatiles of one object must therefore follow each other
    // directly.
    if (++count % EVERY) return false;
    const int frame = count / EVERY;
    if (frame == SOUNDS_AT) play(sound);
    field_.setMetatile(x, y, base + frame, false);
    return frame == LAST;
  });
}

void FldeffMisc::shatterBreakableDoor(int x, int y) {
  const std::string_view facing = field_.game.player->facing;
  auto shatter = [this, x, y] {
    play("SE_BREAKABLE_DOOR");
    setMetatile({x, y}, "METATILE_SecretBase_BreakableDoor_BottomOpen");
    setMetatile({x, y - 1}, "METATILE_SecretBase_BreakableDoor_TopOpen");
  };
  // Facing down, the door breaks at once. Facing up, it breaks on the 8th step of a task. Any
  // other facing leaves it whole.
  if (facing == "down") shatter();
  if (facing == "up")
    field_.game.tasks.spawn([shatter, left = 8]() mutable {
      if (--left > 0) return false;
      shatter();
      return true;
    });
}

void FldeffMisc::musicNoteMat(int metatile) {
  // Both lists are in the same order, since the position of a label picks its sound.
  static constexpr std::string_view NOTES[] = {"C_Low", "D", "E", "F", "G", "A", "B", "C_High"};
  static constexpr std::string_view SOUNDS[] = {"SE_NOTE_C", "SE_NOTE_D", "SE_NOTE_E", "SE_NOTE_F",
                                                "SE_NOTE_G", "SE_NOTE_A", "SE_NOTE_B", "SE_NOTE_C_HIGH"};
  field_.game.tasks.spawn([this, metatile, left = 8]() mutable {
    // The note sounds on the 8th step. The labels are looked up only then, and a metatile that
    // matches none of them stays silent.
    if (--left) return false;
    for (size_t i = 0; i < std::size(NOTES); ++i)
      if (field_.game.constantSet().id("metatile_labels", "METATILE_SecretBase_NoteMat_" + std::string(NOTES[i])) == metatile)
        play(SOUNDS[i]);
    return true;
  });
}

void FldeffMisc::glitterMatSparkle() {
  const PlayerState& avatar = *field_.game.player;
  // The sparkle lasts 32 steps whatever the length of its animation, with the sound at step 8. No
  // token is taken, so nothing waits for it.
  effects().spawnAt("sparkle", {avatar.cellX, avatar.cellY}, {8, 4},
                    {.layer = Layer::Front, .stopOnEnd = false, .onStep = [this](FxEntry& it) {
                       if (it.timer == 8) play("SE_M_HEAL_BELL");
                       return it.timer >= 32;
                     }});
}

}  // namespace gen3
