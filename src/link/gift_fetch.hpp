// `GiftFetch`: asks a relay which tickets its keeper gives away, over a line of its own that ends with the answer.
#pragma once

#include "link/client.hpp"

namespace links {

class GiftFetch {
 public:
  // None: not yet, ask again later. A failure ends it, and the next question begins anew.
  std::optional<Result<Value>> poll(const Client::Address& relay, std::string_view family, std::string_view edition);
  void update(double now);  // once a frame

 private:
  std::unique_ptr<Client> client_;  // null: nobody has asked
  std::string family_, edition_;
  bool asked_ = false;
  std::optional<Result<Value>> answer_;
};

}  // namespace links
