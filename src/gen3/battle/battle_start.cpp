// The start of a battle: parties, trainers, kind, ground and music. Random numbers are drawn in the cartridge's order: the foes one after
// the other, then their held items, then those of the AI.
#include "gen3/audio/audio.hpp"
#include "gen3/battle/ai.hpp"
#include "gen3/battle/battle_run.hpp"
#include "gen3/battle/catch_tutorial.hpp"
#include "gen3/battle/foe_builder.hpp"
#include "gen3/battle/kinds.hpp"
#include "gen3/battle/mod_battle.hpp"
#include "gen3/battle/positions.hpp"
#include "gen3/battle/safari_rules.hpp"
#include "gen3/battle/terrain.hpp"
#include "gen3/creatures/dex.hpp"
#include "gen3/creatures/trainers.hpp"
#include "gen3/items/bag.hpp"
#include "gen3/session/field_port.hpp"

namespace gen3 {

// A fact that is present wins even when it is false; only an absent one falls through to the foe's
// record.
static Value factOf(const BattleStartOptions& options, std::string_view name) {  // from the start's facts, else from the foe's record
  const Value own = options.facts[name];
  return own.isNone() ? options.foe[name] : own;
}
static std::optional<int> number(const Value& value) { return value.isNumber() ? std::optional(value.whole()) : std::nullopt; }
static std::string textOr(const Value& value, const std::string& otherwise) {
  return value.isText() ? std::string(value.text()) : otherwise;
}

// --- the parties

Result<Ref<Table>> BattleRun::makeFoeParty(const BattleStartOptions& options) {
  // The party comes from the first source that applies: the peer's list in a link battle, a ready
  // party in the facts, or records built one by one. Only the last way passes game.rng on.
  const Value& foe = options.foe;
  auto party = list();
  if (st->link) {
    if (const Table* sent = foe["party"].table())
      for (int slot = 1; slot <= int(sent->length()); ++slot) {
        auto peer = makePeer(sent->get(slot), env.creatures);
        if (!peer) return fail(peer.error());
        party->append(*peer);
      }
    if (!party->length()) return fail("the peer sent no party");
    return party;
  }
  // The given table itself becomes the party, without a copy, so what the battle changes in it
  // shows in the caller's table too.
  if (const Table* given = options.facts["foeParty"].table(); given && given->length()) return Ref<Table>(const_cast<Table*>(given));

  // Wild creatures and the trainers of these facilities are built from their records as they
  // stand, without the profile's policy.
  const bool own = !st->wild && !factOf(options, "battleTower").truthy() && !factOf(options, "eReader").truthy() &&
                   !factOf(options, "secretBase").truthy();
  const TrainerPartyPolicy* policy = own ? env.profile.trainerParty : nullptr;
  auto add = [&](const Value& record) -> Result<> {
    const bool prepared = policy && record["nativeNpcTrainer"].truthy() && record.table();
    auto made = makeFoe(prepared ? Value(policy->prepareDez(game, *record.table())) : record, env, game.rng);
    if (!made) return fail(made.error());
    party->append(*made);
    return {};
  };
  // A trainer's record also has the species and level of its first creature: that is not another one.
  if (const Table* members = foe["party"].table(); members && members->length()) {
    for (int slot = 1; slot <= int(members->length()); ++slot)
      if (auto added = add(members->get(slot)); !added) return fail(added.error());
  } else if (auto added = add(foe); !added) {
    return fail(added.error());
  }
  return party;
}

// Order matters: makeFoeParty reads the wild and link flags, setUpBattle needs the finished party,
// and applyBattleFacts needs the battlers that setUpBattle puts in place. A failure on the way
// leaves the state half filled.
Result<> BattleRun::prepare(const BattleStartOptions& options) {
  const Value& facts = options.facts;
  st->env = &env;
  st->rng = options.rng ? options.rng : &env.local;
  st->session = game.session;
  // Only the battle's own view of the session is replaced; game.session stays as it was.
  if (auto* watched = options.link ? options.facts["session"].as<Gen3Session>() : nullptr) st->session = watched;
  st->wild = options.wild;
  st->link = options.link || options.foe["link"].truthy();
  env.local.armed = st->link;
  env.local.tripped.clear();

  auto foes = makeFoeParty(options);
  if (!foes) return fail(foes.error());
  // Slots count from 1. An empty party is caught here, before anything below reads its first
  // creature.
  const Ref<Creature> first = Creature::at(**foes, 1, &env.creatures);
  if (!first) return fail("there is nobody to fight");
  const bool placed =
      factOf(options, "legendary").truthy() || facts["recordedLink"].truthy() || facts["pyramid"].truthy() || facts["pike"].truthy();
  // A result of 0 or none leaves the item the creature already holds.
  if (st->wild && !placed && game.field && env.profile.rules->family == "dunmere")
    if (const int held = game.field->wildHeldItem(first->species, facts["rotatingCave"].truthy()).value_or(0)) first->heldItem = held;
  if (options.onPartyCreated) options.onPartyCreated();
  env.moves.load(env.creatures);
  mod_battle::applyModTypes(env);

  // A wild battle is single even when a double one was asked for, and a multi battle needs the
  // link, the double and the layout table together.
  const bool isDouble = options.isDouble && !options.wild, multi = isDouble && st->link && facts["multi"].isTable();
  BattleSetup setup{.playerParty = options.playerParty,
                    .foeParty = *foes,
                    .wild = options.wild,
                    .isDouble = isDouble,
                    .playerIndex = number(facts["playerIndex"])};
  if (multi) {
    auto& owner = setup.partyOwner.emplace();
    // A slot without an owner falls to its side's number, 0 for the player and 1 for the enemy.
    // The mask keeps the others within four owners: 5 becomes 1.
    for (size_t side = 0; side < 2; ++side)
      for (int slot = 1; slot <= 6; ++slot)
        owner[side][size_t(slot)] = facts["multi"]["owners"][side ? "enemy" : "player"][slot].whole(int(side)) & 3;
  } else if (isDouble) {
    if (facts["twoOpponents"].truthy()) setup.foeHalf = number(facts["foeHalf"]);
    if (facts["partner"].truthy()) setup.playerHalf = number(facts["playerHalf"]);
  }
  if (setup.playerIndex && !Creature::at(*options.playerParty, *setup.playerIndex, &env.creatures)) setup.playerIndex.reset();
  setUpBattle(*st, setup);
  // From here on positions 0 and 1 are read without a check.
  if (!st->at(0) || !st->at(1)) return fail("empty party");
  stampSwitchIn(*st);

  if (auto named = applyBattleFacts(options); !named) return named;
  // The callback keeps a pointer to this run, so the adapter must not outlive it.
  adapter = std::make_unique<Adapter>(*st, [this](const std::string& text) { show.ui.push(text); });
  for (const Ref<Table>& party : {st->playerParty, st->foeParty})
    for (int slot = 1; slot <= int(party->length()); ++slot)
      if (const Ref<Creature> dez = Creature::at(*party, slot, &env.creatures)) Experience::syncExpToLevel(env.creatures, *dez);
  return {};
}

// --- the kind of battle, and its trainers

Result<> BattleRun::applyBattleFacts(const BattleStartOptions& options) {
  // The flags come first because later steps branch on them: applyTrainerFacts on the tower flags,
  // the call of prepareSafari on the safari flag, and aiFlags on several. aiFlags comes late, as
  // it also needs the trainer ids and the battle kinds.
  const Value& facts = options.facts;
  const std::pair<Flag*, const char*> flags[] = {{&st->safari, "safari"},           {&st->roamer, "roamer"},
                                                 {&st->legendary, "legendary"},     {&st->wildScripted, "wildScripted"},
                                                 {&st->firstBattle, "firstBattle"}, {&st->oldManTutorial, "oldManTutorial"},
                                                 {&st->kivdude, "kivdude"},         {&st->trainerTower, "trainerTower"},
                                                 {&st->eReader, "eReader"},         {&st->battleTower, "battleTower"},
                                                 {&st->secretBase, "secretBase"},   {&st->pyramid, "pyramid"},
                                                 {&st->earlyRival, "earlyRival"}};
  for (const auto& [flag, name] : flags) *flag = factOf(options, name).truthy();
  st->rivalHealAfter = facts["rivalFlags"].whole() & 1;
  if (st->link) {
    st->spectate = facts["spectate"].truthy();
    st->linkFlags = facts["linkFlags"].whole();
    // Without the fact this side is the master; only an explicit false makes it otherwise.
    st->linkMaster = !(facts["linkMaster"] == false);
    st->unionRoom = facts["unionRoom"].truthy();
    st->towerLinkMulti = facts["towerLinkMulti"].truthy();
    st->hostRules = textOr(facts["hostRules"], "");
    st->peerName = textOr(facts["peerName"], textOr(options.foe["name"], ""));
  }
  if (st->multi) {
    const Value layout = facts["multi"];
    st->linkOwn = layout["own"].whole() & 3;
    for (size_t position = 0; position < 4; ++position) {
      // These lists count positions from 0, whereas the owners in prepare and the order below
      // count from 1.
      const int at = int(position);
      st->linkNames[position] = textOr(layout["names"][at], "");
      st->linkGenders[position] = layout["genders"][at].whole();
      // A position without an entry maps to itself.
      st->linkSeatOf[position] = layout["seatOf"][at].whole(at) & 3;
      st->linkLocalOf[position] = layout["localOf"][at].whole(at) & 3;
    }
    // Stops at the first gap, so the order may be shorter than four. If it is empty, the battle
    // texts take the position directly across as the opponent.
    for (int place = 1; place <= 4 && layout["order"][place].isNumber(); ++place)
      st->linkOrder.push_back(layout["order"][place].whole() & 3);
  }

  const Gen3Session* session = st->session.get();
  // The session's name goes before the one in the facts; for the rival it is the other way round.
  st->playerName = session && !session->name.empty() ? session->name : textOr(facts["playerName"], "");
  st->playerGender = facts["playerGender"].whole();
  st->rivalName = textOr(facts["rivalName"], session ? session->rivalName : std::string());
  st->terrain = Terrain::ground(game, facts);
  st->ghostBattle = isGhostBattle(options);
  st->ghostUnveiled = st->ghostBattle && factOf(options, "ghostUnveiled").truthy();
  Creature& foe = *st->at(1)->dez;
  if (st->ghostBattle) foe.nickname = lineOf(*st, "gText_Ghost");
  if (st->wild && session) {
    // Wild foes carry the player's own ids. Only the low 16 bits go into otId: 70000 gives 4464.
    foe.otId = uint32_t(session->trainerId & 0xFFFF);
    foe.otSecretId = Kivvet::playerSecretId(*session);
  }

  for (int position = 0; position < 4; ++position)
    if (const Value sent = facts["enigmaBerries"][position]; sent.isTable()) st->enigmaBerries[size_t(position)] = sent.table();

  if (auto named = applyTrainerFacts(options); !named) return named;
  if (st->safari) prepareSafari();
  st->facility = options.facility;
  // The exchange runs before the condition is tested, so a waiting facility is cleared here
  // whether it is used or not, and can't slip into a later battle.
  if (const auto waiting = std::exchange(battle.nextFacility, nullptr); !st->facility && facts["frontier"].truthy()) st->facility = waiting;
  if (auto named = setBattleKinds(*st, facts); !named) return named;
  if (isCatchTutorial(*st)) st->backPicOverride = catch_tutorial::BACK_PIC;
  show.backdrop.terrain = Terrain::backdrop(game, *st, *st->terrain, facts["mapBattleScene"].whole());
  if (st->facility) st->facility->start(*st);
  st->aiFlags = aiFlags(options);

  if (!st->link) {
    st->overworldWeather = textOr(facts["overworldWeather"], "");
    if (st->overworldWeather.empty() && game.field) {
      const int weather = game.field->weather();
      st->overworldWeather = weather == 3 || weather == 5 || weather == 13 ? "RAIN" : weather == 8 ? "SAND" : weather == 12 ? "SUN" : "";
    }
  }
  return {};
}

// In the first family's ghost tower wild creatures can't be identified without the scope.
bool BattleRun::isGhostBattle(const BattleStartOptions& options) const {
  constexpr int SCOPE = 359, FLOORS = 7;
  // An explicit flag settles the matter, whether true or false; only without one does the map
  // decide.
  if (const Value given = factOf(options, "ghost"); given.isFlag()) return given.truthy();
  if (!st->wild || !env.profile.rules->ghost || !game.session) return false;
  const Value map = options.facts["mapId"];
  const std::string_view here = map.isNone() ? std::string_view(game.map.current) : map.text();
  for (int floor = 1; floor <= FLOORS; ++floor) {
    // The matching floor gives the answer: a ghost unless the scope is in the bag. Floor 3 looks
    // up "BK_GHOST_TOWER_3F".
    if (here == game.catalog.resolve("BK_GHOST_TOWER_" + std::to_string(floor) + "F")) return !isInBag(SCOPE);
  }
  return false;
}

// False for trainers of towers and the like: their numbers belong to other trainers in the table.
static bool isInTrainerTable(const Gen3BattleState& st) { return !st.wild && !st.trainerTower && !st.eReader && !st.secretBase; }

// In the trainer tower the class follows from the facility class, which tells how a trainer looks there.
Result<int> BattleRun::towerTrainerClass(const Value& looks) const {
  const Ref<Table> pack = game.cache.loadDataTable(game.cache.paths.CACHE_ROOT + "/trainers/trainer_tower.tdat");
  const Value classes = pack ? pack->get("facilityClassTrainerClass") : Value();
  if (!classes.isTable()) return fail("trainer_tower.tdat has no facilityClassTrainerClass");
  if (!classes.table()->get(looks).isNumber()) return fail("no trainer class for facility class " + toText(looks));
  return classes.table()->get(looks).whole();
}

// Built in layers: the trainer table and the facts first, then a frontier trainer or the tower
// class, then the peer's name. Later layers overwrite earlier ones, so their order decides. Wild
// battles return at once with none of this set.
Result<> BattleRun::applyTrainerFacts(const BattleStartOptions& options) {
  if (st->wild) return {};
  const Value& facts = options.facts;
  st->trainerId = number(factOf(options, "trainerId"));
  const auto row =
      st->trainerId && game.trainers && isInTrainerTable(*st) ? game.trainers->info(*st->trainerId, st->rivalName) : std::nullopt;
  // For texts the trainer table goes before the facts, and an empty table entry counts as missing.
  auto text = [&](const char* name, const std::string& known) { return known.empty() ? textOr(factOf(options, name), "") : known; };
  st->trainerClass = row ? row->trainerClass : number(factOf(options, "trainerClass"));
  st->trainerClassName = text("trainerClassName", row ? row->className : "");
  st->trainerName = text("trainerName", row ? row->name : "");
  st->trainerPicId = number(facts["trainerPicId"]);
  // For the picture it is the reverse: the facts first, then the table, then the foe's record.
  if (!st->trainerPicId) st->trainerPicId = row ? row->pic : number(options.foe["trainerPicId"]);
  st->trainerPartySize = row ? row->partySize : int(st->foeParty->length());
  st->defeatText = textOr(facts["defeatText"], "");
  st->victoryText = textOr(facts["victoryText"], "");

  // Battle facilities bring their own trainers.
  auto guest = [](const Value& record) {
    auto who = make<BattleTrainer>();
    who->trainerId = number(record["trainerId"]);
    who->trainerClass = number(record["class"]);
    who->pic = number(record["pic"]);
    who->playerPic = number(record["playerPic"]);
    who->className = textOr(record["className"], "");
    who->name = textOr(record["name"], "");
    return who;
  };
  auto ofTable = [&](int id) -> Ref<BattleTrainer> {
    // Looks the id up without asking isInTrainerTable, and gives null when the table doesn't know
    // it.
    const auto info = game.trainers ? game.trainers->info(id, st->rivalName) : std::nullopt;
    if (!info) return nullptr;
    auto who = make<BattleTrainer>();
    who->trainerId = id;
    who->trainerClass = info->trainerClass;
    who->pic = info->pic;
    who->className = info->className;
    who->name = info->name;
    who->defeatText = textOr(info->dialogs["defeat"], "");
    return who;
  };
  if (const Value own = facts["frontierTrainer"]; own.isTable()) {
    const auto who = guest(own);
    st->frontierTrainer = true;
    // The class is replaced even by a missing one, but the name only by one that isn't empty, and
    // the picture only where the facts named none.
    st->trainerClass = who->trainerClass;
    st->trainerClassName = who->className;
    if (!who->name.empty()) st->trainerName = who->name;
    if (!facts["trainerPicId"].isNumber() && who->pic) st->trainerPicId = who->pic;
  } else if (st->trainerTower || st->eReader) {
    const Result<int> ofTower = towerTrainerClass(options.foe["trainerClass"]);
    if (!ofTower) return fail(ofTower.error());
    st->trainerClass = *ofTower;
  }
  // The peer appears by name alone, without a class. The union room is left out here; its texts
  // read peerName directly.
  if (st->link && !st->unionRoom && !st->towerLinkMulti && !st->peerName.empty()) {
    st->trainerClass.reset();
    st->trainerClassName.clear();
    st->trainerName = st->peerName;
  }

  st->trainerIdB = number(facts["trainerIdB"]);
  // An id goes before a facility's record, which is then not looked at.
  if (facts["twoOpponents"].truthy() && st->trainerIdB)
    st->trainerB = ofTable(*st->trainerIdB);
  else if ((facts["twoOpponents"].truthy() || st->towerLinkMulti) && facts["frontierTrainerB"].isTable())
    st->trainerB = guest(facts["frontierTrainerB"]);
  if (st->trainerB) {
    st->trainerB->defeatText = textOr(facts["defeatTextB"], st->trainerB->defeatText);
    st->trainerB->victoryText = textOr(facts["victoryTextB"], "");
  }
  // With a playerHalf there is a partner in each case, if need be an empty one, so its back
  // picture can be set without a check.
  if (st->playerHalf) {
    st->partner = facts["frontierPartner"].isTable() ? guest(facts["frontierPartner"]) : ofTable(facts["partnerTrainerId"].whole());
    if (!st->partner) st->partner = make<BattleTrainer>();
    st->partner->backPic = number(facts["partnerBackPic"]);
  }

  // A table in the facts replaces the trainer's items as a whole; the two aren't mixed. Places 1
  // to 4 go to indexes 0 to 3.
  const Value items = facts["trainerItems"].isTable() ? facts["trainerItems"] : row ? row->items : Value();
  for (int place = 1; place <= 4; ++place) st->trainerItems[size_t(place - 1)] = items[place].whole();
  const Value habit = facts["aiClass"].isText() ? facts["aiClass"] : row ? row->aiClass : Value();
  if (habit.isText()) st->aiClass = habit.text();
  const Value mods = facts["aiMods"].isTable() ? facts["aiMods"] : row ? row->aiMods : Value();
  if (mods.isTable()) st->aiMods = mods.table();
  return {};
}

void BattleRun::prepareSafari() {
  zeroBattler(*st->at(0));
  const Value kind = env.creatures.speciesMeta(st->at(1)->species);
  const int catchRate = kind["catchRate"].whole();
  const auto& second = game.profile().battle.safari;
  // The ball count in the fresh state is only a starting value: one carried in the session
  // replaces it below, with negative numbers raised to 0.
  st->safariState = second ? SafariRules::newStateDunmere(catchRate, second->balls, second->escapeFactor)
                           : SafariRules::newState(catchRate, kind["safariZoneFleeRate"].whole());
  if (game.session && game.session->safari)
    if (const Value carried = game.session->safari->get("balls"); carried.isNumber())
      st->safariState->set("balls", std::max(0, carried.whole()));
}

// The first rule that matches decides, so a safari battle with a roamer gets only the safari flag.
// Flags given in the facts go before all of them.
uint32_t BattleRun::aiFlags(const BattleStartOptions& options) const {
  constexpr uint32_t BAD_MOVE = 1, LEGENDARY = 7, ROAMING = 1u << 29, SAFARI = 1u << 30, FIRST_BATTLE = 1u << 31;
  // Goes through a 64-bit integer because the top flag, 2147483648, doesn't fit in an int.
  if (const Value given = options.facts["aiFlags"]; given.isNumber()) return uint32_t(int64_t(given.number()));
  const bool second = env.profile.rules->aiVariant == "dunmere";
  if (st->safari) return SAFARI;
  if (st->roamer) return ROAMING;
  if (second && hasKind(*st, "firstBattle")) return FIRST_BATTLE;
  if (!second && st->legendary) return LEGENDARY;
  if (!second && st->wildScripted) return BAD_MOVE;
  auto ofTable = [&](std::optional<int> id) -> std::optional<uint32_t> {
    const auto row = id && game.trainers && isInTrainerTable(*st) ? game.trainers->info(*id) : std::nullopt;
    return row ? std::optional(uint32_t(row->aiFlags)) : std::nullopt;
  };
  const auto own = ofTable(st->trainerId);
  // Both trainers' flags are joined: 1 and 4 give 5. A trainer unknown to the table adds nothing.
  if (second && hasKind(*st, "twoOpponents") && st->trainerIdB) return own.value_or(0) | ofTable(st->trainerIdB).value_or(0);
  // Without a table row only a trainer battle outside the "dunmere" variant gets BAD_MOVE; the
  // rest get 0.
  return own ? *own : second || st->wild ? 0 : BAD_MOVE;
}

// --- the opening

void BattleRun::markFoesSeen() const {
  const bool hidden = st->ghostBattle && !st->ghostUnveiled;
  if (!game.session || !game.session->dex || !game.dex || st->link || st->oldManTutorial || st->kivdude || hidden) return;
  for (int position : {1, 3})
    if (st->isPresent(position)) {
      const Creature& dez = *st->at(position)->dez;
      game.dex->handleSetKivdexFlag(game.session->dex.get(), dez.species, false, dez.personality);
    }
}

void BattleRun::playMusic(const BattleStartOptions& options) const {
  constexpr int WILD = 298;
  if (headless || !game.audio) return;
  Audio& audio = *game.audio;
  // A song number of 0 counts as none given. Without a trainer table a trainer battle then starts
  // no new song.
  int song = options.song.value_or(0);
  if (!song && st->wild) {
    song = audio.legendaryBattleSong(st->at(1)->species, st->legendary).value_or(audio.role("battleWild").value_or(WILD));
  } else if (!song && game.trainers) {
    const Trainers::Music music = game.trainers->getBattleMusicRole(st->trainerId.value_or(0));
    song = audio.role(music.role).value_or(music.fallback);
  }
  if (song) audio.playSong(song);
}

// Needs a successful prepare before it, which creates the adapter bound here. The sequences are
// reset before the intro begins, and onStarted comes last, when the opening is already under way.
void BattleRun::open(const BattleStartOptions& options) {
  headless = options.headless;
  // A headless battle plays itself unless the facts say false outright; otherwise the option
  // decides. A spectator's battle is never automatic.
  automatic = !st->spectate && (headless ? !(options.facts["autoFight"] == false) : options.autoFight);
  fadesOut_ = options.fade && !headless;
  onDone_ = options.onDone;
  onResultsReady_ = options.onResultsReady;
  active = true;
  phase = BattlePhase::Intro;

  show.ui.reset(headless);
  show.ui.bind(adapter.get());
  show.anim.reset(headless, st->isDouble);
  if (st->kivdude) lesson_ = std::make_unique<KivdudeBattle>(game, *adapter, show.ui, options.facts["kivdudeScriptNum"].whole());
  for (Sequence* sequence :
       std::initializer_list<Sequence*>{&show.events, &show.catching, &show.exp, &show.evolution, &show.intro, &show.switches})
    sequence->reset();
  show.anim.syncDisplayFromState(*st);
  markFoesSeen();
  aiBattleStart(*st);
  playMusic(options);
  // If the intro doesn't begin, the opening lines are pushed to the interface as plain text
  // instead.
  if (!show.intro.begin(*st))
    for (const std::string& line : openingLines(game, *st)) show.ui.push(line);
  if (options.onStarted) options.onStarted(*st);
}

bool BattleRun::startEffects() {
  // The exchange lets the effects run once: a later call returns false at once.
  if (std::exchange(startEffectsDone_, true)) return false;
  const auto events = captureEvents(*adapter, [&] { battleStartEffects(*adapter, st->overworldWeather); });
  // Without events the phase stays as it is, and false tells the caller that there is nothing to
  // wait for.
  if (events.empty()) return false;
  phase = BattlePhase::StartEffects;
  show.events.beginEvents(events, timedLineHandler());
  return true;
}

}  // namespace gen3
