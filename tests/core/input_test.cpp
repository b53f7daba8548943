#include "core/input.hpp"

#include <gtest/gtest.h>

#include "events/runtime.hpp"
#include "host/events_scripted.hpp"
#include "host/system_scripted.hpp"

namespace core {
namespace {

struct InputTest : testing::Test {
  host::ScriptedEvents devices;
  events::Runtime mods;
  bool minimized = false;
  std::shared_ptr<host::ScriptedJoystick> pad = std::make_shared<host::ScriptedJoystick>();
  Ref<Input> input = make<Input>(InputLinks{&devices, &mods, [this] { return minimized; }});

  // What the next step says of each button: "a" went down and is held, "a-" went down only, "a+" is held only.
  std::string step() {
    input->step();
    return read();
  }
  std::string read() const {
    std::string text;
    for (const char* button : {"up", "down", "left", "right", "a", "b", "start", "select", "l", "r"}) {
      bool pressed = input->wasPressed(button), held = input->isDown(button);
      if (pressed || held) text += (text.empty() ? "" : " ") + std::string(button) + (pressed ? held ? "" : "-" : "+");
    }
    return text;
  }
};

}  // namespace

TEST_F(InputTest, EdgesOfKeys) {
  input->keypressed("z");
  input->keyreleased("z");
  EXPECT_EQ(step(), "a-");  // a tap between two steps: one edge, no hold
  EXPECT_EQ(step(), "");

  input->keypressed("w");
  EXPECT_EQ(step(), "up");
  EXPECT_EQ(step(), "up+");  // only the first of several steps sees the edge
  input->keypressed("w");    // the key repeats
  input->keypressed("up");   // a second key for the same button is a new press
  EXPECT_EQ(step(), "up");
  input->keyreleased("w");
  EXPECT_EQ(step(), "up+");
  input->keyreleased("up");
  EXPECT_EQ(step(), "");

  input->keypressed("up");
  input->keyreleased("up");
  input->keypressed("up");
  EXPECT_EQ(step(), "up");
}

TEST_F(InputTest, AReleasedKeyFreesTheButtonItReallyHeld) {
  input->keypressed("w");
  step();
  input->applyBindings(table({{"a", "w"}}));
  input->keyreleased("w");
  EXPECT_EQ(step(), "");

  pad->gamepad = false;
  input->joystickpressed(pad.get(), 1);
  step();
  input->applyBindings(table({{"start", table({{"pad", "joy1"}})}}));
  input->joystickreleased(pad.get(), 1);
  EXPECT_EQ(step(), "");
}

TEST_F(InputTest, ScriptsReachItByName) {
  Value lent = input;
  auto call = [&](const char* name, std::initializer_list<Value> arguments) {
    std::vector<Value> all = {lent};
    all.insert(all.end(), arguments);
    lent[name].function()->call(all);
  };
  call("sourcePress", {"start", "mod:1"});
  EXPECT_EQ(lent["pressQueue"][1], "start");
  call("sourceRelease", {"start", "mod:1"});
  EXPECT_EQ(step(), "start-");

  // An entry that a driver appended has no source: it is held until the button is released.
  lent["pressQueue"].table()->append("b");
  EXPECT_EQ(step(), "b");
  EXPECT_EQ(step(), "b+");
  Ref<Table> own = list({"a", 5});
  EXPECT_TRUE(input->set("pressQueue", own));
  EXPECT_EQ(step(), "a b+");
  EXPECT_EQ(own->length(), 2u);
  EXPECT_EQ(lent["pressQueue"].table()->length(), 0u);
  EXPECT_TRUE(input->set("pressQueue", {}));
  input->keyreleased("x");
  EXPECT_EQ(step(), "a+");

  call("setButtonAlias", {"l", "a"});
  input->reset();
  input->keypressed("q");
  EXPECT_EQ(step(), "l");  // a reset drops aliases
  call("setButtonAlias", {"l", "a"});
  input->keyreleased("q");
  input->keypressed("q");
  EXPECT_EQ(step(), "a l");
  EXPECT_EQ(step(), "a+ l+");
  call("setButtonAlias", {"l"});
  EXPECT_EQ(step(), "l+");
  call("reset", {});
  EXPECT_EQ(read(), "");
}

TEST_F(InputTest, SoftResetTakesSixteenSteps) {
  auto stepsUntilReset = [&] {
    for (int i = 1; i <= 40; ++i) {
      input->step();
      if (input->softResetStep()) return i;
    }
    return 0;
  };
  for (const char* key : {"z", "x", "escape", "tab", "q"}) input->keypressed(key);
  EXPECT_EQ(stepsUntilReset(), 16);
  for (int i = 0; i < 10; ++i) EXPECT_FALSE(input->softResetStep());
  input->keypressed("up");
  EXPECT_FALSE(input->softResetStep());
  input->keyreleased("up");
  EXPECT_EQ(stepsUntilReset(), 16);
  input->keyreleased("z");
  input->setButtonAlias("l", "a");
  EXPECT_EQ(stepsUntilReset(), 0);
}

TEST_F(InputTest, TheOverlayPressesButtonsByName) {
  input->applyBindings(table({{"b", "z"}}));
  input->overlayPressed("a");
  EXPECT_EQ(step(), "a");
  input->keypressed("return");
  EXPECT_TRUE(input->isTouchDown("a"));
  input->overlayReleased("a");
  EXPECT_FALSE(input->isTouchDown("a"));
  EXPECT_EQ(step(), "a");
}

TEST_F(InputTest, HotkeyDigitsOnAnyLayout) {
  devices.places = {{"&", "1"}, {"z", "6"}, {"f5", "f5"}};
  for (auto [key, digit] : {std::pair("7", "7"), {"kp7", "7"}, {"&", "1"}, {"z", "z"}, {"f5", "f5"}, {"kpenter", "kpenter"}})
    EXPECT_EQ(input->hotkeyKey(key), digit) << key;
}

TEST_F(InputTest, CaptureWritesDownWhatIsPressed) {
  auto captured = [&] {
    std::string text;
    for (const auto& event : input->takeCaptureEvents())
      text += std::string(event.kind) + (event.pressed ? "+" : "-") + toText(event.value) + " ";
    return text;
  };
  input->keypressed("f9");
  EXPECT_EQ(captured(), "");
  input->armCapture();
  input->keypressed("f9");
  input->gamepadaxis("lefttrigger", 1);
  input->gamepadaxis("leftx", -1);
  input->joystickpressed(nullptr, 3);
  input->overlayPressed("a");
  input->sourcePress("b", "mod:1");
  EXPECT_EQ(captured(), "key+f9 pad+triggerleft pad+leftstick_left joy+3 touch+a ");
  input->keyreleased("f9");
  EXPECT_EQ(captured(), "key-f9 ");
  input->keyreleased("f9");
  input->disarmCapture();
  EXPECT_EQ(captured(), "");
}

TEST_F(InputTest, SticksAndTriggersHaveAThresholdEachWay) {
  struct Case {
    const char* axis;
    double value;
    const char* events;
  };
  std::string log;
  for (const Case& c : std::initializer_list<Case>{{"leftx", 0.5, ""},
                                                   {"leftx", 0.6, "+leftstick_right"},
                                                   {"lefty", 0.6, ""},
                                                   {"lefty", 0.7, "-leftstick_right+leftstick_down"},
                                                   {"lefty", 0, "-leftstick_down+leftstick_right"},
                                                   {"leftx", 0.3, ""},
                                                   {"leftx", 0.29, "-leftstick_right"},
                                                   {"righty", -1, "+rightstick_up"},
                                                   {"triggerleft", 0.39, ""},
                                                   {"triggerleft", 0.4, "+triggerleft"},
                                                   {"triggerleft", 0.3, ""},
                                                   {"lefttrigger", 0.2, "-triggerleft"},
                                                   {"leftz", 1, ""}}) {
    log.clear();
    auto write = [&](const Input::PadEvent& event) { log += (event.pressed ? "+" : "-") + std::string(event.button); };
    if (auto event = input->triggerAxis(c.axis, c.value)) write(*event);
    for (const auto& event : input->stickAxisEvents(c.axis, c.value)) write(event);
    EXPECT_EQ(log, c.events) << c.axis << " " << c.value;
  }
}

TEST_F(InputTest, RawJoysticks) {
  pad->gamepad = false;
  auto* raw = pad.get();
  input->joystickaxis(raw, 3, 1);
  input->joystickaxis(raw, 2, -0.8);
  input->joystickpressed(raw, 8);
  EXPECT_EQ(step(), "up start");
  input->joystickaxis(raw, 2, 0);
  input->joystickreleased(raw, 8);
  input->joystickhat(raw, 1, "lu");
  EXPECT_EQ(step(), "up left");
  input->joystickhat(raw, 1, "u");
  EXPECT_EQ(step(), "up");  // pressed anew
  input->joystickhat(raw, 1, "c");
  EXPECT_EQ(step(), "");

  // A recognised pad speaks by its own events alone, and a phone's sensor must not steer.
  for (bool recognised : {true, false}) {
    pad->gamepad = recognised;
    pad->label = recognised ? "Pad" : "Android Accelerometer";
    input->joystickpressed(raw, 1);
    input->joystickaxis(raw, 1, 1);
    input->joystickhat(raw, 1, "d");
    EXPECT_EQ(step(), "");
  }
}

TEST_F(InputTest, PollingMendsWhatNoEventSaid) {
  devices.pads = {pad};
  pad->buttons = {"a"};
  EXPECT_EQ(step(), "");  // `init` reset the model: the button must have been up once
  pad->buttons = {};
  step();
  pad->buttons = {"a", "leftshoulder"};
  EXPECT_EQ(step(), "a l");
  pad->buttons = {};
  EXPECT_EQ(step(), "");

  pad->buttons = {"b"};
  input->padEventSeen("b");  // an owner used this press for something else
  EXPECT_EQ(step(), "");
  input->gamepadpressed("b");
  EXPECT_EQ(step(), "b");
  minimized = true;
  pad->buttons = {"a"};
  EXPECT_EQ(step(), "");  // let go, but nothing new
  minimized = false;
  pad->buttons = {"back", "a"};
  EXPECT_EQ(step(), "select");  // with Select, A is a digit
  pad->buttons = {};
  step();

  input->armCapture();
  pad->buttons = {"start"};
  EXPECT_EQ(step(), "");
  input->disarmCapture();
  mods.wrap(
      events::Hook::InputGamepad, [](events::Next next, Args a) { return next(a); }, "mod");
  EXPECT_EQ(step(), "");
  mods.reset();
  EXPECT_EQ(step(), "start");
  pad->connected = false;
  pad->buttons = {};
  devices.pads = {};
  input->joysticksChanged();
  input->reset();
  EXPECT_EQ(step(), "");

  input->init(false);  // the shoulders change the speed
  devices.pads = {pad};
  pad->connected = true;
  step();
  pad->buttons = {"leftshoulder"};
  input->gamepadpressed("leftshoulder");
  EXPECT_EQ(step(), "");
}

TEST_F(InputTest, ReconcilePressesWhatIsStillDown) {
  auto stick = std::make_shared<host::ScriptedJoystick>();
  stick->gamepad = false;
  stick->rawButtons = {false, true};
  stick->hats = {"d"};
  devices.pads = {pad, stick};
  devices.keys = {"escape", "f1"};
  pad->buttons = {"a", "rightshoulder"};
  pad->axes = {{"triggerleft", 1}};
  input->init(false);
  input->keypressed("up");
  input->reset();
  EXPECT_EQ(step(), "");
  input->reconcile();
  EXPECT_EQ(step(), "down a b start");
  EXPECT_EQ(step(), "down+ a+ b+ start+");
}

TEST_F(InputTest, RebindsLieOverTheDefaults) {
  auto joy = [&](int number) {
    auto at = input->joyBindings.find(number);
    return at == input->joyBindings.end() ? "" : at->second;
  };
  auto padded = [](const char* pad) { return table({{"pad", pad}}); };

  input->applyBindings(table({{"b", table({{"key", "g"}, {"pad", 5}})}, {"a", "g"}, {"start", "k"}, {"select", 3}}));
  EXPECT_EQ(input->keyBindings["g"], "b");  // the later name wins
  EXPECT_EQ(input->keyBindings["k"], "start");
  EXPECT_EQ(input->keyBindings["escape"], "start");

  input->applyBindings(table({{"speedUp", padded("x")}, {"speedDown", table({{"key", "g"}})}, {"a", padded("joy3")}}));
  EXPECT_EQ(input->padAction("x", true), "speedUp");
  EXPECT_EQ(input->padAction("rightshoulder"), "");
  EXPECT_EQ(input->padAction("triggerleft"), "");
  EXPECT_EQ(joy(3), "a");
  input->init(false);
  input->applyBindings(table({{"speedDown", table({{"key", "g"}})}}));
  input->gamepadpressed("leftshoulder");
  EXPECT_EQ(step(), "l");

  input->applyBindings(table({{"speedUp", padded("joy1")}}));
  EXPECT_EQ(input->joyAction(1), "speedUp");
  EXPECT_EQ(joy(1), "");

  input->applyBindings();
  EXPECT_EQ(input->padAction("rightshoulder", true), "");
  EXPECT_EQ(input->padAction("lefttrigger", true), "speedDown");
  input->applyBindings(table({{"speedUp", padded("rightshoulder")}}));
  EXPECT_EQ(input->padAction("rightshoulder", true), "speedUp");
}

TEST_F(InputTest, RebindsOfSticks) {
  auto push = [&](const char* axis, double value) {
    input->reset();
    input->gamepadaxis(axis, value);
    return step();
  };
  input->applyBindings(table({{"up", table({{"pad", "rsup"}})}}));
  EXPECT_EQ(push("righty", -1), "up");
  EXPECT_EQ(push("lefty", -1), "");
  EXPECT_EQ(push("lefty", 1), "down");
  input->applyBindings(table({{"a", table({{"pad", "lsup"}})}}));
  EXPECT_EQ(push("lefty", -1), "a");

  input->applyBindings();  // while the stick is held: it no longer means `a`, and its next movement counts anew
  EXPECT_EQ(step(), "");
  input->gamepadaxis("lefty", -0.9);
  EXPECT_EQ(step(), "up");
}

TEST(GamepadMap, TheSwitchHasItsFaceButtonsSwapped) {
  GamepadMap pads, nx{true};
  EXPECT_EQ(pads.mapGamepadButton("a"), "a");
  EXPECT_EQ(nx.mapGamepadButton("a"), "b");
  EXPECT_EQ(pads.displayChordDigit("a"), "2");
  EXPECT_EQ(nx.displayChordDigit("a"), "3");
  EXPECT_EQ(pads.displayChordDigit("leftshoulder"), "7");
  EXPECT_EQ(pads.displayChordDigit("start"), "");
  EXPECT_EQ(nx.mapRawButton(7), "select");
  EXPECT_EQ(nx.mapRawButton(1), "b");
  EXPECT_EQ(nx.mapLauncherButton("x"), "y");
  EXPECT_EQ(pads.mapLauncherButton("x"), "x");
  EXPECT_EQ(nx.mapLauncherButton("back"), "select");
}

TEST_F(InputTest, TheSwitchHearsItsPadsThroughEventsAlone) {
  devices.pads = {pad};
  input = make<Input>(InputLinks{.devices = &devices, .nx = true});
  step();
  pad->buttons = {"a"};
  EXPECT_EQ(step(), "");
  input->gamepadpressed("a");
  EXPECT_EQ(step(), "b");
}

TEST_F(InputTest, ControllerMappings) {
  host::ScriptedSystem system;
  auto load = [&] {
    devices.mappings.clear();
    initGamepadMappings(devices, system, [](const std::string& name) { return Result<std::string>(name); });
    return devices.mappings;
  };
  using Texts = std::vector<std::string>;
  EXPECT_EQ(load(), Texts({"gamecontrollerdb.txt"}));
  system.variables["SDL_GAMECONTROLLERCONFIG_FILE"] = "/pads";
  EXPECT_EQ(load(), Texts({"/pads", "gamecontrollerdb.txt"}));
  system.variables["SDL_GAMECONTROLLERCONFIG"] = "";  // set, though empty: the player wants none from there
  EXPECT_EQ(load(), Texts({"gamecontrollerdb.txt"}));
}

#ifdef __SANITIZE_ADDRESS__
extern "C" int __sanitizer_install_malloc_and_free_hooks(void (*taken)(const volatile void*, size_t), void (*given)(const volatile void*));

TEST_F(InputTest, ASteadyStepTakesNothingFromTheHeap) {
  static size_t allocations = 0;
  __sanitizer_install_malloc_and_free_hooks([](const volatile void*, size_t) { ++allocations; }, [](const volatile void*) {});
  pad->label = "A controller with a name that is long enough to need memory of its own";
  devices.pads = {pad, std::make_shared<host::ScriptedJoystick>()};
  step();
  pad->buttons = {"a", "dpup", "leftshoulder", "back"};
  input->setButtonAlias("l", "a");
  input->keypressed("return");
  EXPECT_EQ(step(), "up a select");
  size_t before = allocations;
  int seen = 0;
  for (int i = 0; i < 10; ++i) {
    input->step();
    seen += input->isDown("a") + input->wasPressed("start") + input->isTouchDown("select") + input->softResetStep();
  }
  EXPECT_EQ(allocations, before);
  EXPECT_EQ(seen, 10);
  auto one = std::make_unique<int>(1);  // the allocation counter works
  EXPECT_GT(allocations, before);
}
#endif

}  // namespace core
