/*
 * Builds the record of a new game, writes and reads it through the save service, and keeps the
 * options that belong to the machine apart from it. Options are loaded with a copy of themselves
 * inside, and `saveOptions` compares against that copy to find what the game has changed. The
 * remaining functions work directly on a record: badges, play time, and fields lent to a guest
 * game.
 */
#include "gen2/session/save.hpp"

#include "creatures/boxes.hpp"
#include "save/save_data.hpp"

namespace gen2 {

static constexpr int START_MONEY = 3000;

// --- the record

static Ref<Table> freshRecord() {
  auto boxes = list();
  for (int i = 1; i <= Save::BOXES; ++i) boxes->append(list());
  return table({
      {"generation", 2},
      {"meta", table({{"format", core::Version::saveFormat}, {"mods", list()}})},
      {"modData", table()},
      {"player",
       table({{"gender", "boy"}, {"rival", "???"}, {"money", START_MONEY}, {"coins", 0}, {"badges", table()}, {"region1Badges", table()}})},
      {"engineFlags", table()},
      {"inventory", table()},
      {"bagOrder", list()},
      {"pcItems", table()},
      {"pcOrder", list()},
      {"party", list()},
      {"boxes", boxes},
      {"boxNames", table()},
      {"currentBox", 1},
      {"dayCare", table()},
      {"mail", table({{"party", table()}, {"box", list()}})},
      {"kivdex", table({{"seen", table()}, {"caught", table()}})},
      {"formLetterDex", list()},
      {"playTime", table({{"hours", 0}, {"minutes", 0}, {"seconds", 0}, {"frames", 0}})},
      {"mom", table({{"active", false}, {"savingMoney", 0}, {"savedMoney", 0}})},
      {"clock", table()},
      {"daily", table()},
      {"phone", list()},
      {"decorations", table({{"owned", table()}, {"placed", table()}})},
      {"steps", 0},
      {"repelSteps", 0},
      {"visited", table()},
  });
}

Ref<Table> Save::skeleton() { return freshRecord(); }

static Ref<Table> askMods(Game& game, const Ref<Table>& record) {
  // If no mod wants the hook, the record goes through untouched. Otherwise the fallback hands back
  // its argument, and an answer that is not a table is ignored in favour of the record.
  if (!game.runtime.wantsHook(events::Hook::SaveNewGame)) return record;
  const Value arguments[] = {record};
  auto answer = game.runtime.call(
      events::Hook::SaveNewGame, [](Args a) { return Results(argument(a, 0)); }, arguments);
  return answer[0].isTable() ? answer[0].table() : record;
}

Ref<Table> Save::newGame(Game& game, const NewGame& start) {
  auto record = freshRecord();
  record->set("version", game.services.versions.get());
  if (game.services.saves) record->child("meta").set("playthroughId", game.services.saves->newPlaythroughId());
  Table& player = record->child("player");
  // From 0 to 65535, so it fits in 16 bits.
  player.set("id", game.random(65536));
  if (start.startMoney) player.set("money", *start.startMoney);
  if (start.rivalName) player.set("rival", *start.rivalName);
  record = askMods(game, record);
  // Fetched again, since a mod may have answered with another table and `player` would then still
  // point into the old one.
  Table& named = record->child("player");
  const bool byMod = !named.get("name").text().empty();
  named.set("nameGiven", byMod ? Value(true) : Value());  // the player is not asked for it then
  if (!byMod) named.set("name", start.playerName ? Value(*start.playerName) : Value());
  return record;
}

// --- the file

Ref<Table> Save::load(Game& game, std::string_view edition) {
  return game.services.saves ? game.services.saves->load(edition).record : nullptr;
}

Result<> Save::save(Game& game, const Table& record) {
  if (!game.services.saves) return fail("saving is not available");
  // A fresh record has no position, so it cannot be written before the game has put the player
  // somewhere.
  if (!record.get("position").isTable()) return fail("no position");
  // The fields go into a new table, so leaving out the options and adding the version do not alter
  // the caller's record.
  auto written = table();
  for (const auto& [key, value] : record)
    if (!(key == "options")) written->set(key, value);  // options belong to the machine, not to a save
  written->insert("version", game.services.versions.get());
  // The slot is settled before the write; if that fails, nothing is written.
  if (!game.services.saves->moveToOwnSlotIfNeeded(*written) || !game.services.saves->save(*written))
    return fail(game.strings("The disk refused."));
  return {};
}

// --- options

static constexpr std::string_view OWN[] = {"speed", "color", "palette", "frame", "battleScene", "sound"};
static constexpr const char *BLOCK = "gen2", *AS_LOADED = "asLoaded";

static bool isOwn(const Value& key) { return std::find(std::begin(OWN), std::end(OWN), key.text()) != std::end(OWN); }

// Notes the machine's options as they were when the game copied them: only what the game has changed since is written back, and never an
// old list of slots.
static void rememberLoadedOptions(Table& options) {
  // Emptied first, or the copy would contain the previous copy, and grow with each save.
  options.set(AS_LOADED, {});
  options.set(AS_LOADED, deepCopy(Ref<Table>(&options)));
}

Ref<Table> Save::loadOptions(const core::Services& services) {
  Ref<Table> options = services.saves ? services.saves->loadOptions() : save::defaultOptions();
  // Taken out before the block is emptied, as its values are then laid over the shared ones at the
  // top level.
  const Value own = options->get(BLOCK);
  options->set(BLOCK, {});
  for (std::string_view key : OWN)
    if (Value value = own[key]; !value.isNone()) options->set(key, value);
  rememberLoadedOptions(*options);
  return options;
}

bool Save::saveOptions(const core::Services& services, Table& options) {
  if (!services.saves) return false;
  // Read afresh, so a key that something else has changed on disk since is kept, unless this game
  // has changed it too.
  Ref<Table> machine = services.saves->loadOptions();
  // With no noted copy, what is on disk now serves as the starting point, and each shared key that
  // differs from it counts as changed.
  const Value before = options.get(AS_LOADED).isTable() ? options.get(AS_LOADED) : deepCopy(machine);
  auto shared = [](const Value& key) { return !isOwn(key) && !(key == BLOCK) && !(key == AS_LOADED); };
  for (const auto& [key, value] : options)
    if (shared(key) && !deepEqual(value, before.table()->get(key))) machine->set(key, deepCopy(value));
  // A shared key that was there at loading and is gone now was removed by the game, so it is
  // removed for the machine as well.
  for (const auto& [key, value] : *before.table())
    if (shared(key) && !options.has(key)) machine->set(key, {});
  for (std::string_view key : OWN) machine->child(BLOCK).set(key, options.get(key));
  // On refusal the noted copy stays as it was, so the next call finds the same changes and tries
  // them again.
  if (save::areOversized(machine) || !services.saves->saveOptions(*machine)) return false;
  rememberLoadedOptions(options);
  return true;
}

// --- the player

bool Save::holdsBadge(const Value& badges, std::string_view badge) {
  if (badges[badge].truthy()) return true;
  // With exactly two characters before `_BADGE_`, the last digit is the place in the league: an id
  // that ends in `_BADGE_3` looks at entry 3.
  const size_t name = badge.find("_BADGE_");
  return name == 2 && badges[badge.back() - '0'].is(true);
}

// --- play time

void Save::tickPlayTime(Table& save) {
  struct Digit {
    const char* name;
    int most;
  };
  static constexpr Digit DIGITS[] = {{"frames", 59}, {"seconds", 59}, {"minutes", 59}, {"hours", 999}};
  Table& time = save.child("playTime");
  // The clock stands still at 999:59:59; otherwise the carry would turn the hours back to 0.
  if (time.get("hours") == 999 && time.get("minutes") == 59 && time.get("seconds") == 59) return;
  // Counts up with carry: 0:00:59 with frame 59 sets frames and seconds to 0, raises minutes to 1
  // and returns there.
  for (const Digit& digit : DIGITS) {
    const int now = time.get(digit.name).whole();
    time.set(digit.name, now < digit.most ? now + 1 : 0);
    if (now < digit.most) return;
  }
}

// --- values for a game of another generation

namespace {
struct Lent {
  const char *top, *own;
  bool back = false;  // the other game may change it
};
}  // namespace
static constexpr Lent LENT[] = {{"money", "money", true}, {"coins", "coins", true}, {"name", "name"},
                                {"playerName", "name"},   {"rivalName", "rival"},   {"gender", "gender"}};

void Save::exposeToGuestGame(Table& save) {
  for (const Lent& field : LENT) save.set(field.top, save.get("player")[field.own]);
}

void Save::reclaimFromGuestGame(Table& save) {
  Table& player = save.child("player");
  for (const Lent& field : LENT) {
    // Only money and coins come back, and only as numbers; the names and the gender are never
    // taken over from the guest.
    if (const Value now = save.get(field.top); field.back && now.isNumber()) player.set(field.own, now);
    // Cleared for all fields, so the lent copies do not stay in the record beside the player's own
    // values.
    save.set(field.top, {});
  }
}

}  // namespace gen2
