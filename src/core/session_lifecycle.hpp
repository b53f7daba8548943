// `SessionLifecycle`: what must end, and in which order, when the program ends. A module that runs a thread or holds something unwritten
// registers its own end here.
#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "base/rooms.hpp"

namespace core {

class SessionLifecycle {
 public:
  using Shutdown = std::function<void()>;
  class Entry {  // leaves the list when it dies
   public:
    Entry() = default;
    explicit Entry(std::shared_ptr<Shutdown> shutdown) : shutdown_(std::move(shutdown)) {}

   private:
    std::shared_ptr<Shutdown> shutdown_;
  };

  [[nodiscard]] Entry registerProcessShutdown(Shutdown shutdown);
  void endProcess();  // once, when the program really exits: in order of registration, each guarded

 private:
  std::vector<std::weak_ptr<Shutdown>> shutdowns_;
};

}  // namespace core
