#include "gen1/overworld/field_defaults.hpp"

#include "base/logger.hpp"
#include "core/ids/gen1_flags.hpp"
#include "core/ids/gen1_maps.hpp"
#include "core/ids/gen1_objects.hpp"
#include "core/ids/gen1_trainers.hpp"
#include "core/union_centers.hpp"

namespace gen1 {

namespace {

struct Hole {  // `object`: the boulder on the floor below that appears once one falls in
  std::string_view above;
  int x, y;
  std::string_view below, object, flag = {};
};
constexpr Hole HOLES[] = {
    {maps::RIPTIDE_ISLANDS_1F, 17, 6, maps::RIPTIDE_ISLANDS_B1F, objects::RIPTIDEISLANDSB1F_BOULDER1},
    {maps::RIPTIDE_ISLANDS_1F, 24, 6, maps::RIPTIDE_ISLANDS_B1F, objects::RIPTIDEISLANDSB1F_BOULDER2},
    {maps::RIPTIDE_ISLANDS_B1F, 18, 6, maps::RIPTIDE_ISLANDS_B2F, objects::RIPTIDEISLANDSB2F_BOULDER1},
    {maps::RIPTIDE_ISLANDS_B1F, 23, 6, maps::RIPTIDE_ISLANDS_B2F, objects::RIPTIDEISLANDSB2F_BOULDER2},
    {maps::RIPTIDE_ISLANDS_B2F, 19, 6, maps::RIPTIDE_ISLANDS_B3F, objects::RIPTIDEISLANDSB3F_BOULDER5,
     flags::EVENT_RIPTIDE3_BOULDER1_DOWN_HOLE},
    {maps::RIPTIDE_ISLANDS_B2F, 22, 6, maps::RIPTIDE_ISLANDS_B3F, objects::RIPTIDEISLANDSB3F_BOULDER6,
     flags::EVENT_RIPTIDE3_BOULDER2_DOWN_HOLE},
    {maps::RIPTIDE_ISLANDS_B3F, 3, 16, maps::RIPTIDE_ISLANDS_B4F, objects::RIPTIDEISLANDSB4F_BOULDER1,
     flags::EVENT_RIPTIDE4_BOULDER1_DOWN_HOLE},
    {maps::RIPTIDE_ISLANDS_B3F, 6, 16, maps::RIPTIDE_ISLANDS_B4F, objects::RIPTIDEISLANDSB4F_BOULDER2,
     flags::EVENT_RIPTIDE4_BOULDER2_DOWN_HOLE},
};

void seedHoles(Table& field) {
  if (field.has("boulderHoles")) return;
  Table& holes = field.child("boulderHoles");
  for (const Hole& hole : HOLES) {
    auto row = table({{"x", hole.x}, {"y", hole.y}, {"map", hole.below}, {"object", hole.object}});
    if (!hole.flag.empty()) row->set("flag", hole.flag);
    holes.child(hole.above).append(row);
  }
}

// The cartridge gives the gang's old chief no party. He gets the boss's last one, ten levels higher.
void armChief(const Value& trainers) {
  Table* chief = trainers[classes::OPP_CHIEF].table();
  const Value parties = trainers[classes::OPP_BOSS]["parties"];
  if (!chief || !parties.isTable() || chief->get("parties")[1][1].isTable()) return;
  Value party = deepCopy(parties[int(parties.table()->length())]);
  for (int i = 1; party[i].isTable(); ++i) party[i].table()->set("level", std::min(100, party[i]["level"].whole() + 10));
  chief->child("parties").set(1, party);
}

// The cartridge numbers the doors of the ship's cabins in another order than the cabins. Reordered, so that the player leaves a cabin by
// the door through which he came in.
void orderCabinDoors(const Value& maps) {
  const Value corridor = maps[maps::SHIP_1F]["warps"];
  auto leadsTo = [&](int door, std::string_view map, int warp) {
    return corridor[door]["destMap"] == map && corridor[door]["destWarp"] == warp;
  };
  for (int door = 1; corridor[door].isTable(); ++door) {
    const std::string_view cabin = corridor[door]["destMap"].text();
    const int inside = corridor[door]["destWarp"].whole();
    const Value back = maps[cabin]["warps"][inside];
    if (back["destMap"] == maps::SHIP_1F && !leadsTo(back["destWarp"].whole(), cabin, inside)) back.table()->set("destWarp", door);
  }
}

// Trades of the third edition use the flags of the first, which only its own rows can name.
void checkTrades(const Value& trades, const core::Edition& edition) {
  for (int number = 1; edition.id == "vessik" && trades[number].isTable(); ++number)
    if (!trades[number]["flag"].isText())
      return Logger::warn("field.trades has no flag in row %d: a save of another edition forgets this trade", number);
}

}  // namespace

void seedFieldDefaults(Table& dataset, const core::Edition& edition) {
  if (edition.generation != 1) return;
  Table& field = dataset.child("field");
  field.insert("gameCornerPoster",
               table({{"event", flags::EVENT_FOUND_GANG_HIDEOUT}, {"x", 8}, {"y", 2}, {"closedBlock", 0x2A}, {"openBlock", 0x43}}));
  field.insert("slotMachines", table());
  seedHoles(field);
  armChief(dataset.get("trainers"));
  orderCabinDoors(dataset.get("maps"));
  checkTrades(field.get("trades"), edition);
  core::UnionCenters::seed(dataset);
}

}  // namespace gen1
