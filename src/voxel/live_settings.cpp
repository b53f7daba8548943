/*
 * Merges the menu's settings with the live level and yaw into b.settings. applySettings does the
 * merging; cycleLevel and turnCamera record their choice in b.live, so that the next merge keeps
 * it.
 */
#include "voxel/live_settings.hpp"

#include "voxel/diorama.hpp"

namespace voxel {

void applySettings(Diorama& b) {
  LiveSettings& live = b.live;
  const int menu = Settings::levelOf(b.mod);
  // A first reading also counts as a change. With the menu at 2 and a live level of 3, 3 holds
  // until the menu reads something else.
  if (std::exchange(live.menuLevel, menu) != menu) live.level.reset();
  const int level = live.level.value_or(menu);
  if (level == 0 && b.settings.level == 0 && !isActive(b)) return;  // the view is off: skip the other settings
  Settings chosen = Settings::of(b.mod);
  if (std::exchange(live.menuYaw, chosen.yaw) != chosen.yaw) live.yaw.reset();
  chosen.yaw = live.yaw.value_or(chosen.yaw);
  // Keeps the old level for now, so that setLevel sees the change and resets `announced`.
  chosen.level = b.settings.level;
  b.settings = chosen;
  if (level != b.settings.level) setLevel(b, level);
}

// Does not touch live.level, so applySettings replaces a level set only here.
int setLevel(Diorama& b, int level) {
  level = std::clamp(level, 0, int(Settings::LEVELS.size()) - 1);
  if (std::exchange(b.settings.level, level) != level) b.live.announced = false;
  if (level > 0) {
    b.health.stopped = false;
    b.health.failures = 0;
  }
  return level;
}

int cycleLevel(Diorama& b) {
  const int level = setLevel(b, (b.settings.level + 1) % int(Settings::LEVELS.size()));
  b.live.level = level;
  return level;
}

// A yaw outside the list counts as 0, so the next is 15.
void turnCamera(Diorama& b) {
  constexpr std::array<double, 5> TURNS = {0, 15, 30, -30, -15};
  const auto now = std::ranges::find(TURNS, b.settings.yaw);
  const size_t at = now == TURNS.end() ? 0 : size_t(now - TURNS.begin());
  const double next = TURNS[(at + 1) % TURNS.size()];
  b.live.yaw = b.settings.yaw = next;
  showNotice(b, next == 0 ? "CAMERA: STRAIGHT" : *format("CAMERA: %s %d", next > 0 ? "RIGHT" : "LEFT", std::abs(next)), 2);
}

}  // namespace voxel
