// The battle of a running edition, and all that it is lent.
#pragma once

#include "base/logger.hpp"
#include "gen3/battle/ai.hpp"
#include "gen3/battle/battle.hpp"
#include "gen3/battle/quiet_presentation.hpp"

namespace gen3 {

struct EditionTexts final : BattleTexts {
  explicit EditionTexts(Game& game) : game(game) {}
  std::string get(std::string_view id, const Gen3BattleState&, const BattleTextFill&) override { return game.texts.plain(id); }
  Game& game;
};

struct EditionBattle {
  explicit EditionBattle(Game& game)
      : minds(mindsOf(game)),
        texts(game),
        names(game),
        local(game.rng.main),
        env{.creatures = *game.kivvet,
            .moves = moves,
            .texts = texts,
            .mods = game.runtime,
            .local = local,
            .cosmetic = game.cosmetic(),
            .profile = BattleProfile::of(game.profile().id),
            .items = game.itemsData,
            .minds = minds ? &*minds : nullptr,
            .names = &names,
            .registries = game.data.get()},
        quiet(game),
        battle(game, env, quiet.faces()) {}

  static std::optional<AiPack> mindsOf(Game& game) {
    const Ref<Table> file = game.cache.loadDataTable(game.cache.paths.CACHE_ROOT + std::string(AiPack::FILE));
    if (!file) return {};
    AiPack pack(file);
    for (const std::string& fault : pack.faults) Logger::warn("[game3/battle] trainers' scripts: %s", fault);
    return pack;
  }

  std::optional<AiPack> minds;  // none: the cartridge has no scripts for trainers
  MoveTable moves;
  EditionTexts texts;
  Gen3Compat names;
  LocalRandom local;
  BattleEnv env;
  QuietPresentation quiet;
  Battle battle;
};

}  // namespace gen3
