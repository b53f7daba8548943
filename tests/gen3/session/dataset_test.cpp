// The cache of an edition as its game reads it.
#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>
#include <fstream>

#include "gen3/session/bench.hpp"

namespace gen3 {
namespace {

// Counts what a layout asks to have redrawn, single cells apart from the whole layer, so tests can
// tell which way was taken.
struct Layer : TileLayer {
  int cells = 0, whole = 0;
  void invalidateLayoutCell(const LayoutNative&, int, int) override { ++cells; }
  void invalidateLayer() override { ++whole; }
};

// Three by two cells with a border of two by two: metatiles 1 to 6, border 11 to 14.
std::string smallLayout() {
  // The length is given because the text contains zero bytes, at the first of which it would
  // otherwise end. The last six bytes hold width 3, height 2 and the border's 2 by 2.
  std::string file("MID1\0\0\0\0\0\0\3\0\2\0\2\2", 16);
  for (char mid : {11, 12, 13, 14}) file += {mid, 0};
  // Four bytes for a cell, against two for a border entry: the metatile with its low byte first,
  // then 0 for collision and 3 for elevation.
  for (char mid : {1, 2, 3, 4, 5, 6}) file += {mid, 0, 0, 3};
  return file;
}

}  // namespace

TEST(Dataset, MakesEveryMapOfThePracticeCartridges) {
  for (const char* edition : {"brakken", "torvane"}) {
    tests::PracticeGame p(edition);
    p.hydrate();
    const Table& maps = *p.game->data->get("maps").table();
    const auto start = p.game->catalog.newGameStart();
    ASSERT_TRUE(start);
    EXPECT_TRUE(p.game->catalog.isGame3Map(start->map));
    ASSERT_TRUE(maps.has(Value(start->map)));
    for (const auto& [id, value] : maps) {
      SCOPED_TRACE(std::string(id.text()));
      MapDef& map = *value.as<MapDef>();
      ASSERT_TRUE(map.midLayout);
      EXPECT_EQ(map.midLayout->width, map.width);
      EXPECT_EQ(map.midLayout->collArray().size(), size_t(map.width * map.height));
      EXPECT_TRUE(map.regionMapSectionId && map.music);
      // Group and number from the map's row must lead back to the same map, so no two maps may
      // share a pair.
      EXPECT_EQ(p.game->catalog.mapIdFor(p.game->catalog.rowOf(map.id)["group"].whole(), p.game->catalog.rowOf(map.id)["num"].whole()),
                map.id);
      for (const auto& [place, warp] : *map.warps)
        if (warp["destMap"].isText()) {
          // Throws if the destination does not exist, which also fails the test.
          MapDef& there = p.map(warp["destMap"].text());
          EXPECT_LE(warp["destWarp"].whole(), int(there.warps->length()));
        }
      for (const auto& [place, edge] : *map.connections) EXPECT_TRUE(maps.has(edge["map"]));
    }
    EXPECT_EQ(p.game->catalog.forConst("MAP_HOME_TOWN"), std::string(p.game->profile().map.enginePrefix) + "HOME_TOWN");
    EXPECT_FALSE(p.game->easyChat.groupName(4).empty());
  }
}

TEST(Dataset, TakesWhatTheRegistryLacksFromTheHeader) {
  tests::PracticeGame p("torvane");
  const std::string root = "torvane/data/generated/gba/";
  // Music is 7 here and 9 in the header: the registry wins, and the header only fills in what it
  // lacks. Group 3 and number 0 also lead to the header's folder, 3_0.
  p.files.files[root + "registry.tdat"] = "return {maps={A={group=3,num=0,music=7}}}\n";
  p.files.files[root + "native/manifest.tdat"] = "return {layouts={A={width=5,height=4,pair=\"p\"},B={}}}\n";
  p.files.files[root + "connections.tdat"] = "return {A={{dir=\"dive\",map=\"B\",offset=1},{dir=\"dive\",map=\"B\",offset=2}}}\n";
  p.files.files[root + "map_tree/maps/3_0/header.json"] = R"({"music":9,"mapType":5,"showMapName":true,"floorNum":-1})";
  p.files.files[root + "native/layouts/B.mid"] = smallLayout();
  p.hydrate();
  const MapDef &a = p.map("A"), &b = p.map("B");
  EXPECT_EQ(a.music, 7);
  EXPECT_EQ(a.showMapName, 1);
  EXPECT_EQ(a.floorNum, -1);
  EXPECT_EQ(a.kind + a.environment, "routeUNDERWATER");
  // Of two dive connections the later one is kept.
  EXPECT_EQ(a.dive->get("offset"), 2);
  // Packs both sizes into one number: 5 by 4 gives 54.
  EXPECT_EQ(a.width * 10 + a.height, 54);
  // Asks only whether the layout has been loaded. Hydrating must leave that until the layout is
  // needed.
  EXPECT_FALSE(a.midLayout.known());
  // The manifest has no size for B, so 3 by 2 comes from the layout file, while the layout itself
  // stays unread. That is why breaking the file afterwards still has an effect.
  EXPECT_EQ(b.width * 10 + b.height, 32);

  // Missing or broken when it is first needed: empty, and not read again.
  p.files.files[root + "native/layouts/B.mid"] = "MID";
  EXPECT_FALSE(b.midLayout);
  p.files.files[root + "native/layouts/B.mid"] = smallLayout();
  EXPECT_FALSE(b.midLayout);

  p.files.files.erase(root + "connections.tdat");
  try {
    p.hydrate();
    // Reached only if hydrate does not throw.
    FAIL();
  } catch (const std::runtime_error& e) {
    EXPECT_STREQ(e.what(), "game3 dataset: connections.tdat missing from the torvane cache");
  }
}

TEST(Dataset, OldCachesWithoutConnectionsStillConnectTheFirstMaps) {
  tests::PracticeGame p("brakken");
  const std::string root = "brakken/data/generated/gba/";
  p.files.files.erase(root + "connections.tdat");
  // Leaves just the two maps whose connections are known without the file. In the test before,
  // other maps without it are an error.
  p.files.files[root + "native/manifest.tdat"] = "return {layouts={BK_HOME_TOWN={},BK_ROUTE_1={}}}\n";
  p.hydrate();
  EXPECT_EQ(p.map("BK_HOME_TOWN").connections->get("north")["map"], "BK_ROUTE_1");
  EXPECT_EQ(p.map("BK_ROUTE_1").connections->get("north")["offset"], -12);
}

TEST(DatasetCache, ReadsFromAnOverriddenFolder) {
  tests::PracticeGame p("brakken");
  DatasetCache& cache = p.game->cache;
  const std::string file = "data/generated/gba/mine.txt";
  ASSERT_TRUE(cache.write(file, "cache"));
  // The edition's folder is put in front, so caches of different editions stay apart.
  EXPECT_EQ(p.files.files["brakken/" + file], "cache");
  EXPECT_FALSE(cache.write("saves/other", "x"));
  EXPECT_EQ(cache.read(file), "cache");
  EXPECT_EQ(cache.assetWorkerSpec("data/generated/gba/ow_sprites", "sheet", "0")->prefix, "brakken/");
  EXPECT_FALSE(cache.assetWorkerSpec("data/generated/gba/ow_sprites", "pair", "0"));

  // mkdtemp writes the folder's real name over the X's, so this must be an array of its own and
  // not a pointer to a literal.
  char name[] = "/tmp/tarnwick-cache-XXXXXX";
  const std::string folder = mkdtemp(name);
  // The stream is a temporary, so the file is closed and complete before the next line.
  std::ofstream(folder + "/mine.txt") << "folder";
  std::ofstream(folder + "/empty.txt");
  cache.cacheRootOverride = folder;
  // The override stands for data/generated/gba itself, so only mine.txt is looked up in it. A full
  // path into the folder works too.
  EXPECT_EQ(cache.read(file), "folder");
  EXPECT_EQ(cache.read(folder + "/mine.txt"), "folder");
  // An empty file counts as missing.
  EXPECT_FALSE(cache.exists("data/generated/gba/empty.txt"));
  // With an override in place nothing is written, neither to the folder nor to the cache.
  EXPECT_FALSE(cache.write(file, "x"));
  std::filesystem::remove_all(folder);

  EXPECT_FALSE(cache.paths.setRoot(""));
  EXPECT_EQ(cache.paths.NATIVE_ROOT, "data/generated/gba/native");
}

TEST(LayoutNative, KeepsTheCartridgesCellsBelowOverrides) {
  tests::Gen3Bench b;
  Layer layer;
  b.game->tileLayer = &layer;
  auto file = std::make_shared<const std::string>(smallLayout());
  Ref<LayoutNative> layout = LayoutNative::fromDecoded(*DecodedLayout::decode(*file), "A", "", file);
  // Through this the layout reaches the tile layer that counts its changes. Being weak, it does
  // not keep the game alive.
  layout->game = Weak<Game>(b.game);
  EXPECT_EQ(layout->midAt(2, 1), 6);
  // Outside the map the border repeats every two cells, also to the left and above: −1 falls on
  // its second column and row, which is 14, and x 3 on its second column, 12.
  EXPECT_EQ(layout->midAt(-1, -1), 14);
  EXPECT_EQ(layout->midAt(3, 0), 12);
  EXPECT_EQ(layout->cellAt(3, 0), (LayoutCell{12, 0xFF, 0}));

  layout->applyOverride(0, 0, {7});
  layout->applyOverride(2000, 0, {8});
  // An override replaces the whole cell, so the elevation 3 from the file is gone too.
  // setMetatiles below changes only the parts it is given and keeps that 3.
  EXPECT_EQ(layout->cellAt(0, 0), (LayoutCell{7, 0xFF, 0}));
  // If cells were numbered as y * 1024 + x, the override at 2000, 0 would land on 976, 1, which
  // must still show the border's 13.
  EXPECT_EQ(layout->midAt(2000 - 1024, 1), 13);  // no other cell changes
  EXPECT_EQ(layout->revision, 2);
  const LayoutNative::Change twice[] = {{.x = 1, .y = 0, .mid = 9}, {.x = 1, .y = 0, .coll = 7}};
  EXPECT_EQ(layout->setMetatiles(twice), 2);
  EXPECT_EQ(layout->cellAt(1, 0), (LayoutCell{9, 7, 3}));
  EXPECT_EQ(layer.cells, 4);
  layout->setMetatiles(std::vector<LayoutNative::Change>(65));
  // 4 single cells and 1 whole layer: the 65 changes cause one complete redraw and no single ones.
  // The revision goes up once for a call, however many changes it has.
  EXPECT_EQ(layer.cells * 10 + layer.whole, 41);
  EXPECT_EQ(layout->revision, 4);

  const auto packed = layout->workerPacked(false);
  ASSERT_TRUE(packed);
  // Cell 4 lies at 1, 1 and holds metatile 5. The packed bytes are the cartridge's own, and the
  // overrides travel beside them.
  EXPECT_EQ(uint8_t((*packed->blob)[packed->off + 4 * 4]), 5);
  EXPECT_EQ(packed->overrides.at(LayoutNative::key(1, 0)), 9);
  EXPECT_FALSE(layout->workerPacked(true));

  layout->clearOverrides();
  layout->clearOverrides();
  // Only the first of the two calls counts, as the second has nothing left to clear.
  EXPECT_EQ(layout->revision, 5);
  EXPECT_EQ(layout->midAt(0, 0), 1);

  // A mod's own lookup, which calls the one it replaces.
  const Value before = layout->get("midAt");
  layout->set("midAt", function([before](Args a) { return Results(before.function()->call(a)[0].whole() + 100); }));
  EXPECT_EQ(layout->midAt(0, 0), 101);
  // Packed cells would still say 1 where the replaced lookup says 101, so none are handed out.
  EXPECT_FALSE(layout->workerPacked(false));

  // Header, border and four of the six cells. The missing cells read as default ones, but a file
  // that ends inside the border is refused altogether.
  std::string cut = smallLayout().substr(0, 16 + 8 + 4 * 4);
  layout = LayoutNative::fromDecoded(*DecodedLayout::decode(cut), "A", "p");
  EXPECT_EQ(layout->cellAt(2, 1), LayoutCell());
  EXPECT_EQ(layout->collArray().back(), 0xFF);
  EXPECT_FALSE(DecodedLayout::decode(cut.substr(0, 20)));
}

TEST(EasyChatText, SpeaksThePlayersLanguage) {
  // A word's number is its group times 512 plus its index, and the index keeps only nine bits: 600
  // becomes 88, and 9 * 512 + 88 is 4696.
  EXPECT_EQ(EasyChatText::encodeWord(9, 600), 4696);
  EXPECT_EQ(EasyChatText::decodeWord(0xFFFF), (EasyChatText::Place{127, 511}));

  tests::Gen3Bench b;
  EasyChatText& words = b.game->easyChat;
  EXPECT_EQ(words.groups().size(), 0u) << "no letter may end the game";
  auto word = [](int id, const char* text) { return table({{"id", id}, {"text", text}}); };
  auto group = [](int id, const char* name, Ref<Table> list) { return table({{"id", id}, {"name", name}, {"words", list}}); };
  auto groups = table();
  groups->set(0, group(0, "CREATURES", list({word(1, "TICK")})));
  // 2048 is 4 * 512, so these words do belong to group 4.
  groups->set(4, group(4, "GREETINGS", list({word(2048, "HELLO"), word(2049, "BYE")})));
  words.install(*table({{"groups", groups}}));
  EXPECT_EQ(words.word(0xFFFF) + words.word(99), "???");
  // 0xFFFF stands for no word; the phrase leaves it out without an empty line.
  const int three[] = {2048, 0xFFFF, 2049};
  EXPECT_EQ(words.phrase(three), "HELLO\nBYE");

  words.speciesName = [](int species) { return species == 1 ? "Tock" : ""; };
  b.game->strings.load(*table({{"strings", table({{"TICK", "plain"}, {"HELLO", "Hallo"}, {"easyChat.GREETINGS|BYE", "Bis dann"}})}}));
  EXPECT_EQ(words.word(1), "Tock");  // creatures have names of their own
  EXPECT_EQ(words.phrase(three), "Hallo\nBis dann");
  // A translation made for the group's word comes before the creature's own name, which in turn
  // came before the plain "TICK" above. A word can also be translated by its number.
  b.game->strings.load(*table({{"strings", table({{"easyChat.CREATURES|TICK", "Zecke"}, {"easyChat.word[2048]", "Servus"}})}}));
  EXPECT_EQ(words.word(1) + words.word(2048), "ZeckeServus");
}

}  // namespace gen3
