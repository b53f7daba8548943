// Converts creatures through all generations and back, and expects the original record.
#include "box/conversion.hpp"

#include <gtest/gtest.h>

#include "base/save_serializer.hpp"
#include "box/gift_eggs.hpp"
#include "gen3/creatures/kivvet.hpp"
#include "practice/cartridge.hpp"
#include "practice/imported.hpp"
#include "program.hpp"

namespace box {
namespace {

// Reads from the practice editions held in memory; the folder before the first slash names the
// edition.
std::optional<std::string> practiceFile(const std::string& path) {
  const auto& files = practice::importedFiles(path.substr(0, path.find('/')));
  auto bytes = const_cast<import::MemoryFiles&>(files).read(path);
  return bytes ? std::optional(*bytes) : std::nullopt;
}

Catalog& practiceCatalog() {
  // Built on the first call and then shared by the tests that use it. Whatever name is asked for,
  // the second function answers with the same table from catch rate to item.
  static Catalog catalog(practiceFile, [](std::string_view) { return Value(table({{"45", "BERRY"}, {"90", "BITTER_BERRY"}})); });
  return catalog;
}

// Converts an entry as the box does: its old form goes into the archives.
void go(const Ref<Table>& entry, const char* edition) {
  Catalog& catalog = practiceCatalog();
  // Both must be looked up before the entry changes, since from is found by its present version.
  const CatalogData &from = catalog.get(entry->get("version").text()), &to = catalog.get(edition);
  auto made = Conversion::convert(entry, from, to);
  ASSERT_TRUE(made) << from.version << " → " << edition << ": " << made.error().message;
  auto before = table({{"version", from.version}, {"generation", from.generation}, {"dez", entry->get("dez")}});
  // The old record is kept so that a later conversion can take back from it what the other
  // generation has no room for.
  entry->child("archives").append(before);
  entry->set("version", edition);
  entry->set("generation", to.generation);
  entry->set("dez", *made);
  EXPECT_EQ(catalog.compatible(entry, edition).fatal, "");
}

}  // namespace

TEST(Conversion, AroundTheWorldAndHome) {
  // The four values are even, so the hit point DV built from their low bits is 0. In the second
  // generation they also make the creature shiny, which is checked at the end.
  const Ref<Table> dvs = table({{"attack", 10}, {"defense", 10}, {"speed", 10}, {"special", 10}, {"hp", 0}});
  const Ref<Table> dez = table({{"species", "DEZ_201"},
                                {"level", 30},
                                {"experience", 27500},
                                {"dvs", dvs},
                                {"nickname", "ANA"},
                                {"ot", "MAX"},
                                {"otId", 4660},
                                {"happiness", 99},
                                {"caughtTime", 2},
                                {"caughtLevel", 7},
                                {"caughtLocation", 5},
                                {"caughtByGender", "girl"},
                                {"statExp", table({{"hp", 900}, {"attack", 77}, {"special", 9}})},
                                {"moves", list({table({{"id", "TACKLE"}, {"pp", 3}, {"ppUps", 1}, {"maxPp", 42}})})}});
  auto entry = table({{"version", "ostrel"}, {"generation", 2}, {"dez", dez}});
  const std::string before = text(dez);
  // The route ends in nevrin, not in the starting edition, yet the first record's values must be
  // found there.
  for (const char* edition : {"brakken", "ostrel", "torvane", "nevrin"}) go(entry, edition);
  const Value home = entry->get("dez");
  // Compared as text inside a table, because dvs is a table of its own and equal content is what
  // matters, not the same object.
  for (const char* field :
       {"species", "level", "dvs", "nickname", "ot", "otId", "happiness", "caughtTime", "caughtLevel", "caughtLocation", "caughtByGender"})
    EXPECT_EQ(text(table({{"x", home[field]}})), text(table({{"x", dez->get(field)}}))) << field;
  EXPECT_EQ(home["statExp"]["hp"], 900);
  EXPECT_EQ(home["moves"][1]["id"], "TACKLE");
  EXPECT_EQ(home["shiny"], true);
  EXPECT_EQ(text(dez), before);
}

TEST(Conversion, EveryPracticeCreatureFindsItsWayBack) {
  Catalog& catalog = practiceCatalog();
  int there = 0;
  for (const char* start : {"tobrin", "ostrel"})
    for (const auto& [species, row] : *catalog.get(start).kivvet)
      for (int n = 0; n < 6; ++n) {
        // Six variants: attack runs 15, 12, 9, 6, 3, 0 and the level 5, 24, 43, 62, 81, 100. The
        // odd ones have 10 in defense, speed and special; with attack 6, at n = 3, that makes a
        // shiny one in the second generation.
        const int dv = n * 3;
        auto dvs = table({{"attack", 15 - dv}, {"defense", 10}, {"speed", n % 2 ? 10 : dv}, {"special", 10}});
        // Attack supplies the 8 and speed the 2 of the hit point DV; defense and special are 10,
        // even, and add nothing. Attack 15 gives 8, attack 12 gives 0.
        dvs->set("hp", 8 * ((15 - dv) & 1) + 2 * (dvs->get("speed").whole() & 1));
        const int level = 5 + n * 19;
        auto dez = table({{"species", species},
                          {"level", level},
                          {"dvs", dvs},
                          {"ot", "MAX"},
                          {"otId", 300 + n},
                          {"moves", list()},
                          {"statExp", table()}});
        if (n % 2 && catalog.get(start).generation == 2) dez->set("item", "POTION");
        auto entry = table({{"version", start}, {"generation", catalog.get(start).generation}, {"dez", dez}});
        if (!Conversion::convert(entry, catalog.get(start), catalog.get("torvane"))) continue;  // the species is missing there
        go(entry, "torvane");
        const std::string first = text(entry->get("dez"));
        go(entry, start);
        go(entry, "torvane");
        // A creature that went home and came again must look as on its first arrival.
        EXPECT_EQ(text(entry->get("dez")), first) << species.text() << " " << n;
        // The record as that game would save it.
        gen3::Kivvet rules;
        rules.tables.battleMoves = catalog.get("torvane").battleMoves;
        // The game's own class takes a copy and its text is decoded into a fresh table, so the way
        // home cannot depend on getting back the very table that the conversion made.
        entry->set("dez", SaveSerializer::decode(text(gen3::Creature::from(deepCopy(entry->get("dez")), &rules))).value());
        go(entry, start);
        EXPECT_EQ(text(entry->get("dez")), text(dez)) << species.text() << " " << n;  // exactly the same fields
        ++there;
      }
  // Skipped species do not fail the test, so the count shows that enough were really converted.
  EXPECT_GT(there, 300);
}

// Records from saves, trades and memory cards can contain any numbers.
TEST(Conversion, NoNumberOfAStrangerBreaksIt) {
  Catalog& catalog = practiceCatalog();
  auto many = list();
  // Far more than four moves, each with a bonus count that overflows int as soon as it is
  // multiplied.
  for (int i = 0; i < 40; ++i) many->append(table({{"id", "TACKLE"}, {"ppUps", 2147483647}}));
  const Ref<Table> dvs = table({{"attack", 1}, {"defense", 2}, {"speed", 3}, {"special", 4}});
  for (const auto& [start, other] : {std::pair("ostrel", "torvane"), {"torvane", "ostrel"}})
    for (const char* field :
         {"personality", "level", "exp", "experience", "dvs", "ivs", "evs", "statExp", "moves", "pp", "ppBonusesPacked"})
      for (const Value& odd : {Value(), Value(-1), Value(1e300), Value(2147483647), Value("x"), Value(many)}) {
        const CatalogData &from = catalog.get(start), &to = catalog.get(other);
        auto dez = table({{"species", from.speciesOf(7)}, {"level", 20}, {"otId", 7}, {"personality", 9}, {"dvs", dvs}, {"ivs", table()}});
        // One field at a time is odd while the rest stays sensible; Value() removes the field.
        dez->set(field, odd);
        // The archived record is the same table and bears the target's generation, so a conversion
        // that consults the archives meets the odd value too.
        auto entry = table({{"dez", dez}, {"archives", list({table({{"generation", to.generation}, {"dez", dez}})})}});
        const auto made = Conversion::convert(entry, from, to);
        EXPECT_TRUE(!made || SaveSerializer::encode(*made)) << field;
        // The result does not matter, only that the calculation copes with such input.
        Catalog::statsOf(from, dez, Catalog::levelOf(from, dez));
      }
}

// In a trade, only one's own edition's data is available.
TEST(Conversion, ATradeNeedsNoOtherCartridge) {
  Catalog& catalog = practiceCatalog();
  const CatalogData &first = catalog.get("tobrin"), &second = catalog.get("ostrel");
  int traded = 0;
  for (const auto& [species, row] : *first.kivvet) {
    auto dez = table({{"species", species}, {"level", 20}, {"ot", "MAX"}, {"otId", 7}});
    dez->set("dvs", table({{"attack", 1}, {"defense", 2}, {"speed", 3}, {"special", 4}}));
    dez->set("moves", list({table({{"id", "TACKLE"}, {"pp", 5}})}));
    dez->set("catchRate", 45);
    const Value there = second.speciesOf(first.nationalOf(species));
    if (there.isNone()) continue;
    const auto both = Conversion::convert(table({{"dez", dez}}), first, second);
    dez->set("species", there);
    // The species now has the second edition's key, and as(1) lets that edition's data be read as
    // first generation. The result must equal the one made with both editions.
    const auto own = Conversion::convert(table({{"dez", dez}}), second.as(1), second);
    ASSERT_TRUE(both && own);
    EXPECT_EQ(text(*both), text(*own)) << species.text();
    // Catch rate 45 becomes the held item through the table given to practiceCatalog().
    EXPECT_EQ((*own)->get("item"), "BERRY");
    // The offset grows with each species, so experience recomputed from the level alone would be
    // noticed.
    const int exp = Catalog::experienceAt(second, there, 20) + 7 * traded;  // with the same growth curve the experience must be exact
    dez->set("exp", exp);
    EXPECT_EQ((*Conversion::convert(table({{"dez", dez}}), second.as(1), second))->get("experience"), exp) << species.text();
    ++traded;
  }
  EXPECT_GT(traded, 15);
}

// Everything that the box needs is also in the practice editions.
TEST(PracticeCartridges, HaveWhatTheBoxAsksFor) {
  const Ref<Table> codes = practice::codes();
  Catalog catalog(practiceFile, [&](std::string_view name) { return codes->get(name); });
  for (const char* edition : {"brakken", "sollow", "torvane", "garrith", "velmar"}) {
    const CatalogData& data = catalog.get(edition);
    // Slots without a national number are passed over; for the others a record with nothing but
    // the species must already be acceptable.
    for (const auto& [species, name] : *data.names)
      if (data.nationalOf(species) > 0) {
        EXPECT_EQ(catalog.check(edition, table({{"species", species}})).fatal, "") << toText(name);
      }
    for (int award = 1; award <= int(std::size(GiftEggs::AWARDS)); ++award) {
      const auto egg = GiftEggs::create(data, award, 1);
      ASSERT_TRUE(egg) << edition << " " << award << ": " << egg.error();
      EXPECT_EQ(catalog.compatible(table({{"generation", 3}, {"dez", egg->dez}}), edition).fatal, "") << edition << " " << award;
    }
    // Events refer to their item by name, so that name must be found among the items of each
    // edition tried here.
    for (const auto& [id, event] : *codes->get("events").table())
      EXPECT_FALSE(CatalogData::findKey(*data.items, event["name"].text()).isNone()) << edition << " " << event["name"].text();
  }
  for (const auto& [rate, item] : *codes->get("catchRateItems").table())
    EXPECT_TRUE(Catalog::knownItem(catalog.get("ostrel"), item)) << item.text();
}

}  // namespace box
