// `Metadata`: details of a creature for its page: trainer, stats, where it was met. Completes the `display` that `Catalog::describe` began;
// unknown values stay absent.
#pragma once

#include <string>
#include <vector>

#include "box/catalog.hpp"

namespace box {

struct Metadata {
  static constexpr std::string_view NATURES[] = {
      "Hardy", "Lonely", "Brave",  "Adamant", "Naughty", "Bold",    "Docile", "Relaxed", "Impish", "Lax",   "Timid",   "Hasty", "Serious",
      "Jolly", "Naive",  "Modest", "Mild",    "Quiet",   "Bashful", "Rash",   "Calm",    "Gentle", "Sassy", "Careful", "Quirky"};
  static void describe(const CatalogData& data, const Value& dez, Table& display);
  struct Row {
    std::string label, value;
  };
  static std::vector<Row> summary(const Value& entry);
};

}  // namespace box
