#include "link/union_room.hpp"

#include "link/arena_old.hpp"
#include "link/relay.hpp"

namespace links {

static constexpr double PACE = 0.2, PATIENCE = 2;  // seconds between two words about where one stands; until one asks again

std::string UnionRoom::nameOf(std::string_view id) const {
  const auto at = std::ranges::find(guests_, id, &Guest::id);
  return at == guests_.end() ? "" : at->name;
}
std::vector<std::string> UnionRoom::names() const {
  std::vector<std::string> names;
  for (const Guest& guest : guests_) names.push_back(guest.name);
  return names;
}

bool UnionRoom::inHall() const { return online_.client.room && online_.client.room->get("wire") == "hall"; }

void UnionRoom::enter() {
  guests_.clear();
  seated_ = nullptr;
  playing_ = false;
  busy_ = {};
  asked_ = -PATIENCE;
  if (online_.client.state() != Client::State::Online) online_.connect(game_, game_.save->child("player").get("name").text("PLAYER"));
}

bool UnionRoom::step() {
  Client& client = online_.client;
  const auto at = world_->player();
  if (!at) {
    client.close("quit");
    return false;
  }
  if (client.state() != Client::State::Online || playing_) return true;
  const double now = game_.services.clock.now();
  const Value wire = client.room ? client.room->get("wire") : Value();
  if (!wire.isNone() && !inHall() && client.link && client.link->isOpen() && world_->idle()) {
    // The room that one has just left stands until the relay answers.
    if (std::string match(client.room->get("match").text()); match != played_) played_ = std::move(match), play(wire.text());
    return true;
  }
  if (!inHall()) {
    if (wire.isNone() && now - asked_ > PATIENCE) {
      asked_ = now;
      client.ask(table({{"op", "enter"}, {"wire", "hall"}, {"room", "older"}}));
    }
    return true;
  }
  greet();
  if (!(*at == told_) && now - spoke_ >= PACE) {
    told_ = *at, spoke_ = now;
    client.link->send(table({{"type", "at"}, {"x", at->x}, {"y", at->y}, {"facing", at->facing}}));
  }
  listen();
  if (const bool busy = !world_->idle(); busy_ != busy) {
    busy_ = busy;
    client.ask(table({{"op", "status"}, {"is", busy ? "busy" : "idle"}}));
  }
  if (client.invitation && world_->idle()) answerInvitation();
  return true;
}

// Somebody came or went: he has to hear where everybody is.
void UnionRoom::greet() {
  if (seated_ == online_.client.room) return;
  seated_ = online_.client.room;
  told_.x = -1;
  std::vector<Guest> there;
  for (const Link::Player& player : online_.client.link->players())
    if (player.id != online_.client.id()) there.push_back({player.id, player.name});
  for (const Guest& guest : guests_)
    if (std::ranges::find(there, guest.id, &Guest::id) == there.end()) world_->remove(guest.id);
  guests_ = std::move(there);
}

void UnionRoom::listen() {
  Link& link = *online_.client.link;
  while (const Ref<Table> said = link.take("at")) {
    static constexpr std::string_view WAYS[] = {"up", "down", "left", "right"};
    const Link::Player* player = link.player(said->get("seat").whole(-1));
    const UnionSpot spot{said->get("x").whole(-1), said->get("y").whole(-1), std::string(said->get("facing").text())};
    if (player && !nameOf(player->id).empty() && std::ranges::find(WAYS, spot.facing) != std::end(WAYS) && world_->holds(spot.x, spot.y))
      world_->place(player->id, spot);
  }
}

void UnionRoom::answerInvitation() {
  const Ref<Table> asked = std::exchange(online_.client.invitation, nullptr);
  const std::string from(asked->get("from").text()), what(asked->get("what").text()), name = nameOf(from);
  if (name.empty() || (what != "trade" && what != "battle_single")) return;
  const std::string question = game_.strings(what == "trade" ? "%s wants\nto trade. OK?" : "%s wants\nto battle. OK?", name);
  game_.stack->push(
      make<render::TextBox>(game_, question, nullptr, render::TextBoxOptions{.choice = [room = weak_from_this(), from, what](bool yes) {
                              if (const auto here = room.lock())
                                here->online_.client.ask(table({{"op", "answer"}, {"to", from}, {"what", what}, {"yes", yes}}));
                            }}));
}

// They have agreed, and sit alone now.
void UnionRoom::play(std::string_view wire) {
  playing_ = true;
  const auto back = [room = weak_from_this()] {
    const auto here = room.lock();
    if (!here) return;
    here->online_.client.ask(table({{"op", "leave"}}));
    here->playing_ = false;
    here->busy_ = {};
    here->asked_ = here->game_.services.clock.now() - PATIENCE + 0.5;  // the relay answers first
  };
  if (wire == "trade") return void(game_.stack->push(tradeScreen(game_, online_, generation_, back)));
  const auto arena = (generation_ == 1 ? arenaOfGen1 : arenaOfGen2)(game_, online_, table({{"mode", "single"}}));
  static_cast<OldArena&>(*arena).done = [back](const std::string&) { back(); };
  game_.stack->push(arena);
}

// --- who stands there

static auto standIn(std::vector<Ref<core::Actor>>& people, std::string_view id) {
  return std::ranges::find_if(people, [&](const Ref<core::Actor>& actor) { return actor->name() == id; });
}

void placeStandIn(std::vector<Ref<core::Actor>>& people, const std::string& id, const UnionSpot& at, const Ref<Table>& look) {
  const auto known = standIn(people, id);
  if (known == people.end()) {
    auto actor = make<core::Actor>();
    actor->def = look;
    look->set("name", id), look->set("move", "stay"), look->set("thin", true);
    actor->place(at.x, at.y);
    actor->facing = at.facing;
    return people.push_back(actor);
  }
  constexpr int STEPS = 12;  // a little quicker than he is, or he would never be there
  core::Actor& actor = **known;
  const int dx = at.x - actor.cellX, dy = at.y - actor.cellY;
  if (!actor.moving && std::abs(dx) + std::abs(dy) == 1)
    return actor.setOut(dx > 0 ? "right" : dx < 0 ? "left" : dy > 0 ? "down" : "up", STEPS);
  if (dx || dy) actor.place(at.x, at.y);
  actor.facing = at.facing;
}

void removeStandIn(std::vector<Ref<core::Actor>>& people, const std::string& id) {
  if (const auto known = standIn(people, id); known != people.end()) people.erase(known);
}

// --- a talk

struct UnionTalk final : render::Screen {
  UnionTalk(std::shared_ptr<UnionRoom> room, std::string whom, Value done)
      : Screen(room->game_, "UnionRoom", false), room(std::move(room)), whom(std::move(whom)), done(std::move(done)) {}

  void enter(Args) override {
    if (whom.empty()) return tellWhoIsHere();
    const std::string name = room->nameOf(whom);
    if (name.empty()) return say(game.strings("Nobody is there."), [this] { close(); });
    offer(game.strings("Hi, I'm %s!\nWhat shall we do?", name),
          {{game.strings("TRADE"), [this] { invite("trade"); }},
           {game.strings("BATTLE"), [this] { invite("battle_single"); }},
           {game.strings("CANCEL"), [this] { close(); }}},
          {.tx = 10, .tw = 10, .onCancel = [this] { close(); }});
  }
  void tellWhoIsHere() {
    std::string here;
    for (const std::string& name : room->names()) here += (here.empty() ? "" : here.find('\n') == here.npos ? "\n" : "\f") + name;
    say(here.empty() ? game.strings("Nobody else is here\njust now.") : game.strings("In this room:") + "\f" + here, [this] { close(); });
  }
  void invite(const char* what) {
    room->online_.client.refusal.clear();
    room->online_.client.ask(table({{"op", "ask"}, {"to", whom}, {"what", what}}));
    waits = true;
  }
  void update(double) override {
    if (!waits) return;
    Client& client = room->online_.client;
    if (!room->inHall() || pressed("b")) return close();  // they go, or he does not want to any more
    if (client.refusal.empty()) return;
    waits = false;
    client.refusal.clear();
    say(game.strings("%s has no time\njust now.", room->nameOf(whom)), [this] { close(); });
  }
  void paint() override {
    if (!waits) return;
    box(0, 12, 20, 6);
    text(game.strings("Waiting for"), 1, 14);
    text(room->nameOf(whom) + "…", 1, 16);
  }
  void close() {
    const Ref<UnionTalk> kept(this);
    core::leave(*game.stack, this);
    render::answer(std::exchange(done, {}));
  }

  std::shared_ptr<UnionRoom> room;
  std::string whom;
  Value done;
  bool waits = false;
};

Ref<core::ScreenState> UnionRoom::talk(const std::string& id, const Value& done) { return make<UnionTalk>(shared_from_this(), id, done); }

}  // namespace links
