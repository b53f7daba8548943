// Background workers that prepare, off the main thread, what it would otherwise build inside a frame.
// A `Worker` is one thread. A `Lane` is one kind of job on it: its queue stays on the main thread, where requests can still
// overtake and be dropped, and only a few jobs are at the worker at once. A `Store` keeps the newest results.
// Where there are no threads `ensure` answers false and the owner does the work itself. All of this is for the main thread.
#pragma once

#include <functional>
#include <optional>
#include <string>
#include <unordered_map>

#include "base/ref.hpp"
#include "core/session_lifecycle.hpp"
#include "host/threads.hpp"

namespace core {

class AnyLane {
 public:
  virtual ~AnyLane() = default;
  virtual void clear() = 0;            // drops what is queued and what is at the worker; the epoch stays
  virtual void requeueInflight() = 0;  // the worker lost its jobs: they go back to the heads of their queues
};

class AnyWorker {
 public:
  struct Options {
    std::string name;               // in log lines
    std::function<bool()> capable;  // a further condition for starting the thread; empty: none
    std::function<void()> onStop;   // after a failure or shutdown: the owner resets its stores
  };
  AnyWorker(Options options, SessionLifecycle& lifecycle) : options_(std::move(options)), lifecycle_(lifecycle) {}
  AnyWorker(const AnyWorker&) = delete;
  virtual ~AnyWorker() = default;

  bool ensure();  // starts the thread on first use; false for good once that or the thread failed
  bool running() const { return state_ == State::Running; }
  void clearInbox(const AnyLane* except = nullptr);
  void fail(std::string_view reason = {});  // switched off for the rest of the process
  void shutdown();                          // waits for the thread; the next `ensure` starts a new one

 protected:
  virtual std::function<void()> body() = 0;  // what a new thread runs, over new channels
  virtual void clearCommands() = 0;
  virtual void sendQuit() = 0;
  void end();
  std::optional<std::string> error() const { return thread_ ? thread_->error() : std::nullopt; }

 private:
  template <class T>
  friend class Lane;
  void quit();
  void stop();

  enum class State { Untried, Running, Off } state_ = State::Untried;
  Options options_;
  SessionLifecycle& lifecycle_;
  std::optional<SessionLifecycle::Entry> atExit_;
  std::unique_ptr<host::Thread> thread_;  // the thread of a failed worker is joined only at the end
  std::vector<AnyLane*> lanes_;
};

// `Job` and `Made` cross threads: plain structs without counted references. What `work` throws switches the worker off. Every result must
// carry the key and the epoch of its job.
template <class Job, class Made>
class Worker final : public AnyWorker {
 public:
  using Work = std::function<Made(Job)>;  // runs on the thread, which has a copy of its own
  Worker(Options options, SessionLifecycle& lifecycle, Work work) : AnyWorker(std::move(options), lifecycle), work_(std::move(work)) {}
  ~Worker() override { end(); }

  bool push(Job job) {
    if (!running()) return false;
    commands_->push(std::move(job));
    return true;
  }
  // Passes finished results to `handle` until it has answered true `cap` times.
  bool drain(size_t cap, const std::function<bool(Made)>& handle) {
    if (!running()) return false;
    if (auto reason = error()) {
      fail(*reason);
      return false;
    }
    auto results = results_;
    for (size_t counted = 0; counted < cap;) {
      auto made = results->pop();
      if (!made) break;
      if (handle(std::move(*made))) ++counted;
    }
    return running();
  }

 private:
  using Commands = host::Channel<std::optional<Job>>;  // none: quit
  std::function<void()> body() override {
    commands_ = std::make_shared<Commands>();
    results_ = std::make_shared<host::Channel<Made>>();
    return [commands = commands_, results = results_, work = work_] {
      while (auto job = commands->next()) results->push(work(std::move(*job)));
    };
  }
  void clearCommands() override { commands_->clear(); }
  void sendQuit() override { commands_->push(std::nullopt); }

  Work work_;
  std::shared_ptr<Commands> commands_;
  std::shared_ptr<host::Channel<Made>> results_;
};

struct LaneLimits {
  size_t inflight = 2;                     // jobs at the worker at once
  std::optional<size_t> sent, examined{};  // most jobs sent, and entries looked at, in one `pump`
};

template <class T>
class Lane final : public AnyLane {
 public:
  struct Entry {
    std::string key;
    T item;
    bool front = false;  // wanted soon; false: only a hint for later
    bool dead = false;   // dropped, but still in its queue
    uint64_t seq = 0;    // order of pushes
    uint32_t refs = 0;
  };

  explicit Lane(AnyWorker& worker, LaneLimits limits = {}) : worker_(worker), limits_(limits) { worker_.lanes_.push_back(this); }
  ~Lane() override { std::erase(worker_.lanes_, this); }

  uint64_t epoch() const { return epoch_; }
  Ref<Entry> queued(const std::string& key) const {
    auto at = byKey_.find(key);
    return at == byKey_.end() ? nullptr : at->second;
  }
  // False: nothing is queued under this key, so push it. Going to the front means behind what waits there already.
  bool promote(const std::string& key, bool front) {
    Ref<Entry> entry = queued(key);
    if (entry && front && !entry->front) {
      std::erase(low_, entry);
      entry->front = true;
      high_.push_back(entry);
    }
    return bool(entry);
  }
  Ref<Entry> push(const std::string& key, T item, bool front) {
    auto entry = Ref<Entry>(new Entry{key, std::move(item), front, false, ++pushes_});
    (front ? high_ : low_).push_back(entry);
    return byKey_[key] = entry;
  }
  void forget(const std::string& key) {
    if (Ref<Entry> entry = queued(key)) entry->dead = true;
    byKey_.erase(key);
  }

  // `send` pushes the job and answers the key under which its result will come back; none drops the entry.
  void pump(const std::function<std::optional<std::string>(Entry&)>& send) {
    size_t sent = 0, examined = 0;
    while (worker_.running() && inflight_.size() < limits_.inflight && sent < limits_.sent.value_or(SIZE_MAX) &&
           examined < limits_.examined.value_or(SIZE_MAX)) {
      auto& queue = high_.empty() ? low_ : high_;
      if (queue.empty()) return;
      Ref<Entry> entry = queue.front();
      queue.pop_front();
      ++examined;
      if (entry->dead) continue;
      if (queued(entry->key) == entry) byKey_.erase(entry->key);  // a newer entry may have taken the key
      auto tracked = send(*entry);
      if (!tracked) continue;
      inflight_[*tracked] = entry;
      ++sent;
    }
  }
  // The entry whose result arrived; none for a result that is out of date.
  Ref<Entry> complete(const std::string& key, uint64_t epoch) {
    auto at = inflight_.find(key);
    if (at == inflight_.end() || epoch != epoch_) return nullptr;
    Ref<Entry> entry = at->second;
    inflight_.erase(at);
    return entry;
  }
  void bump() {  // everything asked for so far is out of date
    ++epoch_;
    worker_.clearInbox(this);
    clear();
  }

  void clear() override {
    high_.clear();
    low_.clear();
    byKey_.clear();
    inflight_.clear();
  }
  void requeueInflight() override {
    std::vector<Ref<Entry>> entries;
    for (const auto& [key, entry] : inflight_) entries.push_back(entry);
    inflight_.clear();
    std::sort(entries.begin(), entries.end(), [](const auto& a, const auto& b) { return a->seq > b->seq; });
    for (const auto& entry : entries) {
      (entry->front ? high_ : low_).push_front(entry);
      byKey_[entry->key] = entry;
    }
  }
  bool idle() const { return inflight_.empty() && byKey_.empty(); }
  std::pair<size_t, size_t> pending() const { return {byKey_.size(), inflight_.size()}; }  // queued; at the worker

 private:
  AnyWorker& worker_;
  LaneLimits limits_;
  uint64_t epoch_ = 0, pushes_ = 0;
  std::deque<Ref<Entry>> high_, low_;                             // oldest first
  std::unordered_map<std::string, Ref<Entry>> byKey_, inflight_;  // queued; at the worker, by the key of the result
};

// The results used last, up to `cap`. Mind the names: `use` counts as a use, `get` does not.
template <class V>
class Store {
 public:
  explicit Store(size_t cap) : cap_(cap) {}

  void setCap(size_t cap) { cap_ = cap; }  // the next `set` drops what is too much
  void set(const std::string& key, V value) {
    items_.insert_or_assign(key, Item{std::move(value), ++tick_});
    while (items_.size() > cap_)
      items_.erase(
          std::min_element(items_.begin(), items_.end(), [](const auto& a, const auto& b) { return a.second.used < b.second.used; }));
  }
  V* get(const std::string& key) {
    auto at = items_.find(key);
    return at == items_.end() ? nullptr : &at->second.value;
  }
  V* use(const std::string& key) {
    auto at = items_.find(key);
    if (at == items_.end()) return nullptr;
    at->second.used = ++tick_;
    return &at->second.value;
  }
  std::optional<V> take(const std::string& key) {
    auto item = items_.extract(key);
    return item ? std::optional<V>(std::move(item.mapped().value)) : std::nullopt;
  }
  void remove(const std::string& key) { items_.erase(key); }
  size_t count() const { return items_.size(); }
  void clear() { items_.clear(); }

 private:
  struct Item {
    V value;
    uint64_t used;
  };
  size_t cap_;
  uint64_t tick_ = 0;
  std::unordered_map<std::string, Item> items_;
};

}  // namespace core
