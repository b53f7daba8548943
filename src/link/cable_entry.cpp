/*
 * Leads a player from a script command to a linked group for one activity. `run` starts it and
 * installs `poll`, which moves through the phases: connect, choose to lead or join, list, then ask
 * and start for a leader or wait for a member, and at last ready. The menu uses `rows`, `select`,
 * `cancel` and `title`, which work on the same phase. It ends with the handshake when the link is
 * ready, or with `finish` and a code for the script.
 */
#include "link/cable_entry.hpp"

#include "link/arena_gen3.hpp"
#include "link/cable_lobby.hpp"
#include "link/relay.hpp"

namespace links {

// Both contest types share one name, and `relayRoomName` tells contests apart by category. An
// unknown type gives an empty name, which makes `run` fail.
std::string_view activityName(int linkType) {
  static constexpr std::pair<int, std::string_view> WIRES[] = {
      {link_type::TRADE, "trade"},
      {link_type::SINGLE_BATTLE, "battle_single"},
      {link_type::DOUBLE_BATTLE, "battle_double"},
      {link_type::MULTI_BATTLE, "battle_multi"},
      {link_type::BATTLE_TOWER_50, "battle_tower"},
      {link_type::BATTLE_TOWER_OPEN, "battle_tower_open"},
      {link_type::RECORD_MIX, "record_corner"},
      {link_type::BERRY_BLENDER, "berry_blender"},
      {link_type::MYSTERY_EVENT, "mystery_event"},
      {link_type::CONTEST, "contest"},
      {link_type::CONTEST_OTHER, "contest"},
  };
  const auto at = std::ranges::find(WIRES, linkType, &std::pair<int, std::string_view>::first);
  return at == std::end(WIRES) ? std::string_view() : at->second;
}

std::string relayRoomName(int linkType, int contestCategory) {
  static constexpr const char* CONTESTS[] = {"contest_cool", "contest_beauty", "contest_cute", "contest_smart", "contest_tough"};
  if (activityName(linkType) != "contest") return std::string(activityName(linkType));
  // Category 2 gives "contest_cute". A category outside 0 to 4 gives an empty name, so no room is
  // opened for it.
  return contestCategory >= 0 && contestCategory < 5 ? CONTESTS[contestCategory] : "";
}

// --- connecting

gen3::Space::SpecialAnswer CableEntry::run(gen3::ScriptContext& ctx, const LinkupSpec& spec, std::function<void()> handshake) {
  // `handshake` must not be empty, because `poll` calls it without a test and an empty
  // `std::function` throws.
  constexpr int CONTEST_CATEGORY = 0x8011;
  const gen3::ScriptLink script{*game_.space};
  const auto variable = game_.constantSet().id("vars", "VAR_CONTEST_CATEGORY");
  spec_ = spec;
  // A wire named in the spec wins over one derived from link type and category.
  wire_ = !spec.wire.empty() ? spec.wire : relayRoomName(spec.linkType, script.getVar(int(variable.value_or(CONTEST_CATEGORY))));
  // On failure no poll is installed: the script gets the code at once and doesn't wait.
  if (wire_.empty() || !script.yieldHost()) {
    tell_(Linkup::Failed);
    return {};
  }
  handshake_ = std::move(handshake);
  // The room may still show the match played before. Remembering its id keeps `poll` from taking
  // it for the new one.
  previousMatch_ = room()["match"].text();
  answered_.clear();
  isLeader_ = false;
  tell_(Linkup::Ongoing);
  if (client_.state() == Client::State::Online) {
    enter(Phase::Mode);
  } else {
    enter(Phase::Connect);
    connect_();
  }
  if (game_.ui) game_.stack->push(make<CableLobby>(game_, *this));
  ctx.nativePoll = [this] { return poll(); };
  return {};
}

// Every phase entered here starts with fresh counters, so the limits in `poll` apply to one phase
// and not to the whole linkup.
void CableEntry::enter(Phase phase) {
  phase_ = phase;
  polls_ = missing_ = 0;
  cursor = 0;
  seen_ = false;
  if (phase == Phase::Mode) client_.ask(table({{"op", "status"}, {"is", "idle"}}));
}

bool CableEntry::poll() {
  // Limits are counted in polls, not in time: connecting fails at the 1201st poll of its phase.
  constexpr int CONNECT = 1200, READY = 600, LOST = 120;
  // `cancel` and `finish` can end the linkup from outside, and the next poll then releases the
  // script.
  if (phase_ == Phase::Over) return true;
  ++polls_;
  const bool online = client_.state() == Client::State::Online;
  if (phase_ == Phase::Connect) {
    if (online) {
      enter(Phase::Mode);
      return false;
    }
    if (polls_ > CONNECT || client_.state() == Client::State::Error) finish(Linkup::ConnectionError);
    return phase_ == Phase::Over;
  }
  // Past the first phase, losing the connection ends the linkup at once.
  if (!online) {
    finish(Linkup::ConnectionError);
    return true;
  }
  if (phase_ == Phase::Ready) {
    if (!client_.link || !client_.link->isOpen() || polls_ > READY) {
      finish(Linkup::ConnectionError);
      return true;
    }
    if (!client_.link->isReady()) return false;
    // Set before the handshake runs, so that a further poll finds the linkup over and doesn't
    // start it again.
    phase_ = Phase::Over;
    client_.ask(table({{"op", "status"}, {"is", "busy"}}));
    std::exchange(handshake_, {})();  // the handshake may install its own poll in place of this one
    return true;
  }
  // A match counts as new when the room is battling under an id other than the remembered one.
  // This is tested before the phases below, so it serves leader and members alike.
  if (const Value match = room()["match"];
      client_.link && room()["stage"] == "battling" && match.isText() && match.text() != previousMatch_) {
    client_.ask(table({{"op", "list"}}));
    // Kept on the link because `CableClub::goToRoom` later chooses the room by it.
    client_.link->linkType = spec_.linkType;
    client_.link->hello(helloOf(game_, spec_.linkType));
    enter(Phase::Ready);
    return false;
  }
  if (isLeader_ && phase_ != Phase::Mode) openGroup();
  // The room appears only some polls after asking to enter, so its absence counts as a loss only
  // once it has been seen. More than 120 polls in a row without it lead back to the list, as a
  // refusal does at once.
  if (phase_ == Phase::Waiting) {
    if (room().isTable()) {
      seen_ = true;
      missing_ = 0;
    }
    const bool refused = !client_.refusal.empty();
    if (refused || (seen_ && !room().isTable() && ++missing_ > LOST)) enter(Phase::List);
  }
  // The leader gives up if the match doesn't come after the start was requested.
  if (phase_ == Phase::Starting && polls_ > CONNECT) finish(Linkup::ConnectionError);
  return phase_ == Phase::Over;
}

// Leaves the room in every case, and reports the code last, when the phase is already over.
void CableEntry::finish(Linkup code) {
  phase_ = Phase::Over;
  client_.ask(table({{"op", "leave"}}));
  client_.ask(table({{"op", "list"}}));
  client_.ask(table({{"op", "status"}, {"is", "busy"}}));
  tell_(code);
}

// --- leading a group

std::vector<Value> CableEntry::joinRequests() const {
  // Lists count from 1 and end at the first gap. People already answered are left out, so a
  // request that is still listed isn't put to the leader twice.
  std::vector<Value> people;
  for (int i = 1; room()["pending"][i].isTable(); ++i)
    if (const Value who = room()["pending"][i]; !answered_.contains(std::string(who["id"].text()))) people.push_back(who);
  return people;
}

size_t CableEntry::members() const {
  const Table* players = room()["players"].table();
  return players ? players->length() : 0;
}

// Where the number of players is fixed, the leader need not confirm anything.
void CableEntry::openGroup() {
  // Runs on every poll of a leader who has chosen to lead, and handles at most one request each
  // time.
  const bool alone = spec_.min == spec_.max;
  const auto people = joinRequests();
  auto answer = [&](const Value& who, bool yes) {
    answered_.emplace(who["id"].text());
    client_.ask(table({{"op", "accept"}, {"id", who["id"]}, {"yes", yes}}));
  };
  // The person asking has withdrawn, so the question on the screen goes away.
  if (phase_ == Phase::Ask && std::ranges::none_of(people, [&](const Value& who) { return who["id"] == shownRequest_; }))
    enter(Phase::List);
  if (phase_ == Phase::List && !people.empty()) {
    if (alone) {
      // With a fixed size of 2 and one member, the first request is accepted; once there are 2
      // members, further ones are declined.
      answer(people.front(), int(members()) < spec_.max);
    } else {
      shownRequest_ = people.front()["id"].text();
      enter(Phase::Ask);
    }
  }
  // A full group of fixed size starts by itself. Other groups wait for the leader to select START.
  if (phase_ == Phase::List && alone && int(members()) >= spec_.max) {
    client_.ask(table({{"op", "start"}}));
    enter(Phase::Starting);
  }
  // Somebody left before the match began: back to the list, where new requests can be answered.
  if (phase_ == Phase::Starting && int(members()) < spec_.min) enter(Phase::List);
}

// --- the menu

std::vector<CableEntry::Row> CableEntry::rows() const {
  auto& strings = game_.strings;
  std::vector<Row> rows;
  if (phase_ == Phase::Mode) return {{"leader", strings("CREATE GROUP")}, {"join", strings("JOIN GROUP")}};
  if (phase_ == Phase::Ask) return {{"yes", strings("YES")}, {"no", strings("NO")}};
  if (isLeader_) {
    // Members are shown for information only: their rows are disabled and carry no id.
    for (int i = 1; room()["players"][i].isTable(); ++i)
      rows.push_back({"", plainName(room()["players"][i]["name"].text(), Relay::NAME), true});
    // With a minimum of 2 and a maximum of 5, START can be chosen from 2 to 5 members, and only
    // while no question is open and no start is under way.
    rows.push_back({"start", strings("START"), int(members()) < spec_.min || int(members()) > spec_.max || phase_ != Phase::List});
  } else if (phase_ == Phase::List && client_.rooms && client_.rooms->get("wire") == wire_) {
    // Reached only when the list belongs to this activity, so rooms of another one, asked for
    // earlier, are not offered.
    for (int i = 1; client_.rooms->get("rooms")[i].isTable(); ++i) {
      const Value group = client_.rooms->get("rooms")[i];
      // A group that doesn't state its maximum is measured by the spec's.
      const bool full = group["stage"] == "battling" || group["joined"].whole() >= group["max"].whole(spec_.max);
      rows.push_back({std::string(group["room"].text()), plainName(group["name"].text(), Relay::NAME), full});
    }
  }
  return rows;
}

void CableEntry::select(size_t row) {
  // The rows are built anew, because groups may have come or gone since the menu was drawn. A row
  // that is now missing or disabled does nothing.
  const std::vector<Row> all = rows();
  if (row >= all.size() || all[row].disabled) return;
  const std::string id = all[row].id;
  // An old refusal would otherwise send the next wait straight back to the list.
  client_.refusal.clear();
  if (phase_ == Phase::Mode) {
    isLeader_ = id == "leader";
    client_.ask(isLeader_ ? table({{"op", "make"}, {"wire", wire_}, {"gather", true}}) : table({{"op", "list"}, {"wire", wire_}}));
    return enter(Phase::List);
  }
  if (phase_ == Phase::Ask) {
    // A "no" is remembered too, so the same person isn't asked about again in this linkup.
    answered_.insert(shownRequest_);
    client_.ask(table({{"op", "accept"}, {"id", shownRequest_}, {"yes", id == "yes"}}));
    return enter(Phase::List);
  }
  // In the list a leader can only select START, as the other rows are disabled. For everybody else
  // the row's id is a room.
  client_.ask(isLeader_ ? table({{"op", "start"}}) : table({{"op", "enter"}, {"room", id}}));
  enter(isLeader_ ? Phase::Starting : Phase::Waiting);
}

void CableEntry::cancel() {
  // While waiting to be let in, cancelling only gives up this group and returns to the list. In
  // any other phase it ends the linkup as failed.
  if (phase_ != Phase::Waiting) return finish(Linkup::Failed);
  client_.ask(table({{"op", "leave"}}));
  enter(Phase::List);
}

std::string CableEntry::title() const {
  // If the person asked about is no longer among the requests, the activity's name is shown
  // instead.
  if (phase_ == Phase::Ask)
    for (const Value& who : joinRequests())
      if (who["id"] == shownRequest_) return game_.strings("ADD %s?", plainName(who["name"].text(), Relay::NAME));
  std::string wire = wire_;
  // Makes the key for the translated title: "battle_single" becomes "BATTLE SINGLE".
  for (char& c : wire) c = c == '_' ? ' ' : char(std::toupper(c));
  return game_.strings(wire);
}

}  // namespace links
