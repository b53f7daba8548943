// `RoomPlayers`: the other players in a shared room, and where they stand. Each machine sends its player's position after every step.
#pragma once

#include "link/client.hpp"

namespace links {

struct RoomSpot {
  int x = 0, y = 0;
  std::string facing = "down";
  bool operator==(const RoomSpot&) const = default;
};

// The room as the game shows it.
struct RoomFloor {
  virtual ~RoomFloor() = default;
  virtual std::optional<RoomSpot> player() = 0;  // none: the player has left the room
  virtual bool canStandAt(int x, int y) = 0;     // a player could stand there
  virtual void place(const std::string& id, const RoomSpot& at) = 0;
  virtual void remove(const std::string& id) = 0;
  virtual Ref<Table> hello() { return nullptr; }  // what the others need besides the player's name; null: nothing
};

class RoomPlayers {
 public:
  struct Guest {
    std::string id, name;
  };
  std::vector<Guest> guests;

  std::string nameOf(std::string_view id) const;  // empty: that player has left
  void forget() {
    guests.clear();
    lastRoom_ = nullptr;
  }
  void removeAll(RoomFloor& floor);  // removes all guests, when the player joins another room or the connection is lost
  void step(Client& client, RoomFloor& floor, const RoomSpot& at, double now);

 private:
  void greet(Client& client, RoomFloor& floor);

  Ref<Table> lastRoom_;  // the room's last known state
  RoomSpot lastSentSpot_;
  double lastSentAt_ = 0;
};

}  // namespace links
