#include "link/peer_finder.hpp"

namespace links {

PeerFinder::PeerFinder(Client& client, const Value& spec, std::string_view wire, std::string_view name)
    : client_(client), wire_(wire), invite_(spec["join"]["invite"].text()), watches_(spec["role"] == "spectator") {
  if (invite_.empty()) return;
  client_.connect(Client::Address::of(spec["join"]["relay"].text()), name);
}

std::shared_ptr<Link> PeerFinder::poll(double now) {
  if (client_.state() != Client::State::Online) return nullptr;
  constexpr double PAUSE = 0.1;  // seconds; short, as a quick battle is over within one
  // The players have not begun yet.
  if (client_.refusal == "gone" && watches_ && now >= again_) {
    asked_ = false;
    again_ = now + PAUSE;
  }
  if (!invite_.empty() && !std::exchange(asked_, true))
    client_.ask(table({{"op", "enter"}, {"room", invite_}, {"as", watches_ ? Value("spectator") : Value()}}));
  if (client_.refusal == "gone" && asked_ && !watches_ && !std::exchange(made_, true))  // the first player to arrive opens the room
    client_.ask(table({{"op", "make"}, {"wire", wire_}, {"hidden", true}, {"invite", invite_}}));
  return client_.link;
}

std::string PeerFinder::why() const {
  if (client_.state() == Client::State::Error) return "No line: " + client_.reason();
  return client_.state() == Client::State::Offline ? "No line" : "";
}

}  // namespace links
