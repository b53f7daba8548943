// Links of two players and two spectators.
#pragma once

#include "link/link.hpp"

namespace links {

// Ends 0 and 1 reach all the others directly, each with its own copy of the message. Ends 2 and 3
// have seat -1 and what they send goes nowhere. Weak pointers keep the ends from owning each other
// through their callbacks.
inline std::array<std::shared_ptr<Link>, 4> gallery(uint32_t seed) {
  const auto all = std::make_shared<std::array<std::weak_ptr<Link>, 4>>();
  std::array<std::shared_ptr<Link>, 4> ends;
  for (int i : {0, 1, 2, 3}) {
    auto out = [i, all](const Ref<Table>& message) {
      for (int other : {0, 1, 2, 3})
        if (auto end = other == i || i > 1 ? nullptr : (*all)[size_t(other)].lock()) end->receive(i, deepCopy(message));
    };
    (*all)[size_t(i)] = ends[size_t(i)] =
        std::make_shared<Link>(out, i > 1 ? -1 : i, std::vector<Link::Player>{{.seat = 0}, {.seat = 1}}, seed);
  }
  return ends;
}

}  // namespace links
