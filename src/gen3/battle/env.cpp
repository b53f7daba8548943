#include "gen3/battle/env.hpp"

namespace gen3 {

void MoveTable::load(const Kivvet& kivvet) {
  rows_.clear();
  for (const auto& [number, row] : *kivvet.tables.battleMoves) {
    const int move = number.whole();
    if (move <= 0 || move > 0xFFFF || !row.isTable() || !kivvet.moveName(move)) continue;
    if (size_t(move) >= rows_.size()) rows_.resize(size_t(move) + 1);
    rows_[size_t(move)] = {.id = move,
                           .power = row["power"].whole(),
                           .type = row["type"].whole(),
                           .accuracy = row["accuracy"].whole(100),
                           .pp = row["pp"].whole(),
                           .effect = row["effect"].whole(),
                           .secondaryChance = row["secondaryChance"].whole(),
                           .target = row["target"].whole(),
                           .priority = row["priority"].whole(),
                           .flags = row["flags"].whole(row["target"].whole() == MoveRow::USER ? 0 : MoveRow::PROTECT_AFFECTED),
                           .modEffect = std::string(row["_modEffectId"].text())};
  }
}

const MoveRow* MoveTable::find(int move) const {
  if (const auto own = laid_.find(move); own != laid_.end()) return &own->second;
  return move > 0 && size_t(move) < rows_.size() && rows_[size_t(move)].id ? &rows_[size_t(move)] : nullptr;
}

const MoveRow& MoveTable::get(int move) const {
  if (const MoveRow* row = find(move)) return *row;
  throw std::out_of_range("no ROM move row for move " + std::to_string(move));
}

int LocalRandom::draw(int low, int high) {
  if (!armed) return own_.draw(low, high);
  tripped = "state.rng";
  throw std::runtime_error("link battle rng fallback: " + tripped);
}

}  // namespace gen3
