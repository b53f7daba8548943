/*
 * Passes each request from `queue_` to `sent_` to `ready_`. `next` hands commands to the caller,
 * `storeRendered` files the answers by ticket, and `take` gives a finished effect away or calls
 * its request off. Apart from renders called off, a key stands in one of the three at most.
 */
#include "sound/prewarm.hpp"

#include "base/logger.hpp"

namespace sound {

bool EffectKey::operator==(const EffectKey& o) const {
  auto numbers = [](const PlayOptions& p) { return std::tuple(p.frequencyOffset, p.frameTicks, p.plainFrames, p.cryLength, p.maxSeconds); };
  return audio == o.audio && definition == o.definition && numbers(options) == numbers(o.options) && settings == o.settings;
}

static auto find(auto& list, const EffectKey& key) {
  return std::find_if(list.begin(), list.end(), [&](const auto& entry) { return entry.key == key; });
}

bool Prewarm::pinned(const EffectKey& key) const { return std::find(pinned_.begin(), pinned_.end(), key) != pinned_.end(); }

void Prewarm::request(Request request, bool pin) {
  // Done before the early returns, so that an effect already on its way can still be pinned.
  if (pin && pinned_.size() < PINNED_MAX && !pinned(request.key)) pinned_.push_back(request.key);
  if (find(ready_, request.key) != ready_.end()) return;
  // A render that was called off does not count: its result will be thrown away.
  for (const Sent& sent : sent_)
    if (sent.wanted && sent.key == request.key) return;
  if (auto waiting = find(queue_, request.key); waiting != queue_.end()) {
    if (!request.front || waiting->front) return;
    queue_.erase(waiting);
  }
  request.command.ticket = ++ticket_;
  // Behind the other front requests, before the first ordinary one: F1 F2 a b becomes F1 F2 F3 a
  // b.
  auto slot = request.front ? std::find_if(queue_.begin(), queue_.end(), [](const Request& r) { return !r.front; }) : queue_.end();
  queue_.insert(slot, std::move(request));
}

std::optional<Prewarm::Pcm> Prewarm::take(const EffectKey& key) {
  if (auto ready = find(ready_, key); ready != ready_.end()) {
    Pcm data = std::move(ready->data);
    ready_.erase(ready);
    return data;
  }
  if (auto waiting = find(queue_, key); waiting != queue_.end()) queue_.erase(waiting);
  // Only marked, since the worker still renders it and it fills a place in flight until the answer
  // comes.
  for (Sent& sent : sent_)
    if (sent.key == key) sent.wanted = false;
  return {};
}

void Prewarm::storeRendered(RenderedEffect effect) {
  auto sent = std::find_if(sent_.begin(), sent_.end(), [&](const Sent& s) { return s.ticket == effect.ticket; });
  if (sent == sent_.end()) return;  // asked for before everything was dropped
  Sent request = std::move(*sent);
  sent_.erase(sent);
  if (!request.wanted) return;
  if (!effect.error.empty()) return Logger::warn("chip audio prewarm: %s", effect.error);
  // Only effects that are not pinned count towards the limit, and the oldest of them gives way. So
  // at most 64 + 24 are held.
  if (!pinned(request.key)) {
    auto loose = [&](const Ready& ready) { return !pinned(ready.key); };
    if (size_t(std::count_if(ready_.begin(), ready_.end(), loose)) >= READY_MAX)
      ready_.erase(std::find_if(ready_.begin(), ready_.end(), loose));
  }
  ready_.push_back({std::move(request.key), std::move(effect.data)});
}

std::optional<RenderEffect> Prewarm::next(FunctionRef<bool()> headroom) {
  if (queue_.empty() || sent_.size() >= IN_FLIGHT_MAX || !(queue_.front().front || headroom())) return {};
  Request request = std::move(queue_.front());
  queue_.pop_front();
  sent_.push_back({std::move(request.key), request.command.ticket});
  return std::move(request.command);
}

// `ticket_` runs on, so a late answer cannot match a newer request.
void Prewarm::drop() {
  queue_.clear();
  sent_.clear();
  ready_.clear();
  pinned_.clear();
}

}  // namespace sound
