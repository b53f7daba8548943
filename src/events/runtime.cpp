/*
 * Keeps one chain of handlers for each event and hook and runs them so that a failing mod does not
 * stop the game. Adding or removing a handler builds a new chain and swaps it in, and the bits
 * that `wants` and `wantsHook` test are updated with it. `emit` walks its chain from the front;
 * `call` starts at the back, and each wrapper reaches the rest through `next`, down to the
 * built-in. Failures go to `blame`, which reports them, counts them and takes the handler out when
 * it has used up its chances.
 */
#include "events/runtime.hpp"

#include <algorithm>

#include "base/budget.hpp"
#include "base/guard.hpp"
#include "base/logger.hpp"

namespace events {

static constexpr size_t LINES_PER_OWNER = 100;  // a mod whose errors always differ must not fill the memory

struct Runtime::Entry {
  uint32_t refs = 0;
  Handler handler;
  int priority = 0;
  Listener listener;  // for an event
  Wrapper wrapper;    // for a hook
  bool own = false;   // the program's: outlives the mods
  bool gone = false;  // removed while its chain is being run
};

struct Runtime::Chain {
  uint32_t refs = 0;
  std::vector<Ref<Entry>> entries;
};

static bool draws(Hook hook) {
  switch (hook) {
    case Hook::RenderLetterbox:
    case Hook::RenderCompose:
    case Hook::RenderOutput:
    case Hook::RenderHud:
    case Hook::RenderWindow:
    case Hook::BattleOverlay:
      return true;
    default:
      return false;
  }
}

Runtime::Runtime()
    : events_(static_cast<size_t>(Event::Count)), hooks_(static_cast<size_t>(Hook::Count)), self_(std::make_shared<Runtime*>(this)) {}
Runtime::~Runtime() = default;

void Runtime::add(Ref<Chain>& chain, const Ref<Entry>& entry) {
  auto longer = make<Chain>();
  if (chain) longer->entries = chain->entries;
  auto& entries = longer->entries;
  // Stops at the first strictly lower priority, so equals stay in order of registration: a new 5
  // goes behind 10, 5, 5, and a new 7 goes between 10 and 5. Wrappers all have priority 0 and so
  // are appended.
  auto at = std::find_if(entries.begin(), entries.end(), [&](const auto& e) { return e->priority < entry->priority; });
  entries.insert(at, entry);
  chain = longer;
}

void Runtime::drop(const std::function<bool(const Entry&)>& goes) {
  auto shorten = [&](Ref<Chain>& chain) {
    if (!chain || std::none_of(chain->entries.begin(), chain->entries.end(), [&](const auto& e) { return goes(*e); })) return;
    auto rest = make<Chain>();
    for (const auto& entry : chain->entries) {
      if (goes(*entry)) {
        // A chain that is being run still holds this entry; the flag makes it pass over the
        // handler.
        entry->gone = true;
        ++epochs_[entry->handler.owner];
      } else {
        rest->entries.push_back(entry);
      }
    }
    // An empty chain becomes null, because the bits below are set from whether there is a chain.
    chain = rest->entries.empty() ? nullptr : rest;
  };
  for (size_t i = 0; i < events_.size(); ++i) {
    shorten(events_[i]);
    listened_.set(i, bool(events_[i]));
  }
  for (size_t i = 0; i < hooks_.size(); ++i) {
    shorten(hooks_[i]);
    wrapped_.set(i, bool(hooks_[i]));
  }
}

Ref<Runtime::Entry> Runtime::addListener(Event event, Listener listener, int priority, std::string_view owner) {
  auto entry = make<Entry>();
  entry->handler.owner = owner;
  entry->priority = priority;
  entry->listener = std::move(listener);
  add(events_[static_cast<size_t>(event)], entry);
  listened_.set(static_cast<size_t>(event));
  return entry;
}

void Runtime::listen(Event event, Listener listener, int priority, std::string_view owner) {
  addListener(event, std::move(listener), priority, owner);
}

Subscription Runtime::on(Event event, Listener listener, int priority, std::string_view owner) {
  auto entry = addListener(event, std::move(listener), priority, owner);
  entry->own = true;
  // Holding the entry keeps its address from being used again, so the comparison can match no
  // other one. The weak pointer fails to lock once the runtime is gone, and then there is nothing
  // to remove.
  auto end = [entry, runtime = std::weak_ptr(self_)](void*) {
    if (auto alive = runtime.lock()) (*alive)->drop([&](const Entry& e) { return &e == entry.get(); });
  };
  // The pointer is null, but a shared_ptr made with a deleter still calls it when the last copy
  // goes.
  return Subscription(std::shared_ptr<void>(nullptr, end));
}

void Runtime::wrap(Hook hook, Wrapper wrapper, std::string_view owner) {
  auto entry = make<Entry>();
  entry->handler.owner = owner;
  entry->wrapper = std::move(wrapper);
  add(hooks_[static_cast<size_t>(hook)], entry);
  wrapped_.set(static_cast<size_t>(hook));
}

// Runs a mod's code; the message of what it raised. Raising OutOfTime sets `outOfTime`.
template <class F>
static Result<> attempt(F&& body, bool& outOfTime) {
  return guard([&] {
    try {
      body();
    } catch (const OutOfTime&) {
      outOfTime = true;
      // Thrown on so that guard still makes an error with its message.
      throw;
    }
  });
}

void Runtime::blame(Handler& handler, std::string_view place, const std::string& error, bool outOfTime) {
  reportError(handler.owner, place.empty() ? error : std::string(place) + ": " + error);
  // Running out of time uses up all chances at once; other errors add one.
  handler.failures = outOfTime ? Handler::MAX_FAILURES : handler.failures + 1;
  // Matches by address, so it finds listeners and wrappers. The handler of a ModFunction is in no
  // chain; there `run` checks off() before each call.
  if (handler.off()) drop([&](const Entry& e) { return &e.handler == &handler; });
}

void Runtime::emit(Event event, const Value& payload) {
  if (!wants(event)) return;
  // This reference keeps the chain alive when a listener adds or removes handlers and events_ gets
  // another one.
  Ref<Chain> chain = events_[static_cast<size_t>(event)];
  for (const auto& entry : chain->entries) {
    if (entry->gone) continue;
    bool outOfTime = false;
    if (auto done = attempt([&] { entry->listener(payload); }, outOfTime))
      entry->handler.failures = 0;
    else
      blame(entry->handler, nameOf(event), done.error(), outOfTime);
  }
}

// A count and not a flag, since drawing handlers nest when one calls `next`. With a null runtime
// it does nothing, and end() may be called twice.
struct Runtime::Drawing {
  explicit Drawing(Runtime* runtime) : runtime(runtime) {
    if (!runtime) return;
    if (runtime->keepDrawing_) runtime->keepDrawing_();
    ++runtime->drawing_;
  }
  ~Drawing() { end(); }
  void end() {
    if (!runtime) return;
    --runtime->drawing_;
    if (runtime->restoreDrawing_) runtime->restoreDrawing_();
    runtime = nullptr;
  }
  Runtime* runtime;
};

struct Runtime::Call {
  Runtime& runtime;
  Hook hook;
  const Chain& chain;
  Next builtIn;
  size_t count;                // number of arguments: the next one in the chain gets at least as many
  std::exception_ptr failure;  // the built-in's own exception: no mod is blamed for it

  // `left` is the number of wrappers still ahead. With two, run(2) calls entries[1], its `next`
  // calls entries[0], and run(0) is the built-in.
  Results run(size_t left, Args given) {
    if (failure) std::rethrow_exception(failure);  // a mod swallowed the exception and calls `next` again
    // A mod may call `next` with fewer arguments; the missing ones are filled with empty values,
    // and surplus ones pass through.
    if (given.size() < count) {
      std::vector<Value> all(given.begin(), given.end());
      all.resize(count);
      return run(left, all);
    }
    if (left == 0) {
      try {
        return builtIn(given);
      } catch (const std::exception&) {
        // On its way out the exception crosses the guard of each wrapper and would look like that
        // mod's error. Remembering it lets the check after the guard throw it on before anyone is
        // blamed.
        failure = std::current_exception();
        throw;
      }
    }
    const Ref<Entry>& entry = chain.entries[left - 1];
    if (entry->gone) return run(left - 1, given);

    std::optional<Results> last;
    Results answer;
    auto next = [&](Args passed) {
      last = run(left - 1, passed);
      return *last;
    };
    bool outOfTime = false;
    Drawing drawing(draws(hook) ? &runtime : nullptr);
    auto done = attempt([&] { answer = entry->wrapper(next, given); }, outOfTime);
    // Ends before the fallback below, so that the rest of the chain starts with the drawing state
    // restored.
    drawing.end();
    if (failure) std::rethrow_exception(failure);
    if (done) {
      entry->handler.failures = 0;
      return answer;
    }
    runtime.blame(entry->handler, nameOf(hook), done.error(), outOfTime);
    // If the wrapper failed after `next` had returned, that result stands; if it failed earlier,
    // the rest runs now with the arguments it was given.
    return last ? *last : run(left - 1, given);  // the built-in never runs twice: no random number is drawn again
  }
};

Results Runtime::call(Hook hook, Next next, Args arguments) {
  if (!wantsHook(hook)) return next(arguments);
  Ref<Chain> chain = hooks_[static_cast<size_t>(hook)];
  return Call{*this, hook, *chain, next, arguments.size(), nullptr}.run(chain->entries.size(), arguments);
}

std::optional<Results> Runtime::run(const Value& operation, Args arguments) {
  Function* function = operation.function();
  auto* ofMod = dynamic_cast<ModFunction*>(function);
  if (!function || (ofMod && ofMod->handler.off())) return {};
  Ref<Function> alive(function);  // a mod may replace its own record meanwhile
  std::optional<Results> answer;
  bool outOfTime = false;
  auto done = attempt([&] { answer = function->call(arguments); }, outOfTime);
  if (!done) {
    // A function that belongs to no mod is reported under "base". This handler is new each time,
    // so its failures do not add up.
    Handler builtIn{"base"};
    blame(ofMod ? ofMod->handler : builtIn, "", done.error(), outOfTime);
    return {};
  }
  if (ofMod) ofMod->handler.failures = 0;
  return answer;
}

std::optional<Results> run(const Value& operation, Args arguments) {
  auto* ofMod = dynamic_cast<ModFunction*>(operation.function());
  if (ofMod && ofMod->runtime) return ofMod->runtime->run(operation, arguments);
  if (!operation.isFunction()) return {};
  // No runtime is known here, so a failure gives an empty result and is neither reported nor
  // counted.
  auto answer = guard([&] { return operation.function()->call(arguments); });
  return answer ? std::optional(*answer) : std::nullopt;
}

std::optional<Results> Runtime::runDrawing(const Value& operation, Args arguments) {
  Drawing drawing(this);
  return run(operation, arguments);
}

void Runtime::reportError(std::string_view owner, std::string_view text) {
  text = budget::cut(text, budget::MESSAGE);
  auto& lines = reported_[std::string(owner)];
  // The set refuses a text that this owner has already reported, so a handler failing in every
  // frame is logged once until renew().
  if (lines.size() >= LINES_PER_OWNER || !lines.emplace(text).second) return;
  Logger::error("%s: %s", owner, text);
  if (sink_) sink_(owner, text);
}
void Runtime::setErrorSink(std::function<void(std::string_view, std::string_view)> sink) { sink_ = std::move(sink); }

void Runtime::setDrawing(std::function<void()> keep, std::function<void()> restore) {
  keepDrawing_ = std::move(keep);
  restoreDrawing_ = std::move(restore);
}

void Runtime::renew() {
  // epochs_ is left as it is, so ownerEpoch() does not fall back when mods are loaded anew.
  ++serial_;
  reported_.clear();
}

uint64_t Runtime::ownerEpoch(std::string_view owner) const {
  auto at = epochs_.find(owner);
  return at == epochs_.end() ? 0 : at->second;
}

std::vector<std::string> Runtime::owners(Hook hook) const {
  std::vector<std::string> names;
  // Innermost wrapper first; a mod that wraps the hook twice is listed twice.
  if (const auto& chain = hooks_[static_cast<size_t>(hook)])
    for (const auto& entry : chain->entries) names.push_back(entry->handler.owner);
  return names;
}

void Runtime::remove(std::string_view owner) {
  // Goes by owner alone, whereas reset() spares the entries made by `on`.
  drop([&](const Entry& e) { return e.handler.owner == owner; });
}

void Runtime::reset() {
  drop([](const Entry& e) { return !e.own; });
  sink_ = nullptr;
  renew();
}

}  // namespace events
