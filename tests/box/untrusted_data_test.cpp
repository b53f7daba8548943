// Saves, warehouses and journals with arbitrary contents: each may cause an error message, but no other damage.
#include "base/random.hpp"
#include "box/trainer_id_sync.hpp"
#include "gen3/items/bag.hpp"
#include "program.hpp"
#include "spoiled.hpp"

namespace box {
namespace {

using base::SeededRandom;

// Damages the decoded tree one to three times and encodes it again. The outcome is well-formed
// text with wrong contents, so it gets past the decoder and tests the checks behind it. The given
// file must decode.
std::string spoiled(const std::string& file, SeededRandom& dice) {
  const Ref<Table> tree = *SaveSerializer::decode(file);
  for (int left = dice.draw(1, 3); left; --left) tests::spoil(*tree, dice);
  return text(tree);
}

// The nicknames of all stored creatures.
std::multiset<std::string> everybody(Program& p) {
  // A multiset, so creatures of the same name are counted one by one. One whose nickname was
  // damaged counts as "?" instead of dropping out. Files that do not decode add nothing.
  std::multiset<std::string> found;
  auto meet = [&](const Value& dez) { found.insert(dez["nickname"].isText() ? std::string(dez["nickname"].text()) : "?"); };
  for (const std::string& path : {OLD, NEW})
    if (const auto save = SaveSerializer::decode(whole(p.disk, path)))
      for (const SavedCreatures::Row& row : SavedCreatures::candidates(*save, path == OLD ? 1 : 3)) meet(row.dez);
  const auto store = SaveSerializer::decode(whole(p.disk, STORE));
  for (int box = 1; store && box <= Store::BOXES; ++box)
    if (const Table* mons = (*store)->get("boxes")[box]["mons"].table())
      for (const auto& [slot, entry] : *mons) meet(entry["dez"]);
  return found;
}

// Lets the program plan a sorting and then carries out that plan; if the planning fails, its error
// is passed on. The sort key comes from the dice, so the same seed gives the same one.
Result<> organized(Program& p, const std::optional<BoxSource>& where, SeededRandom& dice) {
  const auto& sort = OrganizerConfig::SORTS[dice.draw(0, int(std::size(OrganizerConfig::SORTS)) - 1)];
  const auto agreed = p.box.previewOrganize(table({{"mode", "sort"}, {"sort", sort.key}, {"descending", true}}), where);
  return agreed ? p.box.applyOrganize(*agreed) : fail(agreed.error());
}
Result<> migrated(Program& p, const char* edition) {
  const auto agreed = p.box.previewMigration({{1, 1}, {1, 2}}, edition);
  return agreed ? p.box.migrate(*agreed) : fail(agreed.error());
}

using Step = Result<> (*)(Program& p, SeededRandom& dice);
// A failing test reports the step by its index in this list, counted from 0. Adding, removing or
// moving a step changes what a given seed does.
const Step STEPS[] = {
    [](Program& p, SeededRandom& d) { return p.box.deposit(source(OLD), {{.box = 1, .index = 1}}, 2, {.repair = d.draw(0, 1) > 0}); },
    [](Program& p, SeededRandom& d) { return p.box.deposit(source(NEW), {{.party = true, .index = 1}}, 2, {.repair = d.draw(0, 1) > 0}); },
    [](Program& p, SeededRandom& d) {
      // Box 1 is where the two deposits in lived put their creatures, and so most steps work on
      // its first two slots.
      return p.box.withdraw(source(OLD), {{1, d.draw(1, 2)}}, 3, {.repair = d.draw(0, 1) > 0});
    },
    [](Program& p, SeededRandom& d) {
      return p.box.withdraw(source(NEW), {{1, d.draw(1, 2)}}, 1, {.repair = d.draw(0, 1) > 0});
    },
    [](Program& p, SeededRandom&) { return p.box.movePC(source(OLD), {{.box = 1, .index = 1}}, {.party = true}); },
    [](Program& p, SeededRandom&) { return p.box.movePC(source(NEW), {{.party = true, .index = 1}}, {.box = 2, .index = 3}); },
    [](Program& p, SeededRandom&) { return p.box.deployPreset(source(OLD), 1); },
    [](Program& p, SeededRandom&) { return p.box.depositItem(source(OLD), "POTION", 1); },
    [](Program& p, SeededRandom&) { return p.box.withdrawItem(source(NEW), "POTION", 1); },
    [](Program& p, SeededRandom&) {
      return p.box.give({1, 2}, "POTION");
    },
    [](Program& p, SeededRandom&) {
      return p.box.takeHeld({1, 2});
    },
    [](Program& p, SeededRandom& d) { return organized(p, {}, d); },
    [](Program& p, SeededRandom& d) { return organized(p, source(OLD), d); },
    [](Program& p, SeededRandom& d) { return organized(p, source(NEW), d); },
    [](Program& p, SeededRandom&) { return migrated(p, "torvane"); },
    [](Program& p, SeededRandom&) { return migrated(p, "tobrin"); },
    [](Program& p, SeededRandom&) {
      return p.box.restoreOriginal({1, 1}, 1);
    },
    [](Program& p, SeededRandom&) {
      return p.box.mark({{1, 1}, {1, 2}}, 3, "dear");
    },
    [](Program& p, SeededRandom&) { return p.box.arrange(1, "level"); },
    [](Program& p, SeededRandom&) {
      // The results are dropped: the searches only have to get through damaged contents. The
      // progress query then decides whether the step counts as done.
      for (const char* query : {"type:fire level>=5", "shiny", "mark:heart -rex"}) Search::find(p.box.state(), query, "species");
      return p.box.giftProgress(source(NEW)) ? Result<>() : fail("");
    },
    [](Program& p, SeededRandom&) {
      TrainerIdSync sync(p.needs, "tobrin", "slot1");
      // It only matters that the sync comes to an end. Its error is not passed on, so this step
      // counts as done either way.
      while (!sync.step()) {
      }
      return Result<>();
    }};

// Each round of the tests below starts from these files, so each action here must succeed.
// Otherwise the rounds would damage a poorer warehouse and reach fewer checks.
Disk lived() {  // ANA and a creature of generation 3 are in the warehouse, and most of its features were used
  Program p(shelf());
  auto save = SaveSerializer::decode(p.disk.files[NEW]).value();
  save->child("party").append(table({{"species", 1},
                                     {"nickname", "IDA"},
                                     {"personality", 8},
                                     {"otId", 100},
                                     {"otSecretId", 200},
                                     {"otName", "EVA"},
                                     {"exp", 200},
                                     {"hp", 9},
                                     {"moves", list({1, 2})},
                                     {"pp", list({5, 5})}}));
  save->set("bag", gen3::Bag::make());
  p.disk.files[NEW] = text(save);
  EXPECT_TRUE(p.box.open());
  EXPECT_TRUE(p.box.deposit(source(OLD), {{.party = true, .index = 1}}, 1));
  EXPECT_TRUE(p.box.deposit(source(NEW), {{.party = true, .index = 2}}, 1));
  EXPECT_TRUE(p.box.preset("FIRST", {{1, 1}}));
  EXPECT_TRUE(p.box.depositItem(source(OLD), "POTION", 1));
  const auto agreed = p.box.previewMigration({{1, 1}}, "torvane");
  EXPECT_TRUE(p.box.migrate(*agreed));
  EXPECT_TRUE(p.box.saveOrganizer("A", "box", table({{"mode", "sort"}, {"sort", "level"}, {"descending", false}})));
  return p.disk.files;
}

}  // namespace

TEST(Strangers, NoFileOfTheirsLosesAnybody) {
  // The variable sets the number of rounds, 150 without it. Text that is not a number gives 0
  // rounds, and then the counts at the end fail.
  const char* many = std::getenv("TARNWICK_STRANGERS");
  const Disk before = lived();
  int opened = 0, done = 0;
  for (uint64_t seed = 1; seed <= (many ? std::strtoull(many, nullptr, 10) : 150); ++seed) {
    SCOPED_TRACE("seed " + std::to_string(seed));
    if (many) std::fprintf(stderr, "%d\r", int(seed));
    SeededRandom dice(seed);
    Disk disk = before;
    // Each file is damaged with a chance of one half. The backup gets the same damage, so that a
    // good copy cannot hide it.
    for (const std::string& path : {OLD, NEW, STORE})
      if (dice.draw(0, 1)) disk[path] = disk[path + ".bak"] = spoiled(disk[path], dice);
    Program p(disk);
    if (!p.box.open()) {
      EXPECT_EQ(p.disk.files, disk) << "what cannot be read stays as it is";
      continue;
    }
    ++opened;
    // The six steps run on the same program, so each one meets what the earlier ones have left.
    for (int i = 0; i < 6; ++i) {
      const auto there = everybody(p);
      const int step = dice.draw(0, int(std::size(STEPS)) - 1);
      const auto changed = STEPS[step](p, dice);
      done += changed.has_value();
      // Compares numbers, not names: a changed nickname is no loss, but a missing or a doubled
      // creature is. This must hold whether the step succeeded or was refused.
      ASSERT_EQ(everybody(p).size(), there.size()) << "step " << step << (changed ? "" : ": " + changed.error());
    }
    // Starts again from the files alone. The warehouse could be opened before, so it must still
    // open after these steps.
    Program next(p.disk.files);
    EXPECT_TRUE(next.box.open()) << "we have damaged it ourselves";
  }
  // Without these limits the test would also pass if nearly all warehouses were refused or no step
  // ever worked.
  EXPECT_GT(opened, 50);
  EXPECT_GT(done, 50);
}

TEST(Strangers, AJournalOfTheirsTouchesNothingElse) {
  std::vector<Disk> moments;
  {
    Program p(lived());
    ASSERT_TRUE(p.box.open());
    // Set after opening, so only the states of the withdrawal are collected. The list is declared
    // outside the block because it must outlive this program.
    p.disk.moments = &moments;
    ASSERT_TRUE(p.box.withdraw(source(OLD), {{1, 1}}, 3));
  }
  // Looks for the first state whose journal is complete; a journal that was only partly written
  // does not decode and is passed over.
  const auto waits = std::ranges::find_if(moments, [](const Disk& disk) {
    const auto journal = disk.find(Transaction::PATH);
    return journal != disk.end() && SaveSerializer::decode(journal->second);
  });
  ASSERT_NE(waits, moments.end());
  const char* many = std::getenv("TARNWICK_STRANGERS");
  for (uint64_t seed = 1; seed <= (many ? std::strtoull(many, nullptr, 10) : 60); ++seed) {
    SCOPED_TRACE("seed " + std::to_string(seed));
    SeededRandom dice(seed);
    Disk disk = *waits;
    // A bystander with known contents, which no journal may touch.
    disk["options.tdat"] = "return {}";
    disk[Transaction::PATH] = spoiled(disk[Transaction::PATH], dice);
    Program p(disk);
    const auto opened = p.box.open();
    EXPECT_EQ(p.disk.files["options.tdat"], "return {}");
    // New files may appear only in the box folder or under a name that begins with the old save's
    // path, such as its backups. A damaged path in the journal must not create one elsewhere.
    for (const auto& [path, bytes] : p.disk.files)
      EXPECT_TRUE(disk.contains(path) || path.starts_with("box/") || path.starts_with(OLD)) << path;
    // A refusal is fine, but it must say something.
    EXPECT_TRUE(opened || !opened.error().empty());
  }
}

// A game has saved meanwhile, so the transfer is undone. A damaged old text in the journal must not replace the readable file.
TEST(Strangers, ADamagedMemoryTakesNoFilesPlace) {
  std::vector<Disk> moments;
  Program p(lived());
  ASSERT_TRUE(p.box.open());
  p.disk.moments = &moments;
  ASSERT_TRUE(p.box.withdraw(source(OLD), {{1, 1}}, 3));
  // After this, the last element is the latest state in which the transfer still had its journal.
  std::erase_if(moments, [](const Disk& disk) { return !disk.contains(Transaction::PATH); });
  Disk disk = moments.back();  // the last state with a journal
  // Puts a save there that the transfer did not write, as a game would, so that the recovery has
  // to go back to the old texts.
  disk[OLD] = shelf()[OLD];
  const Ref<Table> journal = *SaveSerializer::decode(disk[Transaction::PATH]);
  // Finds the store's job by its path, so the order of the two jobs does not matter. The text put
  // in does not decode.
  for (int i = 1; i <= 2; ++i)
    if (Table& job = *journal->get("jobs")[i].table(); job.get("path") == STORE) job.set("before", "return {");
  disk[Transaction::PATH] = text(journal);
  Program next(disk);
  EXPECT_EQ(next.box.open().error(), "Invalid transfer save data.");
  // The comparison includes the journal: it stays, and neither of the two files has been put back
  // alone.
  EXPECT_EQ(next.disk.files, disk);
}

}  // namespace box
