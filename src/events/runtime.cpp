#include "events/runtime.hpp"

#include <map>
#include <set>

#include "base/guard.hpp"
#include "base/logger.hpp"

namespace events {

namespace {
struct Heard {
  Listener listener;
  int priority;
  std::string owner;
  std::shared_ptr<bool> alive;
};
struct Wrapped {
  Wrapper wrapper;
  std::string owner;
};
}  // namespace

struct Runtime::State {
  std::map<Event, std::vector<std::shared_ptr<Heard>>> listeners;
  std::map<Hook, std::vector<std::shared_ptr<Wrapped>>> wrappers;
  std::map<std::string, uint64_t, std::less<>> epochs;
  std::set<std::pair<std::string, std::string>> reported;
  std::function<void(std::string_view, std::string_view)> sink;
  uint64_t serial = 1;
};

Runtime::Runtime() : state_(std::make_unique<State>()) {}
Runtime::~Runtime() = default;

void Runtime::listen(Event event, Listener listener, int priority, std::string_view owner) {
  auto& heard = state_->listeners[event];
  auto at = std::find_if(heard.begin(), heard.end(), [&](const auto& h) { return h->priority < priority; });
  heard.insert(at, std::make_shared<Heard>(Heard{std::move(listener), priority, std::string(owner), std::make_shared<bool>(true)}));
  listened_.set(static_cast<size_t>(event));
}

Subscription Runtime::on(Event event, Listener listener, int priority, std::string_view owner) {
  auto alive = std::make_shared<bool>(true);
  listen(
      event,
      [alive, listener = std::move(listener)](const Value& payload) {
        if (*alive) listener(payload);
      },
      priority, owner);
  return Subscription(alive);
}

void Runtime::emit(Event event, const Value& payload) {
  if (!wants(event)) return;
  auto heard = state_->listeners[event];  // a listener may add or remove others
  for (const auto& h : heard)
    if (auto done = guard([&] { h->listener(payload); }); !done) reportError(h->owner, done.error());
}

void Runtime::wrap(Hook hook, Wrapper wrapper, std::string_view owner) {
  state_->wrappers[hook].push_back(std::make_shared<Wrapped>(Wrapped{std::move(wrapper), std::string(owner)}));
  wrapped_.set(static_cast<size_t>(hook));
}

Results Runtime::call(Hook hook, Next next, Args arguments) {
  if (!wantsHook(hook)) return next(arguments);
  auto chain = state_->wrappers[hook];
  std::exception_ptr ours;  // a failure of the built-in is no mod's fault, and no mod can swallow it
  std::function<Results(size_t, Args)> step = [&](size_t left, Args given) -> Results {
    if (left == 0) {
      try {
        return next(given);
      } catch (const std::exception&) {
        ours = std::current_exception();
        throw;
      }
    }
    const auto& wrapped = *chain[left - 1];
    std::optional<Results> last;
    auto inner = [&](Args passed) { return *(last = step(left - 1, passed)); };
    auto answer = guard([&] { return wrapped.wrapper(inner, given); });
    if (ours) std::rethrow_exception(ours);
    if (answer) return *answer;
    reportError(wrapped.owner, answer.error());
    return last ? *last : step(left - 1, given);
  };
  return step(chain.size(), arguments);
}

std::optional<Results> Runtime::run(const Value& operation, Args arguments) {
  if (!operation.isFunction()) return {};
  auto answer = guard([&] { return operation.function()->call(arguments); });
  if (answer) return *answer;
  reportError("base", answer.error());
  return {};
}

void Runtime::reportError(std::string_view owner, std::string_view text) {
  if (!state_->reported.emplace(owner, text).second) return;
  Logger::error("%s: %s", owner, text);
  if (state_->sink) state_->sink(owner, text);
}
void Runtime::setErrorSink(std::function<void(std::string_view, std::string_view)> sink) { state_->sink = std::move(sink); }

uint64_t Runtime::serial() const { return state_->serial; }
void Runtime::renew() { ++state_->serial; }

uint64_t Runtime::ownerEpoch(std::string_view owner) const {
  auto at = state_->epochs.find(owner);
  return at == state_->epochs.end() ? 0 : at->second;
}

std::vector<std::string> Runtime::owners(Hook hook) const {
  std::vector<std::string> names;
  if (auto at = state_->wrappers.find(hook); at != state_->wrappers.end())
    for (const auto& wrapped : at->second) names.push_back(wrapped->owner);
  return names;
}

void Runtime::remove(std::string_view owner) {
  for (auto& [event, heard] : state_->listeners) {
    std::erase_if(heard, [&](const auto& h) { return h->owner == owner; });
    listened_.set(static_cast<size_t>(event), !heard.empty());
  }
  for (auto& [hook, chain] : state_->wrappers) {
    std::erase_if(chain, [&](const auto& w) { return w->owner == owner; });
    wrapped_.set(static_cast<size_t>(hook), !chain.empty());
  }
  ++state_->epochs[std::string(owner)];
}

void Runtime::reset() {
  uint64_t serial = state_->serial + 1;
  state_ = std::make_unique<State>();
  state_->serial = serial;
  listened_.reset();
  wrapped_.reset();
}

}  // namespace events
