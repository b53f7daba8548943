// One run of the program, from the window to its end, whatever happens in between.
#pragma once

#include <string>
#include <vector>

#include "shell/run_loop.hpp"

namespace shell {

Outcome runProgram(const std::string& program, const std::vector<std::string>& arguments);

}  // namespace shell
