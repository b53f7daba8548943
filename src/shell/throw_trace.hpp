// Records a stack trace at every `throw`, because it is lost where the exception is caught.
#pragma once

#include <string>

namespace shell {

std::string lastThrowTrace();  // of the current thread, one line per call; empty where the system does not support it

}  // namespace shell
