// `Runtime`: events, which mods and services watch, and hooks, which mods wrap. While nobody listens each costs
// one bit test: callers ask `wants` first and build payloads only then.
#pragma once

#include <bitset>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "base/function_ref.hpp"
#include "base/value.hpp"
#include "events/names.hpp"

namespace events {

using Listener = std::function<void(const Value& payload)>;
using Next = FunctionRef<Results(Args)>;
using Wrapper = std::function<Results(Next next, Args arguments)>;

class Subscription {  // ends the listening when it dies
 public:
  Subscription() = default;
  explicit Subscription(std::shared_ptr<bool> alive) : alive_(std::move(alive)) {}
  Subscription(Subscription&&) = default;
  Subscription& operator=(Subscription&& o) noexcept {
    end();
    alive_ = std::move(o.alive_);
    return *this;
  }
  ~Subscription() { end(); }
  void end() {
    if (alive_) *alive_ = false;
    alive_.reset();
  }

 private:
  std::shared_ptr<bool> alive_;
};

class Runtime {
 public:
  Runtime();
  ~Runtime();
  Runtime(const Runtime&) = delete;

  bool wants(Event event) const { return !muted_ && listened_[static_cast<size_t>(event)]; }
  void emit(Event event, const Value& payload);
  bool wantsHook(Hook hook) const { return !muted_ && wrapped_[static_cast<size_t>(hook)]; }
  // Runs the chain of claiming mods around `next`, the built-in; its results unchanged.
  Results call(Hook hook, Next next, Args arguments);

  // High priority first, then in order of registration.
  [[nodiscard]] Subscription on(Event event, Listener listener, int priority, std::string_view owner);
  void listen(Event event, Listener listener, int priority, std::string_view owner);  // until that owner leaves
  void wrap(Hook hook, Wrapper wrapper, std::string_view owner);                      // the last one is outermost

  // An operation found in a mod's record; none when it failed.
  std::optional<Results> run(const Value& operation, Args arguments);

  void reportError(std::string_view owner, std::string_view text);  // owner: a mod's id, or "base"
  void setErrorSink(std::function<void(std::string_view owner, std::string_view text)> sink);

  uint64_t serial() const;                            // changes with every reset or load, never reused
  void renew();                                       // a new set of mods was loaded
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

  void reset();  // forgets all mods and listeners

 private:
  struct State;
  std::unique_ptr<State> state_;
  std::bitset<static_cast<size_t>(Event::Count)> listened_;
  std::bitset<static_cast<size_t>(Hook::Count)> wrapped_;
  int muted_ = 0;
};

}  // namespace events
