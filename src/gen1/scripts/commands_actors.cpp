/*
 * Turns, moves, shows and hides people and objects on behalf of scripts. Rows name their target by
 * index or as "player", and a target that is not there makes the command do nothing. Movements
 * that take time hand a Done callback to the overworld through scene.await, and the next row waits
 * for it. Visibility is written to the save first and then applied to the loaded map.
 */
#include "gen1/scripts/commands.hpp"
#include "gen1/scripts/route.hpp"

namespace gen1 {

// The save is written for any map, but the live object changes only if its map is the one loaded
// now.
void showObject(Overworld& ow, std::string_view map, std::string_view object, bool shown) {
  ow.game.save->child("objectToggles").child(map).set(object, shown);
  if (ow.map && ow.map->id == map) ow.objectToggled(object, shown);
}

void faceObject(Overworld& ow, int index, std::string_view direction) {
  if (Ref<Actor> object = ow.npcByIndex(index)) object->facing = direction;
}

static constexpr int SHIP_BOW = 5, SHIP_LENGTH = 4;

// Each call shifts the ship by one block, starting from what the previous call left, so a gradual
// departure must count 1, 2, 3, 4 without gaps. With `blocks` 2, block 8 takes 7 and 7 takes 6,
// then 5 and 6 turn to water. With 4 nothing is shifted and all four become water.
void clearShip(Map& dock, int blocks) {
  static constexpr std::pair<int, int> WATER[] = {{1, 1}, {2, 13}};  // the row of blocks, and its block of water
  for (auto [by, water] : WATER) {
    // Copies from the right end leftwards; the other way round, each block would be overwritten
    // before it was copied.
    if (blocks < SHIP_LENGTH)
      for (int bx = SHIP_BOW + SHIP_LENGTH - 1; bx >= SHIP_BOW + blocks; --bx) dock.setBlock(bx, by, dock.blockAt(bx - 1, by));
    for (int bx = SHIP_BOW; bx < SHIP_BOW + std::min(blocks, SHIP_LENGTH); ++bx) dock.setBlock(bx, by, water);
  }
  dock.renderer->rebuild();
}

namespace {

constexpr int EMOTE_STEPS = 60;

// May return null, so callers check before they use it.
Ref<Actor> namedActor(const Scene& scene, const Value& which) {
  return which == "player" ? scene.ow.player : scene.ow.npcByIndex(which.whole());
}

void face(Scene& scene, Args a) {
  Ref<Actor> object = namedActor(scene, argument(a, 0));
  if (!object) return;
  object->facing = text(a, 1);
  // Without "hold" the steps are 0 and the object merely turns.
  if (int steps = argument(a, 2)["hold"].whole()) scene.ow.runner->hold(object, object->facing, steps);
}

// A missing object skips the await altogether, so the script goes on and does not wait for a
// callback that nobody would call.
void moveObject(Scene& scene, Args a) {
  if (Ref<Actor> object = namedActor(scene, argument(a, 0)))
    scene.await([&](Scene::Done done) { scene.ow.scriptMove(object, text(a, 1), whole(a, 2), std::move(done)); });
}

void moveObjectTo(Scene& scene, Args a) {
  if (Ref<Actor> object = namedActor(scene, argument(a, 0)))
    scene.await([&](Scene::Done done) {
      walkRoute(scene.ow, object, routeAround(scene.ow, *object, {whole(a, 1), whole(a, 2)}), std::move(done));
    });
}

void walk(Scene& scene, Args a) {
  Ref<Actor> object = namedActor(scene, argument(a, 0));
  if (!object) return;
  Value options = argument(a, 2);
  // The old pace is kept here because the next line may replace it for this walk only.
  const auto pace = object->stepFrames;
  if (int steps = options["stepFrames"].whole()) object->stepFrames = steps;
  auto begin = [&](Scene::Done done) {
    // The callback holds the object and pace by value, since with "wait" false it runs after this
    // function has returned. The pace is restored before done, so the next row already finds the
    // old one. In that case done is null, hence the check.
    walkRoute(scene.ow, object, routeFrom(argument(a, 1)), [object, pace, done = std::move(done)] {
      object->stepFrames = pace;
      if (done) done();
    });
  };
  if (options["wait"].is(false))
    begin(nullptr);
  else
    scene.await(begin);
}

void place(Scene& scene, Args a) {
  Ref<Actor> object = namedActor(scene, argument(a, 0));
  if (!object) return;
  object->place(whole(a, 1), whole(a, 2));
  if (argument(a, 3).isText()) object->facing = text(a, 3);
}

void emote(Scene& scene, Args a) {
  Ref<Actor> object = namedActor(scene, argument(a, 0));
  if (!object) return;
  scene.await([&](Scene::Done done) {
    auto bubble = base::make<Emote>();
    bubble->frames = EMOTE_STEPS;
    bubble->object = object;
    bubble->bubble = Emote::EXCLAMATION;
    // The row ends when the bubble calls done, so the callback moves into it.
    bubble->done = std::move(done);
    scene.ow.emote = bubble;
  });
}

// The ship's blocks move off to the right, one in 32 steps.
void shipDeparts(Scene& scene, Args) {
  // Waits before each shift, 4 times 32 or 128 steps in all. The map is looked up again after each
  // pause.
  for (int gone = 1; gone <= SHIP_LENGTH; ++gone) {
    scene.pause(32);
    if (scene.ow.map) clearShip(*scene.ow.map, gone);
  }
}

constexpr Command ACTOR_COMMANDS[] = {
    {"face_player",
     [](Scene& s, Args) {
       if (s.npc && s.ow.player) s.npc->facePlayer(*s.ow.player);
     }},
    {"face_player_dir",
     [](Scene& s, Args a) {
       if (s.ow.player) s.ow.player->facing = text(a);
     }},
    {"no_npc_face_player", [](Scene& s, Args a) { s.ow.noNpcFacePlayer = argument(a, 0).truthy(); }},
    {"face_object", face},
    {"hide_object", [](Scene& s, Args a) { hideObject(s.ow, text(a), text(a, 1)); }},
    {"show_object", [](Scene& s, Args a) { showObject(s.ow, text(a), text(a, 1)); }},
    {"move_npc", moveObject},
    {"move_npc_to", moveObjectTo},
    {"place_npc", place},
    {"walk_npc", walk},
    {"move_player",
     [](Scene& s, Args a) {
       if (s.ow.player) s.await([&](Scene::Done done) { s.ow.scriptMove(s.ow.player, text(a), whole(a, 1), std::move(done), true); });
     }},
    {"emote", emote},
    {"replace_block", [](Scene& s, Args a) { s.ow.replaceBlock(whole(a, 0), whole(a, 1), whole(a, 2)); }},
    {"warp",
     [](Scene& s, Args a) {
       // A row without a direction leaves the player facing down.
       s.await(
           [&](Scene::Done done) { s.ow.startWarpTo(text(a), whole(a, 1), whole(a, 2), argument(a, 3).text("down"), std::move(done)); });
     }},
    {"spawn_follower", [](Scene& s, Args) { s.ow.spawnFollower(); }},
    {"follower_make_way", [](Scene& s, Args) { s.ow.followerMakeWay(); }},
    {"ship_departs", shipDeparts},
};

}  // namespace

std::span<const Command> actorCommands() { return ACTOR_COMMANDS; }

}  // namespace gen1
