/*
 * Runs a dialogue's body on a fiber, so that it can stop in the middle and go on later. `start`
 * puts the dialogue on the game's list, which keeps it alive while it waits, and `resume` takes it
 * off once the fiber reports that it is through.
 */
#include "gen2/session/dialogue.hpp"

#include "render/standing_menu.hpp"

namespace gen2 {

Dialogue::Dialogue(Game& owner, std::function<void(Dialogue&)> body)
    : Conversation(owner), game(owner), fiber_([this, body = std::move(body)] { body(*this); }) {}

void Dialogue::start(Game& game, std::function<void(Dialogue&)> body) {
  auto made = std::make_shared<Dialogue>(game, std::move(body));
  game.dialogues.push_back(made);
  made->resume();
}

void Dialogue::resume() {
  // Erasing the list's entry may drop the last other reference, so this one keeps the object until
  // the method returns.
  auto alive = shared_from_this();
  if (!fiber_.resume()) std::erase(game.dialogues, alive);
}

Dialogue::Answer Dialogue::open(std::string_view screen, const Ref<Table>& options, std::initializer_list<std::string_view> callbacks) {
  auto answer = std::make_shared<Answer>();  // a screen may call back after the dialogue has ended
  Conversation::screen([&](const Value& done) {
    for (std::string_view name : callbacks)
      options->set(name, function([answer, done, name = std::string(name)](Args a) {
                     // The first callback wins: a later one finds the event set and does not call
                     // `done` again.
                     if (!answer->event.empty()) return Results();
                     *answer = {name, argument(a, 0), argument(a, 1)};
                     return done.function()->call(Args());
                   }));
    return game.screens.push(game, screen, options);
  });
  return *answer;
}

int Dialogue::choose(const std::vector<std::string>& rows) { return rows.empty() ? 0 : render::StandingMenu(*this, rows, {}).ask(); }

void Dialogue::say(std::string_view text, std::string_view sound) {
  if (!sound.empty()) nextBox.arm(sound);
  Conversation::say(text);
}

}  // namespace gen2
