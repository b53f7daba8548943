// `Ui`: keys, pads, mouse and touch on one screen of controls, with the sheets that lie over it. Input waits for `update`,
// so that a press meets the controls as they are then.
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

// A small window over the page. Its controls have "sheet:" in front of their ids. A row of a menu and every answer close it.
struct Sheet {
  std::string name{};  // "menu" "question" "text" "form"
  std::string title{}, text{};
  std::vector<Control> rows{}, answers{};
  std::vector<std::vector<Control>> keys{};
  std::string focus{};                          // the harmless answer
  std::function<void(Sheet& sheet)> refresh{};  // before each layout, where something on it changes
  std::function<void()> back{};                 // closed without an answer
};

class Ui {
 public:
  struct Links {
    std::function<void(View& view)> page;        // its controls as they are now
    std::function<void(Action action)> command;  // Back, pages and Play, where no sheet is open
    host::Events* events = nullptr;
    core::GamepadMap pads{};
    std::string padNavigation{};  // "focus", "pointer", or none
  };
  Ui(Links links, Paint& paint) : links_(std::move(links)), paint_(paint) {}

  Layout layout;
  const core::Strings* strings = nullptr;
  bool still = false;  // no motion
  float shift = 0;     // the page stands so far to the side

  void changed() { stale_ = true; }
  void fit(const Layout& to);
  bool update(double dt);  // true: there is something new to draw
  void draw(Color accent);
  void turnPage();  // the next one comes in

  void handle(const host::Event& event);
  void release();         // lets go of every key, finger and text field
  void waitForRelease();  // presses count again once everything was seen up
  bool press(std::string_view id);

  void open(Sheet sheet);
  void close();
  void ask(const std::string& title, const std::string& text, const std::string& no, const std::string& yes, std::function<void()> action);
  void tell(const std::string& title, const std::string& text);
  void edit(const std::string& title, const std::string& value, std::function<void(const std::string& text)> done);
  std::string sheet() const { return sheets_.empty() ? "" : sheets_.back().name; }

  const std::string& focus() const { return focus_; }
  const std::string& carried() const { return carried_; }  // what the arrows move
  void setFocus(std::string_view id) { focus_ = id, stale_ = true; }
  float scrolled(const std::string& list) { return scrolls_[list].at.at(); }
  ControlList controls() const;
  bool byPad() const { return byPad_; }
  void setByPad(bool yes) { byPad_ = yes, stale_ = true; }  // a press that others dealt with

 private:
  struct Scroll {
    Glide at{};
    float speed = 0;  // run-out of a swipe
  };
  struct Held {
    std::string name;
    Action action;
    std::function<bool()> down;
    double next;  // until it repeats
  };
  struct Finger {
    int id;
    bool touch;
    float startX, startY, x, y;
    float gripX = 0, gripY = 0;  // from the middle of what it took
    std::string control{};
    double age = 0;
    bool dragging = false, sideways = false;
    int list = -1;
    float speed = 0;
  };
  struct Entry {
    std::string text;
    bool capitals = true, letters = false;  // `letters`: to choose from, since a pad was used
    std::function<void(const std::string& text)> done;
  };

  const View& view() const { return sheets_.empty() ? page_ : top_; }
  void settle();                                                                      // builds what changed
  std::string sheetList() const { return "sheet" + std::to_string(sheets_.size()); }  // each keeps its place
  void lay(Sheet& sheet);
  void layAnswers(const Sheet& sheet, Rect area, bool stacked);
  Control inSheet(const Control& control, bool closes);
  void dismiss();
  void fillEntry(Sheet& sheet);

  void take(const host::Event& event);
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
  bool carry(Action action);  // true: something is carried, and took it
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
  std::vector<std::string> under_;  // the focus below each
  Rect sheetBox_;
  Entry entry_;
  bool stale_ = true, rebuilt_ = false;  // since the last update
  Glide pageIn_{1}, sheetIn_{1};

  std::string focus_, carried_;
  bool ring_ = false, hover_ = false, byPad_ = false;
  std::map<std::string, Scroll> scrolls_;
  std::deque<host::Event> waiting_;
  std::vector<Held> held_;
  std::optional<Finger> finger_;
  float mouseX_ = 0, mouseY_ = 0;
  float restX_ = 0, restY_ = 0;  // where it lay when a key was last used
  double unmoved_ = 0.5;         // seconds: a window that opens or changes under the mouse tells where it lies, which chooses nothing
  float stickX_ = 0, stickY_ = 0;
  std::optional<Action> stickWay_;
  bool pointer_ = false;    // the stick moves a drawn one
  bool returning_ = false;  // something may still be held from before
};

}  // namespace launcher
