/*
 * Exercises the daycare and its breeding on a running game: a pair is put into the daycare record,
 * the random stream is set to chosen draws, and the record, the party and the seed are then
 * compared with exact values. Couple supplies the map, made-up species and the search for a seed.
 * The breeding tests go from the compatibility of a pair through laying, inheritance and species
 * to hatching; the later ones cover keeping, payment and the saved record. Results depend on the
 * number and order of draws, so the stream has to be set directly before the call that is
 * measured.
 */
#include "gen3/field/daycare.hpp"

#include "gen3/field/field_bench.hpp"

namespace gen3 {

struct Couple : FieldBench {
  explicit Couple(const std::string& edition = "brakken") : FieldBench(edition) {
    enter("HOME_TOWN", 10, 10);
    // Emptied after the map is entered, so that the first creature a test gives stands in party
    // slot 1.
    game->session->party = list();
  }
  Daycare& care() { return *field().daycare; }
  Breeding& breeding() { return care().breeding; }
  Ref<Table> record() { return care().state(); }

  // Rows of species that no practice cartridge has: gender by ratio, groups as given.
  void species(int number, int group, int ratio = 127, int other = 0) {
    Table& meta = *kivvet.tables.meta;
    const Value like = meta.get(7);
    // A deep copy, because the row of species 7 must keep its own groups and ratio while the new
    // number gets others.
    const Value made = deepCopy(like);
    made.table()->set("eggGroup1", group);
    made.table()->set("eggGroup2", other ? other : group);
    made.table()->set("genderRatio", ratio);
    meta.set(number, made);
    // Numbers that already have rows keep them. New ones share the very table of species 7, so
    // changing such a row would change species 7 as well.
    for (const Ref<Table>& rows : {kivvet.tables.names, kivvet.tables.stats, kivvet.tables.learnsets, kivvet.tables.abilities})
      if (!rows->has(number)) rows->set(number, rows->get(7));
  }
  // The trainer defaults to 7 on both sides of a pair. A test passes 8 for one of them when it
  // needs parents of different trainers, which raises the compatibility.
  Ref<Creature> creature(int number, uint32_t personality, uint32_t trainer = 7) {
    auto dez = Party::make(kivvet, game->rng, number, 10, {.fixedPersonality = personality});
    dez->otId = trainer;
    return dez;
  }
  void pair(const Ref<Creature>& one, const Ref<Creature>& other) {
    Daycare::setDez(record(), 1, one);
    Daycare::setDez(record(), 2, other);
  }

  // Sets the main random stream so that its next draws leave these remainders.
  struct Draw {
    int modulo, rest;
  };
  // Tries seeds from 0 upwards on a generator of its own and stores the first one that fits, so
  // the game's stream still has all the listed draws ahead of it. A wrong remainder ends the
  // attempt early. The search has no upper limit: a rest that its modulo can't leave, such as {2,
  // 2}, would never return.
  void nextDraws(std::initializer_list<Draw> draws) {
    for (uint32_t seed = 0;; ++seed) {
      GbaRandom random(seed);
      if (std::ranges::all_of(draws, [&](const Draw& draw) { return random.next() % draw.modulo == draw.rest; })) {
        game->rng.main.seed = seed;
        return;
      }
    }
  }
};

// The low byte of the personality is measured against the gender ratio: with the default of 127,
// 0x10 = 16 lies below it and is female, 0xF0 = 240 lies above it and is male.
constexpr uint32_t FEMALE = 0x10, MALE = 0xF0;

TEST(Breeding, CompatibilityOfPairs) {
  Couple in;
  constexpr int PARTNER = 132, NOBODYS = 300, SAME = 301, RELATED = 302, STRANGE = 303, ITSELF = 304;
  in.species(PARTNER, 13, 255);
  in.species(NOBODYS, 15);
  in.species(SAME, 3);
  in.species(RELATED, 5, 127, 3);
  in.species(STRANGE, 8);
  in.species(ITSELF, 3, 255);
  struct Case {
    int one, other;
    uint32_t left, right;
    bool sameTrainer;
    int level, shared;
  };
  // Level 0 means no egg: two of species 132, group 15 even beside 132, equal genders, or no
  // common group. One shared group is enough, as with RELATED, whose second group is 3. The same
  // species with different trainers gives 70; losing either advantage gives 50, losing both 20.
  // Beside 132 gender doesn't matter, and the pair counts as different species.
  for (const Case& c : {Case{PARTNER, PARTNER, FEMALE, MALE, false, 0, 0}, Case{NOBODYS, PARTNER, FEMALE, MALE, false, 0, 0},
                        Case{PARTNER, SAME, MALE, MALE, true, 20, 51}, Case{PARTNER, SAME, MALE, MALE, false, 50, 128},
                        Case{ITSELF, PARTNER, MALE, MALE, false, 50, 128}, Case{ITSELF, SAME, MALE, MALE, false, 0, 0},
                        Case{SAME, SAME, FEMALE, FEMALE, false, 0, 0}, Case{SAME, SAME, FEMALE, MALE, false, 70, 254},
                        Case{SAME, SAME, FEMALE, MALE, true, 50, 177}, Case{SAME, RELATED, FEMALE, MALE, false, 50, 128},
                        Case{SAME, RELATED, FEMALE, MALE, true, 20, 51}, Case{SAME, STRANGE, FEMALE, MALE, false, 0, 0}}) {
    in.pair(in.creature(c.one, c.left), in.creature(c.other, c.right, c.sameTrainer ? 7 : 8));
    const int level = in.breeding().compatibility(in.record(), true);
    EXPECT_EQ(level, c.level) << c.one << ' ' << c.other;
    // The shared scale also depends on whether the species are equal: level 50 becomes 177 for one
    // species and 128 for two.
    EXPECT_EQ(Breeding::toModScale(level, c.one == c.other), c.shared) << c.one << ' ' << c.other;
  }
  // The way back uses bands, tested at their edges: 1 to 69 is 20, 70 to 229 is 50, 230 to 254 is
  // 70. The values made above, 51, 128, 177 and 254, all fall into the band of the level they came
  // from. Both 0 and 255 mean no egg.
  for (auto [shared, level] : {std::pair{0, 0}, {1, 20}, {69, 20}, {70, 50}, {229, 50}, {230, 70}, {254, 70}, {255, 0}})
    EXPECT_EQ(Breeding::fromModScale(shared), level) << shared;
}

// Checked once in 256 steps of the second creature, with a single draw; then 16 bits in the one family.
TEST(Breeding, AnEggIsLaidOnTheRightStep) {
  Couple in;
  in.species(301, 3);
  in.pair(in.creature(301, FEMALE), in.creature(301, MALE, 8));
  // The first step brings the count to 254 and must not touch the stream; the second brings it to
  // 255, where the low byte is full and the check is made.
  in.record()->child("steps").set(2, 253);
  const uint32_t before = in.game->rng.main.seed;
  in.care().step();
  EXPECT_EQ(in.game->rng.main.seed, before);
  // Level 70 puts the limit at 65535 * 70 / 100 = 45874. A draw of 45875 just misses, since 45875
  // * 100 / 65535 is 70, while 45874 gives 69 and lays the egg.
  in.nextDraws({{65536, 65535 * 70 / 100 + 1}});
  GbaRandom same = in.game->rng.main;
  same.next();
  in.care().step();
  EXPECT_EQ(in.game->rng.main.seed, same.seed);
  EXPECT_FALSE(Daycare::isEggPending(in.record()));

  // 510 + 1 = 511 again has a low byte of 255, so the check goes by the low byte and not by the
  // whole count.
  in.record()->child("steps").set(2, 510);
  in.nextDraws({{65536, 65535 * 70 / 100}});
  same = in.game->rng.main;
  same.next();
  // The second draw is brought into 1 to 65534, so the stored personality of a laid egg is never
  // 0.
  const int personality = same.next() % 65534 + 1;
  in.care().step();
  EXPECT_TRUE(Daycare::isEggPending(in.record()));
  EXPECT_EQ(in.record()->get("offspringPersonality"), personality);
  EXPECT_TRUE(in.flag(0x266));
}

TEST(Breeding, InheritsThreeIvsFromTheParents) {
  struct Case {
    std::string_view edition;
    std::array<int, 3> draws, picked;
  };
  // Three draws pick from a shrinking list of the stats 1 to 6, three more pick the parent. In
  // brakken the picked stat leaves the list, so all three differ. The torvane rows fit a list that
  // loses the entry at the round's own index: draws 1, 0, 0 pick 2, drop 1, pick 2 again, drop 3,
  // and pick 2 a third time.
  for (const Case& c : {Case{"brakken", {0, 0, 0}, {1, 2, 3}}, Case{"brakken", {1, 0, 0}, {2, 1, 3}}, Case{"torvane", {0, 0, 0}, {1, 2, 2}},
                        Case{"torvane", {1, 0, 0}, {2, 2, 2}}, Case{"torvane", {0, 1, 1}, {1, 3, 4}}}) {
    Couple in{std::string(c.edition)};
    in.pair(in.creature(7, FEMALE), in.creature(7, MALE));
    in.nextDraws({{6, c.draws[0]}, {5, c.draws[1]}, {4, c.draws[2]}, {2, 0}, {2, 1}, {2, 0}});
    const Ref<Creature> egg = in.creature(7, FEMALE);
    GbaRandom after = in.game->rng.main;
    // Set once more after the egg is made, because making a creature is handed the same random
    // streams.
    in.nextDraws({{6, c.draws[0]}, {5, c.draws[1]}, {4, c.draws[2]}, {2, 0}, {2, 1}, {2, 0}});
    after = in.game->rng.main;
    for (int i = 0; i < 6; ++i) after.next();
    const Breeding::Inherited inherited = in.breeding().inheritIVs(*egg, in.record());
    EXPECT_EQ(inherited.ivs, c.picked) << c.edition << c.draws[0];
    EXPECT_EQ(inherited.from, (std::array{1, 2, 1}));
    EXPECT_EQ(in.game->rng.main.seed, after.seed);
    // Only the last pick is compared: where a stat was picked twice, the later parent overwrites
    // the earlier one. The last parent is slot 1 in every row.
    const std::string_view last = Breeding::IV_KEYS[size_t(c.picked[2] - 1)];
    EXPECT_EQ(*egg->ivs->find(last), *in.care().dez(in.record(), 1)->ivs->find(last));
  }
}

TEST(Breeding, TheEggIsOfTheMothersLine) {
  Couple in;
  for (int number : {29, 32, 301, 302, 303, 360, 202}) in.species(number, 3, number == 29 ? 254 : number == 32 ? 0 : 127);
  in.species(132, 13, 255);
  // The evolutions are replaced by a small tree, 301 to 302 to 303, with 304 also leading to 302.
  // Going back from 303 has to pass two stages and then settle on 301, not 304.
  in.kivvet.tables.evolutions = table();
  auto becomes = [&](int from, int to) { in.kivvet.tables.evolutions->set(from, list({table({{"target", to}})})); };
  becomes(302, 303);
  becomes(301, 302);
  becomes(304, 302);
  EXPECT_EQ(in.breeding().eggSpecies(303), 301);

  auto parents = [&](const Ref<Creature>& one, const Ref<Creature>& other, int pending = 1) {
    in.pair(one, other);
    in.record()->set("offspringPersonality", pending);
    const Breeding::Parents p = in.breeding().parentSlots(in.record());
    return std::array{p.species, p.mother, p.father};
  };
  // The results are species, mother slot and father slot. The line comes from the female wherever
  // she stands, and 132 takes the mother's place beside a male.
  EXPECT_EQ(parents(in.creature(360, MALE), in.creature(303, FEMALE)), (std::array{301, 2, 1}));
  EXPECT_EQ(parents(in.creature(303, MALE), in.creature(132, 1)), (std::array{301, 2, 1}));
  // The pending personality decides between 29 and 32: with bit 15 set, as in 0x8000, the egg is
  // 32; 0x7FFF leaves it clear and gives 29.
  EXPECT_EQ(parents(in.creature(29, FEMALE), in.creature(132, 1), 0x8000), (std::array{32, 1, 2}));
  EXPECT_EQ(parents(in.creature(29, FEMALE), in.creature(132, 1), 0x7FFF), (std::array{29, 1, 2}));

  // The record still holds the last pair, without items, so 360 is turned into 202. Item 221 on
  // one parent keeps it 360.
  EXPECT_EQ(in.breeding().alterEggSpeciesWithIncenseItem(360, in.record()), 202);
  in.care().dez(in.record(), 2)->heldItem = 221;
  EXPECT_EQ(in.breeding().alterEggSpeciesWithIncenseItem(360, in.record()), 360);
}

TEST(Breeding, FromThePendingEggToAYoungOne) {
  Couple in;
  in.game->session->trainerId = 0x12345;
  in.give({33});
  in.pair(in.creature(7, FEMALE), in.creature(7, MALE, 8));
  in.record()->set("offspringPersonality", 0x4321);
  in.record()->set("eggPending", true);
  in.record()->set("stepCounter", 9);
  const Ref<Creature> egg = in.breeding().giveEggFromDaycare();
  ASSERT_TRUE(egg);
  EXPECT_EQ(egg->personality & 0xFFFF, 0x4321u);
  EXPECT_TRUE(egg->egg() && egg->friendship == 20 && egg->level == 5);
  EXPECT_EQ(Party::at(*in.game->session, 2, &in.kivvet), egg);
  EXPECT_FALSE(Daycare::isEggPending(in.record()));

  // As it comes from a parent.
  egg->ivs->hp = 0;
  in.kivvet.applyStats(*egg);
  egg->ivs->hp = 31;
  // With the daycare empty, the walk can't lay another egg, and step reports only the one in the
  // party.
  in.pair(nullptr, nullptr);
  int steps = 1;
  for (; !in.care().step() && steps < 10000; ++steps) {
  }
  // The step counter starts from 0 once the egg is handed over; had the 9 stayed, this would be
  // nine fewer. The first tick comes at step 255 and the next ones 256 apart. Twenty ticks use up
  // the friendship of 20, and the one after them hatches.
  EXPECT_EQ(steps, 20 * 256 + 255);
  in.care().hatch(2);
  // The trainer id 0x12345 is split: the low 16 bits, 0x2345, become otId, and the rest, 1,
  // becomes otSecretId.
  EXPECT_TRUE(!egg->egg() && !egg->nickname && egg->friendship == 120 && egg->otId == 0x2345u && egg->otSecretId == 1);
  EXPECT_EQ(egg->hp, egg->maxHp);
}

TEST(Daycare, OneEggHatchesAtATime) {
  struct Case {
    std::string_view edition;
    bool warm;
    std::array<int, 3> eggs, after;
    int ready;
  };
  // A warm companion doubles the speed in torvane only, and 1 less 2 stops at 0. The eggs have the
  // same ability but don't count as companions. In the last row the egg in slot 3 is already at 0:
  // the tick reports that slot and ends, so the egg after it keeps its 3.
  for (const Case& c : {Case{"brakken", true, {5, 1, 3}, {4, 0, 2}, 0}, Case{"torvane", true, {5, 1, 3}, {3, 0, 1}, 0},
                        Case{"torvane", false, {5, 1, 3}, {4, 0, 2}, 0}, Case{"torvane", false, {5, 0, 3}, {4, 0, 3}, 3}}) {
    Couple in{std::string(c.edition)};
    const int ability = int(in.game->constantSet().require("abilities", "ABILITY_FLAME_BODY"));
    const Ref<Creature> first = in.give({33});
    first->ability = c.warm ? ability : 1;
    for (int left : c.eggs) {
      const Ref<Creature> egg = in.give({33});
      egg->isEgg = true;
      egg->friendship = left;
      egg->eggCycles = left;
      egg->ability = ability;
    }
    EXPECT_EQ(in.care().tickEggCycles().value_or(0), c.ready) << c.edition;
    for (int i = 0; i < 3; ++i)
      EXPECT_EQ(Party::at(*in.game->session, i + 2, &in.kivvet)->friendship, c.after[size_t(i)]) << c.edition << i;
  }
}

TEST(Daycare, KeepsThemLearningAndInOrder) {
  Couple in;
  const Ref<Creature> one = in.give({33}, 10), two = in.give({33}, 10), stays = in.give({33}, 10);
  one->hp = 1;
  one->status = "SLP";
  one->sleep = 2;
  one->pp->set(1, 0);
  // Slot 1 is used each time because the party closes up behind the creature that leaves. At the
  // third call both places are taken and one creature is left in the party.
  EXPECT_EQ(in.care().deposit(1), 1);
  EXPECT_EQ(in.care().deposit(1), 2);
  EXPECT_EQ(in.care().deposit(1), std::nullopt);
  EXPECT_EQ(Party::at(*in.game->session, 1, &in.kivvet), stays);
  // Depositing clears the status and refills the PP but leaves the HP at 1; those are restored on
  // the way out.
  EXPECT_TRUE(one->hp == 1 && one->status.empty() && !one->sleep && one->pp->get(1) == one->maxPp->get(1));
  EXPECT_EQ(in.game->session->modData->get("brakken_daycare")["daycare"].table(), in.game->session->daycare.get());

  const int most = 40000;
  in.record()->child("steps").set(2, most);
  const int levels = in.care().levelsGained(two.get(), most);
  EXPECT_GT(levels, 5);
  // The price is 100 for the stay and 100 for each level gained, so taking a creature back at once
  // still costs 100.
  EXPECT_EQ(in.care().cost(two.get(), most), 100 + 100 * levels);
  EXPECT_EQ(in.care().cost(one.get(), 0), 100);
  EXPECT_EQ(in.care().take(1), 7);
  EXPECT_EQ(one->hpLeft(), one->maxHp);
  // The second creature moves up into place 1 and has to bring its step count along, or its levels
  // and price would be lost.
  EXPECT_EQ(in.care().dez(in.record(), 1), two);
  EXPECT_EQ(in.record()->get("steps")[1], most);
  EXPECT_EQ(in.care().take(1), 7);
  EXPECT_EQ(two->level, 10 + levels);
  EXPECT_EQ(in.care().count(in.record()), 0);

  // With four moves known the oldest one goes. Records of other tools stay records.
  const Ref<Creature> full = in.creature(7, MALE);
  full->moves = list({1, 2, 3, 4});
  EXPECT_FALSE(in.care().teachMove(full.get(), 3));
  EXPECT_TRUE(in.care().teachMove(full.get(), 33));
  EXPECT_TRUE(full->move(1) == 2 && full->move(4) == 33 && full->pp->get(4) == in.kivvet.movePp(33));
  // When the list holds records instead of numbers, the new move is stored as a record too, and
  // the PP of 3 in the old record is carried over.
  full->moves = list({table({{"id", 5}, {"pp", 3}, {"maxPp", 9}}), 0, 0, 0});
  EXPECT_TRUE(in.care().teachMove(full.get(), 33));
  EXPECT_TRUE(full->moves->get(2)["id"] == 33 && full->pp->get(1) == 3);
}

// A session that brings a record of its own wins; tools that hold the stored one see it.
TEST(Daycare, TheSessionsOwnRecordWins) {
  Couple in("torvane");
  const Ref<Table> stored = in.record();
  EXPECT_EQ(Daycare::saveKey(*in.game->session), "torvane_daycare");
  in.game->session->daycare = table({{"stepCounter", 77}});
  // The contents are taken over into the stored table, which stays the same object, so references
  // taken earlier remain valid. Fields absent from the session's record, such as the steps, are
  // filled with their start values.
  EXPECT_EQ(in.record(), stored.get());
  EXPECT_EQ(stored->get("stepCounter"), 77);
  EXPECT_EQ(stored->get("steps")[2], 0);
}

}  // namespace gen3
