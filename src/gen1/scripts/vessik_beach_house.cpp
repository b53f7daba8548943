// The third edition's house on the beach: with a follower that can surf the player may play the surfing game.
#include "core/ids/gen1_lines.hpp"
#include "core/ids/gen1_maps.hpp"
#include "core/ids/gen1_moves.hpp"
#include "core/ids/gen1_objects.hpp"
#include "core/ids/gen1_species.hpp"
#include "gen1/scripts/story.hpp"
#include "sound/music.hpp"

namespace gen1 {
namespace {

// One and the same creature must be the follower and know the move. A follower without it beside
// another creature that knows it gives false. The party counts from 1, and the loop ends at the
// first empty place.
bool surfs(const Game& game) {
  Table& party = game.save->child("party");
  for (int i = 1; Ref<Creature> creature = Creature::at(party, i, game.data); ++i)
    if (creature->species == species::FOLLOWER && Kivvet::knows(*creature, moves::SURF)) return true;
  return false;
}

// Two fields of the overworld; they last as long as it does.
constexpr const char *ASKED = "surfDeskAsked", *SURFED = "surfedThisVisit";

void beachHouseKeeper(Scene& scene) {
  Overworld& ow = scene.ow;
  if (!surfs(scene.game)) return scene.say(lines::BeachHouseKeeperRefusal);
  bool again = ow.get(ASKED).truthy();
  // Set before the question is answered, so even a player who declines gets the short offer next
  // time.
  ow.set(ASKED, true);
  if (!scene.ask(again ? lines::BeachHouseKeeperShortOffer : lines::BeachHouseKeeperLongOffer))
    return scene.say(lines::BeachHouseKeeperDeclined);
  scene.screen("SurfingMinigame");
  // Set once the game's screen has been run, whatever the score. The printer asks about printing
  // only when this is set.
  ow.set(SURFED, true);
  // Starts the song of the current map again after the surfing game; without a music player there
  // is nothing to restore.
  if (scene.game.music) scene.game.music->playMap(scene.game.data, ow.map->id);
}

// The party is looked at on each reading, so the same poster changes its text when the follower
// joins, leaves or learns the move.
template <const std::string_view& WITH, const std::string_view& WITHOUT>
void beachHousePoster(Scene& scene) {
  scene.say(surfs(scene.game) ? WITH : WITHOUT);
}

// Without a surfing follower only the refusal appears. With one, the second step depends on
// SURFED: before a game in this visit the talk ends after the first line.
void printer(Scene& scene) {
  Game& game = scene.game;
  if (!surfs(game)) return scene.say(lines::BeachHousePrinterNoFollower);
  scene.say(lines::BeachHousePrinter);
  if (!scene.ow.get(SURFED).truthy()) return;
  // No shows the score on the screen; yes prints it, with the same screen's "render" operation
  // drawing the picture.
  if (!scene.ask(lines::BeachHousePrinterPrintQuestion)) {
    scene.screen("SurfHiScore");
    return;
  }
  print(scene, "surf_hiscore", 144, "Printed!\f", [&] { game.screens.call(game, "SurfHiScore", "render", {}); });
}

constexpr TalkRow VESSIK_BEACH_HOUSE_TALK[] = {
    {texts::TEXT_BEACHHOUSE_KEEPER, beachHouseKeeper},
    {texts::TEXT_BEACHHOUSE_FOLLOWER, CRY<species::FOLLOWER, lines::BeachHouseFollower>},
    {texts::TEXT_BEACHHOUSE_POSTER1, beachHousePoster<lines::BeachHousePoster1A, lines::BeachHousePoster1B>},
    {texts::TEXT_BEACHHOUSE_POSTER2, beachHousePoster<lines::BeachHousePoster2A, lines::BeachHousePoster2B>},
    {texts::TEXT_BEACHHOUSE_POSTER3, beachHousePoster<lines::BeachHousePoster3A, lines::BeachHousePoster3B>},
    {texts::TEXT_BEACHHOUSE_PRINTER, printer},
};
constexpr MapModule VESSIK_BEACH_HOUSE_MAPS[] = {{.map = maps::BEACH_HOUSE, .talk = VESSIK_BEACH_HOUSE_TALK}};

}  // namespace

std::span<const MapModule> vessikBeachHouseMaps() { return VESSIK_BEACH_HOUSE_MAPS; }

}  // namespace gen1
