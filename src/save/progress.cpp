// Saving and continuing a game. Options never travel inside the progress file: they belong to the machine.
#include "base/digests.hpp"
#include "base/guard.hpp"
#include "base/logger.hpp"
#include "base/save_serializer.hpp"
#include "host/folder_lock.hpp"
#include "save/save_data.hpp"
#include "save/save_meta.hpp"

namespace save {

static constexpr const char* OPTIONS_UNREAD = "the options cannot be read, and they know the slot";

// Generation 3 keeps the player's name at the record's top.
static Value playerNameOf(const Table& record) {
  const Value& player = record.get("player");
  return player.isTable() ? player["name"] : record.get("name");
}
static Value playerIdOf(const Table& record) {
  const Value& player = record.get("player");
  if (player.isTable()) return player["id"];
  const Value& id = record.get("trainerId");
  return id.isNumber() ? Value(std::fmod(id.number(), 65536)) : id;  // older saves hold the secret id above it
}

bool SaveData::saveLiveOptions(Table& record) {
  Table* live = record.get("options").table();
  return live && saveSessionOptions(*live);
}

bool SaveData::save(Table& record, const Value& mods) {
  Scope scope = currentScope(record.get("version").text());
  if (!resolveSlot(scope)) {
    Logger::error("save failed: %s", OPTIONS_UNREAD);
    return false;
  }
  const host::FolderLock alone(fs().hostPath(
      ""));  // the storage box must not write between the check and the save; after a long wait the game is saved all the same
  if (changedByBox(scope, record)) {
    if (!moveToOwnSlot(scope, record)) {
      Logger::error("save failed: %s", "creatures came or went meanwhile, and there is no other slot");
      return false;
    }
    record.child("meta").set(TWIN, true);
  }
  std::string slot = activeSlot(scope);
  const bool isReplacing = !replacing_.isNone() && replacing_ == playerIdOf(record), isFirst = isReplacing || neverSaved(scope, slot);
  if (Value before = record.get("meta"); mods.isTable() || !before.isTable()) {
    record.set("meta", buildMeta(mods, before));
    keepDataVersions(record, before);
  }
  rememberPlaythrough(record);
  saveLiveOptions(record);
  Table& meta = record.child("meta");
  if (!cart_.empty()) meta.set("cartId", cart_);
  if (!cart_.empty() && !cartHash_.empty()) meta.set("cartHash", cartHash_);
  if (sealBroken_) meta.set("sealBroken", true);

  auto written = table();
  for (const auto& [key, value] : record)
    if (!(key == "options")) written->set(key, value);
  auto text = SaveSerializer::encode(written);
  if (text && !slot.empty()) fs().createDirectory(scope.folder());
  if (auto done = text ? StagedFile(fs(), fileOf(scope)).write(*text) : fail(text.error()); !done) {
    Logger::error("save failed: %s", done.error());
    return false;
  }
  if (isFirst) {
    dropTrades(fileOf(scope));
    replacing_ = {};
  }
  if (scope.isCart()) stampCartSlot(scope, slot, record.get("meta"));
  if (generationOf(record, scope) == 3) dropStaleSideFile(scope, slot, record);
  Logger::info("saved game");
  return true;
}

// The cartridge's own save beside a slot is of use only while the record still says that it came from it.
void SaveData::dropStaleSideFile(const Scope& scope, std::string_view slot, const Table& record) {
  if (slot.empty()) return;
  std::string name = scope.folder() + "/" + std::string(slot) + ".cart";
  if (!fs().getInfo(name)) return;
  auto bytes = fs().read(name);
  if (bytes && !(record.get("modData")["cartImport"]["side"] == sha1(*bytes))) fs().remove(name);
}

SaveData::Loaded SaveData::load(std::string_view edition) {
  if (!resolveSlot(currentScope(edition))) {
    Logger::error("load failed: %s", OPTIONS_UNREAD);
    return {};
  }
  StagedFile file(fs(), saveFilename(edition));
  auto reading = file.read();
  if (!reading.record) {
    if (reading.present) Logger::error("load failed: %s", reading.error);
    return {};
  }
  const core::Edition* row = core::GameVersion::find(edition.empty() ? services_.versions.get() : edition);
  if (row && generationOf(*reading.record, Scope::edition(row->id)) != row->generation) {
    Logger::error("load failed: %s is the save of another generation", file.name);
    return {};
  }
  if (!reading.copy.empty()) {
    Logger::warn("save.tdat %s; recovered from %s copy", reading.present ? "corrupt" : "missing", reading.copy);
    file.heal(reading);
  }
  Table& record = *reading.record;
  if (record.get("meta")[TWIN].truthy()) giveOwnPlaythroughId(currentScope(edition), file, record);
  const int format = record.get("meta")["format"].whole();
  runMigrations(record);
  if (format > core::Version::saveFormat) {  // what only that version knows would be lost with the next save
    if (auto kept = writeChecked(fs(), file.name + ".newer", reading.text); !kept)
      Logger::error("no copy of a newer save: %s", kept.error());
    record.child("meta").set("newerFormat", format);  // the game tells the player
  }
  if (row && core::GameVersion::find(record.get("version").text()))
    record.set("version", row->id);  // it is saved where it came from, and not over the game of a sister edition
  record.set("options", loadOptions());
  if (row && row->generation == 3 && links.repairJapaneseNames) (void)guard([&] { links.repairJapaneseNames(record); });
  if (row && row->generation == 2)
    if (auto options = gen2Options()) record.set("options", options);
  if (auto id = selectedPlaythroughId(&record); id && !id->empty()) record.child("meta").set("playthroughId", *id);
  Logger::info("loaded save");
  return {reading.record, reading.copy};
}

// Whether the storage box, in another window, changed the stored save while this game ran: overwriting it would lose what came in.
bool SaveData::changedByBox(const Scope& scope, const Table& record) {
  const auto stored = readTable(fs(), fileOf(scope));
  if (!stored) return false;
  const std::string_view there = playthroughIdOf(**stored), here = playthroughIdOf(record);  // many games of generation 1 have none
  return (there.empty() || here.empty() || there == here) && !((*stored)->get("meta")[TRANSFER] == record.get("meta")[TRANSFER]);
}

bool SaveData::previousFileDiffers(const Table& record) {
  auto stored = readTable(fs(), saveFilename(record.get("version").text()));
  if (!stored) return false;
  const Value name = playerNameOf(**stored), id = playerIdOf(**stored);
  if (name.isNone() || name == "" || id.isNone()) return false;
  const Value own = playerIdOf(record);
  return !(id == own) && (own.isNone() || !(own == replacing_));
}

void SaveData::replacePreviousGame(const Table& record) { replacing_ = playerIdOf(record); }

}  // namespace save
