// `Runtime`: events, which mods and services watch, and hooks, which mods wrap. While nobody listens each costs
// one bit test: callers ask `wants` first and build payloads only then. A handler that fails harms nobody: the game
// goes on as if that mod had not answered, and says so once.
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

// Raised by a handler that was stopped because it did not return. It is not asked again.
struct OutOfTime : std::runtime_error {
  using std::runtime_error::runtime_error;
};

// What one mod registered; it is switched off after it failed this often in a row.
struct Handler {
  static constexpr int PATIENCE = 3;
  std::string owner;
  int failures = 0;
  bool off() const { return failures >= PATIENCE; }
};

// A function value that knows its mod.
class Runtime;
struct ModFunction : Function {
  Handler handler;
  Runtime* runtime = nullptr;  // that guards it where nobody else does
};

class Subscription {  // ends the listening when it dies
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
  // Runs the chain of claiming mods around `next`, the built-in; its results unchanged: check them. Everybody gets as many
  // arguments as were given here, of any kind. What the built-in raises comes out here, whatever the mods did about it.
  Results call(Hook hook, Next next, Args arguments);

  // High priority first, then in order of registration.
  [[nodiscard]] Subscription on(Event event, Listener listener, int priority, std::string_view owner);  // the program's own
  void listen(Event event, Listener listener, int priority, std::string_view owner);                    // until that owner leaves
  void wrap(Hook hook, Wrapper wrapper, std::string_view owner);                                        // the last one is outermost

  // An operation found in a mod's record, which is never called bare; none when it failed.
  std::optional<Results> run(const Value& operation, Args arguments);
  std::optional<Results> runDrawing(const Value& operation, Args arguments);  // one that may draw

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

  class Mute {  // while it lives nobody listens and nobody wraps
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
  struct Chain;  // never changed once made, so handlers may come and go while one is walked through
  struct Call;
  using Chains = std::vector<Ref<Chain>>;

  Ref<Entry> hear(Event event, Listener listener, int priority, std::string_view owner);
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
  std::shared_ptr<Runtime*> self_;  // for subscriptions that may outlive this
};

// `Runtime::run` for pure rules, which know no runtime: a mod's function brings its own.
std::optional<Results> run(const Value& operation, Args arguments);

}  // namespace events
