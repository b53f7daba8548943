/*
 * Starts real programs, mostly small shell scripts, and checks what comes back: output, status, or
 * a reason for failing. The scripts are chosen so that a careless runner would hang, lose bytes or
 * leave processes behind. Some tests change the environment of the test program itself and have to
 * put it back, since later tests and their children inherit it.
 */
#include "host/process.hpp"

#include <gtest/gtest.h>
#include <sys/wait.h>
#include <unistd.h>

#include <filesystem>
#include <stdexcept>

#include "host/clock.hpp"
#include "host/files.hpp"
#include "host/folder_lock.hpp"
#include "host/system.hpp"

namespace host {
namespace {

using Errors = RunOptions::Errors;

TEST(Process, TakesArgumentsAsTheyAre) {
  // A shell would change nearly every piece of this. printf repeats its format for each argument,
  // so the empty one shows up as a second bar.
  std::string odd = "a b;$HOME \"'`x`\n*";
  auto done = run({"printf", "%s|", odd, ""});
  ASSERT_TRUE(done) << done.error();
  EXPECT_EQ(done->output, odd + "||");
  EXPECT_EQ(done->status, 0);
}

TEST(Process, ReadsBothFloodedOutputs) {
  // Both streams carry far more than a pipe holds, so reading one to its end before the other
  // would block forever. The 900000 bytes and "end" with its line break make 900004, and merging
  // adds 700000.
  const std::vector<std::string> flood{"sh", "-c", "head -c 900000 /dev/zero; head -c 700000 /dev/zero >&2; echo end; exit 3"};
  struct Case {
    Errors errors;
    size_t output, apart;
  };
  for (auto [errors, output, apart] :
       {Case{Errors::Apart, 900004, 700000}, Case{Errors::Merged, 1600004, 0}, Case{Errors::Dropped, 900004, 0}}) {
    RunOptions options;
    options.errors = errors;
    auto done = run(flood, options);
    ASSERT_TRUE(done);
    EXPECT_EQ(done->output.size(), output);
    EXPECT_EQ(done->errors.size(), apart);
    EXPECT_EQ(done->status, 3);
  }
}

TEST(Process, HandsOnInputFolderAndEnvironment) {
  setenv("TARNWICK_GONE", "there", 1);
  RunOptions options;
  options.folder = "/usr";
  // No value means that the variable is removed, not emptied: the script prints "none" only if it
  // is unset.
  options.env = {{"TARNWICK_NEW", "new"}, {"TARNWICK_GONE", std::nullopt}};
  options.input = std::string(300000, 'i');
  std::string seen;
  options.output = [&](std::string_view bytes) { seen += bytes; };
  auto done = run({"sh", "-c", "pwd; echo $TARNWICK_NEW ${TARNWICK_GONE-none}; wc -c"}, options);
  unsetenv("TARNWICK_GONE");
  ASSERT_TRUE(done);
  EXPECT_EQ(seen, "/usr\nnew none\n300000\n");
  EXPECT_EQ(run({"true"}, options)->status, 0);  // the program reads none of its input
}

// A browser outlives the update that opened a page in it.
TEST(Process, KeepsNoFolderInUse) {
  const std::string folder = std::filesystem::temp_directory_path() / ("tarnwick-stay-" + std::to_string(getpid()));
  NativeFiles::createFolder(folder);
  stayIn(folder);
  // The shell lists its own open files, so a handle on the folder that was passed on to it would
  // show up here.
  const auto files = run({"sh", "-c", "readlink /proc/$$/fd/*"});
  NativeFiles::removeTree(folder);
  ASSERT_TRUE(files);
  EXPECT_EQ(files->output.find(folder), std::string::npos) << files->output;
}

TEST(Process, FailuresAreAnswers) {
  EXPECT_EQ(run({"/no-such-tool"}).error(), "/no-such-tool: No such file or directory");  // a PATH may hold forbidden folders
  EXPECT_FALSE(run({}));
  EXPECT_FALSE(spawnDetached({"tarnwick-no-such-tool"}));
  EXPECT_FALSE(replaceSelf({"tarnwick-no-such-tool"}));
  // A program ended by a signal reports 128 plus its number, as shells do: 128 + 9.
  EXPECT_EQ(run({"sh", "-c", "kill -9 $$"})->status, 137);
  RunOptions options;
  options.timeLimit = 0.03;
  // The second closes its outputs at once, and both leave a child of their own behind that must end, too.
  for (const char* endless : {"sleep 1000 & wait", "exec >&- 2>&-; sleep 1000 & wait"}) EXPECT_FALSE(run({"sh", "-c", endless}, options));
  options.timeLimit = 10;
  // `yes` never ends by itself, so the exception has to stop the run and reach the caller.
  options.output = [](std::string_view) { throw std::runtime_error("enough"); };
  EXPECT_THROW(run({"yes"}, options).value(), std::runtime_error);
}

TEST(Process, DoesNotWaitForWhatAProcessLeavesBehind) {
  double before = systemClock().now();
  // The sleeper inherits the output, which therefore stays open for five seconds after the shell
  // has ended. The shell prints the sleeper's process number, and the last line cuts off the line
  // break to end it.
  auto done = run({"sh", "-c", "sleep 5 & echo $!"});
  ASSERT_TRUE(done);
  EXPECT_LT(systemClock().now() - before, 4);
  run({"kill", done->output.substr(0, done->output.size() - 1)}).value();
}

TEST(Process, ReplacesItself) {
  // Only a copy is replaced, so the tests go on. It reaches _exit only if replacing failed, and
  // status 1 then tells that from 7; _exit also skips the cleaning up that belongs to the parent.
  pid_t copy = fork();
  if (copy == 0) {
    (void)replaceSelf({"sh", "-c", "exit 7"});
    _exit(1);
  }
  int status = 0;
  waitpid(copy, &status, 0);
  EXPECT_EQ(WEXITSTATUS(status), 7);
}

TEST(Process, OpensLinksWithTheToolOfTheDesktop) {
  std::string folder = std::filesystem::temp_directory_path() / ("tarnwick-desktop-" + std::to_string(getpid())), path = getenv("PATH");
  NativeFiles::createFolder(folder);
  // With this folder alone in PATH there is no tool to find until the script below is written.
  // That is also why the script calls mv by its full path.
  setenv("PATH", folder.c_str(), 1);
  setenv("LD_PRELOAD", "", 1);
  EXPECT_FALSE(system().openUrl("https://example.org"));
  // The script writes to another name and then renames, so the loop below cannot find a
  // half-written answer. It says "clean" only if LD_PRELOAD is unset, as the empty value set above
  // would print nothing.
  ASSERT_TRUE(NativeFiles::write(folder + "/xdg-open", "#!/bin/sh\necho \"$1 ${LD_PRELOAD-clean}\" > $0.new; /bin/mv $0.new $0.out\n"));
  std::filesystem::permissions(folder + "/xdg-open", std::filesystem::perms::owner_all);
  EXPECT_FALSE(system().openUrl("file:///etc/passwd"));
  EXPECT_FALSE(system().openUrl("--help"));
  EXPECT_TRUE(system().openUrl("https://example.org/?a=$HOME&b='"));
  setenv("PATH", path.c_str(), 1);
  unsetenv("LD_PRELOAD");
  for (int i = 0; i < 5000 && !NativeFiles::info(folder + "/xdg-open.out"); ++i) systemClock().sleep(0.001);
  EXPECT_EQ(NativeFiles::read(folder + "/xdg-open.out").value_or(""), "https://example.org/?a=$HOME&b=' clean\n");
  NativeFiles::removeTree(folder);
}

}  // namespace
}  // namespace host
