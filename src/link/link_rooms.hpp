// `LinkRooms`: the rooms of generation 3 in which players of several machines stand about. In the union room one talks to somebody who is
// there, and both agree on something; in the others those sit down who have agreed at the desk.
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
  void update();  // a step, before the game's own

  Room room() const;                       // where the player is
  bool enter(Room room);                   // there from anywhere; false: this edition has none
  void letGo();                            // ends the connection to the other players
  void leave();                            // … who does not wait for somebody at the title
  void trade(std::function<void()> done);  // with the player at the other end
  // Who comes along to a fight: places of the party in the player's order. Empty: he did not say.
  static std::vector<int> choose(gen3::Talk& talk, int count, bool healed = false);

  // --- of the union room
  std::optional<RoomSpot> player() override;
  bool holds(int x, int y) override;
  void place(const std::string& id, const RoomSpot& at) override;
  void remove(const std::string& id) override;
  Ref<Table> hello() override;
  std::string name() override { return game_.session->name; }
  bool idle() override;
  bool talks() override { return true; }
  void ask(const std::string& question, std::function<void(bool yes)> answer) override;
  void tell(const std::string& words) override;
  void play(std::string_view wire, std::function<void()> back) override;

  // --- as the field asks
  bool inLinkRoom() override;
  bool tryInteract(int x, int y) override;
  void forceSeatFacing(int x, int y) override;
  bool blocks(int, int) override { return false; }  // nobody is in anybody's way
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
  Company seated_;  // in the other rooms
  Room was_ = Room::None;
  Ref<gen3::Gen3Session> session_;                   // of whom all this is
  std::map<std::string, Ref<gen3::Person>> people_;  // by their numbers at the relay
  std::unique_ptr<gen3::Talk> talk_;
  bool missed_ = false;  // he knows why the last battle ended in the middle
};

}  // namespace links
