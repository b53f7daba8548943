// The practice edition on foot: out of bed, into the laboratory, over the road to the second town.
#include <gtest/gtest.h>

#include "core/ids/gen1_flags.hpp"
#include "core/ids/gen1_maps.hpp"
#include "core/ids/gen1_objects.hpp"
#include "gen1/overworld/practice_world.hpp"

namespace gen1 {
namespace {

TEST(Practice, FromTheBedroomToTheSecondTown) {
  PracticeWorld practice;
  Walker& walker = practice.walker;
  walker.into(maps::HOME_HOUSE_1F);
  walker.talkTo("HOMEHOUSE1F_MOM");
  EXPECT_FALSE(walker.heard.empty());
  walker.into(maps::HOME_TOWN);
  EXPECT_FALSE(walker.to(10, 1)) << "the mentor takes the player along";
  EXPECT_EQ(walker.world().map->id, maps::MENTORS_LAB) << walker.where();
  walker.talkTo(objects::MENTORSLAB_STARTER_GRASS_KIV_BALL);
  EXPECT_EQ(practice.game->save->child("party").length(), 1u);
  walker.into(maps::HOME_TOWN);
  EXPECT_TRUE(practice.game->save->get("flags")[flags::EVENT_BATTLED_RIVAL_IN_MENTORS_LAB].truthy());
  EXPECT_GE(walker.battles, 1);
  walker.into(maps::ROUTE_1);
  walker.into(maps::TOWN2_CITY);
  EXPECT_EQ(walker.world().map->id, maps::TOWN2_CITY) << walker.where();
}

// Random presses, as by a small child. The player must always be somewhere that can be left again.
TEST(Practice, AnyButtonsAtAnyTime) {
  static constexpr std::string_view BUTTONS[] = {"up", "down", "left", "right", "a", "b", "start", "up", "down", "left", "right"};
  PracticeWorld practice;
  SeededRandom whim(5);
  Ref<Creature> friendly = Kivvet::make(practice.game->data, "STARTER_FIRE", 90, whim);
  friendly->moves = list({Kivvet::newMove(practice.game->data, "SURF")});  // a move that does not hurt its user
  practice.game->save->child("party").append(friendly);
  for (int badge = 1; badge <= 8; ++badge) practice.game->save->child("inventory").set(Value("R1_BADGE_" + std::to_string(badge)), 1);
  practice.game->save->child("flags").set(flags::EVENT_GOT_STARTER, true);
  practice.game->save->child("flags").set(flags::EVENT_BATTLED_RIVAL_IN_MENTORS_LAB, true);
  practice.game->save->child("flags").set(flags::EVENT_GOT_KIVDEX, true);
  practice.game->save->child("flags").set(flags::EVENT_FOUND_GANG_HIDEOUT, true);  // some maps can only be left by its stairs
  practice.game->options->set("battleStyle", "set");  // no offers to switch: the party's menu belongs to another module
  Overworld& world = practice.walker.world();
  for (const auto& [id, def] : *practice.game->data->get("maps").table()) {
    practice.walker.settle();
    Kivvet::heal(practice.game->data, *friendly);        // strong for the whole country
    Table& party = practice.game->save->child("party");  // creatures caught on the way are removed, since no menu could send them out
    while (party.length() > 1) party.set(double(party.length()), {});
    auto land = core::MapGrid::load(practice.game->dataset["maps"], practice.game->dataset["tilesets"], id.text());
    core::Cell cell;
    do {
      cell = {whim.draw(0, land->widthCells() - 1), whim.draw(0, land->heightCells() - 1)};
    } while (!land->isWalkable(cell.x, cell.y));
    world.warpToMapId(id.text(), cell.x, cell.y);
    practice.walker.settle();
    if (core::CollPermissions::isWall(world.map->grid->codeAt(cell.x, cell.y))) continue;  // the cell is behind a closed gate
    for (int i = 0; i < 700; ++i) {
      practice.walker.hold(BUTTONS[size_t(whim.draw(0, int(std::size(BUTTONS)) - 1))], whim.draw(1, 60));
      const Actor& player = *world.player;
      ASSERT_TRUE(world.map->inBounds(player.cellX, player.cellY)) << practice.walker.where();
      ASSERT_FALSE(core::CollPermissions::isWall(world.map->grid->codeAt(player.cellX, player.cellY))) << practice.walker.where();
    }
    practice.walker.settle();
  }
}

}  // namespace
}  // namespace gen1
