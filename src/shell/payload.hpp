// `Payload`: a newer program than the one that is installed, in the folder "updates" of what lasts. Nothing in it is read before the key
// has signed for it, and nothing runs that differs from what was signed. Whatever is wrong leaves the installed program as it is.
#pragma once

#include <map>
#include <string>

#include "base/result.hpp"

namespace shell {

struct Payload {
  static constexpr size_t MOST = 256 << 20;

  struct Place {
    std::string key, feed;  // 64 hex digits; below it lies all that is fetched
    std::string version;    // of this very program
    std::string folder;     // "…/updates", a path of the machine
    std::string platform;   // "<os>-<architecture>"
    std::string program{};  // the file that runs now
  };

  std::string version, url, sha512, program;
  size_t size = 0;
  std::map<std::string, std::string> files;  // by path: SHA-512

  // What the feed says; refused unless it is signed, fits this program and is newer than all that was ever here.
  static Result<Payload> offered(const Place& place, std::string_view text, std::string_view signature);
  // Unpacks what the feed promised. Only the last step makes it count.
  Result<> install(const Place& place, std::string_view archive, std::string_view text, std::string_view signature) const;

  // At the start of the program: the file to run in its place; empty: none. Takes away what was changed, what is old, and what did not come
  // up the last time.
  static std::string begin(const Place& place);
  static void worked(const Place& place);  // this one has come up
};

bool newer(std::string_view version, std::string_view than);  // "1.10.2"; anything else is never newer

}  // namespace shell
