// `IssueReport`: opens the project's form for a new issue with everything filled in that the program knows better than its player.
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "launcher/links.hpp"
#include "shell/project.hpp"

namespace shell {

class IssueReport {
 public:
  struct Links {
    host::System& system;
    host::Platform& platform;
    host::Files& files;
    const core::Version& version;
    host::Host* machine = nullptr;                                         // its window and drawing; null: no line about them
    std::function<std::string()> audio = {};                               // one line about the sound
    std::function<std::string(const std::vector<std::string>&)> ask = {};  // the output of a tool of the system; empty: runs it
    std::string_view repository = REPOSITORY;
  };
  explicit IssueReport(Links links);

  // `mods`: a list of {`name` or `id`, `enabled`}.
  launcher::IssueReply open(const Value& options, const Value& mods) const;
  std::string link(const Value& options, const Value& mods) const;
  std::string diagnostics(bool safeMode) const;
  std::function<std::string()> panelError{};  // why the panel effect of the game that runs does not work; empty text: it does

 private:
  std::string version() const;  // empty for a development build
  std::string device() const;

  Links links_;
};

}  // namespace shell
