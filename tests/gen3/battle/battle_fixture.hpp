// `BattleFixture`: two creatures of a practice cartridge on the field, with all that battle rules need. It is always the same cartridge,
// since each import takes seconds; the edition says which rules hold.
#pragma once

#include <gtest/gtest.h>

#include "gen3/battle/ai.hpp"
#include "gen3/battle/battle_text.hpp"
#include "gen3/battle/positions.hpp"
#include "gen3/session/bench.hpp"

namespace tests {

constexpr int BUMP = 33;  // the plainest of all moves

struct BattleFixture : PracticeGame {
  explicit BattleFixture(std::string_view edition) : PracticeGame("brakken"), edition(edition) {
    if (!kivvet.install(game->cache) || !items.load(game->cache)) throw std::runtime_error("the practice cartridge can't be read");
    game->kivvet = &kivvet;
    game->itemsData = &items;
    moves.load(kivvet);
    minds = gen3::AiPack(game->cache.loadDataTable(game->cache.paths.CACHE_ROOT + std::string(gen3::AiPack::FILE)));
    st->env = &env;
    st->rng = &game->rng.main;
    st->session = game->session;
    for (int position : {0, 1}) enter(position, 7, 20, {47, 33});  // a move that puts to sleep, and a bump
  }

  // Puts a battler with full HP into a position, and into its side's party.
  gen3::Gen3Battler& enter(int position, int species, int level, std::initializer_list<int> known) {
    auto given = base::table({{"species", species}, {"level", level}, {"personality", 0x1234}});
    auto own = base::list(), pp = base::list();
    for (int move : known) {
      own->append(move);
      pp->append(kivvet.movePp(move));
    }
    while (own->length() < 4) {
      own->append(0);
      pp->append(0);
    }
    given->set("moves", own);
    given->set("pp", pp);
    given->set("maxPp", base::deepCopy(pp));
    const base::Ref<gen3::Creature> dez = gen3::Creature::from(given, &kivvet);
    base::Table& party = position % 2 ? *st->foeParty : *st->playerParty;
    const int slot = position < 2 ? 1 : 2;
    party.set(slot, dez);
    st->battlers[position] = gen3::makeBattler(*st, dez, position, slot);
    if (position > 1) st->isDouble = true;
    return *st->battlers[position];
  }
  gen3::Gen3Battler& at(int position) { return *st->at(position); }
  const gen3::MoveRow& move(int number) { return moves.get(number); }
  int moveWith(int effect) {  // a move of the practice cartridge with this effect
    for (int number = 1; number < 355; ++number)
      if (const gen3::MoveRow* row = moves.find(number); row && row->effect == effect) return number;
    throw std::runtime_error("no move has effect " + std::to_string(effect));
  }

  std::string_view edition;
  gen3::Kivvet kivvet;
  gen3::MoveTable moves;
  gen3::AiPack minds;
  gen3::ItemsData items{gen3::Profile::of("brakken")};
  struct : gen3::BattleTexts {
    std::string get(std::string_view id, const gen3::Gen3BattleState&, const gen3::BattleTextFill&) override { return std::string(id); }
  } texts;                           // keys in place of lines
  gen3::EditionTexts spoken{*game};  // `env.texts` is a reference: a test that needs real texts makes an env of its own
  gen3::LocalRandom local{game->rng.main};
  gen3::Gen3Compat names{*game};
  gen3::BattleEnv env{.creatures = kivvet,
                      .moves = moves,
                      .texts = texts,
                      .mods = game->runtime,
                      .local = local,
                      .cosmetic = game->cosmetic(),
                      .profile = gen3::BattleProfile::of(edition),
                      .items = &items,
                      .minds = &minds,
                      .names = &names};
  base::Ref<gen3::Gen3BattleState> st = base::make<gen3::Gen3BattleState>();
};

}  // namespace tests
