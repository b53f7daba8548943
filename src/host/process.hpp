// Child processes, started from argument lists: no shell reads outside text.
#pragma once

#include <atomic>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "base/budget.hpp"
#include "base/result.hpp"

namespace host {

void setEnvironment(const std::string& name, const std::string& value);  // for this process and the one that replaces it

struct RunOptions {
  std::string folder = {};                                                   // empty: this process's
  std::vector<std::pair<std::string, std::optional<std::string>>> env = {};  // no value: removed
  std::string input = {};
  enum class Errors { Merged, Dropped, Apart } errors = Errors::Dropped;
  std::function<void(std::string_view)> output = {};  // called with the output as it comes; empty: the output is collected
  size_t maxBytes = base::budget::ANSWER;             // bytes that it may say; with the first one more it is ended
  double timeLimit = 0;                               // seconds; 0: none
  const std::atomic<bool>* giveUp = nullptr;          // once true, the process is ended
  std::function<bool()> isOverLimit = {};             // whether it wrote too much elsewhere; asked ten times a second, and true ends it
  bool hidden = true;
};
struct RunResult {
  int status = 0;  // exit status, or 128 + signal
  std::string output, errors;
};

// What a program of the host must not inherit: injected libraries, and those of a packaged build, which only tools out of
// the same package may load.
std::vector<std::pair<std::string, std::optional<std::string>>> cleanEnvironment(bool bundled = false);

Result<RunResult> run(const std::vector<std::string>& arguments, const RunOptions& options = {});
Result<> spawnDetached(const std::vector<std::string>& arguments, const RunOptions& options = {});
Result<> replaceSelf(const std::vector<std::string>& arguments, const RunOptions& options = {});  // returns only on failure

// A byte stream to another process or machine. Sending to a closed peer raises no signal.
class Stream {
 public:
  virtual ~Stream() = default;
  virtual Result<size_t> send(std::string_view bytes) = 0;  // how many went out; 0: not now
  // Empty: nothing yet. Waits at most `seconds` for the first byte. A failure: the other side is gone, and all it sent was read.
  virtual Result<std::string> receive(size_t maxBytes = 65536, double seconds = 0) = 0;
  virtual bool open() const = 0;
  virtual int handle() const { return -1; }        // for `waitForInput`; -1: it has to be polled
  virtual std::string from() const { return {}; }  // the other side's address, or its network; empty: this machine
};
class Listener {
 public:
  virtual ~Listener() = default;
  virtual std::unique_ptr<Stream> accept() = 0;  // never waits
  virtual int port() const = 0;
  virtual int handle() const { return -1; }
};
// Which of the lines have something to read. Waits for the first of them, or for a new connection at the door, at most `seconds`.
std::vector<char> waitForInput(const Listener& door, const std::vector<const Stream*>& lines, double seconds);
Result<std::unique_ptr<Stream>> connectLocal(const std::string& path, double timeLimit = 1);  // the limit holds for `send` too

struct TcpOptions {
  bool tls = false;  // refused unless the system's certificates cover the name
};
// A connection attempt. Destroying it cancels the attempt without waiting.
class Connecting {
 public:
  virtual ~Connecting() = default;
  virtual std::optional<Result<std::unique_ptr<Stream>>> poll() = 0;  // none: not decided yet. It gives its result only once.
};
std::unique_ptr<Connecting> connect(const std::string& name, int port, TcpOptions options = {});
Result<std::unique_ptr<Listener>> listen(const std::string& address, int port);  // port 0: any free one

}  // namespace host
