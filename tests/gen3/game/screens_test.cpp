// Every page of generation 3 in a running edition: it answers once, or never when it is taken away, and no creature is lost on the way.
// PICTURES=folder saves a picture of each.
#include "gen3/creatures/ribbons.hpp"
#include "screens_fixture.hpp"

namespace gen3 {

// Opens the pages of one table in a running game and watches what they do to the player's
// belongings. The tests push a page by its id with freshly made options, press buttons, and then
// clear the stack and the HUD, so that the next page starts from the bare field. One test counts
// the answers, one compares creatures and wealth after random presses, and one takes pictures. The
// last follows the credits to the title and back home.
struct Page {
  std::string_view id;
  // A function rather than a table, so that callbacks added for one opening don't turn up in the
  // next.
  std::function<Ref<Table>()> options = [] { return table(); };
  // Tells entries with the same id apart. When it is empty, the id names the picture.
  std::string name = {};
};

static const Page PAGES[] = {
    {"party_menu"},
    {"party_menu",
     [] {
       return table({{"mode", "item"}, {"item", 290}});
     },
     "party_machine"},
    {"party_menu",
     [] {
       return table({{"mode", "choose"}, {"count", 2}});
     },
     "party_choose"},
    {"summary_menu",
     [] {
       return table({{"slot", 1}});
     }},
    {"summary_menu",
     [] {
       return table({{"slot", 2}, {"mode", "forget"}, {"move", 33}});
     },
     "summary_forget"},
    {"bag_menu"},
    {"bag_menu",
     [] {
       return table({{"mode", "sell"}});
     },
     "bag_sell"},
    {"tm_case"},
    {"shop_menu",
     [] {
       return table({{"items", list({13, 4, 85})}});
     }},
    {"pc_menu"},
    {"item_pc"},
    {"box_storage_ui",
     [] {
       return table({{"mode", "move"}});
     }},
    {"box_storage_ui",
     [] {
       return table({{"mode", "deposit"}});
     },
     "box_deposit"},
    {"kivdex"},
    {"region_map",
     [] {
       return table({{"mode", "view"}});
     }},
    {"trainer_card"},
    {"move_relearner",
     [] {
       return table({{"slot", 1}});
     }},
    {"option_menu"},
    {"mod_manager"},
    {"starter_choose"},
    {"easy_chat"},
    {"mail_composer"},
    {"mailbox"},
    {"mail_reader",
     [] {
       return table({{"message", table({{"words", list({5 * 512, 5 * 512 + 1, 4 * 512 + 2, 11 * 512, 11 * 512 + 3, 9 * 512})},
                                        {"playerName", "ANA"},
                                        {"itemId", 122},
                                        {"species", 4}})}});
     }},
    {"wall_clock"},
    {"diploma"},
    {"slot_machine"},
    {"roulette"},
    {"prize_corner",
     [] {
       return table({{"items", list({13, 4, 85})}});
     }},
    {"daycare_menu"},
    {"daycare_party"},
    {"hall_of_fame_pc"},
    {"help"},
    {"fame_checker"},
    {"kivnav"},
    {"pyramid_bag"},
    {"kivblock_case"},
    {"berry_blender"},
    {"link_records"},
    {"frontier_records"},
    {"island_ferry"},
    {"cable_car"},
    {"stat_growth",
     [] {
       return table({{"old", table({{"maxHp", 20}})}, {"new", table({{"maxHp", 23}})}});
     }},
};

TEST_F(ScreensTest, NobodyIsLostAndEachAnswersOnce) {
  boot("brakken");
  furnish();
  // Taken once for all pages: none of them may change anything here, so each is held against the
  // same text.
  const std::string before = census();
  for (const Page& page : PAGES)
    for (const std::string_view way : {"b", "taken away"}) {
      int answers = 0;
      const Value done = function([&](Args) { ++answers; });
      Ref<Table> options = page.options();
      // The pages don't agree on a name for their callback, so all four lead to one counter. A
      // page that answers through two of them is found out as well.
      for (const char* callback : {"onDone", "onClose", "onSelect", "done"}) options->set(callback, done);
      ASSERT_TRUE(game->screens.push(*game, page.id, options)) << page.id;
      frames(60);
      const bool away = way == "taken away";
      if (away) {
        press("a");
        frames(40);
        press("down");
        press("a");
        frames(20);
        // The presses above may have brought a proper answer. From here on just those count that
        // clearing the stack would cause.
        answers = 0;
        game->stack->clear();
        game->hud->reset();
      }
      for (int i = 0; i < 60 && !game->stack->states.empty(); ++i) {
        // Each twelfth press is "a", for questions that "b" doesn't leave, and two pages are left
        // with "a" alone. A page that was taken away has emptied the stack already, so the loop is
        // passed over.
        press(i % 12 == 11 || page.id == "starter_choose" || page.id == "stat_growth" ? "a" : "b");
        frames(40);
      }
      // Leaves time for an answer that comes late, or for a second one.
      frames(60);
      EXPECT_TRUE(game->stack->states.empty()) << page.id << " " << page.name;
      EXPECT_EQ(answers, away ? 0 : 1) << page.id << " " << page.name << " " << way;
      EXPECT_EQ(census(), before) << page.id << " " << page.name << " " << way;
      game->stack->clear();
      game->hud->reset();
    }
}

// Random presses on every page, quitting and saving in the middle. Creatures may disappear only when they are released, and the player
// never gets richer: what is bought costs more than it sells for.
TEST_F(ScreensTest, RandomPressesLoseNobodyAndCopyNothing) {
  // Repeated entries weigh more: "a" comes up in 4 of 13 presses.
  static constexpr std::string_view BUTTONS[] = {"a", "a", "a", "a", "up", "down", "left", "right", "b", "start", "select", "l", "r"};
  const char* asked = std::getenv("PRESSES");
  const int presses = asked ? std::atoi(asked) : 150;
  int flown = 0;
  auto everybody = [&] {
    // Tells creatures apart by personality, so two of one species are not mixed up. A multiset
    // keeps a copy visible, and slots with species 0 count as empty.
    std::multiset<double> all;
    auto count = [&](const Ref<Creature>& dez) {
      if (dez && dez->species) all.insert(double(dez->personality));
    };
    Gen3Session& session = *game->session;
    for (int i = 1; i <= Party::SIZE; ++i) count(Party::at(session, i, game->kivvet));
    for (int box = 1; box <= Storage::BOXES; ++box)
      for (int slot = 1; slot <= Storage::SLOTS; ++slot) count(Storage::at(session, {box, slot}, *game->kivvet));
    return all;
  };
  auto wealth = [&] {
    Gen3Session& session = *game->session;
    // Each item counts half its price and a little more: three of price 300 are worth 450.003.
    // Buying them for 900 or selling them for 450 therefore lowers the sum, and it can rise just
    // when something was copied.
    double sum = session.money;
    auto count = [&](const Value& item, int number) {
      if (const auto info = game->itemsData->info(item)) sum += number * (info->price / 2 + .001);  // items without a price count, too
    };
    for (std::string_view pocket : Bag::POCKETS)
      for (const BagRow& row : Bag::listPocket(*game->itemsData, *session.bag, pocket)) count(row.id, row.qty);
    const Value stored = Storage::ensure(session).get("items");
    for (int i = 1; stored.isTable() && i <= int(stored.table()->length()); ++i) count(stored[i]["id"], stored[i]["qty"].whole());
    // Held items belong to the sum too. Otherwise taking one back into the bag would look like a
    // gain.
    for (int i = 1; i <= Party::SIZE; ++i)
      if (const auto dez = Party::at(session, i, game->kivvet); dez && dez->heldItem) count(int(dez->heldItem), 1);
    for (int box = 1; box <= Storage::BOXES; ++box)
      for (int slot = 1; slot <= Storage::SLOTS; ++slot)
        if (const auto dez = Storage::at(session, {box, slot}, *game->kivvet); dez && dez->heldItem) count(int(dez->heldItem), 1);
    return sum;
  };
  for (const char* edition : {"brakken", "torvane"}) {
    boot(edition);
    // Adds 1 for the sound of a release and 0 for others. This count is what allows creatures to
    // be missing further down.
    game->ui->sound = [&](std::string_view effect) { flown += effect == "SE_FLEE"; };
    furnish();
    // The same presses in each run and for both editions, so a failure can be repeated.
    SeededRandom thumb(17);
    auto people = everybody();
    double rich = wealth();
    for (const Page& page : PAGES) {
      SCOPED_TRACE(std::string(edition) + " " + std::string(page.id) + " " + page.name);
      const int before = flown;
      // A page that doesn't open is passed over.
      if (!game->screens.push(*game, page.id, page.options())) continue;
      for (int i = 0; i < presses && !game->stack->states.empty(); ++i) {
        press(BUTTONS[size_t(thumb.draw(0, int(std::size(BUTTONS)) - 1))]);
        frames(thumb.draw(0, 29));
      }
      // About half of the time the game is saved while the page may still be open, so saving must
      // work in the middle of it.
      if (thumb.draw(0, 1)) {
        ASSERT_TRUE(game->saveGame()) << "not saved";
      }
      game->stack->clear();
      game->hud->reset();
      const auto now = everybody();
      // A set drops what is there twice, so the sizes agree just when nobody was copied.
      EXPECT_EQ(std::set<double>(now.begin(), now.end()).size(), now.size()) << "somebody is there twice";
      // Needs both ranges sorted, which multisets are.
      EXPECT_TRUE(std::ranges::includes(people, now)) << "somebody came from nowhere";
      EXPECT_EQ(int(people.size() - now.size()), flown - before) << "somebody is lost";
      // The margin allows for rounding in the sums, yet is smaller than the .001 of a single item,
      // so even a copied item without a price is noticed.
      EXPECT_LE(wealth(), rich + .0001) << "something was copied";
      // Selling and releasing are allowed, so what is left becomes the measure for the next page.
      people = now;
      rich = wealth();
    }
    ASSERT_TRUE(game->saveGame());
    // What was just saved must come back whole, so here the wealth may not fall either.
    resume();
    EXPECT_EQ(everybody(), people);
    EXPECT_NEAR(wealth(), rich, .0001);
  }
}

TEST_F(ScreensTest, EachHasAPicture) {
  // keep() needs a window. Without PICTURES it writes nothing, and the test still shows that each
  // page opens in both editions.
  open();
  for (const char* edition : {"brakken", "torvane"}) {
    boot(edition);
    furnish();
    for (const Page& page : PAGES) {
      ASSERT_TRUE(game->screens.push(*game, page.id, page.options()));
      frames(70);
      keep(std::string(edition) + "_" + (page.name.empty() ? std::string(page.id) : page.name));
      // Just the plain summary, not the one for forgetting a move, is turned on to its second and
      // third tab.
      if (page.id == "summary_menu" && page.name.empty())
        for (int tab = 2; tab <= 3; ++tab) {
          press("right");
          keep(std::string(edition) + "_summary_" + std::to_string(tab));
        }
      game->stack->clear();
      game->hud->reset();
    }
  }
}

TEST_F(ScreensTest, AfterTheCreditsComesTheTitleAndThenHome) {
  boot("brakken");
  furnish();
  // A place to come home to, on another map than the one he stands on when the credits begin.
  // Otherwise the check at the end would pass without his being moved.
  game->session->healMap = "BK_PLAYERS_HOUSE_1F";
  game->session->healX = 8;
  game->session->healY = 5;
  game->field->request("BK_ROUTE_1", 9, 9, "down", {});
  frames(200);
  ASSERT_EQ(game->session->map, "BK_ROUTE_1");
  ASSERT_TRUE(game->screens.push(*game, "hall_of_fame", table()));
  // Presses on until the credits leave the field by themselves, and gives up after 4000 rounds, so
  // a page that hangs fails the check below.
  for (int i = 0; i < 4000 && game->phase == "field"; ++i) {
    frames(20);
    press("a");
  }
  ASSERT_EQ(game->phase, "boot");
  resume();
  frames(60);
  EXPECT_EQ(game->session->map, "BK_PLAYERS_HOUSE_1F");
  ASSERT_TRUE(game->session->hallOfFame.isTable());
  // One win makes one entry, and the ribbon must be on the creature in the loaded party, so both
  // have gone through the save.
  EXPECT_EQ(game->session->hallOfFame.table()->length(), 1u);
  EXPECT_EQ(Ribbons::get(*Party::at(*game->session, 1, game->kivvet), "champion"), 1);
}

}  // namespace gen3
