// A screen as data: what stands on it and what can be pressed. Built anew after each change, without graphics too; drawn
// by `show`. All in units of the drawing.
#pragma once

#include <functional>
#include <map>
#include <string>
#include <vector>

#include "launcher/glide.hpp"
#include "launcher/paint.hpp"

namespace launcher {

struct Control {
  enum class Style : uint8_t { Row, Button, Main, Page, Card, Key, Spot, Place };  // Card, Spot and Place: drawn by their page
  enum class Mark : uint8_t { None, Ring, Switch, Choice };
  std::string id, text{};
  std::string note{};                // second line
  std::string value{}, valueNote{};  // at the right edge
  Rect box{};
  Style style = Style::Row;
  Mark mark = Mark::None;
  bool on = false;                                   // ring filled, switch on, page or card the present one
  bool enabled = true;                               // else it can be looked at, not pressed
  bool dim = false;                                  // looks switched off
  bool failed = false;                               // the note tells what is wrong
  double progress = -1;                              // 0…1: a bar
  int list = -1;                                     // the list it scrolls with
  std::string below{};                               // where "down" leads, when it is not the nearest one
  std::function<void()> press{}, more{}, reached{};  // `reached`: the focus came here
  std::function<void(int direction)> step{};
  // Its middle goes there: it follows the pointer, and the arrows from when it is chosen until it is chosen again. With a `press` of its
  // own only the pointer takes it along.
  std::function<void(float x, float y)> moveTo{};
  std::function<void(float x, float y)> drop{};  // the pointer let go of it there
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
  float length = 0;  // of what it holds
};

struct Drag {  // a part of the screen that follows the finger sideways
  Rect area{};
  std::function<void(float distance)> move{};
  std::function<void(float speed)> end{};  // units a second
};

struct View {
  std::vector<Control> controls{};
  std::vector<Label> labels{};
  std::vector<ScrollList> lists{};
  Drag drag{};
  std::function<void(int steps)> wheel{};        // where no list takes it
  std::function<void(Paint& paint)> backdrop{};  // under all of it
  std::function<void(Paint& paint)> front{};     // over all of it, and under the sheets
  std::string focus{};                           // what has it first

  const Control* find(std::string_view id) const {
    for (const Control& control : controls)
      if (control.id == id) return &control;
    return nullptr;
  }
};

// Rows one below the other that scroll when there are too many.
class Column {
 public:
  Column(View& view, const Layout& layout, Paint& paint, std::string id, Rect area, float scrolled);
  Column(const Column&) = delete;
  ~Column() { view_.lists[size_t(list_)].length = y_; }

  Control& row(Control control, float height = 0);       // as high as the layout's rows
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
  bool ring = false;  // the focus shows
};
void show(Paint& paint, const Layout& layout, const View& view, const Highlight& highlight);

}  // namespace launcher
