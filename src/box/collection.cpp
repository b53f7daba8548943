/*
 * Summarises a warehouse state and counts the species a save has caught. dashboard() walks the
 * boxes once, filling the totals as it goes, then derives the missing species from the held ones.
 * The static helpers supply what depends on the generation: the letter form of a stored record and
 * the caught count of a save.
 */
#include "box/collection.hpp"

#include "box/store.hpp"
#include "creatures/letter_form.hpp"
#include "gen3/creatures/dex.hpp"
#include "gen3/creatures/kivvet.hpp"

namespace box {

using creatures::LetterForm;

// Generation 3 takes the letter from the personality. Generation 2 needs a usable letter or DVs,
// and dezLetter() counts from 1. Other generations give none.
static std::optional<int> collectedLetter(const Value& entry) {  // from 0
  const Value dez = entry["dez"];
  if (entry["generation"] == 3)
    return dez["personality"].isNumber() ? std::optional(gen3::Kivvet::letterForm(Catalog::personalityOf(dez))) : std::nullopt;
  const bool known = entry["generation"] == 2 && (LetterForm::index(dez["formLetter"]) || dez["dvs"].isTable());
  return known ? std::optional(LetterForm::dezLetter(dez) - 1) : std::nullopt;
}

static int caughtIn(const Value& save, const CatalogData* data) {
  const bool third = data && data->generation == 3;
  std::set<std::string> species;
  for (const char* set : {"caught", "owned"}) {
    const Value known = save[third ? "dex" : "kivdex"][set];
    if (!known.isTable()) continue;
    for (const auto& [key, has] : *known.table()) {
      // A key without a national number counts under its own text. The set drops a species that is
      // in both lists or again in the cartridge import.
      const int national = data ? data->nationalOf(third ? Value(gen3::Dex::numberOf(key).value_or(0)) : key) : 0;
      if (has.truthy()) species.insert(national ? std::to_string(national) : toText(key));
    }
  }
  if (const Table* cartridge = save["modData"]["cartImport"]["dexOwned"].table())
    for (const auto& [place, national] : *cartridge) species.insert(toText(national));
  return int(species.size());
}

Collection Collection::dashboard(const Table& state, const Value& save, const CatalogData* data) {
  Collection found{.caught = caughtIn(save, data)};
  for (int box = 1; box <= Store::BOXES; ++box)
    for (const auto& [slot, entry] : *state.get("boxes")[box]["mons"].table()) {
      const Value display = entry["display"];
      ++found.total;
      ++found.byGame[std::string(entry["version"].text())];
      // An egg counts in the total and for its game, but not as held, so its species can still be
      // listed as missing.
      if (display["egg"].is(true)) {
        ++found.eggs;
        continue;
      }
      if (display["national"].isNumber()) ++found.held[display["national"].whole()];
      found.shiny += display["shiny"].truthy();
      if (const auto letter = display["national"] == LETTERS ? collectedLetter(entry) : std::nullopt) found.forms.insert(*letter);
    }
  for (int national = 1; national <= SPECIES; ++national)
    if (!found.held.contains(national)) found.missing.push_back(national);
  return found;
}

}  // namespace box
