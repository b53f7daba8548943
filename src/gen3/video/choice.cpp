/*
 * Shows a list of labels in a framed box and passes the chosen row to a callback. `multi` stores
 * the labels and places the box, `tick` turns buttons into `move`, `confirm` or `cancel`, and
 * `answer` closes the box before it calls back. `draw` shows the part of the list that begins at
 * `top_`. A box ignores buttons in the step in which it opened.
 */
#include "gen3/video/choice.hpp"

#include "gen3/video/ui.hpp"

namespace gen3 {

void Choice::yesNo(std::function<void(bool)> answer, const ChoicePlace& place) {
  // CANCEL is not 0, so B counts as no.
  multi(
      {game_.strings("YES"), game_.strings("NO")}, 0, [answer = std::move(answer)](int row) { answer(row == 0); }, place);
}

void Choice::multi(std::vector<std::string> labels, int start, std::function<void(int)> answer, const ChoicePlace& place) {
  if (labels.empty()) return answer(CANCEL);
  labels_ = std::move(labels);
  answer_ = std::move(answer);
  place_ = place;
  const int room = (20 - 2) / 2;
  place_.rows = std::clamp(place.rows ? place.rows : room, 1, room);
  int widest = 0;
  for (const std::string& label : labels_) widest = std::max(widest, game_.ui ? game_.ui->font.measure(label) : 0);
  // Text is rounded up to whole cells: 40 px make 5, and with the other 3 the box is 8 wide.
  width_ = std::min((widest + 7) / 8 + 3, 30);  // with the frame and the cursor
  place_.left = std::clamp(place.left, 0, 30 - width_);
  place_.top = std::clamp(place.top, 0, 20 - 2 - 2 * visible());
  index_ = std::clamp(start, 0, int(labels_.size()) - 1);
  top_ = std::max(0, index_ - visible() + 1);
  active_ = true;
  since_ = game_.logicStep;
}

bool Choice::takesButtons() const { return active_ || since_ == game_.logicStep; }

void Choice::move(int rows) {
  if (!active_) return;
  const int count = int(labels_.size());
  // The added `count` keeps a step back from ending below 0: from row 0 of 5, -1 gives 4.
  index_ = (index_ + rows % count + count) % count;
  // Scrolls just far enough to keep the cursor in view: with 3 rows showing, row 4 allows a `top_`
  // of 2 to 4.
  top_ = std::clamp(top_, index_ - visible() + 1, index_);
}

void Choice::cancel() {
  if (place_.cancels) answer(CANCEL);
}

void Choice::answer(int row) {
  if (!active_) return;
  // The state is cleared before the call, since clearing it afterwards would close a box that the
  // callback opens.
  active_ = false;
  since_ = game_.logicStep;
  if (auto answered = std::exchange(answer_, {})) answered(row);  // which may open the next one
}

void Choice::reset() {
  active_ = false;
  answer_ = {};
}

void Choice::tick() {
  if (!active_ || since_ == game_.logicStep) return;
  const core::Input& input = *game_.input;
  const std::string_view held = direction_.step(input);
  const int way = (held == "down") - (held == "up");
  const bool yes = input.wasPressed("a"), back = input.wasPressed("b") && place_.cancels;
  if (way || yes || back) game_.ui->play("SE_SELECT");
  // A direction goes before A, and A before B, when they come in the same step.
  if (way) return move(way);
  if (yes) return confirm();
  if (back) cancel();
}

void Choice::draw() {
  Ui& ui = *game_.ui;
  if (!active_ || !ui.graphics) return;
  const int rows = visible();
  ui.chrome.userFrame({place_.left, place_.top, width_, 2 * rows + 2});
  constexpr host::Color LIT{1, .92f, .64f, 1};  // as in the lists of pages
  ui.graphics->setColor(LIT);
  ui.graphics->rectangle(true, {float(place_.left * 8 + 6), float((place_.top + 1 + 2 * (index_ - top_)) * 8), float(width_ * 8 - 12), 15},
                         2);
  ui.graphics->setColor({});
  for (int row = 0; row < rows; ++row)
    ui.window.print(labels_[size_t(top_) + size_t(row)], float(place_.left + 2), float(place_.top + 1 + 2 * row));
  ui.window.cursor(float(place_.left + 1), float(place_.top + 1 + 2 * (index_ - top_)));
  // The arrows blink: 16 steps on, 16 off.
  if (game_.logicStep / 16 % 2) return;
  const float x = float(place_.left * 8 + width_ * 4) - 4;
  if (top_ > 0) ui.window.drawMoreArrow(x, float(place_.top * 8) + 1, false);
  if (top_ + rows < int(labels_.size())) ui.window.drawMoreArrow(x, float((place_.top + 2 * rows + 1) * 8) + 2, true);
}

}  // namespace gen3
