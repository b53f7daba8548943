/*
 * Moves, resizes and switches the touch controls in their editor and checks what ends up in the
 * saved options. Each open() builds a new safe area, skin holder, pad and editor over the same
 * home, so options saved by one editor are there for the next. Input goes in as key and mouse
 * events or as presses by id, followed by a few updates. The tests then read the editor's list of
 * controls, the count of closings and the options loaded anew.
 */
#include "launcher/touch_editor.hpp"

#include "launcher/launcher_fixture.hpp"

namespace launcher {

struct TouchEditorTest : testing::Test {
  Home home;
  std::optional<display::SafeArea> safeArea;
  std::optional<touch::TouchSkin> skins;
  std::optional<touch::TouchControls> pad;
  Ref<TouchEditor> editor;
  int closed = 0;

  TouchEditorTest() {
    // The pictures come from the real assets folder into the in-memory files. One that can't be
    // read becomes an empty entry.
    for (const char* name : {"dpad", "dpad_up", "dpad_down", "dpad_left", "dpad_right", "a", "b", "start", "select", "l", "r"}) {
      std::string path = std::string("assets/touch/") + name + ".png";
      home.files.files[path] = host::NativeFiles::read(path).value_or("");
    }
  }
  void open(const std::string& edition = "tobrin") {
    safeArea.emplace(home.pane);
    skins.emplace(home.files, home.pane);
    // The pad is given references to the safe area and the skins, so both must be built before it.
    pad.emplace(
        touch::TouchLinks{*home.bench.input, home.bench.versions, home.pane, *safeArea, home.system, home.files, *skins, &home.events});
    editor = make<TouchEditor>(home.services(), edition,
                               TouchEditor::Links{.pad = *pad,
                                                  .picture =
                                                      [] {
                                                        return Rect{100, 20, 480, 432};
                                                      },
                                                  .onClose = [this] { ++closed; }});
    frames();
  }
  void frames(int count = 3) {
    while (count-- > 0) editor->update(1 / 60.0);
  }
  void key(const std::string& name, int times = 1) {
    while (times-- > 0) {
      editor->handle(host::Event::key(name));
      frames();
    }
  }
  void press(const std::string& id) {
    EXPECT_TRUE(editor->press(id)) << id;
    frames();
  }
  // The pointer leads into the editor's list, which updates can change. Whoever needs the values
  // after further input has to copy them, as drag does.
  const ControlState* control(const std::string& id) {
    for (const ControlState& c : editor->controls)
      if (c.id == id) return &c;
    return nullptr;
  }
  void drag(const std::string& id, double dx, double dy) {
    const ControlState at = *control(id);
    // Grabs the control 5 beside its centre. If the editor put the centre under the pointer, the
    // control would end up 5 off and the checks on its place would fail.
    const double x = at.x + at.w / 2 + 5, y = at.y + at.h / 2;
    using Kind = host::Event::Kind;
    editor->handle(host::Event::mouse(Kind::MousePressed, x, y));
    editor->handle(host::Event::mouseMoved(x + dx / 2, y + dy / 2, dx / 2, dy / 2));
    editor->handle(host::Event::mouseMoved(x + dx, y + dy, dx / 2, dy / 2));
    editor->handle(host::Event::mouse(Kind::MouseReleased, x + dx, y + dy));
    frames();
  }
};

TEST_F(TouchEditorTest, ALayoutKeptInOneOrientationLeavesTheOtherAlone) {
  open();
  const ControlState before = *control("pad:a");
  drag("pad:a", -200, -100);
  EXPECT_NEAR(control("pad:a")->x, before.x - 200, 0.01);
  EXPECT_NEAR(control("pad:a")->y, before.y - 100, 0.01);
  press("pad:a");  // … and by arrow keys, until it is pressed again
  // An arrow key moves by 8, or by 1 while Shift is held: x goes to -200 - 16 = -216 and y to -100
  // + 8 + 1 = -91. The last Up comes after the control was put down, so it changes nothing.
  key("left", 2);
  key("down");
  home.events.keys.insert("lshift");
  key("down");
  home.events.keys.clear();
  press("pad:a");
  key("up");
  EXPECT_NEAR(control("pad:a")->x, before.x - 216, 0.01);
  EXPECT_NEAR(control("pad:a")->y, before.y - 91, 0.01);
  press("size");
  press("hotbar");
  press("haptics");
  EXPECT_FALSE(control("pad:hotbar"));
  EXPECT_EQ(closed, 0);
  press("done");
  EXPECT_EQ(closed, 1);

  Ref<Table> options = home.saves.loadOptions();
  EXPECT_EQ(options->get("hotbar"), Value(false));
  EXPECT_EQ(options->get("haptics"), "normal");
  touch::PadConfig kept = touch::PadConfig::of(options->get("touchControls"));
  // Layout 0 is the other orientation and still has its defaults. Layout 1 took the changes, with
  // one press of size raising the scale from 1 to 1.1.
  EXPECT_EQ(kept.layouts[0], touch::PadBucket());
  EXPECT_NEAR(kept.layouts[1].scale, 1.1, 1e-9);
  open();
  // The new editor starts from the saved places, and reset must bring back those from before the
  // first drag.
  press("reset");
  EXPECT_NEAR(control("pad:a")->x, before.x, 0.01);
}

TEST_F(TouchEditorTest, LeavingAsksOnlyWhenSomethingChanged) {
  open("brakken");
  ASSERT_TRUE(control("pad:l"));
  key("escape");
  EXPECT_EQ(closed, 1);
  drag("pad:l", 40, 200);
  key("escape");
  EXPECT_EQ(editor->sheet, "question");
  press("sheet:discard");
  EXPECT_EQ(closed, 2);
  EXPECT_TRUE(home.saves.loadOptions()->get("game3")["touchControls"].isNone());
  // The editor still holds the dragged place after the discard, so done stores it now. It belongs
  // to game3, and the shared layouts stay unset.
  press("done");
  Ref<Table> options = home.saves.loadOptions();
  EXPECT_TRUE(options->get("game3")["touchControls"]["layouts"]["landscape"]["positions"]["l"].isTable());
  EXPECT_TRUE(options->get("touchControls")["layouts"].isNone());
}

TEST_F(TouchEditorTest, ASkinHasItsOwnPlaces) {
  open();
  auto skin = std::make_shared<touch::Skin>();
  skin->pages.emplace_back();
  skins->setActive(skin);
  // With a skin active the pad's own buttons can't be moved, but haptics can still be changed, and
  // that is enough for a question on leaving.
  press("haptics");
  EXPECT_FALSE(control("pad:a") || control("size") || control("reset"));
  press("back");
  press("sheet:save");
  EXPECT_EQ(closed, 1);
}

// Searches the whole graph of focus moves from the first focused control, in a wide, a small and a
// tall window.
TEST_F(TouchEditorTest, EveryControlIsReachedByArrows) {
  for (auto [width, height] : {std::pair(1024, 768), std::pair(480, 360), std::pair(390, 844)}) {
    home.pane.width = width;
    home.pane.height = height;
    open("brakken");
    std::set<std::string> seen{editor->focus};
    std::vector<std::string> next{editor->focus};
    while (!next.empty()) {
      const std::string from = next.back();
      next.pop_back();
      for (const char* way : {"up", "down", "left", "right"}) {
        // The previous arrow moved the focus away, so it is put back before each direction. The 20
        // updates let the view settle before the place is checked.
        editor->focus = from;
        frames(20);
        const ControlState* at = control(from);
        ASSERT_TRUE(at) << from;
        EXPECT_TRUE(at->x > -0.5 && at->y > -0.5 && at->x + at->w < width + 0.5 && at->y + at->h < height + 0.5) << width << " " << from;
        key(way);
        // An id goes onto the stack just the first time it is seen, which lets the search end.
        if (seen.insert(editor->focus).second) next.push_back(editor->focus);
      }
    }
    for (const ControlState& c : editor->controls) EXPECT_TRUE(seen.contains(c.id)) << width << ": no way to " << c.id;
  }
}

}  // namespace launcher
