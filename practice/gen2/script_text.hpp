// The text form of map scripts:
//
//   aunt
//     face_player
//     "Rest a while?" no -> bye
//     heal_party
//   bye
//     "Come back soon!"
//
// What stands at the margin begins a script. A quotation is shown, with "no ->" behind it asked. "-> x" goes on at x; "yes -> x" and
// "no -> x" do so by the last result. Every other line is a row as it stands: its command and operands, "[left,up]" for a list. Scripts of
// one text know each other by name, those of others by theirs and a point: "centre.nurse".
#pragma once

#include <functional>
#include <string_view>

#include "base/table.hpp"
#include "practice/cartridge.hpp"

namespace practice::gen2 {

// Adds the scripts of a text to `scripts`, as "<place>.<name>". `operand` may replace a word ("@…") by a value of its own.
void addScripts(Table& scripts, std::string_view place, std::string_view text,
                const std::function<Value(std::string_view word)>& operand = {});

}  // namespace practice::gen2
