/*
 * Checks how settings are merged, written, recovered after damage, and turned into the list of
 * mods that run. In the storage tests, settings go from options.tdat through loadOptions into a
 * table, and back through saveOptions or saveSessionOptions, which combine that table with what
 * the disk already holds. Each of those tests makes its own Program, so the disk is empty unless
 * the test fills it or hands files in. The mod tests work on plain tables without a disk. The log
 * is shared by the whole process, so a Lines has to be made before the calls whose messages are
 * compared.
 */
#include "program.hpp"
#include "save/mod_plan.hpp"
#include "save/mod_settings.hpp"

namespace save {

using testing::Test;

// A null table yields the 47 defaults. A loaded key the defaults do not know, such as ofTomorrow,
// survives the merge.
TEST(Options, MergeOverTheDefaults) {
  EXPECT_EQ(mergeOptions(nullptr)->size(), 47u);
  struct Case {
    const char *loaded, *key;
    Value expected;
  };
  // An old speed = 2 becomes speedBattle = 2 and the old key goes. Once speedMenu is present, the
  // old value no longer counts and speedBattle reads 1. The modIndexCache is dropped even when the
  // file brings it.
  const Case CASES[] = {
      {"{ speed = 2 }", "speedBattle", 2},
      {"{ speed = 2 }", "speed", {}},
      {"{ speed = 2, speedMenu = 3 }", "speedBattle", 1},
      {"{ speed = 2, speedMenu = 3 }", "speedMenu", 3},
      {"{ ofTomorrow = \"kept\" }", "ofTomorrow", "kept"},
      {"{ modIndexCache = {}, modUpdateCache = {} }", "modIndexCache", {}},
  };
  for (const Case& c : CASES) EXPECT_EQ(mergeOptions(parse(c.loaded).get())->get(c.key), c.expected) << c.loaded << " " << c.key;
  // The merge does not reach into this table: one that was loaded empty stays empty and is not
  // filled up with defaults.
  EXPECT_EQ(mergeOptions(parse("{ touchControls = {} }").get())->get("touchControls").table()->size(), 0u);
  // The number 1 does not count as switched on, and a null table means off.
  EXPECT_FALSE(isSafeMode(parse("{ safeMode = 1 }")));
  EXPECT_FALSE(isSafeMode({}));
}

// A partial table changes the keys it names, while a table that came out of the store stands for
// the complete settings, so a key missing there is removed.
TEST(Options, AWriteLeavesWhatItDoesNotBring) {
  Program p;
  auto first = p.saves.loadOptions();
  EXPECT_EQ(first->get("textSpeed"), 3);
  // Loading from an empty disk gives the defaults without writing them.
  EXPECT_TRUE(p.disk.files.empty());
  first->set("bindings", table({{"a", "x"}}));
  first->set("saveSlots", table({{"tobrin", table()}}));
  first->set("modOptions", parse("{ one = { a = 1, b = 2 }, two = { c = 3 } }"));
  ASSERT_TRUE(p.saves.saveOptions(*first));

  // Within modOptions the merge goes down to single options: one.b turns from 2 into 5, while
  // one.a and the whole of two stay.
  auto now = p.saves.saveOptions(*parse("{ textSpeed = 1, modOptions = { one = { b = 5 } } }"));
  EXPECT_EQ(now->get("textSpeed"), 1);
  EXPECT_TRUE(now->get("bindings").isTable() && now->get("saveSlots").isTable());
  EXPECT_EQ(text(now->get("modOptions")), text(parse("{ one = { a = 1, b = 5 }, two = { c = 3 } }")));

  now->set("bindings", {});  // a whole record replaces everything
  EXPECT_FALSE(p.saves.saveOptions(*now)->has("bindings"));
  EXPECT_FALSE(p.file("options.tdat")["bindings"].isTable());

  // A write that cannot read the main file finds the rest in the copies.
  p.disk.files["options.tdat"] = "return {";
  // This partial write brings zoom alone, so textSpeed = 1 can come from nowhere but a copy of the
  // file.
  EXPECT_EQ(p.saves.saveOptions(*parse("{ zoom = 2 }"))->get("textSpeed"), 1);
}

// Some keys belong to the launcher. For these a session save takes the value on disk instead of
// the one in the live table, and corrects the live table as well.
TEST(Options, ARunningGameLeavesTheLaunchersKeys) {
  Program p;
  auto live = p.saves.loadOptions();
  live->set("lastVersion", "tobrin");
  live->set("activeCart", "gone");
  live->set("textSpeed", 1);
  // Stands for the launcher writing while the game still holds its older table.
  p.saves.saveOptions(*parse("{ lastVersion = \"semmet\" }"));
  auto written = p.saves.saveSessionOptions(*live);
  EXPECT_EQ(written->get("lastVersion"), "semmet");
  EXPECT_EQ(written->get("textSpeed"), 1);
  EXPECT_EQ(live->get("lastVersion"), "semmet");
  // The file has no activeCart, so the stale one is removed from the live table instead of being
  // written.
  EXPECT_FALSE(live->has("activeCart"));

  // 5 << 20 is 5 MiB in one value. The session save refuses the whole write and returns null, so
  // the next load does not see the key.
  live->set("ofSomeMod", std::string(5 << 20, 'x'));  // every start would read it
  EXPECT_FALSE(p.saves.saveSessionOptions(*live));
  EXPECT_FALSE(p.saves.loadOptions()->has("ofSomeMod"));
}

// While a cart is set, its own settings go to cartOptions under the cart's name, and the other
// keys still go to the top level.
TEST(Options, EachCartHasSevenOfItsOwn) {
  Program p;
  p.saves.saveOptions(*parse("{ textSpeed = 2, zoom = 1 }"));
  ASSERT_TRUE(p.saves.setCart("moon"));
  EXPECT_EQ(p.saves.saveOptions(*parse("{ textSpeed = 1, zoom = 4 }"))->get("textSpeed"), 1);
  // The write under the cart set textSpeed to 1 there; the common value stays at 2.
  EXPECT_EQ(p.file("options.tdat")["textSpeed"], 2);
  // Seven keys are stored although the write named just one of the cart's keys, textSpeed.
  EXPECT_EQ(p.file("options.tdat")["cartOptions"]["moon"].table()->size(), 7u);
  p.saves.setCart("");
  EXPECT_EQ(p.saves.loadOptions()->get("textSpeed"), 2);
  EXPECT_EQ(p.saves.loadOptions()->get("zoom"), 4);  // that belongs to the machine
}

// The copies are tried in a fixed order: the main file, then tmp, then bak. Each case gives the
// content of the three, the speed that results and the exact log lines.
TEST(Options, RecoversAndSaysFromWhere) {
  struct Case {
    const char *name, *main, *staged, *backup;
    int speed;
    std::vector<std::string> lines;
  };
  // The text "return {" has 8 bytes, so the parser misses its key at byte 9. The tmp copy wins
  // over bak there, giving 1 and not 2. When all three are broken, the error names the main file
  // alone; when none exists, nothing is logged.
  const Case CASES[] = {
      {"cut short",
       "return {",
       "return { textSpeed = 1 }",
       "return { textSpeed = 2 }",
       1,
       {"[error] options load failed: parse error at byte 9: expected key", "[warn] options.tdat corrupt; recovered from tmp copy"}},
      {"missing", nullptr, nullptr, "return { textSpeed = 2 }", 2, {"[warn] options.tdat missing; recovered from bak copy"}},
      {"all broken", "", "", "", 3, {"[error] options load failed: parse error at byte 1: expected return"}},
      {"fresh", nullptr, nullptr, nullptr, 3, {}},
  };
  for (const Case& c : CASES) {
    SCOPED_TRACE(c.name);
    Program p;
    if (c.main) p.disk.files["options.tdat"] = c.main;
    if (c.staged) p.disk.files["options.tdat.tmp"] = c.staged;
    if (c.backup) p.disk.files["options.tdat.bak"] = c.backup;
    Lines lines;
    EXPECT_EQ(p.saves.loadOptions()->get("textSpeed"), c.speed);
    EXPECT_EQ(lines.take(), c.lines);
    // A recovered copy is written back as the main file. Speed 3 is the default and marks the
    // cases with nothing to recover, where no readable main file may appear.
    EXPECT_EQ(p.file("options.tdat")["textSpeed"], c.speed == 3 ? Value() : Value(c.speed));
    int calls = p.disk.operations;
    p.saves.loadOptions();
    EXPECT_EQ(p.disk.operations, calls);  // the launcher asks every frame
  }
}

// Values that cannot be serialized are passed over one by one, and the value already on disk stays
// in their place. A save of the game is stricter and fails as a whole.
TEST(Options, WhatNoFileCanHoldDoesNotKeepTheRestFromBeingSaved) {
  Program p;
  p.saves.saveOptions(*parse("{ zoom = 2, modOptions = { good = { a = 1 }, odd = { b = 2 } } }"));
  auto live = p.saves.loadOptions();
  // A table that contains itself would send a plain encoder round without end.
  auto circle = table();
  circle->set("again", circle);
  live->set("textSpeed", 1);
  live->set("zoom", std::nan(""));
  live->set("helper", function([](Args) { return Results(); }));
  // A table as a key cannot be written either, so this entry has to be skipped, too.
  live->set(Value(table()), 1);
  live->set("modOptions", table({{"good", table({{"a", 3}})}, {"odd", circle}}));
  auto now = p.saves.saveSessionOptions(*live);
  // Stands before the assertion, which leaves the test at once on a null result, so that the table
  // stops holding itself either way.
  circle->set("again", {});
  ASSERT_TRUE(now);
  EXPECT_EQ(now->get("textSpeed"), 1);
  // NaN was not written, so zoom keeps the 2 from the first save. In modOptions the same happens
  // per mod: good takes its new 3, while odd, which held the circle, keeps b = 2.
  EXPECT_EQ(now->get("zoom"), 2);
  EXPECT_FALSE(now->has("helper"));
  EXPECT_EQ(text(now->get("modOptions")), text(parse("{ good = { a = 3 }, odd = { b = 2 } }")));
}

// The disk reports success but drops one operation. The store has to notice by reading back what
// it wrote.
TEST(Options, AWriteThatDoesNotLandIsNone) {
  Program p;
  p.saves.saveOptions(*parse("{ textSpeed = 1 }"));
  std::string size = std::to_string(p.disk.files["options.tdat"].size());
  p.disk.fault = tests::MemoryFs::Fault::SilentlyLost;
  Lines lines;
  // Moves the lost operation one step further each round. Rounds that log nothing or stop at "did
  // not read back" are passed over, until the loss hits the step that puts the main file in place.
  // The limit of 40 ends the search if that never happens.
  for (int at = 1; at < 40 && (lines.take().empty() || lines.take()[0].find("did not read back") != std::string::npos); ++at) {
    // A new marker drops the messages of the round before, so that the loop condition judges one
    // save.
    lines = Lines();
    p.disk.operations = 0;
    p.disk.failFrom = at;
    p.disk.failCount = 1;
    // Runs through 2 to 9 and then 1, so neighbouring rounds write different content of equal
    // length. The byte counts in the message therefore stay the same.
    p.saves.saveOptions(*table({{"textSpeed", at % 9 + 1}}));
  }
  ASSERT_EQ(lines.take().size(), 1u);
  // Both sizes are equal, so comparing lengths would not reveal the loss; the content has to be
  // compared.
  EXPECT_EQ(lines.take()[0], "[error] options save did not land (" + size + " bytes written, " + size + " on disk)");
  // The new settings did not reach the main file, so the staged copy must remain for a later
  // recovery.
  EXPECT_TRUE(p.disk.files.count("options.tdat.tmp"));
}

// Settings that could not be read when the game began must not be replaced by the defaults it then played with.
TEST(Options, DefaultsThatStoodInDoNotReplaceTheSettings) {
  // Leaves good settings on a disk whose files the second Program then starts with.
  Program first;
  first.saves.saveOptions(*parse("{ textSpeed = 1, zoom = 4, bindings = { a = \"x\" } }"));
  Program p(first.disk.files);
  p.disk.fault = tests::MemoryFs::Fault::Refused;
  // Large enough that each attempt of the following load and save is refused.
  p.disk.failCount = 1000;
  auto live = p.saves.loadOptions();
  // Zoom is 4 on the disk; 0 is the default that stands in for it.
  EXPECT_EQ(live->get("zoom"), 0);
  EXPECT_FALSE(p.saves.saveOptions(*live));
  p.disk.failCount = 0;
  live->set("musicVol", 2);
  // The live table still holds defaults for textSpeed and zoom. The disk is readable again, so
  // those two come from the file and just the changed musicVol is added.
  auto now = p.saves.saveSessionOptions(*live);
  EXPECT_EQ(now->get("textSpeed"), 1);
  EXPECT_EQ(now->get("zoom"), 4);
  EXPECT_EQ(now->get("musicVol"), 2);
  EXPECT_TRUE(now->get("bindings").isTable());
}

// A choice for one edition is stored apart from the choice for all and goes before it. No choice
// at all gives nullopt, which is different from false.
TEST(Mods, EnabledForAllOrForOneEdition) {
  auto options = defaultOptions();
  setModEnabled(*options, "m", false, "tobrin");
  EXPECT_EQ(modEnabled(*options, "m", "tobrin"), false);
  EXPECT_EQ(modEnabled(*options, "m", "semmet"), std::nullopt);
  setModEnabled(*options, "m", true);
  EXPECT_EQ(modEnabled(*options, "m", "semmet"), true);
  // If this entry were stored, tobrin would still read true after the next line switches the mod
  // off for all.
  setModEnabled(*options, "m", true, "tobrin");  // no difference left to remember
  setModEnabled(*options, "m", false);
  EXPECT_EQ(modEnabled(*options, "m", "tobrin"), false);

  // The migration writes a choice for velmar for each installed mod. An experimental one starts
  // off and others on, while shared keeps its old false. Semmet's own choice for plain is not
  // carried over.
  auto old = parse("{ mods = { shared = false }, modsByVersion = { semmet = { plain = false } } }");
  auto installed = parse("{ { id = \"new\", experimental = true }, { id = \"plain\" }, \"bare\" }");
  EXPECT_TRUE(migrateModEnablement(*old, *installed));
  // The second run finds nothing to do, so it is harmless to call it at each start.
  EXPECT_FALSE(migrateModEnablement(*old, *installed));
  EXPECT_EQ(text(old->get("modsByVersion")["velmar"]), text(parse("{ new = false, plain = true, bare = true, shared = false }")));
  EXPECT_EQ(old->get("modsByVersion")["semmet"]["plain"], Value(false));
  EXPECT_FALSE(migrateModEnablement(*defaultOptions(), *list()));

  // Empty names and repeats are dropped and the first place counts, on writing as on reading. The
  // number 5 in a stored list is skipped.
  setModOrder(*options, {"b", "", "a", "b"});
  EXPECT_EQ(modOrder(*options), (std::vector<std::string>{"b", "a"}));
  EXPECT_EQ(modOrder(*parse("{ modOrder = { \"b\", 5, \"b\", \"a\" } }")), (std::vector<std::string>{"b", "a"}));
}

// An older file holds plain true for a mod, which stands for ostrel, lirrow and nevrin but not for
// tobrin.
TEST(Mods, ForcedPastTheirTarget) {
  auto options = parse("{ modsGen2 = { old = true } }");
  EXPECT_TRUE(modForced(*options, "old", "nevrin"));
  EXPECT_FALSE(modForced(*options, "old", "tobrin"));
  // An unknown edition is refused before anything is stored.
  EXPECT_FALSE(setModForced(*options, "old", true, "nowhere"));
  EXPECT_TRUE(setModForced(*options, "old", true, "tobrin"));
  // Adding tobrin spells the old true out as one key per edition; otherwise the three it stood for
  // would be lost.
  EXPECT_EQ(text(options->get("modsGen2")), text(parse("{ old = { ostrel = true, lirrow = true, nevrin = true, tobrin = true } }")));
  for (auto edition : {"ostrel", "lirrow", "nevrin", "tobrin"}) setModForced(*options, "old", false, edition);
  // With its last edition gone, the mod's entry goes as well and leaves no empty table behind.
  EXPECT_EQ(options->get("modsGen2").table()->size(), 0u);
}

// Plans the mods for each kind of cart seal and each start mode. In the expected text an
// exclamation mark follows a fixed mod, and a minus precedes one the cart needs but cannot get.
TEST(Mods, WhichRun) {
  auto installed = parse(R"({ { id = "a", version = "1.0.0" }, { id = "b", version = "2.0.0" }, { id = "c", version = "beta" },
                              { id = "d", version = "1.0.0" }, { id = "e", version = "1.0.0" } })");
  auto options = parse(R"({ modOrder = { "e", "b", "gone" }, mods = { d = false }, cartMods = { moon = { a = false, c = true } } })");
  // The cart asks for b 1.0.0 where 2.0.0 is installed, and for x, which is not installed. Both
  // become missing. It lists c as disabled.
  auto cart = [](const char* seal) {
    auto made = parse(R"({ id = "moon", load_order = { "c", "b", "a", "x" }, mods = { { id = "a", version = "1.0.0", options = { k = 1 } },
                           { id = "b", version = "1.0.0" }, { id = "c", version = "0.0.0", enabled = false }, { id = "x", version = "1.0.0" } } })");
    made->set("seal", seal);
    return made;
  };
  struct Case {
    const char *seal, *mode, *expected;
  };
  // Without a cart, the player's order comes first and the rest follow as installed; d is off.
  // Under "sealed" the player's choices do not count, so a runs and c does not. Under "sealed+"
  // they do, so it is the other way round. "open" adds the player's own e, which cartOnly leaves
  // out again. The mode disableAll empties the plan, including the missing ones.
  for (const Case& c : {Case{nullptr, "", "e b a c "},
                        {nullptr, "disableAll", ""},
                        {"sealed", "", "a! -b -x "},
                        {"sealed+", "", "c! -b -x "},
                        {"open", "", "c e -b -x "},
                        {"open", "cartOnly", "c -b -x "},
                        {"sealed", "disableAll", ""}}) {
    Ref<Table> played = c.seal ? cart(c.seal) : nullptr;
    ModPlan plan = planMods(*options, "tobrin", played.get(), *installed, c.mode);
    std::string seen;
    for (const PlannedMod& mod : plan.mods) seen += mod.id + (mod.fixed ? "! " : " ");
    for (const auto& missing : plan.missing) seen += "-" + missing.mod + " ";
    EXPECT_EQ(seen, c.expected) << (c.seal ? c.seal : "no cart") << " " << c.mode;
  }
  // The options the cart gives for a mod travel with the planned mod.
  EXPECT_EQ(planMods(*options, "tobrin", cart("sealed").get(), *installed).mods[0].options->get("k"), 1);
  // Safe mode overrules the choices that gave four mods in the first case.
  options->set("safeMode", true);
  EXPECT_TRUE(planMods(*options, "tobrin", nullptr, *installed).mods.empty());
}

}  // namespace save
