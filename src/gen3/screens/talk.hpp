// `Talk`: a chain of texts, questions and screens, written from top to bottom. It checks in every step whether it may go on, so no callback
// can reach one that has ended.
#pragma once

#include "base/fiber.hpp"
#include "gen3/screens/screen.hpp"

namespace gen3 {

class Talk {
 public:
  Talk(Game& game, std::function<void(Talk&)> body) : game(game), fiber_([this, body = std::move(body)] { body(*this); }) {}

  bool step() { return fiber_.resume(); }  // once a logic step; false: it is over

  void until(FunctionRef<bool()> met) {
    while (!met()) Fiber::pause();
  }
  void pause(int steps) {
    until([&] { return steps-- <= 0; });
  }
  void say(std::string_view text);
  void refuse(std::string_view why);  // the bump sound, and a line with the reason
  int choose(std::string_view question, std::vector<std::string> rows,
             const ChoicePlace& place = {});  // → the row from 0, or `Choice::CANCEL`
  // For pages: the question appears at once instead of being typed, and the cursor may begin further down.
  int menu(std::string_view question, std::vector<std::string> rows, const ChoicePlace& place = {}, int start = 0);
  bool ask(std::string_view question) { return choose(question, {game.strings("YES"), game.strings("NO")}) == 0; }
  // Opens a screen and waits for it → what it passes to `callback`; none: there is no such screen, or it was left without an answer.
  Value open(std::string_view screen, const Ref<Table>& options, std::string_view callback = "onDone");
  void fade(Fade::Mode mode);

  Game& game;

 private:
  int answer(int question, std::vector<std::string> rows, const ChoicePlace& place, int start);

  Fiber fiber_;  // the last member: code on its stack may use all others until it has gone
};

}  // namespace gen3
