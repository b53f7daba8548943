// Link battles. Both machines play the whole battle from the same random numbers and choices; only which side is "the player" differs, so
// whatever the rules decide by side must come out the same on both.
#include "gen1/battle/battle_fx.hpp"
#include "gen1/battle/battle_rules.hpp"
#include "gen1/battle/battle_setup.hpp"
#include "gen1/battle/damage.hpp"
#include "gen1/battle/timing.hpp"

namespace gen1 {

using Battler = Ref<Gen1Battler>;

// Builds the battle as this machine sees it, with its own party as the player's. The two machines
// must pass opposite values of `mirrored` and random sources that yield the same numbers.
Ref<BattleState> newLinked(Game& game, const Ref<Table>& own, const Ref<Table>& peers, std::string peer, Random& chance, bool mirrored) {
  auto battle = make<BattleState>(game, &chance);
  battle->kind = "link";
  battle->ruleset = {Ref<Table>(Ruleset::builtIns()->get("gen1_faithful").table())};  // whatever this machine's options say
  battle->mirrored = mirrored;
  battle->playerParty = own;
  battle->enemyParty = peers;
  battle->opponentName = std::move(peer);
  battle->player = makeBattler(*battle, Party::firstHealthy(*own, game.data), true, nullptr);
  battle->enemy = makeBattler(*battle, Party::firstHealthy(*peers, game.data), false, nullptr);
  // The name is read back from the battle because `peer` has been moved from.
  battle->introText = game.strings("%s wants\nto fight!", *battle->opponentName);
  return battle;
}

// --- choices

static Ref<Creature> findReplacement(const BattleState& b, bool own, int place) {
  // Gives the creature at a place, counted from 1, or null when the place is out of range, the
  // creature has fainted or it is already in battle.
  const Ref<Table> party = own ? b.playerPartyView() : b.enemyParty;
  // The test for 1 is needed by itself, since place 0 would pass the comparison with the length.
  const Ref<Creature> next = place >= 1 && size_t(place) <= party->length() ? Creature::at(*party, place, b.data) : nullptr;
  return next && next->hp > 0 && next != (own ? b.player : b.enemy)->dez ? next : nullptr;
}

// Turns a choice from either side into an action; null means that the choice isn't allowed. Both
// sides go through the same checks, so the two machines judge a choice alike.
Ref<BattleAction> linkAction(const BattleState& b, bool own, std::string_view kind, int slot) {
  const Gen1Battler& battler = own ? *b.player : *b.enemy;
  if (kind == "switch") {
    if (menuLockedAction(battler) || !findReplacement(b, own, slot)) return nullptr;
    Ref<BattleAction> action = specialAction("switch");
    // resolveLinkTurn tells a switch from a move by whether this index is set.
    action->index = slot;
    return action;
  }
  if (kind != "move") return nullptr;
  if (Ref<BattleAction> locked = lockedAction(b, battler)) return locked;  // a locked battler has no choice
  auto usable = [&](int i) { return battler.move(i) && battler.move(i)->pp > 0 && battler.disabledSlot != i; };
  if (usable(slot)) return moveAction(Ref<MoveSlot>(battler.move(slot)));
  // An unusable slot is refused while another one can be used. With PP of 0 and 5, slot 1 gives
  // null; with 0 and 0, any slot gives struggle.
  for (int i = 1; battler.move(i); ++i)
    if (usable(i)) return nullptr;
  return moveAction(struggle());
}

// --- switches and replacements

static void sendOutPeerCreature(BattleState& b, int place) {
  // Holds on to the old battler, which b.enemy is about to let go of but announceSwitch still
  // needs.
  Battler previous = b.enemy;
  restoreMimicked(b, previous.get());
  b.enemyIndex = place;
  b.enemy = makeBattler(b, Creature::at(*b.enemyParty, place, b.data), false, nullptr);
  b.lastSwitchInEnemyHP = b.enemy->dez->hp;
  // The player's trapping move ends here because its target has left.
  endTrapping(b.player.get());
  syncSides(b);
  announceSwitch(b, b.enemy, previous);
  b.fx->enemySendingOut = true;
  b.sayNextAuto(b.romText("_TrainerSentOutText", "%s sent\nout %s!", b.opponentName.value_or(""), b.enemy->name));
  // Queued behind the text, so enemySendingOut stays true while the message shows; only then does
  // the new picture grow in and the cry follow.
  b.actNext([&b] {
    b.fx->enemySendingOut = false;
    b.fx->startGrowIn(b.enemy);
    b.fx->queueEnemySendOutCry();
  });
}

// Queues the withdrawal text first and the exchange after it. The name is put into the text now,
// while the old creature is still in place.
static void switchCreature(BattleState& b, bool own, int place) {
  if (b.result) return;
  if (own) {
    b.sayNextAuto(withdrawText(b, b.player->name), Timing::SWITCH_PLAYER_DEZ);
    b.fx->queueRetreatAnim();
    b.actNext([&b, place] { sendOutPlayerCreature(b, Creature::at(*b.playerPartyView(), place, b.data), nullptr); });
  } else {
    b.sayNext(b.romText("_AIBattleWithdrawText", "%s\nwithdrew %s!", b.opponentName.value_or(""), b.enemy->name));
    b.actNext([&b, place] { sendOutPeerCreature(b, place); });
  }
}

// Only sends the choice and marks the battle as waiting. The state is set before sendChoice, so
// whatever that call sets off finds the battle already waiting.
void submitLinkChoice(BattleState& b, std::string_view kind, int slot) {
  b.phase = BattlePhase::Messages;
  b.afterQueue = AfterQueue::Menu;
  b.awaitsPeer = true;
  b.peer->sendChoice(kind, slot);
}

// Once the battle has a result, nobody is asked for a replacement.
bool needsReplacement(const BattleState& b, bool own) { return !b.result && (own ? b.player : b.enemy)->dez->hp <= 0; }

bool canReplaceFainted(const BattleState& b, bool own, int place) { return bool(findReplacement(b, own, place)); }

// Doesn't check the place itself, so canReplaceFainted must have accepted it.
void sendLinkReplacement(BattleState& b, bool own, int place) {
  b.phase = BattlePhase::Messages;
  b.afterQueue = AfterQueue::Menu;
  b.act([&b, own, place] {
    if (own)
      sendOutPlayerCreature(b, Creature::at(*b.playerPartyView(), place, b.data), nullptr);
    else
      sendOutPeerCreature(b, place);
  });
}

void endLinkBattleIfDecided(BattleState& b) {
  if (b.result) return;
  const bool own = bool(Party::firstHealthy(*b.playerPartyView(), b.data)), peers = bool(Party::firstHealthy(*b.enemyParty, b.data));
  if (own && peers) return;
  // Seen from this machine: a win here is a loss on the other. When neither party has a healthy
  // creature, both machines get a draw.
  b.result = own ? "win" : peers ? "lose" : "draw";
  b.afterQueue = AfterQueue::Finish;
}

// --- a turn

void resolveLinkTurn(BattleState& b, const Ref<BattleAction>& own, const Ref<BattleAction>& peers) {
  clearTurnFlinches(b);
  // A missing count is taken as 0, so the first turn is number 1.
  b.turnCount = b.turnCount.value_or(0) + 1;
  const bool changes = own->index || peers->index;  // a switch comes before any move
  // A lone switch goes first. If both switch, the unmirrored machine starts with its own side and
  // the mirrored one with its peer's, which is the same side. For moves, firstMover gets
  // `mirrored` along with the random numbers.
  const bool first = changes ? own->index && !(peers->index && b.mirrored)
                             : TurnOrder::firstMover(*b.player, moveRowOf(b, own), *b.enemy, moveRowOf(b, peers), b.rng, b.mirrored);
  b.phase = BattlePhase::Messages;
  b.afterQueue = AfterQueue::Menu;
  // The actions are captured by value because these steps run later from the queue. b.player and
  // b.enemy are read only then, so a move that follows a switch meets the newcomer.
  auto ownActs = [&b, own] {
    if (own->index)
      switchCreature(b, true, *own->index);
    else
      executeAction(b, b.player, b.enemy, own);
  };
  auto peersAct = [&b, peers] {
    if (peers->index)
      switchCreature(b, false, *peers->index);
    else
      executeAction(b, b.enemy, b.player, peers);
  };
  // The peer's step is queued once, with the own step either before or after it, and the end of
  // the turn comes last.
  if (first) b.act(ownActs);
  b.act(peersAct);
  if (!first) b.act(ownActs);
  b.act([&b] { endOfTurn(b); });
}

// --- the signature that both machines compare

static std::string textOf(const Value& value) {
  if (value.isNone()) return "-";
  // A move is reduced to its id.
  if (auto* move = value.as<MoveSlot>()) return move->id;
  if (!value.isTable()) return toText(value);
  // Sorted by key, so the order in which a table happens to be walked can't make equal states
  // differ. A table with b 2 and a 1 gives "a=1,b=2,".
  std::map<std::string, std::string> sorted;
  for (const auto& [key, entry] : *value.table()) sorted[toText(key)] = textOf(entry);
  std::string text;
  for (const auto& [key, entry] : sorted) text.append(key).append("=").append(entry).append(",");
  return text;
}

static std::string sideText(const BattleState& b, bool own) {
  // A difference in a field that isn't listed here goes unnoticed by the comparison, unless it
  // shows in the stats, moves or party added below.
  static constexpr std::string_view FIELDS[] = {
      "sleepTurns",       "stages",      "curTypes",     "confusedTurns", "disabledSlot", "disabledTurns", "trappingTurns",
      "trapDamage",       "thrashTurns", "bideTurns",    "bideDamage",    "boundTurns",   "substituteHP",  "toxicCounter",
      "critBaseSpeed",    "focusEnergy", "leechSeeded",  "lightScreen",   "reflect",      "mist",          "hazeStatReset",
      "xAccuracy",        "chargeReady", "invulnerable", "mustRecharge",  "flinched",     "skipMove",      "trapMove",
      "lastMove",         "charging",    "thrashMove",   "rageMove",      "rawStats",     "residualDone",  "statusPenaltyStacks",
      "statusPenaltyDivs"};
  const Gen1Battler& battler = own ? *b.player : *b.enemy;
  // Fields that are none, false or 0 are left out, so one that was never set matches one that was
  // set back to zero.
  std::string text = "";
  for (std::string_view name : FIELDS)
    if (Value value = battler.get(name); !value.isNone() && !value.is(false) && !(value == 0))
      text += " " + std::string(name) + ":" + textOf(value);
  for (const char* stat : {"attack", "defense", "speed", "special"}) text += " " + toText(battler.curStats->get(stat));
  for (int i = 1; const MoveSlot* move = battler.move(i); ++i) text += " " + move->id + "/" + std::to_string(move->pp);
  const Table& party = own ? *b.playerPartyView() : *b.enemyParty;
  for (size_t i = 1; i <= party.length(); ++i) {
    const Creature& dez = *party.get(double(i)).as<Creature>();
    // A creature with 35 HP, no status and two moves adds its species followed by ":35:-,10,25",
    // the last two being PP.
    text += "|" + dez.species + ":" + std::to_string(dez.hp) + ":" + dez.status.value_or("-");
    for (size_t m = 1; m <= dez.moves->length(); ++m) text += "," + std::to_string(dez.moves->get(double(m)).as<MoveSlot>()->pp);
  }
  return text;
}

std::string linkSignature(const BattleState& b) {
  // The unmirrored machine's side comes first on both: that machine starts with its own, the
  // mirrored one with its enemy. Without this swap equal battles would give different texts.
  return sideText(b, !b.mirrored) + "\n" + sideText(b, b.mirrored) + "\nlast " + std::to_string(b.lastDamage.value_or(0));
}

}  // namespace gen1
