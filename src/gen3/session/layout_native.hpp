// `LayoutNative`: the cells of one map. The cartridge's cells are never written; changes during the game are kept separately and removed by
// `clearOverrides`. Outside of the map its border pattern repeats.
#pragma once

#include <unordered_map>

#include "base/object.hpp"

namespace gen3 {

struct Game;
struct LayoutNative;

struct LayoutCell {
  uint16_t mid = 0;     // the picture: a metatile of the map's tileset pair
  uint8_t coll = 0xFF;  // collision code, see `core::CollPermissions`; 0xFF: blocked
  uint8_t elev = 0;     // 0 to 15
  bool operator==(const LayoutCell&) const = default;
};

// Is told which cells have changed; implemented by the map's view.
struct TileLayer {
  virtual ~TileLayer() = default;
  virtual void invalidateLayoutCell(const LayoutNative& layout, int x, int y) = 0;
  virtual void invalidateLayer() = 0;
};

// The contents of a layout file.
struct DecodedLayout {
  static constexpr std::string_view MAGIC_MID = "MID1";
  int width = 0, height = 0;
  int borderWidth = 1, borderHeight = 1;
  std::vector<int> borderMids;
  std::vector<LayoutCell> cells;  // row by row; fewer if the file is truncated

  static std::optional<DecodedLayout> decode(std::string_view bytes);
  static bool isLayout(std::string_view bytes) { return bytes.size() >= 16 && bytes.starts_with(MAGIC_MID); }
  static size_t firstCell(std::string_view bytes);  // its offset in the file
  static int widthIn(std::string_view bytes);       // from the file's header
  static int heightIn(std::string_view bytes);
};

// A layout for worker threads: plain data, with the file itself instead of converted cells.
struct PackedLayoutView {
  std::shared_ptr<const std::string> blob;
  size_t off = 0;  // offset of the first cell; each has four bytes, the metatile first
  int width = 0, trueWidth = 0, trueHeight = 0, borderWidth = 1, borderHeight = 1;
  std::vector<int> borderMids;
  std::unordered_map<int64_t, uint16_t> overrides;  // by `LayoutNative::key`
};

struct LayoutNative : Object {
  RECORD(LayoutNative)
  static const Operation OPERATIONS[7];

  std::string mapId, pair = "islandchain_outdoor";
  int width = 0, height = 0;          // of the stored cells
  int trueWidth = 0, trueHeight = 0;  // of the map itself
  int borderWidth = 1, borderHeight = 1;
  std::vector<int> borderMids{0};
  int revision = 0;  // increases with every change
  static constexpr Alias ALIASES[] = {{"_revision", "revision"}};

  static Ref<LayoutNative> fromDecoded(DecodedLayout decoded, std::string_view mapId, std::string_view pair,
                                       std::shared_ptr<const std::string> blob = nullptr);

  // The changed cell, the cartridge's cell or the border, in this order. A mod may replace `cellAt` and `midAt` by functions of its own.
  LayoutCell cellAt(int x, int y) const;
  int midAt(int x, int y) const;
  int collAt(int x, int y) const;
  int elevAt(int x, int y) const;
  LayoutCell ownCellAt(int x, int y) const;  // ignores functions of mods
  std::vector<uint8_t> collArray() const;    // `width` × `height`; empty without cells

  void applyOverride(int x, int y, LayoutCell cell);
  struct Change {
    int x = 0, y = 0;
    std::optional<int> mid = {}, coll = {}, elev = {};  // absent: unchanged
  };
  int setMetatiles(std::span<const Change> rows);
  int stamp(const DecodedLayout& source, int x, int y);  // → number of cells
  void clearOverrides();
  bool changed() const { return !overrides_.empty(); }

  // None if the layout no longer matches its file. `picturesReplaced`: mods replace tileset pictures.
  std::optional<PackedLayoutView> workerPacked(bool picturesReplaced) const;
  static int64_t key(int x, int y) { return int64_t(y) << 32 | uint32_t(x); }

  Weak<Game> game;  // its `tileLayer` is told about changes

 private:
  bool inside(int x, int y) const { return x >= 0 && y >= 0 && x < trueWidth && y < trueHeight; }
  int borderAt(int x, int y) const;
  bool replaced(const char* lookup) const { return extraFields && extraFields->get(lookup).isFunction(); }
  TileLayer* view() const;

  std::vector<LayoutCell> cells_;
  std::unordered_map<int64_t, LayoutCell> overrides_;
  std::shared_ptr<const std::string> blob_;
  std::array<int, 4> sizeInFile_{};
};

}  // namespace gen3
