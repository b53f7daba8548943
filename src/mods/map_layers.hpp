// `MapLayers`: what mods add to maps, in registry `map_scripts`: talks and hooks. They come before the game's own.
#pragma once

#include "base/table.hpp"

namespace events {
class Runtime;
}

namespace mods {

class MapLayers {
 public:
  MapLayers(events::Runtime& runtime, const Table& data) : runtime_(runtime), data_(data) {}

  struct Talk {
    Value entry;         // rows or a function; none: the game's own counts
    std::string source;  // the mod
    bool keepFacing = false;
  };
  Talk talk(std::string_view map, std::string_view text) const;                  // the talk of the mod that was loaded last
  Value get(std::string_view map, std::string_view key) const;                   // the same for any other key
  void tell(std::string_view map, std::string_view hook, Args arguments) const;  // all of them, in load order
  bool ask(std::string_view map, std::string_view hook, Args arguments) const;   // the last loaded first, until one says true

 private:
  Ref<Table> layers(std::string_view map) const;
  Value call(const Value& layer, std::string_view hook, Args arguments) const;

  events::Runtime& runtime_;
  const Table& data_;
};

}  // namespace mods
