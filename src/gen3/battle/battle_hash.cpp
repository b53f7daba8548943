/*
 * Boils a battle state down to short texts that two linked machines can compare, whichever seat
 * each has. BattleHash::of writes four raw texts, for the battlers in front, their passing
 * conditions, the parties and the field, and hashes them one by one, adding the number passed as
 * drawn; value folds the parts into one hash. The writers build the text in a fixed order and with
 * separators, so equal states give equal text. The second seat's view is turned round first,
 * because each machine counts itself as the player.
 */
#include "gen3/battle/battle_hash.hpp"

#include <charconv>

#include "gen3/battle/positions.hpp"

namespace gen3 {

std::string fnv(std::string_view text) {
  // This is 32-bit FNV-1a: each byte is mixed in before the multiplication, which wraps at 32
  // bits. The cast keeps bytes above 127 from being sign-extended where char is signed, which
  // would give another hash there. The text "a" gives e40c292c.
  uint32_t hash = 2166136261;
  for (char c : text) hash = (hash ^ uint8_t(c)) * 16777619;
  char digits[9];
  std::snprintf(digits, sizeof digits, "%08x", hash);
  return digits;
}

// Absent, 0 and false are written differently.
static void write(std::string& to, const Value& value) {
  if (value.isText()) {
    to += value.text();
    return;
  }
  if (value.isFlag()) {
    to += value.truthy() ? 'T' : 'F';
    return;
  }
  // Tables and objects become a bare 't', so their contents don't count here; writeSorted is there
  // for tables.
  if (!value.isNumber()) {
    to += value.isNone() ? '-' : 't';
    return;
  }
  char digits[64];
  const double number = value.number();
  // Whole numbers below 1e15 go through int64_t, so 5.0 is written 5; others get six decimals, so
  // 0.5 becomes 0.500000 and smaller differences vanish.
  const bool whole = std::abs(number) < 1e15 && number == std::floor(number);
  const auto end = whole ? std::to_chars(digits, std::end(digits), int64_t(number))
                         : std::to_chars(digits, std::end(digits), number, std::chars_format::fixed, 6);
  to.append(digits, end.ptr);
}

template <class Who>
static void writePP(std::string& to, const Who& who, const Table* pp) {
  for (int slot = 1; slot <= Creature::MOVES; ++slot) {
    if (slot > 1) to += '/';
    // A slot without a move is written as absent whatever the table holds: with 15 and 20 PP in
    // the first two slots the text begins 15/20/ and each empty slot adds a dash.
    write(to, pp && who.move(slot) ? pp->get(slot) : Value());
  }
}

// The numbers, texts and flags of a record or table, sorted by name. `mirrored`: positions are turned into those of the first seat's
// machine.
static void writeSorted(std::string& to, const Value& record, bool mirrored = false) {
  std::vector<std::pair<std::string, Value>> kept;
  auto keep = [&](std::string name, Value value) {
    if (name == "id" || !(value.isNumber() || value.isText() || value.isFlag())) return;
    // Swaps 0 with 1 and 2 with 3, which is how the other machine numbers the same spots. Only
    // names ending in Id are touched, and -1 or 4 stay as they are.
    if (mirrored && name.ends_with("Id") && value.isNumber() && value.number() >= 0 && value.number() <= 3) value = value.whole() ^ 1;
    kept.emplace_back(std::move(name), std::move(value));
  };
  if (const auto* side = record.as<BattleSide>()) {
    for (const base::Field& field : side->type().fields())
      if (field.name != "spikes" || side->spikes) keep(std::string(field.name), side->get(field.name));
    if (side->extraFields)
      for (const auto& [key, value] : *side->extraFields) keep(base::toText(key), value);
  } else if (const Table* fields = record.table()) {
    for (const auto& [key, value] : *fields) keep(base::toText(key), value);
  } else {
    return write(to, record);
  }
  // Sorting takes away the order in which the table yields its keys: b=2 and a=1 become a=1,b=2 on
  // both machines.
  std::ranges::sort(kept, {}, [](const auto& field) -> const std::string& { return field.first; });
  for (const auto& [name, value] : kept) {
    if (&name != &kept.front().first) to += ',';
    to += name;
    to += '=';
    write(to, value);
  }
}

// --- the parts

static void writeActive(std::string& to, const Gen3Battler& who) {
  const Creature& dez = *who.dez;
  for (const Value& value : {Value(who.species), Value(dez.hpLeft()), Value(dez.maxHp), who.get("status"), who.get("sleepTurns")}) {
    write(to, value);
    to += ':';
  }
  const Stages& s = *who.stages;
  for (int stage : {s.attack, s.defense, s.speed, s.spAtk, s.spDef, s.accuracy}) {
    write(to, stage);
    to += '/';
  }
  // Evasion stands outside the loop so that no slash follows the last stage: seven stages of 0
  // give 0/0/0/0/0/0/0.
  write(to, s.evasion);
  to += ':';
  write(to, who.get("ability"));
  to += ':';
  write(to, int(who.item));
  to += ':';
  writePP(to, who, who.pp());
}

// Only the values of FIELDS go in, without their names, so the order of the list is part of the
// format: changing it on one machine alone changes its hash for the same battle. An absent value
// still takes its place as a dash.
static void writeVolatile(std::string& to, const Gen3Battler& who) {
  static constexpr std::string_view FIELDS[] = {"confusion",
                                                "substitute",
                                                "toxicCounter",
                                                "focusEnergy",
                                                "perishSong",
                                                "seeded",
                                                "trapped",
                                                "attracted",
                                                "disabled",
                                                "encore",
                                                "taunt",
                                                "bide",
                                                "rage",
                                                "endure",
                                                "protect",
                                                "destinyBond",
                                                "transformed",
                                                "isFirstTurn",
                                                "expCharged",
                                                "expCursed",
                                                "expDisableTurns",
                                                "expDisabledMove",
                                                "expEncoreMove",
                                                "expEncoreSlot",
                                                "expEncoreTurns",
                                                "expFocusEnergy",
                                                "expFuryCutter",
                                                "expInfatuated",
                                                "expIngrain",
                                                "expLockedMove",
                                                "expLockedSlot",
                                                "expMustRecharge",
                                                "expNightmare",
                                                "expPerishTurns",
                                                "expRampageTurns",
                                                "expRechargeTurns",
                                                "expRolloutTimer",
                                                "expSeeded",
                                                "expTauntedTurns",
                                                "expTormented",
                                                "expTransform",
                                                "expTrapTurns",
                                                "expTrapped",
                                                "expTruantCounter",
                                                "expUproarTurns",
                                                "expYawnTurns",
                                                "expWeatherFormForm"};
  for (std::string_view field : FIELDS) {
    write(to, who.get(field));
    to += ':';
  }
  writeSorted(to, who.get("volatiles"));
}

static void writeParty(std::string& to, const Gen3BattleState& st, Side side) {
  const Table& party = side == Side::Player ? *st.playerParty : *st.foeParty;
  for (int slot = 1; slot <= int(party.length()); ++slot) {
    if (slot > 1) to += ';';
    const int left = side == Side::Player ? 0 : 1;
    // A creature that stands in front is marked '*' because writeActive already covers it. The two
    // spots of a side are two apart: 0 and 2, or 1 and 3. An empty slot gets the same mark.
    auto stands = [&](int position) { return st.isPresent(position) && st.at(position)->partyIndex == slot; };
    const Ref<Creature> dez = partyDez(st, side, slot);
    if (!dez || stands(left) || stands(left + 2)) {
      to += '*';
      continue;
    }
    write(to, dez->species);
    to += ':';
    write(to, dez->hpLeft());
    to += ':';
    write(to, dez->get("status"));
    to += ':';
    write(to, int(dez->heldItem));
    to += ':';
    writePP(to, *dez, dez->pp.get());
  }
}

BattleHash BattleHash::of(const Gen3BattleState& st, uint32_t drawn) {
  BattleHash made;
  auto& [actives, volatiles, bench, field] = made.raw;
  const bool mirrored = !st.linkMaster;
  for (int place = 0; place < 4; ++place) {
    // For the second seat the places 0, 1, 2, 3 read positions 1, 0, 3, 2, so its own battlers
    // come where the first seat has its foes.
    const int position = place ^ int(mirrored);
    if (place) {
      actives += '#';
      volatiles += '#';
    }
    if (!st.isPresent(position)) {
      actives += '-';
      volatiles += '-';
      continue;
    }
    writeActive(actives, *st.at(position));
    writeVolatile(volatiles, *st.at(position));
  }
  write(field, st.weather.empty() ? Value() : Value(st.weather));
  field += ':';
  write(field, st.weatherTurns);
  // The sides are swapped in the same way, so the first seat's party and field come first on both
  // machines.
  for (Side side : {mirrored ? Side::Enemy : Side::Player, mirrored ? Side::Player : Side::Enemy}) {
    if (!bench.empty()) bench += '#';
    writeParty(bench, st, side);
    const Ref<BattleSide>& record = side == Side::Player ? st.playerSide : st.enemySide;
    field += '#';
    writeSorted(field, record, mirrored);
    field += '|';
    writeSorted(field, record->hazards, mirrored);
  }
  for (size_t part = 0; part < made.raw.size(); ++part) made.parts[part] = fnv(made.raw[part]);
  made.parts.back() = std::to_string(drawn);
  return made;
}

std::string BattleHash::value() const {
  std::string all;
  // Joined with bars and hashed once more, so one short text stands for all parts.
  for (const std::string& part : parts) all += (&part == &parts.front() ? "" : "|") + part;
  return fnv(all);
}

}  // namespace gen3
