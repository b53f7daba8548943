// Converts creatures of the warehouse to another generation, after a preview.
#include "program.hpp"

namespace box {

TEST(Migration, WhatHeAgreedToIsWhatHappens) {
  Program p(shelf());
  ASSERT_TRUE(p.box.open());
  // ANA comes from the party and MAX from the box, and they land in slots 1 and 2 in the order of
  // the request. REX stays behind, so the party is not empty.
  ASSERT_TRUE(p.box.deposit(source(OLD), {{.party = true, .index = 1}, {.box = 1, .index = 1}}, 1));
  const BoxRef ana{1, 1}, max{1, 2};
  const std::string before = text(Store::at(p.box.state(), ana));

  const auto agreed = p.box.previewMigration({ana, max}, "torvane");
  ASSERT_TRUE(agreed && agreed->allowed);
  const ConversionNotes& notes = agreed->rows[0].notes;
  EXPECT_EQ(notes.lines[1], "Nature from EXP: 135 % 25 = 10, Timid.");
  EXPECT_EQ(notes.natureExp, 135);
  EXPECT_EQ(notes.facts[0], (ConversionNotes::Fact{"Nature", "Timid +Spe -Atk", ConversionNotes::Tone::New}));
  ASSERT_TRUE(p.box.migrate(*agreed));
  EXPECT_EQ(Store::at(p.box.state(), ana)["generation"], 3);
  // The first migration changed storage, so the same preview is refused the second time; it holds
  // for the state it was made from.
  EXPECT_EQ(p.box.migrate(*agreed).error(), "Storage changed. Preview the migration again.");

  // Restoring swaps the two: the tobrin record becomes the creature again and the generation 3 one
  // takes its place among the archives. Apart from that field the entry is the same text as before
  // the migration.
  ASSERT_TRUE(p.box.restoreOriginal(ana, 1));
  const Value back = Store::at(p.box.state(), ana);
  EXPECT_EQ(back["archives"].table()->size(), 1u);
  EXPECT_EQ(back["archives"][1]["generation"], 3);
  // The copy keeps the removal of the archives out of the warehouse's own entry.
  auto plain = shallowCopy(back);
  plain->set("archives", {});
  EXPECT_EQ(text(plain), before);
  const auto again = p.box.previewMigration({ana}, "torvane");
  EXPECT_EQ(again->rows[0].notes.lines[1], "Personality, nature and Secret ID restored from the original Gen 3 record.");
  EXPECT_EQ(p.box.restoreOriginal(ana, 2).error(), "Choose an archived original that is still in Box.");
  EXPECT_EQ(p.box.previewMigration({ana, ana}, "torvane").error(), "A selected Kivvet is missing or repeated.");
}

TEST(Migration, WhoComesHomeIsToldOfAsHeWas) {
  Program p(shelf());
  auto save = SaveSerializer::decode(p.disk.files[NEW]).value();
  const auto genes = table({{"hp", 9}, {"atk", 9}, {"def", 9}, {"spe", 9}, {"spa", 9}, {"spd", 9}});
  const auto dog = table({{"species", 2},
                          {"personality", 5},
                          {"exp", 170},
                          {"ivs", genes},
                          {"otId", 100},
                          {"otSecretId", 200},
                          {"otName", "EVA"},
                          {"moves", list({2})},
                          {"pp", list({25})}});
  save->child("storage").set("boxes", list({table({{"mons", list({dog})}})}));
  p.disk.files[NEW] = text(save);
  ASSERT_TRUE(p.box.open());
  ASSERT_TRUE(p.box.deposit(source(NEW), {{.box = 1, .index = 1}}, 1));
  ASSERT_TRUE(p.box.migrate(*p.box.previewMigration({{1, 1}}, "tobrin")));
  const auto home = p.box.previewMigration({{1, 1}}, "torvane");
  ASSERT_TRUE(home && home->allowed);
  // EXP would give nature 170 % 25 = 20. The original personality 5 gives 5 % 25 = 5, Bold, so the
  // way home uses the archived record, and the whole creature comes back as it left.
  EXPECT_EQ(text(home->rows[0].converted), text(dog));
  EXPECT_EQ(home->rows[0].notes.facts[0], (ConversionNotes::Fact{"Nature", "Bold +Def -Atk", ConversionNotes::Tone::Kept}));
  EXPECT_EQ(home->rows[0].notes.facts[5], (ConversionNotes::Fact{"Level", "5", ConversionNotes::Tone::Kept}));
}

TEST(Migration, OtherMovesWhereTheOldOnesAreUnknown) {
  Program p(shelf());
  auto save = SaveSerializer::decode(p.disk.files[OLD]).value();
  // Changes the moves inside the decoded save in place, so no set() is needed. HOWL exists in the
  // tobrin cache and not among the torvane move names.
  save->get("boxes")[1][1]["moves"].table()->append(table({{"id", "HOWL"}, {"pp", 5}}));
  p.disk.files[OLD] = text(save);
  ASSERT_TRUE(p.box.open());
  ASSERT_TRUE(p.box.deposit(source(OLD), {{.box = 1, .index = 1}}, 1));
  const auto blocked = p.box.previewMigration({{1, 1}}, "torvane");
  EXPECT_FALSE(blocked->allowed);
  EXPECT_EQ(blocked->rows[0].missing, std::vector<std::string>{"HOWL"});
  EXPECT_EQ(p.box.migrate(*blocked).error(), "The destination cannot represent every selected Kivvet.");
  // The recommended moves are passed into a new preview, since the blocked one cannot be migrated.
  const auto agreed = p.box.previewMigration({{1, 1}}, "torvane", Migration::recommended(*blocked, p.catalog));
  ASSERT_TRUE(agreed->allowed);
  ASSERT_TRUE(p.box.migrate(*agreed));
  // Move 1 is missing because species 2 learns it at level 6.
  EXPECT_EQ(text(Store::at(p.box.state(), {1, 1})["dez"]["moves"]), text(list({2, 45})));  // the moves learned up to level 5
}

}  // namespace box
