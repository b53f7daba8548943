/*
 * Makes a `Game` reachable by name: a table of operations that forward to its methods, and a list
 * of its fields.
 */
#include "gen1/session/game.hpp"

namespace gen1 {

// Just an explicit `false` skips the introduction; a missing `intro` keeps it.
constexpr Operation Game::OPERATIONS[3] = {
    {"startNewGame", [](Args a) { self<Game>(a).startNewGame({.intro = !argument(a, 1)["intro"].is(false)}); }},
    {"returnToTitle", [](Args a) { self<Game>(a).returnToTitle(); }},
    {"restartWithMods", [](Args a) { self<Game>(a).restartWithMods(); }},
};
FIELDS(Game, data, save, options, stack, speedOverride, driverSpeed, capturePath, overworld, stringBuffer, startMenuIndex,
       partyMenuSavedIndex, bagSavedMenuItem, bagListScrollOffset, blackoutFaded, linkSession, mods, modStatus, saveReport, inputSeat,
       sessionStartedAt, logicStep)

Game::Game(const core::Services& services) : core::Game(services), inputSeat(input) {}

}  // namespace gen1
