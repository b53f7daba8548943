// Friendship lost by fainting depends on the level difference. The older pair compares with the other battler of the running script, not
// with the strongest foe.
#include "gen3/battle/dunlow_policies.hpp"
#include "gen3/battle/positions.hpp"

namespace gen3::dunlow {

static std::optional<int> idOf(const Gen3Battler* who) { return who ? std::optional(int(who->id)) : std::nullopt; }

// The lowest position that is occupied, or 0 if none is.
static int firstPresent(const Gen3BattleState& st) {
  for (int position = 0; position < (st.isDouble ? 4 : 2); ++position)
    if (st.isPresent(position)) return position;
  return 0;
}

void FaintMemory::setScriptBattlers(Adapter& adapter, const Gen3Battler* attacker, const Gen3Battler* target) const {
  adapter.faintRoles = {idOf(attacker), idOf(target), {}};
}

static const Gen3Battler* seederOf(const Gen3BattleState& st, const Gen3Battler& who) {
  if (!who.expSeeded || !who.expSeedSource) return nullptr;
  // In a single battle the position follows from the seeder's side, in a double battle from its
  // id. Whoever stands there now is taken, even if the seeder has been replaced.
  const int position = st.isDouble ? int(who.expSeedSource->id) : who.expSeedSource->side == Side::Player ? 0 : 1;
  const Gen3Battler* seeder = st.isPresent(position) ? st.at(position) : nullptr;
  return Adapter::isFainted(seeder) || Adapter::isFainted(&who) ? nullptr : seeder;
}

// Sets the two roles for a step that no move started. With a battler given, it is the attacker,
// and its seeder or else the first one present is the target.
void FaintMemory::prepareStep(Adapter& adapter, const Gen3Battler* who, std::string_view phase) const {
  const Gen3BattleState& st = adapter.st;
  Adapter::FaintRoles& roles = adapter.faintRoles;
  if (who) {
    const Gen3Battler* seeder = phase == "leech_seed" ? seederOf(st, *who) : nullptr;
    roles.attacker = who->id;
    roles.target = seeder ? int(seeder->id) : firstPresent(st);
  } else if (phase == "fainted_actions" || phase == "perish_song") {
    // Only the target changes; the attacker stays as the step before left it.
    roles.target = st.isDouble ? 3 : 1;
  } else if (phase != "future_sight") {
    roles.attacker = roles.target = firstPresent(st);
  }
  roles.phase = phase;
}

using Snapshot = std::array<int, 3>;  // the other battler's position, then both levels: its own first

// The levels are copied now, so a snapshot stays valid if the other battler leaves later. Without
// the other battler, or without a creature behind either of them, there is none.
static std::optional<Snapshot> compare(const Gen3BattleState& st, const Gen3Battler& who, const std::optional<int>& other) {
  const Gen3Battler* against = other ? st.at(*other) : nullptr;
  if (!against || !against->dez || !who.dez) return {};
  return Snapshot{*other, who.dez->level, against->dez->level};
}

static std::optional<Snapshot> byScript(const Gen3BattleState& st, const Gen3Battler& who, const FaintScript& script) {
  const bool attacker = script.selector == 1;
  // The selector says which of the two is fainting. If that is not this battler, the script tells
  // nothing about it.
  if ((attacker ? script.attacker : script.target) != int(who.id)) return {};
  return compare(st, who, attacker ? script.target : script.attacker);
}

static std::optional<Snapshot> byRoles(const Adapter& adapter, const Gen3Battler& who) {
  const Adapter::FaintRoles& roles = adapter.faintRoles;
  // If both roles name the same battler, it is compared with itself. The levels are then equal,
  // and apply() changes nothing.
  if (roles.attacker == int(who.id)) return compare(adapter.st, who, roles.target);
  return roles.target == int(who.id) ? compare(adapter.st, who, roles.attacker) : std::nullopt;
}

void FaintMemory::capture(Adapter& adapter, Gen3Battler& who) const {
  // In these two phases the fainting battler takes the attacker's role, so byRoles() finds it and
  // compares it with the target.
  if (adapter.faintRoles.phase == "weather_continue" || adapter.faintRoles.phase == "perish_song") adapter.faintRoles.attacker = who.id;
  // Erased first, so that an older snapshot does not survive when no new one can be taken.
  adapter.faintSnapshots.erase(&who);
  if (const auto taken = byRoles(adapter, who)) adapter.faintSnapshots[&who] = *taken;
}

bool FaintMemory::apply(Adapter& adapter, Gen3Battler& who, const FaintScript* script) const {
  // Taken out of the map in any case, even if the script decides, so it cannot serve a later
  // fainting.
  const auto pending = adapter.faintSnapshots.extract(&who);
  // The running script goes first, then the snapshot from capture(), then the roles as they are
  // now.
  const auto taken = script ? byScript(adapter.st, who, *script) : pending ? std::optional(pending.mapped()) : byRoles(adapter, who);
  if (!taken || !adapter.st.isPresent(who.id) || !adapter.st.session) return false;
  const auto [other, level, theirs] = *taken;
  const BattleEnv& env = *adapter.st.env;
  // Only a higher level on the other side matters: 20 against 35 is passed on, while 35 against 20
  // or equal levels return false.
  return theirs > level && env.creatures.adjustFriendshipOnBattleFaint(
                               *who.dez, level, theirs, {.mapSec = env.mapSection ? env.mapSection() : std::optional<int>()});
}

}  // namespace gen3::dunlow
