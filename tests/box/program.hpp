// The storage box with saves on an in-memory disk, and caches of two made-up editions.
#pragma once

#include <gtest/gtest.h>

#include "base/save_serializer.hpp"
#include "box/service.hpp"
#include "save/save_data.hpp"
#include "tests_support.hpp"

namespace box {

using Disk = tests::MemoryFs::Files;

inline std::string text(const Value& value) { return SaveSerializer::encode(value).value(); }

// Caches of two made-up editions: two species, two moves.
inline std::optional<std::string> cached(const std::string& path) {
  // The dex numbers tie the editions together: DOG is 58 in tobrin, and toSpecies turns 58 into
  // species 2 of torvane, so toNational and toSpecies must stay inverse to each other. The tobrin
  // species, items and moves have names as keys and the torvane ones numbers, where an entry
  // without a key takes the next position from 1. PUP, species 3, has no tobrin counterpart and no
  // stats.
  static const std::map<std::string, std::string> FILES = {
      {"tobrin/data/generated/kivvet.tdat", R"(return {
         BIRD = { name = "BIRD", dex = 16, growthRate = "MEDIUM_FAST", baseStats = { hp = 40, attack = 45, defense = 40, speed = 56, special = 35 } },
         DOG = { name = "DOG", dex = 58, growthRate = "SLOW", baseStats = { hp = 55, attack = 70, defense = 45, speed = 60, special = 50 } } })"},
      {"tobrin/data/generated/items.tdat",
       R"(return { POTION = { name = "POTION" }, TM_01 = { name = "TM01" }, ROCKBADGE = { name = "ROCKBADGE" }, BICYCLE = { name = "BICYCLE", keyItem = true } })"},
      {"torvane/data/generated/gba/items/pack.tdat",
       R"(return { items = { [2] = { name = "GREAT BALL", pocket = "KIV_BALLS" }, [4] = { name = "KIV BALL", pocket = "KIV_BALLS" },
         [13] = { name = "POTION", pocket = "ITEMS" }, [52] = { name = "TICKET", pocket = "KEY_ITEMS" }, [99] = { name = "KEY", pocket = "KEY_ITEMS" }, [121] = { name = "POSTCARD", pocket = "ITEMS" } } })"},
      {"tobrin/data/generated/moves.tdat",
       R"(return { GUST = { name = "GUST", pp = 35 }, BITE = { name = "BITE", pp = 25 }, HOWL = { name = "HOWL", pp = 40 } })"},
      {"torvane/data/generated/gba/kivvet/names.tdat", R"(return { "BIRD", "DOG", "PUP" })"},
      {"torvane/data/generated/gba/kivvet/national.tdat",
       R"(return { toNational = { 16, 58, 333 }, toSpecies = { [16] = 1, [58] = 2, [333] = 3 } })"},
      {"torvane/data/generated/gba/kivvet/move_names.tdat", R"(return { "GUST", "BITE", [64] = "PECK", [45] = "GROWL", [206] = "SWEEP" })"},
      {"torvane/data/generated/gba/kivvet/battle_moves.tdat",
       R"(return { moves = { { pp = 35 }, { pp = 25 }, [64] = { pp = 35 }, [45] = { pp = 40 }, [206] = { pp = 20 } } })"},
      {"torvane/data/generated/gba/kivvet/stats.tdat",
       R"(return { { hp = 40, atk = 45, def = 40, spe = 56, spa = 35, spd = 35 }, { hp = 55, atk = 70, def = 45, spe = 60, spa = 70, spd = 50 } })"},
      {"torvane/data/generated/gba/kivvet/meta.tdat",
       R"(return { { growthRate = 0, genderRatio = 127, eggCycles = 15 }, { growthRate = 5, genderRatio = 63, eggCycles = 20 }, { growthRate = 1, eggCycles = 20 } })"},
      {"torvane/data/generated/gba/kivvet/learnsets.tdat",
       R"(return { [2] = { { level = 1, move = 2 }, { level = 4, move = 45 }, { level = 6, move = 1 } } })"},
      {"torvane/data/generated/gba/kivvet/abilities.tdat", R"(return { { 1, 0 }, { 1, 2 } })"},
  };
  // A path that is not listed gives nullopt, which is different from a file with no text.
  const auto found = FILES.find(path);
  return found == FILES.end() ? std::nullopt : std::optional(found->second);
}

// The hp value follows from the lowest bits of the other four: attack gives 8, defense 4, speed 2
// and special 1. Defense 1, speed 2 and special 3 make 4 + 0 + 1 = 5, so attack 9 gives 13 and
// attack 4 or 8 gives 5. string_view compares the letters, where == on two char pointers would
// compare addresses.
inline Ref<Table> first(const char* species, const char* nickname, int attack) {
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

inline const std::string OLD = "saves/tobrin/slot1.tdat", NEW = "saves/torvane/slot1.tdat", STORE = Store::PATH;

// OLD has two creatures in the party and one in a box; NEW has a single one in the party and no
// boxes. There is no file at STORE, so the warehouse of a test starts without one.
inline Disk shelf() {
  const Value old = table({{"version", "tobrin"},
                           {"player", table({{"name", "LEO"}, {"id", 7}})},
                           {"party", list({first("BIRD", "ANA", 9), first("DOG", "REX", 4)})},
                           {"boxes", list({list({first("DOG", "MAX", 8)})})},
                           {"inventory", table({{"POTION", 3}})},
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

// The order of the members matters: they are built from top to bottom, and later ones use earlier
// ones, as needs does with disk, saves and transfers. The files are put on the disk in the
// constructor body, after box is built, so a test reads them by calling box.open(). Giving a
// second Program the files of a first acts like a restart on the same disk.
struct Program {
  explicit Program(Disk files) { bench.persistence.files = std::move(files); }
  tests::Bench bench;
  tests::MemoryFs& disk = bench.persistence;
  core::Services services = bench.services();
  save::SaveData saves{services};
  static Catalog catalog;  // shared, since the caches never change
  // Names without an entry give an empty Value.
  static Value code(std::string_view name) {
    if (name == "cardGames") return table({{"english", "CARE"}, {"european", "CARP"}, {"japanese", "CARJ"}});
    return name == "giftTrainer" ? Value("MILA") : name == "cardMaker" ? Value("01") : Value();
  }
  Transaction transfers{disk, services.clock, {.validateStore = [](const Ref<Table>& store) { return StoreCheck::state(store); }}};
  Service::Needs needs{disk, saves, catalog, transfers, services.clock};
  Service box{needs};
};

// inline lets several test files include this header and still share one definition.
inline Catalog Program::catalog{cached, Program::code};

// Every path other than OLD is taken as torvane, so a save of a further edition needs a case of
// its own.
inline BoxSource source(const std::string& path) {
  const std::string version = path == OLD ? "tobrin" : "torvane";
  return {.version = version, .slotId = "slot1", .path = path};
}

inline std::string whole(tests::MemoryFs& disk, const std::string& name) { return save::StagedFile(disk, name).read().text; }

}  // namespace box
