// Whole battles, played by presses.
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "base/save_serializer.hpp"
#include "gen1/battle/battle_checkpoint.hpp"
#include "gen1/battle/battle_fx.hpp"
#include "gen1/battle/battle_rules.hpp"
#include "gen1/battle/battle_setup.hpp"
#include "gen1/battle/experience.hpp"
#include "gen1/screens/screen.hpp"
#include "practice/imported.hpp"
#include "tests_support.hpp"

namespace gen1 {
namespace {

// The practice edition, with repeatable random numbers.
struct Fights : testing::Test {
  static void SetUpTestSuite() { edition = std::make_unique<practice::Imported>("tobrin"); }
  static void TearDownTestSuite() { edition = nullptr; }
  // Loaded once for the whole suite and shared by its tests, which therefore must not write to its
  // tables.
  static inline std::unique_ptr<practice::Imported> edition;

  tests::Bench bench;
  SeededRandom random{1};
  // Members are destroyed from the last to the first, so the game goes before the random numbers
  // and the bench it was built with.
  Ref<Game> game;
  std::optional<std::string> result;

  void SetUp() override { begin(1); }
  // Starts over with a new game and an empty party. The numbers are seeded before the game is
  // made, so one seed gives one course of events. A test may call it again for a second,
  // independent battle.
  void begin(uint64_t seed) {
    random = SeededRandom(seed);
    result.reset();
    core::Services s = bench.services();
    game =
        make<Game>(core::Services{s.runtime, s.versions, s.version, s.cache, s.persistence, s.caches, s.clock, random, s.pacing, s.input});
    for (const auto& [name, table] : *edition->data.tables()) game->data->set(name, table);
    registerScreens(*game);
    game->save->child("player").set("name", "ANA");
    game->save->child("inventory");
    game->options->set("textSpeed", 1);
  }
  Ref<Creature> join(std::string_view species, int level) {
    // The creature is drawn from the same random numbers as the battle, so an additional join()
    // changes what happens afterwards.
    Ref<Creature> creature = Kivvet::make(game->data, species, level, random);
    game->save->child("party").append(creature);
    return creature;
  }
  std::string species(int place) {  // the practice edition's species, in the order of the KIVDEX
    std::map<int, std::string> book;
    for (const auto& [id, row] : *game->data->get("kivvet").table())
      if (row["dex"].isNumber()) book[row["dex"].whole()] = id.text();
    // Counts places from 1 and starts again after the last one: with 50 species, 51 is the first
    // again. It goes by the order of the numbers, so gaps between them do not matter.
    return std::next(book.begin(), (place - 1) % int(book.size()))->second;
  }
  void push(const Ref<BattleState>& battle) {
    // Set before the battle is on the stack, because play() runs until this has filled in the
    // result.
    battle->onFinish = [this](const std::string& how, BattleState&) { result = how; };
    game->stack->push(battle);
  }
  // One sixtieth of a second. The button goes down before the input is stepped and comes up after
  // the screens have been updated, so a press lasts for exactly one step.
  void step(const char* button = nullptr) {
    if (button) game->input->sourcePress(button, "test");
    game->input->step();
    game->stack->update(1 / 60.0);
    if (button) game->input->sourceRelease(button, "test");
  }
  // `choose`: returns the button of a step, or null.
  bool play(const std::function<const char*(int step)>& choose, int most = 60000) {
    // Ends as soon as there is a result, and gives up after `most` steps. The count passed to
    // `choose` begins at 0 with each call, and with a result already there no step is taken.
    for (int i = 0; i < most && !result; ++i) step(choose(i));
    return result.has_value();
  }
  static const char* tapA(int step) { return step % 4 == 0 ? "a" : nullptr; }
};

// Plays by itself: it takes random choices in battles and on all screens that they open.
struct Gambler {
  static constexpr int MANY_TURNS = 200;  // two that cannot hurt each other would go on for ever, and RAGE asks for no choice
  static constexpr int STUCK = 30000;     // steps without a decision or a new turn

  Game& game;
  BattleState& battle;
  Random& dice;
  // `step` counts the calls of next(). `decided` and `moved` hold the step of the last decision
  // and of the last progress, `choices` counts picks at the main menu, and `turn` is the last turn
  // number seen.
  int step = 0, decided = 0, moved = 0, choices = 0, turn = 0;

  bool oneOf(int n) { return dice.draw(1, n) == 1; }
  bool stuck() const { return step - moved > STUCK; }
  // Takes the larger of the two counts, since turns can go by without a choice and choices can be
  // made without a turn. This is an ordinary way to stop, whereas stuck() is a failure.
  bool tired() const { return std::max(choices, turn) > MANY_TURNS; }

  // Gives the button for the coming step, or null. When the battle itself waits for a decision it
  // is made here at once; on other screens buttons are pressed at random. The caller can tell a
  // decision by `decided` being equal to `step`.
  const char* next() {
    ++step;
    if (int now = battle.turnCount.value_or(0); now != turn) {
      turn = now;
      moved = step;
    }
    if (game.stack->top() == &battle && battle.phase != BattlePhase::Messages) {
      decided = moved = step;
      return decide();
    }
    static constexpr const char* BUTTONS[] = {"a", "a", "a", "b", "up", "down"};
    // Buttons come on every second step at most. Messages of the battle get A, and other screens
    // get A in three of six draws, so that they are mostly confirmed but also left and scrolled.
    if (step % 2) return nullptr;
    return game.stack->top() == &battle ? "a" : BUTTONS[dice.draw(0, 5)];
  }

 private:
  // Calls the choose functions directly instead of moving a cursor. The one button it returns is
  // SELECT in the list of moves.
  const char* decide() {
    static constexpr const char* CHOICES[] = {"fight", "fight", "fight", "fight", "fight", "party", "item", "run"};
    static constexpr const char* SAFARI[] = {"ball", "bait", "rock", "run"};
    if (battle.phase == BattlePhase::MoveSelect) {
      if (oneOf(20)) return "select";
      if (oneOf(20))
        cancelMove(battle);
      else
        chooseMove(battle, dice.draw(1, 4));
    } else if (battle.phase == BattlePhase::MimicSelect) {
      chooseMimic(battle, dice.draw(1, 4));
    } else if (battle.safari) {
      // Runs once in ten, and otherwise takes ball, bait or rock with equal odds, so most of these
      // battles last longer than a choice or two.
      chooseSafari(battle, SAFARI[oneOf(10) ? 3 : dice.draw(0, 2)]);
    } else if (!battle.demo) {
      // Counted even if the choice is refused, so that a battle which keeps refusing still ends in
      // tired(). Five of the eight entries are "fight".
      ++choices;
      chooseMenu(battle, CHOICES[dice.draw(0, 7)]);
    }
    return nullptr;
  }
};

}  // namespace

TEST_F(Fights, AWildOneIsBeatenAndTeachesSomething) {
  Ref<Creature> own = join(species(1), 12);
  // Copied before the battle, because the creature in the party is the very object that gains the
  // experience.
  int exp = own->exp;
  push(newWild(*game, species(4), 3));
  ASSERT_TRUE(play(tapA));
  EXPECT_EQ(result, "win");
  EXPECT_GT(own->exp, exp);
  EXPECT_TRUE(game->stack->states.empty());
}

TEST_F(Fights, ATrainerPaysAndALostBattleEndsInTheDark) {
  std::string trainer;
  int weakest = 100;
  for (const auto& [id, row] : *game->data->get("trainers").table())
    if (int level = row["parties"][1][1]["level"].whole(100); level < weakest) {
      weakest = level;
      trainer = id.text();
    }
  join(species(1), 60);
  push(newTrainer(*game, trainer));
  ASSERT_TRUE(play(tapA));
  EXPECT_EQ(result, "win");
  EXPECT_GT(game->save->get("money").whole(), 0);

  // A fresh game with the same trainer. This time a single creature of level 2 has to lose.
  begin(2);
  join(species(2), 2);
  push(newTrainer(*game, trainer));
  ASSERT_TRUE(play(tapA));
  EXPECT_EQ(result, "lose");
}

TEST_F(Fights, ACaughtCreatureJoinsAndTheBallIsGone) {
  join(species(1), 10);
  game->save->child("inventory").set("MASTER_BALL", 1);
  Ref<BattleState> battle = newWild(*game, species(5), 5);
  push(battle);
  // Taps through the opening messages until the menu is up. The limit keeps a battle that does not
  // get there from looping for ever, and the assertion below then reports it.
  for (int i = 0; i < 5000 && battle->phase != BattlePhase::Menu; ++i) step(tapA(i));
  ASSERT_EQ(battle->phase, BattlePhase::Menu);
  throwBall(*battle, "MASTER_BALL");
  ASSERT_TRUE(play([](int i) { return i % 4 == 0 ? "b" : nullptr; }));
  EXPECT_EQ(result, "caught");
  EXPECT_EQ(game->save->get("party").table()->length(), 2u);
  EXPECT_TRUE(game->save->get("kivdex")["owned"][species(5)].truthy());
  EXPECT_FALSE(game->save->get("inventory")["MASTER_BALL"].truthy());
}

TEST_F(Fights, AtTheMenuStartIsAModsAndItsCursorIsKeptInBounds) {
  join(species(1), 12);
  game->save->set("version", "1");
  int asked = 0;
  auto claims = [&](events::Next, Args) {
    ++asked;
    return Results(true);
  };
  game->runtime.wrap(events::Hook::BattleMenuAuxiliary, claims, "mod");
  Ref<BattleState> battle = newWild(*game, species(4), 3);
  push(battle);
  for (int i = 0; i < 5000 && battle->phase != BattlePhase::Menu; ++i) step(tapA(i));
  step("start");
  EXPECT_EQ(asked, 0);  // refused: no checkpoint could tell what follows this battle
  // With an origin a checkpoint can be taken, so the same press now reaches the mod.
  battle->checkpointOrigin = table({{"kind", "wild_encounter"}});
  step("start");
  EXPECT_EQ(asked, 1);
  // Far outside the four entries. The next press first brings the cursor back to 4, the last one,
  // and then takes that entry, which leads to messages.
  ASSERT_TRUE(battle->set("menuIndex", 1000));
  step("a");
  EXPECT_EQ(battle->menuIndex, 4);
  EXPECT_EQ(battle->phase, BattlePhase::Messages);
}

TEST_F(Fights, RandomPressesNeverHangOrCrashAndEveryMoveIsUsed) {
  std::vector<std::string> moves;
  for (const auto& [id, row] : *game->data->get("moves").table())
    if (row["pp"].isNumber()) moves.emplace_back(id.text());
  static constexpr const char* BUTTONS[] = {"a", "a", "a", "a", "b", "up", "down", "left", "right", "start", "select"};
  // Runs on through all battles instead of starting again with each. Four fighters with four moves
  // use 16 a battle, so the 40 seeds deal out 640 moves in turn, beginning again at the end of the
  // list.
  size_t next = 0;
  for (uint64_t seed = 1; seed <= 40; ++seed) {
    begin(seed);
    // The presses have numbers of their own, so they do not shift with how many the battle draws.
    SeededRandom fingers(seed + 1000);
    auto fighter = [&](int place) {
      Ref<Creature> creature = Kivvet::make(game->data, species(place), 10 + place, random);
      creature->moves = list();
      for (int i = 0; i < 4; ++i) creature->moves->append(Kivvet::newMove(game->data, moves[next++ % moves.size()]));
      return creature;
    };
    for (int i = 0; i < 3; ++i) game->save->child("party").append(fighter(int(seed) + i));
    game->save->child("inventory").set("KIV_BALL", 5);
    game->save->child("inventory").set("POTION", 5);
    game->options->set("ruleset", seed % 2 ? "gen1_faithful" : "modern_clean");
    Ref<BattleState> battle = newWild(*game, species(int(seed) + 7), 20);
    // newWild() has already made an enemy of its own. It is replaced by one with dealt moves, and
    // the battler is built anew around it.
    battle->enemy = makeBattler(*battle, fighter(int(seed) + 7), false, nullptr);
    push(battle);
    auto press = [&](int i) -> const char* { return i % 3 ? nullptr : BUTTONS[fingers.draw(0, int(std::size(BUTTONS)) - 1)]; };
    // After 40000 random steps a battle may still be going on, as when the presses wander through
    // menus. Plain tapping then has to bring it to an end.
    bool ended = play(press, 40000) || play(tapA, 200000);
    EXPECT_TRUE(ended) << "seed " << seed << ", phase " << int(battle->phase) << ", top "
                       << (game->stack->top() ? game->stack->top()->screenId : "");
    // A move copied during the battle must not stay with the party after it.
    for (int i = 1; i <= 3; ++i) EXPECT_FALSE(Creature::at(game->save->child("party"), i, game->data)->move(1)->mimic) << seed;
  }
}

// BATTLES=10000 plays more of them, BATTLE_SEED=… repeats a single one.
TEST_F(Fights, AtRandomNobodyIsLostAndNothingLeavesItsRange) {
  std::vector<std::string> moves, classes;
  for (const auto& [id, row] : *edition->data.tables()->get("moves").table())
    if (row["pp"].isNumber()) moves.emplace_back(id.text());
  for (const auto& [id, row] : *edition->data.tables()->get("trainers").table())
    if (row["parties"][1].isTable()) classes.emplace_back(id.text());
  auto number = [](const char* name, int otherwise) {
    const char* text = std::getenv(name);
    return text ? std::atoi(text) : otherwise;
  };
  // Naming a seed plays that battle alone unless BATTLES asks for more, which then continue with
  // the seeds after it.
  const int first = number("BATTLE_SEED", 1), count = number("BATTLES", std::getenv("BATTLE_SEED") ? 1 : 250);
  std::map<std::string, int> ends;
  Value untouched = deepCopy(edition->data.tables());  // all battles share the dataset
  for (int seed = first; seed < first + count && !HasFailure(); ++seed) {
    SCOPED_TRACE("BATTLE_SEED=" + std::to_string(seed));
    begin(uint64_t(seed));
    // Set-up and choices draw from here and the battle from `random`. Both follow from the seed,
    // so the seed in the trace is enough to repeat a failure.
    SeededRandom dice(uint64_t(seed) + 77777);
    auto fighter = [&](const Ref<Creature>& creature) {
      creature->moves = list();
      for (int i = dice.draw(1, 4); i > 0; --i)
        creature->moves->append(Kivvet::newMove(game->data, moves[size_t(dice.draw(0, int(moves.size()) - 1))]));
      // One in four starts out hurt, with anything from 1 up to what it had. Nobody is made to
      // start at 0.
      if (dice.draw(1, 4) == 1) creature->hp = dice.draw(1, creature->hp);
      return creature;
    };
    // Remembers the creatures by address. At the end the very same objects must be found again,
    // not copies of them.
    std::set<const Creature*> own;
    for (int i = dice.draw(1, 6); i > 0; --i) own.insert(fighter(join(species(dice.draw(1, 50)), dice.draw(2, 60))).get());
    for (const char* item : {"KIV_BALL", "ULTRA_BALL", "POTION", "FULL_HEAL", "X_ATTACK", "KIV_FLUTE", "KIV_DOLL"})
      game->save->get("inventory").table()->set(item, dice.draw(1, 3));
    game->options->set("ruleset", dice.draw(0, 1) ? "gen1_faithful" : "modern_clean");
    game->options->set("animations", dice.draw(0, 1) == 1);
    game->options->set("battleStyle", dice.draw(0, 1) ? "set" : "shift");

    Ref<BattleState> battle;
    // Of ten kinds, 1 to 4 are trainers, 5 is a safari, 6 a ghost, 7 the old man's demo, and 8 to
    // 10 are ordinary wild battles.
    int kind = dice.draw(1, 10);
    if (kind <= 4) {
      battle = newTrainer(*game, classes[size_t(dice.draw(0, int(classes.size()) - 1))]);
      for (int i = 1; i <= int(battle->enemyParty->length()); ++i) fighter(battle->enemyParty->get(i).as<Creature>());
      // Built anew after the moves and the health of the party were changed, so that the battler
      // starts from the new ones.
      battle->enemy = makeBattler(*battle, battle->enemyParty->get(1).as<Creature>(), false, nullptr);
    } else {
      battle = newWild(*game, species(dice.draw(1, 50)), dice.draw(2, 60));
      battle->enemy = makeBattler(*battle, fighter(battle->enemy->dez), false, nullptr);
      if (kind == 5) makeSafari(*battle, table({{"balls", 5}, {"steps", 100}}));
      if (kind == 6) makeGhost(*battle);
      if (kind == 7) makeOldManDemo(*battle, false, dice.draw(0, 1) == 1);
    }
    push(battle);

    // The rules that hold for any creature after any decision: health between 0 and its maximum,
    // one to four moves, 0 to 61 uses left for each, and no move that the battle has no data for.
    auto sound = [&](const Creature& creature) {
      bool inRange =
          creature.hp >= 0 && creature.hp <= creature.stats->hp && creature.moves->length() >= 1 && creature.moves->length() <= 4;
      for (int i = 1; const MoveSlot* move = creature.move(i); ++i)
        inRange &= move->pp >= 0 && move->pp <= 61 && !battle->moveData(move->id).isNone();
      return inRange;
    };
    Gambler gambler{*game, *battle, dice};
    while (!result && !gambler.tired() && !gambler.stuck()) {
      step(gambler.next());
      // The check is made just after steps with a decision. Steps that merely page through
      // messages are skipped.
      if (gambler.decided != gambler.step) continue;
      ASSERT_TRUE(sound(*battle->player->dez) && sound(*battle->enemy->dez)) << battle->player->dez->hp << " " << battle->enemy->dez->hp;
    }
    ASSERT_FALSE(gambler.stuck()) << "phase " << int(battle->phase)
                                  << ", on top: " << (game->stack->top() ? game->stack->top()->screenId : "nothing");
    ++ends[result.value_or("goes on")];

    Table& party = game->save->child("party");
    size_t boxed = game->save->get("boxes")[1].isTable() ? game->save->get("boxes")[1].table()->length() : 0;
    // A caught creature adds one, in the party or, if that was full, in the first box. The
    // comparison counts as 0 or 1, and a battle broken off by tired() has no result and adds
    // nothing.
    EXPECT_EQ(party.length() + boxed, own.size() + (result == "caught"));
    for (int i = 1; i <= int(party.length()); ++i) {
      const Creature* creature = party.get(i).as<Creature>();
      ASSERT_TRUE(creature && sound(*creature)) << i;
      own.erase(creature);
      // Asked only of finished battles, since one that was broken off may still hold a copied
      // move.
      for (int m = 1; result && creature->move(m); ++m) EXPECT_FALSE(creature->move(m)->mimic) << i;
    }
    EXPECT_TRUE(own.empty());
    game->stack->clear();
  }
  EXPECT_TRUE(deepEqual(edition->data.tables(), untouched));
  // Below 100 battles one of the endings may be missing by chance, so their variety is not checked
  // then.
  for (const char* end : {"win", "lose", "run", "caught"}) EXPECT_TRUE(count < 100 || ends[end] > 0) << end;
}

TEST_F(Fights, WithoutRoomAnywhereNoBallIsThrown) {
  // Fills twelve boxes of twenty and leaves `free` places in the last one. The `room` below is
  // passed as 0 or 1, which leaves box 12 with 20 or 19 creatures.
  auto fill = [&](int free) {
    for (int box = 1; box <= 12; ++box) {
      auto full = list();
      for (int i = box == 12 ? free : 0; i < 20; ++i) full->append(Kivvet::make(game->data, species(2), 3, random));
      game->save->child("boxes").set(box, full);
    }
  };
  for (bool room : {false, true}) {
    begin(5);
    for (int i = 0; i < 6; ++i) join(species(1), 10);
    fill(room);
    game->save->child("inventory").set("MASTER_BALL", 1);
    Ref<BattleState> battle = newWild(*game, species(5), 5);
    push(battle);
    auto menu = [&] {
      for (int i = 0; i < 5000 && battle->phase != BattlePhase::Menu && !result; ++i) step(tapA(i));
    };
    menu();
    throwBall(*battle, "MASTER_BALL");
    menu();
    // Without room the ball is still there after the throw, and with room it has been used up.
    EXPECT_EQ(game->save->get("inventory")["MASTER_BALL"].truthy(), !room);
    if (room) {
      EXPECT_TRUE(play([](int i) { return i % 4 == 0 ? "b" : nullptr; }));
      EXPECT_EQ(game->save->get("boxes")[12].table()->length(), 20u);
      continue;
    }
    // A refused throw costs no turn either: the count has not even begun.
    EXPECT_FALSE(battle->result || battle->turnCount);
    auto safari = table({{"balls", 5}});
    makeSafari(*battle, safari);
    // The choice itself is accepted, but no ball leaves the bag, so the count below is still 5.
    EXPECT_EQ(chooseSafari(*battle, "ball"), "");
    menu();
    EXPECT_EQ(safari->get("balls"), 5);
    EXPECT_FALSE(result || battle->result);
  }
}

TEST_F(Fights, ANicknameOfAModIsCutBetweenLetters) {
  join(species(1), 10);
  game->runtime.wrap(
      events::Hook::CatchNickname, [](const auto&, Args) { return Results("aéééééé"); }, "test");
  Ref<BattleState> battle = newWild(*game, species(5), 5);
  push(battle);
  for (int i = 0; i < 5000 && battle->phase != BattlePhase::Menu; ++i) step(tapA(i));
  throwBall(*battle, "MASTER_BALL");
  ASSERT_TRUE(play(tapA));
  // An é takes two bytes in UTF-8, so 1 + 4 * 2 = 9 bytes are left. A tenth would be half a
  // letter.
  EXPECT_EQ(battle->enemy->dez->nickname, "aéééé");
}

TEST_F(Fights, WrittenDownAndTakenUpAgainItEndsTheSameWay) {
  int taken = 0;
  for (uint64_t seed = 100; seed < 130; ++seed) {
    begin(seed);
    game->save->set("version", "tobrin");
    for (int i = 0; i < 3; ++i) join(species(int(seed) + i), 14);
    for (const auto& [key, own] : *game->save->get("party").table()) {
      own.as<Creature>()->dvs->hp.reset();
      // Both moves change the battler itself, so the record has to bring back more than health and
      // turns. Odd seeds get one and even seeds the other.
      own.as<Creature>()->moves->set(2, Kivvet::newMove(game->data, seed % 2 ? "MIMIC" : "TRANSFORM"));
    }
    Ref<BattleState> battle = newWild(*game, species(int(seed) + 5), 14);
    battle->checkpointOrigin = table({{"kind", "wild_encounter"}, {"map", "ROUTE_1"}});
    push(battle);
    // The second move once, then the first one until the end; from the menu on everything repeats itself.
    auto press = [&](int i) -> const char* {
      return i % 4                                                                                                      ? nullptr
             : battle->phase == BattlePhase::MoveSelect && battle->moveIndex == 1 && battle->turnCount.value_or(0) == 0 ? "down"
                                                                                                                        : "a";
    };
    // Plays up to turn 2 and then on to the first step at which inspect() has no objection.
    // Battles that end earlier are skipped, and the count at the end makes sure that enough
    // remain.
    for (int i = 0; i < 20000 && !result && !(battle->turnCount.value_or(0) == 2 && !BattleSafety::inspect(*game, *battle, {})); ++i)
      step(press(i));
    if (result || BattleSafety::inspect(*game, *battle, {})) continue;
    ++taken;
    auto captured = BattleCheckpoint::capture(*game, *battle);
    ASSERT_TRUE(captured) << captured.error().message;
    // Written out and read back, so the later run starts from a save that the first run cannot
    // change.
    Ref<Table> save(SaveSerializer::decode(*SaveSerializer::encode(game->save)).value());
    Value record = table({{"save", save},
                          {"rng", table({{"hostkit", captured->chance}})},
                          {"runtime", table({{"overworld", table({{"map", "ROUTE_1"}})}, {"battle", captured->battle}})}});
    auto fault = BattleCheckpoint::validate(*game, record, [](const Value&) { return true; });
    ASSERT_FALSE(fault) << fault->message;

    // Plays to the end with the same presses each time and returns the party as text together with
    // the result. Two runs can then be compared in one go.
    auto finishIt = [&] {
      SeededRandom fingers(seed);  // the same presses both times
      static constexpr const char* BUTTONS[] = {"a", "a", "a", "a", "b", "up", "down"};
      EXPECT_TRUE(play([&](int i) { return i % 4 ? nullptr : BUTTONS[fingers.draw(0, 6)]; }, 200000)) << seed;
      return *SaveSerializer::encode(game->save->get("party")) + result.value_or("");
    };
    std::string straight = finishIt();
    result.reset();
    game->stack->clear();
    game->save = save;
    Ref<BattleState> again = BattleCheckpoint::restore(*game, record);
    // Comes after restore(), so that numbers drawn while the battle was being rebuilt do not shift
    // those of the second run.
    random.restore(captured->chance);
    auto twice = BattleCheckpoint::capture(*game, *again);
    ASSERT_TRUE(twice);
    // Taking up a battle and writing it down again must give the same text, even before a step is
    // played.
    EXPECT_EQ(*SaveSerializer::encode(twice->battle), *SaveSerializer::encode(captured->battle));
    again->onFinish = [this](const std::string& how, BattleState&) { result = how; };
    // Placed on the stack directly instead of through push(), which is for a battle that begins.
    game->stack->states.push_back(again);
    EXPECT_EQ(finishIt(), straight) << seed;
  }
  EXPECT_GT(taken, 5);
}

TEST_F(Fights, SharesOfExperienceAreCutAtEveryStep) {
  Value species = table({{"baseExp", 64}});
  Value none;
  // 64 * 5 / 7 is 45.7, cut to 45. Either flag adds half, 67.5 cut to 67, and both give 67 * 3 / 2
  // = 100. Cutting only at the end would give 102.
  EXPECT_EQ(Experience::gainFor({species, 5, false}, 1, false, none), 45);
  EXPECT_EQ(Experience::gainFor({species, 5, true}, 1, false, none), 67);
  EXPECT_EQ(Experience::gainFor({species, 5, false}, 1, true, none), 67);
  EXPECT_EQ(Experience::gainFor({species, 5, true}, 1, true, none), 100);
  EXPECT_EQ(Experience::gainFor({species, 5, false}, 2, false, none), 22);
  EXPECT_EQ(Experience::gainFor({species, 5, false}, 6, false, none), 7);
}

TEST_F(Fights, TheOddsOfABall) {
  join(species(1), 10);
  Ref<BattleState> battle = newWild(*game, species(5), 5);
  Creature& target = *battle->enemy->dez;
  // Gives the target known numbers, 20 of 20, so the odds below do not depend on what was drawn
  // for it.
  target.stats = make<Stats>();
  target.stats->hp = target.hp = 20;
  // 20 * 255 / 12 is 425, and divided by 20 / 4 = 5 it is 85. The chance is 46 / 256 * 86 / 256,
  // or 6.036 percent.
  EXPECT_NEAR(*Catching::chance(*battle, "KIV_BALL", 45), 6.036, 0.001);
  EXPECT_NEAR(*Catching::chance(*battle, "GREAT_BALL", 45), 11.443, 0.001);
  // Less than for the GREAT_BALL at full health: 46 / 151 * 86 / 256 against 46 / 201 * 128 / 256.
  EXPECT_NEAR(*Catching::chance(*battle, "ULTRA_BALL", 45), 10.234, 0.001);
  EXPECT_EQ(*Catching::chance(*battle, "MASTER_BALL", 45), 100);
  target.status = "SLP";
  // Sleep adds 25 / 256, or 9.766 percent, to the 6.036 from above.
  EXPECT_NEAR(*Catching::chance(*battle, "KIV_BALL", 45), 15.802, 0.001);
}

TEST_F(Fights, MenusRefuseWhatCannotBe) {
  join(species(1), 10);
  Ref<BattleState> battle = newWild(*game, species(5), 5);
  push(battle);
  // The opening messages are still running. A refusal comes back as text, and an empty string
  // means that the choice was taken.
  EXPECT_EQ(chooseMenu(*battle, "fight"), "battle menu is not active");
  for (int i = 0; i < 5000 && battle->phase != BattlePhase::Menu; ++i) step(tapA(i));
  EXPECT_EQ(chooseMenu(*battle, "dance"), "unknown battle menu choice");
  EXPECT_EQ(chooseSafari(*battle, "ball"), "safari menu is not active");
  EXPECT_EQ(chooseMove(*battle, 1), "move menu is not active");
  EXPECT_EQ(chooseMenu(*battle, "fight"), "");
  EXPECT_EQ(chooseMove(*battle, 9), "invalid move slot");
  battle->player->disabledSlot = 1;
  // A disabled move is accepted as input but starts no turn. The battle goes back to the list of
  // moves once its messages are through.
  EXPECT_EQ(chooseMove(*battle, 1), "");
  EXPECT_EQ(battle->afterQueue, AfterQueue::MoveSelect);
  EXPECT_FALSE(battle->turnCount);
}

}  // namespace gen1
