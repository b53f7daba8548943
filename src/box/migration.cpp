/*
 * Converts warehouse entries to another edition in two steps and can bring an earlier form back.
 * `preview` tries the conversion and changes nothing; `recommended` can offer moves for refused
 * rows, which go into a second `preview`. `apply` runs the preview again on the current state and
 * writes only if it equals the agreed one. The replaced form goes into the entry's `archives`,
 * from which `restore` takes it.
 */
#include "box/migration.hpp"

#include <algorithm>

#include "box/conversion.hpp"
#include "box/metadata.hpp"
#include "core/game_version.hpp"

namespace box {

auto Migration::preview(const Table& state, Catalog& catalog, const std::vector<BoxRef>& refs, std::string_view edition, const Moves& moves)
    -> Result<Preview> {
  if (refs.empty()) return fail("Select warehouse Kivvet to preview.");
  Preview made{.revision = state.get("revision").number(), .destination = std::string(edition), .refs = refs};
  for (auto ref = refs.begin(); ref != refs.end(); ++ref) {
    const Value entry = Store::at(state, *ref);
    // The search covers only the refs before this one, so it finds repeats. Either problem fails
    // the whole preview, unlike a refused conversion, which only marks its row.
    if (entry.isNone() || std::find(refs.begin(), ref, *ref) != ref) return fail("A selected Kivvet is missing or repeated.");
    const CatalogData &from = catalog.get(entry["version"].text()), &to = catalog.get(edition);
    const auto other = moves.find(entry["id"].number());
    Row row{.entry = entry, .name = std::string(entry["display"]["name"].text())};
    auto converted = Conversion::convert(entry, from, to, other == moves.end() ? Value() : Value(other->second));
    if (converted) {
      row.converted = *converted;
      row.recommended = other != moves.end();
      row.notes = ConversionNotes::of(entry, *converted, from, to, row.recommended);
      // Only moves that were used are kept, so `apply` can repeat the preview with the same input.
      if (row.recommended) made.moves.insert(*other);
    } else {
      row.refusal = converted.error().message;
      row.missing = converted.error().missing;
      // One refusal blocks the migration, but the loop goes on so that the player sees the reason
      // for each row.
      made.allowed = false;
    }
    made.rows.push_back(std::move(row));
  }
  return made;
}

auto Migration::recommended(const Preview& preview, Catalog& catalog, std::vector<std::string>* failed) -> Moves {
  Moves found;
  const CatalogData& to = catalog.get(preview.destination);
  for (const Row& row : preview.rows) {
    if (row.missing.empty()) continue;
    const CatalogData& from = catalog.get(row.entry["version"].text());
    // Species numbers can differ between editions, so the species goes through its national
    // number. The level comes from the source edition's data.
    const Value dez = row.entry["dez"], species = to.speciesOf(from.nationalOf(dez["species"]));
    const Ref<Table> moves = Catalog::lastLearned(to, species, Catalog::levelOf(from, dez));
    if (moves->length())
      found.emplace(row.entry["id"].number(), moves);
    else if (failed)
      failed->push_back(row.name);
  }
  return found;
}

// --- converting and restoring

static Ref<Table> withoutArchives(const Value& entry) {
  // Archived forms carry no archives of their own; otherwise each conversion would nest the whole
  // history once more.
  Ref<Table> form = shallowCopy(entry);
  form->set("archives", {});
  return form;
}

// Compares contents and not identity, since a repeated preview builds new tables.
static bool same(const Migration::Row& one, const Migration::Row& other) {
  return deepEqual(one.entry, other.entry) && deepEqual(Value(one.converted), Value(other.converted)) && one.refusal == other.refusal &&
         one.notes == other.notes;
}

Result<Store::State> Migration::apply(const Table& state, Catalog& catalog, const Preview& agreed) {
  if (!(state.get("revision") == agreed.revision)) return fail("Storage changed. Preview the migration again.");
  const auto now = preview(state, catalog, agreed.refs, agreed.destination, agreed.moves);
  if (!now) return fail(now.error());
  if (!now->allowed) return fail("The destination cannot represent every selected Kivvet.");
  if (!std::ranges::equal(agreed.rows, now->rows, same)) return fail("The preview changed. Review it again.");
  Draft next(state);
  for (size_t i = 0; i < agreed.refs.size(); ++i) {
    const Value was = next.at(agreed.refs[i]);
    Table& entry = next.entry(agreed.refs[i]);
    // Archived before the fields below are overwritten. The archived form also keeps `gciRaw` and
    // `gciOriginal`, which the converted entry loses.
    next.entry(agreed.refs[i], "archives").append(withoutArchives(was));
    entry.set("version", agreed.destination);
    entry.set("generation", core::GameVersion::find(agreed.destination)->generation);
    entry.set("dez", now->rows[i].converted);
    entry.set("display", catalog.describe(agreed.destination, now->rows[i].converted));
    entry.set("gciRaw", {});
    entry.set("gciOriginal", {});
  }
  return next.done();
}

// Exchanges the current form with an archived one, so no form is lost: with archives A, B, C and
// current form D, choosing 2 gives B with the archives A, C, D. The display is built anew from the
// chosen record.
Result<Store::State> Migration::restore(const Table& state, Catalog& catalog, BoxRef ref, int form) {
  const Value entry = Store::at(state, ref), chosen = entry["archives"][form];
  if (!chosen.isTable()) return fail("Choose an archived original that is still in Box.");
  const Ref<Table> restored = shallowCopy(chosen), archives = list();
  for (int i = 1; !entry["archives"][i].isNone(); ++i)
    if (i != form) archives->append(entry["archives"][i]);
  archives->append(withoutArchives(entry));
  restored->set("archives", archives);
  restored->set("display", catalog.describe(chosen["version"].text(), chosen["dez"]));
  Draft next(state);
  next.put(ref, restored);
  return next.done();
}

// Nature is the experience modulo 25, so 25 steps reach each nature once. From 30, adding 0 gives
// index 5, "Bold", and adding 1 gives "Docile".
auto Migration::natureSteps(int experience) -> std::vector<NatureStep> {
  std::vector<NatureStep> steps;
  for (int add = 0; add < 25; ++add) steps.push_back({Metadata::NATURES[(experience + add) % 25], add});
  return steps;
}

}  // namespace box
