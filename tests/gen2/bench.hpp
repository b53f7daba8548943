// A generation-2 game on a few rows of data, for tests of single modules.
#pragma once

#include "base/save_serializer.hpp"
#include "gen2/session/game.hpp"
#include "tests_support.hpp"

namespace tests {

// The text is a table literal, and return is put in front of it here. Text that cannot be read
// throws, so a slip in the data stops the test with the reader's message.
inline base::Ref<base::Table> rows(std::string_view text) {
  base::SaveSerializer::Limits limits;
  limits.allowArray = true;
  auto tables = base::SaveSerializer::decode("return " + std::string(text), limits);
  if (!tables) throw std::runtime_error(tables.error());
  return *tables;
}

struct Gen2Bench : Bench {
  base::Ref<gen2::Game> game;

  explicit Gen2Bench(std::string_view data, std::string_view edition = "ostrel") {
    versions.set(edition);
    game = base::make<gen2::Game>(services());
    const base::Ref<base::Table> tables = rows(data);
    // A top-level name in the data becomes a table of the game under that name.
    for (const auto& [name, table] : *tables) game->data->set(name, table);
    game->save->child("player").set("name", "ANA");
    game->save->child("party");
  }
};

}  // namespace tests
