/*
 * Reduces the speeds that a cart allows to a subset of LEVELS and fits requested speeds to it.
 * Cycling and stepping clamp first, so they also work from a speed that is not allowed.
 */
#include "core/game_speed.hpp"

#include "base/table.hpp"
#include "core/option_values.hpp"

namespace core {

std::string GameSpeed::optionKey(std::string_view category) {
  std::string key = "speed" + std::string(category);
  if (key.size() > 5 && key[5] >= 'a' && key[5] <= 'z') key[5] = char(key[5] - 32);
  return key;
}

std::string GameSpeed::levelLabel(const Value& level) {
  double speed = readNumber(level).value_or(1);
  return speed == 1 ? "NORMAL" : numberText(speed) + "X";
}

// LEVELS is the outer loop, so the result ascends without duplicates whatever the list looks like:
// 4, 1, 7, 4 gives 1, 4.
void GameSpeed::setAllowed(const Value& levels) {
  count_ = 0;
  const Table* wanted = levels.table();
  for (int level : LEVELS)
    for (size_t i = 1; wanted && i <= wanted->length(); ++i)
      if (wanted->get(double(i)) == level) {
        allowed_[count_++] = level;
        break;
      }
  if (count_) return;
  allowed_ = LEVELS;
  count_ = LEVELS.size();
}

int GameSpeed::clamp(const Value& level) const {
  auto wanted = readNumber(level);
  if (!wanted) return allowed_[0];
  int nearest = allowed_[0];
  // Only a strictly smaller distance wins, so a tie goes to the slower speed: with all levels
  // allowed, 15 gives 10, not 20.
  for (int allowed : this->allowed())
    if (std::fabs(allowed - *wanted) < std::fabs(nearest - *wanted)) nearest = allowed;
  return nearest;
}

int GameSpeed::cycle(const Value& level, int direction) const { return cycleEntry(allowed(), clamp(level), direction); }

// Only the way down stops; a step up from the highest wraps to the lowest.
int GameSpeed::step(const Value& level, int direction) const {
  int from = clamp(level);
  return direction < 0 && from == allowed_[0] ? from : cycle(from, direction);
}

}  // namespace core
