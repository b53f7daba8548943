// The second half of a frame: land and people become the picture that replaces the flat world. `drawFrame` tells the order of it.
#pragma once

#include "render/renderer.hpp"
#include "voxel/land.hpp"
#include "voxel/levels.hpp"

namespace voxel {

struct Frame {
  MapCells map;
  Shot shot;
  Vector focus;  // the middle of the player's cell
  Camera camera;
  CellRect cells;       // that one sees
  bool settled = true;  // the picture lies where the map does
  bool late = false;    // the map is named, and its cells are still those of the last one
  std::vector<SceneFrame::Parter> parters = {};
};

struct Framing {
  static constexpr double LONG_AGO = -1e9;

  std::string map;
  double switchedAt = LONG_AGO, jumpedAt = LONG_AGO, misalignedAt = LONG_AGO, doubtedSince = LONG_AGO;
  Ref<gen3::MapDef> def;
  std::string defMap;            // the map that was named when that one came
  std::optional<Vector> offset;  // from the picture's focus to the player's
  std::string aligned;           // tiles of the picture that were where they should be, and all that were looked at
  std::string unsettled;         // why; empty: it is settled
  double unsettledSince = 0;

  std::optional<double> floor;  // under the focus; it follows softly
  WorldRect seen;               // of the ground, and in cells
  CellRect cells;
  int width = 0, height = 0;  // of what is drawn in three dimensions

  struct Trail {
    double x = 0, y = 0, at = 0;
  };
  std::vector<Trail> trail;  // through tall grass
};

Result<bool> drawFrame(Bridge& b);  // false: the last picture has to do

// --- its steps
bool keepLand(Bridge& b, Frame& frame);                     // frame_land.cpp; false: nothing can be drawn yet
std::vector<Stander> placePeople(Bridge& b, Frame& frame);  // frame_people.cpp
void partGrass(Bridge& b, Frame& frame, std::span<const Stander> people);
void setPeople(Bridge& b, const Frame& frame, std::span<const Stander> people);
render::Size renderSize(const Settings& chosen, const Preset& preset, const Camera& camera);  // frame_picture.cpp
Result<bool> drawPicture(Bridge& b, Frame& frame);

}  // namespace voxel
