// `EditionBattle`: the battle of a running edition, with everything it depends on.
#pragma once

#include "base/logger.hpp"
#include "gen3/battle/ai.hpp"
#include "gen3/battle/battle.hpp"
#include "gen3/battle/battle_text.hpp"
#include "gen3/battle/held_enigma.hpp"
#include "gen3/creatures/trainers.hpp"
#include "gen3/game/screen_presentation.hpp"

namespace gen3 {

// Members are built in the order of their declaration, and that order matters: env points to minds
// and names and uses moves, texts and local, while battle needs env and the faces from screen.
// Because env points into this very object, a copied or moved one would still refer to the old
// members.
struct EditionBattle {
  explicit EditionBattle(Game& game)
      : minds(loadAiPack(game)),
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
            .enigma = berryOf(game),
            .registries = game.data.get(),
            .badges = [&game] { return badgesOf(game); },
            .mapSection = [&game] { return Kivvet::currentMapSec(game); }},
        screen(game),
        battle(game, env, screen.faces()) {
    const TrainerPartyPolicy* parties = env.profile.trainerParty;
    // The callback outlasts this object in game.trainers, so it captures the policy pointer and
    // the game, not `this`.
    if (game.trainers && parties)
      game.trainers->personalities = [parties, &game](const Value& who, std::string_view) {
        return parties->personalities(who, *game.kivvet);
      };
  }

  // Faults in the pack are only logged; the pack is used all the same.
  static std::optional<AiPack> loadAiPack(Game& game) {
    const Ref<Table> file = game.cache.loadDataTable(game.cache.paths.CACHE_ROOT + std::string(AiPack::FILE));
    if (!file) return {};
    AiPack pack(file);
    for (const std::string& fault : pack.faults) Logger::warn("[game3/battle] trainers' scripts: %s", fault);
    return pack;
  }

  // The game owns the berry. A further call replaces it, which ends the life of the one returned
  // before.
  static const Enigma* berryOf(Game& game) {
    game.small.enigma = std::make_unique<CardBerry>(game);
    return game.small.enigma.get();
  }

  // Badge n sets bit n - 1: badges 1 and 3 give 1 + 4 = 5. Without a session the result is 0.
  static int badgesOf(const Game& game) {
    int badges = 0;
    for (int badge = 1; game.session && badge <= 8; ++badge)
      if (game.flags.hasBadge(game.session->store, badge)) badges |= 1 << (badge - 1);
    return badges;
  }

  std::optional<AiPack> minds;  // none: the cartridge has no scripts for trainers
  MoveTable moves;
  EditionTexts texts;
  Gen3Compat names;
  LocalRandom local;
  BattleEnv env;
  ScreenPresentation screen;
  Battle battle;
};

}  // namespace gen3
