// The landscape that is shown, and how one is built: from a map's cells and colours to triangles and baked light. The old landscape stays
// until the new one is complete.
#pragma once

#include "base/fiber.hpp"
#include "host/image_data.hpp"
#include "voxel/capture.hpp"
#include "voxel/map_cells.hpp"
#include "voxel/scene.hpp"
#include "voxel/settings.hpp"

namespace voxel {

struct Diorama;

struct CellRect {  // bounds included
  int x0 = 0, y0 = 0, x1 = -1, y1 = -1;
  int cols() const { return x1 - x0 + 1; }
  int rows() const { return y1 - y0 + 1; }
  bool holds(const CellRect& o) const { return o.x0 >= x0 && o.y0 >= y0 && o.x1 <= x1 && o.y1 <= y1; }
  CellRect grown(int by) const { return {x0 - by, y0 - by, x1 + by, y1 + by}; }
  CellRect moved(int dx, int dy) const { return {x0 + dx, y0 + dy, x1 + dx, y1 + dy}; }
  CellRect with(const CellRect& o) const { return {std::min(x0, o.x0), std::min(y0, o.y0), std::max(x1, o.x1), std::max(y1, o.y1)}; }
};

struct Look {  // settings that a landscape depends on
  double heightScale = 1;
  bool relief = false, sun = false, roofs = false, falls = false;
  Settings::TreeStyle trees{};
  std::string sunKey;  // changes every half hour with the sun
  bool operator==(const Look&) const = default;
};
Look lookOf(Diorama& b, const gen3::MapDef* def);

struct WholeKey {  // a whole map can be reused while these are unchanged
  Ref<gen3::MapDef> def;
  int revision = 0;
  Look look;
  bool operator==(const WholeKey&) const = default;
};

struct WholeMap;
struct BuildInfo {
  std::string map;
  Ref<gen3::MapDef> def;
  int revision = 0;
  MapCells::World world;
  Look look;
  std::string detail;  // of the preset: see `Settings::reliefKey`
  CellRect cells;
  std::shared_ptr<const WholeMap> whole;  // set if this landscape is a kept whole map
  WholeKey key() const { return {def, revision, look}; }
};

struct Land {
  std::shared_ptr<const HeightGrid> grid;
  std::optional<BuildInfo> built;
  int shiftX = 0, shiftY = 0;  // px from the current map's corner to that of the map it was built for
  size_t corners = 0, triangles = 0;
  double buildMs = 0;
  int fromTiles = 0, fromScreen = 0;  // colours of the last build, by source: the tiles' own art, and the screen

  double floor(double x, double y) const;  // in px of the current map
  bool inside(double x, double y) const;
};

// --- ground colours (ground_colours.cpp)

// The picture of the ground, reduced to one pixel per voxel. A place has the same colour wherever the camera stands.
class GroundPicture {
 public:
  GroundPicture() = default;
  GroundPicture(Diorama& b, const CapturedFrame& captured);
  std::optional<Colour> at(double x, double y) const;
  std::optional<Colour> block(int x, int y) const;  // of a voxel, counted from the map's corner
  const CapturedFrame& captured() const { return captured_; }
  explicit operator bool() const { return picture_.width() > 0; }

 private:
  host::ImageData picture_;
  CapturedFrame captured_;
  int left_ = 0, top_ = 0;  // voxels
};

using TileArt = std::array<std::optional<Colour>, PER * PER>;  // one pixel per voxel

struct ArtCheck {  // whether a pair of tilesets looks on the screen as in its own art
  enum class Verdict : uint8_t { None, Good, Swapped, Bad };
  int samples = 0, same = 0, swapped = 0;  // `swapped`: matches with red and blue exchanged
  int best() const { return std::max(same, swapped); }
  Verdict verdict() const {
    if (samples < 200) return Verdict::None;
    return best() < .8 * samples ? Verdict::Bad : swapped > same ? Verdict::Swapped : Verdict::Good;
  }
  bool passed() const { return verdict() == Verdict::Good || verdict() == Verdict::Swapped; }
};
// A pair without enough samples gets the verdict of the others.
ArtCheck::Verdict artOf(const std::map<int, ArtCheck>& all, const ArtCheck& pair);

// --- builds (land.cpp)

struct WholeMapBuild {         // for building a whole map
  std::optional<double> seen;  // how much of its tiles' look was known; none: their own art is used
  size_t around = 0;
  bool neighbour = false;
};
struct BuildRequest {
  MapCells map;
  GroundPicture picture;
  CellRect cells;
  std::optional<WholeMapBuild> wholeMap;
};
using Tick = std::function<void()>;
bool build(Diorama& b, const std::shared_ptr<BuildRequest>& request,
           const Tick& tick = {});  // false: the captured picture does not match the map
void showLand(Diorama& b, const std::shared_ptr<const HeightGrid>& grid, BuildInfo built);
bool isCave(const gen3::MapDef& def);

// --- building in slices (jobs.cpp)

struct Job {
  std::shared_ptr<BuildRequest> request;
  std::unique_ptr<Fiber> body;
  double deadline = 0, work = 0, longestSlice = 0;
  int slices = 0;
  std::string longestSlicePhase;  // the phase of its longest slice
  const std::string& map() const { return request->map.id; }
  bool neighbour() const { return request->wholeMap && request->wholeMap->neighbour; }
};
void start(Diorama& b, std::unique_ptr<Job>& slot, BuildRequest request);
void step(Diorama& b, std::unique_ptr<Job>& slot, double budget);
void buildNow(Diorama& b, BuildRequest request);
bool needsRebuild(Diorama& b, const MapCells& map, const CellRect& cells);

}  // namespace voxel
