// A creature's values: how it is made, how it grows, what a save keeps of it.
#include "gen2/creatures/dez.hpp"

#include <gtest/gtest.h>

#include "creatures/letter_form.hpp"
#include "gen2/bench.hpp"
#include "gen2/creatures/gender.hpp"

namespace gen2 {
namespace {

using events::Event;
using events::Hook;

// TACKLE stands at level 1 and again at level 9, so that growing creatures come upon a move they
// already know.
constexpr const char* DEZ_DATA = R"({
  kivvet = {
    MOSS = { id="MOSS", name="Moss", types={"GRASS"}, genderRatio=127, growthRate="CUBE", baseExp=64, items={"BERRY","LEAF"},
             baseStats={hp=45,attack=45,defense=49,speed=45,specialAttack=65,specialDefense=66},
             levelMoves={{level=1,move="TACKLE"},{level=1,move="GROWL"},{level=5,move="SEED"},{level=9,move="WHIP"},
                         {level=9,move="TACKLE"},{level=13,move="POWDER"}} },
    DEZ_201 = { name="Letter", types={"PSYCHIC_TYPE"}, genderRatio=255, baseStats={hp=48} },
    growthRates = { CUBE={numerator=1,denominator=1}, SLOPE={numerator=6,denominator=5,squared=-15,linear=100,constant=140} },
  },
  moves = { TACKLE={pp=35}, GROWL={pp=40}, SEED={pp=10}, WHIP={pp=10}, POWDER={pp=35} },
})";

Ref<Dvs> dvs(int attack, int defense, int speed, int special) {
  auto made = make<Dvs>();
  made->attack = attack;
  made->defense = defense;
  made->speed = speed;
  made->special = special;
  return made;
}

std::string moves(const Dez& dez) {
  std::string ids;
  for (int i = 1; const MoveEntry* move = dez.move(i); ++i) ids += move->id + " ";
  return ids;
}

struct DezField : tests::Gen2Bench {
  DezField() : Gen2Bench(DEZ_DATA) {}
  // With DVs given, none are drawn. The default is made anew at each call, so two creatures do not
  // share one object.
  Ref<Dez> moss(int level, const Ref<Dvs>& born = dvs(9, 6, 12, 5)) {
    Dez::Options options;
    options.dvs = born;
    return Dez::make(*game, "MOSS", level, options);
  }
};

}  // namespace

TEST(Dez, NumbersOfTheHandheld) {
  struct Row {
    int base, dv, experience, level, stat, hp;
  };
  // First row: (100 + 15) * 2 plus 63 for the stat experience, a quarter of 255, is 293 at level
  // 100. Attack adds 5 and HP adds the level and 10, hence 298 and 403.
  for (const Row& r : {Row{100, 15, 65535, 100, 298, 403}, {50, 8, 0, 5, 10, 20}}) {
    StatExp earned;
    earned.hp = earned.attack = r.experience;
    earned.special = r.experience;
    Value base = table({{"hp", r.base}, {"attack", r.base}, {"specialDefense", r.base}});
    auto stats = Dez::statsOf(base, *dvs(r.dv, r.dv, r.dv, r.dv), r.level, &earned);
    EXPECT_EQ(stats->attack, r.stat);
    EXPECT_EQ(stats->specialDefense, r.stat);
    // HP has no DV of its own: it is put together from the lowest bits of the other four. Four 15s
    // give 15 again, but four 8s give 0.
    if (r.dv == 15) {
      EXPECT_EQ(stats->hp, r.hp);
    }
  }
  StatExp earned;
  earned.hp = earned.attack = 2501;
  auto stats = Dez::statsOf(table({{"hp", 45}, {"attack", 45}}), *dvs(9, 6, 12, 5), 37, &earned);
  EXPECT_EQ(stats->attack, 49);
  EXPECT_EQ(stats->hp, 91);
  // Odd values count, 8 for attack, 4 for defense, 2 for speed and 1 for special: 7, 13, 2, 9 give
  // 8 + 4 + 1 = 13.
  EXPECT_EQ(Dez::hpDv(*dvs(15, 10, 10, 10)), 8);
  EXPECT_EQ(Dez::hpDv(*dvs(7, 13, 2, 9)), 13);

  Dvs split;  // as other tools write them
  split.specialAttack = 12;
  EXPECT_EQ(Dez::statsOf(table({{"specialDefense", 50}}), split, 100)->specialDefense, 129);

  // Attack and speed form one number. 7 * 16 + 15 = 127 does not exceed the ratio and is female; 8
  // * 16 + 0 = 128 is just above it.
  EXPECT_EQ(Gender::of(127, 7, 15), "female");
  EXPECT_EQ(Gender::of(127, 8, 0), "male");
  EXPECT_TRUE(Dez::vanillaShiny(dvs(10, 10, 10, 10).get()));
  EXPECT_FALSE(Dez::vanillaShiny(dvs(9, 10, 10, 10).get()));
  EXPECT_FALSE(Dez::vanillaShiny(dvs(10, 11, 10, 10).get()));
  using creatures::LetterForm;
  // The two middle bits of the four DVs are joined, and the number is divided by 10, plus 1: 9, 6,
  // 12, 5 give 00 11 10 10, which is 58, so letter 6.
  EXPECT_EQ(LetterForm::letterFromDVs(15, 15, 15, 15), 26);
  EXPECT_EQ(LetterForm::letterFromDVs(0, 0, 0, 0), 1);
  EXPECT_EQ(LetterForm::letterFromDVs(10, 10, 10, 10), 9);
  EXPECT_EQ(LetterForm::letterFromDVs(9, 6, 12, 5), 6);
  Dez letter;
  letter.dvs = dvs(9, 6, 12, 5);
  EXPECT_EQ(LetterForm::dezLetter(Ref<Dez>(make<Dez>(letter))), 6);
  letter.formLetter = 28;
  EXPECT_EQ(LetterForm::dezLetter(Ref<Dez>(make<Dez>(letter))), 28);
  for (const auto& [name, number] : {std::pair<Value, int>{"A", 1}, {"?", 28}, {27, 27}, {29, 0}, {"ab", 0}})
    EXPECT_EQ(LetterForm::index(name).value_or(0), number) << toText(name);
}

TEST(Dez, PpAndTheirUps) {
  DezField f;
  auto entry = [](const char* id, int maxPp, std::optional<int> ups) {
    MoveEntry move;
    move.id = id;
    move.maxPp = maxPp;
    move.ppUps = ups;
    return move;
  };
  // An up adds a fifth of the base PP but at most 7: 35 + 3 * 7 = 56, and 40 + 3 * 7 = 61, not 64.
  EXPECT_EQ(Dez::maxPpOf(entry("TACKLE", 35, 3), f.game->data), 56);
  EXPECT_EQ(Dez::maxPpOf(entry("GROWL", 40, 3), f.game->data), 61);
  // Without a stored count it is worked out from the maximum: 10 + 3 * 2 = 16. No number of ups
  // leads to 15, so that gives 0.
  EXPECT_EQ(Dez::ppUpsOf(entry("SEED", 16, {}), f.game->data), 3);
  EXPECT_EQ(Dez::ppUpsOf(entry("SEED", 15, {}), f.game->data), 0);
  EXPECT_EQ(Dez::maxPpOf(entry("OF_A_MOD", 12, {}), f.game->data), 12);
}

TEST(Dez, CurvesAndLevels) {
  DezField f;
  Value slope = Dez::growthFor(f.game->data, "SLOPE");
  // Level 5: six fifths of 125 is 150, less 15 * 25, plus 500, less the constant 140, makes 135.
  // At level 1 the sum is negative and becomes 0.
  const std::pair<int, int> totals[] = {{1, 0}, {2, 9}, {5, 135}, {10, 560}, {100, 1059860}};
  for (auto [level, total] : totals) EXPECT_EQ(Dez::experienceForLevel(slope, level), total) << level;
  EXPECT_EQ(Dez::levelForExperience(slope, 134), 4);
  EXPECT_EQ(Dez::levelForExperience(slope, 2000000), 100);
  EXPECT_EQ(Dez::experienceForLevel({}, 7), 343);

  auto registered = table();  // the curves as mods see them
  Dez::registerInto(f.game->data, [&](std::string_view id, const Value& record) { registered->set(id, record); });
  f.game->data->set("growth_rates", registered);
  EXPECT_EQ(Dez::experienceForLevel(Dez::growthFor(f.game->data, "SLOPE"), 10), 560);
}

TEST(Dez, IsMadeInThisOrderOfDraws) {
  DezField f;
  // Two draws settle the held item, then four make the DVs, the last of them special.
  f.chance.add({200, 19, 1, 2, 3, 4});
  Dez::Options wild;
  wild.wild = true;
  Ref<Dez> dez = Dez::make(*f.game, "MOSS", 13, wild);
  EXPECT_EQ(dez->item, "LEAF");
  EXPECT_EQ(dez->dvs->special, 4);
  // There is room for four moves: the TACKLE of level 9 is known already and is passed over, and
  // POWDER pushes out the oldest, the TACKLE of level 1.
  EXPECT_EQ(moves(*dez), "GROWL SEED WHIP POWDER ");
  EXPECT_EQ(dez->experience, 13 * 13 * 13);
  EXPECT_FALSE(Dez::make(*f.game, "NOBODY", 5));

  Dez::Options shiny;
  shiny.shiny = true;
  shiny.dvs = dvs(1, 1, 1, 1);
  Ref<Dez> kept = Dez::make(*f.game, "MOSS", 250, shiny);
  EXPECT_EQ(kept->level, 100);
  Dez::refreshStats(*f.game, *kept);
  EXPECT_TRUE(kept->shiny);
}

TEST(Dez, ModsDecideLooks) {
  DezField f;
  Value seen;
  f.runtime.wrap(
      Hook::ShinyRoll,
      [&](events::Next, Args a) {
        seen = argument(a, 0);
        return Results(1);
      },
      "m");
  f.runtime.wrap(
      Hook::GenderRoll, [](events::Next, Args) { return Results("maybe"); }, "m");
  Ref<Dez> dez = f.moss(5, dvs(15, 1, 15, 1));
  EXPECT_TRUE(dez->shiny);
  EXPECT_EQ(seen["dvs"], dez->dvs);
  EXPECT_EQ(dez->gender, "male");  // the answer was not a gender
}

TEST(Dez, ASaveOfAnotherToolIsMended) {
  DezField f;
  Ref<Table> save = tests::rows(R"({
    party = { {species="MOSS",name="Old",level=5,experience=125,dvs={attack=1,defense=2,speed=3,special=4},
               moves={{id="SEED",pp=99,maxPp=16},{id="TACKLE",pp=-3},"GROWL"}, volatile={confuseCount=3}, ofAMod=7} },
    boxes = { {}, { {species="DEZ_201",level=5,dvs={attack=15,defense=15,speed=15,special=15}} }, "torn" },
    dayCare = { man={dez={species="MOSS",level=2}}, egg={species="MOSS",level=5,isEgg=true} },
    daycare = { dez={species="MOSS",level=3} },
  })");
  int visited = 0;
  Dez::eachSaveDez(*save, [&](Dez&) { ++visited; });
  // One in the party, one in a box, the day care's creature and its egg, and the one under the key
  // daycare. The box that is only a text is passed over.
  EXPECT_EQ(visited, 5);
  Dez::syncSaveIdentity(*f.game, *save);
  Dez* dez = save->get("party")[1].as<Dez>();
  ASSERT_TRUE(dez);
  EXPECT_EQ(dez->name, "Moss");
  EXPECT_EQ(dez->move(1)->pp, 16);
  EXPECT_EQ(dez->move(2)->pp, 0);
  EXPECT_EQ(dez->move(3)->pp, 40);
  EXPECT_GT(dez->maxHp, 0);
  EXPECT_EQ(dez->get("ofAMod"), 7);
  EXPECT_FALSE(dez->volatiles);
  EXPECT_EQ(save->get("boxes")[2][1].as<Dez>()->formLetter, 26);
  EXPECT_TRUE(SaveSerializer::encode(save));
}

TEST(Dez, ATornPartyClosesItsRanks) {
  DezField f;
  const Ref<Table> save = tests::rows(R"({
    party = { [1]="BIRD", [2]={species="MOSS",level=5},
              [4]={species="MOSS",level=2147483647,experience=-5,dvs={attack=2147483647,speed=-9},moves={{id="ofAMod",pp=1,maxPp=-2147483648}}} },
    boxes = { { [2]={species="MOSS",level=9}, [3]={species="OF_A_MOD"} } },
  })");
  Dez::syncSaveIdentity(*f.game, *save);
  Table& party = *save->get("party").table();
  // The text in place 1 is dropped and the gap at 3 closes, so what stood at 2 and 4 is now at 1
  // and 2. size equals length only if no entry is left behind the list.
  ASSERT_EQ(party.length(), 2u);
  EXPECT_EQ(party.size(), 2u);
  const Ref<Dez> last = Dez::at(party, 2);
  EXPECT_EQ(last->level, 100);
  EXPECT_EQ(std::pair(last->dvs->attack, last->dvs->speed), std::pair(std::optional(15), std::optional(0)));
  EXPECT_EQ(save->get("boxes")[1][1].as<Dez>()->level, 9);
  EXPECT_TRUE(save->get("boxes")[1][2].as<Dez>()->stats);
}

TEST(Dez, EarnsWhatTheLoserIsWorth) {
  Value loser = table({{"baseExp", 64}, {"baseStats", table({{"attack", 99}, {"specialAttack", 10}, {"specialDefense", 200}})}});
  // 64 halved for two is 32; times 10 over 7 is 45; then the flag and the two options add a half
  // one after the other, rounded down: 67, 100, 150.
  EXPECT_EQ(Dez::experienceGain(loser, 10, 2, true, {.traded = true, .luckyEgg = true}), 150);
  EXPECT_EQ(Dez::experienceGain({}, 10, 1, false, {}), 1);

  Dez dez;
  // 99 is halved for two, 49, and halved again for the share, 24. Special counts specialAttack,
  // 10, and not specialDefense: 2, then doubled 4.
  EXPECT_EQ(Dez::gainStatExp(dez, loser, 2, false, true)->attack, 24);
  EXPECT_EQ(Dez::gainStatExp(dez, loser, 2, true, true)->attack, 48);
  EXPECT_EQ(dez.statExp->special, 2 + 4);
  dez.statExp->attack = 65500;
  EXPECT_EQ(Dez::gainStatExp(dez, loser, 1, false, false)->attack, 99);
  EXPECT_EQ(dez.statExp->attack, 65535);
}

TEST(Dez, GrowsWithoutBeingHealed) {
  DezField f;
  std::vector<int> told;
  auto listening = f.runtime.on(
      Event::KivvetLevelUp, [&](const Value& payload) { told.push_back(payload["level"].whole()); }, 0, "t");
  Ref<Dez> dez = f.moss(7);
  const int most = dez->maxHp;
  dez->hp = 0;
  Dez::Growth growth = Dez::gainExperience(*f.game, *dez, 1000 - 343);
  EXPECT_EQ(growth.levels, 3);
  // These are the moves due on the way, not yet learned: TACKLE is among them although known, and
  // WHIP is learned only by the call to learnMove below.
  EXPECT_EQ(growth.learned, (std::vector<std::string>{"WHIP", "TACKLE"}));
  EXPECT_EQ(told, (std::vector<int>{8, 9, 10}));
  EXPECT_EQ(*dez->hp, dez->maxHp - most);

  Dez::gainExperience(*f.game, *dez, 2'000'000'000);
  EXPECT_EQ(dez->experience, 1'000'000);
  EXPECT_EQ(dez->level, 100);

  EXPECT_EQ(Dez::learnMove(*f.game, *dez, "TACKLE"), Dez::Learned::Known);
  EXPECT_EQ(Dez::learnMove(*f.game, *dez, "WHIP"), Dez::Learned::Learned);
  EXPECT_EQ(Dez::learnMove(*f.game, *dez, "POWDER"), Dez::Learned::Full);
}

TEST(Dez, ATransformedOneGrowsInItsOwnBody) {
  DezField f;
  Ref<Dez> dez = f.moss(7);
  dez->volatiles = make<Volatile>();
  dez->volatiles->preTransform = make<PreTransform>();
  dez->volatiles->preTransform->species = "MOSS";
  dez->volatiles->preTransform->stats = make<Stats>();
  dez->species = "DEZ_201";
  dez->stats->attack = 77;
  Dez::gainExperience(*f.game, *dez, 1000);
  Dez::refreshStats(*f.game, *dez);  // as its summary page does
  EXPECT_EQ(dez->stats->attack, 77);
  // 343 + 1000 is past 11 cubed, 1331, so its own stats are those of level 11, while the borrowed
  // attack of 77 stays.
  EXPECT_EQ(dez->volatiles->preTransform->stats->attack, f.moss(11)->stats->attack);
  EXPECT_EQ(dez->stats->hp, dez->maxHp);
}

TEST(CaughtData, TwoBytes) {
  Dez dez;
  dez.caughtTime = 3;
  dez.caughtLevel = 100;
  dez.caughtLocation = 130;
  dez.caughtByGender = "female";
  // Time 3 fills the top two bits and the level keeps only the lower six: 0xC0 plus 36, which is
  // 100 & 63, makes 0xE4. In the second byte the top bit stands for female and 130 & 127 = 2 for
  // the place, so unpacking gives back 36 and 2.
  EXPECT_EQ(Dez::packCaughtData(dez), std::pair(0xE4, 0x82));
  Dez::unpackCaughtData(dez, 0xE4, 0x82);
  EXPECT_EQ(dez.caughtLevel, 36);
  EXPECT_EQ(dez.caughtLocation, 2);
  EXPECT_EQ(dez.caughtByGender, "girl");
  for (auto [giver, place, by] : {std::tuple{"BOY", 0x7F, "boy"}, {"girl", 0x7E, "girl"}, {"", 0x7E, "boy"}}) {
    Dez::setGiftCaughtData(dez, giver);
    EXPECT_EQ(dez.caughtLocation, place) << giver;
    EXPECT_EQ(dez.caughtByGender, by) << giver;
  }
  // A fraction is cut off, and what lies outside 0 to 3 or is no time at all becomes 0.
  for (auto [time, code] : {std::pair<Value, int>{3.7, 3}, {4, 0}, {-1, 0}, {"DARK", 3}, {Value(list()), 0}})
    EXPECT_EQ(Dez::caughtTimeOf(time), code) << toText(time);
}

}  // namespace gen2
