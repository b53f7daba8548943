// The storage box at work, over saves on a disk that fails: no creature is lost, and none is there twice.
#include "box/service.hpp"

#include <gtest/gtest.h>

#include "base/save_serializer.hpp"
#include "box/trainer_id_sync.hpp"
#include "save/save_data.hpp"
#include "tests_support.hpp"

namespace box {
namespace {

using Disk = tests::MemoryFs::Files;
using Fault = tests::MemoryFs::Fault;

std::string text(const Value& value) { return SaveSerializer::encode(value).value(); }

// Caches of two made-up cartridges: a bird and a dog, two moves.
std::optional<std::string> cached(const std::string& path) {
  static const std::map<std::string, std::string> FILES = {
      {"tobrin/data/generated/kivvet.tdat", R"(return {
         BIRD = { name = "BIRD", dex = 16, growthRate = "MEDIUM_FAST", baseStats = { hp = 40, attack = 45, defense = 40, speed = 56, special = 35 } },
         DOG = { name = "DOG", dex = 58, growthRate = "SLOW", baseStats = { hp = 55, attack = 70, defense = 45, speed = 60, special = 50 } } })"},
      {"tobrin/data/generated/moves.tdat", R"(return { GUST = { name = "GUST", pp = 35 }, BITE = { name = "BITE", pp = 25 } })"},
      {"torvane/data/generated/gba/kivvet/names.tdat", R"(return { "BIRD", "DOG" })"},
      {"torvane/data/generated/gba/kivvet/national.tdat", R"(return { toNational = { 16, 58 }, toSpecies = { [16] = 1, [58] = 2 } })"},
      {"torvane/data/generated/gba/kivvet/move_names.tdat", R"(return { "GUST", "BITE" })"},
      {"torvane/data/generated/gba/kivvet/battle_moves.tdat", R"(return { moves = { { pp = 35 }, { pp = 25 } } })"},
      {"torvane/data/generated/gba/kivvet/stats.tdat",
       R"(return { { hp = 40, atk = 45, def = 40, spe = 56, spa = 35, spd = 35 }, { hp = 55, atk = 70, def = 45, spe = 60, spa = 70, spd = 50 } })"},
      {"torvane/data/generated/gba/kivvet/meta.tdat",
       R"(return { { growthRate = 0, genderRatio = 127, eggCycles = 15 }, { growthRate = 5, genderRatio = 63, eggCycles = 20 } })"},
      {"torvane/data/generated/gba/kivvet/abilities.tdat", R"(return { { 1, 0 }, { 1, 2 } })"},
  };
  const auto found = FILES.find(path);
  return found == FILES.end() ? std::nullopt : std::optional(found->second);
}

Ref<Table> first(const char* species, const char* nickname, int attack) {
  return table({{"species", species},
                {"nickname", nickname},
                {"ot", "LEO"},
                {"otId", 7},
                {"level", 5},
                {"exp", 135},
                {"hp", 18},
                {"dvs", table({{"attack", attack}, {"defense", 1}, {"speed", 2}, {"special", 3}, {"hp", (attack & 1) * 8 + 5}})},
                {"statExp", table()},
                {"moves", list({table({{"id", species == std::string_view("BIRD") ? "GUST" : "BITE"}, {"pp", 20}})})}});
}

const std::string OLD = "saves/tobrin/slot1.tdat", NEW = "saves/torvane/slot1.tdat", STORE = Store::PATH;

Disk shelf() {
  const Value old = table({{"version", "tobrin"},
                           {"player", table({{"name", "LEO"}, {"id", 7}})},
                           {"party", list({first("BIRD", "ANA", 9), first("DOG", "REX", 4)})},
                           {"boxes", list({list({first("DOG", "MAX", 8)})})},
                           {"ofAMod", table({{"kept", true}})}});
  const Value now = table(
      {{"version", "torvane"},
       {"generation", 3},
       {"engine", "game3"},
       {"name", "EVA"},
       {"trainerId", 100},
       {"secretId", 200},
       {"party", list({table({{"species", 2}, {"personality", 5}, {"hp", 9}, {"otId", 100}, {"otSecretId", 200}, {"otName", "EVA"}})})},
       {"storage", table({{"currentBox", 1}, {"boxes", list()}})}});
  return {{OLD, text(old)}, {NEW, text(now)}};
}

struct Program {
  explicit Program(Disk files) { bench.persistence.files = std::move(files); }
  tests::Bench bench;
  tests::MemoryFs& disk = bench.persistence;
  core::Services services = bench.services();
  save::SaveData saves{services};
  static Catalog catalog;  // what cartridges say stays the same
  Transaction transfers{disk, services.clock, {.validateStore = [](const Ref<Table>& store) { return StoreCheck::state(store); }}};
  Service::Needs needs{disk, saves, catalog, transfers, services.clock};
  Service box{needs};
};

Catalog Program::catalog{cached, {}};

BoxSource source(const std::string& path) {
  const std::string version = path == OLD ? "tobrin" : "torvane";
  return {.version = version, .slotId = "slot1", .path = path};
}

std::string whole(tests::MemoryFs& disk, const std::string& name) { return save::StagedFile(disk, name).read().text; }

// So often one is among the living: departures and earlier forms remember him, but are not he.
int count(Program& p, const std::string& name) {
  int found = 0;
  auto look = [&](const Value& dez) { found += dez["nickname"] == name; };
  for (const std::string& path : {OLD, NEW}) {
    const auto save = SaveSerializer::decode(whole(p.disk, path));
    if (!save) continue;
    for (const Records::Row& row : Records::candidates(*save, path == OLD ? 1 : 3)) look(row.dez);
  }
  const auto store = SaveSerializer::decode(whole(p.disk, STORE));
  for (int box = 1; store && box <= Store::BOXES; ++box)
    for (const auto& [slot, entry] : *(*store)->get("boxes")[box]["mons"].table()) look(entry["dez"]);
  return found;
}

const PcRef MAX{.box = 1, .index = 1}, LEADER{.party = true, .index = 1};

// Everything that changes a save and the warehouse, on the shelf above after ANA and MAX have moved in.
struct Operation {
  const char* name;
  Result<> (*run)(Program& p);
};
const Operation OPERATIONS[] = {
    {"deposit", [](Program& p) { return p.box.deposit(source(OLD), {MAX}, 2); }},
    {"withdraw",
     [](Program& p) {
       return p.box.withdraw(source(OLD), {{1, 1}}, 3);
     }},
    {"withdraw into another generation",
     [](Program& p) {
       return p.box.withdraw(source(NEW), {{1, 1}}, 1);
     }},
    {"move in the save", [](Program& p) { return p.box.movePC(source(OLD), {MAX}, {.party = true}); }},
    {"deploy a team", [](Program& p) { return p.box.deployPreset(source(OLD), 1); }},
    {"one trainer everywhere",
     [](Program& p) {
       TrainerIdSync sync(p.needs, "tobrin", "slot1");
       while (!sync.step()) {
       }
       return sync.error.empty() ? Result<>() : fail(sync.error);
     }},
};

Disk inhabited() {  // ANA is in the warehouse, and alone in a team
  Program p(shelf());
  EXPECT_TRUE(p.box.open());
  const auto done = p.box.deposit(source(OLD), {LEADER}, 1);
  EXPECT_TRUE(done) << done.error();
  EXPECT_TRUE(p.box.preset("FIRST", {{1, 1}}));
  return p.disk.files;
}

}  // namespace

TEST(Service, WhereverAnOperationStopsEverybodyIsThereOnce) {
  const Disk before = inhabited();
  for (const Operation& operation : OPERATIONS) {
    std::vector<Disk> moments{before};
    Program p(before);
    ASSERT_TRUE(p.box.open());
    p.disk.moments = &moments;
    const auto done = operation.run(p);
    ASSERT_TRUE(done) << operation.name << ": " << done.error();
    ASSERT_GT(moments.size(), 5u);
    for (size_t i = 0; i < moments.size(); ++i) {
      SCOPED_TRACE(std::string(operation.name) + ", stopped after step " + std::to_string(i));
      Program next(moments[i]);
      ASSERT_TRUE(next.box.open());
      for (const char* who : {"ANA", "MAX", "REX"}) EXPECT_EQ(count(next, who), 1) << who;
      EXPECT_FALSE(next.disk.files.contains(Transaction::PATH));
    }
  }
}

TEST(Service, WhicheverCallToTheDiskFailsEverybodyIsThereOnce) {
  const Disk before = inhabited();
  for (const Operation& operation : OPERATIONS)
    for (Fault fault : {Fault::Refused, Fault::CutShort, Fault::SilentlyCut, Fault::SilentlyLost})
      for (int calls : {1, 1000000})
        for (int at = 1;; ++at) {
          SCOPED_TRACE(std::string(operation.name) + ", fault " + std::to_string(int(fault)) + " at call " + std::to_string(at) + " × " +
                       std::to_string(calls));
          Program p(before);
          ASSERT_TRUE(p.box.open());
          p.disk.operations = 0, p.disk.fault = fault, p.disk.failFrom = at, p.disk.failCount = calls;
          const bool done = operation.run(p).has_value(), reached = p.disk.operations >= at;
          p.disk.failCount = 0;
          Program next(p.disk.files);
          ASSERT_TRUE(next.box.open());
          for (const char* who : {"ANA", "MAX", "REX"}) ASSERT_EQ(count(next, who), 1) << who << (done ? ", done" : ", refused");
          if (!reached) break;
        }
}

TEST(Service, WhoComesBackIsWhoWentAway) {
  Program p(inhabited());
  ASSERT_TRUE(p.box.open());
  ASSERT_TRUE(p.box.mark({{1, 1}}, 5, "dear"));
  const Value was = Store::at(p.box.state(), {1, 1});
  ASSERT_TRUE(p.box.withdraw(source(NEW), {{1, 1}}, 1));
  EXPECT_EQ(p.box.state().get("departures")[1]["entry"]["archives"][1]["dez"]["species"], "BIRD");

  ASSERT_TRUE(p.box.deposit(source(NEW), {{.box = 1, .index = 1}}, 4));
  const Value back = Store::at(p.box.state(), {4, 1});
  EXPECT_EQ(back["id"], was["id"]);
  EXPECT_EQ(back["tags"], "dear");
  EXPECT_EQ(back["generation"], 3);
  EXPECT_EQ(back["depositorId"], 200 * 65536 + 100);
  EXPECT_TRUE(p.box.state().get("departures").table()->size() == 0);

  ASSERT_TRUE(p.box.withdraw(source(OLD), {{4, 1}}, 2));
  const auto home = p.box.read(source(OLD));
  EXPECT_TRUE(deepEqual(home->record->get("boxes")[2][1]["dvs"], was["dez"]["dvs"]));
  EXPECT_EQ(home->record->get("ofAMod")["kept"], true);
}

TEST(Service, TwinsThatWentAwayAreToldApart) {
  Program p(shelf());
  auto save = SaveSerializer::decode(p.disk.files[NEW]).value();
  auto twin = [](const char* name, int iv) {
    return table(
        {{"species", 1}, {"nickname", name}, {"personality", 9}, {"otId", 1}, {"otSecretId", 0}, {"ivs", table({{"hp", iv}})}, {"exp", 8}});
  };
  save->child("storage").set("boxes", list({table({{"mons", list({twin("ONE", 3), twin("TWO", 4)})}})}));
  p.disk.files[NEW] = text(save);
  ASSERT_TRUE(p.box.open());
  ASSERT_TRUE(p.box.deposit(source(NEW), {{.box = 1, .index = 1}, {.box = 1, .index = 2}}, 1));
  ASSERT_TRUE(p.box.withdraw(source(NEW), {{1, 1}, {1, 2}}, 5));
  ASSERT_TRUE(p.box.deposit(source(NEW), {{.box = 5, .index = 2}}, 2));
  EXPECT_EQ(Store::at(p.box.state(), {2, 1})["id"], 2);
}

TEST(Service, RefusalsLeaveEverythingAsItWas) {
  Program p(inhabited());
  ASSERT_TRUE(p.box.open());
  const Disk before = p.disk.files;
  const std::string state = text(Ref<Table>(const_cast<Table*>(&p.box.state())));
  const BoxSource old = source(OLD), now = source(NEW);
  const std::pair<Result<>, const char*> refused[] = {
      {p.box.deposit(old, {}, 1), "Select Kivvet to deposit."},
      {p.box.deposit(old, {MAX}, 1, {.seen = "another"}), "That save changed. Reload before transferring."},
      {p.box.deposit(old, {MAX, MAX}, 1), "A selected Kivvet is missing."},
      {p.box.deposit(old, {LEADER}, 1), "Keep at least one Kivvet able to battle in the party."},
      {p.box.deposit(old, {MAX}, 26), "That Box does not have enough room."},
      {p.box.withdraw(old, {{1, 1}, {1, 1}}, 1), "A selected Box Kivvet is missing."},
      {p.box.withdraw(old, {{1, 1}}, 13), "Choose a valid destination PC box."},
      {p.box.movePC(old, {MAX}, {.box = 1, .index = 21}), "Choose a valid destination PC box."},
      {p.box.deployPreset(old, 2), "Choose a saved team."},
      {p.box.deployPreset(now, 1), "This Kivvet must return to a game in its original generation."},
      {p.box.withdraw({.version = "semmet", .slotId = "slot1", .path = OLD}, {{1, 1}}, 1), "The save's game does not match."},
  };
  for (const auto& [done, sentence] : refused) EXPECT_EQ(done ? "" : done.error(), sentence);
  EXPECT_EQ(p.disk.files, before);
  EXPECT_EQ(text(Ref<Table>(const_cast<Table*>(&p.box.state()))), state);

  p.disk.files["saves/tobrin/slot1_trade.tdat"] = text(table({{"entries", list({table({{"sent", table()}})})}}));
  EXPECT_EQ(p.box.deposit(old, {MAX}, 1).error(), "Finish this save's pending online trade before using Box.");
}

// Another window, or a game that was played meanwhile.
TEST(Service, WritesOnlyOverWhatItHasRead) {
  Program p(inhabited());
  ASSERT_TRUE(p.box.open());
  Program other(p.disk.files);
  ASSERT_TRUE(other.box.open());
  ASSERT_TRUE(other.box.deposit(source(OLD), {MAX}, 2));
  p.disk.files = other.disk.files;
  EXPECT_EQ(p.box.withdraw(source(NEW), {{1, 1}}, 1).error(), "That save changed. Reload before transferring.");
  ASSERT_TRUE(p.box.open());
  EXPECT_TRUE(p.box.withdraw(source(NEW), {{1, 1}}, 1));

  const std::string staged = p.disk.files[OLD];  // a game was cut off while it saved: its newest text is in the staged copy
  p.disk.files.erase(OLD), p.disk.files.erase(OLD + ".bak");
  p.disk.files[OLD + ".tmp"] = staged;
  EXPECT_TRUE(p.box.withdraw(source(OLD), {{2, 1}}, 1));
  EXPECT_EQ(count(p, "MAX"), 1);
}

}  // namespace box
