/*
 * Tests the editor for save files by working its controls and then reading the stored file back.
 * Each test puts game data and a save in place, opens the editor on slot1 of an edition, presses
 * and types, and decodes what was written. Game data and saves have to be changed before the
 * editor is opened, unless a test is about changes behind its back. The editions store flags,
 * boxes and moves differently, so several tests repeat their steps for more than one.
 */
#include "launcher/save_editor.hpp"

#include "base/save_serializer.hpp"
#include "launcher/box_page_fixture.hpp"
#include "spoiled.hpp"

namespace launcher {

struct SaveEditorTest : testing::Test {
  BoxHome home;
  Ref<SaveEditor> editor;
  int closed = 0;

  // Replaces any editor from before, so a test can open several saves in turn. The frames at the
  // end let the controls appear before the first press.
  void open(const std::string& edition) {
    home.withBox();
    editor =
        make<SaveEditor>(home.services(), edition, "slot1", SaveEditor::Links{.catalog = *home.catalog, .onClose = [this] { ++closed; }});
    frames();
  }
  void frames(int count = 4) {
    while (count-- > 0) editor->update(1 / 60.0);
  }
  // Fails the test if the control cannot be pressed. Where a control may be missing, the tests
  // call the editor directly.
  void press(const std::string& id) {
    EXPECT_TRUE(editor->press(id)) << id;
    frames();
  }
  // Opens the field, empties it letter by letter, as typing adds to what is there, and confirms
  // the new text.
  void set(const std::string& id, const std::string& text) {
    press(id);
    while (erase()) {
    }
    editor->type(text);
    press("sheet:ok");
  }
  bool erase() {  // deletes one letter; false: the field was empty
    // Searches the controls again on each call and copies the text, as the frame in between may
    // rebuild them. Without a field it gives an empty text, which also ends the loop of the
    // caller.
    auto field = [&] {
      for (const ControlState& c : editor->controls)
        if (c.id == "sheet:field") return c.text;
      return std::string();
    };
    const std::string before = field();
    editor->handle(host::Event::key("backspace"));
    frames(1);
    return field() != before;
  }
  // The pointer leads into the editor's own list, so use it before the next press or frame.
  const ControlState* control(const std::string& id) {
    for (const ControlState& c : editor->controls)
      if (c.id == id) return &c;
    return nullptr;
  }
  std::string file(const std::string& edition) { return home.bench.persistence.files.at("saves/" + edition + "/slot1.tdat"); }
};

// Saving stamps the time, so that field is dropped before two files are compared. Decoding and
// encoding both sides also removes differences in mere layout.
static std::string withoutTime(const std::string& text) {
  Ref<Table> record = SaveSerializer::decode(text).value();
  record->child("meta").set("savedAt", {});
  return SaveSerializer::encode(record).value();
}

TEST_F(SaveEditorTest, ASaveThatNobodyChangedStaysAsItIs) {
  home.ready("ostrel", "Practice 1");
  home.files.files["ostrel/data/generated/kivvet.tdat"] =
      R"(return { DOG = { name = "DOG", dex = 58, growthRate = "GROWTH_SLOW", genderRatio = 63,
    baseStats = { hp = 55, attack = 70, defense = 45, speed = 60, specialAttack = 70, specialDefense = 50 } } })";
  home.files.files["ostrel/data/generated/moves.tdat"] = R"(return { BITE = { name = "BITE", pp = 25 } })";
  // The values are chosen to give away any recalculation. Slow growth needs 5 * 5 * 5 * 5 / 4 =
  // 156 points for level 5, so 160 would change if it were derived from the level. The move has 20
  // of its 25 points left, so a refill would show too.
  const Ref<Table> dog = table({{"species", "DOG"},
                                {"level", 5},
                                {"experience", 160},
                                {"hp", 9},
                                {"dvs", table({{"attack", 1}, {"defense", 2}, {"speed", 3}, {"special", 4}})},
                                {"moves", list({table({{"id", "BITE"}, {"pp", 20}})})}});
  home.store("ostrel", table({{"version", "ostrel"},
                              {"generation", 2},
                              {"player", table({{"name", "MIA"}, {"id", 9}, {"money", 50}})},
                              {"party", list({dog})},
                              {"boxes", list({list()})}}));
  for (const char* edition : {"tobrin", "ostrel", "torvane"}) {
    const std::string before = file(edition);
    open(edition);
    // Visits every page, because merely showing one must not add defaults to the save.
    for (const char* page : {"party", "boxes", "bag", "dex", "flags", "player"}) press(std::string("page:") + page);
    press("page:party");
    press("party:1");
    press("save");
    EXPECT_EQ(withoutTime(file(edition)), withoutTime(before)) << edition;
    // Nothing is unsaved, so this closes at once, without a question.
    press("back");
    EXPECT_EQ(closed, 1) << edition;
    closed = 0;
  }
}

TEST_F(SaveEditorTest, AStrangersSaveCanBeLookedAt) {
  const char* many = std::getenv("TARNWICK_STRANGERS");
  // The order matters: even seeds take the first save and odd ones the second, matching the
  // edition chosen in the loop.
  const Ref<Table> whole[] = {home.stored("tobrin"), home.stored("torvane")};
  for (uint64_t seed = 1; seed <= (many ? std::strtoull(many, nullptr, 10) : 40); ++seed) {
    SCOPED_TRACE("seed " + std::to_string(seed));
    const std::string edition = seed % 2 ? "torvane" : "tobrin";
    SeededRandom dice(seed);
    // Spoiling changes the table in place, so each seed works on a copy and starts from an intact
    // save.
    const Ref<Table> save = deepCopy(whole[seed % 2]).table();
    for (int left = dice.draw(1, 3); left; --left) tests::spoil(*save, dice);
    home.bench.persistence.files["saves/" + edition + "/slot1.tdat"] = SaveSerializer::encode(save).value();
    open(edition);
    for (const char* page : {"party", "boxes", "bag", "dex", "flags", "player", "party"}) {
      // The result is ignored, as a spoiled save may lack the control. What counts is that nothing
      // crashes.
      editor->press(std::string("page:") + page);
      frames(1);
    }
    for (const char* id : {"party:1", "shiny", "species", "back", "save", "back"}) {
      editor->press(id);
      frames(1);
    }
    // Whether or not the editor agreed to save, the file must still be readable.
    EXPECT_TRUE(SaveSerializer::decode(file(edition)));
  }
}

TEST_F(SaveEditorTest, WhatIsChangedFollowsTheRules) {
  open("tobrin");
  set("money", "5000000");
  press("page:party");
  press("party:2");
  set("level", "30");
  const Ref<Table> save = [&] {
    press("save");
    return home.stored("tobrin");
  }();
  // The typed 5000000 is cut to the most the game allows.
  EXPECT_EQ(save->get("money"), 999999);
  const Value dez = save->get("party")[2];
  EXPECT_EQ(dez["level"], 30);
  // The level sets the experience to the least it needs: 5 * 27000 / 4 = 33750.
  EXPECT_EQ(dez["exp"], 5 * 30 * 30 * 30 / 4);
  EXPECT_EQ(dez["hp"], 18);  // unchanged, although the maximum has grown
  EXPECT_GT(dez["maxHp"].whole(), 60);
  // The editor does not know this entry and has to carry it over untouched.
  EXPECT_TRUE(save->get("ofAMod")["kept"].truthy());
}

// Some bags hold at most 99 of an item in one slot.
TEST_F(SaveEditorTest, ThingsInSeveralSlotsAreCountedTogether) {
  home.files.files["torvane/data/generated/gba/items/pack.tdat"] = R"(return { items = {
    [13] = { name = "POTION", pocket = "ITEMS" }, [14] = { name = "ANTIDOTE", pocket = "ITEMS" } } })";
  const Ref<Table> save = home.stored("torvane");
  auto slot = [](int count) { return table({{"id", 13}, {"qty", count}}); };
  // Two slots hold the same item, 99 + 50 = 149 in all. The page shows a single number for both,
  // and the test raises it to 150.
  save->set("bag", table({{"pockets", table({{"ITEMS", list({slot(99), slot(50)})}})}}));
  home.bench.persistence.files["saves/torvane/slot1.tdat"] = SaveSerializer::encode(save).value();
  open("torvane");
  press("page:bag");
  press("add");
  // Both pointers lead into the same list, so the smaller one is the control that comes first:
  // ANTIDOTE before POTION, although its id is higher.
  EXPECT_LT(control("sheet:14"), control("sheet:13"));  // by name
  press("sheet:13");
  set("item:13", "150");
  press("save");
  const Value slots = home.stored("torvane")->get("bag")["pockets"]["ITEMS"];
  // Only the sum is fixed. How the 150 are spread over the two slots, such as 99 and 51, is left
  // to the editor.
  EXPECT_EQ(slots[1]["qty"].whole() + slots[2]["qty"].whole(), 150);
}

TEST_F(SaveEditorTest, WhatNobodyHasYetCanBeGiven) {
  // A reference to the stored text, so the insertion changes the data file itself, and it does so
  // before the editor reads it.
  std::string& species = home.files.files["tobrin/data/generated/kivvet.tdat"];
  species.insert(species.find("dex = 16"),
                 R"(learnset = { { level = 1, move = "GUST" }, { level = 5, move = "BITE" }, { level = 6, move = "NIP" } }, )");
  // The flag is named only in the game's data and not in the save, so the page has to collect
  // names from there.
  home.files.files["tobrin/data/generated/trainer_headers.tdat"] = R"(return { YARD = { { event = "EVENT_BEAT_YARD_BOY" } } })";
  open("tobrin");
  press("page:boxes");
  press("new");
  press("page:flags");
  set("search", "yard_b");
  // Found by "yard_b" in small letters, so the search ignores case.
  press("flag:EVENT_BEAT_YARD_BOY");
  set("search", "got_kivdex");
  press("flag:EVENT_GOT_KIVDEX");
  press("save");
  const Ref<Table> save = home.stored("tobrin");
  for (const char* flag : {"EVENT_BEGUN", "EVENT_BEAT_YARD_BOY", "EVENT_GOT_KIVDEX"}) EXPECT_EQ(save->get("flags")[flag], true) << flag;
  // The new creature stands second in the first box. It knows the moves up to level 5, so GUST and
  // BITE are in and NIP, learnt at 6, is not.
  const Value moves = save->get("boxes")[1][2]["moves"];
  EXPECT_EQ(moves[1]["id"], "GUST");
  EXPECT_EQ(moves[2]["id"], "BITE");
  EXPECT_EQ(moves.table()->length(), 2u);

  // Generation 2 has its flags in another table, and generation 3 a fixed place for each move.
  home.ready("ostrel", "Practice 1");
  // Here the name of the flag comes from a script command that sets it.
  home.files.files["ostrel/data/generated/scripts.tdat"] = R"(return { A = { { "setevent", "EVENT_FED_THE_DUCKS" } } })";
  home.store("ostrel", table({{"version", "ostrel"},
                              {"generation", 2},
                              {"player", table({{"name", "MIA"}, {"id", 9}})},
                              {"events", table({{"EVENT_BEGUN", true}})}}));
  open("ostrel");
  press("page:flags");
  press("flag:EVENT_FED_THE_DUCKS");
  press("save");
  EXPECT_EQ(home.stored("ostrel")->get("events")["EVENT_FED_THE_DUCKS"], true);
  open("torvane");
  // Sets the random number for the new creature, so it has to be queued before "new" is pressed.
  home.bench.chance.add({31415});
  press("page:boxes");
  press("new");
  press("save");
  const Value dez = home.stored("torvane")->get("storage")["boxes"][1]["mons"][1];
  // Encoding both lists compares them by content. Unused places hold 0 here, whereas the list of
  // the first edition above simply ends.
  EXPECT_EQ(SaveSerializer::encode(dez["moves"]).value(), SaveSerializer::encode(list({1, 0, 0, 0})).value());
  EXPECT_EQ(dez["pp"][1], 35);
}

TEST_F(SaveEditorTest, OneOfTheThirdGenerationChangesItsNatureAndKeepsItsLooks) {
  open("torvane");
  press("page:party");
  press("party:1");
  // In this generation nature, gender and shininess all follow from one personality number. A new
  // nature therefore needs another number, and that one must still give the same gender.
  const std::string gender = control("gender")->value;
  press("nature");
  press("sheet:3");  // "Adamant"
  EXPECT_EQ(control("nature")->value, "Adamant");
  EXPECT_EQ(control("gender")->value, gender);
  press("shiny");
  // Turning shiny may change the number again, so the nature chosen before has to survive that as
  // well.
  EXPECT_EQ(control("nature")->value, "Adamant");
  // Adds a second move.
  press("move:3");
  press("sheet:1");
  // Removes the first one: the second takes its place.
  press("move:1");
  press("sheet:0");
  press("save");
  const Value dez = home.stored("torvane")->get("party")[1];
  EXPECT_EQ(SaveSerializer::encode(dez["moves"]).value(), SaveSerializer::encode(list({1, 0, 0, 0})).value());
  // The points move up together with their move, so the first place has 35 and the others are
  // empty.
  EXPECT_EQ(SaveSerializer::encode(dez["pp"]).value(), SaveSerializer::encode(list({35, 0, 0, 0})).value());
  // The nature is the remainder of the personality divided by 25, and the one picked has number 3.
  EXPECT_EQ(box::Catalog::personalityOf(dez) % 25, 3u);
  EXPECT_TRUE(home.catalog->describe("torvane", dez)->get("shiny").truthy());
}

TEST_F(SaveEditorTest, WhoIsMovedToTheHealerLeavesHimIntoHisTown) {
  const Ref<Table> save = home.stored("tobrin");
  // The player was last outdoors far away and on a bike. Had this stayed, the healer's door would
  // lead to the far route instead of the town.
  save->set("lastOutdoor", table({{"id", "FAR_ROUTE"}}));
  save->set("onBike", true);
  save->set("lastHeal", table({{"map", "HEALER"}, {"x", 3}, {"y", 4}, {"outdoor", table({{"id", "TOWN"}})}}));
  home.bench.persistence.files["saves/tobrin/slot1.tdat"] = SaveSerializer::encode(save).value();
  open("tobrin");
  press("heal");
  press("sheet:ok");
  press("save");
  const Ref<Table> moved = home.stored("tobrin");
  EXPECT_EQ(moved->get("player")["map"], "HEALER");
  // Taken from the outdoor place remembered with the last healing.
  EXPECT_EQ(moved->get("lastOutdoor")["id"], "TOWN");
  EXPECT_EQ(moved->get("onBike"), false);
}

TEST_F(SaveEditorTest, OnlyShowsWhatANewerVersionWrote) {
  const Ref<Table> save = home.stored("tobrin");
  // One above the format this program writes, so it cannot know what else the file holds.
  save->child("meta").set("format", core::Version::saveFormat + 1);
  home.bench.persistence.files["saves/tobrin/slot1.tdat"] = SaveSerializer::encode(save).value();
  open("tobrin");
  EXPECT_TRUE(control("money"));
  EXPECT_FALSE(control("save")->enabled);
}

TEST_F(SaveEditorTest, AsksBeforeAnythingIsLost) {
  open("tobrin");
  set("money", "7");
  // The first round leaves by the back button, the second only asks whether the window may close.
  // Both have to raise the question, and keeping the changes must leave the editor open.
  for (bool window : {false, true}) {
    if (!window) press("back");
    EXPECT_EQ(editor->mayClose(), false);
    frames();
    ASSERT_EQ(editor->sheet, "question");
    press("sheet:keep");
  }
  EXPECT_EQ(closed, 0);
  home.save(home.saves.edition("ostrel"), "Elsewhere");
  // A reference, so the changes below reach the stored file behind the editor's back.
  std::string& text = home.bench.persistence.files["saves/tobrin/slot1.tdat"];
  // Added before the last brace, so the file stays readable but is no longer the one the editor
  // loaded.
  text.insert(text.rfind('}'), "  other = 1,\n");
  press("save");  // another program has changed the file
  ASSERT_EQ(editor->sheet, "question");
  press("sheet:reload");
  // Reloading drops the typed 7 and shows the 0 from the file, so the refused save has written
  // nothing.
  EXPECT_EQ(control("money")->value, "0");
  set("money", "9");
  const Ref<Table> moved = home.stored("tobrin");
  moved->child("meta").set("transfer", "another");
  text = SaveSerializer::encode(moved).value();
  press("save");  // the storage box has taken a creature, which must not be duplicated
  EXPECT_EQ(editor->sheet, "question");
  // Overwriting would bring back the creature that has been taken away, so only this case does
  // without the choice.
  EXPECT_EQ(control("sheet:overwrite"), nullptr);
  press("sheet:reload");
  // The reload has discarded the 9, so nothing is unsaved and the editor closes without asking.
  press("back");
  EXPECT_EQ(closed, 1);
}

}  // namespace launcher
