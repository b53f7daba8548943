/*
 * Builds a link to a new issue whose fields are already filled in, and hands it to the player.
 * open() asks link() for the URL, which joins the enabled mods, the version and the text of
 * diagnostics(). Facts about the device come from system tools, whose output passes through
 * cleaned() so that blank or "unknown" answers count as empty. An empty value means "leave this
 * out" for the diagnostics, while the link keeps its empty fields.
 */
#include "shell/issue_report.hpp"

#include <algorithm>
#include <cmath>

#include "host/host.hpp"
#include "host/process.hpp"

namespace shell {

struct Named {
  std::string_view key, name;
};
// The keys are the names that the system service reports. One that is not listed gives an empty
// name, and the report then has no platform line.
static constexpr Named SYSTEMS[] = {{"OS X", "macOS"},  {"macOS", "macOS"},     {"Windows", "Windows"},
                                    {"Linux", "Linux"}, {"Android", "Android"}, {"iOS", "iOS"},
                                    {"NX", "Switch"},   {"UWP", "Xbox"},        {"Xbox", "Xbox"}};
// Model identifiers of Apple devices, and their product names.
static constexpr Named MODELS[] = {{"iPhone14,2", "iPhone 13 Pro"},
                                   {"iPhone14,3", "iPhone 13 Pro Max"},
                                   {"iPhone14,4", "iPhone 13 mini"},
                                   {"iPhone14,5", "iPhone 13"},
                                   {"iPhone14,7", "iPhone 14"},
                                   {"iPhone14,8", "iPhone 14 Plus"},
                                   {"iPhone15,2", "iPhone 14 Pro"},
                                   {"iPhone15,3", "iPhone 14 Pro Max"},
                                   {"iPhone15,4", "iPhone 15"},
                                   {"iPhone15,5", "iPhone 15 Plus"},
                                   {"iPhone16,1", "iPhone 15 Pro"},
                                   {"iPhone16,2", "iPhone 15 Pro Max"},
                                   {"iPhone17,1", "iPhone 16 Pro"},
                                   {"iPhone17,2", "iPhone 16 Pro Max"},
                                   {"iPhone17,3", "iPhone 16"},
                                   {"iPhone17,4", "iPhone 16 Plus"},
                                   {"iPhone17,5", "iPhone 16e"},
                                   {"Mac14,2", "MacBook Air (13-inch, M2)"},
                                   {"Mac14,3", "Mac mini (M2)"},
                                   {"Mac14,5", "MacBook Pro (14-inch, M2 Max)"},
                                   {"Mac14,6", "MacBook Pro (16-inch, M2 Max)"},
                                   {"Mac14,7", "MacBook Pro (13-inch, M2)"},
                                   {"Mac14,9", "MacBook Pro (14-inch, M2 Pro)"},
                                   {"Mac14,10", "MacBook Pro (16-inch, M2 Pro)"},
                                   {"Mac14,12", "Mac mini (M2 Pro)"},
                                   {"Mac14,13", "Mac Studio (M2 Max)"},
                                   {"Mac14,14", "Mac Studio (M2 Ultra)"},
                                   {"Mac14,15", "MacBook Air (15-inch, M2)"},
                                   {"Mac15,3", "MacBook Pro (14-inch, M3)"},
                                   {"Mac15,6", "MacBook Pro (14-inch, M3 Pro)"},
                                   {"Mac15,7", "MacBook Pro (16-inch, M3 Pro)"},
                                   {"Mac15,12", "MacBook Air (13-inch, M3)"},
                                   {"Mac15,13", "MacBook Air (15-inch, M3)"},
                                   {"Mac16,1", "MacBook Pro (14-inch, M4)"},
                                   {"Mac16,5", "MacBook Pro (16-inch, M4 Max)"},
                                   {"Mac16,6", "MacBook Pro (14-inch, M4 Max)"},
                                   {"Mac16,7", "MacBook Pro (16-inch, M4 Pro)"},
                                   {"Mac16,8", "MacBook Pro (14-inch, M4 Pro)"},
                                   {"Mac16,10", "Mac mini (M4)"},
                                   {"Mac16,11", "Mac mini (M4 Pro)"}};

// Returns `otherwise` for a key that is not in the table: device() passes the key itself, so a new
// model still shows its identifier.
static std::string nameIn(std::span<const Named> table, std::string_view key, std::string_view otherwise) {
  auto at = std::find_if(table.begin(), table.end(), [&](const Named& row) { return row.key == key; });
  return std::string(at == table.end() ? otherwise : at->name);
}

// Trims the text; empty if it says nothing useful.
static std::string cleaned(std::string_view text) {
  constexpr std::string_view BLANKS = " \t\r\n\v\f";
  size_t from = text.find_first_not_of(BLANKS);
  if (from == text.npos) return "";
  // A character that is not blank was found above, so the search from the end finds one too and
  // the length is at least 1.
  text = text.substr(from, text.find_last_not_of(BLANKS) - from + 1);
  // Only the whole text counts as unknown: "Unknown device" is kept.
  return text == "unknown" || text == "Unknown" ? "" : std::string(text);
}

static std::string firstLine(std::string_view text) { return cleaned(text.substr(0, text.find('\n'))); }

// Takes the rest of the label's line: "Chip: Apple M3" with the label "Chip:" gives "Apple M3". A
// label that does not occur gives "".
static std::string valueAfter(std::string_view text, std::string_view label) {
  size_t at = text.find(label);
  return at == text.npos ? "" : firstLine(text.substr(at + label.size()));
}

// The relevant line of a compiler's output.
static std::string relevantLine(std::string_view text) {
  std::string first;
  // Moves to the character after the next line break. On the last line `find` gives npos, `min`
  // turns it into the text's size, and adding 1 ends the loop without overflowing.
  for (size_t at = 0; at < text.size(); at = std::min(text.find('\n', at), text.size()) + 1) {
    std::string line = firstLine(text.substr(at));
    if (line.find("ERROR") != line.npos) return line;
    // Remembers the first line that is not empty, for output without "ERROR". From "warning: x"
    // followed by "ERROR: 0:3", the second line is returned.
    if (first.empty()) first = line;
  }
  return first;
}

// Keeps the characters that a URL may hold unescaped and writes every other byte as two hex
// digits: a space becomes "%20", and a UTF-8 "é" becomes "%C3%A9". The cast to uint8_t matters
// where char is signed, as a negative byte would otherwise give a negative index.
static std::string percentEncoded(std::string_view text) {
  std::string out;
  for (char c : text) {
    bool plain = (c >= '0' && c <= '9') || (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') ||
                 std::string_view("-_.~").find(c) != std::string_view::npos;
    if (plain)
      out += c;
    else
      (out += '%') += {"0123456789ABCDEF"[uint8_t(c) >> 4], "0123456789ABCDEF"[c & 15]};
  }
  return out;
}

IssueReport::IssueReport(Links links) : links_(std::move(links)) {
  // A caller can supply its own `ask`. The default one gives "" when the tool cannot be run, so
  // each question must accept an empty answer, and the time limit applies to each tool separately.
  if (!links_.ask)
    links_.ask = [](const std::vector<std::string>& tool) {
      auto ran = host::run(tool, {.env = host::cleanEnvironment(), .timeLimit = 5});
      return ran ? ran->output : std::string();
    };
}

std::string IssueReport::version() const {
  std::string version = cleaned(links_.version.engine);
  // Builds without a real version number report none, rather than one that looks like a release.
  return version == "0.0.0" || version.starts_with(core::Version::PLACEHOLDER) ? "" : version;
}

std::string IssueReport::device() const {
  // The platform's own answer comes first and needs no tool: "iPhone14,2" is shown as "iPhone 13
  // Pro".
  if (links_.platform.deviceModel)
    if (std::string model = cleaned(links_.platform.deviceModel()); !model.empty()) return nameIn(MODELS, model, model);
  std::string os = links_.system.os();
  if (os == "OS X") {
    std::string profile = links_.ask({"system_profiler", "SPHardwareDataType"});
    std::string name = valueAfter(profile, "Model Name:"), chip = valueAfter(profile, "Chip:");
    // The chip is added only if the name does not contain it already: "MacBook Pro" and "Apple M3"
    // give "MacBook Pro (Apple M3)". Without a name, the questions below ask for the model
    // identifier, which MODELS can translate.
    if (!name.empty()) return chip.empty() || name.find(chip) != name.npos ? name : name + " (" + chip + ")";
  }
  struct Question {
    std::string_view os;
    std::vector<std::string> tool;
  };
  // A system may have several rows, which are asked in order until one gives an answer. On Linux
  // the second file is read only if the first one says nothing useful.
  const Question questions[] = {
      {"OS X", {"sysctl", "-n", "hw.model"}},
      {"Windows", {"powershell.exe", "-NoProfile", "-NonInteractive", "-Command", "(Get-CimInstance Win32_ComputerSystem).Model"}},
      {"Linux", {"cat", "/sys/devices/virtual/dmi/id/product_name"}},
      {"Linux", {"cat", "/sys/devices/virtual/dmi/id/model"}},
      {"Android", {"getprop", "ro.product.model"}}};
  for (const Question& question : questions)
    if (question.os == os)
      if (std::string model = firstLine(links_.ask(question.tool)); !model.empty()) return nameIn(MODELS, model, model);
  return "";
}

static std::string sizeText(std::pair<int, int> size) { return std::to_string(size.first) + "x" + std::to_string(size.second); }

std::string IssueReport::diagnostics(bool safeMode) const {
  std::string text = "Diagnostics:";
  auto line = [&](const char* label, std::string_view value) {
    // Skips empty values, so callers pass "" to hide a line: windowed mode and a normal start are
    // not mentioned at all.
    if (std::string told = cleaned(value); !told.empty()) text += "\n- " + std::string(label) + ": " + told;
  };
  line("Platform", nameIn(SYSTEMS, links_.system.os(), ""));
  line("Device", device());
  // Both the graphics and the window can be null, and the lines that depend on them are then left
  // out.
  host::Graphics* graphics = links_.machine ? links_.machine->graphics() : nullptr;
  if (graphics) line("Renderer", graphics->info().name + " " + graphics->info().version);
  if (host::Window* window = links_.machine ? links_.machine->window() : nullptr) {
    line("Display", sizeText(window->size()));
    // Shown only where the sizes differ, as on a high-density display: a window of 1280x720 may
    // have 2560x1440 pixels.
    if (window->pixelSize() != window->size()) line("Pixel display", sizeText(window->pixelSize()));
    line("Fullscreen", window->mode().fullscreen ? "yes" : "");
  }
  line("App", version().empty() ? "Tarnwick" : "Tarnwick v" + version());
  if (graphics) {
    auto [major, minor, revision] = graphics->info().host;
    line("HOSTKIT", std::to_string(major) + "." + std::to_string(minor) + "." + std::to_string(revision));
  }
  line("Safe mode", safeMode ? "on" : "");
  if (links_.audio) line("Audio", links_.audio());
  if (panelError) line("Shader FX", relevantLine(panelError()));
  return text;
}

static std::string enabledMods(const Value& mods) {
  std::vector<std::string> names;
  if (mods.isTable())
    for (const auto& [place, row] : *mods.table()) {
      // The id stands in only when there is no name at all; a mod whose name is blank is left out.
      std::string name = cleaned(toText(row["name"].isNone() ? row["id"] : row["name"]));
      if (row["enabled"].is(true) && !name.empty()) names.push_back(name);
    }
  // Sorted, so that the text does not depend on the order of the table.
  std::sort(names.begin(), names.end());
  std::string text;
  for (const std::string& name : names) text += (text.empty() ? "" : ", ") + name;
  return text;
}

std::string IssueReport::link(const Value& options, const Value& mods) const {
  bool safeMode = options["safeMode"].is(true);
  // The keys must match the ids of the fields in the issue form's template, or the form is not
  // filled in. In safe mode the list of mods stays empty.
  const std::pair<const char*, std::string> fields[] = {{"template", "bug_report.yml"},
                                                        {"title", "bug: replace this with a meaningful title"},
                                                        {"summary", ""},
                                                        {"mods_which", safeMode ? "" : enabledMods(mods)},
                                                        {"version", version()},
                                                        {"location", ""},
                                                        {"screenshot", ""},
                                                        {"steps", ""},
                                                        {"expected", ""},
                                                        {"extra", diagnostics(safeMode)}};
  std::string link = std::string(links_.repository) + "/issues/new";
  // Compares pointers, which are equal for the first field only, so the link starts with
  // "?template=bug_report.yml&title=bug%3A%20replace". The keys are not encoded and must consist
  // of plain characters.
  for (const auto& [key, value] : fields) link += (key == fields[0].first ? "?" : "&") + std::string(key) + "=" + percentEncoded(value);
  return link;
}

launcher::IssueReply IssueReport::open(const Value& options, const Value& mods) const {
  if (links_.repository.empty()) return {false, "", "This build has no address for reports."};
  std::string url = link(options, mods);
  // Each way is tried only if the one before it failed. The URL is returned even when all of them
  // fail, so the launcher can still show it.
  if (links_.system.openUrl(url)) return {true, url, ""};
  if (links_.system.setClipboard(url)) return {true, url, "Issue URL copied to the clipboard."};
  if (links_.files.write("issue-report-url.txt", url)) return {true, url, "Issue URL saved to issue-report-url.txt."};
  return {false, url, "No browser, clipboard, or writable save directory is available for the issue report."};
}

}  // namespace shell
