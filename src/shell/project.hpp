// The project's web addresses and keys. Change these lines in a fork.
#pragma once

#include <string_view>

namespace shell {

// Web address of the repository, whose tracker has the issue form "bug_report.yml". Empty: issues cannot be reported from the program.
constexpr std::string_view REPOSITORY = "";
// The program's application id at Discord: 19 digits. Empty: no presence.
constexpr std::string_view DISCORD_APPLICATION = "";
// The Ed25519 public key that signs updates (64 hex digits), and the https address that they are downloaded from. If either is empty, the
// program never checks for updates.
constexpr std::string_view UPDATE_KEY = "", UPDATE_FEED = "";

}  // namespace shell
