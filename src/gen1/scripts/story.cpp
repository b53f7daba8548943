/*
 * Holds what the parts of the story share: arguments for rows, walks, songs and ways to end a
 * scene, together with the table of map modules and the editions they count for. A walk holds the
 * scene until it is done. continueWith and engage instead register an ending through endWith,
 * which takes over from the scene and passes its done callback on, so that the talk ends after the
 * rows or the battle.
 */
#include "gen1/scripts/story.hpp"

#include "sound/music.hpp"

namespace gen1 {

Value rivalStart(Game&) { return table({{"start", "rival"}}); }
Value starterParty(Game& game) { return starterChoice(game); }
Value doublePace(Game&) { return table({{"stepFrames", 16}}); }

// Map "A" and object 2 give "A_obj_2". Saves hold these keys, so a changed format would lose the
// trainers already beaten.
std::string defeatedKey(std::string_view map, int object) { return std::string(map) + "_obj_" + std::to_string(object); }

// The third edition trades other creatures under the flags of the first, so its rows name them.
std::string tradeFlag(const Game& game, int number) {
  // A row's own flag text comes first. Without one the name is built from the two creatures: give
  // A and get B make "EVENT_TRADED_A_FOR_B".
  Value row = game.dataset["field"]["trades"][number];
  if (row["flag"].isText()) return std::string(row["flag"].text());
  return "EVENT_TRADED_" + std::string(row["give"].text()) + "_FOR_" + std::string(row["get"].text());
}

void walk(Scene& scene, const Ref<Actor>& actor, std::string_view route) {
  if (actor) scene.await([&](Scene::Done done) { walkRoute(scene.ow, actor, routeFrom(route), std::move(done)); });
}

void walkTogether(Scene& scene, const Ref<Actor>& guide, const Route& guides, const Route& players, size_t headStart) {
  Overworld& ow = scene.ow;
  // The guide takes over the player's current step length, else the player's set one, else 16.
  // With different lengths the two would drift apart. The setting is dropped again at the end.
  if (guide) guide->stepFrames = ow.player->stepFramesCur ? ow.player->stepFramesCur : ow.player->stepFrames.value_or(16);
  // These steps are the guide's alone, so headStart must not exceed the length of his route. With
  // a head start of 1, his second step goes with the player's first.
  for (size_t i = 0; i < headStart; ++i) walk(scene, guide, guides[i]);
  for (size_t i = 0; i < players.size(); ++i) {
    // Both start in the same step, so they stay side by side.
    if (guide && headStart + i < guides.size()) ow.scriptMove(guide, guides[headStart + i], 1);
    if (guide && headStart + i >= guides.size()) ow.marchInPlace(guide);
    // The scene waits for the player's walk here, not for the guide's move. The loop ends with the
    // player's route, so any steps the guide has left over are not walked.
    walk(scene, ow.player, players[i]);
  }
  if (guide) guide->stepFrames.reset();
}

void playSong(Game& game, std::string_view song) {
  if (game.music) game.music->play(game.data, song);
}

void continueWith(Scene& scene, Script rows) {
  // The ending takes the world, the person and the rows with it and keeps no reference to the
  // scene.
  scene.endWith([&ow = scene.ow, npc = scene.npc, rows = std::move(rows)](Scene::Done done) {
    ow.runner->run(rows, {.npc = npc, .onDone = std::move(done), .checkpointOnDone = "release_npc"});
  });
}

void engage(Scene& scene, const Ref<Actor>& trainer, Engagement engagement, Script afterWin) {
  if (!trainer) return;
  scene.endWith([&ow = scene.ow, trainer, engagement = std::move(engagement), afterWin = std::move(afterWin)](Scene::Done done) {
    if (!afterWin) return ow.engageTrainer(trainer, std::move(done), engagement);  // unwrapped: the controller recognises its type
    // Without a win the talk ends at once through done. After a win the rows receive done and call
    // it when they finish.
    auto after = [&ow, trainer, afterWin, done = std::move(done)] {
      if (!ow.trainerDefeated(*trainer)) return done();
      ow.runner->run(afterWin, {.npc = trainer, .onDone = done});
    };
    ow.engageTrainer(trainer, after, engagement);
  });
}

// Where two name the same map, the later one counts.
static constexpr ModuleSet SETS[] = {
    {homeMaps},
    {mentorsLabMaps, Editions::Others},
    {vessikLabMaps, Editions::Vessik},
    {roofHouseMaps},
    {parcelMaps},
    {tinkerMaps},
    {portMaps},
    {towerMaps},
    {sleeperMaps},
    {companyMaps},
    {leagueRoadMaps},
    {championMaps},
    {labEscortMaps},
    {gateGuardMaps},
    {fossilMaps},
    {dayCareMaps},
    {towerGhostMaps},
    {elevatorMaps},
    {hideoutMaps},
    {gameCornerMaps},
    {harbourMaps},
    {aideMaps},
    {dojoMaps},
    {roofMaps},
    {liberationMaps},
    {leagueRoomMaps},
    {giftMaps},
    {stepGateMaps},
    {townThreeEscortMaps},
    {ambushMaps},
    {exhibitMaps},
    {mansionMaps},
    {quizGymMaps},
    {resetMaps},
    {gymGuideMaps},
    {flavourSignMaps},
    {flavourPeopleMaps},
    {flavourChatMaps},
    {flavourFindMaps},
    {flavourMenuMaps},
    {leagueApproachMaps},
    {developerMaps},
    {safariGateMaps},
    {riptideMaps},
    {gymMaps},
    {unionDeskMaps},
    {vessikGiftMaps, Editions::Vessik},
    {vessikDuoMaps, Editions::Vessik},
    {vessikBeachHouseMaps, Editions::Vessik},
    {vessikLessonMaps, Editions::Vessik},
    {vessikPeopleMaps, Editions::Vessik},
};

std::span<const ModuleSet> moduleSets() { return SETS; }

}  // namespace gen1
