/*
 * Checks the life of a saved game: writing and loading with recovery, slots and their side files,
 * playthrough ids, meta data, new games, migrations and validation. A record goes through save to
 * the file of its edition's active slot, or to save.tdat when no slot is chosen, and comes back
 * through load. Settings and the binding of slots to playthrough ids lie in the options instead.
 * The tests share no disk, but they do share the log. Many of them name the active slot first,
 * because the paths they check depend on it.
 */
#include "creatures/creature.hpp"
#include "program.hpp"
#include "save/gen1_new_game.hpp"
#include "save/gen1_validation.hpp"
#include "save/save_meta.hpp"
#include "save/semantic_version.hpp"

namespace save {

// The version in the record decides the edition, and the edition's active slot decides the file.
// Both editions have a slot here, so a mix-up would show in the path.
TEST(Progress, SavedAndContinued) {
  Program p;
  p.saves.setActiveSlot(p.tobrin, "slot1");
  p.saves.setActiveSlot(p.saves.edition("semmet"), "slot3");
  auto record = parse("{ version = \"semmet\", stage = 1, ofTomorrow = { 1 }, options = { textSpeed = 1 } }");
  auto mods = parse("{ { id = \"b\", version = \"1.0\", api = 3 }, { id = \"a\" } }");
  Lines lines;
  EXPECT_TRUE(p.saves.save(*record, mods));
  std::string first = p.disk.files["saves/semmet/slot3.tdat"];
  record->set("stage", 2);
  // Without a list of mods, the list from the earlier save stays; modCount is still 2 further
  // down.
  EXPECT_TRUE(p.saves.save(*record));
  EXPECT_EQ(lines.take(), (std::vector<std::string>{"[info] saved game", "[info] saved game"}));
  // The backup holds the file as it was before the second save, with stage 1.
  EXPECT_EQ(p.disk.files["saves/semmet/slot3.tdat.bak"], first);
  EXPECT_FALSE(p.disk.files.count("saves/semmet/slot3.tdat.tmp"));
  // Settings are split off on saving and joined again on loading, so the loaded record has
  // textSpeed = 1 although its file has no options.
  EXPECT_FALSE(p.file("saves/semmet/slot3.tdat")["options"].isTable());

  auto [loaded, recovered] = p.saves.load("semmet");
  EXPECT_EQ(recovered, "");
  EXPECT_EQ(loaded->get("ofTomorrow")[1], 1);
  EXPECT_EQ(loaded->get("options")["textSpeed"], 1);
  // The mods were handed in as b, a; they are stored in the order of their ids.
  EXPECT_EQ(loaded->get("meta")["mods"][1]["id"], "a");
  EXPECT_EQ(loaded->get("meta")["modCount"], 2);
  EXPECT_FALSE(p.saves.load().record);  // the other edition has none

  // Cuts the file in the middle of its text, as an interrupted write would.
  p.disk.files["saves/semmet/slot3.tdat"].resize(20);
  lines = Lines();
  EXPECT_EQ(p.saves.load("semmet").recovered, "bak");
  EXPECT_EQ(lines.take()[0], "[warn] save.tdat corrupt; recovered from bak copy");
  // The recovered copy is put back as the main file, so the next load does not depend on the
  // backup.
  EXPECT_EQ(p.disk.files["saves/semmet/slot3.tdat"], first);
  // This text can be parsed but is no table. Both copies hold it, so recovery has nothing to fall
  // back on.
  for (auto copy : {"", ".bak"}) p.disk.files[std::string("saves/semmet/slot3.tdat") + copy] = "return 5";
  lines = Lines();
  EXPECT_FALSE(p.saves.load("semmet").record);
  EXPECT_EQ(lines.take(), std::vector<std::string>{"[error] load failed: save root must be a table"});
}

// A file in tobrin's folder may name another edition as its version. One from semmet is loaded as
// tobrin's own; one from ostrel is not.
TEST(Progress, ASaveInThePlaceOfAnotherEditionNeverOvertakesItsOwn) {
  Program p;
  auto lay = [&](const std::string& edition, std::string_view body) {
    p.disk.files["saves/" + edition + "/slot1.tdat"] = text(parse(body));
  };
  lay("semmet", "{ stage = 1 }");
  lay("ostrel", "{ stage = 1 }");
  // Holds the files of the other two editions, which must not change when tobrin is saved.
  const auto before = p.disk.files;
  lay("tobrin", "{ version = \"ostrel\" }");
  EXPECT_FALSE(p.saves.load("tobrin").record);  // without the mod nothing of it can be used
  lay("tobrin", "{ version = \"semmet\", stage = 2 }");
  Ref<Table> sister = p.saves.load("tobrin").record;
  ASSERT_TRUE(sister);
  ASSERT_TRUE(p.saves.save(*sister));
  // Had the save followed the version semmet from the file, it would have replaced semmet's own
  // slot with stage 2.
  for (const auto& [name, bytes] : before) EXPECT_EQ(p.disk.files[name], bytes) << name;
  EXPECT_EQ(p.file("saves/tobrin/slot1.tdat")["version"], "tobrin");
}

// One value deep inside modData that cannot be encoded stops the whole save. The record must be
// encoded before the disk is touched, or the earlier good save would be damaged.
TEST(Progress, WhatCannotBeReadBackIsNotWritten) {
  Program p;
  EXPECT_TRUE(p.saves.save(*parse("{ stage = 1 }")));
  auto before = p.disk.files;
  auto record = parse("{ stage = 2 }");
  record->set("modData", table({{"m", table({{"n", std::nan("")}})}}));
  Lines lines;
  EXPECT_FALSE(p.saves.save(*record));
  EXPECT_EQ(lines.take(), std::vector<std::string>{"[error] save failed: cannot serialize a number that is not finite"});
  EXPECT_EQ(p.disk.files, before);
}

TEST(Progress, CreaturesOfARunningGameAreSavedAsTables) {
  Program p;
  auto data = parse("{ kivvet = { A = { baseStats = { hp = 50 } } }, moves = { TACKLE = { pp = 35 } } }");
  auto record =
      parse("{ party = { { species = \"A\", level = 5, exp = 9, moves = { \"TACKLE\" }, ofAMod = { 1 } } }, flags = { F = true } }");
  // Replaces the plain table in the party with a live object, as a running game does, so the
  // change of level goes through the object.
  auto creature = creatures::Creature::at(*record->get("party").table(), 1, data);
  creature->level = 6;
  EXPECT_TRUE(p.saves.save(*record));
  // Saving turns creatures into tables in what it writes but leaves the object in the record,
  // since the game goes on using it.
  EXPECT_TRUE(record->get("party")[1].isObject());
  Value saved = p.file("save.tdat")["party"][1];
  EXPECT_EQ(saved["level"], 6);
  // The move was given as a bare name. The object made an entry of it, with 35 pp from the data,
  // and that form is saved.
  EXPECT_EQ(saved["moves"][1]["id"], "TACKLE");
  EXPECT_EQ(saved["moves"][1]["pp"], 35);
  EXPECT_EQ(saved["ofAMod"][1], 1);
}

// A save of a newer version is copied before an older program overwrites it, so that nothing is lost that only the newer one knew.
TEST(Progress, ASaveOfANewerVersionIsKeptAside) {
  Program p;
  p.saves.setActiveSlot(p.tobrin, "slot1");
  EXPECT_TRUE(p.saves.save(*parse("{ version = \"tobrin\", player = { name = \"ANA\" }, meta = { format = 99 } }")));
  const std::string file = "saves/tobrin/slot1.tdat", newer = p.disk.files[file];
  Ref<Table> record = p.saves.load().record;
  // The format is above the program's own 5, and loading notes it in the record so that the next
  // save knows to set a copy aside.
  EXPECT_EQ(record->get("meta")["newerFormat"], 99);
  for (int i = 0; i < 2; ++i) {  // the second save replaces the backup, too
    EXPECT_TRUE(p.saves.save(*record, list()));
    record = p.saves.load().record;
    // The note is gone after the first save. If it stayed, the second save would set the older
    // program's file aside over the newer one.
    EXPECT_TRUE(record->get("meta")["newerFormat"].isNone());
  }
  EXPECT_EQ(p.disk.files[file + ".newer"], newer);
  EXPECT_TRUE(p.saves.deleteSlot(p.tobrin, "slot1"));
  // Deleting a slot takes the copy along, or it would lie beside the next game in that place.
  EXPECT_FALSE(p.disk.files.count(file + ".newer"));
}

// Tells whether the file in the current place belongs to a different player, going by the id. It
// writes nothing.
TEST(Progress, AnotherPlayersFile) {
  Program p;
  p.saves.save(*parse("{ player = { name = \"ANA\", id = 5 } }"));
  EXPECT_TRUE(p.saves.previousFileDiffers(*parse("{ player = { id = 6 } }")));
  EXPECT_FALSE(p.saves.previousFileDiffers(*parse("{ player = { id = 5 } }")));
  p.saves.save(*parse("{ player = { name = \"\", id = 5 } }"));
  // The ids are 5 and 6, yet this does not count as another player, because the file has no player
  // name.
  EXPECT_FALSE(p.saves.previousFileDiffers(*parse("{ player = { id = 6 } }")));
  // Generation 3 reads such a save as trainer 5 with the secret id 2.
  p.saves.save(*parse("{ version = \"brakken\", name = \"ANA\", trainerId = 131077 }"));
  // 131077 is 2 * 65536 + 5. Just the lower 16 bits are compared, so 5 matches and 6 does not.
  EXPECT_FALSE(p.saves.previousFileDiffers(*parse("{ version = \"brakken\", trainerId = 5 }")));
  EXPECT_TRUE(p.saves.previousFileDiffers(*parse("{ version = \"brakken\", trainerId = 6 }")));
}

// The next game in that place would receive the creatures that were on their way to it.
TEST(Progress, ATradeThatWaitsGoesWithItsGame) {
  const std::string file = "saves/tobrin/slot1.tdat", trade = text(parse("{ entries = { { sent = {} } } }"));
  // Runs the same check for both ways a game can lose its place.
  for (const bool isReplaced : {true, false}) {
    SCOPED_TRACE(isReplaced ? "replaced" : "deleted");
    Program p;
    p.saves.setActiveSlot(p.tobrin, "slot1");
    ASSERT_TRUE(p.saves.save(*parse("{ player = { name = \"ANA\", id = 5 } }")));
    p.disk.files["saves/tobrin/slot1_trade.tdat"] = trade;
    const auto next = parse("{ player = { name = \"BEA\", id = 6 } }");
    if (isReplaced)
      p.saves.replacePreviousGame(*next);
    else
      p.saves.deleteSlot(p.tobrin, "slot1");
    // Chosen again because the steps above may have changed the active slot, while the point of
    // the test is the same path.
    p.saves.setActiveSlot(p.tobrin, "slot1");
    ASSERT_TRUE(p.saves.save(*next));
    ASSERT_EQ(p.saves.saveFilename(), file);
    // A failed query counts as pending here and as not pending at the end, so a failure cannot
    // pass for the expected answer either time.
    EXPECT_FALSE(p.saves.tradePending(file).value_or(true));
    p.disk.files["saves/tobrin/slot1_trade.tdat"] = trade;  // its own
    // A save by the game that owns the trade must not clear it away.
    ASSERT_TRUE(p.saves.save(*next));
    EXPECT_TRUE(p.saves.tradePending(file).value_or(false));
  }
}

// Slot2 becomes free and the copy of slot1 gets that same name, so a trade file left by the
// deleted game would be taken for the copy's.
TEST(Progress, ACopyInThePlaceOfADeletedGameReceivesNothing) {
  Program p;
  for (const char* slot : {"slot1", "slot2"}) {
    p.saves.setActiveSlot(p.tobrin, slot);
    ASSERT_TRUE(p.saves.save(*parse("{ player = { name = \"ANA\", id = 5 } }")));
  }
  p.disk.files["saves/tobrin/slot2_trade.tdat"] = text(parse("{ entries = { { sent = {} } } }"));
  ASSERT_TRUE(p.saves.deleteSlot(p.tobrin, "slot2"));
  ASSERT_EQ(p.saves.duplicateSlot(p.tobrin, "slot1"), "slot2");
  EXPECT_FALSE(p.saves.tradePending("saves/tobrin/slot2.tdat").value_or(true));
}

// The record holds a digest of the side file it came with. Each save compares it with the bytes
// that lie beside the slot now.
TEST(Progress, TheSideFileOfAnotherSaveGoes) {
  Program p;
  Scope velmar = p.saves.edition("velmar");
  p.saves.setActiveSlot(velmar, "slot1");
  auto record = parse("{ version = \"velmar\", modData = { cartImport = { side = \"a9993e364706816aba3e25717850c26c9cd0d89d\" } } }");
  // The digest in the record fits abc. One changed letter makes the file a stranger's, and the
  // save removes it.
  for (auto [bytes, stays] : {std::pair("abc", true), std::pair("abd", false)}) {
    p.disk.files["saves/velmar/slot1.cart"] = bytes;
    EXPECT_TRUE(p.saves.save(*record));
    EXPECT_EQ(p.disk.files.count("saves/velmar/slot1.cart") > 0, stays);
  }
}

// A playthrough id stands in the record and is also bound to the slot in the options. Both have to
// agree, because mods find their stored data through it.
TEST(Playthroughs, IdsFollowTheirGame) {
  Program p;
  // Scripted random numbers, so that the ids can be repeated from run to run.
  p.bench.chance.add({1, 2, 3});
  auto old = parse("{ stage = 1 }");
  std::string first = p.saves.ensurePlaythroughId(*old);
  EXPECT_EQ(first.size(), 32u);
  EXPECT_EQ(first.find_first_not_of("0123456789abcdef"), first.npos);
  EXPECT_EQ(p.saves.ensurePlaythroughId(*old), first);
  // This record has no id of its own, so the answer comes from the slot's binding.
  EXPECT_EQ(p.saves.selectedPlaythroughId(parse("{}").get()), first);  // bound to the slot

  auto fresh = p.saves.newGen1Game(), another = p.saves.newGen1Game();
  // A new game must not take over the id bound to the slot, as a record without an id otherwise
  // would.
  std::string second = p.saves.ensurePlaythroughId(*another);
  EXPECT_NE(second, first);
  // No slot was chosen, so the binding stands under "legacy". The new id replaces it with the
  // first save, not before, since the player may still give the new game up.
  EXPECT_EQ(p.saves.loadOptions()->get("playthroughIds")["tobrin"]["legacy"], first);  // still the slot's, until a save
  EXPECT_EQ(p.saves.ensurePlaythroughId(*another), second);
  EXPECT_TRUE(p.saves.save(*another, list()));
  EXPECT_EQ(p.saves.loadOptions()->get("playthroughIds")["tobrin"]["legacy"], second);

  // The three failures are told apart by code: no record at all, a version that is not known, and
  // an edition without any binding.
  auto code = [&](const char* save) { return p.saves.selectedPlaythroughId(save ? parse(save).get() : nullptr).error().code; };
  EXPECT_EQ(code(nullptr), "not_in_playthrough");
  EXPECT_EQ(code("{ version = \"nowhere\" }"), "unknown_game");
  EXPECT_EQ(code("{ version = \"velmar\" }"), "no_selected_playthrough");

  // The id names a folder, and mods may write it.
  auto astray = parse("{ meta = { playthroughId = \"../../..\" } }");
  // An id that could climb out of its folder is read as none.
  EXPECT_EQ(playthroughIdOf(*astray), "");
  // Now the binding is just as bad, so falling back on it would not help and a fresh id has to be
  // made.
  p.saves.loadOptions()->child("playthroughIds").child("tobrin").set("legacy", "../..");
  EXPECT_EQ(p.saves.ensurePlaythroughId(*astray).find('.'), std::string::npos);
  p.saves.loadOptions()->child("playthroughIds").child("tobrin").set("legacy", second);

  EXPECT_EQ(p.saves.selectedNormalSaveInfo(another.get())->savedAt, 1e9);
  // The id belongs to no save in the slot, so the answer is a result that says so and not an
  // error.
  EXPECT_FALSE(p.saves.selectedNormalSaveInfo(parse("{ meta = { playthroughId = \"other\" } }").get())->exists);
}

// What mods keep of one playthrough lies under its id.
TEST(Playthroughs, ANewGameTakesNothingOfTheOneBeforeIt) {
  Program p;
  p.bench.chance.add({1, 2, 3});
  p.saves.setActiveSlot(p.tobrin, "slot1");
  ASSERT_TRUE(p.saves.save(*parse("{ version = \"tobrin\", player = { name = \"ANA\", id = 9 }, meta = { playthroughId = \"older\" } }")));
  // Reads the id bound to one slot of tobrin, giving empty text when there is none.
  auto bound = [&](const char* slot) { return std::string(p.saves.loadOptions()->get("playthroughIds")["tobrin"][slot].text()); };

  auto fresh = p.saves.newGen1Game();
  fresh->get("options").table()->set("textSpeed", 1);
  EXPECT_TRUE(p.saves.saveLiveOptions(*fresh));  // the player chooses another speed before the first save
  // Saving the options gives the new game no id. The following call, standing for a mod, gives it
  // one.
  EXPECT_EQ(playthroughIdOf(*fresh), "");
  p.saves.ensurePlaythroughId(*fresh);  // a mod keeps something
  EXPECT_TRUE(p.saves.saveLiveOptions(*fresh));
  // The game now has an id but no save yet, so writing options must leave the older game bound to
  // slot1.
  EXPECT_EQ(bound("slot1"), "older");
  // Slot1 belongs to another player, so the game moves to a free slot. The move has to come before
  // the save, which would otherwise replace that player's file.
  EXPECT_TRUE(p.saves.moveToOwnSlotIfNeeded(*fresh) && p.saves.save(*fresh));
  EXPECT_EQ(p.saves.activeSlot(p.tobrin), "slot2");
  EXPECT_EQ(bound("slot1"), "older");
  EXPECT_EQ(bound("slot2"), playthroughIdOf(*fresh));

  auto again = p.saves.newGen1Game();  // over what lies there
  // No move this time: the save goes over the game in slot2, and the place must get a fresh id so
  // that mods do not find the data of the game before.
  EXPECT_TRUE(p.saves.save(*again));
  EXPECT_EQ(playthroughIdOf(*again).size(), 32u);
  EXPECT_NE(playthroughIdOf(*again), playthroughIdOf(*fresh));
  EXPECT_EQ(bound("slot2"), playthroughIdOf(*again));
}

// The first import may keep its id because nobody uses it yet.
TEST(Playthroughs, AnImportNeverSharesAnId) {
  Program p;
  auto save = parse("{ version = \"tobrin\", meta = { playthroughId = \"same\" } }");
  p.saves.setActiveSlot(p.tobrin, "slot1");
  EXPECT_EQ(p.saves.claimImportPlaythroughId(p.tobrin, "slot1", *save), "same");
  EXPECT_TRUE(p.saves.writeSlot(p.tobrin, "slot1", *save));
  p.disk.files["mod_storage/tobrin/same/m/x"] = "kept";
  // The same save comes in a second time for another slot. It gets a new id, written into the
  // record, and the mods' stored data is copied under it.
  std::string id = p.saves.claimImportPlaythroughId(p.tobrin, p.saves.createSlot(p.tobrin), *save);
  EXPECT_NE(id, "same");
  EXPECT_EQ(playthroughIdOf(*save), id);
  EXPECT_EQ(p.disk.files["mod_storage/tobrin/" + id + "/m/x"], "kept");
}

// Builds the meta table for a save from the previous one: keys nobody sets anew are carried over,
// even unknown ones.
TEST(Meta, CarriesWhatIsNotNew) {
  Program p;
  auto previous = parse("{ playthroughId = \"id\", sessionStart = 7, sealBroken = true, ofTomorrow = 1, mods = { { id = \"a\" } } }");
  // No mod list means keep the old one, so modCount is 1. An empty list, as in the last line,
  // means there are no mods and gives 0. A session start of 0 counts as not given.
  auto meta = p.saves.buildMeta({}, previous, 0);
  EXPECT_EQ(meta->get("format"), 5);
  EXPECT_EQ(meta->get("savedAt"), 1e9);
  EXPECT_EQ(meta->get("sessionStart"), 7);
  EXPECT_EQ(meta->get("modCount"), 1);
  EXPECT_EQ(meta->get("ofTomorrow"), 1);
  EXPECT_TRUE(meta->get("sealBroken").is(true));
  // The scripted clock stands at 1e9. A session start of 2e9 would lie after the save itself, so
  // it is cut down to the time of the save.
  EXPECT_EQ(p.saves.buildMeta(list(), previous, 2e9)->get("sessionStart"), 1e9);
  EXPECT_EQ(p.saves.buildMeta(list(), previous)->get("modCount"), 0);
}

// Mod c has no version on either side and counts as unchanged. New and removed ones are found by
// id, and the added list is sorted, not left in the order given.
TEST(Meta, TellsWhichModsChanged) {
  auto save = parse("{ meta = { mods = { { id = \"a\", version = \"1.0\" }, { id = \"b\", version = \"2.0\" }, { id = \"c\" } } } }");
  auto diff = modsDiff(*save, parse("{ { id = \"b\", version = \"2.1\" }, { id = \"d\" }, { id = \"c\" }, { id = \"0\" } }"));
  EXPECT_EQ(text(diff),
            text(parse("{ added = { \"0\", \"d\" }, removed = { \"a\" }, changed = { { id = \"b\", from = \"2.0\", to = \"2.1\" } } }")));
  // The total is taken from the meta of the save and the other numbers from the diff. Parts that
  // count nothing are left out, and no difference gives empty text.
  EXPECT_EQ(modsDiffNotice(diff, save->get("meta")),
            "This save was made with 3 mods; 1 is no longer active, 1 changed version, 2 newly active");
  EXPECT_EQ(modsDiffNotice(modsDiff(*parse("{}"), {}), {}), "");
  EXPECT_EQ(modsDiffNotice(parse("{ removed = { 1, 2 } }"), parse("{ mods = { 1 } }")),
            "This save was made with 1 mod; 2 are no longer active");
}

TEST(SemanticVersions, InOrder) {
  // Ascending, so each neighbour pair must give -1. A pre-release comes before its release,
  // numeric parts come before words, the shorter of two equal beginnings comes first, and 1.10.0
  // lies above 1.2.0 because numbers are compared as numbers. A leading v is ignored.
  const char* ORDER[] = {"0.9.9", "1.0.0-2.0", "1.0.0-alpha", "1.0.0-alpha.1", "1.0.0-alpha.beta", "v1.0.0", "1.0.1", "1.2.0", "1.10.0"};
  for (size_t i = 1; i < std::size(ORDER); ++i) EXPECT_EQ(SemanticVersion::compare(ORDER[i - 1], ORDER[i]), -1) << ORDER[i];
  EXPECT_EQ(SemanticVersion::compare(" 1.0.0+build.7 ", "1.0.0"), 0);
  // Text that is no full version gives no result instead of an order, including a number too large
  // to hold. An empty result is not the same as 0, which means equal.
  for (auto bad : {"", "1", "1.0", "1.0.0.0", "1.x.0", "1.0.0-", "1.0.0-a..b", "99999999999999999999999.0.0"})
    EXPECT_FALSE(SemanticVersion::compare(bad, "1.0.0")) << bad;
}

TEST(NewGame, StartsWhereTheDataSays) {
  Program p;
  // The first number becomes the player's id, 31415.
  p.bench.chance.add({31415, 0, 0, 0});
  auto game = p.saves.newGen1Game();
  // Settings are not part of this comparison.
  game->set("options", {});
  EXPECT_EQ(text(game),
            text(parse(R"({ meta = { format = 5, mods = {} }, version = "tobrin", flags = {}, inventory = {}, party = {}, box = {},
      player = { map = "HOME_HOUSE_2F", x = 3, y = 6, facing = "up", name = "TOBRIN", rival = "SEMMET", id = 31415 },
      pcItems = { POTION = 1 }, money = 3000, defeatedTrainers = {}, kivdex = { seen = {}, owned = {} }, repelSteps = 0, modData = {},
      lastHeal = { map = "HOME_TOWN", x = 5, y = 6 }, lastOutdoor = { id = "HOME_TOWN", x = 5, y = 6 } })")));
  // With a start map of its own, the place to heal follows the start, and the player faces down
  // unless told otherwise.
  auto elsewhere = p.saves.newGen1Game(parse("{ startMap = \"CAVE\", startX = 1, startY = 2, version = \"semmet\" }"));
  EXPECT_EQ(text(elsewhere->get("lastHeal")), text(parse("{ map = \"CAVE\", x = 1, y = 2 }")));
  EXPECT_EQ(elsewhere->get("player")["facing"], "down");
  // Here startFacing comes without a startMap and has no effect, so the player faces up as in the
  // usual start. The last outdoor place follows lastHeal.
  auto healed = p.saves.newGen1Game(parse("{ startFacing = \"left\", lastHeal = { map = \"M\", x = 7, y = 8 } }"));
  EXPECT_EQ(healed->get("player")["facing"], "up");
  EXPECT_EQ(healed->get("lastOutdoor")["id"], "M");

  // A mod can wrap the making of a new game: it calls the next step, changes the record it gets
  // and returns it. What the hook returns is what the caller receives.
  p.bench.runtime.wrap(
      events::Hook::SaveNewGame,
      [](events::Next next, Args a) {
        Value record = next(a)[0];
        record.table()->set("money", 1);
        return Results(record);
      },
      "mod");
  EXPECT_EQ(p.saves.newGen1Game()->get("money"), 1);
}

// A save made at the end of the game would continue in the hall. The rescue needs both the map and
// at least one entry in hallOfFame; an empty list is not enough.
TEST(NewGame, HomeAfterTheCredits) {
  EXPECT_FALSE(needsPostGameRescue(*parse("{ player = { map = \"HALL_OF_FAME\" }, hallOfFame = {} }")));
  auto save = parse("{ player = { map = \"HALL_OF_FAME\" }, hallOfFame = { {} } }");
  EXPECT_TRUE(needsPostGameRescue(*save));
  // Without data of its own, the call falls back on HOME_TOWN at 5, 6. It also makes the check
  // false, so a second rescue does not follow.
  applyPostGameHome(*save, {});
  EXPECT_FALSE(needsPostGameRescue(*save));
  EXPECT_EQ(text(save->get("player")), text(parse("{ map = \"HOME_TOWN\", x = 5, y = 6, facing = \"down\" }")));
}

// Each step has a format up to which it applies. The old record gives every step something to do,
// so a step that is left out can be seen by its missing result.
TEST(Migrations, GoByTheFormatOfTheRecord) {
  constexpr auto OLD = R"({ player = { id = 7 }, flags = {}, objectToggles = { ROUTE_12 = { ROUTE12_SLEEPER = false } }, box = { 1 },
      party = { { traded = true, otId = 7 }, { traded = true, otId = 8 }, { otId = 7 } }, defeatedTrainers = { GAME_CORNER_obj_11 = true } })";
  struct Case {
    Value format;
    bool sleeper, boxes, version, guard, owner;  // which steps ran
  };
  // Without a format all five steps run. Format 2 leaves out the first two, format 3 also the
  // version, and 5 or 9 leaves out all of them.
  for (const Case& c : {Case{{}, true, true, true, true, true},
                        {2, false, false, true, true, true},
                        {3, false, false, false, true, true},
                        {5, false, false, false, false, false},
                        {9, false, false, false, false, false}}) {
    Program p;
    auto record = parse(OLD);
    // The case without a format leaves out the whole meta table, as the oldest saves do.
    if (!c.format.isNone()) record->set("meta", table({{"format", c.format}}));
    p.saves.runMigrations(*record);
    EXPECT_EQ(record->get("flags")["EVENT_BEAT_ROUTE12_SLEEPER"].is(true), c.sleeper);
    EXPECT_EQ(record->get("boxes").isTable(), c.boxes);
    EXPECT_EQ(record->get("version") == "tobrin", c.version);
    EXPECT_EQ(record->get("objectToggles")["GAME_CORNER"]["GAMECORNER_GANG"].is(false), c.guard);
    // The first creature is marked as traded but carries the player's own id 7, so the id is
    // removed. The second keeps 8, and the third keeps 7 because it was not traded.
    EXPECT_EQ(record->get("party")[1]["otId"].isNone(), c.owner);
    EXPECT_EQ(record->get("party")[2]["otId"], 8);
    EXPECT_EQ(record->get("party")[3]["otId"], 7);
    // The record ends at format 5 whatever it began with, even at 9.
    EXPECT_EQ(record->get("meta")["format"], 5);
  }
  Program second;
  // With nevrin running, the steps above do not apply to the same old record: it receives meta
  // data but no version.
  second.bench.versions.set("nevrin");
  auto record = parse(OLD);
  second.saves.runMigrations(*record);
  EXPECT_FALSE(record->has("version"));
  EXPECT_EQ(text(record->get("meta")), text(parse("{ format = 5, mods = {} }")));

  Program first;  // the settings once lay in the save
  first.bench.chance.add({5});
  // Settings found inside the record are moved to the options file during the migration.
  first.saves.runMigrations(*parse("{ player = {}, options = { textSpeed = 1 } }"));
  EXPECT_EQ(first.saves.loadOptions()->get("textSpeed"), 1);
}

// Mods hand in steps marked with the version they lead to. Those above the version in the save and
// up to the installed one run.
TEST(Migrations, ModsBringTheirOwn) {
  Program p;
  std::string ran;
  // Makes a step that notes its version before it can fail, so a failed step still shows in the
  // list.
  auto step = [&](const char* since) {
    return table({{"since", since}, {"apply", function([&ran, since](Args a) {
                                       ran += std::string(since) + " ";
                                       if (a[0]["fails"].truthy()) throw std::runtime_error("broken");
                                       return Results();
                                     })}});
  };
  // Given out of order on purpose; the steps must run sorted by version.
  auto chains = table({{"m", list({step("1.2.0"), step("1.0.0"), step("2.0.0"), step("1.1.0")})}});
  auto run = [&](const char* record, const char* version) {
    ran.clear();
    p.saves.runMigrations(*parse(record), chains, list({table({{"id", "m"}, {"version", version}})}));
    return ran;
  };
  // From 1.0.0 to 1.5.0: the step 1.0.0 is already done and 2.0.0 lies ahead, which leaves 1.1.0
  // and 1.2.0.
  EXPECT_EQ(run("{ meta = { format = 5, mods = { { id = \"m\", version = \"1.0.0\" } } }, modData = { m = {} } }", "1.5.0"),
            "1.1.0 1.2.0 ");
  // Data without a recorded version counts as older than any step, so the chain starts at 1.0.0.
  // Without data for the mod, nothing runs.
  EXPECT_EQ(run("{ modData = { m = {} } }", "1.1.0"), "1.0.0 1.1.0 ");
  EXPECT_EQ(run("{ modData = {} }", "1.1.0"), "");

  // While a mod is off its data waits, and with it the version that wrote it.
  auto kept = parse("{ meta = { format = 5, mods = { { id = \"m\", version = \"1.1.0\" } } }, modData = { m = {} } }");
  // The empty list takes m out of the saved mods. Two saves make sure that its version is still
  // handed on when the previous save no longer listed the mod.
  for (int saves = 0; saves < 2; ++saves) EXPECT_TRUE(p.saves.save(*kept, list()));
  ran.clear();
  p.saves.runMigrations(*kept, chains, list({table({{"id", "m"}, {"version", "1.5.0"}})}));
  // Starting from 1.1.0 leaves one step. Had the version been lost, 1.0.0 and 1.1.0 would have run
  // a second time over data already changed.
  EXPECT_EQ(ran, "1.2.0 ");
  Lines lines;
  // A step that throws ends the chain for this mod: 1.1.0 does not run on data that 1.0.0 left
  // half done. The error is logged and does not reach the caller.
  EXPECT_EQ(run("{ modData = { m = { fails = true } } }", "1.1.0"), "1.0.0 ");
  EXPECT_EQ(lines.take(), std::vector<std::string>{"[error] [m] migration 1.0.0: broken -- skipped"});
}

// The smallest game data the checks need. HOME_HOUSE_2F must be among the maps, since players on
// an unknown map are sent there.
static Ref<Table> dataset() {
  return parse(
      R"({ kivvet = { A = { baseStats = { hp = 50 } }, B = {} }, items = { POTION = {}, BALL = {} }, maps = { TOWN = {}, HOME_HOUSE_2F = {} },
      moves = { TACKLE = { pp = 35 }, CUT = { pp = 10 }, FLY = { pp = 15 }, SURF = { pp = 15 }, DIG = { pp = 10 } } })");
}

// Validation works on the record in place, so a sound one has to come out with the same text.
TEST(Validation, ASoundRecordStaysAsItIs) {
  auto save = parse(R"({ player = { map = "TOWN", x = 1 }, lastHeal = { map = "TOWN" }, inventory = { POTION = 2 }, bagOrder = { "POTION" },
      party = { { species = "A", level = 5, hp = 3, dvs = { hp = 15 }, stats = { hp = 1, attack = 1, defense = 1, speed = 1, special = 1 },
                  moves = { { id = "CUT", pp = 3, ppUps = 1 } } } }, kivdex = { seen = { A = true } }, hallOfFame = { { { species = "A" } } } })");
  std::string before = text(save);
  auto report = validateGen1(*save, dataset());
  EXPECT_TRUE(emptyReport(report));
  EXPECT_EQ(text(save), before);
  // The report also carries findings from elsewhere: a changed mod or a recovered file is enough
  // to make it worth showing.
  report->set("modsDiff", parse("{ added = {}, removed = {}, changed = { { id = \"m\" } } }"));
  EXPECT_FALSE(emptyReport(report));
  EXPECT_FALSE(emptyReport(table({{"recovered", "tmp"}})));
}

// Content unknown to the data is moved to orphaned and reported, and it returns when the data
// knows it again.
TEST(Validation, WhatAModBroughtWaitsForIt) {
  auto save = parse(R"({ player = { map = "GONE", facing = "up" }, lastHeal = { map = "GONE" }, lastOutdoor = { id = "GONE" },
      party = { { species = "A" }, { species = "MOD", nickname = "M" }, { species = "B" } }, boxes = { { 5 } }, inventory = { MODITEM = 3, BALL = 1 },
      pcItems = { OLD = 2 }, bagOrder = { "MODITEM", "BALL" }, daycare = { dez = { species = "MOD" } },
      kivdex = { seen = { MOD = true, A = true } }, hallOfFame = { { { species = "MOD", level = 9 }, { species = "A" } } } })");
  auto data = dataset();
  auto report = validateGen1(*save, data);
  // The entry in box 1 is the number 5, so there is no species to name.
  EXPECT_EQ(text(report->get("lostMons")),
            text(parse("{ { species = \"MOD\", from = \"party\" }, { from = \"box 1\" }, { species = \"MOD\", from = \"daycare\" } }")));
  EXPECT_EQ(text(report->get("lostItems")),
            text(parse("{ { id = \"MODITEM\", count = 3, from = \"inventory\" }, { id = \"OLD\", count = 2, from = \"pcItems\" } }")));
  // The player and lastHeal are sent to a known map. lastOutdoor is just cleared, so its entry has
  // no target.
  EXPECT_EQ(text(report->get("remappedMaps")), text(parse("{ { id = \"GONE\", to = \"HOME_HOUSE_2F\", field = \"lastHeal\" }, { id = "
                                                          "\"GONE\", to = \"HOME_HOUSE_2F\", field = \"player\" }, "
                                                          "{ id = \"GONE\", field = \"lastOutdoor\" } }")));
  EXPECT_EQ(save->get("party").table()->length(), 2u);
  // B moves up from third to second place, so the party has no gap.
  EXPECT_EQ(save->get("party")[2]["species"], "B");
  EXPECT_EQ(save->get("player")["facing"], "up");
  // The entry in the hall of fame loses its unknown species but keeps its place and its level.
  EXPECT_EQ(text(save->get("hallOfFame")), text(parse("{ { { level = 9 }, { species = \"A\" } } }")));
  EXPECT_EQ(text(save->get("bagOrder")), text(parse("{ \"BALL\" }")));
  EXPECT_FALSE(save->get("kivdex")["seen"].table()->has("MOD"));

  // Stands for the mod being switched on again; then the same record is checked a second time.
  data->get("kivvet").table()->set("MOD", table());
  for (auto item : {"MODITEM", "OLD"}) data->get("items").table()->set(item, table());
  report = validateGen1(*save, data);
  EXPECT_EQ(report->get("restoredMons").table()->length(), 2u);
  // The creature had been in the party but comes back into box 1.
  EXPECT_EQ(save->get("boxes")[1][2]["nickname"], "M");
  EXPECT_EQ(save->get("inventory")["MODITEM"], 3);
  EXPECT_EQ(save->get("pcItems")["OLD"], 2);
  EXPECT_EQ(save->get("orphaned")["mons"][1], 5);  // unknown data, kept all the same
}

// Repairs values that would break play later. None of them counts as a loss, so the report stays
// empty.
TEST(Validation, WhatPlayWouldTripOver) {
  struct Case {
    const char *creature, *field, *expected;
  };
  // ppUps is held to 3, and a missing pp is filled to the full amount: 35 + 3 * 7 = 56, and for
  // CUT 10 + 2 * 2 = 14, a fifth of the base for each. Unknown moves go; if none is left, TACKLE
  // steps in, but a list that was empty stays so. Of the known ones the first four remain. Dvs are
  // held to 0 to 15, and text becomes 0.
  const Case CASES[] = {
      {"{ moves = { { id = \"TACKLE\", ppUps = 5 } } }", "moves", "{ { id = \"TACKLE\", ppUps = 3, pp = 56 } }"},
      {"{ moves = { { id = \"CUT\", ppUps = 2 }, { id = \"CUT\", pp = -4 } } }", "moves",
       "{ { id = \"CUT\", ppUps = 2, pp = 14 }, { id = \"CUT\", pp = 0 } }"},
      {"{ moves = { { id = \"GONE\" }, \"OLD\" } }", "moves", "{ { id = \"TACKLE\", pp = 35 } }"},
      {"{ moves = {} }", "moves", "{}"},
      {"{ moves = { \"CUT\", \"FLY\", \"OLD\", \"SURF\", \"DIG\", \"TACKLE\" } }", "moves", "{ \"CUT\", \"FLY\", \"SURF\", \"DIG\" }"},
      {"{ dvs = { hp = 17, speed = -1, attack = \"x\", defense = 7 } }", "dvs", "{ hp = 15, speed = 0, attack = 0, defense = 7 }"},
  };
  auto data = dataset();
  for (const Case& c : CASES) {
    auto creature = parse(c.creature);
    creature->set("species", "A");
    auto save = table({{"party", list({creature})}});
    EXPECT_TRUE(emptyReport(validateGen1(*save, data)));
    EXPECT_EQ(text(creature->get(c.field)), text(parse(c.expected))) << c.creature;
  }
  // Levels are held to 1 to 100. The text "5" is not converted and counts like a missing level,
  // which gives 1.
  for (auto [given, level] : {std::pair<Value, int>(0, 1), {250, 100}, {"5", 1}, {{}, 1}, {37, 37}}) {
    auto creature = table({{"species", "A"}, {"level", given}});
    validateGen1(*table({{"party", list({creature})}}), data);
    EXPECT_EQ(creature->get("level"), level);
    // Stats that were missing are worked out, so later code can count on a number.
    EXPECT_TRUE(creature->get("stats")["hp"].isNumber());
  }
}

// Two windows: a game in one, the box in the other.
TEST(Progress, AGameThatRanWhileTheBoxMovedCreaturesTakesASlotOfItsOwn) {
  // Runs once with and once without a playthrough id, because the transfer mark alone has to
  // reveal the change.
  for (const std::string id : {"playthroughId = \"a\", ", ""}) {  // without mods, generation 1 gives none
    Program p;
    p.saves.setActiveSlot(p.tobrin, "slot1");
    auto record = parse("{ version = \"tobrin\", meta = { " + id + "transfer = \"1\" } }");
    ASSERT_TRUE(p.saves.save(*record));
    // The second save finds its own mark "1" in the file, so it stays in slot1.
    ASSERT_TRUE(p.saves.save(*record));
    EXPECT_EQ(p.saves.activeSlot(p.tobrin), "slot1");

    const std::string brought = text(parse("{ version = \"tobrin\", meta = { " + id + "transfer = \"2\" }, party = { \"ANA\" } }"));
    // The box has written the slot with the mark "2" while the running game still holds the record
    // with "1".
    p.disk.files["saves/tobrin/slot1.tdat"] = brought;
    ASSERT_TRUE(p.saves.save(*record));
    EXPECT_EQ(p.saves.activeSlot(p.tobrin), "slot2");
    // Saving over it would undo the move of the creatures, so the file of the box must stay byte
    // for byte.
    EXPECT_EQ(p.disk.files["saves/tobrin/slot1.tdat"], brought);
    ASSERT_TRUE(p.saves.save(*record));
    // Further saves stay in slot2 and do not open another slot each time.
    EXPECT_EQ(p.saves.listSlots(p.tobrin).size(), 2u);

    p.disk.files["mod_storage/tobrin/a/mod.txt"] = "kept";  // from its next start on each has its mods' data for itself
    // With an id, both slots now hold the copied "a". Loading gives the one in slot2 an id of its
    // own, and the second load must return the same one.
    const std::string own(p.saves.load("tobrin").record->get("meta")["playthroughId"].text());
    EXPECT_EQ(own.size(), 32u);
    EXPECT_EQ(p.saves.load("tobrin").record->get("meta")["playthroughId"], own);
    // The mods' data is copied to the new id when there was an old one to copy from.
    EXPECT_EQ(p.disk.files.contains("mod_storage/tobrin/" + own + "/mod.txt"), !id.empty());
    EXPECT_EQ(p.saves.loadOptions()->get("playthroughIds")["tobrin"]["slot2"], own);
  }
}

}  // namespace save
