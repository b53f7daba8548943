/*
 * Starts other programs with an adjusted copy of the environment. `run` feeds the child from a
 * file in memory, reads its output from two pipes and looks after it until it ends, says too much,
 * takes too long or is given up; if `run` returns before the child ended, the child's whole
 * process group is killed. `spawnDetached` lets its program go on in a session of its own, and
 * `replaceSelf` turns this process into the program.
 */
#include "host/process.hpp"

#include <fcntl.h>
#include <poll.h>
#include <signal.h>
#include <spawn.h>
#include <sys/mman.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cerrno>
#include <chrono>
#include <cstdio>
#include <cstdlib>

#include "host/process_handle.hpp"
#include "host/threads.hpp"

namespace host {
namespace {

constexpr size_t PIPE_HOLDS = 65536;  // so one read takes all that was written before the process ended
constexpr int LOOK_EVERY = 100;       // ms

std::string reason(const std::string& what, int error) { return what + ": " + std::generic_category().message(error); }

// The environment and arguments in the form that the system takes.
struct Texts {
  // `this->lines` is needed because the parameter of the same name has been moved from. The
  // pointers lead into the strings of this object, so it must outlive the call that uses them, and
  // a copy would still point into the original. The null marks the end of the list.
  explicit Texts(std::vector<std::string> lines) : lines(std::move(lines)) {
    for (std::string& line : this->lines) pointers.push_back(line.data());
    pointers.push_back(nullptr);
  }
  std::vector<std::string> lines;
  std::vector<char*> pointers;
};

Texts environment(const RunOptions& options) {
  std::vector<std::string> lines;
  for (char** line = environ; line && *line; ++line) {
    std::string_view text = *line, name = text.substr(0, text.find('='));
    // A variable named in `options.env` is left out here whether it gets a new value or none, and
    // the loop below adds those with a value. If PATH is inherited and also set there, only the
    // new one remains.
    if (std::none_of(options.env.begin(), options.env.end(), [&](const auto& change) { return change.first == name; }))
      lines.emplace_back(text);
  }
  for (const auto& [name, value] : options.env)
    if (value) lines.push_back(name + "=" + *value);
  return Texts(std::move(lines));
}

struct Ends {
  Handle read, write;
};
std::optional<Ends> makePipe() {
  int ends[2];
  if (pipe2(ends, O_CLOEXEC) != 0) return {};
  // Only the reading end is non-blocking: this process must not hang on a silent child, while the
  // child gets an ordinary blocking output.
  fcntl(ends[0], F_SETFL, O_NONBLOCK);
  return Ends{Handle(ends[0]), Handle(ends[1])};
}

// A file without a name, as standard input: the child reads at its own pace, and one that never reads blocks nothing.
Handle inputOf(const std::string& bytes) {
  if (bytes.empty()) return Handle(open("/dev/null", O_RDONLY | O_CLOEXEC));
  Handle file(memfd_create("input", MFD_CLOEXEC));
  for (size_t sent = 0; file && sent < bytes.size();) {
    ssize_t count = write(file.get(), bytes.data() + sent, bytes.size() - sent);
    if (count <= 0) return Handle();
    sent += size_t(count);
  }
  // The child shares the position in the file, which stands at the end after writing; without this
  // it would read nothing.
  if (file) lseek(file.get(), 0, SEEK_SET);
  return file;
}

Result<pid_t> launch(const std::vector<std::string>& arguments, const RunOptions& options, std::array<int, 3> files, short flags) {
  if (arguments.empty() || arguments[0].empty()) return fail("no program to start");
  posix_spawn_file_actions_t actions;
  posix_spawnattr_t attributes;
  posix_spawn_file_actions_init(&actions);
  posix_spawnattr_init(&attributes);
  // The copies made by dup2 carry no close-on-exec flag, so these three reach the program while
  // their originals do not.
  for (int i = 0; i < 3; ++i) posix_spawn_file_actions_adddup2(&actions, files[i], i);
  posix_spawn_file_actions_addclosefrom_np(&actions, 3);  // a browser would keep `stayIn`'s folder in use for days
  if (!options.folder.empty()) posix_spawn_file_actions_addchdir_np(&actions, options.folder.c_str());
  sigset_t none, pipe;
  sigemptyset(&none);
  sigemptyset(&pipe);
  sigaddset(&pipe, SIGPIPE);
  posix_spawnattr_setsigmask(&attributes, &none);
  posix_spawnattr_setsigdefault(&attributes, &pipe);
  // The mask and the default action count only with their flags. Without them the program would
  // inherit blocked signals or an ignored SIGPIPE from this process.
  posix_spawnattr_setflags(&attributes, short(flags | POSIX_SPAWN_SETSIGMASK | POSIX_SPAWN_SETSIGDEF));

  Texts words(arguments), variables = environment(options);
  pid_t id = 0;
  // The error comes back as the return value, not in errno.
  int error = posix_spawnp(&id, arguments[0].c_str(), &actions, &attributes, words.pointers.data(), variables.pointers.data());
  posix_spawnattr_destroy(&attributes);
  posix_spawn_file_actions_destroy(&actions);
  if (error) return fail(reason(arguments[0], error));
  return id;
}

// A running process with all it started. Killed with this object unless it ended before.
class Child {
 public:
  explicit Child(pid_t id) : id_(id) {}
  Child(const Child&) = delete;
  ~Child() {
    if (id_ == 0) return;
    // The negative number addresses a process group. That fits because `run` starts the child with
    // POSIX_SPAWN_SETPGROUP, as leader of a group with its own number.
    kill(-id_, SIGKILL);
    waitpid(id_, nullptr, 0);
  }
  // None while the process runs. Once it has given a status it must not be called again, as `id_`
  // is then 0 and would make waitpid ask for other children.
  std::optional<int> ended() {
    int status = 0;
    pid_t done = waitpid(id_, &status, WNOHANG);
    if (done == 0) return {};
    // The number may soon belong to another process, so the destructor must not kill by it any
    // more.
    id_ = 0;
    if (done < 0) return 127;  // its status was collected elsewhere
    // A child killed by signal 9 gives 137.
    return WIFEXITED(status) ? WEXITSTATUS(status) : 128 + WTERMSIG(status);
  }

 private:
  pid_t id_;
};

// Takes at most one buffer per call. The end of the stream or a real error empties the handle,
// which tells `run` that this pipe is done; having nothing to read leaves it open.
void receive(Handle& pipe, const std::function<void(std::string_view)>& take) {
  if (!pipe) return;
  char buffer[PIPE_HOLDS];
  ssize_t count = read(pipe.get(), buffer, sizeof buffer);
  if (count > 0)
    take({buffer, size_t(count)});
  else if (count == 0 || (errno != EAGAIN && errno != EINTR))
    pipe = Handle();
}

}  // namespace

std::vector<std::pair<std::string, std::optional<std::string>>> cleanEnvironment(bool bundled) {
  std::vector<std::pair<std::string, std::optional<std::string>>> changes{{"LD_PRELOAD", std::nullopt}};
  if (!bundled && std::getenv("APPIMAGE")) changes.emplace_back("LD_LIBRARY_PATH", std::nullopt);
  return changes;
}

void setEnvironment(const std::string& name, const std::string& value) { setenv(name.c_str(), value.c_str(), 1); }

Result<RunResult> run(const std::vector<std::string>& arguments, const RunOptions& options) {
  using Clock = std::chrono::steady_clock;
  auto output = makePipe(), errors = makePipe();
  Handle input = inputOf(options.input), nowhere(open("/dev/null", O_WRONLY | O_CLOEXEC));
  if (!output || !errors || !input || !nowhere) return fail(reason("no pipe to a new process", errno));
  using Errors = RunOptions::Errors;
  // With Merged and Dropped nobody writes to the errors pipe: its only writing end closes below,
  // and the first reading finds its end.
  int errorEnd = options.errors == Errors::Merged  ? output->write.get()
                 : options.errors == Errors::Apart ? errors->write.get()
                                                   : nowhere.get();
  auto id = launch(arguments, options, {input.get(), output->write.get(), errorEnd}, POSIX_SPAWN_SETPGROUP);
  if (!id) return fail(id.error());
  Child child(*id);
  // While this process held a writing end itself, the pipes would never report their end.
  output->write = Handle();
  errors->write = Handle();

  RunResult result;
  size_t said = 0;
  auto takeOutput = [&](std::string_view bytes) {
    said += bytes.size();
    if (options.output)
      options.output(bytes);
    else
      result.output += bytes;
  };
  auto takeErrors = [&](std::string_view bytes) {
    said += bytes.size();
    result.errors += bytes;
  };
  auto started = Clock::now();
  // Without a time limit `left` stays at 1, which keeps the loop running.
  double left = options.timeLimit > 0 ? options.timeLimit : 1;
  int pause = 1;
  while (left > 0) {
    // Processes that the child started may keep the pipes open after its end, and the child may close them long before it.
    bool open = output->read || errors->read;
    // With both pipes done, nothing wakes `poll` and it only sleeps: 2, 4, 8 ms and so on up to
    // 100 between two looks at the child.
    pause = open ? 1 : std::min(pause * 2, LOOK_EVERY);
    pollfd waiting[] = {{output->read.get(), POLLIN, 0}, {errors->read.get(), POLLIN, 0}};
    // The added 1 makes up for the cut fraction: with 0.0004 s left it sleeps 1 ms instead of
    // spinning.
    poll(waiting, 2, std::min(open ? LOOK_EVERY : pause, int(std::min(left, 1.0) * 1000) + 1));
    // Must come before the pipes are read. Whatever the child wrote before its end is then already
    // in them and gets taken below; in the other order, its last words could slip in between and
    // be lost.
    auto status = child.ended();
    receive(output->read, takeOutput);
    receive(errors->read, takeErrors);
    if (said > options.maxBytes || (options.isOverLimit && options.isOverLimit())) return fail(arguments[0] + ": says too much");
    if (status) {
      result.status = *status;
      return result;
    }
    if (options.giveUp && *options.giveUp) return fail(arguments[0] + ": given up");
    if (options.timeLimit > 0) left = options.timeLimit - std::chrono::duration<double>(Clock::now() - started).count();
  }
  return fail(arguments[0] + ": took too long");
}

Result<> spawnDetached(const std::vector<std::string>& arguments, const RunOptions& options) {
  Handle nowhere(open("/dev/null", O_RDWR | O_CLOEXEC));
  if (!nowhere) return fail(reason("/dev/null", errno));
  auto id = launch(arguments, options, {nowhere.get(), nowhere.get(), nowhere.get()}, POSIX_SPAWN_SETSID);
  if (!id) return fail(id.error());
  Thread::startDetached([id = *id] { waitpid(id, nullptr, 0); });  // collects its status: otherwise it would stay as a zombie
  return {};
}

Result<> replaceSelf(const std::vector<std::string>& arguments, const RunOptions& options) {
  if (arguments.empty()) return fail("no program to start");
  if (!options.folder.empty() && chdir(options.folder.c_str()) != 0) return fail(reason(options.folder, errno));
  Texts words(arguments), variables = environment(options);
  // The new program replaces this memory, so text still in stdio buffers would be lost.
  std::fflush(nullptr);
  execvpe(arguments[0].c_str(), words.pointers.data(), variables.pointers.data());
  return fail(reason(arguments[0], errno));
}

}  // namespace host
