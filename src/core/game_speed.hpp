// `GameSpeed`: how many logic steps a frame runs, and which speeds a cart allows.
#pragma once

#include <array>
#include <span>
#include <string>

#include "base/value.hpp"

namespace core {

class GameSpeed {
 public:
  static constexpr std::array<int, 11> LEVELS = {1, 2, 3, 4, 10, 20, 30, 50, 75, 100, 200};
  static constexpr int DEFAULT = 1;
  static constexpr std::array<std::string_view, 3> CATEGORIES = {"overworld", "battle", "menu"};
  static std::string optionKey(std::string_view category);  // "speedOverworld" …
  static std::string levelLabel(const Value& level);

  // The speeds that a cart allows. Without a list, or with no valid entry in it, all are.
  void setAllowed(const Value& levels);
  std::span<const int> allowed() const { return {allowed_.data(), count_}; }
  bool isLocked() const { return count_ == 1; }

  int clamp(const Value& level) const;                     // the nearest allowed one
  int cycle(const Value& level, int direction = 1) const;  // wraps at both ends
  int step(const Value& level, int direction = 1) const;   // stays at the lowest

 private:
  std::array<int, LEVELS.size()> allowed_ = LEVELS;
  size_t count_ = LEVELS.size();
};

}  // namespace core
