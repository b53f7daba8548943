// `PeerFinder`: finds the other players of a battle outside the field: through an invitation that all of them have, or on the connection
// that the launcher has opened already.
#pragma once

#include "link/client.hpp"

namespace links {

class PeerFinder {
 public:
  PeerFinder(Client& client, const Value& spec, std::string_view wire, std::string_view name);

  std::shared_ptr<Link> poll(double now);  // once per step; null: not yet, or never
  std::string why() const;                 // why it failed; empty: it may still succeed

 private:
  Client& client_;
  std::string wire_, invite_;
  bool watches_, asked_ = false, made_ = false;
  double again_ = 0;
};

}  // namespace links
