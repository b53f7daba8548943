// Which file a game is saved to: each scope's slot, looked up once. A save from before there were slots moves into one.
#include "base/logger.hpp"
#include "save/save_data.hpp"

namespace save {

Scope SaveData::edition(std::string_view id) const { return Scope::edition(id.empty() ? services_.versions.get() : id); }
Scope SaveData::cart(std::string_view id) const { return Scope::cart(id.empty() ? cart_ : id); }

Scope SaveData::currentScope(std::string_view edition) const {
  if (!cart_.empty()) return Scope::cart(cart_);
  Scope named = Scope::edition(edition);
  return named ? named : this->edition();  // a record of no known edition returns to where it came from
}

std::string SaveData::saveFilename(std::string_view edition) { return fileOf(currentScope(edition)); }

std::string SaveData::fileOf(const Scope& scope) {
  std::string file = scope.slotFile(activeSlot(scope));
  return file.empty() ? scope.flatFile() : file;
}

void SaveData::refreshSlotResolution(std::string_view scopeKey) {
  if (scopeKey.empty())
    slots_.clear();
  else
    slots_.erase(std::string(scopeKey));
}

void SaveData::resetSlotState() {
  slots_.clear();
  freshGame_ = nullptr;
  cart_.clear();
  cartHash_.clear();
  sealBroken_ = false;
}

bool SaveData::resolveSlot(const Scope& scope) {
  if (!scope || slots_.count(scope.key)) return true;
  std::string slot = findSlot(scope);
  if (optionsUnread_) return false;
  slots_[scope.key] = slot;
  return true;
}

std::string SaveData::activeSlot(const Scope& scope) { return scope && resolveSlot(scope) ? slots_[scope.key] : ""; }

StagedFile::Reading SaveData::readSlot(const Scope& scope, std::string_view slot) const {
  std::string file = scope.slotFile(slot);
  return file.empty() ? StagedFile::Reading() : StagedFile(fs(), file).read();
}

static std::vector<std::string> slotsOnDisk(core::PersistenceFs& fs, const Scope& scope) {
  std::vector<std::string> slots;
  for (std::string& name : fs.getDirectoryItems(scope.folder())) {
    if (!name.ends_with(".tdat")) continue;
    name.resize(name.size() - 5);
    if (slotNumber(name)) slots.push_back(std::move(name));
  }
  std::stable_sort(slots.begin(), slots.end(), [](auto& a, auto& b) { return slotNumber(a) < slotNumber(b); });
  return slots;
}

// True only if there is no file at all: one that cannot be read may still be repaired.
bool SaveData::neverSaved(const Scope& scope, std::string_view slot) const {
  std::string file = scope.slotFile(slot);
  return !file.empty() && !fs().getInfo(file) && !fs().getInfo(file + ".bak") && !fs().getInfo(file + ".tmp");
}

// The number after the highest; never one whose files lie there, whatever the registry says.
std::string SaveData::freeSlot(const Scope& scope, const std::vector<std::string>& taken) const {
  int number = 1;
  for (const std::string& slot : taken) number = std::max(number, slotNumber(slot).value_or(0) + 1);
  if (!slotNumber("slot" + std::to_string(number))) number = 1;  // the highest that there is
  for (;; ++number) {
    std::string slot = "slot" + std::to_string(number);
    const std::string file = scope.slotFile(slot);
    if (std::ranges::find(taken, slot) == taken.end() && (file.empty() || neverSaved(scope, slot))) return slot;
  }
}

// Everything that belongs to one save, by its name without ".tdat"; the save itself goes last.
static constexpr std::string_view PARTS[] = {"_trade.tdat", "_xtrade.tdat", "_xtrade.tdat.tmp", ".tdat.tmp", ".tdat.bak", ".tdat"};

static std::string stem(std::string file) {
  file.resize(file.size() - 5);
  return file;
}

// All of a flat save, or nothing of it.
static bool copyFlatSave(core::PersistenceFs& fs, const Scope& scope, const std::string& slot) {
  std::string from = stem(scope.flatFile()), to = stem(scope.slotFile(slot));
  if (!fs.getInfo(from + ".tdat") && !fs.getInfo(from + ".tdat.bak") && !fs.getInfo(from + ".tdat.tmp")) return false;
  fs.createDirectory(scope.folder());
  for (std::string_view part : PARTS) {
    std::string source = from + std::string(part), target = to + std::string(part);
    auto bytes = fs.read(source);
    if (bytes ? writeChecked(fs, target, *bytes).has_value() : !fs.getInfo(source)) continue;
    for (std::string_view written : PARTS) fs.remove(to + std::string(written));
    return false;
  }
  return true;
}

// A slot whose files lie there without the registry knowing: the options were lost, or a full disk took no entry for it.
void SaveData::registerStraySlots(const Scope& scope, Table& options) {
  auto known = slotsIn(scope.registry(options)), found = slotsOnDisk(fs(), scope);
  std::erase_if(found, [&](const std::string& slot) { return std::find(known.begin(), known.end(), slot) != known.end(); });
  if (found.empty()) return;
  Table& registry = scope.makeRegistry(options);
  for (const std::string& slot : found) registry.child("list").append(slot);
  if (known.empty()) registry.set("active", found[0]);
  saveOptions(options);
  Logger::info("auto-recovered %d save slot(s) for %s from disk", found.size(), scope.key);
}

void SaveData::moveFlatSave(const Scope& scope, Table& options) {
  std::string slot = freeSlot(scope, slotsIn(scope.registry(options)));
  if (!copyFlatSave(fs(), scope, slot)) return;
  Ref<Table> copy = readSlot(scope, slot).record;
  Table& registry = scope.makeRegistry(options);
  registry.child("list").append(slot);
  auto savedAt = [](const Ref<Table>& save) { return save ? save->get("meta")["savedAt"].number() : -1; };
  if (!registry.has("active") || savedAt(copy) >= savedAt(readSlot(scope, registry.get("active").text()).record))
    registry.set("active", slot);
  if (Table* ids = options.get("playthroughIds")[scope.key].table()) {
    ids->insert(slot, ids->get("legacy"));
    ids->set("legacy", {});
  }
  // The flat files go once the registry knows their copy. Unreadable ones stay: they may still be repaired.
  if (!saveOptions(options) || !copy) return;
  for (std::string_view part : PARTS) fs().remove(stem(scope.flatFile()) + std::string(part));
}

std::string SaveData::findSlot(const Scope& scope) {
  if (optionsUnread_) invalidateOptionsCache();
  auto options = loadOptions();
  if (optionsUnread_) return {};  // a guess could overwrite another game
  bool none = slotsIn(scope.registry(*options)).empty();
  registerStraySlots(scope, *options);
  if (none) moveFlatSave(scope, *options);
  const Table* registry = scope.registry(*options);
  auto slots = slotsIn(registry);
  if (slots.empty()) return {};
  std::string active(registry->get("active").text());
  return active.empty() ? slots[0] : active;
}

}  // namespace save
