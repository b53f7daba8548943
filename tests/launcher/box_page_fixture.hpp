// The home screen with a storage box: one save of generation 1, one of generation 3, and caches with two species.
#pragma once

#include "box/box_media.hpp"
#include "box/service.hpp"
#include "launcher/launcher_fixture.hpp"
#include "sound/chip_audio.hpp"

namespace launcher {

// The constructor fills the caches of both editions and writes one save for each. Nothing of the
// box exists until withBox() builds its services over those files, and the tests call that before
// open(), because it also sets the links to the box. BIRD and DOG are known to both editions, so
// either can be converted in both directions.
struct BoxHome : Home {
  BoxHome() {
    // This comes first, so the files below replace whatever it put at the same paths.
    for (const char* edition : {"tobrin", "torvane"}) ready(edition, "Practice 1");
    auto file = [&](const std::string& path, const std::string& text) { files.files[path] = text; };
    // Species are keyed by name here, and dex is the number that they share with the other
    // edition: 16 for BIRD and 58 for DOG.
    file("tobrin/data/generated/kivvet.tdat", R"(return {
      BIRD = { name = "BIRD", dex = 16, growthRate = "GROWTH_MEDIUM_FAST", baseStats = { hp = 40, attack = 45, defense = 40, speed = 56, special = 35 } },
      DOG = { name = "DOG", dex = 58, growthRate = "GROWTH_SLOW", baseStats = { hp = 55, attack = 70, defense = 45, speed = 60, special = 50 } } })");
    file("tobrin/data/generated/moves.tdat", R"(return { GUST = { name = "GUST", pp = 35 }, BITE = { name = "BITE", pp = 25 } })");
    file("tobrin/data/generated/items.tdat", R"(return { POTION = { name = "POTION" } })");
    const std::string third = "torvane/data/generated/gba/kivvet/";
    // In this edition a species is a position in the list: 1 is BIRD and 2 is DOG. The stats, meta
    // and abilities lists below follow the same order.
    file(third + "names.tdat", R"(return { "BIRD", "DOG" })");
    // The two tables have to be inverses of each other: species 2 gives 58, and 58 gives 2 again.
    // Otherwise a creature would come back as another species.
    file(third + "national.tdat", "return { toNational = { 16, 58 }, toSpecies = { [16] = 1, [58] = 2 } }");
    // Moves are positions too, so BITE is 2 here and "BITE" in the other edition. The list of
    // battle moves has the same order and the same pp.
    file(third + "move_names.tdat", R"(return { "GUST", "BITE" })");
    file(third + "battle_moves.tdat", "return { moves = { { pp = 35 }, { pp = 25 } } }");
    file(third + "stats.tdat", R"(return { { hp = 40, atk = 45, def = 40, spe = 56, spa = 35, spd = 35 },
                                           { hp = 55, atk = 70, def = 45, spe = 60, spa = 70, spd = 50 } })");
    // The growth rates match those of the first edition: 0 stands beside GROWTH_MEDIUM_FAST for
    // BIRD, and 5 beside GROWTH_SLOW for DOG.
    file(third + "meta.tdat",
         "return { { growthRate = 0, genderRatio = 127, eggCycles = 15 }, { growthRate = 5, genderRatio = 63, eggCycles = 20 } }");
    file(third + "abilities.tdat", "return { { 1, 0 }, { 1, 2 } }");

    // Builds a creature of generation 1. Its hp value is not free but made of the lowest bits of
    // the other four: attack gives 8, defense 4, speed 2 and special 1. Defense 1, speed 2 and
    // special 3 give 4 + 0 + 1 = 5, so attack 9 leads to 13 and attack 4 to 5. Values that
    // disagree could not survive a conversion that derives hp again.
    auto first = [](const char* species, const char* nickname, const char* move, int attack) {
      return table({{"species", species},
                    {"nickname", nickname},
                    {"ot", "LEO"},
                    {"otId", 7},
                    {"level", 5},
                    {"exp", 160},
                    {"hp", 18},
                    {"dvs", table({{"attack", attack}, {"defense", 1}, {"speed", 2}, {"special", 3}, {"hp", (attack & 1) * 8 + 5}})},
                    {"statExp", table()},
                    {"moves", list({table({{"id", move}, {"pp", 20}})})}});
    };
    // Two creatures in the party let one leave while the other stays. The box holds MAX, whom most
    // of the transfers use. The entry ofAMod stands for data that the launcher has to keep when it
    // writes the save.
    store("tobrin", table({{"version", "tobrin"},
                           {"player", table({{"name", "LEO"}, {"id", 7}})},
                           {"party", list({first("BIRD", "ANA", "GUST", 9), first("DOG", "REX", "BITE", 4)})},
                           {"boxes", list({list({first("DOG", "MAX", "BITE", 8)})})},
                           {"inventory", table({{"POTION", 3}})},
                           {"flags", table({{"EVENT_BEGUN", true}})},
                           {"ofAMod", table({{"kept", true}})}}));
    auto genes = [] { return table({{"hp", 9}, {"atk", 9}, {"def", 9}, {"spe", 9}, {"spa", 9}, {"spd", 9}}); };
    // The party has one member, so its second place is the first free one. Its species 2 and move
    // 2 are DOG and BITE by position, and the zeros are empty move places.
    store("torvane", table({{"version", "torvane"},
                            {"generation", 3},
                            {"engine", "game3"},
                            {"name", "EVA"},
                            {"trainerId", 100},
                            {"secretId", 200},
                            {"party", list({table({{"species", 2},
                                                   {"personality", 5},
                                                   {"level", 5},
                                                   {"exp", 150},
                                                   {"hp", 9},
                                                   {"maxHp", 20},
                                                   {"ivs", genes()},
                                                   {"moves", list({2, 0, 0, 0})},
                                                   {"pp", list({25, 0, 0, 0})},
                                                   {"otId", 100},
                                                   {"otSecretId", 200},
                                                   {"otName", "EVA"}})})},
                            {"storage", table({{"currentBox", 1}, {"boxes", list()}})}}));
  }

  // Writes the record into a new slot and makes that slot the active one. The meta entry is set in
  // the table that was passed in, before it is written.
  void store(const std::string& edition, const Ref<Table>& record) {
    const save::Scope scope = saves.edition(edition);
    const std::string slot = saves.createSlot(scope);
    // The id contains the edition, so the two saves count as different playthroughs.
    record->set("meta", table({{"format", core::Version::saveFormat}, {"playthroughId", "of-" + edition}, {"mods", list()}}));
    EXPECT_TRUE(saves.writeSlot(scope, slot, *record));
    saves.setActiveSlot(scope, slot);
  }
  // Reads the file again at each call, so a test sees what was written and not what the launcher
  // holds in memory. Each edition has one slot from the constructor, hence the fixed name.
  Ref<Table> stored(const std::string& edition) {
    return save::readTable(bench.persistence, saves.edition(edition).slotFile("slot1")).value();
  }

  // Builds the services in the order in which they need each other. It may be called again in the
  // same test: emplace destroys the old service and builds the new one in the same place.
  void withBox() {
    const LauncherServices lent = services();
    // The importer is asked at each read and not just once, and the function keeps a pointer to
    // this object, which therefore must not move.
    catalog.emplace([this](const std::string& path) { return importer->cache().readAt(path); }, nullptr);
    transfers.emplace(bench.persistence, bench.clock, box::Transaction::Links{});
    service.emplace(box::Service::Needs{bench.persistence, saves, *catalog, *transfers, bench.clock});
    // The function at the end answers every request with an error, so no file reaches the sounds
    // through it.
    sounds.emplace(sound::Services{audio, bench.clock, system, bench.runtime, bench.caches, bench.versions,
                                   [](const std::string&, const std::string&) -> Result<std::string> { return fail("no file"); }});
    chip.emplace(*sounds);
    core.emplace(bench.services());
    // The options are loaded again whenever they are asked for, so a change in the saved options
    // is seen. The tests that draw set graphics before they come here.
    show.emplace(box::BoxMedia::Needs{.services = *core,
                                      .importer = *importer,
                                      .catalog = *catalog,
                                      .files = *disk,
                                      .chip = *chip,
                                      .options = [this] { return saves.loadOptions(); },
                                      .graphics = graphics,
                                      .audio = audio});
    // These point into the optionals below and become invalid when one of them is reset.
    links.box = &*service;
    links.boxMedia = &*show;
  }

  // Members are destroyed from the last to the first, so show goes before the services that it was
  // given, and the service before its catalog and transfers. Keep this order when adding one.
  std::optional<box::Catalog> catalog;
  std::optional<box::Transaction> transfers;
  std::optional<box::Service> service;
  std::optional<sound::Services> sounds;
  std::optional<sound::ChipAudio> chip;
  std::optional<core::Services> core;
  std::optional<box::BoxMedia> show;
};

}  // namespace launcher
