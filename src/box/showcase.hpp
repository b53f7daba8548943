// `Showcase`: stages on which stored creatures stand among scenery. A stage is an open record {`name`, `background`, `pattern`, `music`,
// `pieces`}; each piece has its place in parts of the stage, a size, a turn, and the creature or the kind that it shows.
#pragma once

#include "box/store.hpp"
#include "host/graphics.hpp"

namespace box {

struct Showcase {
  static Ref<Table> fresh();
  static Ref<Table> placed(int others);  // a piece in the next place of three rows
  static std::optional<int> reorder(Table& stage, int index, int destination);
  static Result<Ref<Table>> add(const Value& stage, const std::vector<BoxRef>& refs, const Table& state);
  struct Row {
    Value piece, entry;
    bool missing;  // it shows one whom no box holds
  };
  static std::vector<Row> resolve(const Table& state, const Value& stage);
  static float sizeOf(const Value& piece, host::Rect area);
  static std::optional<int> hit(const Value& stage, host::Rect area, float x, float y);  // the topmost there
  static Result<Store::State> save(const Table& state, int index, const Value& stage);
  static std::string boxMusic(const Table& state, const Value& box);
};

}  // namespace box
