// `Service`: what pages do with the warehouse. Every operation works on copies and ends in one `commit`, which writes warehouse and save
// together or neither. Refused or failed: everything is as it was, and the sentence is for the player.
#pragma once

#include "box/conversion.hpp"
#include "box/gifts.hpp"
#include "box/records.hpp"
#include "box/store.hpp"
#include "box/transaction.hpp"

namespace save {
class SaveData;
}

namespace box {

struct Terms {
  std::optional<std::string> seen{};  // the save as the page showed it: refused when it is another by now
  bool repair = false;                // what a game could not have is mended on the way; else it is refused
};

class Service {
 public:
  struct Needs {
    core::PersistenceFs& fs;
    save::SaveData& saves;
    Catalog& catalog;
    Transaction& transfers;
    host::Clock& clock;
  };
  explicit Service(const Needs& given) : needs(given) {}
  const Needs needs;  // `TrainerIdSync` works with the same

  // Reads the warehouse again. Until it has succeeded once, it is empty and takes nothing.
  Result<> open();
  std::string recoveryNotice;  // an interrupted transfer was set aside
  const Table& state() const { return *state_; }

  std::vector<BoxSource> sources();
  Result<OpenSave> read(const BoxSource& source);
  Result<> commit(const Store::State& next) { return commit(next, nullptr, nullptr); }
  Result<> commit(const Store::State& next, const OpenSave& before, const Ref<Table>& save) { return commit(next, &before, save); }

  // --- between warehouse and saves (service_saves.cpp)
  Result<> deposit(const BoxSource& source, const std::vector<PcRef>& refs, int box, const Terms& terms = {});
  Result<> withdraw(const BoxSource& source, const std::vector<BoxRef>& refs, int pcBox, const Terms& terms = {});
  Result<> movePC(const BoxSource& source, const std::vector<PcRef>& refs, PcRef target, const Terms& terms = {});
  Result<> deployPreset(const BoxSource& source, int index);
  Result<Gifts::Progress> giftProgress(const BoxSource& source);
  Result<> claimEgg(const BoxSource& source, std::optional<uint32_t> seed = {});
  // What would be mended: the name of each creature that needs it, and how. Empty, too, where one is past mending.
  struct AuditRow {
    std::string name;
    std::vector<std::string> fixes;
  };
  std::vector<AuditRow> audit(const BoxSource& source, const std::vector<PcRef>& refs);
  std::vector<AuditRow> audit(const BoxSource& source, const std::vector<BoxRef>& refs);

  // --- in the warehouse
  Result<> move(BoxRef from, BoxRef to) { return take(Store::move(*state_, from, to)); }
  Result<> rename(int box, std::string_view name) { return take(Store::rename(*state_, box, name)); }
  Result<> moveGroup(const std::vector<BoxRef>& refs, BoxRef to) { return take(Store::moveGroup(*state_, refs, to)); }
  Result<> theme(int box, const Store::Theme& theme) { return take(Store::theme(*state_, box, theme)); }
  Result<> mark(const std::vector<BoxRef>& refs, int markings, const std::optional<std::string>& tags = {}) {
    return take(Store::mark(*state_, refs, markings, tags));
  }
  Result<> preset(std::string_view name, const std::vector<BoxRef>& refs) { return take(Store::preset(*state_, name, refs)); }
  // How to put things in order (service_warehouse.cpp). `target`: "box" or "pc"; `index` 0: a new one.
  Result<> saveOrganizer(std::string_view name, std::string_view target, const Value& config, int index = 0);
  Result<> deleteOrganizer(int index);

 private:
  Result<> take(const Result<Store::State>& next) { return next ? commit(*next) : fail(next.error()); }
  Result<> commit(const Store::State& next, const OpenSave* before, const Ref<Table>& save);
  std::vector<AuditRow> audit(const BoxSource& source, const std::vector<Value>& creatures);
  void adoptArchives(Table& entry, Table& dez);
  static void depart(Draft& next, BoxRef place, const Value& entry, const Value& dez, const BoxSource& source);
  Result<Ref<Table>> converted(const Ref<Table>& entry, const BoxSource& source);
  Ref<Table> fitForParty(const Value& stored, const BoxSource& source);
  Result<> intoParty(Table& save, const std::vector<Ref<Table>>& moved, const BoxSource& source);
  Ref<Table> stamped(const OpenSave& before, const Ref<Table>& save, Table& next);

  Store::State state_ = Store::empty();
  std::optional<std::string> body_;  // the file that `state_` is
  bool open_ = false;
};

}  // namespace box
