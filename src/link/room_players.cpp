/*
 * Keeps the other players on the floor in step with the link. Each `step` first updates who is
 * there, then sends the own position if it has changed, and last places the others from the
 * messages that have arrived.
 */
#include "link/room_players.hpp"

namespace links {

std::string RoomPlayers::nameOf(std::string_view id) const {
  const auto at = std::ranges::find(guests, id, &Guest::id);
  return at == guests.end() ? "" : at->name;
}

// When players come or go, everybody must learn the names and positions again.
void RoomPlayers::greet(Client& client, RoomFloor& floor) {
  if (lastRoom_ == client.room) return;
  lastRoom_ = client.room;
  // Makes the position differ from the last one sent, so that `step` sends it even if the player
  // stands still: newcomers have not heard it.
  lastSentSpot_.x = -1;
  if (const Ref<Table> who = floor.hello()) client.link->hello(who);
  std::vector<Guest> there;
  for (const Link::Player& player : client.link->players())
    if (player.id != client.id()) there.push_back({player.id, player.name});
  // The old list is needed here to find those who have left.
  for (const Guest& guest : guests)
    if (std::ranges::find(there, guest.id, &Guest::id) == there.end()) floor.remove(guest.id);
  guests = std::move(there);
}

void RoomPlayers::removeAll(RoomFloor& floor) {
  for (const Guest& guest : guests) floor.remove(guest.id);
  forget();
}

void RoomPlayers::step(Client& client, RoomFloor& floor, const RoomSpot& at, double now) {
  constexpr double PACE = 0.2;  // seconds between two position messages
  greet(client, floor);
  Link& link = *client.link;
  // A position that comes too early is not queued: after steps at 0.05 and 0.15 seconds, only the
  // newest goes out.
  if (!(at == lastSentSpot_) && now - lastSentAt_ >= PACE) {
    lastSentSpot_ = at;
    lastSentAt_ = now;
    link.send(table({{"type", "at"}, {"x", at.x}, {"y", at.y}, {"facing", at.facing}}));
  }
  while (const Ref<Table> said = link.take("at")) {
    static constexpr std::string_view WAYS[] = {"up", "down", "left", "right"};
    const Link::Player* player = link.player(said->get("seat").whole(-1));
    const RoomSpot spot{said->get("x").whole(-1), said->get("y").whole(-1), std::string(said->get("facing").text())};
    // A missing coordinate reads as -1. Messages from unknown seats, from players not yet greeted,
    // or with impossible places are dropped.
    if (player && !nameOf(player->id).empty() && std::ranges::find(WAYS, spot.facing) != std::end(WAYS) && floor.canStandAt(spot.x, spot.y))
      floor.place(player->id, spot);
  }
}

}  // namespace links
