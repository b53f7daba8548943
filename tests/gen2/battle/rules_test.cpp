// Rules that need no battle: effects, encounters, balls, money, songs, bars.
#include <gtest/gtest.h>

#include "gen2/battle/battle_music.hpp"
#include "gen2/battle/berry_juice.hpp"
#include "gen2/battle/catching.hpp"
#include "gen2/battle/effects.hpp"
#include "gen2/battle/encounter.hpp"
#include "gen2/battle/hp_bar.hpp"
#include "gen2/battle/prize.hpp"
#include "gen2/battle/trainer_record.hpp"
#include "gen2/bench.hpp"

namespace gen2 {
namespace {

// The smallest set of rows these tests need, written as a Lua table. Lists count from 1.
constexpr const char* DATA = R"({
  kivvet = { MOSS={name="Moss",types={"GRASS"},baseStats={hp=45,attack=49},levelMoves={{level=1,move="TACKLE"}}} },
  moves = { TACKLE={pp=35}, WHIP={pp=10} },
  gen2Constants = { berryJuiceSpecies="SHELL", flee={sometimes={"A","B","C","D"}} },
  gen2Maps = { ROAD={landmark=3,fishGroup="FISHGROUP_SWARMFISH_1"}, CENTRE={landmark=7}, KIVCENTER_2F={landmark=0} },
  gen2Trainers = { YOUNGSTER={ name="YOUNGSTER", attributes={1,0,25,1,0,0,0,0}, items={"POTION"}, winText="Ow.", dvs={attack=9,defense=8,speed=8,special=8},
    parties={ {id="YOUNGSTER_1",name="PIP",party={{species="MOSS",level=5},{species="MOSS",level=9,item="BERRY",moves={"WHIP"}}}} } } },
})";

struct Field : tests::Gen2Bench {
  explicit Field(std::string_view edition = "ostrel") : Gen2Bench(DATA, edition) {}
};

using Draws = base::ScriptedRandom;

}  // namespace

TEST(Effects, HowOftenAndHowLong) {
  // Runs a rule on a fixed script of draws and demands that it use up exactly those. The answer is
  // an int, so a yes or no comes back as 1 or 0.
  auto draws = [](std::initializer_list<int> list, auto rule) {
    Draws random(list);
    const int answer = rule(random);
    EXPECT_EQ(random.left(), 0u);
    return answer;
  };
  auto hits = [](Random& r) { return Effects::hitCount("EFFECT_MULTI_HIT", r); };
  // A first draw of 0 or 1 would settle it, as 1 + 2 = 3 does here. The 3 calls for a second draw,
  // which counts whatever it is: 3 + 2 = 5.
  EXPECT_EQ(draws({1}, hits), 3);
  EXPECT_EQ(draws({3, 3}, hits), 5);
  auto disable = [](Random& r) { return Effects::disableTurns(r); };
  // A 0 is drawn again, and 7 gives 7 + 1 turns. Eight zeros in a row end the search with 2.
  EXPECT_EQ(draws({0, 0, 7}, disable), 8);
  EXPECT_EQ(draws({0, 0, 0, 0, 0, 0, 0, 0}, disable), 2);
  auto magnitude = [](Random& r) { return Effects::magnitudePower(r).power; };
  // 13 and 14 are the two sides of the first border.
  EXPECT_EQ(draws({13}, magnitude), 10);
  EXPECT_EQ(draws({14}, magnitude), 30);
  EXPECT_EQ(draws({255}, magnitude), 150);
  // The roll must be below 255 halved once per earlier success: 127 after one, 1 after seven.
  // After eight nothing is left, so it fails without a draw.
  for (auto [successes, roll, holds] : {std::tuple{0, 254, true}, {1, 126, true}, {1, 127, false}, {7, 0, true}})
    EXPECT_EQ(draws({roll}, [&](Random& r) { return Effects::protectSucceeds(successes, r); }), holds) << successes;
  EXPECT_EQ(draws({}, [](Random& r) { return Effects::protectSucceeds(8, r); }), 0);

  Dez user;
  user.level = 10;
  user.moves = list({Dez::newMove({}, "WHIP")});
  // The damage stays below level * 3 / 2 = 15, and the roll of 13 plus 1 gives the highest, 14.
  EXPECT_EQ(draws({13}, [&](Random& r) { return *Effects::fixedDamage("EFFECT_PSYWAVE", user, user, r, 0); }), 14);
  // METRONOME itself is passed over, then WHIP, which the user knows, so a third draw is needed.
  Draws random{0, 1, 2};
  EXPECT_EQ(Effects::metronomePick(list({"METRONOME", "WHIP", "TACKLE"}), user, random), "TACKLE");
}

TEST(Effects, Sums) {
  Stages stages;
  stages.attack = 5;
  // The answer is the change that took place: from 5 only one step is left up to 6. At the limit
  // there is no value at all.
  EXPECT_EQ(Effects::applyStage(stages, "attack", 2), 1);
  EXPECT_EQ(Effects::applyStage(stages, "attack", 1), std::nullopt);
  EXPECT_EQ(Effects::stageMessage(core::Strings(), "MOSS", "specialAttack", -2), "MOSS's SPCL.ATK sharply fell!");
  // The power doubles with each use, but at most four times: 30 * 16 = 480. The flag doubles it
  // once more.
  EXPECT_EQ(Effects::rampedPower(30, 7, false), 480);
  EXPECT_EQ(Effects::rampedPower(30, 4, true), 960);
  // 255 * 10 / 25 is 102; with the flag it is the missing happiness that counts, here 0.
  EXPECT_EQ(Effects::happinessPower(255, false), 102);
  EXPECT_EQ(Effects::happinessPower(255, true), 0);
  // Twice the difference in level is added: 76 + 2 * 50 = 176. The sum 256 is held at 255, and a
  // user of lower level has no chance.
  EXPECT_EQ(Effects::ohkoAccuracy(76, 90, 40), 176);
  EXPECT_EQ(Effects::ohkoAccuracy(76, 95, 5), 255);
  EXPECT_EQ(Effects::ohkoAccuracy(76, 40, 41), std::nullopt);
  EXPECT_EQ(Effects::weatherModifier("rain", "GRASS", "EFFECT_SOLARBEAM"), 0.5);
  EXPECT_EQ(Effects::weatherModifier("sun", "GRASS", "EFFECT_SOLARBEAM"), 1);
  EXPECT_EQ(Effects::weatherModifier("sandstorm", "WATER", ""), 1);
  const int moonlight = Effects::sunHeal("EFFECT_MOONLIGHT");
  struct Row {
    const char *weather, *time;
    int eighths;
  };
  // At its own time the move heals four eighths. Sun doubles that, other weather halves it, and so
  // does the wrong time: DAY in a sandstorm leaves 1. DARK does not count as NITE here.
  for (const Row& r : {Row{"", "NITE", 4}, {"sun", "NITE", 8}, {"rain", "NITE", 2}, {"", "DARK", 2}, {"sandstorm", "DAY", 1}})
    EXPECT_EQ(Effects::timeBasedHeal(r.weather, moonlight, r.time), r.eighths) << r.weather << r.time;
  EXPECT_TRUE(Effects::hitsVanished("DIG", "EARTHQUAKE"));
  EXPECT_FALSE(Effects::hitsVanished("FLY", "EARTHQUAKE"));
  EXPECT_EQ(Effects::afterAnim("EFFECT_SPEED_DOWN"), "statdown");
}

TEST(Encounter, GrassWaterAndHooks) {
  const Value tables = tests::rows(R"({
    grass = { ROAD={rates={DAY=30,NITE=60}, slots={DAY={{species="A",level=2},{species="B",level=3},{},{},{},{species="F",level=7},{species="G",level=8}},
                                                   NITE={{species="N",level=4}}}} },
    water = { ROAD={rate=10,slots={{species="X",level=9},{species="Y",level=9},{species="Z",level=9}}} },
    fishGroups = { FISHGROUP_SWARMFISH_1={old={{chance=100,species="P",level=1},{chance=200,timeGroup=1}},good={{chance=256,species="NO_ITEM"}}},
                   FISHGROUP_SWARMFISH_1_SWARM={old={{chance=256,species="S",level=5}}} },
    timeFishGroups = { {day={species="TD",level=6},nite={species="TN",level=7}} },
  })");
  const Value maps = tests::rows(R"({ ROAD={fishGroup="FISHGROUP_SWARMFISH_1"} })");
  auto species = [](const auto& pick) { return pick ? pick->species : "-"; };
  // The first two slots take 30 rolls each and the last only roll 99. Roll 60 lands on an empty
  // row and finds nothing. DARK uses the NITE list, and MORN, which has none here, the DAY list.
  for (auto [roll, time, found] : {std::tuple{29, "DAY", "A"},
                                   {30, "DAY", "B"},
                                   {98, "DAY", "F"},
                                   {99, "DAY", "G"},
                                   {60, "DAY", "-"},
                                   {0, "DARK", "N"},
                                   {0, "MORN", "A"}}) {
    Draws random{roll};
    EXPECT_EQ(species(Encounter::grassSlot(tables, "ROAD", time, random)), found) << roll << time;
  }
  EXPECT_EQ(Encounter::grassRate(tables, "ROAD", "DARK"), 60);
  EXPECT_EQ(Encounter::grassRate(tables, "ROOM", "DAY"), 0);
  // No draws are scripted: a rate of 0 or a map without grass must be settled without one.
  Draws none;
  EXPECT_FALSE(Encounter::triggers(0, none));
  EXPECT_EQ(species(Encounter::grassSlot(tables, "ROOM", "DAY", none)), "-");
  for (auto [roll, found] : {std::pair{89, "Y"}, {90, "Z"}}) {
    Draws random{roll};
    EXPECT_EQ(species(Encounter::waterSlot(tables, "ROAD", random)), found);
  }
  struct Cast {
    const char* rod;
    int roll, swarm;
    const char *time, *found;
  };
  // Chances are upper bounds, not shares: below 100 it is P, below 200 the time group decides, and
  // above that nothing bites. Swarm 1 belongs to this map's group and swaps in its other list,
  // while swarm 2 does not. NO_ITEM means no bite.
  for (const Cast& c : {Cast{"OLD_ROD", 99, 0, "DAY", "P"},
                        {"OLD_ROD", 100, 0, "DAY", "TD"},
                        {"OLD_ROD", 100, 2, "DARK", "TN"},
                        {"OLD_ROD", 200, 0, "DAY", "-"},
                        {"OLD_ROD", 200, 1, "DAY", "S"},
                        {"GOOD_ROD", 0, 0, "DAY", "-"}}) {
    Draws random{c.roll};
    EXPECT_EQ(species(Encounter::fishSlot(tables, "ROAD", c.rod, random, maps, c.swarm, c.time)), c.found) << c.rod << c.roll;
  }
}

TEST(Encounter, Trees) {
  const Value tables = tests::rows(R"({
    trees = { ROAD="TREEMON_SET_CITY" },
    treeSets = { TREEMON_SET_CITY={common={{chance=50,species="C",level=10}},rare={{chance=50,species="R",level=10},{chance=50,species="Q",level=10}}} },
    treeMonsAsleep = { NITE={"R"} },
  })");
  // Only the last digit of the id differs. It equals the tile's digit, 4, for the rare score; 4 -
  // 0 is below 5 and good; 4 - 5 wraps to 9 and is bad.
  for (auto [id, score] :
       {std::pair{12344, Encounter::TREEMON_SCORE_RARE}, {12340, Encounter::TREEMON_SCORE_GOOD}, {12345, Encounter::TREEMON_SCORE_BAD}})
    EXPECT_EQ(Encounter::treeScore(0, 0, id), score) << id;
  // The first draw decides whether anything falls, the second what. A rare tree drops something on
  // 7 but not on 8.
  auto shake = [&](const char* engine, int id, std::initializer_list<int> draws) {
    Draws random(draws);
    auto pick = Encounter::treeSlot(tables, "ROAD", 0, 0, random, {engine, id});
    EXPECT_EQ(random.left(), 0u);
    return pick ? pick->species : "-";
  };
  EXPECT_EQ(shake("nevrin", 4, {7, 50}), "Q");
  EXPECT_EQ(shake("nevrin", 4, {8}), "-");
  // This id has the good score and so the common list, whose only entry covers rolls below 50; a
  // roll of 50 finds nothing.
  EXPECT_EQ(shake("nevrin", 0, {4, 50}), "-");
  // This engine has no such trees, and must not draw at all.
  EXPECT_EQ(shake("pellan", 4, {}), "-");
  EXPECT_TRUE(Encounter::treeDezAsleep("R", "DARK", "nevrin", tables));
  EXPECT_FALSE(Encounter::treeDezAsleep("R", "NITE", "pellan", tables));
}

TEST(Catching, Odds) {
  Field f;
  struct Row {
    const char* ball;
    int rate, hp, maxHp;
    const char* status;
    bool fixed;
    int result;
  };
  // The first row: 45 * 3 / 2 is 67, * (300 - 80) / 300 is 49, and sleep adds 10. For 342 HP, 342
  // * 3 / 4 is 256 and no longer fits a byte, which leaves the rate at 1. With fixBugs, 400 HP
  // gives 45 * 1000 / 1200 = 37, and paralysis adds its 5.
  for (const Row& r : {Row{"GREAT_BALL", 45, 40, 100, "sleep", false, 59},
                       {"KIV_BALL", 45, 100, 400, "", false, 1},
                       {"KIV_BALL", 45, 100, 400, "", true, 37},
                       {"KIV_BALL", 45, 100, 100, "", false, 15},
                       {"KIV_BALL", 45, 1, 342, "", false, 1},
                       {"KIV_BALL", 45, 1, 20, "", false, 43},
                       {"ULTRA_BALL", 45, 1, 100, "", false, 88},
                       {"KIV_BALL", 45, 1, 100, "paralyze", false, 44},
                       {"KIV_BALL", 45, 1, 100, "paralyze", true, 49},
                       {"KIV_BALL", 255, 50, 50, "", false, 85},
                       {"MASTER_BALL", 3, 50, 50, "", false, 255}}) {
    auto options = make<CatchOptions>();
    options->ball = r.ball;
    options->catchRate = r.rate;
    options->hp = r.hp;
    options->maxHp = r.maxHp;
    options->fixBugs = r.fixed;
    if (*r.status) options->status = r.status;
    EXPECT_EQ(Catching::rate(*f.game, options).rate, r.result) << r.ball << r.hp << "/" << r.maxHp;
    // 59 out of 256 is 23.05 percent.
    if (r.result == 59) {
      EXPECT_NEAR(*Catching::chance(*f.game, options), 23.05, 0.01);
    }
  }
}

TEST(Catching, BallsThatAreGoodForSomething) {
  Field f;
  auto rate = [&](const char* ball, std::initializer_list<std::pair<const char*, Value>> facts) {
    auto options = make<CatchOptions>();
    options->ball = ball;
    options->catchRate = 30;
    options->maxHp = 10;
    options->hp = 0;  // so that only the ball's own rate is left
    // Facts are set by field name, and an unknown name fails the test instead of being ignored.
    for (const auto& [name, value] : facts) EXPECT_TRUE(options->set(name, value)) << name;
    return Catching::rate(*f.game, options).rate;
  };
  // The factor doubles when the player's level is above the target's, above its double and above
  // its fourfold: 50 / 2 = 25 beats 24, and 50 / 4 = 12 beats 11.
  for (auto [level, times] : {std::pair{50, 1}, {49, 2}, {24, 4}, {11, 8}})
    EXPECT_EQ(rate("LEVEL_BALL", {{"playerLevel", 50}, {"level", level}}), 30 * times) << level;
  // Weight adds to the rate or takes from it instead of multiplying: 30 - 20 and 30 + 40.
  EXPECT_EQ(rate("HEAVY_BALL", {{"weight", 2000}}), 10);
  EXPECT_EQ(rate("HEAVY_BALL", {{"weight", 10000}}), 70);
  EXPECT_EQ(rate("LURE_BALL", {{"fishing", true}}), 90);
  EXPECT_EQ(rate("FAST_BALL", {{"species", "C"}}), 120);
  // D stands in the same list as C, but only the first three entries raise the rate.
  EXPECT_EQ(rate("FAST_BALL", {{"species", "D"}}), 30);
  EXPECT_EQ(rate("MOON_BALL", {{"evolveItem", "MOON_STONE"}}), 30);
  EXPECT_EQ(rate("MOON_BALL", {{"evolveItem", "MOON_STONE"}, {"fixBugs", true}}), 120);
  auto love = [&](const char* one, const char* other) {
    return rate("LOVE_BALL", {{"species", "A"}, {"playerSpecies", "A"}, {"gender", one}, {"playerGender", other}});
  };
  // Without fixBugs it is the same gender that earns the factor of 8, and two unknown ones do not
  // count as the same.
  EXPECT_EQ(love("male", "male"), 240);
  EXPECT_EQ(love("male", "female"), 30);
  EXPECT_EQ(love("unknown", "unknown"), 30);
}

TEST(Catching, ModsHaveTheirSay) {
  Field f("nevrin");
  auto records = table();
  // The built-in balls are collected first, because the table set below replaces gen2Balls as a
  // whole.
  Catching::registerInto([&](std::string_view id, const Value& record) { records->set(id, record); });
  records->set("MUD_BALL", table({{"specialty", function([](Args a) { return Results(argument(a, 0).whole() * 2); })}}));
  f.game->data->set("gen2Balls", records);
  auto options = make<CatchOptions>();
  options->ball = "MUD_BALL";
  options->hp = 0;
  EXPECT_EQ(Catching::rate(*f.game, options).rate, 90);

  f.runtime.wrap(
      events::Hook::CatchRate,
      [](events::Next next, Args a) {
        // The wrapper changes the options before it calls the next handler, so the rule already
        // sees the other ball.
        argument(a, 3).object()->set("ball", "MASTER_BALL");
        return next(a);
      },
      "m");
  EXPECT_TRUE(Catching::attempt(*f.game, options).caught);  // without a random draw
  EXPECT_FALSE(Catching::chance(*f.game, options));

  // This map has landmark 0, so the place is taken from the backup map, whose landmark is 7.
  options->map = "KIVCENTER_2F";
  options->backupMap = "CENTRE";
  options->timeOfDay = "NITE";
  options->playerGender = "male";  // the active creature's gender, which must not count
  f.game->save->child("player").set("gender", "girl");
  Dez dez;
  Catching::stampCaughtData(*f.game, dez, *options);
  EXPECT_EQ(dez.caughtLocation, 7);
  EXPECT_EQ(dez.caughtTime, 3);
  EXPECT_EQ(dez.caughtByGender, "girl");
}

TEST(Prize, IsSharedWithMom) {
  struct Row {
    Value mode;
    int saved;
    bool coin;
    int wallet, savings;
    const char* text;
  };
  // The prize is 25 * 9 * 4 = 900, and the coin doubles it. Mode true saves a quarter and 3 saves
  // all, while 6 saves nothing. Full savings take no more, so the whole prize goes to the wallet.
  for (const Row& r : {Row{false, 0, false, 900, 0, "ANA got ¥900 for winning!"},
                       {false, 0, true, 1800, 0, "ANA got ¥1800 for winning!"},
                       {true, 0, false, 675, 225, "ANA got ¥900\nfor winning!\vSent some to MOM!"},
                       {3, 0, false, 0, 900, "Sent all to MOM!"},
                       {6, 0, false, 900, 0, "ANA got ¥900 for winning!"},
                       {1, 999999, false, 900, 999999, "ANA got ¥900 for winning!"}}) {
    auto save =
        table({{"player", table({{"money", 0}})}, {"mom", table({{"active", true}, {"savingMoney", r.mode}, {"savedMoney", r.saved}})}});
    auto award = Prize::award(*save, {25, 9, r.coin});
    EXPECT_EQ(save->get("player")["money"], r.wallet);
    EXPECT_EQ(save->get("mom")["savedMoney"], r.savings);
    EXPECT_EQ(Prize::message(core::Strings(), award.get(), "ANA"), r.text);
  }
  // Without a mom in the save all goes to the wallet, which stops at 999999.
  auto save = table({{"player", table({{"money", 999499}})}});
  Prize::award(*save, {300, 1, false});
  EXPECT_EQ(save->get("player")["money"], 999999);
  EXPECT_EQ(Prize::payDay(*save, 40, true), 80);
  EXPECT_EQ(Prize::payDay(*save, 0, true), std::nullopt);
  // The product is kept in two bytes before award multiplies it by 4: 100000 becomes 34464.
  EXPECT_EQ(Prize::reward(1000, 100), 100000 % 65536);
}

TEST(BattleMusic, Songs) {
  // The place in this list picks the song: the third gets the champion's, the first the rival's,
  // and so does a member that is not found.
  const std::vector<std::string> members{"RIVAL2_1_1", "RIVAL2_2_1", "RIVAL2_2_2"};
  struct Row {
    BattleMusic::Options options;
    const char* song;
  };
  // Landmarks 45 and 46 lie on either side of a region border, and 87 is in the second region
  // again. Only NITE has a night song there, and only nevrin has one for battle type 5.
  for (const Row& r : {Row{{.landmark = 45, .daytime = "NITE"}, "Music_Region2WildBattleNight"},
                       {{.landmark = 46, .daytime = "NITE"}, "Music_Region1WildBattle"},
                       {{.landmark = 87, .daytime = "DARK"}, "Music_Region2WildBattle"},
                       {{.nevrin = true, .battleType = 5}, "Music_BeastBattle"},
                       {{.battleType = 5}, "Music_Region2WildBattle"},
                       {{.trainerClass = "R1_LEADER_3"}, "Music_Region1GymBattle"},
                       {{.trainerClass = "ELITE_2"}, "Music_Region2GymBattle"},
                       {{.trainerClass = "RIVAL2", .members = members, .member = "RIVAL2_1_1"}, "Music_RivalBattle"},
                       {{.trainerClass = "RIVAL2", .members = members, .member = "RIVAL2_2_2"}, "Music_ChampionBattle"},
                       {{.trainerClass = "RIVAL2", .members = members, .member = "?"}, "Music_RivalBattle"},
                       {{.trainerClass = "HIKER", .landmark = 50}, "Music_Region1TrainerBattle"}})
    EXPECT_EQ(BattleMusic::battleSong(r.options), r.song);
  EXPECT_EQ(BattleMusic::victorySong("CHAMPION"), "Music_GymLeaderVictory");
  EXPECT_EQ(BattleMusic::victorySong("", true), "");
}

TEST(BerryJuice, TurnsOneBerry) {
  Field f;
  Table& party = f.game->save->child("party");
  for (const char* item : {"POTION", "BERRY", "BERRY"}) {
    auto dez = make<Dez>();
    dez->species = "SHELL";
    dez->item = item;
    party.append(dez);
  }
  auto convert = [&](std::initializer_list<int> draws) {
    Draws random(draws);
    return BerryJuice::convertAfterBattle(f.game->data, *f.game->save, party, random);
  };
  // The engine flag is not set yet, so nothing may be drawn.
  EXPECT_EQ(convert({}), std::nullopt);
  f.game->save->child("engineFlags").set(21, true);
  EXPECT_EQ(convert({16}), std::nullopt);
  // A draw must be below 16. Only the first berry is turned, and the answer is its place in the
  // party, counted from 1.
  EXPECT_EQ(convert({15}), 2);
  EXPECT_EQ(Dez::at(party, 3)->item, "BERRY");
}

TEST(HpBar, RunsAsTheHandheldDoes) {
  // 48 / 300 rounds down to 0, but a creature with HP left shows at least one pixel.
  EXPECT_EQ(HpBar::pixels(1, 300), 1);
  // Above 255 both numbers are quartered first: 768 / 4 = 192 over 257 / 4 = 64 gives 3, where 768
  // / 257 would give 2.
  EXPECT_EQ(HpBar::pixels(16, 257), 3);
  EXPECT_EQ(HpBar::pixels(99, 50), 48);
  EXPECT_EQ(HpBar::palette(24), "green");
  EXPECT_EQ(HpBar::palette(9), "red");
  // Counts the steps before the one that reports the end, and keeps the HP shown at that moment.
  auto run = [](HpBar::Anim anim) {
    int frames = 0;
    while (!HpBar::animStep(anim)) ++frames;
    return std::pair(frames, anim.hp);
  };
  // Half of the 48 pixels takes 24 frames in both cases, but the small bar stops one HP above the
  // real 20.
  EXPECT_EQ(run(HpBar::newAnim(40, 20, 40)), std::pair(24, 21));
  EXPECT_EQ(run(HpBar::newAnim(200, 100, 200)), std::pair(24, 100));
  EXPECT_EQ(run(HpBar::newAnim(300, 299, 703)).second, 299);
  // Level 2 begins at 8 and level 3 at 27, so 5 points of 19 are gained.
  EXPECT_DOUBLE_EQ(HpBar::expFraction(2, 8 + 5, table({{"numerator", 1}})), 5.0 / 19);
}

TEST(TrainerRecord, HasCreaturesOfItsOwn) {
  Field f;
  // A party is found by its id or by its place, counted from 1.
  const Value trainer = TrainerRecord::build(*f.game, "YOUNGSTER", "YOUNGSTER_1"), again = TrainerRecord::build(*f.game, "YOUNGSTER", 1);
  EXPECT_EQ(trainer["name"], "YOUNGSTER PIP");
  EXPECT_EQ(trainer["baseMoney"], 25);
  const Dez* second = trainer["party"][2].as<Dez>();
  ASSERT_TRUE(second);
  EXPECT_EQ(second->item, "BERRY");
  // Moves named in the row replace those the creature would know by level.
  EXPECT_EQ(second->move(1)->id, "WHIP");
  EXPECT_EQ(second->dvs->attack, 9);
  // Emptying one record's items must leave the other's alone, so each record needs a list of its
  // own.
  trainer["items"].table()->clear();
  EXPECT_EQ(again["items"][1], "POTION");
  EXPECT_TRUE(TrainerRecord::build(*f.game, "YOUNGSTER", 2).isNone());
}

}  // namespace gen2
