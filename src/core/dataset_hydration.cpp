/*
 * Completes a loaded dataset with values that the game needs but the import may lack.
 * `seedDefaults` first makes the tables it works on, then seeds constants for every generation;
 * generation 3 stops there, while the others go on to dex, boot, trainer rows and finally the
 * `overworld` hook. `applyGen2` is a separate step that extends the type chart and derives the
 * held items. Most seeding goes through `insert`, which is meant for gaps, while `set` replaces
 * what stands there.
 */
#include "core/dataset_hydration.hpp"

namespace core {
namespace {

using Fields = std::initializer_list<std::pair<std::string_view, Value>>;

void fill(Table& table, Fields defaults) {
  for (const auto& [key, value] : defaults) table.insert(key, value);
}

void seedConstants(Table& constants) {
  auto badges = list();
  for (int i = 1; i <= 8; ++i) badges->append(table({{"id", "R1_BADGE_" + std::to_string(i)}}));
  fill(constants, {{"bagSize", 20},
                   {"partyMax", 6},
                   {"boxCount", 12},
                   {"boxSize", 20},
                   {"moveMax", 4},
                   {"levelCap", 100},
                   {"coinCap", 9999},
                   {"fallbackMove", "TACKLE"},
                   {"hmMoves", list({"CUT", "FLY", "SURF", "STRENGTH", "FLASH"})},
                   {"badges", badges}});
}

// The dex ends at the highest number of any species.
void seedDex(Table& constants, const Table& species) {
  // With no species this stays 0, and the number of digits still comes out as 3.
  double highest = 0;
  for (const auto& entry : species) highest = std::max(highest, entry.value["dex"].number());
  constants.insert("dexSize", highest);
  int digits = 1;
  // Reads the size back from the table, so that the digits fit the value that stands there. 151
  // goes to 15 and then 1, giving 3 digits; 1000 would give 4.
  for (int n = constants.get("dexSize").whole(); n >= 10; n /= 10) ++digits;
  constants.insert("dexDigits", std::max(digits, 3));
}

void seedBoot(Table& field, const Edition& edition) {
  Table& boot = field.child("boot");
  fill(boot, {{"startMap", "HOME_HOUSE_2F"},
              {"startX", 3},
              {"startY", 6},
              {"startFacing", "down"},
              {"playerName", "TOBRIN"},
              {"rivalName", "SEMMET"},
              {"startMoney", 3000},
              {"screens", table({{"splash", "IntroMovie"}, {"title", "TitleState"}, {"newGame", "IntroSpeech"}})}});
  // Comes after `fill`, so that `screens` exists. Only the common default is swapped; a splash
  // screen that was chosen otherwise stays.
  if (Table* screens = boot.get("screens").table(); screens && edition.id == "vessik" && screens->get("splash") == "IntroMovie")
    screens->set("splash", "VessikIntro");
  if (boot.has("namePresets")) return;
  // Copied deeply, so that later changes to the boot names do not reach `presetNames`. Player and
  // rival fall back separately: an imported list for one is kept even if the other is missing.
  Value imported = deepCopy(field.get("presetNames")), player = imported["player"], rival = imported["rival"];
  boot.set("namePresets", table({{"player", player.isTable() ? player : list({"TOBRIN", "MARLO", "WREN"})},
                                 {"rival", rival.isTable() ? rival : list({"SEMMET", "BRAM", "ODELL"})}}));
}

// Three trainers run scripts of their own, so that the cartridge has no rows to import for them.
void seedTrainerHeaders(Table& headers) {
  // Filled only when wholly empty, so imported rows are never mixed with these.
  if (Table& gym = headers.child("Town10Gym"); gym.size() == 0) {
    for (int n = 1; n <= 7; ++n) {
      std::string line = "_Town10GymTrainer" + std::to_string(n);
      // The row is one above the trainer's number and the event one below: trainer 1 is row 2 with
      // event 0, trainer 7 is row 8 with event 6. Row 1 stays free.
      gym.set(n + 1, table({{"range", 0},
                            {"event", "EVENT_BEAT_TOWN10_GYM_TRAINER_" + std::to_string(n - 1)},
                            {"battle", line + "BattleText"},
                            {"won", line + "WonText"},
                            {"after", line + "AfterText"}}));
    }
  }
  // No `event`: the reward sets the flag itself, and would skip the prize if it stood already.
  headers.child("FightingDojo")
      .insert(1, table({{"range", 0},
                        {"battle", "_FightingDojoKarateMasterBattleText"},
                        {"won", "_FightingDojoKarateMasterDefeatedText"},
                        {"after", "_FightingDojoKarateMasterStayAndTrainText"}}));
  headers.child("MtCragB2F")
      .insert(1, table({{"battle", "_MtCragB2FSuperNerdBattleText"},
                        {"won", "_MtCragB2FSuperNerdWonText"},
                        {"after", "_MtCragB2FSuperNerdEachTakeOneText"},
                        {"event", "EVENT_BEAT_MT_CRAG_SUPER_NERD"}}));
}

}  // namespace

// Safe to call without a `kivvet` or `field` table, since `child` makes them.
void DatasetHydration::seedDefaults(Table& dataset, const Edition& edition) const {
  Table &constants = dataset.child("constants"), &field = dataset.child("field");
  dataset.child("maps");
  const Table& species = dataset.child("kivvet");
  seedConstants(constants);
  if (edition.generation == 3) {
    constants.insert("dexSize", 386);
    constants.set("dexDigits", 3);
    // Leaves before the boot values, trainer headers and `overworld`, so none of these are seeded
    // for generation 3.
    return;
  }
  seedDex(constants, species);
  if (Table* speech = field.get("introSpeech").table(); speech && edition.id == "vessik") speech->insert("demoSpecies", "FOLLOWER");
  seedBoot(field, edition);
  // A dataset without this table does not get one; an empty table, as `Data::load` leaves for
  // generation 2, is filled.
  if (Table* headers = dataset.get("trainer_headers").table()) seedTrainerHeaders(*headers);
  // Runs last, so that the hook finds the seeded values in place.
  if (overworld) overworld(dataset, edition);
}

// Makes `field` if need be and keeps its other entries; `emotes` is replaced on each call.
Ref<Table> DatasetHydration::seedGen2Field(Table& dataset) {
  Ref<Table> field(&dataset.child("field"));
  field->set("emotes", dataset.get("gen2MenuGfx")["emotes"]);
  return field;
}

// Run it once per loaded dataset, because each run appends the extra matchups again.
void DatasetHydration::applyGen2(Table& dataset) const {
  Table& chart = dataset.child("type_chart");
  Table& matchups = chart.child("matchups");
  // The rows behind the chart's end mark count too, until the move Foresight makes the chart end there.
  if (const Table* more = chart.get("foresightMatchups").table())
    for (size_t i = 1; i <= more->length(); ++i) matchups.append(more->get(double(i)));
  // Without the hook, `gen2HeldItems` is left as it was.
  if (heldItems) dataset.set("gen2HeldItems", heldItems(dataset.get("items")));
}

// Generation 2 gets only its own additions here. The common defaults come from `seedDefaults`,
// which `Data::load` calls directly for every generation.
void DatasetHydration::apply(Table& dataset, const Edition& edition) const {
  if (edition.generation == 2)
    applyGen2(dataset);
  else
    seedDefaults(dataset, edition);
}

}  // namespace core
