// `HostShell`: the program's way to tools of the system, to other machines by HTTP, and to a fresh start of itself. Tools get
// argument lists; no shell ever reads a text from outside.
#pragma once

#include <atomic>
#include <functional>
#include <memory>
#include <mutex>
#include <optional>
#include <shared_mutex>
#include <string>
#include <vector>

#include "host/process.hpp"

namespace host {
class Clock;
class Events;
class Files;
struct Platform;
class System;
struct WindowsCalls;
}  // namespace host

namespace core {

struct HttpOptions {
  std::string userAgent = "tarnwick", accept{};
  double maxTime = 0;                           // seconds; 0: the default
  std::string etagPath{};                       // for downloads: keeps the ETag, so that only a newer file is fetched
  size_t maxBytes = 0;                          // bytes of an answer; one more ends the transfer at once. 0: the default
  std::function<void(size_t bytes)> arrived{};  // for `httpGet`: how many bytes are here, called on the thread that waits for them
};
struct HttpRequest {
  std::string method = "GET";
  std::vector<std::string> headers{};  // "Name: value"
  std::optional<std::string> body{};
  HttpOptions options{};
};
struct HttpReply {
  std::string body;
  int status = 0;
};

class HostShell {
 public:
  struct Links {
    host::System& system;
    host::Platform& platform;
    host::Files& files;
    host::Clock& clock;
    host::Events* events = nullptr;
    std::vector<std::string> arguments{};  // with which the program was started
  };
  explicit HostShell(Links links);
  ~HostShell();  // ends what `getter` has under way

  struct Tool {
    std::string path = "curl";  // found by the system
    bool bundled = false;       // it lies in our own package
  };
  const Tool& curl() const { return curl_; }
  bool haveCurl();  // callable from any thread, like everything that fetches

  bool canSpawnProcess() const { return canSpawn_; }
  const host::WindowsCalls& windows() const;
  void releasePointerGrab();  // before a dialog opens: while a button is held it would get no mouse events
  bool hideHostConsole();     // Windows: child processes share one hidden console
  bool spawnSelfDetached(const std::vector<std::string>& arguments);
  void restart();  // this process becomes a new one, or the main loop starts over
  bool restarting = false;

  // HTTP. Blocks until the answer is complete or the time is over.
  bool canFetch();
  bool canHttpRequest();
  Result<bool> httpDownload(const std::string& url, const std::string& path, const HttpOptions& options = {});  // false: nothing newer
  Result<std::string> httpGet(const std::string& url, const HttpOptions& options = {});
  // The same for a thread that may outlive this object: from then on it fails.
  using Getter = std::function<Result<std::string>(const std::string& url, const HttpOptions& options)>;
  Getter getter();
  Result<> httpPost(const std::string& url, const std::string& body, const std::string& contentType = {}, const HttpOptions& options = {});
  Result<HttpReply> httpRequest(const std::string& url, const HttpRequest& request);  // any status is an answer

 private:
  struct Transfer {
    std::string body, noise;
    int status = 0;  // 0: no answer came
  };
  struct Limits {
    int connect, total;
    std::string file{};  // file for the answer; empty: curl prints it
  };
  struct Staged;
  struct Lease {
    std::shared_mutex used;  // locked shared by every transfer; the destructor waits for them
    std::atomic<bool> over = false;
  };
  Result<> stage(const std::string& text, Staged& staged);
  Result<Transfer> runCurl(const std::string& url, std::vector<std::string> arguments, Limits limits, const HttpOptions& options,
                           std::string input = {});
  Result<HttpReply> bridgeRequest(const std::string& url, const HttpRequest& request);

  Links links_;
  const std::shared_ptr<Lease> lease_ = std::make_shared<Lease>();
  Tool curl_;
  bool canSpawn_;
  std::once_flag probed_;
  bool haveCurl_ = false;
};

}  // namespace core
