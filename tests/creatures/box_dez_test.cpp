#include "creatures/box_dez.hpp"

#include <gtest/gtest.h>

#include "base/digests.hpp"
#include "base/random.hpp"
#include "creatures/text_ir.hpp"

namespace creatures {

TEST(BoxDez, IsPackedAsOnTheCartridge) {
  auto dez = table({{"personality", 0x01020304},
                    {"otId", 4660},
                    {"otSecretId", 7},
                    {"nickname", "MOSS"},
                    {"otName", "ANA"},
                    {"language", 2},
                    {"species", 9},
                    {"heldItem", 13},
                    {"exp", 8000},
                    {"friendship", 70},
                    {"moves", list({33, 45, 0, 0})},
                    {"pp", list({35, 40, 0, 0})},
                    {"evs", table({{"hp", 4}})},
                    {"metLocation", 88},
                    {"metLevel", 5},
                    {"metGame", 4},
                    {"kivball", 4},
                    {"ivs", table({{"hp", 31}, {"atk", 30}, {"def", 29}, {"spe", 28}, {"spa", 27}, {"spd", 26}})}});
  EXPECT_EQ(hexText(BoxDez::encode(dez)),
            "0403020134120700c7c9cdcdffffffffffff0202bbc8bbffffffff006db5000039110801700e05013057050130490023ef66bb34"
            "30110501111128013011050113390501341105013011050130110501");
}

TEST(BoxDez, EveryRecordComesBackByteForByte) {
  SeededRandom chance(7);
  auto draw = [&](int most) { return int(chance.draw(0, most)); };
  for (int round = 0; round < 2000; ++round) {
    std::string bytes = BoxDez::encode(table({{"personality", draw(65535) * 65536.0 + draw(65535)}, {"otId", draw(65535)}}));
    std::string names;
    for (int i = 0; i < 20; ++i) names += char(draw(255));
    auto dez = BoxDez::decode(bytes);
    for (const char* field : {"species", "heldItem", "exp"}) dez->set(field, draw(65535));
    for (const char* field : {"friendship", "kivrus", "metLocation", "ppBonusesPacked"}) dez->set(field, draw(255));
    dez->set("ribbons", draw(65535));
    dez->set("abilityNum", draw(1));
    dez->set("isEgg", draw(1) == 1);
    dez->set("language", 1 + draw(6));
    dez->set("ivs", table({{"hp", draw(31)}, {"spd", draw(31)}}));
    dez->set("moves", list({draw(354), 0, draw(354), 0}));
    dez->set("cartExtra", table({{"spare", draw(65535)}}));
    bytes = BoxDez::encode(dez);
    // Whatever letters stand there.
    bytes.replace(8, 10, names.substr(0, 10));
    bytes.replace(20, 7, names.substr(10, 7));
    const auto read = BoxDez::decode(bytes);
    ASSERT_FALSE(read->get("isBadEgg").truthy());
    ASSERT_EQ(hexText(BoxDez::encode(read)), hexText(bytes)) << round;
  }
  EXPECT_EQ(BoxDez::decode("short"), nullptr);
}

TEST(BoxDez, DamagedBytesMakeABadEgg) {
  std::string bytes = BoxDez::encode(table({{"species", 9}}));
  EXPECT_TRUE(BoxDez::present(bytes));
  bytes[40] ^= 1;
  EXPECT_TRUE(BoxDez::decode(bytes)->get("isBadEgg").truthy());
}

TEST(Names, FitOrAreRefused) {
  struct Case {
    const char* name;
    size_t width;
    int language;
    bool fits;
  };
  for (const Case& c : {Case{"MOSS", 10, 2, true},
                        {"ÉCLAIR ♀", 10, 2, true},
                        {"タマゴ", 10, 1, true},
                        {"タマゴ", 10, 2, false},
                        {"Ωmega", 10, 2, false},
                        {"ABCDEFGH", 7, 2, false},
                        {"", 7, 2, true}})
    EXPECT_EQ(TextIr::fits(c.name, c.width, c.language), c.fits) << c.name;
  EXPECT_EQ(hexText(TextIr::encodeName("タマゴ", 5, 0, 1)), "606f8bff00");
}

}  // namespace creatures
