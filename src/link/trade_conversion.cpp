/*
 * Rebuilds a packed creature as a full record, converts it to the wanted generation and describes
 * what changes. The one cartridge's data serves as source and as destination. Names that it lacks
 * must be added to both views before the conversion, which would otherwise find no match for moves
 * or items of the other generation.
 */
#include "link/trade_conversion.hpp"

#include "box/conversion.hpp"
#include "box/conversion_notes.hpp"
#include "link/link.hpp"
#include "link/packers.hpp"

namespace links {
namespace {

using box::Catalog, box::CatalogData;

// Adds a name, made from the id, for what this cartridge lacks: conversions match moves and items by name.
void name(Ref<Table>& rows, const Value& id) {
  // Ids that have a row keep it. The table is copied rather than extended, because others may
  // share it: they keep the old rows, and only this `rows` refers to the new ones.
  if (!id.isText() || !rows->get(id).isNone()) return;
  std::string words = plainName(id.text(), 16);
  std::ranges::replace(words, '_', ' ');
  auto more = table();
  for (const auto& [key, row] : *rows) more->set(key, row);
  more->set(id, words);
  rows = more;
}

Ref<Table> recordOf(const Value& packed, const CatalogData& from) {
  // The species is looked up by its national number, since its id may differ between the games.
  const Value species = from.speciesOf(packed["dex"].whole());
  auto dez = table({{"species", species}, {"level", packed["level"]}});
  for (const char* field : {"nickname", "ot", "otId", "status", "sleepTurns", "statusTurns", "item", "isEgg", "kivrus", "catchRate"})
    dez->set(field, packed[field]);
  // Packed numbers have no names, only positions, so the order of `parts` matters: `dvs` of 9, 8,
  // 7, 6 become attack 9, defense 8, speed 7 and special 6.
  const auto fill = [&](const char* field, std::initializer_list<const char*> parts) {
    auto numbers = table();
    int place = 0;
    for (const char* part : parts) numbers->set(part, packed[field][++place]);
    dez->set(field, numbers);
  };
  fill("dvs", {"attack", "defense", "speed", "special"});
  fill("statExp", {"hp", "attack", "defense", "speed", "special"});
  auto moves = list();
  for (int place = 1; packed["moves"][place].isTable() && place <= 5; ++place) {
    const Value move = packed["moves"][place];
    moves->append(table({{"id", move[1]}, {"pp", move[2]}, {"ppUps", move[3]}}));
  }
  dez->set("moves", moves);
  // Experience is kept only if it fits the level: the species may grow at another rate on this cartridge.
  const int level = packed["level"].whole();
  // The range runs from this level's first point to the last one before the next level. If a level
  // costs its cube, level 20 takes 8000 to 9260. Outside it `exp` is left out.
  if (within(packed["level"], 1, 99) &&
      within(packed["exp"], Catalog::experienceAt(from, species, level), Catalog::experienceAt(from, species, level + 1) - 1))
    dez->set("exp", packed["exp"]);
  return dez;
}

std::string changesText(const box::ConversionNotes& notes) {
  using Tone = box::ConversionNotes::Tone;
  std::string pages;
  // Facts of other tones are skipped; a form feed parts the pages, and none stands before the
  // first.
  for (const auto& fact : notes.facts)
    if (fact.tone == Tone::New || fact.tone == Tone::Lost)
      pages += (pages.empty() ? "" : "\f") + (fact.tone == Tone::Lost ? "Lost" : fact.label) + ":\n" + fact.value;
  return pages;
}

// The box speaks of a destination; two players who trade have none.
std::string refusalText(std::string text) {
  constexpr std::string_view BOX = "The destination cannot represent ";
  // A refusal about a name keeps its wording, as the new beginning would not fit it.
  if (text.starts_with(BOX) && text.find("name") == text.npos) text.replace(0, BOX.size(), "Only one of your games has ");
  return text;
}

}  // namespace

Result<TradeConversion> TradeConversion::of(const Value& packed, const CatalogData& own, int generation) {
  // `generation` is the destination, and 3 minus it is the other one: 2 for 1, 1 for 2.
  CatalogData from = own.as(3 - generation), to = own.as(generation);
  for (int place = 1; packed["moves"][place].isTable() && place <= 4; ++place) name(from.moves, packed["moves"][place][1]);
  name(from.items, packed["item"]);
  // A catch rate can stand for a held item, which a generation 1 cartridge does not list by name.
  if (const Table* held = own.catchRateItems.table(); held && own.generation == 1)
    for (const auto& [rate, item] : *held) name(to.items, item);
  const Value entry = table({{"dez", recordOf(packed, from)}});
  const auto made = box::Conversion::convert(entry, from, to);
  if (!made) return fail(refusalText(made.error().message));
  if (const Value level = (*made)->get("caughtLevel"); level.whole() > 63) (*made)->set("caughtLevel", 63);  // the format's maximum
  return TradeConversion{*made, changesText(box::ConversionNotes::of(entry, *made, from, to, false))};
}

}  // namespace links
