// `TrainerIdentity`: identifies the trainer of a save and the original trainer of a creature, and changes a creature's trainer while it
// keeps its looks. One key identifies a player in every generation.
#pragma once

#include <map>
#include <optional>
#include <string>

#include "base/result.hpp"
#include "base/table.hpp"

namespace box {

struct TrainerProfile {
  int id = 0;              // 16 bits
  std::optional<int> sid;  // generation 3 only
  std::string name;
  bool operator==(const TrainerProfile&) const = default;
};
using Owners = std::map<std::string, TrainerProfile, std::less<>>;  // by key

struct TrainerIdentity {
  static std::optional<int> u16(const Value& value);  // the lower 16 bits; none: not a non-negative integer
  static std::optional<uint32_t> packed(const Value& id, const Value& secretId);
  static std::string nameOf(const Value& save, int generation);  // empty: unknown
  static std::optional<std::string> dezName(const Value& dez);
  static std::optional<int> rawId(const Value& dez, int generation);
  static std::optional<TrainerProfile> profile(const Value& save, int generation);

  static std::string key(int generation, int id, std::string_view name, int secretId);
  // `local`: the trainer of the save that contains the record.
  static const TrainerProfile* owner(const Value& dez, int generation, const Owners& owners, const TrainerProfile* local);

  static Result<uint32_t> personality(const Value& dez, const TrainerProfile& target);
  static Result<std::string> nameCodes(std::string_view name, int generation);
  static Result<bool> rename(Table& dez, std::string_view name, int generation);  // true: the name has changed
  static std::string hex(std::string_view bytes);
  static void writeRawId(Table& dez, int generation, int id);  // changes the id in `cartRaw`, if the record has it
};

}  // namespace box
