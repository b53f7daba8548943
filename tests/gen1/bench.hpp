// A generation-1 game on a few rows of data, for tests of single modules.
#pragma once

#include "base/save_serializer.hpp"
#include "gen1/session/game.hpp"
#include "tests_support.hpp"

namespace tests {

struct BenchGame final : gen1::Game {
  using Game::Game;
  base::Result<> disk = base::fail("there is no disk");  // the result of `writeSave`
  int saved = 0;
  base::Result<> writeSave() override {
    if (disk) ++saved;
    return disk;
  }
};

struct Gen1Bench : Bench {
  base::Ref<gen1::Game> game;  // a `BenchGame`, unless a test puts its own there

  explicit Gen1Bench(const char* rows) {
    game = base::make<BenchGame>(services());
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
