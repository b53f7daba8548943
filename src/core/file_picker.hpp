// `FilePicker`: the desktop's own dialog to choose a file, run as a separate program while this one goes on drawing.
#pragma once

#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "base/result.hpp"

namespace host {
class System;
}

namespace core {

class HostShell;

struct FileKind {
  std::string label;                    // "Cartridge image"
  std::vector<std::string> extensions;  // lower case, without the dot
};
// Asked once a frame. None: the dialog is still open. An empty path: nothing was chosen. A failure: there is no dialog here.
using FilePick = std::function<std::optional<Result<std::string>>()>;

class FilePicker {
 public:
  using Command = std::vector<std::string>;
  FilePicker(HostShell& shell, host::System& system) : shell_(shell), system_(system) {}

  FilePick pick(const std::string& prompt, const FileKind& kind);
  std::vector<Command> commands(const std::string& prompt, const FileKind& kind) const;  // in the order to try them
  static bool matches(std::string_view name, const FileKind& kind);

 private:
  HostShell& shell_;
  host::System& system_;
};

}  // namespace core
