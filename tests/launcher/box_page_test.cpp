/*
 * Drives the box page of the launcher as a player would, by named controls, dragging, keys and a
 * pad, and then compares the labels, the notice and the stored files. Controls named pc and party
 * belong to the save that is shown, and those named place belong to the warehouse. Each test works
 * on the saves of BoxHome and has to open the page before it presses anything. An empty notice
 * means that nothing was refused.
 */
#include "base/save_serializer.hpp"
#include "host/window.hpp"
#include "launcher/box_page_fixture.hpp"
#include "spoiled.hpp"

namespace launcher {

struct BoxPageTest : testing::Test {
  BoxHome home;
  // Can be called again in one test for another size or for changed files, since withBox() makes
  // new services each time. The assertion ends only this function, so the test itself goes on if
  // the page is not there.
  void open(int width = 1024, int height = 768) {
    home.pane.width = width;
    home.pane.height = height;
    home.withBox();
    home.open();
    home.settle();
    ASSERT_TRUE(home.press("page:box"));
  }
  // Tells an empty place, whose text is "", from a control that does not exist, which gives
  // "nothing".
  std::string name(const std::string& id) { return home.control(id) ? home.control(id)->text : "nothing"; }
  void drag(const std::string& from, const std::string& to) {
    using Kind = host::Event::Kind;
    // Both controls have to exist. They are copied before the first event, so the positions stay
    // those of the layout in which the drag began.
    const ControlState a = *home.control(from), b = *home.control(to);
    const double x = a.x + a.w / 2, y = a.y + a.h / 2, toX = b.x + b.w / 2, toY = b.y + b.h / 2;
    home.launcher->handle(host::Event::mouse(Kind::MousePressed, x, y));
    // The pointer stops halfway, so the launcher sees a movement before the target is reached.
    home.launcher->handle(host::Event::mouseMoved((x + toX) / 2, (y + toY) / 2, 0, 0));
    home.launcher->handle(host::Event::mouseMoved(toX, toY, 0, 0));
    home.launcher->handle(host::Event::mouse(Kind::MouseReleased, toX, toY));
    home.settle();
  }
};

TEST_F(BoxPageTest, ACreatureTravelsToAnotherGenerationAndComesHomeAsItWas) {
  open();
  // Lists count from 1, so this is the first creature of the first box, which is MAX.
  const Value before = deepCopy(home.stored("tobrin")->get("boxes")[1][1]);
  EXPECT_EQ(name("pc:1"), "MAX");
  // Picked up, and put down.
  home.press("pc:1");
  // The first press picked MAX up, and a press on a free place puts him down.
  home.press("place:12");
  EXPECT_EQ(home.launcher->notice, "");
  EXPECT_EQ(name("place:12"), "MAX");
  EXPECT_EQ(name("pc:1"), "");

  // Goes from the save of generation 1 to that of generation 3, whose party has one member, so
  // party:2 is free.
  home.press("save:next");
  drag("place:12", "party:2");
  ASSERT_EQ(home.launcher->sheet, "question");  // the preview of its conversion
  EXPECT_TRUE(home.press("sheet:fact:0"));      // its nature, and the others that it could have
  EXPECT_EQ(name("sheet:Timid"), "Timid");
  // Closes only the list of natures. The question below it stays open and is answered next.
  home.launcher->handle(host::Event::key("escape"));
  home.settle();
  home.press("sheet:yes");
  EXPECT_EQ(home.launcher->notice, "");
  EXPECT_EQ(name("party:2"), "MAX");
  EXPECT_EQ(name("place:12"), "");

  // The way back: into the warehouse, on to the next save, which is the first one again as there
  // are two, and into the old place.
  home.press("party:2");
  home.press("place:1");
  home.press("save:next");
  home.press("place:1");
  home.press("pc:1");
  // Coming home may or may not ask a question, and both are accepted.
  if (!home.launcher->sheet.empty()) home.press("sheet:yes");
  EXPECT_EQ(home.launcher->notice, "");
  const Value after = home.stored("tobrin")->get("boxes")[1][1];
  // Comparing the encoded text covers every field, also those that generation 3 has no place for.
  EXPECT_EQ(SaveSerializer::encode(after).value(), SaveSerializer::encode(before).value());
  EXPECT_TRUE(home.stored("tobrin")->get("ofAMod")["kept"].truthy());
}

TEST_F(BoxPageTest, SeveralGoTogetherAndWhatIsRefusedStays) {
  open();
  // The first press on select begins the marking, and the second ends it and picks up all that
  // were marked.
  home.press("select");
  home.press("party:1");
  home.press("party:2");
  home.press("select");
  home.press("place:1");
  EXPECT_NE(home.launcher->notice, "");  // the party must not become empty
  // The party has two members and both were marked. The refusal holds for the whole group, so REX
  // has not moved either.
  EXPECT_EQ(name("party:2"), "REX");
  // REX alone may go, because ANA remains in the party.
  home.press("party:2");
  home.press("place:1");
  home.press("pc:1");
  home.press("place:2");
  home.press("select");
  home.press("place:1");
  home.press("place:2");
  home.press("select");
  home.press("place:31");
  // A group fills the places from the target on. The joined text is REXMAX when 31 holds REX, 32
  // holds MAX and the old place 1 is empty.
  EXPECT_EQ(name("place:31") + name("place:32") + name("place:1"), "REXMAX");
  home.press("place:31");
  home.launcher->handle(host::Event::key("escape"));
  home.settle();
  // Place 5 is free, so REX would land here if escape had not ended the carrying.
  home.press("place:5");
  EXPECT_EQ(name("place:31"), "REX");  // carrying was cancelled
}

TEST_F(BoxPageTest, WhatAnotherWindowDidIsSeenAfterOneRefusal) {
  open();
  // A second service over the same files plays the other window. Its change makes the state that
  // the page holds out of date.
  box::Service other(home.service->needs);
  ASSERT_TRUE(other.open());
  ASSERT_TRUE(other.rename(1, "OF THE OTHER"));
  home.press("pc:1");
  home.press("place:12");
  // The move is refused because the warehouse has changed since it was read. The refusal also
  // brings in the new state: MAX is back in his place, the new name is shown, and the same two
  // presses then succeed.
  EXPECT_NE(home.launcher->notice, "");
  EXPECT_EQ(name("pc:1"), "MAX");
  EXPECT_TRUE(name("box").starts_with("OF THE OTHER"));
  home.press("pc:1");
  home.press("place:12");
  EXPECT_EQ(name("place:12"), "MAX");
}

TEST_F(BoxPageTest, ADamagedWarehouseIsToldAndLeftAsItIs) {
  // The text ends inside a table and cannot be read. It has to be there before open(), which loads
  // the warehouse.
  home.bench.persistence.files["box/storage.tdat"] = "return {";
  open();
  EXPECT_TRUE(home.control("again"));
  // No places are offered while the file cannot be read, so nothing can be put down and written
  // over it.
  EXPECT_FALSE(home.control("place:1"));
  EXPECT_EQ(home.bench.persistence.files["box/storage.tdat"], "return {");
  // A warehouse without a file is not damaged, so the next attempt shows its places.
  home.bench.persistence.files.erase("box/storage.tdat");
  home.press("again");
  EXPECT_TRUE(home.control("place:1"));
}

// Drawing after a press must not use anything that the press has closed.
TEST_F(BoxPageTest, EverythingCanBeLookedAt) {
  // The window comes before open(), which passes its graphics on to the media of the box.
  auto window = host::Window::open("box", {.width = 480, .height = 360}, host::Window::Driver::Offscreen);
  ASSERT_TRUE(window) << window.error();
  home.graphics = (*window)->graphics();
  ASSERT_TRUE(home.graphics);
  open(480, 360);
  auto press = [&](const char* id) {
    EXPECT_TRUE(home.launcher->press(id)) << id;
    for (int i = 0; i < 3; ++i) {
      home.frames();
      home.launcher->draw();
      home.graphics->present();
    }
  };
  // The order matters, since each control has to be on the screen that the presses before it have
  // left. At this size the save and the warehouse do not fit side by side, and the side controls
  // switch between them.
  for (const char* id :
       {"side:save",    "pc:1",          "side:box",     "place:1",       "more:place:1", "sheet:summary", "back",      "menu",
        "sheet:stages", "sheet:stage:1", "scenery",      "sheet:Tree",    "guests",       "sheet:1",       "size",      "hang",
        "save",         "box:next",      "box:previous", "menu",          "sheet:items",  "back",          "menu",      "sheet:tidy",
        "preview",      "back",          "menu",         "sheet:tidy",    "mode",         "rule:new",      "mode",      "preview",
        "back",         "menu",          "sheet:stages", "sheet:stage:1", "back",         "place:1",       "page:games"})
    press(id);
  EXPECT_EQ(home.launcher->notice, "");
  // Read from the service and not from the page, which shows that the choice got that far.
  EXPECT_EQ(home.service->state().get("boxes")[1]["theme"], "Showcase");
  // Before the window closes.
  home.launcher = nullptr;
  // The window is local to the test and closes before the fixture is destroyed, so whatever uses
  // its graphics has to go first.
  home.show.reset();
}

TEST_F(BoxPageTest, AStrangersWarehouseCanBeLookedAt) {
  auto window = host::Window::open("box", {.width = 480, .height = 360}, host::Window::Driver::Offscreen);
  ASSERT_TRUE(window) << window.error();
  home.graphics = (*window)->graphics();
  open(480, 360);
  // Puts MAX into the warehouse and changes its look, so that the file has something in it to be
  // spoiled.
  for (const char* id :
       {"side:save", "pc:1", "side:box", "place:1", "menu", "sheet:stages", "sheet:stage:1", "scenery", "sheet:Tree", "save"})
    home.press(id);
  // A copy, because every seed starts from these files and not from those that the seed before has
  // damaged.
  const tests::MemoryFs::Files whole = home.bench.persistence.files;
  const char* many = std::getenv("TARNWICK_STRANGERS");
  int opened = 0;
  // The variable sets the number of seeds, and without it there are 25. Text that is not a number
  // gives 0, and then the count at the end fails.
  for (uint64_t seed = 1; seed <= (many ? std::strtoull(many, nullptr, 10) : 25); ++seed) {
    SCOPED_TRACE("seed " + std::to_string(seed));
    SeededRandom dice(seed);
    home.bench.persistence.files = whole;
    for (const char* path : {"box/storage.tdat", "saves/tobrin/slot1.tdat"}) {
      const Ref<Table> tree = SaveSerializer::decode(whole.at(path)).value();
      // One to four changes are made to the decoded tree, which is then encoded again. The file
      // stays readable and only its contents are wrong.
      for (int left = dice.draw(1, 4); left; --left) tests::spoil(*tree, dice);
      home.bench.persistence.files[path] = SaveSerializer::encode(tree).value();
    }
    open(480, 360);
    // Counts the seeds whose warehouse was still shown.
    opened += home.control("place:1") != nullptr;
    for (const char* id :
         {"more:place:1", "sheet:summary", "back",          "side:save", "more:pc:1",  "sheet:summary", "back",     "side:box",
          "menu",         "sheet:items",   "back",          "menu",      "sheet:tidy", "preview",       "sheet:no", "back",
          "menu",         "sheet:stages",  "sheet:stage:1", "back",      "place:1",    "side:save",     "pc:2"}) {
      // The result is ignored, because a damaged file may leave a control out. What counts is that
      // pressing and drawing come to an end.
      home.launcher->press(id);
      home.frames();
      home.launcher->draw();
    }
  }
  // If nearly all warehouses were refused, the presses above would test very little.
  EXPECT_GT(opened, 5);
  // Before the window closes.
  home.launcher = nullptr;
  home.show.reset();
}

// Carries a creature by pressing the direction of its target, as a player would.
TEST_F(BoxPageTest, APadCarriesSomebodyOverInEveryLayout) {
  const auto pad = std::make_shared<host::ScriptedJoystick>();
  home.events.pads = {pad};
  // The button is held for three frames and let go for three, so that code which looks at the pad
  // between events sees both states.
  auto tap = [&](std::string_view button) {
    pad->buttons = {std::string(button)};
    home.launcher->handle(host::Event::pad(button, true, pad));
    home.frames(3);
    pad->buttons.clear();
    home.launcher->handle(host::Event::pad(button, false, pad));
    home.frames(3);
  };
  // Moves the focus towards a control, one press at a time, and returns false when no direction
  // helps.
  auto go = [&](const std::string& id) {
    // Each direction is tried once from each control. This ends the search when the focus runs in
    // a circle.
    std::set<std::pair<std::string, std::string>> tried;
    while (home.launcher->focus != id) {
      const ControlState *to = home.control(id), *at = home.control(home.launcher->focus);
      if (!to || !at) return false;
      // The distance between the two centres. With x = -200 and y = 50 the pad goes left first,
      // and down only if left does not move the focus.
      const double x = to->x + to->w / 2 - at->x - at->w / 2, y = to->y + to->h / 2 - at->y - at->h / 2;
      const std::string sideways = x < 0 ? "dpleft" : "dpright", upright = y < 0 ? "dpup" : "dpdown", from = home.launcher->focus;
      const bool wide = std::abs(x) > std::abs(y);
      bool moved = false;
      for (const std::string& way : {wide ? sideways : upright, wide ? upright : sideways}) {
        // After a successful step the second direction is skipped before it is noted, so it can
        // still be tried from here later.
        if (moved || !tried.emplace(from, way).second) continue;
        tap(way);
        moved = home.launcher->focus != from;
      }
      if (!moved) return false;
    }
    return true;
  };
  auto choose = [&](const std::string& id) {
    ASSERT_TRUE(go(id)) << id << " from " << home.launcher->focus;
    tap("a");
  };
  for (const Size& size : SIZES) {
    SCOPED_TRACE(size.name);
    home.pane.width = size.width;
    home.pane.height = size.height;
    home.withBox();
    home.open();
    home.settle();
    for (int i = 0; i < 8 && home.launcher->screen != "box"; ++i) tap("rightshoulder");
    ASSERT_EQ(home.launcher->screen, "box");
    // Narrow layouts show one side at a time and need a switch before each half of the journey.
    const bool sides = home.control("side:save");
    if (sides) choose("side:save");
    choose("pc:1");
    if (sides) choose("side:box");
    choose("place:12");
    EXPECT_EQ(name("place:12"), "MAX");
    go("place:12");
    tap("x");
    EXPECT_EQ(home.launcher->sheet, "menu");
    tap("b");
    EXPECT_EQ(home.launcher->sheet, "");
    // Picked up, and cancelled.
    tap("a");
    tap("b");
    // The button b has to end the carrying without leaving the page.
    EXPECT_EQ(home.launcher->screen, "box");
    choose("place:12");
    if (sides) choose("side:save");
    choose("pc:1");
    // MAX is home again, which the next size needs, since all sizes share the same saves.
    EXPECT_EQ(name("pc:1"), "MAX");
    EXPECT_EQ(home.launcher->notice, "");
  }
}

TEST_F(BoxPageTest, EveryPlaceIsReachedByArrowsAndLiesInTheWindow) {
  for (const Size& size : SIZES) {
    open(size.width, size.height);
    // An empty name sends no key and only lets one frame pass.
    auto key = [&](const char* name) {
      if (*name) home.launcher->handle(host::Event::key(name));
      home.frames(name[0] ? 2 : 1);
    };
    walk(*home.launcher, home.pane, key, std::string(size.name) + " warehouse");
    // Where both sides are visible there is no such control, and the one walk has covered
    // everything.
    if (home.press("side:save")) walk(*home.launcher, home.pane, key, std::string(size.name) + " save");
  }
}

}  // namespace launcher
