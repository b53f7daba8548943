// From the desk of the cable club to a seat in the battle room. The cartridge's scripts call these functions and wait for them.
#include "gen3/battle/battle.hpp"
#include "gen3/creatures/party.hpp"
#include "link/cable_entry.hpp"
#include "link/link_battle.hpp"

namespace links {

using gen3::ScriptContext, gen3::ScriptLink, gen3::Space;

// This variable carries two things: enterColosseumPlayerSpot reads the chosen seat from it, and
// linkupStatus writes 3 into it when the two sides picked different battle tower levels.
static constexpr int VAR_SEAT = 0x8005;

// A mode other than DOUBLE or MULTI gets the single battle's numbers, so the battle tower has to
// be sorted out before this is called.
static LinkupSpec specOf(int mode) {
  if (mode == LB::DOUBLE) return {2, 2, link_type::DOUBLE_BATTLE};
  if (mode == LB::MULTI) return {4, 4, link_type::MULTI_BATTLE};
  return {2, 2, link_type::SINGLE_BATTLE};
}

void LB::setScriptResult(Linkup code) {
  // The enum value is the index, so NAMES has to keep the order of Linkup, and a new code needs
  // its name at the same place.
  static constexpr std::string_view NAMES[] = {"ONGOING",           "SUCCESS",         "FAILED",           "CONNECTION_ERROR",
                                               "WRONG_NUM_PLAYERS", "DIFF_SELECTIONS", "PLAYER_NOT_READY", "PARTNER_NOT_READY"};
  script().setResult(scriptCode(NAMES[size_t(code)], int(code)));
}

Space::SpecialAnswer LB::tryBattleLinkup(ScriptContext& ctx) {
  mode = script().getVar(ScriptLink::VAR_0x8004);
  unionRoom_ = false;
  if (mode != scriptCode("BATTLE_TOWER", 9)) return createLinkupTask(ctx, specOf(mode));
  const Table* frontier = game_.session->frontier.get();
  // Without frontier data the linkup falls back to the level 50 activity.
  const bool open = frontier && frontier->get("lvlMode") == 1;
  return createLinkupTask(ctx, {2, 2, open ? link_type::BATTLE_TOWER_OPEN : link_type::BATTLE_TOWER_50});
}

Space::SpecialAnswer LB::tryTradeLinkup(ScriptContext& ctx) {
  unionRoom_ = false;
  return createLinkupTask(ctx, {2, 2, link_type::TRADE});
}

Space::SpecialAnswer LB::tryRecordMixLinkup(ScriptContext& ctx) {
  mode = scriptCode("RECORD_CORNER", 10);
  unionRoom_ = false;
  return createLinkupTask(ctx, {2, 4, link_type::RECORD_MIX});
}

int LB::hasEnoughMonsForDoubleBattle() { return gen3::Party::monsStateToDoubles(*game_.session->party, game_.kivvet); }

// Opens the wait that the script sits in: the result starts as Ongoing, and pollLinkup replaces it
// once the other side has announced its activity or the wait is over.
Space::SpecialAnswer LB::createLinkupTask(ScriptContext& ctx, const LinkupSpec& spec) {
  const auto up = openLink();
  if (!up) {
    // With no link yet, the lobby gets a callback that runs this function again. The callback
    // holds ctx by reference, so ctx must still exist when the lobby calls it.
    if (callbacks_.lobby) return callbacks_.lobby(ctx, spec, [this, &ctx, spec] { createLinkupTask(ctx, spec); });
    setScriptResult(Linkup::Failed);
    return {};
  }
  setScriptResult(Linkup::Ongoing);
  state = State::Linkup;
  up->linkType = spec.linkType;
  // Behind a relay the activity is read from each player's hello, so the message is needed only on
  // a direct link.
  if (!up->relay()) up->send(table({{"type", "game3_battle_linkup"}, {"linkType", spec.linkType}, {"players", spec.min}}));
  if (!script().yieldHost()) {
    state = State::Off;
    setScriptResult(Linkup::Failed);
    return {};
  }
  // The counter lives in the lambda, so it keeps its value between polls and starts at 0 for each
  // linkup.
  ctx.nativePoll = [this, spec, polls = 0]() mutable { return pollLinkup(spec, polls); };
  return {};
}

bool LB::pollLinkup(const LinkupSpec& spec, int& polls) {
  constexpr int MAX_WAIT = 600;
  const auto up = openLink();
  std::vector<Value> peers;
  if (up && up->isReady() && up->relay())
    for (const Link::Player& player : up->players())
      if (player.seat != up->seat()) peers.push_back(Value(player.hello)["game3"]);
  if (up && !up->relay())
    if (const Ref<Table> message = up->take("game3_battle_linkup")) peers.push_back(message);
  // The 600th poll still waits and the 601st gives up. Peers that have answered by then are judged
  // all the same, because only an empty list leads to ConnectionError.
  const bool late = ++polls > MAX_WAIT;
  if (peers.empty() && up && !late) return false;
  // linkupStatus uses link() without a check. It is reached only with peers in the list, and they
  // can only come from an open link.
  const Linkup code = !peers.empty() ? linkupStatus(spec, peers) : Linkup::ConnectionError;
  setScriptResult(code);
  state = code == Linkup::Success ? State::Seat : State::Off;
  return true;
}

Linkup LB::linkupStatus(const LinkupSpec& spec, const std::vector<Value>& peers) const {
  const int count = int(link()->players().size());
  // A single battle needs exactly 2 players, while record mixing takes 2 to 4, so a fifth player
  // gives WrongNumPlayers.
  if (count < spec.min || count > spec.max) return Linkup::WrongNumPlayers;
  const std::string_view own = activityName(spec.linkType);
  for (const Value& peer : peers) {
    const int theirs = peer["linkType"].whole();
    const std::string_view other = activityName(theirs);
    // Behind a relay the activity names are compared, and a number without a name passes. On a
    // direct link the numbers themselves must be equal.
    if (link()->relay() ? own.empty() || other.empty() || own == other : theirs == spec.linkType) continue;
    if (own.starts_with("battle_tower") && other.starts_with("battle_tower")) script().setVar(VAR_SEAT, 3);  // one plays at level 50
    return Linkup::DiffSelections;
  }
  return spec.linkType == link_type::TRADE ? tradeLinkupStatus(game_, *link()) : Linkup::Success;
}

Linkup tradeLinkupStatus(const gen3::Game& game, const Link& link) {
  constexpr int FINISHED = 2;
  const Link::Player* me = link.player(link.seat());
  for (const Link::Player& player : link.players()) {
    const Value theirs = Value(player.hello)["game3"];
    const gen3::Profile* from = gen3::Profile::find(theirs["version"].text());
    // Progress matters only between editions whose dunmere() differs. A peer with an unknown
    // version is passed over as well.
    if (&player == me || !me || !from || from->dunmere() == game.profile().dunmere()) continue;
    // Only the bit of value 2 counts: flags of 3 pass, flags of 1 do not. This player is checked
    // first, so PlayerNotReady wins when both lack it.
    if (!(Value(me->hello)["game3"]["progressFlags"].whole() & FINISHED)) return Linkup::PlayerNotReady;
    if (!(theirs["progressFlags"].whole() & FINISHED)) return Linkup::PartnerNotReady;
  }
  return Linkup::Success;
}

// --- taking a seat and exchanging setups

Space::SpecialAnswer LB::enterColosseumPlayerSpot(ScriptContext& ctx) {
  const auto up = openLink();
  if (!up || !script().yieldHost()) {
    state = State::Off;
    return {};
  }
  // The reset comes before the assignments below, so it cannot wipe the new seat and mode.
  resetBattle();
  seat_ = script().getVar(VAR_SEAT);
  mode = script().getVar(ScriptLink::VAR_0x8004);
  unionRoom_ = false;
  up->linkType = link_type::BATTLE;
  up->send(table({{"type", "game3_battle_seat"}, {"seat", seat_}}));
  state = State::Setup;
  agreeOnSeed(*up);
  ctx.nativePoll = [this] {
    const auto up = openLink();
    // Checked on every poll, so a player who leaves during the exchange ends the wait instead of
    // blocking it.
    if (!up || int(up->players().size()) < players()) {
      state = State::Off;
      return true;
    }
    if (!exchange()) return false;
    beginExchanged({});
    return true;
  };
  return {};
}

// The relay sends everybody the same seed; without a relay the host draws it.
void LB::agreeOnSeed(const Link& up) {
  seed_ = up.relay() ? up.seed() : up.seat() == 0 ? std::optional(game_.rng.Random32()) : std::nullopt;
}

// Made to be called again and again until it returns true. Each call takes in what has arrived,
// and the first setup from a seat is kept.
bool LB::exchange() {
  const auto from = openLink();
  if (!from) return false;
  while (const Ref<Table> message = from->take("game3_battle_seat")) seated_.insert(message->get("seat").whole());
  while (auto setup = takeSetup(*from))
    if (auto& place = setups_[size_t(setup->first)]; !place) place = std::move(setup->second);
  // A guest on a direct link has no seed until the host's setup arrives, so its own setup goes out
  // after that. A failed send is tried again on the next call.
  if (seed_ && !setupSent_) setupSent_ = sendSetup();
  const size_t others = size_t(players()) - 1;
  const size_t known = size_t(std::ranges::count_if(setups_, [](const auto& setup) { return setup.has_value(); }));
  // In a battle of four, 3 setups and 3 seats must be known. The union room sends no seat
  // messages, so there the setups are enough.
  return setupSent_ && known >= others && (unionRoom_ || seated_.size() >= others);
}

void LB::beginExchanged(const ResultHandler& onResult) {
  const Setups setups = std::exchange(setups_, {});
  state = State::Setup;
  if (mode == MULTI) {
    beginMulti(setups, onResult);
    return;
  }
  // With two players only one setup is expected, so the first filled place is the opponent,
  // whatever its index.
  for (const auto& setup : setups)
    if (setup) {
      begin(*setup, onResult);
      return;
    }
}

Result<> LB::startUnionRoomBattle(ResultHandler onResult, std::vector<int> team) {
  const auto up = openLink();
  if (!up) return fail("no_link");
  // Checked before the reset, so a refused party leaves the current state untouched.
  if (auto fit = validateParty(SINGLE, true); !fit) return fit;
  resetBattle();
  mode = SINGLE;
  unionRoom_ = true;
  state = State::Setup;
  team_ = std::move(team);
  agreeOnSeed(*up);
  onResult_ = std::move(onResult);
  return {};
}

// Second half of startUnionRoomBattle, to be called repeatedly. It returns true only on the call
// that hands the setups on, and the result handler is moved out so that it is used once.
bool LB::pumpUnionSetup() {
  if (state != State::Setup || !unionRoom_) return false;
  if (!openLink()) {
    state = State::Off;
    return false;
  }
  if (!exchange()) return false;
  beginExchanged(std::exchange(onResult_, {}));
  return true;
}

}  // namespace links
