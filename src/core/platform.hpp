// `Platform`: on which kind of machine we run, and what the program may do there. Asked once at the start.
#pragma once

#include <string>

#include "base/rooms.hpp"

namespace host {
struct Platform;
class System;
}  // namespace host

namespace core {

struct Platform {
  std::string os = "Unknown";
  bool nx = false, uwp = false, ps4 = false, mobile = false, console = false;
  bool hasNativePicker = false;  // the system's own file dialog, called directly
  bool canSpawnProcess = false;
  std::string romImportMode = "desktop";  // "save-directory" "native-picker": how a cartridge image gets here
  bool networkValidated = true;           // the program may replace itself with a download
  bool canFetchRemote = true;             // mods and their index
  std::string padNavigation;              // of the launcher by pad alone: "pointer" "focus", or none
  std::string inboxTransfer;              // "mtp" "ftp", or none
  bool systemQuit = false;                // the system ends programs: no Quit of our own

  static Platform detect(host::System& system, const host::Platform& offered, bool watch = false);
};

}  // namespace core
