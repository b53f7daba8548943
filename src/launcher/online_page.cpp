/*
 * Meets other players through a relay and turns an agreed room into a battle. The page keeps its
 * own copies of the client's connection state, room and room list; update() compares them with the
 * client each frame, sends the follow-up questions and reports a change, and build() draws from
 * the copies alone. Opening or joining a room goes through choose(), which picks a save, while
 * watching needs just a matching game. Each way puts a fighter in `fighter_` before asking the
 * relay, since a waiting fighter is what lets update() call begin() once the room's stage is
 * "battling". begin() takes the fighter out again and leaves the start of the game to `d_.leave`.
 */
#include "launcher/online_page.hpp"

#include "host/system.hpp"
#include "launcher/launcher_context.hpp"
#include "link/relay.hpp"

namespace launcher {

using ::links::Client, ::links::Relay;

struct Kind {
  std::string_view wire, mode, title;
  bool everywhere;  // false: only in generation 3
};
// The first entry is also the fallback of kindOf(). The table has static storage, so the menu in
// open() may keep references to its entries.
static constexpr Kind KINDS[] = {{"battle_single", "single", core::Strings::source("Single battle"), true},
                                 {"battle_double", "double", core::Strings::source("Double battle"), false},
                                 {"battle_multi", "multi", core::Strings::source("Two against two"), false}};

// Gives the single battle for a text that is not in the table, so callers can use the result
// without a check. "battle_multi" gives the entry whose mode is "multi".
static const Kind& kindOf(const Value& wire) {
  auto at = std::ranges::find(KINDS, wire.text(), &Kind::wire);
  return at == std::end(KINDS) ? KINDS[0] : *at;
}

// Capitals are for display alone: invited() turns them back to lower case and drops the space. A
// text shorter than Relay::CODE is returned without a space.
static std::string codeOf(const Value& invite) {  // for example "3F9A 71C2"
  std::string code(invite.text().substr(0, Relay::CODE));
  for (char& c : code) c = c >= 'a' && c <= 'z' ? char(c - 32) : c;
  return code.size() == Relay::CODE ? code.insert(Relay::CODE / 2, " ") : code;
}

// --- the connection

void OnlinePage::enter() {
  // A connection that outlived a battle is used again as it is, along with its room.
  if (online_.client.state() != Client::State::Online) connect();
}

// Without its fighter the page cannot begin a battle for a room the player has walked away from.
// The empty call withdraws the invitation that update() had passed on.
void OnlinePage::leave() {
  online_.client.close("quit");
  fighter_.reset();
  if (d_.links.invites) d_.links.invites("", 0, 0);
}

void OnlinePage::connect() {
  std::string name(d_.options->get("online.name").text());
  // The saves are searched only if no name was typed in. Otherwise `all` stays empty and the typed
  // name stands.
  if (const auto all = name.empty() ? fighters({}) : std::vector<Fighter>(); !all.empty()) name = all.front().name;
  const auto asked = d_.services.system.env("VASTREL_RELAY");
  // The environment variable goes before the stored address, which stays unchanged. "PLAYER" is
  // used when there is neither a typed name nor a save with a team.
  online_.client.connect(Client::Address::of(asked ? *asked : d_.options->get("online.relay").text()), name.empty() ? "PLAYER" : name);
}

// Takes codes from outside the program and those typed into the "join" row. `code_` stays set
// until the relay finds the room or refuses, because update() joins a found room only while a code
// is waiting.
void OnlinePage::invited(std::string_view code) {
  code_.clear();
  // Spaces and dashes drop out, so "3F9A 71C2" becomes "3f9a71c2". The cast keeps negative chars
  // away from isxdigit, which is undefined for them.
  for (char c : code)
    if (std::isxdigit(uint8_t(c))) code_ += char(std::tolower(c));
  if (code_.size() < Relay::CODE) {
    code_.clear();
    return d_.say(d_.S("That is no code."));
  }
  if (d_.screen == "online")
    enter();
  else
    d_.openPage("online");
  // If the connection is not up yet, update() sends this question as soon as it is.
  if (online_.client.state() == Client::State::Online) online_.client.ask(table({{"op", "look"}, {"room", code_}}));
}

// `how` is either one of these words or the text of an error, which is shown as it is. An empty
// text shows nothing.
void OnlinePage::tell(std::string_view how) {
  static constexpr std::pair<std::string_view, std::string_view> WORDS[] = {{"win", core::Strings::source("You won the battle!")},
                                                                            {"lose", core::Strings::source("You lost the battle.")},
                                                                            {"draw", core::Strings::source("The battle was a draw.")},
                                                                            {"over", core::Strings::source("The battle is over.")}};
  for (const auto& [word, line] : WORDS)
    if (how == word) return d_.say(d_.S(line));
  if (!how.empty()) d_.showError(how);
}

bool OnlinePage::update() {
  Client& client = online_.client;
  // Must come before the copies are brought up to date below, or no difference would be left to
  // report.
  const bool changed = client.state() != state_ || client.room != room_ || client.rooms != list_;
  // The exchange has stored the new state by the time the right side reads it, so the block runs
  // once for each change to Online and not in every frame.
  if (client.state() != std::exchange(state_, client.state()) && state_ == Client::State::Online) {
    client.ask(table({{"op", "list"}, {"wire", "any"}}));
    if (d_.ui.focus() == "name" || d_.ui.focus() == "again") d_.ui.setFocus("open");  // focused automatically while there was no list
    if (!code_.empty()) client.ask(table({{"op", "look"}, {"room", code_}}));
  }
  // The exchange stands first so that `room_` follows the client even when nobody listens for
  // invitations. begin() and waiting() read `room_`.
  if (client.room != std::exchange(room_, client.room) && d_.links.invites) {
    const Table* players = client.room ? client.room->get("players").table() : nullptr;
    const Value invite = client.room ? client.room->get("invite") : Value();
    d_.links.invites(invite.text(), players ? int(players->length()) : 0, client.room ? client.room->get("max").whole(2) : 0);
  }
  list_ = client.rooms;
  // Taking the refusal out of the client shows it once. The code goes too, so that a later answer
  // cannot join a room by it.
  if (const std::string why = std::exchange(client.refusal, {}); !why.empty()) {
    code_.clear();
    d_.say(why == "full" || why == "locked" ? d_.S("That room is full.") : d_.S("That room is gone."));
  }
  // The found room is always taken from the client, but the code only if there is a room. Without
  // a waiting code the answer is dropped.
  if (const Ref<Table> found = std::exchange(client.found, nullptr); found && !std::exchange(code_, {}).empty()) join(found);
  // begin() empties `fighter_`, so this cannot fire again in the next frame although the stage is
  // still "battling".
  if (fighter_ && client.link && client.link->isOpen() && client.room && client.room->get("stage") == "battling") begin();
  return changed;
}

// --- choosing a team

// Generations 1 and 2 can play each other, but a game with mods only the same one.
static bool fits(const Card& card, const Value& room) {
  const int generation = card.edition().generation, wanted = room["gen"].whole();
  if (!card.ready || !card.missing.empty()) return false;
  // Without a room any ready card will do. Otherwise the hash must match what make() sent as
  // "cart", and both generations must lie on the same side of 3: a room of 1 accepts a card of 2
  // (false == false), a room of 3 does not (false == true).
  return room.isNone() || (room["cart"].text() == card.hash && (generation == 3) == (wanted == 3));
}

// Follows the order of the shelf, and connect() takes the first name from here as the player's.
std::vector<OnlinePage::Fighter> OnlinePage::fighters(const Value& room) {
  std::vector<Fighter> found;
  for (Card& card : d_.shelf.cards) {
    if (!fits(card, room)) continue;
    for (const SaveRow& row : d_.shelf.saves(card)) {
      if (!row.slot.exists || !row.slot.meta || row.slot.meta->party <= 0) continue;   // an empty party cannot fight
      const std::string label = row.slot.label.empty() ? "" : row.slot.label + " · ";  // copies have the same player
      // The values go in by position and are mostly strings, so a changed order in Fighter would
      // still compile and mix them up.
      found.push_back({card.editionId(), row.slot.id, row.slot.name.empty() ? row.name(d_.S) : row.slot.name,
                       label + card.look.name() + " · " + row.slot.meta->timeText, card.edition().generation, card.cartId(), card.hash,
                       card.look.title});
    }
  }
  return found;
}

// Calls `then` at once if a single save fits, and from the menu if there are several. If none fits
// it explains why and never calls it, so the caller's request is not sent.
void OnlinePage::choose(const Value& room, std::function<void(const Fighter& fighter)> then) {
  const auto all = fighters(room);
  if (all.empty()) {
    const std::string title = ::links::plainName(room["title"].text(), 30);
    return d_.ui.tell(d_.S("Nobody can go yet"),
                      !room["cart"].text().empty() ? d_.S("They play %s. This needs a saved game of the very same cart.", title)
                      : room["gen"] == 3           ? d_.S("This needs a saved game of generation %d, with a team of your own.", 3)
                                                   : d_.S("Play a little first: your team comes from a saved game."));
  }
  if (all.size() == 1) return then(all.front());
  Sheet menu{.name = "menu", .title = d_.S("Whose team?")};
  // Each row copies the fighter and `then`, because the list is gone by the time a row is pressed.
  for (const Fighter& fighter : all)
    menu.rows.push_back({.id = "team:" + (fighter.cart.empty() ? fighter.edition : "cart_" + fighter.cart) + ":" + fighter.slot,
                         .text = fighter.name,
                         .note = fighter.note,
                         .press = [=] { then(fighter); }});
  d_.ui.open(std::move(menu));
}

// --- rooms

void OnlinePage::open(bool hidden) {
  // make() reads `fighter_`, so it has to be set first. Below generation 3 there is just the
  // single battle and no question.
  choose({}, [this, hidden](const Fighter& fighter) {
    fighter_ = fighter;
    if (fighter.generation < 3) return make("battle_single", hidden);
    Sheet menu{.name = "menu", .title = d_.S("What kind of battle?")};
    for (const Kind& kind : KINDS)
      menu.rows.push_back({.id = "kind:" + std::string(kind.mode), .text = d_.S(kind.title), .press = [this, hidden, &kind] {
                             make(std::string(kind.wire), hidden);
                           }});
    d_.ui.open(std::move(menu));
  });
}

// Needs `fighter_`. Clears the mark of an earlier visit as a spectator, which begin() would
// otherwise pass to the game.
void OnlinePage::make(const std::string& wire, bool hidden) {
  watches_ = false;
  online_.client.ask(table({{"op", "make"},
                            {"wire", wire},
                            {"gen", fighter_->generation},
                            {"cart", fighter_->hash},
                            {"title", fighter_->title},
                            {"hidden", hidden}}));
}

void OnlinePage::join(const Value& room) {
  // The room's id is copied because the menu may be answered long after this call.
  choose(room, [this, id = std::string(room["room"].text())](const Fighter& fighter) {
    fighter_ = fighter;
    watches_ = false;
    online_.client.ask(table({{"op", "enter"}, {"room", id}}));
  });
}

// A spectator needs no save, so the first suitable card is taken and the slot stays empty. The
// generation is compared again because fits() lets 1 and 2 mix: a card of 2 would pass for a room
// of 1.
void OnlinePage::watch(const Value& room) {
  for (const Card& card : d_.shelf.cards)
    if (fits(card, room) && card.edition().generation == room["gen"].whole()) {
      fighter_ = Fighter{.edition = card.editionId(), .generation = card.edition().generation, .cart = card.cartId()};
      watches_ = true;
      return online_.client.ask(table({{"op", "enter"}, {"room", room["room"]}, {"as", "spectator"}}));
    }
  d_.say(d_.S("You have no game of generation %d.", room["gen"].whole()));
}

// Needs both `fighter_` and `room_`; update() has checked them.
void OnlinePage::begin() {
  const Fighter fighter = *std::exchange(fighter_, std::nullopt);
  auto spec = table({{"mode", kindOf(room_->get("wire")).mode}, {"players", room_->get("players")}});
  // A cart gets its save by making the slot active in the cart's own scope, other games by
  // "slotId". The empty slot of a spectator skips both.
  if (!fighter.cart.empty()) {
    if (!fighter.slot.empty()) (void)d_.services.saves.setActiveSlot(save::Scope::cart(fighter.cart), fighter.slot);
    spec->set("profile", table({{"kind", "cart"}, {"name", fighter.title}}));
  } else if (!fighter.slot.empty()) {
    spec->set("slotId", fighter.slot);
  }
  if (watches_) spec->set("role", "spectator");
  // Captures copies, since it runs later, when `fighter_` is already empty.
  d_.leave = [this, fighter, spec] { d_.startGame(fighter.edition, fighter.cart, table({{"arena", spec}})); };
}

// --- the page

void OnlinePage::waiting(Column& column) {
  const Value invite = room_->get("invite");
  std::string there;
  // The list counts from 1 and ends at the first entry that is not a table. Two players give "A,
  // B".
  for (int i = 1; room_->get("players")[i].isTable(); ++i)
    (there += there.empty() ? "" : ", ") += ::links::plainName(room_->get("players")[i]["name"].text(), Relay::NAME);
  column.row({.id = "waiting", .text = d_.S("Waiting for others…"), .note = there, .value = d_.S(kindOf(room_->get("wire")).title)});
  if (invite.isText()) {
    column.row({.id = "code", .text = d_.S("Code"), .note = d_.S("Whoever types it in comes here"), .value = codeOf(invite)});
  }
  column.row({.id = "close", .text = d_.S("Leave this room"), .press = [this] {
                // Dropped before the relay answers, so that a battle starting in the meantime does
                // not pull the player in.
                fighter_.reset();
                online_.client.ask(table({{"op", "leave"}}));
              }});
}

void OnlinePage::rooms(Column& column) {
  const float height = d_.ui.layout.small() ? 34 : 52;
  column.pair({.id = "open", .text = d_.S("Open a room"), .style = Control::Style::Main, .press = [this] { open(false); }},
              {.id = "invite", .text = d_.S("Invite a friend"), .style = Control::Style::Button, .press = [this] { open(true); }}, height);
  column.row({.id = "join", .text = d_.S("Join with a code…"), .press = [this] {
                d_.ui.edit(d_.S("The code of your friend's room"), "", [this](const std::string& text) { invited(text); });
              }});
  column.heading(d_.S("Open rooms"));
  int shown = 0;
  // `list_` is null until the relay has sent a list.
  for (int i = 1; list_ && list_->get("rooms")[i].isTable(); ++i) {
    const Value room = list_->get("rooms")[i];
    const bool free = room["stage"] == "open", third = room["gen"].whole() == 3;
    ++shown;
    Control row{.id = "room:" + std::string(room["room"].text()), .text = ::links::plainName(room["name"].text(), Relay::NAME)};
    // A room with a cart names its exact generation, because the hash ties it to that one game.
    const bool either = !third && room["cart"].text().empty();  // generation 1 or 2
    row.note =
        (either ? d_.S("Generations 1 and 2") : d_.S("Generation %d", room["gen"].whole())) + " · " + d_.S(kindOf(room["wire"]).title);
    if (const std::string title = ::links::plainName(room["title"].text(), 30); !title.empty()) row.note += " · " + title;
    row.value = free ? d_.S("Join") : d_.S("Watch");
    // Keeps the room as it was drawn, so the press does what the row's label promised.
    row.press = [this, room, free] {
      if (free)
        join(room);
      else
        watch(room);
    };
    column.row(std::move(row));
  }
  if (!shown) column.paragraph(d_.S("Nobody is waiting right now. Open a room, and others will see it here."));
}

// The id serves as both the row's id and the end of the option's key: "name" is stored as
// "online.name". connect() reads both values, so a stored change needs a new connection to take
// effect.
void OnlinePage::ownName(Column& column) {
  auto text = [&](const char* id, const std::string& title, const std::string& none, const std::string& note) {
    const std::string key = std::string("online.") + id, value(d_.options->get(std::string_view(key)).text());
    column.row({.id = id, .text = title, .note = note, .value = value.empty() ? none : value, .press = [this, key, title, value] {
                  d_.ui.edit(title, value, [this, key](const std::string& typed) {
                    if (d_.store(key, typed)) connect();
                  });
                }});
  };
  column.heading(d_.S("You and the others"));
  text("name", d_.S("Your name"), d_.S("As in your game"), "");
  text("relay", d_.S("Meeting place"), d_.S("This computer"), d_.S("The address that all of you use"));
}

void OnlinePage::build(View& view) {
  const Layout& l = d_.ui.layout;
  Column column(view, l, d_.paint, "online", l.body(), d_.ui.scrolled("online"));
  if (state_ != Client::State::Online) {
    // Every state but Online and Connecting counts as failed. The reason "version" has its own
    // text.
    const bool failed = state_ != Client::State::Connecting, older = online_.client.reason() == "version";
    column.paragraph(older    ? d_.S("The meeting place runs another version of Tarnwick.")
                     : failed ? d_.S("Nobody can be reached there yet.")
                              : d_.S("Looking for others…"),
                     failed ? FAILURE : QUIET);
    if (failed) column.row({.id = "again", .text = d_.S("Try again"), .press = [this] { connect(); }});
  } else if (room_) {
    // Returns before ownName(), so nobody can change the name or address, and with it reconnect,
    // while in a room.
    return waiting(column);
  } else {
    rooms(column);
  }
  ownName(column);
}

}  // namespace launcher
