// `Caches`: the list of caches that must be emptied when their source changes: a new set of mods, another edition, other colours.
#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "base/rooms.hpp"

namespace core {

class Caches {
 public:
  enum class Reason { Reload, Session, Colours };
  struct Cache {
    std::function<void()> invalidate;  // drop everything; it is made anew on the next use
    std::function<void()> release;     // give the memory of pictures and sounds back; empty: `invalidate` does it
    bool pictures = false;             // holds pictures: emptied on a colour change too, which must not stop the music
  };
  class Entry {  // leaves the list when it dies
   public:
    Entry() = default;
    explicit Entry(std::shared_ptr<Cache> cache) : cache_(std::move(cache)) {}

   private:
    std::shared_ptr<Cache> cache_;
  };

  [[nodiscard]] Entry add(Cache cache);
  void flush(Reason reason);  // in order, each guarded
  void releaseSession();

 private:
  void each(const std::function<void(Cache&)>& action);
  std::vector<std::weak_ptr<Cache>> caches_;
};

}  // namespace core
