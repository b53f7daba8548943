// `Tickets`: provides the storage box with event tickets: the editions' constants, and the offers of a relay.
#pragma once

#include "box/gift_events.hpp"
#include "link/gift_fetch.hpp"

namespace shell {

struct Machine;

class Tickets {
 public:
  explicit Tickets(Machine& machine);
  void update();  // once a frame

 private:
  box::GiftEvents::Answer ask(std::string_view family, std::string_view edition);
  const gen3::Constants& names(std::string_view edition) const;

  Machine& m_;
  const gen3::Constants real_, practice_;
  links::GiftFetch fetch_;

 public:
  box::GiftEvents events;
};

}  // namespace shell
