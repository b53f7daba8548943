/*
 * Lets the player into the union room and out again. The desk adds the room's map and its one-row
 * scripts to the dataset if they are absent, notes the player's place in `unionOrigin`, saves,
 * warps and then tells the online screen. Those scripts lead back to `unionLeave` and `unionTalk`
 * through the table of specials. `unionLeave` warps to the noted place, and `leaveUnionRoom` puts
 * a save made in the room back there.
 */
#include "gen2/scripts/union_desk.hpp"

#include "core/union_centers.hpp"

namespace gen2 {

constexpr std::string_view ONLINE = "UnionRoom", ATTENDANT = "union.attendant", BOARD = "union.board", TRAINER = "union.trainer";

// The room of generation 1, with this centre's blocks and attendant.
static bool buildUnionRoom(ScriptRun& s) {
  Table& maps = s.game.data->child("gen2Maps");
  // A room that exists is used again, with the landmark and the attendant's sprite of the centre
  // where it was built.
  if (maps.has(UNION_ROOM)) return true;
  const Value here = s.world.map->def;
  const Ref<Table> room = core::UnionCenters::room(Ref<Table>(&maps), s.game.data->get("gen2Tilesets"), s.world.map->id);
  // Nothing has been added to the maps or scripts yet, so a failure here leaves no half-built
  // room.
  if (!room) return false;
  for (const char* field : {"environment", "landmark"}) room->set(field, here[field]);
  room->child("signs").append(table({{"x", 9}, {"y", 1}, {"script", BOARD}}));
  room->child("objects").append(table({{"name", "UNION_ATTENDANT"},
                                       {"sprite", s.npc ? s.npc->def->get("sprite") : Value()},
                                       {"x", 7},
                                       {"y", 13},
                                       {"facing", "right"},
                                       {"move", "stay"},
                                       {"script", ATTENDANT}}));
  maps.set(UNION_ROOM, room);
  Table& scripts = s.game.data->child("gen2Scripts");
  scripts.set(ATTENDANT, list({list({"special", "union_leave"})}));
  for (std::string_view talk : {BOARD, TRAINER}) scripts.set(talk, list({list({"special", "union_talk"})}));
  return true;
}

void unionDesk(ScriptRun& s, Args) {
  const core::Strings& strings = s.game.strings;
  const std::string bye = strings("Please come again!");
  // The order matters: the room is built only if the screen says that it is open.
  if (!s.game.screens.call(s.game, ONLINE, "isOpen", {})[0].truthy() || !buildUnionRoom(s))
    return s.say(strings("The UNION ROOM is\nnot open yet.\fPlease come again!"));
  if (!s.ask(strings("Welcome to the\nUNION ROOM.\fWould you like\nto go in?"))) return s.say(bye);
  if (s.game.save->child("party").length() < 2) return s.say(strings("You need two or\nmore KIVVET in\vyour party to\vgo in."));
  const Actor& player = *s.world.player;
  // Written before saving, so that the saved game knows the way back. If saving fails, the player
  // does not go in.
  s.game.save->set("unionOrigin", table({{"map", s.world.map->id}, {"x", player.cellX}, {"y", player.cellY}, {"facing", player.facing}}));
  if (!s.game.writeSave()) return s.say(bye);
  constexpr core::Cell ENTRY = core::UnionCenters::ENTRY;
  // Waits for the arrival, so that the screen's "enter" gets a world already on the room's map.
  s.await([&](auto done) { s.world.warpTo(UNION_ROOM, ENTRY.x, ENTRY.y, "up", std::move(done)); });
  const Value world = Ref<Object>(&s.world);
  s.game.screens.call(s.game, ONLINE, "enter", std::span(&world, 1));
}

void unionLeave(ScriptRun& s, Args) {
  if (!s.ask(s.game.strings("Leave the\nUNION ROOM?"))) return;
  const Value origin = s.game.save->get("unionOrigin");
  s.await([&](auto done) {
    // If the noted map is not in the dataset, the player goes to the centre of the last healing
    // instead.
    if (s.game.data->get("gen2Maps")[origin["map"].text()].isNone()) return s.world.warpToKivvetCenter(std::move(done));
    s.world.warpTo(origin["map"].text(), origin["x"].whole(), origin["y"].whole(), "down", std::move(done));
  });
}

void unionTalk(ScriptRun& s, Args) { s.screen(ONLINE, table({{"who", s.npc ? Value(s.npc->name()) : Value()}}), {"onDone"}); }

void leaveUnionRoom(Table& save) {
  if (!(save.get("position")["map"] == UNION_ROOM)) return;
  const Value origin = save.get("unionOrigin").isTable() ? save.get("unionOrigin") : save.get("lastHeal");
  // A copy, so that later changes of the position do not alter `unionOrigin` or `lastHeal`.
  save.set("position", deepCopy(origin));
  save.child("player").set("map", origin["map"]);
}

}  // namespace gen2
