// Held items: when they act, what is said, and whether they are used up.
#include "gen3/battle/held_items.hpp"

#include "gen3/battle/abilities.hpp"
#include "gen3/battle/spoken_ring.hpp"

using namespace gen3;
using base::Value;
using tests::SpokenRing;

static void hp(SpokenRing& ring, int hp, int maxHp) { ring.at(0).dez->hp = hp, ring.at(0).dez->maxHp = maxHp; }

TEST(HeldItems, BetweenMoves) {
  constexpr int LEFTOVERS = 200, SPICY = 143, ATTACK = 168, RANDOM = 174;
  struct Case {
    int item, hp, maxHp;
    std::function<void(SpokenRing&)> before;
    std::initializer_list<int> draws;
    std::string_view told;
    int hpAfter;
    bool gone;
  };
  const auto likes = [](uint32_t personality) { return [=](SpokenRing& r) { r.at(0).dez->personality = personality; }; };
  const auto ill = [](std::string_view status) { return [=](SpokenRing& r) { r.at(0).status = r.at(0).dez->status = status; }; };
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
       [](SpokenRing& r) { r.at(0).dez->personality = 5, r.with(0, OWN_TEMPO); },
       {},
       "KVVTSITEMRESTOREDHEALTH FORXCOMMAYZ",
       50,
       true},
      {LEFTOVERS, 60, 80, {}, {}, "KVVTSITEMRESTOREDHPALITTLE", 65, false},
      {LEFTOVERS, 80, 80, {}, {}, "", 80, false},
      {ATTACK, 20, 80, {}, {}, "USINGITEMSTATOFKVVTROSE", 20, true},
      {ATTACK, 21, 80, {}, {}, "", 21, false},
      {RANDOM, 20, 80, [](SpokenRing& r) { r.at(0).stages->attack = 6; }, {0, 2}, "USINGITEMSTATOFKVVTROSE", 20, true},
      {173, 20, 80, {}, {}, "KVVTUSEDXTOGETPUMPED", 20, true},
      {133, 80, 80, ill("PAR"), {}, "KVVTSITEMCUREDPARALYSIS", 80, true},
      {133, 80, 80, ill("SLP"), {}, "", 80, false},
      {135, 80, 80, ill("TOX"), {}, "KVVTSITEMCUREDPOISON", 80, true},
      {141, 80, 80, ill("BRN"), {}, "KVVTSITEMCUREDPROBLEM", 80, true},
      {141, 80, 80, [](SpokenRing& r) { r.at(0).status = "BRN", r.at(0).confusionTurns = 2; }, {}, "KVVTSITEMNORMALIZEDSTATUS", 80, true},
      {140, 80, 80, [](SpokenRing& r) { r.at(0).confusionTurns = 2; }, {}, "KVVTSITEMSNAPPEDOUT", 80, true},
      {185, 80, 80, [](SpokenRing& r) { r.at(0).expInfatuated = true; }, {}, "KVVTSITEMCUREDPROBLEM", 80, true},
      {180, 80, 80, [](SpokenRing& r) { r.at(0).stages->speed = -2; }, {}, "KVVTSITEMRESTOREDSTATUS", 80, true},
      {138, 80, 80, [](SpokenRing& r) { r.at(0).dez->pp->set(2, 0); }, {}, "KVVTSITEMRESTOREDPP", 80, true},
  };
  for (const Case& c : CASES) {
    SpokenRing ring;
    ring.at(0).item = ring.at(0).dez->heldItem = c.item;
    hp(ring, c.hp, c.maxHp);
    if (c.before) c.before(ring);
    ring.draws.add(c.draws);
    held::normal(ring.adapter, ring.at(0), false);
    EXPECT_EQ(ring.told(), c.told) << c.item;
    EXPECT_EQ(ring.at(0).dez->hp, c.hpAfter) << c.item;
    EXPECT_EQ(int(ring.at(0).dez->heldItem), c.gone ? 0 : c.item);
    EXPECT_EQ(ring.st->playerSide->expUsedHeldItem.value_or(0), c.gone ? c.item : 0);
    EXPECT_EQ(ring.draws.left(), 0u) << c.item;
  }
}

TEST(HeldItems, InTheMiddleOfAMove) {
  SpokenRing ring;
  const MoveRow* bump = ring.moves.find(33);
  ASSERT_TRUE(bump->has(MoveRow::KINGS_ROCK_AFFECTED));
  MoveUse use = ring.use(1, 0, 33);
  use.now.firstDmg = 17, use.now.targetDamaged = true;
  ring.at(1).item = 187;
  ring.draws.add({0});
  EXPECT_FALSE(held::kingsRockShellBell(use)) << "its chance is that of what the player's first holds";
  ring.at(0).item = 187;
  ring.draws.add({9});
  EXPECT_TRUE(held::kingsRockShellBell(use) && ring.at(0).flinched);

  ring.at(1).item = 219, ring.at(1).dez->hp = 3;
  EXPECT_TRUE(held::kingsRockShellBell(use));
  EXPECT_TRUE(ring.at(1).dez->hp == 5 && !use.now.firstDmg);
  EXPECT_EQ(ring.told(), "KVVTSITEMRESTOREDHPALITTLE");

  ring.at(0).item = 196;
  ring.draws.add({10, 9});
  EXPECT_FALSE(held::rollFocusBand(ring.adapter, ring.at(0)));
  EXPECT_TRUE(held::rollFocusBand(ring.adapter, ring.at(0)));
  held::focusBandMessage(ring.adapter, ring.at(0));
  EXPECT_EQ(ring.told(), "KVVTHUNGONWITHX");
  EXPECT_EQ(ring.draws.left(), 0u);
}

TEST(HeldItems, AFoesCoinCountsInSomeEditions) {
  for (const auto& [edition, money] : {std::pair("brakken", 2), std::pair("garrith", 1)}) {
    SpokenRing ring(edition);
    ring.at(1).item = 189;
    held::onSwitchIn(ring.adapter, ring.at(1));
    EXPECT_EQ(ring.st->moneyMultiplier, money);
  }
}

// Mods see and change chances in 256ths. An effect that they leave unchanged keeps its exact percentage.
TEST(HeldItems, ModsDecideToo) {
  SpokenRing ring;
  std::string asked;
  Value effect, parameter;
  ring.game->runtime.wrap(
      events::Hook::HeldItemTrigger,
      [&](events::Next next, Args a) {
        asked += toText(a[0]["effect"]) + " " + toText(a[0]["parameter"]) + " " + toText(a[0]["trigger"]) + ";";
        return effect.isNone() ? next(a) : Results(effect, parameter);
      },
      "test");
  ring.at(0).item = 183;
  held::Effect own = held::of(ring.at(0), *ring.st, "priority");
  EXPECT_TRUE(own.effect == held::QUICK_CLAW && own.parameter == 20 && !own.changed);
  EXPECT_EQ(asked, "HELD_QUICK_CLAW 51 priority;");
  effect = "HELD_QUICK_CLAW", parameter = 128;
  own = held::of(ring.at(0), *ring.st);
  EXPECT_TRUE(own.effect == held::QUICK_CLAW && own.parameter == 50 && own.changed);
  parameter = 50;
  EXPECT_EQ(held::of(ring.at(0), *ring.st).chance(), (std::pair{50, 256})) << "not 20 in 100";
  effect = "HELD_SOMETHING";
  EXPECT_EQ(held::of(ring.at(0), *ring.st).effect, held::NOTHING);
  effect = false;
  EXPECT_EQ(held::of(ring.at(0), *ring.st).effect, held::NOTHING);
}

TEST(HeldItems, TheBerryThatACardBrings) {
  struct Card : Enigma {
    bool matches(const Gen3Session*) const override { return true; }
    std::optional<Hold> localBattleInfo(const Gen3Session*) const override { return Hold{held::RESTORE_HP, 12}; }
    std::optional<Hold> battleInfo(const base::Table& berry) const override { return Hold{held::CURE_PAR, berry.get("n").whole()}; }
  } card;
  SpokenRing ring;
  ring.at(0).item = ring.at(1).item = held::ENIGMA_BERRY;
  EXPECT_EQ(held::of(ring.at(0), *ring.st).effect, held::NOTHING) << "nobody brought one";
  ring.words.enigma = &card;
  EXPECT_EQ(held::of(ring.at(0), *ring.st).parameter, 12);
  EXPECT_EQ(held::of(ring.at(1), *ring.st).effect, held::NOTHING) << "a foe has none of his own";
  ring.st->enigmaBerries[1] = base::table({{"n", 3}});
  EXPECT_EQ(held::of(ring.at(1), *ring.st).effect, held::CURE_PAR);
}
