/*
 * Drives a touch pad through a Pad bench and checks what comes out: the buttons held, the keys
 * typed, the actions heard and the buzzes felt. Layout and stored options come first, then tests
 * that put numbered fingers down, move them and lift them. The built-in pad ties a finger to the
 * control it landed on, while a skin lets it slide from one control to the next. The last tests
 * place the game's picture beside the pad and ask whether a control covers it.
 */
#include <sstream>

#include "display/display.hpp"
#include "pad.hpp"
#include "render/playfield.hpp"

namespace touch {

// The expected numbers are rounded to two decimals, so up to 0.005 of difference is rounding
// alone. Height is not compared; a test that cares about it has to look at h itself.
static void expectZone(const PadZone& zone, double cx, double cy, double w) {
  EXPECT_NEAR(zone.cx, cx, 0.006);
  EXPECT_NEAR(zone.cy, cy, 0.006);
  EXPECT_NEAR(zone.w, w, 0.006);
}

// Sizes follow the shorter side: 400 gives a cross of 0.34 × 400 = 136, and the others are shares
// of that, such as 0.46 × 136 = 62.56 for A. Its centre is 84.32 from the left and from the
// bottom.
TEST(TouchLayoutTest, EverythingLiesUnderTheThumbs) {
  PadLayout wide = defaultLayout(800, 400);
  expectZone(wide[DPAD], 84.32, 315.68, 136);
  expectZone(wide[BUTTON_A], 749.27, 274.2, 62.56);
  expectZone(wide[BUTTON_B], 683.58, 349.27, 62.56);
  expectZone(wide[START], 424.48, 344.92, 40.8);
  expectZone(wide[SELECT], 375.52, 344.92, 40.8);
  expectZone(wide[HOTBAR], 755.12, 44.88, 40.8);
  expectZone(wide[SHOULDER_L], 65.82, 186.93, 76.16);
  EXPECT_NEAR(wide[SHOULDER_R].h, 38.08, 0.006);
  // The shorter side is still 400, so the sizes stay. The cross and A keep their distance from the
  // bottom corners: A is 50.73 from the right and 125.8 from the bottom both ways round.
  PadLayout upright = defaultLayout(400, 800);
  expectZone(upright[DPAD], 84.32, 715.68, 136);
  expectZone(upright[BUTTON_A], 349.27, 674.2, 62.56);
  EXPECT_NEAR(upright[SHOULDER_R].cy, 541.41, 0.006);
  // A share of 0.34 would make 244.8 of 720, so this is the upper limit of 180.
  EXPECT_EQ(defaultLayout(1280, 720)[DPAD].w, 180);
}

// Numbers out of range are pulled to the nearest limit (1.5 to 1, -0.2 to 0, a scale of 7 to 1.6),
// and a value of the wrong type counts as not stored.
TEST(TouchConfigTest, WhateverIsStoredGivesAPad) {
  auto place = [](Value x, Value y) { return Value(table({{"x", x}, {"y", y}})); };
  auto old = table({{"positions", table({{"a", place(1.5, -0.2)}, {"b", place("left", 0)}, {"dpad", 3}})}, {"scale", 7}});
  PadConfig config = PadConfig::of(old);  // options from before each orientation had its own places
  for (const PadBucket& bucket : config.layouts) {
    EXPECT_EQ(bucket.positions[BUTTON_A], (PadPlace{1, 0}));
    EXPECT_FALSE(bucket.positions[BUTTON_B] || bucket.positions[DPAD]);
    EXPECT_EQ(bucket.scale, 1.6);
  }
  // An entry under "layouts" wins over the old fields even if nothing in it can be used, so
  // portrait falls to its defaults. Landscape has no entry and still takes the old scale of 7,
  // limited to 1.6.
  old->set("layouts", table({{"portrait", table({{"scale", "big"}})}}));
  config = PadConfig::of(old);
  EXPECT_EQ(config.layouts[0], PadBucket());
  EXPECT_EQ(config.layouts[1].scale, 1.6);
  EXPECT_EQ(PadConfig::of(config.record()), config);
  for (const Value& broken : {Value(), Value(3), Value(table({{"enabled", 0}, {"skin", 5}, {"layouts", "x"}, {"scale", NAN}}))})
    EXPECT_EQ(PadConfig::of(broken), PadConfig());

  // The steps wrap around at both ends, and a name that is not among them leads to "off".
  EXPECT_EQ(cycleHaptics("strong"), "off");
  EXPECT_EQ(cycleHaptics("off", -1), "strong");
  EXPECT_EQ(cycleHaptics("heavy"), "off");
  EXPECT_EQ(hapticLabel("medium"), "NORMAL");
}

TEST(TouchConfigTest, Generation3KeepsPlacesOfItsOwn) {
  auto scaled = [](double scale) { return table({{"portrait", table({{"scale", scale}})}}); };
  auto options = table({{"touchControls", table({{"enabled", true}, {"layouts", scaled(1.2)}})},
                        {"game3", table({{"textSpeed", 2},
                                         {"haptics", "off"},
                                         {"touchControls", table({{"enabled", false}, {"skin", "wood"}, {"layouts", scaled(0.8)}})}})}});
  PadOptions third = padOptions(*options, 3);
  // The same table gives another answer the second time, because the first call has already put
  // the move into it. The two lines cannot change places.
  EXPECT_TRUE(third.moved);
  EXPECT_FALSE(padOptions(*options, 3).moved);
  PadConfig config = PadConfig::of(third.record->get("touchControls"));
  EXPECT_FALSE(config.enabled);
  EXPECT_EQ(config.skin, "wood");
  EXPECT_EQ(config.layouts[0].scale, 0.8);
  // Generation 1 reads the touchControls at the top, which the move for generation 3 must leave at
  // 1.2.
  EXPECT_EQ(PadConfig::of(padOptions(*options, 1).record->get("touchControls")).layouts[0].scale, 1.2);

  config.layouts[0].scale = 1.5;
  config.enabled = true;
  // What comes back is only the entries to set, and the loop merges them as a caller would.
  // Setting a key replaces its whole value, so a game3 table among them has to bring its
  // neighbours along, here textSpeed.
  Ref<Table> kept = storedPadOptions(config, *options, 3);
  for (const auto& [key, value] : *kept) options->set(key, value);
  EXPECT_EQ(options->get("game3")["textSpeed"], 2);
  EXPECT_EQ(PadConfig::of(padOptions(*options, 3).record->get("touchControls")), config);
  EXPECT_EQ(PadConfig::of(padOptions(*options, 2).record->get("touchControls")).layouts[0].scale, 1.2);
}

TEST(TouchControlsTest, PlacesBelongToAnOrientationAndStayOnTheScreen) {
  Pad pad;
  TouchControls& controls = pad.open(table({{"generation", 3}}));
  // The button must stay on the screen as a whole, so its centre stops half a width from the edge:
  // 62.56 / 2 = 31.28.
  controls.setControlCenter(BUTTON_A, 790, -50);
  EXPECT_NEAR(controls.layout()[BUTTON_A].cx, 800 - 31.28, 0.01);
  EXPECT_NEAR(controls.layout()[BUTTON_A].cy, 31.28, 0.01);
  // The setters return the scale that was really taken, after the limit.
  EXPECT_EQ(controls.setScale(3), 1.6);
  EXPECT_EQ(controls.nudgeScale(0.1), 1.6);
  // A place that was legal for the small button is checked again for the grown one.
  EXPECT_LE(controls.layout()[BUTTON_A].cx + controls.layout()[BUTTON_A].w / 2, 800);
  // Nobody tells the controls that the window turned: the layout is worked out from the pane at
  // each call. The changes above went to the landscape bucket, so the portrait one is untouched.
  std::swap(pad.pane.width, pad.pane.height);
  EXPECT_NEAR(controls.layout()[BUTTON_A].cx, 349.27, 0.01);
  EXPECT_EQ(controls.currentBucket(), PadBucket());
  std::swap(pad.pane.width, pad.pane.height);
  // The width is 62.56 again, so this drops the scale of the orientation along with its places.
  controls.clearPositions();
  expectZone(controls.layout()[BUTTON_A], 749.27, 274.2, 62.56);

  controls.applyOptions(table());  // a menu that names no generation
  EXPECT_EQ(controls.buttons().size(), 6u);
}

TEST(TouchControlsTest, FingersHoldWhatTheyLandedOn) {
  Pad pad;
  TouchControls& controls = pad.open();
  EXPECT_TRUE(pad.press(1, BUTTON_A));
  EXPECT_TRUE(pad.press(2, BUTTON_A, 10));
  // The second finger finds A already down, and only a fresh press buzzes.
  EXPECT_EQ(pad.system.buzzes.size(), 1u);
  const PadZone b = controls.layout()[BUTTON_B];
  // Finger 1 slides onto B and is lifted there, yet B is never pressed. A stays down because
  // finger 2 still holds it, and goes up with the last finger.
  controls.touchmoved(1, b.cx, b.cy);
  controls.touchreleased(1, b.cx, b.cy);
  EXPECT_EQ(pad.down(), "a");
  controls.touchreleased(2, 0, 0);
  EXPECT_EQ(pad.down(), "");

  // A finger that landed on nothing holds nothing, wherever it goes later.
  EXPECT_FALSE(controls.touchpressed(3, 400, 100));
  controls.touchmoved(3, b.cx, b.cy);
  EXPECT_EQ(pad.down(), "");

  // Of a pad 40 wide: the direction that a thumb chooses, and how far it may wander.
  const PadZone cross = controls.layout()[DPAD];
  const double unit = cross.w / 40;
  // The cross follows one finger at a time; a second is turned away while the first is down.
  EXPECT_TRUE(pad.press(4, DPAD, 0, -15 * unit));
  EXPECT_FALSE(pad.press(5, DPAD, 15 * unit, 0));
  struct Step {
    double dx, dy;
    const char* held;
  };
  // The longer axis decides, not the distance: (6, 6) is 8.5 away and holds nothing, while (-3, 7)
  // is only 7.6 away and holds down. With equal axes, as in (10, -10), the horizontal one wins.
  // Going far outside, as with -900, does not let go.
  for (const Step& step : {Step{0, -15, "up"}, {6, 6, ""}, {10, -10, "right"}, {10, -11, "up"}, {-900, 30, "left"}, {-3, 7, "down"}}) {
    controls.touchmoved(4, cross.cx + step.dx * unit, cross.cy + step.dy * unit);
    EXPECT_EQ(pad.down(), step.held) << step.dx << ", " << step.dy;
  }
  // One for A, one for the cross landing on up, then one for each change to a direction: right,
  // up, left, down. Returning to the middle is silent.
  EXPECT_EQ(pad.system.buzzes.size(), 6u);
  pad.press(6, START);
  // Finger 4 is still on the glass, but reset has forgotten it, so its next move must not press up
  // again.
  controls.reset();
  EXPECT_EQ(pad.down(), "");
  controls.touchmoved(4, cross.cx, cross.cy - 15 * unit);
  EXPECT_EQ(pad.down(), "");

  // A finger whose end got lost comes back with the same id.
  pad.press(7, BUTTON_A);
  pad.press(7, BUTTON_B);
  EXPECT_EQ(pad.down(), "b");
  controls.init(nullptr);
  EXPECT_EQ(pad.down(), "");
  EXPECT_FALSE(pad.press(8, BUTTON_A));
}

TEST(TouchControlsTest, AControllerTakesItAwayUntilTheNextTouch) {
  Pad pad;
  TouchControls& controls = pad.open();
  auto stick = std::make_shared<host::ScriptedJoystick>(), motion = std::make_shared<host::ScriptedJoystick>();
  // Some systems list a motion sensor as a joystick; it must not count as a controller.
  motion->label = "Android Accelerometer";
  pad.events.pads = {stick, motion};
  pad.press(1, BUTTON_A);
  // Hiding the pad has to release what the fingers hold, since the pad no longer answers for them.
  controls.noteGamepad();
  EXPECT_EQ(pad.down(), "");
  EXPECT_FALSE(controls.visible());
  // The touch that brings the pad back presses nothing, because the player could not see what lay
  // under the finger. The next one counts.
  EXPECT_FALSE(pad.press(2, BUTTON_A));
  EXPECT_TRUE(controls.visible());
  EXPECT_TRUE(pad.press(3, BUTTON_A));
  controls.noteGamepad();
  controls.joystickremoved();  // one of two pads
  EXPECT_FALSE(controls.visible());
  pad.events.pads = {motion};
  controls.joystickremoved();
  EXPECT_TRUE(controls.visible());

  // A pad that is switched off is not called back by a touch, unlike one hidden by a controller.
  controls.applyOptions(table({{"touchControls", table({{"enabled", false}})}}));
  controls.noteGamepad();
  EXPECT_FALSE(pad.press(4, BUTTON_A));
  EXPECT_FALSE(controls.visible());
  // A preview is drawn only; it takes no presses.
  controls.setPreview(true);
  EXPECT_TRUE(controls.visible());
  EXPECT_FALSE(pad.press(5, BUTTON_A));
}

// The skin belongs to the layout, and stays chosen while the pad is off or the skin cannot be found for a while.
TEST(TouchControlsTest, TheChosenSkinIsNotForgotten) {
  Pad pad;
  for (bool enabled : {false, true}) {
    TouchControls& controls = pad.open(table({{"touchControls", table({{"enabled", enabled}, {"skin", "nowhere"}})}}));
    EXPECT_EQ(controls.config().skin, "nowhere");
    // While the pad is off the skin is not looked for, so there is no error. While it is on, the
    // error is kept and the built-in pad steps in, which is why the press below works.
    EXPECT_EQ(controls.skinError().empty(), !enabled);
    EXPECT_EQ(controls.visible(), enabled);
    EXPECT_EQ(pad.press(1, BUTTON_A), enabled);
  }
}

TEST(TouchControlsTest, NoSkinFramesThePictureOfAWatch) {
  Pad pad, gestures;
  pad.files.files["skins/mine/skin.tdat"] = "return {pages = {{}}}";
  const Value options = table({{"touchControls", table({{"skin", "mine"}})}});
  pad.open(options);
  EXPECT_TRUE(pad.skins->active);
  // Set before the pad is opened again: the same options then leave the skin in the config but do
  // not activate it.
  pad.watch = &gestures.open();
  EXPECT_EQ(pad.open(options).config().skin, "mine");
  EXPECT_FALSE(pad.skins->active);
}

TEST(TouchControlsTest, QuickActionsAreKeys) {
  Pad pad;
  TouchControls& controls = pad.open();
  const HotbarStrip strip = controls.hotbarStrip();
  auto tap = [&](const HotbarCell& cell) { return controls.touchpressed(1, cell.x + cell.w / 2, cell.y + cell.h / 2); };
  // The cells take touches only while the strip is open, and it is the HOTBAR button that opens
  // it.
  EXPECT_FALSE(tap(strip[1]));
  EXPECT_TRUE(pad.press(1, HOTBAR));
  EXPECT_TRUE(tap(strip[1]));
  controls.touchreleased(1, 0, 0);
  EXPECT_TRUE(tap(strip[2]));
  // A key goes down with the tap and up with the finger. Here reset takes the place of the lifted
  // finger, so it must send the "-1", and it closes the strip as well.
  controls.reset();
  EXPECT_EQ(pad.keys(), "+f2 -f2 +1 -1 ");
  EXPECT_FALSE(tap(strip[1]));
  for (const HotbarCell& cell : strip) EXPECT_TRUE(cell.x >= 0 && cell.x + cell.w <= 800);
}

// --- skins

static std::shared_ptr<Skin> skinOf(const std::vector<std::vector<std::pair<const char*, double>>>& pages) {
  auto skin = std::make_shared<Skin>();
  for (const auto& controls : pages) {
    SkinPage& page = skin->pages.emplace_back();
    page.name = "page" + std::to_string(skin->pages.size());
    for (const auto& [spec, x] : controls) page.controls.push_back(newControl(spec, x, 0.5, 0.2, 0.2));
  }
  return skin;
}

TEST(TouchSkinControlsTest, AFingerSlidesOverThem) {
  Pad pad;
  TouchControls& controls = pad.open();
  auto skin = skinOf({{{"a", 0.2}, {"a|b", 0.3}, {"key:f5", 0.7}, {"overlay_next", 0.9}, {"start", 0.9}}, {{"select", 0.9}}});
  pad.skins->setActive(skin);
  EXPECT_FALSE(controls.touchpressed(1, 400, 20));
  // 0.24 lies in both of the first two controls, which overlap from 0.2 to 0.3. At 0.12 only the
  // first is left, so b goes up while a stays down throughout.
  EXPECT_TRUE(controls.touchpressed(1, 0.24 * 800, 200));
  EXPECT_EQ(pad.down(), "a b");
  controls.touchmoved(1, 0.12 * 800, 200);
  EXPECT_EQ(pad.down(), "a");
  controls.touchmoved(1, 0.7 * 800, 200);
  EXPECT_EQ(pad.keys(), "+f5 ");
  EXPECT_EQ(pad.down(), "");
  controls.touchmoved(1, 0.9 * 800, 200);  // it turns the page, and releases all it held
  EXPECT_EQ(pad.keys(), "-f5 ");
  EXPECT_EQ(pad.down(), "");
  EXPECT_EQ(pad.skins->page()->name, "page2");
  // The finger presses what the new page has here only when it moves again, not in the call that
  // turned the page.
  controls.touchmoved(1, 0.91 * 800, 200);
  EXPECT_EQ(pad.down(), "select");
  EXPECT_FALSE(controls.hotbarShown());
  controls.touchreleased(1, 0, 0);
  EXPECT_EQ(pad.down(), "");

  // Both pages turn at the same place: a finger that trembles there turns once.
  pad.skins->setActive(skinOf({{{"overlay_next", 0.9}}, {{"overlay_next", 0.9}, {"b", 0.2}}}));
  // Landing turns to page 2, whose own turning control is under the finger at 0.905 and 0.9 and
  // must not fire. Leaving it for b works as usual, and a new touch at 0.9 wraps around to page 1.
  controls.touchpressed(1, 0.9 * 800, 200);
  for (double x : {0.905, 0.9, 0.2}) controls.touchmoved(1, x * 800, 200);
  EXPECT_EQ(pad.skins->pageIndex, 2);
  EXPECT_EQ(pad.down(), "b");
  controls.touchreleased(1, 0, 0);
  EXPECT_TRUE(controls.touchpressed(1, 0.9 * 800, 200));
  EXPECT_EQ(pad.skins->pageIndex, 1);
}

TEST(TouchSkinControlsTest, WhoeverIsToldMayLetGoOfEverything) {
  Pad pad;
  TouchControls& controls = pad.open();
  pad.skins->setActive(skinOf({{{"a|reset", 0.2}, {"hold_fast_forward", 0.5}, {"fast_forward", 0.8}}}));
  // Both binds lead to the same action, so it is told once when the first finger comes and once
  // when the last one goes.
  controls.touchpressed(1, 400, 200);
  controls.touchpressed(2, 640, 200);
  controls.touchreleased(1, 0, 0);
  EXPECT_EQ(pad.heard, "+fast_forward_hold ");
  controls.touchreleased(2, 0, 0);
  EXPECT_EQ(pad.heard, "+fast_forward_hold -fast_forward_hold ");

  pad.heard.clear();
  // The action calls back into the controls in the middle of a press. The "a" of the same control
  // must not be left down, and the finger is forgotten.
  pad.onAction = [&] { controls.reset(); };
  EXPECT_TRUE(controls.touchpressed(1, 160, 200));
  EXPECT_EQ(pad.heard, "+soft_reset -soft_reset ");
  EXPECT_EQ(pad.down(), "");
  controls.touchmoved(1, 400, 200);
  EXPECT_EQ(pad.heard, "+soft_reset -soft_reset ");

  pad.onAction = [&] { controls.applyOptions({}); };  // the skin of this control is unloaded by its own action
  EXPECT_TRUE(controls.touchpressed(1, 160, 200));
  EXPECT_EQ(pad.down(), "");
  // An exception thrown by a listener must not leave touchpressed.
  pad.onAction = [] { throw std::runtime_error("a mod"); };
  pad.skins->setActive(skinOf({{{"menu_toggle", 0.2}}}));
  EXPECT_TRUE(controls.touchpressed(1, 160, 200));
}

// Fingers land, cross, slide and vanish, while options change, the window turns and skins come and go: once all are lifted nothing is held.
TEST(TouchSkinControlsTest, NothingStaysHeld) {
  Pad pad;
  TouchControls& controls = pad.open();
  const std::vector<std::shared_ptr<Skin>> skins = {nullptr,
                                                    skinOf({{{"a|left", 0.2}, {"b|key:f1", 0.3}, {"overlay_next", 0.6}, {"reset|a", 0.8}},
                                                            {{"key:f1|hold_fast_forward", 0.5}, {"overlay_previous", 0.6}}}),
                                                    skinOf({{{"hold_fast_forward|up", 0.4}, {"menu_toggle|key:q", 0.5}, {"a", 0.8}}})};
  SeededRandom chance(11);
  auto draw = [&](int most) { return chance.draw(0, most); };
  std::map<std::string, int> typed, acted;
  // Adds 1 for each "+name" and takes 1 away for each "-name", so a balance of 0 means that every
  // press had its release.
  auto count = [](std::map<std::string, int>& names, std::string text) {
    for (std::istringstream words(text); words >> text;) names[text.substr(1)] += text[0] == '+' ? 1 : -1;
  };
  // Actions interfere while a touch is still being handled: one in four resets the controls, one
  // in ten changes the skin.
  pad.onAction = [&] {
    if (draw(3) == 0) controls.reset();
    if (draw(9) == 0) pad.skins->setActive(skins[size_t(draw(2))]);
  };
  for (int i = 0; i < 60000; ++i) {
    const int finger = draw(4);
    const double x = draw(pad.pane.width), y = draw(pad.pane.height);
    // Four of 61 draws change the surroundings, the rest move fingers. Fingers are pressed again
    // without having been lifted, which stands for a lost release.
    switch (draw(60)) {
      case 0:
        std::swap(pad.pane.width, pad.pane.height);
        break;
      case 1:
        controls.applyOptions(
            table({{"hotbar", draw(1) == 0}, {"generation", draw(1) ? 1 : 3}, {"touchControls", table({{"enabled", draw(3) > 0}})}}));
        break;
      case 2:
        pad.skins->setActive(skins[size_t(draw(2))]);
        break;
      case 3:
        if (draw(1))
          controls.noteGamepad();
        else
          controls.joystickremoved();
        break;
      default:
        if (int what = draw(5); what < 2)
          controls.touchpressed(finger, x, y);
        else if (what < 5)
          controls.touchmoved(finger, x, y);
        else
          controls.touchreleased(finger, x, y);
    }
    if (i % 50) continue;
    // Each of the five ids is lifted, whether it is down or not. The balances run on from round to
    // round, so a release that is missing shows up here.
    for (int lifted = 0; lifted <= 4; ++lifted) controls.touchreleased(lifted, x, y);
    count(typed, pad.keys());
    count(acted, std::exchange(pad.heard, ""));
    ASSERT_EQ(pad.down(), "") << i;
    for (const auto& names : {typed, acted})
      for (const auto& [name, held] : names) ASSERT_EQ(held, 0) << name << " after " << i;
  }
}

// Members are built from top to bottom: the controls and the display use the pad, and the field
// points to the display. The constructor hands out a lambda bound to this object, so it must stay
// where it is.
struct PadAndPicture {
  Pad pad;
  TouchControls& controls = pad.open();
  display::Display display{pad.pane, pad.bench.clock, pad.system, pad.bench.pacing};
  render::Playfield field{pad.pane, &display};

  PadAndPicture() {
    display.screenPosition.setCovered([&](const host::Rect& part) { return controls.covers(part); });
  }
  // The size has to be set first, because measuring and fitting work from it. The picture must
  // then lie within the height of the window.
  render::Fit place(int width, int height, int generation) {
    pad.pane.width = width;
    pad.pane.height = height;
    field.measure();
    controls.applyOptions(table({{"generation", generation}}));
    const int columns = generation == 3 ? 240 : 160, rows = generation == 3 ? 160 : 144;
    const render::Fit at = field.fit(float(width), float(height), columns, rows, generation);
    EXPECT_GE(at.oy, 0);
    EXPECT_LE(at.oy + at.vph, float(height));
    return at;
  }
};

TEST(TouchControls, NoControlLiesOnWords) {
  PadAndPicture shown;
  for (auto [width, height] : {std::pair(1024, 768), {1280, 720}, {1200, 800}, {480, 360}, {900, 400}, {768, 1024}, {600, 900}, {400, 800}})
    for (int generation : {1, 3}) {
      const render::Fit at = shown.place(width, height, generation);
      // Leaves out a border of 8 game pixels on each side, in window pixels: at a scale of 2 that
      // is 16.
      const float frame = 8 * at.sx;
      EXPECT_FALSE(shown.controls.covers({at.ox + frame, at.oy + frame, at.vpw - 2 * frame, at.vph - 2 * frame}))
          << width << "x" << height << ", generation " << generation;
    }
}

TEST(TouchControls, OnAPhoneNothingOfThePictureIsCovered) {
  PadAndPicture shown;
  for (auto [width, height] : {std::pair(568, 320), {667, 375}, {740, 360}, {812, 375}, {844, 390}, {896, 414}, {915, 412}, {932, 430}})
    for (int generation : {1, 2, 3})
      for (bool sideways : {true, false}) {
        const render::Fit at = sideways ? shown.place(width, height, generation) : shown.place(height, width, generation);
        const bool tight = generation == 3 && sideways && height == 390;  // at twice its size, only the frame can be covered
        // Compares with tight instead of asking for false, so the one tight case has to report a
        // cover.
        EXPECT_EQ(shown.controls.covers({at.ox, at.oy, at.vpw, at.vph}), tight)
            << width << "x" << height << (sideways ? " sideways" : " upright") << ", generation " << generation;
      }
}

}  // namespace touch
