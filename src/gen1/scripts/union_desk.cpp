// The desk above the healing centres: who may go into the union room, the gate in between, and the stairs back down. The room itself
// belongs to online play: the screen "UnionRoom".
#include "core/ids/gen1_flags.hpp"
#include "core/ids/gen1_lines.hpp"
#include "core/ids/gen1_maps.hpp"
#include "core/ids/gen1_objects.hpp"
#include "core/ids/gen1_sounds.hpp"
#include "core/union_centers.hpp"
#include "gen1/scripts/story.hpp"

namespace gen1 {
namespace {

using core::UnionCenters;

// Its operations: "isOpen" tells whether other players can be met there; "enter" is called with the overworld when the player arrives. It
// is opened with the text and the object that the player talks to.
constexpr std::string_view ONLINE = "UnionRoom";

// Takes the first result of the call, so the screen's operation has to return a value that can be
// read as true or false.
bool isOpen(Game& game) { return game.screens.call(game, ONLINE, "isOpen", {})[0].truthy(); }

// --- the gate

Value gateOpen(Game& game) { return game.dataset["maps"][maps::KIVCENTER_2F]["gateOpen"]; }
// The block numbers come from the map's data, which a constexpr row can't hold. The rows therefore
// carry these functions, which get the game when they are called.
Value gateClosed(Game& game) { return game.dataset["maps"][maps::KIVCENTER_2F]["gateClosed"]; }

constexpr core::Cell GATE = UnionCenters::GATE, ENTRY = UnionCenters::ENTRY, STAIRS = UnionCenters::STAIRS;
// The gate's block is exchanged before the player is moved, since his way up leads through it. The
// warp comes last and puts him on ENTRY in the room, facing up.
constexpr ScriptRow WALK_INTO_UNION[] = {
    {"replace_block", GATE.x, GATE.y, gateOpen},
    {"play_sound", sounds::Switch},
    {"wait", 20},
    {"move_player", "left", 1},
    {"move_player", "up", 3},
    {"warp", maps::UNION_ROOM, ENTRY.x, ENTRY.y, "up"},
};
// Counterpart of the walk in. The player passes the gate first and only then does it close behind
// him. He and the receptionist turn to each other for the farewell, after which she faces down
// again.
constexpr ScriptRow WALK_OUT[] = {
    {"move_player", "down", 3},
    {"replace_block", GATE.x, GATE.y, gateClosed},
    {"play_sound", sounds::Switch},
    {"face_player_dir", "right"},
    {"face_object", UnionCenters::RECEPTIONIST, "left"},
    {"show_text", lines::CableClubNPCPleaseComeAgain},
    {"face_object", UnionCenters::RECEPTIONIST, "down"},
};

// --- the desk

constexpr std::string_view MODS = "Your mods change\nthe rules.\fPlease switch them\noff to go in.",
                           WELCOME =
                               "Welcome to the\nUNION ROOM.\fTrainers from\nevery generation\vgather here.\fWould you like\nto go in?",
                           ENJOY = "Right this way.\nEnjoy yourself!", NEED_TWO = "You need two or\nmore KIVVET in\vyour party to\vgo in.";

// The list counts from 1 and ends at the first entry that is not a table, so an empty list means
// unchanged rules. A single running mod marked as gameplay is enough for true.
bool rulesChanged(const Game& game) {
  const Value running = game.modStatus["loaded"];
  for (int i = 1; running[i].isTable(); ++i)
    if (running[i]["gameplay"].truthy()) return true;
  return false;
}

// The checks run from the cheapest to the one with an effect: mods, the player's wish, party size,
// then saving. A player who would be turned away is thus never asked to save.
bool admitted(Scene& scene) {
  Game& game = scene.game;
  if (rulesChanged(game)) {
    scene.say(MODS);
    return false;
  }
  if (!scene.ask(WELCOME)) return false;
  if (game.save->child("party").length() < 2) {
    scene.say(NEED_TWO);
    return false;
  }
  // Declining to save and a save that fails have the same result: without a written save nobody
  // goes in.
  if (!scene.ask(lines::WouldYouLikeToSave) || !game.writeSave()) return false;
  // Options and sound are set ahead of the line, because they apply to the next box that opens.
  scene.nextBox.options = table({{"auto", true}});
  scene.nextBox.sound = sounds::Save;
  scene.say(lines::GameSaved);
  return true;
}

// The flag is tested first, so the online screen is not even asked before the player has it. A
// refusal inside admitted may already have shown its own reason; the farewell follows in each
// case.
void receptionist(Scene& scene) {
  if (!scene.has(flags::EVENT_GOT_KIVDEX) || !isOpen(scene.game)) return scene.say(lines::CableClubNPCMakingPreparations);
  if (!admitted(scene)) return scene.say(lines::CableClubNPCPleaseComeAgain);
  scene.say(ENJOY);
  scene.play(WALK_INTO_UNION);
}

// --- arriving on the upper floor

void arrive(Overworld& ow, const Arrival& from) {
  Game& game = ow.game;
  // Coming back from the room, the player appears behind the gate, so it has to be open before
  // WALK_OUT leads him down through it. The early return also leaves "unionOrigin" as it was, so
  // the stairs still know which centre he came from.
  if (from.map == maps::UNION_ROOM) {
    ow.replaceBlock(GATE.x, GATE.y, gateOpen(game).whole());
    return ow.queueScript(WALK_OUT);
  }
  // On any other arrival the gate must be shut. The block is replaced only if it differs from the
  // closed one.
  if (int closed = gateClosed(game).whole(); ow.map->blockAt(GATE.x, GATE.y) != closed) ow.replaceBlock(GATE.x, GATE.y, closed);
  // Zero means that the map he came from has no stairs to this floor, and then an origin recorded
  // earlier is kept. Otherwise the record holds all that goDown needs to send him back.
  if (int warp = UnionCenters::stairsOf(*game.data, from.map))
    game.save->set("unionOrigin", table({{"gen", 1},
                                         {"version", game.services.versions.get()},
                                         {"map", from.map},
                                         {"warp", warp},
                                         {"x", STAIRS.x},
                                         {"y", STAIRS.y},
                                         {"facing", "down"}}));
}

// Acts only on the cell of the stairs; any other step returns false and goes on as usual.
bool goDown(Overworld& ow, int x, int y) {
  if (STAIRS != core::Cell{x, y}) return false;
  const Value origin = ow.game.save->get("unionOrigin");
  // The origin is read before it is cleared. It serves one descent, and the next arrival by the
  // stairs writes a new one.
  ow.game.save->set("unionOrigin", {});
  // An origin of another generation gives 0, and so does having no origin at all, which leads to
  // the healing point below.
  const int warp = origin["gen"] == 1 ? UnionCenters::stairsOf(*ow.game.data, origin["map"].text()) : 0;
  // The warp is worked out again from the map and must equal the recorded one. A record that no
  // longer fits the map data sends the player to the last healing point instead of to a wrong
  // door.
  if (warp && origin["warp"] == warp)
    ow.takeWarp(table({{"x", x}, {"y", y}, {"destMap", origin["map"]}, {"destWarp", warp}}));
  else
    ow.warpToHealPoint();
  return true;
}

// --- the room

void enterRoom(Overworld& ow, const Arrival&) {
  // The screen gets the overworld itself as its single argument, not a copy of its state.
  const Value world = Ref<Object>(&ow);
  ow.game.screens.call(ow.game, ONLINE, "enter", std::span(&world, 1));
}

void attendant(Scene& scene) {
  // The warp leads to the cell behind the gate on the upper floor. There arrive sees that the
  // player comes from the room and queues WALK_OUT, so this function has nothing more to do.
  constexpr core::Cell BACK = UnionCenters::BEHIND_GATE;
  if (scene.ask("Leave the\nUNION ROOM?")) playCommand(scene, "warp", {maps::KIVCENTER_2F, BACK.x, BACK.y, "down"});
}
void board(Scene& scene) { scene.screen(ONLINE, {texts::TEXT_UNIONROOM_BOARD}); }
// Besides the text it passes the character being talked to, which the board has no need of.
void unionTrainer(Scene& scene) { scene.screen(ONLINE, {texts::TEXT_UNIONROOM_TRAINER, scene.npc}); }

constexpr TalkRow DESK_TALK[] = {{texts::TEXT_KIVCENTER2F_UNION, receptionist}},
                  ROOM_TALK[] = {{texts::TEXT_UNIONROOM_ATTENDANT, attendant},
                                 {texts::TEXT_UNIONROOM_BOARD, board},
                                 {texts::TEXT_UNIONROOM_TRAINER, unionTrainer}};
constexpr MapModule UNION_DESK_MAPS[] = {
    {.map = maps::KIVCENTER_2F, .talk = DESK_TALK, .onEnter = arrive, .onStep = goDown},
    {.map = maps::UNION_ROOM, .talk = ROOM_TALK, .onEnter = enterRoom},
};

}  // namespace

std::span<const MapModule> unionDeskMaps() { return UNION_DESK_MAPS; }

}  // namespace gen1
