// `Dialogue`: a chain of boxes and screens, written as code that reads from top to bottom. Each call waits until its box or screen is done.
#pragma once

#include "base/fiber.hpp"
#include "gen2/session/game.hpp"
#include "render/conversation.hpp"

namespace gen2 {

class Dialogue final : public render::Conversation {
 public:
  // Runs until it has to wait, and goes on by itself. It ends with the screens it waits for.
  static void start(Game& game, std::function<void(Dialogue&)> body);

  Game& game;

  struct Answer {
    std::string event;  // the name of the callback that was called
    Value first, second;
  };
  // Opens a screen and waits for one of its callbacks. The screen stays on the stack until `close`. No event: there is no such screen, or a
  // mod has closed it without an answer.
  Answer open(std::string_view screen, const Ref<Table>& options, std::initializer_list<std::string_view> callbacks);
  void close() { game.stack->pop(); }
  void say(std::string_view text, std::string_view sound = {});  // a finished text; the sound comes with the last page
  int choose(const std::vector<std::string>& rows);              // from 1; 0: B
  bool ask(std::string_view question) { return Conversation::ask(question); }

  Dialogue(Game& game, std::function<void(Dialogue&)> body);

 private:
  void resume() override;
  std::string line(std::string_view text) const override { return std::string(text); }

  Fiber fiber_;  // the last member, so destroyed first: its stack may still use all the others
};

}  // namespace gen2
