/*
 * Reads the layers of a map, the list of {`modId`, `scripts`} in load order that `storeScripts`
 * builds, and runs their hooks. A map without layers gives none, false or no calls. Walks that
 * pick one answer start at the end of the list, so that the last loaded mod wins.
 */
#include "mods/map_layers.hpp"

#include "events/runtime.hpp"

namespace mods {

Ref<Table> MapLayers::layers(std::string_view map) const { return data_.get("map_scripts")[map].table(); }

Value MapLayers::call(const Value& layer, std::string_view hook, Args arguments) const {
  Value body = layer["scripts"][hook];
  if (!body.isFunction()) return {};
  auto answer = runtime_.run(body, arguments);
  // When `run` gives nothing back, the hook counts as silent, and `ask` goes on to the next layer.
  return answer ? (*answer)[0] : Value();
}

MapLayers::Talk MapLayers::talk(std::string_view map, std::string_view text) const {
  Talk talk;
  Ref<Table> all = layers(map);
  for (size_t i = all ? all->length() : 0; i > 0 && talk.entry.isNone(); --i) {
    Value layer = all->get(double(i)), entry = layer["scripts"]["talk"][text];
    // Gathered on the way down, so a later mod can set it for the talk of an earlier one.
    talk.keepFacing = talk.keepFacing || layer["scripts"]["keepFacing"][text].truthy();
    if (entry.isFunction() || entry.isTable()) {
      talk.entry = entry;
      talk.source = layer["modId"].text();
    }
  }
  return talk;
}

Value MapLayers::get(std::string_view map, std::string_view key) const {
  Ref<Table> all = layers(map);
  for (size_t i = all ? all->length() : 0; i > 0; --i)
    if (Value own = all->get(double(i))["scripts"][key]; !own.isNone()) return own;
  return {};
}

void MapLayers::tell(std::string_view map, std::string_view hook, Args arguments) const {
  if (Ref<Table> all = layers(map))
    for (const auto& [i, layer] : *all) call(layer, hook, arguments);
}

bool MapLayers::ask(std::string_view map, std::string_view hook, Args arguments) const {
  Ref<Table> all = layers(map);
  for (size_t i = all ? all->length() : 0; i > 0; --i)
    if (call(all->get(double(i)), hook, arguments).is(true)) return true;
  return false;
}

}  // namespace mods
