// The letters of generation 3: generation 1's, cut to their width and with a shadow.
#pragma once

#include <string_view>

#include "practice/cartridge.hpp"

namespace practice::gen3 {

int widthOf(
    std::string_view text);  // in pixels; a slot such as {PLAYER} counts as wide as it can get. Throws for a letter that does not exist.
void printSmall(Picture& to, int middle, int y, std::string_view text, uint8_t tone);  // seven pixels high
void printTiny(Picture& to, int middle, int y, std::string_view text, uint8_t tone);   // five pixels high; only letters of labels
void writeLetters(Cartridge& cartridge);

}  // namespace practice::gen3
