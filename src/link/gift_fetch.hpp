// `GiftFetch`: asks a relay which tickets its keeper gives away, over a line of its own that ends with the answer.
#pragma once

#include "link/client.hpp"

namespace links {

class GiftFetch {
 public:
  // None: not yet; ask again, once a frame at most. A failure ends it, and the next question begins anew.
  std::optional<Result<Value>> poll(const Client::Address& relay, std::string_view family, std::string_view edition, double now);

 private:
  std::unique_ptr<Client> client_;
  std::string edition_;  // whose tickets we asked for; empty: the line is not up yet
};

}  // namespace links
