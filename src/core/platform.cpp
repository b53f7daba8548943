/*
 * Derives what the program may do from the system's name and from what the host offers.
 */
#include "core/platform.hpp"

#include "host/platform.hpp"
#include "host/system.hpp"

namespace core {

Platform Platform::detect(host::System& system, const host::Platform& offered, bool watch) {
  Platform p;
  // Without a name, "Unknown" stays and matches no test below: neither console nor mobile, and no
  // spawning of processes.
  if (std::string name = system.os(); !name.empty()) p.os = name;
  p.nx = p.os == "NX";
  p.uwp = p.os == "UWP";
  p.ps4 = p.os == "PS4";
  p.mobile = p.os == "Android" || p.os == "iOS";
  p.console = p.nx || p.uwp || p.ps4;
  p.hasNativePicker = bool(offered.pickFile);
  p.canSpawnProcess = p.os == "OS X" || p.os == "Windows" || p.os == "Linux";
  // The first test wins: NX and PS4 use the save directory even if a picker is offered.
  p.romImportMode = p.nx || p.ps4 ? "save-directory" : p.hasNativePicker ? "native-picker" : "desktop";
  p.networkValidated = !p.console && !watch;
  p.canFetchRemote = !p.console || offered.network.download;
  p.padNavigation = p.nx ? "pointer" : p.uwp || p.ps4 ? "focus" : "";
  p.inboxTransfer = p.nx ? "mtp" : p.ps4 ? "ftp" : "";
  p.systemQuit = p.os == "iOS" || p.ps4;
  return p;
}

}  // namespace core
