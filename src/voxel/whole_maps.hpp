// Maps that are built as a whole, ahead of the player, so that nothing has to be built while the player walks; neighbouring maps are built
// in advance too. The last few are kept.
#pragma once

#include <deque>

#include "voxel/land.hpp"

namespace voxel {

struct Frame;

struct WholeMap {
  std::shared_ptr<const HeightGrid> grid;  // without values that only the build needed
  std::vector<Piece> pieces;
  Ref<host::Image> light;
  WorldRect place;  // area covered by `light`
  size_t corners = 0, triangles = 0;
  BuildInfo built;
  std::optional<double> seen;  // share of its tiles' look that was known; none: their own art was used
  size_t around = 0;           // number of maps around it
  double used = 0;             // when it was last shown
  double ms = 0;
};

// Building behind a waiting screen after an arrival: the current map, and at the start of a game also those beside it.
struct PreBuild {
  bool first = false;  // at the start of a game
  double begun = 0, seen = 0, progress = 0;
  std::string map;
  std::vector<gen3::MapState::Placed> list;
  int done = 0, total = 1;
  bool current = true;   // building the current map; false: its neighbours
  bool shown = false;    // a build is running, so the waiting screen is shown
  std::string building;  // the neighbour being built
  std::string note;
  std::vector<std::string> skipped;
};

struct WholeMaps {
  static constexpr double LONG_AGO = -1e9;

  std::map<std::string, std::shared_ptr<WholeMap>, std::less<>> kept;
  std::unique_ptr<Job> job;
  std::optional<WholeKey> tried;  // the last one begun for the current map
  double askedAt = LONG_AGO;
  std::string why;  // why the current map is not built as a whole
  std::optional<double> seen;
  bool finished = false;     // a build was finished since the last frame
  std::optional<bool> soon;  // after crossing into another map: it will be built as a whole

  struct NearWorld {  // the maps around a neighbour, with positions relative to it
    std::string map;
    MapCells::World from, list;
  } near;
  std::map<std::string, double, std::less<>> nearTried;
  double nearAskedAt = LONG_AGO;
  std::string nearNote, nearPaused, nearLast;
  int nearDone = 0;

  std::optional<PreBuild> pre;
  bool sessionBegins = true;
  std::string preLast;
};

// --- whole_maps.cpp
WholeKey wholeKeyOf(Diorama& b, const MapCells& map);
CellRect wholeBounds(const MapCells& map, const CellRect& view, gen3::Cell player);
// Why a map is not built as a whole; empty: it can be. A blank: switched off by the player.
std::string whyNotWhole(Diorama& b, const MapCells& map, const CellRect& view, gen3::Cell player);
void keepWhole(Diorama& b, std::shared_ptr<WholeMap> whole);  // drops the oldest if there are too many
bool hasRoomFor(const Diorama& b, std::string_view map);      // without dropping another neighbour
void showWhole(Diorama& b, const std::shared_ptr<WholeMap>& whole, const MapCells& map);
void startWhole(Diorama& b, const MapCells& map, const GroundPicture& picture, const CellRect& cells, bool neighbour = false);

// --- prebuild.cpp
// Returns "started", "built" if it exists already, or why not.
std::string startNeighbour(Diorama& b, const Frame& frame, const gen3::MapState::Placed* target = nullptr);
void startPrebuild(Diorama& b, const MapCells& map);
void stepPrebuild(Diorama& b, const Frame& frame);
void endPrebuild(Diorama& b, std::string_view why);
bool isPrebuilding(Diorama& b);  // the player is waiting

}  // namespace voxel
