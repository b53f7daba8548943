// `GiftEggs`: eggs that a save of generation 3 earns, one after another, by depositing creatures in the warehouse. Withdrawing them later
// does not undo what was reached.
#pragma once

#include <array>
#include <optional>

#include "box/catalog.hpp"
#include "box/source.hpp"
#include "box/store.hpp"

namespace box {

struct GiftEggs {
  struct Award {
    int national, threshold;   // how many of the player's creatures must be in the warehouse
    std::array<int, 4> moves;  // 0: none
  };
  static constexpr Award AWARDS[] = {
      {333, 0, {64, 45, 206}}, {263, 100, {33, 45, 39, 245}}, {300, 500, {45, 33, 39, 6}}, {172, 1499, {84, 204, 57}}};

  static std::optional<uint32_t> trainerId(const Value& save);  // id and secret id; none: the save has no secret id
  static std::string identity(const BoxSource& source, const Value& save);
  static int flags(const Value& save) { return save["boxFlags"].whole(); }
  static void claim(Table& save, int award);

  struct Progress {
    int current = 0, peak = 0, nextAward = 1;  // `nextAward` counts from 1; beyond the last one all eggs are taken
    std::string key;
    bool eligible = false;
  };
  static Result<Progress> progress(const Table& state, const BoxSource& source, const Value& save);
  static void recordProgress(Draft& next, const BoxSource& source, const Value& save);

  struct Egg {
    Ref<Table> dez;
    uint32_t seed;  // the random seed after the egg's four draws
  };
  static Result<Egg> create(const CatalogData& data, int award, uint32_t seed);
};

}  // namespace box
