// Before the first turn: who may fight, exchanging player data and parties, and building the same battle on every machine.
#include "base/format.hpp"
#include "base/guard.hpp"
#include "base/json.hpp"
#include "creatures/box_dez.hpp"
#include "gen3/audio/audio.hpp"
#include "gen3/creatures/party.hpp"
#include "gen3/video/message_box.hpp"
#include "link/link_battle.hpp"
#include "link/packers_gen3.hpp"

namespace links {

using gen3::Creature, gen3::Gen3Session, gen3::Party;

// Limits both what myPacked sends and what unpackParty accepts, so every machine in a battle of
// four must use the same number.
constexpr int OF_FOUR = 3;  // creatures per player in a battle of four

// Says nothing about HP: a fainted creature passes here, and unpackParty checks hpLeft()
// separately.
static bool canFight(const Creature& dez) { return dez.species && dez.species != gen3::Kivvet::SPECIES_EGG && !dez.egg(); }

// Returns the filled slots in party order without gaps, so an index in the result is not a slot
// number. Without a party the list is empty.
static std::vector<Ref<Creature>> membersOf(const Gen3Session& session, const gen3::Kivvet& kivvet) {
  std::vector<Ref<Creature>> members;
  for (int slot = 1; session.party && slot <= Party::SIZE; ++slot)
    if (const Ref<Creature> dez = Creature::at(*session.party, slot, &kivvet)) members.push_back(dez);
  return members;
}

// The first failing check decides the reason: a bad egg is reported even if nobody could fight. In
// the union room the berry check takes the place of the check for two usable creatures.
Result<> LB::validateParty(int mode, bool inUnionRoom) const {
  constexpr int CARD_BERRY = 175;
  if (!game_.session) return fail("no_mons");
  const auto members = membersOf(*game_.session, *game_.kivvet);
  // A creature whose isBadEgg is not set counts as a good one.
  if (std::ranges::any_of(members, [](const auto& dez) { return dez->isBadEgg.value_or(false); })) return fail("bad_egg");
  if (std::ranges::none_of(members, [](const auto& dez) { return canFight(*dez); })) return fail("no_mons");
  if (inUnionRoom) {
    if (std::ranges::any_of(members, [](const auto& dez) { return dez->heldItem == CARD_BERRY; })) return fail("enigma_berry");
    return {};
  }
  if (mode != SINGLE && Party::monsStateToDoubles(*game_.session->party, game_.kivvet) != Party::PLAYER_HAS_TWO_USABLE_MONS)
    return fail("need_two_mons");
  return {};
}

// --- this player's party

LinkPlayerInfo LB::localPlayer() const {
  // Only the lower 16 bits of the trainer ID are used, as in takeSetup: 0x12345 becomes 0x2345.
  // Both sides need the same number, because the song and the union room pictures are worked out
  // from it.
  const Gen3Session& session = *game_.session;
  return {session.name.empty() ? "PLAYER" : session.name, session.trainerId & 0xFFFF, Party::otGender(session)};
}

// Copies, so that the battle does not change the player's own creatures. In the union room all of them start healed.
Ref<Table> LB::battleParty() const {
  auto party = list();
  auto take = [&](const Ref<Creature>& dez) {
    if (dez) party->append(dez->copy());
  };
  // A team given for the union room goes before chosenOrder. Slots of 0 or less and empty slots
  // are skipped, and if nothing is left the whole party is taken.
  for (int slot : team_.empty() ? chosenOrder : team_) take(slot > 0 ? Party::at(*game_.session, slot, game_.kivvet) : nullptr);
  if (!party->length())
    for (const Ref<Creature>& dez : membersOf(*game_.session, *game_.kivvet)) take(dez);
  if (unionRoom_) Party::healAll(*party, *game_.kivvet);
  return party;
}

// Packs once and keeps the result, so the setup that is sent and the party from myParty come from
// the same data. The mode and team_ must be final before the first call, since later changes have
// no effect on packed_.
const Value& LB::myPacked() {
  if (packed_.isTable()) return packed_;
  const Ref<Table> party = battleParty();
  auto packed = list();
  // In a battle of four only the first 3 creatures are packed, because unpackParty on the other
  // machines refuses a longer list.
  for (int slot = 1; slot <= int(party->length()) && (mode != MULTI || slot <= OF_FOUR); ++slot)
    packed->append(packGen3(*party->get(slot).as<Creature>(), *game_.kivvet));
  return packed_ = packed;
}

// Packed and unpacked again, so that this machine uses exactly what the others receive.
Result<Ref<Table>> LB::myParty() {
  // Only a successful result is kept, so after an error the next call tries again.
  if (unpacked_) return unpacked_;
  auto party = unpackParty(myPacked());
  if (party) unpacked_ = *party;
  return party;
}

// An arena decides first, then the watched battle, and an ordinary link battle uses level 50. It
// applies to the player's own party too, since myParty goes through unpackParty.
std::optional<int> LB::forcedLevel() const {
  constexpr int LINK_LEVEL = 50;
  return arena_ ? arena_->forceLevel : watched_ ? watched_->forceLevel : std::optional(LINK_LEVEL);
}

// Reads a party in the form that myPacked builds. It is all or nothing: one creature that cannot
// be read refuses the whole party, so no machine goes on with fewer creatures than the others.
Result<Ref<Table>> LB::unpackParty(const Value& packed) const {
  const Table* entries = packed.table();
  const size_t most = mode == MULTI ? OF_FOUR : Party::SIZE;
  // A battle of four accepts 1 to 3 entries. A fourth is an error and is not cut off.
  if (!entries || entries->length() < 1 || entries->length() > most) return fail("bad party");
  auto party = list();
  bool able = false;
  for (int slot = 1; slot <= int(entries->length()); ++slot) {
    const Value entry = entries->get(slot);
    const auto dez = unpackGen3(entry, *game_.kivvet, *game_.itemsData, forcedLevel());
    if (!dez)
      return fail(*base::format("%s (slot %d, species %s)", dez.error(), slot, entry["species"].isNone() ? "?" : toText(entry["species"])));
    if (const std::string_view why = applyLinkStats(**dez); !why.empty()) return fail(std::string(why));
    // One creature that is no egg and has HP left is enough. The rest may be fainted or eggs.
    able |= canFight(**dez) && (*dez)->hpLeft() > 0;
    party->append(*dez);
  }
  if (!able) return fail("no_mons");
  return party;
}

// The species with another form in each edition uses common stats in link battles.
std::string_view LB::applyLinkStats(Creature& dez) const {
  constexpr int ALTFORM = 410;
  if (dez.species != ALTFORM) return {};
  gen3::Kivvet& kivvet = *game_.kivvet;
  // The present entry is kept in `own` so that it can be put back after the calculation.
  const Value row = kivvet.speciesMeta(ALTFORM)["linkStats"], own = kivvet.stats(ALTFORM);
  if (!row.isTable() || row.table()->length() < 6 || !own.isTable()) return "no_link_stats";
  // The calculation runs on a copy, and only the five battle stats are taken over. The HP and
  // whatever else applyStats may set stay as they were.
  const Ref<Creature> made = dez.copy();
  // The stats table is shared, so the link values may stand in it only for the one applyStats
  // call. Speed is the fourth number of the row, before the special stats.
  kivvet.tables.stats->set(ALTFORM,
                           table({{"hp", row[1]}, {"atk", row[2]}, {"def", row[3]}, {"spe", row[4]}, {"spa", row[5]}, {"spd", row[6]}}));
  kivvet.applyStats(*made);
  // Has to follow directly: with an early return before this line, the species would keep its link
  // stats outside the battle too.
  kivvet.tables.stats->set(ALTFORM, own);
  dez.attack = made->attack;
  dez.defense = made->defense;
  dez.speed = made->speed;
  dez.spAtk = made->spAtk;
  dez.spDef = made->spDef;
  return {};
}

// --- exchanging setups

static bool sameText(const Value& a, const Value& b) {
  // A value that cannot be encoded counts as different, so in doubt the host's rules are used.
  const auto first = Json::encode(a), second = Json::encode(b);
  return first && second && *first == *second;
}

// The editions or their move tables differ.
static bool needHostRules(const Link& link) {
  // Compares every player that has sent a hello with player 0. The host uses the answer to decide
  // whether to send its rules, and a guest to decide whether missing rules are an error, so both
  // must come to the same result.
  const Link::Player* host = link.player(0);
  return host && host->hello && std::ranges::any_of(link.players(), [&](const Link::Player& player) {
           const Value theirs = player.hello, ours = host->hello;
           return player.hello && (!(theirs["version"] == ours["version"]) || !sameText(theirs["game3"]["moves"], ours["game3"]["moves"]));
         });
}

// Sends everything the others need to build this player's side. It returns false when there is no
// link, and exchange() then tries again later.
bool LB::sendSetup() {
  const auto to = openLink();
  if (!to) return false;
  const LinkPlayerInfo own = localPlayer();
  auto setup = table({{"type", "game3_battle_setup"}, {"mode", mode}, {"unionRoom", unionRoom_}, {"name", own.name}});
  setup->set("trainerId", own.trainerId);
  setup->set("gender", own.gender);
  setup->set("party", myPacked());
  // A guest sends back the seed it has taken from the host. That changes nothing, since takeSetup
  // ignores a seed on seat 0.
  if (!to->relay() && seed_) setup->set("seed", *seed_);
  setup->set("enigmaBerry", game_.small.enigma->packet(game_.session.get()));
  if (playerNumber() == 0 && needHostRules(*to)) setup->set("hostRules", rules_.build(game_.profile().id));
  return to->send(setup);
}

// Takes one setup off the queue, or returns nothing. The name, the ID and the seat are brought
// into range here, while the party stays packed until begin or beginMulti unpacks it.
std::optional<std::pair<int, LB::Setup>> LB::takeSetup(Link& from) {
  const Ref<Table> sent = from.take("game3_battle_setup");
  if (!sent) return {};
  // On a direct link a guest takes the seed from the first setup that carries one. The clamp keeps
  // it within 32 bits: 5000000000 becomes 4294967295, and -1 becomes 0.
  if (const Value seed = sent->get("seed"); !from.relay() && !seed_ && from.seat() != 0 && seed.isNumber())
    seed_ = uint32_t(std::clamp(seed.number(), 0.0, 4294967295.0));
  Setup setup{.who = {.name = plainName(sent->get("name").text(), creatures::BoxDez::TRAINER),
                      .trainerId = sent->get("trainerId").whole() & 0xFFFF,
                      .gender = sent->get("gender") == 1},
              .party = sent->get("party"),
              .enigma = sent->get("enigmaBerry"),
              .hostRules = sent->get("hostRules")};
  // The mask keeps the seat within 0 to 3, as it is used as an index into setups_: a 5 becomes 1.
  return std::pair(sent->get("seat").whole() & 3, std::move(setup));
}

Result<> LB::applyHostRules(const Setup& host) {
  // Cleared before any return, so that nothing from an earlier battle stays in force when this one
  // needs no host rules.
  hostVersion_.clear();
  rules_.clear();
  if (playerNumber() == 0 && !watched_) return {};  // the host keeps its own table
  const auto up = link();
  // No rules are fine as long as the editions and moves agree. If they differ, starting without
  // them would let the machines calculate with different moves, so the battle is refused.
  if (host.hostRules.isNone()) return !watched_ && up && needHostRules(*up) ? Result<>(fail("host_rules_missing")) : Result<>();
  const Link::Player* leader = up ? up->player(0) : nullptr;
  const Value announced = leader && leader->hello && !watched_ ? Value(leader->hello)["game3"]["moves"] : Value();
  const auto decoded = rules_.decode(host.hostRules, announced);
  if (!decoded) return fail(decoded.error());
  rules_.apply(*decoded);
  hostVersion_ = decoded->version;
  return {};
}

// --- names and pictures of the opponents

Value LB::unionRoomClasses() const { return game_.cache.loadDataTable(game_.cache.paths.CACHE_ROOT + "/trainers/union_room_classes.tdat"); }

// Gives 0 to 7 for gender 0 and 8 to 15 for gender 1. ID 12345 leaves 1 when divided by 8, so it
// gives 1 or 9.
static int classIndex(const LinkPlayerInfo& who) { return who.trainerId % 8 + 8 * who.gender; }

int LB::unionRoomTrainerClass() const { return unionRoomClasses()["trainerClass"][classIndex(peer)].whole(); }

// Outside the union room the looked-up value is empty, and the plain picture for the gender is
// used.
int LB::pictureOf(const LinkPlayerInfo& who) const {
  constexpr int BOY = 135, GIRL = 136;
  const Value own = unionRoom_ ? unionRoomClasses()["trainerPic"][classIndex(who)] : Value();
  return own.whole(who.gender ? GIRL : BOY);
}

// Depends only on the ID of player 0, which the callers pass on every machine, so all players hear
// the same kind of song: odd gives battleLeader, even battleTrainer.
std::optional<int> LB::battleSong(int leadingTrainerId) const {
  return game_.audio ? game_.audio->role(leadingTrainerId % 2 ? "battleLeader" : "battleTrainer") : std::nullopt;
}

// --- starting the battle

Value LB::foeOf(std::string_view name, const Ref<Table>& party) const {
  // Needs a party with at least one creature, which unpackParty has already made sure of.
  const Creature& first = *party->get(1).as<Creature>();
  return table({{"link", true}, {"name", name}, {"party", party}, {"species", first.species}, {"level", first.level}});
}

Ref<Table> LB::factsOf(const LinkPlayerInfo& other, int leadingTrainerId) {
  constexpr int FLAG_DOUBLE = 1, FLAG_LINK = 2, FLAG_MASTER = 4, FLAG_TRAINER = 8, FLAG_MULTI = 0x40;
  const bool leads = playerNumber() == 0;
  // A guest in a single battle gets 8 + 2 = 10. Player 0 in a battle of four gets 8 + 2 + 4 + 1 +
  // 64 = 79.
  const int flags =
      FLAG_TRAINER | FLAG_LINK | (leads ? FLAG_MASTER : 0) | (mode != SINGLE ? FLAG_DOUBLE : 0) | (mode == MULTI ? FLAG_MULTI : 0);
  auto facts = table({{"linkFlags", flags}, {"linkMaster", leads}, {"peerName", other.name}, {"trainerName", other.name}});
  facts->set("trainerPicId", pictureOf(other));
  // Set only if the class table could be loaded.
  facts->set("unionRoom", unionRoom_ && unionRoomClasses().isTable());
  if (const auto song = battleSong(leadingTrainerId)) facts->set("song", *song);
  if (!hostVersion_.empty()) facts->set("hostRules", hostVersion_);
  if (arena_) facts->set("autoFight", arena_->autoFight);
  return facts;
}

Result<> LB::start(const Value& foe, const Ref<Table>& facts, const ResultHandler& onResult) {
  state = State::Battle;
  started_ = true;
  waitsSince_ = choseAt_ = now();
  // Every machine counts its random numbers from the agreed seed, so the same draws in the same
  // order give the same battle. checkpoint puts the number of draws into the digest.
  chance_ = std::make_unique<gen3::CountedRandom>(seed_.value_or(0));
  // The request holds a bare pointer to chance_, so chance_ must not be replaced while the battle
  // runs.
  gen3::BattleRequest request{.isDouble = mode != SINGLE,
                              .link = true,
                              .headless = arena_ ? arena_->headless : watched_ && watched_->headless,
                              .fade = !offField(),
                              .rng = chance_.get(),
                              .facts = facts};
  request.done = [this, onResult](std::string_view result) {
    const int code = outcomeCode(result);
    // A spectator has no result of its own to report: it notes the outcome and stops watching,
    // without finish() and without the handler.
    if (watched_) {
      outcome = code;
      return endWatching(endReason == "desync" ? "error" : "ended");
    }
    finish(result);
    if (onResult) onResult(outcomeWord(code));
  };
  const auto begun = guard([&] { return callbacks_.startBattle(foe, std::move(request)); });
  if (begun) return {};
  // state and started_ were set before the call, so a failed start has to undo them. A spectator
  // gets the error back, while a player goes through refuse(), which also tells the peer.
  started_ = false;
  return watched_ ? begun : refuse(begun.error().empty() ? "battle_start_failed" : begun.error(), onResult);
}

// Starts a battle of two. Both parties are unpacked before the host's rules are applied, and a
// failure at any step ends in refuse().
Result<> LB::begin(const Setup& theirs, const ResultHandler& onResult) {
  const auto other = unpackParty(theirs.party), own = myParty();
  if (!other || !own) return refuse(other ? own.error() : other.error(), onResult);
  if (const auto ruled = applyHostRules(theirs); !ruled) return refuse(ruled.error(), onResult);
  peer = theirs.who;
  const Ref<Table> facts = factsOf(peer, playerNumber() == 0 ? localPlayer().trainerId : peer.trainerId);
  facts->set("linkParty", *own);
  auto berries = table();
  const Ref<Table> mine = game_.small.enigma->packet(game_.session.get()), his = game_.small.enigma->decode(theirs.enigma);
  // Positions 0 and 2 are on this player's side, 1 and 3 on the other, so each side's berry goes
  // to both of its positions.
  for (int position = 0; position < SEATS; ++position) berries->set(position, position % 2 ? his : mine);
  facts->set("enigmaBerries", berries);
  return start(foeOf(peer.name, *other), facts, onResult);
}

// A battle of four: every machine shows its own side at the bottom. `own`: this player's seat; 0 for a spectator.
static Ref<Table> layoutOf(int own, const std::array<LinkPlayerInfo, 4>& players, const std::array<Ref<Table>, 4>& parties,
                           std::array<Ref<Table>, 2>& sides) {
  // Seats 0 and 2 play against 1 and 3. POSITION turns a seat into a screen position, with this
  // player's side on the even ones: for own = 1, seats 0 to 3 get 1, 2, 3, 0. SIDE lists the seats
  // so that the lower position comes first on every machine.
  static constexpr int POSITION[2][4] = {{0, 3, 2, 1}, {1, 2, 3, 0}}, SIDE[2][2] = {{0, 2}, {3, 1}};
  const auto& positions = POSITION[own % 2];
  auto names = table(), genders = table(), seatOf = table(), localOf = table(), order = list(), owners = table();
  for (int seat = 0; seat < 4; ++seat) {
    const int position = positions[seat];
    names->set(position, players[size_t(seat)].name);
    genders->set(position, players[size_t(seat)].gender);
    seatOf->set(position, seat);
    localOf->set(seat, position);
    order->append(position);
  }
  for (int side : {0, 1}) {
    // The two lists run in parallel: owner names the position that commands the creature at the
    // same place in party.
    auto party = list(), owner = list();
    for (int seat : SIDE[side])
      for (const auto& [slot, dez] : *parties[size_t(seat)]) {
        party->append(dez);
        owner->append(positions[seat]);
      }
    const bool below = side == own % 2;
    owners->set(below ? "player" : "enemy", owner);
    sides[below ? 0 : 1] = party;
  }
  return table({{"own", positions[own]},
                {"names", names},
                {"genders", genders},
                {"seatOf", seatOf},
                {"localOf", localOf},
                {"order", order},
                {"owners", owners}});
}

// Starts a battle of four, or hands it to watch() for a spectator. Every seat needs a setup,
// except this player's own, which is filled from local data.
Result<> LB::beginMulti(const Setups& setups, const ResultHandler& onResult) {
  const int own = playerNumber();
  if (own < 0 || own >= SEATS) return refuse("missing_seat", onResult);
  std::array<LinkPlayerInfo, 4> people;
  std::array<Ref<Table>, 4> parties;
  std::array<Value, 4> berries;
  for (int seat = 0; seat < SEATS; ++seat) {
    const size_t at = size_t(seat);
    const bool mine = seat == own && !watched_;
    if (!mine && !setups[at]) return refuse("missing_seat", onResult);
    const auto party = mine ? myParty() : unpackParty(setups[at]->party);
    if (!party) return refuse(party.error(), onResult);
    parties[at] = *party;
    people[at] = mine ? localPlayer() : setups[at]->who;
    berries[at] = mine ? game_.small.enigma->packet(game_.session.get()) : game_.small.enigma->decode(setups[at]->enigma);
  }
  // Reading setups[0] is fine here: the loop has refused a missing setup for every seat but the
  // player's own, and that is not 0 or the battle is only watched.
  if (own != 0 || watched_)
    if (const auto ruled = applyHostRules(*setups[0]); !ruled) return refuse(ruled.error(), onResult, "the host rules");
  // Changing the lowest bit always gives an opponent: 0 and 1 belong together, and so do 2 and 3.
  // Partners are two seats apart.
  peer = people[size_t(own ^ 1)];

  std::array<Ref<Table>, 2> sides;
  const Ref<Table> layout = layoutOf(own, people, parties, sides), facts = factsOf(peer, people[0].trainerId);
  facts->set("multi", layout);
  facts->set("linkParty", sides[0]);
  // Replaces the value from factsOf, which is true for player 0 alone: here seats 0 and 2 both get
  // true. The bit in linkFlags stays as it was.
  facts->set("linkMaster", own % 2 == 0);
  auto held = table();
  // The berries were collected by seat but are handed over by screen position, hence the step
  // through localOf.
  for (int seat = 0; seat < SEATS; ++seat) held->set(layout->get("localOf")[seat], berries[size_t(seat)]);
  facts->set("enigmaBerries", held);
  const Value foe = foeOf(peer.name, sides[1]);
  if (watched_) {
    watch(foe, facts, people[0]);
    return Result<>();
  }
  return start(foe, facts, onResult);
}

// The common way out for a battle that cannot start. It returns the failure as well, so callers
// can pass it straight on, and the handler gets "error" at most once.
Result<> LB::refuse(const std::string& why, const ResultHandler& onResult, std::string_view watched) {
  if (watched_)
    note("spectator refused %s: %s", watched, why);
  else
    note("battle refused: %s", why);
  endReason = why;
  // The peer may already be in its battle. receiveForfeit there ends it at once, since the reason
  // is not "timeout".
  if (const auto to = openLink(); to && !watched_) to->send(table({{"type", "forfeit"}, {"reason", why}}));
  state = State::Off;
  started_ = false;
  // The host's rules may already be in force when a later step fails, so they are taken back here.
  rules_.clear();
  report("error");
  if (game_.messageBox && !offField()) game_.messageBox->show(game_.strings("The battle couldn't start: %s.", why));
  if (onResult) onResult("error");
  return fail(why);
}

}  // namespace links
