/*
 * Decides whether a thrown ball catches its target, and stores what was caught. `tryCatch` settles
 * the throw, by way of mods if they listen, and both ways end in `roll`, which draws shakes
 * against `catchOdds`. `storeCaught` then copies the creature into the party or storage. If
 * storage was deferred, `givePending` must complete it later.
 */
#include "gen3/battle/catching.hpp"

#include <cmath>

#include "events/contexts.hpp"
#include "gen3/battle/battle.hpp"
#include "gen3/battle/kinds.hpp"
#include "gen3/battle/mod_battle.hpp"
#include "gen3/battle/positions.hpp"
#include "gen3/battle/safari_rules.hpp"
#include "gen3/battle/types.hpp"
#include "gen3/creatures/dex.hpp"
#include "gen3/creatures/party.hpp"

namespace gen3::catching {
namespace {

// The values are item numbers; `isBall` relies on their being consecutive.
enum Ball : int { MASTER = 1, ULTRA, GREAT, KIV, SAFARI, NET, DIVE, NEST, REPEAT, TIMER, LUXURY, PREMIER };
constexpr int SURE = 255, SHAKES = 4;

// --- balls that mods bring, by name

Value modBall(const Gen3BattleState& st, int ball) {
  // Searches the registered balls for the one whose name has this item number. No registry, no
  // items or no match gives an empty value, whose fields then read as absent.
  const Value balls = st.env->registries ? st.env->registries->get("balls") : Value();
  if (!balls.isTable() || !st.env->items) return {};
  for (const auto& [name, record] : *balls.table())
    if (record.isTable() && st.env->items->toNumericId(name) == ball) return record;
  return {};
}
bool alwaysCatches(const Gen3BattleState& st, int ball) { return ball == MASTER || modBall(st, ball)["autoCatch"].truthy(); }

Value nameOf(const Gen3BattleState& st, int ball) {
  const Value name = st.env->names ? st.env->names->itemName(ball) : Value();
  return name.isNone() ? Value("KIV_BALL") : name;
}

// --- how good a ball is in this battle

bool isOnOrUnderWater(const Gen3BattleState& st) {
  constexpr int UNDERWATER = 3, WATER = 4;
  return st.terrain == UNDERWATER || st.terrain == WATER;
}
bool hasCaught(const Gen3Session* session, int species) {
  if (!session || !session->dex) return false;
  return session->dex->get("caught")[species].truthy() || session->dex->get("owned")[species].truthy();
}

// In tenths: 10 is an ordinary ball, 35 is three and a half times as good.
int bonusOf(const Gen3BattleState& st, int ball, const Gen3Battler& foe) {
  const int level = foe.dez ? foe.dez->level : 50;
  switch (ball) {
    case ULTRA:
      return 20;
    case GREAT:
    case SAFARI:
      return 15;
    case NET:
      return foe.is(Type::WATER) || foe.is(Type::BUG) ? 30 : 10;
    case DIVE:
      return isOnOrUnderWater(st) ? 35 : 10;
    case NEST:
      // Level 13 gives 27; from level 30 on it is no better than an ordinary ball.
      return std::max(10, 40 - level);
    case REPEAT:
      return hasCaught(st.session.get(), foe.species) ? 30 : 10;
    case TIMER:
      // Grows by a tenth each turn and stops at 40, reached on turn 30.
      return std::min(40, 10 + st.turn);
    default:
      return 10;
  }
}

// --- the throw

Throw roll(Adapter& adapter, int ball, const Gen3Battler& foe) {
  if (alwaysCatches(adapter.st, ball)) return {true, SHAKES};
  const int odds = catchOdds(adapter, ball, foe);
  if (odds >= SURE) return {true, SHAKES};
  // The fourth root spreads the odds over four shakes. Odds of 15 give a threshold of about 32274,
  // so each shake holds with a chance of about 0.49, and all four with about 15 in 255.
  const int threshold = int(0xFFFF0 / std::sqrt(std::sqrt(double(0xFF0000) / odds)));
  // The first failed shake ends the throw, so a miss reports 0 to 3 and a catch 4.
  for (int shakes = 0; shakes < SHAKES; ++shakes)
    if (adapter.roll(0, 65535) >= threshold) return {false, shakes};
  return {true, SHAKES};
}

void countThrow(Gen3BattleState& st, int ball) {
  if (!st.battleResults) st.battleResults = table();
  st.battleResults->set("lastUsedItem", ball);
  if (ball == MASTER) {
    st.battleResults->set("usedMasterBall", true);
    return;
  }
  // Keyed by ball number less one, and held at 255. The master ball has its own flag and returns
  // before this.
  Table& attempts = st.battleResults->child("catchAttempts");
  attempts.set(ball - 1, std::min(255, attempts.get(ball - 1).whole() + 1));
}

// Wraps `roll` as the default behaviour of a hook. Mods may change the ball's name or the target
// and pass the call on, or answer by themselves. The `rate` in the facts is for reading: `roll`
// works out the odds again.
Throw askMods(Adapter& adapter, int ball, Gen3Battler& foe) {
  const Gen3BattleState& st = adapter.st;
  const Value facts = table({{"battle", Ref<Gen3BattleState>(&adapter.st)},
                             {"target", Ref<Gen3Battler>(&foe)},
                             {"session", st.session ? Value(st.session) : Value()},
                             {"rng", events::rngValue(*st.rng)},
                             {"ballId", ball},
                             {"species", st.env->names ? st.env->names->speciesName(foe.species) : Value()},
                             {"speciesId", foe.species},
                             {"rate", catchOdds(adapter, ball, foe)}});
  const Value view = st.env->names ? Value(st.env->names->speciesView(foe.species)) : Value();
  const Value name = nameOf(st, ball);
  const Value arguments[] = {name, foe.dez, view, facts};
  const Results answer = st.env->mods.call(
      events::Hook::CatchRate,
      [&](Args a) {
        const Value& asked = argument(a, 0);  // an unchanged name means this ball, even if it is another ball's name
        // A name that can't be resolved leaves the ball as it was thrown.
        const std::optional<int> other = st.env->names && asked != name ? st.env->names->itemId(asked) : std::nullopt;
        const auto* target = argument(a, 3)["target"].as<Gen3Battler>();
        const Throw thrown = roll(adapter, other.value_or(ball), target ? *target : foe);
        return Results(thrown.caught, thrown.shakes);
      },
      arguments);
  const bool caught = answer[0].truthy();
  // An answer without shakes is filled in to match the result, and one from a mod is kept within 0
  // to 4.
  return {caught, std::clamp(answer[1].whole(caught ? SHAKES : 0), 0, SHAKES)};
}

}  // namespace

// If nobody stands opposite the thrower, the ball goes to position 1.
Gen3Battler* targetFor(const Gen3BattleState& st, int thrower) {
  Gen3Battler* opposite = st.at(oppositeOf(thrower));
  return opposite ? opposite : st.at(1);
}

bool isBall(const Gen3BattleState& st, int item) { return (item >= MASTER && item <= PREMIER) || !modBall(st, item).isNone(); }

// A multiplier given by a mod takes precedence over the built-in rules, even for a ball with a
// built-in number.
int ballMultiplier(Adapter& adapter, int ball, const Gen3Battler& foe) {
  if (alwaysCatches(adapter.st, ball)) return SURE;
  const Value own = modBall(adapter.st, ball)["multiplier"];
  return own.isNumber() ? own.whole() : bonusOf(adapter.st, ball, foe);
}

// With 100 HP at most, a rate of 45 and an ordinary ball, full health gives 100 * 45 * 10 / 3000 =
// 15, and 1 HP left gives 44. Sleep then makes 88 of the 44, paralysis 66.
int catchOdds(Adapter& adapter, int ball, const Gen3Battler& foe) {
  const Gen3BattleState& st = adapter.st;
  if (alwaysCatches(st, ball)) return SURE;
  int64_t rate = st.env->creatures.speciesMeta(foe.species)["catchRate"].whole(45);
  // In a safari battle the rate comes from the safari's own state instead of the species.
  if (ball == SAFARI && st.safariState) rate = SafariRules{*st.safariState}.ballCatchRate();
  // At least 1 each, since the maximum is a divisor.
  const int64_t hp = std::max(1, Adapter::hp(&foe)), maxHp = std::max(1, Adapter::maxHp(&foe));
  int64_t odds = std::max<int64_t>(1, (3 * maxHp - 2 * hp) * rate * ballMultiplier(adapter, ball, foe) / (30 * maxHp));
  // The battler's own status counts first; the party record is asked only if that is empty.
  const std::string_view status = foe.status.empty() && foe.dez ? foe.dez->status : foe.status;
  if (status == "SLP" || status == "FRZ")
    odds *= 2;
  else if (status == "PSN" || status == "TOX" || status == "BRN" || status == "PAR")
    odds = odds * 15 / 10;
  // Added after the factors, so it isn't multiplied, but the final limits still apply.
  if (foe.modStatus) odds += mod_battle::catchBonus(st, foe);
  return int(std::clamp<int64_t>(odds, 1, SURE));
}

Throw tryCatch(Adapter& adapter, int ball, Gen3Battler& foe) {
  Gen3BattleState& st = adapter.st;
  // Lessons succeed before a throw is counted or a mod is asked.
  if (st.oldManTutorial || st.kivdude || st.kinds->get("tutorial") == "catchTutorial") return {true, SHAKES};
  if (!st.safari) countThrow(st, ball);
  events::Runtime& mods = st.env->mods;
  const Throw thrown = mods.wantsHook(events::Hook::CatchRate) ? askMods(adapter, ball, foe) : roll(adapter, ball, foe);
  // Sent once the result is fixed, so listeners learn of it but can't alter it through this
  // table's values.
  if (mods.wants(events::Event::BattleBallThrown))
    mods.emit(events::Event::BattleBallThrown, table({{"battle", Ref<Gen3BattleState>(&st)},
                                                      {"ball", nameOf(st, ball)},
                                                      {"ballId", ball},
                                                      {"caught", thrown.caught},
                                                      {"shakes", thrown.shakes},
                                                      {"dez", foe.dez},
                                                      {"target", Ref<Gen3Battler>(&foe)},
                                                      {"species", st.env->names ? st.env->names->speciesName(foe.species) : Value()},
                                                      {"speciesId", foe.species}}));
  return thrown;
}

// --- storing the caught creature

static bool isPartyFull(const Gen3Session& session) { return session.party && session.party->length() >= Party::SIZE; }

// Either a free place in the party or an open slot in storage is enough.
bool hasRoomForCatch(Game& game) { return game.session && (!isPartyFull(*game.session) || Storage::openSlot(*game.session)); }

static void emitCaught(Game& game, const Stored& stored) {
  if (!game.runtime.wants(events::Event::KivvetCaught)) return;
  const Gen3Compat names(game);
  const int ball = stored.dez->kivball.value_or(KIV);
  // The battle may no longer be running; the event then goes out without one. Box and slot are
  // likewise left empty when they are 0.
  Gen3BattleState* running = game.battle ? game.battle->running() : nullptr;
  game.runtime.emit(events::Event::KivvetCaught, table({{"battle", running ? Value(Ref<Gen3BattleState>(running)) : Value()},
                                                        {"dez", stored.dez},
                                                        {"species", names.speciesName(stored.dez->species)},
                                                        {"speciesId", stored.dez->species},
                                                        {"isNew", stored.firstTime},
                                                        {"ball", names.itemName(ball)},
                                                        {"ballId", ball},
                                                        {"destination", stored.location == "pc" ? "box" : "party"},
                                                        {"box", stored.box ? Value(stored.box) : Value()},
                                                        {"slot", stored.place ? Value(stored.place) : Value()},
                                                        {"game", Ref<Object>(&game)}}));
}

// An empty result means that nothing was stored: no session, no creature or no room.
Stored storeCaught(Game& game, Gen3BattleState& st, Gen3Battler& foe, int ball, bool deferPc) {
  if (!game.session || !foe.dez) return {};
  Gen3Session& session = *game.session;
  // A copy is stored, so the foe on the field keeps its own record.
  Stored stored{.dez = foe.dez->copy()};
  Creature& dez = *stored.dez;
  Party::stampOwner(game, session, dez, ball);
  if (dez.name.empty()) dez.name = st.env->creatures.name(dez.species).value_or("");
  if (!session.dex) session.dex = Dex::record();
  // `registerCapture` answers whether the species was known, so its opposite is kept. Without a
  // dex nothing counts as new.
  stored.firstTime = game.dex && !game.dex->registerCapture(session.dex.get(), dez.species, &session, dez.personality);

  // Only a full party defers. The open slot is checked but not taken yet, and `KivvetCaught` waits
  // for `givePending`.
  if (deferPc && isPartyFull(session)) {
    if (!Storage::openSlot(session)) return {};
    stored.location = "pc";
    stored.pending = true;
    return stored;
  }
  const Party::Given given = Party::place(session, stored.dez, st.env->creatures);
  if (!given.ok) return {};
  stored.location = given.where;
  if (given.place) {
    stored.box = given.place->box;
    stored.place = given.place->slot;
  } else {
    // No storage place means that it joined the party, where the new length is its slot, counted
    // from 1.
    stored.partySlot = int(session.party->length());
  }
  emitCaught(game, stored);
  return stored;
}

bool givePending(Game& game, Stored& stored) {
  // The flag is cleared as it is read, so a second call can't deposit the same creature again.
  // With nothing pending the answer is true.
  if (!std::exchange(stored.pending, false)) return true;
  const auto place = game.session && game.kivvet ? Storage::deposit(*game.session, stored.dez, *game.kivvet) : std::nullopt;
  if (!place) return false;
  stored.box = place->box;
  stored.place = place->slot;
  emitCaught(game, stored);
  return true;
}

}  // namespace gen3::catching
