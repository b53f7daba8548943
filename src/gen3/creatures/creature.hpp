// `Creature`: a creature of generation 3. Change a record in place and never replace it by a copy: mods compare references, and battles and
// the daycare share them. Tools and older saves use other names for many fields; `ALIASES` maps them.
#pragma once

#include <array>

#include "base/object.hpp"

namespace gen3 {

class Kivvet;

// A value for each stat: IVs or EVs. `spd` is Special Defence, `spe` is Speed.
struct SixStats : Object {
  RECORD(SixStats)
  static constexpr bool IS_DATA = true;
  static constexpr Alias ALIASES[] = {{"HP", "hp"},     {"attack", "atk"}, {"defense", "def"},
                                      {"speed", "spe"}, {"spAtk", "spa"},  {"spDef", "spd"}};
  static constexpr std::string_view KEYS[] = {"hp", "atk", "def", "spe", "spa", "spd"};
  int hp = 0, atk = 0, def = 0, spe = 0, spa = 0, spd = 0;

  std::array<int*, 6> all() { return {&hp, &atk, &def, &spe, &spa, &spd}; }  // in the order of `KEYS`
  int* find(std::string_view key);                                           // by any of its names; null: unknown
  int sum() const { return hp + atk + def + spe + spa + spd; }

  static Ref<SixStats> from(const Value& value);  // returns a record itself, converts a table; null for anything else
};

// "PSN" "TOX" "BRN" "FRZ" "SLP" "PAR" or a mod's; empty: healthy. Other tools write 1 to 6, in that order.
struct Status : std::string {
  static constexpr std::string_view IDS[] = {"PSN", "TOX", "BRN", "FRZ", "SLP", "PAR"};
  using std::string::string;
  using std::string::operator=;
};

struct ItemNumber {  // 0: none, which tools also write as "", "NONE" or no value
  int id = 0;
  ItemNumber(int item = 0) : id(item) {}
  operator int() const { return id; }
};

}  // namespace gen3

namespace base {

template <>
struct As<gen3::Status> {
  static Value get(const gen3::Status& status) { return status.empty() ? Value() : Value(std::string_view(status)); }
  static bool set(gen3::Status& status, const Value& value);
};
template <>
struct As<gen3::ItemNumber> {
  static Value get(const gen3::ItemNumber& item) { return item.id ? Value(item.id) : Value(); }
  static bool set(gen3::ItemNumber& item, const Value& value);
};
template <>
struct As<Ref<gen3::SixStats>> {  // converts plain tables of mods
  static Value get(const Ref<gen3::SixStats>& stats) { return Value(stats); }
  static bool set(Ref<gen3::SixStats>& stats, const Value& value);
};

}  // namespace base

namespace gen3 {

struct Creature : Object {
  RECORD(Creature)
  static constexpr bool IS_DATA = true;
  static constexpr Alias ALIASES[] = {{"speciesId", "species"},
                                      {"lvl", "level"},
                                      {"experience", "exp"},
                                      {"shiny", "isShiny"},
                                      {"dvs", "ivs"},
                                      {"currentHp", "hp"},
                                      {"maxhp", "maxHp"},
                                      {"atk", "attack"},
                                      {"def", "defense"},
                                      {"spe", "speed"},
                                      {"spa", "spAtk"},
                                      {"spatk", "spAtk"},
                                      {"specialAttack", "spAtk"},
                                      {"spd", "spDef"},
                                      {"spdef", "spDef"},
                                      {"specialDefense", "spDef"},
                                      {"status1", "status"},
                                      {"statusNum", "status"},
                                      {"sleepTurns", "sleep"},
                                      {"ppBonuses", "ppBonusesPacked"},
                                      {"item", "heldItem"},
                                      {"abilityId", "ability"},
                                      {"happiness", "friendship"},
                                      {"egg", "isEgg"},
                                      {"badEgg", "isBadEgg"},
                                      {"cycles", "eggCycles"},
                                      {"ot", "otName"},
                                      {"ot_id", "otId"},
                                      {"ball", "kivball"}};
  static constexpr int MOVES = 4, MAX_LEVEL = 100, NO_MAIL = 255;

  int species = 0;  // the edition's own number
  std::string speciesNumbering = "internal";
  std::optional<std::string> nickname;
  std::string name;  // the species' name when the creature was made
  int level = 1, exp = 0;
  std::optional<int> growthRate;  // absent: the species'
  uint32_t personality = 0;
  std::optional<int> nature;  // absent, like the next two: follows from the personality
  std::optional<std::string> gender;
  std::optional<bool> isShiny;
  Ref<SixStats> ivs, evs;

  std::optional<int> hp;  // absent: full
  int maxHp = 0, attack = 0, defense = 0, speed = 0, spAtk = 0, spDef = 0;
  Status status;
  std::optional<int> sleep;     // remaining turns
  Ref<Table> moves, pp, maxPp;  // four each; an empty slot is 0
  int ppBonusesPacked = 0;      // two bits a slot, the first lowest
  ItemNumber heldItem;
  std::optional<int> ability, abilityNum;  // the ability itself, which wins; otherwise which of the species' two
  int friendship = 0;                      // for an egg the remaining cycles
  std::optional<bool> isEgg, isBadEgg;
  std::optional<int> eggCycles;

  std::optional<std::string> otName;
  std::optional<uint32_t> otId;  // 16 bits; with the secret id in the upper half if `otSecretId` is absent
  std::optional<int> otSecretId, otGender;
  std::optional<bool> traded;
  std::optional<int> language, kivball;
  std::optional<int> metLocation;  // a map section
  std::optional<std::string> metLocationName;
  std::optional<int> metLevel;
  Value metGame, modernFatefulEncounter;
  int markings = 0;
  uint32_t ribbons = 0;
  Value championRibbon;
  Ref<Table> contest;  // `cool` `beauty` `cute` `smart` `tough` `sheen`
  int kivrus = 0;      // 0: never had it
  std::optional<int> mail;
  Ref<Table> cartExtra;
  Ref<Table> host;  // the creature of another generation's party that this record represents

  int hpLeft() const { return hp.value_or(maxHp); }
  bool egg() const { return isEgg.value_or(false); }
  bool able() const { return species && !egg() && hpLeft() > 0; }
  int move(int slot) const { return moves ? moves->get(slot).whole() : 0; }  // slots from 1; 0: empty
  int ppBonus(int slot) const { return ppBonusesPacked >> 2 * (slot - 1) & 3; }
  void setPpBonus(int slot, int bonus);

  // The creature at a place of a party or box; null: none. A plain table, as files and mods have them, is replaced by a record in the list.
  // `rules` translate names of species and moves and compute missing fields.
  static Ref<Creature> at(Table& list, int place, const Kivvet* rules);
  static Ref<Creature> from(const Value& value, const Kivvet* rules);  // the same for a single value
  Ref<Creature> copy() const;                                          // a deep copy of everything that a battle or a trade may change
};

}  // namespace gen3
