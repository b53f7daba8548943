// Battles as a player fights them: by buttons and with the whole screen. PICTURES=folder saves some of it.
#include "gen3/battle/battle.hpp"
#include "gen3/game/battle_api.hpp"
#include "screens_fixture.hpp"

namespace gen3 {

// Plays battles through buttons and looks at what they leave on the screen, in the state and in
// the log. prepare must come first, as it boots the game and hands it the bench's battle; against
// then builds the options, and read carries the battle to the next command or to its end. The
// result arrives through the callback in those options.
struct BattleOnScreen : ScreensTest {
  std::unique_ptr<EditionBattle> bench;  // a battle whose lines can be read
  std::string result;

  // The bench goes before the game in the base does, so the battle is cleared and the game's
  // pointer to it dropped first.
  ~BattleOnScreen() override {
    if (!bench) return;
    bench->battle.reset();
    game->battle = nullptr;
  }
  void prepare(const std::string& edition) {
    boot(edition);
    furnish();
    bench = std::make_unique<EditionBattle>(*game);
    game->battle = &bench->battle;
  }
  BattleStartOptions against(int species, int level) {
    return {.playerParty = game->session->party,
            .foe = table({{"species", species}, {"level", level}}),
            .wild = true,
            .onDone = [this](std::string_view how, Gen3BattleState&) { result = how; }};
  }
  // Borrows the party and the callback from the wild version; its species and level are only there
  // to be replaced.
  BattleStartOptions against(int trainer) {
    BattleStartOptions options = against(1, 1);
    options.wild = false;
    options.foe = game->trainers->foeFromId(trainer);
    return options;
  }
  // Reads until the menu opens, or the battle is over.
  void read(const std::string& pictures = {}) {
    for (int i = 0; i < 120000 && game->battle->isActive(); ++i) {
      if (game->battle->phase() == BattlePhase::Command && !game->messageBox->isOpen() && game->stack->states.empty()) return;
      if (!pictures.empty() && i % 16 == 0) keep(pictures + std::to_string(1000 + i));
      const bool asks = game->messageBox->isWaiting() || game->choice->active() ||
                        game->battle->phase() == BattlePhase::Awarding;  // the window with the stats of a new level
      // The other passes only let frames go by, so a question stands for a while before b answers
      // it.
      if (i % 20 == 0 && asks)
        press("b");
      else
        frames(1);
    }
  }
};

TEST_F(BattleOnScreen, FightsWithButtons) {
  if (std::getenv("PICTURES")) open();
  prepare("brakken");
  Gen3Session& session = *game->session;
  ASSERT_TRUE(game->battle->start(against(16, 9)));
  read("1-intro");
  play("=2-menu a =3-moves b");
  // Kept so that the end of the test can tell whether somebody else has taken the place.
  const Ref<Creature> first = Party::at(session, 1, game->kivvet);
  play("down a =4-party a =5-what down a =6-page");
  ASSERT_TRUE(game->stack->top());
  EXPECT_EQ(game->stack->top()->screenId, "summary_menu") << "read before somebody is sent out";
  play("b +40 a a");
  // Choosing the creature that already fights must leave the party open.
  EXPECT_EQ(game->stack->top()->screenId, "party_menu") << "the one who fights";
  play("a down a a");
  read("7-switch");
  EXPECT_NE(game->battle->state()->at(0)->dez, first);
  play("=8-there");
}

// Mods see and choose what the player can, also for a creature that has transformed.
TEST_F(BattleOnScreen, LendsModsTheMovesThatHeHasNow) {
  prepare("brakken");
  ASSERT_TRUE(game->battle->start(against(16, 9)));
  read();
  Gen3Battler& who = *game->battle->state()->at(0);
  // From here the battler's moves are its own for this battle and differ from the creature's. The
  // creature's pp are all set to 0, so a snapshot or a choice that looked there would fail.
  OwnMoves& borrowed = who.ensureBattleMoves();
  borrowed.moves = list({33, 0, 0, 0});
  borrowed.pp = list({5, 0, 0, 0});
  borrowed.permanent = {};
  who.dez->pp = list({0, 0, 0, 0});
  const auto api = battleApiOf(*game, bench->screen.screen());
  const Value seen = api->snapshot();
  EXPECT_EQ(seen["moves"][1]["id"], 33);
  EXPECT_EQ(seen["moves"][1]["pp"], 5);
  // A 0 in the list is an empty slot, and the snapshot has to show nothing there.
  EXPECT_TRUE(seen["moves"][2].isNone());
  EXPECT_EQ(api->submit(table({{"id", 1}, {"revision", seen["revision"]}, {"kind", "menu"}, {"choice", "fight"}})), "");
  // The revision is read anew, because the first snapshot was taken before the menu choice went
  // in.
  EXPECT_EQ(api->submit(table({{"id", 2}, {"revision", api->snapshot()["revision"]}, {"kind", "move"}, {"slot", 1}})), "");
}

// Opens the party twice in one first battle. The advice has to come up the first time and go away
// after some presses, and the second time the party must open without it.
TEST_F(BattleOnScreen, TheMentorExplainsThePartyOnce) {
  if (std::getenv("PICTURES")) open();
  prepare("brakken");
  BattleStartOptions options = against(1);
  options.facts = table({{"firstBattle", true}, {"earlyRival", true}});
  ASSERT_TRUE(game->battle->start(options));
  read();
  play("down a +60");
  EXPECT_TRUE(game->shows("party_menu") && game->messageBox->isOpen());
  keep("9-advice");
  // Stops as soon as the message is closed, so that no spare press chooses something in the party.
  for (int presses = 0; presses < 8 && game->messageBox->isOpen(); ++presses) play("a +40");
  EXPECT_TRUE(game->shows("party_menu") && !game->messageBox->isOpen());
  play("b +40 =10-back a +60 =11-again");
  EXPECT_TRUE(game->shows("party_menu") && !game->messageBox->isOpen());
}

// The effect of an item that raises a stat is told where it is chosen, and counts before the turn.
TEST_F(BattleOnScreen, TellsWhatAThingOutOfTheBagDid) {
  constexpr int PEPPER = 75;
  prepare("brakken");
  Gen3Session& session = *game->session;
  // A bag with nothing else in it, so that the pocket must be empty once the one item is used.
  session.bag = Bag::make();
  Bag::add(*game->itemsData, *session.bag, PEPPER, 1, game.get());
  ASSERT_TRUE(game->battle->start(against(16, 9)));
  read();
  play("right a a a");
  EXPECT_TRUE(game->shows("bag_menu") && game->messageBox->isOpen());
  // Checked while the bag is still open: the stage is already up although the turn has not been
  // played.
  EXPECT_EQ(game->battle->state()->at(0)->stages->attack, 1);
  EXPECT_TRUE(Bag::listPocket(*game->itemsData, *session.bag, "ITEMS").empty());
  play("a");
  read();
  EXPECT_EQ(game->battle->state()->turn, 1);
}

// After a tower battle won with a partner, both losers are seen and heard.
TEST_F(BattleOnScreen, BothLosersOfATowerStepForwardAndSpeak) {
  if (std::getenv("PICTURES")) open();
  prepare("torvane");
  BattleStartOptions options = against(410);
  auto weak = list();
  for (int slot : {1, 2}) {
    const Ref<Creature> dez = Party::at(*game->session, slot, game->kivvet)->copy();
    // One hit each is enough, so the fight is short and the time after it can be looked at.
    dez->hp = 1;
    weak->append(dez);
  }
  // Takes the place of the trainer's party; of trainer 410 only the options for a battle that is
  // not wild remain.
  options.foe = table({{"party", weak}});
  SeededRandom luck{5};
  options.rng = &luck;
  options.isDouble = options.link = options.autoFight = true;
  options.facts = table({{"towerLinkMulti", true}, {"trainerPicId", 3}, {"defeatText", "Oh."}, {"defeatTextB", "Ah."}});
  options.facts.table()->set("frontierTrainerB", table({{"name", "BO"}, {"pic", 5}}));
  const Result<> begun = game->battle->start(options);
  ASSERT_TRUE(begun) << begun.error();
  int steps = 0;
  for (int i = 0; i < 60000 && game->battle->isActive(); ++i) {
    frames(1);
    // Counts only frames after the fight is decided but before the battle closes, which is when
    // the losers step forward.
    if (!game->battle->isActive() || !game->battle->state()->over || game->battle->phase() != BattlePhase::Switching) continue;
    if (++steps % 16 == 0) keep("tower-" + std::to_string(1000 + steps));
  }
  EXPECT_EQ(result, "win");
  // If the scene were skipped the result would still be a win, so its length is checked as well.
  EXPECT_GT(steps, 100);
  const std::vector<std::string>& said = bench->screen.faces().ui.log;
  // Makes sure that there are two last lines to take from the end.
  ASSERT_GT(said.size(), 3u);
  EXPECT_EQ(std::vector(said.end() - 2, said.end()), (std::vector<std::string>{"Oh.", "Ah."}));
}

// Neither the screen nor the speed changes a battle: the same lines, the same random draws, the same end.
TEST_F(BattleOnScreen, EndsAlikeWatchedAndUnwatched) {
  prepare("brakken");
  game->options->child("game3").set("textSpeed", 2);
  constexpr int FLAMES = 53;
  // Kept once and put back before each fight, so that all of them meet the same foes.
  const std::string begun = game->rng.main.state();  // the foes are drawn from it
  enum Way { Watched, InHaste, Unwatched };
  // Fights one battle and returns everything that may not differ as one text: the result, the
  // state of the random numbers, the party and the lines that were said. Trainer 0 stands for a
  // wild foe.
  auto fight = [&](int trainer, Way way) {
    // A new source with the same seed for each fight; one shared by all would go on where the last
    // fight stopped.
    SeededRandom luck{5};
    game->rng.main.restore(begun);
    BattleStartOptions options = trainer ? against(trainer) : against(19, 19);
    options.rng = &luck;
    options.headless = way == Unwatched;
    options.autoFight = true;
    game->speedOverride = way == InHaste ? 200 : 1;
    // Six copies with equal moves, so that neither the damage nor the experience of one fight is
    // carried into the next.
    options.playerParty = list();
    for (int slot = 1; slot <= 6; ++slot) {
      const Ref<Creature> dez = Party::at(*game->session, slot, game->kivvet)->copy();
      dez->moves = list({FLAMES, 33, 47, 0});
      dez->pp = list({15, 35, 15, 0});
      dez->maxPp = list({15, 35, 15, 0});
      options.playerParty->append(dez);
    }
    if (auto started = game->battle->start(options); !started) return started.error();
    read();
    // One draw more or less leaves another state, so this shows a difference even when the winner
    // is the same.
    std::string all = result + " " + luck.state();
    for (int slot = 1; slot <= 6; ++slot) {
      const Ref<Creature> dez = Creature::at(*options.playerParty, slot, game->kivvet);
      // A party with fewer than six leaves the later slots empty.
      if (!dez) continue;
      for (const char* field : {"hp", "exp", "status"}) all += " " + toText(dez->get(field));
    }
    for (const std::string& line : bench->screen.faces().ui.log) all += "\n" + line;
    return all;
  };
  for (int trainer : {0, 1, 410, 503, 517, 542, 558, 587, 602, 628}) {
    // Set once for all three ways, so that they are compared under the same setting. Even numbers,
    // 0 among them, have animations; 1, 503, 517 and 587 do not.
    game->options->child("game3").set("battleScene", trainer % 2 == 0);  // with and without animations
    const std::string watched = fight(trainer, Watched);
    EXPECT_EQ(watched, fight(trainer, InHaste)) << trainer;
    EXPECT_EQ(watched, fight(trainer, Unwatched)) << trainer;
  }
}

}  // namespace gen3
