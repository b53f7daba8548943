/*
 * Runs WatchTranslate from start to end on files held in memory. A small made-up cartridge image
 * is read through a manifest and a recipe, its texts go into a cache, and patchBundle puts them
 * over the English scripts. The tests share one Traveller, whose files outlive each call of
 * open(), so a second open() behaves like the next launch of the game with whatever the first one
 * left behind.
 */
#include "touch/watch_translate.hpp"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "creatures/text_ir.hpp"
#include "host/system_scripted.hpp"
#include "import/manifest.hpp"
#include "practice/memory_files.hpp"
#include "tests_support.hpp"

namespace touch {
namespace {

// A French watch, and a player who has a French cartridge image.
struct Traveller {
  static constexpr size_t HELLO = 0x1000, BYE = 0x2000, CODE = 0x3000;
  tests::Bench bench;
  import::MemoryFiles files;
  core::FrameWindow window;
  host::ScriptedSystem system;
  // These four are built by open() in this order, because each later one may take the earlier
  // ones. Members are destroyed backwards, so translate goes before what it was built from.
  std::optional<Watch> watch;
  std::optional<WatchText> text;
  std::optional<import::Manifests> manifests;
  std::optional<WatchTranslate> translate;

  explicit Traveller(const char* locale = "fr-FR") {
    system.variables = {{"VASTREL_WATCH", "1"}, {"VASTREL_LOCALE", locale}};
    files.files["tools/rom_manifest_brakken.json"] = R"({"format": 1, "edition": "brakken", "revisions": [],
      "codes": {"languages": {"fr": "FRXX"}},
      "namedTexts": {"hello": 256, "bye": 512, "sign": 768}, "namedBattleTexts": {"hit": 1024}})";
    // The offsets are decimal: 4096 is HELLO, 8192 BYE and 12288 CODE. The manifest has no text
    // called nobody, and the number for hit is too large for a 64-bit integer.
    files.files["watchlang/recipe_fr.json"] =
        R"({"hello": 4096, "bye" : 8192, "sign": 12288, "nobody": 4096, "hit": 99999999999999999999999})";
  }
  WatchTranslate& open() {
    watch.emplace(system, files, bench.clock, window);
    text.emplace(*watch, system, files);
    manifests.emplace(files, bench.versions);
    return translate.emplace(*watch, *text, WatchTranslate::Links{files, bench.clock, *manifests});
  }
  static std::string image(std::string_view code = "FRXX", size_t size = WatchTranslate::SMALLEST_ROM) {
    std::string rom(size, '\0');
    rom.replace(0xAC, code.size(), code);
    // The length is given because the text holds a zero byte, at which a plain C string would end.
    rom.replace(HELLO, 12, "\xBB\xD5\xD6\xD7\xD8\xD9\xDA\x00\xFD\x01\x1B\xFF", 12);  // letters, a blank, the player's name, an accent
    rom.replace(BYE, 5, "\xBC\xFD\x02\xAB\xFF", 5);                                  // a placeholder, which needs a value
    for (size_t i = 0; i < 2000; ++i) rom[CODE + i] = "\xA1\xA2\xAB\xAC"[i % 4];     // digits without an end
    return rom;
  }
  // The same greeting is there twice, by name and by address: the manifest puts hello at 256,
  // which is 0x100, hence g3:08000100. Both must end up translated alike.
  static Ref<Table> scripts() {
    auto line = [](const char* words) { return list({table({{"t", "text"}, {"s", words}}), table({{"t", "player"}})}); };
    return table({{"text", table({{"hello", line("Hello ")}, {"g3:08000100", line("Hello ")}, {"bye", line("Bye ")}})}});
  }
};

TEST(WatchTranslate, AnImageIsReadOnceAndItsTextsStay) {
  Traveller t;
  t.files.files["idioma/BRAKKEN_FR.gba"] = Traveller::image();
  t.files.files["idioma/BRAKKEN_FR.gba.part"] = "half";
  ASSERT_TRUE(t.open().start("brakken")) << t.translate->status;
  // Of the five recipe entries two become texts. Only two of the other three count as rejected.
  EXPECT_THAT(t.translate->status, testing::HasSubstr("2 texts, 2 rejected"));
  // A successful start removes the image and the half-finished .part beside it.
  EXPECT_TRUE(t.files.list("idioma").empty());

  // The first round uses the texts just read. The second opens everything anew, when no image is
  // left and only the cache can supply them.
  for (bool cached : {false, true}) {
    if (cached) {
      ASSERT_TRUE(t.open().start("brakken"));
      EXPECT_EQ(t.translate->status, "fr: 2 texts from cache");
    }
    const Ref<Table> scripts = Traveller::scripts();
    t.translate->patchBundle(*scripts);
    const Value text = scripts->get("text");
    EXPECT_EQ(creatures::TextIr::plain(text["hello"]), creatures::TextIr::plain(text["g3:08000100"]));
    EXPECT_THAT(creatures::TextIr::plain(text["hello"]), testing::StartsWith("Aabcdef "));
    EXPECT_THAT(creatures::TextIr::plain(text["hello"]), testing::EndsWith("é"));
    EXPECT_THAT(creatures::TextIr::plain(text["bye"]), testing::StartsWith("Bye")) << "the game would have nothing to fill in there";
    // Patching a bundle that is already patched must give the same counts: hello is translated,
    // bye is kept in English.
    t.translate->patchBundle(*scripts);
    EXPECT_THAT(t.translate->status, testing::HasSubstr("1 texts translated (1 kept"));
  }
  // One more blank leaves the JSON's meaning as it was, yet the cache no longer fits. With the
  // image gone there is nothing to read again, so start fails.
  t.files.files["watchlang/recipe_fr.json"] += " ";
  EXPECT_FALSE(t.open().start("brakken")) << "made by another recipe";
}

TEST(WatchTranslate, WhatIsWrongLeavesTheGameInEnglish) {
  struct Case {
    const char *locale, *edition;
    std::string image;
    const char* status;
  };
  const std::string good = Traveller::image();
  // German and Italian both lack a recipe here but get different messages. The fixture has a
  // manifest for brakken alone, so tobrin gives no status at all. Cutting one byte off makes the
  // image smaller than SMALLEST_ROM, and it then counts as no ROM.
  for (const Case& c : {Case{"en", "brakken", good, "language en: original text"},
                        {"de", "brakken", good, "language de: no recipe yet, English text"},
                        {"it", "brakken", good, "language it: watchlang/recipe_it.json missing"},
                        {"fr", "tobrin", good, ""},
                        {"fr", "brakken", good.substr(1), "language fr: no cache and no ROM in idioma/ (brakken_fr.gba), English text"},
                        {"fr", "brakken", Traveller::image("USXX"), "language fr failed: idioma/brakken_fr.gba is USXX, not FRXX"}}) {
    Traveller t(c.locale);
    t.files.files["idioma/brakken_fr.gba"] = c.image;
    EXPECT_FALSE(t.open().start(c.edition));
    EXPECT_EQ(t.translate->status, c.status);
    EXPECT_EQ(t.files.list("idioma").size(), 1u) << "nobody's image is thrown away unread";
  }
}

// A cache file of another program, or only half of one.
TEST(WatchTranslate, ADamagedCacheIsNone) {
  Traveller t;
  t.files.files["idioma/brakken_fr.gba"] = Traveller::image();
  ASSERT_TRUE(t.open().start(""));
  // The reference writes straight into the stored file. It holds only while the entry is not
  // erased, so a refused cache has to stay in its folder.
  std::string& cache = t.files.files["watchlang-cache/fr/text.tdat"];
  const std::string whole = cache;
  // In turn a cache cut in half, one with a foreign line in front, and an empty one.
  for (const std::string& bad : {whole.substr(0, whole.size() / 2), std::string("os.exit()\n") + whole, std::string()}) {
    cache = bad;
    EXPECT_FALSE(t.open().start("brakken"));
  }
  cache = whole;
  EXPECT_TRUE(t.open().start("brakken"));
}

}  // namespace
}  // namespace touch
