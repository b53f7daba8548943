/*
 * Answers which behaviour a metatile has and which script belongs to it. `load` fills one list for
 * each pair, indexed by metatile number, and `behaviorOf` reads it; before `load` it finds
 * nothing. The caller passes that behaviour to `scriptFor`, which looks up the script's name in a
 * bundle. `backgroundMatches` uses none of this state and tests a single event against the
 * player's position and direction.
 */
#include "gen3/scripts/interaction_scripts.hpp"

#include "gen3/session/mb.hpp"

namespace gen3 {

void InteractionScripts::load(Game& game) {
  // Cleared before the file is read, so a failed load leaves no behaviours of an earlier one.
  pairs_.clear();
  const Ref<Table> file = game.cache.loadDataTable(game.cache.paths.NATIVE_ROOT + "/behaviors.tdat");
  if (!file) return;
  for (const auto& [pair, rows] : *file) {
    if (!pair.isText() || !rows.isTable()) continue;
    std::vector<int16_t>& list = pairs_[std::string(pair.text())];
    for (const auto& [mid, behaviour] : *rows.table()) {
      if (!mid.isNumber() || mid.number() < 0 || mid.number() > 0xFFFF) continue;
      const std::optional<int> id = behaviour.isText() ? MB::id(behaviour.text()) : std::optional(behaviour.whole());
      const size_t at = size_t(mid.whole());
      // Grows the list to the highest number seen and fills gaps with −1: after metatiles 0 and 5
      // it has six entries, and 1 to 4 have no behaviour.
      if (list.size() <= at) list.resize(at + 1, -1);
      if (id) list[at] = int16_t(*id);
    }
  }
}

std::optional<int> InteractionScripts::behaviorOf(std::string_view pair, int mid) const {
  const auto list = pairs_.find(pair);
  if (list == pairs_.end() || mid < 0 || size_t(mid) >= list->second.size() || list->second[size_t(mid)] < 0) return {};
  return list->second[size_t(mid)];
}

bool InteractionScripts::backgroundMatches(const Value& event, int x, int y, int elevation, int dir) {
  if (event["x"].whole(-1) != x || event["y"].whole(-1) != y || event["type"] == "hidden_item") return false;
  // An event with elevation 0, or none, can be triggered from any elevation.
  if (const int own = event["elevation"].whole(); own && own != elevation) return false;
  static constexpr int FACING[] = {0, 2, 1, 4, 3};  // by kind: up, down, right, left
  const int kind = event["kind"].whole();
  // Kind 0 accepts every direction; kind 3, for example, needs `dir` 4. Other kinds never match.
  return kind == 0 || (kind >= 1 && kind <= 4 && FACING[kind] == dir);
}

std::string InteractionScripts::scriptFor(const Table& bundle, std::optional<int> behaviour, std::string_view facing,
                                          bool sameElevation) const {
  if (!behaviour || !sameElevation) return {};
  // An entry is either one script for all directions or a table with one for each. Without an
  // entry the result is empty.
  const Value key = bundle.get("behaviorScripts")[MB::nameOf(*behaviour)];
  return std::string((key.isTable() ? key[facing] : key).text());
}

}  // namespace gen3
