// Held items: when they act, what is said, and whether they are used up.
#include "gen3/battle/held_items.hpp"

#include "gen3/battle/abilities.hpp"
#include "gen3/battle/battle_text_fixture.hpp"

using namespace gen3;
using base::Value;
using tests::BattleTextFixture;

// Tests held items by calling the engine's steps directly on a prepared fixture. The draws a step
// may take are queued beforehand, and told() gives the messages since it was last asked, so the
// order of calls within a test matters. One table covers what happens between moves: set the item
// and HP, prepare the rest, let the item act once, then compare messages, HP and whether the item
// is gone. The other tests cover items in the middle of a move, at switching in, changed by mods,
// and brought by a card.
static void hp(BattleTextFixture& fixture, int hp, int maxHp) {
  fixture.at(0).dez->hp = hp;
  fixture.at(0).dez->maxHp = maxHp;
}

TEST(HeldItems, BetweenMoves) {
  constexpr int LEFTOVERS = 200, SPICY = 143, ATTACK = 168, RANDOM = 174;
  struct Case {
    int item, hp, maxHp;
    std::function<void(BattleTextFixture&)> before;
    std::initializer_list<int> draws;
    std::string_view told;
    int hpAfter;
    // Used up: the creature then holds 0, and its side remembers the item number.
    bool gone;
  };
  // The personality decides whether the taste is liked: with 0 the berry only heals, with 5 it
  // also confuses, which takes a draw.
  const auto likes = [](uint32_t personality) { return [=](BattleTextFixture& r) { r.at(0).dez->personality = personality; }; };
  // Sets the status on the battler and on the creature behind it, so that the two agree.
  const auto ill = [](std::string_view status) { return [=](BattleTextFixture& r) { r.at(0).status = r.at(0).dez->status = status; }; };
  // The limits are tested on both sides: item 139 acts at 40 of 80 but not at 41, ATTACK at 20 of
  // 80 but not at 21. SPICY gives an eighth of the maximum, so 79 of 160 becomes 99. LEFTOVERS
  // give a sixteenth, 60 + 80 / 16 = 65, and stay. For RANDOM the draw of 0 meets an attack
  // already at stage 6, so a second draw is needed.
  const Case CASES[] = {
      {139, 41, 80, {}, {}, "", 41, false},
      {139, 40, 80, {}, {}, "KVVTSITEMRESTOREDHEALTH", 50, true},
      {44, 1, 10, {}, {}, "KVVTSITEMRESTOREDHEALTH", 10, true},
      {SPICY, 40, 80, likes(0), {}, "KVVTSITEMRESTOREDHEALTH", 50, true},
      {SPICY, 79, 160, likes(0), {}, "KVVTSITEMRESTOREDHEALTH", 99, true},
      {SPICY, 81, 160, likes(0), {}, "", 81, false},
      {SPICY, 40, 80, likes(5), {1}, "KVVTSITEMRESTOREDHEALTH FORXCOMMAYZ KVVTWASCONFUSED", 50, true},
      {SPICY,
       40,
       80,
       [](BattleTextFixture& r) {
         r.at(0).dez->personality = 5;
         // This ability keeps the disliked taste from confusing, so no draw is queued, though the
         // healing from 40 to 50 remains.
         r.with(0, OWN_TEMPO);
       },
       {},
       "KVVTSITEMRESTOREDHEALTH FORXCOMMAYZ",
       50,
       true},
      {LEFTOVERS, 60, 80, {}, {}, "KVVTSITEMRESTOREDHPALITTLE", 65, false},
      {LEFTOVERS, 80, 80, {}, {}, "", 80, false},
      {ATTACK, 20, 80, {}, {}, "USINGITEMSTATOFKVVTROSE", 20, true},
      {ATTACK, 21, 80, {}, {}, "", 21, false},
      {RANDOM, 20, 80, [](BattleTextFixture& r) { r.at(0).stages->attack = 6; }, {0, 2}, "USINGITEMSTATOFKVVTROSE", 20, true},
      {173, 20, 80, {}, {}, "KVVTUSEDXTOGETPUMPED", 20, true},
      {133, 80, 80, ill("PAR"), {}, "KVVTSITEMCUREDPARALYSIS", 80, true},
      {133, 80, 80, ill("SLP"), {}, "", 80, false},
      {135, 80, 80, ill("TOX"), {}, "KVVTSITEMCUREDPOISON", 80, true},
      {141, 80, 80, ill("BRN"), {}, "KVVTSITEMCUREDPROBLEM", 80, true},
      {141,
       80,
       80,
       [](BattleTextFixture& r) {
         // Two troubles cured at once are told in other words than a burn alone.
         r.at(0).status = "BRN";
         r.at(0).confusionTurns = 2;
       },
       {},
       "KVVTSITEMNORMALIZEDSTATUS",
       80,
       true},
      {140, 80, 80, [](BattleTextFixture& r) { r.at(0).confusionTurns = 2; }, {}, "KVVTSITEMSNAPPEDOUT", 80, true},
      {185, 80, 80, [](BattleTextFixture& r) { r.at(0).expInfatuated = true; }, {}, "KVVTSITEMCUREDPROBLEM", 80, true},
      {180, 80, 80, [](BattleTextFixture& r) { r.at(0).stages->speed = -2; }, {}, "KVVTSITEMRESTOREDSTATUS", 80, true},
      {138, 80, 80, [](BattleTextFixture& r) { r.at(0).dez->pp->set(2, 0); }, {}, "KVVTSITEMRESTOREDPP", 80, true},
  };
  for (const Case& c : CASES) {
    BattleTextFixture fixture;
    fixture.at(0).item = fixture.at(0).dez->heldItem = c.item;
    hp(fixture, c.hp, c.maxHp);
    // Runs after the item and HP are set, so a case can still change them; an empty function is
    // skipped.
    if (c.before) c.before(fixture);
    fixture.draws.add(c.draws);
    held::normal(fixture.adapter, fixture.at(0), false);
    EXPECT_EQ(fixture.told(), c.told) << c.item;
    EXPECT_EQ(fixture.at(0).dez->hp, c.hpAfter) << c.item;
    EXPECT_EQ(int(fixture.at(0).dez->heldItem), c.gone ? 0 : c.item);
    EXPECT_EQ(fixture.st->playerSide->expUsedHeldItem.value_or(0), c.gone ? c.item : 0);
    EXPECT_EQ(fixture.draws.left(), 0u) << c.item;
  }
}

TEST(HeldItems, InTheMiddleOfAMove) {
  BattleTextFixture fixture;
  const MoveRow* bump = fixture.moves.find(33);
  ASSERT_TRUE(bump->has(MoveRow::KINGS_ROCK_AFFECTED));
  MoveUse use = fixture.use(1, 0, 33);
  use.now.firstDmg = 17;
  use.now.targetDamaged = true;
  fixture.at(1).item = 187;
  fixture.draws.add({0});
  EXPECT_FALSE(held::kingsRockShellBell(use)) << "its chance is that of what the player's first holds";
  // Item 187 on the attacker alone gave no chance, not even for a draw of 0. Now that the target
  // holds it too, 9 is enough.
  fixture.at(0).item = 187;
  fixture.draws.add({9});
  EXPECT_TRUE(held::kingsRockShellBell(use) && fixture.at(0).flinched);

  fixture.at(1).item = 219;
  // An eighth of the 17 damage, rounded down, is 2, so 3 HP become 5; firstDmg is cleared
  // afterwards.
  fixture.at(1).dez->hp = 3;
  EXPECT_TRUE(held::kingsRockShellBell(use));
  EXPECT_TRUE(fixture.at(1).dez->hp == 5 && !use.now.firstDmg);
  EXPECT_EQ(fixture.told(), "KVVTSITEMRESTOREDHPALITTLE");

  fixture.at(0).item = 196;
  // The band holds for a draw below 10: 10 fails and 9 succeeds. Rolling says nothing; the message
  // is a call of its own.
  fixture.draws.add({10, 9});
  EXPECT_FALSE(held::rollFocusBand(fixture.adapter, fixture.at(0)));
  EXPECT_TRUE(held::rollFocusBand(fixture.adapter, fixture.at(0)));
  held::focusBandMessage(fixture.adapter, fixture.at(0));
  EXPECT_EQ(fixture.told(), "KVVTHUNGONWITHX");
  EXPECT_EQ(fixture.draws.left(), 0u);
}

TEST(HeldItems, AFoesCoinCountsInSomeEditions) {
  for (const auto& [edition, money] : {std::pair("brakken", 2), std::pair("garrith", 1)}) {
    BattleTextFixture fixture(edition);
    fixture.at(1).item = 189;
    held::onSwitchIn(fixture.adapter, fixture.at(1));
    EXPECT_EQ(fixture.st->moneyMultiplier, money);
  }
}

// Mods see and change chances in 256ths. An effect that they leave unchanged keeps its exact percentage.
TEST(HeldItems, ModsDecideToo) {
  BattleTextFixture fixture;
  std::string asked;
  // Captured by reference, so that changing them below changes the hook's answer without wrapping
  // it again. While effect is none, the hook passes the question on.
  Value effect, parameter;
  fixture.game->runtime.wrap(
      events::Hook::HeldItemTrigger,
      [&](events::Next next, Args a) {
        asked += toText(a[0]["effect"]) + " " + toText(a[0]["parameter"]) + " " + toText(a[0]["trigger"]) + ";";
        return effect.isNone() ? next(a) : Results(effect, parameter);
      },
      "test");
  fixture.at(0).item = 183;
  held::Effect own = held::of(fixture.at(0), *fixture.st, "priority");
  // 20 percent of 256 is 51.2, which the hook sees as 51.
  EXPECT_TRUE(own.effect == held::QUICK_CLAW && own.parameter == 20 && !own.changed);
  EXPECT_EQ(asked, "HELD_QUICK_CLAW 51 priority;");
  effect = "HELD_QUICK_CLAW";
  parameter = 128;
  own = held::of(fixture.at(0), *fixture.st);
  EXPECT_TRUE(own.effect == held::QUICK_CLAW && own.parameter == 50 && own.changed);
  // Whole percents would be too coarse here: 50 of 256 is about 19.5 percent, so chance() gives
  // the pair in 256ths.
  parameter = 50;
  EXPECT_EQ(held::of(fixture.at(0), *fixture.st).chance(), (std::pair{50, 256})) << "not 20 in 100";
  // Neither an unknown name nor false is an error; the item then does nothing.
  effect = "HELD_SOMETHING";
  EXPECT_EQ(held::of(fixture.at(0), *fixture.st).effect, held::NOTHING);
  effect = false;
  EXPECT_EQ(held::of(fixture.at(0), *fixture.st).effect, held::NOTHING);
}

TEST(HeldItems, TheBerryThatACardBrings) {
  struct Card : Enigma {
    bool matches(const Gen3Session*) const override { return true; }
    std::optional<Hold> localBattleInfo(const Gen3Session*) const override { return Hold{held::RESTORE_HP, 12}; }
    // Another effect than that of localBattleInfo, so the checks can tell which of the two
    // answered.
    std::optional<Hold> battleInfo(const base::Table& berry) const override { return Hold{held::CURE_PAR, berry.get("n").whole()}; }
  } card;
  BattleTextFixture fixture;
  fixture.at(0).item = fixture.at(1).item = held::ENIGMA_BERRY;
  EXPECT_EQ(held::of(fixture.at(0), *fixture.st).effect, held::NOTHING) << "nobody brought one";
  // Position 0 now gets its berry from the card. Position 1 needs a record in enigmaBerries[1], so
  // the foe's berry does nothing until that is set.
  fixture.words.enigma = &card;
  EXPECT_EQ(held::of(fixture.at(0), *fixture.st).parameter, 12);
  EXPECT_EQ(held::of(fixture.at(1), *fixture.st).effect, held::NOTHING) << "a foe has none of his own";
  fixture.st->enigmaBerries[1] = base::table({{"n", 3}});
  EXPECT_EQ(held::of(fixture.at(1), *fixture.st).effect, held::CURE_PAR);
}
