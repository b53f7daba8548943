/*
 * Plays the skin editor without a window: controls are pressed by id, key and mouse events are fed
 * in, and a few updates follow before the result is read. Results are looked for in three places:
 * the page of the active skin, the text in the in-memory files, and the callbacks that count
 * closings and note the edition to play. Each studio edits through the shared TouchSkin, so a test
 * that opens several unloads one before it opens the next. The last test goes through the
 * launcher's own list of skins instead.
 */
#include "launcher/skin_studio.hpp"

#include <unistd.h>

#include "launcher/launcher_fixture.hpp"

namespace launcher {
namespace {

using testing::Contains;
using testing::HasSubstr;
using touch::SkinBox;

// The order of the fields matters: skins is built from home's files and pane, and the studio is
// handed a reference to skins.
struct SkinStudioTest : testing::Test {
  Home home;
  std::optional<touch::TouchSkin> skins{std::in_place, home.files, home.pane};
  Ref<SkinStudio> studio;
  int closed = 0;
  std::string played;

  SkinStudioTest() { home.system.name = "Linux"; }
  touch::SkinPage& page() { return *skins->page(); }
  void open(const std::string& skin = "") {
    SkinStudio::Links links{.skins = *skins, .onClose = [this] { ++closed; }};
    links.onPlay = [this](const std::string& edition) { played = edition; };
    studio = make<SkinStudio>(home.services(), "tobrin", skin, links);
    frames();
  }
  void frames(int count = 3) {
    while (count-- > 0) studio->update(1 / 60.0);
  }
  // A failed ASSERT leaves just this helper, not the test, so the failure names the id and the
  // test goes on.
  void press(const std::string& id) {
    ASSERT_TRUE(studio->press(id)) << id;
    frames();
  }
  void key(const std::string& name, int times = 1) {
    while (times-- > 0) {
      studio->handle(host::Event::key(name));
      frames();
    }
  }
  // Returns a copy, which stays valid when later updates change the list. An unknown id fails the
  // test and gives an empty state.
  ControlState control(const std::string& id) {
    for (const ControlState& c : studio->controls)
      if (c.id == id) return c;
    ADD_FAILURE() << id;
    return {};
  }
  // Grabs the control at its centre and moves in two halves, whose deltas add up to dx and dy. A
  // drag of width / 4 arrives as two moves of width / 8.
  void drag(const std::string& id, double dx, double dy) {
    const ControlState at = control(id);
    const double x = at.x + at.w / 2, y = at.y + at.h / 2;
    studio->handle(host::Event::mouse(host::Event::Kind::MousePressed, x, y));
    studio->handle(host::Event::mouseMoved(x + dx / 2, y + dy / 2, dx / 2, dy / 2));
    studio->handle(host::Event::mouseMoved(x + dx, y + dy, dx / 2, dy / 2));
    studio->handle(host::Event::mouse(host::Event::Kind::MouseReleased, x + dx, y + dy));
    frames();
  }
  std::string stored(const std::string& id) { return home.files.files["skins/" + id + "/skin.tdat"]; }
};

TEST_F(SkinStudioTest, ASkinFromNothing) {
  open();
  press("addControl");
  press("bind");
  press("sheet:bind:b");
  EXPECT_EQ(page().controls[0].imagePath, "/assets/touch/b.png");  // a page without a picture needs visible controls
  const SkinBox before{page().controls[0].x, page().controls[0].y};
  // Drags are given in units of the surface, places on a page as fractions of it, so width / 4
  // shifts x by 0.25.
  const double width = skins->surface().w;
  drag("spot:1", width / 4, 0);
  EXPECT_NEAR(page().controls[0].x, before.x + 0.25, 0.001);
  const double wide = page().controls[0].rangeX;
  // The opposite side stays where it is: the control grows by 0.1 of the width, and rangeX, which
  // is half its width, by 0.05. This also shifts its centre, so x is read again below.
  drag("corner:2", width / 10, 0);
  EXPECT_NEAR(page().controls[0].rangeX, wide + 0.05, 0.001);
  const double x = page().controls[0].x;
  press("spot:1");  // moved by the arrow keys
  // One press picks the control up and the next puts it down. Between them each arrow key moves it
  // by 0.001, three of them by 0.003.
  key("right", 3);
  press("spot:1");
  EXPECT_NEAR(page().controls[0].x, x + 0.003, 1e-9);

  press("addPad");
  // Index 0 is still the button, 1 is the art of the pad and 2 to 9 are its directions. The ids
  // count from one, so spot:2 is the art, and dragging it takes the directions along.
  EXPECT_EQ(page().controls.size(), 10u);  // its art and eight directions
  EXPECT_LT(page().controls[1].x + page().controls[1].rangeX, before.x);
  drag("spot:2", 0, -30);
  EXPECT_EQ(page().controls[1].y, page().controls[9].y);
  EXPECT_FALSE(studio->press("bind"));  // the bindings of the eight directions are fixed
}

// Goes through the three ways out: saving, discarding and trying the skin in the game.
TEST_F(SkinStudioTest, KeepsThrowsAwayAndTries) {
  open();
  press("picture");
  press("place");  // puts the game's picture into the free area
  key("escape");
  EXPECT_EQ(studio->sheet, "question");
  press("sheet:save");
  EXPECT_EQ(closed, 1);
  EXPECT_THAT(stored("new_skin"), HasSubstr("remainder"));
  studio->unload();
  EXPECT_FALSE(skins->active);

  open("new_skin");
  // Kept as text, so that anything written despite the discard shows as a difference.
  const std::string before = stored("new_skin");
  press("fullScreen");
  press("back");
  press("sheet:discard");
  EXPECT_EQ(stored("new_skin"), before);
  studio->unload();

  home.files.files["assets/skins/ships/skin.tdat"] = "return {pages = {{controls = {{bind = \"a\"}}}}}";
  open("ships");
  press("fullScreen");
  press("try");
  press("sheet:yes");  // the bundled skin is copied to the player's own
  EXPECT_EQ(played, "tobrin");
  EXPECT_THAT(stored("ships"), HasSubstr("fullScreen = false"));
  // After a try, unloading leaves the tried skin active, while the first unload above left none.
  studio->unload();
  ASSERT_TRUE(skins->active);  // the skin that is in use now
  EXPECT_EQ(skins->active->id, "ships");
  EXPECT_TRUE(skins->autoOrient);
}

TEST_F(SkinStudioTest, TakesPicturesAndKeys) {
  open();
  // The process id keeps test runs at the same time from sharing one file. The space in the name
  // has to become an underscore in the skin's own copy.
  std::string own = std::to_string(getpid()), name = testing::TempDir() + own + " frame.png";
  host::ImageData frame(90, 160, {9, 9, 9, 255});
  // Pastes an empty picture of 40 by 30 at (25, 65) into the opaque frame. The button find must
  // return just this rectangle, as fractions of 90 by 160.
  frame.paste(host::ImageData(40, 30), 25, 65, 0, 0, 40, 30);
  ASSERT_TRUE(host::NativeFiles::write(name, frame.encodePng()));
  studio->handle(host::Event::dropped(name));
  frames();
  EXPECT_EQ(page().imagePath, "img/" + own + "_frame.png");
  EXPECT_EQ(page().aspect, 90.0 / 160);
  press("picture");
  press("find");
  EXPECT_EQ(page().viewport, (SkinBox{25.0 / 90, 65.0 / 160, 40.0 / 90, 30.0 / 160}));
  press("addControl");
  press("bind");
  press("sheet:key");
  key("f5");
  EXPECT_EQ(page().controls[0].spec, "key:f5");
  press("image");
  press("sheet:path");
  // This path leads out of the skin's folder. It is not taken: imagePath stays empty and a
  // question is shown.
  studio->type("../x.png");
  press("sheet:ok");
  EXPECT_EQ(page().controls[0].imagePath, "");
  EXPECT_EQ(studio->sheet, "question");
  host::NativeFiles::remove(name);
}

TEST_F(SkinStudioTest, NoWayThroughItEndsBadly) {
  open();
  press("addPad");
  press("addControl");
  // The fixed seed makes every run take the same walk, so a failure can be repeated.
  SeededRandom chance(7);
  for (int i = 0; i < 3000; ++i) {  // presses random controls
    if (studio->controls.empty()) break;
    // Copied, because the press can change the list that it comes from. The check above keeps the
    // upper bound from becoming -1.
    const ControlState c = studio->controls[size_t(chance.draw(0, int(studio->controls.size()) - 1))];
    if (c.id == "try" || c.id == "back" || c.id == "save" || c.id == "sheet:native" || c.id == "sheet:overlay") continue;
    studio->press(c.id);
    if (i % 7 == 0) studio->handle(host::Event::key("tab"));
    if (i % 11 == 0) studio->handle(host::Event::key("left"));
    studio->update(1 / 60.0);
    // Whatever was pressed, a skin is active and has at least one page, which page() relies on.
    ASSERT_FALSE(skins->active->pages.empty());
  }
}

TEST_F(SkinStudioTest, ArrowsReachAllThatStandsOnTheDisplay) {
  open();
  press("addControl");  // chosen: its handles lie over its corners
  static constexpr const char* WAYS[] = {"up", "down", "left", "right"};
  std::set<std::string> reached;
  SeededRandom chance(7);
  for (int i = 0; i < 2000; ++i) {
    key(WAYS[chance.draw(0, 3)]);
    reached.insert(studio->focus);
  }
  EXPECT_THAT(reached, testing::IsSupersetOf({"screen", "spot:1", "corner:1", "corner:2"}));
}

TEST_F(SkinStudioTest, FitsEveryWindow) {
  open();
  press("addControl");
  press("page:1");
  for (const Size& size : SIZES) {
    home.pane.width = size.width;
    home.pane.height = size.height;
    frames();
    // Small windows show one of the two columns at a time. If the first entry of a column is not
    // there, the button side brings it up.
    for (auto [first, last] : {std::pair("page:1", "addPad"), {"pageName", "alphaMod"}}) {  // the list and the properties
      auto isHere = [&](const ControlState& c) { return c.id == first; };
      if (std::ranges::none_of(studio->controls, isHere)) press("side");
      studio->focus = first;
      // The limit of 20 turns an entry that Down never reaches into a failed check instead of an
      // endless loop. The 60 updates afterwards give scrolling a second to settle.
      for (int i = 0; i < 20 && studio->focus != last; ++i) key("down");
      frames(60);
      EXPECT_EQ(studio->focus, last) << size.name;
      const ControlState c = control(last);
      EXPECT_TRUE(c.x >= 0 && c.y >= 0 && c.x + c.w <= size.width && c.y + c.h <= size.height) << size.name << " " << last;
    }
  }
}

TEST(SkinList, ChoosesAndRemoves) {
  Home home;
  touch::TouchSkin skins(home.files, home.pane);
  home.skins = &skins;
  home.rows.add({"haptics", "Touch", "Vibration", [](const Value&) { return std::string("ON"); }, [](const Value& v, int) { return v; }});
  home.files.files["skins/mine/skin.tdat"] = "return {name = \"My pad\", pages = {{}}}";
  home.files.files["skins/bad/skin.tdat"] = "return {}";
  home.files.files["assets/skins/ships/overlay.cfg"] = "overlays = 1\noverlay0_normalized = true";
  home.open();
  home.settle();
  home.press("page:options");
  // Loads the options anew on each call, so it sees what was stored and not what the launcher
  // remembers.
  auto chosen = [&] { return std::string(home.saves.loadOptions()->get("touchControls")["skin"].text()); };
  home.press("skin");
  home.press("sheet:skin:mine");
  EXPECT_EQ(chosen(), "mine");
  EXPECT_EQ(home.control("skin")->value, "My pad");
  home.press("skin");
  // A skin that can't be loaded gives a notice, and the earlier choice stays.
  home.press("sheet:skin:bad");
  EXPECT_EQ(home.launcher->notice, "Skin.tdat has no pages.");
  EXPECT_EQ(chosen(), "mine");
  home.press("skin");
  home.launcher->focus = "sheet:skin:mine";
  home.frames();
  // Tab acts on the focused entry, so the focus is set by hand first. Removing the chosen skin
  // must also clear the choice.
  home.key("tab");
  home.press("sheet:remove");
  home.press("sheet:yes");
  EXPECT_EQ(chosen(), "");
  EXPECT_FALSE(home.files.files.contains("skins/mine/skin.tdat"));
  EXPECT_TRUE(home.files.files.contains("assets/skins/ships/overlay.cfg"));
}

}  // namespace
}  // namespace launcher
