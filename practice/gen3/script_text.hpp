// The text form of scripts, and the rows that the script machine runs:
//
//   aunt
//     "Rest a while?" no -> bye
//     special HealPlayerParty
//   bye
//     "Come back soon!"
//
// A line without blanks in front names a script. A quote is said; with "no ->" it asks, and jumps on a no; "->" alone jumps. Any other line
// is a row as it stands, where names of constants become their numbers; "move 2 (WALK_UP,FACE_DOWN)". "end" is added. People who are spoken
// to turn to the player first. "gossip 3 1" tells gossip about person 3, and "meet 3" marks that person as met (`gossip.hpp`).
#pragma once

#include <functional>
#include <set>
#include <string>
#include <string_view>

#include "base/table.hpp"

namespace practice::gen3 {

struct Scripts {
  base::Ref<base::Table> rows = base::table(), texts = base::table(), labels = base::table(), movements = base::table(),
                         choices = base::table();
};

using NumberOf = std::function<base::Value(std::string_view name)>;  // of a constant; none for an ordinary word

// `place` begins the keys; `people` are the scripts that begin with turning to the player.
void readScripts(std::string_view text, std::string_view place, const std::set<std::string_view>& people, const NumberOf& numberOf,
                 Scripts& into);

// Text as the message box shows it: two lines to a page, broken where the letters end.
std::string speech(std::string_view prose);

}  // namespace practice::gen3
