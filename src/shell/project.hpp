// The project's web addresses and keys. A fork changes these lines.
#pragma once

#include <string_view>

namespace shell {

// Web address of the repository, whose tracker has the issue form "bug_report.yml". Without one nobody can report from inside.
constexpr std::string_view REPOSITORY = "";
// The program's id at Discord: 19 digits. Without one there is no presence.
constexpr std::string_view DISCORD_APPLICATION = "";
// Who signs new versions (64 hex digits of an Ed25519 key), and the https address below which they lie. Without both the program never
// looks for one.
constexpr std::string_view UPDATE_KEY = "", UPDATE_FEED = "";

}  // namespace shell
