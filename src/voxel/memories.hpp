// What the diorama has learned about maps, saved on disk: which tiles are street lamps, how tiles look on the screen, and the type of each
// map.
#pragma once

#include "voxel/land.hpp"

namespace voxel {

class Memories {
 public:
  explicit Memories(Diorama& b) : b_(b) {}

  LampMemory& lamps(std::string_view map);
  const TileArt* art(int pair, int mid);  // null: not seen yet
  const TileArt* learn(int pair, int mid, const TileArt& art);
  // The known share of these cells' art, 0 to 1.
  double seen(const MapCells& map, const CellRect& cells);
  // Cell kinds judged by earlier builds, valid while the map and its neighbours are unchanged.
  using CellKinds = std::unordered_map<uint64_t, CellKind>;
  std::shared_ptr<CellKinds> kinds(const MapCells& map);

  void save();  // only if there is something new

 private:
  struct Kinds {
    Ref<gen3::MapDef> def;
    MapCells::World world;
    int revision = 0;
    double used = 0;
    std::shared_ptr<CellKinds> cells;
  };
  std::string read(std::string_view folder, std::string_view file, bool& writable);
  void loadLamps();
  void loadArt();
  void saveLamps();
  void saveArt();

  Diorama& b_;
  bool lampsLoaded_ = false, artLoaded_ = false, lampsWritable_ = true, artWritable_ = true;
  std::map<std::string, LampMemory, std::less<>> lamps_;  // by map
  std::vector<std::string> others_;                       // lines of the other family, written back unchanged
  size_t lampsSaved_ = 0;
  std::unordered_map<uint64_t, TileArt> art_;
  std::vector<std::pair<int, int>> fresh_;  // learned tiles that are not in the file yet
  std::string artFile_;                     // the file's text
  double artSavedAt_ = 0;
  std::map<std::string, Kinds, std::less<>> kinds_;
};

}  // namespace voxel
