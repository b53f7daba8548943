// Two creatures of a practice cartridge face each other, with all that the rules of a battle ask for. It is always the same cartridge,
// since each import takes seconds; the edition says which rules hold.
#pragma once

#include <gtest/gtest.h>

#include "gen3/battle/ai.hpp"
#include "gen3/session/bench.hpp"

namespace tests {

struct Ring : PracticeGame {
  explicit Ring(std::string_view edition) : PracticeGame("brakken"), edition(edition) {
    EXPECT_TRUE(kivvet.install(game->cache));
    moves.load(kivvet);
    minds = gen3::AiPack(game->cache.loadDataTable(game->cache.paths.CACHE_ROOT + std::string(gen3::AiPack::FILE)));
    st->env = &env, st->rng = &game->rng.main;
    for (int position : {0, 1}) {
      auto who = base::make<gen3::Gen3Battler>();
      who->id = position, who->side = gen3::sideOf(position);
      who->dez = base::make<gen3::Creature>();
      who->dez->species = who->species = 7, who->dez->level = 20, who->dez->maxHp = 50, who->dez->hp = 50;
      who->dez->moves = base::list({47, 33, 0, 0}), who->dez->pp = base::list({15, 35, 0, 0});  // one that sends to sleep, and a bump
      st->battlers[position] = who;
    }
  }

  std::string_view edition;
  gen3::Kivvet kivvet;
  gen3::MoveTable moves;
  gen3::AiPack minds;
  struct : gen3::BattleTexts {
    std::string get(std::string_view id, const gen3::Gen3BattleState&, const gen3::BattleTextFill&) override { return std::string(id); }
  } texts;
  gen3::LocalRandom local{game->rng.main};
  gen3::BattleEnv env{.creatures = kivvet,
                      .moves = moves,
                      .texts = texts,
                      .mods = game->runtime,
                      .local = local,
                      .cosmetic = game->cosmetic(),
                      .profile = gen3::BattleProfile::of(edition),
                      .minds = &minds};
  base::Ref<gen3::Gen3BattleState> st = base::make<gen3::Gen3BattleState>();
};

}  // namespace tests
