// `BattleMusic`: the songs of a battle and of its end.
#pragma once

#include <span>
#include <string>
#include <string_view>

#include "base/rooms.hpp"

namespace gen2 {

struct BattleMusic {
  struct Options {
    std::string_view battleTheme = {};  // overrides everything else
    bool nevrin = false;                // the third edition
    int battleType = 0;
    std::string_view trainerClass = {};  // none: wild
    int landmark = 0;
    std::string_view daytime = {};
    std::span<const std::string> members = {};  // the ids of the class's parties, in the edition's order
    std::string_view member = {};               // the party of this battle
  };
  static std::string_view battleSong(const Options& options);
  // `participantsFainted`: a wild battle was won, but all who fought have fainted. Empty: the map's song comes back.
  static std::string_view victorySong(std::string_view trainerClass, bool participantsFainted = false);
};

}  // namespace gen2
