#include "link/client.hpp"

#include "link/relay.hpp"

namespace links {

Client::Address Client::Address::of(std::string_view text) {
  constexpr std::string_view TLS = "tls://";
  Address address{.port = Relay::PORT, .tls = text.starts_with(TLS)};
  if (address.tls) text.remove_prefix(TLS.size());
  const size_t colon = text.rfind(':');
  if (colon != text.npos) address.port = std::clamp(std::atoi(std::string(text.substr(colon + 1)).c_str()), 1, 65535);
  if (const std::string_view host = text.substr(0, colon); !host.empty()) address.host = host;
  return address;
}

std::string Client::Address::text() const { return (tls ? "tls://" : "") + host + ":" + std::to_string(port); }

void Client::connect(const Address& address, std::string_view name) {
  close("again");
  trades.clear();  // another relay may decide otherwise
  address_ = address;
  name_ = name;
  reason_.clear();
  refusal.clear();
  state_ = State::Connecting;
  retryAt_ = 0;
}

void Client::close(std::string_view reason) {
  if (state_ == State::Offline) return;
  if (line_) line_->close(reason);
  line_ = nullptr;
  connecting_ = nullptr;
  if (link) link->close(reason);
  match_.clear();
  room = rooms = invitation = found = nullptr;
  reason_ = reason;
  state_ = reason == "quit" || reason == "again" ? State::Offline : State::Error;
  connectingSince_ = -1;
  started_ = false;
  // A relay of another version on this machine ends once it has been empty for `EMPTY_TIMEOUT` seconds.
  retryAt_ = now_ + (reason == "version" ? Relay::EMPTY_TIMEOUT + RETRY_DELAY : RETRY_DELAY);
}

void Client::ask(const Ref<Table>& request) {
  if (line_) line_->send(request);
}

void Client::update(double now) {
  now_ = now;
  if (state_ == State::Offline) return;
  if (!line_) tryConnect();
  if (!line_) return;
  constexpr int AT_ONCE = 64;  // messages per frame, so that a flood cannot block the program
  for (int i = 0; i < AT_ONCE && line_; ++i) {
    const Ref<Table> message = line_->receive();
    if (!message) break;
    lastReceivedAt_ = now;
    handleMessage(message);
  }
  if (!line_) return;
  if (now - lastReceivedAt_ > Relay::SILENCE_TIMEOUT) line_->close("silence");
  if (now - lastSentAt_ > 10) {
    ask(table({{"op", "ping"}}));
    lastSentAt_ = now;
  }
  line_->update();
  if (!line_->open()) retryOrClose(std::string(line_->reason()));
}

void Client::tryConnect() {
  if (now_ < retryAt_) return;
  if (connectingSince_ < 0) connectingSince_ = now_;
  if (!connecting_) connecting_ = host::connect(address_.host, address_.port, {.tls = address_.tls});
  auto found = connecting_->poll();
  if (!found) {
    if (now_ - connectingSince_ > 15) close("timeout");
    return;
  }
  connecting_ = nullptr;
  if (!*found) {  // on this machine a relay can be started; it needs a moment before it answers
    const bool here = address_.host == "127.0.0.1" || address_.host == "localhost";
    if (!started_ && !(here && startRelay_ && startRelay_(address_.port))) return close(found->error());
    started_ = true;
    return retryOrClose(found->error());
  }
  line_ = std::make_unique<MessageStream>(std::move(**found));
  ask(table({{"op", "hello"}, {"v", Relay::GREETING}, {"name", name_}}));
  lastSentAt_ = lastReceivedAt_ = now_;
}

// A relay may be starting or ending right now, so a connection lost before the greeting is tried again.
void Client::retryOrClose(const std::string& why) {
  if (state_ == State::Online || now_ - connectingSince_ > 5) return close(why);
  line_ = nullptr;
  retryAt_ = now_ + 0.1;
}

void Client::handleMessage(const Ref<Table>& message) {
  const std::string_view op = message->get("op").text();
  if (op == "welcome") {
    id_ = message->get("id").text();
    reason_.clear();
    state_ = State::Online;
  } else if (state_ != State::Online) {
    // Our own greeting came back: TCP may connect a socket to itself when nothing listens on the port, and would then block it for a relay.
    if (op == "hello") line_->close("alone");
    if (op == "no") close(message->get("why").text());
  } else if (op == "no") {
    refusal = message->get("why").text();
  } else if (op == "list") {
    rooms = message;
  } else if (op == "trade") {
    static constexpr std::string_view ANSWERS[] = {"open", "commit", "abort", "unknown"};  // anything else is none: nobody goes for it
    const std::string id(message->get("id").text()), is(message->get("is").text());
    const bool answers = std::ranges::find(ANSWERS, is) != std::end(ANSWERS);
    if (answers && (trades.size() < 1000 || trades.contains(id))) trades.insert_or_assign(id, is);
  } else if (op == "found") {
    found = Ref<Table>(message->get("room").table());
  } else if (op == "gifts") {
    gifts = message;
  } else if (op == "ask") {
    invitation = message;
  } else if (op == "room") {
    room = message->get("room").text().empty() ? nullptr : message;
    updateLink(message);
  } else if (op == "say" && link) {
    link->receive(message->get("seat").whole(-1), message->get("m"));
  }
}

// Ids become names of actors on a map: a free choice would let a relay replace the map's own people.
static bool isId(std::string_view id) {
  return id.size() == 16 && std::ranges::all_of(id, [](char c) { return (c >= '0' && c <= '9') || (c >= 'a' && c <= 'f'); });
}

// A new match gets a new link. In halls and chats players come and go; any other activity ends when one of them leaves.
void Client::updateLink(const Ref<Table>& record) {
  const bool hall = record->get("wire") == "hall";
  std::vector<Link::Player> players;
  int own = -1;
  for (int i = 1; record->get("players")[i].isTable(); ++i) {
    const Value player = record->get("players")[i];
    if (!isId(player["id"].text())) continue;
    players.push_back(
        {.seat = player["seat"].whole(-1), .id = std::string(player["id"].text()), .name = plainName(player["name"].text(), Relay::NAME)});
    if (player["id"] == id_) own = players.back().seat;
  }
  std::ranges::sort(players, {}, &Link::Player::seat);
  if (std::string match(record->get(hall ? "room" : "match").text()); match != match_) {
    match_ = std::move(match);
    if (link) link->close("left");
    if (match_.empty()) return;
    link = std::make_shared<Link>(
        [this](const Ref<Table>& message) {
          ask(table({{"op", "say"}, {"m", message}}));
        },
        own, std::move(players), uint32_t(std::clamp(record->get("seed").number(), 0.0, 4294967295.0)));
  } else if (link && !hall && !(record->get("wire") == "chat") && players.size() < link->players().size()) {
    link->close("peer_left");
  } else if (link) {
    link->seat(own, std::move(players));
  }
}

}  // namespace links
