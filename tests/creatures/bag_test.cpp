#include "creatures/bag.hpp"

#include <gtest/gtest.h>

#include "creatures/badges.hpp"
#include "creatures/boxes.hpp"

namespace creatures {
namespace {

std::string text(const Table& list) {
  std::string made;
  for (size_t i = 1; i <= list.length(); ++i) made += (i > 1 ? " " : "") + toText(list.get(double(i)));
  return made;
}

}  // namespace

TEST(Bag, AllOrNothing) {
  auto save = table();
  EXPECT_TRUE(Bag::add(*save, "POTION", 98));
  EXPECT_FALSE(Bag::add(*save, "POTION", 2));
  EXPECT_FALSE(Bag::add(*save, "POTION", 0));
  EXPECT_EQ(save->get("inventory")["POTION"], 98);
  EXPECT_FALSE(Bag::remove(*save, "POTION", 99));
  EXPECT_TRUE(Bag::remove(*save, "POTION", 97));
  EXPECT_EQ(save->get("inventory")["POTION"], 1);
  EXPECT_TRUE(Bag::remove(*save, "POTION", 1));
  EXPECT_EQ(save->get("inventory").table()->size(), 0u);
}

TEST(Bag, KindsAreLimitedAndBadgesAreNoBurden) {
  auto save = table();
  for (int i = 1; i <= 20; ++i) {
    EXPECT_TRUE(Bag::add(*save, "ITEM_" + std::to_string(i), 1));
    EXPECT_TRUE(Bag::add(*save, "ITEM_" + std::to_string(i), 1));
  }
  EXPECT_FALSE(Bag::add(*save, "POTION", 1));
  EXPECT_TRUE(Bag::add(*save, "R1_BADGE_2", 1));
  save->child("inventory").set("R1_BADGE_1", true);
  save->child("inventory").set("R1_BADGE_8", false);
  EXPECT_EQ(Badges::count(*save), 2);
  EXPECT_FALSE(Bag::add(*save, "POTION", 1));
  EXPECT_TRUE(Bag::add(*save, "POTION", 1, table({{"constants", table({{"bagSize", 21}})}})));
  EXPECT_TRUE(Bag::add(*save, "ELIXIR", 1, {}, Bag::STORED));

  // Generation 2 has pockets.
  auto pocketed = [](const char* pocket) { return table({{"pocket", pocket}}); };
  Value data = table({{"items", table({{"NET_BALL", pocketed("BALL")}, {"TM_01", pocketed("TM_HM")}, {"ITEM_1", pocketed("ITEM")}})}});
  EXPECT_TRUE(Bag::add(*save, "NET_BALL", 1, data));
  EXPECT_TRUE(Bag::add(*save, "TM_01", 1, data));
}

TEST(Bag, OrderFollowsTheCountsAndKeepsThePlayersSorting) {
  auto save = table();
  for (const char* id : {"POTION", "R1_BADGE_1", "REPEL", "ETHER"}) Bag::add(*save, id, 1);
  Ref<Table> order = Bag::order(*save);
  EXPECT_EQ(text(*order), "POTION REPEL ETHER");
  order->set(1, "ETHER");
  order->set(3, "POTION");
  save->child("inventory").set("REPEL", 0);  // as a script may leave it
  save->child("inventory").set("BICYCLE", true);
  EXPECT_EQ(Bag::order(*save), order);
  EXPECT_EQ(text(*order), "ETHER POTION BICYCLE");
}

TEST(Boxes, TakeTheSingleBoxOfOldSaves) {
  auto creature = table({{"species", "FIRE_PUP"}});
  auto save = table({{"box", list({1, creature})}, {"currentBox", 12}});
  Boxes::convertOldSave(*save);
  Boxes::convertOldSave(*save);
  EXPECT_EQ(save->get("boxes").table()->length(), 12u);
  EXPECT_EQ(save->get("boxes")[1][2], creature);
  EXPECT_TRUE(save->get("box").isNone());

  for (int i = 0; i < 20; ++i) EXPECT_EQ(Boxes::deposit(*save, i), 12);
  for (int i = 0; i < 18; ++i) EXPECT_EQ(Boxes::deposit(*save, i), 1);
  for (int i = 0; i < 200; ++i) EXPECT_EQ(Boxes::deposit(*save, i), i / 20 + 2);
  EXPECT_EQ(Boxes::deposit(*save, 1), std::nullopt);
}

}  // namespace creatures
