// Things that cost coins, money or an item: the player never pays for nothing, and never gets anything for nothing.
#include "core/ids/gen1_flags.hpp"
#include "core/ids/gen1_items.hpp"
#include "core/ids/gen1_lines.hpp"
#include "core/ids/gen1_objects.hpp"
#include "core/ids/gen1_species.hpp"
#include "creatures/boxes.hpp"
#include "gen1/scripts/stage.hpp"

namespace gen1 {
namespace {

using testing::ElementsAre;

struct Bargain : Stage {
  using Stage::Stage;

  int carries(std::string_view item) const { return game->save->get("inventory")[item].whole(); }
  // Sets the count of that kind and does not add to it: give(x, 4) followed by give(x) leaves one.
  void give(std::string_view item, int count = 1) { game->save->child("inventory").set(item, count); }
  int amount(const char* purse) const { return game->save->get(purse).whole(); }
  // Asks the kivdex and not the party, so a creature that went straight into a box is found as
  // well.
  bool owns(std::string_view species) const { return game->save->get("kivdex")["owned"][species].truthy(); }
  void fillParty() {
    while (game->save->child("party").length() < 6) join("MOSS");
  }
  void fillBoxes() {
    // A new creature is made for every attempt. The first one that deposit refuses ends the loop,
    // and by then no box has a place left.
    while (creatures::Boxes::deposit(*game->save, Kivvet::make(game->data, "MOSS", 5, chance))) {
    }
  }
  std::string lastWords(std::string_view text) { return talk(text).back(); }

  // Picks that row of the prize counter, or none.
  void pickPrize(int row) {
    // Puts a screen without a picture in the place of the counter. Its arguments are the list of
    // prizes, the function for a choice and the function for leaving; one of the two functions
    // becomes what the screen calls in its first step.
    game->screens.builtIn(
        "PrizeCounter", {.make = [row](core::Game& owner, Args a) -> Ref<core::ScreenState> {
          auto screen = base::make<AnsweringScreen>();
          Value prize = a[0][row], pick = a[1];
          screen->game = &owner;
          // AnsweringScreen hands over a single argument, but a choice needs the prize and its
          // row, so both are bound here. For row 0 the function for leaving is called instead, and
          // the prize read above plays no part.
          screen->done = row ? function([=](Args) { return pick.function()->call(std::array<Value, 2>{prize, row}); }) : a[2];
          return screen;
        }});
  }
};

TEST(Prizes, Coins) {
  struct Sale {
    int money, coins;
    bool purse, yes;
    std::string_view answer;
    int moneyThen, coinsThen;
  };
  // The first two rows lie on either side of the limit: with 9989 coins the sale goes through and
  // the purse ends at 9999, with 9990 it is refused and the 5000 stay. The third is one short of
  // the 1000 that the first row paid. In the last two there is no coin case, or the player says
  // no.
  const Sale sales[] = {{1000, 9989, true, true, lines::GameCornerClerkThanks, 0, 9999},
                        {5000, 9990, true, true, lines::GameCornerClerkCoinCaseFull, 5000, 9990},
                        {999, 0, true, true, lines::GameCornerClerkCannotAfford, 999, 0},
                        {5000, 0, false, true, lines::GameCornerClerkNoCoinCase, 5000, 0},
                        {5000, 0, true, false, lines::GameCornerClerkPleaseComePlay, 5000, 0}};
  for (const Sale& sale : sales) {
    SCOPED_TRACE(sale.answer);
    Bargain stage;
    stage.addMap(maps::GAME_CORNER);
    stage.ow->enter(maps::GAME_CORNER, 3, 3, "up");
    stage.game->save->set("money", sale.money);
    stage.game->save->set("coins", sale.coins);
    if (sale.purse) stage.give(items::COIN_CASE);
    stage.answers = {sale.yes};
    EXPECT_EQ(stage.lastWords(texts::TEXT_GAMECORNER_CLERK), "say " + std::string(sale.answer));
    EXPECT_EQ(stage.amount("money"), sale.moneyThen);
    EXPECT_EQ(stage.amount("coins"), sale.coinsThen);
  }
}

TEST(Prizes, Prizes) {
  // NoneInParty fills the party, so a creature has to go into a box. NoneAtAll fills the boxes and
  // the bag too, which leaves no place for a creature or for an item.
  enum Room { Enough, NoneInParty, NoneAtAll };
  constexpr std::string_view FIRST = texts::TEXT_GAMECORNERPRIZEROOM_PRIZE_VENDOR_1,
                             SECOND = texts::TEXT_GAMECORNERPRIZEROOM_PRIZE_VENDOR_2,
                             THIRD = texts::TEXT_GAMECORNERPRIZEROOM_PRIZE_VENDOR_3;
  struct Purchase {
    const char* edition;
    std::string_view counter;
    int row, coins;
    Room room;
    std::string_view prize, refusal;
    int price;
    bool yes = true;
  };
  // The price is what is really taken, so it is 0 in every row with a refusal. At the third
  // counter 7699 coins are too few for the third row, and 7700 get as far as the question, where
  // the player says no. The last row leaves the counter without a choice.
  const Purchase purchases[] = {
      {"tobrin", FIRST, 1, 180, Enough, species::DEZ_063, {}, 180},
      {"vessik", FIRST, 1, 1500, NoneInParty, species::DEZ_037, {}, 1000},  // the first species that this edition has
      {"semmet", SECOND, 1, 9999, NoneAtAll, species::DEZ_127, lines::BoxIsFull, 0},
      {"tobrin", THIRD, 1, 3300, Enough, items::TM_DRAGON_RAGE, {}, 3300},
      {"tobrin", THIRD, 2, 9999, NoneAtAll, items::TM_HYPER_BEAM, lines::GameCornerPrizeRoomVendorNoRoom, 0},
      {"tobrin", THIRD, 3, 7699, Enough, items::TM_SUBSTITUTE, lines::GameCornerPrizeRoomVendorNeedMoreCoins, 0},
      {"tobrin", THIRD, 3, 7700, Enough, items::TM_SUBSTITUTE, lines::GameCornerPrizeRoomVendorOhFineThen, 0, false},
      {"tobrin", THIRD, 0, 9999, Enough, items::TM_DRAGON_RAGE, lines::GameCornerPrizeRoomVendorWhichPrize, 0},
  };
  for (const Purchase& purchase : purchases) {
    SCOPED_TRACE(std::string(purchase.prize) + " " + std::string(purchase.refusal));
    Bargain stage(purchase.edition);
    stage.addSpecies(purchase.prize);
    stage.addMap(maps::GAME_CORNER_PRIZE_ROOM);
    stage.ow->enter(maps::GAME_CORNER_PRIZE_ROOM, 3, 3, "up");
    stage.give(items::COIN_CASE);
    stage.game->save->set("coins", purchase.coins);
    if (purchase.room != Enough) stage.fillParty();
    if (purchase.room == NoneAtAll) {
      stage.fillBoxes();
      stage.fillBag();
    }
    stage.pickPrize(purchase.row);
    // The first answer is for the purchase. A creature is followed by the question for a nickname,
    // and the second answer turns that down.
    stage.answers = {purchase.yes, false};
    auto log = stage.talk(purchase.counter);
    EXPECT_TRUE(purchase.refusal.empty() || log.back() == "say " + std::string(purchase.refusal)) << log.back();
    EXPECT_EQ(stage.amount("coins"), purchase.coins - purchase.price);
    // One check for both kinds of prize: after a purchase it must be in the kivdex or in the bag,
    // and after a refusal in neither.
    EXPECT_EQ(stage.owns(purchase.prize) || stage.carries(purchase.prize), purchase.refusal.empty());
    EXPECT_TRUE(stage.ow->prizeWindow.isNone());
  }
}

TEST(Prizes, VendingMachine) {
  struct Can {
    int money, row;  // 0: cancelled with B
    bool room;
    std::string_view drink, answer;
    int moneyThen;
  };
  // A purse of 199 is turned away at the first row, while 200 gets the third row and ends at 0.
  // The soda takes 300 of the 1000. Row 4 and the B button are two ways to leave, with the same
  // words and the money untouched.
  const Can cans[] = {
      {200, 3, true, items::LEMONADE, lines::VendingMachine5, 0},        {1000, 2, true, items::SODA_POP, lines::VendingMachine5, 700},
      {199, 1, true, items::FRESH_WATER, lines::VendingMachine4, 199},   {1000, 1, false, items::FRESH_WATER, lines::VendingMachine6, 1000},
      {1000, 4, true, items::FRESH_WATER, lines::VendingMachine7, 1000}, {1000, 0, true, items::FRESH_WATER, lines::VendingMachine7, 1000}};
  for (const Can& can : cans) {
    SCOPED_TRACE(std::string(can.answer) + " " + std::to_string(can.row));
    Bargain stage;
    stage.addMap(maps::TOWN7_MART_ROOF);
    stage.ow->enter(maps::TOWN7_MART_ROOF, 3, 3, "up");
    stage.game->save->set("money", can.money);
    if (!can.room) stage.fillBag();
    // Row 3 takes two steps down and then A. For rows 0 and 1 nothing is pushed here.
    for (int i = 1; i < can.row; ++i) stage.keys.push_back("down");
    stage.keys.push_back(can.row ? "a" : "b");
    auto log = stage.talk(texts::TEXT_TOWN7MARTROOF_VENDING_MACHINE2);
    EXPECT_EQ(log.back(), "say " + std::string(can.answer));
    bool bought = can.answer == lines::VendingMachine5;
    EXPECT_EQ(std::count(log.begin(), log.end(), "sound Push_Boulder"), bought ? 60 : 0);
    EXPECT_EQ(stage.carries(can.drink), bought);
    EXPECT_EQ(stage.amount("money"), can.moneyThen);
  }
}

TEST(Prizes, ThirstyGirl) {
  Bargain stage;
  stage.addMap(maps::TOWN7_MART_ROOF, {{"TOWN7MARTROOF_LITTLE_GIRL"}});
  stage.ow->enter(maps::TOWN7_MART_ROOF, 3, 3, "up");
  auto visit = [&](std::deque<const char*> keys) {
    stage.keys = std::move(keys);
    return stage.lastWords(texts::TEXT_TOWN7MARTROOF_LITTLE_GIRL);
  };
  EXPECT_EQ(visit({}), "say _Town7MartRoofLittleGirlThirstyText");
  stage.give(items::SODA_POP, 4);
  stage.fillBag();
  // The drink is used up even though the present does not fit: 4 sodas become 3. The flag stays
  // unset, so a soda can still earn its machine on a later visit.
  EXPECT_EQ(visit({"a"}), "say _Town7MartRoofLittleGirlNoRoomText");
  EXPECT_EQ(stage.carries(items::SODA_POP), 3) << "she has drunk it";
  EXPECT_FALSE(stage.has(flags::EVENT_GOT_TM48));

  stage.game->save->set("inventory", table({{items::SODA_POP, 3}, {items::LEMONADE, 1}}));
  EXPECT_EQ(visit({"a"}), "say _Town7MartRoofLittleGirlTm48ExplanationText");
  EXPECT_EQ(visit({"a"}), "say _Town7MartRoofLittleGirlNotThirstyText");
  EXPECT_EQ(stage.carries(items::SODA_POP), 2);
  EXPECT_EQ(stage.carries(items::TM_ROCK_SLIDE), 1);
  EXPECT_EQ(visit({"down", "a"}), "say _Town7MartRoofLittleGirlTm49ExplanationText");
  EXPECT_EQ(stage.carries(items::TM_TRI_ATTACK), 1);
  EXPECT_EQ(stage.carries(items::LEMONADE), 0);
  visit({"b"});
  EXPECT_EQ(stage.carries(items::SODA_POP), 2);
}

TEST(Prizes, AidesCountSpecies) {
  struct Aide {
    std::string_view map, text, item, flag, explanation;
    int required;
  };
  const Aide aides[] = {
      {maps::ROUTE_2_GATE, texts::TEXT_ROUTE2GATE_AIDE, items::HM_FLASH, flags::EVENT_GOT_HM05, lines::Route2GateAideFlashExplanation, 10},
      {maps::ROUTE_11_GATE_2F, texts::TEXT_ROUTE11GATE2F_AIDE, items::ITEMFINDER, flags::EVENT_GOT_ITEMFINDER,
       lines::Route11Gate2FAideItemfinderDescription, 30},
      {maps::ROUTE_15_GATE_2F, texts::TEXT_ROUTE15GATE2F_AIDE, items::EXP_ALL, flags::EVENT_GOT_EXP_ALL,
       lines::Route15Gate2FAideExpAllExplanation, 50}};
  for (const Aide& aide : aides) {
    SCOPED_TRACE(aide.item);
    Bargain stage;
    stage.addMap(aide.map);
    stage.ow->enter(aide.map, 3, 3, "up");
    Table& owned = stage.game->save->child("kivdex").child("owned");
    // One species short: for 10 this sets DEZ1 to DEZ9, and MOSS below is the tenth. The entries
    // are counted, so these names need no species row.
    for (int i = 1; i < aide.required; ++i) owned.set(Value("DEZ" + std::to_string(i)), true);
    EXPECT_EQ(stage.lastWords(aide.text), "say _MentorsAideNotEnoughText");
    owned.set("MOSS", true);
    stage.fillBag();
    EXPECT_EQ(stage.lastWords(aide.text), "say _MentorsAideNoRoomText");
    EXPECT_FALSE(stage.has(aide.flag));
    stage.game->save->set("inventory", table());
    for (int i = 0; i < 2; ++i) {
      EXPECT_EQ(stage.lastWords(aide.text), "say " + std::string(aide.explanation));
      EXPECT_EQ(stage.carries(aide.item), 1);
      EXPECT_TRUE(stage.has(aide.flag));
    }
  }
}

TEST(Prizes, CopycatKeepsHerWord) {
  Bargain stage;
  stage.addMap(maps::COPYCATS_HOUSE_2F);
  stage.ow->enter(maps::COPYCATS_HOUSE_2F, 3, 3, "up");
  constexpr std::string_view COPYCAT = texts::TEXT_COPYCATSHOUSE2F_COPYCAT;
  EXPECT_THAT(stage.talk(COPYCAT), ElementsAre("say _CopycatsHouse2FCopycatMimicryText"));
  stage.give(items::KIV_DOLL);
  stage.fillBag();
  EXPECT_EQ(stage.lastWords(COPYCAT), "say _CopycatsHouse2FCopycatNoRoomText");
  // Unlike the drink of the thirsty girl, the doll is kept when the present does not fit.
  EXPECT_EQ(stage.carries(items::KIV_DOLL), 1);
  stage.game->save->set("inventory", table({{items::KIV_DOLL, 2}}));
  EXPECT_EQ(stage.lastWords(COPYCAT), "say _CopycatsHouse2FCopycatTm31Explanation1Text");
  EXPECT_THAT(stage.talk(COPYCAT), ElementsAre("say _CopycatsHouse2FCopycatTm31Explanation2Text"));
  EXPECT_EQ(stage.carries(items::KIV_DOLL), 1);
  EXPECT_EQ(stage.carries(items::TM_MIMIC), 1);
}

TEST(Prizes, OneOfTheDojosTwo) {
  Bargain stage;
  stage.addSpecies(species::KICKFIGHTER);
  stage.addSpecies(species::PUNCHFIGHTER);
  stage.addMap(
      maps::FIGHTING_DOJO,
      {{"FIGHTINGDOJO_KARATE_MASTER", 5, 3}, {"FIGHTINGDOJO_KICKFIGHTER_KIV_BALL", 3, 1}, {"FIGHTINGDOJO_PUNCHFIGHTER_KIV_BALL", 6, 1}});
  constexpr std::string_view KICK = texts::TEXT_FIGHTINGDOJO_KICKFIGHTER_KIV_BALL, PUNCH = texts::TEXT_FIGHTINGDOJO_PUNCHFIGHTER_KIV_BALL;
  stage.ow->enter(maps::FIGHTING_DOJO, 4, 3, "up");
  EXPECT_EQ(stage.talk(KICK).size(), 1u) << "first the master";
  EXPECT_TRUE(stage.game->save->get("kivdex")["seen"][species::KICKFIGHTER].isNone());
  for (int i = 0; i < 2; ++i) {  // once more after a defeat
    // The master stands at 5, 3, right beside this cell, so the player has to turn right. The
    // first fight does not set the flag of a victory, so the same step must call for a second.
    EXPECT_TRUE(stage.ow->scripts.onStep(*stage.ow, 4, 3));
    EXPECT_EQ(stage.ow->player->facing, "right");
    EXPECT_THAT(stage.play(), ElementsAre("engage FIGHTINGDOJO_KARATE_MASTER"));
  }
  EXPECT_EQ(stage.ow->engagements[0].rewardShown, false) << "he has promised something";

  stage.set(flags::EVENT_BEAT_KARATE_MASTER);
  EXPECT_FALSE(stage.ow->scripts.onStep(*stage.ow, 4, 3));
  stage.answers = {false};
  EXPECT_THAT(stage.talk(KICK), ElementsAre("screen DexEntryMenu", "ask _FightingDojoBallWantKickfighterText"));
  EXPECT_TRUE(stage.game->save->get("kivdex")["seen"][species::KICKFIGHTER].truthy());
  stage.fillParty();
  stage.fillBoxes();
  // The one prepared answer was used up above, so a question gets a yes here, and the lack of room
  // is what stops it. The flag stays unset and the choice stays open.
  EXPECT_EQ(stage.lastWords(PUNCH), "say _BoxIsFullText");
  EXPECT_FALSE(stage.has(flags::EVENT_DEFEATED_FIGHTING_DOJO));
  EXPECT_EQ(stage.lastWords(texts::TEXT_FIGHTINGDOJO_KARATE_MASTER), "say _FightingDojoKarateMasterPrizeOfferText");

  // Takes the sixth creature away, which makes exactly one place; the boxes are still full.
  stage.game->save->child("party").set(6, Value());
  stage.answers = {true, false};
  EXPECT_EQ(stage.lastWords(PUNCH), "hide FIGHTINGDOJO_PUNCHFIGHTER_KIV_BALL");
  EXPECT_EQ(stage.game->save->get("party")[6]["level"], 30);
  EXPECT_THAT(stage.talk(KICK), ElementsAre("say _FightingDojoBallDontBeGreedyText"));
  EXPECT_EQ(stage.lastWords(texts::TEXT_FIGHTINGDOJO_KARATE_MASTER), "say _FightingDojoKarateMasterStayAndTrainText");
}

TEST(Prizes, NamesOfOnesOwn) {
  struct Name {
    std::optional<std::string> ot;
    std::optional<int> otId;
    bool traded;
    const char *given, *answer, *then;
  };
  // The first three rows are the player's own creatures, the others belong to someone else: the
  // fourth has the right name with the wrong number, the fifth the wrong name, and the sixth is
  // marked as traded. In the second the new name equals the species name, so no nickname is kept.
  // In the third an empty name changes nothing.
  const Name names[] = {{{}, {}, false, "FERN", "NewName", "FERN"},
                        {"ANA", 4711, false, "MOSS", "NewName", "MOSS"},
                        {"ANA", 4711, false, "", "ComeAnyTime", "OLDIE"},
                        {"ANA", 1, false, "FERN", "ImpeccableName", "OLDIE"},
                        {"BEN", {}, false, "FERN", "ImpeccableName", "OLDIE"},
                        {{}, {}, true, "FERN", "ImpeccableName", "OLDIE"}};
  for (const Name& name : names) {
    SCOPED_TRACE(std::string(name.given) + name.answer);
    Bargain stage;
    stage.addMap(maps::NAME_RATERS_HOUSE);
    stage.ow->enter(maps::NAME_RATERS_HOUSE, 3, 3, "up");
    stage.game->save->set("player", table({{"name", "ANA"}, {"id", 4711}}));
    auto creature = stage.join("MOSS");
    creature->nickname = "OLDIE";
    creature->ot = name.ot;
    creature->otId = name.otId;
    creature->traded = name.traded;
    stage.screenAnswers["PartyMenu"] = creature;
    stage.screenAnswers["NamingScreen"] = name.given;
    EXPECT_EQ(stage.lastWords(texts::TEXT_NAMERATERSHOUSE_NAME_RATER), "say _NameRatersHouseNameRater" + std::string(name.answer) + "Text");
    EXPECT_EQ(Kivvet::displayName(stage.game->data, *creature), name.then);
    // The name is compared as a string, since two char pointers need not be equal for the same
    // letters.
    EXPECT_EQ(creature->nickname.has_value(), name.then != std::string("MOSS"));
  }
}

}  // namespace
}  // namespace gen1
