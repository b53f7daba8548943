/*
 * Runs the program again with the same arguments while its outcome asks for a restart.
 */
#include "shell/program.hpp"

int main(int count, char** words) {
  const std::vector<std::string> arguments(words + 1, words + count);
  while (true) {
    shell::Outcome outcome = shell::runProgram(words[0], arguments);
    if (!outcome.restart) return outcome.status;
  }
}
