// Generation-3 games for tests of its rooms: one without any data, and one on an imported practice cartridge.
#pragma once

#include "gen3/session/dataset.hpp"
#include "gen3/session/game.hpp"
#include "import/importer.hpp"
#include "practice/imported.hpp"
#include "tests_support.hpp"

namespace tests {

struct Gen3Bench : Bench {
  base::Ref<gen3::Game> game;

  explicit Gen3Bench(std::string_view edition = "brakken") {
    versions.set(edition);
    game = base::make<gen3::Game>(services());
    game->session = base::make<gen3::Gen3Session>();
    game->session->version = edition;
    game->session->openStore();
  }
};

// The members depend on each other in this order: the importer reads from files, and the game is
// given the importer. Being last, the game is also destroyed first.
struct PracticeGame : Bench {
  import::MemoryFiles files;
  import::Importer importer{files, versions, clock};
  base::Ref<gen3::Game> game;

  explicit PracticeGame(const std::string& edition) : files(practice::importedFiles(edition)) {
    versions.set(edition);
    game = base::make<gen3::Game>(services(), &importer);
    game->session = base::make<gen3::Gen3Session>();
    game->session->version = edition;
    game->session->openStore();
  }
  // Not part of the constructor, so that a test can change or remove files before the game reads
  // them.
  void hydrate() { gen3::Dataset::hydrate(*game); }
  // Throws for an unknown id, so a test fails with the map's name instead of following a null
  // pointer.
  gen3::MapDef& map(std::string_view id) {
    auto* map = game->data->get("maps")[id].as<gen3::MapDef>();
    if (!map) throw std::runtime_error("no map " + std::string(id));
    return *map;
  }
};

}  // namespace tests
