/*
 * Runs the single links of a talk: a method starts a text, a list, a screen or a fade, and until()
 * then pauses the fiber step by step until that has ended. So they have to be called from within
 * the body of the Talk. choose() and menu() differ in how the question appears and share answer()
 * for the rest.
 */
#include "gen3/screens/talk.hpp"

namespace gen3 {

void Talk::say(std::string_view text) {
  const int number = game.messageBox->show(text);
  until([&] { return game.messageBox->number() != number; });
}

void Talk::refuse(std::string_view why) {
  game.ui->play("SE_WALL_HIT");
  say(why);
}

int Talk::choose(std::string_view question, std::vector<std::string> rows, const ChoicePlace& place) {
  return answer(game.messageBox->showStay(question), std::move(rows), place, 0);
}

int Talk::menu(std::string_view question, std::vector<std::string> rows, const ChoicePlace& place, int start) {
  return answer(game.messageBox->showStay(question, 0), std::move(rows), place, start);
}

int Talk::answer(int number, std::vector<std::string> rows, const ChoicePlace& place, int start) {
  until([&] { return game.messageBox->isWaiting(); });
  // Where there is room, the rows leave the question in sight.
  const int high = 2 * (place.rows ? std::min(place.rows, int(rows.size())) : int(rows.size())) + 2, room = Gen3Chrome::TALK.y;
  ChoicePlace where = place;
  // Moves the list up just enough: with a room of 14, 3 rows are 8 high and top is at most 6.
  if (high <= room) where.top = std::min(place.top, room - high);
  // Shared with the callback, which may outlive this call.
  auto answer = std::make_shared<std::optional<int>>();
  game.choice->multi(
      std::move(rows), start, [answer](int row) { *answer = row; }, where);
  until([&] { return answer->has_value() || !game.choice->active(); });
  // Another text may have taken the box meanwhile; that one stays.
  if (game.messageBox->number() == number) game.messageBox->close();
  return answer->value_or(Choice::CANCEL);
}

Value Talk::open(std::string_view screen, const Ref<Table>& options, std::string_view callback) {
  auto answer = std::make_shared<std::optional<Value>>();
  options->set(callback, function([answer](Args a) {
                 *answer = argument(a, 0);
                 return Results();
               }));
  // Held weakly, so that a screen that goes away without an answer ends the wait.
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
