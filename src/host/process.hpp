// Child processes, started from argument lists: no shell reads outside text.
#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "base/result.hpp"

namespace host {

struct RunOptions {
  std::string folder;                                                   // empty: this process's
  std::vector<std::pair<std::string, std::optional<std::string>>> env;  // no value: removed
  std::string input;
  enum class Errors { Merged, Dropped, Apart } errors = Errors::Dropped;
  std::function<void(std::string_view)> output;  // as it comes; empty: collected
  double timeLimit = 0;                          // seconds; 0: none
  bool hidden = true;
};
struct RunResult {
  int status = 0;  // exit status, or 128 + signal
  std::string output, errors;
};

Result<RunResult> run(const std::vector<std::string>& arguments, const RunOptions& options = {});
Result<> spawnDetached(const std::vector<std::string>& arguments, const RunOptions& options = {});
Result<> replaceSelf(const std::vector<std::string>& arguments, const RunOptions& options = {});  // returns only on failure

// A byte stream to another process or machine. Nothing here raises a signal on a closed peer.
class Stream {
 public:
  virtual ~Stream() = default;
  virtual Result<size_t> send(std::string_view bytes) = 0;       // how many went out
  virtual Result<std::string> receive(size_t most = 65536) = 0;  // never waits: empty = nothing yet
  virtual bool open() const = 0;
};
class Listener {
 public:
  virtual ~Listener() = default;
  virtual std::unique_ptr<Stream> accept() = 0;  // never waits
  virtual int port() const = 0;
};
Result<std::unique_ptr<Stream>> connectLocal(const std::string& path, double timeLimit = 1);
struct TcpOptions {
  bool tls = false;  // refused unless the system's certificates cover the name
};
// Looks the name up and connects on a worker thread; `done` comes from `pollConnections` on the main thread.
void connect(const std::string& name, int port, TcpOptions options, std::function<void(Result<std::unique_ptr<Stream>>)> done);
void pollConnections();
Result<std::unique_ptr<Listener>> listen(const std::string& address, int port);

}  // namespace host
