/*
 * Decides whether a map can be built as a whole, starts such builds, and keeps and shows the
 * results. `whyNotWhole` gives the verdict, `startWhole` fills `wholes.job`, `keepWhole` stores a
 * finished map and makes room for it, and `showWhole` hands a stored one to the scene. Nearness to
 * the player and the time of last use decide which maps are kept.
 */
#include "voxel/whole_maps.hpp"

#include "voxel/diorama.hpp"

namespace voxel {

WholeKey wholeKeyOf(Diorama& b, const MapCells& map) { return {map.def, map.revision, lookOf(b, map.def.get())}; }

// Includes a margin as wide as the view can reach beyond the map.
CellRect wholeBounds(const MapCells& map, const CellRect& view, gen3::Cell player) {
  constexpr int SPARE = 3;
  // With the player at x = 10 and the view beginning at 3, the reach is 7 and the margin 10, so
  // the bounds begin at −10. The same distance applies wherever the player stands on the map.
  auto margin = [](int reach) { return std::max(4, reach + SPARE); };
  return {-margin(player.x - view.x0), -margin(player.y - view.y0), map.layout->trueWidth - 1 + margin(view.x1 - player.x),
          map.layout->trueHeight - 1 + margin(view.y1 - player.y)};
}

static CellRect allOf(const MapCells& map) { return {0, 0, map.layout->trueWidth - 1, map.layout->trueHeight - 1}; }

// In the first family a tile's own art is used for what is not visible, but only after it was found to match the screen.
static std::string distrustsArt(Diorama& b, const MapCells& map) {
  // A pair without an entry counts as not checked yet.
  const auto own = b.art.find(b.maps.names.number(map.layout->pair.empty() ? map.def->pair : map.layout->pair));
  switch (artOf(b.art, own == b.art.end() ? ArtCheck() : own->second)) {
    case ArtCheck::Verdict::Bad:
      return "its tileset art does not match the screen";
    case ArtCheck::Verdict::None:
      return "tileset art not checked yet";
    default:
      return {};
  }
}

std::string whyNotWhole(Diorama& b, const MapCells& map, const CellRect& view, gen3::Cell player) {
  constexpr int MOST = 16000;  // cells
  constexpr double ENOUGH = .6;
  if (!b.settings.wholeMaps) return " ";
  if (map.layout->trueWidth <= 0 || map.layout->trueHeight <= 0) return "size";
  const CellRect bounds = wholeBounds(map, view, player);
  // The margins count too: 100 by 100 cells with margins of 10 make 14400 and pass, 140 by 100
  // make 19200 and do not.
  if (int64_t(bounds.cols()) * bounds.rows() > MOST) return "too big";
  if (!b.outdoors(map.def.get())) return {};
  if (map.kestmar) return distrustsArt(b, map);
  // Measured without the margin. `wholes.seen` is set only on this path; the earlier returns leave
  // its old value.
  const double seen = b.memories.seen(map, allOf(map));
  b.wholes.seen = seen;
  // Rounded down, so that 59.9 % is not reported as the 60 % it misses.
  return seen < ENOUGH ? *format("seen %d%% of its tiles, needs 60%%", std::floor(seen * 100)) : "";
}

static size_t mostKept(const Diorama& b) { return b.preset().minimal ? 3 : 5; }

// The order matters: `keepWhole` compares these values and drops the greatest first.
enum class Nearness { Here, Around, Far };
static Nearness nearnessOf(const Diorama& b, const WholeMap& map) {
  // The map whose land is on show counts as here even after the player has crossed into another.
  if (map.built.map == b.game.map.current || (b.land.built && b.land.built->whole.get() == &map)) return Nearness::Here;
  const auto& around = *b.game.map.world;
  return std::ranges::find(around, map.built.map, &gen3::MapState::Placed::id) != around.end() ? Nearness::Around : Nearness::Far;
}

void keepWhole(Diorama& b, std::shared_ptr<WholeMap> whole) {
  WholeMaps& wholes = b.wholes;
  whole->used = b.now();
  wholes.finished = true;
  wholes.kept[whole->built.map] = std::move(whole);
  // Within the same nearness the longest unused goes first: last use at 10 and 50 gives −10 and
  // −50, and −10 is the greater. The map just stored can go as well if it is far away and the
  // others are nearer.
  auto rank = [&](const auto& entry) { return std::pair(nearnessOf(b, *entry.second), -entry.second->used); };  // lowest ranks stay
  while (wholes.kept.size() > mostKept(b)) wholes.kept.erase(std::ranges::max_element(wholes.kept, {}, rank));
}

// A map that is already kept would only be replaced, and a far one may be dropped.
bool hasRoomFor(const Diorama& b, std::string_view map) {
  const auto& kept = b.wholes.kept;
  return kept.size() < mostKept(b) || kept.contains(map) ||
         std::ranges::any_of(kept, [&](const auto& entry) { return nearnessOf(b, *entry.second) == Nearness::Far; });
}

void showWhole(Diorama& b, const std::shared_ptr<WholeMap>& whole, const MapCells& map) {
  b.scene.setPieces(whole->pieces);
  b.scene.setLight(whole->light, whole->place);
  // A copy, because the stored record dates from the build: surroundings, detail and the link to
  // the whole map are set for the present.
  BuildInfo built = whole->built;
  built.world = map.world();
  built.detail = b.settings.reliefKey(b.preset());
  built.whole = whole;
  whole->used = b.now();
  b.land.corners = whole->corners;
  b.land.triangles = whole->triangles;
  b.job = nullptr;
  showLand(b, whole->grid, std::move(built));
}

void startWhole(Diorama& b, const MapCells& map, const GroundPicture& picture, const CellRect& cells, bool neighbour) {
  // Only these maps depend on what has been seen; for the rest `seen` stays empty.
  const bool learned = !map.kestmar && b.outdoors(map.def.get());
  start(b, b.wholes.job,
        {map, picture, cells,
         WholeMapBuild{.seen = learned ? std::optional(b.memories.seen(map, cells)) : std::nullopt,
                       .around = map.world() ? map.world()->size() : 0,
                       .neighbour = neighbour}});
}

}  // namespace voxel
