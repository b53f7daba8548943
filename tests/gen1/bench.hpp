// A generation-1 game on a few rows of data, for tests of its rooms.
#pragma once

#include "base/save_serializer.hpp"
#include "gen1/session/game.hpp"
#include "tests_support.hpp"

namespace tests {

struct Gen1Bench : Bench {
  base::Ref<gen1::Game> game;

  explicit Gen1Bench(const char* rows) {
    game = base::make<gen1::Game>(services());
    auto tables = base::SaveSerializer::decode(rows, [] {
      base::SaveSerializer::Limits limits;
      limits.allowArray = true;
      return limits;
    }());
    if (!tables) throw std::runtime_error(tables.error());
    for (const auto& [name, table] : **tables) game->data->set(name, table);
    game->save->child("player").set("name", "ANA");
    game->save->child("party");
  }
};

}  // namespace tests
