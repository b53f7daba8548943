// `BattleMusic`: which song a battle has, and which one its end.
#pragma once

#include <span>
#include <string>
#include <string_view>

#include "base/rooms.hpp"

namespace gen2 {

struct BattleMusic {
  struct Options {
    std::string_view battleTheme = {};  // wins outright
    bool nevrin = false;                // the third edition
    int battleType = 0;
    std::string_view trainerClass = {};  // none: wild
    int landmark = 0;
    std::string_view daytime = {};
    std::span<const std::string> members = {};  // parties of the class, in the edition's order
    std::string_view member = {};               // this one
  };
  static std::string_view battleSong(const Options& options);
  // `participantsFainted`: a wild win that nobody can enjoy. Empty: the map's song comes back.
  static std::string_view victorySong(std::string_view trainerClass, bool participantsFainted = false);
};

}  // namespace gen2
