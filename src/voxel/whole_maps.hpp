// Maps that are built as a whole, ahead of the player, so that nothing is built while he walks; and those around them, so that he finds
// them done. The last few are kept.
#pragma once

#include <deque>

#include "voxel/land.hpp"

namespace voxel {

struct Frame;

struct WholeMap {
  std::shared_ptr<const HeightGrid> grid;  // without what only its building needed
  std::vector<Piece> pieces;
  Ref<host::Image> light;
  WorldRect place;  // of its light
  size_t corners = 0, triangles = 0;
  Built built;
  std::optional<double> seen;  // how much of its tiles' art was known; none: it was taken from their pictures
  size_t around = 0;           // maps that lay around it
  double used = 0;             // when it was shown last
  double ms = 0;
};

// Behind a screen of its own, after an arrival: this map, and at a game's beginning those beside it.
struct PreBuild {
  bool first = false;  // of a game's beginning
  double begun = 0, seen = 0, progress = 0;
  std::string map;
  std::vector<gen3::MapState::Placed> list;
  int done = 0, total = 1;
  bool current = true;   // this map's turn, else its neighbours'
  bool shown = false;    // something is really being built
  std::string building;  // the neighbour whose turn it is
  std::string note;
  std::vector<std::string> skipped;
};

struct WholeMaps {
  static constexpr double LONG_AGO = -1e9;

  std::map<std::string, std::shared_ptr<WholeMap>, std::less<>> kept;
  std::unique_ptr<Job> job;
  std::optional<WholeKey> tried;  // was begun for the current map
  double askedAt = LONG_AGO;
  std::string why;  // the current map is not built as a whole
  std::optional<double> seen;
  bool finished = false;     // one was, since the last frame
  std::optional<bool> soon;  // after an edge: the new map will be built as a whole

  struct NearWorld {  // the maps around a neighbour, as they lie from there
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
WholeKey wholeKeyOf(Bridge& b, const MapCells& map);
CellRect wholeBounds(const MapCells& map, const CellRect& view, gen3::Cell player);
// Why a map is not built as a whole; empty: it may be. Blank: the player wants none.
std::string refusesWhole(Bridge& b, const MapCells& map, const CellRect& view, gen3::Cell player);
void keepWhole(Bridge& b, std::shared_ptr<WholeMap> whole);  // and lets the oldest go
bool hasRoomFor(const Bridge& b, std::string_view map);      // and no other that lies around has to go
void showWhole(Bridge& b, const std::shared_ptr<WholeMap>& whole, const MapCells& map);
void startWhole(Bridge& b, const MapCells& map, const Probe& picture, const CellRect& cells, bool neighbour = false);

// --- ahead.cpp
// "started", "built" already, or why not.
std::string startNeighbour(Bridge& b, const Frame& frame, const gen3::MapState::Placed* target = nullptr);
void startPre(Bridge& b, const MapCells& map);
void stepPre(Bridge& b, const Frame& frame);
void endPre(Bridge& b, std::string_view why);
bool preActive(Bridge& b);  // the player waits

}  // namespace voxel
