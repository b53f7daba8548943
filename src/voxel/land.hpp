// The landscape that is shown, and how one is built: from a map's cells and the colours of what lies on them to triangles and light. What
// is there stays until the next one is complete.
#pragma once

#include "base/fiber.hpp"
#include "host/image_data.hpp"
#include "voxel/capture.hpp"
#include "voxel/map_cells.hpp"
#include "voxel/scene.hpp"
#include "voxel/settings.hpp"

namespace voxel {

struct Bridge;

struct CellRect {  // both ends included
  int x0 = 0, y0 = 0, x1 = -1, y1 = -1;
  int cols() const { return x1 - x0 + 1; }
  int rows() const { return y1 - y0 + 1; }
  bool holds(const CellRect& o) const { return o.x0 >= x0 && o.y0 >= y0 && o.x1 <= x1 && o.y1 <= y1; }
  CellRect grown(int by) const { return {x0 - by, y0 - by, x1 + by, y1 + by}; }
  CellRect moved(int dx, int dy) const { return {x0 + dx, y0 + dy, x1 + dx, y1 + dy}; }
  CellRect with(const CellRect& o) const { return {std::min(x0, o.x0), std::min(y0, o.y0), std::max(x1, o.x1), std::max(y1, o.y1)}; }
};

struct Look {  // choices that a landscape depends on
  double heightScale = 1;
  bool relief = false, sun = false, roofs = false, falls = false;
  Settings::TreeStyle trees{};
  std::string sunKey;  // the sun moves on every half hour
  bool operator==(const Look&) const = default;
};
Look lookOf(Bridge& b, const gen3::MapDef* def);

struct WholeKey {  // what a map that was built as a whole must still be like
  Ref<gen3::MapDef> def;
  int revision = 0;
  Look look;
  bool operator==(const WholeKey&) const = default;
};

struct WholeMap;
struct Built {
  std::string map;
  Ref<gen3::MapDef> def;
  int revision = 0;
  MapCells::World world;
  Look look;
  std::string detail;  // of the preset: see `Settings::reliefKey`
  CellRect cells;
  std::shared_ptr<const WholeMap> whole;  // the map that was kept, of which this is the landscape
  WholeKey key() const { return {def, revision, look}; }
};

struct Land {
  std::shared_ptr<const HeightGrid> grid;
  std::optional<Built> built;
  int shiftX = 0, shiftY = 0;  // px from the corner of the map that it was built for to the current one's
  size_t corners = 0, triangles = 0;
  double buildMs = 0;
  int fromTiles = 0, fromScreen = 0;  // colours that its last build took from their pictures, and from the screen

  double floor(double x, double y) const;  // places of the current map
  bool inside(double x, double y) const;
};

// --- what colour lies where (ground_colours.cpp)

// The picture of the ground, a pixel for each voxel. The same place has the same colour wherever the camera stands.
class Probe {
 public:
  Probe() = default;
  Probe(Bridge& b, const Shot& shot);
  std::optional<Colour> at(double x, double y) const;
  std::optional<Colour> block(int x, int y) const;  // of a voxel, counted from the map's corner
  const Shot& shot() const { return shot_; }
  explicit operator bool() const { return picture_.width() > 0; }

 private:
  host::ImageData picture_;
  Shot shot_;
  int left_ = 0, top_ = 0;  // voxels
};

using TileArt = std::array<std::optional<Colour>, PER * PER>;  // a pixel for each voxel

struct ArtCheck {  // whether tiles look on the screen as in their own pictures
  enum class Verdict : uint8_t { None, Good, Swapped, Bad };
  int samples = 0, same = 0, swapped = 0;  // the last: once red and blue are exchanged
  int best() const { return std::max(same, swapped); }
  Verdict verdict() const {
    if (samples < 200) return Verdict::None;
    return best() < .8 * samples ? Verdict::Bad : swapped > same ? Verdict::Swapped : Verdict::Good;
  }
  bool passed() const { return verdict() == Verdict::Good || verdict() == Verdict::Swapped; }
};
// One that was not seen enough yet goes with those that were.
ArtCheck::Verdict artOf(const std::map<int, ArtCheck>& all, const ArtCheck& pair);

// --- builds (land.cpp)

struct Ahead {                 // asked for: a map as a whole
  std::optional<double> seen;  // how much of its tiles' art is known; none: that is taken from their pictures
  size_t around = 0;
  bool neighbour = false;
};
struct Site {
  MapCells map;
  Probe picture;
  CellRect cells;
  std::optional<Ahead> ahead;
};
using Tick = std::function<void()>;
bool build(Bridge& b, const std::shared_ptr<Site>& site, const Tick& tick = {});  // false: the picture is not that of this map
void showLand(Bridge& b, const std::shared_ptr<const HeightGrid>& grid, Built built);
bool isCave(const gen3::MapDef& def);

// --- in slices (jobs.cpp)

struct Job {
  std::shared_ptr<Site> site;
  std::unique_ptr<Fiber> body;
  double deadline = 0, work = 0, worst = 0;
  int slices = 0;
  std::string worstIn;  // what it was doing in its longest slice
  const std::string& map() const { return site->map.id; }
  bool neighbour() const { return site->ahead && site->ahead->neighbour; }
};
void start(Bridge& b, std::unique_ptr<Job>& slot, Site site);
void step(Bridge& b, std::unique_ptr<Job>& slot, double budget);
void buildNow(Bridge& b, Site site);
bool needsRebuild(Bridge& b, const MapCells& map, const CellRect& cells);

}  // namespace voxel
