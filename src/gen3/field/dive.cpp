/*
 * Takes the player between the surface and the sea floor. A start by the player checks the state
 * of the field, the cell underfoot and the cell at the other end, then runs a script; the move
 * itself begins when the field effect registered by `install` calls `useDive`, which shows the
 * creature and then warps. The destination isn't kept in between: it is worked out before the
 * script and once more just before the warp. `task_` is nonzero from `useDive` until that second
 * check and keeps the player from starting another dive. `syncAvatar` works apart from this and
 * fits the avatar to whatever map it is on.
 */
#include "gen3/field/dive.hpp"

#include <stdexcept>

#include "core/coll_permissions.hpp"
#include "gen3/audio/audio.hpp"
#include "gen3/field/collision.hpp"
#include "gen3/field/field.hpp"
#include "gen3/field/field_effects.hpp"
#include "gen3/field/field_move_show.hpp"
#include "gen3/field/map.hpp"
#include "gen3/field/warp.hpp"
#include "gen3/scripts/space.hpp"
#include "gen3/session/mb.hpp"

namespace gen3 {

// An empty behaviour is turned away before the comparison, so it matches no name.
static bool isNamed(std::optional<int> behaviour, std::initializer_list<std::string_view> names) {
  return behaviour && std::ranges::any_of(names, [&](std::string_view name) { return MB::id(name) == behaviour; });
}

bool Dive::isDiveable(std::optional<int> behaviour) {
  return isNamed(behaviour, {"INTERIOR_DEEP_WATER", "DEEP_WATER", "CRATER_DEEP_WATER"});
}
bool Dive::isUnableToEmerge(std::optional<int> behaviour) { return isNamed(behaviour, {"NO_SURFACING", "SEAWEED_NO_SURFACING"}); }

bool Dive::isUnderwaterMap(const MapDef* def) {
  constexpr int MAP_TYPE_UNDERWATER = 5;
  return def && def->mapType == MAP_TYPE_UNDERWATER;
}

bool Dive::enabled() const { return field_.game.session && field_.game.has("dive"); }

// --- destinations

std::optional<Dive::Destination> Dive::destination(const char* direction) {
  // A map named in the definition under "dive" or "emerge" comes first and keeps the player's
  // cell. Otherwise `diveWarp` is read, and only after `runOnDiveWarp`, so that a warp set during
  // that run counts. A missing or negative x means that there is none.
  Game& game = field_.game;
  const Value way = Value(game.map.def)[direction];
  if (way["map"].isText()) return Destination{std::string(way["map"].text()), game.player->cellX, game.player->cellY};
  if (game.space) game.space->runOnDiveWarp(game.map.current);
  const Ref<Table>& fixed = game.session->diveWarp;
  if (!fixed || !fixed->get("map").isText() || fixed->get("x").number(-1) < 0) return {};
  return Destination{std::string(fixed->get("map").text()), fixed->get("x").whole(), fixed->get("y").whole()};
}

// The cell at the other end must not be rock: water, or at the bottom also floor.
bool Dive::isOpen(const Destination& to, bool up) const {
  const Ref<MapDef> def = field_.map->defOf(to.map);
  const LayoutNative* layout = def ? def->midLayout.get() : nullptr;
  if (!layout) return true;  // loading the map will report what is wrong
  return field_.collision->isWaterOn(def.get(), to.x, to.y) || (!up && core::CollPermissions::isWalkable(layout->collAt(to.x, to.y)));
}

Dive::DiveWarp Dive::trySetDiveWarp() {
  const Game& game = field_.game;
  const Behaviors::Id behaviour = field_.collision->behavior(game.player->cellX, game.player->cellY);
  // On an underwater map that forbids surfacing here, `up` is false and the cell must pass as
  // diveable instead; seaweed of that kind doesn't, so the answer is NOWHERE.
  const bool up = isUnderwaterMap(game.map.def.get()) && !isUnableToEmerge(behaviour);
  if (!game.map.def || !game.session || (!up && !isDiveable(behaviour))) return {};
  const auto to = destination(up ? "emerge" : "dive");
  if (!to || !isOpen(*to, up)) return {};
  return {up ? EMERGE : DOWN, *to};
}

// --- started by the player

bool Dive::isFieldIdle() const {
  const Game& game = field_.game;
  // Also ensures that `space` exists, which `startScript` dereferences without a check.
  return field_.running() && !field_.isLocked() && game.space && game.space->active() && !field_.scriptRunning() && !game.player->moving &&
         !game.player->jumping && !field_.warp->isBusy() && !isActive();
}

bool Dive::startScript(std::string_view label, std::string_view other) {
  Space& space = *field_.game.space;
  std::string key = space.scriptKey(label);
  // `other` is tried only if the cache lacks `label`; if both are missing, the error names `label`
  // alone.
  if (key.empty() && !other.empty()) key = space.scriptKey(other);
  if (key.empty()) throw std::runtime_error("dive: script " + std::string(label) + " is not in the script cache");
  return space.startScript(key);
}

bool Dive::tryDiveDown() {
  // The order matters: `enabled` makes sure of the session that `destination` reads, and
  // `trySetDiveWarp` comes late because it may run the map's dive script.
  return enabled() && isFieldIdle() && FieldMoves::hasBadge(field_.game, "DIVE") && trySetDiveWarp().code == DOWN &&
         startScript("EventScript_UseDive");
}

bool Dive::tryEmerge() {
  if (!enabled() || !isUnderwaterMap(field_.game.map.def.get()) || !isFieldIdle() || !FieldMoves::hasBadge(field_.game, "DIVE"))
    return false;
  return trySetDiveWarp().code == EMERGE && startScript("EventScript_UseDiveUnderwater", "S_UseDiveUnderwater");
}

// --- the move itself

bool Dive::useDive(int slot, const Value& given) {
  Game& game = field_.game;
  Value dez = given;
  if (dez.isNone() && game.session->party) dez = Value(Creature::at(*game.session->party, slot + 1, game.kivvet));
  static constexpr std::string_view MOVE = "move";  // not "default", which the running script releases before the dive begins
  // Each use gets a new number. If use 2 begins while use 1 still waits, task 1 finds `task_` at 2
  // and ends without warping.
  const int task = task_ = ++tasks_;
  field_.lock(MOVE);
  field_.holdInput(true);
  game.tasks.spawn([this, task, dez, started = false, shown = std::make_shared<bool>(false)]() mutable {
    if (task != task_) return true;  // the field has been restarted
    if (!started && field_.scriptRunning()) return false;
    // The default lock is taken before "move" is released, so the field isn't free for a moment in
    // between.
    field_.lock();
    field_.unlock(MOVE);
    // `exchange` starts the show once, although this task runs again until `shown` is set. The
    // flag is shared because the callback holds it independently of the task.
    if (!std::exchange(started, true)) field_.moveShow->start(dez, {.pose = false}, [shown] { *shown = true; });
    if (!*shown) return false;
    task_ = 0;
    field_.holdInput(false);
    // Checked anew, since the script and the show have run since the first check. If there is no
    // way, the lock is released here; otherwise it is still held when the warp starts.
    const DiveWarp way = trySetDiveWarp();
    if (way.code == NOWHERE) {
      field_.unlock();
      return true;
    }
    if (field_.game.audio) field_.game.audio->playSe("SE_M_DIVE");
    field_.warp->startDive(way.to.map, way.to.x, way.to.y);
    return true;
  });
  return true;
}

void Dive::install() {
  field_.effects->HANDLERS.emplace("FLDEFF_USE_DIVE", [this] { return useDive(field_.effects->fieldEffectArgument(0), {}); });
}

void Dive::syncAvatar() {
  Game& game = field_.game;
  PlayerState& avatar = *game.player;
  const bool under = isUnderwaterMap(game.map.def.get());
  // Only a difference between avatar and map gets past this line, so the surf song isn't started
  // again at every step.
  if (avatar.underwater == under || avatar.moving || !game.map.def || !enabled()) return;
  avatar.underwater = under;
  if (under) {
    avatar.surfing = false;
    return;
  }
  if (!field_.collision->isWater(avatar.cellX, avatar.cellY)) return;
  avatar.surfing = true;
  if (!game.audio || !game.audio->canOverrideMapMusic(game.audio->surfSong())) return;
  game.audio->playMapSong(game.audio->surfSong(), {.mapSong = game.audio->mapSong()});
}

}  // namespace gen3
