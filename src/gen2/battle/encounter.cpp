/*
 * Chooses wild creatures from the dataset tables. For grass and water the work has two steps: the
 * map's rate is read for `triggers`, and a slot function then draws which row of the map's list
 * appears. `fishSlot` and `treeSlot` use no such rate: their own draws settle both whether
 * something comes and what it is. An empty result means no creature. Nothing is stored between
 * calls, so the result depends on the arguments and on the numbers that `Random` gives.
 */
#include "gen2/battle/encounter.hpp"

#include "core/ids/gen2_items.hpp"
#include "gen2/battle/damage.hpp"

namespace gen2 {

using Pick = Encounter::Pick;

namespace {
struct Swarm {
  int code;
  std::string_view group, swarming;
};
struct Rod {
  std::string_view item, list;
};
struct Shake {
  const char* list;
  int chance;  // of 10
};
}  // namespace

// Upper bounds of a roll from 0 to 99, added up from slot to slot, so they must rise and end at
// 100. The second grass slot has 60 - 30 = 30 percent.
static constexpr int GRASS_SLOT_CHANCES[] = {30, 60, 80, 90, 95, 99, 100}, WATER_SLOT_CHANCES[] = {60, 90, 100};
static constexpr Swarm SWARMS[] = {{1, "FISHGROUP_SWARMFISH_1", "FISHGROUP_SWARMFISH_1_SWARM"},
                                   {2, "FISHGROUP_SWARMFISH_2", "FISHGROUP_SWARMFISH_2_SWARM"}};
static constexpr Rod RODS[] = {{items::OLD_ROD, "old"}, {items::GOOD_ROD, "good"}, {items::SUPER_ROD, "super"}};
// The index is the value of `Score`, so the order must stay that of the enum: BAD, GOOD, RARE.
static constexpr Shake SHAKES[] = {{"common", 1}, {"common", 5}, {"rare", 8}};  // by score

// Nights and dark caves have the same creatures.
static std::string_view listTime(std::string_view time) { return time == "DARK" ? "NITE" : time.empty() ? "DAY" : time; }

static std::optional<Pick> pickOf(const Value& row, int slot = 0) {
  const std::string_view species = row["species"].text();
  if (species.empty() || species == "NO_ITEM") return {};
  return Pick{std::string(species), row["level"].whole(1), slot};
}

// The slot is 1 plus the number of bounds that the roll has reached. In grass a roll of 85 reaches
// 30, 60 and 80 but not 90, which gives slot 4. As no roll reaches 100, the slot stays within the
// length of `chances`.
template <size_t N>
static std::optional<Pick> slotBy(const int (&chances)[N], const Value& slots, Random& random) {
  const int roll = random.draw(0, 99);
  int slot = 1;
  for (int chance : chances) slot += roll >= chance;
  return pickOf(slots[slot], slot);
}

bool Encounter::triggers(int rate, Random& random) { return rate > 0 && random.draw(0, 255) < rate; }

int Encounter::grassRate(const Value& tables, std::string_view map, std::string_view time) {
  // A map without a rate for this time uses its DAY rate; `grassSlot` falls back in the same way
  // for the list.
  const Value rates = tables["grass"][map]["rates"], rate = rates[listTime(time)];
  return (rate.isNone() ? rates["DAY"] : rate).whole();
}

int Encounter::waterRate(const Value& tables, std::string_view map) { return tables["water"][map]["rate"].whole(); }

std::optional<Pick> Encounter::grassSlot(const Value& tables, std::string_view map, std::string_view time, Random& random) {
  const Value lists = tables["grass"][map]["slots"], own = lists[listTime(time)], slots = own.isNone() ? lists["DAY"] : own;
  return slots.isTable() ? slotBy(GRASS_SLOT_CHANCES, slots, random) : std::nullopt;
}

std::optional<Pick> Encounter::waterSlot(const Value& tables, std::string_view map, Random& random) {
  const Value slots = tables["water"][map]["slots"];
  return slots.isTable() ? slotBy(WATER_SLOT_CHANCES, slots, random) : std::nullopt;
}

// --- fishing

static std::string_view groupFor(const Value& tables, std::string_view group, int swarm) {
  // The swarming list replaces the usual one only if the swarm's code and the map's group both
  // match and the dataset has that list.
  for (const Swarm& row : SWARMS)
    if (row.code == swarm && row.group == group && tables["fishGroups"][row.swarming].isTable()) return row.swarming;
  return group;
}

std::optional<Pick> Encounter::fishSlot(const Value& tables, std::string_view map, std::string_view rod, Random& random, const Value& maps,
                                        int swarm, std::string_view time) {
  // A rod that is not in `RODS` is itself taken as the name of the list.
  std::string_view list = rod.empty() ? "old" : rod;
  for (const Rod& row : RODS)
    if (row.item == rod) list = row.list;
  const Value own = maps[map]["fishGroup"];
  const Value rows = tables["fishGroups"][groupFor(tables, own.text("FISHGROUP_POND"), swarm)][list];
  if (!rows.isTable() || rows.table()->length() == 0) return {};

  const int roll = random.draw(0, 255);
  const char* half = time == "NITE" || time == "DARK" ? "nite" : "day";
  // The chances are bounds out of 256 and must rise, since the first row above the roll wins. With
  // bounds 100 and 200, a roll of 150 takes the second row, and a roll of 220 catches nothing.
  for (int i = 1; i <= int(rows.table()->length()); ++i) {
    const Value row = rows[i];
    if (roll >= row["chance"].whole()) continue;
    // Three sources in order: a creature for day or night in the row itself, then one from the
    // shared time group that the row names, then the row as a plain creature.
    if (row[half].isTable()) return pickOf(row[half]);
    const Value key = row["timeGroup"], group = key.isNone()                       ? Value()
                                                : tables["timeFishGroups"].table() ? tables["timeFishGroups"].table()->get(key)
                                                                                   : Value();
    return pickOf(group[half].isTable() ? group[half] : row);
  }
  return {};
}

// --- trees

// The player's cell and id decide: the same tree is good for some players and bad for others.
Encounter::Score Encounter::treeScore(int x, int y, int otId) {
  // Example: x = 0 and y = 0 give d = e = 4, then 4 * 5 + 4 = 24, and 24 / 5 = 4 as `place`. An id
  // ending in 4 has difference 0 (RARE), in 3 has 1 (GOOD), in 9 has -5, wrapped to 5 (BAD).
  const int d = (x + 4) & 255, e = (y + 4) & 255;
  const int place = ((e * (d + 1) + d) & 65535) / 5 % 10, difference = ((place - otId % 10) % 10 + 10) % 10;
  return difference == 0 ? TREEMON_SCORE_RARE : difference < 5 ? TREEMON_SCORE_GOOD : TREEMON_SCORE_BAD;
}

static bool treeUsable(std::string_view set, std::string_view engine) {
  if (set.empty() || set == "TREEMON_SET_NONE") return false;
  return engine != "pellan" || (set != "TREEMON_SET_UNUSED" && set != "TREEMON_SET_CITY");
}

std::optional<Pick> Encounter::treeSlot(const Value& tables, std::string_view map, int x, int y, Random& random, const Tree& tree) {
  const std::string set(tables["trees"][map].text());
  const Value lists = tables["treeSets"][set];
  if (!treeUsable(set, tree.engine) || !lists.isTable()) return {};
  const Shake& shake = SHAKES[treeScore(x, y, tree.otId)];
  if (random.draw(0, 9) >= shake.chance) return {};
  const Table* rows = lists[shake.list].table();
  if (!rows || rows->length() == 0) return {};
  // Here the chances are shares, not bounds as in `fishSlot`. With shares 50 and 15, a roll of 60
  // falls to 10 and then to -5, so the second row is taken. Shares that add up to less than 100
  // leave some rolls without a creature.
  int roll = random.draw(0, 99);
  for (int i = 1; i <= int(rows->length()); ++i)
    if ((roll -= rows->get(i)["chance"].whole()) < 0) return pickOf(rows->get(i));
  return {};
}

bool Encounter::treeDezAsleep(std::string_view species, std::string_view time, std::string_view engine, const Value& tables) {
  if (engine != "nevrin") return false;
  // No time counts as DAY, and whatever is neither MORN nor DAY, so also DARK, uses the NITE list.
  const std::string_view list = time == "MORN" || time == "DAY" ? time : time.empty() ? "DAY" : "NITE";
  return lists(tables["treeMonsAsleep"][list], species);
}

}  // namespace gen2
