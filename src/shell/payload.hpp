// `Payload`: a downloaded update of the program, in the folder "updates". Its files are used only if the project's key has signed them and
// they are unchanged; otherwise the installed program runs.
#pragma once

#include <map>
#include <string>

#include "base/result.hpp"

namespace shell {

struct Payload {
  static constexpr size_t MAX_SIZE = 256 << 20;

  struct Place {
    std::string key, feed;  // `key`: 64 hex digits; `feed`: the address that all downloads must begin with
    std::string version;    // of the running program
    std::string folder;     // "…/updates", an absolute path
    std::string platform;   // "<os>-<architecture>"
    std::string program{};  // path of the running program
  };

  std::string version, url, sha512, program;
  size_t size = 0;
  std::map<std::string, std::string> files;  // SHA-512 by path

  // Parses the feed. Fails unless it is signed, fits this platform and is newer than every version seen before.
  static Result<Payload> verifyFeed(const Place& place, std::string_view text, std::string_view signature);
  // Unpacks the downloaded archive. The update becomes valid only with the last step.
  Result<> install(const Place& place, std::string_view archive, std::string_view text, std::string_view signature) const;

  // At the program's start: returns the file to run instead; empty: none. Also deletes updates that were modified, are outdated, or failed
  // to start last time.
  static std::string begin(const Place& place);
  static void markWorking(const Place& place);  // the update has started successfully
};

bool isNewerVersion(std::string_view version, std::string_view than);  // for versions such as "1.10.2"; false for anything else

}  // namespace shell
