/*
 * Turns ids into file names, and reads and edits the slot registry inside the options record. A
 * scope comes from `edition` or `cart`, which give an empty key for an id they refuse;
 * `registeredSlot` tests that key and passes the refusal on. Slot names go through `slotNumber`
 * before a path is built from them. Changes to the registry are made in the table in memory, so
 * the caller must save the options afterwards.
 */
#include "save/slot_registry.hpp"

#include <charconv>

#include "core/game_version.hpp"

namespace save {

static constexpr std::string_view LETTERS_AND_DIGITS = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789_-.";

// The first 64 characters leave out the ".", so a name such as ".." does not pass.
bool isPlainName(std::string_view name) { return !name.empty() && name.find_first_not_of(LETTERS_AND_DIGITS.substr(0, 64)) == name.npos; }

Scope Scope::edition(std::string_view id) { return core::GameVersion::find(id) ? Scope{std::string(id)} : Scope{{}, "unknown version"}; }

Scope Scope::cart(std::string_view id) {
  bool valid = !id.empty() && id.size() <= 64 && LETTERS_AND_DIGITS.substr(0, 62).find(id[0]) != id.npos &&
               id.find_first_not_of(LETTERS_AND_DIGITS) == id.npos;
  return valid ? Scope{"cart_" + std::string(id)} : Scope{{}, "unknown cart"};
}

std::string Scope::slotFile(std::string_view slot) const {
  return key.empty() || !slotNumber(slot) ? std::string() : folder() + "/" + std::string(slot) + ".tdat";
}

std::string Scope::flatFile() const {
  const core::Edition* edition = core::GameVersion::find(key);
  return "save" + (edition ? edition->saveSuffix() : "_" + key) + ".tdat";
}

Table* Scope::registry(const Table& options) const { return options.get(isCart() ? "cartSlots" : "saveSlots")[id()].table(); }
Table& Scope::makeRegistry(Table& options) const {
  Table& registry = options.child(isCart() ? "cartSlots" : "saveSlots").child(id());
  registry.child("list");
  return registry;
}

std::optional<int> slotNumber(std::string_view slot) {
  // From 5 to 13 characters means one to nine digits: at most 999999999, which fits an int even
  // after `freeSlot` adds 1.
  if (!slot.starts_with("slot") || slot.size() < 5 || slot.size() > 13) return {};
  int number = 0;
  auto [end, error] = std::from_chars(slot.data() + 4, slot.data() + slot.size(), number);
  // `from_chars` takes a minus sign and stops at the first character that is no digit, so "slot-1"
  // and "slot2_trade" are refused here.
  if (slot[4] == '-' || error != std::errc() || end != slot.data() + slot.size()) return {};
  return number;
}

std::vector<std::string> slotsIn(const Table* registry) {
  std::vector<std::string> slots;
  const Table* stored = registry ? registry->get("list").table() : nullptr;
  for (size_t i = 1; stored && i <= stored->length(); ++i) slots.emplace_back(stored->get(double(i)).text());
  return slots;
}

bool holdsSlot(const Table* registry, std::string_view slot) {
  auto slots = slotsIn(registry);
  return std::find(slots.begin(), slots.end(), slot) != slots.end();
}

Result<Table*> registeredSlot(const Scope& scope, std::string_view slot, const Table& options) {
  if (!scope) return fail(std::string(scope.refusal));
  if (slot.empty()) return fail("missing slot id");
  Table* registry = scope.registry(options);
  if (!holdsSlot(registry, slot)) return fail("slot not registered");
  return registry;
}

void markSlot(Table& registry, std::string_view map, std::string_view slot, const Value& value) {
  Table& marks = registry.child(map);
  marks.set(slot, value);
  if (marks.size() == 0) registry.set(map, {});
}

}  // namespace save
