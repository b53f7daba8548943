/*
 * Breaks a text into pages of two lines and types them out. `show` fills in names, splits the text
 * and resets the state; `tick` types until the page is full, then waits for a press, which leads
 * through `advance` to the next page or the end. `shown_` counts bytes across both lines of a
 * page. `since_` marks the step in which the box opened, was held or closed, so that one press
 * does not count twice.
 */
#include "gen3/video/message_box.hpp"

#include "gen3/video/choice.hpp"
#include "gen3/video/ui.hpp"

namespace gen3 {

static constexpr int STEPS[] = {8, 4, 1};  // steps for a letter, by the option's value

// --- pages

static std::string joined(const Value& text) {
  if (!text.isTable()) return std::string(text.text());
  std::string all;
  for (const auto& [key, page] : *text.table()) all += (all.empty() ? "" : "\f") + std::string(page.text());
  return all;
}

// Breaks before the word that does not fit; a word longer than a line stands alone and is cut by the frame.
static void breakLine(render::KestmarFont& font, std::string_view line, std::vector<std::string>& into) {
  while (font.measure(line) > MessageBox::COLUMNS) {
    size_t end = line.npos;
    for (size_t space = line.find(' '); space != line.npos; space = line.find(' ', space + 1)) {
      // The first space is taken unmeasured, which leaves an overlong word alone on its line;
      // later ones replace it only while the text before them fits.
      if (end != line.npos && font.measure(line.substr(0, space)) > MessageBox::COLUMNS) break;
      end = space;
    }
    if (end == line.npos) break;
    into.emplace_back(line.substr(0, end));
    line.remove_prefix(end + 1);
  }
  into.emplace_back(line);
}

void MessageBox::split(std::string_view text) {
  pages_.clear();
  // With `<=` even an empty text gives one page, which `typeLetters` and `draw` need, as they
  // index `pages_` unchecked.
  for (size_t from = 0; from <= text.size();) {
    const size_t end = std::min(text.find('\f', from), text.size());
    const std::string_view page = text.substr(from, end - from);
    std::vector<std::string> lines;
    std::string rest;  // of a line that was broken: the next one continues it
    for (size_t at = 0; at <= page.size();) {
      const size_t stop = std::min(page.find('\n', at), page.size()), before = lines.size();
      breakLine(game_.ui->font, rest + std::string(page.substr(at, stop - at)), lines);
      rest.clear();
      // The tail of a broken line moves to the front of the next: if the first breaks into "A" and
      // "B" and "C" follows, "B C" is broken anew.
      if (lines.size() > before + 1 && stop < page.size()) {
        rest = lines.back() + ' ';
        lines.pop_back();
      }
      at = stop + 1;
    }
    // Three lines make two pages, the last with an empty second line.
    for (size_t i = 0; i < lines.size(); i += 2) pages_.push_back({lines[i], i + 1 < lines.size() ? lines[i + 1] : std::string()});
    from = end + 1;
  }
}

// --- from the first letter to the last press

int MessageBox::show(const Value& text, MessageOptions options) {
  TextContext names;
  if (game_.session) {
    names.playerName = game_.session->name;
    names.rivalName = game_.session->rivalName;
  }
  split(RomText::fill(joined(text), names));
  options_ = std::move(options);
  page_ = shown_ = 0;
  wait_ = 0;
  open_ = true;
  held_ = hurried_ = false;
  since_ = game_.logicStep;
  // Counting starts at 1, as 0 means that no text shows.
  return ++number_;
}

// The step of the last press still counts, so that others asking later in it leave that press
// alone.
bool MessageBox::takesButtons() const { return (open_ && !held_) || since_ == game_.logicStep; }

void MessageBox::typeLetters(bool hurry) {
  // Without options the middle entry holds: 4 steps for a letter.
  const int usual = STEPS[std::clamp(game_.options ? game_.options->get("game3")["textSpeed"].whole(1) : 1, 0, 2)];
  const int steps = options_.speed.value_or(usual);
  const Page& page = pages_[page_];
  if (steps <= 0) {
    shown_ = length(page);
    return;
  }
  if (++wait_ < steps && !hurry) return;
  wait_ = 0;
  // With 5 bytes in the first line and `shown_` at 7, the next letter starts at byte 2 of the
  // second. Adding its whole size keeps letters of several bytes intact.
  const bool second = shown_ >= page[0].size();
  shown_ += game_.ui->font.letterSize(std::string_view(page[second]).substr(shown_ - (second ? page[0].size() : 0)));
}

void MessageBox::tick() {
  if (!open_ || held_) return;
  const core::Input& input = *game_.input;
  const bool heard = since_ != game_.logicStep && !(game_.choice && game_.choice->takesButtons());
  const bool pressed = heard && (input.wasPressed("a") || input.wasPressed("b"));
  if (!typed()) {
    // A press while typing only hurries, one letter a step, for as long as a button stays down; it
    // never turns the page.
    hurried_ = pressed || (hurried_ && (input.isDown("a") || input.isDown("b")));
    return typeLetters(hurried_);
  }
  if (!pressed || (options_.stay && page_ + 1 >= pages_.size())) return;
  game_.ui->play("SE_SELECT");
  advance();
}

void MessageBox::advance() {
  if (!open_) return;
  if (page_ + 1 < pages_.size()) {
    ++page_;
    shown_ = 0;
    hurried_ = false;
    return;
  }
  if (options_.stay) return;
  if (!options_.hold) return close();
  held_ = true;
  since_ = game_.logicStep;
  // `done` is taken out first, so a later `close` of the held box does not call it again.
  if (auto done = std::exchange(options_.done, {})) done();
}

void MessageBox::close() {
  if (!open_) return;
  // All state is settled before `done` runs, so a text shown from there is not closed again here.
  open_ = held_ = false;
  since_ = game_.logicStep;
  if (auto done = std::exchange(options_.done, {})) done();  // which may show the next text
}

void MessageBox::closeStay() {
  if (options_.stay) close();
}

void MessageBox::reset() {
  open_ = held_ = false;
  options_ = {};
}

void MessageBox::draw() {
  if (!open_) return;
  Ui& ui = *game_.ui;
  const bool battle = options_.frame == MessageFrame::Battle;  // drawn on the battle's own panel
  if (options_.frame == MessageFrame::Sign)
    ui.chrome.signFrame();
  else if (!battle)
    ui.chrome.dialogueFrame();
  const Window::Style style{battle ? &render::KestmarFont::WHITE : &render::KestmarFont::NORMAL};
  constexpr float LEFT = 16, TOP = 120, ROW = 16;
  const Page& page = pages_[page_];
  ui.window.printPx(std::string_view(page[0]).substr(0, shown_), LEFT, TOP, style);
  if (shown_ > page[0].size()) ui.window.printPx(std::string_view(page[1]).substr(0, shown_ - page[0].size()), LEFT, TOP + ROW, style);
  const bool asksToPress = isWaiting() && !(options_.stay && page_ + 1 >= pages_.size());
  // The arrow bobs by 0, 1, 2, 1 px, eight steps each.
  if (asksToPress) ui.window.drawMoreArrow(224, 145 + float(game_.logicStep / 8 % 4 == 3 ? 1 : game_.logicStep / 8 % 4), true);
}

}  // namespace gen3
