#include "gen3/screens/talk.hpp"

namespace gen3 {

void Talk::say(std::string_view text) {
  const int number = game.messageBox->show(text);
  until([&] { return game.messageBox->number() != number; });
}

int Talk::choose(std::string_view question, std::vector<std::string> rows, const ChoicePlace& place) {
  const int number = game.messageBox->showStay(question);
  until([&] { return game.messageBox->isWaiting(); });
  auto answer = std::make_shared<std::optional<int>>();
  game.choice->multi(
      std::move(rows), 0, [answer](int row) { *answer = row; }, place);
  until([&] { return answer->has_value() || !game.choice->active(); });
  if (game.messageBox->number() == number) game.messageBox->close();
  return answer->value_or(Choice::CANCEL);
}

Value Talk::open(std::string_view screen, const Ref<Table>& options, std::string_view callback) {
  auto answer = std::make_shared<std::optional<Value>>();
  options->set(callback, function([answer](Args a) {
                 *answer = argument(a, 0);
                 return Results();
               }));
  const Weak<core::ScreenState> opened(game.screens.push(game, screen, options));
  until([&] { return answer->has_value() || !opened; });
  return answer->value_or(Value());
}

void Talk::fade(Fade::Mode mode) {
  game.fade->clear();
  game.fade->begin(mode);
  until([&] { return !game.fade->isActive(); });
}

}  // namespace gen3
