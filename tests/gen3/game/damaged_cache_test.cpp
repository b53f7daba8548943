// A cache with a missing or damaged file costs only what that file held, and gives a clear line in the log.
#include <gmock/gmock.h>

#include "base/guard.hpp"
#include "base/logger.hpp"
#include "gen3/field/field.hpp"
#include "gen3/field/map.hpp"
#include "gen3/game/owner_fixture.hpp"

namespace gen3 {
namespace {

// The imported tree with one bad file. It notes which files were read.
struct FaultyFiles final : import::MemoryFiles {
  enum Fault { Missing, Half, Noise };
  static constexpr const char* NAMES[] = {"missing", "half", "noise"};
  // The path that the fault applies to; all others are read as they are.
  std::string bad;
  Fault fault = Missing;
  std::set<std::string> asked;

  // Notes the path before any fault, so that even a missing file counts as asked for. Half cuts
  // the bytes in the middle; Noise keeps the length and replaces each byte. For these two the file
  // must exist in files.
  Result<std::string> read(const std::string& path) override {
    asked.insert(path);
    if (path != bad) return MemoryFiles::read(path);
    if (fault == Missing) return fail("no file");
    std::string bytes = files.at(path);
    if (fault == Half) bytes.resize(bytes.size() / 2);
    // A new source with a fixed seed for each read, so that reading the file twice gives the same
    // noise.
    SeededRandom chance{5};
    for (size_t i = 0; fault == Noise && i < bytes.size(); ++i) bytes[i] = char(chance.draw(0, 255));
    return bytes;
  }
  std::optional<host::FileInfo> info(const std::string& path) override {
    // Only a missing file is denied here. A damaged one still seems to be there, and the fault
    // shows when it is read.
    if (path == bad && fault == Missing) return {};
    return MemoryFiles::info(path);
  }
};

}  // namespace

// Runs the game on a tree with one bad file and gathers what the log says about it. run sets the
// fault, builds a new game and plays through it, and expectClear then judges the complaints, the
// notice and the refusal that this run left.
struct DamagedCache : OwnerTest, testing::WithParamInterface<const char*> {
  FaultyFiles tree;
  std::vector<std::string> complaints;  // of the last run
  std::string refused;                  // why the game did not start

  void start() {
    // The old game is let go before the reader it was made with is replaced.
    game = nullptr;
    versions.set(GetParam());
    reader = std::make_unique<import::Importer>(tree, versions, clock);
    core::Services lent{runtime, versions, version, cache, persistence, caches, clock, luck, pacing, *input};
    // Made in the first run and kept for the later ones. It is built from the other services,
    // which is why its own pointer is filled in only afterwards.
    if (!saves) saves = std::make_unique<save::SaveData>(lent);
    lent.saves = saves.get();
    lent.system = &system;
    lent.viewport = viewport.get();
    if (viewport) lent.display = &display;
    game = make<Owner>(lent, *reader);
    game->load({});
  }
  void play() {
    frames(2);
    game->draw();
    game->newGame({.action = BootAction::NewGame, .name = "ANA"});
    frames(20);
    // A fault may keep the new game from starting; expectClear then asks for a reason instead.
    if (!game->session) return;
    // The walk through all maps is made only when there is a screen to draw them on, as sheets are
    // needed there.
    if (viewport)
      for (const auto& [id, map] : *game->data->get("maps").table()) {
        Field::of(*game)->map->load(id.text(), {.x = 5, .y = 5});
        frames(1);
        game->draw();
      }
    for (const char* page : {"start_menu", "bag_menu", "party_menu", "kivdex", "region_map", "easy_chat"}) {
      game->screens.push(*game, page, table());
      frames(2);
      game->draw();
      // At most four presses, so a page that does not close cannot hold up the run.
      for (int i = 0; i < 4 && !game->stack->states.empty(); ++i) {
        press("b");
        frames(2);
      }
    }
  }
  void run(const std::string& file, FaultyFiles::Fault fault) {
    tree.bad = file;
    tree.fault = fault;
    tree.asked.clear();
    // Has to read exactly as the logger writes the line below, since it is searched for in the
    // history.
    const std::string mark = "[info] " + file + " " + FaultyFiles::NAMES[fault];
    Logger::info("%s %s", file, FaultyFiles::NAMES[fault]);
    // An error that is thrown on the way becomes text in refused and does not end the test.
    const auto ended = guard([&] {
      start();
      play();
    });
    refused = ended ? "" : ended.error();
    for (const std::string& line : Logger::history()) {
      // The history also holds earlier runs. Each time the mark comes up the list is emptied, so
      // only what follows the last one is left.
      if (line == mark) complaints.clear();
      if (!line.starts_with("[warn]") && !line.starts_with("[error]")) continue;
      // Complaints about audio count only if the bad file is itself an audio file, as the trees of
      // other runs may lack the songs.
      if (line.find("audio") == line.npos || file.find("audio") != file.npos) complaints.push_back(line);
    }
  }
  void expectClear(bool visible) {
    const std::string what = tree.bad + " " + FaultyFiles::NAMES[tree.fault];
    // One of three must hold: there is a game, there is a notice on the screen, or the start gave
    // an error.
    EXPECT_TRUE(game->session || !game->notice.empty() || !refused.empty()) << what << ": nobody learns why there is no game";
    if (game->session) {
      EXPECT_EQ(refused, "") << what;
    }
    if (visible) {
      // No complaint would hide the damage, and more than three would bury it.
      EXPECT_THAT(complaints, testing::SizeIs(testing::AllOf(testing::Ge(1u), testing::Le(3u)))) << what;
    }
  }
};
INSTANTIATE_TEST_SUITE_P(Third, DamagedCache, testing::Values("brakken", "torvane"));

TEST_P(DamagedCache, CostsOneTableAndOneLine) {
  const auto& whole = practice::importedFiles(GetParam()).files;
  auto silent = whole;  // songs take long to read, and only faults in them need them
  std::erase_if(silent, [](const auto& file) { return file.first.find("/audio/") != file.first.npos; });
  for (const auto& [path, bytes] : whole) {
    if (!path.ends_with(".tdat") || !path.starts_with(GetParam()) || path.ends_with("/cache.tdat")) continue;
    // A path that is not in silent is an audio table, and needs the full tree to be damaged at
    // all.
    tree.files = silent.contains(path) ? silent : whole;
    for (auto fault : {FaultyFiles::Missing, FaultyFiles::Half, FaultyFiles::Noise}) {
      run(path, fault);
      // A file that the game did not ask for in this run cannot have changed anything, so it is
      // not judged.
      if (tree.asked.contains(path)) expectClear(true);
    }
  }
}

// Of sheets of one kind two are enough: one reader reads them all. Each has one of the faults, by turns.
TEST_P(DamagedCache, CostsOneSheetAndOneLine) {
  open();
  const auto& imported = practice::importedFiles(GetParam()).files;  // files that the game itself writes there can be made anew
  tree.files = imported;
  std::erase_if(tree.files, [](const auto& file) { return file.first.find("/audio/") != file.first.npos; });
  // No file is bad here. The run only fills asked with the files that a sound game reads.
  run("", FaultyFiles::Missing);
  int turn = 0;
  std::map<std::string, int> kinds;
  // A copy, because each run in the loop clears asked and fills it anew.
  for (const std::string& path : std::set(tree.asked)) {
    if (path.ends_with(".tdat") || !path.starts_with(GetParam()) || !imported.contains(path)) continue;
    std::string kind = path;
    // Without their digits, numbered sheets of one sort get the same name. Under pairs only the
    // file name counts: pairs/3/mids_over.idx becomes /mids_over.idx. Under layouts everything
    // from that folder on is cut off.
    std::erase_if(kind, [](char c) { return c >= '0' && c <= '9'; });
    if (const size_t pair = kind.find("/pairs/"); pair != kind.npos) kind = kind.substr(kind.rfind('/'));
    if (const size_t layout = kind.find("/layouts/"); layout != kind.npos) kind.resize(layout);
    if (++kinds[kind] > 2) continue;
    // Missing, half, noise, and then missing again; paths that were skipped do not move the turn
    // on.
    run(path, FaultyFiles::Fault(turn++ % 3));
    // The game may do without a mids_over.idx, so its absence needs no complaint.
    const bool optional = path.ends_with("mids_over.idx") && tree.fault == FaultyFiles::Missing,
               film = path.find("/pairs/") != path.npos && path.ends_with(".rgba") && tree.fault == FaultyFiles::Half;
    expectClear(tree.fault != FaultyFiles::Noise && !optional && !film);  // other pixels, or a film with fewer frames, are no errors
  }
}

TEST_P(DamagedCache, PlaysOnWithoutSamplesOrWithWrongOnes) {
  // The whole tree with the songs, since without them the samples might not be read.
  tree.files = practice::importedFiles(GetParam()).files;
  const std::string samples = std::string(GetParam()) + "/data/generated/gba/audio/samples.bin";
  for (auto fault : {FaultyFiles::Missing, FaultyFiles::Half, FaultyFiles::Noise}) {
    run(samples, fault);
    EXPECT_TRUE(tree.asked.contains(samples));
    // Wrong samples only sound wrong, so noise needs no line in the log.
    expectClear(fault != FaultyFiles::Noise);
  }
}

}  // namespace gen3
