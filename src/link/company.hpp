// `Company`: the others of a room that has a floor, and where they stand. Each of them tells it when he has gone a step.
#pragma once

#include "link/client.hpp"

namespace links {

struct RoomSpot {
  int x = 0, y = 0;
  std::string facing = "down";
  bool operator==(const RoomSpot&) const = default;
};

// The room as a game shows it.
struct RoomFloor {
  virtual ~RoomFloor() = default;
  virtual std::optional<RoomSpot> player() = 0;  // none: he has left the room
  virtual bool holds(int x, int y) = 0;          // somebody could stand there
  virtual void place(const std::string& id, const RoomSpot& at) = 0;
  virtual void remove(const std::string& id) = 0;
  virtual Ref<Table> hello() { return nullptr; }  // what the others should know of him; null: his name does
};

class Company {
 public:
  struct Guest {
    std::string id, name;
  };
  std::vector<Guest> guests;

  std::string nameOf(std::string_view id) const;  // empty: he is gone
  void forget() { guests.clear(), seated_ = nullptr; }
  void vanish(RoomFloor& floor);  // he sits elsewhere, or the line is lost: nobody knows where they stand
  void step(Client& client, RoomFloor& floor, const RoomSpot& at, double now);

 private:
  void greet(Client& client, RoomFloor& floor);

  Ref<Table> seated_;  // the room as it was looked at last
  RoomSpot told_;
  double spoke_ = 0;
};

}  // namespace links
