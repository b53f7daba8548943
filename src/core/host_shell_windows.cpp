#include "core/host_shell_windows.hpp"

#include <algorithm>

namespace core {

static constexpr uint32_t DETACHED_PROCESS = 0x8, CREATE_NEW_PROCESS_GROUP = 0x200, CREATE_NO_WINDOW = 0x8000000;

// A backslash means something only before a double quote.
static std::string quoted(const std::string& argument) {
  if (!argument.empty() && argument.find_first_of(" \t\n\v\"") == argument.npos) return argument;
  std::string out = "\"";
  size_t backslashes = 0;
  for (char c : argument) {
    if (c == '"') out.append(backslashes + 1, '\\');
    backslashes = c == '\\' ? backslashes + 1 : 0;
    out += c;
  }
  return out.append(backslashes, '\\') + '"';
}

std::string windowsCommandLine(const std::vector<std::string>& arguments) {
  std::string program = arguments.at(0);
  std::erase(program, '"');
  std::string line = '"' + program + '"';
  for (size_t i = 1; i < arguments.size(); ++i) line += ' ' + quoted(arguments[i]);
  return line;
}

Result<host::RunResult> runTool(const host::WindowsCalls& windows, const std::vector<std::string>& arguments,
                                const host::RunOptions& options) {
  if (!windows.createProcess) return host::run(arguments, options);
  auto ended = windows.createProcess({.application = {},
                                      .commandLine = windowsCommandLine(arguments),
                                      .folder = options.folder,
                                      .flags = CREATE_NO_WINDOW,
                                      .captured = true});
  if (!ended) return fail(arguments[0] + ": could not be started");
  return host::RunResult{ended->status.value_or(0), std::move(ended->output), {}};
}

Result<> startProgram(const host::WindowsCalls& windows, const std::vector<std::string>& arguments, const host::RunOptions& options) {
  if (!windows.createProcess) return host::spawnDetached(arguments, options);
  std::vector<std::string> line = arguments;
  std::replace(line[0].begin(), line[0].end(), '/', '\\');
  std::string folder = line[0].substr(0, line[0].find_last_of('\\') + 1);  // "C:\" needs its backslash, the others bear it
  if (!windows.createProcess({line[0], windowsCommandLine(line), folder, DETACHED_PROCESS | CREATE_NEW_PROCESS_GROUP, false}))
    return fail(line[0] + ": could not be started");
  return {};
}

}  // namespace core
