// The second half of a frame: land and people are drawn in three dimensions, in place of the flat map. `drawFrame` shows the order of the
// steps.
#pragma once

#include "render/renderer.hpp"
#include "voxel/land.hpp"
#include "voxel/live_settings.hpp"

namespace voxel {

struct Frame {
  MapCells map;
  CapturedFrame captured;
  Vector focus;  // the centre of the player's cell
  Camera camera;
  CellRect cells;       // visible ones
  bool settled = true;  // the captured picture matches the map's position
  bool late = false;    // the game has switched to this map, but still has the cells of the last one
  std::vector<SceneFrame::Parter> parters = {};
};

struct Framing {
  static constexpr double LONG_AGO = -1e9;

  std::string map;
  double switchedAt = LONG_AGO, jumpedAt = LONG_AGO, misalignedAt = LONG_AGO, doubtedSince = LONG_AGO;
  Ref<gen3::MapDef> def;
  std::string defMap;            // the current map when `def` was set
  std::optional<Vector> offset;  // from the picture's focus to the player's position
  std::string aligned;           // tiles of the picture that match / all that were compared, for the overlay
  std::string unsettled;         // the reason; empty: settled
  double unsettledSince = 0;

  std::optional<double> floor;  // height of the floor under the focus, smoothed
  WorldRect seen;               // the visible ground, in px; `cells`: the same in cells
  CellRect cells;
  int width = 0, height = 0;  // of the three-dimensional picture

  struct Trail {
    double x = 0, y = 0, at = 0;
  };
  std::vector<Trail> trail;  // of people through tall grass
};

Result<bool> drawFrame(Diorama& b);  // false: show the last picture again

// --- the steps
bool updateLand(Diorama& b, Frame& frame);                  // frame_land.cpp; false: there is nothing to draw yet
std::vector<Figure> placePeople(Diorama& b, Frame& frame);  // frame_people.cpp
void partGrass(Diorama& b, Frame& frame, std::span<const Figure> people);
void setPeople(Diorama& b, const Frame& frame, std::span<const Figure> people);
render::Size renderSize(const Settings& chosen, const Preset& preset, const Camera& camera);  // frame_picture.cpp
Result<bool> drawPicture(Diorama& b, Frame& frame);

}  // namespace voxel
