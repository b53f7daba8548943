// The player's party, in both practice editions.
#include "gen3/creatures/party.hpp"

#include <gtest/gtest.h>

#include "gen3/creatures/dex.hpp"
#include "gen3/creatures/mail.hpp"
#include "gen3/creatures/trainers.hpp"
#include "gen3/session/bench.hpp"

namespace gen3 {

// Runs each test once per edition. The dex takes the address of kivvet for its names, so kivvet
// has to be declared before it.
struct PartyTest : testing::TestWithParam<const char*> {
  tests::PracticeGame practice{GetParam()};
  Game& game = *practice.game;
  Gen3Session& session = *game.session;
  Kivvet kivvet;
  Dex dex{{.versions = practice.versions, .constants = game.constants, .running = &game.cache, .names = &kivvet}};
  Trainers trainers{game};

  PartyTest() {
    auto installed = kivvet.install(game.cache);
    EXPECT_TRUE(installed) << installed.error();
    trainers.load();
    // The game holds plain pointers to the fixture's members. They must be set before a test calls
    // code that reaches these services through the game.
    game.kivvet = &kivvet;
    game.dex = &dex;
    game.trainers = &trainers;
    session.name = "ANNA";
    session.trainerId = 1234;
    session.secretId = 99;
  }
};
INSTANTIATE_TEST_SUITE_P(Practice, PartyTest, testing::Values("brakken", "torvane"));

TEST_P(PartyTest, TakesSixAndPutsTheRestIntoThePc) {
  // A copy of the generator predicts the creature: the personality is drawn first, then the IVs.
  // Equal seeds afterwards show that giveDez draws nothing else from it; another draw or another
  // order would break this.
  Rng expected = game.rng;
  const uint32_t personality = expected.Random32();
  const Ref<SixStats> ivs = Party::drawIvs(expected);
  const Party::Given first = Party::giveDez(game, session, 7, 9, "PIP", {.item = 13});
  ASSERT_TRUE(first.ok);
  const Creature& dez = *first.dez;
  EXPECT_EQ(dez.personality, personality);
  EXPECT_TRUE(dez.ivs->sameFields(*ivs));
  EXPECT_EQ(game.rng.main.seed, expected.main.seed);
  EXPECT_EQ(kivvet.displayDezName(dez), "PIP");
  // 19 is what the level and the constant 10 give alone, so the species' base HP must have been
  // counted as well.
  EXPECT_GT(dez.maxHp, 19);
  EXPECT_EQ(dez.hp, dez.maxHp);
  EXPECT_GE(Kivvet::moveSlotCount(dez), 2);
  EXPECT_GT(dez.pp->get(1).whole(), 0);
  EXPECT_FALSE(Kivvet::isTradedDez(dez, Kivvet::Trainer::of(session)));
  // The same trainer number isn't enough: with another secret number the creature counts as
  // traded.
  EXPECT_TRUE(Kivvet::isTradedDez(dez, {.trainerId = 1234, .secretId = 98}));
  EXPECT_TRUE(dex.isCaught(session.dex.get(), 7));

  for (int i = 2; i <= Party::SIZE; ++i) EXPECT_EQ(Party::giveDez(game, session, i, 5).where, "party");
  Storage::ensure(session).set("currentBox", 14);
  // Fills all slots of box 14 but the last. The keys are text, as a loaded file may have them, and
  // must still count as taken.
  for (int slot = 1; slot < Storage::SLOTS; ++slot)
    session.storage->get("boxes")[14]["mons"].table()->set(Value(std::to_string(slot)), true);
  EXPECT_EQ(Party::giveDez(game, session, 1, 5).place->slot, 30);
  const Party::Given round = Party::giveDez(game, session, 1, 5);
  EXPECT_EQ(round.where, "pc");
  // Box 14 is full by now, so the search goes round to box 1.
  EXPECT_EQ(round.place->box, 1);
  EXPECT_EQ(Storage::at(session, *round.place, kivvet), round.dez);
  for (int box = 1; box <= Storage::BOXES; ++box)
    for (int slot = 1; slot <= Storage::SLOTS; ++slot) session.storage->get("boxes")[box]["mons"].table()->insert(slot, true);
  const Party::Given full = Party::giveDez(game, session, 11, 5);
  EXPECT_EQ(full.where, "full");
  // A creature that found no place was not received, so it must not be marked as caught either.
  EXPECT_FALSE(dex.isCaught(session.dex.get(), 11));
}

TEST_P(PartyTest, TakesOverResultsOfABattle) {
  Party::giveDez(game, session, 1, 5);
  Party::giveDez(game, session, 2, 5);
  const Ref<Creature> aside = Party::at(session, 1, &kivvet);
  Creature& first = *aside;
  EXPECT_EQ(Party::monsStateToDoubles(*session.party, &kivvet), Party::PLAYER_HAS_TWO_USABLE_MONS);
  const int own = first.move(1);
  auto pp = list({1, 2, 0, 0});
  // Only what a battle may change is taken over: HP, status, stats and PP. The move list is
  // ignored, which is why the first move is still the old one below.
  Party::applyBattleFields(first, table({{"hp", 0}, {"status", "PSN"}, {"spd", 44}, {"pp", pp}, {"moves", list({99})}}));
  pp->set(1, 9);  // the battle's copy
  EXPECT_EQ(first.hp, 0);
  EXPECT_EQ(first.spDef, 44);
  EXPECT_EQ(first.pp->get(1), 1);
  EXPECT_EQ(first.move(1), own);
  // A creature with no HP left isn't usable, so only the second one counts for a double battle.
  EXPECT_EQ(Party::monsStateToDoubles(*session.party, &kivvet), Party::PLAYER_HAS_ONE_USABLE_MON);

  Party::savePlayerParty(session, &kivvet);
  // Keeps only slot 2, as for a battle with chosen creatures. The party has to be saved before
  // this, because loading it again is what brings the first one back.
  Party::reduceTo(session, std::array{2});
  EXPECT_EQ(session.party->length(), 1u);
  Party::loadPlayerParty(session, &kivvet);
  ASSERT_EQ(session.party->length(), 2u);
  Party::healAll(*session.party, kivvet);
  const Creature& healed = *Party::at(session, 1, &kivvet);
  EXPECT_EQ(healed.hp, healed.maxHp);
  EXPECT_EQ(healed.status, "");
  EXPECT_GT(healed.pp->get(1).whole(), 1);
  EXPECT_EQ(first.hp, 0);  // the record that was put aside is reused
}

TEST_P(PartyTest, LeavesLettersAtTheDayCare) {
  Creature& dez = *Party::giveDez(game, session, 1, 5).dez;
  // Without a letter there is nothing to take, and the result is empty.
  EXPECT_FALSE(Mail::takeDezMailForDaycare(session, dez, "ANNA", ""));
  ASSERT_TRUE(Mail::give(session, dez, table({{"itemId", 125}, {"playerName", "ANNA"}})));
  EXPECT_EQ(dez.heldItem, 125);
  // Taking the letter also takes the item that carries it, so the creature holds nothing
  // afterwards. Giving it back restores both.
  const Ref<Table> kept = Mail::takeDezMailForDaycare(session, dez, "ANNA", "PIP");
  ASSERT_TRUE(kept);
  EXPECT_EQ(dez.heldItem, 0);
  EXPECT_TRUE(Mail::of(session, dez).isNone());
  ASSERT_TRUE(Mail::giveDaycareMailToDez(session, dez, kept));
  EXPECT_EQ(Mail::of(session, dez)["playerName"], "ANNA");
  EXPECT_EQ(dez.heldItem, 125);
}

TEST_P(PartyTest, ConvertsCreaturesOfTheHostGameAndBack) {
  auto hostParty = list({table({{"species", "DEZ_009"},
                                {"level", 20},
                                {"exp", 8000},
                                {"hp", 31},
                                {"status", "SLP"},
                                {"sleepTurns", 2},
                                {"hat", "red"},
                                {"moves", list({table({{"id", "POUND"}, {"pp", 3}, {"ppUps", 1}})})},
                                {"stats", table({{"hp", 50}, {"attack", 20}, {"special", 33}})}})});
  // The host's names are translated into numbers: DEZ_009 becomes species 9 and POUND move 1. Its
  // single special stat is read as special attack.
  session.party = Party::takeOpaque(game, hostParty);
  Creature& guest = *Party::at(session, 1, &kivvet);
  EXPECT_EQ(guest.species, 9);
  EXPECT_EQ(guest.move(1), 1);
  EXPECT_EQ(guest.pp->get(1), 3);
  EXPECT_EQ(guest.spAtk, 33);
  EXPECT_EQ(guest.status, "SLP");

  guest.status.clear();
  guest.sleep.reset();
  guest.hp = 12;
  guest.pp->set(1, 2);
  kivvet.replaceMove(guest, 2, 290);  // an unknown move there
  const Party::Given joined = Party::giveDez(game, session, 3, 5);
  const auto hostMoves = table({{"POUND", table({{"pp", 35}})}});
  // Writes the changes into the host's existing entries and returns the creatures that have none
  // there. The one that joined meanwhile is returned and not added, so the host's party keeps its
  // length.
  const auto left = Party::writeBack(game, *session.party, *hostParty, hostMoves);
  EXPECT_EQ(left, std::vector{joined.dez});
  ASSERT_EQ(hostParty->length(), 1u);
  const Value home = hostParty->get(1);
  EXPECT_EQ(home["species"], "DEZ_009");
  // The entry is updated in place, so fields that only the host knows survive.
  EXPECT_EQ(home["hat"], "red");
  EXPECT_EQ(home["hp"], 12);
  // An empty status goes back as no value at all, not as empty text.
  EXPECT_TRUE(home["status"].isNone());
  EXPECT_EQ(home["stats"]["attack"], 20);
  // Move 290 isn't among the host's moves and is left out instead of leaving a gap.
  EXPECT_EQ(home["moves"].table()->length(), 1u);
  EXPECT_EQ(home["moves"][1]["pp"], 2);
  EXPECT_EQ(home["moves"][1]["ppUps"], 1);
}

TEST_P(PartyTest, BuildsFoesFromTrainers) {
  session.rivalName = "KIM";
  const Ref<Table> foe = trainers.foeFromId(3);
  ASSERT_TRUE(foe);
  EXPECT_EQ(foe->get("trainerName"), GetParam() == std::string("torvane") ? "GALE" : "KIM");  // the isles have a rival of their own
  EXPECT_EQ(foe->get("species"), 3);
  // No personality is drawn while the foe is being built.
  EXPECT_TRUE(foe->get("party")[1]["personality"].isNone());
  EXPECT_EQ(trainers.info(1)->partySize, 2);
  EXPECT_EQ(trainers.info(1)->lastLevel, 4);
  EXPECT_NE(trainers.introStrings(1, "MOSSY")->sentOut.find("MOSSY"), std::string::npos);
  EXPECT_EQ(trainers.getBattleMusicRole(1).role, "battleTrainer");
  // An unknown trainer gives an empty result, so callers have to check it.
  EXPECT_FALSE(trainers.foeFromId(999));
  EXPECT_GT(trainers.pack().get("moneyDefault").whole(), 0);
}

TEST_P(PartyTest, LearnsFromMachines) {
  EXPECT_GT(kivvet.moveFromTmItem(Kivvet::FIRST_MACHINE), 0);
  // Item 13 isn't a machine, and 0 stands for no move.
  EXPECT_EQ(kivvet.moveFromTmItem(13), 0);
  // The first 50 machines have the offsets 0 to 49, so offset 50 is the first one with a move that
  // counts as an HM move. The index below is counted from 0 in the same way.
  EXPECT_TRUE(kivvet.isHmMove(kivvet.moveFromTmItem(Kivvet::FIRST_MACHINE + 50)));
  EXPECT_TRUE(kivvet.canLearnTmIndex(1, 50));
  // Looking a species up by its own name has to lead back to the same number.
  EXPECT_EQ(kivvet.speciesFromName(*kivvet.name(7)), 7);
}

}  // namespace gen3
