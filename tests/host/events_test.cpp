/*
 * Pushes hand-made SDL events into SDL's queue, moves a window of the dummy video driver and a
 * virtual pad, and checks what Events makes of them. pump takes over what SDL has gathered, and
 * poll hands it out one by one in order of arrival. post and keyEvent add to the same queue
 * without SDL. The last test covers the scripted Events, which need no SDL.
 */
#include "host/events.hpp"

#include <SDL.h>
#include <gtest/gtest.h>

#include "host/events_scripted.hpp"

namespace host {
namespace {

using Kind = Event::Kind;

// The video driver hint has to be set before the video subsystem starts, because SDL chooses the
// driver then. The drain at the end drops the events caused by opening, so that each test begins
// with an empty queue.
struct EventsTest : testing::Test {
  EventsTest() {
    SDL_SetHint(SDL_HINT_VIDEODRIVER, "dummy");
    SDL_SetHint(SDL_HINT_JOYSTICK_ALLOW_BACKGROUND_EVENTS, "1");  // that window never has the focus
    SDL_InitSubSystem(SDL_INIT_VIDEO);
    window = SDL_CreateWindow("events", 0, 0, 200, 100, 0);
    events = openEvents();
    drain();
  }
  // events goes first, while SDL is still running.
  ~EventsTest() override {
    events.reset();
    SDL_DestroyWindow(window);
    SDL_QuitSubSystem(SDL_INIT_VIDEO);
    SDL_ResetHint(SDL_HINT_VIDEODRIVER);
  }
  std::vector<Event> drain() {
    std::vector<Event> all;
    events->pump();
    while (auto event = events->poll()) all.push_back(std::move(*event));
    return all;
  }
  // A wrong count is reported, but the test goes on; an empty Event is returned where indexing an
  // empty list would be undefined.
  Event only() {
    auto all = drain();
    EXPECT_EQ(all.size(), 1u);
    return all.empty() ? Event() : all[0];
  }

  SDL_Window* window;
  std::unique_ptr<Events> events;
};

TEST_F(EventsTest, NamesKeysByWhatStandsOnThem) {
  // In the first two rows the letter on the key differs from its place, as on a French keyboard.
  // name must follow the keycode and scancode the place; mixing them up would go unnoticed in the
  // other rows.
  const std::tuple<SDL_Keycode, SDL_Scancode, const char*, const char*> keys[] = {
      {SDLK_a, SDL_SCANCODE_Q, "a", "q"},
      {SDLK_AMPERSAND, SDL_SCANCODE_1, "&", "1"},
      {SDLK_RETURN, SDL_SCANCODE_RETURN, "return", "return"},
      {SDLK_KP_ENTER, SDL_SCANCODE_KP_ENTER, "kpenter", "kpenter"},
      {SDLK_KP_0, SDL_SCANCODE_KP_0, "kp0", "kp0"},
      {SDLK_KP_MINUS, SDL_SCANCODE_KP_MINUS, "kp-", "kp-"},
      {SDLK_KP_PLUS, SDL_SCANCODE_KP_PLUS, "kp+", "kp+"},
      {SDLK_RSHIFT, SDL_SCANCODE_RSHIFT, "rshift", "rshift"},
      {SDLK_LCTRL, SDL_SCANCODE_LCTRL, "lctrl", "lctrl"},
      {SDLK_LEFT, SDL_SCANCODE_LEFT, "left", "left"},
      {SDLK_F3, SDL_SCANCODE_F3, "f3", "f3"},
      {SDLK_ESCAPE, SDL_SCANCODE_ESCAPE, "escape", "escape"},
      {SDLK_BACKSPACE, SDL_SCANCODE_BACKSPACE, "backspace", "backspace"},
      {SDLK_PAGEUP, SDL_SCANCODE_PAGEUP, "pageup", "pageup"},
      {SDLK_SPACE, SDL_SCANCODE_SPACE, "space", "space"},
  };
  for (auto [code, place, name, placeName] : keys) {
    SDL_Event event{};
    event.type = SDL_KEYDOWN;
    // SDL's struct begins with the scancode and has the keycode second, the reverse of the table
    // above.
    event.key.keysym = {place, code, 0, 0};
    event.key.repeat = 1;
    SDL_PushEvent(&event);
    Event seen = only();
    EXPECT_EQ(seen.kind, Kind::KeyPressed);
    EXPECT_EQ(seen.name, name);
    EXPECT_EQ(seen.scancode, placeName);
    EXPECT_TRUE(seen.flag);
  }
  EXPECT_EQ(events->scancodeOf("kp7"), "kp7");
  EXPECT_FALSE(events->isDown("z"));
  // keyEvent changes what isDown answers at once, without a pump, and also queues an event.
  events->keyEvent("z", true);
  EXPECT_TRUE(events->isDown("z"));
  EXPECT_EQ(only().name, "z");
  events->keyEvent("z", false);
  EXPECT_FALSE(events->isDown("z"));
}

TEST_F(EventsTest, KeepsTheOrderOfArrival) {
  SDL_Event touch{};
  touch.type = SDL_FINGERDOWN;
  touch.tfinger.fingerId = 4;
  // SDL gives touches as fractions of the window: 0.5 of 200 by 100 must arrive as 100, 50.
  touch.tfinger.x = touch.tfinger.y = touch.tfinger.pressure = 0.5f;
  touch.tfinger.windowID = SDL_GetWindowID(window);
  SDL_Event twin{};
  twin.type = SDL_MOUSEBUTTONDOWN;
  // SDL can report a touch a second time as a mouse press with this id. Such a press is kept, but
  // its flag is set so that it can be told from a real mouse.
  twin.button.which = SDL_TOUCH_MOUSEID;
  twin.button.button = SDL_BUTTON_LEFT;
  SDL_Event right = twin;
  right.button.which = 0;
  // SDL numbers the right button 3, while the Event is expected to carry 2.
  right.button.button = SDL_BUTTON_RIGHT;
  SDL_Event drop{};
  drop.type = SDL_DROPFILE;
  // The name has to come from SDL's own allocator, since whoever takes the event frees it with
  // SDL_free. The path must be an existing folder to arrive as FolderDropped.
  drop.drop.file = SDL_strdup("/usr");
  SDL_Event quit{};
  quit.type = SDL_QUIT;
  for (SDL_Event* event : {&touch, &twin, &right, &drop, &quit}) SDL_PushEvent(event);
  // Without this pump the posted event would be queued before the five that SDL still holds.
  events->pump();
  events->post(Event::custom("intent_uri", "text"));

  auto seen = drain();
  ASSERT_EQ(seen.size(), 6u);
  EXPECT_EQ(seen[0].kind, Kind::TouchPressed);
  EXPECT_EQ(std::tuple(seen[0].number, seen[0].x, seen[0].y, seen[0].value), std::tuple(4, 100, 50, 0.5));
  EXPECT_EQ(std::tuple(seen[1].kind, seen[1].number, seen[1].flag), std::tuple(Kind::MousePressed, 1, true));
  EXPECT_EQ(std::tuple(seen[2].kind, seen[2].number, seen[2].flag), std::tuple(Kind::MousePressed, 2, false));
  EXPECT_EQ(std::tuple(seen[3].kind, seen[3].name), std::tuple(Kind::FolderDropped, "/usr"));
  EXPECT_EQ(seen[4].kind, Kind::Quit);
  EXPECT_TRUE(seen[5].data == "text");
}

TEST_F(EventsTest, TellsOnceWhatHappensToTheWindow) {
  SDL_SetWindowSize(window, 320, 240);
  Event resized = only();
  EXPECT_EQ(std::tuple(resized.kind, resized.x, resized.y), std::tuple(Kind::Resize, 320, 240));
  SDL_HideWindow(window);
  // Hiding and minimizing both mean invisible, showing and restoring both mean visible. Four
  // changes must therefore give only two events, one false and one true.
  for (auto type : {SDL_WINDOWEVENT_MINIMIZED, SDL_WINDOWEVENT_SHOWN, SDL_WINDOWEVENT_RESTORED}) {
    SDL_Event event{};
    event.type = SDL_WINDOWEVENT;
    event.window.windowID = SDL_GetWindowID(window);
    event.window.event = Uint8(type);
    SDL_PushEvent(&event);
  }
  std::vector<bool> visible;
  for (const Event& event : drain())
    if (event.kind == Kind::Visible) visible.push_back(event.flag);
  EXPECT_EQ(visible, (std::vector{false, true}));
}

TEST_F(EventsTest, HearsPadsComeAndGo) {
  int index = SDL_JoystickAttachVirtual(SDL_JOYSTICK_TYPE_GAMECONTROLLER, SDL_CONTROLLER_AXIS_MAX, SDL_CONTROLLER_BUTTON_MAX, 1);
  ASSERT_GE(index, 0);
  auto first = drain();
  ASSERT_FALSE(first.empty());
  ASSERT_EQ(first[0].kind, Kind::JoystickAdded);
  JoystickPtr pad = first[0].device;
  ASSERT_EQ(events->joysticks(), std::vector{pad});
  EXPECT_TRUE(pad->isGamepad() && pad->isConnected());
  EXPECT_EQ(pad->hatCount(), 1);

  // SDL finds a joystick by this id only while it is open, so this relies on events having opened
  // the pad when it was added.
  SDL_Joystick* device = SDL_JoystickFromInstanceID(pad->id());
  SDL_JoystickSetVirtualButton(device, SDL_CONTROLLER_BUTTON_DPAD_UP, 1);
  SDL_JoystickSetVirtualAxis(device, SDL_CONTROLLER_AXIS_TRIGGERLEFT, 32767);
  SDL_JoystickSetVirtualHat(device, 0, SDL_HAT_LEFTUP);
  std::vector<std::tuple<Kind, std::string, int, double>> seen;
  for (const Event& event : drain()) {
    EXPECT_EQ(event.device, pad);
    seen.emplace_back(event.kind, event.name, event.number, event.value);
  }
  // The button and the trigger are each told twice, by gamepad name and by raw number. Raw numbers
  // count from 1: SDL's button 11 becomes 12, axis 4 becomes 5 and hat 0 becomes 1. Other events
  // may stand between them, so each wanted one is counted by itself.
  for (const auto& wanted : std::vector<std::tuple<Kind, std::string, int, double>>{{Kind::GamepadPressed, "dpup", 0, 0},
                                                                                    {Kind::JoystickPressed, "", 12, 0},
                                                                                    {Kind::GamepadAxis, "triggerleft", 0, 1},
                                                                                    {Kind::JoystickAxis, "", 5, 1},
                                                                                    {Kind::JoystickHat, "lu", 1, 0}})
    EXPECT_EQ(std::count(seen.begin(), seen.end(), wanted), 1) << std::get<1>(wanted) << std::get<2>(wanted);
  EXPECT_TRUE(pad->isDown("dpup") && pad->rawButton(12));
  // Raw button 0 lies below the first number, and an unknown name is simply not down.
  EXPECT_FALSE(pad->isDown("a") || pad->isDown("no such button") || pad->rawButton(0));
  EXPECT_EQ(pad->axis("triggerleft"), 1);
  EXPECT_EQ(pad->hat(1), "lu");

  SDL_JoystickDetachVirtual(index);
  auto last = drain();
  ASSERT_FALSE(last.empty());
  EXPECT_EQ(last.back().kind, Kind::JoystickRemoved);
  // The device in the last event is the object handed out at the start. It outlives the pad and
  // from then on reports nothing as down.
  EXPECT_EQ(last.back().device, pad);
  EXPECT_TRUE(events->joysticks().empty());
  EXPECT_FALSE(pad->isConnected() || pad->isDown("dpup"));
}

TEST_F(EventsTest, TakesControllerMappings) {
  const std::string mapping = "0300aaaa5e0400008e0200001401ffff,Some Pad,a:b0,b:b1,platform:Linux,";
  EXPECT_TRUE(events->addMappings(mapping));
  EXPECT_FALSE(events->addMappings("/no/such/file"));
}

TEST(ScriptedEvents, HoldWhatTheTestSays) {
  ScriptedEvents events;
  auto pad = std::make_shared<ScriptedJoystick>();
  pad->buttons = {"a"};
  pad->rawButtons = {false, true};
  events.pads = {pad};
  // The key that writes & lies in the place called 1, so it is down by that scancode but not as a
  // key named 1.
  events.places["&"] = "1";
  events.keyEvent("&", true);
  EXPECT_TRUE(events.isDown("&") && events.isScancodeDown("1") && !events.isDown("1"));
  EXPECT_EQ(events.poll()->scancode, "1");
  EXPECT_FALSE(events.poll());
  EXPECT_TRUE(pad->isDown("a") && pad->rawButton(2) && !pad->rawButton(3));
  pad->connected = false;
  // The lists in the pad still hold both buttons; being disconnected overrides them.
  EXPECT_FALSE(pad->isDown("a") || pad->rawButton(2));
}

}  // namespace
}  // namespace host
