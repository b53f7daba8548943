// Link battles outside the field: those arranged by the launcher, and spectating. A spectator's machine plays the whole battle itself, from
// the players' choices.
#include "gen3/battle/battle.hpp"
#include "link/cable_entry.hpp"
#include "link/link_battle.hpp"

namespace links {

// Both sides must come to the same number, as `stepArena` refuses a peer whose link type differs.
// Any mode other than double and multi counts as single.
int arenaLinkType(int mode) {
  return mode == LB::DOUBLE ? link_type::DOUBLE_BATTLE : mode == LB::MULTI ? link_type::MULTI_BATTLE : link_type::SINGLE_BATTLE;
}

// The first step runs at once if there is a link, so a refusal can already show in the return
// value. Without a link, the next `update` takes that step.
bool LB::startArena(const ArenaOptions& arena, ResultHandler onResult) {
  reset();
  arena_ = arena;
  mode = arena.mode;
  packed_ = arena.party;
  const auto up = link();
  if (up) agreeOnSeed(*up);
  onResult_ = std::move(onResult);
  state = State::ArenaSetup;
  if (up) stepArena();
  return state != State::Off;
}

void LB::stepArena() {
  const auto up = link();
  // Takes the handler out of `onResult_` as it passes it on, so that no later step can call it
  // again.
  auto fail = [this](std::string_view why) { refuse(std::string(why), std::exchange(onResult_, {})); };
  if (!up || !up->isOpen()) return fail(up ? up->reason() : "link_closed");
  if (!up->isReady()) return;
  // The link's own `linkType` remembers that the announcement went out: once it equals this
  // battle's type, later steps skip the block.
  if (up->linkType != arenaLinkType(mode)) {
    up->linkType = arenaLinkType(mode);
    up->send(table({{"type", "game3_battle_linkup"}, {"linkType", up->linkType}, {"players", players()}}));
    up->send(table({{"type", "game3_battle_seat"}, {"seat", up->seat()}}));
  }
  while (const Ref<Table> message = up->take("game3_battle_linkup"))
    if (message->get("linkType").whole() != up->linkType) return fail("diff_selections");
  if (exchange()) beginExchanged(std::exchange(onResult_, {}));
}

// `linkParty` must hold a creature in each slot from 1 to its length. The battle gets copies of
// them, not the creatures of the request.
Result<> startArenaBattle(gen3::Game& game, const Value& foe, gen3::BattleRequest request) {
  const Table* own = request["linkParty"].table();
  if (!own) return fail("empty party");
  auto party = list();
  for (int slot = 1; slot <= int(own->length()); ++slot) party->append(own->get(slot).as<gen3::Creature>()->copy());
  gen3::BattleStartOptions options{.playerParty = party,
                                   .foe = foe,
                                   .isDouble = request.isDouble,
                                   .link = true,
                                   .headless = request.headless,
                                   .autoFight = request["autoFight"].truthy(),
                                   .fade = request.fade,
                                   .rng = request.rng,
                                   .facts = request.facts};
  if (const Value song = request["song"]; song.isNumber()) options.song = song.whole();
  // `done` is moved out of the request, so this comes after the other fields have been read.
  options.onDone = [done = std::move(request.done)](std::string_view result, gen3::Gen3BattleState&) {
    if (done) done(result);
  };
  return game.battle->start(options);
}

// --- spectating

void LB::startSpectator(const SpectatorOptions& watched, ResultHandler onResult) {
  // Has to come first, because it would wipe the options, mode and handler stored below.
  reset();
  watched_ = watched;
  mode = watched.mode;
  onResult_ = std::move(onResult);
  state = State::SpectateSetup;
  // The seed lets this machine repeat the battle's random numbers. Only a link through a relay has
  // one; without it `stepSpectator` ends with "error".
  if (const auto up = link()) seed_ = up->seed();
}

void LB::stepSpectator() {
  const auto up = link();
  // The first setup of each seat counts, and further ones are taken and dropped.
  while (auto setup = up ? takeSetup(*up) : std::nullopt)
    if (auto& place = setups_[size_t(setup->first)]; !place) place = std::move(setup->second);
  // Only the seats in play must be filled: 0 and 1 in a battle of two, 0 to 3 in a battle of four.
  // A closed link matters only while one is missing, since setups that arrived earlier are enough
  // to begin.
  const auto end = setups_.begin() + players();
  if (!std::all_of(setups_.begin(), end, [](const auto& setup) { return setup.has_value(); })) {
    if (!up || !up->isOpen()) endWatching("error");
    return;
  }
  if (!seed_) return endWatching("error");
  const Setups setups = std::exchange(setups_, {});
  auto over = [this](std::string_view word) { endWatching(word); };
  if (mode == MULTI) {
    beginMulti(setups, over);
    return;
  }

  const auto first = unpackParty(setups[0]->party), second = unpackParty(setups[1]->party);
  if (!first || !second) {
    refuse(first ? second.error() : first.error(), over);
    return;
  }
  // Seat 0 is the host, so its moves apply. They must be in place before the battle starts.
  if (const auto ruled = applyHostRules(*setups[0]); !ruled) {
    refuse(ruled.error(), over, "the host rules");
    return;
  }
  // Seat 0 is shown on the player's side, seat 1 as the opponent.
  peer = setups[1]->who;
  const Ref<Table> facts = factsOf(peer, setups[0]->who.trainerId);
  facts->set("linkParty", *first);
  auto berries = table();
  // Positions alternate between the sides: 0 and 2 get the berry of seat 0, 1 and 3 that of seat
  // 1.
  for (int position = 0; position < SEATS; ++position)
    berries->set(position, game_.small.enigma->decode(setups[size_t(position % 2)]->enigma));
  facts->set("enigmaBerries", berries);
  watch(foeOf(peer.name, *second), facts, setups[0]->who);
}

// The battle gets a session made up from the first player's data, so that the spectator's own
// name, party and save stay out of it. The handler is not passed to `start`; it waits in
// `onResult_` for `endWatching`.
void LB::watch(const Value& foe, const Ref<Table>& facts, const LinkPlayerInfo& first) {
  auto session = make<gen3::Gen3Session>();
  session->version = game_.version();
  session->name = first.name;
  session->trainerId = first.trainerId;
  session->gender = first.gender;
  session->party = facts->get("linkParty").table();
  session->openStore();
  facts->set("spectate", true);
  facts->set("session", session);
  facts->set("playerGender", first.gender);
  if (const auto begun = start(foe, facts, {}); !begun) {
    note("spectator battle did not start: %s", begun.error());
    endWatching("error");
  }
}

void LB::endWatching(std::string_view word) {
  rules_.clear();
  started_ = false;
  // Done means that a battle was shown, Off that none began. State and handler are settled before
  // the call, so the handler may start something new.
  state = state == State::Battle ? State::Done : State::Off;
  if (const ResultHandler onResult = std::exchange(onResult_, {})) onResult(word);
}

bool LB::isSpectatorBehind() const {
  const gen3::Gen3BattleState* st = game_.battle->running();
  // With choices up to turn 7 and turn 5 on screen, 7 > 5 + 1 holds; with turn 6 on screen it does
  // not. Before the battle runs, the shown turn counts as 0.
  return watched_ && state == State::Battle && *std::ranges::max_element(lastChoice_) > (st ? st->turn : 0) + 1;
}

}  // namespace links
