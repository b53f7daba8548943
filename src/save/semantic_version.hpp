// `SemanticVersion`: versions of mods, carts and releases: major.minor.patch, then "-" and what comes before the release, then "+" and a
// build. A leading "v" and blanks around it do not count.
#pragma once

#include <array>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "base/rooms.hpp"

namespace save {

struct SemanticVersion {
  std::array<uint64_t, 3> numbers{};
  std::vector<std::string> before;  // "beta.2" is two parts

  static std::optional<SemanticVersion> parse(std::string_view text);
  // Below, at or above 0; none when one of them is no version.
  static std::optional<int> compare(std::string_view a, std::string_view b);
};

}  // namespace save
