/*
 * Lets the player choose between two lines and passes the choice to a callback. `update` moves the
 * cursor or answers, and `draw` places the cursor from the same `index`, 1 or 2.
 */
#include "render/choice_box.hpp"

#include "core/screens.hpp"

namespace render {

FIELDS(ChoiceBox, screenId, name, isOpaque, index)

ChoiceBox::ChoiceBox(core::Game& game, std::function<void(bool yes)> answer, std::optional<BoxPlace> place)
    : game_(game), theme_(&Theme::of(game)), place_(place.value_or(theme_->choiceBox())), answer_(std::move(answer)) {
  name = "ChoiceBox";
}

void ChoiceBox::update(double) {
  const core::Input& input = *game_.input;
  bool yes = input.wasPressed("a"), no = input.wasPressed("b");
  // Up and down set the line outright, so the cursor does not wrap. They go before the buttons: A
  // pressed in the same step as a direction is not answered.
  if (input.wasPressed("up")) {
    index = 1;
  } else if (input.wasPressed("down")) {
    index = 2;
  } else if (auto answer = yes || no ? std::exchange(answer_, nullptr) : nullptr) {
    // The callback has been moved out of `answer_`, so the box can answer only once. It leaves the
    // stack first, so that whatever the callback pushes does not end up beneath it.
    theme_->press();
    core::leave(*game_.stack, this);
    answer(yes && index == 1);
  }
}

void ChoiceBox::draw() {
  if (!theme_->graphics || !theme_->shows(*this, false)) return;
  theme_->font.drawBox(place_.tx, place_.ty, place_.tw, place_.th);
  theme_->graphics->setColor({0, 0, 0});
  float x = float(place_.tx * 8), y = float((place_.ty + 1) * 8);
  theme_->font.draw(game_.strings.lookup("YES"), x + 16, y);
  theme_->font.draw(game_.strings.lookup("NO"), x + 16, y + 16);
  // Lines are 16 pixels apart: index 2 puts the cursor 16 lower, beside NO.
  theme_->font.drawCode(theme_->cursor(), x + 8, y + float(index - 1) * 16);
  theme_->graphics->setColor({});
}

}  // namespace render
