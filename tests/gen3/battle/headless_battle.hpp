// `HeadlessBattle`: whole battles without a screen, on a practice cartridge. Lines are given by their keys.
#pragma once

#include "gen3/battle/battle.hpp"
#include "gen3/battle/battle_fixture.hpp"
#include "gen3/battle/quiet_presentation.hpp"
#include "gen3/creatures/trainers.hpp"
#include "gen3/items/bag.hpp"

namespace tests {

// Runs whole battles by calling update in a loop, with a quiet presentation in place of a screen.
// The fixture hands its trainers and battle to the game by address, so it has to stay where it was
// built. A test makes creatures and actions with the helpers, gives them to fight, and then looks
// at the returned result, the log and ends.
struct HeadlessBattle : BattleFixture {
  explicit HeadlessBattle(std::string_view edition = "brakken") : BattleFixture(edition) {
    trainers.load();
    game->trainers = &trainers;
    game->battle = &battle;
    game->session->party = base::list();
    game->session->bag = gen3::Bag::make();
  }

  base::Ref<gen3::Creature> creature(int species, int level, std::initializer_list<int> known = {}) {
    auto given = base::table({{"species", species}, {"level", level}, {"personality", 0x1234}});
    const auto moves = kivvet.movesAtLevel(species, level);
    given->set("moves", moves.moves);
    given->set("pp", moves.pp);
    // A copy, since pp and maxPp would otherwise share one list, and spending PP would lower the
    // maximum too.
    given->set("maxPp", base::deepCopy(base::Value(moves.pp)));
    base::Ref<gen3::Creature> made = gen3::Creature::from(given, &kivvet);
    int slot = 0;
    for (int move : known) {
      made->moves->set(++slot, move);
      made->pp->set(slot, kivvet.movePp(move));
      made->maxPp->set(slot, kivvet.movePp(move));
    }
    // Without known moves the loop is skipped and the level's own moves stay. With {33}, slot is 1
    // here, and slots 2 to 4 are emptied.
    while (!known.size() ? false : slot < 4) {
      made->moves->set(++slot, 0);
      made->pp->set(slot, 0);
    }
    return made;
  }
  static base::Ref<base::Table> party(std::initializer_list<base::Ref<gen3::Creature>> members) {
    auto made = base::list();
    for (const auto& one : members) made->append(one);
    return made;
  }

  static base::Ref<gen3::BattleAction> does(std::string_view kind, std::optional<int> item = {}) {
    auto action = base::make<gen3::BattleAction>();
    action->kind = kind;
    action->itemId = item;
    return action;
  }
  static base::Ref<gen3::BattleAction> switchTo(int slot) {
    auto action = does("switch");
    action->slot = slot;
    return action;
  }

  // The player takes the actions of `plan`, one each turn, and then always uses the first move. → the result
  std::string fight(gen3::BattleStartOptions options, std::vector<base::Ref<gen3::BattleAction>> plan = {}) {
    options.headless = true;
    if (!options.onDone) options.onDone = [this](std::string_view result, gen3::Gen3BattleState&) { ends.emplace_back(result); };
    if (!options.facts.isTable()) options.facts = base::table();
    options.facts.table()->set("autoFight", false);
    // A battle that can't begin gives its error text in place of a result.
    if (const auto begun = battle.start(options); !begun) return begun.error();
    size_t next = 0;
    // The limit turns a battle that doesn't end into the answer "it goes on".
    for (int step = 0; battle.isActive() && step < 2000; ++step) {
      // The command has to be there before update runs. Plan entries are used up only in this
      // phase, so steps spent in other phases skip none.
      if (battle.phase() == gen3::BattlePhase::Command)
        quiet.faces().ui.pendingCommand = next < plan.size() ? plan[next++] : gen3::BattleAction::use(0, battle.state()->at(0)->move(1), 1);
      battle.update(0);
    }
    return battle.isActive() ? "it goes on" : std::string(battle.result());
  }
  const std::vector<std::string>& log() { return quiet.faces().ui.log; }
  int count(std::string_view line) { return int(std::ranges::count(log(), line)); }
  bool said(std::string_view line) { return std::ranges::find(log(), line) != log().end(); }

  gen3::Trainers trainers{*game};
  gen3::QuietPresentation quiet{*game};
  // Built after quiet, whose faces it takes; members are made in the order they are declared.
  gen3::Battle battle{*game, env, quiet.faces()};
  std::vector<std::string> ends;
};

}  // namespace tests
