#include "base/logger.hpp"
#include "base/save_serializer.hpp"
#include "save/save_data.hpp"

namespace save {

static const std::string OPTIONS_FILENAME = "options.tdat";

// Which slots there are, which is active, and their playthroughs' ids. Like the launcher's keys these change in the file while a game holds
// a copy.
static constexpr std::string_view ROUTING_KEYS[] = {"saveSlots", "cartSlots", "playthroughIds"};

// Marks defaults that stand in for options which are there and cannot be read: they must never replace the player's own.
static constexpr const char* UNREAD = "unread";

Ref<Table> SaveData::loadOptions() {
  if (!options_) {
    StagedFile file(fs(), OPTIONS_FILENAME);
    auto reading = file.read();
    if (!reading.error.empty() && reading.present) Logger::error("options load failed: %s", reading.error);
    if (!reading.copy.empty()) {
      Logger::warn("options.tdat %s; recovered from %s copy", reading.present ? "corrupt" : "missing", reading.copy);
      file.heal(reading);
    }
    options_ = mergeOptions(reading.record.get());
    optionsUnread_ = !reading.record && reading.refused;
    if (optionsUnread_) options_->set(UNREAD, true);
  }
  Ref<Table> options = deepCopy(options_).table();
  applyCartOverlay(*options, cart_);
  return options;
}

// A mod's keys are its own: a write changes those it brings and leaves the rest, other mods' above all.
static void foldModOptions(Table& options, const Table& onDisk) {
  const Table* stored = onDisk.get("modOptions").table();
  if (!stored) return;
  auto folded = table();
  for (const auto& [mod, bucket] : *stored) folded->set(mod, bucket);
  if (const Table* given = options.get("modOptions").table())
    for (const auto& [mod, bucket] : *given) {
      if (!bucket.isTable() || !folded->get(mod).isTable()) {
        folded->set(mod, bucket);
        continue;
      }
      auto both = table();
      for (const Table* half : {folded->get(mod).table(), bucket.table()})
        for (const auto& [key, value] : *half) both->set(key, value);
      folded->set(mod, both);
    }
  options.set("modOptions", folded);
}

static bool isWhole(const Table& options) {
  auto defaults = defaultOptions();
  for (const auto& [key, value] : *defaults)
    if (!options.has(key)) return false;
  return true;
}

// When a game had to begin with the defaults: only what it changed since.
static Ref<Table> changesOf(const Table& options) {
  auto changes = table(), defaults = defaultOptions();
  for (const auto& [key, value] : options)
    if (!(key == UNREAD) && !deepEqual(value, defaults->get(key))) changes->set(key, value);
  return changes;
}

Ref<Table> SaveData::saveOptions(const Table& options) {
  if (!options.has(UNREAD)) return writeOptions(options);
  Logger::error("options save failed: %s", "they could not be read before");
  invalidateOptionsCache();
  return nullptr;
}

Ref<Table> SaveData::saveSessionOptions(Table& live) {
  if (Ref<Table> onDisk = StagedFile(fs(), OPTIONS_FILENAME).read().record) {
    for (auto key : LAUNCHER_KEYS) live.set(key, onDisk->get(key));
    for (auto key : ROUTING_KEYS) live.set(key, onDisk->get(key));
  }
  if (areOversized(Ref<Table>(&live))) return nullptr;
  return writeOptions(live.has(UNREAD) ? *changesOf(live) : live);
}

// Without what no file can hold (a function, a table within itself): mods write into a game's options, and the rest is the player's.
static Ref<Table> writable(const Table& options, const Table* stored) {
  auto kept = table();
  for (const auto& [key, value] : options) {
    auto alone = table();
    alone->set(key, value);
    if (SaveSerializer::encode(alone)) {
      kept->set(key, value);
      continue;
    }
    Logger::error("an option cannot be saved: %s", key.text("its name is none"));
    if (stored && key.isText()) kept->set(key, stored->get(key));
  }
  return kept;
}

Ref<Table> SaveData::writeOptions(const Table& given) {
  StagedFile file(fs(), OPTIONS_FILENAME);
  // Every copy counts: with the main file gone, what the caller does not bring would else fall back to the defaults.
  auto reading = file.read();
  if (!reading.record && reading.refused) {
    Logger::error("options save failed: %s", reading.error);
    return nullptr;
  }
  Ref<Table> onDisk = reading.record, globals = cartGlobals(onDisk.get());
  if (onDisk) applyCartOverlay(*onDisk, cart_);

  auto record = table();
  for (const auto& [key, value] : given) record->set(key, value);
  if (onDisk && !isWhole(given))
    for (const auto& [key, value] : *onDisk)
      if (!(key == "modOptions")) record->insert(key, value);
  record = mergeOptions(record.get());
  if (onDisk) foldModOptions(*record, *onDisk);
  splitCartOverlay(*record, cart_, *globals, onDisk.get());

  auto text = SaveSerializer::encode(record);
  if (!text) {
    if (const Table* mods = record->get("modOptions").table())
      record->set("modOptions", writable(*mods, onDisk ? onDisk->get("modOptions").table() : nullptr));
    text = SaveSerializer::encode(writable(*record, onDisk.get()));
  }
  auto done = text ? file.stage(*text) : fail(text.error());
  if (done) done = fs().write(OPTIONS_FILENAME, *text);
  if (!done) {
    Logger::error("options save failed: %s", done.error());
    return nullptr;
  }
  if (auto there = fs().read(OPTIONS_FILENAME); !there || *there != *text) {
    Logger::error("options save did not land (%d bytes written, %s on disk)", text->size(),
                  there ? std::to_string(there->size()) : "nothing");
    return nullptr;
  }
  // At rest the backup holds the newest text: the main file may die with the process when a game is left.
  fs().write(file.backup(), *text);
  fs().remove(file.staged());
  invalidateOptionsCache();
  return loadOptions();
}

}  // namespace save
