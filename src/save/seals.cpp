// Carts: the one that is played, what their slots remember of them, and the settings they bring.
#include "save/mod_settings.hpp"
#include "save/save_data.hpp"

namespace save {

// An id that makes no valid scope clears the hash along with the id, so the hash of an earlier
// cart cannot end up in the next save. `sealBroken_` is not touched here.
bool SaveData::setCart(std::string_view id, std::string_view hash) {
  bool valid = bool(Scope::cart(id));
  cart_ = valid ? id : std::string_view();
  cartHash_ = valid ? hash : std::string_view();
  return valid;
}

std::vector<std::string> SaveData::cartsWithSlots() {
  std::vector<std::string> ids;
  auto options = loadOptions();
  if (const Table* registries = options->get("cartSlots").table())
    for (const auto& [id, registry] : *registries)
      if (Scope::cart(id.text()) && !slotsIn(registry.table()).empty()) ids.emplace_back(id.text());
  // Gives callers an order that does not depend on how the registries are stored.
  std::sort(ids.begin(), ids.end());
  return ids;
}

std::string SaveData::slotCartHash(const Scope& cart, std::string_view slot) {
  auto options = loadOptions();
  const Table* registry = cart.registry(*options);
  return std::string(registry ? registry->get("hashes")[slot].text() : "");
}

// Only a stored true counts; a slot without an entry, or a cart without a registry, has its seal
// intact.
bool SaveData::slotSealBroken(const Scope& cart, std::string_view slot) {
  auto options = loadOptions();
  const Table* registry = cart.registry(*options);
  return registry && registry->get("broken")[slot].is(true);
}

Result<> SaveData::updateSlotRegistry(const Scope& cart, std::string_view slot, std::string_view map, const Value& value) {
  auto options = loadOptions();
  auto registry = registeredSlot(cart, slot, *options);
  if (!registry) return fail(registry.error());
  // `stampCartSlot` comes here after each save of a cart game; an unchanged value must not cause
  // another write of the options.
  if ((*registry)->get(map)[slot] == value) return {};
  markSlot(**registry, map, slot, value);
  saveOptions(*options);
  return {};
}

// An empty hash is stored as none, after which `slotCartHash` gives an empty text.
Result<> SaveData::setSlotCartHash(const Scope& cart, std::string_view slot, std::string_view hash) {
  return updateSlotRegistry(cart, slot, "hashes", hash.empty() ? Value() : Value(hash));
}
Result<> SaveData::markSlotSealBroken(const Scope& cart, std::string_view slot) { return updateSlotRegistry(cart, slot, "broken", true); }

// Notes in the registry what the save in the slot says of its cart: the hash and a broken seal. A slot that is in no registry has nowhere
// to keep it.
void SaveData::stampCartSlot(const Scope& cart, std::string_view slot, const Value& meta) {
  // Only adds to the registry: a save that names no hash, or has no broken seal, leaves earlier
  // entries as they are.
  if (std::string_view hash = meta["cartHash"].text(); !hash.empty()) (void)setSlotCartHash(cart, slot, hash);
  if (meta["sealBroken"].is(true)) (void)markSlotSealBroken(cart, slot);
}

// The flag lasts beyond this call: `save` copies it into the `meta` of the record it writes, and
// `stampCartSlot` carries it from there to the slot. Passing `save` marks that record at once.
void SaveData::breakSeal(Table* save) {
  sealBroken_ = true;
  if (save) save->child("meta").set("sealBroken", true);
}

// Takes a broken seal over from the active slot into the running session. An intact one answers
// false and does not reset a flag that is already set.
bool SaveData::adoptCartSeal(const Scope& cart) {
  if (!slotSealBroken(cart, activeSlot(cart))) return false;
  breakSeal();
  return true;
}

bool SaveData::seedCartOptions(const Table& defaults) {
  const std::string_view cart = cart_;
  if (cart.empty()) return false;
  auto options = loadOptions();
  Table& seeded = options->child("cartOptionsSeeded");
  if (seeded.get(cart).truthy()) return false;  // keeps what the player has changed since
  Table& own = options->child("cartOptions").child(cart);
  // A default reaches the general options only together with the cart's own entry. A key that
  // `insert` turns down keeps its value in both places.
  for (auto key : CART_OPTION_KEYS)
    if (defaults.has(key) && own.insert(key, defaults.get(key))) options->set(key, defaults.get(key));
  // The mark is saved in the same write as the settings, since `options` is a copy until then. If
  // that write fails, neither lasts and a later call can seed again.
  seeded.set(cart, true);
  return saveOptions(*options) != nullptr;
}

bool SaveData::setCartModEnabled(std::string_view cart, std::string_view mod, bool enabled) {
  if (!Scope::cart(cart) || mod.empty()) return false;
  auto options = loadOptions();
  // Switching off stores false instead of dropping the entry. The cart named here need not be the
  // one being played.
  options->child("cartMods").child(cart).set(mod, enabled);
  return saveOptions(*options) != nullptr;
}

}  // namespace save
