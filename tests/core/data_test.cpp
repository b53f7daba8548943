/*
 * Loads generated tables from a cache in memory into a Data and checks the tree that results. Most
 * tests describe a cache by its few interesting tables, run it through `load` for one edition, and
 * read values back by path. They cover which tables an edition can do without, which defaults are
 * filled in, and what remains after a failed or repeated load. The last two work on plain tables,
 * without a load.
 */
#include <gtest/gtest.h>

#include "base/logger.hpp"
#include "base/save_serializer.hpp"
#include "core/dataset_hydration.hpp"
#include "tests_support.hpp"

namespace core {
namespace {

// A cache of empty tables, but for what a test writes into it.
struct Cache : tests::MemoryCache {
  // The order matters: empty tables first, then the given ones over them, then the removals. A
  // name in both lists therefore ends up missing.
  explicit Cache(std::initializer_list<std::pair<const char*, const char*>> tables = {}, std::initializer_list<const char*> missing = {}) {
    for (const char* name :
         {"constants", "maps", "tilesets", "text", "text_pointers", "trainer_headers", "font", "sprites", "kivvet", "moves", "items",
          "type_chart", "trainers", "encounters", "field", "battle_anims", "audio", "palettes", "icons"})
      put(name, "{}");
    for (auto [name, table] : tables) put(name, table);
    for (const char* name : missing) files.erase("data/generated/" + std::string(name) + ".tdat");
  }
  // A table file is a chunk that returns its table, so `table` has to be a complete literal with
  // its braces.
  void put(const std::string& name, const std::string& table) { files["data/generated/" + name + ".tdat"] = "return " + table + "\n"; }
};

// The cache is a copy that ends with this call, so what a test reads afterwards has to live in
// `data`. The edition must be a known one, since the result of `find` is used unchecked.
Result<> load(Data& data, Cache cache, std::string_view edition = "tobrin") {
  return data.load(cache, *GameVersion::find(edition), DatasetHydration());
}

}  // namespace

TEST(Data, IsOneTreeThatEverybodySees) {
  Data data;
  // Taken before the first load on purpose: loading, unloading and loading again must fill and
  // empty this same table, not put another in its place. Whoever holds it sees every change.
  Ref<Table> seen = data.tables();
  ASSERT_TRUE(load(data, Cache({{"moves", "{ TACKLE = { power = 35 } }"}, {"kivvet", "{ A = { dex = 3 }, note = 1 }"}}, {"audio"})));
  // The species count takes each entry of the table, `note` as well as A.
  EXPECT_EQ(Logger::history().back(), "[info] generated data loaded (0 maps, 2 species, 1 moves)");
  EXPECT_EQ(Logger::history().end()[-2], "[warn] optional data module 'audio' missing (feature disabled)");
  EXPECT_FALSE(seen->has("audio"));

  (*Data::ensure(*seen, "strings"))->set("YES", "JA");  // as a mod does
  data["moves"]["TACKLE"].table()->set("power", 40);
  EXPECT_EQ(seen->get("moves")["TACKLE"]["power"], 40);
  data.unloadGenerated();
  EXPECT_EQ(seen->size(), 0u);
  // The change to 40 is gone after a new load, so mods have to make theirs again.
  ASSERT_TRUE(load(data, Cache({{"moves", "{ TACKLE = { power = 35 } }"}})));
  EXPECT_EQ(seen->get("moves")["TACKLE"]["power"], 35);
}

TEST(Data, MissingTablesSayWhatToDo) {
  Data data;
  std::string message =
      "missing generated data module 'data/generated/moves.tdat'.\nImport the ROM again or rebuild developer data.\n(nil)";
  EXPECT_EQ(load(data, Cache({}, {"moves"})).error(), message);
  // A table that is no plain literal is refused with the same message as a missing file.
  EXPECT_EQ(load(data, Cache({{"moves", "os.exit()"}})).error(), message);
  EXPECT_FALSE(load(data, Cache({}, {"field"})));
  // Without `field` the default edition fails to load, but this one has defaults for it, such as
  // the start map.
  ASSERT_TRUE(load(data, Cache({}, {"field", "text_pointers", "trainer_headers"}), "ostrel"));
  EXPECT_EQ(data["field"]["boot"]["startMap"], "HOME_HOUSE_2F");

  tests::MemoryFs paths;
  paths.files["/dev data/constants.tdat"] = "return { bagSize = 30 }\n";
  DataFolder folder{paths, "/dev data"};
  Cache cache;
  // With a folder given the tables come from there. The cache holds a `maps` table, yet the load
  // fails because the folder has none.
  auto loaded = data.load(cache, *GameVersion::find("tobrin"), DatasetHydration(), &folder);
  EXPECT_EQ(loaded.error(), "missing data module '/dev data/maps.tdat' (VASTREL_DATA_DIR).\n(no file: /dev data/maps.tdat)");
  // Tables are stored as they are read, so those that came before the failure stay in the tree.
  EXPECT_EQ(data["constants"]["bagSize"], 30);
}

TEST(Data, DefaultsFillOnlyWhatTheCacheLacks) {
  Data data;
  ASSERT_TRUE(load(data, Cache({{"constants", "{ bagSize = 30 }"},
                                {"kivvet", "{ A = { dex = 1025 }, B = { dex = 7 } }"},
                                {"field", "{ boot = { startX = 9 }, presetNames = { player = { \"X\" } } }"},
                                {"trainer_headers", "{ FightingDojo = { [1] = { range = 4 } } }"}})));
  const Value constants = data["constants"], boot = data["field"]["boot"];
  EXPECT_EQ(constants["bagSize"], 30);
  EXPECT_EQ(constants["partyMax"], 6);
  EXPECT_EQ(constants["badges"][8]["id"], "R1_BADGE_8");
  // The size is the highest dex number and not the count of species, which is 2 here. The digits
  // follow from it: 1025 has four.
  EXPECT_EQ(constants["dexSize"], 1025);
  EXPECT_EQ(constants["dexDigits"], 4);
  EXPECT_EQ(boot["startX"], 9);
  EXPECT_EQ(boot["startY"], 6);
  EXPECT_EQ(boot["screens"]["splash"], "IntroMovie");
  // The cache wrote `presetNames` beside `boot`; its names arrive under `boot.namePresets`, and
  // only the list it lacks, `rival`, comes from the defaults.
  EXPECT_EQ(boot["namePresets"]["player"][1], "X");
  EXPECT_EQ(boot["namePresets"]["rival"][1], "SEMMET");
  EXPECT_EQ(data.trainerHeader("FightingDojo", 1)["range"], 4);
  // The three numbers differ: header 8 has trainer 6 in its event and trainer 7 in its text. They
  // cannot be derived from one another by name.
  EXPECT_EQ(data.trainerHeader("Town10Gym", 8)["event"], "EVENT_BEAT_TOWN10_GYM_TRAINER_6");
  EXPECT_EQ(data.trainerHeader("Town10Gym", 8)["won"], "_Town10GymTrainer7WonText");
  EXPECT_TRUE(data.trainerHeader("MtCragB2F", 1)["range"].isNone());

  // This edition swaps the common splash screen for its own, but leaves a screen that somebody
  // else has set.
  for (auto [written, shown] : {std::pair("IntroMovie", "VessikIntro"), std::pair("Own", "Own")}) {
    std::string field = "{ introSpeech = {}, boot = { screens = { splash = '" + std::string(written) + "' } } }";
    std::replace(field.begin(), field.end(), '\'', '"');
    // The pointer from `c_str` lasts as long as `field`, which is enough because the cache copies
    // the text.
    ASSERT_TRUE(load(data, Cache({{"field", field.c_str()}}), "vessik"));
    EXPECT_EQ(data["field"]["boot"]["screens"]["splash"], shown);
    EXPECT_EQ(data["field"]["introSpeech"]["demoSpecies"], "FOLLOWER");
  }

  Data third;  // reads nothing
  ASSERT_TRUE(load(third, Cache({{"constants", "{ dexDigits = 4 }"}}, {"maps"}), "velmar"));
  // This edition ignores the cache: its four digits give way to three for 386, and the missing
  // `maps` does no harm.
  EXPECT_EQ(third["constants"]["dexSize"], 386);
  EXPECT_EQ(third["constants"]["dexDigits"], 3);
  EXPECT_TRUE(third["audio"].isTable());
  EXPECT_TRUE(third["field"]["boot"].isNone());
}

TEST(Data, FindsTheTextOfAMap) {
  Data data;
  ASSERT_TRUE(load(data, Cache({{"text", "{ _Sign = \"Town\", _Wrapped = \"Hi\" }"},
                                {"text_pointers",
                                 "{ Town = { SIGN = { text = \"_Sign\", asm = true }, BOY = { label = \"Wrapped\", asm = true },"
                                 " LOST = { text = \"_Lost\", asm = true } } }"}})));
  struct {
    const char* constant;
    Value text;
    bool script;
  } cases[] = {{"SIGN", "Town", true}, {"BOY", "Hi", false}, {"LOST", {}, true}, {"NOBODY", {}, false}};
  // SIGN is found by its text name. BOY has only a label, found as "_Wrapped", and then counts as
  // plain text despite its `asm`. LOST names a text that does not exist and stays a script without
  // text; NOBODY has no entry at all.
  for (const auto& c : cases) {
    auto line = data.resolveText("Town", c.constant);
    EXPECT_EQ(line.text, c.text) << c.constant;
    EXPECT_EQ(line.script, c.script) << c.constant;
  }
}

TEST(Data, PathsOfMods) {
  auto dataset = table({{"x", 1}});
  // The empty part between the two dots is skipped, and missing tables are made on the way. A path
  // that exists returns the table already there.
  auto made = Data::ensure(*dataset, "a..b.c");
  ASSERT_TRUE(made);
  EXPECT_EQ(dataset->get("a")["b"]["c"].table(), made->get());
  EXPECT_EQ(Data::ensure(*dataset, "a.b")->get(), dataset->get("a")["b"].table());
  // A number stands in the way, so this fails and leaves it alone instead of replacing it with a
  // table.
  EXPECT_FALSE(Data::ensure(*dataset, "x.y"));
  EXPECT_EQ(dataset->get("x"), 1);
}

TEST(DatasetHydration, GenerationTwo) {
  DatasetHydration hydration;
  // The builder of held items is supplied from outside and gets the `items` table, here with BERRY
  // = 4, which comes back as `seen`.
  hydration.heldItems = [](const Value& items) { return table({{"seen", items["BERRY"]}}); };
  auto dataset = SaveSerializer::decode(
                     "return { type_chart = { matchups = { [1] = 1 }, foresightMatchups = { [1] = 2, [2] = 3 } }, items = { BERRY = 4 },"
                     " gen2MenuGfx = { emotes = 5 } }")
                     .value();
  hydration.apply(*dataset, *GameVersion::find("nevrin"));
  // The foresight entries are added behind the ordinary ones: 1, then 2 and 3.
  EXPECT_TRUE(deepEqual(dataset->get("type_chart")["matchups"], list({1, 2, 3})));
  EXPECT_EQ(dataset->get("gen2HeldItems")["seen"], 4);
  EXPECT_TRUE(dataset->get("constants").isNone());
  EXPECT_EQ(DatasetHydration::seedGen2Field(*dataset)->get("emotes"), 5);
}

}  // namespace core
