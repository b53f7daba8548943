// How a game is saved and loaded with its mods, the same in every generation.
#pragma once

#include "mods/loader.hpp"
#include "owner/save_tracker.hpp"

namespace owner {

// In this order: may it be saved, `capture` the record, stamp it, let the mods add their part, `store` it.
Result<> writeSave(core::Game& game, mods::Loader* loader, FunctionRef<Result<Ref<Table>>()> capture, FunctionRef<Result<>(Table&)> store);

// The record as `writeSave` would store it, but as text. Mods cannot refuse, and no file is written.
Result<std::string> carried(core::Game& game, mods::Loader* loader, const Ref<Table>& record);

// Whether `now` holds anything that was not saved yet. That time went by does not count.
bool unsaved(const SaveTracker& game, const Table& now);
void markAsSaved(SaveTracker& game, const Table& now);  // a game that was just loaded counts as saved

// Prepares a stored record: the mods repair their parts, then the migrations run. Answers how today's mods differ from those that wrote it.
Ref<Table> receive(core::Game& game, mods::Loader* loader, const Ref<Table>& record);

}  // namespace owner
