// `Relay`: the server where players find each other. It manages rooms and forwards messages; it knows no rules of the games and trusts no
// client.
#pragma once

#include "core/version.hpp"
#include "link/message_stream.hpp"
#include "link/trade_ledger.hpp"

namespace links {

struct Activity {  // what a room can be for
  std::string_view wire;
  int least, most;
};
const Activity* activityOf(std::string_view wire);  // null: unknown

class Relay {
 public:
  // A client that greets with another number is refused. Raise `BATTLES` after a change that makes battles differ from those of older
  // programs.
  static constexpr int BATTLES = 2, GREETING = core::Version::linkProtocol * 100 + BATTLES;
  static constexpr int PORT = 27480;  // below the ephemeral ports, so that no outgoing connection can occupy it
  static constexpr size_t MAX_GUESTS = 256, MAX_PER_ADDRESS = 64, MAX_WATCHERS = 16, NAME = 7;  // neighbours: connections from one address
  static constexpr size_t CODE = 8;                                  // characters of an invitation that must be typed
  static constexpr double SILENCE_TIMEOUT = 30, EMPTY_TIMEOUT = 60;  // seconds until a silent guest is dropped / an empty relay ends

  Relay(std::unique_ptr<host::Listener> door, TradeLedger& trades) : listener_(std::move(door)), trades_(trades) {}

  void update(double now);    // seconds, never going back
  void wait(double seconds);  // until there is something to read or a new connection, at most that long
  int port() const { return listener_->port(); }
  size_t guests() const { return guests_.size(); }
  std::function<Value(std::string_view family)> giftsFor;  // what the operator gives away; empty: nothing

 private:
  static constexpr double DECLINED_PAUSE = 10;  // seconds before a declined player may ask the same one again
  static constexpr double TRADE_PAUSE = 5;      // seconds between a guest's trades; otherwise one could flood the ledger

  struct Room;
  struct Guest {
    std::unique_ptr<MessageStream> line;
    std::string id, name, from;
    double lastMessageAt = 0, counting = 0;  // `lastMessageAt`: the last message; `counting`: when the counts below were last reset
    double traded = -TRADE_PAUSE;            // when the guest last began one
    int frames = 0;
    size_t bytes = 0;
    Room* room = nullptr;
    std::string list;                                     // the activity whose rooms the guest is subscribed to
    std::string asked;                                    // the player that the guest has asked in a hall, and the activity
    std::map<std::string, double> declined;               // players whom the guest has refused, and when
    bool watcher = false, waiting = false, busy = false;  // `waiting`: the leader has not let the guest in yet
  };
  struct Room {
    std::string id, wire, stage;  // "gathering": the leader lets players in; "open": anybody may join; "battling"
    std::string match, invite;
    uint32_t seed = 0;
    int generation = 0;       // the game's; 0: not told
    std::string cart, title;  // a game with mods: only players with exactly the same one can join
    bool listed = true;
    std::vector<Guest*> seats;      // the leader first; null where a player has left a match
    std::vector<std::string> said;  // all messages of a match, for spectators; the first ones say who plays
    size_t bytes = 0;
  };

  struct Request {
    std::string_view op;
    void (Relay::*run)(Guest& guest, const Table& message);
  };
  static const Request REQUESTS[15];

  std::vector<char> guestsWithInput(double seconds) const;  // by index in `guests_`
  void read(Guest& guest, double now);
  void handleMessage(Guest& guest, const Table& message);
  void greet(Guest& guest, const Table& message);
  void ping(Guest& guest, const Table& message);
  void status(Guest& guest, const Table& message);
  void listRooms(Guest& guest, const Table& message);
  void lookUpRoom(Guest& guest, const Table& message);
  void open(Guest& guest, const Table& message);
  void enter(Guest& guest, const Table& message);
  void join(Guest& guest, Room& room, bool watches);
  void say(Guest& guest, const Table& message);
  void leaveRoom(Guest& guest, const Table& message);
  void accept(Guest& guest, const Table& message);
  void start(Guest& guest, const Table& message);
  void invite(Guest& guest, const Table& message);
  void answer(Guest& guest, const Table& message);
  void trade(Guest& guest, const Table& message);
  void gifts(Guest& guest, const Table& message);
  Guest* partner(Guest& guest, const Table& message);  // the guest that the message names; null: that guest cannot be asked

  void beginIfFull(Room& room);  // begins the match if the room is full
  void begin(Room& room);
  void leave(Guest& guest);
  void sendRoomState(const Room& room);
  Ref<Table> recordOf(const Room& room) const;
  void showRooms();  // to subscribed guests
  std::string roomsFor(std::string_view wire) const;
  static Ref<Table> describe(const Room& room);
  Room& make(Guest& leader, std::string_view wire, std::string_view stage);
  bool addToRoom(Guest& guest, Room& room);
  Guest* findGuest(std::string_view id);
  Room* roomOf(std::string_view id);
  Room* hallOf(std::string_view name);

  std::unique_ptr<host::Listener> listener_;
  TradeLedger& trades_;
  std::vector<std::unique_ptr<Guest>> guests_;
  std::vector<std::unique_ptr<Room>> rooms_;
  bool changed_ = false;
  double now_ = 0, listed_ = 0;
};

std::string randomHex(int bytes);  // random hex digits

}  // namespace links
