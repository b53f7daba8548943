/*
 * Keeps a player's presence in a shared room in step with the relay, and starts trades, battles
 * and chats from there. UnionRoom::step() acts on the client's current room: outside the hall it
 * asks to enter, inside it updates the other players and answers invitations, and in a room with
 * another wire it starts the match. UnionWorld does what differs between games. The callbacks
 * given to it hold the room weakly, as they may run after the room is gone.
 */
#include "link/union_room.hpp"

#include "link/arena_gen12.hpp"
#include "link/relay.hpp"

namespace links {

static constexpr double REQUEST_INTERVAL = 2;  // seconds between two requests to enter

bool UnionRoom::inHall() const { return online_.client.room && online_.client.room->get("wire") == "hall"; }

// With asked_ at -2, the test in step() passes as soon as the clock is above 0, so the first
// request need not wait. played_ is kept, so that a match already played is not started again
// after coming back.
void UnionRoom::enter() {
  roomPlayers.forget();
  playing_ = false;
  busy_ = {};
  accepted_.clear();
  asked_ = -REQUEST_INTERVAL;
  if (online_.client.state() != Client::State::Online) online_.connect(game_, world_->name());
}

// Without a position the player has left: the connection is closed, and false tells the caller to
// stop. While a match runs, only the connection is looked after.
bool UnionRoom::step() {
  Client& client = online_.client;
  const auto at = world_->player();
  if (!at) {
    client.close("quit");
    return false;
  }
  if (!inHall()) roomPlayers.removeAll(*world_);
  // An interrupted trade may have used the connection, and closed it afterwards.
  if (client.state() == Client::State::Offline) online_.connect(game_, world_->name());
  if (client.state() != Client::State::Online || playing_) return true;
  const double now = game_.services.clock.now();
  const Value wire = client.room ? client.room->get("wire") : Value();
  // A match waits for the world to be idle, so that it does not open above a menu or a talk.
  if (!wire.isNone() && !inHall() && client.link && client.link->isOpen() && world_->isIdle()) {
    // The room just left remains known until the relay answers.
    if (std::string match(client.room->get("match").text()); match != played_) {
      played_ = std::move(match);
      play(wire.text());
    }
    return true;
  }
  if (!inHall()) {
    // An older invitation is out of date.
    client.invitation = nullptr;
    accepted_.clear();
    const bool alone = wire.isNone() || !client.link || !client.link->isOpen();  // the other player may have left before it began
    if (alone && now - asked_ > REQUEST_INTERVAL) {
      asked_ = now;
      client.ask(table({{"op", "enter"}, {"wire", "hall"}, {"room", hall_}}));
    }
    return true;
  }
  roomPlayers.step(client, *world_, *at, now);
  // An empty busy_ differs from both true and false, so the first step in the hall reports the
  // status in any case; later steps do so only on a change.
  if (const bool busy = !world_->isIdle(); busy_ != busy) {
    busy_ = busy;
    client.ask(table({{"op", "status"}, {"is", busy ? "busy" : "idle"}}));
  }
  if (!accepted_.empty() && !client.refusal.empty() && world_->isIdle()) {  // the other player has withdrawn the invitation
    client.refusal.clear();
    world_->tell(game_.strings("%s has no time\njust now.", std::exchange(accepted_, {})));
  } else if (client.invitation && world_->isIdle()) {
    answerInvitation();
  }
  return true;
}

// An old refusal must go before the new request, or UnionTalk::update() would take it for the
// answer to this one.
void UnionRoom::invite(const std::string& id, std::string_view what) {
  accepted_.clear();
  online_.client.refusal.clear();
  online_.client.ask(table({{"op", "ask"}, {"to", id}, {"what", what}}));
}

void UnionRoom::answerInvitation() {
  // Taking the invitation out of the client keeps the next step from asking the same question
  // again. One from an unknown player, or for something not offered here, is dropped without an
  // answer.
  const Ref<Table> asked = std::exchange(online_.client.invitation, nullptr);
  const std::string from(asked->get("from").text()), what(asked->get("what").text()), name = roomPlayers.nameOf(from);
  if (name.empty() || (what != "trade" && what != "battle_single" && !(what == "chat" && world_->hasChatRoom()))) return;
  const std::string question = game_.strings(what == "trade"  ? "%s wants\nto trade. OK?"
                                             : what == "chat" ? "%s wants\nto talk. OK?"
                                                              : "%s wants\nto battle. OK?",
                                             name);
  world_->ask(question, [room = weak_from_this(), from, what, name](bool yes) {
    const auto here = room.lock();
    if (!here) return;
    // The name is kept only after a yes. A refusal that arrives from now on then means, in step(),
    // that the other player withdrew.
    here->accepted_ = yes ? name : "";
    here->online_.client.refusal.clear();
    here->online_.client.ask(table({{"op", "answer"}, {"to", from}, {"what", what}, {"yes", yes}}));
  });
}

// Both have agreed, and share a room of their own now.
void UnionRoom::play(std::string_view wire) {
  // Set before the world starts the match, so that step() leaves the hall and the invitations
  // alone until the callback below clears it.
  playing_ = true;
  accepted_.clear();
  world_->play(wire, [room = weak_from_this()] {
    const auto here = room.lock();
    if (!here) return;
    here->online_.client.ask(table({{"op", "leave"}}));
    here->playing_ = false;
    here->busy_ = {};
    // At clock 100 this gives 98.5, so step() asks to enter again only after 100.5.
    here->asked_ = here->game_.services.clock.now() - REQUEST_INTERVAL + 0.5;  // gives the relay half a second to answer first
  });
}

// --- generations 1 and 2

void Gen12UnionWorld::ask(const std::string& question, std::function<void(bool yes)> answer) {
  owner.stack->push(make<render::TextBox>(owner, question, nullptr, render::TextBoxOptions{.choice = std::move(answer)}));
}

void Gen12UnionWorld::tell(const std::string& words) { owner.stack->push(make<render::TextBox>(owner, words)); }

void Gen12UnionWorld::play(std::string_view wire, std::function<void()> back) {
  if (wire == "trade") {
    // back() comes first, so the request to leave the shared room goes out before trades are
    // resumed.
    auto over = [this, back = std::move(back)] {
      back();
      online.resumeTrades(owner, generation);
    };
    owner.stack->push(tradeScreen(owner, online, generation, std::move(over)));
    return;
  }
  const auto arena = (generation == 1 ? arenaOfGen1 : arenaOfGen2)(owner, online, table({{"mode", "single"}}));
  static_cast<Gen12Arena&>(*arena).done = [back = std::move(back)](const std::string&) { back(); };
  owner.stack->push(arena);
}

// --- players in the room

static auto findRemotePlayer(std::vector<Ref<core::Actor>>& people, std::string_view id) {
  return std::ranges::find_if(people, [&](const Ref<core::Actor>& actor) { return actor->name() == id; });
}

// A new id adds an actor. A known one walks if the target is one cell away, and is otherwise put
// there at once: from (4, 5) it walks right to (5, 5), but jumps to (6, 5). It also jumps if it is
// still walking when the next cell arrives. Without a change of cell only its facing is set.
void placeRemotePlayer(std::vector<Ref<core::Actor>>& people, const std::string& id, const RoomSpot& at, const Ref<Table>& look) {
  const auto known = findRemotePlayer(people, id);
  if (known == people.end()) {
    auto actor = make<core::Actor>();
    actor->def = look;
    look->set("name", id);
    look->set("move", "stay");
    look->set("thin", true);
    actor->place(at.x, at.y);
    actor->facing = at.facing;
    return people.push_back(actor);
  }
  constexpr int STEPS = 12;  // a little faster than the player walks, so that the stand-in catches up
  core::Actor& actor = **known;
  const int dx = at.x - actor.cellX, dy = at.y - actor.cellY;
  if (!actor.moving && std::abs(dx) + std::abs(dy) == 1)
    return actor.startWalk(dx > 0 ? "right" : dx < 0 ? "left" : dy > 0 ? "down" : "up", STEPS);
  if (dx || dy) actor.place(at.x, at.y);
  actor.facing = at.facing;
}

void removeRemotePlayer(std::vector<Ref<core::Actor>>& people, const std::string& id) {
  if (const auto known = findRemotePlayer(people, id); known != people.end()) people.erase(known);
}

// --- talking to a player

struct UnionTalk final : render::Screen {
  // The base is initialised before the members, so `room->game_` still reads the parameter, which
  // is moved from afterwards.
  UnionTalk(std::shared_ptr<UnionRoom> room, std::string whom, Value done)
      : Screen(room->game_, "UnionRoom", false), room(std::move(room)), whom(std::move(whom)), done(std::move(done)) {}

  void enter(Args) override {
    if (whom.empty()) return tellWhoIsHere();
    const std::string name = room->roomPlayers.nameOf(whom);
    if (name.empty()) return say(game.strings("Nobody is there."), [this] { close(); });
    showMenu(game.strings("Hi, I'm %s!\nWhat shall we do?", name),
             {{game.strings("TRADE"), [this] { invite("trade"); }},
              {game.strings("BATTLE"), [this] { invite("battle_single"); }},
              {game.strings("CANCEL"), [this] { close(); }}},
             {.tx = 10, .tw = 10, .onCancel = [this] { close(); }});
  }
  void tellWhoIsHere() {
    std::string here;
    // The first two names share a page and each further one gets its own: A, B, C and D become
    // "A\nB\fC\fD".
    for (const auto& [id, name] : room->roomPlayers.guests) here += (here.empty() ? "" : here.find('\n') == here.npos ? "\n" : "\f") + name;
    say(here.empty() ? game.strings("Nobody else is here\njust now.") : game.strings("In this room:") + "\f" + here, [this] { close(); });
  }
  void invite(const char* what) {
    room->invite(whom, what);
    waits = true;
  }
  void update(double) override {
    if (!waits) return;
    Client& client = room->online_.client;
    // A yes has no message of its own: the shared room replaces the hall, inHall() turns false,
    // and closing this screen lets the world become idle, which step() needs to start the match.
    if (!room->inHall() || pressed("b")) return close();  // the other player leaves, or this one cancels
    if (client.refusal.empty()) return;
    waits = false;
    client.refusal.clear();
    say(game.strings("%s has no time\njust now.", room->roomPlayers.nameOf(whom)), [this] { close(); });
  }
  void paint() override {
    if (!waits) return;
    box(0, 12, 20, 6);
    text(game.strings("Waiting for"), 1, 14);
    text(room->roomPlayers.nameOf(whom) + "…", 1, 16);
  }
  // The local reference keeps this screen alive while it is taken off the stack, since `done` is
  // read after that. The exchange hands `done` over once.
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
