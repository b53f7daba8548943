// A player of generation 1 or 2 on the islands: what is taken along, what is kept aside, and what is brought home.
#include "gen3/game/host_bridge.hpp"

#include "base/save_serializer.hpp"
#include "gen3/creatures/party.hpp"
#include "gen3/game/owner_fixture.hpp"
#include "gen3/items/bag.hpp"

namespace gen3 {

// Takes a small hand-built save of a host game into a running edition and back, and checks what
// each trip leaves in it. enter() turns the save into a gen3 session, a test then changes that
// session, and write() carries it back, either Home for good or Aside for a visit that goes on.
// The save is shared: the bridge writes into the same table that the tests read. Whatever the
// host's own tables cannot hold is looked for in a side record under modData, which the next
// enter() has to pick up again.
struct HostBridgeTest : OwnerTest {
  // Item numbers of the edition. 13 is known to the host by name, while 139 is not and shows up in
  // the side record as KESTMAR_139.
  static constexpr int POTION = 13, NO_COUNTERPART = 139;
  Ref<Table> save;
  Value data;
  std::optional<HostBridge> bridge;

  // The edition has to be booted first, because the bridge is built from the running game and its
  // schema. The host's data names just three species, with the numbers 4, 7 and 9, so any other
  // species has no name at home.
  HostBridgeTest() {
    boot("brakken");
    data = table(
        {{"kivvet", table({{"STARTER_FIRE", table({{"dex", 4}})}, {"DEZ_007", table({{"dex", 7}})}, {"DEZ_009", table({{"dex", 9}})}})},
         {"moves", table({{"POUND", table({{"pp", 35}})}})}});
    save = table({{"player", table({{"name", "ANA"}, {"rival", "BEN"}, {"id", 77}})},
                  {"money", 500},
                  {"coins", 20},
                  {"inventory", table({{"POTION", 5}, {"TOWN_MAP", 1}, {"LEAFBADGE", 1}})},
                  {"bagOrder", list({"TOWN_MAP", "POTION"})},
                  {"kivdex", table({{"seen", table({{"DEZ_007", true}})}, {"owned", table()}})},
                  {"party", list({creature("STARTER_FIRE"), creature("DEZ_009")})}});
    bridge.emplace(HostBridge{*game, game->schema(), save, data});
  }
  // A creature in the host's form. The edition has no use for "hat"; it is there to be found again
  // after a trip, which shows that fields the bridge does not know are kept.
  static Ref<Table> creature(std::string_view species) {
    return table({{"species", species},
                  {"level", 20},
                  {"exp", 8000},
                  {"hp", 31},
                  {"hat", "red"},
                  {"moves", list({table({{"id", "POUND"}, {"pp", 3}})})},
                  {"stats", table({{"hp", 50}, {"attack", 20}, {"special", 33}})}});
  }
  Ref<Gen3Session> enter() { return bridge->enter({}); }
  int held(const Gen3Session& session, const Value& item) { return Bag::get(*game->itemsData, *session.bag, item); }
  // Looked up through save on each call, so it also works after a test has replaced save with a
  // decoded copy.
  Value side(std::string_view key) { return save->get("modData")[HostBridge::SAVE_KEY][key]; }
  Value inventory(std::string_view key) { return save->get("inventory")[key]; }
};

TEST_F(HostBridgeTest, EntersAndReturnsWithThePlayersData) {
  const auto session = enter();
  EXPECT_EQ(session->name + " " + session->rivalName, "ANA BEN");
  EXPECT_EQ(session->map, "BK_PLAYERS_HOUSE_2F");
  EXPECT_EQ(std::tuple(session->x, session->y, session->facing), std::tuple(6, 6, "down"));
  EXPECT_EQ(std::tuple(*session->healMap, session->healX, session->healY), std::tuple("BK_PLAYERS_HOUSE_1F", 8, 5));
  // STARTER_FIRE has the dex number 4 in the host's data, and that number is what the session
  // stores.
  EXPECT_EQ(session->party->get(1)["species"], 4) << "its number, whatever it is called at home";
  EXPECT_EQ(held(*session, POTION), 5);
  EXPECT_TRUE(game->dex->isSeen(session->dex.get(), 7));

  session->money = 900;
  // Coins stay behind, unlike money: the save still has its 20 after the way home.
  session->coins = 999;
  game->dex->setCaught(session->dex.get(), 9);
  // No species of the host has the number 300, so this catch cannot be entered in the kivdex at
  // home. It has to come back with the next enter().
  game->dex->setCaught(session->dex.get(), 300);
  session->party->get(1).as<Creature>()->hp = 12;
  bridge->write(*session, HostBridge::Write::Home);
  EXPECT_EQ(save->get("money"), 900);
  EXPECT_EQ(save->get("coins"), 20);
  EXPECT_EQ(save->get("party")[1]["species"], "STARTER_FIRE");
  EXPECT_EQ(save->get("party")[1]["hp"], 12);
  EXPECT_EQ(save->get("party")[1]["hat"], "red");
  EXPECT_EQ(save->get("kivdex")["owned"]["DEZ_009"], true);
  EXPECT_TRUE(game->dex->isCaught(enter()->dex.get(), 300)) << "it waits at the islands";
  EXPECT_TRUE(SaveSerializer::encode(save)) << "all of it fits into his save";
}

TEST_F(HostBridgeTest, LosesAndDuplicatesNoItems) {
  save->child("inventory").set("RARE_CANDY", 2);  // both games have this item, but under different names
  auto session = enter();
  EXPECT_EQ(held(*session, "RARE_CANDY"), 2);
  // 5 potions from home and 145 more make 150. A stack at home ends at 99, so the other 51 go to
  // the overflow.
  Bag::add(*game->itemsData, *session->bag, POTION, 145);
  Bag::add(*game->itemsData, *session->bag, NO_COUNTERPART, 3);
  Bag::remove(*game->itemsData, *session->bag, "TOWN_MAP", 1);
  bridge->write(*session, HostBridge::Write::Home);
  EXPECT_EQ(inventory("POTION"), 99);
  EXPECT_EQ(side("overflow")["POTION"], 51);
  EXPECT_EQ(side("quarantine")["KESTMAR_139"], 3);
  EXPECT_EQ(inventory("RARE_CANDY"), 2);
  EXPECT_TRUE(inventory("TOWN_MAP").isNone()) << "it was used up there";
  EXPECT_EQ(inventory("LEAFBADGE"), 1);
  EXPECT_EQ(save->get("bagOrder").table()->length(), 2u);

  // Entering joins 99 and 51 to 150 again, and going home splits them again. Anything counted
  // twice or dropped on the way would add up over the three visits.
  for (int visit = 0; visit < 3; ++visit) {
    session = enter();
    EXPECT_EQ(held(*session, POTION), 150);
    EXPECT_EQ(held(*session, NO_COUNTERPART), 3);
    EXPECT_EQ(held(*session, "RARE_CANDY"), 2);
    bridge->write(*session, HostBridge::Write::Home);
  }
}

// The bag may have room for fewer kinds of items than the player's inventory and all that was kept aside.
TEST_F(HostBridgeTest, ItemsWithoutRoomStayInTheSideRecord) {
  // Sixty different items, one of each, under names such as KESTMAR_1000 that the host does not
  // know.
  auto fill = [&](Table& things, int first) {
    for (int item = first; item < first + 60; ++item) things.set(Value("KESTMAR_" + std::to_string(item)), 1);
  };
  // Adds up quantities instead of counting entries, so an item that was doubled shows as well as
  // one that was lost.
  auto count = [&] {
    int all = 0;
    for (const auto& [id, quantity] : *side("quarantine").table()) all += quantity.whole();
    return all;
  };
  // The side record is made by hand here, because it must hold the items before the first enter().
  save->child("modData").child(HostBridge::SAVE_KEY).set("quarantine", table());
  fill(*side("quarantine").table(), 1000);
  for (int visit = 0; visit < 2; ++visit) {
    const auto session = enter();
    // The first visit ends with Aside and the second with Home; both must leave 60 in the
    // quarantine.
    bridge->write(*session, visit ? HostBridge::Write::Home : HostBridge::Write::Aside);
    EXPECT_EQ(count(), 60) << visit;
  }

  // Potions that could not be taken along stay at home: those found here join them.
  const auto session = enter();
  // Without its entry in _brought, the potion stack counts as left at home. The 97 in the bag are
  // then all new: 5 + 97 = 102, of which 99 fit at home and 3 overflow. This has to follow
  // enter(), which starts from what is at home.
  side("_brought").table()->set("POTION", {});
  Bag::set(*game->itemsData, *session->bag, POTION, 97);
  bridge->write(*session, HostBridge::Write::Home);
  EXPECT_EQ(inventory("POTION"), 99);
  EXPECT_EQ(side("overflow")["POTION"], 3);
}

TEST_F(HostBridgeTest, LeavesTheHostsBagAndDexUnchangedDuringTheVisit) {
  save->child("inventory").set("RARE_CANDY", 2);
  const auto session = enter();
  Bag::add(*game->itemsData, *session->bag, POTION, 10);
  Bag::remove(*game->itemsData, *session->bag, "TOWN_MAP");
  game->dex->setCaught(session->dex.get(), 9);
  session->money = 1;
  // Aside writes money straight through, but the bag goes into a snapshot: home keeps 5 potions
  // while the snapshot has 5 + 10 = 15.
  bridge->write(*session, HostBridge::Write::Aside);
  EXPECT_EQ(inventory("POTION"), 5);
  EXPECT_EQ(side("_hostWriteSnapshot")["POTION"], 15);
  EXPECT_TRUE(save->get("kivdex")["owned"]["DEZ_009"].isNone());
  EXPECT_EQ(save->get("money"), 1);

  // Entering again must go by the snapshot and not add it to the inventory, which would give 20
  // potions and 4 candies.
  const auto again = enter();  // the game was closed, and continues
  EXPECT_EQ(held(*again, POTION), 15);
  EXPECT_EQ(held(*again, "RARE_CANDY"), 2) << "not once from home and once from here";
  EXPECT_EQ(held(*again, "TOWN_MAP"), 0);
  bridge->write(*again, HostBridge::Write::Home);
  EXPECT_EQ(inventory("POTION"), 15);
  EXPECT_EQ(inventory("RARE_CANDY"), 2);
  EXPECT_TRUE(inventory("TOWN_MAP").isNone());

  // Flags are merged into the side record, but the quarantine holds items, so a plain value under
  // that name must not replace its table.
  HostBridge::persistFlags(*save, table({{"quarantine", 1}, {"healMap", "ELSEWHERE"}}));
  EXPECT_EQ(side("healMap"), "ELSEWHERE");
  EXPECT_TRUE(side("quarantine").isTable());
}

TEST_F(HostBridgeTest, KeepsCreaturesThatStayOnTheIslands) {
  auto session = enter();
  const Ref<Creature> guest(session->party->get(2).as<Creature>());
  // The slot is emptied before the deposit, so that the guest is in one place only. The creature
  // given next then takes slot 2.
  session->party->set(2, {});
  ASSERT_TRUE(Storage::deposit(*session, guest, *game->kivvet));
  const Party::Given joined = Party::giveDez(*game, *session, 1, 5);  // a creature caught on the islands
  ASSERT_TRUE(joined.ok);
  session->flags->set(5, true);
  session->modData->child("brakken_daycare").set("steps", 42);
  session->move_overlay.table()->set(1, table({{"id", 300}}));
  bridge->write(*session, HostBridge::Write::Home);
  // Only STARTER_FIRE goes home: DEZ_009 is in storage and the new creature is of a species the
  // host has no name for.
  ASSERT_EQ(save->get("party").table()->length(), 1u);

  // Going through text shows that all of it is in the save itself and nothing hangs on live
  // objects. The bridge is built anew because the old one works on the old table.
  const auto text = SaveSerializer::encode(save);
  ASSERT_TRUE(text) << text.error();
  save = *SaveSerializer::decode(*text);
  bridge.emplace(HostBridge{*game, game->schema(), save, data});
  session = enter();
  ASSERT_EQ(session->party->length(), 2u);
  EXPECT_EQ(Party::at(*session, 2, game->kivvet)->personality, joined.dez->personality);
  EXPECT_TRUE(session->flags->get(5).truthy());
  EXPECT_EQ(session->modData->get("brakken_daycare")["steps"], 42);
  EXPECT_EQ(session->move_overlay[1]["id"], 300);
  const Ref<Creature> boxed = Storage::at(*session, {1, 1}, *game->kivvet);
  ASSERT_TRUE(boxed && boxed->host);

  // The boxed DEZ_009 is now the one creature from home that the session still has, and it is the
  // one that must fill the party at home, with its hat.
  session->party = list({Party::at(*session, 2, game->kivvet)});  // no creature from home is in the party
  bridge->write(*session, HostBridge::Write::Home);
  ASSERT_EQ(save->get("party").table()->length(), 1u);
  EXPECT_EQ(save->get("party")[1]["species"], "DEZ_009");
  EXPECT_EQ(save->get("party")[1]["hat"], "red");
}

}  // namespace gen3
