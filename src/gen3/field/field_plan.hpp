// `FieldPlan`: prepares the cells around the camera on a worker thread, for the current map and for those that the player may enter next.
// Without threads the view looks cells up itself.
#pragma once

#include "gen3/field/field_cell_prepare.hpp"
#include "gen3/session/cells.hpp"
#include "gen3/session/map_state.hpp"
#include "gen3/video/asset_stream.hpp"

namespace gen3 {

class Field;

class FieldPlan {
 public:
  static constexpr int MARGIN = 4;  // extra cells around the visible ones
  static constexpr size_t MAX_MAPS = 3;
  static constexpr int MIN_VISIBLE_CELLS = 1024;  // visible cells; with fewer a worker costs more time than it saves

  explicit FieldPlan(Field& field);

  struct Window {  // in cells of the current map
    Cell origin;
    int cols = 0, rows = 0;
    std::string_view mode;       // of `render::VoidFill`
    const VoidPattern& pattern;  // pattern of the current map's tileset pair
  };
  void prefetch(const Window& seen);  // once a frame
  // Null: not ready yet, or out of date.
  const PreparedCellWindow* get(const MapDef& def, const Window& seen);
  void invalidate();
  std::string_view lastMiss() const { return lastMiss_; }  // why `get` found nothing

 private:
  struct Stamp {  // the state of a layout when it was read
    Ref<MapDef> def;
    Ref<LayoutNative> layout;
    std::string pair, defPair;
    int revision;
    std::array<int, 6> size;
    std::vector<int> borderMids;

    explicit Stamp(const Ref<MapDef>& def);
    bool isCurrent() const;
  };
  struct Record {
    Ref<MapDef> def;
    std::string mode;
    Cell origin;
    int cols = 0, rows = 0;
    std::vector<Stamp> stamps;
    MapState::World world;
    std::vector<MapState::Neighbour> neighbours;
    std::optional<PreparedCellWindow> data;
    bool failed = false, wanted = false;

    bool isCurrent(std::string_view mode) const;
    bool contains(Cell at, int w, int h) const;
  };
  bool isWorldUnchanged(const Record& record) const;
  void requestCells(const std::string& id, const Ref<MapDef>& def, const Window& seen, Cell corner, bool current);
  std::shared_ptr<const FieldSnapshot> snapshot(Record& record, const Window& seen, bool current) const;
  void storeResult(const std::string& id, Result<PreparedCellWindow> made);

  Field& field_;
  std::map<std::string, Record, std::less<>> records_;
  AssetStream stream_;
  std::string_view lastMiss_;
};

}  // namespace gen3
