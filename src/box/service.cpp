/*
 * Holds the warehouse in memory beside the text it was read from, lists the saves that can
 * exchange creatures with it, and writes both back. `open` has to succeed before `commit` accepts
 * a change. An operation on a save gets an `OpenSave` from `read` and hands it to `commit`, which
 * passes its text to the journal as the old content, as it does with `body_` for the warehouse.
 * `commit` replaces `state_` and `body_` only after the journal has taken the new texts, so a
 * failure leaves both as they were.
 */
#include "box/service.hpp"

#include "base/save_serializer.hpp"
#include "box/name_repair.hpp"
#include "core/game_version.hpp"
#include "save/save_data.hpp"
#include "save/save_meta.hpp"

namespace box {

Result<> Service::open() {
  // Recovery comes first because it can concern the very file that is compared and loaded below.
  const auto ended = needs.transfers.recover();
  if (!ended) return fail(ended.error());
  recoveryNotice = ended->notice;
  // A changed reset counter forces a reload even if the file is the same, because the displays
  // were made from the earlier catalog data.
  if (open_ && described_ == needs.catalog.resets && isFileUnchanged()) return {};
  auto stored = Store::load(needs.fs);
  if (!stored) {  // the message names the folder, where the player finds a backup
    const std::string folder = needs.fs.hostPath("box");
    return fail(stored.error() + (folder.empty() ? "" : " (" + folder + ")"));
  }
  state_ = stored->state;
  // Without a file `body_` is none, and the first commit passes that as the old content.
  body_ = stored->text ? Value(*stored->text) : Value();
  open_ = true;
  described_ = needs.catalog.resets;
  // Repaired names are written at once, but only over an existing file. If that fails, `body_`
  // still matches the file, and `state_` carries the repaired names into the next commit.
  if (NameRepair::store(state_) && body_.isText())
    if (const auto text = SaveSerializer::encode(state_);
        text && needs.transfers.commit({{.path = Store::PATH, .before = body_, .after = *text}}))
      body_ = *text;
  for (const auto& [number, box] : *state_->get("boxes").table())  // not shared yet, so it may still be changed in place
    for (const auto& [slot, entry] : *box["mons"].table())
      entry.table()->set("display", needs.catalog.describe(entry["version"].text(), entry["dez"]));
  return {};
}

// --- saves

static std::string labelled(std::string_view owner, const save::SlotListing& slot) {
  // The first text that is not empty wins: without a label, a slot named ANNA under owner Red
  // gives "Red · ANNA"; without a name too, the slot's id is shown.
  return std::string(owner) + " · " + (!slot.label.empty() ? slot.label : !slot.name.empty() ? slot.name : slot.id);
}

std::vector<BoxSource> Service::sources() {
  std::vector<BoxSource> found;
  save::SaveData& saves = needs.saves;
  for (const core::Edition& edition : core::GameVersion::editions()) {
    const save::Scope scope = saves.edition(edition.id);
    for (const save::SlotListing& slot : saves.listSlots(scope))
      if (slot.exists) found.push_back({std::string(edition.id), slot.id, "", scope.slotFile(slot.id), labelled(edition.label, slot)});
  }
  for (const std::string& cart : saves.cartsWithSlots()) {
    const save::Scope scope = saves.cart(cart);
    for (const save::SlotListing& slot : saves.listSlots(scope)) {
      if (!slot.exists || slot.sealBroken) continue;
      // An edition's own slots take their version from the edition. A cart's save must be decoded
      // to learn it, and is left out if that names no known edition.
      const auto text = saves.readSlotSource(scope, slot.id);
      const auto record = text ? SaveSerializer::decode(*text) : fail("");
      const std::string version(record ? (*record)->get("version").text() : "");
      if (core::GameVersion::find(version)) found.push_back({version, slot.id, cart, scope.slotFile(slot.id), labelled(cart, slot)});
    }
  }
  return found;
}

Result<OpenSave> Service::read(const BoxSource& source) {
  save::SaveData& saves = needs.saves;
  if (!core::GameVersion::find(source.version)) return fail("Choose a save.");
  if (!source.cartId.empty() && saves.slotSealBroken(saves.cart(source.cartId), source.slotId)) return fail("This save's seal is broken.");
  const auto trading = saves.tradePending(source.path);
  if (!trading) return fail(trading.error());
  if (*trading) return fail("Finish this save's pending online trade before using Box.");

  const save::StagedFile file(needs.fs, source.path);
  auto found = file.read();
  // A filled `copy` means that the record did not come from the main file. It is healed and read
  // once more; if a copy is still needed after that, the save is refused.
  if (!found.copy.empty()) {  // transfers need an intact main file
    file.heal(found);
    found = file.read();
  }
  if (!found.record || !found.copy.empty()) return fail(found.present && !found.refused ? found.error : "That save could not be read.");
  const Table& save = *found.record;
  // A save without these fields passes; only a contradiction is an error.
  if (save.has("version") && !(save.get("version") == source.version)) return fail("The save's game does not match.");
  if (save.has("generation") && !(save.get("generation") == source.generation())) return fail("The save's generation does not match.");
  if (source.generation() == 3) NameRepair::save(found.record);
  if (save::playthroughIdOf(save).empty()) {  // needed before anything is stored under it
    const std::string scope = source.cartId.empty() ? source.version : "cart_" + source.cartId;
    // An id already noted in the options for this scope and slot is preferred to a new one. It is
    // set on the record in memory and reaches the file with the next commit.
    std::string id(saves.loadOptions()->get("playthroughIds")[scope][source.slotId].text());
    found.record->child("meta").set("playthroughId", id.empty() ? saves.newPlaythroughId() : id);
  }
  // The text is the file's own, without the name repair and id added to the record above, so it
  // can serve as the old content.
  return OpenSave{source, found.record, std::move(found.text)};
}

auto Service::audit(const BoxSource& source, const std::vector<Value>& creatures) -> std::vector<AuditRow> {
  std::vector<AuditRow> rows;
  for (const Value& dez : creatures) {
    auto check = needs.catalog.check(source.version, dez);
    // One creature beyond repair empties the whole list, not just its own row.
    if (!check.fatal.empty()) return {};
    if (check.fixes.empty()) continue;
    rows.push_back({std::string(needs.catalog.describe(source.version, dez)->get("name").text()), std::move(check.fixes)});
  }
  return rows;
}

auto Service::audit(const BoxSource& source, const std::vector<PcRef>& refs) -> std::vector<AuditRow> {
  const auto save = read(source);
  std::vector<Value> creatures;
  for (PcRef ref : refs)
    if (save) creatures.push_back(SavedCreatures::at(save->record, source.generation(), ref));
  return audit(source, creatures);
}

auto Service::audit(const BoxSource& source, const std::vector<BoxRef>& refs) -> std::vector<AuditRow> {
  // Entries of another generation are skipped, since their present form is not the one that would
  // enter this save.
  std::vector<Value> creatures;
  for (BoxRef ref : refs)
    if (const Value entry = Store::at(*state_, ref); entry["generation"] == source.generation()) creatures.push_back(entry["dez"]);
  return audit(source, creatures);
}

// --- writing

// The save as it is written, with a transfer mark in `meta`. Also links it in the warehouse.
Ref<Table> Service::stamped(const OpenSave& before, const Ref<Table>& save, Table& next) {
  const BoxSource& source = before.source;
  const std::string id(save::playthroughIdOf(*save));
  // Both levels that change are copied, so the caller's save keeps its old `meta`.
  Ref<Table> written = shallowCopy(save), meta = shallowCopy(save->get("meta"));
  written->set("meta", meta);
  meta->set("savedAt", double(needs.clock.wall()));
  meta->set(save::TRANSFER, needs.saves.newPlaythroughId());
  const Value cart = source.cartId.empty() ? Value() : Value(source.cartId);
  if (!cart.isNone()) meta->set("cartId", cart);

  // The key joins version and playthrough, such as "red/abc". Writing the same playthrough again
  // replaces its member, which keeps path and slot current.
  const std::string link = source.version + "/" + id;
  Ref<Table> members = shallowCopy(next.get("syncMembers"));
  members->set(
      std::string_view(link),
      table({{"version", source.version}, {"playthroughId", id}, {"path", source.path}, {"cartId", cart}, {"slotId", source.slotId}}));
  next.set("syncMembers", members);
  return written;
}

Result<> Service::commit(const Store::State& changed, const OpenSave* before, const Ref<Table>& save) {
  if (!open_) return fail("Box storage could not be read.");
  const Store::State next = shallowCopy(changed);
  // This adds the link to `next`, so it has to run before the check and the encoding.
  const Ref<Table> written = before ? stamped(*before, save, *next) : nullptr;
  next->set("savedAt", double(needs.clock.wall()));
  if (auto sound = StoreCheck::state(next); !sound) return sound;
  const auto text = SaveSerializer::encode(next);
  if (!text) return fail(text.error());
  const Value body = *text;
  std::vector<JournalJob> jobs{{.path = Store::PATH, .before = body_, .after = body, .made = next}};
  if (before) {
    const auto saveText = SaveSerializer::encode(written);
    if (!saveText) return fail(saveText.error());
    jobs.push_back({.path = before->source.path, .before = before->text, .after = *saveText, .made = written});
  }
  // Both texts exist by now, so an encoding error has already returned without any write.
  if (auto done = needs.transfers.commit(std::move(jobs)); !done) return done;
  state_ = next;
  body_ = body;
  return {};
}

}  // namespace box
