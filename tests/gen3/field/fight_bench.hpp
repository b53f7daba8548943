// A field with real battles, from the step into them to the step after, without a screen.
#pragma once

#include "gen3/battle/ai.hpp"
#include "gen3/battle/battle.hpp"
#include "gen3/battle/battle_text.hpp"
#include "gen3/battle/quiet_presentation.hpp"
#include "gen3/creatures/dex.hpp"
#include "gen3/creatures/trainers.hpp"
#include "gen3/field/battle_bridge.hpp"
#include "gen3/field/field_bench.hpp"

namespace gen3 {

struct FightBench : FieldBench {
  Trainers trainers{*game};
  Dex dex{{.versions = versions, .constants = game->constants, .running = &game->cache, .names = &kivvet}};
  AiPack minds{game->cache.loadDataTable(game->cache.paths.CACHE_ROOT + std::string(AiPack::FILE))};
  MoveTable moves;
  EditionTexts texts{*game};
  Gen3Compat names{*game};
  LocalRandom local{game->rng.main};
  BattleEnv env{.creatures = kivvet,
                .moves = moves,
                .texts = texts,
                .mods = game->runtime,
                .local = local,
                .cosmetic = game->cosmetic(),
                .profile = BattleProfile::of(game->version()),
                .items = &items,
                .minds = &minds,
                .names = &names,
                .registries = game->data.get()};
  QuietPresentation quiet{*game};
  Battle battle{*game, env, quiet.faces()};

  explicit FightBench(const std::string& edition) : FieldBench(edition) {
    trainers.load();
    game->trainers = &trainers;
    game->dex = &dex;
    game->battle = &battle;
  }
  ~FightBench() override {
    world = nullptr;
    game->battle = nullptr;
  }

  // Runs until the flashes have ended or the request was refused. → whether the battle runs
  bool arrive() {
    for (int i = 0; i < 100; ++i) chance.add({0});  // the flashes draw any number
    for (int i = 0; i < 300 && field().battles->isActive() && !battle.isActive(); ++i) step();
    return battle.isActive();
  }
};

}  // namespace gen3
