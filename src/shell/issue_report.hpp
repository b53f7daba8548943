// `IssueReport`: opens the web form for a new issue, with version, device and settings already filled in.
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "launcher/launcher_links.hpp"
#include "shell/project.hpp"

namespace shell {

class IssueReport {
 public:
  struct Links {
    host::System& system;
    host::Platform& platform;
    host::Files& files;
    const core::Version& version;
    host::Host* machine = nullptr;                                         // for details about window and graphics; null: omitted
    std::function<std::string()> audio = {};                               // one line about the sound
    std::function<std::string(const std::vector<std::string>&)> ask = {};  // runs a system tool and returns its output; empty: the default
    std::string_view repository = REPOSITORY;
  };
  explicit IssueReport(Links links);

  // `mods`: a list of {`name` or `id`, `enabled`}.
  launcher::IssueReply open(const Value& options, const Value& mods) const;
  std::string link(const Value& options, const Value& mods) const;
  std::string diagnostics(bool safeMode) const;
  std::function<std::string()> panelError{};  // why the running game's screen effect does not work; returns an empty text if it does

 private:
  std::string version() const;  // empty for a development build
  std::string device() const;

  Links links_;
};

}  // namespace shell
