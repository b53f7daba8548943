// Commands that move people, change the map's cells and weather, and warp the player.
#include "gen3/scripts/commands.hpp"
#include "gen3/scripts/movement.hpp"
#include "gen3/session/cells.hpp"
#include "gen3/video/fade.hpp"

namespace gen3 {

// --- people

static std::vector<MovementAction> trackOf(const Call& c, const Value& movement) {
  // A table operand holds the steps itself; anything else is a key into the bundle's `movements`.
  // If the bundle has no such table, the operand stays as it is and ends in the warning below.
  const Value movements = c.space.ensureBundle().get("movements");
  const Value steps = movement.isTable() || !movements.isTable() ? movement : movements.table()->get(movement);
  std::vector<MovementAction> track;
  if (!steps.isTable()) {
    c.space.warnOnce("%s: there is no movement %s", c.run.pc.key, toText(movement));
    return track;
  }
  for (const auto& [place, step] : *steps.table()) {
    // Text can fail to decode and then gives no action; a number goes through `decode`, which
    // falls back to a delay by itself.
    const auto action = step.isText() ? Movement::read(step.text()) : std::optional(Movement::decode(c.game, step.whole(-1)));
    if (!action) c.space.warnOnce("%s: nobody knows how to %s", c.run.pc.key, toText(step));
    // An unknown step becomes a delay instead of being dropped, so the track keeps its number of
    // steps and is never empty because of it.
    track.push_back(action.value_or(MovementAction{.kind = "delay"}));
  }
  return track;
}

static void move(const Call& c) {
  const Value who = c.object(1);
  std::vector<MovementAction> track = trackOf(c, c.raw(2));
  // Set before the check for an empty track, so a `wait_move` without operand means this person
  // even when there was nothing to do.
  c.vm.lastMoved = who;
  if (track.empty()) return;
  const std::string name = toText(who);
  // Counts the running tracks of each person, and must do so before the start, as the callback
  // counts down. With two tracks for one person the count is 2; the first to end leaves 1, and
  // only the second removes the entry and lets `wait_move` go on.
  ++(*c.vm.tracks)[name];
  c.field().startTrack(who, track, [tracks = c.vm.tracks, name] {
    if (--(*tracks)[name] <= 0) tracks->erase(name);
  });
}

static void waitForMove(const Call& c) {
  // No operand, or 0, means the person whom `move` named last.
  const Value named = c.raw(1).isNone() || c.raw(1) == 0 ? c.vm.lastMoved : c.object(1);
  // An entry exists only while a track is running, so the wait ends at once for somebody who isn't
  // moving.
  c.wait([tracks = c.vm.tracks, name = toText(named)] { return !tracks->contains(name); });
}

static void face(const Call& c) {
  const Value who = c.object(1);
  // A track of one step with an empty callback. It isn't counted in `tracks`, so `wait_move`
  // doesn't wait for it.
  c.field().startTrack(who, {{.kind = "face", .dir = c.way(2)}}, [] {});
}

static void setObjectVisible(const Call& c, bool visible) {
  constexpr int AVATAR = 255;
  const Value who = c.object(1);
  // The player isn't looked up among the objects but has a switch of its own in the field. An
  // object that `find` doesn't know is left alone.
  if (who == AVATAR) return c.field().setVisible(visible);
  if (ObjectEvent* object = c.field().find(who)) object->invisible = !visible;
}

std::span<const Command> Commands::people() {
  static constexpr Command ROWS[] = {
      {"move", move},
      {"wait_move", waitForMove, true},
      {"face_object", face},
      {"add_object", [](const Call& c) { c.field().addObject(c.object(1)); }},
      {"remove_object", [](const Call& c) { c.field().removeObject(c.object(1)); }},
      {"show_object", [](const Call& c) { setObjectVisible(c, true); }},
      {"hide_object", [](const Call& c) { setObjectVisible(c, false); }},
      {"place_npc", [](const Call& c) { c.field().setObjectXY(c.object(1), c.number(2), c.number(3)); }},
      {"keep_object", [](const Call& c) { c.field().copyObjectXYToPerm(c.object(1)); }},
      {"object_type", [](const Call& c) { c.field().setObjectType(c.object(1), c.number(2)); }},
  };
  return ROWS;
}

// --- warps and the map

struct Place {
  std::string map;
  // An `index` of 0xFF means that no warp is named and the cell `x`, `y` counts.
  int index, x, y;
};

// Reads the operands {map, warp number, x, y}. An existing warp takes precedence over the cell. The map is a name or {`group`, `num`}.
static Place placeAt(const Call& c, int operand) {
  const Game& game = c.game;
  // A missing warp number becomes 0xFF, so the operands for the cell are used.
  Place place{.index = c.number(operand + 1, 0xFF), .x = c.number(operand + 2), .y = c.number(operand + 3)};
  const Value map = c.raw(operand);
  place.map = map.isTable() ? game.catalog.mapIdFor(map["group"].whole(), map["num"].whole()) : game.catalog.resolve(c.word(operand));
  const Value maps = game.data ? game.data->get("maps") : Value();
  // Scripts number warps from 0 and the table from 1, so warp 0 is entry 1. If the map or the
  // entry doesn't exist, the cell from the operands stays.
  if (const auto* def = maps[place.map].as<MapDef>(); def && def->warps && place.index != 0xFF)
    if (const Value way = def->warps->get(place.index + 1); way.isTable()) {
      place.x = way["x"].whole();
      place.y = way["y"].whole();
    }
  return place;
}

// The script ends when the player has arrived, or at once if there is no such map.
static void warp(const Call& c) {
  const Place to = placeAt(c, 1);
  const std::string_view kind = c.word(5);
  FieldPort& field = c.field();
  const PlayerState& avatar = *c.game.player;
  if (kind == "hole") {
    field.startFall(to.map, to.x, to.y);
  } else if (kind == "teleport" || kind == "spin") {
    field.startTeleport(to.map, to.x, to.y);
  } else {
    WarpOptions options;
    options.door = kind == "door";
    // For a door the cell is the one the player faces, since the player stands in front of it;
    // otherwise it is the player's own cell.
    const Cell at = Cell{avatar.cellX, avatar.cellY} + (options.door ? deltaOf(avatar.facing) : Cell{});
    options.doorX = at.x;
    options.doorY = at.y;
    field.request(to.map, to.x, to.y, avatar.facing, options);
  }
  // Never returns true: once the warp is no longer busy, `leave` ends the script, so the commands
  // after `warp` don't run. If the field didn't start the warp, that happens at the first poll.
  c.wait([&run = c.run, &field] {
    if (!field.warpBusy()) ScriptVm::leave(run);
    return false;
  });
}

static void setWarp(const Call& c) {
  if (!c.game.session) return;
  // Operand 1 is the kind, so the place starts at operand 2, one later than in `warp`.
  const Place to = placeAt(c, 2);
  const std::string_view kind = c.word(1);
  Gen3Session& session = *c.game.session;
  // Keeps the warp number next to the cell that `placeAt` found for it. Only the kind `heal`
  // leaves this table aside and passes on just the map and the cell. An unknown kind changes
  // nothing.
  const Ref<Table> place = table({{"map", to.map}, {"warpId", to.index}, {"x", to.x}, {"y", to.y}});
  if (kind == "dynamic")
    session.dynamicWarp = place;
  else if (kind == "dive")
    session.diveWarp = place;
  else if (kind == "escape")
    session.escapeWarp = place;
  else if (kind == "heal")
    c.field().setHealPoint(to.map, to.x, to.y);
}

static void fade(const Call& c) {
  Fade* fade = c.game.fade;
  const int mode = c.number(1);
  // The range must be checked before the number is cast to `Fade::Mode` below.
  if (!fade || mode < Fade::FROM_BLACK || mode > Fade::TO_WHITE) return;
  c.vm.noteFade(mode);
  // Tries `begin` at each poll until it succeeds, and only then watches for the end. Without
  // `began`, the wait could take the end of the other fade for its own, or start its fade again
  // and again.
  c.wait([fade, mode, speed = c.number(2, 1), began = false]() mutable {  // `begin` fails while another fade runs
    if (!began) {
      (began = fade->begin(Fade::Mode(mode), speed));
      return false;
    }
    return !fade->isActive();
  });
}

static void animateFlash(const Call& c) {
  constexpr int LONGEST = 400;  // steps from the narrowest circle to full light, a pixel in two; then the effect must have been dropped
  FieldPort& field = c.field();
  const int level = c.number(1);
  field.animateFlashLevel(field.getFlashLevel(), level);
  // `steps` counts only the polls at which the level isn't reached yet; poll 401 gives up, so the
  // script can't hang on an effect that is gone.
  c.wait([&field, level, steps = 0]() mutable { return field.getFlashLevel() == level || ++steps > LONGEST; });
}

static void waitForEffect(const Call& c) {
  // Shared between the field's callback and the script's wait, so either may outlive the other.
  auto over = std::make_shared<bool>(false);
  c.field().waitFieldEffect(c.number(1), [over] { *over = true; });
  c.wait([over] { return *over; });
}

std::span<const Command> Commands::places() {
  // `wait` counts down before it compares: 3 goes to 2, 1, 0 and ends at the third poll, while 1,
  // 0 and negative numbers end at the first. `apply_weather` without operand takes the session's
  // weather, or the field's present one if there is no session.
  static constexpr Command ROWS[] = {
      {"set_metatile", [](const Call& c) { c.field().setMetatile(c.number(1), c.number(2), c.number(3), c.number(4) != 0); }},
      {"redraw_map", [](const Call&) {}},  // not needed: the view follows every change of a cell
      {"opendoor", [](const Call& c) { c.field().openDoor(c.number(1), c.number(2)); }},
      {"closedoor", [](const Call& c) { c.field().closeDoor(c.number(1), c.number(2)); }},
      {"waitdooranim", [](const Call& c) { c.wait([&field = c.field()] { return !field.doorBusy(); }); }, true},
      {"warp", warp, true},
      {"set_warp", setWarp},
      {"set_respawn", [](const Call& c) { c.field().setRespawn(c.number(1)); }},
      {"set_weather", [](const Call& c) { c.field().setWeather(c.number(1)); }},
      {"apply_weather",  // applies the weather that `set_weather` has set
       [](const Call& c) { c.field().applyWeather(c.number(1, c.game.session ? c.game.session->weather : c.field().weather())); }},
      {"flash_level", [](const Call& c) { c.field().setFlashLevel(c.number(1)); }},
      {"animate_flash", animateFlash, true},
      {"step_callback", [](const Call& c) { c.space.setStepCallback(c.word(1)); }},
      {"effect_arg", [](const Call& c) { c.field().setFieldEffectArgument(c.number(1), c.number(2)); }},
      {"effect", [](const Call& c) { c.field().doFieldEffect(c.number(1)); }},
      {"wait_effect", waitForEffect, true},
      {"fade", fade, true},
      {"wait", [](const Call& c) { c.wait([left = c.number(1)]() mutable { return --left <= 0; }); }, true},
  };
  return ROWS;
}

}  // namespace gen3
