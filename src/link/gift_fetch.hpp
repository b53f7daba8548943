// `GiftFetch`: asks a relay which tickets its operator gives away, over a connection of its own that closes after the answer.
#pragma once

#include "link/client.hpp"

namespace links {

class GiftFetch {
 public:
  // None: no answer yet, ask again later. A failure ends the request; the next call starts a new one.
  std::optional<Result<Value>> poll(const Client::Address& relay, std::string_view family, std::string_view edition);
  void update(double now);  // once a frame

 private:
  std::unique_ptr<Client> client_;  // null: no request is running
  std::string family_, edition_;
  bool asked_ = false;
  std::optional<Result<Value>> answer_;
};

}  // namespace links
