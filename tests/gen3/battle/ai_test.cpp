// The AI of trainers, with the scripts of the practice cartridges and with broken ones.
#include "gen3/battle/ability_ids.hpp"
#include "gen3/battle/ai_switch.hpp"
#include "gen3/battle/battle_fixture.hpp"
#include "gen3/battle/types.hpp"
#include "spoiled.hpp"

using namespace gen3;
using base::list;
using base::make;
using base::table;
using base::Value;
using tests::BattleFixture;

namespace {

// Answers with the low end each time, so picks are predictable, and keeps the count of draws and
// the high end of the last one. It has no state to save and refuses to restore any.
struct Counted final : Random {
  int draws = 0, last = 0;
  int draw(int low, int high) override {
    ++draws;
    last = high;
    return low;
  }
  std::string state() const override { return {}; }
  bool restore(std::string_view) override { return false; }
};

}  // namespace

TEST(BattleAi, ACarefulTrainerLetsSleepersLie) {
  for (const char* edition : {"brakken", "garrith"}) {
    BattleFixture fixture(edition);
    Adapter adapter(*fixture.st);
    // The message is evaluated only when the check fails, so front() is not called on an empty
    // list.
    EXPECT_TRUE(fixture.minds.faults.empty()) << fixture.minds.faults.front();
    fixture.st->aiFlags = 1;
    std::set<int> awake, asleep;
    // Equal scores are settled by chance, so one choice proves little. Were two moves equally
    // likely, thirty tries would miss one of them about once in 500 million runs.
    for (int i = 0; i < 30; ++i) awake.insert(aiChooseAction(adapter, 1)->move);
    fixture.st->battlers[0]->status = "SLP";
    for (int i = 0; i < 30; ++i) asleep.insert(aiChooseAction(adapter, 1)->move);
    EXPECT_EQ(awake, (std::set{33, 47})) << edition;
    EXPECT_EQ(asleep, std::set{33}) << edition;
  }
}

TEST(BattleAi, NobodyHitsHisNeighbour) {
  BattleFixture fixture("torvane");
  Adapter adapter(*fixture.st);
  fixture.st->isDouble = true;
  fixture.st->aiFlags = 1;
  for (int position : {2, 3}) {
    fixture.st->battlers[position] = make<Gen3Battler>(*fixture.st->at(position - 2));
    // The copy still carries the id of the battler it was made from, so it must be given that of
    // its new position.
    fixture.st->at(position)->id = position;
  }
  std::set<int> targets;
  for (int i = 0; i < 30; ++i) targets.insert(*aiChooseAction(adapter, 3)->target);
  EXPECT_EQ(targets, (std::set{0, 2}));
}

// Where the AI rates every battler as a target, conditions of a side are those of the target's own side.
TEST(BattleAi, SpikesLieWhereTheOneThoughtAboutStands) {
  BattleFixture fixture("torvane");
  Adapter adapter(*fixture.st);
  fixture.st->isDouble = true;
  fixture.st->enemySide->spikes = 1;
  fixture.st->battlers[3] = make<Gen3Battler>(*fixture.st->at(1));
  const auto asks = table({{"op", "if_side_affecting"}, {"battler", 0}, {"status", 16}, {"target", "there"}});
  const auto likes = table({{"op", "score"}, {"delta", 5}});
  // The place in "table" is the flag's bit: the first name is the script for bit 0. "there" is not
  // listed and can only be reached by a jump.
  const AiPack pack(table({{"table", list({"spikes"})}, {"scripts", table({{"spikes", list({asks})}, {"there", list({likes})}})}}));
  // The spikes lie on the enemy's side. For target 0 the question fails, the script ends and 100
  // stays; for target 3 it jumps to "there" and adds 5, giving 105.
  for (const auto& [target, score] : {std::pair{0, 100}, {3, 105}}) {
    std::array<int, 4> scores{100, 100, 100, 100}, rolls = scores;
    AiRun{pack, *fixture.st, adapter, *fixture.st->at(1), *fixture.st->at(target), scores, rolls, 1}.run(pack.scriptForFlag(0));
    EXPECT_EQ(scores[0], score) << target;
  }
}

// Linked machines and recorded battles need the same number of draws.
TEST(BattleAi, DrawsAreCounted) {
  BattleFixture fixture("brakken");
  Adapter adapter(*fixture.st);
  Counted chance;
  fixture.st->rng = &chance;
  aiBattleStart(*fixture.st);
  EXPECT_EQ(chance.draws, 4);
  fixture.st->aiFlags = 1;
  // One choice takes five draws, four and then one more, on top of the four from the start of the
  // battle: nine in all.
  aiChooseAction(adapter, 1);
  EXPECT_EQ(chance.draws, 4 + 4 + 1);
  chance.draws = 0;
  // With no PP left there is nothing to choose, and Struggle must come without a draw.
  fixture.st->battlers[1]->dez->pp = list({0, 0, 0, 0});
  EXPECT_EQ(aiChooseAction(adapter, 1)->move, BattleAction::STRUGGLE);
  EXPECT_EQ(chance.draws, 0);

  // A wild creature picks any move, even one without data. In the first battle it uses the AI.
  fixture.st->wild = true;
  fixture.st->aiFlags = 0;
  fixture.st->battlers[1]->dez->moves = list({9999, 0, 0, 0});
  fixture.st->battlers[1]->dez->pp = list({5, 0, 0, 0});
  EXPECT_EQ(aiChooseAction(adapter, 1)->move, 9999);
  EXPECT_EQ(std::exchange(chance.draws, 0), 1);
  // The battle is still wild and the move still has no data, but now the AI decides, and the count
  // rises from one draw to five.
  fixture.st->kinds->set("firstBattle", "rescue");
  EXPECT_EQ(aiChooseAction(adapter, 1)->target, 0);
  EXPECT_EQ(chance.draws, 4 + 1);

  // Slots count from one, so the two scores of 100 are slots 2 and 3. The draw runs over 2, 2, 3,
  // and its low end gives slot 2.
  EXPECT_EQ(aiPick({90, 100, 100, 95}, chance), 2);
  EXPECT_EQ(chance.last, 3);  // slot 2 counts twice
  // Slots 2 to 4 were emptied above and must be filled before aiPickFilled can choose among them.
  // It counts each of the best slots once, so the draw reaches only to 2.
  fixture.st->battlers[1]->dez->moves = list({1, 2, 3, 4});
  EXPECT_EQ(aiPickFilled({90, 100, 100, 95}, *fixture.st->at(1), chance), 2);
  EXPECT_EQ(chance.last, 2);
}

TEST(BattleAi, AWeatherHasSeveralNames) {
  BattleFixture fixture("brakken");
  Adapter adapter(*fixture.st);
  const auto row = [](std::string_view op, int value) { return table({{"op", op}, {"value", value}, {"target", "worse"}}); };
  // get_weather leaves a number for the next row to compare. A match with 1 jumps to "worse" and
  // makes 99 of 100; otherwise the script runs out and the score stays.
  const auto rain = list({table({{"op", "get_weather"}}), row("if_equal", 1)});
  const auto worse = list({table({{"op", "score"}, {"delta", -1}})});
  const AiPack pack(table({{"table", list({"rain"})}, {"scripts", table({{"rain", rain}, {"worse", worse}})}}));
  for (const auto& [weather, score] : {std::pair{"RAIN", 99}, {"DOWNPOUR", 99}, {"SNOWY", 100}, {"", 100}}) {
    std::array<int, 4> scores{100, 100, 100, 100}, rolls = scores;
    fixture.st->weather = weather;
    AiRun{pack, *fixture.st, adapter, *fixture.st->at(1), *fixture.st->at(0), scores, rolls, 1}.run(pack.scriptForFlag(0));
    EXPECT_EQ(scores[0], score) << weather;
  }
}

TEST(BattleAi, OddScriptsEnd) {
  BattleFixture fixture("brakken");
  Adapter adapter(*fixture.st);
  const auto row = [](std::string_view op, std::string_view field, Value value) { return table({{"op", op}, {field, value}}); };
  // This script never ends by itself, so the run has to stop it. The score is capped as well: 100
  // + 40 would be 140, but 127 is the most it may reach.
  const auto circle = list({row("score", "delta", 40), row("goto", "target", "circle")});
  // The jump to a missing script ends the run: 100 - 7 leaves 93, and the 50 behind it is never
  // added. The missing goal is already listed as a fault when the pack is built.
  const auto gone = list({row("score", "delta", -7), row("goto", "target", "nowhere"), row("score", "delta", 50)});
  // The value is 2 to the 31st, too large for a signed 32-bit int, hence the double. The bit must
  // still match, so that the jump into the circle brings 127.
  const auto torment = list({table({{"op", "if_status2"}, {"status", 2147483648.0}, {"target", "circle"}})});  // the topmost bit
  const AiPack pack(table(
      {{"table", list({"circle", "gone", "torment"})}, {"scripts", table({{"circle", circle}, {"gone", gone}, {"torment", torment}})}}));
  EXPECT_EQ(pack.faults, std::vector<std::string>{"gone looks for nowhere"});
  fixture.at(0).expTormented = true;
  for (const auto& [bit, score] : {std::pair{0, 127}, {1, 93}, {2, 127}}) {
    std::array<int, 4> scores{100, 100, 100, 100}, rolls = scores;
    AiRun{pack, *fixture.st, adapter, *fixture.st->at(1), *fixture.st->at(0), scores, rolls, 1}.run(pack.scriptForFlag(bit));
    // The last argument of AiRun is the move's slot counted from one, so only the first score may
    // change.
    EXPECT_EQ(scores, (std::array{score, 100, 100, 100}));
  }
  EXPECT_EQ(AiPack(Value("nonsense")).faults.size(), 1u);

  const Ref<Table> whole = fixture.game->cache.loadDataTable(fixture.game->cache.paths.CACHE_ROOT + std::string(AiPack::FILE));
  for (uint64_t seed = 1; seed <= 150; ++seed) {
    SeededRandom dice(seed);
    // Each seed damages a fresh deep copy. Without it the damage would pile up from round to
    // round, and a failing seed could not be repeated alone.
    const Ref<Table> file = deepCopy(Value(whole)).table();
    for (int left = 20; left; --left) tests::spoil(*file, dice);
    const AiPack damaged(file);
    for (int bit = 0; bit < AiPack::BITS; ++bit) {
      std::array<int, 4> scores{100, 100, 100, 100}, rolls = scores;
      AiRun{damaged, *fixture.st, adapter, *fixture.st->at(1), *fixture.st->at(0), scores, rolls, 1}.run(damaged.scriptForFlag(bit));
      // Damaged scripts may score as they like; what counts is that each run ends and keeps to the
      // upper limit.
      EXPECT_LE(scores[0], 127);
    }
  }
}

TEST(BattleAi, WhoeverIsInTroubleIsCalledBack) {
  BattleFixture fixture("brakken");
  Adapter adapter(*fixture.st);
  base::ScriptedRandom chance;
  fixture.st->rng = &chance;
  Gen3Battler& foe = fixture.at(1);
  auto bench = [&](int slot, int ability) {
    auto dez = foe.dez->copy();
    dez->ability = ability;
    fixture.st->foeParty->set(slot, dez);
    return dez;
  };
  foe.ability = fixture.at(0).ability = NO_ABILITY;
  EXPECT_FALSE(aiSwitch(adapter, 1)) << "he is alone";
  bench(2, NO_ABILITY);
  bench(3, FLASH_FIRE);
  // Searches upwards for the first Fire move with power. The game's data must hold one, or the
  // search does not end.
  int flame = 1;
  while (!fixture.moves.find(flame) || fixture.move(flame).type != Type::FIRE || !fixture.move(flame).power) ++flame;
  foe.expLastLandedMove = flame;
  foe.expLastHitById = 0;
  // The Flash Fire holder in slot 3 is a good answer to the Fire move, but going is left to
  // chance: a 0 keeps the foe in, a 1 brings slot 3.
  chance.add({0});
  EXPECT_FALSE(aiSwitch(adapter, 1));
  chance.add({1});
  EXPECT_EQ(aiSwitch(adapter, 1), 3);
  // No number is queued for this call: Shadow Tag must rule out the switch before anything is
  // drawn.
  fixture.at(0).ability = SHADOW_TAG;
  EXPECT_FALSE(aiSwitch(adapter, 1));
  fixture.at(0).ability = NO_ABILITY;
  EXPECT_TRUE(aiMaySend(*fixture.st, 1, 2));
  for (int slot : {0, 1, 7}) EXPECT_FALSE(aiMaySend(*fixture.st, 1, slot));

  // A mod's decision is followed if it is possible.
  Value wish;
  // The hook holds wish by reference, so the decision assigned after wrapping is the one it
  // returns. It never calls Next, and the AI's own choice is not asked for.
  fixture.runtime.wrap(
      events::Hook::BattleEnemySwitchOrItem, [&](events::Next, base::Args) { return base::Results(wish); }, "mod");
  wish = table({{"kind", "switch"}, {"index", 2}});
  const auto action = aiChooseAction(adapter, 1);
  EXPECT_TRUE(action->kind == "switch" && action->slot == 2 && fixture.st->dezToSwitchInto[1] == 2);
  EXPECT_EQ(chance.left(), 0u);
}
