// Link battles. Both machines compare signatures, which are written with the host's side first: equal states must give equal texts, so
// their format cannot change.
#include "gen2/battle/battle_rules.hpp"

namespace gen2 {

// The peer's party takes the place of a trainer's, so the own party is the player's side on each
// machine. The random source belongs to the caller and is passed by address, so it must outlive
// the battle.
Ref<Battle> linkedBattle(Game& game, const Ref<Table>& own, const Ref<Table>& peers, std::string_view peer, Random& chance, bool mirrored) {
  Ref<Battle> battle = Battle::make(game, {.party = own, .trainer = table({{"name", peer}, {"party", peers}}), .random = &chance});
  battle->linkBattle = true;
  battle->mirrored = mirrored;
  return battle;
}

// Turns a choice into an action, or into null if the rules forbid it. Slots count from 1. An
// action of kind move without a move is valid: it stands for a creature that recharges or has
// nothing usable.
Ref<Gen2BattleAction> linkAction(Battle& b, std::string_view side, std::string_view kind, int slot) {
  Dez& dez = *b.active(side);
  const bool recharges = dez.volatiles && dez.volatiles->recharge.value_or(false);
  auto action = make<Gen2BattleAction>();
  action->kind = kind;
  if (kind == "switch") {
    const Ref<Dez> next = slot >= 1 ? Dez::at(b.partyOf(dez), slot) : nullptr;
    // The check for a missing creature must come before able(), which needs one. A creature
    // already out cannot be chosen again.
    if (recharges || lockedInMove(dez) || switchLocked(b, side) || !next || !next->able() || next == &dez) return nullptr;
    action->index = slot;
    return action;
  }
  if (kind != "move") return nullptr;
  if (recharges || (action->move = forcedMove(dez))) return action;  // a forced move replaces the choice
  const auto usable = usableMoves(dez);
  if (usable.empty()) return action;
  const Ref<MoveEntry> move(slot >= 1 ? dez.move(slot) : nullptr);
  // An empty or invalid slot gives a null move, which is not in the list and is refused like an
  // unusable one.
  if (std::ranges::find(usable, move) == usable.end()) return nullptr;
  action->move = move->id;
  return action;
}

// The order of the names is the order in the signature, so moving, adding or removing one changes
// the text. State that is not listed here goes unnoticed in the comparison, apart from the types
// and counters volatileText adds itself.
static constexpr std::string_view VOLATILES[] = {
    "attract",         "bideStored",  "bideTurns",    "chargeMove", "confuseCount", "curled",       "cursed",       "disabled",
    "disabledTurns",   "encore",      "encoreTurns",  "endure",     "flinched",     "focusEnergy",  "futureSight",  "futureSightDamage",
    "futureSightSide", "destinyBond", "minimized",    "rageCount",  "justFrozen",   "identified",   "lastMove",     "leechSeed",
    "lockOn",          "mist",        "nightmare",    "perish",     "protect",      "protectCount", "rage",         "rampCount",
    "rampMove",        "rampageMove", "rampageTurns", "recharge",   "rolloutLock",  "substitute",   "tookThisTurn", "transformed",
    "trapsTarget",     "turnsTaken",  "vanished",     "wrapCount",  "wrapMoveId",   "xAccuracy"};

// The separator goes between the parts, not after the last, and an empty list gives an empty text.
static std::string joined(const std::vector<std::string>& parts, std::string_view by) {
  std::string text;
  for (size_t i = 0; i < parts.size(); ++i) (text += i ? by : "") += parts[i];
  return text;
}

static std::string statusText(const Dez& dez) { return dez.status.value_or("false"); }

// Species, HP, status, the stages in the order of Stages::ORDER, moves with their PP, and item,
// parted by colons. A side without a creature is a plain dash.
static std::string activeText(const Battle& b, std::string_view side) {
  Ref<Dez> dez = b.active(side);
  if (!dez) return "-";
  std::vector<std::string> stages, moves;
  for (std::string_view stat : Stages::ORDER) stages.push_back(std::to_string(b.stages->of(side)->of(stat)));
  for (int place = 1; place <= dez->moveCount(); ++place)
    if (const MoveEntry* move = dez->move(place)) moves.push_back(move->id + "=" + std::to_string(move->pp));
  return joined(
      {dez->species, std::to_string(dez->hpLeft()), statusText(*dez), joined(stages, ","), joined(moves, ","), dez->item.value_or("-")},
      ":");
}

// Only what is set gets written, so a counter at 0 and one that was never set give the same text
// on both machines.
static std::string volatileText(const Dez* dez) {
  if (!dez) return "-";
  std::vector<std::string> entries;
  if (const Volatile* v = dez->volatiles.get()) {
    if (const Table* types = v->types.table()) {
      std::vector<std::string> ids;
      for (const auto& [i, type] : *types) ids.emplace_back(type.text());
      entries.push_back("types=" + joined(ids, "/"));
    }
    for (std::string_view name : VOLATILES) {
      Value value = v->get(name);
      if (!value.truthy() || value == 0) continue;
      std::string text = value.isFlag() ? "T" : toText(value);
      // Tables and objects have no text of their own that could be compared, so their id stands
      // for them, or else their move, or a question mark.
      if (value.isTable() || value.isObject()) text = value["id"].isNone() ? value["move"].text("?") : value["id"].text("?");
      entries.push_back(std::string(name) + "=" + text);
    }
  }
  // These two counters live on the creature and not in Volatile, so they are written even when it
  // has no Volatile at all.
  if (dez->statusTurns.value_or(0)) entries.push_back("statusTurns=" + std::to_string(*dez->statusTurns));
  if (dez->toxicCounter.value_or(0)) entries.push_back("toxicCounter=" + std::to_string(*dez->toxicCounter));
  return joined(entries, ",");
}

// Screens that are not up are written as 0, while a pending future attack is added just when there
// is one, as count and damage.
static std::string sideText(const Battle& b, std::string_view side) {
  const Screens& screens = *b.screens->of(side);
  std::string text = b.spikes->of(side) ? "spikes" : "-";
  text += ",lightScreen=" + std::to_string(screens.lightScreen.value_or(0));
  text += ",reflect=" + std::to_string(screens.reflect.value_or(0));
  text += ",safeguard=" + std::to_string(screens.safeguard.value_or(0));
  if (const Ref<FutureSight>& pending = b.moveRuleFutureSight->of(side))
    text += ",future=" + std::to_string(pending->count) + ":" + std::to_string(pending->damage);
  return text;
}

// Walks the whole party in its order and skips places without a creature. HP, status and item are
// compared, but not moves.
static std::string benchText(Table& party) {
  std::vector<std::string> members;
  for (int place = 1; place <= int(party.length()); ++place)
    if (Ref<Dez> dez = Dez::at(party, place))
      members.push_back(joined({dez->species, std::to_string(dez->hpLeft()), statusText(*dez), dez->item.value_or("-")}, ":"));
  return joined(members, "|");
}

LinkSignature linkSignature(const Battle& b, std::string_view role) {
  // On the guest's machine the host is the enemy, so the sides are swapped there. Both machines
  // thus write the same creature first.
  std::string_view host = role == "guest" ? sides::ENEMY : sides::PLAYER, guest = sides::other(host);
  auto partyOf = [&](std::string_view side) -> Table& { return side == sides::PLAYER ? *b.party : *b.enemyParty; };
  // The three texts hold the active creatures, the passing state and the parties. The number of
  // random draws is part of the first, so machines that drew unequally often differ there even
  // while HP still agree.
  return {joined({activeText(b, host), activeText(b, guest), "r" + std::to_string(b.rngDraws)}, "|"),
          joined({volatileText(b.active(host).get()), volatileText(b.active(guest).get()), sideText(b, host), sideText(b, guest),
                  "w" + b.weather.value_or("-") + ":" + std::to_string(b.weatherTurns), "d" + std::to_string(b.moveRuleLastDamage)},
                 "|"),
          joined({benchText(partyOf(host)), benchText(partyOf(guest))}, "|")};
}

}  // namespace gen2
