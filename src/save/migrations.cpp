// Migrations: bring records of any age up to date. The program's own steps go by the format a record was written in, mods bring steps of
// their own for their part of it.
#include "base/guard.hpp"
#include "base/logger.hpp"
#include "creatures/boxes.hpp"
#include "save/save_data.hpp"
#include "save/save_meta.hpp"
#include "save/semantic_version.hpp"

namespace save {

// Sleepers that were beaten before there was a flag for it: they are hidden, so the flag could never be set any more.
static void flagBeatenSleepers(Table& record) {
  struct Sleeper {
    const char *map, *object, *flag;
  };
  static constexpr Sleeper SLEEPERS[] = {{"ROUTE_12", "ROUTE12_SLEEPER", "EVENT_BEAT_ROUTE12_SLEEPER"},
                                         {"ROUTE_16", "ROUTE16_SLEEPER", "EVENT_BEAT_ROUTE16_SLEEPER"}};
  Table* flags = record.get("flags").table();
  for (const Sleeper& sleeper : SLEEPERS)
    if (flags && record.get("objectToggles")[sleeper.map][sleeper.object].is(false) && !flags->get(sleeper.flag).truthy())
      flags->set(sleeper.flag, true);
}

// Some builds stamped the player's own id on traded creatures, which made them look caught by the player.
static void repairTradedOtIds(Table& record) {
  Value id = record.get("player")["id"];
  if (id.isNone()) return;
  auto repair = [&](const Value& creatures) {
    if (!creatures.isTable()) return;
    for (const auto& [i, creature] : *creatures.table())
      if (creature.isTable() && creature["traded"].is(true) && creature["otId"] == id) creature.table()->set("otId", {});
  };
  repair(record.get("party"));
  if (const Table* boxes = record.get("boxes").table())
    for (const auto& [i, box] : *boxes) repair(box);
}

// Each runs on records whose format is not above `from`.
const SaveData::CoreMigration SaveData::GEN1_MIGRATIONS[7] = {
    {1,
     [](SaveData& self, Table& record) {
       if (Table* player = record.get("player").table(); player && !player->has("id")) player->set("id", self.rollTrainerId());
     }},
    {1, [](SaveData&, Table& record) { flagBeatenSleepers(record); }},
    {1,
     [](SaveData& self, Table& record) {  // options once travelled with the save
       if (Table* options = record.get("options").table(); options && !self.fs().getInfo("options.tdat")) self.saveOptions(*options);
     }},
    {1, [](SaveData&, Table& record) { creatures::Boxes::convertOldSave(record); }},
    {2,
     [](SaveData&, Table& record) {
       if (!record.has("version")) record.set("version", "tobrin");
     }},
    {3,
     [](SaveData&, Table& record) {  // hides the guard of the hidden switch in saves from before a beaten guard left
       if (record.get("defeatedTrainers")["GAME_CORNER_obj_11"].truthy())
         record.child("objectToggles").child("GAME_CORNER").set("GAMECORNER_GANG", false);
     }},
    {4, [](SaveData&, Table& record) { repairTradedOtIds(record); }},
};

static void runModSteps(Table& record, const Value& mod, const Value& chain) {
  std::string id = toText(mod["id"]);
  Value own = record.get("modData")[id];
  if (!own.isTable() || !chain.isTable()) return;
  std::vector<Value> steps;
  for (const auto& [i, step] : *chain.table()) steps.push_back(step);
  std::stable_sort(steps.begin(), steps.end(), [](const Value& a, const Value& b) {
    return SemanticVersion::compare(a["since"].text(), b["since"].text()).value_or(0) < 0;
  });
  const std::string stored = dataVersion(record, mod["id"]);
  for (const Value& step : steps) {
    std::string_view since = step["since"].text();
    if (SemanticVersion::compare(since, stored).value_or(0) <= 0) continue;
    if (SemanticVersion::compare(mod["version"].text(), since).value_or(0) < 0) continue;
    const Value arguments[] = {own, Ref<Table>(&record)};
    auto done = guard([&] {
      if (!step["apply"].isFunction()) throw std::runtime_error("no function to apply");
      step["apply"].function()->call(arguments);
    });
    if (done) continue;
    Logger::error("[%s] migration %s: %s -- skipped", id, since, done.error());
    return;
  }
}

void SaveData::runMigrations(Table& record, const Value& chains, const Value& mods) {
  int format = record.get("meta")["format"].whole(1);
  if (services_.versions.active().generation == 1)
    for (const CoreMigration& step : GEN1_MIGRATIONS)
      if (step.from >= format) step.run(*this, record);
  if (!record.get("meta").isTable()) record.set("meta", table({{"mods", list()}}));
  record.child("meta").set("format", core::Version::saveFormat);
  if (mods.isTable())
    for (const auto& [i, mod] : *mods.table()) runModSteps(record, mod, chains[toText(mod["id"])]);
}

}  // namespace save
