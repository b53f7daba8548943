// `TextBox`: a text typed into the box at the bottom, page by page. The caller pushes it; it takes itself off the stack before it calls
// back. Lines break at \n, \v waits for a button and scrolls, \f starts a new page, byte 1 pauses.
#pragma once

#include "render/theme.hpp"

namespace render {

struct TextBoxOptions {
  std::function<void(bool yes)> choice{};    // yes or no over the text, with no press before it
  bool careful = false;                      // for choices that cannot be undone: the cursor begins on NO
  std::function<SoundHandle()> preSound{};   // starts as the box opens; the box does not end before it
  std::function<SoundHandle()> pageSound{};  // starts once the first page is typed; the box waits for its end

  struct Auto {                            // the last page needs no button
    int delay = 0;                         // steps it stays
    std::function<void()> onOverlap{};     // then this happens …
    int overlap = 0;                       // … and it stays so many more
    std::function<SoundHandle()> sound{};  // as the last page is typed; everything else waits for its end
    bool wait = false;                     // a button ends the box even so
    std::function<void()> tick{};          // called in each step while the sound plays; without a sound, while the box shows
  };
  std::optional<Auto> automatic{};

  bool stay = false;  // the box stays until the caller takes it away
  std::function<void()> onShown{};
  bool prompt = false;  // it shows the arrow even so

  std::function<int()> money{};  // in a window of its own: from the start, or
  bool moneyOnShown = false;     // once the text is typed, or
  bool moneyWithChoice = false;  // with the choice
  bool instant = false;          // pages appear whole
  std::vector<std::string> pauseSounds{};

  // From a record of a script row or of a mod, under the same names (`auto` for `automatic`).
  static TextBoxOptions from(core::Game& game, const Value& record);
};

// How long the handheld's boxes took, in logic steps.
inline constexpr int DEAF_ARROW = 3, SCROLL = 10, PAGE_CLEAR = 20;

struct TextPage {  // what stands in the box when a button is awaited
  std::vector<std::string> lines;
  bool follows = false;  // only the last line is new: the box scrolled
};

struct TextBox : core::ScreenState {
  RECORD(TextBox)
  TextBox(core::Game& game, std::string_view text, std::function<void()> onClose = {}, TextBoxOptions options = {});

  bool isTextBox = true, choice = false;
  bool waiting = false;  // for a button
  bool done = false;     // all of it is typed
  std::vector<std::string> visibleText() const;

  void enter(Args) override;
  void exit() override;
  void update(double) override;
  void draw() override;

  static std::string substitute(core::Game& game, std::string_view text);  // {PLAYER}, {RIVAL}, {RAM:wStringBuffer}, tokens of mods
  static std::string strip(std::string_view text);                         // without markup, but for \n, \v and \f
  static std::vector<TextPage> paginate(Font& font, std::string_view text, int columns, int rows = 2);
  static TextBoxOptions soundOpts(core::Game& game, std::string sound, TextBoxOptions options = {});

 private:
  enum class Phase { Typing, Paused, Typed, Waiting, Turning, Ending, Staying };
  struct Awaited {
    SoundHandle sound;
    double steps = 0;  // the longest wait
  };
  static constexpr uint16_t PAUSE = 0x100;  // among glyph codes

  void step();
  void beginPage();
  void beginTyping();
  void type();
  void skipNonGlyphs();
  bool typed() const { return line_ + 1 == codes_.size() && shown_ == codes_[line_].size(); }
  void pageTyped();
  void pageRead();
  void awaitButton();
  void turnPage();
  void end();
  void ask();
  void close(std::optional<bool> yes = {});
  Awaited await(const std::function<SoundHandle()>& start) const;
  bool sounds(Awaited& awaited) const;
  bool lastPage() const { return page_ + 1 == pages_.size(); }
  bool pressed() const;
  void drawLine(std::span<const uint16_t> codes, float y, bool arrow) const;
  void drawLines() const;
  void drawMoney() const;

  core::Game& game_;
  Ref<Theme> theme_;
  BoxPlace place_;
  std::function<void()> onClose_;
  TextBoxOptions options_;

  std::vector<TextPage> pages_;
  size_t page_ = 0;
  std::vector<std::vector<uint16_t>> codes_;  // glyph codes of the page's lines
  std::vector<uint16_t> leaving_;             // the line that scrolls away
  size_t line_ = 0, shown_ = 0;               // being typed, and how much of it shows
  Phase phase_ = Phase::Typing;
  int timer_ = 0, left_ = 0, blink_ = 0;
  size_t pauses_ = 0;
  Awaited opening_, pageSound_, lastSound_;
  bool overlapped_ = false, closed_ = false, busy_ = false;
};

}  // namespace render
