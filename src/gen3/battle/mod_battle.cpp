// What mods register for battles: types and statuses. Effects of moves are in mod_effects.cpp, trainers' choices in mod_ai.cpp.
#include "gen3/battle/mod_battle.hpp"

#include <cmath>

#include "events/contexts.hpp"
#include "gen3/battle/types.hpp"

namespace gen3::mod_battle {

// --- registries, looked up each time

Ref<Table> recordOf(const BattleEnv& env, const char* registry, std::string_view id) {
  // An empty id is turned away before the lookup, so callers may pass a name that was never set,
  // such as the `modEffect` of an ordinary move.
  return env.registries && !id.empty() ? Ref<Table>(env.registries->get(registry)[id].table()) : nullptr;
}

// Takes whatever a mod returned: anything but a table is ignored, as are entries that are empty or
// not text. A list marked `said` has already been spoken by a built-in step and is skipped whole.
void sayAll(Adapter& adapter, const Value& lines) {
  const Table* list = lines.table();
  if (!list || list->get("said").truthy()) return;
  for (int i = 1; i <= int(list->length()); ++i)
    if (const Value& line = list->get(i); line.isText() && !line.text().empty()) adapter.say(std::string(line.text()), {});
}

// Entries belong to the creature, not to the battler, so that they outlast a switch. Asking for a
// creature without an entry adds one.
ModMemory& memoryOf(Gen3BattleState& st, const Gen3Battler& who) {
  for (ModMemory& memory : st.modMemory)
    if (memory.creature == who.dez) return memory;
  return st.modMemory.emplace_back(ModMemory{who.dez});
}

// Tries the text as given, then the name of the move it stands for, then that move's number
// written as text. A name that is no move can therefore still have an animation. An empty `seq`
// counts as missing, so the search goes on.
Ref<Table> animScript(const Table* registries, const Gen3Compat* names, const Value& move) {
  const Value all = registries ? registries->get("gen3BattleAnims") : Value();
  auto find = [&](const Value& key) {
    const Value seq = all[key.isNumber() ? toText(key) : std::string(key.text())]["seq"];
    return seq.isTable() && seq.table()->length() ? Ref<Table>(seq.table()) : nullptr;
  };
  if (Ref<Table> named = move.isText() ? find(move) : nullptr) return named;
  const std::optional<int> number = names ? names->moveId(move) : std::nullopt;
  if (!number) return nullptr;
  const Ref<Table> named = find(names->moveName(*number));
  return named ? named : find(*number);
}

// --- types: a pair that the chart has keeps its place there, since the order counts

static uint32_t physicalTypes(const Value& types) {
  // One bit per type, starting from the built-in split. For type 3 the bit is 8: "physical" sets
  // it, "special" clears it, and any other category leaves it. Types outside the chart are skipped
  // before the shift.
  uint32_t physical = PHYSICAL_TYPES;
  const Table* all = types.table();
  if (!all) return physical;
  for (const auto& [id, record] : *all) {
    const auto type = Gen3Compat::typeId(id);
    const std::string_view category = record["category"].text();
    if (!type || *type < 0 || *type >= Type::COUNT) continue;
    if (category == "physical") physical |= 1u << *type;
    if (category == "special") physical &= ~(1u << *type);
  }
  return physical;
}

void applyModTypes(BattleEnv& env) {
  const Value chart = env.registries ? env.registries->get("type_chart") : Value();
  // Starting again from the built-in chart keeps the changes of an earlier call from piling up.
  // With no matchups from mods, this chart stays in use.
  env.types = typeChart();
  env.physicalTypes = physicalTypes(chart["types"]);
  const Value matchups = chart["matchups"];
  const Table* changes = matchups.table();
  if (!changes || !changes->length()) return;
  env.modTypes.assign(env.types.begin(), env.types.end());
  for (int i = 1; i <= int(changes->length()); ++i) {
    const Value& change = changes->get(i);
    const auto attack = Gen3Compat::typeId(change["attacker"]), defend = Gen3Compat::typeId(change["defender"]);
    // The multiplier is in tenths: 20 doubles, 5 halves, 0 means no damage. A missing one becomes
    // -1 and the change is skipped, as is anything above 100.
    const int tenths = change["multiplier"].whole(-1);
    if (!attack || !defend || tenths < 0 || tenths > 100) continue;
    auto same = [&](const TypeRow& row) { return row.attack == *attack && row.defend == *defend; };
    // The search covers rows added by earlier changes too, so when two changes name the same pair,
    // the later one wins.
    if (const auto row = std::ranges::find_if(env.modTypes, same); row != env.modTypes.end())
      row->tenths = tenths;
    else  // before the rows that do not count for an identified target
      env.modTypes.insert(std::ranges::find(env.modTypes, -1, &TypeRow::attack), {*attack, *defend, tenths});
  }
  // Taken over only when all rows are in place, so that it includes every insert.
  env.types = env.modTypes;
}

// --- statuses

static Ref<Table> statusOf(const BattleEnv& env, const Gen3Battler& who) {
  return who.modStatus ? recordOf(env, "gen3Statuses", *who.modStatus) : nullptr;
}

// Called with `early` true or false, a status answers to just one of them: priority 21 acts early,
// 20 late. Only a plain false as the first result stops the move. The lines in the second result
// are said in either case, and a function that fails lets the move go on.
bool beforeMove(MoveUse& use, bool early) {
  constexpr int EARLY = 20;  // statuses with a higher priority act early
  Gen3Battler& user = *use.user;
  const Ref<Table> record = statusOf(*use.st.env, user);
  if (!record || !record->get("beforeMove").isFunction() || (record->get("beforeMovePriority").number() > EARLY) != early) return true;
  const Value given[] = {use.user, events::rngValue(*use.st.rng), Ref<Gen3BattleState>(&use.st)};
  const auto answer = use.st.env->mods.run(record->get("beforeMove"), given);
  if (!answer) return true;
  sayAll(use.adapter, (*answer)[1]);
  if (!(*answer)[0].is(false)) return true;
  user.expUnableToMove = true;
  return false;
}

void residual(Adapter& adapter, Gen3Battler& who) {
  if (Adapter::isFainted(&who) || !who.dez) return;
  const Ref<Table> record = statusOf(*adapter.st.env, who);
  if (!record || !record->get("residual").isFunction()) return;
  const int before = Adapter::hp(&who);
  const Value given[] = {Ref<Gen3Battler>(&who), events::rngValue(*adapter.st.rng), Ref<Gen3BattleState>(&adapter.st)};
  const auto answer = adapter.st.env->mods.run(record->get("residual"), given);
  if (answer) sayAll(adapter, (*answer)[0]);
  // The mod has changed the HP itself: setting them again makes the event for it.
  const int after = Adapter::hp(&who);
  if (after == before) return;
  // Putting the old HP back first lets `setHp` see a change. If the mod took 40 HP down to 35, the
  // creature is set to 40 again and then moved to 35 through the adapter.
  who.dez->hp = before;
  adapter.setHp(who, after);
}

// Saves the status and its state under the creature for `switchIn` to restore. A status with
// `cureOnSwitch` is not saved, which is what cures it.
void switchOut(Gen3BattleState& st, Gen3Battler& who) {
  const Ref<Table> record = statusOf(*st.env, who);
  if (!record || !who.dez || record->get("cureOnSwitch").truthy()) return;
  ModMemory& memory = memoryOf(st, who);
  memory.status = *who.modStatus;
  memory.state = who.modStatusState;
}

void switchIn(Gen3BattleState& st, Gen3Battler& who) {
  for (ModMemory& memory : st.modMemory) {
    if (memory.creature != who.dez || memory.status.empty()) continue;
    // A creature without HP doesn't get its status back, but the saved copy is cleared all the
    // same, so it can't return later.
    if (Adapter::hp(&who) > 0) {
      who.modStatus = memory.status;
      who.modStatusState = memory.state;
    }
    memory.status.clear();
    memory.state = nullptr;
  }
}

// Gives the stat after the status's penalty. "special" in the record covers both `spAtk` and
// `spDef`. With `div` 2, 75 becomes 37, and 1 stays 1 because the result never drops below that. A
// divisor of 1 or less doesn't reduce, and a stat that the penalty doesn't name comes back
// untouched.
int penalty(const Gen3Battler& who, const Gen3BattleState& st, std::string_view stat, int value) {
  const Ref<Table> record = statusOf(*st.env, who);
  const Value penalty = record ? record->get("statPenalty") : Value();
  const std::string_view which = penalty["stat"].text();
  if (which != stat && !(which == "special" && (stat == "spAtk" || stat == "spDef"))) return value;
  const double by = penalty["div"].number(1);
  return by > 1 ? std::max(1, int(value / by)) : std::max(1, value);
}

// The clamp bounds what a mod can add or take away; without a mod status the bonus is 0.
int catchBonus(const Gen3BattleState& st, const Gen3Battler& who) {
  const Ref<Table> record = statusOf(*st.env, who);
  constexpr int MOST = 255;
  return record ? std::clamp(record->get("catchBonus").whole(), -MOST, MOST) : 0;
}

// `hudLabel` goes first, and the status's general `label` stands in when it has none.
std::string label(const Gen3BattleState& st, const Gen3Battler& who) {
  const Ref<Table> record = statusOf(*st.env, who);
  return record ? std::string(record->get("hudLabel").text(record->get("label").text())) : std::string();
}

}  // namespace gen3::mod_battle
