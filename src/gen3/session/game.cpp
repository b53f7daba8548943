/*
 * Builds the shared state of a running game and wires its parts together. `easyChat`, `flags` and
 * `sem` keep references to members declared before them in the class, so that order must stay.
 */
#include "gen3/session/game.hpp"

#include "import/importer.hpp"

namespace gen3 {

FIELDS(Game, data, save, options, input, stack, speedOverride, driverSpeed, capturePath, phase, status, session, player, linkSession,
       sessionStartedAt, logicStep)

// Practice cartridges have made-up numbers, which must not get into the saves of a real one.
static bool isPractice(const core::Services& services, import::Importer* importer) {
  // No importer or no cache information also counts as practice, so numbers are taken as real only
  // when a revision proves it.
  auto info = importer ? importer->cacheInfo(services.versions.get()) : std::nullopt;
  return !info || info->revision.starts_with("Practice");
}

Game::Game(const core::Services& lent, import::Importer* importer)
    : core::Game(lent),
      importer(importer),
      cache(services, importer ? &importer->cache() : nullptr),
      constants(importer ? &importer->manifests() : nullptr, isPractice(services, importer)),
      texts(strings),
      easyChat(cache, strings),
      player(make<PlayerState>()),
      flags(constants),
      sem(constants, flags) {}

Game::~Game() = default;

// Looks through the whole stack, so a screen covered by another one counts too.
bool Game::shows(std::string_view screen) const {
  return std::ranges::any_of(stack->states, [&](const auto& state) { return state->screenId == screen; });
}

}  // namespace gen3
