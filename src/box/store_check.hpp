// `StoreCheck`: validates the warehouse's file. The error describes the first fault found.
#pragma once

#include <span>

#include "base/result.hpp"
#include "base/table.hpp"

namespace box {

constexpr double MAX_EXACT_INTEGER = 9007199254740991.0;  // 2^53 − 1: up to here the file's numbers are exact integers

bool isWhole(const Value& value, double low, double high);
bool isText(const Value& value, size_t least, size_t most);  // limits in bytes
bool isName(const Value& value, size_t least, size_t most);  // no control characters
bool isList(const Value& value, size_t least, size_t most);  // a table with exactly the keys 1 … n
bool isOneOf(const Value& value, std::span<const std::string_view> words);

struct StoreCheck {
  static constexpr std::string_view THEMES[] = {"Launcher", "Forest", "Sky", "Brick", "Sunset", "Ocean", "Showcase"};
  static constexpr std::string_view TRACKS[] = {"Silent", "Gentle", "Bright", "Waltz", "March", "Dream", "Waves", "Night", "Playful"};
  static constexpr std::string_view BACKGROUNDS[] = {"Forest",   "Sky",    "Brick",    "Sunset", "Ocean",
                                                     "Midnight", "Meadow", "Lavender", "Sand",   "Snow"};
  static constexpr std::string_view PATTERNS[] = {"Plain",    "Checks", "Dots",  "Stripes", "Crosses",
                                                  "Diamonds", "Bricks", "Waves", "Stars",   "Grid"};
  static constexpr std::string_view PIECES[] = {"Platform", "Block", "Steps", "Pillar", "Arch", "Tree", "Flowers", "Rock", "Fence"};

  static Result<> state(const Value& state);
  static Result<> items(const Value& locker);                // none counts as empty
  static Result<> stage(const Value& stage, double nextId);  // `nextId`: of the warehouse that contains it
};

}  // namespace box
