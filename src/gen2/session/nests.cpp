#include "gen2/session/nests.hpp"

#include <algorithm>

namespace gen2 {

// By the number in the record, so that a place which a mod has registered is found as well.
Value Nests::landmarkId(const Value& data, const Value& index) {
  const Table* places = data["gen2Landmarks"]["landmarks"].table();
  if (!places || !index.isNumber()) return {};
  for (const auto& [id, row] : *places)
    if (row["index"] == index) return id;
  return {};
}

static bool lives(const Value& slots, std::string_view species) {
  const Table* rows = slots.table();
  if (!rows) return false;
  for (const auto& [key, row] : *rows)
    if (row["species"] == species || (row.isTable() && !row["species"].isText() && lives(row, species))) return true;  // or rows by hour
  return false;
}

std::vector<std::string> Nests::of(const Value& data, std::string_view species) {
  std::vector<std::string> places;
  for (const char* ground : {"grass", "water"}) {
    const Table* maps = data["gen2Encounters"][ground].table();
    if (!maps) continue;
    for (const auto& [map, row] : *maps) {
      if (!lives(row["slots"], species)) continue;
      std::string place(landmarkId(data, data["gen2Maps"][map.text()]["landmark"]).text());
      if (!place.empty() && std::find(places.begin(), places.end(), place) == places.end()) places.push_back(place);
    }
  }
  return places;
}

}  // namespace gen2
