// The options record: settings of the machine, shared by all editions, and what other modules keep beside them.
// Unknown keys always survive. While a cart runs, seven keys have values of its own.
#pragma once

#include <array>

#include "base/table.hpp"

namespace save {

inline constexpr std::array<std::string_view, 7> CART_OPTION_KEYS = {"animations", "battleStyle",    "ruleset",  "speedBattle",
                                                                     "speedMenu",  "speedOverworld", "textSpeed"};
// A running game never writes these: the launcher may have changed them meanwhile.
inline constexpr std::array<std::string_view, 11> LAUNCHER_KEYS = {"autoReimport", "splashVideo", "splashMute", "themeVideoBg",
                                                                   "reduceMotion", "boxMusicVol", "boxCryVol",  "romSources",
                                                                   "lastVersion",  "activeCart",  "modSort"};

Ref<Table> defaultOptions();
Ref<Table> mergeOptions(const Table* loaded);  // over the defaults

// Whether the options are far larger than any game makes them: then a mod filled them. Such options are not stored, since every start reads
// them, even the one that would remove the mod.
bool areOversized(const Value& options);

bool isSafeMode(const Value& options);  // mods are held off
void setSafeMode(Table& options, bool on);

// The active cart's values over the global ones, and back into that cart's own; an empty `cart` changes nothing.
void applyCartOverlay(Table& options, std::string_view cart);
Ref<Table> cartGlobals(const Table* onDisk);
void splitCartOverlay(Table& options, std::string_view cart, const Table& globals, const Table* onDisk);

}  // namespace save
