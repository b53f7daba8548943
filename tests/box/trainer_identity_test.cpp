// Finds a creature's owner, and checks that its looks survive a change of trainer.
#include "box/trainer_identity.hpp"

#include <gtest/gtest.h>

#include "gen3/creatures/kivvet.hpp"

namespace box {
namespace {

using gen3::Kivvet;

// A small record of generation 3. The owner's name is always ANA, as the tests here vary the
// numbers.
Ref<Table> third(uint32_t personality, int species, int id, int secret) {
  return table({{"personality", personality}, {"species", species}, {"otId", id}, {"otSecretId", secret}, {"otName", "ANA"}});
}

}  // namespace

TEST(TrainerIdentity, ReadsNumbersHoweverTheyAreWritten) {
  // Only the lower 16 bits count, so 65536 becomes 0. Negative, broken, wordy or missing values
  // give no number at all.
  EXPECT_EQ(TrainerIdentity::u16("65536"), 0);
  for (const Value& wrong : {Value(-1), Value(1.5), Value("ANA"), Value()}) EXPECT_EQ(TrainerIdentity::u16(wrong), std::nullopt);
  // The upper half is the secret id and the lower half the id. Without a second argument the 4660
  // from the number stays; a given 7 replaces it.
  EXPECT_EQ(TrainerIdentity::packed(4660 * 65536.0 + 3, {}), 4660u << 16 | 3);
  EXPECT_EQ(TrainerIdentity::packed(4660 * 65536.0 + 3, 7), 7u << 16 | 3);

  const std::string before(24, 'F');
  // The id follows 24 hex digits in generation 1 and 12 in generation 2, high byte first: 0102 is
  // 1 * 256 + 2 = 258. With only three digits left there is no id.
  EXPECT_EQ(TrainerIdentity::rawId(table({{"cartRaw", before + "0102"}}), 1), 258);
  EXPECT_EQ(TrainerIdentity::rawId(table({{"cartRaw", before.substr(12) + "0102"}}), 2), 258);
  EXPECT_EQ(TrainerIdentity::rawId(table({{"cartRaw", before + "010"}}), 1), std::nullopt);

  EXPECT_EQ(TrainerIdentity::dezName(table({{"cartOt", "808D8050FF"}})), "ANA");
  // 50 ends the name, so here it is empty, which is still a valid answer. A code that stands for
  // no letter gives none.
  EXPECT_EQ(TrainerIdentity::dezName(table({{"cartOt", "50"}})), "");
  EXPECT_EQ(TrainerIdentity::dezName(table({{"cartOt", "0080"}})), std::nullopt);
  // The secret id 9 becomes 0 for generation 1. The 3 is the length of KAI.
  EXPECT_EQ(TrainerIdentity::key(1, 1234, "KAI", 9), "1|1234|3|KAI|0");
}

TEST(TrainerIdentity, ASaveWithoutSecretIdLearnsItFromTheOwnCreatures) {
  // The save names no secret id. The party creature has the same id and name, so its 4321 is taken
  // over.
  const Value save = table({{"trainerId", 100}, {"name", "ANA"}, {"party", list({third(1, 1, 100, 4321)})}});
  const auto profile = TrainerIdentity::profile(save, 3);
  ASSERT_TRUE(profile);
  EXPECT_EQ(*profile, (TrainerProfile{100, 4321, "ANA"}));
  const Owners owners{{TrainerIdentity::key(3, 100, "ANA", 4321), *profile}};
  const Ref<Table> plain = table({{"otId", 4321 * 65536.0 + 100}});  // as written by old tools
  // The owner comes back as a pointer into owners, so the map must outlive it. The record has no
  // name; the own profile supplies it, and without that profile nobody is found.
  EXPECT_EQ(TrainerIdentity::owner(plain, 3, owners, &*profile), &owners.begin()->second);
  EXPECT_EQ(TrainerIdentity::owner(plain, 3, owners, nullptr), nullptr);
  EXPECT_EQ(TrainerIdentity::owner(table({{"otId", 100}, {"otName", "ANA"}}), 3, owners, &*profile), &owners.begin()->second);
  // A traded creature is not taken for the player's own, even if the numbers fit.
  plain->set("traded", true);
  EXPECT_EQ(TrainerIdentity::owner(plain, 3, owners, &*profile), nullptr);
}

TEST(TrainerIdentity, ShiningNatureAndFormStay) {
  const TrainerProfile target{.id = 300, .sid = 7, .name = "LEO"};
  int changed = 0;
  for (int species : {1, Kivvet::LETTER_SPECIES, 290})
    for (uint32_t seed = 1; seed < 400; ++seed)
      for (bool shiny : {true, false}) {
        // The xor of both halves with id and secret id is seed & 7 here, and below 8 means shiny.
        // The first kind is shiny under the old trainer 100/200. The second is plain there, as the
        // xor is at least 384, but would turn shiny under 300/7 and so needs a new personality.
        const uint32_t low = seed * 40503 & 0xFFFF, high = shiny ? (low ^ 100 ^ 200 ^ (seed & 7)) : (low ^ 300 ^ 7 ^ (seed & 7));
        const uint32_t was = high << 16 | low;
        const auto now = TrainerIdentity::personality(third(was, species, 100, 200), target);
        ASSERT_TRUE(now);
        EXPECT_EQ(Kivvet::isShiny(*now, 300, 7), Kivvet::isShiny(was, 100, 200));
        EXPECT_EQ(*now % 25, was % 25);
        const bool letters = species == Kivvet::LETTER_SPECIES;
        EXPECT_TRUE(letters || (*now & 255) == (was & 255));
        EXPECT_TRUE(!letters || !shiny || Kivvet::letterForm(*now) == Kivvet::letterForm(was));
        // For species 290 the upper half modulo 10 must stay on the same side of 5.
        EXPECT_TRUE(species != 290 || ((*now >> 16) % 10 < 5) == ((was >> 16) % 10 < 5));
        changed += *now != was;
      }
  // Guards against a loop that tests nothing: of 2394 rounds, the 1197 plain ones cannot keep
  // their number.
  EXPECT_GT(changed, 1000);
  EXPECT_EQ(TrainerIdentity::personality(table({{"personality", -1}}), target).error(), "A Gen 3 Kivvet has no valid personality value.");
}

TEST(TrainerIdentity, ANewNameFitsTheCartridge) {
  const Ref<Table> dez = table({{"cartOt", "8081828384505050505050"}, {"ot", "ABCDE"}});
  ASSERT_TRUE(TrainerIdentity::rename(*dez, "LEO", 1));
  // Only the three letters and the end mark 50 are written; the bytes behind them, such as the 84,
  // stay.
  EXPECT_EQ(dez->get("cartOt"), "8B848E5084505050505050");
  EXPECT_EQ(dez->get("ot"), "LEO");
  // Success with the value false: the name was already there and nothing changed.
  EXPECT_FALSE(*TrainerIdentity::rename(*dez, "LEO", 1));
  EXPECT_EQ(TrainerIdentity::nameCodes("ABCDEFGH", 2).error(), "The trainer name is longer than the game's seven-character limit.");
  EXPECT_EQ(TrainerIdentity::nameCodes("Ä", 1).error(), "The trainer name cannot be represented in a Gen 1 save.");
}

}  // namespace box
