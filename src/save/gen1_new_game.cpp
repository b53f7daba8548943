/*
 * Works out where a playthrough starts from the boot configuration, with fixed values for what it
 * leaves out, and builds the first record from that. `spawnPoint` gives the start, `defaultHeal`
 * derives the point of return from it, and both a new game and the rescue after the credits use
 * that point. The rescue is a pair of calls: `needsPostGameRescue` decides, `applyPostGameHome`
 * moves the player and marks the save.
 */
#include "save/gen1_new_game.hpp"

#include "save/save_data.hpp"

namespace save {

static constexpr std::string_view BEDROOM = "HOME_HOUSE_2F";

// Only none gives way: a `startMoney` of 0 stays 0 and does not become 3000.
static Value either(const Value& value, const Value& otherwise) { return value.isNone() ? otherwise : value; }

Spawn spawnPoint(const Value& boot) { return {either(boot["startMap"], BEDROOM), either(boot["startX"], 3), either(boot["startY"], 6)}; }

Ref<Table> defaultHeal(const Value& boot) {
  if (Value heal = boot["lastHeal"]; heal.isTable()) return table({{"map", heal["map"]}, {"x", heal["x"]}, {"y", heal["y"]}});
  Spawn spawn = spawnPoint(boot);
  if (spawn.map == BEDROOM) return table({{"map", "HOME_TOWN"}, {"x", 5}, {"y", 6}});  // outside of the home, not in the bedroom
  return table({{"map", spawn.map}, {"x", spawn.x}, {"y", spawn.y}});
}

int SaveData::rollTrainerId() { return services_.chance.draw(0, 65535); }

Ref<Table> SaveData::newGen1Game(const Value& boot) {
  Spawn spawn = spawnPoint(boot);
  auto heal = defaultHeal(boot);
  // A configured `lastHeal` may lack fields; each gap is filled from the spawn point.
  Value map = either(heal->get("map"), spawn.map), x = either(heal->get("x"), spawn.x), y = either(heal->get("y"), spawn.y);
  auto record = table({
      {"meta", table({{"format", core::Version::saveFormat}, {"mods", list()}})},
      {"version", either(boot["version"], "tobrin")},
      {"player", table({{"map", spawn.map},
                        {"x", spawn.x},
                        {"y", spawn.y},
                        {"facing", spawn.map == BEDROOM ? "up" : either(boot["startFacing"], "down")},
                        {"name", either(boot["playerName"], "TOBRIN")},
                        {"rival", either(boot["rivalName"], "SEMMET")},
                        {"id", rollTrainerId()}})},
      {"flags", table()},
      {"inventory", table()},
      {"pcItems", table({{"POTION", 1}})},
      {"party", list()},
      {"box", list()},
      {"money", either(boot["startMoney"], 3000)},
      {"defeatedTrainers", table()},
      {"kivdex", table({{"seen", table()}, {"owned", table()}})},
      {"lastHeal", table({{"map", map}, {"x", x}, {"y", y}})},
      {"lastOutdoor", table({{"id", map}, {"x", x}, {"y", y}})},
      {"repelSteps", 0},
      {"modData", table()},
      {"options", loadOptions()},
  });
  if (services_.runtime.wantsHook(events::Hook::SaveNewGame)) {  // mods that replace the world move spawn, party and money here
    const Value arguments[] = {record};
    auto answer = services_.runtime.call(
        events::Hook::SaveNewGame, [](Args a) { return Results(argument(a, 0)); }, arguments);
    // Without a table as the answer, the record built above stands.
    if (answer[0].isTable()) record = answer[0].table();
  }
  freshGame_ = record;
  return record;
}

// Looks for at least one recorded team as proof of a win. `postGameHomeOk` keeps a save that was
// moved once from being moved again.
bool needsPostGameRescue(const Table& save) {
  const Value& teams = save.get("hallOfFame");
  return save.get("player")["map"] == "HALL_OF_FAME" && !save.get("postGameHomeOk").truthy() && teams.isTable() &&
         teams.table()->length() > 0;
}

Ref<Table> applyPostGameHome(Table& save, const Value& boot) {
  auto heal = defaultHeal(boot);
  Value map = heal->get("map"), x = heal->get("x"), y = heal->get("y");
  save.set("lastHeal", table({{"map", map}, {"x", x}, {"y", y}}));
  // The same point as `lastHeal`, but the map stands under `id` here, as in a new game.
  save.set("lastOutdoor", table({{"id", map}, {"x", x}, {"y", y}}));
  Table& player = save.child("player");
  player.set("map", map);
  player.set("x", x);
  player.set("y", y);
  player.set("facing", either(boot["startFacing"], "down"));
  save.set("postGameHomeOk", true);
  return heal;
}

}  // namespace save
