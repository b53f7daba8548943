#include "core/data.hpp"

#include "base/save_serializer.hpp"

namespace core {

Ref<Table> Data::readTable(CacheReader& cache, std::string_view name) {
  auto bytes = cache.readActive("data/generated/" + std::string(name) + ".tdat");
  if (!bytes) return nullptr;
  return SaveSerializer::decode(*bytes).value_or(nullptr);
}

}  // namespace core
