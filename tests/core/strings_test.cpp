// The text catalog and the cartridge's own lines.
#include <gtest/gtest.h>

#include "base/logger.hpp"
#include "core/rom_text.hpp"

namespace core {
namespace {

// Counts the catalog's warnings in the log history. The history may hold lines from earlier tests,
// so callers compare two counts instead of expecting a fixed one.
int warnings() {
  int count = 0;
  for (const std::string& line : Logger::history()) count += line.starts_with("[warn] strings: ");
  return count;
}

// Wraps the entries in a dataset with a "strings" table, the shape that load() reads.
Strings catalog(std::initializer_list<std::pair<std::string_view, Value>> entries) {
  Strings S;
  S.load(*table({{"strings", table(entries)}}));
  return S;
}

}  // namespace

TEST(Strings, WithoutACatalogEverythingIsEnglish) {
  Strings S;
  EXPECT_EQ(S("%s gained %d EXP!", "TOBRIN", 30), "TOBRIN gained 30 EXP!");
  // Without values the text is not formatted at all, so %s and %% stay as written. One value is
  // enough to start formatting, and then %% becomes %.
  EXPECT_EQ(S("%s gained %d EXP!"), "%s gained %d EXP!");
  EXPECT_EQ(S("100%% sure"), "100%% sure");
  EXPECT_EQ(S("100%% sure", 1), "100% sure");
  EXPECT_EQ(S("100%% sure", "x"), "100% sure");
  EXPECT_EQ(S("%d of %d", 1), "%d of %d");  // the call gives fewer values than its own text needs
  EXPECT_EQ(S.translate("SAVE", "", {}), std::nullopt);
  EXPECT_EQ(S.translateLabel("menu.save", "SAVE", {}), std::nullopt);
}

// An entry's key is the English text, a context and the text joined by a bar, or a label such as
// menu[2]. Formatted translations are checked against the values of the call before they are used.
TEST(Strings, TranslationsFallBackToEnglish) {
  Strings S = catalog({{"BUG", "KÄFER"},
                       {"easyChat.group|BUG", "FEHLER"},
                       {"%s hit %s", "%2$s von %1$s getroffen"},
                       {"%s used %d", "%1$s: %1$s"},
                       {"a %s", "%1$s, %2$s"},
                       {"b %s %s", "%1$s %s"},
                       {"c %s", "nichts"},
                       {"d %s", "%d"},
                       {"e %s", "%1$05d"},
                       {"SAME", "SAME"},
                       {"GONE", ""},
                       {"NUMBER", 5},
                       {"menu[2]", "%s!"},
                       {"menu[3]", ""}});
  EXPECT_EQ(S("BUG"), "KÄFER");
  EXPECT_EQ(S("BUG", "easyChat.group"), "FEHLER");
  // An unknown context falls back to the entry without one.
  EXPECT_EQ(S("BUG", "elsewhere"), "KÄFER");
  EXPECT_EQ(S("BUG", 7), "KÄFER");
  // Numbered directives let a translation change the order: %2$s takes B and %1$s takes A.
  EXPECT_EQ(S("%s hit %s", "A", "B"), "B von A getroffen");
  // A translation may leave a value out: 3 is not shown, and the source text is not used instead.
  EXPECT_EQ(S("%s used %d", "A", 3), "A: A");
  // An empty translation counts for a text, while the empty label menu[3] below counts as missing.
  EXPECT_EQ(S("GONE"), "");
  // An entry that is not text is passed over.
  EXPECT_EQ(S("NUMBER"), "NUMBER");
  EXPECT_EQ(S.translate("SAME", "", {}), std::nullopt);
  const Value two[] = {2};
  EXPECT_EQ(S.translateLabel("menu[2]", "%s", two), "2!");
  EXPECT_EQ(S.translateLabel("menu[3]", "%s", two), std::nullopt);
  EXPECT_EQ(S("d %s", "x"), "d x");  // a value of the wrong kind is no fault of the translation
  EXPECT_EQ(S("e %s", "x"), "e x");

  // Taken after the two calls above, so the difference covers just the faulty translations that
  // follow.
  int before = warnings();
  EXPECT_EQ(S("a %s", "x"), "a x");
  EXPECT_EQ(Logger::history().back(),
            "[warn] strings: translation of \"a %s\" numbers its format directives wrongly for 1 argument(s) -- using the source");
  // This translation mixes numbered and plain directives and is refused.
  EXPECT_EQ(S("b %s %s", "x", "y"), "b x y");
  EXPECT_EQ(S("c %s", "x"), "c x");
  EXPECT_EQ(Logger::history().back(), "[warn] strings: translation of \"c %s\" has 0 format directives, source has 1 -- using the source");
  for (const char* source : {"a %s", "c %s"}) S(source, "again");
  // Three faulty translations give three warnings; using two of them again adds none.
  EXPECT_EQ(warnings(), before + 3);
}

TEST(Strings, TheCatalogIsTheDatasetsOwnTable) {
  auto dataset = table({{"strings", table()}});
  Strings S;
  S.load(*dataset);
  // Whether a catalog is active is settled in load(). The table was empty then, so YES added
  // afterwards is ignored until the next load. Once active, the table is read in place, and NO is
  // found without loading again.
  EXPECT_FALSE(S.active());
  dataset->child("strings").set("YES", "JA");
  EXPECT_EQ(S("YES"), "YES");
  S.load(*dataset);
  dataset->child("strings").set("NO", "NEIN");
  EXPECT_EQ(S("NO"), "NEIN");
  S.load(*table());
  EXPECT_EQ(S("YES"), "YES");
}

TEST(RomText, FillsTheSlotsThatTheCallHas) {
  auto data = table({{"text", table({{"_Hit", "{USER} hit {TARGET}{PROMPT}"},
                                     {"_Gift", "{PLAYER} got {RAM:{w}Buffer}!{DONE}"},
                                     {"_Odd", "a { b {X}"},
                                     {"_Plain", "Hello"}})}});
  Strings S = catalog({{"%s's turn", "%s ist dran"}});
  RomText text(data, S);
  // Values fill the slots from left to right, and a slot without a value keeps its braces.
  EXPECT_EQ(text("_Hit", "", "A", 12), "A hit 12{PROMPT}");
  EXPECT_EQ(text("_Hit", ""), "{USER} hit {TARGET}{PROMPT}");
  // An empty value skips its slot: USER stays and B goes to TARGET.
  EXPECT_EQ(text("_Hit", "", Value(), "B"), "{USER} hit B{PROMPT}");
  EXPECT_EQ(text("_Hit", "", table({{"USER", "A"}})), "A hit {TARGET}{PROMPT}");
  // A single value goes to the RAM slot and leaves PLAYER standing; with two values both are
  // filled in order. The braces inside {RAM:{w}Buffer} belong to the one slot.
  EXPECT_EQ(text("_Gift", "", "MAP"), "{PLAYER} got MAP!{DONE}");
  EXPECT_EQ(text("_Gift", "", "A", "MAP"), "A got MAP!{DONE}");
  EXPECT_EQ(text("_Gift", "", table({{"{RAM:{w}Buffer}", "MAP"}})), "{PLAYER} got MAP!{DONE}");
  // The first brace has no partner and stays as plain text, while {X} is still found.
  EXPECT_EQ(text("_Odd", "", 1), "a { b 1");
  // The catalog translates the English text, and that translation goes before the cartridge's line
  // _Hit.
  EXPECT_EQ(text("_Hit", "%s's turn", "A"), "A ist dran");
  EXPECT_EQ(text("_None", "%s's turn", "A"), "A ist dran");

  const Value one[] = {"A"};
  // line() has no English text to fall back on, so it returns an error, both for an unknown name
  // and for a value that finds no slot.
  EXPECT_EQ(text.line("_None", one).error(), "ROM text _None is not in the cache");
  EXPECT_EQ(text.line("_Plain", one).error(), "ROM text _Plain does not fit the call");
  EXPECT_EQ(*text.line("_Plain", {}), "Hello");
}

}  // namespace core
