// Encounters by a step or a fishing rod, and how mods change both. Without such mods the rules answer alone.
#include "gen3/creatures/kivvet.hpp"
#include "gen3/field/collision.hpp"
#include "gen3/field/encounter_rules.hpp"

namespace gen3 {

using Wild = std::optional<WildEncounter>;

// The whole text has to be a number: "12" gives 12, while "12a" and an empty text give none. `end`
// stops at the first character that was not read, so anything but the terminator there means
// leftovers.
static std::optional<double> numberIn(const Value& value) {  // also a number written as text
  if (value.isNumber()) return value.number();
  const std::string text(value.text());
  char* end = nullptr;
  const double read = std::strtod(text.c_str(), &end);
  return !text.empty() && *end == 0 ? std::optional(read) : std::nullopt;
}
static std::optional<int> wholeIn(const Value& value, int low, int high) {
  const auto number = numberIn(value);
  return number && *number >= low && *number <= high && std::floor(*number) == *number ? std::optional(int(*number)) : std::nullopt;
}

// --- an encounter as mods see it: the species by its name

static constexpr int MOST_SPECIES = 65535;
// `toModRecord` copies these from `own`, and `fromRecord` makes the returned record the new `own`,
// so values that are fixed already survive the trip through a hook.
static constexpr const char* FIXED_FIELDS[] = {"hp", "status", "sleep", "personality", "ivs", "moves"};

// `species` decides alone if it is a number or a text; an unknown name gives none even when
// `speciesId` is valid. A mod can thus change the name and leave the old `speciesId` in place.
static std::optional<int> speciesIn(const Game& game, const Value& record) {
  const Value species = record["species"];
  if (numberIn(species)) return wholeIn(species, 1, MOST_SPECIES);
  if (species.isText() && game.kivvet)
    if (const auto named = game.kivvet->speciesFromName(species.text())) return named;
  return species.isText() ? std::nullopt : wholeIn(record["speciesId"], 1, MOST_SPECIES);
}

static bool isKnownSpecies(const Game& game, int species) { return game.kivvet && game.kivvet->name(species); }
// A species without a known name is passed as its number, which `speciesIn` reads back.
static Value nameOf(const Game& game, int species) {
  return isKnownSpecies(game, species) ? Value(game.kivvet->keyName(species)) : Value(species);
}

static Value toModRecord(const Game& game, const Wild& wild) {
  if (!wild) return {};
  auto made = table({{"species", nameOf(game, wild->species)}, {"speciesId", wild->species}, {"level", wild->level}});
  // An item that was not drawn yet stays out of the record, because 0 would mean that the creature
  // holds nothing.
  if (wild->item) made->set("item", *wild->item);
  if (wild->roamer) made->set("roamer", true);
  for (const char* field : FIXED_FIELDS) made->set(field, wild->own[field]);
  return made;
}

// `species` is read as a number here, so a record that carries a name needs `normalized`, which
// puts the resolved species in afterwards.
WildEncounter EncounterRules::fromRecord(const Value& record) {
  return {.species = record["species"].whole(),
          .level = record["level"].whole(5),
          .item = record["item"].isNone() ? std::nullopt : std::optional(record["item"].whole()),
          .roamer = record["roamer"].truthy(),
          .own = record};
}

static Wild normalized(const Game& game, const Value& record) {
  const auto species = record.isNone() ? std::nullopt : speciesIn(game, record);
  if (!species) return {};
  WildEncounter made = EncounterRules::fromRecord(record);
  made.species = *species;
  // A level that is missing or unreadable becomes 5. Others are clamped and lose their fraction: 0
  // becomes 1, 250 becomes 100, 7.9 becomes 7.
  made.level = int(std::clamp(numberIn(record["level"]).value_or(5), 1.0, 100.0));
  return made;
}

// --- a step

Wild Encounters::onStep(int cx, int cy) {
  if (!field_.game.session) return {};
  const int behavior = field_.collision->behavior(cx, cy).value_or(0);
  // Stored before the returns below, so cells without encounters count as well: on the way from
  // grass over a path back to grass, the last step still has `enterFromOther` set.
  const int before = std::exchange(state.prevMetatileBehavior, behavior);
  const EncounterStep step{field_.session().map, terrainAt(cx, cy), behavior, behavior != before, cx, cy};
  if (!rules().everyStep() && step.terrain.empty()) return {};
  const events::Runtime& mods = field_.game.runtime;
  if (mods.wantsHook(events::Hook::EncounterRoll) || mods.wantsHook(events::Hook::EncounterSpecies)) return stepThroughHooks(step);
  return rules().step(step);
}

// The built-in roll becomes a function that the first hook may call or replace; its record then
// passes the second hook and is read back by `normalized`.
Wild Encounters::stepThroughHooks(const EncounterStep& step) {
  Game& game = field_.game;
  ensureLoaded();
  Ref<Table> options = table({{"x", step.x}, {"y", step.y}, {"behavior", step.behavior}});
  if (rules().everyStep())
    options->set("terrain", step.terrain);
  else
    options->set("enterFromOther", step.enterFromOther);
  // `rng` draws from the game's own generator, so each number that a mod takes shifts the rolls
  // that follow.
  const Value context = table({{"mapId", step.map},
                               {"terrain", step.terrain.empty() ? Value() : Value(step.terrain)},
                               {"rng", function([&rng = game.rng](Args) { return Results(int(rng.Random())); })},
                               {"opts", options}});
  // Not remembered, unlike in `rollFishing`: a mod that calls this twice rolls twice and advances
  // the state of the rules twice.
  auto roll = [&](Args) { return Results(toModRecord(game, rules().step(step))); };
  auto same = [](Args arguments) { return Results(argument(arguments, 0)); };

  Value record;
  if (game.runtime.wantsHook(events::Hook::EncounterRoll)) {
    const Value arguments[] = {tableFor(step.map), context};
    record = game.runtime.call(events::Hook::EncounterRoll, roll, arguments)[0];
  } else {
    record = roll({})[0];
  }
  // Without an encounter this hook is not asked, so it can change or cancel one but not create
  // one.
  if (!record.isNone() && game.runtime.wantsHook(events::Hook::EncounterSpecies)) {
    const Value arguments[] = {record, context};
    record = game.runtime.call(events::Hook::EncounterSpecies, same, arguments)[0];
  }
  Wild wild = normalized(game, record);
  // Also covers an encounter that a mod supplied without calling the built-in roll.
  if (wild) resetRateModifiers();
  return wild;
}

// --- fishing

auto FishingCast::windows(int rod) -> std::span<const Window> {
  // `below` is a cumulative limit in percent: with the old rod, draws 0 to 69 give slot 1 and 70
  // to 99 give slot 2. The order of the windows therefore matters.
  static constexpr Window OLD[] = {{70, 1}, {100, 2}}, GOOD[] = {{60, 3}, {80, 4}, {100, 5}},
                          SUPER[] = {{40, 6}, {80, 7}, {95, 8}, {99, 9}, {100, 10}};
  return rod == 2 ? std::span<const Window>(SUPER) : rod == 1 ? std::span<const Window>(GOOD) : OLD;
}

// The first limit above the draw wins: for rod 2, a draw of 85 passes 40 and 80 and stops at 95,
// which is slot 8. A draw of 100 or more falls back to slot 1.
int FishingCast::slotFor(int rod, int drawn) {
  for (const Window& window : windows(rod))
    if (drawn < window.below) return window.slot;
  return 1;
}

// Uses the chances only if they never fall and end at 256; otherwise all rows are equally likely.
// A missing chance counts as -1 and so spoils the whole column. Both ways draw exactly one random
// number.
int FishingCast::modIndex(const Table& pool, Rng& rng) {
  const int count = std::max(int(pool.length()), 1);
  int last = 0;
  bool running = true;
  for (int i = 1; i <= count; ++i) {
    const int chance = pool.get(i)["chance"].whole(-1);
    running = running && chance >= last;
    last = chance;
  }
  if (!running || last != 256) return 1 + rng.Random() % count;
  const int drawn = rng.Random() % 256;
  // The last limit is 256 and the draw at most 255, so the loop ends within the pool. With limits
  // 179 and 256, a draw of 178 gives row 1 and 179 gives row 2.
  int i = 1;
  while (pool.get(i)["chance"].whole() <= drawn) ++i;
  return i;
}

// The creatures that can be fished on a map, as mods get them. Null: none.
static Ref<Table> fishingPoolForMods(const Game& game, const Value& fishing, int rod) {
  const auto area = EncounterHelpers::normalizeArea(fishing, 0);
  if (!area || !area->count()) return nullptr;
  const bool kestmar = !game.profile().dunmere();
  auto made = list();
  for (const auto& window : FishingCast::windows(rod)) {
    const Value slot = area->slots[kestmar ? std::min(window.slot, area->count()) : window.slot];
    if (!slot.isTable()) return nullptr;
    // An exact level may be a named field or the second element. Without a range it serves as both
    // ends; without either, the lower end is 5 or 1, depending on the family.
    const int fixed = slot["level"].whole(slot[2].whole(-1)), low = slot["minLevel"].whole(fixed >= 0 ? fixed : kestmar ? 5 : 1);
    made->append(table({{"species", nameOf(game, EncounterHelpers::speciesOf(slot))},
                        {"level", low},
                        {"minLevel", low},
                        {"maxLevel", slot["maxLevel"].whole(fixed >= 0 ? fixed : low)},
                        {"item", slot["item"]},
                        {"chance", window.below * 256 / 100}}));
  }
  return made;
}

// Both the copy and the comparison of pools use this list. A field missing here would vanish from
// the mod's copy, and a change to it would go unnoticed.
static constexpr const char* FIELDS[] = {"species", "level", "minLevel", "maxLevel", "item", "chance"};

static bool samePool(const Table* a, const Table* b) {
  // If one pool is null or the lengths differ, only the same pointer counts as equal, which leaves
  // the case of two nulls.
  if (!a || !b || a->length() != b->length()) return a == b;
  for (int i = 1; i <= int(a->length()); ++i)
    for (const char* field : FIELDS)
      if (!a->get(i).isTable() || !(a->get(i)[field] == b->get(i)[field])) return false;
  return true;
}

// The rows are new tables, so a mod that edits its pool in place leaves the original intact for
// the later comparison.
static Ref<Table> copied(const Table* pool) {
  if (!pool) return nullptr;
  auto made = list();
  for (int i = 1; i <= int(pool->length()); ++i) {
    auto row = table();
    for (const char* field : FIELDS) row->set(field, pool->get(i)[field]);
    made->append(row);
  }
  return made;
}

// A mod's pool in the form that the rules roll on; null if it is invalid. `base`: the original pool; where a mod changed only `level`, that
// becomes the exact level.
static Ref<Table> normalizedPool(const Game& game, const Value& pool, const Table* base) {
  // Equal length and size mean that the table has no keys besides its rows.
  if (!pool.isTable() || !pool.table()->length() || pool.table()->length() != pool.table()->size()) return nullptr;
  auto made = list();
  for (int i = 1; i <= int(pool.table()->length()); ++i) {
    const Value row = pool[i];
    // Only `species` is handed on, so a `speciesId` in the row cannot stand in for it.
    const auto species = speciesIn(game, table({{"species", row["species"]}}));
    if (!row.isTable() || !species || !isKnownSpecies(game, *species)) return nullptr;
    auto level = [&](const char* field) { return wholeIn(row[field], 1, 100); };
    for (const char* field : {"level", "minLevel", "maxLevel"})
      if (!row[field].isNone() && !level(field)) return nullptr;
    const auto chance = wholeIn(row["chance"], 0, 256);
    if (!row["chance"].isNone() && !chance) return nullptr;

    auto low = level("minLevel") ? level("minLevel") : level("level");
    auto high = level("maxLevel") ? level("maxLevel") : level("level") ? level("level") : level("minLevel");
    const Value before = base ? base->get(i) : Value();
    // For example, a row with level, minimum and maximum 10 whose `level` becomes 30 gives 30 to
    // 30. Without this step the untouched 10 to 10 would win.
    if (before.isTable() && level("level") && !(row["level"] == before["level"]) && row["minLevel"] == before["minLevel"] &&
        row["maxLevel"] == before["maxLevel"])
      low = high = level("level");
    if (!low || !high) return nullptr;
    made->append(table({{"species", *species},
                        {"level", std::min(*low, *high)},
                        {"minLevel", std::min(*low, *high)},
                        {"maxLevel", std::max(*low, *high)},
                        {"item", row["item"]},
                        {"chance", chance ? Value(*chance) : Value()}}));
  }
  return made;
}

Wild Encounters::rollFishing(std::string_view map, int rod, int spotX, int spotY) {
  Game& game = field_.game;
  const FishingCast cast{.rod = std::clamp(rod, 0, 2), .x = spotX, .y = spotY};
  if (!game.runtime.wantsHook(events::Hook::EncounterFishing)) return rules().rollFishing(map, cast);

  static constexpr const char* RODS[] = {"OLD_ROD", "GOOD_ROD", "SUPER_ROD"};
  const Ref<Table> base = fishingPoolForMods(game, tableFor(map)["fishing"], cast.rod);
  std::optional<Wild> rolled;  // rolled at most once, however often a mod calls the built-in function
  auto builtIn = [&](Args arguments) {
    if (rolled) return Results(toModRecord(game, *rolled));
    const Value& pool = argument(arguments, 2);
    FishingCast own = cast;
    // An unchanged pool leaves `modFishingPool` unset, so the rules roll as they do without mods.
    if (!samePool(pool.table(), base.get())) {
      const Ref<Table> wanted = normalizedPool(game, pool, base.get());
      // An invalid pool catches nothing.
      if (!wanted) {
        rolled.emplace();
        return Results(Value());
      }
      // The original is normalized too, so a difference in form alone, such as a species given by
      // number instead of name, does not count as a change.
      const Ref<Table> plain = base ? normalizedPool(game, base, nullptr) : nullptr;
      if (!samePool(wanted.get(), plain.get())) own.modFishingPool = wanted;
    }
    rolled = rules().rollFishing(map, own);
    return Results(toModRecord(game, *rolled));
  };
  const Value arguments[] = {RODS[cast.rod], map, base ? Value(copied(base.get())) : Value()};
  const Value answer = game.runtime.call(events::Hook::EncounterFishing, builtIn, arguments)[0];
  if (answer.isNone()) return {};
  const bool named = answer["species"].isText() || answer["species"].isNumber();
  // A usable answer needs a known species and a whole level from 1 to 100; here the level is not
  // clamped into range.
  if (Wild wild = named ? normalized(game, answer) : Wild();
      wild && isKnownSpecies(game, wild->species) && wholeIn(answer["level"], 1, 100))
    return wild;
  // Reached when the answer was unusable. If the mod never called the built-in function, it runs
  // now on the original pool, not on the copy that the mod may have edited.
  if (!rolled) {
    const Value own[] = {arguments[0], arguments[1], base ? Value(base) : Value()};
    builtIn(own);
  }
  return rolled.value_or(Wild());
}

}  // namespace gen3
