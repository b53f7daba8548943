/*
 * Imports a small made-up cartridge image by a manifest and checks the files that come out. The
 * files live in memory, where a test can make a write or a move fail and look at the state in
 * between; one test uses a real folder, for links. A job is started and then updated until it is
 * no longer busy, and it answers once with an edition or a message. The rule behind most tests is
 * that an import either replaces the cache as a whole or leaves the earlier one as it was.
 */
#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>

#include "base/digests.hpp"
#include "base/json.hpp"
#include "base/random.hpp"
#include "base/save_serializer.hpp"
#include "host/image_data.hpp"
#include "import/importer.hpp"
#include "practice/memory_files.hpp"

namespace import {
namespace {

// An image of 0x200 bytes with one table of each form.
std::string image() {
  // The places here are those that TABLES names in decimal: 16, 32, 48, 80 and 128. Whoever moves
  // a piece must change both, and also the place called "moves" in manifestWith().
  std::string bytes(0x200, '\0');
  auto put = [&](size_t at, std::initializer_list<int> values) {
    for (int value : values) bytes[at++] = static_cast<char>(value);
  };
  put(0x10, {0, 35, 95, 35, 0x21, 1, 50, 100, 0x10, 0x84});                 // two records of 5 bytes
  put(0x20, {'A', 'B', 0, 'B', 1, 2, 0});                                   // two texts with an end
  put(0x30, {0x40, 0x00, 0x45, 0x00});                                      // two pointers
  put(0x40, {7, 1, 9, 2, 0, 12, 1, 0});                                     // lists up to a stop byte
  put(0x50, {0x81, 0x01, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0xFF, 0xFF});  // a tile
  std::string data = "return {1, a = 2}";
  bytes.replace(0x80, data.size(), data);
  return bytes;
}

// Rows with the same file add to one table: three make moves.tdat, two make all.tdat. "keys" names
// a list of the manifest, whose two moves also say how many records there are. A place is either a
// number or a name that the revision explains.
constexpr const char* TABLES = R"([
  { "file": "data/generated/moves.tdat", "read": "records", "at": "moves", "keys": "move", "size": 5,
    "fields": [["type", 0, "u8", "type"], ["power", 1, "u8"], ["stats.acc", 2, "s8"], ["high", 4, "b4-7"], ["word", 3, "u16"]] },
  { "file": "data/generated/moves.tdat", "read": "texts", "at": 32, "keys": "move", "into": "*.name", "chars": "plain", "end": 0 },
  { "file": "data/generated/moves.tdat", "read": "records", "at": 48, "keys": "move", "into": "*.learn", "pointers": "near", "stop": 0,
    "size": 2, "fields": [["level", 0, "u8"], ["move", 1, "u8"]] },
  { "file": "data/generated/all.tdat", "read": "data", "at": 128, "size": 17 },
  { "file": "data/generated/all.tdat", "read": "value", "into": "zero", "value": { "#0": ["x"] } },
  { "file": "assets/generated/t.png", "read": "tiles", "at": 80, "count": 1 },
  { "file": "data/generated/raw.bin", "read": "bytes", "parts": [[16, 2], [32, 1]] }
])";

// The digest and the size are taken from the image given, so it is recognized whatever its
// content. `tables` goes in as it is and has to be JSON by itself. The character 258 stands for
// the two bytes 1 and 2, as 1 × 256 + 2 = 258.
std::string manifestWith(const std::string& image, const std::string& tables) {
  return R"({"format": 1, "edition": "tobrin", "revisions": [{"label": "Practice 1", "sha1": ")" + sha1(image) + R"(", "size": )" +
         std::to_string(image.size()) + R"(, "at": {"moves": 16}}], "lists": {"move": ["TACKLE", "SING"], "type": ["PLAIN", "LEAF"]},
         "chars": {"plain": {"65": "A", "66": "B", "258": "é"}}, "codes": {"maker": "01"}, "tables": )" +
         tables + "}";
}

struct SlowClock final : host::Clock {  // each update gets no further than one row
  double time = 0;
  // Each look at the clock costs a second, so any slice of time is used up at once. This gives a
  // test many points at which it can stop an import.
  double now() override { return time += 1; }
  void sleep(double) override {}
  int64_t wall() override { return 0; }
  double processor() override { return time; }
};

// A player's files with one image and its manifest, and what the last import answered. The files
// stay from one run to the next, so a second run() meets the cache that the first one left.
struct Imported {
  MemoryFiles files;
  core::GameVersion versions;
  SlowClock clock;
  std::string edition, message;
  int calls = 0;
  std::function<void()> killed;  // called with what would be on the disk if the program ended now

  explicit Imported(const std::string& tables = TABLES, const std::string& bytes = image()) {
    files.files["tools/rom_manifest.json"] = manifestWith(bytes, tables);
    files.files["roms/game.gb"] = bytes;
  }
  void run(int updates = 1000, const char* file = "roms/game.gb") {
    // A new importer for each run reads the manifest as it is now, with whatever the test has
    // changed in it.
    Importer importer(files, versions, clock);
    auto job = importer.newImportJob([&](const std::string& e, const std::string& m) {
      ++calls;
      edition = e;
      message = m;
    });
    job->start(file);
    // Ends early if `updates` runs out; the unfinished job is then destroyed on return, which
    // counts as cancelling.
    for (int i = 0; i < updates && job->busy; ++i) job->update();
    // Called while the job still exists, so before it can clean up after itself, just as in a
    // program that is killed.
    if (killed) killed();
  }
  Ref<Table> table(const char* name) {
    SaveSerializer::Limits limits;
    // A file that is missing is read as empty, and looking it up adds an empty entry to the map.
    // Bytes that cannot be decoded give a null table.
    return SaveSerializer::decode(files.files["tobrin/data/generated/" + std::string(name) + ".tdat"], limits).value_or(nullptr);
  }
};

}  // namespace

TEST(Import, WritesWhatTheManifestDescribes) {
  Imported run;
  run.run();
  ASSERT_EQ(run.message, "");
  EXPECT_EQ(run.edition, "tobrin");
  EXPECT_EQ(run.calls, 1);
  Value moves = run.table("moves");
  EXPECT_EQ(moves["TACKLE"]["type"], "PLAIN");
  EXPECT_EQ(moves["SING"]["power"], 50);
  EXPECT_EQ(moves["SING"]["stats"]["acc"], 100);
  // The last byte of the record is 0x84, and its upper four bits are 8.
  EXPECT_EQ(moves["SING"]["high"], 8);
  // The low byte comes first: 35 is 0x23, followed by 0x21.
  EXPECT_EQ(moves["TACKLE"]["word"], 0x2123);
  EXPECT_EQ(moves["TACKLE"]["name"], "AB");
  EXPECT_EQ(moves["SING"]["name"], "Bé");
  // The pointer 0x0040 leads to the pairs (7, 1) and (9, 2) and the stop byte 0. The other one,
  // 0x0045, begins right behind that and finds a single pair.
  EXPECT_EQ(moves["TACKLE"]["learn"][2]["level"], 9);
  EXPECT_EQ(moves["SING"]["learn"].table()->length(), 1u);
  Value all = run.table("all");
  EXPECT_EQ(all[1], 1);
  EXPECT_EQ(all["zero"][0][1], "x");
  // Two bytes from 16 and one from 32, joined without anything between: 0, 35 and "A".
  EXPECT_EQ(run.files.files["tobrin/data/generated/raw.bin"], std::string("\0#A", 3));
  auto picture = host::ImageData::decode(run.files.files["tobrin/assets/generated/t.png"]);
  ASSERT_TRUE(picture);
  // A row of a tile has two bytes, the first with the low bits. In 0x81 and 0x01 the leftmost
  // pixel has only the low bit, which gives 1, a light grey, and the rightmost has both, which
  // gives 3, black. The last row is black throughout.
  EXPECT_EQ(picture->at(0, 0), (host::Pixel{170, 170, 170, 255}));
  EXPECT_EQ(picture->at(7, 0), (host::Pixel{0, 0, 0, 255}));
  EXPECT_EQ(picture->at(3, 7), (host::Pixel{0, 0, 0, 255}));

  // With the versions emptied, all that this importer knows must come from the files.
  Importer importer(run.files, run.versions = {}, run.clock);
  EXPECT_TRUE(importer.cacheReady("tobrin"));
  EXPECT_EQ(importer.cacheInfo("tobrin")->revision, "Practice 1");
  EXPECT_EQ(importer.inbox()[0].edition, "tobrin");
  EXPECT_EQ(importer.manifests().code("maker"), "01");
  EXPECT_TRUE(importer.cache().mount("tobrin"));
  EXPECT_TRUE(importer.cache().readActive("data/generated/raw.bin"));
  EXPECT_FALSE(importer.cache().readAt("tobrin/../options.tdat"));
  EXPECT_FALSE(importer.cache().write("save/x", ""));
  run.files.files["tools/rom_manifest.json"] += " ";  // another manifest: import again
  EXPECT_FALSE(Importer(run.files, run.versions = {}, run.clock).cacheReady("tobrin"));
}

// A second import is cancelled, the program is killed, or the disk is full: the first cache stays until there is another.
TEST(Import, TheOldCacheStaysUntilTheNewOneIsWhole) {
  Imported run;
  run.run();
  // No import writes this file, so it tells the old cache from a new one with the same content.
  run.files.files["tobrin/data/generated/old.bin"] = "known by this";
  const auto old = run.files.files;
  auto replaced = [&](int updates = 1000) {
    run.files.files = old;
    run.edition.clear();
    run.run(updates);
    // Either there is an edition or the files are exactly the old ones. That excludes leftovers,
    // too: a cancelled or failed import must have removed its own by now.
    EXPECT_EQ(run.edition.empty(), run.files.files == old) << updates;
    return !run.edition.empty();
  };
  run.killed = [&] {
    auto left = run.files.files;
    // A killed program cannot tidy up, so files with ".new" in their path may be left. Everything
    // else must be untouched.
    std::erase_if(left, [](const auto& file) { return file.first.find(".new") != file.first.npos; });
    EXPECT_EQ(run.edition.empty(), left == old);
  };
  int needed = 0;
  while (!replaced(needed)) ASSERT_LT(++needed, 40);
  EXPECT_GT(needed, 5);
  // Lets the first write fail, then the second and so on, with the count set back each time. The
  // loop ends when the failure would come after the last write. The next line does the same with
  // moves.
  for (int at = 1; run.files.writes = 0, run.files.failAt = at, !replaced(); ++at) ASSERT_LT(at, 40);
  for (int at = 1; run.files.moves = 0, run.files.failMoveAt = at, !replaced(); ++at) ASSERT_LT(at, 40);
  EXPECT_FALSE(run.files.files.contains("tobrin/data/generated/old.bin"));

  // … or the program is killed while one replaces the other.
  std::vector<std::map<std::string, std::string>> moments;
  // From here on the files are recorded as they are at the steps of the replacement, and each
  // record is then treated as the disk after a crash.
  run.files.moments = &moments;
  run.files.failMoveAt = -1;
  ASSERT_TRUE(replaced());
  run.files.moments = nullptr;
  EXPECT_EQ(moments.size(), 6u);
  for (const auto& moment : moments) {
    run.files.files = moment;
    // The folders are those of the finished import and do not belong to the moment put back.
    run.files.folders.clear();
    // Creating the importer is what repairs the cache. Whichever step was interrupted, the old
    // cache must be back afterwards, with old.bin in it.
    EXPECT_TRUE(Importer(run.files, run.versions = {}, run.clock).cacheReady("tobrin"));
    std::erase_if(run.files.files, [](const auto& file) { return file.first.find(".new") != file.first.npos; });
    EXPECT_EQ(run.files.files, old);
  }
}

// The player replaced folders of the cache by links to pictures of his own: the next import removes the links, and nothing else.
TEST(Import, WhatALinkLeadsToStays) {
  // mkdtemp writes the name it chose into this string, so it cannot be const.
  std::string pattern = (std::filesystem::temp_directory_path() / "tarnwick-import-XXXXXX").string();
  const std::string root = mkdtemp(pattern.data()), generated = root + "/save/tobrin/assets/generated";
  for (const std::string& folder : {root + "/mine", root + "/save/tools", generated}) host::NativeFiles::createFolder(folder);
  host::NativeFiles::write(root + "/mine/cat.png", "a cat");
  // There are two kinds of link: this one lies inside a generated folder, and the one below takes
  // the place of such a folder itself.
  std::filesystem::create_directory_symlink(root + "/mine", generated + "/cats");
  host::NativeFiles::createFolder(root + "/save/tobrin/data");
  std::filesystem::create_directory_symlink(root + "/mine", root + "/save/tobrin/data/generated");
  host::NativeFiles::write(root + "/save/tools/rom_manifest.json", manifestWith(image(), TABLES));
  host::NativeFiles::write(root + "/save/game.gb", image());
  {
    // The block closes the files before the folder is looked at and removed.
    const auto files = host::openFiles({.saveFolder = root + "/save"}).value();
    core::GameVersion versions;
    host::ScriptedClock clock;
    Importer importer(*files, versions, clock);
    auto job = importer.newImportJob([](const std::string& edition, const std::string&) { EXPECT_EQ(edition, "tobrin"); });
    job->start("game.gb");
    while (job->busy) job->update();
  }
  EXPECT_FALSE(host::NativeFiles::info(generated + "/cats"));
  EXPECT_TRUE(host::NativeFiles::info(root + "/mine/cat.png"));
  host::NativeFiles::removeTree(root);
}

TEST(Import, AFailedWriteRemovesWhatWasWritten) {
  for (int failAt = 1; failAt <= 5; ++failAt) {
    Imported run;
    run.files.failAt = failAt;
    run.run();
    EXPECT_TRUE(run.message.starts_with("Could not write ") && run.message.ends_with("disk full")) << run.message;
    // Not even the files written before the failure may stay.
    EXPECT_EQ(run.files.list("tobrin").size(), 0u);
    // The count of writes is not set back, so the failing one is already past and the same files
    // now take the import.
    run.run();
    EXPECT_EQ(run.edition, "tobrin");
  }
}

TEST(Import, RefusesBadImagesAndManifestsAndKeepsTheOldCache) {
  auto row = [](const std::string& rest) { return R"([{"file": "data/generated/a.tdat", )" + rest + "}]"; };
  // The image has 512 bytes, so 20 from 500 on reach beyond it, and so do 60000 pointers. A null
  // reason marks the row that must work: the text at 16 begins with its end byte and is empty,
  // while the one at 17 meets 35, which has no character.
  const std::pair<std::string, const char*> cases[] = {
      {row(R"("read": "packed")"), "needs reader packed"},
      {R"([{"file": "data/generated/../../x", "read": "value", "value": {}}])", "not a place for generated files"},
      {R"([{"file": "options.tdat", "read": "value", "value": {}}])", "not a place for generated files"},
      {row(R"("read": "data", "at": 500, "size": 20)"), "lies outside of the image"},
      {row(R"("read": "data", "at": 16, "size": 20)"), "parse error"},
      {row(R"("read": "data", "at": "nowhere", "size": 20)"), "no place named"},
      {row(R"("read": "records", "at": 0, "count": 65536, "size": 1, "fields": [["a", 0, "u8"]])"), "lies outside of the image"},
      {row(R"("read": "records", "at": 0, "count": 60000, "size": 1, "pointers": "near", "bank": 1, "stop": 300, "fields": [["a", 0, "u8"]])"),
       "lies outside of the image"},
      {row(R"("read": "records", "at": 0, "count": 1, "size": 1, "fields": [["a", 4, "u8"]])"), "outside of its record"},
      {row(R"("read": "records", "at": 0, "count": 1, "size": 1, "fields": [["a", 0, "b9"]])"), "unknown field type"},
      {row(R"("read": "texts", "at": 16, "count": 1, "chars": "plain", "end": 0)"), nullptr},
      {row(R"("read": "texts", "at": 17, "count": 1, "chars": "plain", "end": 0)"), "no character for byte 35"},
      {row(R"("read": "value", "value": 5)"), "a file must hold a table"},
  };
  for (const auto& [tables, reason] : cases) {
    Imported run(tables);
    // Stands for an earlier cache; a refused import must not touch it.
    run.files.files["tobrin/cache.tdat"] = "old";
    run.run();
    if (!reason) {
      EXPECT_EQ(run.message, "");
      continue;
    }
    EXPECT_NE(run.message.find(reason), std::string::npos) << tables << "\n" << run.message;
    EXPECT_EQ(run.files.files["tobrin/cache.tdat"], "old");
  }
  std::string large = image();
  large.resize(2 << 20);  // lists without a stop byte, whose records are empty
  // The rest of the 2 MiB is zeros and 212 appears nowhere, so a list would run on for long, and
  // 60000 of them would fill the memory. Checking the places alone does not help, so there has to
  // be a limit on the amount of data.
  Imported endless(row(R"("read": "records", "at": 256, "count": 60000, "size": 1, "pointers": "near", "stop": 212, "fields": [])"), large);
  endless.run();
  EXPECT_NE(endless.message.find("more data than any cartridge holds"), std::string::npos) << endless.message;
  Imported wide(row(R"("read": "code", "keys": {"a": 256}, "ops": {"0": ["b", 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1]})"), large);
  wide.run();
  EXPECT_NE(wide.message.find("more data than any cartridge holds"), std::string::npos) << wide.message;

  Imported run;
  run.files.files["roms/other.gb"] = "x";
  run.files.files["roms/empty.gb"] = "";
  // The digest is in the message so that a player can tell which image he has. For files that
  // cannot be read the message gives the name without its folders, and an empty file counts as one
  // of these.
  run.run(10, "roms/other.gb");
  EXPECT_EQ(run.message, "This cartridge image is not supported. (SHA-1 " + sha1("x") + ")");
  run.run(10, "roms/empty.gb");
  EXPECT_EQ(run.message, "Could not read empty.gb.");
  run.run(10, "/no/such/file.gb");
  EXPECT_EQ(run.message, "Could not read file.gb.");
}

// Any damage to a manifest ends in an import or a message, never in a crash or unbounded memory.
TEST(Import, SurvivesDamagedManifests) {
  // A fixed seed repeats the same damage on each run, so a failure can be found again.
  SeededRandom random(5);
  std::string bytes = image(), good = manifestWith(bytes, TABLES);
  for (int round = 0; round < 400; ++round) {
    Imported run;
    std::string& text = run.files.files["tools/rom_manifest.json"];
    for (int changes = random.draw(1, 3); changes > 0; --changes) {
      // Damage starts only at the lists. The digest and the size before them stay right, so the
      // image is recognized and the damaged tables are really used.
      size_t at = random.draw(int(good.find("lists")), int(text.size()) - 1);
      if (random.draw(0, 1))
        text[at] = "0123456789\"{}[],-"[random.draw(0, 16)];
      else
        text.erase(at, 1);
    }
    run.run();
    // Whether it worked or not, the job must answer exactly once, and within the updates that
    // run() allows.
    EXPECT_EQ(run.calls, 1);
  }
}

TEST(Import, OneDigestBelongsToOneEdition) {
  Imported run;
  std::string copy = run.files.files["tools/rom_manifest.json"];
  // The same digest is now claimed by two editions. The one in the main manifest keeps it, and the
  // other gets no revision at all.
  copy.replace(copy.find("tobrin"), 6, "semmet");
  run.files.files["tools/rom_manifest_semmet.json"] = copy;
  // A manifest that cannot be parsed must not keep the others from being used.
  run.files.files["tools/rom_manifest_vessik.json"] = "{";
  Importer importer(run.files, run.versions, run.clock);
  EXPECT_TRUE(run.versions.revisions("semmet").empty());
  EXPECT_EQ(importer.inbox()[0].edition, "tobrin");
}

}  // namespace import
