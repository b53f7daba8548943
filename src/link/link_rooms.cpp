#include "link/link_rooms.hpp"

#include "gen3/battle/battle.hpp"
#include "gen3/creatures/party.hpp"
#include "gen3/field/field.hpp"
#include "gen3/video/choice.hpp"
#include "gen3/video/message_box.hpp"
#include "link/arena_gen3.hpp"
#include "link/cable_entry.hpp"
#include "link/trade_page.hpp"
#include "link/trainer_card.hpp"
#include "link/union_chat.hpp"

namespace links {

using gen3::Field, gen3::Party, gen3::Person, gen3::Talk;

static constexpr std::string_view LOCK = "link rooms";

struct Named {
  std::string_view name;
  LinkRooms::Room room;
};
// Used in both directions: `room` matches a name as the end of the current map's id, and `enter`
// appends it to the edition's prefix to build that id. `Room::None` has no entry, so `enter`
// refuses it.
static constexpr Named ROOMS[] = {
    {"UNION_ROOM", LinkRooms::Room::Union}, {"COLOSSEUM", LinkRooms::Room::Colosseum}, {"TRADE_CENTER", LinkRooms::Room::Trade}};

// The union room gets this object as its world through an aliasing `shared_ptr` with an empty
// owner. It therefore neither deletes the object nor keeps it alive, and there is no ownership
// cycle with `union_`.
LinkRooms::LinkRooms(gen3::Game& game, Online& online, LB& battles, Chat& chat)
    : game_(game),
      online_(online),
      battles_(battles),
      chat_(chat),
      union_(std::make_shared<UnionRoom>(game, online, "third", std::shared_ptr<UnionWorld>(std::shared_ptr<void>(), this))) {
  game.linkPlayers = this;
}

LinkRooms::~LinkRooms() {
  // Another `LinkRooms` may have registered itself since, and its pointer must stay.
  if (game_.linkPlayers == this) game_.linkPlayers = nullptr;
}

LinkRooms::Room LinkRooms::room() const {
  for (const Named& known : ROOMS)
    if (game_.map.current.ends_with(known.name)) return known.room;
  return Room::None;
}

bool LinkRooms::enter(Room room) {
  const auto wanted = std::ranges::find(ROOMS, room, &Named::room);
  if (wanted == std::end(ROOMS) || !game_.field) return false;
  const std::string id = std::string(game_.profile().map.enginePrefix) + std::string(wanted->name);
  const auto* map = game_.data->get("maps")[id].as<gen3::MapDef>();
  const Value door = map && map->warps ? map->warps->get(1) : Value();
  if (!door.isTable()) return false;
  // The player arrives one cell above the map's first warp, facing away from it: a warp at (5, 9)
  // gives (5, 8). Arriving on the warp's own cell is avoided.
  game_.field->request(id, door["x"].whole(), door["y"].whole() - 1, "up", {});
  return true;
}

// --- each step

void LinkRooms::begin(std::function<void(Talk&)> body) {
  if (game_.field) game_.field->lock(LOCK);
  talk_ = std::make_unique<Talk>(game_, std::move(body));
}

void LinkRooms::update() {
  // `leave` sets `session_` to null, so this also runs on the next step after it, but then the
  // first `exchange` below yields null and nothing is disconnected twice. The room is forgotten
  // only if there was an earlier save.
  if (session_ != game_.session) {  // another save was loaded, or the player returned to the title
    talk_ = nullptr;
    if (std::exchange(session_, game_.session) && std::exchange(previousRoom_, Room::None) != Room::None) disconnect();
  }
  // The lock from `begin` is released only here, when the body has finished. `talk_` is emptied as
  // well, since `isIdle` and `tryInteract` take it as the sign of an open conversation.
  if (talk_ && !talk_->step()) {
    talk_ = nullptr;
    if (game_.field) game_.field->unlock(LOCK);
  }
  if (!inLinkRoom()) people_.clear();  // the connection is gone, and the other players with it
  for (const auto& [id, person] : people_)
    if (person->moving) person->advance();

  Client& client = online_.client;
  const Room now = room(), before = std::exchange(previousRoom_, now);
  if (now != before) {
    people_.clear();
    roomPlayers_.forget();
    if (now == Room::Union) union_->enter();
    if (before == Room::Union) union_->step();  // lets it notice that the player has left
    // Leaving one of the seated rooms ends the connection. Leaving the union room does not do so
    // here; its own `step` handles the departure.
    if (before == Room::Colosseum || before == Room::Trade) disconnect();
  }
  if (now == Room::Union) union_->step();
  if (battles_.endReason != "peer_dropped") {
    // The flag is cleared as soon as the last battle has another end reason, so a later dropout is
    // reported again. While the player is busy the flag stays false, and the message waits for an
    // idle step.
    toldOfDropout_ = false;
  } else if (!toldOfDropout_ && isIdle()) {
    toldOfDropout_ = true;
    tell(game_.strings("The other player is gone."));
  }
  if ((now == Room::Colosseum || now == Room::Trade) && client.room && client.link && client.link->isOpen())
    roomPlayers_.step(client, *this, *player(), game_.services.clock.now());
}

// The relay is told first, then the link is closed, and the battle state is reset last.
void LinkRooms::disconnect() {
  online_.client.ask(table({{"op", "leave"}}));
  if (online_.client.link) online_.client.link->close("left");
  battles_.reset();
}

void LinkRooms::leave() {
  talk_ = nullptr;
  people_.clear();
  session_ = nullptr;
  previousRoom_ = Room::None;
  const Client& client = online_.client;
  if (client.room || (client.link && client.link->isOpen())) disconnect();
}

// --- players in the room

std::optional<RoomSpot> LinkRooms::player() {
  if (room() == Room::None) return {};
  return RoomSpot{game_.player->cellX, game_.player->cellY, std::string(game_.player->facing)};
}

bool LinkRooms::canStandAt(int x, int y) { return game_.field && game_.field->canEnter(x, y); }

Ref<Table> LinkRooms::hello() { return room() == Room::Union ? helloOf(game_, link_type::BATTLE) : nullptr; }

// Null without a link or when nobody has this id. The result points into the link's own list, so
// look it up again rather than keep it across steps.
const Link::Player* LinkRooms::playerOf(std::string_view id) const {
  const auto& link = online_.client.link;
  if (!link) return nullptr;
  const auto at = std::ranges::find(link->players(), id, &Link::Player::id);
  return at == link->players().end() ? nullptr : &*at;
}

// The avatar that this edition has for the player's gender.
int LinkRooms::lookOf(std::string_view id) const {
  constexpr int SECOND = 7;
  const Link::Player* player = playerOf(id);
  // A player who is unknown or has sent no hello gets the first avatar. `second` also serves as
  // the index into the pair of names below, 0 or 1.
  const bool second = player && player->hello && player->hello->get("gender") == 1;
  const auto* names = game_.profile().field.playerGraphics;
  if (!names) return second ? SECOND : 0;
  return int(game_.constantSet().id("event_objects", (*names)[second][0]).value_or(0));
}

void LinkRooms::place(const std::string& id, const RoomSpot& at) {
  constexpr int STEPS = 12;  // a little faster than the player walks, so that the stand-in catches up
  Ref<Person>& person = people_[id];
  // `people_[id]` has just inserted an empty reference for an unknown id, so null means a
  // newcomer. The entry is already counted in `size()`, which gives the first one the local id 1.
  const bool fresh = !person;
  if (fresh) {
    person = make<Person>();
    person->localId = int(people_.size());
  }
  person->graphicsId = lookOf(id);
  const int dx = at.x - person->cellX, dy = at.y - person->cellY;
  // Only a single step to a neighbouring cell is walked: from (4, 6) to (5, 6) the distance is 1.
  // A move to (5, 7) has distance 2 and is a jump, as is any new cell reported while the last walk
  // is still under way.
  if (!fresh && !person->moving && std::abs(dx) + std::abs(dy) == 1) return person->begin({at.x, at.y}, at.facing, STEPS);
  if (fresh || dx || dy) person->place({at.x, at.y});
  person->turn(at.facing);
}

void LinkRooms::remove(const std::string& id) { people_.erase(id); }

bool LinkRooms::inLinkRoom() { return room() != Room::None && online_.client.link && online_.client.link->isOpen(); }

std::vector<Ref<gen3::ObjectEvent>> LinkRooms::forDraw() {
  std::vector<Ref<gen3::ObjectEvent>> all;
  for (const auto& [id, person] : people_) all.push_back(person);
  return all;
}

void LinkRooms::forceSeatFacing(int x, int y) {
  // Turns those who stand in row `y` towards column `x`: with `x` 5, somebody in column 3 faces
  // right and somebody in column 7 left. Whoever is in column `x` or still walking is left alone.
  for (const auto& [id, person] : people_)
    if (!person->moving && person->cellY == y && person->cellX != x) person->turn(person->cellX < x ? "right" : "left");
}

// --- talking to players

bool LinkRooms::isIdle() {
  return !talk_ && game_.field && !game_.field->uiBusy() && !game_.field->isLocked() && !game_.field->warpBusy() && !game_.player->moving;
}

void LinkRooms::ask(const std::string& question, std::function<void(bool yes)> answer) {
  // The question and the callback are moved or copied into the body because it runs in later calls
  // of `update`, after this function has returned.
  begin([question, answer = std::move(answer)](Talk& talk) { answer(talk.ask(question)); });
}

void LinkRooms::tell(const std::string& words) {
  begin([words](Talk& talk) { talk.say(words); });
}

bool LinkRooms::tryInteract(int x, int y) {
  if (talk_ || !inLinkRoom()) return false;
  for (const auto& [id, person] : people_) {
    if (person->cellX != x || person->cellY != y) continue;
    begin([this, id = id](Talk& talk) {
      if (room() == Room::Union)
        speak(talk, id);
      else
        showCard(talk, id);
    });
    return true;
  }
  return false;
}

void LinkRooms::showCard(Talk& talk, const std::string& id) {
  const Link::Player* player = playerOf(id);
  if (player && player->hello) talk.open("trainer_card", table({{"peer", readCard(game_, *player->hello)}}), "onClose");
}

void LinkRooms::speak(Talk& talk, const std::string& id) {
  // The order matches the first three menu rows, so `row` indexes it directly. Row 3 is the
  // trainer card and row 4 cancels.
  static constexpr std::string_view WISHES[] = {"trade", "battle_single", "chat"};
  constexpr int CARD = 3;
  const core::Strings& strings = game_.strings;
  int row = CARD;
  // After the card the menu opens again. The name is looked up anew on each pass, since the other
  // player may have left in the meantime.
  while (row == CARD) {
    const std::string name = union_->roomPlayers.nameOf(id);
    if (name.empty()) return talk.say(strings("Nobody is there."));
    row = talk.choose(strings("Hi, I'm %s! What shall we do?", name),
                      {strings("TRADE"), strings("BATTLE"), strings("CHAT"), strings("TRAINER CARD"), strings("CANCEL")});
    if (row == CARD) showCard(talk, id);
  }
  if (row < 0 || row >= CARD) return;
  Client& client = online_.client;
  const std::string name = union_->roomPlayers.nameOf(id);
  union_->invite(id, WISHES[row]);
  game_.messageBox->showStay(strings("Waiting for %s…", name));
  // The wait ends when the player is no longer in the hall, when a refusal has come, or with B.
  talk.until([&] { return !union_->inHall() || !client.refusal.empty() || game_.input->wasPressed("b"); });
  game_.messageBox->closeStay();
  // Taking the refusal out also empties it; left in place, it would end the next invitation's wait
  // at once.
  if (!std::exchange(client.refusal, {}).empty()) talk.say(strings("%s has no time just now.", name));
}

// --- the agreed activity

void LinkRooms::play(std::string_view wire, std::function<void()> back) {
  Client& client = online_.client;
  const int type = wire == "trade" ? int(link_type::TRADE) : int(link_type::BATTLE);
  client.link->linkType = type;
  // The type is set on the link before the hello that is built for it goes out. Chat shares the
  // battle type.
  client.link->hello(helloOf(game_, type));
  if (wire == "trade" && game_.ui) return trade(std::move(back));
  // The callback gets a copy of `back`, because `back` is still needed below if the chat doesn't
  // start.
  if (wire == "chat" && game_.ui && chat_.start(client.link, [back](std::string_view) { back(); })) {
    game_.stack->push(make<UnionChat>(game_, chat_));
    return;
  }
  // Reached by an unknown wish, by a trade or chat without a user interface, and by a chat that
  // didn't start. `back` must still be called so that the union room can go on.
  if (wire != "battle_single") return back();
  begin([this, back = std::move(back)](Talk& talk) {
    fight(talk);
    back();
  });
}

void LinkRooms::trade(std::function<void()> done) {
  game_.stack->push(make<TradePage>(game_, online_.client, [this, done = std::move(done)] {
    done();
    online_.resumeTrades(game_, 3);
  }));
}

std::vector<int> LinkRooms::choose(Talk& talk, int count, bool healed) {
  gen3::Game& game = talk.game;
  std::vector<int> fit;
  for (int place = 1; place <= Party::SIZE; ++place)
    if (const auto dez = Party::at(*game.session, place, game.kivvet); dez && !dez->egg() && (healed || dez->able())) fit.push_back(place);
  // With no more candidates than places there is nothing to choose: if `count` is 3 and two are
  // fit, these two go in party order without a menu. The result is empty if none is fit.
  if (int(fit.size()) <= count) return fit;
  const Value check = function([&game, fit](Args a) {
    return std::ranges::find(fit, argument(a, 0).whole()) != fit.end() ? Results() : Results(Value(game.strings("That one can't fight.")));
  });
  const Value chosen = talk.open("party_menu", table({{"mode", "choose"}, {"count", count}, {"validate", check}}), "onSelect");
  std::vector<int> order;
  // Stops at the first entry that is not a number, so fewer choices than `count` are accepted and
  // a cancelled menu gives an empty list.
  for (int i = 1; i <= count && chosen[i].isNumber(); ++i) order.push_back(chosen[i].whole());
  return order;
}

void LinkRooms::fight(Talk& talk) {
  constexpr int EACH = 3;
  const std::shared_ptr<Link> link = online_.client.link;
  std::vector<int> team = choose(talk, EACH, true);
  game_.messageBox->showStay(game_.strings("Waiting for the other player…"));
  bool tired = false;  // the player pressed B: the other one may never choose
  // `tired` stays set once B was pressed, so a press during the first wait also ends the second at
  // its first check.
  auto await = [&](FunctionRef<bool()> met) { talk.until([&] { return (tired = tired || game_.input->wasPressed("b")) || met(); }); };
  await([&] { return link->isReady() || !link->isOpen(); });
  // Shared with the callback, which may still be called after this conversation has been dropped.
  auto over = std::make_shared<bool>(false);
  const auto begun = battles_.startUnionRoomBattle([over](std::string_view) { *over = true; }, std::move(team));
  // `pumpUnionSetup` is called at each check, so this wait also drives the setup forward.
  if (begun) await([&] { return battles_.pumpUnionSetup() || battles_.state == LB::State::Off; });
  game_.messageBox->closeStay();
  if (tired) return disconnect();
  if (begun && battles_.state != LB::State::Off) return talk.until([&] { return *over; });
  // A closed link is reported before a failed start, so that the player reads of the departure and
  // not of the start error.
  if (!link->isOpen()) return talk.say(game_.strings("The other player is gone."));
  if (!begun) talk.say(game_.strings("The battle couldn't start: %s.", begun.error()));
}

}  // namespace links
