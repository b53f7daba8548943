// `MapDef`: the definition of one map, built by `Dataset` from the cache and changed by mods. `game.data.maps` has them by id.
#pragma once

#include "gen3/session/layout_native.hpp"

namespace gen3 {

struct MapDef;

// The cells of a map, read from the file at the first access. If that fails they stay empty without another attempt.
class LazyLayout {
 public:
  LazyLayout() = default;
  LazyLayout(Ref<LayoutNative> layout) : layout_(std::move(layout)) {}
  LazyLayout(const Weak<Game>& game, std::string file, std::string mapId, std::string pair)
      : game_(game), file_(std::move(file)), mapId_(std::move(mapId)), pair_(std::move(pair)) {}

  LayoutNative* get() const;
  LayoutNative* operator->() const { return get(); }
  explicit operator bool() const { return get() != nullptr; }
  bool known() const { return layout_ || !file_.empty(); }  // without reading it
  bool operator==(const LazyLayout& other) const { return layout_ == other.layout_ && file_ == other.file_; }

 private:
  mutable Ref<LayoutNative> layout_;
  mutable Weak<Game> game_;
  mutable std::string file_;
  std::string mapId_, pair_;
};

struct MapDef : Object {
  RECORD(MapDef)
  std::string id, name;
  int width = 20, height = 18;  // cells of 16 pixels
  std::string kind = "town", environment = "TOWN";
  std::string pair, tileset;
  Ref<Table> warps, connections;

  // The cartridge's header of the map.
  std::optional<int> regionMapSectionId;
  int showMapName = 0, floorNum = 0, weather = 0, mapType = 0;
  std::optional<int> cave, allowEscaping, allowRunning, bikingAllowed, battleType, music, borderWidth, borderHeight;

  Ref<Table> dive, emerge;                    // {`map`, `offset`}
  Ref<Table> objects, bgEvents, coordEvents;  // from the script bundle or a mod
  bool native = true;
  LazyLayout midLayout;
};

}  // namespace gen3

template <>
struct base::As<gen3::LazyLayout> {
  static Value get(const gen3::LazyLayout& layout) { return Value(Ref<Object>(layout.get())); }
  static bool set(gen3::LazyLayout& layout, const Value& value) {
    auto* own = value.as<gen3::LayoutNative>();
    if (!own && !value.isNone()) return false;
    layout = gen3::LazyLayout(Ref<gen3::LayoutNative>(own));
    return true;
  }
};
