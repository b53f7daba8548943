// Specials: functions that scripts call by the cartridge's names. They are handlers in `Space::specials`, or screens that open and return
// an answer.
#pragma once

#include "gen3/scripts/commands.hpp"

namespace gen3 {

// `special` is a number or name; the answer is stored in `var`. An unknown special answers 0, and the script goes on.
void runSpecial(const Call& call, const Value& special, int var);
const Space::Special* findSpecial(Space& space, std::string_view name);
void addOwnSpecials(Space& space);
void addTelevision(Space& space);

// Makes the script wait until the screen has answered or was removed.
void openScreen(Game& game, ScriptContext& run, std::string_view id, const Ref<Table>& options, std::function<void(const Value&)> answer);

}  // namespace gen3
