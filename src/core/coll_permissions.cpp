/*
 * Answers what a collision code allows from a table of 256 entries, built at compile time from
 * ranges of codes.
 */
#include "core/coll_permissions.hpp"

#include <array>

namespace core {

namespace {

struct Range {
  int first, last;
};
constexpr Range WALLS[] = {{0x07, 0x07}, {0x0F, 0x0F}, {0x12, 0x12}, {0x15, 0x15}, {0x1A, 0x1A}, {0x1D, 0x1D}, {0x27, 0x27},
                           {0x2F, 0x2F}, {0x62, 0x62}, {0x6A, 0x6A}, {0x80, 0x84}, {0x88, 0x8C}, {0x90, 0x9F}, {0xFF, 0xFF}};
constexpr Range WATERS[] = {{0x20, 0x22}, {0x24, 0x26}, {0x28, 0x2A}, {0x2C, 0x2E}, {0x30, 0x3F}, {0xC0, 0xCF}};

constexpr auto TABLE = [] {
  // Zero is `LAND`, so a code in neither list can be walked on.
  std::array<CollPermissions::Permission, 256> table{};
  for (const Range& range : WALLS)
    for (int code = range.first; code <= range.last; ++code) table[size_t(code)] = CollPermissions::WALL;
  for (const Range& range : WATERS)
    for (int code = range.first; code <= range.last; ++code) table[size_t(code)] = CollPermissions::WATER;
  return table;
}();

}  // namespace

// A missing code blocks. Higher bits are dropped: 0x130 reads entry 0x30, which is water.
CollPermissions::Permission CollPermissions::of(int code) { return code < 0 ? WALL : TABLE[size_t(code & 0xFF)]; }

// The low three bits pick the entry: 0xA4 gives "right down" and so matches both "right" and
// "down". It does not check the family; the caller must.
bool CollPermissions::points(int code, std::string_view direction) {
  constexpr std::string_view WAYS[] = {"right", "left", "up", "down", "right down", "left down", "right up", "left up"};
  return code >= 0 && WAYS[code & 7].find(direction) != std::string_view::npos;
}

}  // namespace core
