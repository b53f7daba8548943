/*
 * Turns SDL's input, window and joystick events into the program's own, and answers what is held
 * down now. `pump` empties SDL's queue through `translate` into `queue_`, where posted events and
 * injected keys join in order, and `poll` hands them out one at a time; without `pump` nothing
 * from SDL arrives. Joysticks stay in `pads_` from being plugged in until removal, and events
 * refer to them. The functions at the end build the events, packing the values of the different
 * kinds into the same few fields.
 */
#include "host/events.hpp"

#include <SDL.h>

#include <deque>
#include <set>

#include "host/files.hpp"
#include "host/system.hpp"

namespace host {
namespace {

using Kind = Event::Kind;

constexpr std::array<std::pair<std::string_view, SDL_GameControllerAxis>, 6> PAD_AXES{{{"leftx", SDL_CONTROLLER_AXIS_LEFTX},
                                                                                       {"lefty", SDL_CONTROLLER_AXIS_LEFTY},
                                                                                       {"rightx", SDL_CONTROLLER_AXIS_RIGHTX},
                                                                                       {"righty", SDL_CONTROLLER_AXIS_RIGHTY},
                                                                                       {"triggerleft", SDL_CONTROLLER_AXIS_TRIGGERLEFT},
                                                                                       {"triggerright", SDL_CONTROLLER_AXIS_TRIGGERRIGHT}}};

// The raw range is lopsided, -32768 to 32767, so each side has its own divisor and the ends give
// exactly -1 and 1.
double axisValue(int raw) { return raw < 0 ? raw / 32768.0 : raw / 32767.0; }

// Sideways comes first, so left and up give "lu"; centred is "c".
std::string hatName(int hat) {
  std::string name;
  if (hat & SDL_HAT_LEFT) name = "l";
  if (hat & SDL_HAT_RIGHT) name = "r";
  if (hat & SDL_HAT_UP) name += "u";
  if (hat & SDL_HAT_DOWN) name += "d";
  return name.empty() ? "c" : name;
}

// "Keypad 0" is "kp0", "Left Shift" is "lshift", "Page Up" is "pageup", "A" is "a".
std::string keyName(std::string_view name) {
  std::string plain;
  // The prefixes end in a space, so the arrow key "Left" stays "left". For "Left Shift" the cut
  // leaves " Shift", and the loop below drops the space. Only ASCII letters are lowered; other
  // bytes pass unchanged.
  if (name.starts_with("Keypad ")) {
    plain = "kp";
    name.remove_prefix(7);
  } else if (name.starts_with("Left ") || name.starts_with("Right ")) {
    plain = name[0] == 'L' ? "l" : "r";
    name.remove_prefix(name.find(' '));
  }
  for (char c : name)
    if (c != ' ') plain += c >= 'A' && c <= 'Z' ? char(c - 'A' + 'a') : c;
  return plain;
}

// Opened as a game controller where SDL has a mapping for it, otherwise as a plain joystick. If
// opening fails, `id_` stays -1, by which `addJoystick` knows it. After `close` both handles are
// null and questions about buttons and axes get neutral answers, while id, name and `isGamepad`
// still hold.
class SdlJoystick final : public Joystick {
 public:
  explicit SdlJoystick(int index) {
    if (SDL_IsGameController(index)) pad_ = SDL_GameControllerOpen(index);
    joystick_ = pad_ ? SDL_GameControllerGetJoystick(pad_) : SDL_JoystickOpen(index);
    if (!joystick_) return;
    id_ = SDL_JoystickInstanceID(joystick_);
    if (const char* name = SDL_JoystickName(joystick_)) name_ = name;
  }
  void close() {
    if (pad_) SDL_GameControllerClose(pad_);
    // A joystick got from a controller belongs to it and is closed with it. `isGamepad` must be
    // asked before `pad_` becomes null.
    if (joystick_ && !pad_) SDL_JoystickClose(joystick_);
    gamepad_ = isGamepad();
    pad_ = nullptr;
    joystick_ = nullptr;
  }

  int id() const override { return id_; }
  std::string name() const override { return name_; }
  bool isGamepad() const override { return pad_ || gamepad_; }
  bool isConnected() const override { return joystick_ && SDL_JoystickGetAttached(joystick_); }
  bool isDown(std::string_view button) const override {
    return pad_ && SDL_GameControllerGetButton(pad_, SDL_GameControllerGetButtonFromString(std::string(button).c_str()));
  }
  double axis(std::string_view wanted) const override {
    for (auto [name, axis] : PAD_AXES)
      if (pad_ && name == wanted) return axisValue(SDL_GameControllerGetAxis(pad_, axis));
    return 0;
  }
  int buttonCount() const override { return joystick_ ? SDL_JoystickNumButtons(joystick_) : 0; }
  int axisCount() const override { return joystick_ ? SDL_JoystickNumAxes(joystick_) : 0; }
  int hatCount() const override { return joystick_ ? SDL_JoystickNumHats(joystick_) : 0; }
  // Numbers start at 1 here and at 0 in SDL, for buttons, axes and hats alike.
  bool rawButton(int number) const override { return joystick_ && SDL_JoystickGetButton(joystick_, number - 1); }
  double rawAxis(int number) const override { return joystick_ ? axisValue(SDL_JoystickGetAxis(joystick_, number - 1)) : 0; }
  std::string hat(int number) const override { return joystick_ ? hatName(SDL_JoystickGetHat(joystick_, number - 1)) : "c"; }

 private:
  SDL_GameController* pad_ = nullptr;
  SDL_Joystick* joystick_ = nullptr;
  bool gamepad_ = false;
  int id_ = -1;
  std::string name_;
};

class SdlEvents final : public Events {
 public:
  SdlEvents() {
    // SDL reads this hint when its joystick part starts, so it has to be set before that.
    SDL_SetHint(SDL_HINT_ACCELEROMETER_AS_JOYSTICK, "0");
    SDL_SetHint(SDL_HINT_GAMECONTROLLER_USE_BUTTON_LABELS, "0");  // "a" is the bottom face button whatever is printed on it
    // On Windows a pad also works while other windows are in front.
    if (system().os() == "Windows" && system().env("VASTREL_PAD_BACKGROUND") != "0")
      SDL_SetHint(SDL_HINT_JOYSTICK_ALLOW_BACKGROUND_EVENTS, "1");
    // Started one by one, so that a failing controller part leaves the events working. `parts_`
    // keeps those that started, and the destructor quits just these.
    for (Uint32 part : {SDL_INIT_EVENTS, SDL_INIT_GAMECONTROLLER})
      if (SDL_InitSubSystem(part) == 0) parts_ |= part;
    SDL_StopTextInput();  // SDL begins with it on: an input method would swallow the game's keys
  }
  ~SdlEvents() override {
    for (const auto& pad : pads_) static_cast<SdlJoystick&>(*pad).close();  // others may still hold references to them
    SDL_QuitSubSystem(parts_);
  }

  void pump() override {
    SDL_PumpEvents();
    // SDL_PeepEvents does not gather new events itself, so the loop ends once what SDL_PumpEvents
    // has collected is used up.
    for (SDL_Event event; SDL_PeepEvents(&event, 1, SDL_GETEVENT, SDL_FIRSTEVENT, SDL_LASTEVENT) > 0;) translate(event);
  }
  std::optional<Event> poll() override {
    if (queue_.empty()) return {};
    Event event = std::move(queue_.front());
    queue_.pop_front();
    return event;
  }
  void post(Event event) override { queue_.push_back(std::move(event)); }
  // Acts as a key without a keyboard: the name stays in `injected_` until its release, so `isDown`
  // and `isScancodeDown` see it too. Pressing twice keeps one entry, and releasing a key that is
  // not held still posts its event.
  void keyEvent(std::string_view key, bool pressed) override {
    if (pressed)
      injected_.emplace(key);
    else if (auto at = injected_.find(key); at != injected_.end())
      injected_.erase(at);
    post(Event::key(key, pressed));
  }

  bool isDown(std::string_view key) const override {
    SDL_Scancode code = find(key);
    return (code != SDL_SCANCODE_UNKNOWN && SDL_GetKeyboardState(nullptr)[code]) || injected_.contains(key);
  }
  bool isScancodeDown(std::string_view scancode) const override {
    for (int code = 1; code < SDL_NUM_SCANCODES; ++code)
      if (SDL_GetKeyboardState(nullptr)[code] && keyName(SDL_GetScancodeName(SDL_Scancode(code))) == scancode) return true;
    return injected_.contains(scancode);
  }
  std::string scancodeOf(std::string_view key) const override { return keyName(SDL_GetScancodeName(find(key))); }
  bool isMouseDown(int button) const override {
    // SDL_BUTTON shifts a 32-bit mask by the number less one, so numbers outside 1 to 32 must not
    // reach it. The swap in `mouseButton` is its own inverse and serves both directions.
    return button > 0 && button <= 32 && (SDL_GetMouseState(nullptr, nullptr) & SDL_BUTTON(mouseButton(button)));
  }
  std::pair<double, double> mousePosition() const override {
    int x = 0, y = 0;
    SDL_GetMouseState(&x, &y);
    auto [width, height] = windowSize(window_);
    // A position inside the window is taken as it is, otherwise the last one reported, and before
    // any report the nearest edge: 900 in a window 800 wide gives 800.
    if (x >= 0 && y >= 0 && x <= width && y <= height) return {x, y};
    // Some Linux desktops answer in coordinates of the desktop.
    return lastMouse_.value_or(std::pair<double, double>(std::clamp(x, 0, width), std::clamp(y, 0, height)));
  }
  const std::vector<JoystickPtr>& joysticks() const override { return pads_; }
  bool addMappings(std::string_view textOrFile) override {
    // A line break marks mappings given as text; anything else is tried as a file name first, and
    // as a mapping itself if no such file can be read. `file` must live until SDL has read `text`,
    // which may point into it.
    auto file = textOrFile.find('\n') == std::string_view::npos ? NativeFiles::read(std::string(textOrFile)) : fail("a text");
    std::string_view text = file ? *file : textOrFile;
    return SDL_GameControllerAddMappingsFromRW(SDL_RWFromConstMem(text.data(), int(text.size())), 1) > 0;
  }
  void textInput(bool on, Rect where) override {
    SDL_Rect place{int(where.x), int(where.y), int(where.w), int(where.h)};
    SDL_SetTextInputRect(&place);
    if (on)
      SDL_StartTextInput();
    else
      SDL_StopTextInput();
  }

 private:
  // SDL counts the middle button second.
  static int mouseButton(int button) { return button == 2 ? 3 : button == 3 ? 2 : button; }

  static std::pair<int, int> windowSize(Uint32 id) {
    // Stays 0 by 0 when there is no such window, as before the first window event.
    int width = 0, height = 0;
    if (SDL_Window* window = SDL_GetWindowFromID(id)) SDL_GetWindowSize(window, &width, &height);
    return {width, height};
  }

  // Builds the table at first use, from key names in the present layout to scancodes. Where two
  // scancodes give the same name, `emplace` keeps the lower one. A change of layout empties the
  // table, and the next call builds it again.
  SDL_Scancode find(std::string_view key) const {
    if (places_.empty())
      for (int code = 1; code < SDL_NUM_SCANCODES; ++code)
        if (const char* name = SDL_GetKeyName(SDL_GetKeyFromScancode(SDL_Scancode(code))); *name)
          places_.emplace(keyName(name), SDL_Scancode(code));
    auto at = places_.find(key);
    return at == places_.end() ? SDL_SCANCODE_UNKNOWN : at->second;
  }

  // Null for an id not in `pads_`; `translate` then posts the event without a device.
  JoystickPtr joystick(SDL_JoystickID id) const {
    auto at = std::find_if(pads_.begin(), pads_.end(), [&](const JoystickPtr& pad) { return pad->id() == id; });
    return at == pads_.end() ? nullptr : *at;
  }

  void translate(const SDL_Event& event);
  void translateWindow(const SDL_WindowEvent& event);
  void translateTouch(Kind kind, const SDL_TouchFingerEvent& event);
  void translateDrop(char* path);
  void addJoystick(int index);
  void removeJoystick(SDL_JoystickID id);

  Uint32 parts_ = 0, window_ = 0;
  bool visible_ = true;
  std::deque<Event> queue_;
  std::vector<JoystickPtr> pads_;
  std::set<std::string, std::less<>> injected_;
  mutable std::map<std::string, SDL_Scancode, std::less<>> places_;  // scancodes by key name; empty: look them up again
  std::optional<std::pair<double, double>> lastMouse_;               // the last position that a real mouse reported
};

void SdlEvents::translate(const SDL_Event& event) {
  switch (event.type) {
    case SDL_KEYDOWN:
    case SDL_KEYUP: {
      // `sym` follows the keyboard layout and `scancode` the place: on a French keyboard the key
      // right of Tab gives the name "a" and the scancode "q".
      const SDL_Keysym& key = event.key.keysym;
      return post(Event::key(keyName(SDL_GetKeyName(key.sym)), event.type == SDL_KEYDOWN, event.key.repeat != 0,
                             keyName(SDL_GetScancodeName(key.scancode))));
    }
    case SDL_KEYMAPCHANGED:
      return places_.clear();
    case SDL_TEXTINPUT:
      return post(Event::text(event.text.text));

    case SDL_MOUSEBUTTONDOWN:
    case SDL_MOUSEBUTTONUP: {
      const auto& button = event.button;
      // SDL also makes mouse events out of touches. These are flagged as twins, so that a receiver
      // can tell them from real ones, and they leave `lastMouse_` alone.
      bool twin = button.which == SDL_TOUCH_MOUSEID, pressed = event.type == SDL_MOUSEBUTTONDOWN;
      if (!twin && pressed) lastMouse_ = {button.x, button.y};
      return post(Event::mouse(pressed ? Kind::MousePressed : Kind::MouseReleased, button.x, button.y, mouseButton(button.button), twin));
    }
    case SDL_MOUSEMOTION: {
      const auto& move = event.motion;
      bool twin = move.which == SDL_TOUCH_MOUSEID;
      if (!twin) lastMouse_ = {move.x, move.y};
      return post(Event::mouseMoved(move.x, move.y, move.xrel, move.yrel, twin));
    }
    case SDL_MOUSEWHEEL:
      return post(Event::wheel(event.wheel.preciseY, event.wheel.preciseX));
    case SDL_FINGERDOWN:
      return translateTouch(Kind::TouchPressed, event.tfinger);
    case SDL_FINGERMOTION:
      return translateTouch(Kind::TouchMoved, event.tfinger);
    case SDL_FINGERUP:
      return translateTouch(Kind::TouchReleased, event.tfinger);

    case SDL_CONTROLLERBUTTONDOWN:
    case SDL_CONTROLLERBUTTONUP:
      // SDL reports a controller's input as joystick events too, so one press can reach the queue
      // both as a gamepad and as a joystick event.
      return post(Event::pad(SDL_GameControllerGetStringForButton(SDL_GameControllerButton(event.cbutton.button)),
                             event.type == SDL_CONTROLLERBUTTONDOWN, joystick(event.cbutton.which)));
    case SDL_CONTROLLERAXISMOTION:
      for (auto [name, axis] : PAD_AXES)
        if (axis == event.caxis.axis) post(Event::padAxis(name, axisValue(event.caxis.value), joystick(event.caxis.which)));
      return;
    case SDL_JOYBUTTONDOWN:
    case SDL_JOYBUTTONUP:
      return post(Event::joystick(event.jbutton.button + 1, event.type == SDL_JOYBUTTONDOWN, joystick(event.jbutton.which)));
    case SDL_JOYAXISMOTION:
      return post(Event::joystickAxis(event.jaxis.axis + 1, axisValue(event.jaxis.value), joystick(event.jaxis.which)));
    case SDL_JOYHATMOTION:
      return post(Event::joystickHat(event.jhat.hat + 1, hatName(event.jhat.value), joystick(event.jhat.which)));
    // `which` is a device index here, but an instance id on removal and in the other joystick
    // events.
    case SDL_JOYDEVICEADDED:
      return addJoystick(event.jdevice.which);
    case SDL_JOYDEVICEREMOVED:
      return removeJoystick(event.jdevice.which);

    case SDL_WINDOWEVENT:
      return translateWindow(event.window);
    case SDL_APP_LOWMEMORY:
      return post(Event(Kind::LowMemory));
    case SDL_DROPFILE:
      return translateDrop(event.drop.file);
    // SDL leaves the dropped text to the receiver, so it has to be freed even though it is not
    // used.
    case SDL_DROPTEXT:
      return SDL_free(event.drop.file);
    case SDL_QUIT:
      return post(Event::quit());
    default:
      return;
  }
}

void SdlEvents::translateWindow(const SDL_WindowEvent& event) {
  window_ = event.windowID;
  auto showing = [&](bool visible) {
    // Posts only a real change: Restored after Shown gives no second event, and since `visible_`
    // begins as true, a first Shown gives none either.
    if (std::exchange(visible_, visible) != visible) post(Event::visible(visible));
  };
  switch (event.event) {
    case SDL_WINDOWEVENT_SHOWN:
    case SDL_WINDOWEVENT_RESTORED:
      return showing(true);
    case SDL_WINDOWEVENT_HIDDEN:
    case SDL_WINDOWEVENT_MINIMIZED:
      return showing(false);
    case SDL_WINDOWEVENT_FOCUS_GAINED:
    case SDL_WINDOWEVENT_FOCUS_LOST:
      return post(Event::focus(event.event == SDL_WINDOWEVENT_FOCUS_GAINED));
    case SDL_WINDOWEVENT_SIZE_CHANGED:
      return post(Event::resize(event.data1, event.data2));
    default:
      return;
  }
}

void SdlEvents::translateTouch(Kind kind, const SDL_TouchFingerEvent& touch) {
  // SDL gives touches as fractions of the window: 0.25 in one 800 wide becomes 200.
  auto [width, height] = windowSize(touch.windowID);
  post(Event::touch(kind, int(touch.fingerId), touch.x * width, touch.y * height, touch.dx * width, touch.dy * height, touch.pressure));
}

void SdlEvents::translateDrop(char* path) {
  // A path that cannot be examined counts as a file. SDL hands over the string, so it is freed
  // here, after its last use.
  auto found = NativeFiles::info(path);
  bool folder = found && found->type == FileInfo::Type::Folder;
  post(Event::dropped(path, folder));
  SDL_free(path);
}

void SdlEvents::addJoystick(int index) {
  // A device that is already known is recognised by its instance id and not added twice. One that
  // did not open has id -1 and is dropped, so `pads_` holds no negative ids.
  if (joystick(SDL_JoystickGetDeviceInstanceID(index))) return;
  auto added = std::make_shared<SdlJoystick>(index);
  if (added->id() < 0) return;
  pads_.push_back(added);
  post(Event::plugged(true, added));
}

void SdlEvents::removeJoystick(SDL_JoystickID id) {
  // This reference keeps the object alive for the event. It is closed before the event is posted,
  // so a receiver finds it disconnected but can still ask for its id and name.
  JoystickPtr gone = joystick(id);
  if (!gone) return;
  static_cast<SdlJoystick&>(*gone).close();
  std::erase(pads_, gone);
  post(Event::plugged(false, gone));
}

}  // namespace

std::unique_ptr<Events> openEvents() { return std::make_unique<SdlEvents>(); }

// --- what each kind carries

static Event made(Event::Kind kind, std::string_view name, JoystickPtr device = {}) {
  Event event(kind);
  event.name = name;
  event.device = std::move(device);
  return event;
}

// x and y also carry what is no place: the wheel's steps and a window's new size.
static Event placed(Event::Kind kind, double x, double y, double dx = 0, double dy = 0) {
  Event event(kind);
  event.x = x;
  event.y = y;
  event.dx = dx;
  event.dy = dy;
  return event;
}

// What `flag` means depends on the kind: focus gained or window shown here, elsewhere a repeated
// key or a mouse event made from a touch.
static Event flagged(Event::Kind kind, bool flag) {
  Event event(kind);
  event.flag = flag;
  return event;
}

static Event numbered(Event::Kind kind, int number, JoystickPtr device) {
  Event event = made(kind, "", std::move(device));
  event.number = number;
  return event;
}

Event Event::key(std::string_view name, bool pressed, bool repeated, std::string_view scancode) {
  Event event = made(pressed ? Kind::KeyPressed : Kind::KeyReleased, name);
  // Without a scancode, as for an injected key, the key's own name stands in.
  event.scancode = scancode.empty() ? name : scancode;
  event.flag = repeated;
  return event;
}
Event Event::text(std::string_view typed) { return made(Kind::TextInput, typed); }
Event Event::mouse(Kind phase, double x, double y, int button, bool twin) {
  Event event = placed(phase, x, y);
  event.number = button;
  event.flag = twin;
  return event;
}
Event Event::mouseMoved(double x, double y, double dx, double dy, bool twin) {
  Event event = placed(Kind::MouseMoved, x, y, dx, dy);
  event.flag = twin;
  return event;
}
// Steps up and down go into y and sideways ones into x, so the arguments change places.
Event Event::wheel(double steps, double sideways) { return placed(Kind::WheelMoved, sideways, steps); }
Event Event::touch(Kind phase, int id, double x, double y, double dx, double dy, double pressure) {
  Event event = placed(phase, x, y, dx, dy);
  event.number = id;
  event.value = pressure;
  return event;
}
Event Event::pad(std::string_view button, bool pressed, JoystickPtr device) {
  return made(pressed ? Kind::GamepadPressed : Kind::GamepadReleased, button, std::move(device));
}
Event Event::padAxis(std::string_view axis, double value, JoystickPtr device) {
  Event event = made(Kind::GamepadAxis, axis, std::move(device));
  event.value = value;
  return event;
}
Event Event::joystick(int button, bool pressed, JoystickPtr device) {
  return numbered(pressed ? Kind::JoystickPressed : Kind::JoystickReleased, button, std::move(device));
}
Event Event::joystickAxis(int axis, double value, JoystickPtr device) {
  Event event = numbered(Kind::JoystickAxis, axis, std::move(device));
  event.value = value;
  return event;
}
Event Event::joystickHat(int hat, std::string_view direction, JoystickPtr device) {
  Event event = numbered(Kind::JoystickHat, hat, std::move(device));
  event.name = direction;
  return event;
}
Event Event::plugged(bool in, JoystickPtr device) { return made(in ? Kind::JoystickAdded : Kind::JoystickRemoved, "", std::move(device)); }
Event Event::focus(bool gained) { return flagged(Kind::Focus, gained); }
Event Event::visible(bool shown) { return flagged(Kind::Visible, shown); }
Event Event::resize(double width, double height) { return placed(Kind::Resize, width, height); }
// The path travels in `name`; the kind alone tells a folder from a file.
Event Event::dropped(std::string_view path, bool folder) { return made(folder ? Kind::FolderDropped : Kind::FileDropped, path); }
Event Event::quit(Value exit) {
  Event event(Kind::Quit);
  event.data = std::move(exit);
  return event;
}
Event Event::custom(std::string_view name, Value data) {
  Event event = made(Kind::Custom, name);
  event.data = std::move(data);
  return event;
}

}  // namespace host
