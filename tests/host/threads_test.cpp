/*
 * Checks what crosses between threads and what may not. Work goes to a thread through one channel
 * and results return through another, while an exception ends the thread and is kept as its error.
 * Tables are copied for the other side, and what cannot be copied is refused. The last tests cover
 * packing and the answers of the system.
 */
#include "host/threads.hpp"

#include <gtest/gtest.h>

#include <stdexcept>

#include "base/table.hpp"
#include "host/system.hpp"

namespace host {
namespace {

TEST(Threads, TakeWorkAndSayWhatEndedThem) {
  auto numbers = std::make_shared<Channel<std::unique_ptr<int>>>();
  auto results = std::make_shared<Channel<int>>();
  auto thread = Thread::start([=] {
    for (int sum = 0;;) {
      auto number = numbers->next();
      if (*number < 0) throw std::runtime_error("below zero");
      // The sum lives as long as the thread, so 1, 2, 3 come back as 1, 3, 6.
      results->push(sum += *number);
    }
  });
  ASSERT_TRUE(thread);
  for (int number : {1, 2, 3}) numbers->push(std::make_unique<int>(number));
  for (int sum : {1, 3, 6}) EXPECT_EQ(results->wait(10), sum);
  EXPECT_FALSE(thread->error());
  EXPECT_FALSE(results->wait(0.001));
  numbers->push(std::make_unique<int>(-1));
  // The error is read after joining, when the thread has surely ended.
  thread->join();
  EXPECT_EQ(thread->error(), "below zero");
}

TEST(Threads, MayBeMissing) {
  setThreadsAvailable(false);
  EXPECT_FALSE(Thread::start([] {}));
  setThreadsAvailable(true);
  setenv("VASTREL_NO_THREAD", "1", 1);
  EXPECT_FALSE(Thread::start([] {}));
  unsetenv("VASTREL_NO_THREAD");
  EXPECT_TRUE(Thread::start([] {}));
}

TEST(Threads, ValuesCrossAsCopies) {
  auto inner = list({"text", 2, true});
  auto tree = table({{"list", inner}, {"again", inner}, {"name", "n"}});
  auto crossed = copyForThread(tree);
  ASSERT_TRUE(crossed);
  EXPECT_TRUE(deepEqual(*crossed, tree));
  // Equal in content, yet not the same table: sharing it would let two threads change it at once.
  EXPECT_FALSE((*crossed)["list"] == Value(inner));

  auto endless = table();
  endless->set("self", endless);
  EXPECT_FALSE(copyForThread(endless));
  // Takes the table out of itself again, so that it does not keep itself alive.
  endless->clear();
  EXPECT_FALSE(copyForThread(table({{"deep", list({function([](Args) { return Results(); })})}})));
}

TEST(System, PacksAndUnpacks) {
  std::string bytes(3'000'000, 'a');
  // Changes every seventh byte, so that the text is more than one long run.
  for (size_t i = 0; i < bytes.size(); i += 7) bytes[i] = char(i * i >> 5);
  for (const std::string& plain : {std::string(), std::string("short"), bytes}) {
    std::string packed = deflate(plain);
    // The limit is the largest size allowed: exactly the plain size passes, and one byte less is
    // refused below.
    EXPECT_EQ(inflate(packed, plain.size()).value_or("none"), plain);
    EXPECT_EQ(inflate(packed, SIZE_MAX).value_or("none"), plain);
    EXPECT_FALSE(inflate(packed.substr(0, packed.size() - 1), SIZE_MAX));
  }
  EXPECT_FALSE(inflate(deflate(bytes), bytes.size() - 1));
  EXPECT_FALSE(inflate("no stream", 100));
  EXPECT_FALSE(inflate("", 100));
}

TEST(System, TellsUnsetFromEmpty) {
  setenv("TARNWICK_EMPTY", "", 1);
  EXPECT_EQ(system().env("TARNWICK_EMPTY"), "");
  EXPECT_FALSE(system().env("TARNWICK_UNSET"));
  EXPECT_EQ(system().os(), "Linux");
  EXPECT_GT(system().processorCount(), 0);
  EXPECT_EQ(system().localTime(86400 * 365, "%Y"), "1971");
}

}  // namespace
}  // namespace host
