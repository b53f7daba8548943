// `FieldPlan`: looks up ahead, on a worker, what the cells around the camera show: for the current map, and for those that the player may
// enter next. Where there are no threads the view looks them up itself.
#pragma once

#include "core/worker_lane.hpp"
#include "gen3/field/field_cell_prepare.hpp"
#include "gen3/session/cells.hpp"
#include "gen3/session/map_state.hpp"

namespace gen3 {

class Field;

class FieldPlan {
 public:
  static constexpr int MARGIN = 4;  // cells around what is in sight
  static constexpr size_t MOST = 3;
  static constexpr int WORTHWHILE = 1024;  // cells in sight; fewer are looked up in less time than it takes to ask

  explicit FieldPlan(Field& field);
  ~FieldPlan();

  struct Window {  // in cells of the current map
    Cell origin;
    int cols = 0, rows = 0;
    std::string_view mode;       // of `render::VoidFill`
    const VoidPattern& pattern;  // of the current map's pair
  };
  void prefetch(const Window& seen);  // once a frame
  // Null: not ready, or no longer true.
  const PreparedCellWindow* get(const MapDef& def, const Window& seen);
  void invalidate();
  std::string_view lastMiss() const { return lastMiss_; }  // why `get` found nothing

 private:
  struct Stamp {  // of a layout as it was read
    Ref<MapDef> def;
    Ref<LayoutNative> layout;
    std::string pair, defPair;
    int revision;
    std::array<int, 6> size;
    std::vector<int> borderMids;

    explicit Stamp(const Ref<MapDef>& def);
    bool holds() const;
  };
  struct Record {
    Ref<MapDef> def;
    std::string mode;
    Cell origin;
    int cols = 0, rows = 0;
    std::vector<Stamp> stamps;
    MapState::World world;
    std::vector<MapState::Neighbour> neighbours;
    uint64_t job = 0;
    std::optional<PreparedCellWindow> data;
    bool failed = false, wanted = false;

    bool holds(std::string_view mode) const;
    bool contains(Cell at, int w, int h) const;
  };
  struct Job {
    std::string key;
    uint64_t epoch, number;
    std::shared_ptr<const FieldSnapshot> snapshot;
  };
  struct Made {
    std::string key;
    uint64_t epoch, number;
    std::optional<PreparedCellWindow> window;
    std::string error;
  };
  struct Sent {
    uint64_t number;
    std::shared_ptr<const FieldSnapshot> snapshot;
  };
  struct Background {
    core::Worker<Job, Made> worker;
    core::Lane<Sent> lane{worker};
  };

  bool graphHolds(const Record& record) const;
  void plan(const std::string& id, const Ref<MapDef>& def, const Window& seen, Cell corner, bool current);
  std::shared_ptr<const FieldSnapshot> snapshot(Record& record, const Window& seen, bool current) const;
  void poll();

  Field& field_;
  std::map<std::string, Record, std::less<>> records_;
  std::unique_ptr<Background> background_;
  uint64_t jobs_ = 0;
  std::string_view lastMiss_;
};

}  // namespace gen3
