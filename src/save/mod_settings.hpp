// Which mods the player switched on, for all editions or for one, in which order, and which were forced past their target. All of it stands
// in the options record; the caller saves it after a change.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "base/table.hpp"

namespace save {

// The edition's own answer, else the shared one; none: never set.
std::optional<bool> modEnabled(const Table& options, std::string_view mod, std::string_view edition);
void setModEnabled(Table& options, std::string_view mod, bool enabled, std::string_view edition = {});  // no edition: shared

// Once for each installation: the shared answers become answers of every edition. True: the record changed.
// `installed`: rows {`id`, `experimental`}, or bare ids.
bool migrateModEnablement(Table& options, const Table& installed);

std::vector<std::string> modOrder(const Table& options);
void setModOrder(Table& options, const std::vector<std::string>& ids);

bool modForced(const Table& options, std::string_view mod, std::string_view edition);
bool setModForced(Table& options, std::string_view mod, bool forced, std::string_view edition);  // false: nothing written

// The player's answer for a mod that a cart pins; none: the cart's own switch stands.
std::optional<bool> cartModEnabled(const Table& options, std::string_view cart, std::string_view mod);

}  // namespace save
