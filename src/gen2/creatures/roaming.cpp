/*
 * Keeps the wandering creatures in the save's `roamers` table, one slot each, and answers how
 * readily a species flees. `release` fills the slots, `moved` gives each a new map, and `meet`
 * draws whether one is found on the player's map. Its number then goes to `creature`, which builds
 * the battler, and to `afterBattle`, which writes the result back or empties the slot.
 */
#include "gen2/creatures/roaming.hpp"

#include "creatures/record_of.hpp"

namespace gen2 {

static constexpr int ANYWHERE = 16, MET = 4;  // chances, one in so many

namespace {
struct Habit {
  const char* list;
  Roaming::Flees flees;
};
}  // namespace
static constexpr Habit HABITS[] = {
    {"always", Roaming::Flees::Always}, {"often", Roaming::Flees::Often}, {"sometimes", Roaming::Flees::Sometimes}};

Roaming::Flees Roaming::flees(const Value& data, std::string_view species) {
  const Value lists = data["gen2Constants"]["flee"];
  for (const Habit& habit : HABITS)
    if (const Table* names = lists[habit.list].table())
      for (const auto& [place, name] : *names)
        if (name == species) return habit.flees;
  return Flees::Never;
}

static Table* slotOf(Table& save, int slot) { return save.get("roamers")[slot].table(); }

void Roaming::release(Game& game, Table& save) {
  // An existing table, even an emptied one, means they were released before, so creatures that are
  // gone do not come back.
  if (save.get("roamers").isTable()) return;
  Table& slots = save.child("roamers");
  const Table* rows = game.dataset["gen2Constants"]["roamers"].table();
  for (size_t i = 1; rows && i <= rows->length(); ++i) {
    const Value& row = rows->get(double(i));
    slots.set(double(i), table({{"species", row["species"]}, {"level", row["level"]}, {"map", row["map"]}}));
  }
}

// In 15 of 16 draws the next map is a neighbour; otherwise, or without neighbours, it can be any
// map in `routes`. That table must not be empty, which `moved` checks.
static Value nextMap(Game& game, const Value& routes, const Value& map) {
  const Table* beside = routes[map.text()].table();
  if (game.random(ANYWHERE) != 0 && beside && beside->length() > 0) return beside->get(1 + game.random(int(beside->length())));
  // The maps are keyed by name, so the draw counts entries: a draw of 2 passes two names and
  // returns the third.
  int steps = game.random(int(routes.table()->size()));
  for (const auto& [name, neighbours] : *routes.table())
    if (steps-- == 0) return name;
  return map;
}

void Roaming::moved(Game& game, Table& save, std::string_view) {
  const Value routes = game.dataset["gen2Constants"]["roamRoutes"];
  const Table* slots = save.get("roamers").table();
  if (!slots || !routes.isTable() || routes.table()->size() == 0) return;
  for (const auto& [number, slot] : *slots) slot.table()->set("map", nextMap(game, routes, slot["map"]));
}

std::optional<int> Roaming::meet(Game& game, Table& save, std::string_view map) {
  const Table* slots = save.get("roamers").table();
  if (!slots) return {};
  // The first slot on this map decides alone; when its draw fails, no other slot is tried.
  for (const auto& [number, slot] : *slots)
    if (slot["map"] == map) return game.random(MET) == 0 ? std::optional(number.whole()) : std::nullopt;
  return {};
}

Ref<Dez> Roaming::creature(Game& game, Table& save, int number) {
  Table* slot = slotOf(save, number);
  if (!slot) return nullptr;
  Dez::Options options;
  options.wild = true;
  // A fresh slot holds only species, level and map, so at the first meeting there are no saved DVs
  // or HP to pass on.
  options.dvs = creatures::recordOf<Dvs>(slot->get("dvs"));
  if (slot->get("hp").isNumber()) options.hp = slot->get("hp").whole();
  Ref<Dez> dez = Dez::make(game, slot->get("species").text(), slot->get("level").whole(1), options);
  if (!dez) return nullptr;
  slot->set("dvs", dez->dvs);  // so that it stays the same creature
  if (slot->get("status").isText()) dez->status = slot->get("status").text();
  return dez;
}

void Roaming::afterBattle(Table& save, int number, std::string_view outcome, const Dez& dez) {
  Table* slot = slotOf(save, number);
  if (!slot) return;
  if (outcome == "caught" || dez.hpLeft() <= 0) {
    save.child("roamers").set(number, {});
    return;
  }
  slot->set("hp", dez.hpLeft());
  // The empty value clears a status kept from an earlier battle.
  slot->set("status", dez.status ? Value(*dez.status) : Value());
}

}  // namespace gen2
