// `Ui`: handles keyboard, gamepad, mouse and touch for one screen of controls, and the sheets over it. Events are queued until `update`, so
// that they meet the current controls.
#pragma once

#include <deque>
#include <optional>

#include "core/input_gamepad_map.hpp"
#include "core/strings.hpp"
#include "host/events.hpp"
#include "launcher/controls.hpp"
#include "launcher/view.hpp"

namespace launcher {

enum class Action : uint8_t { Up, Down, Left, Right, Choose, Back, More, NextPage, PreviousPage, Play };

// A small window over the page. Its controls have ids that begin with "sheet:". Choosing a menu row or an answer closes it.
struct Sheet {
  std::string name{};  // "menu" "question" "text" "form"
  std::string title{}, text{};
  std::vector<Control> rows{}, answers{};
  std::vector<std::vector<Control>> keys{};
  std::string focus{};                          // the initial focus, the harmless answer for questions
  std::function<void(Sheet& sheet)> refresh{};  // called before each layout
  std::function<void()> back{};                 // called when it is closed without an answer
};

class Ui {
 public:
  struct Links {
    std::function<void(View& view)> page;        // builds the page's current controls
    std::function<void(Action action)> command;  // Back, page changes and Play, while no sheet is open
    host::Events* events = nullptr;
    core::GamepadMap pads{};
    std::string padNavigation{};  // "focus", "pointer", or empty
  };
  Ui(Links links, Paint& paint) : links_(std::move(links)), paint_(paint) {}

  Layout layout;
  const core::Strings* strings = nullptr;
  bool still = false;  // reduced motion
  float shift = 0;     // horizontal offset of the page

  void changed() { stale_ = true; }
  void fit(const Layout& to);
  bool update(double dt);  // true: the picture has changed
  void draw(Color accent);
  void turnPage();  // animates the new page

  void handle(const host::Event& event);
  void release();         // releases every key, finger and text field
  void waitForRelease();  // ignores presses until everything was released
  bool press(std::string_view id);

  void open(Sheet sheet);
  void close();
  void ask(const std::string& title, const std::string& text, const std::string& no, const std::string& yes, std::function<void()> action);
  void tell(const std::string& title, const std::string& text);
  void edit(const std::string& title, const std::string& value, std::function<void(const std::string& text)> done);
  std::string sheet() const { return sheets_.empty() ? "" : sheets_.back().name; }

  const std::string& focus() const { return focus_; }
  const std::string& carried() const { return carried_; }  // the control that arrow keys move
  void setFocus(std::string_view id) {
    focus_ = id;
    stale_ = true;
  }
  float scrolled(const std::string& list) { return scrolls_[list].at.at(); }
  ControlList controls() const;
  bool byPad() const { return byPad_; }
  // For a press that another module handled.
  void setByPad(bool yes) {
    byPad_ = yes;
    stale_ = true;
  }

 private:
  struct Scroll {
    EasedValue at{};
    float speed = 0;  // speed of a swipe that runs out
  };
  struct Held {
    std::string name;
    Action action;
    std::function<bool()> down;
    double next;  // seconds until the next repeat
  };
  struct Finger {
    int id;
    bool touch;
    float startX, startY, x, y;
    float gripX = 0, gripY = 0;  // offset from the centre of the dragged control
    std::string control{};
    double age = 0;
    bool dragging = false, sideways = false;
    int list = -1;
    float speed = 0;
  };
  struct Entry {
    std::string text;
    bool capitals = true, letters = false;  // `letters`: shows an on-screen keyboard, for gamepads
    std::function<void(const std::string& text)> done;
  };

  const View& view() const { return sheets_.empty() ? page_ : top_; }
  void rebuildIfStale();                                                              // rebuilds outdated controls
  std::string sheetList() const { return "sheet" + std::to_string(sheets_.size()); }  // a separate scroll position for each level
  void layOutSheet(Sheet& sheet);
  void layAnswers(const Sheet& sheet, Rect area, bool stacked);
  Control inSheet(const Control& control, bool closes);
  void dismiss();
  void fillEntry(Sheet& sheet);

  void processEvent(const host::Event& event);
  void key(const std::string& name, bool repeated = false);
  void type(std::string_view text);
  void pad(std::string_view button, std::function<bool()> down);
  void stick(std::string_view axis, double value);
  void hold(std::string name, Action action, std::function<bool()> down);
  bool anythingDown() const;

  void act(Action action);
  void pressed(std::string_view id);  // by a script
  void choose(const Control& control, int direction = 1);
  void move(Action direction);
  bool moveCarried(Action action);  // true: a carried control took the action
  const Control* neighbour(const Control& from, Action direction) const;
  bool inSight(const Control& control) const;
  void scrollTo(const Control& control);
  void scrollBy(int list, float distance);

  void pointerDown(int id, double x, double y, bool touch);
  void pointerMove(int id, double x, double y);
  void pointerUp(int id);
  void tap(const Control& control, float x);
  void more(const Control* control);
  void wheel(double steps);
  const Control* at(float x, float y, bool touch) const;
  bool stepFingers(double dt);
  void stepPointer(double dt);

  Links links_;
  Paint& paint_;
  View page_, top_;
  std::vector<Sheet> sheets_;
  std::vector<std::string> focusBelow_;  // the focus to restore below each sheet
  Rect sheetBox_;
  Entry entry_;
  bool stale_ = true, rebuilt_ = false;  // since the last update
  EasedValue pageIn_{1}, sheetIn_{1};

  std::string focus_, carried_;
  bool showsFocus_ = false, hover_ = false, byPad_ = false;
  std::map<std::string, Scroll> scrolls_;
  std::deque<host::Event> waiting_;
  std::vector<Held> held_;
  std::optional<Finger> finger_;
  float mouseX_ = 0, mouseY_ = 0;
  float restX_ = 0, restY_ = 0;  // the mouse's position when a key was last used
  // Seconds during which mouse movement is ignored: a new or resized window reports the position, which must not move the focus.
  double mouseIgnoredFor_ = 0.5;
  float stickX_ = 0, stickY_ = 0;
  std::optional<Action> stickDirection_;
  bool pointer_ = false;            // the stick moves an on-screen pointer
  bool waitingForRelease_ = false;  // buttons may still be held from before
};

}  // namespace launcher
