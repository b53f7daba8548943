/*
 * Works out from the frame number alone where the curtain and the passing foreground are, so
 * nothing is kept between calls and frames can be asked for in any order. `entryOf` picks the
 * foreground from terrain and landscape, and `entryAt` then places it until it answers none.
 */
#include "gen3/battle_view/intro_opening.hpp"

#include "gen3/battle/policies.hpp"
#include "gen3/battle/terrain.hpp"
#include "gen3/video/handheld.hpp"

namespace gen3::opening {

bool hasCurtain(const Gen3BattleState& st) {
  constexpr int CHAMPION = 3075;
  return !st.partner || st.partner->trainerId == CHAMPION;
}

// Frame 1 gives {80, 81}. The edge moves one row a frame up to frame 33 (top 48), then four: 44 at
// frame 34, and {0, 161} from frame 45 on.
std::pair<int, int> win0Rows(int frame) {
  constexpr int MIDDLE = 80, SLOW = 33;
  if (frame < 1) return {MIDDLE, MIDDLE};
  const int top = std::max(0, frame <= SLOW ? MIDDLE + 1 - frame : 48 - 4 * (frame - SLOW));
  return {top, 161 - top};
}

std::optional<Entry> entryOf(const Gen3BattleState& st, std::string_view country) {
  static constexpr int KINDS[] = {1, 1, 2, 2, 2, 1, 1, 1, 3, 3};
  if (st.link || !hasCurtain(st)) return {};
  const int ground = st.terrain.value_or(Terrain::PLAIN);
  if (country == "frontier") return Entry{3, ground};
  const bool titans = country == "land_titan" || country == "sea_titan";
  if (titans && st.env->profile.gameId != "garrith") return Entry{2, Terrain::UNDERWATER};
  return Entry{ground >= 0 && ground < int(std::size(KINDS)) ? KINDS[ground] : 3, ground};
}

// Replays the swing from its start, because the step depends on the angle reached: 45 steps of 4
// and 30 of 6 make a cycle of 75 frames.
static int bobbing(int frame) {
  int angle = 0, y = 0;
  while (frame-- > 0) {
    y = handheld::cdiv(handheld::Sin2(angle + 90), 512) - 8;
    angle += angle < 180 ? 4 : 6;
    if (angle >= 360) angle = 0;
  }
  return y;
}

std::optional<EntryPlace> entryAt(const Entry& entry, int frame) {
  constexpr int PASSES = 66;
  if (frame >= FRAMES) return {};
  const int after = std::max(frame - PASSES, 0);
  // Takes off a sixteenth per `step` frames, rounded up: `fading(16, 4)` is 1 at frame 66, 15/16
  // at 67 and 0 from 130 on.
  auto fading = [after](int from, int step) { return float(std::max(from - (after + step - 1) / step, 0)) / 16; };
  switch (entry.kind) {
    case 1:
      return EntryPlace{float(6 * frame), float(entry.ground == Terrain::LONG_GRASS ? -std::min(2 * after, 80) : -std::min(after, 56)), 1};
    case 2:
      return EntryPlace{float((entry.ground == Terrain::UNDERWATER ? 6 : 8) * frame),
                        float(entry.ground == Terrain::WATER ? bobbing(frame) : 0), fading(16, 4)};
    default:
      return EntryPlace{float(8 * frame), 0, fading(8, 6)};
  }
}

}  // namespace gen3::opening
