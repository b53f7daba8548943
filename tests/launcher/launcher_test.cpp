/*
 * Drives the home screen as a player or script would and checks what can be observed from outside.
 * Apart from the test of text cutting, the tests fill a Home with cartridges and saves, open a
 * launcher on it, send events or press controls by id, and read back its screen, focus, notice and
 * controls, or what was saved and played. Input generally takes effect in an update, so frames
 * have to run between an action and its check. Loops over sizes or starting states make a new Home
 * each time, so that no options or saves carry over.
 */
#include "launcher/launcher_fixture.hpp"
#include "launcher/overlay.hpp"
#include "launcher/paint.hpp"

namespace launcher {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::IsSupersetOf;

// A launcher with content on every page, some of it malicious.
void furnish(Home& home) {
  // A million letters, used as a player name and as a mod name, must not push any control out of
  // the window.
  const std::string endless(1000000, 'A');
  // Gives the shelf cards in different states: two editions are imported, one is recognised but
  // not imported, and the others have no manifest.
  home.ready("tobrin", "Practice 1");
  home.ready("semmet");
  home.known("vessik");
  // Ana0 to Ana5 have as many badges and hours as their number; the seventh save has the endless
  // name, 6 badges and 21600 s.
  for (int i = 0; i < 7; ++i) home.save(home.saves.edition("tobrin"), i < 6 ? "Ana" + std::to_string(i) : endless, i, i * 3600);
  home.saves.saveOptions(*table({{"lastVersion", "tobrin"}}));
  for (std::string id : {"surf", "night", "doors"})
    home.files.files["mods/" + id + "/manifest.json"] = R"({"id": ")" + id + R"(", "api": "3", "version": "1.0.0"})";
  // Unlike the three above, this manifest gives api as a number and has no version.
  home.files.files["mods/ends/manifest.json"] = R"({"id": "ends", "api": 3, "name": ")" + endless + R"("})";
  // The first file has the size and hash from the manifest of vessik; the second matches no
  // manifest.
  home.files.files["roms/a.gb"] = Home::image("vessik");
  home.files.files["roms/b.gb"] = "?";
  // The callbacks answer at once with fixed results, so pressing their controls opens no dialog
  // and sends nothing.
  home.links.pickFile = [](const std::string&, const FileKind&) { return FilePick(); };
  home.links.openEditor = [](const std::string&, const std::string&) {};
  home.links.reportIssue = [](const Value&, const Value&) { return IssueReply{true, "https://example.org/1", "thanks"}; };
}

}  // namespace

TEST(Launcher, EveryControlIsReachedByArrowsAndThenInTheWindow) {
  for (const Size& size : SIZES) {
    Home home;
    home.pane.width = size.width;
    home.pane.height = size.height;
    furnish(home);
    home.open();
    home.settle();
    // walk() passes an empty name when it only wants time to pass. 25 frames are about 0.4 s, for
    // movements to finish before positions are compared.
    auto key = [&](const char* name) {
      if (*name) home.launcher->handle(host::Event::key(name));
      home.frames(25);
    };
    for (std::string page : {"games", "mods", "options", "inbox", "about"}) {
      home.press("page:" + page);
      // Only the games page has buttons that depend on a chosen card; an empty id elsewhere leaves
      // walk() with nothing to press.
      auto card = [&] { return page == "games" ? "card:" + home.launcher->edition : ""; };
      walk(*home.launcher, home.pane, key, std::string(size.name) + " " + page, card);
    }
    home.press("page:mods");
    home.press("cart");
    ASSERT_EQ(home.launcher->sheet, "form");
    walk(*home.launcher, home.pane, key, std::string(size.name) + " form");
    home.launcher->focus = "sheet:title";
    home.frames(1);
    home.launcher->handle(host::Event::pad("a"));  // a gamepad opens the on-screen keyboard
    home.settle();
    ASSERT_EQ(home.launcher->sheet, "text");
    walk(*home.launcher, home.pane, key, std::string(size.name) + " letters");
  }
}

TEST(Launcher, ColdStart) {
  struct Row {
    std::vector<std::string> ready;
    Value options, shell;
    std::string pending;
    // An empty focus is not compared, while an empty notice means that there must be none.
    std::string screen, edition, focus, notice;
  };
  auto last = [](const char* edition) { return Value(table({{"lastVersion", edition}})); };
  auto shell = [](std::initializer_list<std::pair<std::string_view, Value>> fields) { return Value(table(fields)); };
  // A last edition that is not imported gives way to one that is: with only ostrel ready, "tobrin"
  // leads to ostrel. With nothing imported the inbox opens, unless the shell names a screen. A
  // pending edition that is not imported also leads to the inbox, with that edition chosen.
  const Row rows[] = {
      {{}, {}, {}, "", "inbox", "tobrin", "", ""},
      {{"ostrel"}, last("tobrin"), {}, "", "games", "ostrel", "play", ""},
      {{"tobrin", "ostrel"}, last("ostrel"), {}, "", "games", "ostrel", "play", ""},
      {{"tobrin", "ostrel"}, last("nonsense"), {}, "", "games", "tobrin", "play", ""},
      {{"tobrin"}, {}, shell({{"screen", "about"}}), "", "about", "tobrin", "", ""},
      {{}, {}, shell({{"screen", "games"}}), "", "games", "tobrin", "", ""},
      {{"tobrin"}, {}, shell({{"screen", "online"}}), "", "games", "tobrin", "play", "Online play is not part of this version."},
      {{"tobrin"}, {}, {}, "tobrin", "games", "tobrin", "play", ""},
      {{"tobrin"}, {}, {}, "vessik", "inbox", "vessik", "", "Add your Vessik cartridge to play it."},
      {{"tobrin"}, {}, shell({{"boot", "tobrin"}, {"slot", "slot9"}}), "", "games", "tobrin", "play", "That save is no longer there."},
      {{"tobrin"}, {}, shell({{"boot", "vessik"}}), "", "games", "vessik", "", "That save is no longer there."},
  };
  for (size_t i = 0; i < std::size(rows); ++i) {
    const Row& row = rows[i];
    Home home;
    for (const std::string& edition : row.ready) home.ready(edition);
    // A row without options saves none at all, which is the state of a first start.
    if (row.options.isTable()) home.saves.saveOptions(*row.options.table());
    home.launch.pendingTab = row.pending;
    Launcher& launcher = home.open(row.shell);
    // A single frame, because the right page and focus must be there from the start and not after
    // some settling.
    home.frames(1);
    EXPECT_EQ(launcher.screen, row.screen) << i;
    EXPECT_EQ(launcher.edition, row.edition) << i;
    EXPECT_EQ(launcher.notice, row.notice) << i;
    EXPECT_TRUE(row.focus.empty() || launcher.focus == row.focus) << i << launcher.focus;
    // Also covers the rows that ask to boot a missing slot or edition: they get a notice, and no
    // other save is started instead.
    EXPECT_THAT(home.played, IsEmpty()) << i;
    // The request is used up, so that the next launcher does not follow it again.
    EXPECT_EQ(home.launch.pendingTab, "") << i;
  }
}

TEST(Launcher, PlaysWhatTheShellAsksForAtOnce) {
  Home home;
  home.ready("semmet");
  save::Scope scope = home.saves.edition("semmet");
  home.save(scope, "Ana");
  home.save(scope, "Bo");
  // Asks for slot1 although slot2 was created later, so the slot must come from the shell and not
  // from the order of creation.
  home.open(table({{"boot", "semmet"}, {"slot", "slot1"}}));
  EXPECT_THAT(home.played, IsEmpty());  // not called from the constructor
  home.frames(1);
  EXPECT_THAT(home.played, ElementsAre("semmet"));
  EXPECT_EQ(home.saves.activeSlot(scope), "slot1");
  home.open(table({{"boot", "semmet"}, {"newGame", true}}));
  home.frames(1);
  // slot1 and slot2 are in use, so the new game gets slot3.
  EXPECT_EQ(home.saves.activeSlot(scope), "slot3");

  // The list outlives each launcher; without clearing it, the check below would also see the two
  // earlier games.
  home.played.clear();
  home.links.watch = true;  // a watch has only one game, so nothing is asked
  home.open();
  home.frames(1);
  EXPECT_THAT(home.played, ElementsAre("semmet"));
}

TEST(Launcher, CardsSayWhatTheyNeed) {
  Home home;
  home.ready("tobrin");
  home.ready("semmet");
  home.known("vessik");
  home.known("nevrin");
  // nevrin is not imported but has a save, which gives its card another text than that of vessik,
  // which has none.
  home.save(home.saves.edition("nevrin"), "Una");
  home.save(home.saves.edition("semmet"), "Ana", 3, 43500);
  save::Scope broken = home.saves.edition("tobrin");
  home.bench.persistence.files[broken.slotFile(home.save(broken, "Eve"))] = "garbage";
  // Removes the copies beside the damaged file too, so that the save cannot be restored from one
  // of them.
  for (const char* copy : {".bak", ".tmp"}) home.bench.persistence.files.erase(broken.slotFile("slot1") + copy);
  // Each cart pins one local mod. The manifest is parsed and encoded again, so that install() gets
  // the program's own format.
  auto cart = [&](const char* id, const char* base, const char* mod) {
    auto pins = list({table({{"id", mod}, {"source", "local"}, {"version", "1.0.0"}})});
    auto manifest = save::CartManifest::parse(
        table({{"id", id}, {"title", id}, {"version", "1.0.0"}, {"author", "Bo"}, {"shell", "#c0453c"}, {"base", base}, {"mods", pins}}));
    ASSERT_TRUE(home.carts.install(save::CartManifest::encode(**manifest).value())) << id;
  };
  // Three different cases: moon lacks its mod, sun has everything, and far has its mod but stands
  // on an edition that is not imported.
  cart("moon", "semmet", "gone");
  cart("sun", "semmet", "here");
  cart("far", "vessik", "here");
  home.files.files["mods/here/manifest.json"] = R"({"id": "here", "api": "3", "version": "1.0.0"})";
  // Every download fails, so the cards must manage with what is in memory.
  home.links.fetch = [](const std::string&) { return Result<std::string>(fail("offline")); };
  home.open();
  home.settle();

  struct Row {
    const char *card, *line, *main, *text;
    bool enabled;
  };
  // The play time is given in seconds: 43500 is 12 hours and 5 minutes, shown as 12:05.
  const Row rows[] = {
      {"card:semmet", "Ana · 3 badges · 12:05", "play", "Play", true},
      {"card:tobrin", "This save cannot be read.", "play", "Play", false},
      {"card:vessik", "Add the image of your own Vessik cartridge.", "add", "Add cartridge…", true},
      {"card:nevrin", "Your saves are still there.", "add", "Add cartridge…", true},
      {"card:ostrel", "Tarnwick needs an import manifest to read this cartridge. It belongs here:", "folder", "Open folder", true},
      {"card:cart_sun", "A new adventure", "play", "Play", true},
      {"card:cart_moon", "Gone is not installed.", "get", "Get mods", true},
      {"card:cart_far", "Needs Vessik.", "add", "Add cartridge…", true},
  };
  for (const Row& row : rows) {
    // The buttons belong to the chosen card, so each card has to be pressed before its main button
    // is looked up.
    ASSERT_TRUE(home.press(row.card)) << row.card;
    EXPECT_THAT(home.control(row.card)->value, HasSubstr(row.line)) << row.card;
    const ControlState* main = home.control(row.main);
    ASSERT_TRUE(main) << row.card;
    EXPECT_EQ(main->text, row.text) << row.card;
    EXPECT_EQ(main->enabled, row.enabled) << row.card;
  }
  // A cart without its mods can be played only after a confirmation, whose focus is on "no".
  home.press("card:cart_moon");
  home.press("anyway");
  EXPECT_EQ(home.launcher->focus, "sheet:no");
  home.press("sheet:yes");
  EXPECT_THAT(home.played, ElementsAre("semmet moon"));
  // The chosen cart is remembered under its base edition, not under its own id.
  EXPECT_EQ(home.saves.loadOptions()->get("activeCart")["semmet"], "moon");

  // An import is shown on its own card, and disables Play on all others.
  home.files.files["roms/v.gb"] = Home::image("vessik");
  home.press("page:inbox");
  // Not home.press(), whose 60 frames could finish the import before it can be cancelled.
  home.launcher->press("inbox:v.gb");
  home.frames(2);
  ASSERT_TRUE(home.launcher->busy());
  home.launcher->press("job");  // cancels the import
  home.frames(1);
  EXPECT_FALSE(home.launcher->busy());
  EXPECT_EQ(home.launcher->notice, "Vessik was not added.");
  // A cancelled import must leave no file in the folder of the edition, or half a cartridge could
  // pass for a whole one.
  EXPECT_TRUE(std::ranges::none_of(home.files.files, [](const auto& file) { return file.first.starts_with("vessik/"); }));
  home.launcher->press("inbox:v.gb");
  home.frames(2);
  // Leaves the inbox while the import runs; it must go on, and its end must still choose the new
  // card.
  home.launcher->press("page:games");
  home.settle();
  EXPECT_FALSE(home.launcher->busy());
  EXPECT_EQ(home.launcher->edition, "vessik");
  EXPECT_EQ(home.launcher->notice, "Vessik added.");
  // Options keep the full path of the image, not the short one by which the test stored it.
  EXPECT_EQ(home.saves.loadOptions()->get("romSources")["vessik"], "/save/roms/v.gb");
}

TEST(Launcher, WhoeverAddsSeveralStaysUntilTheLast) {
  Home home;
  for (std::string edition : {"tobrin", "vessik"}) {
    home.known(edition);
    home.files.files["roms/" + edition] = Home::image(edition);
  }
  home.open();
  home.press("page:inbox");
  // Both are pressed without a frame between them, so the second import is already waiting when
  // the first one begins.
  ASSERT_TRUE(home.launcher->press("inbox:tobrin") && home.launcher->press("inbox:vessik"));
  // Stops at the very frame that reports the first import, when the second is still to come. The
  // limit of 600 frames, ten seconds, turns an import that hangs into a failed check.
  for (int i = 0; i < 600 && home.launcher->notice != "Tobrin added."; ++i) home.frames();
  EXPECT_EQ(home.launcher->screen, "inbox");
  home.settle();
  EXPECT_EQ(home.launcher->notice, "Vessik added.");
  EXPECT_EQ(home.launcher->screen, "games");
}

TEST(Launcher, SavesAreChosenNamedCopiedAndDeleted) {
  Home home;
  home.ready("tobrin");
  save::Scope scope = home.saves.edition("tobrin");
  home.save(scope, "Ana", 2, 3720);
  home.save(scope, "Bo");
  home.open();
  home.settle();
  // The first press on another slot only chooses it.
  home.press("slot:slot2");
  EXPECT_EQ(home.saves.activeSlot(scope), "slot2");
  EXPECT_THAT(home.played, IsEmpty());
  home.press("slot:slot2");  // pressing the chosen slot plays it
  EXPECT_THAT(home.played, ElementsAre("tobrin"));

  // Tab opens the menu of the focused control, so the focus is set first; settling then lets the
  // sheet appear.
  auto menu = [&](const char* slot) {
    home.launcher->focus = slot;
    home.key("tab");
    home.settle();
  };
  menu("slot:slot1");
  home.press("sheet:rename");
  // Spaces at both ends go, and the line break with the space after it becomes one space, as a
  // name has to fit on one line.
  home.launcher->type("  Long way\n round ");
  home.settle();
  home.press("sheet:ok");
  EXPECT_EQ(home.control("slot:slot1")->text, "Long way round");
  menu("slot:slot1");
  home.press("sheet:copy");
  home.press("sheet:ok");
  // The copy gets a slot of its own, slot3, and the original stays.
  EXPECT_THAT(home.ids(), IsSupersetOf({"slot:slot1", "slot:slot2", "slot:slot3"}));
  menu("slot:slot1");
  home.press("sheet:delete");
  // The focus starts on "no", so pressing return by habit deletes nothing; escape closes the
  // question in the same way.
  EXPECT_EQ(home.launcher->focus, "sheet:no");
  home.key("escape");
  EXPECT_TRUE(home.control("slot:slot1"));
  menu("slot:slot1");
  home.press("sheet:delete");
  home.press("sheet:yes");
  EXPECT_FALSE(home.control("slot:slot1"));

  // A new game never overwrites a slot with any file in it.
  home.bench.persistence.files[scope.slotFile("slot2")] = "garbage";
  // The file was changed behind the launcher's back, so it has to be told to read the saves again.
  home.launcher->savesChanged("tobrin");
  home.press("new");
  // slot2 holds only garbage but still counts as taken, and slot3 is the copy. The number goes on
  // to slot4 although slot1 was deleted.
  EXPECT_EQ(home.saves.activeSlot(scope), "slot4");

  // After leaving a new game that was never saved, Play continues the last saved one.
  home.open();
  home.settle();
  // slot4 was chosen but has no file, and slot2 cannot be read, which leaves slot3.
  EXPECT_EQ(home.saves.activeSlot(scope), "slot3");
}

TEST(Launcher, ATextInputShowsWhereOneTypes) {
  Paint paint(nullptr);
  paint.fit(Layout::of(1024, 768, {0, 0, 1024, 768}), 1);
  const Type type{16, true};
  // Text that fits comes back unchanged, without an ellipsis.
  EXPECT_EQ(paint.cutStart("Ana|", type, 100), "Ana|");
  for (const std::string& text : {std::string("Über Stock und Stein, über Bäche|"), std::string(1000000, 'A') + "|"}) {
    // The beginning is cut instead of the end, so the cursor mark "|" stays visible. A million
    // letters must be handled as well as a short line.
    const std::string shown = paint.cutStart(text, type, 100);
    EXPECT_LE(paint.width(shown, type), 101);
    // The ellipsis takes 3 bytes in UTF-8, so substr(3) is the part that was kept, and it must be
    // the true end of the text. More than 8 bytes in all means that at least 6 of them are text.
    EXPECT_TRUE(shown.starts_with("…") && shown.size() > 8 && text.ends_with(shown.substr(3))) << shown;
  }
}

TEST(Launcher, FollowsTheWindowWhateverElseHappens) {
  Home home;
  home.ready("tobrin");
  home.open();
  home.settle();
  home.pane.width = 480;
  home.pane.height = 360;
  // This event comes between the resize and the next frame; handling it must not hide the new size
  // from the update.
  home.launcher->handle(host::Event::mouseMoved(5, 300, 1, 0));
  home.frames(1);
  // Looked up after the frame, so that it has the position in the new layout.
  const ControlState* about = home.control("page:about");
  EXPECT_LE(about->x + about->w, 480);
}

TEST(Launcher, TellsWhenNothingCanBeWritten) {
  Home home;
  home.ready("tobrin");
  home.save(home.saves.edition("tobrin"), "Ana");
  home.open();
  home.settle();
  home.press("page:options");
  home.bench.persistence.fault = tests::MemoryFs::Fault::Refused;
  // Counts from the operations done so far: setting up and opening the page succeed, and failures
  // begin with the next operation. The large count makes repeated attempts fail too.
  home.bench.persistence.failFrom = home.bench.persistence.operations + 1;
  home.bench.persistence.failCount = 1000000;
  home.press("option:reduceMotion");
  EXPECT_EQ(home.launcher->notice, "Settings could not be saved.");
  // The next input clears the notice, so it does not stay for good.
  home.key("up");
  EXPECT_EQ(home.launcher->notice, "");
}

TEST(Launcher, KeysRepeatOnlyAsDirectionsAndWaitForReturningOnes) {
  Home home;
  furnish(home);
  home.open();
  home.settle();
  home.press("page:options");
  home.launcher->focus = "option:fpsCap";
  home.frames(2);
  // The list says which keys are held down, apart from the event that reports the press; the
  // launcher's own repeat needs both.
  home.events.keys = {"down"};
  home.launcher->handle(host::Event::key("down"));
  home.frames(1);
  std::string second = home.launcher->focus;
  // No repeat yet after 16 frames in all, about 0.27 s.
  home.frames(15);  // 0.25 s
  EXPECT_EQ(home.launcher->focus, second);
  home.launcher->handle(host::Event::key("down"));  // the system's own key repeat
  home.frames(1);
  EXPECT_EQ(home.launcher->focus, second);
  // Now 37 frames, about 0.6 s, have passed with the key held, and the launcher's own repeat must
  // have moved the focus.
  home.frames(20);
  EXPECT_NE(home.launcher->focus, second);
  home.events.keys.clear();

  // The last repeat can arrive together with the release.
  home.launcher->focus = "option:autoReimport";
  home.frames(2);
  // The first event switches the option off. If the repeated one counted too, it would switch it
  // on again and the check below would fail.
  for (bool repeated : {false, true}) {
    home.launcher->handle(host::Event::key("return", true, repeated));
    home.frames(1);
  }
  EXPECT_EQ(home.saves.loadOptions()->get("autoReimport"), false);

  home.launcher->ignoreReturningPointer();
  // While the button that was down on return is still held, escape does nothing either.
  home.events.mouseButtons = {1};
  home.frames(1);
  home.launcher->handle(host::Event::key("escape"));
  home.frames(2);
  EXPECT_EQ(home.launcher->screen, "options");
  home.events.mouseButtons.clear();
  // The launcher has to see one frame with nothing held before it accepts input again.
  home.frames(1);
  home.key("escape");
  EXPECT_EQ(home.launcher->screen, "games");
}

TEST(Launcher, PointersActWhereTheyWentDown) {
  using Kind = host::Event::Kind;
  Home home;
  furnish(home);
  home.open();
  home.settle();
  // Returns plain numbers, so the position stays usable after the controls have changed.
  auto middle = [&](const char* id) {
    const ControlState* c = home.control(id);
    return std::pair(c->x + c->w / 2, c->y + c->h / 2);
  };
  // The number is a finger for touches and a button for the mouse; twin marks a mouse event that
  // was made from a touch. Each event gets its own frame, as its effect shows only after an
  // update.
  auto send = [&](Kind kind, std::pair<double, double> at, int number, bool twin = false) {
    bool finger = kind == Kind::TouchPressed || kind == Kind::TouchMoved || kind == Kind::TouchReleased;
    home.launcher->handle(finger ? host::Event::touch(kind, number, at.first, at.second)
                                 : host::Event::mouse(kind, at.first, at.second, number, twin));
    home.frames(1);
  };
  auto mods = middle("page:mods"), about = middle("page:about");
  send(Kind::MousePressed, mods, 1);
  // Pressing on one tab and releasing on another chooses neither.
  send(Kind::MouseReleased, about, 1);
  EXPECT_EQ(home.launcher->screen, "games");
  send(Kind::MousePressed, mods, 1);
  send(Kind::MouseReleased, mods, 1);
  EXPECT_EQ(home.launcher->screen, "mods");
  // A tap arrives twice: as a touch, and as a mouse press that the system generates from it.
  home.press("safe");
  ASSERT_TRUE(home.saves.loadOptions()->get("safeMode").is(true));
  auto safe = middle("safe");
  // The option is on before the tap. Counted once, the tap turns it off; counted as touch and as
  // mouse, it would end up on again.
  send(Kind::TouchPressed, safe, 7);
  send(Kind::MousePressed, safe, 1, true);
  send(Kind::TouchReleased, safe, 7);
  send(Kind::MouseReleased, safe, 1, true);
  EXPECT_TRUE(home.saves.loadOptions()->get("safeMode").is(false));
  // A long press opens the menu; a drag scrolls and presses nothing.
  home.press("page:games");
  send(Kind::TouchPressed, middle("slot:slot1"), 3);
  // The finger rests for 40 frames, about 0.7 s, without moving.
  home.frames(40);
  EXPECT_EQ(home.launcher->sheet, "menu");
  // The finger that opened the menu is lifted over one of its entries. This must not press the
  // entry, because the finger did not go down there.
  send(Kind::TouchReleased, middle("sheet:rename"), 3);
  EXPECT_EQ(home.launcher->sheet, "menu");
  send(Kind::MousePressed, {3, 3}, 1);  // outside the menu
  send(Kind::MouseReleased, {3, 3}, 1);
  EXPECT_EQ(home.launcher->sheet, "");
  double before = home.control("slot:slot2")->y;
  auto row = middle("slot:slot2");
  send(Kind::TouchPressed, row, 4);
  // The finger moves up by 80, and the list has to follow by more than 60, so a small loss before
  // the drag is recognised is allowed.
  send(Kind::TouchMoved, {row.first, row.second - 80}, 4);
  send(Kind::TouchReleased, {row.first, row.second - 80}, 4);
  home.settle();
  EXPECT_LT(home.control("slot:slot2")->y, before - 60);
  EXPECT_THAT(home.played, IsEmpty());
  // The shelf follows the finger.
  send(Kind::TouchPressed, {700, 250}, 5);
  // Ten steps of 20, from 700 to 500, like a real finger, and not one jump.
  for (int x = 680; x >= 500; x -= 20) send(Kind::TouchMoved, {double(x), 250}, 5);
  send(Kind::TouchReleased, {500, 250}, 5);
  home.settle();
  EXPECT_NE(home.launcher->edition, "tobrin");
}

TEST(Launcher, TheMouseMeansTheArrowItPoints) {
  using Kind = host::Event::Kind;
  Home home;
  furnish(home);
  home.open();
  home.settle();
  home.press("page:options");
  // Measured from the right edge of the row: 44 hits the arrow that lowers the value and 20 the
  // one that raises it, so 4 becomes 3 and then 4 again.
  auto click = [&](double fromRight) {
    const ControlState* row = home.control("option:musicVol");
    double x = row->x + row->w - fromRight, y = row->y + row->h / 2;
    for (Kind kind : {Kind::MousePressed, Kind::MouseReleased}) home.launcher->handle(host::Event::mouse(kind, x, y));
    home.frames(2);
    return home.saves.loadOptions()->get("musicVol").whole();
  };
  home.saves.saveOptions(*table({{"musicVol", 4}}));
  // The options were saved without the launcher, which reads them again here; otherwise the first
  // click would not start from 4.
  home.launcher->resumeAfterOverlay();
  home.frames(2);
  EXPECT_EQ(click(44), 3);
  EXPECT_EQ(click(20), 4);

  // Keys move the focus; a mouse that rests on a control must not take it back.
  home.launcher->handle(host::Event::mouseMoved(400, 300, 40, 0));
  home.key("down");
  std::string chosen = home.launcher->focus;
  // A step of one pixel is too small to count as a movement by hand.
  home.launcher->handle(host::Event::mouseMoved(401, 300, 1, 0));
  home.frames(2);
  EXPECT_EQ(home.launcher->focus, chosen);
  home.pane.width = 900;  // the mouse has another position in the resized window
  home.frames(1);
  for (int x : {300, 301}) {
    // The large step comes from the new size of the window and not from the hand, so the focus
    // must stay, also over the 40 frames that follow.
    home.launcher->handle(host::Event::mouseMoved(x, 250, -100, -50));
    home.frames(40);
    EXPECT_EQ(home.launcher->focus, chosen);
  }
}

TEST(Launcher, ScriptsDriveItByName) {
  Home home;
  furnish(home);
  // From here on the Ref owns the launcher too, so the unique_ptr has to release it at the end, or
  // it would be deleted twice. The test uses no ASSERT, which could leave before that.
  Ref<Launcher> launcher(&home.open());
  home.settle();
  EXPECT_TRUE(launcher->get("isLauncher").is(true));
  EXPECT_EQ(launcher->get("controls")[1]["id"], "card:tobrin");
  Value press = launcher->get("press");
  // Scripts pass the launcher itself as the first argument, as in a method call.
  const std::array<Value, 2> unknown{Value(launcher), "card:nothing"}, semmet{Value(launcher), "card:semmet"};
  EXPECT_TRUE(press.function()->call(unknown)[0].is(false));
  // True means only that the control exists; the press itself is carried out by the next update.
  EXPECT_TRUE(press.function()->call(semmet)[0].is(true));
  EXPECT_EQ(launcher->edition, "tobrin");  // unchanged until the next update
  home.frames(1);
  EXPECT_EQ(launcher->get("edition"), "semmet");
  (void)home.launcher.release();
}

}  // namespace launcher
