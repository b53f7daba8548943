/*
 * Translates between the names and numbers of constants for each game. `Constants::of` turns an
 * edition into the key of its group and keeps one `ConstantSet` for each key, so the editions of a
 * group share their tables. A set builds the table of a kind at its first request, from the
 * built-in runs and then the manifests, and keeps it. Script commands bypass these tables and come
 * from a fixed list. The order of rows matters throughout, because earlier ones win.
 */
#include "gen3/session/constants.hpp"

#include <algorithm>
#include <stdexcept>

#include "base/format.hpp"
#include "gen3/session/constant_runs.hpp"
#include "import/manifest.hpp"

namespace gen3 {
namespace {

struct Group {
  std::string_view key;
  uint8_t bit;
  // A group with a single edition leaves the second place empty; `gameKey` therefore refuses an
  // empty edition before it compares.
  std::array<std::string_view, 2> editions;
};
constexpr std::array<Group, 3> GROUPS{{{"torvane", ConstantRun::TORVANE, {"torvane"}},
                                       {"brakken", ConstantRun::BRAKKEN, {"brakken", "sollow"}},
                                       {"garrith", ConstantRun::GARRITH, {"garrith", "velmar"}}}};

// The result is dereferenced without a check, so `key` must be one of the three group keys, as
// `gameKey` returns them.
const Group& groupOf(std::string_view key) {
  return *std::find_if(GROUPS.begin(), GROUPS.end(), [&](const Group& group) { return group.key == key; });
}

// For each kind the prefixes of names that can be looked up by number. Kinds without a row are only found by name.
struct Prefixes {
  std::string_view kind;
  std::array<std::string_view, 5> names;
  // Needed because an empty prefix can be a real one: `specials` has exactly one, which matches
  // any name.
  size_t count;
};
// The order within a row is the order of search: without a wanted prefix, a song's number is tried
// as `MUS_` before `SE_`.
constexpr Prefixes PREFIXES[] = {
    {"abilities", {"ABILITY_"}, 1},
    {"battle", {"BATTLE_ENVIRONMENT_", "BATTLE_TERRAIN_", "B_OUTCOME_", "B_TRANSITION_", "TRAINER_BATTLE_"}, 5},
    {"battle_string_ids", {"STRINGID_"}, 1},
    {"decorations", {"DECORCAT_", "DECOR_"}, 2},
    {"easy_chat", {"EC_GROUP_"}, 1},
    {"field_effects", {"FLDEFF_"}, 1},
    {"flags", {"FLAG_"}, 1},
    {"items", {"ITEM_"}, 1},
    {"metatile_behaviors", {"MB_"}, 1},
    {"moves", {"MOVE_"}, 1},
    {"movement", {"MOVEMENT_ACTION_", "MOVEMENT_TYPE_"}, 2},
    {"songs", {"MUS_", "SE_"}, 2},
    {"specials", {""}, 1},
    {"species", {"SPECIES_"}, 1},
    {"trainer_classes", {"FACILITY_CLASS_", "TRAINER_CLASS_"}, 2},
    {"trainers", {"TRAINER_"}, 1},
    {"vars", {"VAR_"}, 1},
    {"weather", {"COORD_EVENT_WEATHER_", "WEATHER_"}, 2},
    {"event_objects", {"OBJ_EVENT_GFX_"}, 1},
    {"region_map_sections", {"MAPSEC_"}, 1},
    {"heal_locations", {"HEAL_LOCATION_"}, 1},
};

std::span<const std::string_view> prefixesOf(std::string_view kind) {
  for (const Prefixes& row : PREFIXES)
    if (row.kind == kind) return {row.names.data(), row.count};
  return {};
}

// Unfolds a run into rows. "DAYS - - - - - NATIONAL_DEX" from 0x4040 gives DAYS 0x4040 and, after
// five skipped numbers, NATIONAL_DEX 0x4046.
void addRun(std::vector<ConstantTable::Entry>& rows, const ConstantRun& run) {
  uint32_t id = run.first;
  for (std::string_view left = run.names; !left.empty(); ++id) {
    std::string_view word = left.substr(0, left.find(' '));
    // The last word has no space behind it, so the step is limited to what is left; removing more
    // than that would be undefined.
    left.remove_prefix(std::min(word.size() + 1, left.size()));
    if (word != "-") rows.push_back({std::string(run.prefix) + std::string(word), id, run.side == ConstantRun::BOTH});
  }
}

bool isPractice(const import::Manifest& manifest) {
  return !manifest.revisions.empty() && manifest.revisions[0].label.starts_with("Practice");
}

// Group 3, number 5 becomes 3 * 65536 + 5 = 196613, and `ConstantSet::map` takes it apart by
// division and remainder. A map's number must stay below 65536.
constexpr int MAPS_A_GROUP = 1 << 16;  // a map's group and number, combined into one number

using Operands = std::array<CommandLayout::Operand, 2>;
constexpr Operands TO{{{"word", "destination"}}}, IF_TO{{{"byte", "condition"}, {"word", "destination"}}}, STANDARD{{{"byte", "function"}}},
    IF_STANDARD{{{"byte", "condition"}, {"byte", "function"}}};
struct Command {
  uint8_t groups;
  int opcode;
  std::string_view name, constant;
  const Operands* operands;
  size_t count;
};
using enum ConstantRun::Groups;
// An opcode may have several rows for different groups, as 12 has, or none for some: 11 is unknown
// in TORVANE. Lookups must therefore test the groups as well.
constexpr Command COMMANDS[] = {
    {ALL, 0, "nop", "SCR_OP_NOP", nullptr, 0},
    {ALL, 1, "nop1", "SCR_OP_NOP1", nullptr, 0},
    {ALL, 2, "end", "SCR_OP_END", nullptr, 0},
    {ALL, 3, "return", "SCR_OP_RETURN", nullptr, 0},
    {ALL, 4, "call", "SCR_OP_CALL", &TO, 1},
    {ALL, 5, "goto", "SCR_OP_GOTO", &TO, 1},
    {ALL, 6, "goto_if", "SCR_OP_GOTO_IF", &IF_TO, 2},
    {ALL, 7, "call_if", "SCR_OP_CALL_IF", &IF_TO, 2},
    {ALL, 8, "gotostd", "SCR_OP_GOTO_STD", &STANDARD, 1},
    {ALL, 9, "callstd", "SCR_OP_CALL_STD", &STANDARD, 1},
    {ALL, 10, "gotostd_if", "SCR_OP_GOTO_STD_IF", &IF_STANDARD, 2},
    {BRAKKEN | GARRITH, 11, "callstd_if", "", &IF_STANDARD, 2},
    {BRAKKEN, 12, "returnram", "", nullptr, 0},
    {GARRITH, 12, "gotoram", "", nullptr, 0},
};

}  // namespace

ConstantTable::ConstantTable(std::vector<Entry> rows, std::span<const std::string_view> prefixes)
    : prefixes_(prefixes), entries_(std::move(rows)) {
  // The index by number is collected before the rows are sorted, so that the first name of a number wins; for each name its first row wins.
  std::vector<std::pair<size_t, std::string>> numbered;
  std::vector<int64_t> ids;
  for (const Entry& entry : entries_) {
    if (!entry.counted) continue;
    auto prefix = std::find_if(prefixes_.begin(), prefixes_.end(), [&](std::string_view p) { return entry.name.starts_with(p); });
    if (prefix == prefixes_.end()) continue;
    // The name is copied, since sorting and erasing move the entries; its final position is
    // searched for afterwards.
    numbered.emplace_back(size_t(prefix - prefixes_.begin()), entry.name);
    ids.push_back(entry.id);
  }
  // The sort must be stable: rows of the same name keep their order, and `unique` then keeps the
  // first.
  std::stable_sort(entries_.begin(), entries_.end(), [](const Entry& a, const Entry& b) { return a.name < b.name; });
  entries_.erase(std::unique(entries_.begin(), entries_.end(), [](const Entry& a, const Entry& b) { return a.name == b.name; }),
                 entries_.end());
  for (size_t i = 0; i < numbered.size(); ++i) {
    auto at = std::lower_bound(entries_.begin(), entries_.end(), numbered[i].second,
                               [](const Entry& e, const std::string& n) { return e.name < n; });
    // The number comes from the row itself, not from the entry that was kept for the name. A name
    // given for 6 and 7 is thus found under both, though by name it yields 6.
    byId_.push_back({numbered[i].first, ids[i], size_t(at - entries_.begin())});
  }
  auto order = [](const Numbered& a, const Numbered& b) { return std::pair(a.prefix, a.id) < std::pair(b.prefix, b.id); };
  // Stable again, so that the binary search in `name` meets the first name given for a number.
  std::stable_sort(byId_.begin(), byId_.end(), order);
}

std::optional<int64_t> ConstantTable::id(std::string_view name) const {
  auto at = std::lower_bound(entries_.begin(), entries_.end(), name, [](const Entry& e, std::string_view n) { return e.name < n; });
  if (at == entries_.end() || at->name != name) return {};
  return at->id;
}

// Tries the prefixes in turn, or just the wanted one, and returns an empty text when nothing fits.
// The returned view points into this table.
std::string_view ConstantTable::name(int64_t id, std::string_view prefix) const {
  for (size_t p = 0; p < prefixes_.size(); ++p) {
    if (!prefix.empty() && prefixes_[p] != prefix) continue;
    auto at = std::lower_bound(byId_.begin(), byId_.end(), std::pair(p, id),
                               [](const Numbered& n, const auto& key) { return std::pair(n.prefix, n.id) < key; });
    if (at != byId_.end() && at->prefix == p && at->id == id) return entries_[at->entry].name;
  }
  return {};
}

// One byte for the opcode, four for a word and one for other operands: `goto_if` takes 1 + 1 + 4 =
// 6.
int CommandLayout::size() const {
  int size = 1;
  for (const Operand& operand : args) size += operand.kind == "word" ? 4 : 1;
  return size;
}

// Null for an unknown kind. The table is stored under the text from `KINDS`, so its key does not
// depend on the caller's string.
const ConstantTable* ConstantSet::raw(std::string_view kind) const {
  auto known = std::find(std::begin(KINDS), std::end(KINDS), kind);
  if (known == std::end(KINDS)) return nullptr;
  if (auto at = tables_.find(*known); at != tables_.end()) return &at->second;

  const Group& group = groupOf(game);
  std::vector<ConstantTable::Entry> rows;
  for (auto runs : {CONSTANT_RUNS, BATTLE_CONSTANT_RUNS, FIELD_CONSTANT_RUNS})
    for (const ConstantRun& run : runs)
      if (run.kind == kind && run.groups & group.bit) addRun(rows, run);
  // Where two editions of a group give the same name different numbers, the one listed first wins.
  // Editions without a manifest are passed over, and so are practice ones unless they are allowed.
  for (std::string_view edition : group.editions) {
    const import::Manifest* manifest = manifests_ ? manifests_->find(edition) : nullptr;
    if (!manifest || (!practice_ && isPractice(*manifest))) continue;
    const Ref<Table> given = manifests_->constants({std::string(edition)}, kind);
    for (const auto& [name, number] : *given) {
      int64_t id = number.isTable() ? int64_t(number["group"].whole()) * MAPS_A_GROUP + number["num"].whole() : int64_t(number.number());
      // Names ending in "_COUNT" are left out of the search by number, so that a count is not
      // returned as the name of an element.
      rows.push_back({toText(name), id, !toText(name).ends_with("_COUNT")});
    }
  }
  return &tables_.emplace(*known, ConstantTable(std::move(rows), prefixesOf(*known))).first->second;
}

const ConstantTable& ConstantSet::tableOf(std::string_view kind) const {
  if (const ConstantTable* table = raw(kind)) return *table;
  throw std::invalid_argument("game3 constants: no kind " + std::string(kind));
}

std::optional<int64_t> ConstantSet::id(std::string_view kind, std::string_view name) const {
  if (kind == "script_cmds") {
    for (const Command& command : COMMANDS)
      if (command.name == name && command.groups & groupOf(game).bit) return command.opcode;
    return {};
  }
  return tableOf(kind).id(name);
}

// For callers that cannot go on without the number: a missing name throws `out_of_range`, an
// unknown kind `invalid_argument`.
int64_t ConstantSet::require(std::string_view kind, std::string_view name) const {
  if (auto found = id(kind, name)) return *found;
  throw std::out_of_range(*format("game3 constants: %s has no %s %s", game, kind, name.empty() ? "nil" : name));
}

std::string_view ConstantSet::name(std::string_view kind, int64_t id, std::string_view prefix) const {
  if (kind == "script_cmds") {
    auto command = opcode(int(id));
    return command ? command->name : std::string_view();
  }
  // A prefix asked for with `specials` is dropped, because it would not equal the empty prefix of
  // that kind and nothing would be found.
  return tableOf(kind).name(id, kind == "specials" ? std::string_view() : prefix);
}

std::optional<CommandLayout> ConstantSet::opcode(int op) const {
  for (const Command& command : COMMANDS) {
    if (command.opcode != op || !(command.groups & groupOf(game).bit)) continue;
    std::span<const CommandLayout::Operand> operands;
    if (command.operands) operands = {command.operands->data(), command.count};
    return CommandLayout{command.name, game == "torvane" ? command.constant : std::string_view(), operands};
  }
  return {};
}

std::optional<MapPlace> ConstantSet::map(std::string_view name) const {
  auto place = id("map_groups", name);
  if (!place) return {};
  return MapPlace{int(*place / MAPS_A_GROUP), int(*place % MAPS_A_GROUP)};
}

std::string_view Constants::gameKey(std::string_view edition) {
  for (const Group& group : GROUPS)
    for (std::string_view id : group.editions)
      if (!edition.empty() && id == edition) return group.key;
  throw std::invalid_argument("game3 constants: no tables for game " + (edition.empty() ? "nil" : std::string(edition)));
}

// `try_emplace` builds a set just for a key that has none yet. An edition outside the groups has
// already thrown in `gameKey`.
const ConstantSet& Constants::of(std::string_view edition) const {
  const std::string_view key = gameKey(edition);
  return sets_.try_emplace(key, key, manifests_, practice_).first->second;
}

}  // namespace gen3
