/*
 * Runs functions on threads with their exceptions caught, and copies value trees for handing to
 * another thread. `start` gives a `Thread` that keeps the error and is joined at the latest by its
 * destructor; `startDetached` gives nothing to wait for and drops the error. Both refuse while
 * threads are switched off by `setThreadsAvailable` or the environment.
 */
#include "host/threads.hpp"

#include <atomic>
#include <cstdlib>
#include <thread>

#include "base/guard.hpp"
#include "base/table.hpp"

namespace host {
namespace {

constexpr int DEEPEST = 200;  // a table that contains itself would never end

std::atomic<bool> available{true};

bool threadsAvailable() {
  const char* without = std::getenv("VASTREL_NO_THREAD");
  return available && !(without && std::string_view(without) == "1");
}

std::optional<Value> copied(const Value& value, int depth) {
  // The root has depth 0, so anything 201 levels below it makes the whole copy fail, as a single
  // function or object does.
  if (value.isFunction() || value.isObject() || depth > DEEPEST) return {};
  if (value.isText()) return Value(value.text());
  if (!value.isTable()) return value;
  auto made = table();
  made->reserve(value.table()->size());
  for (const auto& [key, field] : *value.table()) {
    auto own = copied(field, depth + 1);
    if (!own) return {};
    made->insert(*copied(key, depth), std::move(*own));
  }
  return Value(made);
}

}  // namespace

std::optional<Value> copyForThread(const Value& value) { return copied(value, 0); }

void setThreadsAvailable(bool on) { available = on; }

struct Thread::State {
  std::thread thread;
  mutable std::mutex mutex;
  std::optional<std::string> error;
};

Thread::Thread(std::shared_ptr<State> state) : state_(std::move(state)) {}
Thread::~Thread() { join(); }

std::unique_ptr<Thread> Thread::start(std::function<void()> body) {
  if (!threadsAvailable()) return nullptr;
  auto state = std::make_shared<State>();
  // The thread holds a plain pointer to the state. It stays valid because `~Thread` joins before
  // the state is released.
  auto run = [state = state.get(), body = std::move(body)]() mutable {
    auto done = guard(body);
    body = nullptr;  // its captures are destroyed on this thread
    std::lock_guard lock(state->mutex);
    if (!done) state->error = done.error();
  };
  // Creating a thread throws when the system has none to give; the body has not run then, and the
  // caller gets null.
  if (!guard([&] { state->thread = std::thread(std::move(run)); })) return nullptr;
  return std::unique_ptr<Thread>(new Thread(std::move(state)));
}

bool Thread::startDetached(std::function<void()> body) {
  if (!threadsAvailable()) return false;
  // The inner guard is needed because an exception that leaves a thread's function ends the
  // process.
  return guard([&] { std::thread([body = std::move(body)] { (void)guard(body); }).detach(); }).has_value();
}

void Thread::join() {
  if (state_->thread.joinable()) state_->thread.join();
}

std::optional<std::string> Thread::error() const {
  // There is no error while the body still runs either, so the answer is final only after `join`.
  std::lock_guard lock(state_->mutex);
  return state_->error;
}

}  // namespace host
