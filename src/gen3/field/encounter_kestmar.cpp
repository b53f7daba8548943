/*
 * Decides at each step whether a wild creature appears, and draws it. A step must first get past
 * the cooldown, then the rate test in rollArea; after that come the roaming creature, the slot,
 * the level and the repel. Failed rolls add to encounterRateBuff, which encounterRate turns into a
 * higher chance, and an encounter in step clears it together with the step counter. Flutes, the
 * tag and the lead's ability change both the cooldown and the rate. Rocks, fishing and sweet scent
 * bypass the cooldown.
 */
#include "gen3/field/encounter_kestmar.hpp"

#include "gen3/creatures/kivvet.hpp"

namespace gen3 {

// --- what changes the encounter rate

Ref<Creature> KestmarEncounterRules::leadCreature() const {
  // Eggs are passed over, but a fainted creature still counts as the lead.
  for (int place = 1; place <= 6; ++place)
    if (Ref<Creature> dez = helpers_.member(place); dez && !dez->egg()) return dez;
  return nullptr;
}

auto KestmarEncounterRules::flute() const -> Flute {
  constexpr int FLAG_SYS_WHITE_FLUTE_ACTIVE = 0x803, FLAG_SYS_BLACK_FLUTE_ACTIVE = 0x804;
  if (!game_.session) return Flute::None;
  const Value store(game_.session->store);
  // If both flags are set, the white flute wins.
  if (game_.flags.getFlag(store, FLAG_SYS_WHITE_FLUTE_ACTIVE)) return Flute::White;
  return game_.flags.getFlag(store, FLAG_SYS_BLACK_FLUTE_ACTIVE) ? Flute::Black : Flute::None;
}

bool KestmarEncounterRules::cleanseTag() const {
  constexpr int ITEM_CLEANSE_TAG = 190;
  const Ref<Creature> dez = leadCreature();
  return dez && dez->heldItem == ITEM_CLEANSE_TAG;
}

auto KestmarEncounterRules::leadAbility() const -> Lead {
  constexpr int ABILITY_STENCH = 1, ABILITY_ILLUMINATE = 35;
  const Ref<Creature> dez = leadCreature();
  const int ability = !dez ? 0 : game_.kivvet ? game_.kivvet->abilityOf(*dez) : dez->ability.value_or(0);
  return ability == ABILITY_STENCH ? Lead::Stench : ability == ABILITY_ILLUMINATE ? Lead::Illuminate : Lead::Plain;
}

// --- cooldown after a battle

std::optional<int> KestmarEncounterRules::mapBaseCooldown(std::string_view terrain, std::optional<int> rate) {
  static constexpr std::string_view TERRAINS[] = {"land", "water", "grass", "cave", "tall_grass"};
  if (!rate || std::ranges::find(TERRAINS, terrain) == std::end(TERRAINS)) return {};
  if (*rate >= 80) return 0;
  // A rate of 21 gives 6 steps, a rate of 79 only 1, and anything below 10 the full 8.
  return *rate < 10 ? 8 : 8 - *rate / 10;
}

auto KestmarEncounterRules::cooldownMinSteps(std::string_view terrain, std::optional<int> rate) const -> std::optional<Cooldown> {
  const auto base = mapBaseCooldown(terrain, rate);
  if (!base) return {};
  // Both values are kept in 1/256 so that the halves and thirds below are not lost before the
  // final division. Rate 21 with the white flute: 1536 becomes 768, which is 3 steps, and 1280
  // becomes 1920, a leak of 7 percent.
  int steps = *base * 256, leak = 5 * 256;
  const Flute played = flute();
  if (played == Flute::White) {
    steps -= steps / 2;
    leak += leak / 2;
  }
  if (played == Flute::Black) {
    steps *= 2;
    leak /= 2;
  }
  if (cleanseTag()) {
    steps += steps / 3;
    leak -= leak / 3;
  }
  const Lead ability = leadAbility();
  if (ability == Lead::Stench) {
    steps *= 2;
    leak /= 2;
  }
  if (ability == Lead::Illuminate) {
    steps /= 2;
    leak *= 2;
  }
  return Cooldown{steps / 256, leak / 256};
}

bool KestmarEncounterRules::handleCooldown(std::string_view terrain, std::optional<int> rate) {
  const auto peace = cooldownMinSteps(terrain, rate);
  // Without an area or a known terrain the step may not roll at all, and it is not counted either.
  if (!peace) return false;
  if (state_.stepsSinceLastEncounter >= peace->steps) return true;
  // The step is counted before the leak is drawn, so one that slips through still shortens the
  // cooldown. With the plain leak, 5 draws of 100 do.
  ++state_.stepsSinceLastEncounter;
  return draw(100) < peace->leak;
}

int KestmarEncounterRules::encounterRate(int rate, bool ignoreAbility) {
  // The factor 16 matches MAX_RATE: a rate of 21 becomes 336 of 1600, which is 21 percent.
  int r = rate * 16;
  if (helpers_.bikeActive()) r = r * 80 / 100;
  // At rate 21, ten failed rolls make a buff of 210, which adds 16 here. It comes after the bike's
  // cut, so the bike does not reduce it, while the flutes, the tag and the abilities scale it too.
  r += state_.encounterRateBuff * 16 / 200;
  const Flute played = flute();
  if (played == Flute::White) r += r / 2;
  if (played == Flute::Black) r /= 2;
  if (cleanseTag()) r = r * 2 / 3;
  const Lead ability = ignoreAbility ? Lead::Plain : leadAbility();
  if (ability == Lead::Stench) r /= 2;
  if (ability == Lead::Illuminate) r *= 2;
  // At the limit rateTest cannot fail, as its draw stays below MAX_RATE.
  return std::min(r, MAX_RATE);
}

// --- a step

auto KestmarEncounterRules::step(const EncounterStep& step) -> Wild {
  // This area only supplies the rate for the cooldown; the roll below looks up its own.
  const auto area = helpers_.areaFor(step.map, step.terrain);
  if (!handleCooldown(step.terrain, area ? std::optional(area->rate) : std::nullopt)) return {};
  Wild wild = step.terrain == "water" ? rollWater(step.map, step.enterFromOther) : rollLand(step.map, {}, step.enterFromOther);
  if (wild) resetRateModifiers();
  return wild;
}

auto KestmarEncounterRules::rollArea(std::string_view map, std::string_view key, std::span<const int> weights, bool enterFromOther,
                                     int fallbackRate) -> Rolled {
  constexpr int GATE = 60;
  const auto area = helpers_.normalizeArea(field_.encounters->tableFor(map)[key], fallbackRate);
  if (!area || !area->count()) return {};
  // A step from another kind of cell is dropped in 40 of 100 cases, before the rate test and
  // without raising the next chance.
  if (enterFromOther && draw(100) >= GATE) return {};
  // While a repel works, raiseNextChance sets the buff to 0 instead of raising it, so no chance
  // builds up under a repel.
  auto nobody = [&] {
    raiseNextChance(area->rate);
    return Rolled();
  };
  if (!rateTest(area->rate, false)) return nobody();
  // The roaming creature gets its turn only after the rate test has passed, and before any slot is
  // drawn. If a repel stops it, `refused` keeps rollLand from going on to the "grass" table.
  if (const Value roamer = game_.small.roamer->tryEncounter(*game_.session, map, key); !roamer.isNone()) {
    if (!helpers_.wildLevelAllowedByRepel(roamer["level"].whole())) return {.refused = true};
    return {fromRecord(roamer)};
  }
  const Value entry = helpers_.pickSlot(area->slots, weights);
  if (entry.isNone()) return nobody();
  const int level = helpers_.levelOf(entry);
  if (!helpers_.wildLevelAllowedByRepel(level)) return nobody();
  return {met(entry, level)};
}

auto KestmarEncounterRules::rollLand(std::string_view map, std::optional<int> rate, bool enterFromOther) -> Wild {
  const int fallback = rate.value_or(helpers_.LAND_RATE);
  Rolled rolled = rollArea(map, "land", helpers_.LAND_WEIGHTS, enterFromOther, fallback);
  // The second table is rolled whenever the first gave nothing, also after a failed rate test, and
  // not just where "land" is absent. A map with both can therefore raise the buff twice in one
  // step.
  if (!rolled.wild && !rolled.refused) rolled = rollArea(map, "grass", helpers_.LAND_WEIGHTS, enterFromOther, fallback);
  return rolled.wild;
}

auto KestmarEncounterRules::rollWater(std::string_view map, bool enterFromOther) -> Wild {
  return rollArea(map, "water", helpers_.WATER_WEIGHTS, enterFromOther, helpers_.WATER_RATE).wild;
}

// --- encounters that the player provokes

auto KestmarEncounterRules::rollSweetScent(std::string_view map, std::string_view terrain) -> Wild {
  const bool water = terrain == "water";
  // Neither the rate nor a repel is asked here, for this creature or for one from the table.
  if (const Value roamer = game_.small.roamer->tryEncounter(*game_.session, map, water ? "water" : "land"); !roamer.isNone())
    return fromRecord(roamer);
  const Value wild = field_.encounters->tableFor(map);
  const auto area = water ? helpers_.normalizeArea(wild["water"], helpers_.WATER_RATE)
                          : helpers_.normalizeArea(wild["land"].isNone() ? wild["grass"] : wild["land"]);
  if (!area || !area->count()) return {};
  const Value entry = helpers_.pickSlot(area->slots, water ? std::span<const int>(helpers_.WATER_WEIGHTS) : helpers_.LAND_WEIGHTS);
  return met(entry, helpers_.levelOf(entry));
}

auto KestmarEncounterRules::rollRocks(std::string_view map) -> Wild {
  const auto area = helpers_.normalizeArea(field_.encounters->tableFor(map)["rocks"], helpers_.ROCKS_RATE);
  // The lead's ability is ignored, but flute, tag, bike and buff still count. A failed roll leaves
  // the buff as it is.
  if (!area || !area->count() || !rateTest(area->rate, true)) return {};
  const Value entry = helpers_.pickSlot(area->slots, helpers_.WATER_WEIGHTS);
  const int level = helpers_.levelOf(entry);
  if (!helpers_.wildLevelAllowedByRepel(level)) return {};
  resetRateModifiers();
  return met(entry, level);
}

auto KestmarEncounterRules::rollFishing(std::string_view map, const FishingCast& cast) -> Wild {
  const bool mods = cast.modFishingPool.isTable();
  // The fallback rate is 0 because no rate test follows; only the list matters.
  const auto area = helpers_.normalizeArea(mods ? cast.modFishingPool : field_.encounters->tableFor(map)["fishing"], 0);
  if (!area || !area->count()) return {};
  // A mod's pool is drawn by its own chances. For the map's list, the slot for the rod is limited
  // to the list's length, so a short list yields its last entry more often.
  const int slot =
      mods ? cast.modIndex(*cast.modFishingPool.table(), game_.rng) : std::min(cast.slotFor(cast.rod, draw(100)), area->count());
  const Value entry = area->slots[slot];
  if (!entry.isTable()) return {};
  // Reached only when something bites, so an empty cast leaves the counters alone.
  resetRateModifiers();
  return met(entry, helpers_.levelOf(entry));
}

std::unique_ptr<EncounterRules> kestmarEncounterRules(Field& field) { return std::make_unique<KestmarEncounterRules>(field); }

}  // namespace gen3
