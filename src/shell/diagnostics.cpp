/*
 * Turns an error into a `Report` and a text file that also holds the circumstances and the log's
 * history. `hintFor` picks advice by searching the message for known phrases, and `summary` joins
 * the parts meant for the player, without the trace.
 */
#include "shell/diagnostics.hpp"

#include "base/logger.hpp"
#include "core/game_version.hpp"

namespace shell {

static constexpr size_t KEPT = 10;

std::string Report::summary() const {
  std::string text = message;
  if (!hint.empty()) text += "\n\n" + hint;
  if (!logPath.empty()) text += "\n\nReport: " + logPath;
  return text;
}

std::string Diagnostics::hintFor(std::string_view message, std::string_view edition) {
  auto tells = [&](std::string_view part) { return message.find(part) != message.npos; };
  // Checked first, so lack of memory wins over a hint about a cartridge.
  if (tells("bad_alloc") || tells("out of memory")) return "The machine ran out of memory. Close other programs and try again.";
  const core::Edition* known = core::GameVersion::find(edition);
  if (known && (tells("data/generated/") || tells("data module"))) return "Add the " + std::string(known->label) + " cartridge again.";
  return "";
}

Report Diagnostics::report(core::PersistenceFs& folder, host::System& system, int64_t time, const Moment& moment,
                           const std::string& message, const std::string& trace) {
  // The path stays empty unless the write below succeeds.
  Report report{message, hintFor(message, moment.edition), trace, ""};
  std::string text = "Tarnwick " + moment.version + " on " + system.os() + " " + system.architecture() + "\n";
  for (const auto& [what, value] : {std::pair("edition: ", moment.edition), {"cart: ", moment.cart}, {"mods: ", moment.mods}})
    if (!value.empty()) text += what + value + "\n";
  text += "\n" + message + "\n\n" + trace + "\n";
  for (const std::string& line : Logger::history()) text += line + "\n";

  std::string name = "crash/" + system.localTime(time, "%Y-%m-%d_%H%M%S") + ".txt";
  folder.createDirectory("crash");
  // Falls back to the name within `folder` when there is no host path.
  if (folder.write(name, text)) report.logPath = folder.hostPath(name).empty() ? name : folder.hostPath(name);
  std::vector<std::string> old = folder.getDirectoryItems("crash");
  // Removes from the front, which relies on the list being in order of name; the names start with
  // the year, so that is also the order of time. Of 12 files, 0 and 1 go.
  for (size_t i = 0; i + KEPT < old.size(); ++i) folder.remove("crash/" + old[i]);
  return report;
}

}  // namespace shell
