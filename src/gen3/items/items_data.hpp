// `ItemsData`: the cartridge's table of items, and the pockets of the edition's bag. An item may be given by number, by name, by a
// machine's name or by its name in other generations; every function takes all of these.
#pragma once

#include <functional>

#include "gen3/session/game.hpp"

namespace gen3 {

inline int signedByte(int value) { return value >= 128 ? value - 256 : value; }

struct ItemInfo {
  int id = 0;  // 0: only its name is known
  std::string name;
  std::string_view pocket = "ITEMS";
  std::string fieldUse = "none";
  int price = 0, holdEffect = 0, holdEffectParam = 0, battleUsage = 0, importance = 0, registrability = 0, secondaryId = 0;
  Value row;  // the pack's own: `effect`, `modEffect` …
};

struct BagRow {  // of a pocket, as pages show it
  Value id;      // as it stands in the slot
  int qty = 0;
  std::string name, description;
  std::optional<ItemInfo> info;
};

class ItemsData {
 public:
  static constexpr int ITEM_ITEMFINDER = 261, ITEM_TM_CASE = 364, ITEM_BERRY_POUCH = 365, ITEM_VS_SEEKER = 362;
  static constexpr int FIRST_TM = 289, LAST_TM = 338, FIRST_HM = 339, LAST_HM = 346, FIRST_BERRY = 133, LAST_BERRY = 175;

  // For an edition that need not run: the storage box works on the bags of others.
  explicit ItemsData(const Profile& profile) : profile_(&profile) {}

  const Game* running = nullptr;  // the game that is being played with its player's bag; null: the bags belong to saves

  Result<> load(DatasetCache& cache);
  void installPack(const Value& pack);
  const Ref<Table>& items() const { return items_; }  // null: no pack; mods change its rows, and add some by name
  void addAlias(std::string_view name, int number) {
    byName_.try_emplace(std::string(name), number);
  }  // ignored for a name that is known already
  const Profile::Bag& model() const { return profile_->bag; }
  const Profile::Bag::Pocket* pocket(std::string_view name) const;  // null: the bag has no such pocket

  std::optional<ItemInfo> info(const Value& item) const;
  std::string_view pocketOf(const Value& item) const;  // "ITEMS" for unknown ones
  std::string displayName(const Value& item) const;
  std::string description(const Value& item) const;
  std::optional<int> toNumericId(const Value& item) const;
  std::string bagKey(const Value& item) const;  // the same text for all names of an item
  bool isTm(const Value& item) const;           // hidden machines too
  bool isHm(const Value& item) const;
  bool isBerry(const Value& item) const { return berryNumber(item).has_value(); }
  bool isEvolutionStone(const Value& item) const;
  std::optional<int> berryNumber(const Value& item) const;  // 1 to 43
  std::optional<int> tmNumber(const Value& item) const;     // 1 to 50; of a hidden machine 1 to 8
  std::string medicineKind(const Value& item) const;        // "full_restore" "revive" "status" "heal" …
  std::string fieldUseKind(const Value& item) const;

  static std::optional<double> asNumber(const Value& value);  // also of a number written as text
  static std::optional<int> healAmount(const Value& item);    // HP; 9999: all of them
  static std::optional<int> repelSteps(const Value& item);

  // The rows that a pocket was last shown with, kept because pages ask for them in every frame.
  struct ShownPocket {
    const Table* items = nullptr;
    std::vector<std::pair<Value, Value>> slots;
    std::vector<BagRow> rows;
  };
  mutable std::map<std::string, ShownPocket, std::less<>> shown;

 private:
  std::optional<int> normalize(const Value& item) const;
  Value rowOf(const Value& item, std::optional<int> number) const;

  const Profile* profile_;
  Ref<Table> items_;
  std::map<std::string, int, std::less<>> byName_;
};

}  // namespace gen3
