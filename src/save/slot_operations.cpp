// What launcher, editor and storage box do with slots.
#include <array>

#include "base/guard.hpp"
#include "base/save_serializer.hpp"
#include "host/files.hpp"
#include "save/save_data.hpp"
#include "save/save_meta.hpp"

namespace save {

// Zero, a negative number, NaN and 1e12 or more all give 0, which callers replace with the file's
// time. The range is checked before the cast, since a double too large for int64_t has no defined
// conversion.
static int64_t savedAt(const Table& save) {
  const double seconds = save.get("meta")["savedAt"].number();
  return seconds > 0 && seconds < 1e12 ? int64_t(seconds) : 0;
}

std::vector<SlotListing> SaveData::listSlots(const Scope& scope) {
  std::vector<SlotListing> rows;
  // Must come before the options are loaded: the first lookup of a scope may register stray slots
  // or move a flat save into a slot, and both change the registry listed below.
  activeSlot(scope);
  auto options = loadOptions();
  const Table* registry = scope.registry(*options);
  // Without a registry the list is empty, so the body, which uses `registry` unchecked, does not
  // run.
  for (const std::string& slot : slotsIn(registry)) {
    SlotListing row;
    row.id = slot;
    if (Ref<Table> save = readSlot(scope, slot).record) {
      row.exists = true;
      row.savedAt = savedAt(*save);
      std::tie(row.name, row.meta) = slotSummary(*save);
    }
    if (!row.savedAt) row.savedAt = slotModtime(scope, slot);
    row.label = registry->get("names")[slot].text();
    row.cartHash = registry->get("hashes")[slot].text();
    row.sealBroken = registry->get("broken")[slot].is(true);
    rows.push_back(std::move(row));
  }
  return rows;
}

std::string SaveData::slotDiskPath(const Scope& scope, std::string_view slot) const {
  std::string file = scope.slotFile(slot);
  return file.empty() ? file : fs().hostPath(file);
}

int64_t SaveData::slotModtime(const Scope& scope, std::string_view slot) const {
  StagedFile file(fs(), scope.slotFile(slot));
  if (file.name.empty()) return 0;
  // The first of main file, staged copy and backup that has a time decides: an interrupted write
  // can leave the main file missing.
  for (const std::string& name : {file.name, file.staged(), file.backup()})
    if (auto info = fs().getInfo(name); info && info->modified) return info->modified;
  return 0;
}

int64_t SaveData::slotSavedAt(const Scope& scope, std::string_view slot) const {
  // A game that began without the launcher has no slot until the next start.
  const Ref<Table> save = slot.empty() ? StagedFile(fs(), scope.flatFile()).read().record : readSlot(scope, slot).record;
  const int64_t told = save ? savedAt(*save) : 0;
  // For an empty slot id the fallback gives 0, as `slotFile` has no name for it: a flat save tells
  // its time only through its record.
  return told ? told : slotModtime(scope, slot);
}

std::optional<std::string> SaveData::readSlotSource(const Scope& scope, std::string_view slot) const {
  auto reading = readSlot(scope, slot);
  return reading.record ? std::optional(std::move(reading.text)) : std::nullopt;
}

static std::string_view trimmed(std::string_view text) {
  // Text of blanks only: the search gives npos, which `min` turns into the whole length, and below
  // npos + 1 wraps to 0, so the result is empty.
  text.remove_prefix(std::min(text.find_first_not_of(" \t\r\n\v\f"), text.size()));
  return text.substr(0, text.find_last_not_of(" \t\r\n\v\f") + 1);
}

Result<> SaveData::renameSlot(const Scope& scope, std::string_view slot, std::string_view label) {
  auto options = loadOptions();
  auto registry = registeredSlot(scope, slot, *options);
  if (!registry) return fail(registry.error());
  label = trimmed(label);
  markSlot(**registry, "names", slot, label.empty() ? Value() : Value(label));
  saveOptions(*options);
  return {};
}

// A flat save written since the last slot went would be hidden by the first new one: it gets a slot of its own before.
void SaveData::makeRoomForSlots(const Scope& scope) {
  if (!slotsIn(scope.registry(*loadOptions())).empty()) return;
  // An empty answer may be remembered from before the flat save was written. Forgetting it makes
  // `activeSlot` run `findSlot` again, which moves the flat save.
  refreshSlotResolution(scope.key);
  activeSlot(scope);
}

bool SaveData::setActiveSlot(const Scope& scope, std::string_view slot) {
  if (scope.slotFile(slot).empty()) return false;
  makeRoomForSlots(scope);
  auto options = loadOptions();
  Table& registry = scope.makeRegistry(*options);
  if (!holdsSlot(&registry, slot)) registry.child("list").append(slot);
  registry.set("active", slot);
  saveOptions(*options);
  // `fileOf` asks this memory before the registry, so without this line saves could still go to
  // the former slot.
  slots_[scope.key] = slot;
  return true;
}

std::string SaveData::createSlot(const Scope& scope) {
  if (!scope) return {};
  makeRoomForSlots(scope);
  auto options = loadOptions();
  Table& registry = scope.makeRegistry(*options);
  // With slot1 and slot4 listed this gives slot5, or a later number if files of slot5 lie there.
  // Only the registry learns of the slot; no file is written here.
  std::string slot = freeSlot(scope, slotsIn(&registry));
  registry.child("list").append(slot);
  saveOptions(*options);
  if (activeSlot(scope).empty()) refreshSlotResolution(scope.key);  // the flat file would be out of sight from now on
  return slot;
}

std::string SaveData::slotForNewGame(const Scope& scope) {
  // A listed slot without any file is used again, so games begun and never saved do not pile up
  // slots.
  for (const std::string& slot : slotsIn(scope ? scope.registry(*loadOptions()) : nullptr))
    if (neverSaved(scope, slot)) return slot;
  return createSlot(scope);
}

Result<> SaveData::writeSlotFile(const Scope& scope, std::string_view slot, const Table& record, std::string_view without) {
  if (slot.empty()) return fail("missing slot id");
  std::string file = scope.slotFile(slot);
  if (file.empty()) return fail("invalid slot id");
  auto written = table();
  // Only a record of generation 3 keeps its `options`; for the others they are left out, as is the
  // key named by `without`. The caller's record stays as it is.
  bool keepsOptions = generationOf(record, scope) == 3;
  for (const auto& [key, value] : record)
    if (!(key == without) && (keepsOptions || !(key == "options"))) written->set(key, value);
  // Encoded before anything on disk is touched, so a record that cannot be encoded leaves the old
  // save in place.
  auto text = SaveSerializer::encode(written);
  if (!text) return fail(text.error());
  fs().createDirectory(scope.folder());
  return StagedFile(fs(), file).write(*text);
}

Ref<Table> SaveData::gen2Options() {
  return guard([&]() -> Ref<Table> { return links.gen2.load ? links.gen2.load() : nullptr; }).value_or(nullptr);
}

Result<> SaveData::writeSlot(const Scope& scope, std::string_view slot, Table& record) {
  if (!scope) return fail(std::string(scope.refusal));
  if (scope.isCart()) {
    auto done = writeSlotFile(scope, slot, record);
    if (done) stampCartSlot(scope, slot, record.get("meta"));
    return done;
  }
  const Value imported = record.get("importedOptions");  // settings in a cartridge's save belong to the machine, not to the playthrough
  if (!imported.isTable()) return writeSlotFile(scope, slot, record);
  // The save goes first: if it fails, neither the machine's options nor the record have changed,
  // and the next attempt still finds the settings.
  if (auto done = writeSlotFile(scope, slot, record, "importedOptions"); !done) return done;
  bool second = core::GameVersion::find(scope.key)->generation == 2;
  if (auto options = second ? gen2Options() : loadOptions()) {
    for (const auto& [key, value] : *imported.table()) options->set(key, value);
    if (second)
      (void)guard([&] { return links.gen2.save(*options); });
    else
      saveOptions(*options);
  }
  // Otherwise the next save of this record would put the imported settings over what the player
  // has changed since.
  record.set("importedOptions", {});
  return {};
}

static void forgetPlaythrough(Table& options, std::string_view scope, std::string_view slot) {
  Table* ids = options.get("playthroughIds").table();
  Table* ours = ids ? ids->get(scope).table() : nullptr;
  if (!ours) return;
  ours->set(slot, {});
  if (ours->size() == 0) ids->set(scope, {});
  if (ids->size() == 0) options.set("playthroughIds", {});
}

bool SaveData::moveToOwnSlotIfNeeded(const Table& record) {
  return !previousFileDiffers(record) || moveToOwnSlot(currentScope(record.get("version").text()), record);
}

bool SaveData::moveToOwnSlot(const Scope& scope, const Table& record) {
  std::string own = slotForNewGame(scope), old = activeSlot(scope),
              id(playthroughIdOf(record));  // `slotForNewGame` first: it may move a flat save into a slot
  if (own.empty() || own == old || !setActiveSlot(scope, own)) return false;
  auto options = loadOptions();
  if (!id.empty() && options->get("playthroughIds")[scope.key][old] == id) {  // the id was bound to the old slot by this game
    forgetPlaythrough(*options, scope.key, old);
    saveOptions(*options);
  }
  return true;
}

// The save converter keeps the cartridge's own save there.
static std::string sideFile(const Scope& scope, std::string_view slot) { return scope.folder() + "/" + std::string(slot) + ".cart"; }

Result<> SaveData::deleteSlot(const Scope& scope, std::string_view slot) {
  if (auto ended = links.endTransfers ? links.endTransfers() : Result<>(); !ended) return ended;
  activeSlot(scope);
  auto options = loadOptions();
  auto found = registeredSlot(scope, slot, *options);
  if (!found) return fail(found.error());
  std::string file = scope.slotFile(slot);
  if (file.empty()) return fail("invalid slot id");
  // Files go before the registry entry: if the entry went first and the files stayed,
  // `registerStraySlots` would bring the slot back at a later lookup.
  StagedFile(fs(), file).remove();
  dropTrades(file);
  fs().remove(sideFile(scope, slot));
  fs().remove(file + ".newer");

  Table& registry = **found;
  auto left = list();
  for (const std::string& other : slotsIn(&registry))
    if (other != slot) left->append(other);
  registry.set("list", left);
  for (auto map : {"names", "hashes", "broken"}) markSlot(registry, map, slot, {});
  // Lists count from 1. Deleting the active slot2 of slot1, slot2 and slot3 makes slot1 active;
  // after the last slot `get(1)` holds nothing, so none is.
  if (registry.get("active") == slot) registry.set("active", left->get(1));
  forgetPlaythrough(*options, scope.key, slot);
  saveOptions(*options);
  slots_[scope.key] = registry.get("active").text();
  return {};
}

static std::array<std::string, 2> tradeJournals(const std::string& file) {
  // 5 is the length of ".tdat", with which `file` must end: saves/tobrin/slot2.tdat gives
  // saves/tobrin/slot2_trade.tdat and saves/tobrin/slot2_xtrade.tdat.
  const std::string stem = file.substr(0, file.size() - 5);
  return {stem + "_trade.tdat", stem + "_xtrade.tdat"};
}

void SaveData::dropTrades(const std::string& file) {
  for (const std::string& journal : tradeJournals(file)) StagedFile(fs(), journal).remove();
}

Result<bool> SaveData::tradePending(const std::string& file) const {
  for (const std::string& journal : tradeJournals(file)) {
    const auto reading = StagedFile(fs(), journal).read();
    // A journal that is there but has no readable copy is an error and not "no trade"; one without
    // a file counts as no trade.
    if (!reading.record && reading.present) return fail("Online trade status could not be read.");
    const Table* entries = reading.record ? reading.record->get("entries").table() : nullptr;
    if (!entries) continue;
    for (const auto& [i, entry] : *entries)
      if (entry["sent"].isTable() || entry["out"].isTable()) return true;
  }
  return false;
}

// False: something did not arrive. Folders behind links stay out: they may lead back here, and the copy would never end.
static bool copyTree(core::PersistenceFs& fs, const std::string& from, const std::string& to) {
  const auto place = host::NativeFiles::info(fs.hostPath(from));
  // A folder that does not exist has nothing to copy, which counts as done.
  if (!fs.getInfo(from) || (place && place->link)) return true;
  fs.createDirectory(to);
  for (const std::string& item : fs.getDirectoryItems(from)) {
    std::string source = from, target = to;
    source.append("/").append(item);
    target.append("/").append(item);
    const auto thing = host::NativeFiles::info(fs.hostPath(source));
    if (thing && thing->type == host::FileInfo::Type::Other) continue;  // a pipe, or a link that leads nowhere: no mod has kept that
    auto info = fs.getInfo(source);
    if (info && info->folder) {
      if (!copyTree(fs, source, target)) return false;
    } else if (auto bytes = fs.read(source); !bytes || !writeChecked(fs, target, *bytes)) {
      return false;
    }
  }
  return true;
}

bool SaveData::copyModStorage(std::string_view edition, std::string_view from, std::string_view to) {
  // An edition or old id that is empty or holds a "/" or "." names no folder here: nothing is
  // copied, and the answer is still true.
  if (!isPlainName(edition) || !isPlainName(from)) return true;
  std::string folder = "mod_storage/" + std::string(edition) + "/";
  return copyTree(fs(), folder + std::string(from), folder + std::string(to));
}

bool SaveData::completeCopy(const Scope& scope, std::string_view slot, std::string_view copy, std::string_view label, const Table& record,
                            std::string_view oldId) {
  std::string from = sideFile(scope, slot), to = sideFile(scope, copy);
  if (fs().getInfo(from)) {
    auto bytes = fs().read(from);
    if (!bytes || !writeChecked(fs(), to, *bytes)) return false;
  }
  // The record already carries the new id, under which the storage is copied. A cart's record
  // without a version gives an empty edition, and then no storage is copied.
  std::string_view id = record.get("meta")["playthroughId"].text();
  if (!copyModStorage(record.get("version").text(scope.isCart() ? "" : scope.key), oldId, id)) return false;

  auto options = loadOptions();
  Table* registry = scope.registry(*options);
  // `createSlot` does not report whether its entry was saved, so the entry is looked up again
  // before marks are added to it.
  if (!holdsSlot(registry, copy)) return false;
  if (label = trimmed(label); !label.empty()) markSlot(*registry, "names", copy, label);
  for (auto map : {"hashes", "broken"}) markSlot(*registry, map, copy, registry->get(map)[slot]);
  options->child("playthroughIds").child(scope.key).set(copy, id);
  return saveOptions(*options) != nullptr;
}

Result<std::string> SaveData::duplicateSlot(const Scope& scope, std::string_view slot, std::string_view label) {
  if (auto ended = links.endTransfers ? links.endTransfers() : Result<>(); !ended) return fail(ended.error());
  activeSlot(scope);
  auto options = loadOptions();
  if (auto registry = registeredSlot(scope, slot, *options); !registry) return fail(registry.error());
  std::string file = scope.slotFile(slot);
  if (file.empty()) return fail("invalid slot id");
  auto source = readSlot(scope, slot);
  if (!source.record || source.refused) return fail("that save could not be read");  // an older copy is not what the player asked for
  Ref<Table> record = source.record;
  const auto trading = tradePending(file);
  if (!trading) return fail(trading.error());
  if (*trading) return fail("finish this save's pending trade first");

  // Read before the new id replaces it below: the mod storage still lies under the old one. A
  // record without an id falls back to the one bound to its slot in the options.
  std::string oldId(playthroughIdOf(*record));
  if (oldId.empty()) oldId = options->get("playthroughIds")[scope.key][slot].text();
  // Set before the copy is written, so that its file, its mod storage and its entry in the options
  // all bear the same new id; the source's file is not written.
  record->child("meta").set("playthroughId", newPlaythroughId());

  std::string copy = createSlot(scope);
  auto done = writeSlotFile(scope, copy, *record);
  if (done && !completeCopy(scope, slot, copy, label, *record, oldId)) done = fail("the copy did not read back");
  if (done) return copy;
  StagedFile(fs(), scope.slotFile(copy)).remove();  // not by `deleteSlot`, which refuses a slot whose entry was never written
  (void)deleteSlot(scope, copy);
  return fail(done.error());
}

}  // namespace save
