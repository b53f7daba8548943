// Descriptions of creatures from all games, and checks whether a game could have them.
#include "box/catalog.hpp"

#include <gtest/gtest.h>

#include "box/metadata.hpp"

namespace box {
namespace {

// Two editions in miniature: tobrin names species and moves by text, torvane by their position in
// lists. Names made of question marks count as unknown, which the checks of BLANK and of torvane's
// species 2 rely on.
const std::map<std::string, std::string> CACHES = {
    {"tobrin/data/generated/kivvet.tdat",
     R"(return { BIRD = { name = "BIRD", dex = 16, types = { "FLYING", "FLYING" }, growthRate = "MEDIUM_FAST",
        baseStats = { hp = 40, attack = 45, defense = 40, speed = 56, special = 35 } } })"},
    {"tobrin/data/generated/moves.tdat", R"(return { GUST = { name = "GUST", pp = 35 }, BITE = { pp = 25 } })"},
    {"tobrin/data/generated/items.tdat", R"(return { BALL = { name = "BALL" }, BLANK = { name = "?????" } })"},
    {"torvane/data/generated/gba/kivvet/names.tdat", R"(return { "BIRD", "??", "SHELL" })"},
    {"torvane/data/generated/gba/kivvet/national.tdat", R"(return { toNational = { 16, 17, 292 }, toSpecies = {} })"},
    {"torvane/data/generated/gba/kivvet/move_names.tdat", R"(return { "A", "B", "C", "D", "E" })"},
    {"torvane/data/generated/gba/kivvet/battle_moves.tdat",
     R"(return { moves = { { pp = 10 }, { pp = 20 }, { pp = 5 }, { pp = 5 }, { pp = 5 } } })"},
    {"torvane/data/generated/gba/kivvet/stats.tdat", R"(return { { hp = 40, atk = 45, def = 40, spe = 56, spa = 35, spd = 35 }, {}, {} })"},
    {"torvane/data/generated/gba/kivvet/meta.tdat", R"(return { { growthRate = 0, genderRatio = 127 }, {}, { growthRate = 0 } })"},
};

// The first function returns a file's text or nothing, so semmet, which has no files here, counts
// as not imported. The second is left empty.
Catalog catalog() {
  return {[](const std::string& path) {
            const auto found = CACHES.find(path);
            return found == CACHES.end() ? std::nullopt : std::optional(found->second);
          },
          {}};
}

std::string told(const Catalog::Check& check) {
  std::string all = check.fatal;
  for (const std::string& fix : check.fixes) all += (all.empty() ? "" : "; ") + fix;
  return all;
}

}  // namespace

TEST(Catalog, SaysWhatIsWrongAndMendsIt) {
  Catalog games = catalog();
  struct Case {
    const char* version;
    Ref<Table> dez;
    const char* found;
  };
  // Unknown moves are fatal only if no known one is left: FLY and DIG alone are refused, but with
  // GUST beside them they are merely removed.
  const Case cases[] = {
      {"tobrin", table({{"species", "BIRD"}, {"level", 5}, {"moves", list({table({{"id", "GUST"}})})}}), ""},
      {"tobrin", table({{"species", "MOD_BIRD"}}), "This Kivvet is not in the original games' Kivdex."},
      {"torvane", table({{"species", 2}}), "This Kivvet is not in the original games' Kivdex."},
      {"tobrin", table({{"species", "BIRD"}, {"moves", list({"FLY", "DIG"})}}), "None of this Kivvet's moves exist in the original games."},
      {"tobrin", table({{"species", "BIRD"}, {"moves", list({"FLY", "GUST", "DIG"})}, {"item", "BLANK"}, {"level", 100.5}}),
       "remove 2 unknown moves; remove unknown held item; set level within 1-100"},
      {"torvane",
       table({{"species", 1}, {"moves", list({1, 2, 3, 4, 5})}, {"pp", list({1, 2, 3, 4, 5})}, {"kivball", 13}, {"friendship", 300}}),
       "keep only 4 moves; cap friendship at 255; change ball to Kiv Ball"},
      {"torvane", table({{"species", 1}, {"evs", table({{"hp", 255}, {"atk", 255}, {"def", 100}, {"spe", 0}})}}),
       "cap EVs at 255 each, 510 total"},
  };
  for (const Case& c : cases) {
    const auto check = games.check(c.version, c.dez);
    EXPECT_EQ(told(check), c.found);
    // repair() gives nothing for a fatal finding. Otherwise its result must pass the same check,
    // and the record handed in must stay as it was, since rows are used again below.
    const auto mended = games.repair(c.version, c.dez);
    EXPECT_EQ(mended.has_value(), check.fatal.empty());
    if (mended) {
      EXPECT_EQ(told(games.check(c.version, *mended)), "");
    }
  }
  // 255 + 255 + 100 is 610, so 100 points must go. They come off the two largest values, which
  // keep 410 together, and defense keeps its 100.
  const auto evs = (*games.repair("torvane", cases[6].dez))->get("evs");
  EXPECT_EQ(evs["hp"].whole() + evs["atk"].whole(), 410);
  EXPECT_EQ(evs["def"], 100);
  // The PP list is cut along with the moves, or the two would no longer match by position.
  EXPECT_EQ((*games.repair("torvane", cases[5].dez))->get("pp").table()->size(), 4u);

  const Value entry = table({{"generation", 1}, {"dez", cases[4].dez}});
  EXPECT_EQ(games.compatible(entry, "torvane").fatal, "This Kivvet must return to a game in its original generation.");
  EXPECT_EQ(games.compatible(entry, "semmet").fatal, "Import that game's ROM before withdrawing.");
  // Here even a repairable finding blocks the entry, and only the first of the three is named.
  EXPECT_EQ(games.compatible(entry, "tobrin").fatal, "This Kivvet is illegal: remove 2 unknown moves.");
}

TEST(Catalog, ShowsWhoItIs) {
  Catalog games = catalog();
  const Ref<Table> bird =
      table({{"species", "BIRD"}, {"level", 10}, {"moves", list({table({{"id", "GUST"}, {"pp", 3}})})}, {"item", "BALL"}});
  // Base 40 at level 10 without DVs gives 40 * 2 * 10 / 100 + 10 + 10 = 28 hit points. The type
  // FLYING, listed twice, is shown once.
  const Ref<Table> first = games.describe("tobrin", bird);
  for (const auto& [field, value] : {std::pair<const char*, Value>{"name", "BIRD"},
                                     {"national", 16},
                                     {"types", "FLYING"},
                                     {"moves", "GUST"},
                                     {"item", "BALL"},
                                     {"hp", 28}})
    EXPECT_EQ(first->get(field), value) << field;

  // As on a memory card: without level and stats. The second move was in the cartridge's third place, with two PP bonuses.
  const Ref<Table> third = table({{"species", 1},
                                  {"personality", 25 * 256 + 3},
                                  {"exp", 50653 - 1},
                                  {"nickname", "ANA"},
                                  {"moves", list({1, 2})},
                                  {"ppBonusesPacked", 2 << 4},
                                  {"cartExtra", table({{"moveSlots", table({{"moves", list({1, 0, 2, 0})}})}})}});
  const Ref<Table> display = games.describe("torvane", third);
  EXPECT_EQ(display->get("name"), "ANA");
  // The experience is one point short of 37 * 37 * 37 = 50653, so the level is still 36.
  EXPECT_EQ(display->get("level"), 36);
  // The low byte of the personality, 3, lies below the gender ratio 127.
  EXPECT_EQ(display->get("gender"), "Female");
  // Move 2 has 20 PP and each bonus adds a fifth: 20 + 2 * 4 = 28.
  EXPECT_EQ(display->get("moveDetails")[2]["maxPP"], 28);
  // The bonuses are packed two bits per cartridge slot. 2 << 4 belongs to the third slot, where
  // moveSlots has move 2, although it is second in the list. This result counts from 0,
  // moveDetails from 1.
  EXPECT_EQ(Catalog::movesOf(games.get("torvane"), third)[1].bonus, 2);
  const auto rows = Metadata::summary(table({{"generation", 3}, {"dez", third}, {"display", display}}));
  EXPECT_EQ(rows[0].value, "Not recorded");
  EXPECT_EQ(rows[14].value, "? / 10 PP · 0 PP Ups");
  EXPECT_EQ(rows.back().label, "Fateful encounter");
  third->set("species", 3);
  // Species 3 has national number 292, which has a single hit point. The usual formula adds level
  // + 10 and would give at least 46.
  EXPECT_EQ(games.describe("torvane", third)->get("hp"), 1);
}

}  // namespace box
