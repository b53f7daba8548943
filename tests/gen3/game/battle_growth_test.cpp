// Balls, levels and new moves in battles on the screen. PICTURES=folder saves what the player sees.
#include "gen3/game/edition_battle.hpp"
#include "screens_fixture.hpp"

namespace gen3 {

// A ball shakes as often as the test wants, and then breaks open.
struct Luck final : Random {
  SeededRandom rest{1};
  std::optional<int> shakes;
  // Only draws up to 65535 are steered, and only while shakes is set. With shakes at 2, two of
  // them give low and all later ones high, as the counter runs on below zero. Other ranges come
  // from rest.
  int draw(int low, int high) override {
    if (high != 65535 || !shakes) return rest.draw(low, high);
    return (*shakes)-- > 0 ? low : high;
  }
  // Only rest is saved and restored; shakes keeps what the test gave it.
  std::string state() const override { return rest.state(); }
  bool restore(std::string_view state) override { return rest.restore(state); }
};

// Plays whole battles on a bench that stands in for the game's own battle. The callback given in
// meet writes the result to end, and film and the tests watch it to know that the battle is over.
struct BattleGrowth : ScreensTest {
  std::unique_ptr<EditionBattle> bench;  // a battle in which the test plays the player
  std::string edition, end;
  int shots = 0;
  Luck luck;

  // The bench belongs to this struct and is destroyed before the game in the base, so the game
  // must let go of its pointer first.
  ~BattleGrowth() override {
    if (!bench) return;
    bench->battle.reset();
    game->battle = nullptr;
  }
  void begin(const std::string& id) {
    edition = id;
    if (std::getenv("PICTURES")) open();
    boot(edition);
    furnish();
    bench = std::make_unique<EditionBattle>(*game);
    game->battle = &bench->battle;
  }
  void meet(int species, int level) {
    // A result left from an earlier battle would stop film at once.
    end.clear();
    BattleStartOptions how{
        .playerParty = game->session->party, .foe = table({{"species", species}, {"level", level}}), .wild = true, .rng = &luck};
    how.onDone = [this](std::string_view result, Gen3BattleState&) { end = result; };
    ASSERT_TRUE(game->battle->start(how));
  }
  void shot(const std::string& what) { keep(edition + std::to_string(10000 + ++shots) + "-" + what); }
  void film(const std::string& what, int count, int every) {
    for (int i = 0; i < count && end.empty(); ++i) {
      frames(1);
      if (i % every == 0) shot(what);
    }
  }
  // Presses a button whenever one is awaited.
  void read(const std::string& what, FunctionRef<bool()> met, std::string_view button = "a") {
    for (int i = 0; i < 20000 && !met(); ++i) {
      if (i % 30 == 29) shot(what);
      // A press is given only when something awaits it, and only on each thirtieth pass, so that
      // the frames between can show what it led to.
      const bool waits = game->messageBox->isWaiting() || game->choice->active() || game->stack->top();
      if (i % 30 == 29 && waits)
        press(button);
      else
        frames(1);
    }
    ASSERT_TRUE(met()) << what << ", phase " << int(game->battle->phase());
  }
  void toMenu(const std::string& what) {
    read(what, [&] { return game->battle->phase() == BattlePhase::Command && !game->messageBox->isOpen(); });
  }
  // As if the player had taken it out of the bag.
  void throwBall(int item) {
    auto action = make<BattleAction>();
    action->kind = "bag";
    action->itemId = item;
    // Puts the action where a choice from the menu would land, so it needs the battle to be in the
    // Command phase, which toMenu waits for.
    BattleUi& ui = bench->screen.faces().ui;
    ui.pendingCommand = action;
    ui.mode = BattleUi::Mode::None;
  }
};

TEST_F(BattleGrowth, BallsBreakOpenOrCatch) {
  constexpr int MASTER = 1, KIV = 4, SPECIES = 5;
  for (const char* id : {"brakken", "torvane"}) {
    begin(id);
    for (int item : {MASTER, KIV}) Bag::add(*game->itemsData, *game->session->bag, item, 5, game.get());
    meet(SPECIES, 12);
    toMenu("intro");
    // Two draws go well and the third fails, so the ball opens and the menu has to come back.
    luck.shakes = 2;
    throwBall(KIV);
    film("breaks", 420, 8);
    toMenu("free");
    // Without this the used-up counter would go on giving high for the second ball.
    luck.shakes.reset();
    throwBall(MASTER);
    film("ball", 800, 7);
    read("caught", [&] { return !end.empty(); });
    EXPECT_EQ(end, "catch");
    EXPECT_TRUE(game->dex->isCaught(game->session->dex.get(), SPECIES));
  }
}

// A creature is about to reach a level that teaches it a move and makes it evolve.
TEST_F(BattleGrowth, LevellingUpTeachesMovesAndEvolves) {
  // The last row has the same growth happen while nobody watches, by running the battle to its
  // end.
  for (const auto& [id, watched] : {std::pair("brakken", true), {"torvane", true}, {"torvane", false}}) {
    begin(id);
    const Ref<Creature> dez = Party::at(*game->session, 1, game->kivvet);
    // Looks upwards from 17 for the first level at which this species learns something.
    int next = 17;
    while (game->kivvet->movesLearnedAt(dez->species, next).empty()) ++next;
    const int before = dez->species;
    dez->level = next;
    Experience::syncExpToLevel(*game->kivvet, *dez);
    // Both go one down from the exact start of the level: if next is 18, the creature is at 17 and
    // lacks a single point.
    --dez->level;
    --dez->exp;
    for (int slot = 1; slot <= 4; ++slot) {
      // Watched, the slots hold 33, 35, 36 and 37, so a new move needs one to be given up.
      // Unwatched, three slots are empty and the move just fits in.
      dez->moves->set(slot, slot == 1 ? 33 : watched ? 33 + slot : 0);
      dez->pp->set(slot, 20);
    }
    // Read before the battle, since the species is another one afterwards.
    const int move = game->kivvet->movesLearnedAt(before, next)[0];
    meet(5, 40);
    toMenu("intro");
    game->battle->state()->at(1)->dez->speed = 0;
    // With one point left, and no speed, the foe falls to the first hit.
    game->battle->state()->at(1)->dez->hp = 1;
    press("a");
    frames(20);
    press("a");
    if (watched) {
      read("grows", [&] { return !end.empty(); });
    } else {
      read("looks-away", [&] { return game->battle->phase() == BattlePhase::Awarding; });
      // A few frames into the awards, so that runToEnd has to take over in their midst.
      frames(5);
      game->battle->runToEnd();
    }
    EXPECT_EQ(end, "win");
    EXPECT_NE(dez->species, before);
    // Watched, it is the evolved species whose move for this level must be known, otherwise the
    // one that the old species learns.
    EXPECT_TRUE(Kivvet::knowsMove(*dez, watched ? game->kivvet->movesLearnedAt(dez->species, next)[0] : move));
  }
}

}  // namespace gen3
