// The rules for creatures outside of battle.
#include <gtest/gtest.h>

#include "gen2/bench.hpp"
#include "gen2/creatures/boxes.hpp"
#include "gen2/creatures/day_care.hpp"
#include "gen2/creatures/evolution.hpp"
#include "gen2/creatures/happiness.hpp"
#include "gen2/creatures/item_effects.hpp"
#include "gen2/creatures/kivrus.hpp"
#include "gen2/creatures/roaming.hpp"

namespace gen2 {
namespace {

constexpr const char* RULES_DATA = R"({
  kivvet = {
    PUP = { name="Pup", types={"FIRE"}, genderRatio=127, baseExp=60, eggGroups={"FIELD"}, eggSteps=2, eggMoves={"WHIP","BITE"},
            baseStats={hp=40,attack=50,defense=40,speed=60,specialAttack=50,specialDefense=50},
            levelMoves={{level=1,move="TACKLE"},{level=6,move="BITE"}},
            evolutions={{method="EVOLVE_HAPPINESS",time="NITE",species="WOLF"},{method="EVOLVE_LEVEL",level=20,species="WOLF"},
                        {method="EVOLVE_ITEM",item="SUN_ROCK",species="WOLF"},{method="EVOLVE_TRADE",item="LEASH",species="WOLF"}} },
    WOLF = { name="Wolf", types={"FIRE"}, genderRatio=127, eggGroups={"FIELD"},
             baseStats={hp=80,attack=90,defense=70,speed=90,specialAttack=80,specialDefense=70}, levelMoves={{level=1,move="TACKLE"}} },
    DEZ_132 = { name="Blob", types={"NORMAL"}, genderRatio=255, eggGroups={"BLOB"}, baseStats={hp=48} },
  },
  moves = { TACKLE={pp=35,name="TACKLE"}, BITE={pp=25}, WHIP={pp=10}, SKETCH={pp=1} },
  items = { GREAT_BALL={pocket="BALL"}, RED_BERRY={heldEffect="HELD_HEAL_STATUS"}, BERRY={heldEffect="HELD_BERRY",heldParameter=10},
            BOX={trophy="CUP"} },
  gen2Statuses = { curse_of_a_mod={healClass="psn"} },
  gen2Constants = { flee={always={"WOLF"},sometimes={"PUP"}}, roamers={{species="WOLF",level=40,map="A"}},
                    roamRoutes={A={"B"},B={"A","C"},C={"B"}} },
})";

struct RulesField : tests::Gen2Bench {
  RulesField() : Gen2Bench(RULES_DATA) {}
  // Of the DVs only attack varies, because it decides the sex: with speed 3 and a ratio of 127, 0
  // gives 3, female, and 15 gives 243, male.
  Ref<Dez> dez(std::string_view species, int level, int attackDv = 15) {
    Dez::Options options;
    options.dvs = make<Dvs>();
    options.dvs->attack = attackDv;
    options.dvs->defense = 7;
    options.dvs->speed = options.dvs->special = 3;
    return Dez::make(*game, species, level, options);
  }
};

}  // namespace

// Rows are tried from the top. Happiness needs the night, so at 220 it wins by NITE, while by DAY
// the row for level 20 gets its turn. EVERSTONE holds both back.
TEST(Evolution, TheFirstRowThatHolds) {
  RulesField f;
  Ref<Dez> pup = f.dez("PUP", 19);
  auto due = [&](const char* time) { return Evolution::checkDez(f.game->data, *pup, time)["method"].text(); };
  EXPECT_EQ(due("NITE"), "");
  pup->happiness = 220;
  EXPECT_EQ(due("NITE"), "EVOLVE_HAPPINESS");
  EXPECT_EQ(due("DAY"), "");
  pup->level = 20;
  EXPECT_EQ(due("DAY"), "EVOLVE_LEVEL");
  pup->item = "EVERSTONE";
  EXPECT_EQ(due("DAY"), "");
  pup->item = "LEASH";
  const Value trade = Evolution::byTrade(f.game->data, *pup);
  ASSERT_FALSE(trade.isNone());

  pup->nickname = "REX";
  const int most = pup->maxHp;
  pup->hp = 10;
  Evolution::apply(*f.game, *pup, trade);
  EXPECT_EQ(pup->name, "Wolf");
  EXPECT_EQ(pup->nickname, "REX");
  EXPECT_EQ(pup->hp, 10 + pup->maxHp - most);
  EXPECT_FALSE(pup->item);
  EXPECT_TRUE(f.game->save->get("kivdex")["caught"]["WOLF"].truthy());
}

TEST(Happiness, Steps) {
  // The step depends on where it starts: below 100, below 200 or from 200 on. GAINLEVEL adds 5 to
  // 99, GYMBATTLE 2 to 199, LEARNMOVE nothing to 200. A loss from 3 stops at 0.
  for (auto [before, reason, after] : {std::tuple{99, Happiness::GAINLEVEL, 104},
                                       {199, Happiness::GYMBATTLE, 201},
                                       {200, Happiness::LEARNMOVE, 200},
                                       {3, Happiness::BEATENBYSTRONGFOE, 0}}) {
    Dez dez;
    dez.happiness = before;
    Happiness::change(dez, reason);
    EXPECT_EQ(dez.happiness, after) << before;
  }
}

TEST(Kivrus, SpreadsAndFades) {
  RulesField f;
  Table& party = f.game->save->child("party");
  for (int i = 0; i < 3; ++i) party.append(f.dez("PUP", 5));
  Dez::at(party, 2)->kivrus = 0x32;
  Kivrus::afterBattle(*f.game->save, party, f.chance);  // before the player has reached the city the virus does not spread
  f.game->save->child("engineFlags").set(21, true);
  f.chance.add({0});
  Kivrus::afterBattle(*f.game->save, party, f.chance);
  EXPECT_EQ(Dez::at(party, 3)->kivrus, 0x32);
  EXPECT_EQ(f.chance.left(), 0u);
  Kivrus::days(*f.game->save, 5);
  // The low digit counts the days left and the high one stays: 5 days take 2 to 0, not below, and
  // the 3 remains. That trace is enough for doublesStatExp.
  EXPECT_EQ(Dez::at(party, 2)->kivrus, 0x30);
  EXPECT_TRUE(Kivrus::doublesStatExp(*Dez::at(party, 2)));
}

TEST(Boxes, MailStaysOutside) {
  RulesField f;
  Table& save = *f.game->save;
  save.set("currentBox", 14);
  Ref<Dez> pup = f.dez("PUP", 5);
  pup->item = "FLOWER_MAIL";
  EXPECT_FALSE(Boxes::deposit(*f.game, save, pup));
  // Without the mail the deposit succeeds; it then restores HP, clears the status and returns the
  // number of the box.
  pup->item.reset();
  pup->hp = 0;
  pup->status = "burn";
  EXPECT_EQ(Boxes::deposit(*f.game, save, pup), 14);
  EXPECT_EQ(pup->hp, pup->maxHp);
  EXPECT_FALSE(pup->status);
}

TEST(Roaming, KeepsItsWounds) {
  RulesField f;
  Table& save = *f.game->save;
  Roaming::release(*f.game, save);
  f.chance.add({5, 0});
  Roaming::moved(*f.game, save, "A");
  EXPECT_EQ(save.get("roamers")[1]["map"], "B");
  f.chance.add({0, 1, 2, 3, 4, 0, 0});
  ASSERT_EQ(Roaming::meet(*f.game, save, "B"), 1);
  EXPECT_FALSE(Roaming::meet(*f.game, save, "A"));
  // The assignment drops whatever meet has left over. The last four numbers become the DVs of the
  // first meeting, which the roamer then keeps.
  f.chance = {192, 200, 1, 2, 3, 4};
  Ref<Dez> wolf = Roaming::creature(*f.game, save, 1);
  wolf->hp = 9;
  wolf->status = "burn";
  Roaming::afterBattle(save, 1, "fled", *wolf);
  // The state goes through the text of a save, so wounds and DVs must lie in saved values and not
  // only in an object in memory.
  Ref<Table> stored = SaveSerializer::decode(*SaveSerializer::encode(Ref<Table>(&save))).value();
  // One number is prepared, too few for new DVs: they must come from the save, as special 4 shows.
  f.chance = {0};
  Ref<Dez> again = Roaming::creature(*f.game, *stored, 1);
  EXPECT_EQ(again->hp, 9);
  EXPECT_EQ(again->status, "burn");
  EXPECT_EQ(again->dvs->special, 4);
  Roaming::afterBattle(*stored, 1, "caught", *again);
  EXPECT_FALSE(Roaming::creature(*f.game, *stored, 1));
  EXPECT_EQ(Roaming::flees(f.game->data, "PUP"), Roaming::Flees::Sometimes);
}

TEST(DayCare, ACoupleLeavesAnEgg) {
  RulesField f;
  Table& save = *f.game->save;
  Ref<Dez> mother = f.dez("WOLF", 30, 0), father = f.dez("PUP", 5, 15);
  // A value that neither the mother nor the prepared draws contain, so the egg's defense can only
  // come from the father.
  father->dvs->defense = 11;
  Dez::learnMove(*f.game, *father, "WHIP");
  EXPECT_TRUE(DayCare::deposit(save, "lady", mother));
  EXPECT_TRUE(DayCare::deposit(save, "man", father));
  EXPECT_FALSE(DayCare::deposit(save, "man", mother));
  for (int step = 1; step <= 256; ++step) {
    save.set("steps", step);
    // The egg is laid at step 256. The numbers are added only then, so a draw at an earlier step
    // would find none.
    if (step == 256) f.chance.add({0, 1, 2, 3, 4});
    DayCare::step(*f.game, save);
  }
  // He gains 1 a step: 125 + 256 = 381 lies between 7 cubed, 343, and 8 cubed, 512, hence level 7.
  // The price is 100 and another 100 for both levels gained.
  EXPECT_EQ(father->experience, 125 + 256);
  EXPECT_EQ(DayCare::price(f.game->data, *father), 300);
  Ref<Dez> back = DayCare::withdraw(*f.game, save, "man");
  EXPECT_EQ(back->level, 7);
  EXPECT_EQ(back->moveCount(), 3);

  Ref<Dez> egg = DayCare::takeEgg(save);
  ASSERT_TRUE(egg);
  EXPECT_FALSE(DayCare::takeEgg(save));
  // The mother is a WOLF, but the egg holds the first form of her line, PUP.
  EXPECT_EQ(egg->species, "PUP");
  EXPECT_EQ(egg->dvs->defense, 11);
  EXPECT_EQ(egg->moveCount(), 2);  // its own moves, and one of the father's
  EXPECT_EQ(Dez::displayName(egg.get()), "EGG");
  EXPECT_FALSE(egg->able());

  Table& party = save.child("party");
  party.append(egg);
  // Eggs count only at multiples of 256: the 2 of eggSteps becomes 1 at 256, stays so at 300 and
  // runs out at 512.
  EXPECT_FALSE(Eggs::step(*f.game, party, 256));
  EXPECT_FALSE(Eggs::step(*f.game, party, 300));
  ASSERT_EQ(Eggs::step(*f.game, party, 512), egg);
  f.chance.add({77});
  Eggs::hatch(*f.game, *egg);
  EXPECT_TRUE(egg->able());
  EXPECT_EQ(egg->otId, 77);
  EXPECT_EQ(Dez::displayName(egg.get()), "Pup");
  // DEZ_132 shares no egg group with PUP and still fits it; two of its own kind do not fit.
  EXPECT_TRUE(DayCare::canBreed(f.game->data, *father, *f.dez("DEZ_132", 5)));
  EXPECT_FALSE(DayCare::canBreed(f.game->data, *f.dez("DEZ_132", 5), *f.dez("DEZ_132", 5)));
}

TEST(ItemEffects, Medicine) {
  RulesField f;
  struct Row {
    const char* item;
    int hp;  // before; negative: so many are missing
    const char* status;
    bool used;
    int hpAfter;
    const char* statusAfter;
  };
  const int most = f.dez("PUP", 50)->maxHp;
  // POTION gives 20, BERRY its heldParameter of 10, and REVIVE half the maximum. ANTIDOTE also
  // takes away the status of a mod, since its healClass is psn. An item that would change nothing
  // is not used, nor is a POTION on a creature with 0 HP.
  for (const Row& r : {Row{"POTION", 10, "", true, 30, ""},
                       {"POTION", most, "burn", false, most, "burn"},
                       {"POTION", 0, "", false, 0, ""},
                       {"FULL_RESTORE", most, "burn", true, most, ""},
                       {"BERRY", 10, "", true, 20, ""},
                       {"ANTIDOTE", 10, "toxic", true, 10, ""},
                       {"ANTIDOTE", 10, "curse_of_a_mod", true, 10, ""},
                       {"ANTIDOTE", 10, "burn", false, 10, "burn"},
                       {"RED_BERRY", 10, "sleep", true, 10, ""},
                       {"REVIVE", 0, "", true, most / 2, ""},
                       {"REVIVE", 1, "", false, 1, ""},
                       {"STICK", 10, "", false, 10, ""}}) {
    Ref<Dez> dez = f.dez("PUP", 50);
    dez->hp = r.hp;
    if (*r.status) dez->status = r.status;
    ItemEffects::Used result = ItemEffects::useOnDez(*f.game, r.item, *dez);
    EXPECT_EQ(result.used, r.used) << r.item << r.status;
    EXPECT_EQ(dez->hp, r.hpAfter) << r.item;
    EXPECT_EQ(dez->status.value_or(""), r.statusAfter) << r.item;
  }
  Ref<Dez> dez = f.dez("PUP", 50);
  dez->volatiles = make<Volatile>();
  dez->volatiles->confuseCount = 3;
  EXPECT_TRUE(ItemEffects::useOnDez(*f.game, "RED_BERRY", *dez).used);
  // The first berry cured the confusion, which lies in the volatiles and not in status; with
  // nothing left to cure, the second is refused.
  EXPECT_FALSE(ItemEffects::useOnDez(*f.game, "RED_BERRY", *dez).used);
}

TEST(ItemEffects, GrowthAndPp) {
  RulesField f;
  Ref<Dez> pup = f.dez("PUP", 5);
  ItemEffects::Used candy = ItemEffects::useOnDez(*f.game, "RARE_CANDY", *pup);
  EXPECT_EQ(pup->level, 6);
  // PUP names no growth rate, so the cube holds: 6 * 6 * 6. BITE is only reported, which leaves
  // slot 2 free for SKETCH below.
  EXPECT_EQ(pup->experience, 216);
  EXPECT_EQ(candy.learned, std::vector<std::string>{"BITE"});
  int vitamins = 0;
  while (ItemEffects::useOnDez(*f.game, "PROTEIN", *pup).used) ++vitamins;
  // A dose adds 2560, and at 25600 another is refused, so ten fit.
  EXPECT_EQ(vitamins, 10);
  EXPECT_EQ(pup->statExp->attack, 25600);
  EXPECT_EQ(ItemEffects::useOnDez(*f.game, "SUN_ROCK", *pup).evolution["species"], "WOLF");
  EXPECT_FALSE(ItemEffects::useOnDez(*f.game, "SUN_ROCK", *f.dez("WOLF", 5)).used);

  Dez::learnMove(*f.game, *pup, "SKETCH");
  auto pp = [&](const char* item, std::optional<int> slot) { return ItemEffects::usePpItem(*f.game, item, *pup, slot).used; };
  EXPECT_FALSE(pp("PP_UP", 2));  // its base PP is too low
  // 35 rises by 7 three times, to 42, 49 and 56; a fourth up is refused. The PP left rise along
  // with the maximum.
  for (bool used : {true, true, true, false}) EXPECT_EQ(pp("PP_UP", 1), used);
  EXPECT_EQ(pup->move(1)->pp, 56);
  pup->move(1)->pp = 50;
  pup->move(2)->pp = 0;
  EXPECT_TRUE(pp("ETHER", 1));
  // ETHER gives 10, but 50 is only filled up to the maximum of 56; after that it is refused.
  EXPECT_EQ(pup->move(1)->pp, 56);
  EXPECT_FALSE(pp("ETHER", 1));
  EXPECT_TRUE(pp("ELIXIR", {}));
  EXPECT_EQ(pup->move(2)->pp, 1);
}

TEST(ItemEffects, WhatAnItemIsFor) {
  RulesField f;
  const Value data = f.game->data;
  using Battle = ItemEffects::InBattle;
  // GREAT_BALL is known by its pocket and RED_BERRY by its held effect; the others have no row in
  // this data, so the answer rests on their ids.
  for (auto [item, use] : {std::pair{"GREAT_BALL", Battle::Ball},
                           {"POTION", Battle::Party},
                           {"RED_BERRY", Battle::Party},
                           {"X_SPEED", Battle::Self},
                           {"PP_UP", Battle::None},
                           {"RARE_CANDY", Battle::None}})
    EXPECT_EQ(ItemEffects::battleUse(item, data), use) << item;
  EXPECT_TRUE(ItemEffects::worldUse("BOX", data));
  EXPECT_FALSE(ItemEffects::worldUse("POTION", data));
  EXPECT_TRUE(ItemEffects::needsTarget("SUN_ROCK", data));
  EXPECT_FALSE(ItemEffects::needsTarget("COIN_CASE", data));
  EXPECT_TRUE(ItemEffects::needsMove("ETHER", data));
  EXPECT_FALSE(ItemEffects::needsMove("ELIXIR", data));
}

TEST(ItemEffects, ModsChangeHeldBehaviour) {
  RulesField f;
  Table& data = *f.game->data;
  data.set("gen2HeldItems", ItemEffects::heldItemsFrom(data.get("items")));
  // This must be taken before the changes, for applyHeldItems carries over only what differs from
  // it: BERRY's 25 goes to items, while RED_BERRY, untouched in this registry, does not overwrite
  // the change made in items.
  const Value before = ItemEffects::heldSnapshot(data.get("gen2HeldItems"));
  data.get("gen2HeldItems")["BERRY"].table()->set("heldParameter", 25);
  data.get("items")["RED_BERRY"].table()->set("heldEffect", "HELD_FLINCH");  // changed through the other registry
  ItemEffects::applyHeldItems(data, before);
  EXPECT_EQ(data.get("items")["BERRY"]["heldParameter"], 25);
  EXPECT_EQ(data.get("items")["RED_BERRY"]["heldEffect"], "HELD_FLINCH");
}

}  // namespace gen2
