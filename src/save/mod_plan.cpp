/*
 * Builds the plan in three steps: safe mode ends it empty, then the cart's pins go in, then the
 * player's own mods. The last step runs only without a cart or with an open one, and never when
 * the mode limits the plan to the cart. Pins are added first, so they load before the player's
 * mods.
 */
#include "save/mod_plan.hpp"

#include "base/format.hpp"
#include "save/mod_settings.hpp"
#include "save/options_record.hpp"
#include "save/semantic_version.hpp"

namespace save {

static Value rowOf(const Table& rows, const Value& id) {
  for (const auto& [i, row] : rows)
    if (row["id"] == id) return row;
  return {};
}

// A mod without a proper version is pinned as 0.0.0; pins by file name no version at all.
static bool fits(const Value& installed, const Value& pin) {
  if (pin["version"].isNone()) return true;
  std::string_view there = installed["version"].text(), pinned = pin["version"].text();
  // An installed version that does not parse fits only a pin of 0.0.0.
  return SemanticVersion::parse(there) ? SemanticVersion::compare(there, pinned) == 0 : pinned == "0.0.0";
}

static void addPins(ModPlan& plan, const Table& options, const Table& cart, const Table& installed) {
  const Table *pins = cart.get("mods").table(), *order = cart.get("load_order").table();
  // A cart without a seal counts as sealed. A seal that is neither of the two lets the player
  // switch pins, yet the cart's settings stay fixed.
  bool sealed = cart.get("seal").text("sealed") == "sealed", open = cart.get("seal") == "open";
  for (size_t i = 1; pins && order && i <= order->length(); ++i) {
    Value pin = rowOf(*pins, order->get(double(i))), row = rowOf(installed, pin["id"]);
    std::string id(pin["id"].text());
    bool enabled = !pin["enabled"].is(false);
    if (!sealed) enabled = cartModEnabled(options, cart.get("id").text(), id).value_or(enabled);
    // A pin that is switched off is not needed, so it is never reported as missing.
    if (!enabled) continue;
    if (row.isNone())
      plan.missing.push_back({id, id + " is not installed"});
    else if (!fits(row, pin))
      plan.missing.push_back({id, *format("%s is installed as %s, this cart needs %s", id, row["version"], pin["version"])});
    else
      plan.mods.push_back({id, pin["options"].table(), !open});
  }
}

static void addPlayersMods(ModPlan& plan, const Table& options, std::string_view edition, const Table* pins, const Table& installed) {
  std::vector<std::string> ids = modOrder(options), rest;
  for (const auto& [i, row] : installed)
    if (std::string id(row["id"].text()); std::find(ids.begin(), ids.end(), id) == ids.end()) rest.push_back(id);
  // Mods that the stored order does not name follow it by id, however `installed` is ordered.
  std::sort(rest.begin(), rest.end());
  ids.insert(ids.end(), rest.begin(), rest.end());
  for (const std::string& id : ids) {
    // A pinned mod is left to addPins, even one that is switched off there; it must not come back
    // through the player's set.
    bool pinned = pins && !rowOf(*pins, id).isNone();
    if (!pinned && !rowOf(installed, id).isNone() && modEnabled(options, id, edition).value_or(true)) plan.mods.push_back({id, {}, false});
  }
}

ModPlan planMods(const Table& options, std::string_view edition, const Table* cart, const Table& installed, std::string_view mode) {
  ModPlan plan;
  if (options.get("safeMode").is(true) || mode == "disableAll") return plan;
  if (cart) addPins(plan, options, *cart, installed);
  if (mode == "cartOnly" || (cart && !(cart->get("seal") == "open"))) return plan;
  addPlayersMods(plan, options, edition, cart ? cart->get("mods").table() : nullptr, installed);
  return plan;
}

}  // namespace save
