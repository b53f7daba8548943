// `MessageBox`: what people say, typed letter by letter, two lines at a time. It takes the player's presses itself. Showing a text replaces
// the one before, whose `done` is then never called.
#pragma once

#include "gen3/video/window.hpp"

namespace gen3 {

enum class MessageFrame { Dialogue, Sign, Battle, Voiceover };

struct MessageOptions {
  MessageFrame frame = MessageFrame::Dialogue;
  bool stay = false;             // the last page stays until `closeStay`: presses do not close it
  bool hold = false;             // after the last press it stays visible, while `done` runs
  std::optional<int> speed{};    // steps for a letter, 0: all at once; absent: as the player likes it
  std::function<void()> done{};  // the last page was pressed away, or the box was closed
};

class MessageBox {
 public:
  explicit MessageBox(Game& game) : game_(game) {}

  // A text or a list of texts: pages, parted by \f; lines that are too long are broken. → a number that identifies it.
  int show(const Value& text, MessageOptions options);
  int show(const Value& text) { return show(text, MessageOptions()); }
  int showStay(const Value& text, std::optional<int> speed = {}) { return show(text, {.stay = true, .speed = speed}); }
  void closeStay();  // closes only a text that was shown with `stay`

  int number() const { return open_ ? number_ : 0; }  // the number of the current text; 0: none
  bool isOpen() const { return open_; }
  bool isHeld() const { return open_ && held_; }
  bool isWaiting() const { return open_ && !held_ && typed(); }  // the page is typed
  bool takesButtons() const;                                     // also true to the end of the step in which it closed
  int page() const { return int(page_) + 1; }
  int pages() const { return int(pages_.size()); }
  MessageFrame frameKind() const { return options_.frame; }

  void tick();     // once a logic step
  void advance();  // the next page; after the last one it is over
  void close();    // closes the box and calls `done`
  void reset();    // closes the box without calling `done`
  void draw();

  bool& stay() { return options_.stay; }  // the option `stay` of the text that shows; it may be changed meanwhile
  std::function<void()>& done() { return options_.done; }

  static constexpr int COLUMNS = 208;  // px of a line

 private:
  using Page = std::array<std::string, 2>;
  void split(std::string_view text);
  bool typed() const { return page_ >= pages_.size() || shown_ >= length(pages_[page_]); }
  static size_t length(const Page& page) { return page[0].size() + page[1].size(); }
  void typeLetters(bool hurry);

  Game& game_;
  MessageOptions options_;
  std::vector<Page> pages_;
  size_t page_ = 0, shown_ = 0;  // bytes of it
  int number_ = 0, wait_ = 0;
  int since_ = -1;  // the step in which it opened or closed
  bool open_ = false, held_ = false, hurried_ = false;
};

}  // namespace gen3
