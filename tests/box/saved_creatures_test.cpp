// Taking creatures out of saves of each generation, and inserting them.
#include "box/saved_creatures.hpp"

#include <gtest/gtest.h>

namespace box {
namespace {

Value dez(const char* name, int hp = 10) { return table({{"species", name}, {"hp", hp}}); }

// Draws a box as one text, a letter for a creature and a dot for an empty slot, with the dots at
// the end cut off, so a gap in slot 2 reads A.C. If every slot is empty, npos + 1 wraps to 0 and
// the result is empty.
std::string names(const Value& places, int most = 30) {
  std::string all;
  for (int slot = 1; slot <= most; ++slot) {
    const Value there = SavedCreatures::inSlot(places, slot);
    all += there.isNone() ? "." : there["species"].text();
  }
  return all.substr(0, all.find_last_not_of('.') + 1);
}

std::string refusal(const Result<Ref<Table>>& done) { return done ? "" : done.error(); }

}  // namespace

TEST(SavedCreatures, TakingOutClosesTheGapsThatTheGameDoesNotKnow) {
  const Value old = table({{"party", list({dez("P"), dez("Q")})}, {"box", list({dez("A"), dez("B"), dez("C")})}});
  EXPECT_EQ(SavedCreatures::candidates(old, 1).size(), 5u);
  // Generation 1 closes gaps, so C moves up to slot 2. The creatures of the field box end up in
  // boxes[1] and the old field is gone, while the save passed in stays as it was.
  const auto left = SavedCreatures::remove(old, 1, {{.box = 1, .index = 2}, {.party = true, .index = 1}});
  ASSERT_TRUE(left);
  EXPECT_EQ(names((*left)->get("boxes")[1]), "AC");
  EXPECT_EQ(names((*left)->get("party")), "Q");
  EXPECT_TRUE((*left)->get("box").isNone());
  EXPECT_EQ(names(old["box"]), "ABC");

  // Slot 3 has the text key 3 and slots 1 and 5 have number keys; both kinds must be found.
  // Generation 3 keeps its gaps, so the three arrivals take slots 2, 4 and 6.
  const Ref<Table> mons = table({{"3", dez("C")}});
  mons->set(1, dez("A"));
  mons->set(5, dez("E"));
  const Value third = table({{"party", list({dez("P")})}, {"storage", table({{"boxes", list({table({{"mons", mons}})})}})}});
  const auto holes = SavedCreatures::remove(third, 3, {{.box = 1, .index = 5}});
  ASSERT_TRUE(holes);
  EXPECT_EQ(names((*holes)->get("storage")["boxes"][1]["mons"]), "A.C");
  const auto filled = SavedCreatures::insert(third, 3, 1, {dez("X"), dez("Y"), dez("Z")});
  EXPECT_EQ(names((*filled)->get("storage")["boxes"][1]["mons"]), "AXCYEZ");
  const auto made = SavedCreatures::insert(third, 3, 14, {dez("X")});
  EXPECT_EQ((*made)->get("storage")["boxes"][14]["name"], "BOX 14");
}

TEST(SavedCreatures, MailStaysWithItsHolder) {
  auto mail = table();
  // The mail is filed by party place. When B leaves, C moves from 3 to 2 and its letter has to
  // move too.
  mail->set(3, table({{"message", "HI"}}));
  const Value save = table({{"party", list({dez("A"), dez("B"), dez("C")})}, {"mail", table({{"party", mail}})}});
  const auto left = SavedCreatures::remove(save, 2, {{.party = true, .index = 2}});
  ASSERT_TRUE(left);
  EXPECT_EQ(names((*left)->get("party")), "AC");
  EXPECT_EQ((*left)->get("mail")["party"][2]["message"], "HI");
  EXPECT_TRUE((*left)->get("mail")["party"][3].isNone());
}

TEST(SavedCreatures, RefusesWhatWouldHurt) {
  const Value letter = table({{"species", "L"}, {"hp", 9}, {"item", "FLOWER_MAIL"}});
  const Value save = table({{"party", list({dez("A"), dez("F", 0), letter})}, {"boxes", list({list({dez("B")})})}});
  const char *missing = "A selected Kivvet is missing.", *last = "Keep at least one Kivvet able to battle in the party.";
  const PcRef b{.box = 1, .index = 1}, a{.party = true, .index = 1};
  // Naming the same creature twice counts as missing, like a box that does not exist.
  EXPECT_EQ(refusal(SavedCreatures::remove(save, 2, {b, b})), missing);
  EXPECT_EQ(refusal(SavedCreatures::remove(save, 2, {{.box = 2, .index = 1}})), missing);
  EXPECT_EQ(refusal(SavedCreatures::remove(save, 2, {{.party = true, .index = 3}})), "Remove held mail before depositing.");
  // With the mail holder gone, A is the last one with hp above 0, as F has none, so A may not
  // leave.
  save["party"].table()->set(3, {});
  EXPECT_EQ(refusal(SavedCreatures::remove(save, 2, {a})), last);
  EXPECT_EQ(refusal(SavedCreatures::insert(save, 1, 13, {dez("X")})), "Choose a valid destination PC box.");
  // Twenty arrivals and B would need 21 slots.
  EXPECT_EQ(refusal(SavedCreatures::insert(save, 2, 1, std::vector<Value>(20, dez("X")))), "That PC box does not have enough room.");
}

TEST(SavedCreatures, WhoeverArrivesStandsInTheDex) {
  const Value bird = table({{"species", "BIRD"}, {"hp", 1}}), egg = table({{"species", "EGG"}, {"isEgg", true}});
  const auto second = SavedCreatures::insert(table(), 2, 1, {bird, egg});
  // Generation 2 files the dex by name and generation 3 by number, and an egg is not entered.
  EXPECT_EQ((*second)->get("kivdex")["caught"]["BIRD"], true);
  EXPECT_TRUE((*second)->get("kivdex")["seen"]["EGG"].isNone());
  const auto third = SavedCreatures::insert(table(), 3, 1, {table({{"species", 201}, {"personality", 77}})});
  EXPECT_EQ((*third)->get("dex")["caught"][201], true);
  // The personality of species 201 is stored beside its dex entry.
  EXPECT_EQ((*third)->get("dex")["letterFormPersonality"], 77);
}

}  // namespace box
