/*
 * Turns the move and species data of generation 1 or 2 into rows of generation 3 numbers, and
 * carries such a table through a message and back. `OldRules::of` collects the dataset by number,
 * `build` maps it row by row through the generation's `EffectMap`, `packed` writes the result and
 * `read` accepts it only if each cell is in range. Both `build` and `read` take the table sizes
 * from `limitsOf`, so that a row's position is its move or species number. Failures come back as
 * short texts, and no partly filled table is returned.
 */
#include "link/neutral_table.hpp"

#include <bitset>

#include "gen3/battle/effect_ids.hpp"
#include "gen3/battle/types.hpp"
#include "link/packers.hpp"

namespace links {

using gen3::Effect, gen3::MoveRow, gen3::Type;

struct Limits {
  int moves, species;
};
// The one place that decides which generations have a table. For others `OldRules::of` returns
// empty rules with generation 0, which `build` then refuses as "bad_gen".
static std::optional<Limits> limitsOf(int generation) {
  if (generation == 1) return Limits{165, 151};
  if (generation == 2) return Limits{251, 251};
  return {};
}

// The position in NAMES is the type's number, so the order must stay as it is: "FIRE" is the
// eleventh name and gives 10. An unknown name gives nothing, and the caller decides whether that
// is an error.
std::optional<int> typeNumber(std::string_view name) {
  static constexpr std::string_view NAMES[Type::COUNT] = {"NORMAL", "FIGHTING", "FLYING",       "POISON",     "GROUND", "ROCK",
                                                          "BUG",    "GHOST",    "STEEL",        "CURSE_TYPE", "FIRE",   "WATER",
                                                          "GRASS",  "ELECTRIC", "PSYCHIC_TYPE", "ICE",        "DRAGON", "DARK"};
  if (name == "MYSTERY") return int(Type::MYSTERY);
  const auto at = std::ranges::find(NAMES, name);
  return at == std::end(NAMES) ? std::nullopt : std::optional(int(at - NAMES));
}

// Generation 1 lacks three of the types; for generation 2 the callers' range check of 0 to 17 is
// enough.
static bool hasType(int generation, int type) {
  return generation == 2 || (type != Type::STEEL && type != Type::MYSTERY && type != Type::DARK);
}

// --- reading an edition's data

static int numberIn(const Value& row, const char* field) { return row[field].whole(); }

OldRules OldRules::of(const Value& data, int generation) {
  const bool first = generation == 1;
  const auto limits = limitsOf(generation);
  if (!limits) return {};
  OldRules rules{.generation = generation};
  // Every number gets a default row first. A move or species that the dataset lacks keeps it, so
  // the lists have full length and later numbers do not shift.
  rules.moves.assign(size_t(limits->moves), {.effect = first ? "NO_ADDITIONAL_EFFECT" : "EFFECT_NORMAL_HIT"});
  rules.species.resize(size_t(limits->species));

  // `moveOrder` gives the move's id for each number, and `moves` has the row under that id.
  const Value order = data[first ? "constants" : "gen2Constants"]["moveOrder"], moves = data["moves"];
  for (int number = 1; number <= limits->moves; ++number) {
    const Value row = moves[order[number].text()];
    if (!row.isTable()) continue;
    // The raw chance is out of 255 and becomes a percentage; adding 127 rounds to the nearest. A
    // raw 26 gives (2600 + 127) / 255 = 10, and 77 gives 30.
    rules.moves[size_t(number - 1)] = {.effect = std::string(row["effect"].text()),
                                       .type = std::string(row["type"].text()),
                                       .power = numberIn(row, "power"),
                                       .accuracy = numberIn(row, "accuracy"),
                                       .pp = numberIn(row, "pp"),
                                       .chance = (numberIn(row, "effectChanceRaw") * 100 + 127) / 255};
  }
  if (const Table* all = data["kivvet"].table())
    for (const auto& [id, row] : *all) {
      const int number = row["dex"].whole();
      const Value stats = row["baseStats"], types = row["types"];
      // Rows outside the generation's national numbers are skipped, since the number is used as an
      // index below.
      if (!stats.isTable() || number < 1 || number > limits->species) continue;
      // Generation 1 has a single special stat, which fills both the special attack and the
      // special defence column.
      const char *attack = first ? "special" : "specialAttack", *defense = first ? "special" : "specialDefense";
      // A creature with one type gets it twice, because a table row has two type columns and
      // neither may be empty.
      const Value second = types[2].isText() ? types[2] : types[1];
      // The stats must stay in this order, with speed before the special ones: `build` copies them
      // by position into the columns of `SpeciesColumn`.
      rules.species[size_t(number - 1)] = {{std::string(types[1].text()), std::string(second.text())},
                                           {numberIn(stats, "hp"), numberIn(stats, "attack"), numberIn(stats, "defense"),
                                            numberIn(stats, "speed"), numberIn(stats, attack), numberIn(stats, defense)}};
    }
  return rules;
}

// --- mapping to generation 3

static int targetOf(int effect) {
  // Effects that act on the user or on no chosen opponent. One that is missing here counts as
  // aimed at the selected target and so also gets the Protect and Mirror Move flags from
  // `flagsOf`.
  static constexpr int OF_THE_USER[] = {Effect::MIRROR_MOVE,
                                        Effect::ATTACK_UP,
                                        Effect::DEFENSE_UP,
                                        Effect::SPECIAL_ATTACK_UP,
                                        Effect::EVASION_UP,
                                        Effect::HAZE,
                                        Effect::BIDE,
                                        Effect::CONVERSION,
                                        Effect::RESTORE_HP,
                                        Effect::LIGHT_SCREEN,
                                        Effect::REST,
                                        Effect::MIST,
                                        Effect::FOCUS_ENERGY,
                                        Effect::ATTACK_UP_2,
                                        Effect::DEFENSE_UP_2,
                                        Effect::SPEED_UP_2,
                                        Effect::SPECIAL_ATTACK_UP_2,
                                        Effect::SPECIAL_DEFENSE_UP_2,
                                        Effect::REFLECT,
                                        Effect::SUBSTITUTE,
                                        Effect::METRONOME,
                                        Effect::SPLASH,
                                        Effect::CONVERSION_2,
                                        Effect::SLEEP_TALK,
                                        Effect::DESTINY_BOND,
                                        Effect::HEAL_BELL,
                                        Effect::MINIMIZE,
                                        Effect::CURSE,
                                        Effect::PROTECT,
                                        Effect::SANDSTORM,
                                        Effect::ENDURE,
                                        Effect::SAFEGUARD,
                                        Effect::BATON_PASS,
                                        Effect::MORNING_SUN,
                                        Effect::SYNTHESIS,
                                        Effect::MOONLIGHT,
                                        Effect::RAIN_DANCE,
                                        Effect::SUNNY_DAY,
                                        Effect::BELLY_DRUM,
                                        Effect::TELEPORT,
                                        Effect::DEFENSE_CURL};
  if (effect == Effect::COUNTER || effect == Effect::MIRROR_COAT) return MoveRow::DEPENDS;
  if (effect == Effect::SPIKES) return MoveRow::OPPONENTS_FIELD;
  return std::ranges::find(OF_THE_USER, effect) == std::end(OF_THE_USER) ? MoveRow::SELECTED : MoveRow::USER;
}

// The flags follow from the target alone: a move at the selected target can be blocked and
// mirrored, one whose target depends on the turn can only be blocked, and others have no flags.
static int flagsOf(int target) {
  if (target == MoveRow::SELECTED) return MoveRow::PROTECT_AFFECTED | MoveRow::MIRROR_MOVE_AFFECTED;
  return target == MoveRow::DEPENDS ? MoveRow::PROTECT_AFFECTED : 0;
}

// An entry for the move itself wins over one for its effect; without either the priority is 0.
// `effect` is the old name, not the generation 3 number, so a move remapped in `map.moves` still
// gets the priority of its old effect.
static int priorityOf(const EffectMap& map, int number, std::string_view effect) {
  if (const auto own = std::ranges::find(map.priorities, number, &MovePriority::move); own != map.priorities.end()) return own->priority;
  const auto all = std::ranges::find(map.effectPriorities, effect, &EffectPriority::name);
  return all == map.effectPriorities.end() ? 0 : all->priority;
}

// `build` recognises a tolerable failure by this prefix, so `mapMove` must put it first in the
// error. The space separates the word from the effect's name.
static constexpr std::string_view UNSUPPORTED = "unsupported_effect ";

Result<NeutralTable::Move> NeutralTable::mapMove(int generation, int number, const OldMove& move) {
  const EffectMap* map = EffectMap::of(generation);
  if (!map) return fail("bad_gen");
  // The effect's name must be in the map even when the move has an entry of its own below;
  // otherwise the move fails here.
  const auto row = std::ranges::find(map->effects, move.effect, &EffectRow::name);
  if (row == map->effects.end()) {
    const bool known = std::ranges::find(map->unsupported, move.effect) != map->unsupported.end();
    return fail(std::string(known ? UNSUPPORTED : "unknown_effect ") + move.effect);
  }
  const auto own = std::ranges::find(map->moves, number, &MoveEffect::move);
  const int effect = own == map->moves.end() ? row->effect : own->effect;
  // In generation 1 the chance belongs to the effect and comes from the map; in generation 2 it
  // comes from the move's own data.
  int chance = generation == 1 ? row->chance : move.chance;
  // These two effects always get a chance: a 0 from the data becomes 100, while another value is
  // kept.
  if (!chance && (effect == Effect::TRAP || effect == Effect::PAY_DAY)) chance = 100;
  const auto type = typeNumber(move.type);
  if (!type) return fail("unknown_type " + move.type);
  const int target = targetOf(effect);
  return Move{move.power, *type, move.accuracy, move.pp, effect, chance, target, priorityOf(*map, number, move.effect), flagsOf(target)};
}

// Maps all moves, then all species. An effect that is known but has no counterpart only makes its
// move illegal; any other failure ends the whole build, with the number of the move or species in
// the text.
Result<NeutralTable> NeutralTable::build(const OldRules& rules) {
  const auto limits = limitsOf(rules.generation);
  if (!limits) return fail("bad_gen");
  if (rules.moves.size() != size_t(limits->moves)) return fail("missing_move");
  if (rules.species.size() != size_t(limits->species)) return fail("missing_species");
  NeutralTable made{.generation = rules.generation};
  for (const OldMove& move : rules.moves) {
    // Each round adds exactly one row or returns, so the current size plus one is the move's
    // number.
    const int number = int(made.moves.size()) + 1;
    const auto row = mapMove(rules.generation, number, move);
    if (row) {
      made.moves.push_back(*row);
    } else if (row.error().starts_with(UNSUPPORTED)) {
      // A placeholder keeps the numbering intact: a plain hit with 1 PP, and type 0 if the name is
      // unknown. Its values must pass `readMoveRow`, since the row is sent like the others.
      made.moves.push_back({move.power, typeNumber(move.type).value_or(0), 0, 1, Effect::HIT, 0, MoveRow::SELECTED, 0, 0});
      // Numbers are added in ascending order, which the binary search in `isIllegal` and the check
      // in `read` both rely on.
      made.illegal.push_back(number);
    } else {
      return fail(row.error() + " of move " + std::to_string(number));
    }
  }
  for (const OldSpecies& one : rules.species) {
    const auto first = typeNumber(one.types[0]), second = typeNumber(one.types[1]);
    // A base stat below 1 is refused here because `readSpecies` would refuse it on the other
    // machine.
    if (!first || !second || std::ranges::min(one.base) < 1) return fail("bad_species " + std::to_string(made.species.size() + 1));
    made.species.push_back({*first, *second, one.base[0], one.base[1], one.base[2], one.base[3], one.base[4], one.base[5]});
  }
  return made;
}

// --- messages

bool isList(const Value& value, size_t least, size_t most) {
  // Comparing the two counts refuses a table that has other keys beside its list. A value that is
  // no table is refused too.
  const Table* items = value.table();
  return items && items->size() == items->length() && items->length() >= least && items->length() <= most;
}
bool hasOnly(const Value& value, std::initializer_list<std::string_view> fields) {
  if (!value.isTable()) return false;
  // Only surplus keys are refused. A missing field passes, so callers must still check each field
  // that they need.
  for (const auto& [key, field] : *value.table())
    if (!key.isText() || std::ranges::find(fields, key.text()) == fields.end()) return false;
  return true;
}

template <class Rows>
static Value packRows(const Rows& rows) {
  auto all = list();
  for (const auto& row : rows) {
    auto cells = list();
    for (int cell : row) cells->append(cell);
    all->append(cells);
  }
  return all;
}

// The key names must match those that `read` allows. The two maxima repeat the row counts, so that
// `read` can refuse other limits before it looks at the rows.
Value NeutralTable::packed() const {
  auto barred = list();
  for (int move : illegal) barred->append(move);
  return table({{"v", VERSION},
                {"gen", generation},
                {"moveMax", moves.size()},
                {"dexMax", species.size()},
                {"moves", packRows(moves)},
                {"species", packRows(species)},
                {"illegal", barred}});
}

static bool isSupported(int effect) {
  // Collected once, from the maps of both generations: an effect passes if either map can produce
  // it. HIT must be among them, or the placeholder rows from `build` would be refused.
  static const auto KNOWN = [] {
    std::bitset<256> known;
    for (int generation : {1, 2}) {
      for (const EffectRow& row : EffectMap::of(generation)->effects) known.set(size_t(row.effect));
      for (const MoveEffect& move : EffectMap::of(generation)->moves) known.set(size_t(move.effect));
    }
    return known;
  }();
  // The index is not checked here; callers must make sure that it is from 0 to 255.
  return KNOWN[size_t(effect)];
}

struct Bounds {
  int low, high;
  const char* refusal;
};

// Returns null if the row is good, otherwise the refusal for the first bad column. COLUMNS is in
// the order of `MoveColumn`, one entry per cell.
static const char* readMoveRow(const Value& packed, int generation, NeutralTable::Move& row) {
  static constexpr Bounds COLUMNS[] = {{0, 255, "bad_power"}, {0, 17, "bad_type"},     {0, 100, "bad_accuracy"},
                                       {1, 64, "bad_pp"},     {0, 255, "bad_effect"},  {0, 100, "bad_chance"},
                                       {0, 64, "bad_target"}, {-6, 6, "bad_priority"}, {0, 63, "bad_flags"}};
  if (!isList(packed, row.size(), row.size())) return "bad_move_row";
  for (size_t at = 0; at < row.size(); ++at) {
    const Value& cell = packed.table()->get(int(at) + 1);
    bool fits = within(cell, COLUMNS[at].low, COLUMNS[at].high);
    row[at] = fits ? cell.whole() : 0;
    if (at == NeutralTable::TYPE) fits = fits && hasType(generation, row[at]);
    // `fits` has to come first: it keeps a number beyond 255 away from the bitset.
    if (at == NeutralTable::EFFECT) fits = fits && isSupported(row[at]);
    // The targets are separate constants, so the range alone would let through numbers between
    // them that mean nothing.
    if (at == NeutralTable::TARGET)
      fits = fits && (row[at] <= MoveRow::DEPENDS || row[at] == MoveRow::USER || row[at] == MoveRow::OPPONENTS_FIELD);
    if (!fits) return COLUMNS[at].refusal;
  }
  return nullptr;
}

// The first two cells are types, from 0 to 17, and the rest base stats, from 1 to 255. A row may
// be half filled when this fails, but `read` then drops the whole table.
static const char* readSpecies(const Value& packed, int generation, NeutralTable::Species& row) {
  if (!isList(packed, row.size(), row.size())) return "bad_species_row";
  for (size_t at = 0; at < row.size(); ++at) {
    const Value& cell = packed.table()->get(int(at) + 1);
    const bool type = at <= NeutralTable::TYPE2;
    if (!within(cell, type ? 0 : 1, type ? 17 : 255) || (type && !hasType(generation, cell.whole())))
      return type ? "bad_species_type" : "bad_base_stat";
    row[at] = cell.whole();
  }
  return nullptr;
}

Result<NeutralTable> NeutralTable::read(const Value& packed, std::optional<int> generation) {
  // From here on the message's form is checked first, then version and generation, and the rows
  // last, because their sizes and permitted types depend on the generation.
  if (!packed.isTable()) return fail("not_a_table");
  if (!hasOnly(packed, {"v", "gen", "moveMax", "dexMax", "moves", "species", "illegal"})) return fail("unknown_key");
  if (!(packed["v"] == VERSION)) return fail("bad_version");
  // With `generation` given, the sender must have that very one; without it either of the two will
  // do.
  if (generation && !(packed["gen"] == *generation)) return fail("gen_mismatch");
  const auto limits = within(packed["gen"], 1, 2) ? limitsOf(packed["gen"].whole()) : std::nullopt;
  if (!limits) return fail("bad_gen");
  if (!(packed["moveMax"] == limits->moves) || !(packed["dexMax"] == limits->species)) return fail("bad_limits");

  NeutralTable made{.generation = packed["gen"].whole()};
  // The sizes come from our own limits, not from the message, so a sender cannot choose how much
  // is allocated.
  made.moves.resize(size_t(limits->moves));
  made.species.resize(size_t(limits->species));
  if (!isList(packed["moves"], made.moves.size(), made.moves.size())) return fail("bad_move_count");
  for (size_t at = 0; at < made.moves.size(); ++at)
    if (const char* why = readMoveRow(packed["moves"][int(at) + 1], made.generation, made.moves[at])) return fail(why);
  if (!isList(packed["species"], made.species.size(), made.species.size())) return fail("bad_species_count");
  for (size_t at = 0; at < made.species.size(); ++at)
    if (const char* why = readSpecies(packed["species"][int(at) + 1], made.generation, made.species[at])) return fail(why);

  const Value barred = packed["illegal"];
  if (!isList(barred, 0, made.moves.size())) return fail("bad_illegal");
  // Each number must exceed the one before it, so duplicates fail too: after 5 the least permitted
  // is 6, and the list 5, 5 is refused.
  for (int at = 1; at <= int(barred.table()->length()); ++at) {  // must be ascending
    if (!within(barred[at], made.illegal.empty() ? 1 : made.illegal.back() + 1, limits->moves)) return fail("bad_illegal");
    made.illegal.push_back(barred[at].whole());
  }
  return made;
}

}  // namespace links
