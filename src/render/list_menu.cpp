/*
 * Moves a cursor through a list and draws up to four of its rows, with an optional heading and
 * counts. index and top count from 1, so code that reads rows subtracts 1. update() turns buttons
 * into moves, choices or closing, unless a script in the options replaces it; moveTo() keeps the
 * cursor in range and in view, and draw() relies on that.
 */
#include "render/list_menu.hpp"

#include <charconv>

#include "core/screens.hpp"

namespace render {

static constexpr int VISIBLE = 4;

FIELDS(ListMenu, screenId, name, isOpaque, isMenu, kind, index, top, hollowIndex, steps)

ListMenu::ListMenu(core::Game& game, std::string title, std::vector<ListRow> list, ListOptions options)
    : kind(options.kind),
      rows(std::move(list)),
      game_(game),
      theme_(&Theme::of(game)),
      title_(std::move(title)),
      options_(std::move(options)) {
  name = "ListMenu";
  isMenu = true;
}

void ListMenu::close() { core::leave(*game_.stack, this); }

void ListMenu::moveTo(int row) {
  // An empty list keeps the cursor at 1, which is why update() checks it against the size before a
  // choice.
  index = std::clamp(row, 1, std::max(int(rows.size()), 1));
  // Scrolls just far enough: from top 1, index 5 gives top 2, so rows 2 to 5 show.
  top = std::clamp(top, std::max(index - VISIBLE + 1, 1), index);
}

void ListMenu::update(double) {
  if (options_.script) return options_.script(*this);
  const core::Input& input = *game_.input;
  std::string_view direction = direction_.step(input);
  if (direction == "up" || direction == "down") {
    moveTo(index + (direction == "up" ? -1 : 1));
  } else if (input.wasPressed("a") && index <= int(rows.size())) {
    theme_->press();
    // The callback gets a copy of the row, since it may refill rows while it runs.
    if (options_.onChoose) options_.onChoose(ListRow(rows[size_t(index) - 1]), *this);
  } else if (input.wasPressed("b")) {
    theme_->press();
    close();
    if (options_.onCancel) options_.onCancel();
  }
}

void ListMenu::draw() {
  if (!theme_->graphics) return;
  Font& font = theme_->font;
  BoxPlace box = options_.itemBox ? BoxPlace{4, 1, 16, 11} : BoxPlace{0, 0, 20, 12};
  font.drawBox(box.tx, box.ty, box.tw, box.th);
  float left = float(box.tx * 8), first = float((box.ty + 2) * 8);
  if (!title_.empty() && box.ty == 0) first += 8;  // below its heading, which the picture's edge would cut
  if (!title_.empty()) {
    theme_->graphics->setColor({});
    theme_->graphics->rectangle(true, {left + 8, first - 16, float(font.split(title_).size() * 8), 8});
  }
  theme_->graphics->setColor({0, 0, 0});
  font.draw(title_, left + 8, first - 16);
  const auto& states = game_.stack->states;  // a list may also be part of a screen
  // A list drawn by another screen is not on the stack itself and keeps its solid cursor.
  const bool covered =
      game_.stack->top() != this && std::any_of(states.begin(), states.end(), [&](const auto& s) { return s.get() == this; });
  for (int i = top; i < top + VISIBLE && i <= int(rows.size()); ++i) {
    const ListRow& row = rows[size_t(i) - 1];
    float y = first + float(i - top) * 16;
    font.draw(font.fitting(row.label, (box.tw - 3) * 8), left + 16, y);
    if (row.count) {
      char text[16] = "×";
      // The sign takes more than one byte in UTF-8, so its length is measured. A single digit is
      // padded to line up with two: "× 5" above "×12".
      char* digits = text + std::string_view(text).size();
      if (*row.count < 10) *digits++ = ' ';
      font.draw({text, size_t(std::to_chars(digits, std::end(text), *row.count).ptr - text)}, left + float(box.tw - 5) * 8,
                y + (options_.itemBox ? 8 : 0));
    }
    const bool hollow = i == hollowIndex || covered;
    if (i == index || i == hollowIndex) font.drawCode(hollow ? Font::HOLLOW_CURSOR : theme_->cursor(), left + 8, y);
  }
  if (top + VISIBLE <= int(rows.size())) font.drawCode(Font::ARROW, left + float(box.tw - 2) * 8, float(box.ty + box.th - 2) * 8);
  theme_->graphics->setColor({});
}

}  // namespace render
