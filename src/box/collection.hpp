// `Collection`: statistics of the warehouse, and how many species a save has caught.
#pragma once

#include <map>
#include <set>

#include "box/catalog.hpp"

namespace box {

struct Collection {
  static constexpr int SPECIES = 386, LETTERS = 201;

  int total = 0, eggs = 0, shiny = 0, caught = 0;
  std::map<int, int> held;  // count by national number, without eggs
  std::set<int> forms;      // letters from 0
  std::map<std::string, int, std::less<>> byGame;
  std::vector<int> missing;

  // `save`: none, or one of the edition that `data` describes.
  static Collection dashboard(const Table& state, const Value& save = {}, const CatalogData* data = nullptr);
};

}  // namespace box
