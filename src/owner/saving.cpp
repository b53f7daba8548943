/*
 * Writes a game's record, carries it over as text and takes a stored one in, with mods taking part
 * each time. `writeSave` and `carried` both go through `storeWhole`, which changes the caller's
 * record in place and then hands it to a store function. `writeSave` also keeps a digest in the
 * `SaveTracker`, and `unsaved` later compares the running game with it.
 */
#include "owner/saving.hpp"

#include "base/digests.hpp"
#include "base/save_serializer.hpp"
#include "save/save_data.hpp"
#include "save/save_meta.hpp"

namespace owner {

using events::Event;
using events::Hook;

// Only an explicit false as the first result forbids saving; the default handler answers true.
static bool vetoed(core::Game& game) {
  if (!game.runtime.wantsHook(Hook::SaveWrite)) return false;
  const Value arguments[] = {Ref<Object>(&game)};
  return game.runtime
      .call(
          Hook::SaveWrite, [](Args) { return Results(true); }, arguments)[0]
      .is(false);
}

static Value loaded(const mods::Loader* loader) { return loader ? loader->status->get("loaded") : Value(); }

// A record that cannot be encoded gives an empty digest, which `unsaved` takes for "never saved",
// so the player is asked rather than losing progress.
static std::string digest(const Table& record) {
  static constexpr std::string_view PASSING[] = {"meta", "options", "playTime", "rng", "startMenuIndex", "startMenuRow"};
  auto lasting = table();
  for (const auto& [key, value] : record)
    if (std::ranges::find(PASSING, key.text()) == std::end(PASSING)) lasting->set(key, value);
  const auto text = base::SaveSerializer::encode(lasting);
  return text ? base::sha1(*text) : std::string();
}

bool unsaved(const SaveTracker& game, const Table& now) { return game.lastSavedDigest.empty() || digest(now) != game.lastSavedDigest; }

void markAsSaved(SaveTracker& game, const Table& now) { game.lastSavedDigest = digest(now); }

// Stamps the record, lets the mods add their part, and stores it.
static Result<> storeWhole(core::Game& game, mods::Loader* loader, const Ref<Table>& record, FunctionRef<Result<>(Table&)> store) {
  Table& save = *record;
  // The old stamp is kept before it is replaced, because the new one and the data versions are
  // both worked out from it.
  const Value before = save.get("meta");
  save.set("meta", game.services.saves->buildMeta(loaded(loader), before, double(game.sessionStartedAt)));
  save::keepDataVersions(save, before);
  if (game.runtime.wants(Event::SaveWriting)) {
    game.runtime.emit(Event::SaveWriting, table({{"save", record}, {"meta", save.get("meta")}}));
    if (loader) loader->cleanSave();
  }
  auto stored = store(save);
  // One more attempt follows after cleaning the whole record; if that fails too, its error is the
  // one returned.
  if (!stored && loader) {  // what a mod has put into the game's own tables shall not cost the player his save
    loader->cleanSave(record);
    stored = store(save);
  }
  return stored;
}

Result<> writeSave(core::Game& game, mods::Loader* loader, FunctionRef<Result<Ref<Table>>()> capture, FunctionRef<Result<>(Table&)> store) {
  if (vetoed(game)) return fail(game.strings("A mod does not\nallow saving."));
  auto record = capture();
  if (!record) return fail(record.error());
  auto stored = storeWhole(game, loader, *record, store);
  // The digest is taken after storing, since the mods' part changes the record on the way. A
  // failed save leaves the old digest, so the game still counts as unsaved.
  if (auto* tracker = dynamic_cast<SaveTracker*>(&game); tracker && stored) tracker->lastSavedDigest = digest(**record);
  return stored;
}

Result<std::string> carried(core::Game& game, mods::Loader* loader, const Ref<Table>& record) {
  std::string text;
  auto stored = storeWhole(game, loader, record, [&](Table& save) -> Result<> {
    // `save` and `record` are the same table, so the encoding below sees this change. It happens
    // in the store step, after the mods had their turn, and again on a second attempt.
    save.set("options", {});  // they belong to the machine
    auto encoded = base::SaveSerializer::encode(record);
    if (!encoded) return fail(encoded.error());
    text = std::move(*encoded);
    return {};
  });
  if (!stored) return fail(stored.error());
  return text;
}

Ref<Table> receive(core::Game& game, mods::Loader* loader, const Ref<Table>& record) {
  // Mods see the record as it was stored; the migrations change it only afterwards.
  if (game.runtime.wants(Event::SaveLoading)) game.runtime.emit(Event::SaveLoading, table({{"raw", record}}));
  game.services.saves->runMigrations(*record, loader ? Value(loader->migrations) : Value(), loaded(loader));
  return save::modsDiff(*record, loaded(loader));
}

}  // namespace owner
