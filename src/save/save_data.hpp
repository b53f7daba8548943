// `SaveData`: everything of the player's that must last: options, the save slots of every edition and cart, the ids of playthroughs, the
// progress record. Records are open tables, unknown fields survive. Nothing counts as saved before it was read back, and every write keeps
// a readable copy beside it until then.
#pragma once

#include <functional>
#include <optional>
#include <string>
#include <unordered_map>
#include <vector>

#include "core/game.hpp"
#include "save/options_record.hpp"
#include "save/slot_registry.hpp"
#include "save/staged_file.hpp"

namespace save {

struct SlotSummary {
  int badges = 0;
  std::string timeText;  // "1:02"
  int dexCount = 0;
  int party = 0;  // creatures in it
};
struct SlotListing {
  std::string id;
  bool exists = false;  // one of its copies can be read
  std::string name;     // the player's; texts are empty where there is none
  std::optional<SlotSummary> meta;
  std::string label, cartHash;
  bool sealBroken = false;
  int64_t savedAt = 0;  // as `slotSavedAt`
};

struct Refusal {
  std::string code, message;
};
struct NormalSaveInfo {
  bool exists = false;
  std::optional<double> savedAt;
};

int generationOf(const Table& save, const Scope& scope = {});  // `scope`: where it lies, for a record that does not say

// What rooms built later know of saves. The shell passes these functions in; each may be missing, and each may fail.
struct Gen3SaveFacts {
  std::function<int(Table& save)> dexCount;
  std::function<std::optional<int>(Table& save)> badgeCount;  // none: it cannot tell
};
struct Gen2OptionsStore {
  std::function<Ref<Table>()> load;
  std::function<bool(Table& options)> save;
};
struct SaveLinks {
  Gen3SaveFacts gen3;
  Gen2OptionsStore gen2;
  std::function<void(Table& save)> repairJapaneseNames;  // generation 3
  std::function<Result<>()> endTransfers;                // asked before a save is copied or deleted: a creature may be on its way
};

class SaveData {
 public:
  explicit SaveData(const core::Services& services) : services_(services) {}
  SaveLinks links;

  // Options. A load is a copy of its own with every default present; it never fails.
  Ref<Table> loadOptions();
  // Saves some keys or a whole record; only a whole record removes keys. Answers what a load now gives; null: not saved, which was logged.
  Ref<Table> saveOptions(const Table& options);
  // Saves the options of a running game. Keys that belong to the launcher and the slots are taken from the file, and put into `live`, too.
  Ref<Table> saveSessionOptions(Table& live);
  void invalidateOptionsCache() { options_ = nullptr; }  // after another writer changed the file

  // Slots. A scope that has none gives empty lists, empty texts, false.
  Scope edition(std::string_view id = {}) const;  // no id: the active edition
  Scope cart(std::string_view id = {}) const;
  std::vector<SlotListing> listSlots(const Scope& scope);
  std::pair<std::string, SlotSummary> slotSummary(Table& save) const;  // the player's name first
  std::string slotDiskPath(const Scope& scope, std::string_view slot) const;
  int64_t slotModtime(const Scope& scope, std::string_view slot) const;  // seconds since 1970; 0: unknown
  int64_t slotSavedAt(const Scope& scope,
                      std::string_view slot) const;  // the time that the save itself names: a copied file has a newer one
  std::optional<std::string> readSlotSource(const Scope& scope, std::string_view slot) const;
  Result<> renameSlot(const Scope& scope, std::string_view slot, std::string_view label);
  bool setActiveSlot(const Scope& scope, std::string_view slot);
  std::string createSlot(const Scope& scope);
  std::string slotForNewGame(const Scope& scope);  // one that nothing was ever saved in, made if there is none
  bool neverSaved(const Scope& scope, std::string_view slot) const;
  std::string activeSlot(const Scope& scope);  // none: saves go to the flat file from before there were slots
  Result<> writeSlot(const Scope& scope, std::string_view slot, Table& record);
  Result<> deleteSlot(const Scope& scope, std::string_view slot);
  Result<std::string> duplicateSlot(const Scope& scope, std::string_view slot, std::string_view label = {});
  // Whether a trade from the save in this file still waits to be confirmed. An error: its journal cannot be read.
  Result<bool> tradePending(const std::string& file) const;

  // The file that the next save of this edition goes to; while a cart is active always one of its slots.
  std::string saveFilename(std::string_view edition = {});
  void refreshSlotResolution(std::string_view scopeKey = {});  // look again at the next use; no key: everywhere
  void resetSlotState();                                       // when a game session ends: no cart, no seal, no fresh game

  // The cart that is being played, and its seal.
  bool setCart(std::string_view id, std::string_view hash = {});  // false: no cart is active now
  const std::string& getCart() const { return cart_; }
  const std::string& getCartHash() const { return cartHash_; }
  void setCartHash(std::string_view hash) { cartHash_ = hash; }
  std::vector<std::string> cartsWithSlots();
  std::string slotCartHash(const Scope& cart, std::string_view slot);
  Result<> setSlotCartHash(const Scope& cart, std::string_view slot, std::string_view hash);
  void breakSeal(Table* save = nullptr);
  bool isSealBroken() const { return sealBroken_; }
  bool slotSealBroken(const Scope& cart, std::string_view slot);
  Result<> markSlotSealBroken(const Scope& cart, std::string_view slot);
  bool adoptCartSeal(const Scope& cart);
  bool seedCartOptions(const Table& defaults);  // only once for each cart
  bool setCartModEnabled(std::string_view cart, std::string_view mod, bool enabled);

  // Playthroughs.
  std::string newPlaythroughId();
  std::string ensurePlaythroughId(Table& save);
  std::string slotPlaythroughId(const Scope& scope, std::string_view slot, const Table* save);
  std::string claimImportPlaythroughId(const Scope& scope, std::string_view slot, Table& save);
  tl::expected<std::string, Refusal> selectedPlaythroughId(const Table* save);
  tl::expected<NormalSaveInfo, Refusal> selectedNormalSaveInfo(const Table* save);
  // `mods`: the list of loaded ones; none keeps the list of `previous`.
  Ref<Table> buildMeta(const Value& mods, const Value& previous, std::optional<double> sessionStart = {}) const;

  // Progress.
  bool save(Table& record, const Value& mods = {});  // true: it was read back
  bool saveLiveOptions(Table& record);
  struct Loaded {
    Ref<Table> record;      // null: no readable copy
    std::string recovered;  // "tmp" or "bak": the copy that stood in for the main file
  };
  Loaded load(std::string_view edition = {});
  bool previousFileDiffers(const Table& record);    // a save would overwrite another player's game
  void replacePreviousGame(const Table& record);    // its player has agreed to that
  bool moveToOwnSlotIfNeeded(const Table& record);  // else this one gets a slot of its own. False: it got none, and must not be saved

  // Makes a record of generation 1 from `boot`, the boot configuration of the dataset.
  Ref<Table> newGen1Game(const Value& boot = {});
  int rollTrainerId();
  // Brings old records up to date. `chains`: mod id → steps {`since`, `apply`}; `mods`: the loaded ones, in their order.
  void runMigrations(Table& record, const Value& chains = {}, const Value& mods = {});

 private:
  struct Binding {
    std::string scope, slot;
  };
  using CoreStep = void (*)(SaveData&, Table& record);
  struct CoreMigration {
    int from;
    CoreStep run;
  };
  static const CoreMigration GEN1_MIGRATIONS[7];

  core::PersistenceFs& fs() const { return services_.persistence; }
  Ref<Table> writeOptions(const Table& options);
  Ref<Table> gen2Options();  // null: there is no such store

  Scope currentScope(std::string_view edition) const;
  std::string fileOf(const Scope& scope);
  bool resolveSlot(const Scope& scope);  // false: the options cannot be read now, and they say which slot is active
  std::string findSlot(const Scope& scope);
  StagedFile::Reading readSlot(const Scope& scope, std::string_view slot) const;
  void registerStraySlots(const Scope& scope, Table& options);
  void moveFlatSave(const Scope& scope, Table& options);
  void makeRoomForSlots(const Scope& scope);
  std::string freeSlot(const Scope& scope, const std::vector<std::string>& taken) const;
  bool moveToOwnSlot(const Scope& scope, const Table& record);
  bool changedByBox(const Scope& scope, const Table& record);
  void giveOwnPlaythroughId(const Scope& scope, const StagedFile& file, Table& record);
  Result<> writeSlotFile(const Scope& scope, std::string_view slot, const Table& record, std::string_view without = {});
  bool completeCopy(const Scope& scope, std::string_view slot, std::string_view copy, std::string_view label, const Table& record,
                    std::string_view oldId);
  bool copyModStorage(std::string_view edition, std::string_view from, std::string_view to);
  void stampCartSlot(const Scope& cart, std::string_view slot, const Value& meta);
  Result<> updateSlotRegistry(const Scope& cart, std::string_view slot, std::string_view map, const Value& value);

  Binding currentBinding(std::string_view edition);
  void rememberPlaythrough(Table& save);  // its id to its slot. One without takes what is bound there, a new game one of its own
  bool playthroughIdTaken(const Scope& scope, std::string_view slot, std::string_view id, const Table& options);
  void dropStaleSideFile(const Scope& scope, std::string_view slot, const Table& record);
  void dropTrades(const std::string& file);  // of the game that was there before: the next one must not receive its creatures

  core::Services services_;
  std::string cart_, cartHash_;
  bool sealBroken_ = false;
  std::unordered_map<std::string, std::string> slots_;  // by scope, once looked up: its slot; empty: the flat file
  Value replacing_;                                     // whose game may take the place of another one
  Ref<Table> freshGame_;                                // the newest new game, until it has its playthrough id
  Ref<Table> options_;                                  // as last read; null: read again
  bool optionsUnread_ = false;                          // the options exist, but the last attempt to read them failed
  uint32_t playthroughs_ = 0;
};

}  // namespace save
