/*
 * Reads and writes script flags and variables in a store whose keys may be numbers or text. Reads
 * try the number first and then its text spellings; writes clear those spellings and leave only
 * the number. The store's "version" selects the constant set that supplies names, and without one
 * only decimal and hexadecimal text is recognised. Variables from `SPECIAL_VARS` on take a
 * separate path to the "special" table, and `serialize` leaves them out.
 */
#include "gen3/session/flags.hpp"

#include <charconv>

#include "base/guard.hpp"
#include "base/object.hpp"

namespace gen3 {

static constexpr std::string_view FLAGS = "flags", VARS = "vars";

// All spellings of a number as a text key: decimal, "0x820", by name.
struct Spellings {
  // Twelve characters hold the longest results: "-2147483648" has 11, and "0x" with eight digits
  // has 10.
  std::array<char, 12> decimal, hex;
  std::string_view asDecimal, asHex, name;
  Spellings(const Spellings&) = delete;  // its views point into its own arrays

  Spellings(int id, const ConstantSet* names, std::string_view part) {
    asDecimal = {decimal.data(), size_t(std::to_chars(decimal.begin(), decimal.end(), id).ptr - decimal.data())};
    hex[0] = '0';
    hex[1] = 'x';
    char* end = std::to_chars(hex.data() + 2, hex.data() + hex.size(), unsigned(id), 16).ptr;
    // Digits become upper case while the "x" stays small, so 2090 is spelled "2090" and "0x82A".
    // Keys are compared as exact text.
    std::transform(hex.data() + 2, end, hex.data() + 2, [](char c) { return c >= 'a' ? char(c - 32) : c; });
    asHex = {hex.data(), size_t(end - hex.data())};
    // Without a set the name stays empty, and `find` and `put` skip empty keys.
    if (names) name = names->name(part, id);
  }
  std::array<std::string_view, 3> all() const { return {asDecimal, asHex, name}; }
};

FlagNames::FlagNames(const ConstantSet& set) : set_(&set) {
  static constexpr std::array<std::string_view, 8> KESTMAR{"FLASH", "CUT", "FLY", "STRENGTH", "SURF", "ROCK_SMASH", "WATERFALL", "DIVE"};
  static constexpr std::array<std::string_view, 8> DUNMERE{"CUT", "FLASH", "ROCK_SMASH", "STRENGTH", "SURF", "FLY", "DIVE", "WATERFALL"};
  static constexpr std::array<std::string_view, 8> NAMES{"FLAG_BADGE01_GET", "FLAG_BADGE02_GET", "FLAG_BADGE03_GET", "FLAG_BADGE04_GET",
                                                         "FLAG_BADGE05_GET", "FLAG_BADGE06_GET", "FLAG_BADGE07_GET", "FLAG_BADGE08_GET"};
  const bool kestmar = set.game == "brakken";
  // Only the first badge's number is looked up; the others are taken to follow it directly. From
  // 0x820 the eighth badge is thus 0x827. The moves are paired by position, and their order
  // differs between the two tables.
  const auto first = kestmar ? std::optional<int64_t>(0x820) : set.flag(NAMES[0]);
  if (!first) return;
  for (size_t i = 0; i < NAMES.size(); ++i) BADGES.push_back({int(*first) + int(i), NAMES[i], (kestmar ? KESTMAR : DUNMERE)[i]});
}

std::optional<int> FlagNames::flag(std::string_view name) const {
  auto id = set_->flag(name);
  return id ? id : set_->flag("FLAG_" + std::string(name));
}

std::optional<int> FlagNames::var(std::string_view name) const { return set_->var(name); }

const ConstantSet* Flags::namesOf(const Value& store) const {
  const Value version = store["version"];
  if (!version.isText()) return nullptr;
  auto set = guard([&] { return &constants_.of(version.text()); });  // fails for a session within another generation's game
  return set ? *set : nullptr;
}

Value Flags::find(const Value& store, const char* part, int id) const {
  const Value values = store[part];
  const Table* table = values.table();
  if (!table || table->size() == 0) return {};
  // The number wins over any text key, and this path avoids building the spellings.
  if (const Value& value = table->get(id); !value.isNone()) return value;
  const Spellings spellings(id, namesOf(store), part);
  for (std::string_view key : spellings.all())
    if (const Value& value = table->get(key); !key.empty() && !value.isNone()) return value;
  return {};
}

void Flags::put(const Value& store, const char* part, int id, const Value& value) const {
  Value values = store[part];
  if (!values.isTable()) {
    // The new table is attached to the record before it is filled; a store that is neither a table
    // nor an object keeps nothing.
    values = table();
    if (Table* record = store.table()) record->set(part, values);
    if (Object* record = store.object()) record->set(part, values);
  }
  const Spellings spellings(id, namesOf(store), part);
  // Without this, switching off a flag stored as "0x820" would have no effect: the number would be
  // empty and `find` would fall back to the text key.
  for (std::string_view key : spellings.all())
    if (!key.empty()) values.table()->set(key, {});
  values.table()->set(id, value);
}

bool Flags::getFlag(const Value& store, int id) const { return find(store, "flags", id).is(true); }

// Off is stored as no value, which `getFlag` reads the same as a flag never set.
void Flags::setFlag(const Value& store, int id, bool on) const { put(store, "flags", id, on ? Value(true) : Value()); }

// Accepts both the running store, which has "special" itself, and a session, which has it inside
// its "store".
static Value specialsOf(const Value& store) {
  Value own = store["special"];
  return own.isTable() ? own : store["store"]["special"];
}

int Flags::getVar(const Value& store, int id) const {
  const Value value = id >= SPECIAL_VARS ? specialsOf(store)[id] : find(store, "vars", id);
  return value.whole() & 0xFFFF;
}

void Flags::setVar(const Value& store, int id, int value) const {
  // Values wrap to 16 bits: -1 is stored as 65535, and 65536 as 0.
  if (id < SPECIAL_VARS) return put(store, "vars", id, value & 0xFFFF);
  // A record without a "special" table, such as a plain save, drops the write.
  if (const Value specials = specialsOf(store); specials.isTable()) specials.table()->set(id, value & 0xFFFF);
}

bool Flags::hasBadge(const Value& store, int badge) const {
  const ConstantSet* names = namesOf(store);
  if (!names || badge < 1 || badge > 8) return false;
  const std::vector<Badge> badges = FlagNames(*names).BADGES;
  return !badges.empty() && getFlag(store, badges[size_t(badge) - 1].flag);
}

static Value numberOf(const Value& key, const ConstantSet* names, std::string_view part) {
  if (!key.isText()) return key;
  std::string_view text = key.text();
  const int base = text.starts_with("0x") ? 16 : 10;
  std::string_view digits = text.substr(base == 16 ? 2 : 0);
  int id = 0;
  // The whole text must be a number: "0x820" gives 2080, but "12ab" is not cut to 12 and is looked
  // up as a name. The prefix was removed because `from_chars` does not accept it.
  if (auto read = std::from_chars(digits.data(), digits.data() + digits.size(), id, base);
      !digits.empty() && read.ec == std::errc() && read.ptr == digits.data() + digits.size())
    return id;
  if (names)
    if (auto known = names->id(part, text)) return *known;
  return key;  // unknown: from a mod or a newer version
}

Ref<Table> Flags::serialize(const Value& store) const {
  const ConstantSet* names = namesOf(store);
  auto saved = table();
  for (std::string_view part : {FLAGS, VARS}) {
    // Taken before the check, so the result has both parts even if the store lacks one.
    Table& to = saved->child(part);
    const Value from = store[part];
    if (!from.isTable()) continue;
    for (const auto& [key, value] : *from.table())  // if a key exists as text and as a number, the number's value is newer
      if (key.isNumber() || !from.table()->has(numberOf(key, names, part))) to.set(numberOf(key, names, part), value);
  }
  return saved;
}

}  // namespace gen3
