// `Link`: the open connection between the players of one activity. Messages are records with a `type`; they arrive whole, in the order in
// which each player sent them, with the sender's `seat` added. The link checks their form and size; the receiver must check their content.
#pragma once

#include "base/table.hpp"

namespace core {
struct Game;
}

namespace links {

// The beginning of a name from a peer, without characters that texts treat as markup.
std::string plainName(std::string_view name, size_t most);

class Link {
 public:
  struct Player {
    int seat = 0;
    std::string id, name;
    Ref<Table> hello;  // null: not received yet
  };

  using SendFunction = std::function<void(const Ref<Table>& message)>;
  Link(SendFunction out, int seat, std::vector<Player> players, std::optional<uint32_t> seed = {});
  // Two connected ends in one program, without a relay and its seed.
  static std::array<std::shared_ptr<Link>, 2> pair();

  bool isOpen() const { return reason_.empty(); }
  bool isReady() const;  // every player's hello has arrived; a spectator waits for nothing else
  const std::string& reason() const { return reason_; }
  int seat() const { return seat_; }
  std::string_view role() const { return seat_ == 0 ? "host" : "guest"; }
  std::optional<uint32_t> seed() const { return seed_; }
  bool relay() const { return seed_.has_value(); }
  const std::vector<Player>& players() const { return players_; }
  const Player* player(int seat) const;  // null: the seat is empty

  void hello(const Ref<Table>& who);                           // must be sent first
  bool send(const Ref<Table>& message);                        // to all other players
  Ref<Table> take(std::string_view type, int seat = ANYBODY);  // the oldest message of that type, of one seat if given; null: none
  size_t count(std::string_view type) const;                   // messages of that type that wait
  void close(std::string_view reason);                         // messages already received can still be taken

  void seat(int own, std::vector<Player> players);  // updates the seats when players come or go; hellos stay
  void receive(int seat, const Value& message);

  int linkType = 0;

 private:
  static constexpr int ANYBODY = -1;
  static constexpr size_t MAX_QUEUED = 256;  // messages kept per type; then the oldest are dropped

  SendFunction out_;
  int seat_;
  std::vector<Player> players_;
  std::optional<uint32_t> seed_;
  std::string reason_;
  std::map<std::string, std::deque<Ref<Table>>, std::less<>> queues_;
};

// For a spectator's game: it runs faster while the players are far ahead of what it shows.
void keepPace(core::Game& game, bool isBehind);

}  // namespace links
