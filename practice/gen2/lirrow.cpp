#include "practice/gen2/lirrow.hpp"

#include <utility>
#include <vector>

namespace practice::gen2 {
namespace {

using base::Value;

constexpr std::pair<std::string_view, std::string_view> NEIGHBOURS[] = {
    {"DEZ_009", "DEZ_022"}, {"DEZ_055", "DEZ_072"}, {"DEZ_017", "DEZ_074"}, {"DEZ_012", "DEZ_067"}, {"DEZ_062", "DEZ_063"}};

std::string_view insteadOf(std::string_view species) {
  for (auto [one, other] : NEIGHBOURS)
    if (species == one || species == other) return species == one ? other : one;
  return species;
}

// Replaces species in the tables of wild creatures by those that this edition has instead.
void exchange(const Value& living) {
  std::vector<std::pair<Value, Value>> changes;
  for (const auto& [key, entry] : *living.table()) {
    if (entry.isTable()) exchange(entry);
    if (entry.isText() && insteadOf(entry.text()) != entry.text()) changes.emplace_back(key, insteadOf(entry.text()));
  }
  for (const auto& [key, species] : changes) living.table()->set(key, species);
}

// Swaps red and green in the colours of the roofs.
void repaint(const Value& hours) {
  constexpr int ROOFS = 7;
  for (const auto& [hour, slots] : *hours.table())
    for (const auto& [n, colour] : *slots[ROOFS].table()) {
      const Value red = colour[1];
      colour.table()->set(1, colour[2]);
      colour.table()->set(2, red);
    }
}

}  // namespace

void adaptLirrow(std::string_view file, const Value& table) {
  if (file == "encounters") exchange(table);
  if (file == "palettes") repaint(table["bg"]["TOWN"]);
}

}  // namespace practice::gen2
