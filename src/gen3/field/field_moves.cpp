// Moves outside of battle: whether they are possible where the player stands, and what each does.
#include <stdexcept>

#include "base/guard.hpp"
#include "base/logger.hpp"
#include "gen3/audio/audio.hpp"
#include "gen3/field/braille.hpp"
#include "gen3/field/collision.hpp"
#include "gen3/field/dive.hpp"
#include "gen3/field/encounters.hpp"
#include "gen3/field/field.hpp"
#include "gen3/field/field_effects.hpp"
#include "gen3/field/field_move_show.hpp"
#include "gen3/field/objects.hpp"
#include "gen3/field/player.hpp"
#include "gen3/field/travel.hpp"
#include "gen3/field/warp.hpp"
#include "gen3/scripts/space.hpp"
#include "gen3/video/fade.hpp"

namespace gen3 {

using Place = FieldMoveResult::Place;

// --- whether a move is possible here

static std::optional<Place> placeOf(const Ref<Table>& row) {
  // A row whose map is not text gives no place at all. A missing coordinate stays empty by itself,
  // so that the user of the place can choose the fallback.
  if (!row || !row->get("map").isText()) return {};
  auto cell = [&](const char* key) { return row->get(key).isNumber() ? std::optional(row->get(key).whole()) : std::nullopt; };
  return Place{std::string(row->get("map").text()), cell("x"), cell("y")};
}

// Null while no map is loaded; the callers check for it.
static LayoutNative* layoutOf(const Field& field) { return field.game.map.def ? field.game.map.def->midLayout.get() : nullptr; }

// The bounds come first because the layout is read next. Grass at another elevation than the
// player's does not count.
static bool isMowable(const Field& field, const LayoutNative& layout, int x, int y) {
  return x >= 0 && y >= 0 && x < layout.trueWidth && y < layout.trueHeight && layout.elevAt(x, y) == field.game.player->elevation &&
         field.collision->isGrass(x, y);
}

// Looks at the 3×3 cells around the player. A cell counts when it is mowable and its metatile also
// has a mowed form. Without a layout the loop is never entered.
static bool hasCuttableGrass(const Field& field) {
  const LayoutNative* layout = layoutOf(field);
  const PlayerState& avatar = *field.game.player;
  for (int y = avatar.cellY - 1; layout && y <= avatar.cellY + 1; ++y)
    for (int x = avatar.cellX - 1; x <= avatar.cellX + 1; ++x)
      if (isMowable(field, *layout, x, y) && FieldMoves::mowed(layout->midAt(x, y))) return true;
  return false;
}

// The callbacks keep a plain pointer to the field's collision, so the query must not outlive it.
// Cells without an elevation count as 0, and water does not count as impassable although it may
// not be walkable.
static CutGrassQuery cutGrassQuery(const Field& field) {
  const PlayerState& avatar = *field.game.player;
  const Collision* cells = field.collision.get();
  return {.x = avatar.cellX,
          .y = avatar.cellY,
          .elevation = cells->elevationAt(avatar.cellX, avatar.cellY).value_or(0),
          .elevationAt = [cells](int x, int y) { return cells->elevationAt(x, y).value_or(0); },
          .behavior = [cells](int x, int y) { return cells->behavior(x, y); },
          .impassable = [cells](int x, int y) { return !cells->isWalkable(x, y) && !cells->isWater(x, y); }};
}

// An empty slot, species 0 or a ruleset without this ability constant all answer false, which
// leaves the normal reach of the cut.
static bool isHyperCutter(const Game& game, const Ref<Creature>& dez) {
  if (!dez || !dez->species || !game.kivvet) return false;
  const auto ability = game.constantSet().id("abilities", "ABILITY_HYPER_CUTTER");
  return ability && game.kivvet->abilityOf(*dez) == *ability;
}

// Collects what the move checks need to know about the player, the cell ahead and the map, as it
// is at this moment. `canDive` is the exception: it is worked out when asked, and it holds `this`,
// so the context must not outlive the field.
FieldMoveContext Field::moveContext(const Ref<Creature>& dez) {
  const PlayerState& avatar = *game.player;
  const MapDef* def = game.map.def.get();
  const Cell ahead = facingCell();
  const Value wild = encounters->tableFor(session().map);
  FieldMoveContext context{
      .dez = dez,
      .mapId = session().map,
      .facing = avatar.facing,
      .x = avatar.cellX,
      .y = avatar.cellY,
      .facingObject = Ref<ObjectEvent>(objects->at(ahead.x, ahead.y)),
      .isSurfing = avatar.surfing,
      .isFacingWater = collision->isWater(ahead.x, ahead.y),
      .isFacingWaterfall = FieldMoves::isWaterfallBehavior(collision->behavior(ahead.x, ahead.y)),
      .onCyclingRoad = player->isOnCyclingRoad(),
      .mapType = def ? def->mapType : 0,
      .isCave = def && def->cave.value_or(0) != 0,
      .canEscapeRope = def && def->allowEscaping.value_or(0) != 0,
      .escapeWarp = placeOf(session().escapeWarp),
      .hasWildEncounters = !wild["land"].isNone() || !wild["water"].isNone(),
      .chamber = braille->chamberMove(),
      .canDive = [this] { return dive->trySetDiveWarp().code != Dive::NOWHERE; },
  };
  if (session().healMap) context.lastHealWarp = Place{*session().healMap, session().healX, session().healY};
  // The two profiles judge grass differently: one passes on a query from which a plan of cells is
  // made, the other a plain yes or no for the 3×3 cells.
  if (game.profile().dunmere()) {
    context.cutGrassQuery = cutGrassQuery(*this);
    context.hyperCutter = isHyperCutter(game, dez);
  } else {
    context.hasCuttableGrass = hasCuttableGrass(*this);
  }
  return context;
}

// --- carrying a move out

namespace {

using Move = std::shared_ptr<const FieldMoveResult>;
using Done = std::function<void()>;

// `then` runs when the show reaches its end, and not if another show replaces it. The moves below
// lock the field first and depend on `then` to carry on and release it.
void playCutIn(Field& field, const Move& move, Done then, FieldMoveShowDez::Options options = {}) {
  field.moveShow->start(Value(move->dez), options, std::move(then));
}

void playEffect(Field& field, const Move& move) {
  if (!move->se.empty() && field.game.audio) field.game.audio->playSe(std::string_view(move->se));
}

// Plays the tree's or rock's animation, then removes it.
void removeTarget(Field& field, const Move& move, std::string_view how, Done then) {
  // Without a target there is nothing to animate, but `then` must still run, since it releases the
  // field.
  if (move->target.isNone()) return then();
  constexpr int FRAMES = 32;
  // The object goes away after the last frame and before `then`, so the player never gets control
  // back while it still stands there.
  field.objects->startTrack(move->target, {{.kind = how, .frames = FRAMES}}, [&field, move, then = std::move(then)] {
    field.objects->removeObject(move->target);
    then();
  });
}

// The lock lasts through cut-in, sound and falling tree, and the innermost callback gives it back.
void cutTree(Field& field, const Move& move) {
  field.lock();
  playCutIn(field, move, [&field, move] {
    playEffect(field, move);
    removeTarget(field, move, "fall", [&field] { field.unlock(); });
  });
}

void smashRock(Field& field, const Move& move) {
  field.lock();
  playCutIn(field, move, [&field, move] {
    playEffect(field, move);
    removeTarget(field, move, "shatter", [&field] {
      field.unlock();
      // Tried after the lock is gone, so an attempt that brings no encounter leaves nothing to
      // release.
      field.tryRockSmashEncounter();
    });
  });
}

// Hands the rule for the 3×3 cells three callbacks: one reads a metatile, one replaces it through
// Travel, and one says whether the cell may be mown. That last test is the one hasCuttableGrass
// uses, so the check and the cut agree.
void mowKestmar(Field& field) {
  const LayoutNative* layout = layoutOf(field);
  if (!layout) return;
  const PlayerState& avatar = *field.game.player;
  FieldMoves::mowGrass3x3(
      avatar.cellX, avatar.cellY, [&](int x, int y) { return layout->midAt(x, y); },
      [&](int x, int y, int mid) { field.travel->setMetatile(x, y, mid, false); },
      [&](int x, int y) { return isMowable(field, *layout, x, y); });
}

// Uses the plan that came with the result. A result without one gets a plan made from the player's
// present position and the creature's ability.
void mowDunmere(Field& field, const Move& move) {
  Game& game = field.game;
  const LayoutNative* layout = layoutOf(field);
  const std::optional<CutPlan> plan =
      move->cutPlan ? move->cutPlan : FieldMoves::cutGrassPlan(cutGrassQuery(field), isHyperCutter(game, move->dez));
  if (!plan || !layout) return;
  auto read = [&](int x, int y) { return layout->midAt(x, y); };
  auto write = [&](int x, int y, int mid) { field.travel->setMetatile(x, y, mid, false); };
  // Cells whose metatile has no cut form are left as they are.
  for (const Cell& cell : plan->cells)
    if (const auto after = FieldMoves::cutGrassMetatile(game, read(cell.x, cell.y))) write(cell.x, cell.y, *after);
  // Comes after all cells are cut and covers a square that begins one row above the reach: with
  // the player at (10, 10) and a reach of 1 it starts at (9, 8).
  FieldMoves::fixLongGrass(game, game.player->cellX - plan->reach, game.player->cellY - 1 - plan->reach, plan->side, read, write);
}

void cutGrass(Field& field, const Move& move) {
  field.lock();
  playCutIn(field, move, [&field, move] {
    playEffect(field, move);
    if (field.game.profile().dunmere())
      mowDunmere(field, move);
    else
      mowKestmar(field);
    const Cell here{field.game.player->cellX, field.game.player->cellY};
    // Checked after mowing. If the player's own cell is no longer grass, the tall grass drawn for
    // it has to go too.
    if (!field.collision->isGrass(here.x, here.y)) field.effects->clearTallGrass();
    field.effects->startCutGrass(here.x, here.y, [&field] { field.unlock(); });
  });
}

// Shares the grass animation but not its ending: openDottedHoleDoor() changes the door first and
// then releases the lock taken here.
void cutDoor(Field& field, const Move& move) {
  field.lock();
  playCutIn(field, move, [&field, move] {
    playEffect(field, move);
    field.effects->startCutGrass(field.game.player->cellX, field.game.player->cellY, [&field] { field.openDottedHoleDoor(); });
  });
}

// Takes no lock and plays no cut-in itself; a result without a party slot is passed on as NOBODY.
void useDive(Field& field, const Move& move) { field.dive->useDive(move->slot.value_or(FieldMoves::NOBODY), Value(move->dez)); }

// Opens the region map, which calls `picked` with the chosen section.
void fly(Field& field, const Move& move) {
  Game& game = field.game;
  field.lock();
  // Captures the game and not the field, and looks the field up again when a section is chosen.
  const Value picked = function([&game, move](Args a) {
    Field* there = Field::of(game);  // the game may have ended meanwhile
    if (!there) return Results();
    // An exception from flyTo is caught here, so that the lock can still be released below instead
    // of the error passing through the map screen.
    const auto flown = guard([&] { return there->travel->flyTo(argument(a, 0), Value(move->dez)); });
    if (!flown) Logger::warn("[game3/field] nobody flies there: %s", flown.error());
    // Both an error and a plain refusal give control back. After a success the field stays locked
    // for the flight.
    if (!flown || !*flown) there->unlock();
    return Results();
  });
  const Value closed = function([&game](Args) {
    if (Field* there = Field::of(game)) there->unlock();
    return Results();
  });
  // If the screen does not open, neither callback will ever run, so the lock has to be released
  // here.
  if (!game.screens.push(game, "region_map", table({{"mode", "fly"}, {"onPick", picked}, {"onClose", closed}}))) field.unlock();
}

// Shared by the chamber moves and Dig. After the cut-in the chamber gets the first chance;
// `otherwise` runs when it does not open, with the field still locked, and has to deal with that
// lock.
template <class F>
void openChamber(Field& field, const Move& move, F otherwise) {
  field.lock();
  playCutIn(field, move, [&field, move, otherwise] {
    static constexpr std::pair<std::string_view, std::string_view> KEYS[] = {{"braille_dunlow_strength", "STRENGTH"},
                                                                             {"braille_dunlow_fly", "FLY"},
                                                                             {"braille_rock_golem", "ROCK_SMASH"},
                                                                             {"braille_steel_golem", "FLASH"}};
    // Actions outside the table use this key: "braille_rock_golem" becomes ROCK_SMASH, while "dig"
    // and "braille_dunlow_dig" both stay DIG.
    std::string_view key = "DIG";
    for (const auto& [action, own] : KEYS)
      if (action == move->action) key = own;
    // An opened chamber ends the move here, so Dig does not also leave the place.
    if (field.braille->open(key)) return field.unlock();
    otherwise(field, move);
  });
}

// When the chamber does not open, the cut-in has been the whole effect.
void golemChamber(Field& field, const Move& move) {
  openChamber(field, move, [](Field& there, const Move&) { there.unlock(); });
}

void dig(Field& field, const Move& move) {
  openChamber(field, move, [](Field& there, const Move& dug) {
    const Gen3Session& session = there.session();
    // The last heal place is the fallback, and the move's own warp replaces it as a whole. Missing
    // coordinates become 0.
    Place to{session.healMap.value_or(""), session.healX, session.healY};
    if (dug->warp) to = *dug->warp;
    there.warp->startEscapeRope(to.map, to.x.value_or(0), to.y.value_or(0), [&there](std::string_view map, int x, int y) {
      there.travel->respawnAtHeal({.fieldMove = true, .map = std::string(map), .cell = Cell{x, y}});
    });
  });
}

void strength(Field& field, const Move& move) {
  field.lock();
  playCutIn(field, move, [&field, move] {
    // Set before the message, so the move already works when the text is closed.
    if (move->flag) field.game.flags.setFlag(Value(field.game.session), *move->flag, true);
    if (move->text.empty()) return field.unlock();
    field.say(move->text, [&field] { field.unlock(); });
  });
}

// The music starts before the cut-in, which is why the cry is told not to lower it. The lock is
// held until the player sits on the water.
void surf(Field& field, const Move& move) {
  field.lock();
  if (field.game.audio) field.game.audio->startSurfMusic();
  playCutIn(field, move, [&field] { field.player->startSurfing([&field] { field.unlock(); }); }, {.noDuck = true});
}

// Shows its own text after locking, unlike the moves that runFieldMove announces, and then plays
// the cut-in without a pose. Without text the ride begins at once; this code does not release the
// lock afterwards.
void waterfall(Field& field, const Move& move) {
  field.lock();
  Done ride = [&field, move] { playCutIn(field, move, [&field] { field.travel->rideWaterfall(); }, {.pose = false}); };
  if (move->text.empty()) return ride();
  field.say(move->text, std::move(ride));
}

// The profile decides how the light comes on. Without a script label the built-in effect runs and
// unlocks at its end; with one, the script has to exist and start, and each failure is thrown with
// its own message instead of falling back to the effect.
void flash(Field& field, const Move& move) {
  field.lock();
  playCutIn(field, move, [&field, move] {
    Game& game = field.game;
    playEffect(field, move);
    if (move->flag) game.flags.setFlag(Value(game.session), *move->flag, true);
    const std::string label(game.profile().field.flashScript);
    if (label.empty()) return field.effects->startFlash([&field] { field.unlock(); });
    if (!game.space) throw std::runtime_error("Flash requires the field script VM");
    const std::string key = game.space->scriptKey(label);
    if (key.empty()) throw std::runtime_error("ROM Flash script is not in the script cache: " + label);
    if (!game.space->startScript(key)) throw std::runtime_error("ROM Flash script could not start: " + label);
    game.space->vm.ctx.fieldControlsLocked = true;  // the script releases the player
  });
}

// Runs on the far side of the map change. The player is placed and hidden before the fade begins,
// so that the arrival animation is the first thing to show them. `fieldCallback` stays set until
// that animation ends and the field is released.
void arriveByTeleport(Field& field, const Move& move, Fade::Mode in) {
  field.fieldCallback = true;
  Travel::Respawn back{.fieldMove = true};
  if (move->warp) {
    back.map = move->warp->map;
    // The cell is used only when both coordinates are known; half a position is left out.
    if (move->warp->x && move->warp->y) back.cell = Cell{*move->warp->x, *move->warp->y};
  }
  field.travel->respawnAtHeal(back);
  field.player->setVisible(false);
  field.lock();
  if (field.game.fade) field.game.fade->begin(in);
  field.effects->startTeleportIn([&field] {
    field.fieldCallback = false;
    field.warp->releaseField();
  });
}

void teleport(Field& field, const Move& move) {
  field.lock();
  playCutIn(field, move, [&field, move] {
    playEffect(field, move);
    field.effects->startTeleportOut([&field, move] {
      const std::string map = move->warp ? move->warp->map : field.session().healMap.value_or("");
      // Asked before the map changes, because the way out and the way in belong to the same
      // journey; the second half is carried along to the arrival.
      const Warp::FadeModes modes = field.warp->fadeModes(map);
      Done arrive = [&field, move, map, modes] {
        field.warp->mapTransition(map, [&field, move, modes] { arriveByTeleport(field, move, modes.in); });
      };
      // Without a fade, or when it does not begin, the journey goes on directly, or the player
      // would stay locked after vanishing. `arrive` is passed without a move so that it is still
      // usable for this call.
      if (!field.game.fade || !field.game.fade->begin(modes.out, 1, arrive)) arrive();
    });
  });
}

// The lock is not released here: finishSweetScent() takes over with the result once the effect
// ends.
void sweetScent(Field& field, const Move& move) {
  field.lock();
  playCutIn(field, move, [&field, move] {
    playEffect(field, move);
    field.effects->startSweetScent([&field, move] { field.finishSweetScent(*move); });
  });
}

// Ties the name in a result to the function that carries it out. An empty `questLog` means that
// the move is not logged.
struct Action {
  std::string_view name;
  void (*run)(Field& field, const Move& move);
  std::string_view questLog = {};
};
// Several names may share one function. runFieldMove also compares these functions to find the
// moves that are announced first, so a new name for an old function inherits that.
constexpr Action ACTIONS[] = {{"cut_tree", cutTree, "UsedCut"},
                              {"cut_grass", cutGrass, "UsedCut"},
                              {"dive", useDive},
                              {"dotted_hole", cutDoor},
                              {"valley_door", cutDoor},
                              {"fly", fly},
                              {"braille_dunlow_strength", golemChamber},
                              {"braille_dunlow_fly", golemChamber},
                              {"braille_rock_golem", golemChamber},
                              {"braille_steel_golem", golemChamber},
                              {"rock_smash", smashRock, "UsedRockSmash"},
                              {"strength", strength, "UsedStrength"},
                              {"surf", surf, "UsedSurf"},
                              {"waterfall", waterfall},
                              {"flash", flash, "UsedFlash"},
                              {"dig", dig, "UsedDigInLocation"},
                              {"braille_dunlow_dig", dig},
                              {"teleport", teleport, "UsedTeleportToLocation"},
                              {"sweet_scent", sweetScent, "UsedSweetScent"}};

void noteInQuestLog(Game& game, const Action& action, const FieldMoveResult& result) {
  if (action.questLog.empty() || !FieldModules::enabled("questLog", game.profile())) return;
  const bool home = action.name == "teleport";  // teleporting is logged with its destination
  const std::string map = home ? game.session->healMap.value_or("") : game.session->map;
  const Value arguments[] = {FieldMoves::dezName(game, result.dez), game.small.questLog->location(map)};
  game.small.questLog->event(*game.session, action.questLog, arguments);
}

}  // namespace

// An action that is not in the table is ignored without a message. For cutting a tree, smashing a
// rock and surfing, the text is shown first and the same move then runs again without it, so
// nothing is logged or locked until the text is closed.
void Field::runFieldMove(const FieldMoveResult& result) {
  const auto* action = std::ranges::find(ACTIONS, std::string_view(result.action), &Action::name);
  if (action == std::end(ACTIONS)) return;
  const bool announced = action->run == cutTree || action->run == smashRock || action->run == surf;
  if (announced && !result.text.empty()) {
    FieldMoveResult silent = result;
    // An empty text is what ends the repetition; without this the message would come back forever.
    silent.text.clear();
    return say(result.text, [this, silent = std::move(silent)] { runFieldMove(silent); });
  }
  // Logged before the move runs, while the session still names the map where it was used.
  if (game.session) noteInQuestLog(game, *action, result);
  // The callbacks run long after `result` may be gone, so they share this copy.
  action->run(*this, std::make_shared<const FieldMoveResult>(result));
}

// --- moves that scripts start

void Field::afterScript(std::function<void()> step) {
  static constexpr std::string_view MOVE = "move";  // a lock of its own: the script releases "default" before the move begins
  lock(MOVE);
  holdInput(true);
  game.tasks.spawn([this, step = std::move(step)] {
    if (scriptRunning()) return false;
    holdInput(false);
    step();
    // Released after the step, since the move takes its own lock inside it. The other order would
    // leave the field free for a moment in between.
    unlock(MOVE);
    return true;
  });
}

// Lets scripts start Surf and Waterfall as field effects. The results made here carry no text, so
// the move goes straight to its cut-in once the script has ended.
void Field::installFieldMoveEffects() {
  for (const auto& [name, action] : {std::pair("FLDEFF_USE_SURF", "surf"), {"FLDEFF_USE_WATERFALL", "waterfall"}})
    effects->HANDLERS.emplace(name, [this, action = std::string(action)] {
      const int slot = effects->fieldEffectArgument(0);  // the party slot, from 0
      // Party places count from 1 here, so slot 0 asks for place 1. If no creature is there, the
      // handler still answers true and nothing is started.
      const Ref<Creature> dez = session().party ? Creature::at(*session().party, slot + 1, game.kivvet) : nullptr;
      if (dez) afterScript([this, action, dez] { runFieldMove({.ok = true, .action = action, .dez = dez}); });
      return true;
    });
}

// Called at the end of cutDoor's animation. The door's metatile and flag are both set before the
// lock is released, so the player cannot walk up to a half-opened door.
bool Field::openDottedHoleDoor() {
  const FieldMoves::ValleyDoor& door = FieldMoves::VALLEY_DOOR;
  travel->setMetatile(door.doorX, door.doorY, door.doorOpen, false);
  if (game.audio) game.audio->playSe("SE_BANG");
  game.flags.setFlag(Value(game.session), door.flag, true);
  unlock();
  return true;
}

}  // namespace gen3
