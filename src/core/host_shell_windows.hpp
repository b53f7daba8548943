// How tools of the system are started: from argument lists everywhere. Windows takes one line of text, which each program
// splits again by the same rules.
#pragma once

#include "host/platform.hpp"
#include "host/process.hpp"

namespace core {

std::string windowsCommandLine(const std::vector<std::string>& arguments);

// `windows` is empty on all other systems. There `options.input` goes nowhere: give the tool a file.
Result<host::RunResult> runTool(const host::WindowsCalls& windows, const std::vector<std::string>& arguments,
                                const host::RunOptions& options);
Result<> startProgram(const host::WindowsCalls& windows, const std::vector<std::string>& arguments, const host::RunOptions& options);

}  // namespace core
