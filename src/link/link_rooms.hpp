// `LinkRooms`: the rooms of generation 3 where players of several machines meet. In the union room a player talks to another one and both
// agree on an activity; in the others players sit down who agreed at the club's desk.
#pragma once

#include "gen3/field/movement_types.hpp"
#include "gen3/screens/talk.hpp"
#include "gen3/session/field_port.hpp"
#include "link/chat.hpp"
#include "link/link_battle.hpp"
#include "link/union_room.hpp"

namespace links {

class LinkRooms final : public UnionWorld, public gen3::LinkPlayers {
 public:
  enum class Room : uint8_t { None, Union, Colosseum, Trade };

  LinkRooms(gen3::Game& game, Online& online, LB& battles, Chat& chat);
  ~LinkRooms() override;
  void update();  // once per step, before the game's own update

  Room room() const;                       // where the player is
  bool enter(Room room);                   // warps there from anywhere; false: this edition has no such room
  void disconnect();                       // closes the connection to the other players
  void leave();                            // the same on the way to the title, and forgets the room
  void trade(std::function<void()> done);  // with the connected player
  // Lets the player choose creatures for a battle: party slots in that order. Empty: cancelled.
  static std::vector<int> choose(gen3::Talk& talk, int count, bool healed = false);

  // --- for the union room
  std::optional<RoomSpot> player() override;
  bool canStandAt(int x, int y) override;
  void place(const std::string& id, const RoomSpot& at) override;
  void remove(const std::string& id) override;
  Ref<Table> hello() override;
  std::string name() override { return game_.session->name; }
  bool isIdle() override;
  bool hasChatRoom() override { return true; }
  void ask(const std::string& question, std::function<void(bool yes)> answer) override;
  void tell(const std::string& words) override;
  void play(std::string_view wire, std::function<void()> back) override;

  // --- for the field
  bool inLinkRoom() override;
  bool tryInteract(int x, int y) override;
  void forceSeatFacing(int x, int y) override;
  bool blocks(int, int) override { return false; }  // players of other machines can be walked through
  std::vector<Ref<gen3::ObjectEvent>> forDraw() override;

 private:
  void begin(std::function<void(gen3::Talk&)> body);
  const Link::Player* playerOf(std::string_view id) const;
  int lookOf(std::string_view id) const;
  void speak(gen3::Talk& talk, const std::string& id);
  void showCard(gen3::Talk& talk, const std::string& id);
  void fight(gen3::Talk& talk);

  gen3::Game& game_;
  Online& online_;
  LB& battles_;
  Chat& chat_;
  std::shared_ptr<UnionRoom> union_;
  RoomPlayers roomPlayers_;  // the players in the other rooms
  Room previousRoom_ = Room::None;
  Ref<gen3::Gen3Session> session_;                   // the save that all of this belongs to
  std::map<std::string, Ref<gen3::Person>> people_;  // by their ids at the relay
  std::unique_ptr<gen3::Talk> talk_;
  bool toldOfDropout_ = false;  // the player has been told that the last opponent dropped out
};

}  // namespace links
