// `Stream` and `AssetStream`: prepare pictures before they are needed. One worker reads and prepares, and a frame hands at most one of them
// to the graphics card, so that none is delayed. `get` never waits for the worker: it makes what is still missing at once, and without
// threads all of it.
#pragma once

#include <atomic>

#include "base/fiber.hpp"
#include "base/function_ref.hpp"
#include "base/result.hpp"
#include "core/worker_lane.hpp"

namespace core {
struct Services;
}

namespace gen3 {

class AssetStream;

class Stream {  // the queue and the worker that all kinds of pictures of a game share
 public:
  static constexpr double UPLOAD_BUDGET = 0.002;  // seconds. No slice is cut short, but the profile reports longer ones
  static constexpr size_t MAX_DECODED = 4, MAX_PENDING = 64;

  using Cancelled = std::function<bool()>;
  using Upload = std::function<void()>;  // on the main thread; `Fiber::pause` ends a slice
  // Runs on the worker, so it must own all that it reads. Answers what the main thread has to do with the result.
  using Work = std::function<Result<Upload>(const Cancelled& cancelled)>;

  explicit Stream(const core::Services& services);
  ~Stream();

  bool hasWorker() { return worker_ && worker_->ensure(); }  // false: there are no threads, or ours failed
  void poll();                                               // takes what the worker made, and gives it more to do
  void update();                                             // once a frame
  void frameComplete() { uploadedThisFrame_ = false; }       // the picture is drawn
  void cancelPending();

 private:
  friend class AssetStream;
  struct Job {
    uint64_t id;
    AssetStream* owner;
    std::string key;
    int priority;
    Work work;     // none: the worker has it, or had it
    bool picture;  // false: the result is used as soon as it comes
    Upload upload{};
    std::unique_ptr<base::Fiber> slices{};
    std::shared_ptr<std::atomic<bool>> cancelled = std::make_shared<std::atomic<bool>>(false);
  };
  struct Sent {
    uint64_t id;
    Work work;
    std::shared_ptr<std::atomic<bool>> cancelled;
  };
  struct Prepared {
    uint64_t id;
    Result<Upload> upload;
    double seconds;
  };

  static Prepared prepare(Sent job);
  void acceptResult(Prepared made);
  std::shared_ptr<Job> nextJob(FunctionRef<bool(const Job&)> fits) const;
  void cancel(FunctionRef<bool(const Job&)> which);
  void logProfile(const AssetStream& kind, const std::string& key, std::string_view phase, double seconds, std::string_view route) const;
  std::shared_ptr<Job> find(const AssetStream& kind, std::string_view key) const;
  void push(AssetStream& kind, const std::string& key, Work work, int priority, bool picture);

  std::unique_ptr<core::Worker<Sent, Prepared>> worker_;
  std::vector<std::shared_ptr<Job>> queue_;  // in order of request
  uint64_t serial_ = 0, active_ = 0;         // `active_`: the job at the worker; 0: none
  bool uploadedThisFrame_ = false, profiled_;
};

class AssetStream {  // one kind of picture, or of anything else that is prepared ahead
 public:
  enum Where { WORKER, MAIN_THREAD };
  using Preparation = std::function<Stream::Work(const std::string& key, Where where)>;  // none: only the main thread can prepare it

  // Without a stream only `get` does anything.
  AssetStream(Stream* stream, std::string_view kind, Preparation preparation = {})
      : stream_(stream), kind_(kind), preparation_(std::move(preparation)) {}
  AssetStream(const AssetStream&) = delete;
  ~AssetStream() { clear(); }

  void prefetch(const std::string& key, std::optional<int> priority = {});  // lower goes first
  Result<> get(const std::string& key);
  // For work that the kind's own preparation does not cover. It replaces what waits under this key.
  void submit(const std::string& key, Stream::Work work, int priority);
  void retain(FunctionRef<bool(const std::string& key)> wanted);  // drops all others
  void clear();

 private:
  friend class Stream;

  Stream* stream_;
  std::string_view kind_;
  Preparation preparation_;
};

}  // namespace gen3
