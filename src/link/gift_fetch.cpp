#include "link/gift_fetch.hpp"

namespace links {

std::optional<Result<Value>> GiftFetch::poll(const Client::Address& relay, std::string_view family, std::string_view edition, double now) {
  if (!client_) {
    client_ = std::make_unique<Client>();
    client_->connect(relay, "");
  }
  client_->update(now);
  std::optional<Result<Value>> answer;
  if (client_->state() == Client::State::Error) {
    answer = fail(client_->reason());
  } else if (client_->state() == Client::State::Online) {
    if (edition_ != edition) client_->ask(table({{"op", "gifts"}, {"family", family}, {"version", edition}})), edition_ = edition;
    if (const Ref<Table> gifts = client_->gifts; gifts && gifts->get("version") == edition) answer = gifts->get("offer");
  }
  if (answer) client_ = nullptr, edition_.clear();
  return answer;
}

}  // namespace links
