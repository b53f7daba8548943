// The league's four rooms: there is no way back, and each exit opens when its keeper is beaten.
#include "core/ids/gen1_flags.hpp"
#include "core/ids/gen1_lines.hpp"
#include "core/ids/gen1_maps.hpp"
#include "core/ids/gen1_objects.hpp"
#include "core/ids/gen1_sounds.hpp"
#include "gen1/scripts/story.hpp"

namespace gen1 {
namespace {

// The flag in beaten picks the exit's block in setExit; the one in walkedIn limits the walk into
// the room to the first entry.
struct Room {
  std::string_view map, beaten, walkedIn;
  int closed, open;  // the block above the exit
  std::string_view dontRun, afterBattle;
};
constexpr Room ROOMS[] = {
    {maps::ELITE1S_ROOM, flags::EVENT_BEAT_ELITE1S_ROOM_TRAINER_0, flags::EVENT_AUTOWALKED_INTO_ELITE1S_ROOM, 0x24, 0x05,
     lines::Elite1sRoomElite1DontRunAway, lines::Elite1sRoomElite1AfterBattle},
    {maps::ELITE2S_ROOM, flags::EVENT_BEAT_ELITE2S_ROOM_TRAINER_0, flags::EVENT_AUTOWALKED_INTO_ELITE2S_ROOM, 0x24, 0x05,
     lines::Elite2sRoomElite2DontRunAway, lines::Elite2sRoomElite2AfterBattle},
    {maps::ELITE3S_ROOM, flags::EVENT_BEAT_ELITE3S_ROOM_TRAINER_0, flags::EVENT_AUTOWALKED_INTO_ELITE3S_ROOM, 0x3B, 0x0E,
     lines::Elite3sRoomElite3DontRunAway, lines::Elite3sRoomElite3AfterBattle},
};

// Valid only on a map listed in ROOMS, since the search result is dereferenced without a test. The
// fourth room has no row and uses functions of its own.
const Room& roomOf(const Overworld& ow) {
  return *std::find_if(std::begin(ROOMS), std::end(ROOMS), [&](const Room& room) { return room.map == ow.map->id; });
}

// Reads the flag anew at each call, so it serves both on entering and right after the battle.
void setExit(Overworld& ow) {
  const Room& room = roomOf(ow);
  ow.replaceBlock(2, 0, hasFlag(ow, room.beaten) ? room.open : room.closed);
}

constexpr ScriptRow WALK_INTO_ROOM[] = {{"move_player", "up", 6}};

// Covers the two columns at the entrance. From (4, 10) the step up leads to (4, 9), outside the
// guarded rows. The walk into the room passes these cells as well, so a running script must not be
// interrupted.
bool retreat(Overworld& ow, int x, int y) {
  if (y < 10 || (x != 4 && x != 5) || ow.runner->isRunning()) return false;
  ow.runner->run([text = roomOf(ow).dontRun](Scene& scene) {
    scene.say(text);
    playCommand(scene, "move_player", {"up", 1});
  });
  return true;
}

void sayAfterBattle(Scene& scene, std::string_view text) {  // not every cartridge has this text
  if (scene.game.dataset["text"][text].isText()) scene.say(text);
}

// The exit has to be set again after the battle, because enterLeagueRoom did so while the keeper
// was unbeaten. The text is captured by value, since the callback runs only when the battle is
// over.
void roomKeeper(Scene& scene) {
  if (!scene.npc) return;
  std::string_view text = roomOf(scene.ow).afterBattle;
  if (scene.ow.trainerDefeated(*scene.npc)) return sayAfterBattle(scene, text);
  engage(scene, scene.npc, {}, [text](Scene& after) {
    sayAfterBattle(after, text);
    setExit(after.ow);
  });
}

// --- the fourth room

constexpr core::Cell FOURTH_STAIRS{24, 16};

void setDoorway(Overworld& ow) {
  bool locked = hasFlag(ow, flags::EVENT_ELITE4S_ROOM_LOCK_DOOR);
  ow.replaceBlock(2, 6, locked ? 0x72 : 0x31);
  ow.replaceBlock(3, 6, locked ? 0x73 : 0x32);
}

// The flag is set before setDoorway, which reads it to choose the blocks. The early return keeps
// the sound from playing again at each step in the doorway.
void lockDoorway(Overworld& ow) {
  if (hasFlag(ow, flags::EVENT_ELITE4S_ROOM_LOCK_DOOR)) return;
  setFlag(ow, flags::EVENT_ELITE4S_ROOM_LOCK_DOOR);
  render::Theme::of(ow.game).play(sounds::Go_Inside);
  setDoorway(ow);
}

bool inDoorway(int x, int y) { return y == 11 && (x == 5 || x == 6); }

// Both callers start it at the stairs, (24, 16). The shorter way gives x = 24 - 6 - 12 = 6 and y =
// 16 + 7 - 12 = 11, a cell that inDoorway accepts, so the door shuts at once.
void walkIntoFourth(Scene& scene) {
  const Ref<Actor>& player = scene.ow.player;
  walk(scene, player, isVessik(scene.game) ? "left 6 down 7 left 12 up 13" : "left 6 down 7 left 12 up 12");
  if (inDoorway(player->cellX, player->cellY)) lockDoorway(scene.ow);
}

// The doorway is set on each entry from the saved flag. The walk is queued, not run directly, and
// only for a player who arrives on the stairs while the league's last member is unbeaten.
void enterFourth(Overworld& ow, const Arrival&) {
  setDoorway(ow);
  if (!hasFlag(ow, flags::EVENT_BEAT_ELITE4) && core::Cell{ow.player->cellX, ow.player->cellY} == FOURTH_STAIRS)
    ow.queueScript(walkIntoFourth);
}

bool stepInFourth(Overworld& ow, int x, int y) {
  if (hasFlag(ow, flags::EVENT_BEAT_ELITE4) || ow.runner->isRunning()) return false;
  // Stepping on one of these two cells before the member starts the battle without a talk. He is
  // passed in as the scene's npc, which engage needs.
  if ((x == 5 && y == 1) || (x == 6 && y == 2)) {
    Ref<Actor> member = ow.npcByName(objects::ELITE4SROOM_ELITE4);
    if (!member || ow.trainerDefeated(*member)) return false;
    ow.runner->run(
        [](Scene& scene) {
          engage(scene, scene.npc, {}, [](Scene& after) { sayAfterBattle(after, lines::Elite4sRoomElite4AfterBattle); });
        },
        {.npc = member});
    return true;
  }
  // Locking doesn't use up the step: the function goes on and answers true only for the stairs.
  if (inDoorway(x, y)) lockDoorway(ow);
  if (core::Cell{x, y} != FOURTH_STAIRS) return false;
  ow.runner->run(walkIntoFourth);
  return true;
}

constexpr TalkRow TALK_1[] = {{texts::TEXT_ELITE1SROOM_ELITE1, roomKeeper}}, TALK_2[] = {{texts::TEXT_ELITE2SROOM_ELITE2, roomKeeper}},
                  TALK_3[] = {{texts::TEXT_ELITE3SROOM_ELITE3, roomKeeper}};
constexpr MapModule LEAGUE_ROOM_MAPS[] = {
    {.map = maps::ELITE1S_ROOM, .talk = TALK_1, .onEnter = enterLeagueRoom, .onStep = retreat},
    {.map = maps::ELITE2S_ROOM, .talk = TALK_2, .onEnter = enterLeagueRoom, .onStep = retreat},
    {.map = maps::ELITE3S_ROOM, .talk = TALK_3, .onEnter = enterLeagueRoom, .onStep = retreat},
    {.map = maps::ELITE4S_ROOM, .onEnter = enterFourth, .onStep = stepInFourth},
};

}  // namespace

// The exit is set on every entry, before the early return. The walk needs a first entry at y 10 or
// more, the entrance's side; arriving elsewhere leaves the flag unset, so the walk can still come
// later.
void enterLeagueRoom(Overworld& ow, const Arrival&) {
  setExit(ow);
  std::string_view walkedIn = roomOf(ow).walkedIn;
  if (hasFlag(ow, walkedIn) || ow.player->cellY < 10) return;
  setFlag(ow, walkedIn);
  ow.queueScript(WALK_INTO_ROOM);
}

std::span<const MapModule> leagueRoomMaps() { return LEAGUE_ROOM_MAPS; }

}  // namespace gen1
