/*
 * Lets a host's move table replace the edition's own values. `build` writes the table as lists of
 * numbers, `digests` announces it in short form, `decode` checks a received block against both,
 * and `apply` lays the accepted rows over the move table.
 */
#include "link/host_rules.hpp"

#include "gen3/battle/battle_hash.hpp"

namespace links {

using gen3::MoveRow;

namespace {

struct Column {
  int MoveRow::*field;
  int low, high;
};
// The order here is the order of the numbers in a sent row and in the digest text, so both sides
// must have the same one.
constexpr Column COLUMNS[] = {{&MoveRow::power, 0, 255},  {&MoveRow::type, 0, 17},     {&MoveRow::accuracy, 0, 100},
                              {&MoveRow::pp, 1, 64},      {&MoveRow::effect, 0, 255},  {&MoveRow::secondaryChance, 0, 100},
                              {&MoveRow::target, 0, 255}, {&MoveRow::priority, -6, 6}, {&MoveRow::flags, 0, 255}};
constexpr int AT_ONCE = 16, FIRST_FREE_MOVE = 400;

Ref<Table> listOf(const MoveRow& row) {
  auto made = list();
  for (const Column& column : COLUMNS) made->append(row.*column.field);
  return made;
}

// One digest for each sixteen moves, over a text that every machine writes alike.
Ref<Table> digestsOf(const std::vector<MoveRow>& moves) {
  auto made = list();
  std::string text;
  for (size_t i = 0; i < moves.size(); ++i) {
    for (const Column& column : COLUMNS) text += std::to_string(moves[i].*column.field) + ',';
    // A digest closes after sixteen moves or at the end: 40 moves give three, the last over 8.
    if ((i + 1) % AT_ONCE && i + 1 < moves.size()) continue;
    made->append(gen3::fnv(std::exchange(text, {})));
  }
  return made;
}

std::vector<MoveRow> rowsOf(const gen3::Kivvet& kivvet) {
  gen3::MoveTable own;  // the edition's own table, without a host's changes
  own.load(kivvet);
  std::vector<MoveRow> rows;
  for (int move = 1; move < FIRST_FREE_MOVE; ++move)
    if (const MoveRow* row = own.find(move)) {
      while (int(rows.size()) < move - 1) rows.push_back({.pp = 1});
      rows.push_back(*row);
    }
  return rows;
}

}  // namespace

Ref<Table> HostRules::digests() { return digestsOf(rowsOf(kivvet_)); }

Ref<Table> HostRules::build(std::string_view version) {
  auto moves = list();
  for (const MoveRow& row : rowsOf(kivvet_)) moves->append(listOf(row));
  return table({{"version", version}, {"moves", moves}});
}

Result<HostRules::Rules> HostRules::decode(const Value& block, const Value& announced) {
  Rules rules{.version = std::string(block["version"].text())};
  if (gen3::Profile::find(rules.version) == nullptr) return fail("version");
  const Table* moves = block["moves"].table();
  // Comparing length with size refuses a table that has other keys beside its list.
  if (!moves || moves->length() != rowsOf(kivvet_).size() || moves->length() != moves->size()) return fail("count");
  for (int move = 1; move <= int(moves->length()); ++move) {
    const Value sent = moves->get(move);
    MoveRow& row = rules.moves.emplace_back(MoveRow{.id = move});
    for (size_t i = 0; i < std::size(COLUMNS); ++i) {
      const auto& [field, low, high] = COLUMNS[i];
      const Value number = sent[double(i + 1)];
      // Fractions fail too: 2.5 doesn't equal its whole value.
      if (!number.isNumber() || !(number == number.whole(low - 1)) || number.whole() < low || number.whole() > high) return fail("row");
      row.*field = number.whole();
    }
  }
  if (announced.isTable() && announced.table()->length()) {
    const Ref<Table> digests = digestsOf(rules.moves);
    // Runs to the longer list, so a missing or surplus digest counts as a difference. An empty
    // announcement is not checked.
    for (int i = 1; i <= int(std::max(digests->length(), announced.table()->length())); ++i)
      if (!(digests->get(i) == announced[i])) return fail("announced");
  }
  return rules;
}

void HostRules::apply(const Rules& rules) {
  clear();
  for (const MoveRow& row : rules.moves)
    if (kivvet_.moveName(row.id)) moves_.setOverride(row.id, row);
}

}  // namespace links
