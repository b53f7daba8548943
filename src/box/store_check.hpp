// `StoreCheck`: what may stand in the warehouse's file. The first thing that is wrong is told in one sentence.
#pragma once

#include <span>

#include "base/result.hpp"
#include "base/table.hpp"

namespace box {

constexpr double MOST_CHANGES = 9007199254740991.0;  // 2^53 − 1: as far as numbers of a file count one by one

bool isWhole(const Value& value, double low, double high);
bool isText(const Value& value, size_t least, size_t most);  // in bytes
bool isName(const Value& value, size_t least, size_t most);  // without control characters
bool isList(const Value& value, size_t least, size_t most);  // keys 1 … n and no others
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
  static Result<> items(const Value& locker);                // none: an empty one
  static Result<> stage(const Value& stage, double nextId);  // of the store that it shall stand in
};

}  // namespace box
