/*
 * Takes the program from its arguments to its exit status. Help and the relay are answered without
 * a window; otherwise the host, the machine and the shell are created in this order, and RunLoop
 * runs frames until one returns an outcome. The signal handler only sets stopSignal, which the
 * relay, the main loop and the crash screen all poll. An exception from the shell or the loop ends
 * in reportCrash, which tells the driver, the crash screen or the system's message box, whichever
 * can be reached.
 */
#include "shell/program.hpp"

#include <csignal>
#include <cstdlib>
#include <iostream>

#include "base/guard.hpp"
#include "base/logger.hpp"
#include "host/process.hpp"
#include "link/relay_program.hpp"
#include "shell/command_line.hpp"
#include "shell/crash_screen.hpp"
#include "shell/throw_trace.hpp"
#include "shell/updater.hpp"

namespace shell {

// Ctrl+C and the end of the session end the whole program, not only the game. A second Ctrl+C kills it at once.
static volatile std::sig_atomic_t stopSignal = 0;
// Stores a number and nothing else, as hardly anything more is allowed within a signal handler.
// The loops notice it at their next round.
static void onStopSignal(int signal) {
  stopSignal = signal;
  std::signal(signal, SIG_DFL);
}

// Lists id and version of each loaded mod, such as "maps 1.2, music 0.9". Empty if the game has no
// such table.
static std::string loadedMods(const Value& game) {
  Value loaded = game["modStatus"]["loaded"];
  std::string text;
  if (loaded.isTable())
    for (const auto& [place, mod] : *loaded.table()) text += (text.empty() ? "" : ", ") + toText(mod["id"]) + " " + toText(mod["version"]);
  return text;
}

// Shows the crash screen until the player closes it.
static void showCrash(host::Host& host, Report report, EmergencyQuit& emergency) {
  // Without graphics this returns at once, which the caller treats like a screen that was shown
  // and closed.
  if (!host.graphics()) return;
  host::Clock& clock = host::systemClock();
  CrashScreen screen(*host.graphics(), host::system(), std::move(report));
  while (!stopSignal) {
    host.events().pump();
    while (auto event = host.events().poll())
      if (screen.handle(*event, host.events())) return;
    // The main loop no longer runs here, so the emergency quit must be checked from this loop. The
    // step is the fixed 0.016 seconds that the loop sleeps, not a measured time.
    emergency.check(0.016);
    auto [width, height] = host.window()->size();
    screen.fit(float(width), float(height));
    screen.draw();
    host.graphics()->present();
    clock.sleep(0.016);
  }
}

static bool hasPlayer(const Start& start) { return !start.driven && start.host.display == host::HostOptions::Display::Window; }

// In the system's own box, which needs nothing of ours.
static Outcome tellPlainly(const std::string& text) {
  std::cerr << text << std::endl;
  host::showMessage("Tarnwick", text);
  return {1};
}

static Outcome reportCrash(Machine& machine, const Shell& shell, EmergencyQuit& emergency, const std::string& message, std::string trace) {
  // A script error brings its own trace. For other exceptions it is fetched here, before the work
  // below can throw and catch exceptions of its own.
  if (trace.empty()) trace = lastThrowTrace();
  // A driver reads the error from the standard output and gets status 3; no screen may wait for a
  // key press that never comes.
  if (machine.env("VASTREL_DRIVER")) {
    std::cout << "script error: " << message << "\n" << trace << std::endl;
    return {3};
  }
  // A minimal report is made first, so that tellPlainly still has something to say if building the
  // full one fails.
  Report report{message, Diagnostics::hintFor(message, ""), trace, ""};
  auto shown = guard([&] {  // what ended the program may end this, too: no memory, no drawing
    Logger::error("%s", message);
    Diagnostics::Moment moment{machine.version.engine, std::string(machine.versions.get()), machine.saves.getCart(),
                               loadedMods(shell.game())};
    report = Diagnostics::report(machine.userFolder, machine.system, machine.clock.wall(), moment, message, trace);
    showCrash(machine.host, report, emergency);
  });
  // The message box appears only if the crash screen failed and somebody is there to close it. The
  // status is 1 in each of these cases.
  return shown || !hasPlayer(machine.start) ? Outcome{1} : tellPlainly(report.summary());
}

// The order of the steps matters: whatever can finish without a window comes first, and signals
// are caught before the first loop that polls stopSignal.
Outcome runProgram(const std::string& program, const std::vector<std::string>& arguments) {
  if (CommandLine::asksForHelp(arguments)) {
    std::cout << CommandLine::help();
    return {};
  }
  if (auto unknown = CommandLine::unknown(arguments))  // only a warning, as desktops and front ends add their own options
    std::cerr << "Tarnwick does not know \"" << *unknown << "\". --help shows what it knows.\n";
  if (auto bad = CommandLine::badValue(arguments))  // likewise: an old shortcut still opens the launcher
    std::cerr << *bad << "\n";
  Start start = Start::read(host::system(), program, arguments);
  // Set before the machine and the shell exist, so that they find the variable when they are
  // created.
  if (start.developer) host::setEnvironment("VASTREL_DEV", "1");
  if (start.companion) {
    std::cerr << "A second display is not part of this version.\n";
    return {1};
  }
  std::signal(SIGINT, onStopSignal);
  std::signal(SIGTERM, onStopSignal);
  // The relay needs only a clock and a folder, so it runs without starting the host. It goes on
  // until its callback returns false, which happens after a stop signal.
  if (auto relay = links::RelayStart::read(arguments)) {
    const auto files = host::openFiles(start.host.files);
    core::HostPaths paths;
    core::FolderFs folder(paths, files ? (*files)->saveFolder() : "");
    auto served = links::runRelay(*relay, host::systemClock(), folder, [] { return !stopSignal; });
    if (!served) std::cerr << served.error() << "\n";
    return {served ? 0 : 1};
  }
  // Comes before the host starts, so no window of this process is open yet.
  Updater::runDownloadedUpdate(arguments);
  auto host = host::Host::start(start.host);
  if (!host) {
    std::cerr << host.error() << "\n";
    return {1};
  }
  if (hasPlayer(start) && !(*host)->graphics())  // who would wait in front of an empty window
    return tellPlainly("Tarnwick cannot draw on this machine: it needs OpenGL ES 3.\n" + (*host)->drawingProblem());
  // _Exit runs no destructors and no exit handlers, so this works even where an orderly end would
  // hang. It also means that nothing is saved on this way out.
  EmergencyQuit emergency((*host)->events(), [&] {
    std::cout << "[FORCE QUIT] Start + Select held for 5 seconds. Exiting forcefully." << std::endl;
    std::_Exit(0);
  });
  // Machine and shell are declared outside the try block because the handlers below still use
  // both. The shell refers to the machine and is destroyed before it.
  Machine machine(**host, start);
  Shell shell(machine);
  try {
    shell.load();
    RunLoop loop(machine, shell, emergency);
    while (!stopSignal)
      if (auto ended = loop.frame()) {
        // Only a run that ended by itself with status 0 confirms the update. A crash, a signal or
        // another status does not get here.
        if (machine.updater && !ended->status) machine.updater->confirmWorking();
        return *ended;
      }
    shell.endProcess();
    // The usual status for an end by signal: 130 after SIGINT (2), 143 after SIGTERM (15).
    return {128 + stopSignal};
  } catch (const mods::LuaError& error) {
    return reportCrash(machine, shell, emergency, error.what(), error.trace);
  } catch (const std::exception& error) {
    return reportCrash(machine, shell, emergency, error.what(), "");
  }
}

}  // namespace shell
