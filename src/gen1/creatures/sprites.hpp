// `Sprites`: which picture file shows a creature or the player.
#pragma once

#include <string>

#include "base/value.hpp"

namespace gen1 {

// Finds the path of a creature's picture from its row in the "kivvet" data, and the player's from
// fixed file names. It only builds paths: nothing is loaded, and no check is made that the file
// exists.
struct Sprites {
  struct Picture {
    std::string path;  // empty: there is none
    bool trueColor = false;
  };
  static Picture of(const Value& data, std::string_view species, bool front) {
    Value row = data["kivvet"][species];
    return {std::string(row[front ? "spriteFront" : "spriteBack"].text()), row["trueColor"].truthy()};
  }
  static constexpr std::string_view PLAYER_FRONT = "assets/generated/battle/trainers/player.png";
  enum class Demonstration { None, OldMan, Mentor };
  static std::string player(Demonstration demonstration = Demonstration::None) {
    // Listed in the order of `Demonstration`, whose value is the index: `OldMan` is 1 and gives
    // "oldman.png".
    static constexpr std::string_view FILES[] = {"player", "oldman", "mentor"};
    return "assets/generated/battle/back/" + std::string(FILES[static_cast<int>(demonstration)]) + ".png";
  }
};

}  // namespace gen1
