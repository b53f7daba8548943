// Moves that take a creature off the field.
#include "core/ids/gen2_moves.hpp"
#include "gen2/battle/move_effects.hpp"

namespace gen2 {

// Makes a member of a side's party its active creature.
static Ref<Dez> bringIn(Battle& b, std::string_view side, int place) {
  bool players = side == sides::PLAYER;
  // The active creature and its index must change together, since bench uses the index to leave
  // the active one out.
  Ref<Dez> dez = Dez::at(players ? *b.party : *b.enemyParty, place);
  (players ? b.player : b.enemy) = dez;
  (players ? b.playerIndex : b.enemyIndex) = place;
  // A newcomer of the player joins the participants so far, while a new enemy starts their list
  // afresh.
  if (players)
    b.participants->set(place, true);
  else
    resetParticipants(b);
  return dez;
}

// Lists places, counted from 1, of able members other than the active one. In a party of three
// with place 1 active and place 2 not able, the result is {3}. Empty means that nobody can come
// in.
static std::vector<int> bench(const Battle& b, const Dez& active) {
  Table& party = b.partyOf(active);
  int own = b.player == &active ? b.playerIndex : b.enemyIndex;
  std::vector<int> places;
  for (int place = 1; place <= int(party.length()); ++place)
    if (Ref<Dez> dez = Dez::at(party, place); place != own && dez && dez->able()) places.push_back(place);
  return places;
}

static void batonPass(const MoveUse& m) {
  Battle& b = m.b;
  std::vector<int> others = bench(b, m.user);
  if (others.empty()) return m.fail();
  // Copied now, because the user is no longer the active creature when the later lines need them.
  std::string side(b.sideOf(m.user)), name = m.userName();
  // This Ref keeps the object alive while clearVolatile takes it from the user; the receiver gets
  // the same object below.
  Ref<Volatile> baton(&volatileOf(m.user));
  Effects::dropForBatonPass(*baton);
  clearVolatile(b, &m.user);
  // Copied moves, changed types and the remembered last move belong to the passer and must not
  // reach the receiver.
  baton->mimicMoves = nullptr;
  baton->types = {};
  baton->lastMoveKept.reset();
  emit(b, "baton-pass", side, b.game.strings("%s passed the baton!", name))->index = others.front();
  Ref<Dez> receiver = bringIn(b, side, others.front());
  // Has to follow bringIn, which supplies the receiver. The side's stages are left alone here, in
  // contrast to dragOut.
  receiver->volatiles = baton;
  clearCounterMoves(b, *receiver);
  emitSend(b, receiver, b.game.strings("Go! %s!", dezName(receiver.get())));
}

// --- forced or by choice

static bool isEscapeForbidden(const Battle& b) { return b.battleType == BATTLETYPE_FORCESHINY || b.battleType == BATTLETYPE_TRAP; }

static bool strongEnough(const MoveUse& m) {
  int own = m.user.level, other = m.target.level;
  // An equal or higher level succeeds without a roll. Level 20 against 40 rolls below min(256, 61)
  // and needs at least 40 / 4 = 10, so 51 of 61 results succeed.
  return own >= other || rollBelow(m.b, std::min(256, own + other + 1)) >= other / 4;
}

static void flee(const MoveUse& m, const Dez& who, std::string_view line) {
  // Worded before endBattle, so the line does not depend on anything that call changes.
  std::string text = m.b.game.strings(line, battlerName(m.b, &who));
  endBattle(m.b, "fled");
  emit(m.b, "run", m.b.sideOf(who), text);
}

static void dragOut(const MoveUse& m) {
  Battle& b = m.b;
  std::vector<int> others = bench(b, m.target);
  // Works when the other side moved first in the turn and has somebody on the bench.
  if (b.firstMover == b.sideOf(m.user) || others.empty()) return m.fail();
  std::string side(b.sideOf(m.target));
  int place = others[b.random(int(others.size()))];
  clearVolatile(b, &m.target);
  Ref<Dez> incoming = bringIn(b, side, place);
  // The newcomer starts without the stat changes of the one it replaces.
  b.stages->of(side) = make<Stages>();
  if (side == sides::PLAYER) checkAmuletCoin(b, *incoming);
  emitSend(b, incoming, b.game.strings("%s was dragged out!", dezName(incoming.get())));
  breakTrapsOnSend(b, *incoming);
  // Comes after the sending, so the newcomer is seen to arrive before it is hurt.
  spikesDamage(b, *incoming);
  b.forcedSwitch = true;
}

static void forceSwitch(const MoveUse& m) {
  if (isEscapeForbidden(m.b) || m.misses()) return m.fail();
  // Against a trainer the target is exchanged whatever the levels; in the wild the level test
  // decides and the battle ends.
  if (!m.b.wild) return dragOut(m);
  if (!strongEnough(m)) return m.fail();
  flee(m, m.target, m.moveId == moves::ROAR ? "%s fled in fear!" : "%s was blown away!");
}

static void teleport(const MoveUse& m) {
  // The flag sits on the creature that does the trapping, so it is read from the opponent of the
  // one that wants to leave.
  bool pinned = volatileOf(m.target).trapsTarget.value_or(false);
  // The level roll stands last, so none is made when another reason already stops the move.
  if (isEscapeForbidden(m.b) || pinned || !m.b.wild || !strongEnough(m)) return m.fail();
  flee(m, m.user, "%s fled from battle!");
}

static constexpr MoveRow SWITCH_MOVES[] = {
    {effects::EFFECT_BATON_PASS, batonPass},
    {effects::EFFECT_FORCE_SWITCH, forceSwitch},
    {effects::EFFECT_TELEPORT, teleport},
};
std::span<const MoveRow> switchMoves() { return SWITCH_MOVES; }

}  // namespace gen2
