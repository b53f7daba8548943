// `Scope`: whose slots: an edition's or a cart's. It knows the names of its files and its registry in the options record {`list` of slot
// ids, `active`, and by slot: `names`, cart `hashes`, `broken` seals}.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "base/result.hpp"
#include "base/table.hpp"

namespace save {

struct Scope {
  std::string key;             // "tobrin", "cart_moon-run"; empty: there is no such edition or cart, and it has no slots
  std::string_view refusal{};  // the error that an operation on it returns then

  static Scope edition(std::string_view id);
  static Scope cart(std::string_view id);  // up to 64 letters, digits, ".", "_", "-", the first a letter or digit

  explicit operator bool() const { return !key.empty(); }
  bool isCart() const { return key.starts_with("cart_"); }
  std::string id() const { return isCart() ? key.substr(5) : key; }

  std::string folder() const { return "saves/" + key; }
  std::string slotFile(std::string_view slot) const;  // empty: that is no slot
  std::string flatFile() const;                       // the save from before there were slots, also used while there are none

  Table* registry(const Table& options) const;  // null: none yet
  Table& makeRegistry(Table& options) const;
};

std::optional<int> slotNumber(std::string_view slot);  // "slot12" → 12; none: that is no slot id
std::vector<std::string> slotsIn(const Table* registry);
bool holdsSlot(const Table* registry, std::string_view slot);
// The registry that holds the slot; else the refusal that an operation on it answers.
Result<Table*> registeredSlot(const Scope& scope, std::string_view slot, const Table& options);
// An entry of `names`, `hashes` or `broken`; the map goes with its last entry.
void markSlot(Table& registry, std::string_view map, std::string_view slot, const Value& value);

// Names with which folders are built: a playthrough's id, an edition.
bool isPlainName(std::string_view name);

}  // namespace save
