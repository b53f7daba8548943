/*
 * Lets the player set an amount and shows it with its total; amount_ is filled only while
 * askAmount() waits, and paintAmount() draws nothing without it.
 */
#include "gen3/screens/talk_page.hpp"

#include "base/format.hpp"

namespace gen3 {

std::optional<int> TalkPage::askAmount(Talk& talk, int most, int price) {
  if (most < 1) return {};
  amount_ = Amount{1, most, price};
  bool over = false, taken = false;
  // One step passes first, so that the A that led here is not read again as the answer.
  talk.pause(1);
  talk.until([&] {
    const std::string_view way = direction.step(*game.input);
    static constexpr std::pair<std::string_view, int> STEPS[] = {{"up", 1}, {"down", -1}, {"right", 10}, {"left", -10}};
    for (const auto& [name, step] : STEPS) {
      if (way != name) continue;
      // With 12 at most, right leads from 5 to 12 and then to 1; left leads from 5 to 1 and then
      // to 12.
      const int to = amount_->value + step;
      // A step of one wraps at the ends; a longer one stops there first.
      if (to > most)
        amount_->value = amount_->value == most ? 1 : most;
      else if (to < 1)
        amount_->value = amount_->value == 1 ? most : 1;
      else
        amount_->value = to;
      ui.play("SE_SELECT");
    }
    taken = pressed("a");
    return over = taken || pressed("b");
  });
  ui.play("SE_SELECT");
  const int value = amount_->value;
  amount_.reset();
  return taken ? std::optional(value) : std::nullopt;
}

void TalkPage::paintAmount() {
  if (!amount_) return;
  box({20, 10, 10, 4});
  text(*format("x%02d", amount_->value), 21, 11);
  if (amount_->price) textRight(*format("%d", amount_->value * amount_->price), 29, 11);
}

}  // namespace gen3
