// `Meeting`: how a battle without a map finds the other players: by an invitation that all of them have, or on the line that the launcher
// has opened already.
#pragma once

#include "link/client.hpp"

namespace links {

class Meeting {
 public:
  Meeting(Client& client, const Value& spec, std::string_view wire, std::string_view name);

  std::shared_ptr<Link> poll(double now);  // a step; null: not yet, or never
  std::string why() const;                 // never; empty: one may hope

 private:
  Client& client_;
  std::string wire_, invite_;
  bool watches_, asked_ = false, made_ = false;
  double again_ = 0;
};

}  // namespace links
