// Decides what an impassable cell really is: many are lawn or sea, and must not stand up as blocks.
#include "voxel/build_context.hpp"

namespace voxel {

std::optional<CellKind> BuildContext::kindOf(int cx, int cy) {
  const CellInfo* cell = at(cx, cy);
  if (!cell) return {};
  if (cell->waterfall) return CellKind::Water;
  if (cell->kind != CellKind::Solid || cell->tree) return cell->kind;
  Known& answers = known(cx, cy);
  if (answers.kind) return answers.kind;
  auto* memo = cell->border ? nullptr : options.kindMemo;
  if (memo)
    if (const auto kept = memo->find(cellKey(cx, cy)); kept != memo->end()) return answers.kind = kept->second;
  answers.kind = judgeSolid(cx, cy, *cell);
  if (memo) memo->emplace(cellKey(cx, cy), *answers.kind);
  return answers.kind;
}

CellKind BuildContext::judgeSolid(int cx, int cy, const CellInfo& cell) {
  if (cell.border) return isBorderSea(cx, cy, cell) ? CellKind::Water : CellKind::Solid;
  // If the tile is nowhere walkable or water nearby, it is solid without a search: most walls, roofs and trunks.
  constexpr int SURE = 5;
  const bool sure = cx >= grid.x0 - SURE && cx < grid.x0 + grid.cols + SURE && cy >= grid.y0 - SURE && cy < grid.y0 + grid.rows + SURE;
  if (cell.mid < 0 || (sure && !liesNearby(cell.mid))) return CellKind::Solid;
  return sameTileNearby(cx, cy, cell.mid).value_or(CellKind::Solid);
}

// The border's art is visible only near the camera. Verdicts are kept, so that an island's shore does not change as the player walks.
bool BuildContext::isBorderSea(int cx, int cy, const CellInfo& cell) {
  const uint64_t tile = TileVerdicts::key(cell);
  if (const CellStats* seen = stats(cx, cy)) {
    const bool water = isWaterColour(seen->mean);
    if (cell.mid >= 0) verdicts.borderWater[tile] = water;
    if (water) return true;
  } else if (const auto kept = verdicts.borderWater.find(tile); cell.mid >= 0 && kept != verdicts.borderWater.end() && kept->second) {
    return true;
  }
  // A narrow strip of border between two maps counts as sea if the other map has sea beside it.
  for (int far = 1; far <= 3; ++far)
    for (auto [dx, dy] : {std::pair(far, 0), {-far, 0}, {0, far}, {0, -far}})
      if (const CellInfo* other = at(cx + dx, cy + dy); other && !other->border && other->kind == CellKind::Water && other->map != cell.map)
        return true;
  return false;
}

std::optional<CellKind> BuildContext::sameTileNearby(int cx, int cy, int mid) {
  for (int ring = 1; ring <= 3; ++ring)
    for (int dy = -ring; dy <= ring; ++dy)
      for (int dx = -ring; dx <= ring; dx += std::abs(dy) == ring ? 1 : 2 * ring) {
        const CellInfo* other = at(cx + dx, cy + dy);
        if (!other || other->border || other->mid != mid) continue;
        if (isWalkable(*other)) return CellKind::Ground;
        if (other->kind == CellKind::Water) return CellKind::Water;
      }
  return {};
}

bool BuildContext::liesNearby(int mid) {
  if (!midsNear_) {
    constexpr int MARGIN = 8;
    midsNear_.emplace();
    for (int cy = grid.y0 - MARGIN; cy < grid.y0 + grid.rows + MARGIN; ++cy) {
      tick();
      for (int cx = grid.x0 - MARGIN; cx < grid.x0 + grid.cols + MARGIN; ++cx)
        if (const CellInfo* cell = at(cx, cy); cell && !cell->border && (cell->kind == CellKind::Water || isWalkable(*cell)))
          midsNear_->insert(cell->mid);
    }
  }
  return midsNear_->contains(mid);
}

// A door counts as part of the facade around it.
bool BuildContext::isStructure(int cx, int cy) {
  return *once(known(cx, cy).structure, [&]() -> std::optional<bool> {
    tick();
    const CellInfo* cell = at(cx, cy);
    if (!cell) return false;
    if (cell->kind == CellKind::Solid) return kindOf(cx, cy) == CellKind::Solid;
    if (cell->kind != CellKind::Door) return false;
    const CellInfo* above = at(cx, cy - 1);
    return above && above->kind == CellKind::Solid;
  });
}

}  // namespace voxel
