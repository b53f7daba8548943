// `TypedLines`: the two lines of a battle's message box, typed letter by letter. What follows a typed text is the battle's own matter.
#pragma once

#include "render/theme.hpp"

namespace render {

class TypedLines {
 public:
  static constexpr size_t COLUMNS = 18;

  explicit TypedLines(core::Game& game) : game_(game) {}

  // Lines break at \n; at \v a button is awaited and the box scrolls, at \f it begins anew. Other markup is taken out.
  void start(std::string_view text);
  void show(std::string_view text);  // the whole of it, as far as two lines hold it
  void clear();

  bool step();    // one of the clock; true: all of it is typed
  void scroll();  // in each step that the box shows
  void read();    // the arrow has been answered: it leaves an empty cell

  bool waiting() const { return waiting_; }  // for a button, before the text goes on
  std::vector<std::string> visibleText() const;
  struct Arrow {
    float x = 144, y = 128;
    bool lit = true;  // it blinks
  };
  void draw(Font& font, const std::optional<Arrow>& arrow) const;  // none: nobody is asked to press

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
