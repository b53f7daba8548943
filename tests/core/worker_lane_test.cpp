/*
 * Checks the background worker, the lanes that queue requests for it, the bounded store and the
 * orderly end of a session. Entries wait in a lane until pump() hands them to the worker, and stay
 * in flight until complete() is called with the same key and epoch. The worker's thread waits at a
 * gate for each job, so the tests decide when a result comes. Lanes share one worker, so ending
 * the worker or outdating one lane also touches the others.
 */
#include "core/worker_lane.hpp"

#include <gtest/gtest.h>

#include <stdexcept>

#include "core/game_version.hpp"

namespace core {
namespace {

// The epoch is that of the lane at sending time; a result with another epoch is refused.
struct Job {
  std::string key;
  uint64_t epoch;
};
using Jobs = Worker<Job, Job>;

struct WorkerTest : testing::Test {
  SessionLifecycle lifecycle;
  int stops = 0;
  // Declared before worker, so it is destroyed after it; the thread may still be reading from it
  // until then.
  host::Channel<int> gate;  // the worker does a job for each number
  std::unique_ptr<Jobs> worker = std::make_unique<Jobs>(AnyWorker::Options{"test", {}, [this] { ++stops; }}, lifecycle, [this](Job job) {
    if (gate.next() < 0) throw std::runtime_error("broken");
    return job;
  });
  // lane keeps the default limits, which allow two in flight; other allows three.
  Lane<int> lane{*worker}, other{*worker, {.inflight = 3}};
  std::vector<std::string> sent;

  ~WorkerTest() override {
    // Lets a thread that still waits at the gate go on, before the members are destroyed.
    for (int i = 0; i < 10; ++i) gate.push(1);
  }
  // Makes the callback for pump(): it notes the key, sends the job and returns the key to track it
  // by, or nothing when the worker does not take the job.
  auto sender(Lane<int>& to) {
    return [this, &to](Lane<int>::Entry& entry) -> std::optional<std::string> {
      sent.push_back(entry.key);
      if (!worker->push({entry.key, to.epoch()})) return {};
      return entry.key;
    };
  }
  std::vector<std::string> pump(Lane<int>& from) {
    sent.clear();
    from.pump(sender(from));
    return sent;
  }
  Job next() {
    Job result;
    gate.push(1);
    // Also ends when the worker stops, so a failure gives an empty job instead of an endless loop.
    for (bool came = false; !came && worker->running();)
      worker->drain(1, [&](Job job) {
        result = std::move(job);
        return came = true;
      });
    return result;
  }
};

using Keys = std::vector<std::string>;

TEST_F(WorkerTest, UrgentRequestsOvertakeWhatWasNotSentYet) {
  ASSERT_TRUE(worker->ensure());
  for (const char* key : {"hint1", "hint2", "hint3"}) lane.push(key, 0, false);
  lane.push("now", 0, true);
  EXPECT_TRUE(lane.promote("hint3", true));  // behind what is in front already
  EXPECT_TRUE(lane.promote("hint1", false));
  EXPECT_FALSE(lane.promote("unknown", true));
  lane.forget("hint1");
  // The queue is now, hint3, hint2 after hint1 was forgotten, and two may be in flight.
  EXPECT_EQ(pump(lane), (Keys{"now", "hint3"}));
  // The first number counts what waits, the second what is in flight.
  EXPECT_EQ(lane.pending(), std::pair(size_t(1), size_t(2)));
  EXPECT_EQ(pump(lane), Keys());

  Job done = next();
  EXPECT_EQ(done.key, "now");
  // Refused: hint2 was not sent yet. Below, a wrong epoch and a second completion are refused as
  // well.
  EXPECT_FALSE(lane.complete("hint2", done.epoch));
  EXPECT_FALSE(lane.complete("now", done.epoch + 1));
  EXPECT_EQ(lane.complete("now", done.epoch)->key, "now");
  EXPECT_FALSE(lane.complete("now", done.epoch));
  EXPECT_EQ(pump(lane), Keys{"hint2"});
  EXPECT_FALSE(lane.idle());
}

TEST_F(WorkerTest, LimitsOfOnePump) {
  ASSERT_TRUE(worker->ensure());
  Lane<int> limited(*worker, {.inflight = 9, .sent = 2, .examined = 3});
  for (const char* key : {"a", "b", "c", "d", "e", "f"}) limited.push(key, 0, false);
  limited.forget("a");
  limited.forget("b");
  // Forgotten entries still count as examined: a, b and c use up the three, so just c is sent. The
  // next pump stops at two sent.
  EXPECT_EQ(pump(limited), Keys{"c"});
  EXPECT_EQ(pump(limited), (Keys{"d", "e"}));
  limited.pump([](auto&) { return std::nullopt; });
  EXPECT_EQ(limited.pending(), std::pair(size_t(0), size_t(3)));  // a refused entry is gone

  // Two jobs under one tracking key are one unit of the budget, and one result retires it.
  Lane<int> shared(*worker, {.inflight = 2});
  for (const char* key : {"x", "y", "z"}) shared.push(key, 0, true);
  // x and y share the key "same", so with z there are two keys in flight, which fits the budget of
  // 2. Completing "same" gives back the later entry, y.
  shared.pump([](auto& entry) { return entry.key == "z" ? "z" : "same"; });
  EXPECT_EQ(shared.pending(), std::pair(size_t(0), size_t(2)));
  EXPECT_EQ(shared.complete("same", 0)->key, "y");
  EXPECT_EQ(shared.pending().second, 1u);
}

TEST_F(WorkerTest, AnOutdatedLaneStrandsNoOther) {
  ASSERT_TRUE(worker->ensure());
  for (const char* key : {"a", "b"}) lane.push(key, 0, true);
  for (const char* key : {"hint", "first", "second"}) other.push(key, 0, key[0] != 'h');
  pump(lane);
  EXPECT_EQ(pump(other), (Keys{"first", "second", "hint"}));
  other.push("third", 0, true);
  other.push("later", 0, false);
  lane.bump();
  EXPECT_TRUE(lane.idle());
  EXPECT_FALSE(lane.complete("a", 0));
  EXPECT_EQ(lane.epoch(), 1u);
  // Outdating lane puts what other had in flight back into its queue: three sent before, plus
  // third and later, make 5. Urgent ones go first again, so hint falls behind third.
  EXPECT_EQ(other.pending(), std::pair(size_t(5), size_t(0)));
  EXPECT_EQ(pump(other), (Keys{"first", "second", "third"}));
}

TEST_F(WorkerTest, EndsAndStartsAfresh) {
  // A worker that was not started takes no jobs.
  EXPECT_FALSE(worker->push({}));
  EXPECT_EQ(pump(lane), Keys());
  ASSERT_TRUE(worker->ensure());
  lane.push("a", 0, true);
  pump(lane);
  // The thread may be waiting at the gate with job a and needs a number to come to its end.
  gate.push(1);
  lifecycle.endProcess();
  EXPECT_FALSE(worker->running());
  EXPECT_TRUE(lane.idle());
  EXPECT_EQ(stops, 1);
  ASSERT_TRUE(worker->ensure());
  worker->push({"fresh", 7});
  EXPECT_EQ(next().key, "fresh");  // nothing of the first thread is left
  gate.push(1);
  lifecycle.endProcess();
  EXPECT_EQ(stops, 2);  // registered once
}

TEST_F(WorkerTest, AFailureIsForGood) {
  ASSERT_TRUE(worker->ensure());
  lane.push("a", 0, true);
  pump(lane);
  // A negative number makes the job throw on the worker's thread.
  gate.push(-1);
  while (worker->drain(1, [](Job) { return true; })) {
  }
  EXPECT_EQ(stops, 1);
  EXPECT_TRUE(lane.idle());
  EXPECT_FALSE(worker->ensure());
  worker->shutdown();
  EXPECT_FALSE(worker->ensure());

  host::setThreadsAvailable(false);
  Jobs without({"none", {}, {}}, lifecycle, [](Job job) { return job; });
  EXPECT_FALSE(without.ensure());
  host::setThreadsAvailable(true);
  // The refusal is remembered: threads are available again, but this worker does not start any
  // more.
  EXPECT_FALSE(without.ensure());
  Jobs incapable({"incapable", [] { return false; }, {}}, lifecycle, [](Job job) { return job; });
  EXPECT_FALSE(incapable.ensure());
}

TEST(Store, DropsWhatWasNotUsedForLongest) {
  // use() marks an entry as recently used, get() does not. So c pushes out b in the first round
  // and a in the second.
  for (bool use : {true, false}) {
    Store<int> store(2);
    store.set("a", 1);
    store.set("b", 2);
    EXPECT_EQ(*(use ? store.use("a") : store.get("a")), 1);
    store.set("c", 3);
    EXPECT_EQ(store.get("a") != nullptr, use);
    EXPECT_EQ(store.get("b") != nullptr, !use);
    store.setCap(0);
    // A smaller cap drops nothing by itself; the next set() applies it, and with a cap of 0 not
    // even d stays.
    EXPECT_EQ(store.count(), 2u);
    EXPECT_EQ(store.take("c"), 3);
    EXPECT_FALSE(store.take("c"));
    store.set("d", 4);
    EXPECT_EQ(store.count(), 0u);
  }
}

TEST(SessionLifecycle, EndsEverythingInOrder) {
  SessionLifecycle lifecycle;
  std::string order;
  auto first = lifecycle.registerProcessShutdown([&] { order += "1"; });
  auto second = lifecycle.registerProcessShutdown([&]() -> void {
    order += "2";
    throw std::runtime_error("stuck");
  });
  {
    // The registration lasts as long as its handle, which is gone after this block, so no x
    // appears.
    auto gone = lifecycle.registerProcessShutdown([&] { order += "x"; });
  }
  auto third = lifecycle.registerProcessShutdown([&] { order += "3"; });
  lifecycle.endProcess();
  // The exception of the second callback does not keep the third from running.
  EXPECT_EQ(order, "123");
}

}  // namespace
}  // namespace core
