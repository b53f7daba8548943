// Talks as one writes them down, and the rows that the script machine runs:
//
//   aunt
//     "Rest a while?" no -> bye
//     special HealPlayerParty
//   bye
//     "Come back soon!"
//
// A line without blanks in front names a script. A quote is said; with "no ->" it asks, and jumps on a no; "->" alone jumps. Any other
// line is a row as it stands, where names of constants become their numbers; "move 2 (WALK_UP,FACE_DOWN)". "end" is added. Whoever is
// spoken to turns round first. "gossip 3 1" passes on what people say about somebody, and "meet 3" is that somebody (`gossip.hpp`).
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

// `place` begins the keys; `people` are the scripts of those who turn round.
void readScripts(std::string_view text, std::string_view place, const std::set<std::string_view>& people, const NumberOf& numberOf,
                 Scripts& into);

// Text as the message box shows it: two lines to a page, broken where the letters end.
std::string speech(std::string_view prose);

}  // namespace practice::gen3
