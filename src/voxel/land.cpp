/*
 * Turns a build request into a landscape: the captured picture gives ground colours, these and the
 * map's cells give a height grid, and the grid gives triangles and, with sun shadows on, baked
 * light. Then the path splits: a view goes to the scene and into b.land, while a whole map is cut
 * into pieces and handed over to be kept. The tick is passed through the stages and may pause a
 * sliced build for some frames, so the state of b can change between two steps. b.phase names the
 * current stage for the job's timing.
 */
#include "voxel/land.hpp"

#include "voxel/build_context.hpp"
#include "voxel/diorama.hpp"
#include "voxel/ground_colours.hpp"
#include "voxel/lighting.hpp"
#include "voxel/mesher.hpp"

namespace voxel {

// The grid keeps the coordinates of the map it was built for, so the shift is taken off first:
// with shiftX at 320, x = 100 is looked up at -220. Without a grid the floor is at 0.
double Land::floor(double x, double y) const { return grid ? floorAt(*grid, x - shiftX, y - shiftY) : 0; }
bool Land::inside(double x, double y) const { return grid && insideAt(*grid, x - shiftX, y - shiftY); }

// The sun key stays empty while shadows are off, so that the moving sun does not make two looks
// differ and force a rebuild.
Look lookOf(Diorama& b, const gen3::MapDef* def) {
  const Settings& s = b.settings;
  return {s.heightScale, s.relief, s.sunShadows, s.roofs, s.falls, s.treeStyle, s.sunShadows ? sunKeyOf(b, def) : ""};
}

bool isCave(const gen3::MapDef& def) {
  constexpr int UNDERGROUND = 4;
  return def.mapType == UNDERGROUND || def.cave.value_or(0) > 0;
}

constexpr int UNDERWATER = 5;

static BuildOptions optionsOf(Diorama& b, const MapCells& map, const Tick& tick) {
  const Settings& chosen = b.settings;
  const Preset& preset = b.preset();
  const gen3::MapDef& def = *map.def;
  const bool outdoors = b.outdoors(&def), dry = def.mapType != UNDERWATER;  // underwater maps have no houses
  return {.heightScale = chosen.heightScale,
          .tick = tick,
          .lumps = chosen.relief,
          .cave = isCave(def),
          .indoor = !outdoors,
          .rock = outdoors || isCave(def),
          .roofs = chosen.roofs && outdoors && dry,
          .ridgeEastWest = !map.kestmar,
          .treesFromArt = chosen.treeStyle != Settings::TreeStyle::Classic,
          .falls = chosen.falls,
          .reliefBlock = preset.block,
          .reliefStep = preset.step,
          .round = chosen.round(preset),
          .crownShade = chosen.treeStyle == Settings::TreeStyle::RoundedPlus};
}

struct Baked {
  Ref<host::Image> image;
  WorldRect place;
};

// With sun shadows off the image stays empty, and callers pass it on like that. Indoors the sun of
// the hour is replaced by a fixed one.
static Baked bake(Diorama& b, HeightGrid& grid, const MapCells& map, const Tick& tick) {
  if (!b.settings.sunShadows) return {};
  const bool outdoors = b.outdoors(map.def.get());
  LightOptions options{.sun = sunOf(sunKeyOf(b, map.def.get())), .room = !outdoors && grid.room, .tick = tick};
  if (!outdoors) options.sun = Sun{.1, .38};  // a room's light comes from high above its back wall
  b.phase = "light";
  bakeLight(grid, options);
  Baked light{b.g.newImage(lightImage(grid, tick)),
              {double(grid.px), double(grid.py), double(grid.px + grid.cols * CELL), double(grid.py + grid.rows * CELL)}};
  if (light.image) light.image->setFilter(host::Filter::Linear);
  return light;
}

// The air is settled while b.land still holds the old landscape. The shift returns to zero, as the
// new grid belongs to the map just built.
void showLand(Diorama& b, const std::shared_ptr<const HeightGrid>& grid, BuildInfo built) {
  settleAir(b, *grid, built.map);
  b.land.grid = grid;
  b.land.shiftX = b.land.shiftY = 0;
  b.land.built = std::move(built);
}

// In square pieces, of which only the visible ones are drawn.
static void buildWhole(Diorama& b, const BuildRequest& request, const std::shared_ptr<HeightGrid>& grid, BuildInfo built,
                       const Tick& tick) {
  // In voxels, so a piece is 24 cells wide. A grid of 240 voxels gets pieces from 0, 96 and 192,
  // the last cut to 48.
  constexpr int PIECE = 24 * PER;
  auto whole = std::make_shared<WholeMap>();
  for (int y = 0; y < grid->vrows; y += PIECE)
    for (int x = 0; x < grid->vcols; x += PIECE) {
      const Region part{x, y, std::min(x + PIECE, grid->vcols), std::min(y + PIECE, grid->vrows)};
      const Shape shape = meshOf(*grid, tick, part);
      // The size is that of a full piece even where the last one is cut, so its bounds may reach
      // past the map but never fall short of the shape.
      const double west = grid->px + x * VOXEL, north = grid->py + y * VOXEL, size = PIECE * VOXEL;
      // Roofs and waterfalls reach over a piece's edge, and tall objects lean north.
      whole->pieces.push_back(b.scene.makePiece(shape, {west - 64, north - 96, west + size + 64, north + size + 32}, tick));
      whole->corners += shape.corners.size();
      whole->triangles += shape.triangles.size() / 3;
    }
  const Baked light = bake(b, *grid, request.map, tick);
  tick();
  // These layers are emptied only now, after the mesh and the light have been made from them. The
  // grid itself is kept with the whole map, so whatever reads it later must do without them.
  for (auto* numbers : {&grid->K, &grid->C, &grid->L, &grid->U, &grid->CAP, &grid->shore}) *numbers = {};
  for (auto* flags : {&grid->R, &grid->F, &grid->B, &grid->V}) *flags = {};
  whole->grid = grid;
  whole->light = light.image;
  whole->place = light.place;
  whole->built = std::move(built);
  whole->seen = request.wholeMap->seen;
  whole->around = request.wholeMap->around;
  keepWhole(b, std::move(whole));
}

// Mesh and light are finished before the scene is touched, and b.land changes only once the scene
// has taken the terrain; if it refuses, the result is false and b.land stays as it was.
static bool buildView(Diorama& b, const MapCells& map, const std::shared_ptr<HeightGrid>& grid, BuildInfo built, const Tick& tick) {
  const Shape shape = meshOf(*grid, tick);
  const Baked light = bake(b, *grid, map, tick);
  tick();
  // The ticks above may have paused the build for several frames, so this is checked after the
  // last of them. The result is true because the build is over, though nothing is shown.
  if (b.game.map.current != map.id) return true;  // the player has left this map
  if (!b.scene.setTerrain(shape, tick)) return false;
  b.scene.setLight(light.image, light.place);
  b.land.corners = shape.corners.size();
  b.land.triangles = shape.triangles.size() / 3;
  showLand(b, grid, std::move(built));
  return true;
}

// Just after crossing into another map the picture may be shifted for a moment. If it keeps differing, the cause is drifting fog, and it is
// accepted.
static bool isBrieflyMisaligned(Diorama& b) {
  constexpr double MOMENT = .4, FORGOTTEN = 1;  // seconds
  Framing& f = b.framing;
  const double now = b.now();
  // For example, a first mismatch at 10.0 s starts the doubt and is refused, as is one at 10.2; at
  // 10.5 the doubt has lasted longer than a moment and the picture is accepted. Doubt starts
  // afresh once the last refusal is over a second old.
  if (now - f.misalignedAt > FORGOTTEN) f.doubtedSince = now;
  if (now - f.doubtedSince > MOMENT) return false;
  f.misalignedAt = now;
  return true;
}

bool build(Diorama& b, const std::shared_ptr<BuildRequest>& request, const Tick& given) {
  // An empty function cannot be called, so a build without a tick gets one that does nothing.
  // Whether one was given still matters below, as colours are learnt only then.
  const Tick tick = given ? given : [] {};
  const MapCells& map = request->map;
  b.phase = "art";
  GroundColours colours(b, map, request->picture);
  if (!colours.aligned() && isBrieflyMisaligned(b)) {
    if (request->wholeMap) b.wholes.tried.reset();  // so that it is requested again
    return false;
  }
  if (given) colours.learn(tick);

  b.phase = "hf";
  CellSource source = map.source();
  source.colour = [&](double x, double y) { return colours.at(x, y); };
  // Held here until the build ends, as the options take only a plain pointer to it.
  const auto kinds = b.memories.kinds(map);
  BuildOptions options = optionsOf(b, map, tick);
  options.kindMemo = kinds.get();
  options.lampMemory = &b.memories.lamps(map.id);
  BuildInfo built{.map = map.id,
                  .def = map.def,
                  .revision = map.revision,
                  .world = map.world(),
                  .look = lookOf(b, map.def.get()),
                  .detail = b.settings.reliefKey(b.preset()),
                  .cells = request->cells};
  const CellRect& cells = request->cells;
  const std::shared_ptr<HeightGrid> grid = buildHeights(source, cells.x0, cells.y0, cells.cols(), cells.rows(), options, b.verdicts);
  tick();
  b.phase = "save";
  b.land.fromTiles = colours.fromTiles;
  b.land.fromScreen = colours.fromScreen;
  b.memories.save();
  tick();
  b.phase = "mesh";
  if (!request->wholeMap) return buildView(b, map, grid, std::move(built), tick);
  buildWhole(b, *request, grid, std::move(built), tick);
  return true;
}

}  // namespace voxel
