// `Service`: the operations that the box's pages offer. Each works on copies and ends in one `commit`, which writes warehouse and save
// together or neither. If it fails nothing has changed, and the error is a sentence for the player.
#pragma once

#include "box/conversion.hpp"
#include "box/gift_eggs.hpp"
#include "box/gift_events.hpp"
#include "box/items.hpp"
#include "box/migration.hpp"
#include "box/organizer.hpp"
#include "box/saved_creatures.hpp"
#include "box/search.hpp"
#include "box/transaction.hpp"

namespace save {
class SaveData;
}

namespace box {

struct TransferOptions {
  std::optional<std::string> seen{};  // the save's text as the page showed it; the operation fails if it has changed since
  bool repair = false;                // repair creatures that the game could not have, instead of refusing them
  Migration::Moves moves{};           // for creatures that are converted
};

class Service {
 public:
  struct Needs {
    core::PersistenceFs& fs;
    save::SaveData& saves;
    Catalog& catalog;
    Transaction& transfers;
    host::Clock& clock;
    GiftEvents* events = nullptr;  // null: event tickets are not available
  };
  explicit Service(const Needs& given) : needs(given) {}
  const Needs needs;  // also used by `TrainerIdSync`

  // Reads the warehouse again. Until this has succeeded once, the warehouse is empty and cannot be changed.
  Result<> open();
  std::string recoveryNotice;  // set if an interrupted transfer had to be set aside
  const Table& state() const { return *state_; }

  std::vector<BoxSource> sources();
  Result<OpenSave> read(const BoxSource& source);
  Result<> commit(const Store::State& next) { return commit(next, nullptr, nullptr); }
  Result<> commit(const Store::State& next, const OpenSave& before, const Ref<Table>& save) { return commit(next, &before, save); }

  // --- between warehouse and saves (service_saves.cpp)
  // The first creature goes to exactly `to` if that slot is free; all others, or all if no slot is given, take the box's free slots.
  Result<> deposit(const BoxSource& source, const std::vector<PcRef>& refs, BoxRef to, const TransferOptions& options = {});
  Result<> deposit(const BoxSource& source, const std::vector<PcRef>& refs, int box, const TransferOptions& options = {}) {
    return deposit(source, refs, BoxRef{box, 0}, options);
  }
  Result<> withdraw(const BoxSource& source, const std::vector<BoxRef>& refs, PcRef to, const TransferOptions& options = {});
  Result<> withdraw(const BoxSource& source, const std::vector<BoxRef>& refs, int pcBox, const TransferOptions& options = {}) {
    return withdraw(source, refs, PcRef{.box = pcBox}, options);
  }
  Result<> movePC(const BoxSource& source, const std::vector<PcRef>& refs, PcRef target, const TransferOptions& options = {});
  Result<> deployPreset(const BoxSource& source, int index);
  Result<GiftEggs::Progress> giftProgress(const BoxSource& source);
  Result<> claimEgg(const BoxSource& source, std::optional<uint32_t> seed = {});
  // Puts an event ticket into the save. A card must be received first, and then collected.
  Result<> event(const BoxSource& source, std::string_view id, bool collect);
  Result<> depositItem(const BoxSource& source, const Value& item, int count);
  Result<> withdrawItem(const BoxSource& source, std::string_view key, int count);
  // Lists the needed repairs by creature. Also empty if one of them cannot be repaired.
  struct AuditRow {
    std::string name;
    std::vector<std::string> fixes;
  };
  std::vector<AuditRow> audit(const BoxSource& source, const std::vector<PcRef>& refs);
  std::vector<AuditRow> audit(const BoxSource& source, const std::vector<BoxRef>& refs);

  // --- within the warehouse
  Result<> move(BoxRef from, BoxRef to) { return take(Store::move(*state_, from, to)); }
  Result<> rename(int box, std::string_view name) { return take(Store::rename(*state_, box, name)); }
  Result<> moveGroup(const std::vector<BoxRef>& refs, BoxRef to) { return take(Store::moveGroup(*state_, refs, to)); }
  Result<> theme(int box, const Store::Theme& theme) { return take(Store::theme(*state_, box, theme)); }
  Result<> mark(const std::vector<BoxRef>& refs, int markings, const std::optional<std::string>& tags = {}) {
    return take(Store::mark(*state_, refs, markings, tags));
  }
  Result<> preset(std::string_view name, const std::vector<BoxRef>& refs) { return take(Store::preset(*state_, name, refs)); }
  Result<> arrange(int box, std::string_view sort) { return take(Search::arrange(*state_, box, sort)); }
  Result<> give(BoxRef ref, std::string_view key) { return take(Items::give(*state_, needs.catalog, ref, key)); }
  Result<> takeHeld(BoxRef ref) { return take(Items::takeHeld(*state_, needs.catalog, ref)); }
  Result<> swapBall(BoxRef ref, std::string_view key) { return take(Items::swapBall(*state_, needs.catalog, ref, key)); }
  Result<Migration::Preview> previewMigration(const std::vector<BoxRef>& refs, std::string_view edition,
                                              const Migration::Moves& moves = {}) {
    return Migration::preview(*state_, needs.catalog, refs, edition, moves);
  }
  Result<> migrate(const Migration::Preview& agreed) { return take(Migration::apply(*state_, needs.catalog, agreed)); }
  Result<> restoreOriginal(BoxRef ref, int form) { return take(Migration::restore(*state_, needs.catalog, ref, form)); }
  // The memory card save of a companion game (service_warehouse.cpp).
  Result<std::string> importCard(std::string_view bytes);  // returns a notice, or an empty text
  Result<std::string> exportCard();                        // returns the file's path

  // Sorts the warehouse or the PC of a save. `applyOrganize` does exactly what the preview showed, or nothing.
  struct OrganizePreview {
    std::optional<BoxSource> source;  // none: the warehouse
    Value config;
    Store::State state;  // as it was at the preview
    std::string save;    // its text at the preview
    Organizer::Report report;
  };
  Result<OrganizePreview> previewOrganize(const Value& config, const std::optional<BoxSource>& source = {});
  Result<> applyOrganize(const OrganizePreview& agreed);
  // Saved sorting rules. `target`: "box" or "pc"; `index` 0: a new one.
  Result<> saveOrganizer(std::string_view name, std::string_view target, const Value& config, int index = 0);
  Result<> deleteOrganizer(int index);

 private:
  Result<> take(const Result<Store::State>& next) { return next ? commit(*next) : fail(next.error()); }
  Result<> commit(const Store::State& next, const OpenSave* before, const Ref<Table>& save);
  std::vector<AuditRow> audit(const BoxSource& source, const std::vector<Value>& creatures);
  bool isFileUnchanged();  // no other program has changed the warehouse file
  void adoptArchives(Table& entry, Table& dez);
  static void recordDeparture(Draft& next, BoxRef place, const Value& entry, const Value& dez, const BoxSource& source);
  Result<Ref<Table>> converted(const Ref<Table>& entry, const BoxSource& source, const Migration::Moves& moves);
  Ref<Table> prepareForParty(const Value& stored, const BoxSource& source);
  Result<Ref<Table>> moved(const Value& save, const BoxSource& source, const std::vector<PcRef>& refs, PcRef target);
  Result<> addToParty(Table& save, const std::vector<Ref<Table>>& moved, const BoxSource& source);
  Ref<Table> stamped(const OpenSave& before, const Ref<Table>& save, Table& next);

  Store::State state_ = Store::empty();
  Value body_;  // the file's text that `state_` was read from; none: there is no file
  bool open_ = false;
  int described_ = 0;  // `Catalog::resets` when the entries' displays were made
};

}  // namespace box
