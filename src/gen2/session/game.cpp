#include "gen2/session/game.hpp"

namespace gen2 {

constexpr Operation Game::OPERATIONS[3] = {
    {"returnToTitle", [](Args a) { return self<Game>(a).returnToTitle(), Results(); }},
    {"restartWithMods", [](Args a) { return self<Game>(a).restartWithMods(), Results(); }},
    {"writeOptions", [](Args a) { return self<Game>(a).writeOptions(), Results(); }},
};
FIELDS(Game, data, save, options, input, stack, speedOverride, driverSpeed, capturePath, phase, status, world, stringBuffer, linkSession,
       mods, modStatus, sessionStartedAt, logicStep)

Game::Game(const core::Services& services) : core::Game(services) {}

void Game::say(std::string_view text, std::function<void()> then, render::TextBoxOptions options) {
  stack->push(make<render::TextBox>(*this, text, std::move(then), std::move(options)));
}

}  // namespace gen2
