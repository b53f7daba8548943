// One complete run of the program, including its error handling.
#pragma once

#include <string>
#include <vector>

#include "shell/run_loop.hpp"

namespace shell {

Outcome runProgram(const std::string& program, const std::vector<std::string>& arguments);

}  // namespace shell
