/*
 * Checks how a bag stores, repairs and hands over items under two profiles whose slot limits
 * differ. The fixture installs one small item pack into both ItemsData objects and gives a BagTest
 * a new bag. Amounts enter through Bag::add or straight into the pocket tables, and slots() reads
 * those tables raw. A test about repairs therefore has to call a Bag method before it looks at the
 * slots.
 */
#include "gen3/items/bag.hpp"

#include <gtest/gtest.h>

#include "../session/bench.hpp"

namespace gen3 {

struct BagTest : testing::Test {
  ItemsData kestmar{Profile::of("brakken")}, dunmere{Profile::of("torvane")};
  Ref<Table> bag = Bag::make();

  BagTest() {
    auto rows = table();
    auto item = [&](int id, std::string_view name, std::string_view pocket, std::string_view use) {
      // The doubled backslash stores a backslash and an n as two characters; description() has to
      // turn them into a real line break.
      rows->set(id, table({{"name", name}, {"pocket", pocket}, {"fieldUse", use}, {"description", "One\\ntwo"}}));
    };
    item(4, "KIV BALL", "KIV_BALLS", "battle");
    item(13, "POTION", "ITEMS", "heal");
    item(19, "FULL RESTORE", "ITEMS", "heal");
    item(68, "RARE CANDY", "ITEMS", "level");
    item(139, "CURRANT", "BERRY_POUCH", "heal");
    item(280, "METEORITE", "KEY_ITEMS", "key");
    // TMs and HMs share this pocket: 293 is found as TM05 and 346 as HM08, so TMs count from 289
    // and HMs from 339.
    for (int tm : {289, 291, 293, 298, 339, 340, 346}) item(tm, "MACHINE " + std::to_string(tm), "TM_CASE", "tm");
    for (ItemsData* items : {&kestmar, &dunmere}) items->installPack(table({{"items", rows}}));
  }
  std::string slots(std::string_view pocket) {
    std::string text;
    for (const auto& [place, slot] : *bag->get("pockets")[pocket].table()) text += toText(slot["id"]) + "x" + toText(slot["qty"]) + " ";
    return text;
  }
};

TEST_F(BagTest, ItemsGoByManyNames) {
  // Case does not matter and an underscore may stand for a blank: potion finds POTION, RARE_CANDY
  // finds RARE CANDY. TM51 is unknown and gives nothing, whereas 0 is a number and comes back as
  // 0.
  const std::tuple<Value, std::optional<int>> CASES[] = {{13, 13},
                                                         {"13", 13},
                                                         {"KESTMAR_13", 13},
                                                         {"potion", 13},
                                                         {"TM05", 293},
                                                         {"TM_05", 293},
                                                         {"TM5", 293},
                                                         {"TM_5", 293},
                                                         {"HM08", 346},
                                                         {"BERRY", 139},
                                                         {0, 0},
                                                         {"TM51", std::nullopt},
                                                         {"RARE_CANDY", 68},
                                                         {"FULL RESTORE", 19},
                                                         {"no such", std::nullopt}};
  for (const auto& [item, number] : CASES) EXPECT_EQ(kestmar.toNumericId(item), number) << toText(item);
  EXPECT_EQ(kestmar.medicineKind(19), "full_restore");
  EXPECT_EQ(kestmar.fieldUseKind(19), "heal");
  EXPECT_EQ(kestmar.description(13), "One\ntwo");
  EXPECT_EQ(kestmar.tmNumber(346), 8);
  EXPECT_EQ(kestmar.berryNumber(176), std::nullopt);
}

TEST_F(BagTest, SlotsSplitInTheDunmereFamily) {
  // A slot ends at 99 here, so 150 becomes 99 and 51. Taking 100 leaves 50, and no emptied slot
  // stays behind.
  EXPECT_TRUE(Bag::add(dunmere, *bag, 13, 150));
  EXPECT_EQ(slots("ITEMS"), "13x99 13x51 ");
  EXPECT_TRUE(Bag::remove(dunmere, *bag, "POTION", 100));
  EXPECT_EQ(slots("ITEMS"), "13x50 ");
  EXPECT_EQ(Bag::get(dunmere, *bag, 13), 50);
}

TEST_F(BagTest, SlotsHold999InTheKestmarFamily) {
  // Adding is not all or nothing: 999 of the 1500 are placed although ok is false, so callers must
  // read placed as well.
  const auto added = Bag::add(kestmar, *bag, 13, 1500);
  EXPECT_FALSE(added.ok);
  EXPECT_EQ(added.placed, 999);
  EXPECT_FALSE(Bag::canAdd(kestmar, *bag, 13));
}

TEST_F(BagTest, MachinesBringTheirCaseAndStandInOrder) {
  // HMs stand before TMs, each in rising order. Item 364 comes along by itself, once for all four
  // machines.
  for (int machine : {340, 298, 339, 291}) EXPECT_TRUE(Bag::add(kestmar, *bag, machine));
  EXPECT_EQ(slots("TM_CASE"), "339x1 340x1 291x1 298x1 ");
  EXPECT_EQ(slots("KEY_ITEMS"), "364x1 ");
}

TEST_F(BagTest, ItemsInTheWrongPocketAreMoved) {
  // Written past Bag::add, so nothing has sorted these slots yet. The Bag::get below does: the
  // berries change pocket and the slot with id 0 disappears.
  Table& items = *bag->get("pockets")["ITEMS"].table();
  items.append(table({{"id", 139}, {"qty", 3}}));
  items.append(table({{"id", 0}, {"qty", 5}}));
  items.append(table({{"id", 13}, {"qty", 2}}));
  EXPECT_EQ(Bag::get(kestmar, *bag, 139), 3);
  EXPECT_EQ(slots("ITEMS"), "13x2 ");
  EXPECT_EQ(slots("BERRY_POUCH"), "139x3 ");
}

TEST_F(BagTest, MachinesOfAnOldBagFallIntoOrder) {
  for (int machine : {298, 340, 291}) bag->get("pockets")["TM_CASE"].table()->append(table({{"id", machine}, {"qty", 1}}));
  Bag::listPocket(kestmar, *bag, "TM_CASE");
  EXPECT_EQ(slots("TM_CASE"), "340x1 291x1 298x1 ");
}

// A cache without items must not cost the player any.
TEST_F(BagTest, NothingMovesWhileNobodyKnowsWhereItBelongs) {
  Bag::add(kestmar, *bag, 4, 5);
  Bag::add(kestmar, *bag, 139, 2);
  // No pack is installed here, so it knows no pocket for 4 or 139; they must not fall back to
  // ITEMS either.
  const ItemsData lost{Profile::of("brakken")};
  EXPECT_EQ(Bag::get(lost, *bag, 4), 5);
  Bag::migrate(lost, bag);
  EXPECT_EQ(slots("KIV_BALLS") + slots("BERRY_POUCH") + slots("ITEMS"), "4x5 139x2 ");
}

TEST_F(BagTest, OldFormatsAreMigrated) {
  // Item 19 stands here twice, by number and by name. It must be counted once, giving 2 and not 4.
  const Ref<Table> old =
      table({{"items", list({table({{"id", 13}, {"qty", 4}})})}, {"stacks", table({{"KIV_BALL", 7}, {"19", 2}, {"FULL_RESTORE", 2}})}});
  Bag::migrate(kestmar, old);
  EXPECT_EQ(Bag::get(kestmar, *old, 13), 4);
  EXPECT_EQ(Bag::get(kestmar, *old, 4), 7);
  EXPECT_EQ(Bag::get(kestmar, *old, 19), 2) << "two names of the same two";
}

TEST_F(BagTest, RowsStayTheSameUntilSomethingChanges) {
  Bag::add(kestmar, *bag, 13, 2);
  const BagRow* rows = Bag::listPocket(kestmar, *bag).data();
  EXPECT_EQ(Bag::listPocket(kestmar, *bag).data(), rows);
  Bag::add(kestmar, *bag, 68);
  EXPECT_EQ(Bag::listPocket(kestmar, *bag).size(), 2u);
}

TEST_F(BagTest, SplitsForTheBagOfAnotherGeneration) {
  Bag::add(kestmar, *bag, 13, 150);
  Bag::add(kestmar, *bag, 280, 3);
  Bag::add(kestmar, *bag, 68, 2);
  const Bag::Split split = Bag::splitForHost(kestmar, *bag);
  // The host takes 99 of the 150 and the other 51 overflow. Quarantine keeps what the host gets
  // none of, under keys that restoreSidecar can resolve again.
  EXPECT_TRUE(deepEqual(split.host, table({{"POTION", 99}})));
  EXPECT_TRUE(deepEqual(split.overflow, table({{"POTION", 51}})));
  EXPECT_TRUE(deepEqual(split.quarantine, table({{"METEORITE", 3}, {"KESTMAR_68", 2}})));

  const Ref<Table> again = Bag::make();
  Bag::restoreSidecar(kestmar, *again, table({{"quarantine", split.quarantine}, {"overflow", split.overflow}}));
  EXPECT_EQ(Bag::get(kestmar, *again, 68), 2);
  EXPECT_EQ(Bag::get(kestmar, *again, 13), 51);

  for (int item = 1000; item < 1042; ++item) Bag::add(kestmar, *again, item);  // no further kind of item fits
  // Item 19 would need a new slot and is handed back. Item 68 joins the stack it already has, so
  // it is missing from the rest.
  const Ref<Table> left = Bag::restoreSidecar(kestmar, *again, table({{"quarantine", table({{"KESTMAR_19", 3}, {"KESTMAR_68", 1}})}}));
  EXPECT_TRUE(deepEqual(left, table({{"KESTMAR_19", 3}}))) << "what finds no room waits for the next time";
  // POTION is taken because 13 already has a slot to grow in. FULL_RESTORE has none, and the pack
  // has no rows for the other two.
  const Ref<Table> taken = Bag::mergeFromHost(kestmar, *again, table({{"POTION", 9}, {"FULL_RESTORE", 1}, {"TIN_BADGE", 1}, {"ROPE", 2}}));
  EXPECT_TRUE(deepEqual(taken, table({{"POTION", true}})));
}

TEST(Coins, StopAtTheCoinCasesLimit) {
  Gen3Session session;
  session.coins = 9990;
  EXPECT_TRUE(Coins::add(session, 20));
  EXPECT_EQ(session.coins, 9999);
  EXPECT_FALSE(Coins::add(session, 1));
  EXPECT_FALSE(Coins::remove(session, 10000));
  session.coins = 100;
  // In sixteen bits 65536 is 0, so 100 stays 100 and the call still reports success.
  EXPECT_TRUE(Coins::add(session, 65536));
  EXPECT_EQ(session.coins, 100);
}

}  // namespace gen3
