// `LayoutNative`: the cells of one map. What the cartridge laid is never written; every change in play lies over it and goes with
// `clearOverrides`. Beyond the map its border repeats for ever.
#pragma once

#include <unordered_map>

#include "base/object.hpp"

namespace gen3 {

struct Game;
struct LayoutNative;

struct LayoutCell {
  uint16_t mid = 0;     // the picture: a metatile of the map's pair
  uint8_t coll = 0xFF;  // as `core::CollPermissions` reads it; 0xFF: nobody enters
  uint8_t elev = 0;     // 0 to 15
  bool operator==(const LayoutCell&) const = default;
};

// Hears which cells changed; implemented by the map's view.
struct TileLayer {
  virtual ~TileLayer() = default;
  virtual void invalidateLayoutCell(const LayoutNative& layout, int x, int y) = 0;
  virtual void invalidateLayer() = 0;
};

// A layout file as it was read.
struct DecodedLayout {
  static constexpr std::string_view MAGIC_MID = "MID1";
  int width = 0, height = 0;
  int borderWidth = 1, borderHeight = 1;
  std::vector<int> borderMids;
  std::vector<LayoutCell> cells;  // row by row; a file that was cut short has fewer

  static std::optional<DecodedLayout> decode(std::string_view bytes);
  static bool isLayout(std::string_view bytes) { return bytes.size() >= 16 && bytes.starts_with(MAGIC_MID); }
  static size_t firstCell(std::string_view bytes);  // where it lies in the file
  static int widthIn(std::string_view bytes);       // of the header
  static int heightIn(std::string_view bytes);
};

// For a worker: plain data, and the file itself in place of a converted list.
struct PackedLayoutView {
  std::shared_ptr<const std::string> blob;
  size_t off = 0;  // of the first cell; four bytes each, the metatile first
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
  int revision = 0;  // grows with every change
  static constexpr Alias ALIASES[] = {{"_revision", "revision"}};

  static Ref<LayoutNative> fromDecoded(DecodedLayout decoded, std::string_view mapId, std::string_view pair,
                                       std::shared_ptr<const std::string> blob = nullptr);

  // A change, what the cartridge laid, or the border, in this order. A mod may put functions `cellAt` and `midAt` in their place.
  LayoutCell cellAt(int x, int y) const;
  int midAt(int x, int y) const;
  int collAt(int x, int y) const;
  int elevAt(int x, int y) const;
  LayoutCell ownCellAt(int x, int y) const;  // past the mods
  std::vector<uint8_t> collArray() const;    // `width` × `height`; empty without cells

  void applyOverride(int x, int y, LayoutCell cell);
  struct Change {
    int x = 0, y = 0;
    std::optional<int> mid = {}, coll = {}, elev = {};  // absent: as it is
  };
  int setMetatiles(std::span<const Change> rows);
  int stamp(const DecodedLayout& source, int x, int y);  // → cells
  void clearOverrides();
  bool changed() const { return !overrides_.empty(); }

  // None for a layout that is no longer what its file says. `picturesReplaced`: mods bring pictures of their own.
  std::optional<PackedLayoutView> workerPacked(bool picturesReplaced) const;
  static int64_t key(int x, int y) { return int64_t(y) << 32 | uint32_t(x); }

  Weak<Game> game;  // whose tile layer hears of changes

 private:
  bool inside(int x, int y) const { return x >= 0 && y >= 0 && x < trueWidth && y < trueHeight; }
  int borderAt(int x, int y) const;
  bool replaced(const char* lookup) const { return spare && spare->get(lookup).isFunction(); }
  TileLayer* view() const;

  std::vector<LayoutCell> cells_;
  std::unordered_map<int64_t, LayoutCell> overrides_;
  std::shared_ptr<const std::string> blob_;
  std::array<int, 4> sizeInFile_{};
};

}  // namespace gen3
