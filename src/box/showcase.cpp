/*
 * Edits, looks up and saves stages as plain data, without drawing them. Pieces refer to stored
 * creatures by `entryId`, and `resolve` joins them with the boxes again on each call, so a stage
 * keeps no copy of a creature. The order of `pieces` is also the stacking order: `reorder` changes
 * it and `hit` searches it from the top. `add` and `save` work on copies and return the result,
 * whereas `reorder` changes the stage it is given.
 */
#include "box/showcase.hpp"

#include <algorithm>
#include <cmath>
#include <map>

namespace box {

static constexpr size_t MAX_PIECES = 1500;

Ref<Table> Showcase::fresh() {
  return table({{"name", "Stage"}, {"background", "Forest"}, {"pattern", "Plain"}, {"music", "Silent"}, {"pieces", list()}});
}

// Eight columns and three rows, then over again. With 10 others, x is 0.12 + 2 * 0.105 = 0.33 and
// y is 0.28 + 0.25 = 0.53; the 25th piece lands on the first one's position.
Ref<Table> Showcase::placed(int others) {
  return table({{"x", 0.12 + others % 8 * 0.105}, {"y", 0.28 + others / 8 % 3 * 0.25}, {"scale", 1}, {"rotation", 0}, {"flip", false}});
}

std::optional<int> Showcase::reorder(Table& stage, int index, int destination) {
  Table* pieces = stage.get("pieces").table();
  const int count = pieces ? int(pieces->length()) : 0;
  if (index < 1 || index > count || destination < 1 || destination > count) return {};
  std::vector<Value> row;
  for (int i = 1; i <= count; ++i) row.push_back(pieces->get(i));
  const Value moved = row[size_t(index) - 1];
  row.erase(row.begin() + index - 1);
  // `destination` counts positions after the removal. Moving 1 to 3 in A B C D leaves B C D and
  // then gives B C A D.
  row.insert(row.begin() + destination - 1, moved);
  for (int i = 1; i <= count; ++i) pieces->set(i, row[size_t(i) - 1]);
  return destination;
}

Result<Ref<Table>> Showcase::add(const Value& stage, const std::vector<BoxRef>& refs, const Table& state) {
  // Pieces go into a copy, so a failure halfway through `refs` leaves the caller's stage as it
  // was.
  const Ref<Table> next = deepCopy(stage).table();
  Table& pieces = next->child("pieces");
  for (BoxRef ref : refs) {
    const Value entry = Store::at(state, ref);
    if (entry.isNone()) return fail("A selected Kivvet is missing.");
    if (pieces.length() >= MAX_PIECES) return fail("The stage has no more room.");
    const Ref<Table> piece = placed(int(pieces.length()));
    piece->set("entryId", entry["id"]);
    pieces.append(piece);
  }
  return next;
}

auto Showcase::resolve(const Table& state, const Value& stage) -> std::vector<Row> {
  const Table* pieces = stage["pieces"].table();
  if (!pieces) return {};
  std::map<double, Value> stored;
  for (int box = 1; box <= Store::BOXES; ++box)
    if (const Table* mons = state.get("boxes")[box]["mons"].table())
      for (const auto& [slot, entry] : *mons) stored[entry["id"].number()] = entry;
  std::vector<Row> rows;
  for (size_t i = 1; i <= pieces->length(); ++i) {
    const Value piece = pieces->get(double(i)), id = piece["entryId"];
    const auto entry = stored.find(id.number());
    // A piece without an `entryId` is a prop: it gets no entry and does not count as missing.
    const bool here = !id.isNone() && entry != stored.end();
    rows.push_back({piece, here ? entry->second : Value(), !id.isNone() && !here});
  }
  return rows;
}

float Showcase::sizeOf(const Value& piece, host::Rect area) { return std::min(area.w / 8, area.h / 2) * float(piece["scale"].number(1)); }

std::optional<int> Showcase::hit(const Value& stage, host::Rect area, float x, float y) {
  const Table* pieces = stage["pieces"].table();
  // Later pieces are drawn over earlier ones, so the search runs backwards and the first match is
  // the topmost.
  for (size_t i = pieces ? pieces->length() : 0; i > 0; --i) {
    const Value piece = pieces->get(double(i));
    const float half = sizeOf(piece, area) / 2, turn = float(piece["rotation"].number());
    const float dx = x - area.x - float(piece["x"].number()) * area.w, dy = y - area.y - float(piece["y"].number()) * area.h;
    // Turns the point back by the piece's rotation, so that an upright square can be tested. At a
    // quarter turn, (0, 10) becomes (10, 0).
    const float u = dx * std::cos(turn) + dy * std::sin(turn), v = dy * std::cos(turn) - dx * std::sin(turn);
    if (std::abs(u) <= half && std::abs(v) <= half) return int(i);
  }
  return {};
}

Result<Store::State> Showcase::save(const Table& state, int index, const Value& stage) {
  if (index < 1 || index > Store::STAGES) return fail("Choose one of five stages.");
  if (auto sound = StoreCheck::stage(stage, state.get("nextId").number()); !sound) return fail(sound.error());
  Draft next(state);
  next.part("stages").set(index, deepCopy(stage));
  return next.done();
}

std::string Showcase::boxMusic(const Table& state, const Value& box) {
  if (!(box["theme"] == "Showcase")) return "Silent";
  if (const Value own = box["showcaseMusic"]; own.isText()) return std::string(own.text());
  const std::string_view path = box["wallpaper"].text();
  static constexpr std::string_view END = ".png";
  if (path.size() <= END.size() || !path.ends_with(END)) return "Silent";
  // The character before ".png" is the stage number that `ShowcaseArt::exportStage` puts last in
  // the name, so a path ending in "2.png" takes the music of stage 2.
  return std::string(state.get("stages")[path[path.size() - END.size() - 1] - '0']["music"].text("Silent"));
}

}  // namespace box
