// Wild creatures depend on every draw before: these tests say which draws come, in which order, and what each decides.
#include "gen3/field/encounters.hpp"

#include <gtest/gtest.h>

#include "gen3/field/collision.hpp"
#include "gen3/field/encounter_dunmere.hpp"
#include "gen3/field/encounter_kestmar.hpp"
#include "gen3/session/mb.hpp"
#include "tests/gen3/session/bench.hpp"

namespace gen3 {
namespace {

// A wish of {1, 0} is granted by any draw, since every number modulo 1 is 0. It stands for a draw
// that must come but whose value doesn't matter.
struct Wish {  // a wanted draw: out of `of`, from `low` to `high`
  int of, low, high;
  Wish(int of, int value) : of(of), low(value), high(value) {}
  Wish(int of, int low, int high) : of(of), low(low), high(high) {}
};

// Members are built in the order they stand here, so `field` must come before `wild`, which refers
// into it. The game holds the same table as `tables`, so what a test sets there later is seen by
// the rules without another call.
struct WildBench : tests::Gen3Bench {
  Kivvet kivvet;
  Field field;
  Encounters& wild = *field.encounters;
  Ref<Table> tables = table();

  explicit WildBench(std::string_view edition) : Gen3Bench(edition), field(*game) {
    game->kivvet = &kivvet;
    game->data->set("gen3Encounters", tables);
    game->session->map = "MEADOW";
    for (int species = 1; species <= 20; ++species) {
      kivvet.tables.names->set(species, "DEZ " + std::to_string(species));
      // Species 2 alone has type 8, so a rule that looks for that type has one candidate. Species
      // 3 alone has the same common and rare item.
      kivvet.tables.types->set(species, list({species == 2 ? 8 : 0, species == 2 ? 8 : 0}));
      kivvet.tables.meta->set(species, table({{"genderRatio", 127}, {"itemCommon", 10}, {"itemRare", species == 3 ? 10 : 11}}));
    }
  }
  static Value slots(int count) {  // species 1 to `count`, levels 10 to 12
    auto made = list();
    for (int i = 1; i <= count; ++i) made->append(table({{"species", i}, {"minLevel", 10}, {"maxLevel", 12}}));
    return made;
  }
  void live(int rate) {
    tables->set("MEADOW", table({{"land", table({{"rate", rate}, {"slots", slots(12)}})},
                                 {"water", table({{"rate", rate}, {"slots", slots(5)}})},
                                 {"fishing", table({{"slots", slots(7)}})}}));
  }
  // The party list keeps the creature alive, and each call puts a new list in place of the old
  // one. Use the returned reference only until the next call.
  Creature& lead(int ability = 0, int item = 0, int level = 30, uint32_t personality = 0) {
    auto dez = make<Creature>();
    dez->species = 1;
    dez->level = level;
    dez->hp = 20;
    dez->ability = ability;
    dez->heldItem = item;
    dez->personality = personality;
    game->session->party = list({Value(dez)});
    return *dez;
  }
  int ability(std::string_view name) { return int(game->constantSet().require("abilities", name)); }

  // From now on the game's draws come as wished. `drawn` tells how many there were.
  void script(std::initializer_list<Wish> wishes) {
    // Tries seeds from 1 upwards until one grants all wishes in order, each wish taking one draw.
    // The wishes {100, 39}, {3, 1} and {25, 17} need about 7500 tries. A wish that can't come
    // true, such as a value not below `of`, would keep this loop running for ever.
    for (uint32_t seed = 1;; ++seed) {
      GbaRandom tried(seed);
      const auto granted = [&](const Wish& wish) {
        const int value = tried.next() % wish.of;
        return value >= wish.low && value <= wish.high;
      };
      if (!std::ranges::all_of(wishes, granted)) continue;
      from_ = game->rng.main.seed = seed;
      return;
    }
  }
  // Replays the main stream from the seed that `script` chose until its state equals the game's,
  // and counts the draws. The count runs on over several calls of the rules until the next
  // `script`. It is -1 if the state isn't met within `most` draws, as after a test sets the seed
  // by hand.
  int drawn(int most = 5000) const {
    GbaRandom again(from_);
    for (int count = 0; count <= most; ++count, again.next())
      if (again.seed == game->rng.main.seed) return count;
    return -1;
  }

 private:
  uint32_t from_ = 0;
};

// --- what both families share

TEST(Encounters, AMapIsFoundByAllItsNames) {
  WildBench b("brakken");
  const struct {
    const char *key, *asked;
  } CASES[] = {
      {"MEADOW", "MEADOW"}, {"BK_MEADOW", "MEADOW"}, {"MEADOW", "BK_MEADOW"}, {"ROUTE7", "XX_ROUTE_7_NORTH"}, {"BK_ROUTE_12", "ROUTE12"}};
  for (const auto& c : CASES) {
    // Only one key is present in each round, so a hit can't come from an earlier row. "ROUTE"
    // alone must find nothing, even beside "ROUTE7".
    b.tables->clear();
    b.tables->set(c.key, table({{"land", WildBench::slots(1)}}));
    EXPECT_TRUE(b.wild.tableFor(c.asked).isTable()) << c.asked;
    EXPECT_TRUE(b.wild.tableFor("ROUTE").isNone());
  }
}

TEST(Encounters, AreasAreReadFromSeveralFormats) {
  // A bare list takes the rate handed in, here 15, while a table with "mons" but no rate gets 21.
  // An empty list or a plain number gives no area at all.
  const auto bare = EncounterHelpers::normalizeArea(WildBench::slots(2), 15);
  EXPECT_EQ(bare->rate, 15);
  EXPECT_EQ(EncounterHelpers::normalizeArea(table({{"mons", WildBench::slots(2)}}))->rate, 21);
  EXPECT_FALSE(EncounterHelpers::normalizeArea(list()));
  EXPECT_FALSE(EncounterHelpers::normalizeArea(Value(3)));

  WildBench b("brakken");
  // Weights without a slot don't count: three slots weigh 50 together, so the draw is made out of
  // 50 and 49 is the last value of the third slot.
  b.script({{50, 49}, {1, 0}});
  const Value last = b.wild.helpers->pickSlot(WildBench::slots(3), EncounterHelpers::LAND_WEIGHTS);  // three slots weigh 50
  EXPECT_EQ(last["species"], 3);
  EXPECT_EQ(b.wild.helpers->levelOf(table({{"level", 7}})), 7);
  EXPECT_EQ(b.drawn(), 2) << "a fixed level draws too";
  // An entry without levels gives 5 and takes no draw, unlike the fixed level above.
  EXPECT_EQ(b.wild.helpers->levelOf({}), 5);
  EXPECT_EQ(b.drawn(), 2);
  // The span between these two levels doesn't fit in an int, so this checks that the result stays
  // within 100 all the same.
  const Value nonsense = table({{"minLevel", -2147483648.0}, {"maxLevel", 2147483647.0}});  // absurd levels of a mod
  EXPECT_LE(b.wild.helpers->levelOf(nonsense), 100);
}

TEST(Encounters, ARepellentKeepsTheWeakAway) {
  WildBench b("brakken");
  const EncounterHelpers& h = *b.wild.helpers;
  Creature& lead = b.lead();
  EXPECT_TRUE(h.wildLevelAllowedByRepel(1));
  // The lead has level 30, so with steps left 29 is turned away and 30 may come. Without a healthy
  // creature to compare with, even level 100 is refused.
  b.game->sem.setVar(*b.game->session, "repelSteps", 50);
  EXPECT_FALSE(h.wildLevelAllowedByRepel(29));
  EXPECT_TRUE(h.wildLevelAllowedByRepel(30));
  lead.hp = 0;
  EXPECT_FALSE(h.wildLevelAllowedByRepel(100)) << "nobody can walk ahead";
}

// --- the first family

struct KestmarWilds : testing::Test, WildBench {
  KestmarWilds() : WildBench("brakken") {}
  // The cast is to a reference, so an edition whose rules are of the other family throws here
  // instead of running the tests on the wrong rules.
  KestmarEncounterRules& rules = dynamic_cast<KestmarEncounterRules&>(wild.rules());
  // Both flags are written on each call, so the two flutes are never on together and flute(0)
  // turns both off.
  void flute(int flag) {
    game->flags.setFlag(Value(game->session->store), 0x803, flag == 0x803);
    game->flags.setFlag(Value(game->session->store), 0x804, flag == 0x804);
  }
};

TEST_F(KestmarWilds, NoEncountersForSomeStepsAfterABattle) {
  // At rate 5 there are 8 steps of peace with a leak of 5. Flute 0x804 makes that 16 and 2, and
  // with item 190 and ability 1 on top it becomes 42 and 0. Rate 80 leaves no peace, and at 79
  // flute 0x803 brings it down to 0 as well.
  const struct {
    int rate, flute, item, ability, steps, leak;
  } CASES[] = {{5, 0, 0, 0, 8, 5},   {5, 0x803, 0, 0, 4, 7},    {5, 0x804, 0, 0, 16, 2}, {5, 0, 190, 0, 10, 3},
               {5, 0, 0, 35, 4, 10}, {5, 0x804, 190, 1, 42, 0}, {79, 0x803, 0, 0, 0, 7}, {80, 0, 0, 0, 0, 5}};
  for (const auto& c : CASES) {
    flute(c.flute);
    lead(c.ability, c.item);
    EXPECT_EQ(rules.cooldownMinSteps("land", c.rate), (KestmarEncounterRules::Cooldown{c.steps, c.leak})) << c.steps;
  }
  EXPECT_FALSE(rules.cooldownMinSteps("land", {}));
}

TEST_F(KestmarWilds, ItemsAndAbilitiesChangeTheRate) {
  // The rate is counted in sixteenths: 20 * 16 = 320. A buff of 20 adds only 1, a bike leaves four
  // fifths (256), flute 0x803 adds half (480) and ability 35 doubles (640). Each influence is
  // undone before the next, so the numbers don't mix.
  EXPECT_EQ(rules.encounterRate(20, false), 320);
  EXPECT_EQ(rules.encounterRate(100, false), 1600);
  wild.state.encounterRateBuff = 20;
  EXPECT_EQ(rules.encounterRate(20, false), 321);
  wild.state.encounterRateBuff = 0;
  game->player->biking = true;
  EXPECT_EQ(rules.encounterRate(20, false), 256);
  game->player->biking = false;
  flute(0x803);
  EXPECT_EQ(rules.encounterRate(20, false), 480);
  flute(0);
  lead(35);
  EXPECT_EQ(rules.encounterRate(20, false), 640);
  lead().ability.reset();  // usually absent: it follows from the species
  kivvet.tables.abilities->set(1, list({35, 0}));
  EXPECT_EQ(rules.encounterRate(20, false), 640);
  // The lead still has ability 35 here, so 320 instead of 640 shows that the second argument
  // leaves the ability out.
  EXPECT_EQ(rules.encounterRate(20, true), 320);
}

TEST_F(KestmarWilds, RandomNumbersDrawnInAStep) {
  live(100);  // no steps without encounters, and the rate always passes
  lead();
  // These are the gate, the slot and the level: 59 is the last value the gate lets through, 98
  // falls on the eleventh slot, and 2 is added to the lowest level, 10, to make 12. The rate isn't
  // among them, as it draws from another stream.
  script({{100, 59}, {100, 98}, {3, 2}});
  const auto met = rules.step({.map = "MEADOW", .terrain = "land", .enterFromOther = true});
  ASSERT_TRUE(met);
  EXPECT_EQ(met->species, 11);
  EXPECT_EQ(met->level, 12);
  EXPECT_EQ(drawn(), 3);

  script({{100, 60}, {100, 60}});
  EXPECT_FALSE(rules.step({.map = "MEADOW", .terrain = "land", .enterFromOther = true}));
  EXPECT_EQ(drawn(), 1) << "stopped at the gate";

  script({{100, 60}, {3, 0}});
  EXPECT_EQ(rules.step({.map = "MEADOW", .terrain = "water"})->species, 2) << "no gate on the same ground";
  EXPECT_EQ(drawn(), 2);

  live(20);
  // At rate 20 the leak is 5, so a draw of 0 to 4 would break the peace and 5 is the first that
  // doesn't.
  script({{100, 5}, {1, 0}});
  EXPECT_FALSE(rules.step({.map = "MEADOW", .terrain = "land"}));
  EXPECT_EQ(drawn(), 1) << "at peace: the leak alone";
  // Six steps are enough to end the peace at rate 20, so no leak is drawn any more and the rate
  // itself is tried.
  wild.state.stepsSinceLastEncounter = 6;
  // Looks for a seed whose first draw modulo 1600 is at least 400, well above the rate of 320, so
  // the encounter must fail. The loop draws from a copy, so the stream still has that draw before
  // it. The failure then adds the area's rate, 20, to the buff.
  game->rng.encounter.seed = 0;
  while (GbaRandom(game->rng.encounter).next() % 1600 < 400) ++game->rng.encounter.seed;
  script({{1, 0}});
  EXPECT_FALSE(rules.step({.map = "MEADOW", .terrain = "land"}));
  EXPECT_EQ(drawn(), 0) << "the rate has a stream of its own";
  EXPECT_EQ(wild.state.encounterRateBuff, 20);
}

TEST_F(KestmarWilds, TheRoamerMayReplaceTheEncounter) {
  // Always offers a creature of level 20 and counts how often it was asked. Its "hp" has to reach
  // the encounter's own fields.
  struct Near : Roamer {
    int asked = 0;
    Value tryEncounter(Gen3Session&, std::string_view, std::string_view) override {
      ++asked;
      return table({{"species", 9}, {"level", 20}, {"roamer", true}, {"hp", 7}});
    }
  };
  auto near = std::make_unique<Near>();
  // The reference stays good after the move below, because only the pointer changes hands and the
  // object stays where it is.
  Near& roamer = *near;
  game->small.roamer = std::move(near);
  live(100);
  lead();
  const auto met = rules.rollLand("MEADOW");
  ASSERT_TRUE(met && met->roamer);
  EXPECT_EQ(met->own["hp"], 7);
  // The map now has two lists for the same ground. The roamer's level 20 is below the lead's 30,
  // so the repellent refuses it, and the roll must end there: asking again for the other list
  // would make `asked` 2.
  tables->get("MEADOW").table()->set("grass", slots(12));
  game->sem.setVar(*game->session, "repelSteps", 50);
  roamer.asked = 0;
  EXPECT_FALSE(rules.rollLand("MEADOW"));
  EXPECT_EQ(roamer.asked, 1) << "nobody else comes";
}

// --- the second

struct DunmereWilds : testing::Test, WildBench {
  explicit DunmereWilds(std::string_view edition = "torvane") : WildBench(edition) {}
  DunmereEncounterRules& rules = dynamic_cast<DunmereEncounterRules&>(wild.rules());
  EncounterStep here{.map = "MEADOW", .terrain = "land", .behavior = 2};
  // The personality can be larger than an int holds, so it goes through uint32_t before the
  // remainder is taken.
  static int natureOf(const WildEncounter& met) { return int(uint32_t(met.own["personality"].number()) % 25); }
};

TEST_F(DunmereWilds, RandomNumbersDrawnInAStep) {
  live(200);  // always passes
  lead();
  // The last ground equals that of `here`, so no gate is drawn. The script that follows only fixes
  // the point from which draws are counted.
  wild.state.dunmerePrevBehavior = 2;
  script({{1, 0}});
  for (int i = 0; i < 4; ++i) EXPECT_FALSE(rules.step(here));
  EXPECT_EQ(drawn(), 0) << "four steps of peace";

  // rate, slot, level, nature; then personalities of two draws each, until one has that nature
  script({{2880, 0, 2879}, {100, 39}, {3, 1}, {25, 17}});
  auto met = rules.step(here);
  ASSERT_TRUE(met);
  EXPECT_EQ(met->species, 2);
  EXPECT_EQ(met->level, 11);
  EXPECT_EQ(natureOf(*met), 17);
  EXPECT_TRUE(met->own["ivs"].isNone());
  // Four draws come before the personality and each try takes two, so the count is even and at
  // least 6. How many tries it takes depends on the seed.
  EXPECT_GE(drawn(), 6);
  EXPECT_EQ(drawn() % 2, 0);
  EXPECT_FALSE(rules.step(here)) << "peace again";

  // Four steps put the peace behind, so the only thing that can stop this step is the gate, which
  // opens because behaviour 3 differs from the 2 of the step before.
  wild.state.immunitySteps = 4;
  here.behavior = 3;
  script({{100, 60}});
  EXPECT_FALSE(rules.step(here));
  EXPECT_EQ(drawn(), 1) << "another ground has a gate";
}

TEST_F(DunmereWilds, TheLeadsAbilityInfluencesEncounters) {
  lead(ability("ABILITY_HUSTLE"));
  const Value entry = slots(1)[1];
  // A second draw follows the level for this ability. On 0 the highest level, 12, is taken. On 1
  // the drawn level goes down by one, so 2 gives 11 and not 12.
  script({{3, 1}, {2, 0}});
  EXPECT_EQ(rules.chooseLevel(entry), 12);
  script({{3, 2}, {2, 1}});
  EXPECT_EQ(rules.chooseLevel(entry), 11);
  EXPECT_EQ(drawn(), 2);

  const EncounterArea area{20, slots(12)};
  lead(ability("ABILITY_MAGNET_PULL"));
  // The first draw of 2 decides whether the ability works. On 0 the choice is among the slots of
  // type 8 only, here just one, hence a draw out of 1. On 1 the usual draw by weight follows, and
  // 99 is the twelfth slot.
  script({{2, 0}, {1, 0}, {3, 0}});
  EXPECT_EQ(rules.tryGenerate(area, DunmereEncounterRules::Kind::Land, false, false)->species, 2) << "the one of steel";
  script({{2, 1}, {100, 99}, {3, 0}});
  EXPECT_EQ(rules.tryGenerate(area, DunmereEncounterRules::Kind::Land, false, false)->species, 12);

  // Personality 7 means nature 7, since 7 % 25 = 7. When the draw of 2 gives 0, the wild one takes
  // that nature.
  lead(ability("ABILITY_SYNCHRONIZE"), 0, 30, 7);
  script({{2, 0}});
  EXPECT_EQ(natureOf(rules.createWild(1, 10)), 7);
  lead(ability("ABILITY_CUTE_CHARM"), 0, 30, 5);  // a female lead
  for (uint32_t seed = 0; seed < 30; ++seed) {
    game->rng.main.seed = seed;
    // A copy of the stream foretells the first draw: the charm works on 1 and 2 but not on 0.
    // Without it either gender may come, so nothing is checked then.
    const bool charmed = GbaRandom(seed).next() % 3 != 0;
    const auto met = rules.createWild(1, 10);
    if (charmed) {
      EXPECT_EQ(kivvet.gender(1, uint32_t(met.own["personality"].number())), "M") << seed;
    }
  }

  // Draws 0 and 2 give species 1 at level 12. A lead of level 17 is 5 above it, so a draw of 2
  // follows and 0 scares it away. At level 16 the gap is only 4, that draw is left out, and the
  // third draw is already the nature.
  lead(ability("ABILITY_INTIMIDATE"), 0, 17);
  script({{100, 0}, {3, 2}, {2, 0}});
  EXPECT_FALSE(rules.tryGenerate(area, DunmereEncounterRules::Kind::Land, false, true)) << "scared away";
  EXPECT_EQ(drawn(), 3);
  lead(ability("ABILITY_INTIMIDATE"), 0, 16);
  script({{100, 0}, {3, 2}, {25, 4}});
  EXPECT_EQ(natureOf(*rules.tryGenerate(area, DunmereEncounterRules::Kind::Land, false, true)), 4) << "not by one so small";
}

TEST_F(DunmereWilds, HeldItemsOfWildCreatures) {
  // An ordinary lead finds nothing up to 44, the common item 10 from 45 and the rare item 11 from
  // 95. With the keen ability 44 already gives the common item and 94 the rare one, but 19 still
  // nothing. Species 3 has the same item twice and holds it even on a draw of 0.
  const struct {
    int species, drawn, holds, keen;
  } CASES[] = {{1, 44, 0, 10}, {1, 45, 10, 10}, {1, 94, 10, 11}, {1, 95, 11, 11}, {1, 19, 0, 0}, {3, 0, 10, 10}};
  for (const auto& c : CASES) {
    lead();
    script({{100, c.drawn}});
    EXPECT_EQ(wild.wildHeldItem(c.species, false), c.holds) << c.drawn;
    lead(ability("ABILITY_COMPOUND_EYES"));
    script({{100, c.drawn}});
    EXPECT_EQ(wild.wildHeldItem(c.species, false), c.keen) << c.drawn;
  }
}

TEST_F(DunmereWilds, AnOutbreakBringsItsSpeciesAndMoves) {
  live(200);
  lead();
  game->session->outbreak =
      table({{"species", 15}, {"map", "MEADOW"}, {"probability", 50}, {"level", 14}, {"moves", list({33, 45, 0, 0})}});
  wild.state = {.immunitySteps = 4, .dunmerePrevBehavior = 2};
  // After the rate, 49 is just under the probability of 50. The outbreak brings its own species
  // and level, so neither slot nor level is drawn and the nature comes next.
  script({{1, 0}, {100, 49}, {25, 3}});
  const auto met = rules.step(here);
  ASSERT_TRUE(met);
  EXPECT_EQ(met->species, 15);
  EXPECT_EQ(met->own["moves"][1], 33);
  EXPECT_EQ(natureOf(*met), 3);
}

TEST_F(DunmereWilds, SwimmersBelowABridgeMeetWhatSwims) {
  // The same cell counts as no ground for encounters on foot and as water when surfing. Surfing
  // alone isn't enough, as behaviour 0 shows.
  const int bridge = MB::strictId("BIKE_BRIDGE_OVER_BARRIER");
  EXPECT_EQ(rules.classify(bridge, ""), "");
  game->player->surfing = true;
  EXPECT_EQ(rules.classify(bridge, ""), "water");
  EXPECT_EQ(rules.classify(0, ""), "");
}

// One long river; rare fish bite in six of its cells, which depend on a phrase.
TEST_F(DunmereWilds, RareOnesBiteWhereThePhraseSays) {
  constexpr int WIDTH = 10, HEIGHT = 45, SURFABLE = 0x15, WATERFALL = 0x13;
  // Each section has 15 rows of 10 cells. The first counts only 149 because of the waterfall at
  // (4, 0), so the second begins after 149 and the third after 149 + 150 = 299.
  cache.files["data/generated/gba/wild_extra.tdat"] =
      "return { rareFish = { sections = { { yMin = 0, yMax = 14, spotBase = 0 }, { yMin = 15, yMax = 29, spotBase = 149 }, { yMin = 30, "
      "yMax = "
      "44, "
      "spotBase = 299 } }, dez = { species = 18, level = 20 } } }";
  game->catalog.load(table({{"aliases", table({{"MAP_RARE_FISHING_ROUTE", "LONG_WATER"}})}}));
  auto behaviorAt = [](int x, int y) -> Behaviors::Id { return x == 4 && y == 0 ? WATERFALL : SURFABLE; };
  auto bites = [&](std::string_view map, int x, int y) { return rules.checkRareFishingSpot(map, {.x = x, .y = y}, WIDTH, behaviorAt); };

  std::set<int> told, found;  // numbers of cells, counted from 1 without the waterfall
  uint64_t seed = 777;
  for (int i = 0; i < 6;) {
    // The remainder keeps the seed to 32 bits, and the spot comes from its upper half. From 777
    // the seed becomes 2732865806, whose upper half is 41700, and 41700 % 447 = 129: the cell at x
    // 9, y 12. Spots 1 to 3 are dropped and drawn again without counting towards the six.
    seed = (1103515245 * seed + 12345) % (uint64_t(1) << 32);
    int spot = int(seed / 65536 % 447);
    if (spot == 0) spot = 447;
    if (spot > 3) {
      told.insert(spot);
      ++i;
    }
  }
  game->session->trendPhrases = list({table({{"rand", 777}})});
  for (int cell = 0; cell < WIDTH * HEIGHT; ++cell) {
    script({{100, 49}});
    // Cells before the waterfall have their index plus one as number. Those behind it have just
    // their index, since the waterfall takes no number: index 3 is 4 and index 5 is 5.
    if (cell != 4 && bites("LONG_WATER", cell % WIDTH, cell / WIDTH)) found.insert(cell < 4 ? cell + 1 : cell);
  }
  EXPECT_EQ(found, told);
  // 49 was the last draw that bites and 50 is the first that doesn't. Both calls together make one
  // draw, so another map is refused before any chance is tried.
  script({{100, 50}});
  EXPECT_FALSE(bites("LONG_WATER", 0, 0));
  EXPECT_FALSE(bites("MEADOW", 0, 0));
  EXPECT_EQ(drawn(), 1);
}

TEST(DunlowWilds, KnowFewerRulesButDrawIvs) {
  WildBench b("garrith");
  b.lead(b.ability("ABILITY_HUSTLE"));
  auto& rules = dynamic_cast<DunmereEncounterRules&>(b.wild.rules());
  // The ability has no effect in this edition: level 12 comes from a single draw, where the other
  // edition draws a second time and gives 11.
  b.script({{3, 2}});
  EXPECT_EQ(rules.chooseLevel(WildBench::slots(1)[1]), 12);
  EXPECT_EQ(b.drawn(), 1);
  EXPECT_TRUE(rules.createWild(1, 10).own["ivs"].isObject());
}

// --- the rod, and mods

TEST(Fishing, EachRodHasItsSlots) {
  for (const char* edition : {"brakken", "torvane"}) {
    const bool kestmar = edition == std::string_view("brakken");
    WildBench b(edition);
    b.live(20);
    // The seven slots are shared out: 1 and 2 to rod 0, 3 to 5 to rod 1, and 6 and 7 to rod 2. A
    // draw of 80 with rod 2 gives the last slot in one family and no catch in the other, written
    // as 0.
    const struct {
      int rod, drawn, species;
    } CASES[] = {{0, 69, 1}, {0, 70, 2}, {1, 59, 3}, {1, 79, 4}, {1, 80, 5}, {2, 39, 6}, {2, 40, 7}, {2, 80, kestmar ? 7 : 0}};
    for (const auto& c : CASES) {
      b.script({{100, c.drawn}, {3, 1}});
      const auto hooked = b.wild.rollFishing("MEADOW", c.rod, 0, 0);
      EXPECT_EQ(hooked ? hooked->species : 0, c.species) << edition << " " << c.rod << " " << c.drawn;
      if (hooked) {
        EXPECT_EQ(hooked->level, 11);
      }
    }
  }
}

TEST(Fishing, ModsMayChangeWhatBites) {
  WildBench b("brakken");
  b.live(20);
  // The hook calls whatever `mod` holds at that moment, so each part below swaps the function
  // without wrapping again. It must be set before the first fishing, as calling an empty
  // std::function throws.
  std::function<Results(events::Next, Args)> mod;
  b.runtime.wrap(
      events::Hook::EncounterFishing, [&](events::Next next, Args a) { return mod(next, a); }, "mod");
  auto fish = [&] { return b.wild.rollFishing("MEADOW", 0, 0, 0); };

  mod = [](events::Next next, Args a) {  // asks twice
    const Value first = next(a)[0], second = next(a)[0];
    EXPECT_EQ(first["speciesId"], second["speciesId"]);
    return Results(second);
  };
  b.script({{100, 75}, {3, 0}});
  EXPECT_EQ(fish()->species, 2);
  EXPECT_EQ(b.drawn(), 2) << "rolled once";

  mod = [](events::Next next, Args a) {  // only another level
    // Changes the first candidate in place before handing the arguments on, so the roll that
    // follows works with level 11.
    a[2].table()->get(1).table()->set("level", 11);
    return next(a);
  };
  b.script({{256, 0}, {1, 0}});
  EXPECT_EQ(fish()->level, 11);

  // Answers without calling `next`, so nothing is rolled. The species may be given by name. Level
  // 0 makes the answer invalid and the usual roll stands, whereas an empty answer means that
  // nothing bites.
  mod = [](events::Next, Args) { return Results(table({{"species", "DEZ_5"}, {"level", 40}})); };
  EXPECT_EQ(fish()->species, 5);
  mod = [](events::Next, Args) { return Results(table({{"species", "DEZ_5"}, {"level", 0}})); };
  b.script({{100, 0}, {3, 0}});
  EXPECT_EQ(fish()->species, 1) << "nonsense changes nothing";
  mod = [](events::Next, Args) { return Results(Value()); };
  EXPECT_FALSE(fish());
}

TEST(Encounters, AStepOnARealMapAndAModThatMeetsIt) {
  tests::PracticeGame practice("brakken");
  practice.hydrate();
  Game& game = *practice.game;
  Kivvet kivvet;
  ASSERT_TRUE(kivvet.install(game.cache));
  game.kivvet = &kivvet;
  Field field(game);
  game.session->map = "BK_ROUTE_1";
  MapDef& route = practice.map("BK_ROUTE_1");
  ASSERT_TRUE(field.collision->bindMap(route.id, Ref<MapDef>(&route)));
  // The last cell of each kind is kept. `path` is any cell that isn't "land".
  std::optional<Cell> grass, path;
  for (int y = 0; y < route.height; ++y)
    for (int x = 0; x < route.width; ++x) (field.encounters->terrainAt(x, y) == "land" ? grass : path) = Cell{x, y};
  ASSERT_TRUE(grass && path);

  // Many steps are needed because peace and chance let most of them pass. Both cells are tried in
  // turn, so the steps on the path run under the same state as those on the grass.
  int met = 0, bare = 0;
  for (int i = 0; i < 400; ++i) {
    if (const auto one = field.encounters->onStep(grass->x, grass->y)) {
      ++met;
      EXPECT_TRUE(kivvet.name(one->species));
    }
    bare += field.encounters->onStep(path->x, path->y).has_value();
  }
  EXPECT_GT(met, 5);
  EXPECT_EQ(bare, 0);

  game.runtime.wrap(
      events::Hook::EncounterRoll,
      [](events::Next, Args) {
        return Results(table({{"species", 3}, {"level", 9}}));
      },
      "mod");
  EXPECT_EQ(field.encounters->onStep(grass->x, grass->y)->species, 3);
  // The mod would answer here too, but a cell without wild creatures gives none whatever it says.
  EXPECT_FALSE(field.encounters->onStep(path->x, path->y));
}

}  // namespace
}  // namespace gen3
