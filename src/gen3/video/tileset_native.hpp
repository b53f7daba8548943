// `NativeTileset`: the pictures of metatiles, by the pair of tilesets that a map uses. A step notes colours; pixels change when a frame is
// drawn.
#pragma once

#include <set>
#include <unordered_map>

#include "gen3/session/game.hpp"
#include "gen3/video/asset_stream.hpp"
#include "host/graphics.hpp"

namespace gen3 {

struct PreparedPair;

// A loaded pair of tile sets. Loaded anew it is another record.
struct TilesetPair {
  std::string name;
  Ref<host::Image> image, overImage, midImage;  // below people; over their heads; the middle layer alone. Null: no graphics, or none of it
  bool layered = false;
  int cols = 16;
  std::unordered_map<int, int> midToSlot;
  std::vector<bool> covers;  // by slot: whether a part of it lies over people's heads

  std::optional<int> slotFor(int mid) const {
    const auto slot = midToSlot.find(mid);
    return slot == midToSlot.end() ? std::nullopt : std::optional(slot->second);
  }
  host::Quad quad(int slot) const {
    const int row = slot / cols;
    return {float(slot % cols * 16), float(row * 16), 16, 16};
  }
};

class NativeTileset {
 public:
  static constexpr size_t RESIDENT_MAX = 12;

  explicit NativeTileset(Game& game);
  ~NativeTileset();

  bool ready(std::string_view pair);                         // the cache has it
  void prefetch(const std::string& pair);                    // loads ahead a pair that is needed soon
  const TilesetPair* get(std::string_view pair);             // loads it; null: it cannot be read
  const TilesetPair* resident(std::string_view pair) const;  // never loads
  const PreparedPair* pixels(std::string_view pair) const;   // the pixels of a loaded pair, in its current colours
  bool hasMid(std::string_view pair, int mid);
  std::vector<std::string> trim(const std::set<std::string, std::less<>>& keep, size_t max);  // → the pairs that were dropped
  int generation() const { return generation_; }  // another number whenever the set of pairs changes

  bool setSlotPalette(std::string_view pair, int slot, std::span<const host::Pixel> colours);  // 16; false: the pair is not here
  bool resetSlotPalette(std::string_view pair, int slot);

  // --- animated metatiles (tileset_anim.cpp)
  void setVisiblePairs(std::set<std::string, std::less<>> pairs) { visible_ = std::move(pairs); }
  void stepAnimations();  // a logic step: numbers only
  void refresh();         // call it before a frame is drawn: brings the pixels up to date
  void invalidate();

 private:
  struct Loaded;
  Stream::Work preparation(const std::string& pair, AssetStream::Where where);
  void upload(const std::string& pair, PreparedPair&& prepared);
  void recolour(Loaded& pair);
  void animate(Loaded& pair);

  Game& game_;
  std::map<std::string, std::unique_ptr<Loaded>, std::less<>> pairs_;  // null: it cannot be read
  std::set<std::string, std::less<>> visible_;
  int generation_ = 0;
  int64_t clock_ = 0, uses_ = 0;
  AssetStream stream_;
  core::Caches::Entry entry_;
};

}  // namespace gen3
