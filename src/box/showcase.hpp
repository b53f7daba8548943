// `Showcase`: stages that the player decorates with stored creatures and props. A stage is an open record {`name`, `background`, `pattern`,
// `music`, `pieces`}; each piece has a position relative to the stage's size, a size, a rotation, and the creature or prop that it shows.
#pragma once

#include "box/store.hpp"
#include "host/graphics.hpp"

namespace box {

struct Showcase {
  static Ref<Table> fresh();
  static Ref<Table> placed(int others);  // a piece at the next free position in three rows
  static std::optional<int> reorder(Table& stage, int index, int destination);
  static Result<Ref<Table>> add(const Value& stage, const std::vector<BoxRef>& refs, const Table& state);
  struct Row {
    Value piece, entry;
    bool missing;  // its creature is in no box any more
  };
  static std::vector<Row> resolve(const Table& state, const Value& stage);
  static float sizeOf(const Value& piece, host::Rect area);
  static std::optional<int> hit(const Value& stage, host::Rect area, float x, float y);  // the topmost piece there
  static Result<Store::State> save(const Table& state, int index, const Value& stage);
  static std::string boxMusic(const Table& state, const Value& box);
};

}  // namespace box
