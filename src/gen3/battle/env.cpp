/*
 * Turns the dataset's moves into rows indexed by number, and keeps a linked battle off this
 * machine's own random source. Loading replaces the rows but leaves the overrides alone. A lookup
 * asks the overrides first, so they hold until they are cleared.
 */
#include "gen3/battle/env.hpp"

namespace gen3 {

void MoveTable::load(const Kivvet& kivvet) {
  rows_.clear();
  for (const auto& [number, row] : *kivvet.tables.battleMoves) {
    const int move = number.whole();
    if (move <= 0 || move > 0xFFFF || !row.isTable() || !kivvet.moveName(move)) continue;
    if (size_t(move) >= rows_.size()) rows_.resize(size_t(move) + 1);
    auto small = [&row = row](const char* field, int otherwise = 0) {  // mods may write anything, and rules multiply
      constexpr int MOST = 9999;
      return std::clamp(row[field].whole(otherwise), -MOST, MOST);
    };
    // A row without flags counts as stopped by protection, unless the move targets its user.
    rows_[size_t(move)] = {.id = move,
                           .power = small("power"),
                           .type = row["type"].whole(),
                           .accuracy = small("accuracy", 100),
                           .pp = small("pp"),
                           .effect = row["effect"].whole(),
                           .secondaryChance = small("secondaryChance"),
                           .target = row["target"].whole(),
                           .priority = small("priority"),
                           .flags = row["flags"].whole(row["target"].whole() == MoveRow::USER ? 0 : MoveRow::PROTECT_AFFECTED),
                           .modEffect = std::string(row["_modEffectId"].text())};
  }
}

const MoveRow* MoveTable::find(int move) const {
  if (const auto own = overrides_.find(move); own != overrides_.end()) return &own->second;
  // Numbers that were skipped while loading leave gaps with `id` 0, which must read as "no such
  // move". The pointer goes into the vector, so it doesn't outlive the next load.
  return move > 0 && size_t(move) < rows_.size() && rows_[size_t(move)].id ? &rows_[size_t(move)] : nullptr;
}

const MoveRow& MoveTable::get(int move) const {
  if (const MoveRow* row = find(move)) return *row;
  throw std::out_of_range("no ROM move row for move " + std::to_string(move));
}

int LocalRandom::draw(int low, int high) {
  if (!armed) return own_.draw(low, high);
  // Noted before the throw, so the mark remains even if the exception is caught on the way.
  tripped = "state.rng";
  throw std::runtime_error("link battle rng fallback: " + tripped);
}

}  // namespace gen3
