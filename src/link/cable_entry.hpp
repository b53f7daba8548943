// `CableEntry`: the way from a desk of the cable club to other players, while nothing is connected yet: a group of one's own, or one to
// join.
#pragma once

#include "link/client.hpp"
#include "link/link_battle.hpp"

namespace links {

namespace link_type {  // by which two machines know that they want the same
enum {
  TRADE = 0x1133,
  BATTLE = 0x2211,
  SINGLE_BATTLE = 0x2233,
  DOUBLE_BATTLE = 0x2244,
  MULTI_BATTLE = 0x2255,
  BATTLE_TOWER_50 = 0x2266,
  BATTLE_TOWER_OPEN = 0x2277,
  RECORD_MIX = 0x3311,
  BERRY_BLENDER = 0x4411,
  MYSTERY_EVENT = 0x5501,
  CONTEST = 0x6601,
  CONTEST_OTHER = 0x6602
};
}

std::string_view classOf(int linkType);  // what the relay calls it, "contest" for both of those; empty: it has no name

}  // namespace links
