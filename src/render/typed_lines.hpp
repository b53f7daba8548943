// `TypedLines`: the two lines of a battle's message box, typed letter by letter. The battle decides what follows a typed text.
#pragma once

#include "render/theme.hpp"

namespace render {

class TypedLines {
 public:
  static constexpr size_t COLUMNS = 18;

  explicit TypedLines(core::Game& game) : game_(game) {}

  // Lines break at \n; at \v a button is awaited and the box scrolls, at \f it begins anew. Other markup is taken out.
  void start(std::string_view text);
  void show(std::string_view text);  // all of it at once, as far as it fits into two lines
  void clear();

  bool step();    // one step of the clock; true: everything is typed
  void scroll();  // call it in each step that the box shows
  void read();    // the player has pressed a button at the arrow, which leaves an empty cell

  bool waiting() const { return waiting_; }  // whether a button is awaited before the text goes on
  std::vector<std::string> visibleText() const;
  struct Arrow {
    float x = 144, y = 128;
    bool lit = true;  // false while it blinks off
  };
  void draw(Font& font, const std::optional<Arrow>& arrow) const;  // none: no button is awaited

  bool arrowInText = true;  // the arrow stands where the second line has its last letter, which then does not show

 private:
  struct Line {
    std::string text;
    std::vector<uint8_t> codes;
    char before = '\n';
  };
  void load(std::string_view text);
  void begin();

  core::Game& game_;
  std::vector<Line> lines_;
  size_t next_ = 0;                          // the line after the one being typed
  std::vector<std::vector<uint8_t>> shown_;  // at most two, as far as they are typed
  int timer_ = 0;                            // of the letters; it runs on from text to text
  int pause_ = 0, scrolled_ = 0;
  bool waiting_ = false;
};

}  // namespace render
