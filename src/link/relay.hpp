// `Relay`: the server where players find each other. It knows who sits where and hands messages on; it plays nothing and trusts nobody.
#pragma once

#include "core/version.hpp"
#include "link/line.hpp"
#include "link/trade_ledger.hpp"

namespace links {

struct Activity {  // what people come together for
  std::string_view wire;
  int least, most;
};
const Activity* activityOf(std::string_view wire);  // null: there is no such thing

class Relay {
 public:
  // A program that greets with another number is refused. Raise `BATTLES` after a change that makes an older program play another battle.
  static constexpr int BATTLES = 2, GREETING = core::Version::linkProtocol * 100 + BATTLES;
  static constexpr int PORT = 27480;  // below the ephemeral ports, so that no outgoing connection can occupy it
  static constexpr size_t GUESTS = 256, NEIGHBOURS = 64, WATCHERS = 16, NAME = 7;  // neighbours: from one place
  static constexpr size_t CODE = 8;                                                // how many characters of an invitation have to be typed
  static constexpr double SILENCE = 30, ALONE = 60;  // seconds until a silent guest is dropped / an empty relay ends

  Relay(std::unique_ptr<host::Listener> door, TradeLedger& trades) : door_(std::move(door)), trades_(trades) {}

  void update(double now);    // seconds, only ever forwards
  void wait(double seconds);  // until there is something to read or a new guest, at most so long
  int port() const { return door_->port(); }
  size_t guests() const { return guests_.size(); }
  std::function<Value(std::string_view family)> giftsFor;  // what the keeper gives away; empty: nothing

 private:
  static constexpr double PEACE = 10;       // seconds before a declined player may ask the same one again
  static constexpr double TRADE_PAUSE = 5;  // seconds between a guest's trades; else one could flood the ledger

  struct Room;
  struct Guest {
    std::unique_ptr<Line> line;
    std::string id, name, from;
    double heard = 0, counting = 0;  // when he said something last; since when we count
    double traded = -TRADE_PAUSE;    // when he began one last
    int frames = 0;
    size_t bytes = 0;
    Room* room = nullptr;
    std::string list;                                     // the activity whose rooms he wants to know about
    std::string asked;                                    // whom in a hall, and for what
    std::map<std::string, double> declined;               // to whom he has said no, and when
    bool watcher = false, waiting = false, busy = false;  // he only looks; the leader has not let him in yet
  };
  struct Room {
    std::string id, wire, stage;  // "gathering": the leader lets people in; "open": anybody may join; "battling"
    std::string match, invite;
    uint32_t seed = 0;
    int generation = 0;       // of the game that is played there; 0: not known to the relay
    std::string cart, title;  // of a game with mods: only who has the very same one can join
    bool listed = true;
    std::vector<Guest*> seats;      // the leader's first; empty ones where somebody left a match
    std::vector<std::string> said;  // all of a match, for those who come to watch: who plays it comes first
    size_t bytes = 0;
  };

  struct Request {
    std::string_view op;
    void (Relay::*run)(Guest& guest, const Table& message);
  };
  static const Request REQUESTS[15];

  std::vector<char> speakers(double seconds) const;  // by the place in `guests_`
  void read(Guest& guest, double now);
  void obey(Guest& guest, const Table& message);
  void greet(Guest& guest, const Table& message);
  void ping(Guest& guest, const Table& message);
  void status(Guest& guest, const Table& message);
  void listRooms(Guest& guest, const Table& message);
  void look(Guest& guest, const Table& message);
  void open(Guest& guest, const Table& message);
  void enter(Guest& guest, const Table& message);
  void join(Guest& guest, Room& room, bool watches);
  void say(Guest& guest, const Table& message);
  void go(Guest& guest, const Table& message);
  void accept(Guest& guest, const Table& message);
  void start(Guest& guest, const Table& message);
  void invite(Guest& guest, const Table& message);
  void answer(Guest& guest, const Table& message);
  void trade(Guest& guest, const Table& message);
  void gifts(Guest& guest, const Table& message);
  Guest* partner(Guest& guest, const Table& message);  // whom the message names; null: he cannot be asked

  void settle(Room& room);  // full: it begins
  void begin(Room& room);
  void leave(Guest& guest);
  void tell(const Room& room);
  Ref<Table> recordOf(const Room& room) const;
  void showRooms();  // to those who want to know
  std::string roomsFor(std::string_view wire) const;
  static Ref<Table> describe(const Room& room);
  Room& make(Guest& leader, std::string_view wire, std::string_view stage);
  bool take(Guest& guest, Room& room);
  Guest* named(std::string_view id);
  Room* roomOf(std::string_view id);
  Room* hallOf(std::string_view name);

  std::unique_ptr<host::Listener> door_;
  TradeLedger& trades_;
  std::vector<std::unique_ptr<Guest>> guests_;
  std::vector<std::unique_ptr<Room>> rooms_;
  bool changed_ = false;
  double now_ = 0, listed_ = 0;
};

std::string secret(int bytes);  // hex digits that nobody can guess

}  // namespace links
