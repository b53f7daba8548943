// The enemy's action: it switches, uses an item, or chooses a move.
#include "core/ids/gen2_items.hpp"
#include "core/ids/gen2_moves.hpp"
#include "core/option_values.hpp"
#include "gen2/battle/ai.hpp"

namespace gen2 {

using events::Hook;

// --- the board for the AI

static Ref<Table> movesOf(Battle& b, const Dez& dez, FunctionRef<void(const MoveEntry& move, const Value& row)> visit) {
  // The ids come back as a set, while visit sees each move along with its data row, so callers
  // gather what they need in a single pass.
  auto ids = table();
  for (int place = 1; place <= dez.moveCount(); ++place)
    if (const MoveEntry* move = dez.move(place)) {
      ids->set(std::string_view(move->id), true);
      visit(*move, b.moveDef(move->id));
    }
  return ids;
}

static int against(const Battle& b, std::string_view moveType, const Value& types) {
  // Callers treat 10 as neutral: above it a move is strong, below it weak.
  return Damage::typeMultiplier(moveType, types, b.typeChart()["matchups"]);
}

// Starts at the base score and loses one point for each move the player has shown that is strong
// against the enemy. Two such moves give the base less 2, so a low score speaks for switching.
// Without both battlers, or before the player has any volatile state, the base is returned.
int playerMatchupScore(const Battle& b) {
  int score = Ai::BASE_SWITCH_SCORE;
  if (!b.player || !b.player->volatiles || !b.enemy) return score;
  const Value types = battlerTypes(b, *b.enemy);
  for (const std::string& id : b.player->volatiles->usedMoves)
    if (const Value row = b.moveDef(id); row["power"].whole() > 0 && against(b, row["type"].text(), types) > 10) --score;
  return score;
}

// A fact that does not hold becomes an empty optional, not false, so the view simply lacks it.
static std::optional<bool> flag(bool fact) { return fact ? std::optional(true) : std::nullopt; }

static void seeShownMoves(Battle& b, const Volatile& v, Gen2AiView& view) {
  const Value types = b.typeChart()["types"];
  // Both counts must hold a number before the loop, which adds to them through the optionals.
  view.playerPhysicalMoves = view.playerSpecialMoves = 0;
  view.playerUsedEffects = table();
  for (const std::string& id : v.usedMoves) {
    const Value row = b.moveDef(id);
    if (row["effect"].isText()) view.playerUsedEffects->set(row["effect"], true);
    if (row["power"].whole() > 0) ++*(Damage::isPhysical(types, row["type"].text()) ? view.playerPhysicalMoves : view.playerSpecialMoves);
  }
  // One field holds whichever move is building up, and its effect tells the two kinds apart.
  // Without such a move the value is empty and matches neither.
  const Value ramp = v.rampMove ? b.moveDef(*v.rampMove)["effect"] : Value();
  if (ramp == effects::EFFECT_FURY_CUTTER) view.playerFuryCutter = v.rampCount.value_or(0);
  view.playerRollout = flag(ramp == effects::EFFECT_ROLLOUT);
  // The remaining fields describe the last move and stay unset if there was none.
  if (!v.lastMove) return;
  const Value last = b.moveDef(*v.lastMove);
  view.playerLastMove = v.lastMove;
  // The last move may be one that the player does not own; its PP then stay unknown.
  if (const MoveEntry* own = findMove(*b.player, *v.lastMove)) view.playerLastMovePp = own->pp;
  if (last.isNone()) return;
  view.playerLastMoveMatchup = against(b, last["type"].text(), battlerTypes(b, *b.player));
  view.playerLastMoveSpecial = flag(!Damage::isPhysical(types, last["type"].text()));
}

static void seePlayer(Battle& b, Gen2AiView& view) {
  const Dez& player = *b.player;
  // An empty state stands in for a creature that has none, so the reads below need no null checks.
  const Volatile none{}, &v = player.volatiles ? *player.volatiles : none;
  view.playerHp = player.hpLeft();
  view.playerMaxHp = maxHpOf(player);
  view.playerLevel = player.level;
  view.playerStatus = player.status;
  view.playerTurns = v.turnsTaken.value_or(0);
  view.playerStages = b.stages->player;
  view.playerTypes = battlerTypes(b, player);
  view.playerToxic = player.status == statuses::TOXIC;
  view.playerLeechSeed = v.leechSeed;
  view.playerCharged = v.chargeMove.has_value();
  view.playerFlying = v.vanished;
  // Being away is not enough: the charged move tells whether the player is in the air or under the
  // ground.
  const bool away = v.vanished.value_or(false);
  view.playerFlyingUp = flag(away && v.chargeMove == moves::FLY);
  view.playerUnderground = flag(away && v.chargeMove == moves::DIG);
  view.playerLockOn = flag(v.lockOn.value_or(false));
  view.playerIdentified = flag(v.identified.value_or(false));
  view.playerCursed = flag(v.cursed.value_or(false));
  view.playerNightmare = flag(v.nightmare.value_or(false));
  view.playerTrapped = flag(v.wrapCount.value_or(0) > 0);
  const Value chart = b.typeChart()["types"];
  auto special = [&](int slot) {
    // Slots count from 1, and the second is empty for a creature of one type, hence the test for
    // text.
    const Value type = view.playerTypes[slot];
    return type.isText() && !Damage::isPhysical(chart, type.text());
  };
  view.playerSpecialType = flag(special(1) || special(2));
  // Stays true only if every party member other than the active one has no HP left. The active one
  // passes whatever its own HP.
  bool last = true;
  for (int place = 1; Ref<Dez> dez = Dez::at(*b.party, place); ++place) last &= dez == b.player || dez->hpLeft() <= 0;
  view.playerLastDez = last;
  view.playerMatchupScore = playerMatchupScore(b);
  seeShownMoves(b, v, view);
}

static void seeItself(Battle& b, Gen2AiView& view) {
  const Dez& enemy = *b.enemy;
  const Volatile none{}, &v = enemy.volatiles ? *enemy.volatiles : none;
  view.enemyHp = enemy.hpLeft();
  view.enemyMaxHp = maxHpOf(enemy);
  view.enemyLevel = enemy.level;
  view.enemyStatus = enemy.status;
  view.enemyTurns = v.turnsTaken.value_or(0);
  view.stages = b.stages->enemy;
  view.enemyTypes = battlerTypes(b, enemy);
  // Equal speed counts as not faster.
  view.enemyFaster = effectiveSpeed(b, *b.enemy) > effectiveSpeed(b, *b.player);
  view.enemyToxic = enemy.status == statuses::TOXIC;
  view.enemyLeechSeed = v.leechSeed;
  view.enemyRage = v.rage;
  view.enemyRageCount = v.rageCount;
  view.enemyProtectCount = v.protectCount;
  view.enemyFuryCutterCount = v.rampCount;
  view.enemyConfused = v.confuseCount.has_value();
  view.enemySpikes = flag(b.spikes->enemy);
  view.enemyPerishCount = v.perish;
  // The turn count is read only during sleep, since it could belong to another status.
  view.enemySleepTurns = enemy.status == statuses::SLEEP ? enemy.statusTurns.value_or(0) : 0;
  view.enemyPartyStatus = view.enemyHasBench = false;
  // Fainted members are skipped first, so their status does not count. The active creature counts
  // for the party's status but not for the bench.
  for (int place = 1; Ref<Dez> dez = Dez::at(*b.enemyParty, place); ++place) {
    if (dez->hpLeft() <= 0) continue;
    if (dez->status) view.enemyPartyStatus = true;
    if (dez != b.enemy) view.enemyHasBench = true;
  }
  view.knownEffects = table();
  view.enemyInaccurateEffectiveMove = false;
  view.enemyMoveIds = movesOf(b, enemy, [&](const MoveEntry&, const Value& row) {
    if (row["effect"].isText()) view.knownEffects->set(row["effect"], true);
    // A move without an accuracy counts as 255 and thus as accurate. Below 180, a neutral matchup
    // of 10 is already enough to set the flag.
    if (row["accuracyRaw"].whole(255) < 180 && against(b, row["type"].text(), view.playerTypes) >= 10)
      view.enemyInaccurateEffectiveMove = true;
  });
  if (auto power = hiddenPower(enemy)) {
    view.hiddenPowerPower = power->power;
    view.hiddenPowerMatchup = against(b, power->type, view.playerTypes);
  }
}

Ref<Gen2AiView> smartAiState(Battle& b) {
  auto view = make<Gen2AiView>();
  // The player must be read first, since seeItself measures the enemy's moves against the player's
  // types stored in the view.
  seePlayer(b, *view);
  seeItself(b, *view);
  view->weather = b.weather;
  return view;
}

// --- switching

static std::vector<Ai::BenchEntry> benchOf(Battle& b) {
  std::vector<Ai::BenchEntry> bench;
  const Value types = battlerTypes(b, *b.player);
  for (int place = 1; Ref<Dez> dez = Dez::at(*b.enemyParty, place); ++place) {
    // The active creature and fainted ones cannot come in.
    if (place == b.enemyIndex || dez->hpLeft() <= 0) continue;
    const Value species = b.speciesDef(*dez)["types"];
    // The second field tells whether the player's first type is weak against this creature, that
    // is, below 10. The types come from the species data, or from the creature itself if the data
    // has none.
    Ai::BenchEntry entry{place, types[1].isText() && against(b, types[1].text(), species.isTable() ? species : dez->types) < 10, false};
    movesOf(b, *dez, [&](const MoveEntry&, const Value& row) {
      // One strong move with power is enough, and later moves cannot take the mark away again.
      entry.superEffective |= row["power"].whole() > 0 && against(b, row["type"].text(), types) > 10;
    });
    bench.push_back(entry);
  }
  return bench;
}

// Returns false, with nothing changed, for a place that is empty, fainted or already active.
// Otherwise the switch happens in full, and true tells the caller that the enemy has acted.
bool switchEnemy(Battle& b, int index) {
  // The outgoing creature is held here because b.enemy is replaced while later steps still need
  // the old one.
  Ref<Dez> incoming = Dez::at(*b.enemyParty, index), outgoing = b.enemy;
  if (!incoming || incoming->hpLeft() <= 0 || incoming == outgoing) return false;
  // Pursuit strikes before the creature leaves and may make it faint. Its HP are therefore tested
  // again below, and a fainted creature is not announced as withdrawn.
  if (outgoing->hpLeft() > 0 && b.pendingPlayerMove) pursuitSwitch(b, *outgoing, b.pendingPlayerMove);
  clearVolatile(b, outgoing.get());
  const std::string name(b.trainer["name"].text("TRAINER"));
  if (outgoing->hpLeft() > 0) say(b, "%s withdrew %s!", name, dezName(outgoing.get()));
  // The index and the creature must change together: benchOf skips the active creature by its
  // place, other code by its reference.
  b.enemyIndex = index;
  b.enemy = incoming;
  resetParticipants(b);  // they face a new enemy
  clearVolatile(b, incoming.get());
  // Raised and lowered stats belong to the creature that left, so the new one starts afresh.
  b.stages->enemy = make<Stages>();
  emitSend(b, incoming, sentOutText(b, name, *incoming));
  emitSwitched(b, incoming, outgoing);
  breakTrapsOnSend(b, *incoming);
  // Spikes come after the new creature has been announced, so the damage falls on the one already
  // shown.
  spikesDamage(b, *incoming);
  return true;
}

// --- items

static void takeOne(Table& items, std::string_view item) {
  const int count = int(items.length());
  for (int place = 1; place <= count; ++place) {
    if (!(items.get(place) == item)) continue;
    // Closes the gap and clears the last place: taking B from A, B, C leaves A, C. The inner loop
    // moves the same counter to the end, so the outer loop stops and a second item of the same
    // kind stays.
    for (; place < count; ++place) items.set(place, items.get(place + 1));
    items.set(count, {});
  }
}

// Returns false only when no item was chosen; any named item counts as the enemy's action.
bool enemyUseItem(Battle& b, const std::optional<std::string>& item) {
  if (!item) return false;
  if (Table* items = b.trainer["items"].table()) takeOne(*items, *item);
  Dez& enemy = *b.enemy;
  const std::string line = b.game.strings("%s used %s!", b.trainer["name"].text("TRAINER"), itemName(b, *item));
  // An amount of 0 stands for a full heal, while no amount at all means that the item does not
  // heal HP.
  if (auto amount = Ai::healAmount(*item)) heal(b, enemy, *amount ? *amount : maxHpOf(enemy));
  // Whether it was ill must be noted before the cure removes the status.
  const bool cures = *item == items::FULL_RESTORE || *item == items::FULL_HEAL, ill = enemy.status.has_value();
  if (cures) {
    cureStatus(enemy);
    if (enemy.volatiles) enemy.volatiles->confuseCount.reset();
  }
  // The line is handed along for the item's own effect to use; if that reports anything but Used,
  // the line is shown from here.
  if (useBattleItem(b, enemy, *item, line) != ItemUse::Used) emit(b, "message", {}, line);
  if (cures && ill) emitStatus(b, enemy);  // else its box would still show the old status
  return true;
}

// --- switch or item

static bool vanillaEnemySwitchOrItem(Battle& b) {
  const Value attributes = b.trainer["attributes"];
  // Wild creatures and trainers without attributes never switch or use items here.
  if (b.wild || !attributes.isTable() || !b.player || !b.enemy) return false;
  const Dez &enemy = *b.enemy, &player = *b.player;
  const Volatile* v = enemy.volatiles.get();
  // A trap on the enemy, or a player whose move holds its target, rules out switching but not
  // items.
  const bool held = (v && v->wrapCount.value_or(0) > 0) || (player.volatiles && player.volatiles->trapsTarget.value_or(false));
  const auto wanted = Ai::switchScore(benchOf(b), v ? v->perish : std::nullopt, playerMatchupScore(b));
  // Index 0 means that nobody on the bench is wanted. The test comes first, so chance is used only
  // when there is someone to switch to. Once the switch is chosen, its result is final and no item
  // is tried.
  if (!held && wanted.index && Ai::shouldSwitch(attributes, wanted.weight, b.chance)) return switchEnemy(b, wanted.index);

  int highest = 0;
  // The highest level is taken from the whole party, fainted members included. With levels 20 and
  // 25, the creature of level 20 does not count as highest.
  for (int place = 1; Ref<Dez> dez = Dez::at(*b.enemyParty, place); ++place) highest = std::max(highest, dez->level);
  return enemyUseItem(b, Ai::chooseItem({.items = b.trainer["items"],
                                         .isHighestLevel = enemy.level >= highest,
                                         .hp = enemy.hpLeft(),
                                         .maxHp = maxHpOf(enemy),
                                         .status = enemy.status,
                                         .enemyTurns = v ? v->turnsTaken.value_or(0) : 0}));
}

static Battle& battleIn(Args arguments, Battle& otherwise) {
  // A hook may call the built-in choice with a battle of its own; without one, the current battle
  // is used.
  auto* given = argument(arguments, 0).as<Battle>();
  return given ? *given : otherwise;
}

static bool isRecord(const Value& answer) { return answer.isTable() || answer.isObject(); }

bool enemyTrySwitchOrItem(Battle& b) {
  // Without a listener the built-in choice runs directly, with no detour through the runtime.
  if (!b.game.runtime.wantsHook(Hook::BattleEnemySwitchOrItem)) return vanillaEnemySwitchOrItem(b);
  const Value arguments[] = {Ref<Battle>(&b)};
  // The built-in choice goes along as a function, so a hook can fall back on it.
  auto builtIn = [&](Args a) { return Results(vanillaEnemySwitchOrItem(battleIn(a, b))); };
  const Value answer = b.game.runtime.call(Hook::BattleEnemySwitchOrItem, builtIn, arguments)[0];
  // A plain answer only says whether the enemy's action is already spent; a record names what is
  // still to be done.
  if (!isRecord(answer)) return answer.truthy();
  // An index that cannot be read as a number becomes 0, and the result of switchEnemy decides
  // whether the action is spent.
  if (answer["kind"] == "switch") return switchEnemy(b, Value(core::readNumber(answer["index"]).value_or(0)).whole());
  // A record of any other kind yields no item, so enemyUseItem returns false and the enemy goes on
  // to its move.
  const Value item = answer["kind"] == "item" ? answer["item"] : Value();
  return enemyUseItem(b, item.isText() ? std::optional(std::string(item.text())) : std::nullopt);
}

// --- the move

static Ref<AiSide> sideFor(Battle& b, const Dez& dez) {
  auto side = make<AiSide>();
  const Volatile none{}, &v = dez.volatiles ? *dez.volatiles : none;
  side->level = dez.level;
  side->hp = dez.hpLeft();
  side->stats = dez.stats;
  side->gender = dez.gender;
  side->status = dez.status;
  side->attract = v.attract.value_or(false);
  side->nightmare = v.nightmare.value_or(false);
  side->confused = v.confuseCount.has_value();
  side->types = battlerTypes(b, dez);
  return side;
}

static Ref<AiContext> contextFor(Battle& b, std::vector<Ref<MoveEntry>> pool, int flags) {
  auto context = make<AiContext>();
  context->moves = std::move(pool);
  // Reads the last argument, so the function works with or without an object passed in front of
  // the id. It holds the data itself, not the battle.
  context->moveDef = function([data = b.data](Args a) { return Results(a.empty() ? Value() : data->get("moves")[a.back().text()]); });
  context->attacker = sideFor(b, *b.enemy);
  context->defender = sideFor(b, *b.player);
  context->attackerStages = b.stages->enemy;
  context->defenderStages = b.stages->player;
  context->typeChart = b.typeChart();
  context->data = b.data;
  context->flags = flags;
  // The context points at the battle's own source of chance, so it must not outlive the battle.
  context->random = &b.chance;
  context->smart = smartAiState(b);
  // These values are copied from the smart view, so both descriptions of the board agree.
  context->enemyHp = context->smart->enemyHp;
  context->enemyMaxHp = context->smart->enemyMaxHp;
  context->enemyTurns = context->smart->enemyTurns.value_or(0);
  context->playerTurns = context->smart->playerTurns.value_or(0);
  // The power stays unset if the player has made no move yet or its data has no number.
  if (const auto& last = context->smart->playerLastMove)
    if (const Value power = b.moveDef(*last)["power"]; power.isNumber()) context->playerLastPower = power.whole();
  return context;
}

static std::optional<std::string> vanillaEnemyMove(Battle& b) {
  if (!b.enemy) return {};
  Dez& enemy = *b.enemy;
  // A move that it has begun or is bound to goes on without a decision.
  if (enemy.volatiles && enemy.volatiles->chargeMove) return enemy.volatiles->chargeMove;
  // Encore comes after a charged move and before bide; the first that applies settles the move,
  // and the AI is not asked.
  if (auto move = encoredMove(enemy)) return move;
  if (enemy.volatiles && enemy.volatiles->bideTurns) return enemy.volatiles->bideMove;
  std::vector<Ref<MoveEntry>> pool = usableMoves(enemy);
  // With no usable move left there is nothing to choose from, and the forced move takes over.
  if (pool.empty()) return forcedMove(enemy);
  const int flags = b.wild ? 0 : Ai::flagsOf(b.trainer["attributes"]);
  // Wild creatures have no flags, so they pick evenly: a pool of 4 draws an index from 0 to 3.
  if (flags == 0 || !b.player) return pool[size_t(b.random(int(pool.size())))]->id;
  // The first id is saved now because the pool is moved into the context on the next line. It is
  // the move if the AI returns none.
  const std::string first = pool[0]->id;
  auto choice = Ai::choose(b.game, contextFor(b, std::move(pool), flags));
  return choice.move ? choice.move : first;
}

// Returns the id of the enemy's move, either from the built-in choice or from a hook. A hook may
// answer with the id itself or with a record.
std::optional<std::string> enemyMove(Battle& b) {
  if (!b.game.runtime.wantsHook(Hook::BattleEnemyAction)) return vanillaEnemyMove(b);
  const Value arguments[] = {Ref<Battle>(&b)};
  auto builtIn = [&](Args a) {
    auto move = vanillaEnemyMove(battleIn(a, b));
    return Results(move ? Value(*move) : Value());
  };
  Value answer = b.game.runtime.call(Hook::BattleEnemyAction, builtIn, arguments)[0];
  // In a record, id comes before move, which is read only if id is absent.
  if (isRecord(answer)) answer = answer["id"].isNone() ? answer["move"] : answer["id"];
  // An answer that is not text gives no move; the built-in choice does not step in.
  return answer.isText() ? std::optional(std::string(answer.text())) : std::nullopt;
}

}  // namespace gen2
