/*
 * These tests run the save store on a Program whose disk is a table of file contents, so a test
 * can lay files down, call the store and look at what it left. A second Program built from the
 * first one's files plays the next start and shows what was written rather than just remembered. A
 * Scope says whose slots are meant, an edition's or a cart's, and is passed to the slot calls.
 * Much depends on order: slots are looked up at the first question, and files laid down later are
 * not noticed until a refresh or the next start. One test uses a real folder, because it needs
 * links.
 */
#include <filesystem>

#include "program.hpp"

namespace save {
namespace {

// The body passes through parse and text, so the file gets its serialised form, not the literal.
// Damaged files are therefore assigned to disk.files directly.
void put(Program& p, const std::string& name, std::string_view body) { p.disk.files[name] = text(parse(body)); }

// The order of the rows is kept, so comparisons with the result check the order of the list too.
std::vector<std::string> ids(const std::vector<SlotListing>& rows) {
  std::vector<std::string> ids;
  for (const auto& row : rows) ids.push_back(row.id);
  return ids;
}
using Ids = std::vector<std::string>;

}  // namespace

TEST(Slots, WhoseTheyAre) {
  struct Case {
    const char* id;
    bool valid;
  };
  // Dots, underscores and dashes may follow the first character but not be it. A slash is refused,
  // since the id becomes part of a file name.
  for (const Case& c : {Case{"moon", true}, {"9.a_-", true}, {".moon", false}, {"-moon", false}, {"", false}, {"a/b", false}})
    EXPECT_EQ(bool(Scope::cart(c.id)), c.valid) << c.id;
  // The longest cart id has 64 characters.
  EXPECT_TRUE(Scope::cart(std::string(64, 'a')));
  EXPECT_FALSE(Scope::cart(std::string(65, 'a')));
  // The flat file of tobrin carries no name, while other editions and carts add theirs.
  EXPECT_EQ(Scope::edition("semmet").flatFile(), "save_semmet.tdat");
  EXPECT_EQ(Scope::edition("tobrin").flatFile(), "save.tdat");
  EXPECT_EQ(Scope::cart("moon").flatFile(), "save_cart_moon.tdat");
  EXPECT_EQ(Scope::edition("tobrin").slotFile("slot12"), "saves/tobrin/slot12.tdat");
  // An id that is not "slot" followed by digits alone gives an empty path, so "../slot1" cannot
  // lead out of the folder.
  for (auto id : {"slot", "slot1a", "slot-1", "save1", "../slot1", ""}) EXPECT_EQ(Scope::edition("tobrin").slotFile(id), "") << id;
}

TEST(Slots, FoundOncePerProgram) {
  Program p;
  EXPECT_EQ(p.saves.saveFilename(), "save.tdat");
  EXPECT_TRUE(p.saves.listSlots(p.tobrin).empty());
  EXPECT_TRUE(p.saves.listSlots(p.saves.edition("nowhere")).empty());

  // The options are lost, the slots are not.
  for (auto name : {"slot10.tdat", "slot2.tdat", "slot7.tdat.bak", "slot2_trade.tdat", "slotx.tdat"})
    put(p, std::string("saves/tobrin/") + name, "{ stage = 1 }");
  // The listing above has already settled that tobrin has no slots, so without this call the new
  // files would go unnoticed.
  p.saves.refreshSlotResolution("tobrin");
  // Lines starts to listen after the refresh and still catches the message: the disk is searched
  // at the next question, not by the refresh itself.
  Lines lines;
  EXPECT_EQ(p.saves.activeSlot(p.tobrin), "slot2");
  // Of the five files two count. The backup, the trade file and "slotx" are not slots.
  EXPECT_EQ(lines.take(), Ids{"[info] auto-recovered 2 save slot(s) for tobrin from disk"});
  // Sorted by number; as text, slot10 would come before slot2.
  EXPECT_EQ(ids(p.saves.listSlots(p.tobrin)), (Ids{"slot2", "slot10"}));
  // The count of disk operations must stand still, because the path is answered from what is
  // already known.
  int calls = p.disk.operations;
  EXPECT_EQ(p.saves.saveFilename("tobrin"), "saves/tobrin/slot2.tdat");
  EXPECT_EQ(p.disk.operations, calls);

  // A slot that the registry does not know joins it, and its number is not given to another.
  put(p, "saves/tobrin/slot11.tdat", "{ stage = 5 }");
  // The registry ends at slot10, but slot11 lies on the disk, so the new number is 12.
  EXPECT_EQ(p.saves.createSlot(p.tobrin), "slot12");
  Program next(p.disk.files);
  // Rows keep the order in which they joined: slot12 was registered by createSlot, slot11 when
  // this program looked at the disk.
  EXPECT_EQ(ids(next.saves.listSlots(next.tobrin)), (Ids{"slot2", "slot10", "slot12", "slot11"}));
  EXPECT_EQ(next.saves.activeSlot(next.tobrin), "slot2");
  put(next, "saves/tobrin/slot999999999.tdat", "{ stage = 6 }");  // no higher number is a slot
  Program last(next.disk.files);
  EXPECT_EQ(last.saves.activeSlot(last.tobrin), "slot2");
  // Counting on from the highest number is impossible here, so the lowest free one is taken: 2,
  // 10, 11 and 12 are in use, 1 is not.
  EXPECT_EQ(last.saves.createSlot(last.tobrin), "slot1");
}

TEST(Slots, WhoeverBeganWithoutOneIsToldWhenHeSaved) {
  Program p;
  EXPECT_EQ(p.saves.activeSlot(p.tobrin), "");
  // An empty slot id stands for the flat file, and 0 means that there is none yet.
  EXPECT_EQ(p.saves.slotSavedAt(p.tobrin, ""), 0);
  put(p, "save.tdat", "{ meta = { savedAt = 1700000000 } }");
  EXPECT_EQ(p.saves.slotSavedAt(p.tobrin, p.saves.activeSlot(p.tobrin)), 1700000000);
}

TEST(Slots, AFlatSaveGetsASlot) {
  struct Case {
    const char *name, *flat, *slot;  // contents; null: no file
    const char* active;
    bool flatStays;
  };
  // The flat save gets the first free slot, but becomes the active one only if it is newer. Saved
  // at 5 beside a slot saved at 9, it goes to slot2 and slot1 stays active; beside one saved at 3,
  // slot2 becomes active.
  const Case CASES[] = {
      {"alone", "{ meta = { savedAt = 5 } }", nullptr, "slot1", false},
      {"left over beside newer slots", "{ meta = { savedAt = 5 } }", "{ meta = { savedAt = 9 } }", "slot1", false},
      {"newer than what lies in the slots", "{ meta = { savedAt = 5 } }", "{ meta = { savedAt = 3 } }", "slot2", false},
      {"unreadable", "broken", nullptr, "slot1", true},
  };
  for (const Case& c : CASES) {
    SCOPED_TRACE(c.name);
    Program p;
    // The unreadable contents are stored as they are, since parse could not make a table of them.
    p.disk.files["save_semmet.tdat"] = c.flatStays ? c.flat : text(parse(c.flat));
    if (c.slot) put(p, "saves/semmet/slot1.tdat", c.slot);
    // The id kept under "legacy" belongs to the flat save and must move to the slot which that
    // save receives, or the playthrough would lose its identity.
    put(p, "options.tdat", "{ playthroughIds = { semmet = { legacy = \"id\" } } }");
    Scope semmet = p.saves.edition("semmet");
    EXPECT_EQ(p.saves.activeSlot(semmet), c.active);
    EXPECT_EQ(p.saves.listSlots(semmet).size(), c.slot ? 2u : 1u);
    // A flat file that cannot be read is left in place, although a slot is registered for it.
    EXPECT_EQ(p.disk.files.count("save_semmet.tdat") > 0, c.flatStays);
    EXPECT_EQ(p.saves.loadOptions()->get("playthroughIds")["semmet"][c.slot ? "slot2" : "slot1"], "id");
  }
  // A game saved after its last slot went is not hidden by a new slot.
  Program p;
  // This registers slot1 without writing a file, and deleting it leaves the edition with no slot,
  // so the save below goes to the flat file.
  p.saves.setActiveSlot(p.tobrin, "slot1");
  EXPECT_TRUE(p.saves.deleteSlot(p.tobrin, "slot1"));
  EXPECT_TRUE(p.saves.save(*parse("{ stage = 7 }")));
  // The flat save is given slot1 first, hence the new slot is the second.
  EXPECT_EQ(p.saves.createSlot(p.tobrin), "slot2");
  EXPECT_EQ(p.file("saves/tobrin/slot1.tdat")["stage"], 7);
  // And what follows goes where the next start looks for it.
  Program fresh;
  EXPECT_EQ(fresh.saves.createSlot(fresh.tobrin), "slot1");
  // The first slot becomes active without setActiveSlot. Where another is already active,
  // createSlot leaves it so.
  EXPECT_EQ(fresh.saves.saveFilename(), "saves/tobrin/slot1.tdat");
}

TEST(Slots, Summaries) {
  struct Case {
    const char *save, *name;
    int badges;
    const char* time;
    int dex;
  };
  // Each row keeps its facts in a different shape. 3725 seconds are 1 hour, 2 minutes and 5
  // seconds, shown as 1:02, and "59.9" is less than a minute even as text. Badges may be items,
  // entries in two tables, flags with number or text keys, or a plain list; entries that are
  // false, such as B in the second row, do not count.
  const Case CASES[] = {
      {"{ player = { name = \"ANA\" }, playTime = 3725, inventory = { R1_BADGE_1 = 1, R1_BADGE_8 = 1, POTION = 2 }, kivdex = { owned = { A "
       "= true } } }",
       "ANA", 2, "1:02", 1},
      {"{ generation = 2, name = \"BO\", playTime = { hours = 12, minutes = 5 }, player = { badges = { a = true }, region1Badges = { true, "
       "false } }, "
       "kivdex = { caught = { A = true, B = false } } }",
       "BO", 2, "12:05", 1},
      {"{ version = \"velmar\", playerName = \"CY\", player = { playtime = \"59.9\" }, flags = { [2080] = true, [\"2087\"] = true } }",
       "CY", 2, "0:00", 0},
      {"{ engine = \"game3\", badges = { true, true, true } }", "", 3, "0:00", 0},
  };
  Program p;
  for (const Case& c : CASES) {
    auto [name, summary] = p.saves.slotSummary(*parse(c.save));
    EXPECT_EQ(name, c.name) << c.save;
    EXPECT_EQ(summary.badges, c.badges) << c.save;
    EXPECT_EQ(summary.timeText, c.time) << c.save;
    EXPECT_EQ(summary.dexCount, c.dex) << c.save;
  }
  p.saves.links.gen3.dexCount = [](Table&) { return 42; };
  // A link that throws must not spoil the summary: the badges are then counted from the flags,
  // where 2081 gives one.
  p.saves.links.gen3.badgeCount = [](Table&) -> std::optional<int> { throw std::runtime_error("no flags"); };
  auto third = p.saves.slotSummary(*parse("{ generation = 3, flags = { [2081] = true } }")).second;
  EXPECT_EQ(third.dexCount, 42);
  EXPECT_EQ(third.badges, 1);
}

TEST(Slots, OperationsAndTheirAnswers) {
  Program p;
  auto error = [](const auto& result) { return result ? std::string("ok") : result.error(); };
  Scope nowhere = p.saves.edition("nowhere"), noCart = p.saves.cart("");
  auto record = parse("{ version = \"tobrin\", options = { textSpeed = 1 } }");
  // The scope is checked before the slot, and the message depends on whether an edition or a cart
  // was asked for.
  EXPECT_EQ(error(p.saves.renameSlot(nowhere, "slot1", "x")), "unknown version");
  EXPECT_EQ(error(p.saves.deleteSlot(noCart, "slot1")), "unknown cart");
  EXPECT_EQ(error(p.saves.renameSlot(p.tobrin, "", "x")), "missing slot id");
  EXPECT_EQ(error(p.saves.renameSlot(p.tobrin, "slot1", "x")), "slot not registered");
  EXPECT_EQ(error(p.saves.writeSlot(p.tobrin, "", *record)), "missing slot id");
  EXPECT_EQ(error(p.saves.writeSlot(p.tobrin, "first", *record)), "invalid slot id");
  // Refused calls write nothing, not even the options.
  EXPECT_TRUE(p.disk.files.empty());

  for (auto slot : {"slot1", "slot3"}) EXPECT_TRUE(p.saves.setActiveSlot(p.tobrin, slot));
  // The number follows the highest one, so the gap at 2 stays open, and slot3 remains active.
  EXPECT_EQ(p.saves.createSlot(p.tobrin), "slot4");
  EXPECT_EQ(p.saves.activeSlot(p.tobrin), "slot3");
  EXPECT_EQ(error(p.saves.writeSlot(p.tobrin, "slot3", *record)), "ok");
  // Options are left out of the slot's file but stay in the caller's record.
  EXPECT_FALSE(p.file("saves/tobrin/slot3.tdat")["options"].isTable());
  EXPECT_TRUE(record->has("options"));
  // slot4 is registered but was never written, so there is nothing to copy.
  EXPECT_EQ(error(p.saves.duplicateSlot(p.tobrin, "slot4")), "that save could not be read");

  record->set("importedOptions", parse("{ textSpeed = 5 }"));
  EXPECT_EQ(error(p.saves.writeSlot(p.tobrin, "slot3", *record)), "ok");
  EXPECT_EQ(p.saves.loadOptions()->get("textSpeed"), 5);
  // Imported options go to the options file and leave the record, so that writing it again does
  // not apply them a second time.
  EXPECT_FALSE(record->has("importedOptions"));

  EXPECT_EQ(error(p.saves.renameSlot(p.tobrin, "slot3", "  First try ")), "ok");
  EXPECT_EQ(p.saves.listSlots(p.tobrin)[1].label, "First try");
  // A name of blanks is trimmed to nothing and removes the label; with the last label the whole
  // "names" table goes.
  EXPECT_EQ(error(p.saves.renameSlot(p.tobrin, "slot3", " ")), "ok");
  EXPECT_EQ(p.saves.listSlots(p.tobrin)[1].label, "");
  EXPECT_FALSE(p.saves.loadOptions()->get("saveSlots")["tobrin"].table()->has("names"));

  EXPECT_EQ(error(p.saves.deleteSlot(p.tobrin, "slot3")), "ok");
  // Deleting the active slot makes a remaining one active, here slot1 rather than slot4.
  EXPECT_EQ(p.saves.activeSlot(p.tobrin), "slot1");
  // slot1 has no file, which gives time 0.
  EXPECT_EQ(p.saves.slotModtime(p.tobrin, "slot1"), 0);
}

TEST(Slots, ACopyIsAPlaythroughOfItsOwn) {
  Program p;
  put(p, "saves/cart_moon/slot1.tdat", "{ version = \"semmet\", meta = { playthroughId = \"old\", savedAt = 5 } }");
  // The file time differs from savedAt, which is 5, so that the check on the copy's row can tell
  // which of the two it shows.
  p.disk.modified = 9;
  p.disk.files["saves/cart_moon/slot1.cart"] = "cartridge";
  p.disk.files["mod_storage/semmet/old/mod/a/b.txt"] = "kept";
  Scope moon = p.saves.cart("moon");
  EXPECT_TRUE(p.saves.setSlotCartHash(moon, "slot1", "").error() == "slot not registered");
  // Called for its effect: the lookup registers the slot1 that lies on the disk, and the calls
  // below need it registered.
  p.saves.activeSlot(moon);
  EXPECT_TRUE(p.saves.setSlotCartHash(moon, "slot1", "hash") && p.saves.markSlotSealBroken(moon, "slot1") &&
              p.saves.renameSlot(moon, "slot1", "mine"));
  ASSERT_EQ(p.saves.duplicateSlot(moon, "slot1", " other "), "slot2");
  auto rows = p.saves.listSlots(moon);
  EXPECT_EQ(rows[1].label, "other");
  EXPECT_EQ(rows[1].savedAt, 5);  // when it was played, not when it was copied
  EXPECT_EQ(rows[1].cartHash, "hash");
  EXPECT_TRUE(rows[1].sealBroken);
  // The copy gets a new id, and the mods' files are copied to the folder of that id, so the two
  // playthroughs do not share storage.
  std::string id(p.file("saves/cart_moon/slot2.tdat")["meta"]["playthroughId"].text());
  EXPECT_EQ(id.size(), 32u);
  EXPECT_EQ(p.disk.files["mod_storage/semmet/" + id + "/mod/a/b.txt"], "kept");
  EXPECT_EQ(p.disk.files["saves/cart_moon/slot2.cart"], "cartridge");
  EXPECT_EQ(p.saves.loadOptions()->get("playthroughIds")["cart_moon"]["slot2"], id);

  put(p, "saves/cart_moon/slot1_xtrade.tdat", "{ entries = { { out = {} } } }");
  EXPECT_EQ(p.saves.duplicateSlot(moon, "slot1").error(), "finish this save's pending trade first");
  // A trade file that cannot be read also forbids the copy, as nothing tells whether a trade is
  // pending.
  p.disk.files["saves/cart_moon/slot1_xtrade.tdat"] = "damaged";
  EXPECT_EQ(p.saves.duplicateSlot(moon, "slot1").error(), "Online trade status could not be read.");
  p.saves.links.endTransfers = [] { return fail("a creature is on its way"); };
  // slot2 has no trade file, so its refusal can come only from the link.
  for (const std::string& refused : {p.saves.deleteSlot(moon, "slot1").error(), p.saves.duplicateSlot(moon, "slot2").error()})
    EXPECT_EQ(refused, "a creature is on its way");
  EXPECT_EQ(p.saves.cartsWithSlots(), Ids{"moon"});
}

// What mods keep lies in folders that every program can reach: a link there may lead back to where it lies, or nowhere.
TEST(Slots, ACopyEndsWhereALinkLeadsBack) {
  namespace disk = std::filesystem;
  std::string root = (disk::temp_directory_path() / "tarnwick-slots-XXXXXX").string();
  // mkdtemp replaces the six X in place, which is why the string must be writable.
  root = mkdtemp(root.data());
  tests::Bench bench;
  core::HostPaths paths;
  core::FolderFs folder(paths, root);
  SaveData saves(core::Services{bench.runtime, bench.versions, bench.version, bench.cache, folder, bench.caches, bench.clock, bench.chance,
                                bench.pacing, *bench.input});
  const Scope tobrin = saves.edition("tobrin");
  // Registers slot1 before its file is written; duplicateSlot needs a registered slot.
  saves.createSlot(tobrin);
  ASSERT_TRUE(folder.createDirectory("saves/tobrin"));
  ASSERT_TRUE(folder.write("saves/tobrin/slot1.tdat", text(parse("{ version = \"tobrin\", meta = { playthroughId = \"old\" } }"))));
  ASSERT_TRUE(folder.createDirectory("mod_storage/tobrin/old/mod") && folder.write("mod_storage/tobrin/old/mod/x", "kept"));
  // The link leads to the folder it lies in, so following it would go through again/again without
  // end.
  disk::create_symlink(".", root + "/mod_storage/tobrin/old/again");
  disk::create_symlink("nowhere", root + "/mod_storage/tobrin/old/gone");
  ASSERT_TRUE(saves.duplicateSlot(tobrin, "slot1"));
  const std::string id(readTable(folder, "saves/tobrin/slot2.tdat").value()->get("meta")["playthroughId"].text());
  // Neither link is in the copy, while the ordinary folder is complete.
  EXPECT_EQ(folder.getDirectoryItems("mod_storage/tobrin/" + id), std::vector<std::string>{"mod"});
  EXPECT_EQ(folder.read("mod_storage/tobrin/" + id + "/mod/x").value_or(""), "kept");
  disk::remove_all(root);
}

TEST(Carts, TheActiveOneTakesEverySave) {
  Program p;
  EXPECT_FALSE(p.saves.setCart(std::string(65, 'a'), "hash"));
  EXPECT_TRUE(p.saves.setCart("moon", "hash"));
  p.saves.setActiveSlot(p.saves.cart(), "slot1");
  // The record names semmet, yet with a cart active it is saved in the cart's slot and marked with
  // the cart's id and hash.
  auto record = parse("{ version = \"semmet\" }");
  EXPECT_TRUE(p.saves.save(*record));
  Value meta = p.file("saves/cart_moon/slot1.tdat")["meta"];
  EXPECT_EQ(meta["cartId"], "moon");
  EXPECT_EQ(meta["cartHash"], "hash");
  EXPECT_TRUE(meta["sealBroken"].isNone());
  EXPECT_EQ(p.saves.slotCartHash(p.saves.cart(), "slot1"), "hash");

  // A broken seal is remembered by the slot, and ends with the session.
  EXPECT_FALSE(p.saves.adoptCartSeal(p.saves.cart()));
  // The break belongs to the session until a save writes it down for the slot.
  p.saves.breakSeal();
  EXPECT_TRUE(p.saves.save(*record));
  p.saves.resetSlotState();
  EXPECT_FALSE(p.saves.isSealBroken());
  // The reset also ends the cart, so semmet leads to its own flat file again.
  EXPECT_EQ(p.saves.saveFilename("semmet"), "save_semmet.tdat");
  // The cart is named here because none is active any more; its slot brings the broken seal back
  // into the session.
  EXPECT_TRUE(p.saves.adoptCartSeal(p.saves.cart("moon")));
  EXPECT_TRUE(p.saves.isSealBroken());
}

TEST(Carts, BringTheirSettingsOnce) {
  Program p;
  auto defaults = parse("{ textSpeed = 1, zoom = 3 }");
  // Without an active cart there is nobody to take the settings for.
  EXPECT_FALSE(p.saves.seedCartOptions(*defaults));
  p.saves.setCart("moon");
  EXPECT_TRUE(p.saves.seedCartOptions(*defaults));
  EXPECT_EQ(p.saves.loadOptions()->get("textSpeed"), 1);
  // Not all that a cart offers is taken: its zoom of 3 is left out.
  EXPECT_EQ(p.saves.loadOptions()->get("zoom"), 0);
  // A second seeding is refused, so it cannot overwrite what was set since.
  EXPECT_FALSE(p.saves.seedCartOptions(*parse("{ textSpeed = 2 }")));
  EXPECT_TRUE(p.saves.setCartModEnabled("moon", "m", false));
  p.saves.setCart("");
  // Without the cart the player's own speed applies again, untouched by the cart's 1.
  EXPECT_EQ(p.saves.loadOptions()->get("textSpeed"), 3);
  EXPECT_EQ(p.saves.loadOptions()->get("cartMods")["moon"]["m"], Value(false));
}

}  // namespace save
