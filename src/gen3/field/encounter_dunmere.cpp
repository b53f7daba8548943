/*
 * Decides whether a step, a cast of the rod, a sweet scent or a rock brings a wild creature, and
 * which one. `step` counts immune steps and leaves the rest to `rollStandard`: terrain, area,
 * chance, then roaming creature, outbreak and the area's table, in this order. `rollSweetScent`
 * follows the same path without the tests of chance and repel, while `rollArea` and `rollFishing`
 * know neither roamer nor outbreak. An empty `Wild` means that nothing appears. `isOlderPair_`
 * switches between two sets of rules.
 */
#include "gen3/field/encounter_dunmere.hpp"

#include "gen3/field/collision.hpp"
#include "gen3/field/weather.hpp"
#include "gen3/session/battle_facilities.hpp"
#include "gen3/session/mb.hpp"

namespace gen3 {

static std::string_view keyOf(DunmereEncounterRules::Kind kind) { return kind == DunmereEncounterRules::Kind::Water ? "water" : "land"; }

// --- terrain and encounter rate

// The cell's own terrain decides. A surfing player under a bridge meets creatures of the water.
std::string_view DunmereEncounterRules::classify(int behavior, std::string_view terrain) const {
  static constexpr std::string_view BRIDGES[] = {"BRIDGE_OVER_OCEAN",     "BRIDGE_OVER_POND_LOW",         "BRIDGE_OVER_POND_MED",
                                                 "BRIDGE_OVER_POND_HIGH", "BRIDGE_OVER_POND_HIGH_EDGE_1", "BRIDGE_OVER_POND_HIGH_EDGE_2",
                                                 "UNUSED_BRIDGE",         "BIKE_BRIDGE_OVER_BARRIER"};
  if (!terrain.empty() || !game_.player->surfing) return terrain;
  if (isOlderPair_) {
    // The older pair goes by raw numbers, 0x70 to 0x73. A behaviour without one becomes 0 and so
    // is no bridge.
    const int raw = MB::raw(game_.constantSet(), behavior).value_or(0);
    return raw >= 0x70 && raw <= 0x73 ? "water" : "";
  }
  return std::ranges::find(BRIDGES, MB::nameOf(behavior)) != std::end(BRIDGES) ? "water" : "";
}

int DunmereEncounterRules::encounterRate(int rate, bool ignoreAbility, bool pyramidFloor) {
  // Counts in sixteenths, and each division drops its remainder, so the order of the factors
  // matters. A rate of 20 gives 320, on the bike 256, with the item that raises encounters 384,
  // and with the tag held by the lead 256.
  int r = rate * 16;
  if (helpers_.bikeActive()) r = r * 80 / 100;
  if (helpers_.flag("FLAG_SYS_ENC_UP_ITEM"))
    r += r / 2;
  else if (helpers_.flag("FLAG_SYS_ENC_DOWN_ITEM"))
    r /= 2;
  const Ref<Creature> lead = helpers_.member(1);
  if (lead && lead->heldItem && game_.constantSet().id("items", "ITEM_CLEANSE_TAG") == int(lead->heldItem)) r = r * 2 / 3;
  // Only the first ability that matches counts; the factors are not combined.
  if (!ignoreAbility) {
    if (leadHasAbility({"ABILITY_STENCH"}))
      r = pyramidFloor && !isOlderPair_ ? r * 3 / 4 : r / 2;
    else if (leadHasAbility({"ABILITY_ILLUMINATE"}) || (!isOlderPair_ && leadHasAbility({"ABILITY_ARENA_TRAP"})))
      r *= 2;
    else if (!isOlderPair_ && (leadHasAbility({"ABILITY_WHITE_SMOKE"}) ||
                               (leadHasAbility({"ABILITY_SAND_VEIL"}) && field_.weatherService->get() == Weather::SANDSTORM)))
      r /= 2;
  }
  return std::min(r, MAX_RATE);
}

// An area without slots is treated like a missing one, so callers need a single check.
std::optional<EncounterArea> DunmereEncounterRules::areaOf(std::string_view map, Kind kind) const {
  auto area = kind == Kind::Rocks ? helpers_.normalizeArea(field_.encounters->tableFor(map)["rocks"], helpers_.ROCKS_RATE)
                                  : helpers_.areaFor(map, keyOf(kind));
  return area && area->count() ? area : std::nullopt;
}

// Battle facilities have neither the roaming creature nor outbreaks.
bool DunmereEncounterRules::inBattleFacility(std::string_view map) const { return !battleFacilityOn(game_, map).empty(); }

int DunmereEncounterRules::encounterRate(int rate, bool ignoreAbility) {
  return encounterRate(rate, ignoreAbility, battleFacility(game_) == "pyramid");
}

bool DunmereEncounterRules::isWaterDeserted(std::string_view map) const {
  return !isOlderPair_ && helpers_.flag("FLAG_LEGENDARIES_IN_CRATER_CITY") && map == game_.catalog.forConst("MAP_CRATER_CITY");
}

// --- a step

auto DunmereEncounterRules::step(const EncounterStep& step) -> Wild {
  // Stored in immune steps as well, so that the first step that counts is compared with the cell
  // really left.
  const int before = std::exchange(state_.dunmerePrevBehavior, step.behavior);
  // The step that completes the count still returns nothing; the next is the first that can bring
  // an encounter.
  if (state_.immunitySteps < IMMUNITY_STEPS) {
    ++state_.immunitySteps;
    return std::nullopt;
  }
  Wild wild = rollStandard(step, before);
  if (wild) state_.immunitySteps = 0;
  return wild;
}

auto DunmereEncounterRules::rollStandard(const EncounterStep& step, int before) -> Wild {
  constexpr int GATE = 60;
  const std::string_view terrain = classify(step.behavior, step.terrain);
  if (terrain.empty()) return {};
  const Kind kind = terrain == "water" ? Kind::Water : Kind::Land;
  if (kind == Kind::Water && isWaterDeserted(step.map)) return {};
  const auto area = areaOf(step.map, kind);
  if (!area) return {};
  // On a change of behaviour, draws of 60 to 99 end the attempt, 40 in 100. On unchanged ground
  // nothing is drawn.
  if (before != step.behavior && draw(100) >= GATE) return {};
  if (!rateTest(area->rate, false)) return {};
  if (inBattleFacility(step.map)) return tryGenerate(*area, kind, true, true);
  // A roamer that the repel keeps away ends the step with nothing. An outbreak stopped by the
  // repel falls through to the area's table instead.
  if (const Value met = roamer(step.map, kind); !met.isNone())
    return helpers_.wildLevelAllowedByRepel(met["level"].whole()) ? Wild(fromRecord(met)) : Wild();
  if (kind == Kind::Land)
    if (Wild met = outbreak(step.map, true)) return met;
  return tryGenerate(*area, kind, true, true);
}

Value DunmereEncounterRules::roamer(std::string_view map, Kind kind) {
  Gen3Session& session = *game_.session;
  if (!session.roamer || !session.roamer->get("active").truthy()) return {};
  return game_.small.roamer->tryEncounter(session, map, keyOf(kind));
}

auto DunmereEncounterRules::outbreak(std::string_view map, bool checkRepel) -> Wild {
  const Ref<Table>& crowd = game_.session->outbreak;
  // Species 0 means that there is no outbreak.
  if (!crowd || !crowd->get("species").whole() || !(crowd->get("map") == map)) return {};
  // The probability is in percent: 50 lets draws of 0 to 49 pass. It is drawn for a sweet scent,
  // too.
  if (draw(100) >= crowd->get("probability").whole()) return {};
  if (checkRepel && !helpers_.wildLevelAllowedByRepel(crowd->get("level").whole())) return {};
  WildEncounter made = createWild(crowd->get("species").whole(), crowd->get("level").whole(1));
  if (const Value& known = crowd->get("moves"); known.isTable()) {
    // Copied into a new list, so that the creature does not share its moves with the session's
    // record.
    auto moves = list();
    for (int i = 1; i <= Creature::MOVES; ++i) moves->append(known[i]);
    made.own.table()->set("moves", moves);
  }
  return made;
}

auto DunmereEncounterRules::rollArea(std::string_view map, Kind kind) -> Wild {
  const auto area = areaOf(map, kind);
  if (!area || !rateTest(area->rate, kind == Kind::Rocks)) return {};
  return tryGenerate(*area, kind, true, true);
}

auto DunmereEncounterRules::rollSweetScent(std::string_view map, std::string_view terrain) -> Wild {
  // Any terrain other than water counts as land here, even an empty one, and bridges are not
  // looked at as in `classify`.
  const Kind kind = terrain == "water" ? Kind::Water : Kind::Land;
  if (kind == Kind::Water && isWaterDeserted(map)) return {};
  const auto area = areaOf(map, kind);
  if (!area) return {};
  if (inBattleFacility(map)) return tryGenerate(*area, kind, false, false);
  if (const Value met = roamer(map, kind); !met.isNone()) return fromRecord(met);
  if (kind == Kind::Land)
    if (Wild met = outbreak(map, false)) return met;
  return tryGenerate(*area, kind, false, false);
}

// --- fishing

Value DunmereEncounterRules::wildExtra() {
  // Loaded on first use and then kept. After a failure the pointer stays null, so the next call
  // tries again.
  if (!wildExtra_) wildExtra_ = game_.cache.loadDataTable(game_.cache.paths.CACHE_ROOT + "/wild_extra.tdat");
  if (!wildExtra_) throw std::runtime_error("wild_extra.tdat is not in the cache");
  return Value(wildExtra_);
}

// Whether the player fishes on one of six cells of a long route. They are drawn anew whenever the trendy phrase changes.
bool DunmereEncounterRules::checkRareFishingSpot(std::string_view map, const FishingCast& cast, int mapWidth, BehaviorAt behaviorAt) {
  constexpr int SPOTS = 6, ALL = 447, GATE = 50;
  if (map != game_.catalog.forConst("MAP_RARE_FISHING_ROUTE")) return false;
  const Value sections = wildExtra()["rareFish"]["sections"];
  // Stands for rows that lie in none of the three sections.
  Value section = sections[1];
  for (int i = 1; i <= 3; ++i)
    if (cast.y >= sections[i]["yMin"].whole() && cast.y <= sections[i]["yMax"].whole()) section = sections[i];
  // Half of all casts fail here, before any cell is counted, even on a right spot.
  if (draw(100) >= GATE) return false;

  auto spotOf = [&] {
    // Numbers the surfable cells of the section row by row, without waterfalls, going on from
    // `spotBase`: with a base of 100, the third such cell is 103. A cell that is not met gets the
    // number after the last.
    int count = section["spotBase"].whole();
    for (int y = section["yMin"].whole(); y <= section["yMax"].whole(); ++y)
      for (int x = 0; x < mapWidth; ++x) {
        const Behaviors::Id behavior = behaviorAt(x, y);
        if (!Behaviors::isSurfable(behavior) || Behaviors::isWaterfall(behavior)) continue;
        ++count;
        if (x == cast.x && y == cast.y) return count;
      }
    return count + 1;
  };
  const int spot = spotOf();
  const Value phrase = game_.session->trendPhrases ? game_.session->trendPhrases->get(1) : Value();
  // By way of a signed 64-bit integer, since converting a negative floating-point number directly
  // to an unsigned type is undefined.
  auto seed = uint32_t(int64_t(phrase["rand"].number()));
  for (int found = 0; found < SPOTS;) {
    // Relies on unsigned arithmetic wrapping at 32 bits. The same phrase value gives the same
    // series, which is why the spots stay put between casts without being saved.
    seed = seed * 1103515245 + 12345;
    int drawn = int((seed >> 16) % ALL);
    // Numbers run from 1 to 447. Those from 1 to 3 are drawn again without counting, but a
    // repeated number uses up one of the six.
    if (drawn == 0) drawn = ALL;
    if (drawn < 4) continue;
    if (drawn == spot) return true;
    ++found;
  }
  return false;
}

auto DunmereEncounterRules::rollFishing(std::string_view map, const FishingCast& cast) -> Wild {
  auto hooked = [&](const Value& entry) -> Wild {
    if (!entry.isTable()) return {};
    const int level = chooseLevel(entry);
    return createWild(helpers_.speciesOf(entry), level);
  };
  // A pool from a mod replaces everything else, including the rare spots.
  if (cast.modFishingPool.isTable()) return hooked(cast.modFishingPool[cast.modIndex(*cast.modFishingPool.table(), game_.rng)]);
  auto behaviorAt = [&](int x, int y) { return field_.collision->behavior(x, y); };
  // Without a layout the width is 0, and `spotOf` then meets no cell.
  const int width = game_.map.def && game_.map.def->midLayout ? game_.map.def->midLayout->width : 0;
  if (checkRareFishingSpot(map, cast, width, behaviorAt)) return hooked(wildExtra()["rareFish"]["dez"]);
  // The rate of 0 has no effect here, since no rate test follows: only the slot is drawn, by rod.
  const auto area = helpers_.normalizeArea(field_.encounters->tableFor(map)["fishing"], 0);
  if (!area || !area->count()) return {};
  return hooked(area->slots[cast.slotFor(cast.rod, draw(100))]);
}

std::unique_ptr<EncounterRules> dunmereEncounterRules(Field& field) { return std::make_unique<DunmereEncounterRules>(field); }

}  // namespace gen3
