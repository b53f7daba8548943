/*
 * Turns encounter tables of several shapes into one form and draws slots and levels from them. It
 * also answers what the rules ask about the party, the repel and the flags. An area is normalised
 * first, then a slot is picked by weight, then a level from the entry's range. All draws come from
 * the game's one generator, so the order of calls affects every later result.
 */
#include "gen3/field/encounter_helpers.hpp"

#include "gen3/creatures/party.hpp"
#include "gen3/field/encounters.hpp"

namespace gen3 {

static constexpr int MOST_RATE = 0xFFFF;  // limits what a mod writes, so that later sums fit into an int

std::optional<EncounterArea> EncounterHelpers::normalizeArea(const Value& area, int fallbackRate) {
  if (!area.isTable()) return {};
  for (const char* list : {"slots", "mons"})
    if (area[list].isTable()) return EncounterArea{std::clamp(area["rate"].whole(fallbackRate), 0, MOST_RATE), area[list]};
  // A table without either list is itself the list of slots and takes the fallback rate.
  if (area.table()->length() == 0) return {};
  return EncounterArea{fallbackRate, area};
}

std::optional<EncounterArea> EncounterHelpers::areaFor(std::string_view map, std::string_view terrain) const {
  const Value wild = field_.encounters->tableFor(map);
  if (terrain == "water") return normalizeArea(wild["water"], WATER_RATE);
  const auto land = normalizeArea(wild["land"]);
  return land ? land : normalizeArea(wild["grass"]);
}

int EncounterHelpers::speciesOf(const Value& entry) { return entry["species"].isNone() ? entry[1].whole() : entry["species"].whole(); }

int EncounterHelpers::pickSlotIndex(std::span<const int> weights) const {
  int total = 0;
  for (int weight : weights) total += weight;
  // Without any weight the first slot is returned and no number drawn, which also avoids a
  // division by zero.
  if (total < 1) return 1;
  int left = field_.game.rng.Random() % total;
  // With the water weights, a draw of 75 leaves 15 after the first slot and -15 after the second,
  // so slot 2 is chosen.
  for (size_t i = 0; i < weights.size(); ++i)
    if ((left -= weights[i]) < 0) return int(i) + 1;
  return int(weights.size());
}

// A shorter list uses the first weights only; in a longer one the remaining slots have a weight of 1.
Value EncounterHelpers::pickSlot(const Value& slots, std::span<const int> weights) const {
  const size_t count = slots.isTable() ? slots.table()->length() : 0;
  if (count == 0) return {};
  if (count <= weights.size()) return slots[pickSlotIndex(weights.first(count))];
  std::vector<int> all(weights.begin(), weights.end());
  all.resize(count, 1);
  return slots[pickSlotIndex(all)];
}

auto EncounterHelpers::levelsOf(const Value& entry, int fixed, int otherwise) -> Levels {
  // A fixed level fills in whichever end is missing: level 7 with a maxLevel of 10 gives 7 to 10.
  const int low = entry["minLevel"].whole(fixed < 0 ? otherwise : fixed), high = entry["maxLevel"].whole(fixed < 0 ? low : fixed);
  auto level = [](int given) { return std::clamp(given, 0, Creature::MAX_LEVEL); };
  // Ends in the wrong order are exchanged, so callers can rely on high - low + 1 being at least 1.
  return {level(std::min(low, high)), level(std::max(low, high))};
}

int EncounterHelpers::levelOf(const Value& entry) const {
  if (entry.isNone()) return 5;
  // An entry without names keeps its level in second place, as speciesOf reads the species from
  // the first.
  const Levels levels = levelsOf(entry, entry["level"].whole(entry[2].whole(-1)), 5);
  return levels.low + field_.game.rng.Random() % (levels.high - levels.low + 1);
}

Ref<Creature> EncounterHelpers::member(int place) const {
  const Game& game = field_.game;
  if (!game.session || !game.session->party) return nullptr;
  return Party::at(*game.session, place, game.kivvet);
}

bool EncounterHelpers::repelActive() const { return field_.game.session && field_.game.sem.getVar(*field_.game.session, "repelSteps") > 0; }

bool EncounterHelpers::wildLevelAllowedByRepel(int level) const {
  if (!repelActive()) return true;
  // The first creature that is no egg and has not fainted decides alone; unknown hp count as
  // healthy. A wild creature of the same level may still appear.
  for (int place = 1; place <= Party::SIZE; ++place)
    if (const Ref<Creature> dez = member(place); dez && !dez->egg() && dez->hp.value_or(1) > 0) return level >= dez->level;
  // With a repel active and nobody fit to fight, no wild creature is let through.
  return false;
}

bool EncounterHelpers::flag(std::string_view name) const {
  const Game& game = field_.game;
  const auto id = game.constantSet().flag(name);
  return id && game.session && game.flags.getFlag(Value(game.session->store), int(*id));
}

}  // namespace gen3
