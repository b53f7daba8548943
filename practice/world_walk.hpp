// Walks over the maps of a dataset, for the checks of whole worlds. For every edition whose maps have the forms of generations 1 and 2.
#pragma once

#include <functional>
#include <map>
#include <set>
#include <string>
#include <vector>

#include "base/format.hpp"
#include "core/data.hpp"

namespace practice {

using base::Table;
using base::Value;

struct Map {
  std::string id;
  Value def;
  int width = 0, height = 0;  // in cells
  std::vector<int> codes;
  std::set<std::pair<int, int>> taken, reached;

  int code(int x, int y) const { return x < 0 || y < 0 || x >= width || y >= height ? 0xFF : codes[size_t(y * width + x)]; }
  bool free(int x, int y) const;
  bool canTalkTo(int x, int y) const;  // from next to it, or across a counter
};

bool isLand(int code);
bool hopsDown(int code);  // a ledge that can be jumped down, southwards

template <class F>
void each(const Value& list, F body) {
  for (size_t i = 1; list.isTable() && i <= list.table()->length(); ++i) body(list[int(i)], int(i));
}

class WorldWalk {
 protected:
  explicit WorldWalk(const core::Data& data);

  template <class... V>
  void addFault(std::string_view format, const V&... values) {
    faults_.push_back(*base::format(format, values...));
  }
  void exists(std::string_view table, const Value& id, const std::string& who) {
    if (data_[table][id.text()].isNone()) addFault("%s: no %s called %s", who, table, base::toText(id));
  }
  Map* find(const Value& id);
  // Where a warp leads: through "LAST_MAP" to every map that has a way in; in the first generation to those outside.
  std::vector<std::pair<Map*, Value>> warpTargets(const Map& map, const Value& warp);

  void checkWarps(Map& map);
  void checkConnections(Map& map);
  // Checks that the typeface has every letter and that no line is wider than the box. Slots count as nothing: they are filled later.
  void checkWidth(std::string_view who, std::string_view text);
  void checkFiles(const Value& value,
                  const std::function<bool(const std::string&)>& exists);  // checks every file name in a value, at any depth
  void walk(const std::string& start, int x, int y);  // can be called several times; each adds the cells that are reached from there
  void checkReached(const Map& map);

  const core::Data& data_;
  std::map<std::string, Map, std::less<>> maps_;
  std::vector<std::string> faults_;

 private:
  void load(const std::string& id, const Value& def);
  std::vector<std::string> letters_;
};

}  // namespace practice
