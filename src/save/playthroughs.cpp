// The id of a playthrough: mods keep their data under it, and it follows a save from slot to slot. What has none yet,
// a new game or an old save, is bound to one through the options record: `playthroughIds`, by scope and slot.
#include "base/format.hpp"
#include "base/save_serializer.hpp"
#include "save/numeric.hpp"
#include "save/save_data.hpp"
#include "save/save_meta.hpp"

namespace save {

// Joins four words of eight hex digits: wall clock, processor time, address and a running number.
// The number keeps apart ids that this object makes at the same moment.
std::string SaveData::newPlaythroughId() {
  auto object = table();  // its address differs between two programs that start in the same second
  const double words[] = {double(services_.clock.wall()), std::floor(services_.clock.processor() * 1e6),
                          double(reinterpret_cast<uintptr_t>(object.get())), double(++playthroughs_)};
  std::string id;
  // The remainder keeps each word within 32 bits: 4294967298 becomes 00000002.
  for (double word : words) id += *format("%08x", std::fmod(word, 4294967296.0));
  return id;
}

// Finding the active slot may move a flat save into one, so callers do this before they load the
// options. Without a slot the id is bound under `legacy`.
SaveData::Binding SaveData::currentBinding(std::string_view edition) {
  Scope scope = currentScope(edition);
  std::string slot = activeSlot(scope);
  return {scope.key, slot.empty() ? "legacy" : slot};
}

static std::string boundId(const Table& options, std::string_view scope, std::string_view slot) {
  std::string_view id = options.get("playthroughIds")[scope][slot].text();
  return isPlainName(id) ? std::string(id) : "";
}

// True: the record changed.
static bool setBoundId(Table& options, std::string_view scope, std::string_view slot, std::string_view id) {
  if (boundId(options, scope, slot) == id) return false;
  options.child("playthroughIds").child(scope).set(slot, id);
  return true;
}

// Binds the current slot to the save's id. A save without one gets it first, but only if the slot
// is already bound; with neither, nothing is written.
void SaveData::rememberPlaythrough(Table& save) {
  Binding binding = currentBinding(save.get("version").text());
  auto options = loadOptions();
  if (playthroughIdOf(save).empty()) {
    if (boundId(*options, binding.scope, binding.slot).empty()) return;  // no id was needed yet
    ensurePlaythroughId(save);
  }
  if (setBoundId(*options, binding.scope, binding.slot, playthroughIdOf(save))) saveOptions(*options);
}

std::string SaveData::ensurePlaythroughId(Table& save) {
  Table& meta = save.child("meta");
  std::string id(playthroughIdOf(save));
  if (!id.empty()) return id;
  Binding binding = currentBinding(save.get("version").text());
  auto options = loadOptions();
  std::string bound = boundId(*options, binding.scope, binding.slot);
  bool fresh = freshGame_ == &save;
  if (fresh) freshGame_ = nullptr;
  if (!fresh) id = bound;  // a new game never takes over what its slot's last one left
  if (id.empty()) {
    id = newPlaythroughId();
    // In a slot bound to A, a new game gets B in its own meta, but the binding stays at A until
    // rememberPlaythrough changes it. In the other cases a new id is bound at once.
    if ((!fresh || bound.empty()) && setBoundId(*options, binding.scope, binding.slot, id)) saveOptions(*options);
  }
  meta.set("playthroughId", id);
  return id;
}

// The save's own id wins over the slot's, and a new one is made only without both. The slot ends
// up bound to the result; the save itself is not changed.
std::string SaveData::slotPlaythroughId(const Scope& scope, std::string_view slot, const Table* save) {
  if (!scope || slot.empty()) return {};
  auto options = loadOptions();
  std::string id(save ? playthroughIdOf(*save) : "");
  if (id.empty()) id = boundId(*options, scope.key, slot);
  if (id.empty()) id = newPlaythroughId();
  if (setBoundId(*options, scope.key, slot, id)) saveOptions(*options);
  return id;
}

bool SaveData::playthroughIdTaken(const Scope& scope, std::string_view slot, std::string_view id, const Table& options) {
  if (const Table* scopes = options.get("playthroughIds").table())
    for (const auto& [key, slots] : *scopes)
      if (slots.isTable())
        for (const auto& [other, bound] : *slots.table())
          if (bound == id && !(key == scope.key && other == slot)) return true;
  // The bindings of all scopes were checked above from the options alone. A save can carry an id
  // that no binding names, so the other slots of this scope are read too.
  for (const std::string& other : slotsIn(scope.registry(options))) {
    if (other == slot) continue;
    auto save = readSlot(scope, other).record;
    if (save && playthroughIdOf(*save) == id) return true;
  }
  return false;
}

std::string SaveData::claimImportPlaythroughId(const Scope& scope, std::string_view slot, Table& save) {
  std::string id(playthroughIdOf(save));
  if (!scope || scope.isCart() || slot.empty() || id.empty()) return {};
  // Called for its effect, not its result: a flat save must be in its slot before the options are
  // read.
  activeSlot(scope);
  auto options = loadOptions();
  if (playthroughIdTaken(scope, slot, id, *options)) {
    // `old` takes the id that is in use and `id` the new one. The save changes only in memory;
    // storing it is left to the caller.
    std::string old = std::exchange(id, newPlaythroughId());
    copyModStorage(scope.key, old, id);
    save.child("meta").set("playthroughId", id);
  }
  if (setBoundId(*options, scope.key, slot, id)) saveOptions(*options);
  return id;
}

// Gives a copied save an id of its own, with its own copy of what mods keep. What fails is tried again at the next start.
void SaveData::giveOwnPlaythroughId(const Scope& scope, const StagedFile& file, Table& record) {
  const std::string old(playthroughIdOf(record)), id = newPlaythroughId();
  if (!old.empty() && !copyModStorage(record.get("version").text(scope.isCart() ? "" : scope.key), old, id)) return;
  // Works on a copy: if encoding or writing fails, `record` still has its old id and its mark.
  const Ref<Table> parted = deepCopy(Ref<Table>(&record)).table();
  Table& meta = parted->child("meta");
  meta.set("playthroughId", id);
  meta.set(TWIN, {});
  const auto text = SaveSerializer::encode(parted);
  if (!text || !file.write(*text)) return;
  // The record follows only after the file was written, and the slot's binding comes last.
  record.set("meta", Ref<Table>(&meta));
  auto options = loadOptions();
  if (setBoundId(*options, scope.key, activeSlot(scope), id)) saveOptions(*options);
}

static tl::unexpected<Refusal> refusalFor(std::string code, std::string message) {
  return tl::unexpected<Refusal>({std::move(code), std::move(message)});
}

// Only looks an id up, where ensurePlaythroughId would make one: the save's own first, then the
// slot's. A save without a version passes the edition check.
tl::expected<std::string, Refusal> SaveData::selectedPlaythroughId(const Table* save) {
  if (!save) return refusalFor("not_in_playthrough", "No selected playthrough is available.");
  const Value& version = save->get("version");
  if (!version.isNone() && !core::GameVersion::find(version.text()))
    return refusalFor("unknown_game", "The selected game version is unavailable.");
  if (auto id = playthroughIdOf(*save); !id.empty()) return std::string(id);
  Binding binding = currentBinding(version.text());  // may move a flat save, with its id, into a slot: read the options only after that
  std::string bound = boundId(*loadOptions(), binding.scope, binding.slot);
  if (bound.empty()) return refusalFor("no_selected_playthrough", "The selected playthrough has no durable tool state.");
  return bound;
}

tl::expected<NormalSaveInfo, Refusal> SaveData::selectedNormalSaveInfo(const Table* save) {
  auto id = selectedPlaythroughId(save);
  if (!id) return tl::unexpected(id.error());
  std::string_view edition = save->get("version").text(services_.versions.get());
  auto stored = StagedFile(fs(), saveFilename(edition)).read().record;
  if (!stored || !(stored->get("version") == edition)) return NormalSaveInfo{};
  // A stored save without an id is accepted; one with another id belongs to a different
  // playthrough and gives the same answer as no save.
  if (auto other = playthroughIdOf(*stored); !other.empty() && other != *id) return NormalSaveInfo{};
  Value savedAt = stored->get("meta")["savedAt"];
  return NormalSaveInfo{true, savedAt.isNumber() && savedAt.number() >= 0 ? std::optional(savedAt.number()) : std::nullopt};
}

Ref<Table> SaveData::buildMeta(const Value& mods, const Value& previous, std::optional<double> sessionStart) const {
  auto meta = table();
  if (const Table* old = previous.table())  // ids, cart and seal go from save to save, and what newer programs put there
    for (const auto& [key, value] : *old) meta->set(key, value);
  // The old meta was copied whole, so what must not go on is cleared here: only a seal marked
  // broken with a real true stays so.
  if (!meta->get("sealBroken").is(true)) meta->set("sealBroken", {});
  meta->set("newerFormat", {});

  auto now = double(services_.clock.wall());
  // The negated comparison also catches NaN. Without a usable start the previous meta's is taken,
  // which may be a number or a text.
  if (!sessionStart || !(*sessionStart > 0) || std::isinf(*sessionStart)) sessionStart = numeric(previous["sessionStart"]);
  meta->set("format", core::Version::saveFormat);
  meta->set("engine", services_.version.engine);
  meta->set("savedAt", now);
  // A session cannot start after its save: a start of 1500 at time 1000 is stored as 1000.
  meta->set("sessionStart", sessionStart ? Value(std::min(*sessionStart, now)) : Value());

  std::vector<Value> rows;
  // Without a table of mods the previous meta's rows are used again.
  const Value& source = mods.isTable() ? mods : previous["mods"];
  if (const Table* loaded = source.table())
    for (const auto& [i, mod] : *loaded) rows.push_back(table({{"id", mod["id"]}, {"version", mod["version"]}, {"api", mod["api"]}}));
  // Sorted by id, so the load order does not change the list; rows with the same id keep their
  // order.
  std::stable_sort(rows.begin(), rows.end(), [](const Value& a, const Value& b) { return a["id"].text() < b["id"].text(); });
  meta->set("mods", listOf(rows));
  meta->set("modCount", rows.size());
  return meta;
}

}  // namespace save
