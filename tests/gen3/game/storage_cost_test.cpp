// What a full storage costs: no allocation while the hand rests. COSTS=1 prints how long each page takes to open.
#include <chrono>

#include "core/frame_allocations.hpp"
#include "gen3/creatures/party.hpp"
#include "gen3/creatures/storage.hpp"
#include "gen3/items/bag.hpp"
#include "owner_fixture.hpp"

namespace gen3 {

// Fills the party and the storage boxes, opens a screen and checks that drawing it at rest
// allocates nothing. The test boots an edition, starts a new game, then hands out creatures and
// items, so that the screens have full lists to draw. A page is pushed, updated, drawn and
// presented, and then the stack and the hud are emptied again, so that the next page starts
// without the last one on top.
struct StorageCost : OwnerTest {
  double opening(std::string_view id, const Ref<Table>& options) {
    using Time = std::chrono::steady_clock;
    const auto begun = Time::now();
    game->screens.push(*game, id, options);
    game->update(1 / 60.0);
    game->draw();
    // Read before present(), so that handing the picture to the window is not part of the time.
    const double took = std::chrono::duration<double, std::milli>(Time::now() - begun).count();
    window->graphics()->present();
    game->stack->clear();
    game->hud->reset();
    return took;
  }
};

TEST_F(StorageCost, AllocatesNothingWhileTheCursorRests) {
  open();
  boot("brakken");
  game->newGame({.action = BootAction::NewGame, .name = "ANA"});
  frames(60);
  // Species run from 1 to 150 and levels from 5 to 64: i = 150 gives species 1 at level 35. The
  // first gift that fails ends the test, because a storage that is not full would prove less.
  for (int i = 0; i < Party::SIZE + Storage::BOXES * Storage::SLOTS; ++i)
    ASSERT_TRUE(Party::giveDez(*game, *game->session, 1 + i % 150, 5 + i % 60).ok) << i;
  if (!game->session->bag) game->session->bag = Bag::make();
  for (int item : {13, 22, 85, 86, 68, 290, 133}) Bag::add(*game->itemsData, *game->session->bag, item, 3, game.get());
  if (std::getenv("COSTS"))
    for (const char* id : {"start_menu", "party_menu", "summary_menu", "bag_menu", "box_storage_ui", "kivdex", "region_map", "trainer_card",
                           "option_menu", "help", "fame_checker", "easy_chat", "mailbox", "save_menu"})
      printf("%-16s %.2f ms, again %.2f ms\n", id, opening(id, table()), opening(id, table()));

  for (const char* id : {"box_storage_ui", "bag_menu"}) {
    ASSERT_TRUE(game->screens.push(*game, id, table({{"mode", id == std::string_view("box_storage_ui") ? "move" : "field"}})));
    auto frame = [&] {
      game->update(1 / 60.0);
      game->draw();
      window->graphics()->present();
    };
    // What is allocated while the page opens and settles falls into these 200 frames and is not
    // counted. The next 60 frames, one second of game time, must leave the counter as it was.
    for (int i = 0; i < 200; ++i) frame();
    const size_t before = tests::allocations;
    for (int i = 0; i < 60; ++i) frame();
    EXPECT_EQ(tests::allocations - before, 0) << id;
    game->stack->clear();
    game->hud->reset();
  }
}

}  // namespace gen3
