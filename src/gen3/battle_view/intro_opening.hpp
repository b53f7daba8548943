// How the scene of a battle opens: black bars recede from its middle, and a foreground passes: grass, a wave, a crack in the rock. Frames
// count from 1.
#pragma once

#include <optional>

#include "gen3/battle/state.hpp"

namespace gen3::opening {

constexpr int FRAMES = 154;

bool hasCurtain(const Gen3BattleState& st);  // none when a partner fights beside the player, with one exception

std::pair<int, int> win0Rows(int frame);  // the rows that are visible; the rest is black

struct Entry {
  int kind, ground;  // `kind`: 1 moves out of sight, 2 and 3 fade
};
std::optional<Entry> entryOf(const Gen3BattleState& st, std::string_view country);  // none: nothing goes by
struct EntryPlace {
  float x, y, alpha;
};
std::optional<EntryPlace> entryAt(const Entry& entry, int frame);  // none: it has gone

}  // namespace gen3::opening
