// `Link`: the open connection between the players of one activity. Messages are records with a `type`; they arrive whole, in the order in
// which each player sent them, with his `seat` in them. What comes is checked for form and size here, and for sense by who takes it.
#pragma once

#include "base/table.hpp"

namespace links {

// The beginning of a name from outside, without characters that our texts take for markup.
std::string plainName(std::string_view name, size_t most);

class Link {
 public:
  struct Player {
    int seat = 0;
    std::string id, name;
    Ref<Table> hello;  // null: not heard of yet
  };

  using Out = std::function<void(const Ref<Table>& message)>;
  Link(Out out, int seat, std::vector<Player> players, std::optional<uint32_t> seed = {});
  // Two ends in one program, without a relay and without its seed.
  static std::array<std::shared_ptr<Link>, 2> pair();

  bool isOpen() const { return reason_.empty(); }
  bool isReady() const;  // every player's hello has arrived; that is all a watcher waits for
  const std::string& reason() const { return reason_; }
  int seat() const { return seat_; }
  std::string_view role() const { return seat_ == 0 ? "host" : "guest"; }
  std::optional<uint32_t> seed() const { return seed_; }
  bool relay() const { return seed_.has_value(); }
  const std::vector<Player>& players() const { return players_; }
  const Player* player(int seat) const;  // null: nobody sits there

  void hello(const Ref<Table>& who);                           // first of all
  bool send(const Ref<Table>& message);                        // to everybody else
  Ref<Table> take(std::string_view type, int seat = ANYBODY);  // the oldest, or his oldest; null: none
  bool waits(std::string_view type) const;                     // something can be taken
  void close(std::string_view reason);                         // what has come can still be taken

  void seat(int own, std::vector<Player> players);  // somebody came or went; hellos stay
  void receive(int seat, const Value& message);

  int linkType = 0;

 private:
  static constexpr int ANYBODY = -1;
  static constexpr size_t WAITING = 256;  // of a type; then the oldest go

  Out out_;
  int seat_;
  std::vector<Player> players_;
  std::optional<uint32_t> seed_;
  std::string reason_;
  std::map<std::string, std::deque<Ref<Table>>, std::less<>> queues_;
};

}  // namespace links
