/*
 * Ties the names of three operations to methods of `Game`, each found through the call's
 * arguments, and names the fields that go with the type. A message is a text box pushed on the
 * state stack, over what is already there.
 */
#include "gen2/session/game.hpp"

namespace gen2 {

constexpr Operation Game::OPERATIONS[3] = {
    {"returnToTitle", [](Args a) { self<Game>(a).returnToTitle(); }},
    {"restartWithMods", [](Args a) { self<Game>(a).restartWithMods(); }},
    {"writeOptions", [](Args a) { self<Game>(a).writeOptions(); }},
};
FIELDS(Game, data, save, options, input, stack, speedOverride, driverSpeed, capturePath, phase, status, world, stringBuffer, linkSession,
       mods, modStatus, sessionStartedAt, logicStep)

Game::Game(const core::Services& services) : core::Game(services) {}

void Game::say(std::string_view text, std::function<void()> then, render::TextBoxOptions options) {
  stack->push(make<render::TextBox>(*this, text, std::move(then), std::move(options)));
}

}  // namespace gen2
