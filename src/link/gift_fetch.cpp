/*
 * Fetches an offer through a client made for that one request. `poll` starts the request and later
 * hands the answer out once; in between, `update` must run to drive the connection.
 */
#include "link/gift_fetch.hpp"

namespace links {

std::optional<Result<Value>> GiftFetch::poll(const Client::Address& relay, std::string_view family, std::string_view edition) {
  if (answer_ && edition_ == edition) {
    client_ = nullptr;
    return std::exchange(answer_, {});
  }
  // Another edition gets past this check: its request replaces the running client and drops any
  // old answer.
  if (client_ && edition_ == edition) return {};
  client_ = std::make_unique<Client>();
  client_->connect(relay, "");
  family_ = family;
  edition_ = edition;
  asked_ = false;
  answer_.reset();
  return {};
}

void GiftFetch::update(double now) {
  if (!client_ || answer_) return;
  client_->update(now);
  if (client_->state() == Client::State::Error) answer_ = fail(client_->reason());
  if (client_->state() != Client::State::Online) return;
  if (!std::exchange(asked_, true)) client_->ask(table({{"op", "gifts"}, {"family", family_}, {"version", edition_}}));
  if (const Ref<Table> gifts = client_->gifts) answer_ = gifts->get("offer");
}

}  // namespace links
