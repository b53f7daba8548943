/*
 * Takes a battle from a request on the field to its result and back. The `startWild` variants and
 * `startFirstBattle` lead to `start`, which goes on to `begin` or leaves a trainer battle with
 * `HeldBattle` while a mod hook has its say. `begin` checks the request, sets `pending_` and takes
 * the field lock; `startTransition` then fights at once or after the transition, and `finish`
 * writes the result back. `pending_` allows one battle at a time, and each place that clears it
 * also releases the lock. Callbacks hold the battle weakly, so late ones do nothing once it is
 * dropped.
 */
#include "gen3/field/battle_bridge.hpp"

#include "base/guard.hpp"
#include "base/logger.hpp"
#include "gen3/audio/prewarm.hpp"
#include "gen3/battle_view/facilities.hpp"
#include "gen3/creatures/compat.hpp"
#include "gen3/creatures/party.hpp"
#include "gen3/creatures/trainers.hpp"
#include "gen3/field/ambient_cry.hpp"
#include "gen3/field/battle_report.hpp"
#include "gen3/field/collision.hpp"
#include "gen3/field/field.hpp"
#include "gen3/field/field_effects.hpp"
#include "gen3/field/held_battle.hpp"
#include "gen3/field/map.hpp"
#include "gen3/field/step_events.hpp"
#include "gen3/scripts/space.hpp"
#include "gen3/session/battle_facilities.hpp"
#include "gen3/video/message_box.hpp"
#include "host/host.hpp"

namespace gen3 {

static constexpr std::string_view LOCK = "battle", FACILITIES[] = {"arena", "dome", "palace", "pyramid", "pike"};

// Everything one battle needs from `begin` until its end. `pending_` keeps it alive between
// frames, while the callbacks made here hold only weak pointers.
struct BattleBridge::PendingBattle {
  Value foe;
  BattleRequest request;
  std::shared_ptr<HeldBattle> held;
  BattleParty party;
  bool begun = false;    // the caller was told that it has begun
  bool refused = false;  // the caller was told that it could not begin

  // The request has priority over the foe. Only a missing value falls through, so a false in the
  // request hides a true in the foe.
  Value fact(std::string_view name) const { return request[name].isNone() ? foe[name] : request[name]; }
  std::optional<int> trainer() const {
    const Value id = fact("trainerId");
    return id.isNumber() ? std::optional(id.whole()) : std::nullopt;
  }
};

BattleBridge::BattleBridge(Field& field) : transition(field.game), field_(field) {}
BattleBridge::~BattleBridge() = default;

int outcomeCode(std::string_view result) {
  static constexpr std::pair<std::string_view, int> CODES[] = {{"win", 1},
                                                               {"lose", 2},
                                                               {"whiteout", 2},
                                                               {"blackout", 2},
                                                               {"draw", 3},
                                                               {"run", 4},
                                                               {"player_teleported", 5},
                                                               {"fled", 6},
                                                               {"catch", 7},
                                                               {"caught", 7},
                                                               {"no_safari_balls", 8},
                                                               {"forfeited", 9},
                                                               {"dez_teleported", 10}};
  for (const auto& [word, code] : CODES)
    if (word == result) return code;
  // A word that is not in the table gets the same code as "win".
  return 1;
}

// --- requests

static Ref<Table> copyOf(const Value& record) {
  // Copies the top level only: nested tables such as `party` are not cloned here. Anything that is
  // not a table gives an empty one.
  auto copy = table();
  if (const Table* fields = record.table())
    for (const auto& [key, value] : *fields) copy->set(key, value);
  return copy;
}

Result<> BattleBridge::start(const Value& foe, BattleRequest request) {
  // Wild and link battles, lessons, and trainer battles no mod hook asks about begin directly,
  // with a null `held`. The lesson flags may stand in the request or in the foe.
  bool plain = request.wild || request.link || !field_.game.runtime.wantsHook(events::Hook::TrainerBeforeBattle);
  for (std::string_view lesson : {"firstBattle", "oldManTutorial", "firstBattleKind", "tutorialKind"})
    plain = plain || request[lesson].truthy() || foe[lesson].truthy();
  return plain ? begin(foe, std::move(request), nullptr) : HeldBattle::hold(*this, foe, std::move(request));
}

Result<> BattleBridge::startWild(const Value& foe, BattleRequest request) {
  request.wild = true;
  if (request["lesson"].truthy()) {  // the lesson in catching, with the edition's own teacher
    const std::string_view kind = BattleProfile::of(field_.game.profile().id).rules->tutorial;
    // The facts are copied before they are changed, so the caller's table stays as it was. `begin`
    // does the same for the facility.
    const Ref<Table> facts = copyOf(request.facts);
    facts->set("tutorialKind", kind);
    facts->set("oldManTutorial", kind == "oldman");
    request.facts = facts;
  }
  field_.encounters->resetRateModifiers();
  return start(foe, std::move(request));
}

Result<> BattleBridge::startWild(const WildEncounter& met, BattleRequest request) {
  // The encounter's own fields come first, so its species, level and item overwrite any of the
  // same name. Without an item the field is set to an empty value, not to 0.
  const Ref<Table> foe = copyOf(met.own);
  foe->set("species", met.species);
  foe->set("level", met.level);
  foe->set("item", met.item ? Value(*met.item) : Value());
  if (met.roamer) foe->set("roamer", true);
  return startWild(Value(foe), std::move(request));
}

// The cartridges name no species for it, so this is a weak one that any move can hurt.
Result<> BattleBridge::startFirstBattle(BattleRequest request) {
  const BattleRules& rules = *BattleProfile::of(field_.game.profile().id).rules;
  // Other families are turned away here, before anything has been changed.
  if (rules.family != "dunmere") return fail("this edition has no first battle in the wild");
  const Ref<Table> facts = copyOf(request.facts);
  facts->set("firstBattleKind", rules.firstBattle);
  request.facts = facts;
  return startWild(Value(table({{"species", 7}, {"level", 2}, {"item", 0}})), std::move(request));
}

// --- from the field into the battle

static Result<int> joinOpponents(const Game& game, Value& foe, int second) {
  // Takes at most three creatures from each trainer and returns how many came from the first.
  // Parties of 4 and 2 give rows 1 to 3 from A and 4 to 5 from B, and the result is 3. `foe` is
  // replaced by a changed copy, and only on success.
  constexpr int EACH = 3;
  const Ref<Table> other = game.trainers ? game.trainers->foeFromId(second) : nullptr;
  const Value parties[] = {foe["party"], other ? other->get("party") : Value()};
  if (!parties[0].isTable() || !parties[1].isTable())
    return fail("two-opponent battle needs trainer parties for A and B (" + std::to_string(second) + ")");
  const Ref<Table> both = copyOf(foe), party = list();
  int half = 0;
  for (const Value& own : parties) {
    // On reaching the second party the list holds just A's rows, so its length is the boundary.
    if (&own == &parties[1]) half = int(party->length());
    for (int place = 1; place <= std::min(EACH, int(own.table()->length())); ++place) party->append(own[place]);
  }
  both->set("party", party);
  foe = both;
  return half;
}

// Offers the party to the mods in the form with names and turns the answer back into numbers. With
// no hook, an empty or unusable answer, or names that can't be converted, the foe is returned
// unchanged. The default handler hands back its third argument, the party as it was offered.
Value BattleBridge::partyFromMods(const Value& foe, const BattleRequest& request) const {
  events::Runtime& mods = field_.game.runtime;
  const Table* party = foe["party"].table();
  if (!party || !party->length() || !mods.wantsHook(events::Hook::TrainerParty)) return foe;
  const Gen3Compat names(field_.game);
  const Value id = request["trainerId"].isNone() ? foe["trainerId"] : request["trainerId"];
  const Value arguments[] = {foe["trainerClass"], id, names.partyNames(foe["party"])};
  const Value wanted = mods.call(
      events::Hook::TrainerParty, [](Args a) { return Results(argument(a, 2)); }, arguments)[0];
  if (!wanted.isTable() || !wanted.table()->length()) return foe;
  const auto numbers = guard([&] { return names.partyNums(wanted); });
  if (!numbers) {
    Logger::warn("[game3/battle] a mod's party can't fight: %s", numbers.error());
    return foe;
  }
  const Ref<Table> changed = copyOf(foe);
  changed->set("party", *numbers);
  // The foe also carries these fields at its top level, so they are taken from the first row of
  // the new party. Otherwise they would still describe the creature the mod replaced.
  for (const char* field : {"species", "level", "rawIv", "iv", "ivs", "evs", "heldItem", "moves", "personality"})
    changed->set(field, (*numbers)[1][field]);
  return changed;
}

// Prepares the cries while the transition plays, which takes longer than that.
static void prewarmSounds(const Game& game, const Table& own, const Value& foe, bool isDouble) {
  constexpr int ASIDE = 25;
  if (!game.audio || !game.services.host || !game.services.host->audio()) return;
  std::vector<prewarm::Crier> first, then;
  // Creatures that open the battle go into `first`, the rest into `then`. In a double battle with
  // three on a side, places 1 and 2 are first and place 3 follows; in a single battle only place 1
  // is first. Rows with species 0 are left out.
  auto add = [&](const Table& party, int pan) {
    for (size_t place = 1; place <= party.length(); ++place)
      if (const int species = party.get(double(place))["species"].whole())
        (place <= (isDouble ? 2 : 1) ? first : then).push_back({species, pan});
  };
  // A foe without a party list is itself the only crier on its side.
  const Value foes = foe["party"];
  add(foes.isTable() ? *foes.table() : *list({foe}), ASIDE);
  add(own, -ASIDE);
  prewarm::battleStart(*game.audio, first, then);
}

// The checks up to `pending_ = pending` return a plain failure, since neither the lock nor
// `pending_` has been taken by then. After that point a failure has to go through `refuse`, which
// undoes both.
Result<> BattleBridge::begin(const Value& foe, BattleRequest request, const std::shared_ptr<HeldBattle>& held) {
  Game& game = field_.game;
  auto* watched = request.link ? request["session"].as<Gen3Session>() : nullptr;
  Gen3Session* session = watched ? watched : game.session.get();
  if (!session) return fail("no session");
  if (pending_ || !game.battle || game.battle->isActive()) return fail("battle already active");
  if (request.wild && game.profile().dunmere()) game.small.dunmere.call("tv", "incrementDailyWildBattles", "IncrementDailyWildBattles");

  if (const std::string_view house = battleFacility(game); !house.empty() && !request.link) {
    const Ref<Table> facts = copyOf(request.facts);
    facts->set(house, true);
    request.facts = facts;
  }
  // A link request may bring its own party. It is then used instead of the session's, without the
  // session's move overlay, and `finish` writes nothing back.
  const Value lent = request.link ? request["linkParty"] : Value();
  const Ref<Table> own = lent.isTable() ? Ref<Table>(lent.table()) : session->party ? session->party : list();
  auto pending = std::make_shared<PendingBattle>(PendingBattle{.foe = foe, .request = std::move(request), .held = held});
  const BattleRequest& asked = pending->request;
  pending->party = BattleParty::copyOf(own, lent.isTable() ? Value() : session->move_overlay, *game.kivvet);
  const bool some = !asked.link && pending->party.choose(asked["playerPartyIndices"]);
  if (!pending->party.members->length()) return fail("empty party");

  // The number of rows that belong to the first of two opponents. The request may state it
  // outright; otherwise a second trainer id joins the two parties. It stays empty for an ordinary
  // battle.
  std::optional<int> foeHalf;
  if (!asked.wild && asked["twoOpponents"].truthy()) {
    if (const Value half = asked["frontierFoeHalf"]; half.isNumber()) {
      foeHalf = half.whole();
    } else if (const Value second = asked["trainerIdB"]; second.isNumber()) {
      const Result<int> joined = joinOpponents(game, pending->foe, second.whole());
      if (!joined) return fail(joined.error());
      foeHalf = *joined;
    }
  }
  // A wild battle is never double. `asked` refers to this same request, so the check below already
  // sees the new value. That check looks at the chosen members if some were picked, otherwise at
  // the whole party.
  pending->request.isDouble = !asked.wild && (asked.isDouble || foeHalf || foe["doubleBattle"].truthy());
  if (asked.isDouble && Party::monsStateToDoubles(some ? *pending->party.members : *own, game.kivvet) != Party::PLAYER_HAS_TWO_USABLE_MONS)
    return fail("need two mons");

  if (!asked.link && game.gate("match_call")) {
    if (asked.wild)
      game.small.vsSeeker->onWildBattleStart(*session);
    else
      game.small.vsSeeker->onTrainerBattleStart(*session);
  }
  if (!asked.wild && !asked.link) pending->foe = partyFromMods(pending->foe, asked);  // a mod must not change a peer's party

  // This has to be set before `startTransition`, because `fight` compares its battle with
  // `pending_` and may run immediately.
  pending_ = pending;
  field_.lock(LOCK);
  const Result<> handed = guard([&] { return startTransition(pending, foeHalf); });
  // On the immediate path `fight` may have refused already; the `refused` flag makes this second
  // call only repeat the error.
  return handed ? handed : refuse(pending, handed.error());
}

Result<> BattleBridge::startTransition(const std::shared_ptr<PendingBattle>& pending, std::optional<int> foeHalf) {
  Game& game = field_.game;
  const BattleRequest& asked = pending->request;
  const BattleStartOptions how = options(pending, foeHalf);
  if (!asked.headless && game.audio && how.song) game.audio->playSong(*how.song);
  if (game.messageBox) game.messageBox->closeStay();
  if (!asked.headless) prewarmSounds(game, *pending->party.members, pending->foe, asked.isDouble);
  // Runs at once or when the transition calls it. By then the battle may have been dropped or
  // replaced, hence the weak pointer and the comparison with `pending_`.
  auto fight = [this, weak = std::weak_ptr(pending), how]() -> Result<> {
    const std::shared_ptr<PendingBattle> pending = weak.lock();
    if (!pending || pending != pending_) return fail("battle did not start");
    // A held battle gets a last say, because the situation may have changed while the transition
    // played.
    if (pending->held && !pending->held->tryStart()) return refuse(pending, "stale trainer battle");
    Battle& battle = *field_.game.battle;
    // Stays true only if an exception leaves `start`, as the line that clears it is then skipped.
    bool broken = true;
    Result<> begun = guard([&] {
      Result<> answer = battle.start(how);
      broken = false;
      return answer;
    });
    if (begun) return begun;
    if (broken) battle.reset();  // after a mere refusal the running battle goes on
    return refuse(pending, begun.error());
  };
  // Without a fade or a UI there is nothing to play, so the caller gets the battle's real answer
  // as the return value.
  if (asked.headless || !asked.fade || !game.ui) return fight();

  transition.start(transitionId(*pending), {.female = how.facts["playerGender"] == 1}, fight);
  // A frame task is finished when it returns true. While the poison effect is active the
  // transition is not ticked: the task returns false and waits, or true if the battle is gone by
  // then.
  field_.addFrameTask([this, weak = std::weak_ptr(pending)] {
    const std::shared_ptr<PendingBattle> pending = weak.lock();
    if (!pending || field_.stepEvents->poisonEffectActive()) return !pending;
    const Result<> ticked = guard([&] { transition.tick(); });
    if (!ticked) {
      transition.abort();
      refuse(pending, ticked.error());
    }
    return !transition.isActive();
  });
  // From here on the caller has been told of success, so a later failure can reach it only through
  // `done` or the held battle.
  pending->begun = true;
  return {};
}

// Input stays locked during the fade, so that the last press of the battle does nothing on the map.
static void fadeFieldIn(const Game& game) {
  // Input is locked only if the fade really began.
  if (game.fade && game.fade->begin(Fade::FROM_BLACK)) game.fade->lockInput = true;
}

// The battle could not begin. A caller that was told it had gets "draw" as the result.
Result<> BattleBridge::refuse(const std::shared_ptr<PendingBattle>& pending, const std::string& why) {
  // Only the first call does the cleanup; repeated calls just return the error.
  if (std::exchange(pending->refused, true)) return fail(why);
  // If the battle was dropped in the meantime, the lock may belong to another one and is left
  // alone.
  if (pending == pending_) {
    pending_ = nullptr;
    field_.unlock(LOCK);
  }
  if (!pending->request.headless && field_.game.audio) field_.game.audio->restoreMapSong();
  // A caller still waiting for the return value learns of the failure from it, so there is no fade
  // and no callback.
  if (!pending->begun) return fail(why);
  Logger::warn("[game3/battle] it can't begin: %s", why);
  fadeFieldIn(field_.game);
  if (pending->held)
    pending->held->fail(why);
  else if (pending->request.done)
    pending->request.done("draw");
  return fail(why);
}

// --- options of the battle

static std::optional<int> behaviorUnderPlayer(const Field& field) {
  const PlayerState& player = *field.game.player;
  // During a step the cell being entered counts, not the one being left.
  return player.moving ? field.collision->behavior(player.targetX, player.targetY) : field.collision->behavior(player.cellX, player.cellY);
}

// An explicit id in the request wins. Otherwise level, place and terrain are gathered, and the
// choice goes to the wild, facility or trainer picker, in that order.
int BattleBridge::transitionId(const PendingBattle& pending) const {
  const Game& game = field_.game;
  if (const Value id = pending.request["transitionId"]; id.isNumber()) return id.whole();
  auto levelOf = [&](const Value& dez, int otherwise) { return dez["level"].whole(dez["lvl"].whole(otherwise)); };
  const Value lead = pending.foe["party"][1];
  // The foe's own level is preferred, then that of its first party member, then 3. A foe without a
  // level whose lead is at level 12 counts as 12. Double battles replace both levels below.
  TransitionPlace place{.playerLevel = levelOf(pending.party.members->get(1), 5),
                        .foeLevel = levelOf(pending.foe, levelOf(lead, 3)),
                        .pyramid = pending.request["pyramid"].truthy()};
  if (pending.request.isDouble) {
    const Value foes = deepCopy(pending.foe["party"]);  // a copy: the battle has still to generate these creatures
    auto none = list();
    std::tie(place.playerLevel, place.foeLevel) =
        party_view::doubleTransitionLevels(*pending.party.members, foes.isTable() ? *foes.table() : *none, *game.kivvet);
  }
  const Ref<MapDef> map = field_.map->defOf(game.map.current);
  const auto here = behaviorUnderPlayer(field_);
  const bool dunmere = game.profile().dunmere();  // the first family has no transition of its own for dark caves
  place.terrain = TransitionPlace::of(game, here, map ? map->mapType : 0, map ? std::string_view(map->kind) : "",
                                      dunmere ? game.session->flashLevel : 0);
  // A terrain number beyond `Water` or below 0 becomes 0, so the cast gets no value outside that
  // range.
  if (const Value forced = pending.request["terrain"]; forced.isNumber())
    place.terrain = TransitionPlace::Terrain(forced.whole() > TransitionPlace::Water ? 0 : std::max(0, forced.whole()));
  if (pending.request.wild) return pickWild(game, place);
  if (const auto* house = std::ranges::find_if(FACILITIES, [&](std::string_view name) { return pending.request[name].truthy(); });
      house != std::end(FACILITIES) && dunmere && !game.profile().dunlow())
    return pickForFacility(game, *house, field_.game.cosmetic());
  const bool looks =
      !dunmere && (pending.fact("trainerTower").truthy() || pending.fact("eReader").truthy());  // their classes have other numbers
  const Value trainerClass = looks ? Value() : pending.foe["trainerClass"];
  return pickTrainer(game, place, pending.trainer().value_or(0),
                     trainerClass.isNumber() ? std::optional(trainerClass.whole()) : std::nullopt);
}

// A song in the request wins, even without audio. Then a wild battle takes the legendary song if
// the species has one, and a trainer battle the role for its id. The two constants are used when
// audio knows no song for the role.
std::optional<int> BattleBridge::battleSong(const PendingBattle& pending) const {
  const Game& game = field_.game;
  constexpr int WILD = 298, TRAINER = 297;
  if (const Value song = pending.request["song"]; song.isNumber()) return song.whole();
  if (!game.audio) return {};
  auto role = [&](std::string_view name, int otherwise) { return game.audio->role(name).value_or(otherwise); };
  if (pending.request.wild) {
    const auto legend = game.audio->legendaryBattleSong(pending.foe["species"].whole(pending.foe["id"].whole()));
    return legend ? legend : role("battleWild", WILD);
  }
  if (!game.trainers || !pending.trainer()) return role("battleTrainer", TRAINER);
  const Trainers::Music music = game.trainers->getBattleMusicRole(*pending.trainer());
  return role(music.role, music.fallback);
}

static bool isSafari(const Game& game) {
  if (game.small.safari->isActive(*game.session)) return true;
  if (game.session->safari && game.session->safari->get("active").truthy()) return true;
  const auto flag = game.constantSet().flag("FLAG_SYS_SAFARI_MODE");
  return flag && game.flags.getFlag(game.session, int(*flag));
}

BattleStartOptions BattleBridge::options(const std::shared_ptr<PendingBattle>& pending, std::optional<int> foeHalf) {
  Game& game = field_.game;
  const BattleRequest& asked = pending->request;
  const Ref<Table> facts = copyOf(asked.facts);
  // These entries serve the bridge and the caller, not the battle, so the battle's copy of the
  // facts has them emptied.
  for (const char* callback : {"done", "cancel", "failed", "playerPartyIndices"}) facts->set(callback, {});
  for (const char* name : {"link", "wildScripted", "legendary", "roamer", "safari", "firstBattle", "oldManTutorial", "aiFlags", "trainerId",
                           "trainerTower", "eReader", "battleTower", "secretBase", "trainerName", "trainerClass", "trainerClassName",
                           "trainerPicId", "defeatText", "victoryText"})
    facts->insert(name, pending->foe[name]);
  facts->insert("peerName", pending->foe["name"]);
  facts->insert("rivalName", game.session->rivalName);
  facts->insert("playerGender", Party::otGender(*game.session));
  if (foeHalf) facts->set("foeHalf", *foeHalf);

  const Ref<MapDef> map = field_.map->defOf(game.map.current);
  facts->set("mapId", game.map.current);
  if (map) {
    facts->set("mapKind", map->kind);
    facts->set("mapType", map->mapType);
  }
  if (map && map->battleType) facts->set("mapBattleScene", *map->battleType);
  if (const auto here = behaviorUnderPlayer(field_)) facts->insert("mapBehavior", *here);

  // Safari mode is looked up only for a wild battle with no trainer and no special flag. The test
  // reads the merged facts, so a flag that came with the foe can count too.
  bool ordinary = asked.wild && asked["trainerId"].isNone();
  for (const char* name : {"wildScripted", "legendary", "roamer", "firstBattle", "oldManTutorial", "firstBattleKind", "tutorialKind"})
    ordinary = ordinary && !facts->get(name).truthy();
  if (ordinary && isSafari(game)) facts->insert("safari", true);

  BattleStartOptions made{.playerParty = pending->party.members,
                          .foe = pending->foe,
                          .wild = asked.wild,
                          .isDouble = asked.isDouble,
                          .link = asked.link || pending->foe["link"].truthy(),
                          .headless = asked.headless,
                          .autoFight = asked["autoFight"].truthy(),
                          .fade = asked.fade,
                          .song = battleSong(*pending),
                          .rng = asked.rng,
                          .facts = facts};
  // `begin` has set the fact for the facility the player is in, and a request may name one itself.
  // If several are set, the last in the list is used; a link battle gets none.
  for (std::string_view house : FACILITIES)
    if (!asked.link && facts->get(house).truthy()) made.facility = makeFacility(game, house);
  const std::weak_ptr<PendingBattle> weak = pending;
  // Some editions create the trainer's party only after the battle has started, so the friendship
  // is added in a callback there. In the others it is added now, before the battle receives the
  // members.
  if (BattleProfile::of(game.profile().id).trainerParty)
    made.onPartyCreated = [this, weak] {
      if (const auto pending = weak.lock()) addLeagueFriendship(field_.game, pending->party, pending->foe, pending->request);
    };
  else
    addLeagueFriendship(game, pending->party, pending->foe, asked);
  made.onStarted = [this, weak](Gen3BattleState& st) {
    const auto pending = weak.lock();
    if (!pending) return;
    // The first battle is not counted in these editions; it resets the encounter rate instead.
    if (field_.game.profile().dunlow()) {
      if (st.firstBattle)
        field_.encounters->resetRateModifiers();
      else
        countBattle(*field_.game.session, st);
    }
    reportBattleStart(field_.game, st, pending->request, pending->trainer());
  };
  made.onResultsReady = [this, weak](std::string_view result, Gen3BattleState& st) {
    if (weak.lock()) reportBattle(field_.game, st, result);
  };
  made.onDone = [this, weak](std::string_view result, Gen3BattleState&) {
    // A result that arrives after `reset` or `forget` no longer matches `pending_` and is dropped.
    if (const auto pending = weak.lock(); pending && pending == pending_) finish(pending, result);
  };
  return made;
}

// --- back to the field. A defeat loads another map on the way, so nothing below may hold on to the old one.

void BattleBridge::finish(const std::shared_ptr<PendingBattle>& pending, std::string_view word) {
  Game& game = field_.game;
  const BattleRequest& asked = pending->request;
  // An empty word counts as "win". The copy keeps the text valid for the steps below, whatever
  // happens to the view's owner.
  const std::string result(word.empty() ? "win" : word);
  // Cleared and unlocked first, so `done` at the end can start another battle. `pending` is a
  // reference, so the caller must hold a pointer of its own, as `onDone` does.
  pending_ = nullptr;
  field_.unlock(LOCK);
  if (game.messageBox) game.messageBox->closeStay();  // a question may still be open
  auto resumeField = [&] {
    if (game.audio) game.audio->restoreMapSong();
    if (!asked.headless && asked.fade) fadeFieldIn(game);
  };
  if (pending->held && !pending->held->tryFinish())
    return resumeField();  // the session or the map has changed meanwhile: the result no longer counts

  // Holding the state here keeps it alive through the steps below. It can be null, and the later
  // uses allow for that.
  const Ref<Gen3BattleState> st(game.battle->state());
  game.session->battleOutcome = outcomeCode(result);
  // With a lent party the session's own creatures did not fight, so neither the write-back nor the
  // defeat applies to them. A lost lesson has no consequences either.
  const bool own = !asked.link || !asked["linkParty"].isTable();
  if (own) writeBack(game, pending->party);
  if (own && isDefeat(game, result) && !asked["lesson"].truthy()) afterDefeat(field_, asked);
  if (st && game.profile().dunmere()) reportBattle(game, *st, result);
  if (pending->fact("roamer").truthy()) {
    // The roamer's state is taken from the battler that fought; without a battle state the foe
    // from the request stands in.
    const Gen3Battler* foe = st ? st->at(1) : nullptr;
    game.small.roamer->onBattleEnd(*game.session, foe ? Value(foe->dez) : pending->foe, result, st ? Value(st->endReason) : Value(),
                                   foe ? Value(Ref<Gen3Battler>(const_cast<Gen3Battler*>(foe))) : Value());
  }
  // The cry timer starts over with its long first delay, 1200 steps or more, for the species
  // already chosen.
  field_.ambientCry->resetTask();
  if (game.runtime.wants(events::Event::BattleEnded))
    game.runtime.emit(events::Event::BattleEnded, table({{"battle", st ? Value(st) : Value()}, {"result", result}}));

  // This must come before `resumeField`, which restores the map's song.
  if (game.audio && (asked["firstBattleKind"].truthy() || asked["firstBattle"].truthy())) game.audio->clearSavedSong();
  resumeField();
  field_.effects->resetSurfBob();
  if (game.space)
    if (auto back = guard([&] { game.space->returnToField(); }); !back) Logger::warn("[game3/battle] back on the field: %s", back.error());
  // Called last, when the lock is free and party, outcome and music are settled, because the
  // callback may go on to anything, even the next battle.
  if (asked.done) asked.done(result);
}

bool BattleBridge::finishPending(std::string_view result) {
  // During the transition a battle is pending but not yet active, so the answer is false and
  // nothing is aborted.
  if (!pending_ || !field_.game.battle->isActive()) return false;
  field_.game.battle->abort(result);
  return true;
}

void BattleBridge::forget(const HeldBattle& held) {
  // Only the battle that belongs to this `held` is dropped; any other pending battle goes on. The
  // caller's `done` is not called.
  if (!pending_ || pending_->held.get() != &held) return;
  if (field_.running() && !pending_->request.headless && field_.game.audio) field_.game.audio->restoreMapSong();
  pending_ = nullptr;
  field_.unlock(LOCK);
  transition.abort();
}

void BattleBridge::reset() {
  // The local copy keeps the held battle alive during its own reset, even if `held_` changes
  // meanwhile.
  if (const auto held = held_) held->reset();
  // The pending battle is dropped without a result: `done` is not called, and callbacks that still
  // hold it weakly find nothing.
  pending_ = nullptr;
  field_.unlock(LOCK);
  transition.abort();
}

}  // namespace gen3
