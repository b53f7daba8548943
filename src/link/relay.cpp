/*
 * Runs a server that brings players together in rooms, forwards what they say and starts their
 * matches. One update accepts connections, reads messages, sends room lists and then removes
 * closed guests; wait sleeps until there is input. A guest must greet first, and after that
 * handleMessage picks a method from REQUESTS by the message's `op`. guests_ and rooms_ own their
 * objects, while Guest::room and Room::seats are plain pointers between them, so a guest in a room
 * has to go through leave before it is erased or moves elsewhere.
 */
#include "link/relay.hpp"

#include <random>

#include "base/json.hpp"
#include "link/link.hpp"

namespace links {

// A row holds the name, the fewest and the most players. A room in stage "open" begins at the
// most, so record_corner waits for four there, while the leader of a gathering may start it with
// two.
static constexpr Activity ACTIVITIES[] = {
    {"trade", 2, 2},         {"battle_single", 2, 2},     {"battle_double", 2, 2},  {"battle_multi", 4, 4},
    {"battle_tower", 2, 2},  {"battle_tower_open", 2, 2}, {"record_corner", 2, 4},  {"berry_blender", 2, 4},
    {"mystery_event", 2, 2}, {"contest_cool", 2, 4},      {"contest_beauty", 2, 4}, {"contest_cute", 2, 4},
    {"contest_smart", 2, 4}, {"contest_tough", 2, 4},     {"chat", 2, 5},           {"hall", 1, 8},
};
// Null for an unknown name. The code for rooms uses the result unchecked, because a room is made
// only with a name from the table.
const Activity* activityOf(std::string_view wire) {
  auto at = std::find_if(std::begin(ACTIVITIES), std::end(ACTIVITIES), [&](const Activity& a) { return a.wire == wire; });
  return at == std::end(ACTIVITIES) ? nullptr : at;
}

// Gives two characters per byte: 0xA7 becomes "a7", and 16 bytes make the 32 characters of an
// invitation.
std::string randomHex(int bytes) {
  static std::random_device source;
  std::string text;
  for (int i = 0; i < bytes; ++i) {
    const unsigned byte = source() & 0xFF;
    text += "0123456789abcdef"[byte >> 4];
    text += "0123456789abcdef"[byte & 15];
  }
  return text;
}

// --- connections and the main step

std::vector<char> Relay::guestsWithInput(double seconds) const {
  // The lines are in the order of guests_, and update pairs speak[i] with guests_[i], so guests_
  // must not gain or lose anybody between this call and that loop.
  std::vector<const host::Stream*> lines;
  for (const auto& guest : guests_) lines.push_back(guest->line->stream());
  return host::waitForInput(*listener_, lines, seconds);
}

void Relay::wait(double seconds) {
  // The wait is for input and takes no account of pending output. While a line still sends, it is
  // cut to 2 ms, so that the next update can go on sending.
  const bool sends = std::ranges::any_of(guests_, [](const auto& guest) { return guest->line->sending(); });
  (void)guestsWithInput(sends ? std::min(seconds, 0.002) : seconds);
}

void Relay::update(double now) {
  now_ = now;
  while (auto stream = listener_->accept()) {
    const std::string from = stream->from();
    // An unknown address is near nobody, so such connections are held back only by MAX_GUESTS.
    const auto near = [&](const auto& guest) { return !from.empty() && guest->from == from; };
    const bool crowded = size_t(std::ranges::count_if(guests_, near)) >= MAX_PER_ADDRESS;
    if (crowded || guests_.size() >= MAX_GUESTS) {  // the oldest guest that has not greeted yet makes room
      // guests_ is in order of arrival, so the first match is the oldest. If the address is
      // crowded, the guest that goes must share it. Without a greeting it cannot be in a room, so
      // it can be erased without leave. If there is none, the new connection is given up instead.
      const auto silent = std::ranges::find_if(guests_, [&](const auto& guest) { return guest->id.empty() && (!crowded || near(guest)); });
      if (silent == guests_.end()) continue;
      guests_.erase(silent);
    }
    auto guest = std::make_unique<Guest>();
    guest->from = from;
    guest->line = std::make_unique<MessageStream>(std::move(stream));
    // Both clocks start at the arrival, so a guest that never speaks still runs into the time
    // limit.
    guest->lastMessageAt = guest->counting = now;
    guests_.push_back(std::move(guest));
  }
  const std::vector<char> speak = guestsWithInput(0);
  for (size_t i = 0; i < guests_.size(); ++i) {
    if (speak[i]) read(*guests_[i], now);
    if (now - guests_[i]->lastMessageAt > (guests_[i]->id.empty() ? 10 : SILENCE_TIMEOUT)) guests_[i]->line->close("silence");
  }
  // However many rooms change, lists go out at most once per half second; changed_ stays set until
  // then.
  if (changed_ && now - listed_ >= 0.5) {
    changed_ = false;
    listed_ = now;
    showRooms();
  }
  // Guests are taken out only after all reading, since the loop above walks guests_ by index.
  // leave comes before the erasing below, because the seats of a room point to the guest.
  for (auto& guest : guests_) {
    guest->line->update();
    if (!guest->line->open()) leave(*guest);
  }
  // A guest whose connection failed only while it was told that others leave still has a seat; the next step removes it.
  std::erase_if(guests_, [](const auto& guest) { return !guest->line->open() && !guest->room; });
}

void Relay::read(Guest& guest, double now) {
  // The counts cover a window of at least one second, which is renewed only here, before the
  // messages are read.
  if (now - guest.counting >= 1) {
    guest.counting = now;
    guest.frames = 0;
    guest.bytes = 0;
  }
  while (Ref<Table> message = guest.line->receive()) {
    guest.lastMessageAt = now;
    guest.bytes += guest.line->text().size();
    // The 257th message of a window closes the line, and so does one that brings the window above
    // 512 KiB; neither is handled.
    if (++guest.frames > 256 || guest.bytes > 512 * 1024) return guest.line->close("flood");
    handleMessage(guest, *message);
  }
}

// --- requests

static Ref<Table> refusal(std::string_view why) { return table({{"op", "no"}, {"why", why}}); }
static Ref<Table> notInRoom() { return table({{"op", "room"}}); }  // tells a guest that it is in no room any more

// "trade" and "trade?" share a method, which reads `op` again to tell an offer from a question.
const Relay::Request Relay::REQUESTS[] = {
    {"ping", &Relay::ping},    {"status", &Relay::status},   {"list", &Relay::listRooms},  {"make", &Relay::open},
    {"enter", &Relay::enter},  {"say", &Relay::say},         {"leave", &Relay::leaveRoom}, {"accept", &Relay::accept},
    {"start", &Relay::start},  {"ask", &Relay::invite},      {"answer", &Relay::answer},   {"trade", &Relay::trade},
    {"trade?", &Relay::trade}, {"look", &Relay::lookUpRoom}, {"gifts", &Relay::gifts},
};

void Relay::handleMessage(Guest& guest, const Table& message) {
  const std::string_view op = message.get("op").text();
  // Until it has an id, a guest can do nothing but greet. Later on, an `op` that REQUESTS does not
  // hold is dropped without a reply.
  if (guest.id.empty()) return greet(guest, message);
  for (const Request& request : REQUESTS)
    if (request.op == op) return (this->*request.run)(guest, message);
}

void Relay::greet(Guest& guest, const Table& message) {
  if (!(message.get("op") == "hello")) return guest.line->close("hello");
  if (message.get("v").whole() != GREETING) {
    guest.line->send(refusal("version"));
    return guest.line->close("version");
  }
  // The id also marks the guest as greeted: handleMessage, the time limit and the choice of whom
  // to drop all test whether it is empty.
  guest.id = randomHex(8);
  guest.name = plainName(message.get("name").text(), NAME);
  guest.line->send(table({{"op", "welcome"}, {"id", guest.id}}));
}

void Relay::ping(Guest& guest, const Table&) { guest.line->send(table({{"op", "pong"}})); }
void Relay::leaveRoom(Guest& guest, const Table&) { leave(guest); }

void Relay::status(Guest& guest, const Table& message) {
  guest.busy = message.get("is") == "busy";
  if (!guest.busy) guest.asked.clear();  // an unanswered invitation of its own is withdrawn
}

void Relay::listRooms(Guest& guest, const Table& message) {
  const std::string_view wire = message.get("wire").text();
  // Another name ends the guest's subscription to room lists. changed_ is set although no room has
  // changed, so that a new subscriber gets a list with the next sending.
  guest.list = activityOf(wire) || wire == "any" ? wire : "";
  changed_ = true;
}

// Describes the room of an invitation, so that the player can choose a fitting save.
void Relay::lookUpRoom(Guest& guest, const Table& message) {
  const Room* room = roomOf(message.get("room").text());
  guest.line->send(room && room->seats[0] ? table({{"op", "found"}, {"room", describe(*room)}}) : refusal("gone"));
}

void Relay::open(Guest& guest, const Table& message) {
  const std::string_view wire = message.get("wire").text(), invite = message.get("invite").text();
  if (!activityOf(wire) || wire == "hall") return guest.line->send(refusal("gone"));
  // Only a full invitation of 32 characters is used; with another length the room keeps the random
  // one from make.
  const bool invites = invite.size() == 32;
  if (Room* made = invites ? roomOf(invite) : nullptr) return join(guest, *made, false);  // the other player has created it already
  // make overwrites guest.room, so the old room must be left first, or its seats would still point
  // to the guest.
  leave(guest);
  Room& room = make(guest, wire, message.get("gather").truthy() ? "gathering" : "open");
  room.listed = !message.get("hidden").truthy();
  // A room with 0 does not appear in the list for "any".
  room.generation = std::clamp(message.get("gen").whole(), 0, 3);
  room.cart = plainName(message.get("cart").text(), 64);
  room.title = plainName(message.get("title").text(), 30);
  if (invites) room.invite = invite;
  sendRoomState(room);
}

void Relay::enter(Guest& guest, const Table& message) {
  const std::string_view wanted = message.get("room").text();
  Room* room = message.get("wire") == "hall" ? hallOf(wanted) : roomOf(wanted);
  if (room) return join(guest, *room, message.get("as") == "spectator");
  // An ordinary room must exist, but a hall that is missing or full is opened under the wanted
  // name, so several halls can share one.
  if (!(message.get("wire") == "hall")) return guest.line->send(refusal("gone"));
  leave(guest);
  Room& hall = make(guest, "hall", "open");
  // For a hall, `invite` holds its name, by which hallOf finds it.
  hall.invite = wanted;
  sendRoomState(hall);
}

void Relay::join(Guest& guest, Room& room, bool watches) {
  // Entering the same room again only repeats its state; leave could delete the very room that
  // `room` refers to.
  if (guest.room == &room) return sendRoomState(room);
  leave(guest);
  // Stands between leave, which clears it, and addToRoom, which decides by it whether the guest
  // needs a seat.
  guest.watcher = watches;
  if (!addToRoom(guest, room)) return guest.line->send(refusal(room.stage == "battling" ? "locked" : "full"));
  if (watches)  // the match so far, then the players who are still there
    for (const std::string& said : room.said) guest.line->forward(said);
  sendRoomState(room);
  beginIfFull(room);
}

void Relay::say(Guest& guest, const Table& message) {
  Room* room = guest.room;
  if (!room || guest.watcher || guest.waiting) return;
  // Seats count from 0. A member who neither watches nor waits is in seats, so the search finds
  // it.
  const int seat = int(std::ranges::find(room->seats, &guest) - room->seats.begin());
  auto text = Json::encode(table({{"op", "say"}, {"seat", seat}, {"m", message.get("m")}}));
  if (!text || text->size() > MessageStream::MAX_MESSAGE)
    return guest.line->close("size");  // the receivers would close their connections on it
  // Up to 1 MiB of a match is kept for those who come to watch later. A message that no longer
  // fits is still forwarded.
  if (room->stage == "battling" && room->bytes + text->size() <= 1 << 20) {
    room->bytes += text->size();
    room->said.push_back(*text);
  }
  for (auto& other : guests_)
    if (other->room == room && other.get() != &guest && !other->waiting) other->line->forward(*text);
}

// --- gatherings: the leader lets players in

static bool leadsGatheringRoom(const auto& guest) {
  return guest.room && guest.room->stage == "gathering" && guest.room->seats[0] == &guest;
}

void Relay::accept(Guest& guest, const Table& message) {
  Guest* other = findGuest(message.get("id").text());
  if (!leadsGatheringRoom(guest) || !other || other->room != guest.room || !other->waiting) return;
  other->waiting = false;
  // A yes to a room that has filled up meanwhile ends like a no: the guest is sent away.
  if (message.get("yes").truthy() && int(guest.room->seats.size()) < activityOf(guest.room->wire)->most) {
    guest.room->seats.push_back(other);
    return sendRoomState(*guest.room);
  }
  leave(*other);
  other->line->send(refusal("refused"));
}

void Relay::start(Guest& guest, const Table&) {
  if (leadsGatheringRoom(guest) && int(guest.room->seats.size()) >= activityOf(guest.room->wire)->least) begin(*guest.room);
}

// --- halls: two players agree on an activity and leave together

Relay::Guest* Relay::partner(Guest& guest, const Table& message) {
  Guest* other = findGuest(message.get("to").text());
  const bool asks = message.get("op") == "ask";  // a player who has asked another one waits for the answer
  const bool there = other && other != &guest && other->room == guest.room && !(asks && other->busy);
  const Activity* what = activityOf(message.get("what").text());
  // Both must be in the same hall, and the activity must be one that two can begin, which rules
  // out battle_multi with its four and hall with its one.
  if (there && guest.room && guest.room->wire == "hall" && what && what->least == 2) return other;
  guest.line->send(refusal("busy"));
  return nullptr;
}

void Relay::invite(Guest& guest, const Table& message) {
  Guest* other = partner(guest, message);
  if (!other) return;
  // After a no, the same guest is turned away until DECLINED_PAUSE is over, and the other player
  // is not asked again.
  if (const auto told = other->declined.find(guest.id); told != other->declined.end() && now_ - told->second < DECLINED_PAUSE)
    return guest.line->send(refusal("refused"));
  // A guest has one open invitation at a time, as a new one overwrites the last. answer builds the
  // same text from its own id and the activity and compares the two.
  guest.asked = other->id + std::string(message.get("what").text());
  other->line->send(table({{"op", "ask"}, {"from", guest.id}, {"name", guest.name}, {"what", message.get("what")}}));
}

void Relay::answer(Guest& guest, const Table& message) {
  Guest* other = partner(guest, message);
  if (!other) return;
  const std::string what(message.get("what").text());
  // The exchange clears the invitation whatever the outcome, so it can be answered once, and an
  // answer that names another activity uses it up too.
  if (std::exchange(other->asked, "") != guest.id + what) return guest.line->send(refusal("busy"));  // that player has not asked for it
  if (!message.get("yes").truthy()) {
    guest.declined[other->id] = now_;
    return other->line->send(refusal("refused"));
  }
  // Both must be out of the hall before the new room takes them. The hall may be deleted when the
  // second one leaves, so nothing may refer to it afterwards. The player who asked leads the match
  // from seat 0.
  leave(*other);
  leave(guest);
  Room& match = make(*other, what, "open");
  addToRoom(guest, match);
  begin(match);
}

void Relay::trade(Guest& guest, const Table& message) {
  const std::string_view id = message.get("id").text(), key = message.get("key").text();
  // The id of a trade begins with the match name that begin has set, so only the players of that
  // match can offer; other messages count as questions.
  const bool plays = guest.room && !guest.watcher && !guest.room->match.empty() && id.starts_with(guest.room->match);
  const bool offers = plays && message.get("op") == "trade";
  // Only a message that would open a new trade has to keep the pause. Questions about a trade that
  // is known already are answered at once.
  const bool begins = !trades_.knows(id) && (offers || trades_.decides(id)), soon = begins && now_ - guest.traded < TRADE_PAUSE;
  if (soon) return guest.line->send(table({{"op", "trade"}, {"id", id}, {"is", "open"}}));  // the client asks again
  if (begins) guest.traded = now_;
  const std::string is =
      offers ? trades_.offer(id, key, message.get("digest").text(), now_, guest.from) : trades_.ask(id, key, now_, guest.from);
  guest.line->send(table({{"op", "trade"}, {"id", id}, {"is", is}}));
}

void Relay::gifts(Guest& guest, const Table& message) {
  // With no source or no offer the guest still gets a reply, with an empty table in it.
  const Value offer = giftsFor ? giftsFor(message.get("family").text()) : Value();
  guest.line->send(table({{"op", "gifts"}, {"version", message.get("version")}, {"offer", offer.isNone() ? Value(table()) : offer}}));
}

// --- rooms

Relay::Room& Relay::make(Guest& leader, std::string_view wire, std::string_view stage) {
  rooms_.push_back(std::make_unique<Room>());
  Room& room = *rooms_.back();
  room.id = randomHex(8);
  room.wire = wire;
  room.stage = stage;
  room.invite = randomHex(16);
  room.seats = {&leader};
  leader.room = &room;
  changed_ = true;
  return room;
}

bool Relay::addToRoom(Guest& guest, Room& room) {
  const size_t watching = size_t(std::count_if(guests_.begin(), guests_.end(), [&](auto& g) { return g->room == &room && g->watcher; }));
  // Watchers have a limit of their own and may come at any stage. Players need a free seat and a
  // match that has not begun; guests still waiting in a gathering do not count.
  if (guest.watcher ? watching >= MAX_WATCHERS : room.stage == "battling" || int(room.seats.size()) >= activityOf(room.wire)->most)
    return false;
  guest.room = &room;
  // In a gathering the guest gets no seat yet; it waits until accept gives it one.
  if (!guest.watcher && room.stage == "open") room.seats.push_back(&guest);
  guest.waiting = !guest.watcher && room.stage == "gathering";
  changed_ = true;
  return true;
}

void Relay::beginIfFull(Room& room) {
  // Halls never begin, and gatherings begin only through start.
  if (room.stage == "open" && room.wire != "hall" && int(room.seats.size()) == activityOf(room.wire)->most) begin(room);
}

void Relay::begin(Room& room) {
  room.stage = "battling";
  room.match = trades_.name() + randomHex(8);
  // 4 bytes are 8 hexadecimal digits, which just fill the 32 bits of the seed.
  room.seed = uint32_t(std::stoul(randomHex(4), nullptr, 16));
  changed_ = true;
  // Follows the changes above, because this record must carry the stage, match and seed. It is the
  // first thing that a later watcher receives, and it names the players of the beginning.
  room.said.push_back(Json::encode(recordOf(room)).value_or(""));
  sendRoomState(room);
}

void Relay::leave(Guest& guest) {
  // Cleared first, so that the state sent below neither lists this guest nor goes to it.
  Room* room = std::exchange(guest.room, nullptr);
  const bool watched = std::exchange(guest.watcher, false), led = room && room->seats[0] == &guest;
  guest.waiting = false;
  if (!room) return;
  guest.line->send(notInRoom());
  changed_ = true;
  // If the player at seat 1 leaves a match of four, those at 2 and 3 keep their numbers, by which
  // say names them; before a match the seats close up.
  if (room->stage == "battling")
    std::replace(room->seats.begin(), room->seats.end(), &guest, static_cast<Guest*>(nullptr));  // the others keep their seat numbers
  else
    std::erase(room->seats, &guest);
  const bool over = std::none_of(room->seats.begin(), room->seats.end(), [](Guest* seat) { return seat; });
  // A room ends without players, and a gathering also without its leader. In another room that has
  // not begun, the next player moves up to seat 0 and leads it. The leaving of a watcher is not
  // announced.
  if (!over && !(led && room->stage == "gathering")) {
    if (!watched) sendRoomState(*room);
    return;
  }
  // Watchers and waiting guests may be left over; their pointers must be cleared before the room
  // is erased.
  for (auto& other : guests_)
    if (other->room == room) {
      other->room = nullptr;
      other->watcher = other->waiting = false;
      other->line->send(refusal("gone"));
      other->line->send(notInRoom());
    }
  std::erase_if(rooms_, [&](const auto& other) { return other.get() == room; });
}

Ref<Table> Relay::recordOf(const Room& room) const {
  auto members = [&](bool waiting) {
    auto people = base::list();
    for (auto& guest : guests_)
      if (guest->room == &room && guest->waiting == waiting && !guest->watcher) {
        const auto seat = std::find(room.seats.begin(), room.seats.end(), guest.get()) - room.seats.begin();
        // The list follows the order of connection, so the seat is given explicitly; a waiting
        // guest has none yet.
        people->append(table({{"id", guest->id}, {"name", guest->name}, {"seat", waiting ? Value() : Value(int(seat))}}));
      }
    return people;
  };
  auto record = table({{"op", "room"}, {"room", room.id}, {"wire", room.wire}, {"stage", room.stage}, {"players", members(false)}});
  record->set("gen", room.generation);
  record->set("max", activityOf(room.wire)->most);
  record->set("pending", members(true));
  if (!room.match.empty()) {
    record->set("match", room.match);
    record->set("seed", room.seed);
  }
  return record;
}

void Relay::sendRoomState(const Room& room) {
  const Ref<Table> record = recordOf(room);
  for (auto& guest : guests_) {
    if (guest->room != &room) continue;
    // The same table goes to each member in turn, so this is set anew every time: only the leader
    // gets the invitation, and in a hall nobody does.
    record->set("invite", room.seats[0] == guest.get() && room.wire != "hall" ? Value(room.invite) : Value());
    guest->line->send(record);
  }
}

// Reads the leader through seats[0], which is null once the leader has left a running match, so
// both callers test it first.
Ref<Table> Relay::describe(const Room& room) {
  return table({{"room", room.id},
                {"wire", room.wire},
                {"gen", room.generation},
                {"cart", room.cart},
                {"title", room.title},
                {"stage", room.stage},
                {"leader", room.seats[0]->id},
                {"name", room.seats[0]->name},
                {"joined", int(room.seats.size())},
                {"max", activityOf(room.wire)->most}});
}

// All rooms must fit into one message: if they do not, those with the longest descriptions are left out.
std::string Relay::roomsFor(std::string_view wire) const {
  constexpr size_t AROUND = 100;  // bytes of the message without its rooms
  struct Row {
    Ref<Table> room;
    size_t size;
  };
  std::vector<Row> rows;
  size_t size = AROUND;
  for (const auto& room : rooms_) {
    const bool fits = wire == "any" ? room->generation > 0 : room->wire == wire;
    if (!fits || !room->listed || room->wire == "hall" || !room->seats[0]) continue;
    rows.push_back({describe(*room), 0});
    // The 1 is for the comma between two rooms.
    rows.back().size = Json::encode(rows.back().room).value_or("").size() + 1;
    size += rows.back().size;
  }
  // With rooms of 200 and 300 bytes the size is 600; a limit of 400 would drop the longer one and
  // leave 300.
  while (size > MessageStream::MAX_MESSAGE) {
    const auto longest = std::ranges::max_element(rows, {}, &Row::size);
    size -= longest->size;
    rows.erase(longest);
  }
  auto rooms = base::list();
  for (const Row& row : rows) rooms->append(row.room);
  return Json::encode(table({{"op", "list"}, {"wire", wire}, {"rooms", rooms}})).value_or("");
}

void Relay::showRooms() {
  // Guests with the same filter share one text, which is built once. The keys are views of
  // guest->list, so no list may change during the loop.
  std::map<std::string_view, std::string> texts;
  for (auto& guest : guests_) {
    if (guest->list.empty()) continue;
    std::string& text = texts[guest->list];
    if (text.empty()) text = roomsFor(guest->list);
    guest->line->forward(text);
  }
}

Relay::Guest* Relay::findGuest(std::string_view id) {
  // Guests that have not greeted have an empty id, so an empty one must match nobody.
  for (auto& guest : guests_)
    if (!id.empty() && guest->id == id) return guest.get();
  return nullptr;
}
Relay::Room* Relay::hallOf(std::string_view name) {  // the first with a free place
  for (auto& room : rooms_)
    if (room->wire == "hall" && room->invite == name && int(room->seats.size()) < activityOf("hall")->most) return room.get();
  return nullptr;
}
Relay::Room* Relay::roomOf(std::string_view id) {  // by its id, its leader's id unless it is hidden, or its invitation
  // A room id must match as a whole, but an invitation may be shortened to its first CODE
  // characters. Halls are skipped, as their `invite` is a name that many may know.
  for (auto& room : rooms_)
    if (!id.empty() && room->wire != "hall" &&
        (room->id == id || (id.size() >= CODE && room->invite.starts_with(id)) ||
         (room->listed && room->seats[0] && room->seats[0]->id == id)))
      return room.get();
  return nullptr;
}

}  // namespace links
