/*
 * Turns key presses into moves of a cursor and runs the callback of the row that is chosen.
 * `Menu::update` asks `HeldDirection` first; only without a move up or down does it look at A and
 * B, and both of these end in `finish`. `index` counts from 1 while `items` counts from 0, so
 * lookups and drawing subtract 1.
 */
#include "render/menu.hpp"

#include "core/screens.hpp"

namespace render {

// `steps_` counts the calls since the press, so this must run once per step. At speed 1 a held key
// moves at once, again on the 20th call and then on every 5th; at speed 2 these are 40 and 10.
// Letting go forgets the direction, and another key needs a fresh press.
std::string_view HeldDirection::step(const core::Input& input) {
  const double pace = std::max(1., input.speed);
  const int first = int(20 * pace), next = int(5 * pace);
  for (std::string_view direction : {"up", "down", "left", "right"})
    if (input.wasPressed(direction)) {
      steps_ = 0;
      return held_ = direction;
    }
  if (held_.empty() || !input.isDown(held_)) return held_ = {};
  const bool due = ++steps_ >= first && (steps_ - first) % next == 0;
  const bool meant = input.wasPressed("a") ||
                     input.wasPressed("b");  // the press is meant for the row that shows: the cursor must not move in the same step
  return due && !meant ? held_ : std::string_view();
}

FIELDS(Menu, screenId, name, isOpaque, isMenu, index)

Menu::Menu(core::Game& game, std::vector<MenuItem> lines, MenuOptions options)
    : items(std::move(lines)), game_(game), theme_(&Theme::of(game)), options_(std::move(options)) {
  name = "Menu";
  isMenu = true;
  size_t longest = 0;
  for (const MenuItem& item : items) longest = std::max(longest, theme_->font.split(item.label).size());
  if (!options_.tw) options_.tw = int(longest) + 3;
  // The remembered row may lie past the end of a list that is shorter now: 7 with 4 items becomes
  // 4.
  if (options_.remembered) index = std::clamp(*options_.remembered, 1, std::max(int(items.size()), 1));
  // Three items with the default spacing: 1 + 2 * 2 + 2 = 7 tiles.
  if (!options_.th) options_.th = options_.itemY + (int(items.size()) - 1) * options_.rowStep + 2;
}

// Callbacks run on a copy: they may hold the last reference to this menu, or replace its items.
void Menu::finish(bool stays, const std::function<void()>& callback) {
  auto then = callback;
  theme_->press();
  if (options_.remembered) *options_.remembered = index;
  if (!stays) core::leave(*game_.stack, this);
  if (then) then();
}

void Menu::update(double) {
  const core::Input& input = *game_.input;
  int count = int(items.size());
  std::string_view direction = direction_.step(input);
  if (direction == "up" || direction == "down") {
    int next = index + (direction == "up" ? -1 : 1);
    // Without items `index` stays at 1, and the test against `count` keeps A from choosing
    // anything.
    index = options_.noWrap ? std::clamp(next, 1, std::max(count, 1)) : next < 1 ? std::max(count, 1) : next > count ? 1 : next;
  } else if (input.wasPressed("a") && index >= 1 && index <= count) {
    const MenuItem& item = items[size_t(index) - 1];
    finish(item.keepOpen, item.onSelect);
  } else if (input.wasPressed("b")) {
    finish(options_.keepOnCancel, options_.onCancel);
  }
}

void Menu::draw() {
  if (!theme_->graphics) return;
  theme_->font.drawBox(options_.tx, options_.ty, options_.tw, options_.th);
  theme_->graphics->setColor({0, 0, 0});
  auto row = [&](int i) { return float((options_.ty + options_.itemY + i * options_.rowStep) * 8); };
  for (int i = 0; i < int(items.size()); ++i) theme_->font.draw(items[size_t(i)].label, float((options_.tx + 2) * 8), row(i));
  theme_->font.drawCode(game_.stack->top() == this ? theme_->cursor() : Font::HOLLOW_CURSOR, float((options_.tx + 1) * 8), row(index - 1));
  if (drawMore) drawMore();
  theme_->graphics->setColor({});
}

}  // namespace render
