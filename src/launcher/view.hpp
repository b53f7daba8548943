// `View`: a screen as data: its controls and what they do. Built anew after each change, also without graphics, and drawn by `show`. All
// positions are in drawing units.
#pragma once

#include <functional>
#include <map>
#include <string>
#include <vector>

#include "launcher/eased_value.hpp"
#include "launcher/paint.hpp"

namespace launcher {

struct Control {
  enum class Style : uint8_t { Row, Button, Main, Page, Card, Key, Spot, Place };  // Card, Spot and Place are drawn by their page
  enum class Mark : uint8_t { None, Ring, Switch, Choice };
  std::string id, text{};
  std::string note{};                // second line
  std::string value{}, valueNote{};  // at the right edge
  Rect box{};
  Style style = Style::Row;
  Mark mark = Mark::None;
  bool on = false;                                   // ring filled, switch on, or the current page or card
  bool enabled = true;                               // false: visible, but cannot be pressed
  bool dim = false;                                  // drawn as if switched off
  bool failed = false;                               // the note is an error
  bool typed = false;                                // a text input: of a long text the end is visible
  double progress = -1;                              // 0…1: a progress bar
  int list = -1;                                     // index of the list that contains it
  std::string below{};                               // id of the control that "down" leads to; empty: the nearest one
  std::function<void()> press{}, more{}, reached{};  // `reached`: the control got the focus
  std::function<void(int direction)> step{};
  // Moves the control's centre: with the pointer, or with the arrow keys after choosing it, until it is chosen again. With `press` set,
  // only the pointer can move it.
  std::function<void(float x, float y)> moveTo{};
  std::function<void(float x, float y)> drop{};  // the pointer released it there
};

struct Label {
  std::string text;
  float x = 0, baseline = 0;
  Type type{};
  Color color = QUIET;
  Align align = Align::Left;
  int list = -1;
};

struct ScrollList {
  std::string id;
  Rect view{};
  float scrolled = 0;
  float length = 0;  // total height of its contents
};

struct Drag {  // an area that follows a horizontal drag
  Rect area{};
  std::function<void(float distance)> move{};
  std::function<void(float speed)> end{};  // units per second
};

struct View {
  std::vector<Control> controls{};
  std::vector<Label> labels{};
  std::vector<ScrollList> lists{};
  Drag drag{};
  std::function<void(int steps)> wheel{};        // for the mouse wheel outside lists
  std::function<void(Paint& paint)> backdrop{};  // drawn below everything
  std::function<void(Paint& paint)> front{};     // drawn over the controls, but below sheets
  std::string focus{};                           // id of the initial focus

  const Control* find(std::string_view id) const {
    for (const Control& control : controls)
      if (control.id == id) return &control;
    return nullptr;
  }
};

// A column of rows, which scrolls when they do not fit.
class Column {
 public:
  Column(View& view, const Layout& layout, Paint& paint, std::string id, Rect area, float scrolled);
  Column(const Column&) = delete;
  ~Column() { view_.lists[size_t(list_)].length = y_; }

  Control& row(Control control, float height = 0);       // `height` 0: the layout's row height
  void pair(Control left, Control right, float height);  // two buttons side by side
  void heading(const std::string& text);
  void paragraph(const std::string& text, Color color = QUIET);
  void space(float height) { y_ += height; }

 private:
  Rect place(float height);

  View& view_;
  const Layout& layout_;
  Paint& paint_;
  Rect area_;
  float scrolled_, y_ = 0;
  int list_;
};

struct Highlight {
  Color accent;
  std::string_view focus{}, pressed{};
  bool ring = false;  // the focus is visible
};
void show(Paint& paint, const Layout& layout, const View& view, const Highlight& highlight);

}  // namespace launcher
