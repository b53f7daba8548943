// A ring with the cartridge's own texts: a message with an empty slot is not said, so a test notices it.
#pragma once

#include "gen3/battle/ability_ids.hpp"
#include "gen3/battle/adapter.hpp"
#include "gen3/battle/battle_fixture.hpp"
#include "gen3/battle/types.hpp"

namespace tests {

struct BattleTextFixture : BattleFixture {
  explicit BattleTextFixture(std::string_view edition = "brakken") : BattleFixture(edition) {
    game->texts.load(game->cache.loadDataTable(game->cache.paths.CACHE_ROOT + "/text/rom_text.tdat"));
    st->env = &words;
    st->rng = &draws;
    for (int position : {0, 1}) plain(position);
  }
  // A plain battler: no ability, no item, type normal.
  gen3::Gen3Battler& plain(int position) {
    gen3::Gen3Battler& who = at(position);
    who.ability = gen3::NO_ABILITY;
    who.item = 0;
    who.type1 = gen3::Type::NORMAL;
    who.type2.reset();
    who.isFirstTurn = 0;
    return who;
  }
  gen3::Gen3Battler& with(int position, int ability) {
    at(position).ability = ability;
    return at(position);
  }
  // The keys of the lines since the last call, without their common beginning.
  std::string told() {
    std::string lines;
    for (; seen < adapter.events.size(); ++seen) {
      const gen3::BattleEvent& event = adapter.events[seen];
      if (event.kind != gen3::BattleEvent::Kind::Msg) continue;
      EXPECT_FALSE(event.text.empty() || event.text.find('{') != event.text.npos) << event.id << ": " << event.text;
      lines += (lines.empty() ? "" : " ") + event.id.substr(event.id.find('_') + 1);
    }
    return lines;
  }
  gen3::MoveUse use(int user, int target, int move) {
    return {.adapter = adapter, .st = *st, .user = &at(user), .target = &at(target), .move = this->move(move)};
  }

  gen3::BattleEnv words{.creatures = kivvet,
                        .moves = moves,
                        .texts = spoken,
                        .mods = game->runtime,
                        .local = local,
                        .cosmetic = game->cosmetic(),
                        .profile = gen3::BattleProfile::of(edition),
                        .items = &items,
                        .names = &names,
                        .registries = game->data.get()};
  base::ScriptedRandom draws;
  gen3::Adapter adapter{*st};
  size_t seen = 0;
};

}  // namespace tests
