/*
 * Builds the options record and lays a cart's values over it. mergeOptions puts a loaded record
 * over a full set of defaults, so keys without a default come through, except three outdated ones.
 * For a cart the order of calls matters: cartGlobals must take the global values before
 * applyCartOverlay covers them. splitCartOverlay then moves the cart's values into its bucket
 * under `cartOptions` and puts the globals back.
 */
#include "save/options_record.hpp"

#include <variant>

#include "base/budget.hpp"
#include "base/logger.hpp"
#include "base/save_serializer.hpp"

namespace save {

namespace {
struct EmptyTable {};
struct Default {
  std::string_view key;
  std::variant<EmptyTable, bool, int, std::string_view> value;
};
}  // namespace

// Empty braces pick the variant's first alternative, so EmptyTable must stay first there. A key
// added here is also one that a record needs to count as whole when it is written.
static constexpr Default DEFAULTS[] = {
    {"textSpeed", 3},  // the handheld's medium
    {"animations", true},
    {"battleStyle", "shift"},
    {"battleLayout", "og"},
    {"battleFit", "fixed"},
    {"battleHud", "standard"},
    {"battleBg", "white"},
    {"uiLayout", "centered"},
    {"ruleset", "gen1_faithful"},
    {"musicVol", 7},
    {"sfxVol", 7},
    {"followerVol", 7},
    {"musicFilter", 0},
    {"audioMode", "both"},
    {"speedOverworld", 1},
    {"speedBattle", 1},
    {"speedMenu", 1},
    {"colors", "gbc"},
    {"tilt", 0},
    {"zoom", 0},
    {"voidFill", "trees"},
    {"uiLetterbox", "auto"},
    {"videoMode", "windowed"},
    {"faithfulRes", 0},
    {"screenPos", "center"},
    {"fpsCap", 60},
    {"logicClock", "60"},
    {"performance", "auto"},
    {"pipelines", {}},
    {"mods", {}},
    {"safeMode", false},
    {"modsGen2", {}},
    {"modsByVersion", {}},
    {"modsByVersionMigrated", false},
    {"modProfiles", {}},
    {"modProfilesSeeded", false},
    {"modOrder", {}},
    {"modIndexes", {}},
    {"touchControls", {}},
    {"haptics", "light"},
    {"hotbar", true},
    {"dateFormat", "device"},
    {"timeFormat", "device"},
    {"saveSync", {}},
    {"cartOptions", {}},
    {"cartMods", {}},
    {"cartOptionsSeeded", {}},
};

static Value valueOf(const Default& row) {
  return std::visit(
      [](auto value) -> Value {
        // Makes a new table on each call, so a change to one record's default does not show up in
        // another.
        if constexpr (std::is_same_v<decltype(value), EmptyTable>)
          return table();
        else
          return value;
      },
      row.value);
}

Ref<Table> defaultOptions() {
  auto options = table();
  for (const Default& row : DEFAULTS) options->set(row.key, valueOf(row));
  options->child("touchControls").set("enabled", true);
  options->set("saveSync",
               table({{"enabled", false}, {"lastSyncAt", 0}, {"revs", table()}, {"stamps", table()}, {"pendingConflicts", table()}}));
  return options;
}

Ref<Table> mergeOptions(const Table* loaded) {
  auto options = defaultOptions();
  if (!loaded) return options;
  for (const auto& [key, value] : *loaded) options->set(key, value);
  // Older options have one speed instead of three.
  constexpr std::string_view SPEEDS[] = {"speedOverworld", "speedBattle", "speedMenu"};
  // A speed of 2 becomes 2 for all three; if even one of the new keys is there, the old value is
  // ignored.
  if (loaded->has("speed") && std::none_of(std::begin(SPEEDS), std::end(SPEEDS), [&](auto key) { return loaded->has(key); }))
    for (auto key : SPEEDS) options->set(key, loaded->get("speed"));
  for (auto key : {"speed", "modIndexCache", "modUpdateCache"}) options->set(key, {});
  return options;
}

bool areOversized(const Value& options) {
  auto text = SaveSerializer::encode(options);
  // A record that cannot be encoded does not count as oversized, so writeOptions can still save
  // the parts that do encode.
  if (!text || text->size() <= budget::OPTIONS) return false;
  Logger::error("options save failed: %s", "they hold more than any settings do");
  return true;
}

bool isSafeMode(const Value& options) { return options["safeMode"].is(true); }
void setSafeMode(Table& options, bool on) { options.set("safeMode", on); }

void applyCartOverlay(Table& options, std::string_view cart) {
  if (cart.empty()) return;
  const Table* bucket = options.get("cartOptions")[cart].table();
  if (!bucket) return;
  // A key for which the cart has no value keeps the global one.
  for (auto key : CART_OPTION_KEYS)
    if (const Value& value = bucket->get(key); !value.isNone()) options.set(key, value);
}

Ref<Table> cartGlobals(const Table* onDisk) {
  auto globals = table();
  if (onDisk)
    for (auto key : CART_OPTION_KEYS) globals->set(key, onDisk->get(key));
  return globals;
}

void splitCartOverlay(Table& options, std::string_view cart, const Table& globals, const Table* onDisk) {
  if (cart.empty()) return;
  auto buckets = table();
  // The file's buckets go in first and the given ones second, so the given bucket of a cart wins
  // and carts that only the file knows are kept.
  for (const Table* from : {onDisk ? onDisk->get("cartOptions").table() : nullptr, options.get("cartOptions").table()})
    if (from)
      for (const auto& [id, bucket] : *from) buckets->set(id, bucket);
  auto bucket = table();
  if (const Table* there = buckets->get(cart).table())
    for (const auto& [key, value] : *there) bucket->set(key, value);
  buckets->set(cart, bucket);
  auto defaults = defaultOptions();
  for (auto key : CART_OPTION_KEYS) {
    if (options.get(key).isNone()) continue;
    bucket->set(key, options.get(key));
    // With a global textSpeed of 3 and a cart's 1, the bucket gets 1 and the record goes back to
    // 3. Without a global value the default takes its place.
    options.set(key, globals.has(key) ? globals.get(key) : defaults->get(key));
  }
  options.set("cartOptions", buckets);
}

}  // namespace save
