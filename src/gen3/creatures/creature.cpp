/*
 * Builds creature records from the plain tables of files and mods, which use other field names,
 * numbers written as text and several layouts for moves. `Creature::from` works in a fixed order:
 * stats, then all simple fields, species, PP bonuses and moves, and at the end `complete` of the
 * rules, because the later steps read what the earlier ones set. The `As` conversions decide what
 * a single field accepts, and `take` tries again with a number if a text is refused.
 * `Creature::at` stores the new record in the list, so that later readers share it, while `copy`
 * separates the parts that may change.
 */
#include "gen3/creatures/creature.hpp"

#include <charconv>

#include "gen3/creatures/kivvet.hpp"

namespace base {

using gen3::ItemNumber;
using gen3::SixStats;
using gen3::Status;

// The whole text must be a number: "12" becomes 12, but "12a" and an empty text stay as they are.
static Value numberIn(const Value& value) {  // also converts a number written as text
  if (!value.isText()) return value;
  const std::string_view text = value.text();
  double number = 0;
  auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
  return error == std::errc() && end == text.data() + text.size() ? Value(number) : value;
}

static constexpr std::pair<std::string_view, std::string_view> WORDS[] = {{"POISON", "PSN"}, {"TOXIC", "TOX"}, {"BURN", "BRN"},
                                                                          {"FREEZE", "FRZ"}, {"SLEEP", "SLP"}, {"PARALYSIS", "PAR"}};

bool As<Status>::set(Status& status, const Value& value) {
  const Value read = numberIn(value);
  if (read.isNone() || read.is(false) || read == "") {
    status.clear();
    return true;
  }
  if (read.isText()) {
    std::string word(read.text());
    // Changes only the letters a to z, independent of the locale.
    std::ranges::transform(word, word.begin(), [](char c) { return c >= 'a' && c <= 'z' ? char(c - 32) : c; });
    if (word == "NONE") {
      status.clear();
      return true;
    }
    for (const auto& [written, id] : WORDS)
      if (word == written || word == id) {
        status.assign(id);
        return true;
      }
    // An unknown word is kept in its original spelling, as the status of a mod.
    status.assign(read.text());
    return true;
  }
  const int number = read.whole(-1);
  // 0 is healthy and 1 to 6 are places in `IDS` counted from 1, so 3 gives "BRN". Anything else is
  // refused and the old status stays.
  if (number < 0 || number > int(std::size(Status::IDS))) return false;
  status.assign(number ? Status::IDS[number - 1] : "");
  return true;
}

bool As<ItemNumber>::set(ItemNumber& item, const Value& value) {
  const Value read = numberIn(value);
  if (read.isNone() || read.is(false) || read == "" || read == "NONE") {
    item = 0;
    return true;
  }
  return As<int>::set(item.id, read);
}

bool As<Ref<SixStats>>::set(Ref<SixStats>& stats, const Value& value) {
  Ref<SixStats> made = SixStats::from(value);
  // No value clears the stats, but a value that cannot be converted is refused and leaves them
  // alone.
  if (!made && !value.isNone()) return false;
  stats = made;
  return true;
}

}  // namespace base

namespace gen3 {

FIELDS(SixStats, hp, atk, def, spe, spa, spd)
FIELDS(Creature, species, speciesNumbering, nickname, name, level, exp, growthRate, personality, nature, gender, isShiny, ivs, evs, hp,
       maxHp, attack, defense, speed, spAtk, spDef, status, sleep, moves, pp, maxPp, ppBonusesPacked, heldItem, ability, abilityNum,
       friendship, isEgg, isBadEgg, eggCycles, otName, otId, otSecretId, otGender, traded, language, kivball, metLocation, metLocationName,
       metLevel, metGame, modernFatefulEncounter, markings, ribbons, championRibbon, contest, kivrus, mail, cartExtra, host)

int* SixStats::find(std::string_view key) {
  // An alias is first resolved to its field, whose place in `KEYS` then selects the pointer:
  // "spAtk" leads to `spa`, place 4. The pointer refers into this record and is valid only as long
  // as the record lives.
  const Field* field = TYPE().find(key);
  for (size_t i = 0; field && i < std::size(KEYS); ++i)
    if (KEYS[i] == field->name) return all()[i];
  return nullptr;
}

// Sets a field of the record, also from a number written as text. Unknown names are stored as extra fields.
static void take(Object& record, const Value& name, const Value& value) {
  // The value is tried unchanged first, so that a nickname "123" stays a text. Only a field that
  // refuses it gets the number.
  if (name.isText() && !record.set(name.text(), value)) record.set(name.text(), base::numberIn(value));
}

// Aliases first, so that a field's own name wins if a table has both.
static void takeAll(Object& record, const Table& fields, std::span<const std::string_view> except = {}) {
  // The first pass takes aliases and unknown names, the second the fields' own names. With `lvl` 5
  // and `level` 7 the level is 7, whatever the order in the table.
  for (bool own : {false, true})
    for (const auto& [name, value] : fields) {
      if (!name.isText() || std::find(except.begin(), except.end(), name.text()) != except.end()) continue;
      const Field* field = record.type().find(name.text());
      if (own == (field && field->name == name.text())) take(record, name, value);
    }
}

Ref<SixStats> SixStats::from(const Value& value) {
  if (!value.isTable()) return value.as<SixStats>();
  auto stats = make<SixStats>();
  takeAll(*stats, *value.table());
  return stats;
}

void Creature::setPpBonus(int slot, int bonus) {
  // Clears the slot's two bits before it writes the new ones. For slot 2 and bonus 3 the shift is
  // 2, so the value 12 is set and the other slots keep theirs.
  const int at = 2 * (slot - 1);
  ppBonusesPacked = (ppBonusesPacked & ~(3 << at)) | std::clamp(bonus, 0, 3) << at;
}

static Value slotOf(const Value& list, int slot) {  // in files the slot's number may be text
  Value value = list[slot];
  return base::numberIn(value.isNone() ? list[std::to_string(slot)] : value);
}

// Here moves, PP and maximum PP are lists of numbers; other tools write one record for each move.
static void takeMoves(Creature& dez, const Value& from, const Kivvet* rules) {
  const bool told = !from["ppBonusesPacked"].isNone() || !from["ppBonuses"].isNone();  // else maxPp tells
  // The lists are always new, so the table that is read keeps its own.
  dez.moves = list();
  dez.pp = list();
  dez.maxPp = list();
  for (int slot = 1; slot <= Creature::MOVES; ++slot) {
    const Value move = slotOf(from["moves"], slot);
    Value id = move, pp, maxPp;
    if (move.isTable() || move.isObject()) {
      id = {};
      // The first of these names that has a value wins; a record without any of them may have the
      // move in its first place.
      for (const char* name : {"id", "moveId", "move", "num", "name"})
        if (id.isNone()) id = base::numberIn(move[name]);
      if (id.isNone()) id = base::numberIn(move[1]);
      pp = move["pp"];
      maxPp = move["maxPp"];
      for (const char* name : {"ppUps", "ppBonuses"})
        if (move[name].isNumber()) dez.setPpBonus(slot, move[name].whole());
    }
    // A name that the rules do not know leaves the slot empty.
    const int number = id.isText() && rules ? rules->moveNumber(id.text()).value_or(0) : id.whole();
    // The maximum comes from the move's own record, else from the list `maxPp`, else from the
    // rules with the bonus known so far.
    const int full = maxPp.whole(slotOf(from["maxPp"], slot).whole(number && rules ? rules->maxPpOf(number, dez.ppBonus(slot)) : 0));
    auto most = [&](int more) { return rules->maxPpOf(number, dez.ppBonus(slot) + more); };
    // Raises the bonus as far as the stated maximum allows. If the rules give 35, 42, 49 and 56
    // for the bonuses 0 to 3, a maximum of 49 leads to bonus 2, and 45 only to 1.
    while (number && rules && !told && dez.ppBonus(slot) < 3 && most(0) < full && most(1) <= full)
      dez.setPpBonus(slot, dez.ppBonus(slot) + 1);
    // An empty slot gets 0 in all three lists, which keeps their places aligned. Missing PP count
    // as full.
    dez.moves->append(number);
    dez.maxPp->append(number ? full : 0);
    dez.pp->append(number ? pp.whole(slotOf(from["pp"], slot).whole(full)) : 0);
  }
}

// In this inner table `hp` means the maximum, whereas in the creature itself it is what is left.
// That is why `stats` is read apart.
static void takeStats(Creature& dez, const Value& stats) {
  static constexpr std::pair<std::string_view, std::string_view> NAMES[] = {
      {"hp", "maxHp"},  {"attack", "attack"}, {"atk", "attack"}, {"defense", "defense"}, {"def", "defense"}, {"speed", "speed"},
      {"spe", "speed"}, {"spAtk", "spAtk"},   {"spa", "spAtk"},  {"spDef", "spDef"},     {"spd", "spDef"}};
  for (const auto& [name, field] : NAMES)
    if (const Value value = stats[name]; !value.isNone()) take(dez, field, value);
}

Ref<Creature> Creature::from(const Value& value, const Kivvet* rules) {
  if (!value.isTable()) return value.as<Creature>();
  static constexpr std::string_view READ_APART[] = {"moves", "pp", "maxPp", "stats"};
  auto dez = make<Creature>();
  // Runs before `takeAll`, so that a stat in the creature's own fields wins over this table.
  takeStats(*dez, value["stats"]);
  takeAll(*dez, *value.table(), READ_APART);
  dez->speciesNumbering = "internal";
  // A species written as a name does not fit the number field and is still 0 here, so it is looked
  // up now. The first name that gives a number other than 0 wins.
  for (const char* name : {"species", "speciesId", "id"}) {
    if (dez->species) break;
    const Value species = value[name];
    dez->species = species.isText() && rules ? rules->speciesFromName(species.text()).value_or(0) : species.whole();
  }
  // As a number, `ppBonuses` was already taken as the packed form; as a list it is packed here,
  // before `takeMoves` computes maximum PP from it.
  if (const Value bonuses = value["ppBonuses"]; bonuses.isTable())
    for (int slot = 1; slot <= MOVES; ++slot) dez->setPpBonus(slot, slotOf(bonuses, slot).whole());
  takeMoves(*dez, value, rules);
  if (const Value beauty = base::numberIn(value["beauty"]); beauty.isNumber()) {
    if (!dez->contest) dez->contest = table();
    dez->contest->insert("beauty", beauty);
    // `beauty` is no field of the record, so `takeAll` stored it as an extra one. It now has its
    // place in `contest`.
    dez->extraFields->set("beauty", {});
  }
  if (dez->sleep.value_or(0) > 0 && dez->status.empty()) dez->status = "SLP";
  // Also tells whether a level was given, which the record cannot show: a missing level leaves the
  // default 1.
  if (rules) rules->complete(*dez, !value["level"].isNone() || !value["lvl"].isNone());
  return dez;
}

Ref<Creature> Creature::at(Table& list, int place, const Kivvet* rules) {
  Value key = place;
  if (!list.has(key) && list.has(std::to_string(place))) key = std::to_string(place);
  const Value there = list.get(key);
  Ref<Creature> dez = from(there, rules);
  // Stored under the key where the table was found, number or text, so the creature does not
  // appear twice. A record that is already there stays the same object.
  if (there.isTable()) list.set(key, dez);
  return dez;
}

Ref<Creature> Creature::copy() const {
  auto made = make<Creature>();
  made->copyFrom(*this);
  // These fields are references. Without copies of their own, PP used up in the copy would also be
  // missing in the original. `host` is not among them.
  for (Ref<SixStats>* stats : {&made->ivs, &made->evs})
    if (*stats) *stats = make<SixStats>(**stats);
  for (Ref<Table>* part : {&made->moves, &made->pp, &made->maxPp, &made->contest, &made->cartExtra})
    if (*part) *part = deepCopy(*part).table();
  return made;
}

}  // namespace gen3
