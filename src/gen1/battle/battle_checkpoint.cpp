/*
 * Freezes a battle into plain data and builds it up again. The inspection allows this only at a
 * quiet player menu, so no queued action or half-shown change has to be saved. Capturing relies on
 * that inspection having passed: it uses the save and both battlers without testing them.
 * Validation checks a stored record against the current game data, and restoring relies on it in
 * turn. Capture and restore share the field lists, and store links between objects as 1-based
 * places in lists, since plain data cannot hold pointers.
 */
#include "gen1/battle/battle_checkpoint.hpp"

#include <cmath>

#include "base/save_serializer.hpp"
#include "gen1/battle/battle_fx.hpp"
#include "gen1/battle/battle_rules.hpp"
#include "gen1/battle/battle_setup.hpp"
#include "gen1/battle/timing.hpp"

namespace gen1 {

using Refusal = save::Refusal;

// --- whether a checkpoint can be taken

std::optional<Refusal> BattleSafety::inspect(const Game& game, const BattleState& b, const ScriptWork& scripts) {
  auto busy = [](const char* message) { return Refusal{"battle_phase_busy", message}; };
  // The save is tested before its version is read; without a save there is nothing to tie the
  // checkpoint to.
  if (!game.save || !game.save->get("version").isText())
    return Refusal{"not_in_playthrough", "A checkpoint requires an identified active playthrough."};
  if (b.kind == "link") return Refusal{"link_battle_unsupported", "Network battles cannot be checkpointed."};
  if (b.safari || b.ghost.value_or(false) || b.scopeReveal.value_or(false) || b.demo.value_or(false) || b.noCatch.value_or(false))
    return Refusal{"battle_variant_unsupported", "This battle variant does not have a checkpoint contract."};
  if (b.kind != "wild" && b.kind != "trainer")
    return Refusal{"battle_variant_unsupported", "This battle kind does not have a checkpoint contract."};
  // The origin tells how the battle began and so what must happen when it ends. It has to fit the
  // battle kind: a wild battle needs "wild_encounter" or "script_battle".
  Value origin = b.checkpointOrigin["kind"];
  bool scripted = origin == "script_battle";
  if (!scripted && !(origin == (b.kind == "wild" ? "wild_encounter" : "trainer_encounter")))
    return Refusal{"battle_origin_unsupported", "The battle completion path cannot be reconstructed safely."};
  // A scripted battle needs its own script waiting on it, or a continuation kept from an earlier
  // restore or capture. For other battles a running script is a refusal. A pending script is
  // refused in both cases.
  bool expected = scripted ? scripts.ofThisBattle || b.checkpointScriptContinuation.truthy() : !scripts.running;
  if (!expected || scripts.pending) return Refusal{"script_busy", "A suspended or queued script cannot be checkpointed."};

  // Closures in the queue cannot be written as data, so the queue has to be empty.
  if (b.phase != BattlePhase::Menu || !b.queue.empty()) return busy("Wait for the player command menu before creating a checkpoint.");
  // A battler sliding in or changing size is between two states; a scale of 1 means that it stands
  // normally.
  bool comesOrGoes = b.fx->introSlide > 0 || (b.player && b.fx->entryScale(*b.player) != 1) || (b.enemy && b.fx->entryScale(*b.enemy) != 1);
  if (b.current || b.afterQueue != AfterQueue::Nothing || b.nextInsert || b.pendingHit || b.waitingUI || b.waitingSound ||
      b.waitFrames > 0 || b.draining || b.animPlaying || comesOrGoes || b.ghostReveal || b.mimicCtx || !b.mimicMoves.empty() || b.result)
    return busy("Wait for the current battle action to finish.");
  // A fainted creature or a locked-in move leaves the player without a free choice at the menu, so
  // the restored menu would not match.
  if (!b.player || !b.enemy || b.player->dez->hp <= 0 || menuLockedAction(*b.player))
    return busy("Wait for a supported player decision before creating a checkpoint.");
  // Shown HP and status must have caught up with the real ones. rebuildBattler sets the shown
  // values from the creature, so a bar still in motion would be lost.
  for (const Gen1Battler* battler : {b.player.get(), b.enemy.get()})
    if (battler->shownHP != battler->dez->hp || battler->shownStatus != battler->dez->status || battler->drainFloor || battler->drainHold ||
        battler->faintQueued.value_or(false))
      return busy("Wait for battle status and HP presentation to settle.");
  return {};
}

// --- capturing

namespace {

// Read by name in capture and written by name in restore. A field missing here keeps whatever the
// fresh battle gives it after a restore.
constexpr std::string_view BATTLE_FIELDS[] = {
    "oppClass",      "partyIndex", "enemyIndex",    "turnCount",      "menuIndex",          "moveIndex",
    "moveSwapIndex", "aiUses",     "runAttempts",   "payDay",         "sideToxic",          "isGymLeader",
    "musicKind",     "lastBall",   "endBattleText", "endBattleSound", "endBattleSoundPage", "playerPartyIndices"};
// Battler fields that can be copied as values. Current stats, types and moves, and the links to
// single moves, are left out because they may share objects with the creature and need
// captureBattler's own handling.
constexpr std::string_view BATTLER_FIELDS[] = {"shownHP",
                                               "shownStatus",
                                               "stages",
                                               "sleepTurns",
                                               "confusedTurns",
                                               "disabledSlot",
                                               "disabledTurns",
                                               "toxicCounter",
                                               "substituteHP",
                                               "bideDamage",
                                               "bideTurns",
                                               "boundTurns",
                                               "chargeReady",
                                               "invulnerable",
                                               "mustRecharge",
                                               "thrashTurns",
                                               "thrashAnnounced",
                                               "focusEnergy",
                                               "leechSeeded",
                                               "lightScreen",
                                               "reflect",
                                               "mist",
                                               "xAccuracy",
                                               "lastMove",
                                               "flinched",
                                               "skipMove",
                                               "hazeStatReset",
                                               "badgeExtraBoosts",
                                               "statusPenaltyStacks",
                                               "statusPenaltyDivs",
                                               "critBaseSpeed",
                                               "rawStats",
                                               "trappingTurns",
                                               "trapMove",
                                               "trapDamage",
                                               "fainted",
                                               "aiLayer2"};
// The link is saved as a place in the current moves, because after a restore it must point at the
// very move object in that list and not at an equal copy.
struct Reference {  // a field that refers to one of the battler's own moves
  const char* slot;
  Ref<MoveSlot> Gen1Battler::*move;
};
constexpr Reference REFERENCES[] = {
    {"chargingSlot", &Gen1Battler::charging}, {"thrashMoveSlot", &Gen1Battler::thrashMove}, {"rageMoveSlot", &Gen1Battler::rageMove}};

// Turns records into plain tables; fails on anything that is not data.
Result<Value> plain(const Value& value) {
  // The trip through text also cuts all ties to live objects, so later turns cannot alter a
  // captured record. The value is wrapped in a table for the encoder and taken out again at the
  // end.
  auto text = SaveSerializer::encode(table({{"value", value}}));
  if (!text) return fail(text.error());
  auto copy = SaveSerializer::decode(*text);
  if (!copy) return fail(copy.error());
  return (*copy)->get("value");
}

// Looks for the same object, not an equal one, so two moves with the same contents are told apart.
// Places start at 1, which leaves 0 to mean that it is not in the list.
int placeOf(const Table& list, const Object* who) {
  for (int i = 1; i <= int(list.length()); ++i)
    if (list.get(i).object() == who) return i;
  return 0;
}

// None: the battler refers to a move that it does not have.
std::optional<Ref<Table>> captureBattler(const Gen1Battler& battler, int index) {
  // The three flags record whether the battler uses the creature's or species' own tables or
  // separate ones. Restoring must keep that sharing: with shared moves, a change made in battle
  // also reaches the creature.
  auto made = table({{"index", index},
                     {"curStatsFromDez", battler.curStats == battler.dez->stats},
                     {"curTypesFromDefinition", battler.curTypes == battler.def["types"]},
                     {"curMovesFromDez", battler.curMoves == battler.dez->moves},
                     {"curStats", battler.curStats},
                     {"curTypes", battler.curTypes},
                     {"curMoves", battler.curMoves}});
  for (std::string_view field : BATTLER_FIELDS) made->set(field, battler.get(field));
  for (const Reference& reference : REFERENCES) {
    const Ref<MoveSlot>& move = battler.*reference.move;
    // An unset link is left out of the record, and rebuildBattler reads the missing entry as null.
    if (!move) continue;
    int place = placeOf(*battler.curMoves, move.get());
    if (!place) return {};
    made->set(reference.slot, place);
  }
  return made;
}

Ref<Table> places(const Table& party, const std::vector<Ref<Creature>>& set) {
  std::vector<int> found;
  // Creatures that are not in the party are dropped. Sorting makes the record independent of the
  // order in the set: members 3 and 1 are stored as 1, 3.
  for (const Ref<Creature>& creature : set)
    if (int place = placeOf(party, creature.get())) found.push_back(place);
  std::sort(found.begin(), found.end());
  auto made = list();
  for (int place : found) made->append(place);
  return made;
}

Value rulesetsOf(const Game& game) {
  Value merged = game.dataset["rulesets"];
  return merged.isTable() ? merged : Value(Ruleset::builtIns());
}
// Finds the name under which the battle's rules are listed, by identity or by equal content. An
// empty answer means that no listed ruleset matches, and capture then refuses, as the id is all
// that is stored.
std::string rulesetId(const Game& game, const BattleState& b) {
  Value all = rulesetsOf(game);
  for (const auto& [id, record] : *all.table())
    if (record == Value(b.ruleset.record) || deepEqual(record, b.ruleset.record)) return std::string(id.text());
  return "";
}

}  // namespace

tl::expected<BattleCheckpoint::Captured, Refusal> BattleCheckpoint::capture(const Game& game, const BattleState& b) {
  auto refuse = [](const char* code, const std::string& message) { return tl::unexpected(Refusal{code, message}); };
  auto invalid = [&](const char* message) { return refuse("battle_state_invalid", message); };
  // The random state is returned beside the battle data, not inside it.
  std::string chance = b.rng.state();
  auto origin = plain(b.checkpointOrigin);
  if (!origin || !origin->isTable())
    return refuse("battle_origin_unsupported",
                  "The battle completion path is not data-only: " + (origin ? "it is absent" : origin.error()));

  auto sides = list();
  for (const Ref<BattleSide>& side : b.sides)
    sides->append(table({{"index", side->index}, {"screens", side->screens}, {"hazards", side->hazards}, {"tokens", side->tokens}}));
  // Converted apart from the rest so that bad extension data gets its own refusal code and the
  // encoder's error text. The last conversion below reports just a general message.
  auto extensions = plain(table({{"sides", sides}, {"field", table({{"weather", b.field->weather}, {"tokens", b.field->tokens}})}}));
  if (!extensions) return refuse("battle_extension_unsafe", "Battle extension state is not data-only: " + extensions.error());

  const Table& party = *game.save->get("party").table();
  // The battler is stored by its party place, since the creature itself belongs to the party in
  // the save.
  int place = placeOf(party, b.player->dez.get());
  if (!place) return invalid("The active player battler is not in the current party.");
  std::string rules = rulesetId(game, b);
  if (rules.empty()) return invalid("Battle ruleset identity is unavailable.");
  auto player = captureBattler(*b.player, place);
  if (!player) return invalid("Player move references are inconsistent.");
  auto copies = list();
  for (const BattleState::MimicRestore& copy : b.mimicRestores) {
    // A restore entry is only usable if its move is among the current moves of one of the two
    // active battlers; otherwise side and slot could not name it.
    int slot = placeOf(*copy.battler->curMoves, copy.move.get());
    if (!slot || (copy.battler != b.player && copy.battler != b.enemy)) return invalid("Mimic restore state is inconsistent.");
    copies->append(table({{"side", copy.battler->isPlayer ? "player" : "enemy"}, {"slot", slot}, {"id", copy.id}}));
  }
  bool trainer = b.kind == "trainer";
  // A wild enemy always gets place 1, because restore puts it in a list of one.
  auto enemy = captureBattler(*b.enemy, trainer ? b.enemyIndex : 1);
  if (!enemy) return invalid("Enemy move references are inconsistent.");

  auto section = table({{"kind", b.kind},
                        {"rulesetId", rules},
                        {"origin", *origin},
                        {"player", *player},
                        {"enemy", *enemy},
                        {"participants", places(party, b.participants)},
                        {"leveledUp", places(party, b.leveledUp)},
                        {"sides", (*extensions)["sides"]},
                        {"field", (*extensions)["field"]},
                        {"mimicRestores", copies}});
  // A trainer's whole party is stored, as the members on the bench matter later. A wild battle has
  // just the one creature.
  if (trainer)
    section->set("enemyParty", b.enemyParty);
  else
    section->set("enemyDez", b.enemy->dez);
  for (std::string_view field : BATTLE_FIELDS)
    if (trainer || field != "enemyIndex") section->set(field, b.get(field));
  section->set("lowHealthAlarmOn", b.fx->lowHealthAlarmOn);
  // These two are written only when set; restore reads a missing entry as false.
  if (b.fx->lowHealthAlarmDisabled) section->set("lowHealthAlarmDisabled", true);
  if (b.fx->victoryMusicPlayed) section->set("victoryMusicPlayed", true);
  // Makes the section plain data as a whole, so the returned record shares no table with the
  // running battle.
  auto data = plain(section);
  if (!data) return invalid("Battle state contains non-serializable runtime data.");
  return Captured{Ref<Table>(data->table()), chance};
}

// --- validation

namespace {

// Rejects fractions, and also NaN, which does not equal itself. The default upper limit keeps
// accepted values within the range of a 32-bit int for later conversion.
bool wholeIn(const Value& value, double low, double high = 1e9) {
  return value.isNumber() && std::floor(value.number()) == value.number() && value.number() >= low && value.number() <= high;
}

// Checks over one record, changing nothing. It keeps a reference to the game, so it must not
// outlive it. A missing party gives a size of 0, with which no party index can pass.
struct Validator {
  const Game& game;
  Value battle;
  int partySize;

  bool moves(const Value& value) const {
    const Table* list = value.table();
    if (!list || !list->plainList()) return false;
    // Each move needs a numeric PP and an id that the current data knows, so a record made with
    // content that is now absent fails here.
    for (int i = 1; i <= int(list->length()); ++i)
      if (!list->get(i)["pp"].isNumber() || !game.dataset["moves"][list->get(i)["id"].text()].isTable()) return false;
    return true;
  }
  bool creature(const Value& value) const {
    // HP only has to be a number, so fainted members of a trainer's party, with 0 HP, are
    // accepted.
    return value.isTable() && game.dataset["kivvet"][value["species"].text()].isTable() && wholeIn(value["level"], 1, 100) &&
           value["hp"].isNumber() && value["stats"].isTable() && moves(value["moves"]);
  }
  bool battler(const Value& value, int most) const {
    // The moves are checked first because the slot check below takes the length of that list
    // without testing it again.
    if (!wholeIn(value["index"], 1, most) || !moves(value["curMoves"]) || !value["curStats"].isTable() || !value["curTypes"].isTable())
      return false;
    if (const Table* stages = value["stages"].table())
      for (const auto& [stat, stage] : *stages)
        if (!wholeIn(stage, -6, 6)) return false;
    // A link may be absent, but if given it must be a place in the battler's current moves: with
    // four moves, 1 to 4.
    for (const Reference& reference : REFERENCES)
      if (Value slot = value[reference.slot]; !slot.isNone() && !wholeIn(slot, 1, double(value["curMoves"].table()->length())))
        return false;
    // Absent stages are fine, as rebuildBattler then supplies an empty table.
    return value["stages"].isNone() || value["stages"].isTable();
  }
  bool indexSet(const Value& value) const {
    const Table* list = value.table();
    // Equal length and size mean that the table has no keys beside the list itself.
    if (!list || list->length() != list->size()) return false;
    std::set<int> seen;
    // Order does not matter, but a repeated place fails because the insert reports it as already
    // seen. An empty list passes; where one is not allowed, the caller tests for that.
    for (int i = 1; i <= int(list->length()); ++i)
      if (!wholeIn(list->get(i), 1, partySize) || !seen.insert(list->get(i).whole()).second) return false;
    return true;
  }
  bool contains(const Value& list, const Value& item) const {
    // Uses the list without a test, so callers have to run indexSet on it first.
    for (int i = 1; i <= int(list.table()->length()); ++i)
      if (list[i] == item) return true;
    return false;
  }
  bool sameTrainer(const Value& origin) const {
    // A battle without a party index counts as 1, the same default that restore uses. The origin
    // must state its index.
    return origin["trainerClass"] == battle["oppClass"] && origin["partyIndex"] == battle["partyIndex"].whole(1);
  }
  bool scriptOrigin(const Value& origin) const {
    // The script position must lead to the row that started this battle: with pc 4 and command
    // "static_battle", the first entry of row 4 has to be "static_battle". Otherwise the script
    // could not be taken up again at the right point.
    Value row = origin["script"].isTable() && wholeIn(origin["pc"], 1) ? origin["script"][origin["pc"].whole()] : Value(),
          command = origin["command"];
    if (!row.isTable() || !command.isText() || !(row[1] == command) || !(origin["battleKind"] == battle["kind"])) return false;
    if (!(command == "start_battle") && !(command == "static_battle") && !(command == "rival_battle")) return false;
    if (!origin["npcId"].isNone() && !origin["npcId"].isText()) return false;
    if (battle["kind"] == "trainer") return sameTrainer(origin);
    Value wildOne = battle["enemyDez"];
    // The stored creature must be the one that the command called for, in both species and level.
    return wildOne.isTable() && origin["wildSpecies"] == wildOne["species"] && origin["wildLevel"] == wildOne["level"];
  }

  std::optional<Refusal> originFault(const Value& record, FunctionRef<bool(const Value&)> scriptRuns) const {
    auto unsupported = [](const char* message) { return Refusal{"battle_origin_unsupported", message}; };
    Value origin = battle["origin"], kind = battle["kind"];
    const char* usual = kind == "wild" ? "wild_encounter" : "trainer_encounter";
    bool scripted = origin["kind"] == "script_battle";
    // The map has to match the one in the overworld part of the same record, so the battle ends
    // where it began.
    if ((!(kind == "wild") && !(kind == "trainer")) || (!scripted && !(origin["kind"] == usual)) ||
        !(origin["map"] == record["runtime"]["overworld"]["map"]))
      return unsupported("Battle continuation data is unsupported or inconsistent.");
    if (!rulesetsOf(game)[battle["rulesetId"].text()].isTable()) return Refusal{"invalid_content", "Battle ruleset is unavailable."};
    if (scripted && !scriptOrigin(origin)) return unsupported("Script battle continuation data is incomplete or inconsistent.");
    // Asked only after the origin's shape has passed, so the callback receives a script table that
    // contains the battle command.
    if (scripted && !scriptRuns(origin["script"])) return unsupported("Script battle continuation commands are unavailable.");
    // Outside a script the trainer is found by its NPC id, so here the id is required, while
    // scriptOrigin lets it be absent.
    if (!scripted && kind == "trainer" && (!origin["npcId"].isText() || !sameTrainer(origin)))
      return unsupported("Trainer continuation data is incomplete or inconsistent.");
    return {};
  }

  std::optional<Refusal> opponentFault() const {
    auto content = [](const char* message) { return Refusal{"invalid_content", message}; };
    if (battle["kind"] == "wild") {
      if (!creature(battle["enemyDez"]) || !battler(battle["enemy"], 1)) return content("Wild opponent state is invalid.");
      return {};
    }
    const Table* party = battle["enemyParty"].table();
    // A missing or empty party gives size 0 and is refused. Both the battle's enemy index and the
    // enemy battler's own index must lie within the party.
    int size = party ? int(party->length()) : 0;
    if (!game.dataset["trainers"][battle["oppClass"].text()].isTable() || !wholeIn(battle["partyIndex"], 1) || size == 0 ||
        !wholeIn(battle["enemyIndex"], 1, size) || !battler(battle["enemy"], size))
      return content("Trainer battle identity or roster is invalid.");
    for (int i = 1; i <= size; ++i)
      if (!creature(party->get(i))) return content("Trainer opponent state is invalid.");
    return {};
  }
};

}  // namespace

// Returns the first fault, or nothing if the record passes. The order matters, since later checks
// use tables that earlier ones have shown to exist.
std::optional<Refusal> BattleCheckpoint::validate(const Game& game, const Value& record, FunctionRef<bool(const Value&)> scriptRuns) {
  auto corrupt = [](const char* message) { return Refusal{"invalid_checkpoint", message}; };
  auto content = [](const char* message) { return Refusal{"invalid_content", message}; };
  Value battle = record["runtime"]["battle"], party = record["save"]["party"];
  if (!battle["origin"].isTable() || record["rng"]["hostkit"].text().empty()) return corrupt("Battle checkpoint data or RNG is missing.");
  Validator check{game, battle, party.isTable() ? int(party.table()->length()) : 0};
  if (auto fault = check.originFault(record, scriptRuns)) return fault;
  if (!party.isTable() || !check.battler(battle["player"], check.partySize)) return content("Player battle state is invalid.");
  Value scope = battle["playerPartyIndices"];
  // The scope limits which party members may take part and is for trainer battles only. If
  // present, it must be a non-empty set without repeats that includes the active battler.
  if (!scope.isNone() && (battle["kind"] == "wild" || !check.indexSet(scope) || scope.table()->length() == 0 ||
                          !check.contains(scope, battle["player"]["index"])))
    return corrupt("Battle party scope is invalid.");
  if (auto fault = check.opponentFault()) return fault;
  for (const char* set : {"participants", "leveledUp"}) {
    if (!check.indexSet(battle[set])) return corrupt("Battle party reference set is missing.");
    // With a scope, each listed member must belong to it: for scope 1, 3 a participant 2 is
    // refused. Without one, any party member will do.
    for (int i = 1; !scope.isNone() && i <= int(battle[set].table()->length()); ++i)
      if (!check.contains(scope, battle[set][i])) return corrupt("Battle party reference is invalid.");
  }
  Value copies = battle["mimicRestores"];
  if (!copies.isTable()) return corrupt("Mimic restore state is missing.");
  for (int i = 1; i <= int(copies.table()->length()); ++i) {
    Value copy = copies[i], side = copy["side"];
    bool known = side == "player" || side == "enemy";
    // The side is tested first because its text is then used as the key of the battler. The move
    // lists of both battlers have passed their checks by now, so their length can be read.
    if (!known || !wholeIn(copy["slot"], 1, double(battle[side.text()]["curMoves"].table()->length())) ||
        !game.dataset["moves"][copy["id"].text()].isTable())
      return content("Mimic restore state is invalid.");
  }
  return {};
}

// --- restoring

static Ref<Stats> statsFrom(const Value& data) {
  auto stats = make<Stats>();
  for (std::string_view key : Stats::KEYS) stats->set(key, data[key]);
  return stats;
}
// Builds real move slots instead of keeping plain tables, since the battler's links can only point
// to that type.
static Ref<Table> movesFrom(const Value& data) {
  auto moves = list();
  for (int i = 1; i <= int(data.table()->length()); ++i) {
    auto move = make<MoveSlot>();
    for (const auto& [key, value] : *data[i].table()) move->set(key.text(), value);
    moves->append(move);
  }
  return moves;
}

static Ref<Gen1Battler> rebuildBattler(const BattleState& b, const Ref<Creature>& creature, const Value& data, bool isPlayer,
                                       const Table* save) {
  // Starts from a normal new battler, then lays the saved fields over it. The stats, types and
  // moves it was given are replaced only where the record says that they were separate.
  Ref<Gen1Battler> battler = makeBattler(b, creature, isPlayer, save);
  for (std::string_view field : BATTLER_FIELDS) battler->set(field, deepCopy(data[field]));
  if (!battler->stages) battler->stages = table();
  if (!data["curStatsFromDez"].truthy()) battler->curStats = statsFrom(data["curStats"]);
  if (!data["curTypesFromDefinition"].truthy()) battler->curTypes = deepCopy(data["curTypes"]);
  if (!data["curMovesFromDez"].truthy()) battler->curMoves = movesFrom(data["curMoves"]);
  // Comes after the moves are in place, because a saved place has to be resolved to an object in
  // the final list.
  for (const Reference& reference : REFERENCES)
    (*battler).*reference.move = data[reference.slot].isNumber() ? Ref<MoveSlot>(battler->move(data[reference.slot].whole())) : nullptr;
  battler->shownHP = creature->hp;
  battler->shownStatus = creature->status;
  // The bar width is not saved; it follows from the HP, which had settled when the checkpoint was
  // taken.
  battler->shownPx = Timing::hpBarPixels(creature->hp, battler->maxHP());
  return battler;
}

// Needs a record that has passed validate, and a game whose save already holds the party from the
// same record, as places are looked up there. The saved random state is not applied here.
Ref<BattleState> BattleCheckpoint::restore(Game& game, const Value& record) {
  Value data = record["runtime"]["battle"];
  bool trainer = data["kind"] == "trainer";
  // The normal setup creates all the parts of a battle; the rest of the function overwrites what
  // the record knows better.
  Ref<BattleState> made = trainer
                              ? newTrainer(game, data["oppClass"].text(), data["partyIndex"].whole(1), deepCopy(data["playerPartyIndices"]))
                              : newWild(game, data["enemyDez"]["species"].text(), data["enemyDez"]["level"].whole(1));
  BattleState& b = *made;
  // The rules come from the current game data by id, and are set before the battlers are built
  // from this battle.
  b.ruleset.record = Ref<Table>(rulesetsOf(game)[data["rulesetId"].text()].table());
  Table& party = game.save->child("party");
  b.player = rebuildBattler(b, Creature::at(party, data["player"]["index"].whole(), game.data), data["player"], true, game.save.get());
  // A wild enemy becomes a list of one, so both kinds are handled alike below. The copies keep the
  // new battle from changing the record, which can then be restored again.
  Ref<Table> others = trainer ? Ref<Table>(deepCopy(data["enemyParty"]).table()) : list({deepCopy(data["enemyDez"])});
  for (int i = 1; i <= int(others->length()); ++i) Creature::at(*others, i, game.data);
  if (trainer) b.enemyParty = others;
  b.enemy = rebuildBattler(b, Creature::at(*others, data["enemy"]["index"].whole(), game.data), data["enemy"], false, nullptr);

  for (int i = 1; i <= int(data["mimicRestores"].table()->length()); ++i) {
    Value copy = data["mimicRestores"][i];
    Ref<Gen1Battler> battler = copy["side"] == "player" ? b.player : b.enemy;
    // Needs both battlers to be finished: the entry must hold the rebuilt move itself, or a later
    // undo would act on an object that nobody uses.
    b.mimicRestores.push_back({battler, Ref<MoveSlot>(battler->move(copy["slot"].whole())), std::string(copy["id"].text())});
  }
  for (std::string_view field : BATTLE_FIELDS) b.set(field, deepCopy(data[field]));
  b.fx->lowHealthAlarmOn = data["lowHealthAlarmOn"].truthy();
  b.fx->lowHealthAlarmDisabled = data["lowHealthAlarmDisabled"].truthy();
  b.fx->victoryMusicPlayed = data["victoryMusicPlayed"].truthy();
  b.checkpointOrigin = deepCopy(data["origin"]);
  auto members = [&](const char* set) {
    std::vector<Ref<Creature>> found;
    // Resolves places to the creatures in the live party, so these sets refer to the same objects
    // as the player's battler.
    for (int i = 1; i <= int(data[set].table()->length()); ++i) found.push_back(Creature::at(party, data[set][i].whole(), game.data));
    return found;
  };
  b.participants = members("participants");
  b.leveledUp = members("leveledUp");
  for (int i = 1; i <= 2; ++i) {
    Value side = data["sides"][i];
    // validate does not look at the sides, so a missing one is reported here by an exception.
    if (!side.isTable()) throw std::runtime_error("battle sides are missing");
    for (auto [name, field] :
         {std::pair("screens", &BattleSide::screens), {"hazards", &BattleSide::hazards}, {"tokens", &BattleSide::tokens}})
      (*b.sides[size_t(i - 1)]).*field = side[name].isTable() ? Ref<Table>(deepCopy(side[name]).table()) : table();
  }
  syncSides(b);
  b.field->weather = deepCopy(data["field"]["weather"]);
  b.field->tokens = data["field"]["tokens"].isTable() ? Ref<Table>(deepCopy(data["field"]["tokens"]).table()) : table();
  // The fresh battle's opening text is dropped and the menu set directly, as the menu is the only
  // phase in which inspect lets a checkpoint be taken.
  b.introText.reset();
  b.phase = BattlePhase::Menu;
  return made;
}

}  // namespace gen1
