/*
 * Chooses and probes the curl tool, starts further copies of the program and restarts it. The
 * constructor settles curl's path and whether processes can be spawned; haveCurl and
 * spawnSelfDetached give up early where they cannot. The destructor shares a lease with running
 * transfers, so that it can wait for them.
 */
#include "core/host_shell.hpp"

#include "core/host_shell_windows.hpp"
#include "core/platform.hpp"
#include "host/clock.hpp"
#include "host/events.hpp"
#include "host/files.hpp"
#include "host/platform.hpp"
#include "host/system.hpp"

namespace core {

// The first bundled copy that exists wins; otherwise the default Tool leaves the search for curl
// to the system.
static HostShell::Tool findCurl(host::System& system) {
  std::vector<std::string> bundled;
  if (system.env("FLATPAK_ID")) bundled.push_back("/app/bin/curl");
  if (std::string package = system.env("APPDIR").value_or(""); !package.empty())
    for (const char* place : {"/usr/bin/curl", "/bin/curl"}) bundled.push_back(package + place);
  for (std::string& path : bundled)
    if (host::NativeFiles::info(path)) return {std::move(path), true};
  return {};
}

HostShell::HostShell(Links links)
    : links_(std::move(links)),
      curl_(findCurl(links_.system)),
      canSpawn_(Platform::detect(links_.system, links_.platform).canSpawnProcess) {}

HostShell::~HostShell() {
  // The flag goes up before the lock is requested, so whoever takes the lease afterwards can see
  // that it is over. The exclusive lock then waits for all who still hold it shared.
  lease_->over = true;
  std::unique_lock last(lease_->used);
}

const host::WindowsCalls& HostShell::windows() const { return links_.platform.windows; }

bool HostShell::haveCurl() {
  // Callers on other threads wait here for the first one's probe. A failure is kept as well: curl
  // is not tried again during this object's life.
  std::call_once(probed_, [this] {
    if (!canSpawn_) return;
    auto ran = runTool(links_.platform.windows, {curl_.path, "--version"}, {.env = host::cleanEnvironment(curl_.bundled), .timeLimit = 10});
    haveCurl_ = ran && ran->output.find("curl") != std::string::npos;
  });
  return haveCurl_;
}

void HostShell::releasePointerGrab() {
  if (!links_.events) return;
  host::Events& events = *links_.events;
  double deadline = links_.clock.now() + 1;
  // Button states change only as events are pumped; the deadline ends the wait after about a
  // second if a button stays down.
  while ((events.isMouseDown(1) || events.isMouseDown(2) || events.isMouseDown(3)) && links_.clock.now() <= deadline) {
    events.pump();
    links_.clock.sleep(0.005);
  }
}

bool HostShell::hideHostConsole() {
  return links_.system.env("VASTREL_CONSOLE") != "1" && links_.platform.windows.hideConsole && links_.platform.windows.hideConsole();
}

bool HostShell::spawnSelfDetached(const std::vector<std::string>& arguments) {
  if (!canSpawn_) return false;
  // Inside an AppImage the running executable lies in a mount that goes away with this process, so
  // the image file itself is started.
  std::vector<std::string> line{links_.system.env("APPIMAGE").value_or(links_.files.executable())};
  if (line[0].empty()) return false;
  line.insert(line.end(), arguments.begin(), arguments.end());
  return startProgram(links_.platform.windows, line, {.env = host::cleanEnvironment()}).has_value();
}

void HostShell::restart() {
  restarting = true;
  std::string os = links_.system.os();
  if (os == "Linux") {  // a new process has nothing of this one left in it
    std::vector<std::string> line{links_.system.env("APPIMAGE").value_or(links_.files.executable())};
    line.insert(line.end(), links_.arguments.begin(), links_.arguments.end());
    host::RunOptions options;
    if (links_.system.env("APPIMAGE")) options.env.emplace_back("LD_LIBRARY_PATH", std::nullopt);
    (void)host::replaceSelf(line, options);  // returns only when it could not
  }
  bool respawned = os == "Windows" && links_.files.packaged() && startProgram(links_.platform.windows, {links_.files.executable()}, {});
  // An empty value makes the quit event a plain end, for iOS and for Windows once the new process
  // runs. Otherwise, also after a failed replacement on Linux, "restart" asks the main loop to
  // start over.
  Value how = os == "iOS" || respawned ? Value() : Value("restart");
  if (links_.events) links_.events->post(host::Event::quit(how));
}

}  // namespace core
