// What a player's game has learned of its maps, and keeps on the disk: which tiles are street lamps, how tiles look on the screen, and what
// kind of place each map is.
#pragma once

#include "voxel/land.hpp"

namespace voxel {

class Memories {
 public:
  explicit Memories(Bridge& b) : b_(b) {}

  LampMemory& lamps(std::string_view map);
  const TileArt* art(int pair, int mid);  // null: not seen yet
  const TileArt* learn(int pair, int mid, const TileArt& art);
  // How much of these cells' art is known, 0 to 1.
  double seen(const MapCells& map, const CellRect& cells);
  // What a build judged of each cell; for as long as the map and those around it stay as they are.
  using CellKinds = std::unordered_map<uint64_t, CellKind>;
  std::shared_ptr<CellKinds> kinds(const MapCells& map);

  void save();  // what is new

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

  Bridge& b_;
  bool lampsLoaded_ = false, artLoaded_ = false, lampsWritable_ = true, artWritable_ = true;
  std::map<std::string, LampMemory, std::less<>> lamps_;  // by map
  std::vector<std::string> others_;                       // lines of the other family: kept as they were read
  size_t lampsSaved_ = 0;
  std::unordered_map<uint64_t, TileArt> art_;
  std::vector<std::pair<int, int>> fresh_;  // pairs and numbers of tiles that are not in the file
  std::string artFile_;                     // as it was read or written
  double artSavedAt_ = 0;
  std::map<std::string, Kinds, std::less<>> kinds_;
};

}  // namespace voxel
