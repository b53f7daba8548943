// The desk above the healing centres, and the union room behind it, whose map is built when the player first goes in. What happens there
// belongs to online play: the screen "UnionRoom", if there is one.
#pragma once

#include "gen2/scripts/script_run.hpp"

namespace gen2 {

constexpr std::string_view UNION_ROOM = "UNION_ROOM";

void unionDesk(ScriptRun& s, Args operands);
void unionLeave(ScriptRun& s, Args operands);
void unionTalk(ScriptRun& s, Args operands);  // to a person or to the board

void leaveUnionRoom(Table& save);  // a game that was saved there continues at the desk

}  // namespace gen2
