// `Natives`: what scripts call by the cartridge's own names: rules that rooms lend to `Space::specials`, and pages that open and answer.
#pragma once

#include "gen3/scripts/commands.hpp"

namespace gen3 {

// By number or name. The answer goes to `var`. What nobody built answers 0, and the script goes on.
void runSpecial(const Call& call, const Value& special, int var);
const Space::Special* findSpecial(Space& space, std::string_view name);
void addOwnSpecials(Space& space);
void addTelevision(Space& space);

// Holds the run until the page has answered, or was taken away.
void openScreen(Game& game, ScriptContext& run, std::string_view id, const Ref<Table>& options, std::function<void(const Value&)> answer);

}  // namespace gen3
