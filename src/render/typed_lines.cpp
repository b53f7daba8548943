/*
 * Types a text into the two lines of a box, one clock step at a time. `load` cuts the text into
 * lines and encodes them, `begin` opens the next one, and `step` adds its letters, waits for a
 * button or goes on to the following line. `next_` counts the lines begun, so the one being typed
 * is `lines_[next_ - 1]`.
 */
#include "render/typed_lines.hpp"

#include "render/text_box.hpp"

namespace render {

static constexpr int LINE_GAP = 8, SCROLL_PACE = 2;  // px

void TypedLines::clear() {
  lines_.clear();
  shown_.clear();
  next_ = 0;
  pause_ = scrolled_ = 0;
  waiting_ = false;
}

void TypedLines::load(std::string_view text) {
  clear();
  Font& font = Theme::of(game_).font;
  const std::string words = TextBox::strip(text);
  char before = '\n';
  // The `<=` yields an empty line for an empty text or after a final break, so `begin` has a line
  // to take even then.
  for (size_t from = 0; from <= words.size();) {
    const size_t to = std::min(words.find_first_of("\n\v\f", from), words.size());
    const std::string line = words.substr(from, to - from);
    const auto codes = font.encode(line);
    lines_.push_back({line, {codes.begin(), codes.end()}, before});
    if (to < words.size()) before = words[to];
    from = to + 1;
  }
}

void TypedLines::begin() {
  if (lines_[next_++].before == '\f') shown_.clear();
  // A third line pushes out the first and starts 8 px low; `scroll` takes that back in four steps.
  if (shown_.size() == 2) {
    shown_.erase(shown_.begin());
    scrolled_ = LINE_GAP;
  }
  shown_.emplace_back();
}

void TypedLines::start(std::string_view text) {
  load(text);
  begin();
}

void TypedLines::show(std::string_view text) {
  load(text);
  for (const Line& line : lines_) {
    begin();
    shown_.back() = line.codes;
  }
  scrolled_ = 0;
}

void TypedLines::scroll() { scrolled_ = std::max(0, scrolled_ - SCROLL_PACE); }

void TypedLines::read() {
  waiting_ = false;
  if (arrowInText && shown_.size() == 2 && shown_[1].size() >= COLUMNS) shown_[1][COLUMNS - 1] = Font::BLANK;
}

static int delayOf(const core::Game& game) {  // steps for a letter
  if (game.input->isDown("a") || game.input->isDown("b")) return 1;
  const int speed = game.options->get("textSpeed").whole(3);
  return speed == 1 || speed == 5 ? speed : 3;
}

bool TypedLines::step() {
  // The pause comes before the button test, so presses during it go unheeded although the arrow is
  // waiting.
  if (pause_ > 0) {
    --pause_;
    return false;
  }
  if (waiting_) {
    if (!game_.input->wasPressed("a") && !game_.input->wasPressed("b")) return false;
    Theme::of(game_).press();
    read();
    pause_ = lines_[next_].before == '\f' ? PAGE_CLEAR : SCROLL;
    begin();
    return false;
  }
  if (next_ == 0) return true;
  const std::vector<uint8_t>& codes = lines_[next_ - 1].codes;
  std::vector<uint8_t>& shown = shown_.back();
  if (shown.size() < codes.size()) {
    const int delay = delayOf(game_);
    // Time already counted is kept: when a held button cuts the delay from 5 to 1 at a timer of 4,
    // up to five letters come at once.
    for (++timer_; timer_ >= delay && shown.size() < codes.size(); timer_ -= delay) shown.push_back(codes[shown.size()]);
    return false;
  }
  if (next_ == lines_.size()) return true;
  if (lines_[next_].before == '\n') {
    begin();
    return false;
  }
  waiting_ = true;
  pause_ = DEAF_ARROW;
  return false;
}

std::vector<std::string> TypedLines::visibleText() const {
  std::vector<std::string> texts;
  for (size_t i = next_ - std::min(next_, shown_.size()); i < next_; ++i) texts.push_back(lines_[i].text);
  return texts;
}

void TypedLines::draw(Font& font, const std::optional<Arrow>& arrow) const {
  // The cell stays empty while the arrow blinks off, too.
  const bool cellTaken = arrow && arrowInText && scrolled_ == 0;
  for (size_t row = 0; row < shown_.size(); ++row) {
    float x = 8;
    for (size_t column = 0; column < shown_[row].size(); ++column) {
      const int code = shown_[row][column];
      if (!cellTaken || row != 1 || column != COLUMNS - 1) font.drawCode(code, x, float((row ? 128 : 112) + scrolled_));
      x += float(Font::advanceOf(code));
    }
  }
  if (arrow && arrow->lit) font.drawCode(Font::ARROW, arrow->x, arrow->y);
}

}  // namespace render
