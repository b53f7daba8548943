/*
 * Lets link rooms call specials by name, and sets the player's bag aside as a deep copy that is
 * later moved back.
 */
#include "gen3/scripts/script_link.hpp"

#include "gen3/scripts/natives.hpp"

namespace gen3 {

Space::SpecialAnswer ScriptLink::callSpecialNamed(std::string_view name) const {
  const Space::Special* found = findSpecial(space, name);
  // Calls a copy, so a handler may replace its own entry while it runs.
  return found ? Space::Special(*found)(space.vm.ctx) : Space::SpecialAnswer{};
}

void ScriptLink::savePlayerBag() const {
  if (const Ref<Gen3Session>& session = space.game.session; session && session->bag)
    session->savedPlayerBag = deepCopy(session->bag).table();
}

void ScriptLink::loadPlayerBag() const {
  const Ref<Gen3Session>& session = space.game.session;
  if (session && session->savedPlayerBag) session->bag = std::exchange(session->savedPlayerBag, nullptr);
}

}  // namespace gen3
