// What a creature of generation 3 is, and every number that follows from it.
#include <gtest/gtest.h>

#include "base/save_serializer.hpp"
#include "events/runtime.hpp"
#include "gen3/creatures/experience.hpp"
#include "gen3/creatures/growth.hpp"
#include "gen3/creatures/ribbons.hpp"

namespace gen3 {

// Species 1 with 45 everywhere, species 2 with 100, species 3 learns many moves; there are no others.
struct Creatures : testing::Test {
  Kivvet kivvet;

  // Species 303 has base 1 in every stat, and only species 1 gets a learnset. Species 2 has no
  // meta entry, so tests can also see what happens when gender data is absent.
  Creatures() {
    for (auto [species, base] : {std::pair{1, 45}, {2, 100}, {303, 1}})
      kivvet.tables.stats->set(species, table({{"hp", base}, {"atk", base}, {"def", base}, {"spe", base}, {"spa", base}, {"spd", base}}));
    kivvet.tables.names->set(1, "MOSSY");
    kivvet.tables.names->set(2, "BIG BIRD");
    kivvet.tables.meta->set(1, table({{"growthRate", 0}, {"genderRatio", 127}, {"evYield", table({{"spe", 2}, {"atk", 1}})}}));
    kivvet.tables.abilities->set(1, list({5, 0}));
    kivvet.tables.abilities->set(2, list({5, 9}));
    auto learnset = list();
    // Move 10 comes twice, at levels 1 and 5, so that code walking the learnset has to skip a move
    // already known.
    for (auto [level, move] : {std::pair{1, 10}, {1, 11}, {3, 12}, {5, 10}, {6, 13}, {7, 14}})
      learnset->append(table({{"level", level}, {"move", move}}));
    kivvet.tables.learnsets->set(1, learnset);
    // Maximum PP is twice the move's number, 20 for move 10 up to 28 for move 14, so an expected
    // PP value tells which move it came from.
    for (int move : {10, 11, 12, 13, 14}) {
      kivvet.tables.battleMoves->set(move, table({{"pp", move * 2}}));
      kivvet.tables.moveNames->set(move, "MOVE " + std::to_string(move));
    }
  }
  // Experience is taken from curve 0, where a level costs its cube (125 at level 5). Level and
  // experience therefore agree before a test adds to them. The stats are computed last because
  // they depend on species and level.
  Ref<Creature> creature(int species, int level) {
    auto dez = make<Creature>();
    dez->species = species;
    dez->level = level;
    dez->exp = Growth::expForLevel(0, level);
    kivvet.applyStats(*dez);
    return dez;
  }
};

TEST_F(Creatures, HaveTheHandheldsStats) {
  auto dez = make<Creature>();
  dez->species = 2;
  dez->level = 100;
  dez->nature = 3;  // attack up, special attack down
  // The keys are spelled differently on purpose, and one value is text: SixStats::from has to
  // accept them all. Stats that aren't named stay 0, which the speed below relies on.
  dez->ivs = SixStats::from(table({{"HP", 31}, {"attack", "31"}, {"spAtk", 31}}));
  dez->evs = SixStats::from(table({{"hp", 252}, {"atk", 252}, {"spa", 252}}));
  kivvet.applyStats(*dez);
  // Twice the base 100, plus 31, plus a quarter of 252 makes 294. HP adds the level and 10, giving
  // 404. Attack adds 5 for 299, then the nature makes it 328 up or 269 down, rounded down. Speed
  // has neither bonus: 200 + 5.
  EXPECT_EQ(dez->maxHp, 404);
  EXPECT_EQ(dez->hp, 404);
  EXPECT_EQ(dez->attack, 328);
  EXPECT_EQ(dez->spAtk, 269);
  EXPECT_EQ(dez->speed, 205);

  auto young = creature(1, 5);
  // At level 5 the scaled part is 90 * 5 / 100, rounded down to 4. HP is then 4 + 5 + 10 and
  // attack 4 + 5.
  EXPECT_EQ(young->maxHp, 19);
  EXPECT_EQ(young->attack, 9);
  // The ordinary formula would give 1 + 50 + 10 = 61 here, so this species needs its exception.
  EXPECT_EQ(creature(303, 50)->maxHp, 1);
}

TEST(Personality, SaysWhoACreatureIs) {
  constexpr uint32_t P = 0x0000E97E;
  // 0xE97E is 59774, and the remainder after dividing by 25 is 24.
  EXPECT_EQ(Kivvet::natureId(P), 24);
  EXPECT_FALSE(Kivvet::isShiny(P, 0, 0));
  // Both halves of the personality are xored with the two trainer numbers, and a result below 8 is
  // shiny. The trainer number cancels the low half here, leaving just the secret number: 7 passes
  // and 8 doesn't.
  EXPECT_TRUE(Kivvet::isShiny(P, 0xE97E, 7));
  EXPECT_FALSE(Kivvet::isShiny(P, 0xE97E, 8));
  // The lowest two bits of each byte are joined into one number, then reduced modulo 28. For
  // 0x00000102 they are 0, 0, 1 and 2, which makes 1 * 4 + 2 = 6.
  EXPECT_EQ(Kivvet::letterForm(0x03030303), 255 % 28);
  EXPECT_EQ(Kivvet::letterForm(0x00000102), 6);
  // Only species 201 has letter pictures. Form 0 keeps the species' own number, and other species
  // ignore the personality.
  EXPECT_EQ(Kivvet::picSpecies(201, 0x00000102), 418);
  EXPECT_EQ(Kivvet::picSpecies(201, 0), 201);
  EXPECT_EQ(Kivvet::picSpecies(200, 0x00000102), 200);

  Creature dez;
  // Both halves in one.
  dez.personality = P;
  // The low half is the trainer number and the high half the secret number, so this is the shiny
  // case from above with 7 left over.
  dez.otId = 0x0007E97E;
  EXPECT_TRUE(Kivvet::isShiny(dez));
  // A flag set on the record outranks what the personality says.
  dez.isShiny = false;
  EXPECT_FALSE(Kivvet::isShiny(dez));
}

TEST_F(Creatures, TakeGenderAndAbilityFromIt) {
  // Only the low byte is compared with the ratio 127: 126 is below it, while 0x100 + 127 has the
  // low byte 127 and is not.
  EXPECT_EQ(kivvet.gender(1, 126), "F");
  EXPECT_EQ(kivvet.gender(1, 0x100 + 127), "M");
  EXPECT_EQ(kivvet.gender(2, 0), "U");
  EXPECT_EQ(kivvet.abilityId(1, 1), 5);  // the species has only one
  EXPECT_EQ(kivvet.abilityId(2, 1), 9);
}

TEST_F(Creatures, HaveAliasesForTheirFields) {
  Creature dez;
  // Note that "spd" means special defence, not speed.
  const std::pair<const char*, const char*> names[] = {{"speciesId", "species"},   {"lvl", "level"},        {"experience", "exp"},
                                                       {"currentHp", "hp"},        {"atk", "attack"},       {"spd", "spDef"},
                                                       {"specialAttack", "spAtk"}, {"sleepTurns", "sleep"}, {"happiness", "friendship"},
                                                       {"item", "heldItem"},       {"ball", "kivball"},     {"ot_id", "otId"}};
  // The number grows with each alias, so a value left over from an earlier pair can't satisfy a
  // later one.
  int value = 1;
  for (const auto& [other, own] : names) {
    EXPECT_TRUE(dez.set(other, ++value)) << other;
    EXPECT_EQ(dez.get(own), value) << other;
  }
  for (const Value& nothing : {Value(0), Value(""), Value("NONE"), Value()}) {
    // Refilled on each round, so that every spelling of nothing has to clear the item by itself.
    dez.heldItem = 7;
    EXPECT_TRUE(dez.set("item", nothing));
    EXPECT_TRUE(dez.get("heldItem").isNone());
  }
  // Numbers, also as text, are translated to status names, known names become upper case, and
  // unknown ones stay as written.
  const std::pair<Value, const char*> statuses[] = {{1, "PSN"}, {"6", "PAR"}, {"tox", "TOX"}, {"spooked", "spooked"}, {0, ""}, {"0", ""}};
  for (const auto& [written, status] : statuses) {
    dez.status = "BRN";
    EXPECT_TRUE(dez.set("status1", written));
    EXPECT_EQ(dez.status, status);
  }
}

TEST_F(Creatures, AreReadFromWhateverFilesBring) {
  // Aliases, a name instead of a species number, numbers as text and nested stats are mixed in one
  // entry. Two fields called hp mean different things: the one inside stats is the maximum, the
  // outer one the current value.
  auto party = list();
  party->append(table({{"speciesId", "big bird"},
                       {"atk", 1},
                       {"attack", 2},  // its own name wins, wherever it stands
                       {"spd", 3},
                       {"level", "12"},
                       {"stats", table({{"hp", 40}, {"speed", 21}})},
                       {"hp", 30},
                       {"sleep", 2},
                       {"dvs", table({{"HP", 9}})},
                       {"moves", list({table({{"id", "move 11"}, {"ppUps", 3}}), 12})},
                       {"newer", list({1})}}));
  const Ref<Creature> dez = Creature::at(*party, 1, &kivvet);
  ASSERT_TRUE(dez);
  EXPECT_EQ(Creature::at(*party, 1, &kivvet), dez);  // the table was replaced by the record
  EXPECT_EQ(dez->species, 2);
  EXPECT_EQ(dez->attack, 2);
  EXPECT_EQ(dez->spDef, 3);
  EXPECT_EQ(dez->speed, 21);
  EXPECT_EQ(dez->level, 12);
  EXPECT_EQ(dez->hp, 30);
  EXPECT_EQ(dez->maxHp, 40);
  // No status was written; it follows from the sleep counter alone.
  EXPECT_EQ(dez->status, "SLP");
  EXPECT_EQ(dez->ivs->hp, 9);
  EXPECT_EQ(dez->move(1), 11);
  EXPECT_EQ(dez->pp->get(1), 35);  // 22 and three fifths more
  EXPECT_EQ(dez->move(2), 12);
  EXPECT_EQ(dez->pp->get(2), 24);
  EXPECT_EQ(dez->move(3), 0);
  EXPECT_FALSE(Creature::at(*party, 2, &kivvet));

  // Through a file and back: the same creature, with its unknown fields.
  const auto text = SaveSerializer::encode(table({{"party", party}}));
  ASSERT_TRUE(text) << text.error();
  const auto read = SaveSerializer::decode(*text);
  ASSERT_TRUE(read) << read.error();
  const Ref<Creature> again = Creature::at(*(*read)->get("party").table(), 1, &kivvet);
  EXPECT_EQ(again->get("newer")[1], 1);
  // Encoding the creature that was read back must give the very same text, so nothing may be lost,
  // added or reordered on the way.
  EXPECT_EQ(*SaveSerializer::encode(table({{"party", list({again})}})), *text);
}

TEST_F(Creatures, DerivePpBonusesFromMaximumPp) {
  auto party =
      list({table({{"species", 1}, {"moves", list({10, 11, 12, 13})}, {"pp", list({20, 1, 1, 1})}, {"maxPp", list({24, 35, 24, 30})}})});
  const Ref<Creature> dez = Creature::at(*party, 1, &kivvet);
  // A bonus adds a fifth of the base PP. 20 becomes 24 with one, and 22 becomes 35 with three. For
  // 26 one bonus would need 31, so 30 counts as none.
  const int RAISED[] = {1, 3, 0, 0};  // 20, 22, 24 and 26 at first
  for (int slot = 1; slot <= Creature::MOVES; ++slot) EXPECT_EQ(dez->ppBonus(slot), RAISED[slot - 1]) << slot;
}

TEST(Growth, FollowsSixCurves) {
  const int AT_100[] = {1000000, 600000, 1640000, 1059860, 800000, 1250000};
  for (int rate = 0; rate < Growth::CURVES; ++rate) {
    // Level 1 is fixed at 1 for every curve. The polynomial of curve 3 would be negative there.
    EXPECT_EQ(Growth::expForLevel(rate, 1), 1);
    EXPECT_EQ(Growth::expForLevel(rate, 100), AT_100[rate]);
    for (int level = 2; level <= 100; ++level) {
      const int exp = Growth::expForLevel(rate, level);
      EXPECT_EQ(Growth::levelForExp(rate, exp), level);
      // One point less must still be the level below, which pins each threshold from both sides.
      EXPECT_EQ(Growth::levelForExp(rate, exp - 1), level - 1);
    }
  }
  // An unknown growth rate falls back to curve 0.
  EXPECT_EQ(Growth::growthKey(77), 0);
}

TEST_F(Creatures, LevelUpAndStayDamaged) {
  events::Runtime runtime;
  std::vector<std::string> heard;
  auto listening = runtime.on(
      events::Event::KivvetLevelUp,
      [&](const Value& up) {
        // Joins the level with the first learnable move's number and name; a level without moves,
        // such as 8, gives "nil" for both.
        heard.push_back(toText(up["level"]) + " " + toText(up["learnableIds"][1]) + " " + toText(up["learnable"][1]));
      },
      0, "test");
  auto dez = creature(1, 5);
  dez->hp = 10;
  const auto result = Experience::apply(kivvet, runtime, dez, 512 - 125);  // exactly level 8
  EXPECT_EQ(result.levels, (std::vector{6, 7, 8}));
  EXPECT_EQ(heard, (std::vector<std::string>{"6 13 MOVE_13", "7 14 MOVE_14", "8 nil nil"}));
  ASSERT_EQ(result.steps.size(), 3u);  // none after the last one, since the bar is empty
  EXPECT_EQ(result.steps[2].fromRatio, 0);
  EXPECT_EQ(result.steps[2].newStats.maxHp, dez->maxHp);
  EXPECT_EQ(dez->maxHp, 25);
  // The maximum rose from 19 to 25, and current HP rises by the same 6, so the damage of 9 stays.
  EXPECT_EQ(dez->hp, 16);

  EXPECT_EQ(Experience::apply(kivvet, runtime, dez, 0).steps.size(), 0u);
  EXPECT_EQ(Experience::apply(kivvet, runtime, dez, -5).gained, 0);
  dez->level = 99;
  dez->exp = 999990;
  const auto last = Experience::apply(kivvet, runtime, dez, 500);
  // Only 10 points are left up to 1000000. The gain is cut to that, while rawGained keeps the
  // amount that was offered.
  EXPECT_EQ(last.gained, 10);
  EXPECT_EQ(last.rawGained, 500);
  ASSERT_EQ(last.steps.size(), 2u);
  EXPECT_EQ(last.steps[1].toRatio, 1);
  EXPECT_EQ(Experience::apply(kivvet, runtime, dez, 500).gained, 0);

  dez->level = 90;
  dez->exp = 729000;
  // Level 91 is 24571 points away, so a single point hardly moves the bar.
  EXPECT_EQ(Experience::apply(kivvet, runtime, dez, 1).steps.size(), 1u);  // too little to be visible, and still a step
  dez->level = 150;
  dez->exp = 3;
  // The level wins over the experience: 150 is first limited to 100, then the 3 points are
  // replaced by what that level costs.
  Experience::syncExpToLevel(kivvet, *dez);
  EXPECT_EQ(dez->level, 100);
  EXPECT_EQ(dez->exp, 1000000);
}

TEST_F(Creatures, KnowFourMoves) {
  const Kivvet::Moves moves = kivvet.movesAtLevel(1, 7);
  // Moves 10 to 13 fill the four slots, the second 10 being skipped. Move 14 then pushes out the
  // oldest, 10, and the rest move up.
  EXPECT_TRUE(deepEqual(moves.moves, list({11, 12, 13, 14})));
  EXPECT_TRUE(deepEqual(kivvet.movesAtLevel(1, 2).pp, list({20, 22, 0, 0})));

  auto dez = creature(1, 7);
  for (int move : {10, 11, 12, 13}) EXPECT_TRUE(kivvet.teachMove(*dez, move));
  EXPECT_FALSE(kivvet.teachMove(*dez, 14));
  dez->setPpBonus(4, 3);
  // The PP bonus and the current PP have to travel with the move: slot 1 gets move 13 with its
  // bonus of 3, slot 4 gets move 10 with its 20 PP.
  Kivvet::swapMoves(*dez, 1, 4);
  EXPECT_EQ(dez->move(1), 13);
  EXPECT_EQ(dez->ppBonus(1), 3);
  EXPECT_EQ(dez->pp->get(4), 20);
  EXPECT_EQ(kivvet.replaceMove(*dez, 1, 14), 13);
  EXPECT_EQ(dez->ppBonus(1), 0);  // the new move starts without a bonus
  EXPECT_TRUE(kivvet.isHmMove(57));
}

TEST_F(Creatures, GainEffortValuesUpToTheLimits) {
  auto dez = creature(1, 50);
  EXPECT_EQ(kivvet.raiseEvFromItem(*dez, "attack", 10), 10);
  dez->evs->atk = 96;
  // Items raise a stat no further than 100, so only 4 of the 10 points count.
  EXPECT_EQ(kivvet.raiseEvFromItem(*dez, "atk", 10), 4);
  dez->kivrus = 1;
  kivvet.holdEffect = [](int item) { return item == 9 ? 24 : item == 8 ? 27 : 0; };
  dez->heldItem = 9;
  kivvet.gainEVs(*dez, 1);
  // The virus and the held item multiply the yield by four together: 2 becomes 8 for speed, 1
  // becomes 4 for attack. Battles may pass the item limit of 100.
  EXPECT_EQ(dez->evs->spe, 8);
  EXPECT_EQ(dez->evs->atk, 104);
  dez->evs->hp = 255;
  dez->evs->def = 142;
  kivvet.gainEVs(*dez, 1);  // one point is left of the 510
  EXPECT_EQ(Kivvet::evCount(*dez), 510);
  // Speed still holds 8, so the last free point went to attack. The result is what was really
  // taken, not the 100 asked for.
  EXPECT_EQ(kivvet.lowerEvFromItem(*dez, "spe", -100), -8);
}

TEST_F(Creatures, LikeTheirTrainer) {
  struct Case {
    int before;
    FriendshipEvent event;
    int item, ball, after;
  };
  // Gains differ by how friendly the creature already is, and the last two rows stop at 0 and 255.
  // The row with 205 loses a full 10 although both the item and the ball are present.
  const Case cases[] = {{99, FRIENDSHIP_EVENT_GROW_LEVEL, 0, 4, 104},    {100, FRIENDSHIP_EVENT_GROW_LEVEL, 8, 11, 105},
                        {200, FRIENDSHIP_EVENT_LEARN_TMHM, 8, 4, 200},   {200, FRIENDSHIP_EVENT_LEAGUE_BATTLE, 8, 4, 201},
                        {205, FRIENDSHIP_EVENT_FAINT_LARGE, 8, 11, 195}, {3, FRIENDSHIP_EVENT_FAINT_FIELD, 0, 4, 0},
                        {254, FRIENDSHIP_EVENT_GROW_LEVEL, 8, 11, 255}};
  kivvet.holdEffect = [](int item) { return item == 8 ? 27 : 0; };
  auto dez = creature(1, 5);
  for (const Case& c : cases) {
    dez->friendship = c.before;
    dez->heldItem = c.item;
    dez->kivball = c.ball;
    // The result says whether the value changed, so a gain of nothing, as from 200 to 200, returns
    // false.
    EXPECT_EQ(kivvet.adjustFriendship(*dez, c.event, {}), c.before != c.after);
    EXPECT_EQ(dez->friendship, c.after) << c.before << " " << c.event;
  }
  dez->friendship = 50;
  dez->heldItem = 0;
  dez->kivball = 4;
  dez->metLocation = 88;
  // The creature walks where it was met, since both places are 88, and gains 2.
  kivvet.adjustFriendship(*dez, FRIENDSHIP_EVENT_WALKING, {.mapSec = 88});
  EXPECT_EQ(dez->friendship, 52);
  dez->isEgg = true;
  EXPECT_FALSE(kivvet.adjustFriendship(*dez, FRIENDSHIP_EVENT_WALKING, {}));
}

TEST_F(Creatures, CatchTheVirusFromEachOther) {
  auto party = list({creature(1, 5), table({{"species", "MOSSY"}}), creature(1, 5), creature(1, 5)});
  // The numbers are used up strictly in this order. 0x4001 gives no virus and 0x4000 does; 1 then
  // picks the second creature and 5 settles the strain. The last two are one draw for each attempt
  // to spread: 1 fails and 3 succeeds.
  ScriptedRandom random{0x4001, 0x4000, 1, 5, 1, 3};
  EXPECT_FALSE(kivvet.randomlyGivePartyKivrus(*party, random));
  EXPECT_TRUE(kivvet.randomlyGivePartyKivrus(*party, random));
  // This slot began as a plain table with a name, and was turned into a record on the way.
  EXPECT_EQ(party->get(2)["species"], 1);
  EXPECT_EQ(party->get(2)["kivrus"], 0x52);
  kivvet.partySpreadKivrus(*party, random);
  EXPECT_EQ(party->get(1)["kivrus"], 0);
  kivvet.partySpreadKivrus(*party, random);
  EXPECT_EQ(party->get(1)["kivrus"], 0x52);
  EXPECT_EQ(party->get(3)["kivrus"], 0x52);
  EXPECT_EQ(party->get(4)["kivrus"], 0);  // caught only from creatures that had it before today
}

TEST(Ribbons, ArePackedIntoOneNumber) {
  Creature dez;
  EXPECT_TRUE(Ribbons::set(dez, "tough", 9));
  EXPECT_TRUE(Ribbons::set(dez, "cool", 2));
  EXPECT_TRUE(Ribbons::set(dez, "champion", 1));
  // Each contest takes three bits: cool sits at bit 0 and tough at bit 12. The rank 9 was cut to
  // 4, and champion is the single bit 15.
  EXPECT_EQ(dez.ribbons, 4u << 12 | 2u | 1u << 15);
  EXPECT_EQ(Ribbons::get(dez, "tough"), 4);
  EXPECT_FALSE(Ribbons::set(dez, "shouting", 1));
}

}  // namespace gen3
