/*
 * Answers questions about types from the dataset's `type_chart`, with a built-in table as the
 * fallback for names and categories. Effectiveness comes from the matchup rows alone, one lookup
 * for each of the defender's types, multiplied together. Registration hands out the built-in types
 * first and the matchup rows after them. Nothing is cached, so a changed dataset shows at the next
 * call.
 */
#include "gen1/battle/type_chart.hpp"

namespace gen1 {

namespace {
struct Type {
  std::string_view id, name, category;
};
constexpr Type TYPES[] = {
    {"NORMAL", "NORMAL", "physical"},
    {"FIGHTING", "FIGHTING", "physical"},
    {"FLYING", "FLYING", "physical"},
    {"POISON", "POISON", "physical"},
    {"GROUND", "GROUND", "physical"},
    {"ROCK", "ROCK", "physical"},
    {"BUG", "BUG", "physical"},
    {"GHOST", "GHOST", "physical"},
    {"FIRE", "FIRE", "special"},
    {"WATER", "WATER", "special"},
    {"GRASS", "GRASS", "special"},
    {"ELECTRIC", "ELECTRIC", "special"},
    {"PSYCHIC_TYPE", "PSYCHIC", "special"},
    {"ICE", "ICE", "special"},
    {"DRAGON", "DRAGON", "special"},
};

// Null for an id outside the table. The pointer goes into a static array and stays valid.
const Type* builtIn(std::string_view id) {
  for (const Type& type : TYPES)
    if (type.id == id) return &type;
  return nullptr;
}

// A later row replaces earlier ones of the same pair.
std::optional<int> pair(const Table& matchups, std::string_view attacker, const Value& defender) {
  // Searching from the end finds the latest row first. No row at all gives an empty result, which
  // leaves the caller's product as it is.
  for (size_t i = matchups.length(); i >= 1; --i) {
    const Value& row = matchups.get(double(i));
    if (row["attacker"] == attacker && row["defender"] == defender) return row["multiplier"].whole(10);
  }
  return {};
}
}  // namespace

int TypeChart::effectiveness(const Value& data, std::string_view moveType, const Value& defenderTypes) {
  int result = 10;
  Value matchups = data["type_chart"]["matchups"];
  // Each step divides by 10 to stay in tenths: 20 and 20 give 40. Division cuts off, so 5 and 5
  // give 2, not 2.5.
  for (size_t i = 1; matchups.isTable() && defenderTypes.isTable() && i <= defenderTypes.table()->length(); ++i)
    if (auto multiplier = pair(*matchups.table(), moveType, defenderTypes.table()->get(double(i)))) result = result * *multiplier / 10;
  return result;
}

std::string TypeChart::category(const Value& data, std::string_view type) {
  Value record = data["type_chart"]["types"][type];
  // A record in the dataset decides alone; the built-in category counts only when there is none.
  if (record.isTable()) return std::string(record["category"].text());
  const Type* known = builtIn(type);
  return known ? std::string(known->category) : "";
}

std::string TypeChart::displayName(const Value& data, std::string_view type) {
  if (Value name = data["type_chart"]["types"][type]["name"]; name.isText()) return std::string(name.text());
  if (const Type* known = builtIn(type)) return std::string(known->name);
  return type == "CURSE_TYPE" ? "???" : std::string(type);
}

void TypeChart::registerInto(const Value& data, const std::function<void(std::string_view, const Value&)>& add) {
  for (const Type& type : TYPES) add(type.id, table({{"name", type.name}, {"category", type.category}}));
  Value matchups = data["type_chart"]["matchups"];
  for (size_t i = 1; matchups.isTable() && i <= matchups.table()->length(); ++i) {
    const Value& row = matchups.table()->get(double(i));
    // The id joins both types, as in `WATER>FIRE`. Rows of the same pair are passed on in their
    // order, so a receiver that overwrites keeps the last, as `pair` does.
    add(std::string(row["attacker"].text()) + ">" + std::string(row["defender"].text()), table({{"multiplier", row["multiplier"]}}));
  }
}

}  // namespace gen1
