// Two programs play each other, with their own screens and buttons.
#include "link/lockstep.hpp"

#include <gtest/gtest.h>

#include "gen1/battle/battle_rules.hpp"
#include "gen1/battle/battle_setup.hpp"
#include "gen1/screens/screen.hpp"
#include "practice/imported.hpp"
#include "tests_support.hpp"

namespace links {
namespace {

using namespace gen1;

struct Player {
  tests::Bench bench;
  Ref<Game> game;
  SeededRandom chance, dice;
  Ref<BattleState> battle;
  std::optional<std::string> result;
  int steps = 0;

  Player(const Table& data, uint64_t battleSeed, uint64_t diceSeed) : chance(battleSeed), dice(diceSeed) {
    game = make<Game>(bench.services());
    for (const auto& [name, table] : data) game->data->set(name, table);
    registerScreens(*game);
    game->save->child("player").set("name", "ANA");
    game->save->child("inventory");
    game->options->set("textSpeed", 1);
  }
  Ref<Table> party(uint64_t seed) {
    SeededRandom random(seed);
    std::vector<std::string> species, moves;
    for (const auto& [id, row] : *game->data->get("kivvet").table())
      if (row["dex"].isNumber()) species.emplace_back(id.text());
    for (const auto& [id, row] : *game->data->get("moves").table())
      if (row["pp"].isNumber() && !(id == "STRUGGLE")) moves.emplace_back(id.text());
    auto any = [&](const std::vector<std::string>& from) { return from[size_t(random.draw(0, int(from.size()) - 1))]; };
    auto made = list();
    for (int i = 0; i < 3; ++i) {
      Ref<Creature> dez = Kivvet::make(game->data, any(species), random.draw(20, 40), random);
      dez->moves = list();
      for (int m = 0; m < 4; ++m) dez->moves->append(Kivvet::newMove(game->data, any(moves)));
      made->append(dez);
    }
    return made;
  }
  void begin(const Ref<Table>& own, const Ref<Table>& peers, std::shared_ptr<Link> link) {
    const bool mirrored = link->seat() == 1;
    battle = newLinked(*game, own, peers, mirrored ? "BEN" : "EVE", chance, mirrored);
    battle->peer = peerOfGen1(std::move(link));
    battle->onFinish = [this](const std::string& how, BattleState&) { result = how; };
    game->stack->push(battle);
  }
  void step() {
    const char* button = nullptr;
    const bool top = game->stack->top() == battle;
    ++steps;
    if (top && !battle->awaitsPeer && battle->phase == BattlePhase::Menu && battle->player->dez->hp > 0)
      chooseMenu(*battle, dice.draw(0, 9) ? "fight" : "party");
    else if (top && !battle->awaitsPeer && battle->phase == BattlePhase::MoveSelect)
      chooseMove(*battle, dice.draw(1, 4));
    else if (steps % 2)
      button = top || dice.draw(0, 2) ? "a" : "down";
    if (!top && steps % 60 == 0) button = "b";
    if (button) game->input->sourcePress(button, "test");
    game->input->step();
    game->stack->update(1 / 60.0);
    if (button) game->input->sourceRelease(button, "test");
  }
};

TEST(Lockstep, TwoPlayersOfGeneration1FightToTheEnd) {
  practice::Imported edition("tobrin");
  std::map<std::string, int> results;
  for (uint64_t seed = 1; seed <= 12; ++seed) {
    SCOPED_TRACE(seed);
    Player ana(*edition.data.tables(), seed, seed + 100), ben(*edition.data.tables(), seed, seed + 200);
    auto link = Link::pair();
    ana.begin(ana.party(seed), ana.party(seed + 50), link[0]);
    ben.begin(ben.party(seed + 50), ben.party(seed), link[1]);
    for (int i = 0; i < 200000 && !(ana.result && ben.result); ++i) {
      if (!ana.result) ana.step();
      if (!ben.result && i % 3) ben.step();  // the slower machine
    }
    ASSERT_TRUE(ana.result && ben.result) << ana.battle->turnCount.value_or(0);
    ++results[*ana.result];
    EXPECT_EQ(*ben.result, *ana.result == "win" ? "lose" : *ana.result == "lose" ? "win" : *ana.result);
  }
  EXPECT_GT(results["win"] + results["lose"], 9);
}

TEST(Lockstep, WhoDoesNotChooseForFiveMinutesLoses) {
  practice::Imported edition("tobrin");
  Player ana(*edition.data.tables(), 1, 2), ben(*edition.data.tables(), 1, 3);
  auto link = Link::pair();
  ana.begin(ana.party(1), ana.party(2), link[0]);
  ben.begin(ben.party(2), ben.party(1), link[1]);
  while (ben.battle->phase != BattlePhase::Menu) ben.step();
  for (int i = 0; i < 20000; ++i) {
    if (!ana.result) ana.step();
    ben.game->stack->update(1 / 60.0);
  }
  EXPECT_EQ(ana.result, "win");
  for (int i = 0; i < 2000 && !ben.result; ++i) ben.step();
  EXPECT_EQ(ben.result, "lose");
}

}  // namespace
}  // namespace links
