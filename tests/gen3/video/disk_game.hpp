// An edition whose files lie on the disk, where the asset worker finds them.
#pragma once

#include <filesystem>
#include <fstream>
#include <thread>

#include "core/session_lifecycle.hpp"
#include "gen3/session/game.hpp"
#include "gen3/video/asset_stream.hpp"
#include "import/importer.hpp"
#include "practice/imported.hpp"
#include "tests_support.hpp"

namespace gen3 {

// Writes an imported edition from memory into a temporary folder of its own, then builds a game
// and a stream that share one lifecycle. Tests start a preparation and call frames until it is
// ready; the destructor removes the folder.
struct DiskGame : tests::Bench {
  struct Files : import::MemoryFiles {
    // mkdtemp replaces the six X in place with a unique ending, so the path is usable only after
    // the constructor has called it.
    std::string folder = std::filesystem::temp_directory_path() / "tarnwick-streams-XXXXXX";
    std::string saveFolder() override { return folder; }
  } files;
  import::Importer importer{files, versions, clock};
  core::SessionLifecycle lifecycle;
  base::Ref<Game> game;
  std::unique_ptr<Stream> streams;

  DiskGame() {
    if (!mkdtemp(files.folder.data())) throw std::runtime_error("no folder");
    files.files = practice::importedFiles("brakken").files;
    for (const auto& [path, bytes] : files.files) {
      const std::filesystem::path place = files.folder + "/" + path;
      std::filesystem::create_directories(place.parent_path());
      std::ofstream(place, std::ios::binary) << bytes;
    }
    versions.set("brakken");
    core::Services lent = services();
    lent.lifecycle = &lifecycle;
    game = make<Game>(lent, &importer);
    streams = std::make_unique<Stream>(lent);
    game->streams = streams.get();
  }
  ~DiskGame() { std::filesystem::remove_all(files.folder); }
  void frames(const std::function<bool()>& ready) {
    // Asks before each frame and gives up after 5000. It does not report which happened, so
    // callers must check the result again.
    for (int i = 0; i < 5000 && !ready(); ++i) {
      streams->update();
      streams->frameComplete();
      std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
  }
};

}  // namespace gen3
