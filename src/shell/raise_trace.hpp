// Where an exception was raised. At the place that catches it, the way there is gone; so every `throw` leaves a note.
#pragma once

#include <string>

namespace shell {

std::string lastRaise();  // of this thread: one line for each call; empty where the system cannot tell

}  // namespace shell
