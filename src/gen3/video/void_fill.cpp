/*
 * Looks up a small field of metatiles in the catalog by mode and by the primary entry of the pair,
 * and gives back either a complete field or an empty one.
 */
#include "gen3/video/void_fill.hpp"

#include "gen3/video/tileset_native.hpp"

namespace gen3 {

VoidPattern VoidPattern::of(const Game& game, std::string_view mode, std::string_view pair) {
  const Value patterns = game.catalog["voidFill"], primary = patterns["primary"][pair];
  const Value row = primary.isText() ? patterns[mode][primary.text()] : Value();
  if (!row["mids"].isTable()) return {};
  VoidPattern made{.w = row["width"].whole(), .h = row["height"].whole()};
  for (const auto& [n, mid] : *row["mids"].table()) {
    // One metatile that the pair lacks voids the whole field. Asking may load the pair.
    if (!game.tilesets || !game.tilesets->hasMid(pair, mid.whole())) return {};
    made.mids.push_back(mid.whole());
  }
  // A field of 3 by 2 needs exactly 6 metatiles, since at() divides by w and h and indexes without
  // a check. The signs are tested before the casts, which would turn a negative number into a huge
  // one.
  const bool whole = made.w > 0 && made.h > 0 && made.mids.size() == size_t(made.w) * size_t(made.h);
  return whole ? made : VoidPattern();
}

}  // namespace gen3
