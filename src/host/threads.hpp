// Background threads and the channels between them. Nothing counted (`Ref`, `Value`) is ever shared: messages are
// plain structs that are moved, `shared_ptr<const T>`, or value trees copied by `copyForThread`.
#pragma once

#include <chrono>
#include <condition_variable>
#include <deque>
#include <functional>
#include <memory>
#include <mutex>
#include <optional>
#include <string>

#include "base/value.hpp"

namespace host {

template <class T>
class Channel {
 public:
  void push(T message) {
    std::lock_guard lock(mutex_);
    messages_.push_back(std::move(message));
    arrived_.notify_one();
  }
  std::optional<T> pop() {
    std::lock_guard lock(mutex_);
    return take();
  }
  std::optional<T> wait(double seconds) {
    std::unique_lock lock(mutex_);
    arrived_.wait_for(lock, std::chrono::duration<double>(seconds), [&] { return !messages_.empty(); });
    return take();
  }
  T next() {  // waits as long as it takes
    std::unique_lock lock(mutex_);
    arrived_.wait(lock, [&] { return !messages_.empty(); });
    return *take();
  }
  void clear() {
    std::deque<T> gone;
    std::lock_guard lock(mutex_);
    gone.swap(messages_);
  }
  size_t count() const {
    std::lock_guard lock(mutex_);
    return messages_.size();
  }

 private:
  std::optional<T> take() {
    if (messages_.empty()) return {};
    std::optional<T> message(std::move(messages_.front()));
    messages_.pop_front();
    return message;
  }
  mutable std::mutex mutex_;
  std::condition_variable arrived_;
  std::deque<T> messages_;
};

// A value tree of its own, sharing nothing; none when it holds what cannot cross (functions, records).
std::optional<Value> copyForThread(const Value& value);

class Thread {
 public:
  // Null where threads are not available or `VASTREL_NO_THREAD` is 1: the caller does the work itself.
  static std::unique_ptr<Thread> start(std::function<void()> body);
  // For waits that cannot be cancelled. The process may end while it runs, so it must touch only what it owns.
  static bool startDetached(std::function<void()> body);
  ~Thread();  // joins
  void join();
  std::optional<std::string> error() const;  // the exception that ended the body

 private:
  struct State;
  explicit Thread(std::shared_ptr<State> state);
  std::shared_ptr<State> state_;
};
void setThreadsAvailable(bool available);  // a run without threads

}  // namespace host
