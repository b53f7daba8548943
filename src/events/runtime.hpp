// `Runtime`: events, which mods and services watch, and hooks, which mods wrap. Without a listener each costs one bit test: callers ask
// `wants` first and build payloads only then. When a handler fails, the game goes on as if that mod had not answered, and says so once.
#pragma once

#include <array>
#include <bitset>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <set>
#include <stdexcept>
#include <string>
#include <vector>

#include "base/function_ref.hpp"
#include "base/value.hpp"
#include "events/names.hpp"

namespace events {

using Listener = std::function<void(const Value& payload)>;
using Next = FunctionRef<Results(Args)>;
using Wrapper = std::function<Results(Next next, Args arguments)>;

// Thrown by a handler that was stopped because it did not return. It is not called again.
struct OutOfTime : std::runtime_error {
  using std::runtime_error::runtime_error;
};

// What one mod registered; it is switched off after it failed this often in a row.
struct Handler {
  static constexpr int MAX_FAILURES = 3;
  std::string owner;
  int failures = 0;
  bool off() const { return failures >= MAX_FAILURES; }
};

// A function value that knows its mod.
class Runtime;
struct ModFunction : Function {
  Handler handler;
  Runtime* runtime = nullptr;  // runs the function where the caller has no runtime
};

class Subscription {  // ends the subscription when it dies
 public:
  Subscription() = default;
  explicit Subscription(std::shared_ptr<void> listening) : listening_(std::move(listening)) {}
  void end() { listening_.reset(); }

 private:
  std::shared_ptr<void> listening_;
};

class Runtime {
 public:
  Runtime();
  ~Runtime();
  Runtime(const Runtime&) = delete;

  bool wants(Event event) const { return !muted_ && listened_[static_cast<size_t>(event)]; }
  void emit(Event event, const Value& payload);
  bool wantsHook(Hook hook) const { return !muted_ && wrapped_[static_cast<size_t>(hook)]; }
  // Runs the mods that wrap this hook around `next`, the built-in. Results come back as the mods left them: check them. Every wrapper gets
  // at least as many arguments as were given here, but of any kind. An exception of the built-in is thrown here even if a mod swallowed it.
  Results call(Hook hook, Next next, Args arguments);

  // High priority first, then in order of registration.
  [[nodiscard]] Subscription on(Event event, Listener listener, int priority, std::string_view owner);  // for the program itself
  void listen(Event event, Listener listener, int priority, std::string_view owner);                    // for a mod, until it leaves
  void wrap(Hook hook, Wrapper wrapper, std::string_view owner);                                        // the last one is outermost

  // Calls a function found in a mod's record, with the guards that it needs: never call one directly. None when it failed.
  std::optional<Results> run(const Value& operation, Args arguments);
  std::optional<Results> runDrawing(const Value& operation, Args arguments);  // for a function that may draw

  void reportError(std::string_view owner, std::string_view text);  // owner: a mod's id, or "base"
  void setErrorSink(std::function<void(std::string_view owner, std::string_view text)> sink);
  // Keep and restore the state of drawing around each handler that may draw; empty without graphics.
  void setDrawing(std::function<void()> keep, std::function<void()> restore);
  bool inDrawing() const { return drawing_ > 0; }  // a mod may draw now

  uint64_t serial() const { return serial_; }         // changes with every reset or load, never reused
  void renew();                                       // a new set of mods is being loaded
  uint64_t ownerEpoch(std::string_view owner) const;  // rises when a handler of that mod is taken away
  std::vector<std::string> owners(Hook hook) const;
  void remove(std::string_view owner);

  class Mute {  // while it lives no listener and no wrapper is called
   public:
    explicit Mute(Runtime& runtime) : runtime_(&runtime) { ++runtime.muted_; }
    Mute(Mute&& o) noexcept : runtime_(std::exchange(o.runtime_, nullptr)) {}
    ~Mute() {
      if (runtime_) --runtime_->muted_;
    }

   private:
    Runtime* runtime_;
  };
  [[nodiscard]] Mute mute() { return Mute(*this); }

  void reset();  // forgets all mods; the program's own subscriptions live on

 private:
  struct Drawing;
  struct Entry;
  struct Chain;  // never changed once made, so handlers may come and go while a chain is being run
  struct Call;
  using Chains = std::vector<Ref<Chain>>;

  Ref<Entry> addListener(Event event, Listener listener, int priority, std::string_view owner);
  void add(Ref<Chain>& chain, const Ref<Entry>& entry);
  void drop(const std::function<bool(const Entry&)>& goes);
  void blame(Handler& handler, std::string_view place, const std::string& error, bool outOfTime);

  Chains events_, hooks_;
  std::bitset<static_cast<size_t>(Event::Count)> listened_;
  std::bitset<static_cast<size_t>(Hook::Count)> wrapped_;
  int muted_ = 0, drawing_ = 0;
  uint64_t serial_ = 1;
  std::map<std::string, uint64_t, std::less<>> epochs_;
  std::map<std::string, std::set<std::string, std::less<>>, std::less<>> reported_;
  std::function<void(std::string_view, std::string_view)> sink_;
  std::function<void()> keepDrawing_, restoreDrawing_;
  std::shared_ptr<Runtime*> self_;  // lets subscriptions outlive this object
};

// `Runtime::run` for rules that have no runtime at hand: a mod's function brings its own.
std::optional<Results> run(const Value& operation, Args arguments);

}  // namespace events
