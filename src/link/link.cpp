/*
 * Whatever peers send passes one gate, `receive`, which drops messages of an unknown type, from an
 * unknown seat or above their size limit, and puts the rest into one queue per type. The game
 * fetches them with `take` when it is ready for them. A hello goes to its player's entry instead
 * of a queue, and `isReady` looks for entries that still lack one. Closing stops sending and
 * receiving, while the queues can still be read.
 */
#include "link/link.hpp"

#include "base/json.hpp"
#include "core/game.hpp"

namespace links {

namespace {

struct Kind {
  std::string_view type;
  size_t most = 256;  // bytes as JSON
};
// A type without a row here is dropped on receipt, so a new message needs one. Rows without a
// number allow 256 bytes.
constexpr Kind KINDS[] = {
    {"hello", 4096},
    {"game3_battle_linkup"},
    {"game3_battle_seat"},
    {"game3_battle_setup", 32768},
    {"game3_battle_action", 512},
    {"game3_battle_switch"},
    {"game3_battle_hash"},
    {"game3_battle_outcome"},
    {"forfeit"},
    {"game3_bye"},
    {"bye"},
    {"game3_union_hello"},
    {"game3_chat_line"},
    {"game3_chat_bye"},
    {"game3_contest_block", 4096},
    {"game3_contest_abort"},
    {"g3u_table", 16384},
    {"g3u_party", 4096},
    {"g3u_action"},
    {"g3u_replace"},
    {"g3u_hash"},
    {"g3u_bye"},
    {"b_party", 8192},
    {"b_choice"},
    {"b_bye"},
    {"trade_pick", 2048},
    {"trade_yes"},
    {"trade_no"},
    {"at"},
};
const Kind* kindOf(std::string_view type) {
  auto at = std::find_if(std::begin(KINDS), std::end(KINDS), [&](const Kind& kind) { return kind.type == type; });
  return at == std::end(KINDS) ? nullptr : at;
}

bool fits(const Value& value) {  // no list is longer than any message needs
  if (!value.isTable()) return true;
  for (const auto& [key, field] : *value.table())
    if (!fits(field)) return false;
  return value.table()->size() <= 400;
}

}  // namespace

// `most` counts UTF-8 characters, not bytes: a byte of the form 10xxxxxx continues a character and
// adds nothing. Dropped characters do not count either, so "a{bc" with `most` 2 gives "ab".
std::string plainName(std::string_view name, size_t most) {
  std::string kept;
  size_t letters = 0;
  for (char c : name) {
    const bool begins = (uint8_t(c) & 0xC0) != 0x80;
    if (begins && letters == most) break;
    if (uint8_t(c) < 0x20 || std::string_view("{}<>%").find(c) != std::string_view::npos) continue;
    letters += begins;
    kept += c;
  }
  return kept;
}

Link::Link(SendFunction out, int seat, std::vector<Player> players, std::optional<uint32_t> seed)
    : out_(std::move(out)), seat_(seat), players_(std::move(players)), seed_(seed) {}

std::array<std::shared_ptr<Link>, 2> Link::pair() {
  std::array<std::shared_ptr<Link>, 2> ends;
  for (int seat : {0, 1}) ends[size_t(seat)] = std::make_shared<Link>(SendFunction(), seat, std::vector<Player>{{.seat = 0}, {.seat = 1}});
  // Each end holds the other weakly, or the two would keep each other alive. The way through JSON
  // gives the receiver a table of its own, to which `receive` can add the seat.
  for (int seat : {0, 1})
    ends[size_t(seat)]->out_ = [seat, other = std::weak_ptr<Link>(ends[size_t(1 - seat)])](const Ref<Table>& message) {
      if (auto end = other.lock())
        if (auto text = Json::encode(message)) end->receive(seat, *Json::decode(*text));
    };
  return ends;
}

// Hellos move over by `id`, since a player's seat may have changed, and this has to happen before
// the old list is replaced.
void Link::seat(int own, std::vector<Player> players) {
  for (Player& player : players)
    for (const Player& known : players_)
      if (known.id == player.id) player.hello = known.hello;
  seat_ = own;
  players_ = std::move(players);
}

bool Link::isReady() const {
  return (isOpen() || seat_ < 0) && std::all_of(players_.begin(), players_.end(), [&](const Player& player) { return player.hello; });
}

void Link::hello(const Ref<Table>& who) {
  for (Player& player : players_)
    if (player.seat == seat_) player.hello = who;
  who->set("type", "hello");
  send(who);
}

// `out_` may close the link while it runs, so the state is read again for the answer.
bool Link::send(const Ref<Table>& message) {
  if (!isOpen()) return false;
  if (out_) out_(message);
  return isOpen();
}

const Link::Player* Link::player(int seat) const {
  auto at = std::ranges::find(players_, seat, &Player::seat);
  return at == players_.end() ? nullptr : &*at;
}

void Link::receive(int seat, const Value& message) {
  const Kind* kind = kindOf(message["type"].text());
  if (!isOpen() || !kind || !player(seat) || seat == seat_ || !fits(message)) return;
  if (auto text = Json::encode(message); !text || text->size() > kind->most) return;
  Ref<Table> record(message.table());
  if (kind->type == "hello") {
    // Only the first hello of a seat counts; a later one changes nothing.
    for (Player& sender : players_)
      if (sender.seat == seat && !sender.hello) sender.hello = record;
    return;
  }
  // Replaces any seat that the peer wrote into the message itself.
  record->set("seat", seat);
  auto& queue = queues_[std::string(kind->type)];
  // For a spectator that makes 64 * 256 = 16384 messages per type.
  const size_t most = seat_ < 0 ? 64 * MAX_QUEUED : MAX_QUEUED;  // a spectator also gets everything that was said before
  if (queue.size() == most) queue.pop_front();                   // code that needs every message notices the gap
  queue.push_back(std::move(record));
}

Ref<Table> Link::take(std::string_view type, int seat) {
  auto at = queues_.find(type);
  if (at == queues_.end()) return nullptr;
  auto& queue = at->second;
  const auto oldest = std::ranges::find_if(queue, [&](const Ref<Table>& said) { return seat == ANYBODY || said->get("seat") == seat; });
  if (oldest == queue.end()) return nullptr;
  Ref<Table> message = *oldest;
  queue.erase(oldest);
  return message;
}

size_t Link::count(std::string_view type) const {
  auto at = queues_.find(type);
  return at == queues_.end() ? 0 : at->second.size();
}

// The first reason stays. It must not be empty, because an empty `reason_` means open.
void Link::close(std::string_view reason) {
  if (isOpen()) reason_ = reason;
}

void keepPace(core::Game& game, bool isBehind) {
  constexpr double CATCHES_UP = 4;
  game.linkSession = isBehind ? Value(CATCHES_UP) : Value(true);
}

}  // namespace links
