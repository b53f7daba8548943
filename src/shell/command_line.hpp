// `CommandLine`: the command line's options, with the texts of `--help`.
#pragma once

#include <optional>
#include <string>
#include <vector>

namespace shell {

struct CommandLine {
  static bool asksForHelp(const std::vector<std::string>& arguments);
  static std::string help();
  static std::optional<std::string> unknown(const std::vector<std::string>& arguments);  // the first unknown option
  // The first value that means nothing, with those that are possible, as a message.
  static std::optional<std::string> badValue(const std::vector<std::string>& arguments);
};

}  // namespace shell
