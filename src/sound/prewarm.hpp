// `Prewarm`: effects asked for before they are played. Keeps what waits for the worker, what it is rendering and what is ready.
// A play takes a ready one, or calls the request off.
#pragma once

#include <deque>

#include "base/function_ref.hpp"
#include "base/value.hpp"
#include "sound/chip_worker.hpp"

namespace sound {

// Everything that shapes a rendered effect. The tables are held, so that no other can take their place in memory.
struct EffectKey {
  Value audio, definition;
  PlayOptions options;
  SynthSettings settings;
  bool operator==(const EffectKey& o) const;
};

class Prewarm {
 public:
  static constexpr size_t READY_MAX = 64, PINNED_MAX = 24, IN_FLIGHT_MAX = 2;
  using Pcm = std::shared_ptr<const host::SoundData>;  // null: renders to nothing

  struct Request {
    EffectKey key;
    RenderEffect command;
    bool front = false;  // goes before all others, and does not wait for the music
  };

  void request(Request request, bool pin);
  std::optional<Pcm> take(const EffectKey& key);
  void storeRendered(RenderedEffect effect);
  // The next request to send, while one may go out and `headroom` or its own rank lets it.
  std::optional<RenderEffect> next(FunctionRef<bool()> headroom);
  void dropQueue() { queue_.clear(); }
  void drop();

  size_t queued() const { return queue_.size(); }
  size_t inFlight() const { return sent_.size(); }
  size_t ready() const { return ready_.size(); }

 private:
  struct Sent {
    EffectKey key;
    int ticket;
    bool wanted = true;  // false: the sound was played before it was ready
  };
  struct Ready {
    EffectKey key;
    Pcm data;
  };
  bool pinned(const EffectKey& key) const;

  std::deque<Request> queue_;  // those with `front` first
  std::vector<Sent> sent_;
  std::vector<Ready> ready_;  // oldest first
  std::vector<EffectKey> pinned_;
  int ticket_ = 0;
};

}  // namespace sound
