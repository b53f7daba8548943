// `TrainerIdentity`: who plays a save, who owned a creature first, and how one that changes its trainer stays what it is. One key names a
// player in every generation.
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
  static std::optional<int> u16(const Value& value);  // its low half; none: that is no number of this kind
  static std::optional<uint32_t> packed(const Value& id, const Value& secretId);
  static std::string nameOf(const Value& save, int generation);  // empty: nobody knows
  static std::optional<std::string> dezName(const Value& dez);
  static std::optional<int> rawId(const Value& dez, int generation);
  static std::optional<TrainerProfile> profile(const Value& save, int generation);

  static std::string key(int generation, int id, std::string_view name, int secretId);
  // `local`: who plays the save in which the record lies.
  static const TrainerProfile* owner(const Value& dez, int generation, const Owners& owners, const TrainerProfile* local);

  static Result<uint32_t> personality(const Value& dez, const TrainerProfile& target);
  static Result<std::string> nameCodes(std::string_view name, int generation);
  static Result<bool> rename(Table& dez, std::string_view name, int generation);  // true: it had another
  static std::string hex(std::string_view bytes);
  static void writeRawId(Table& dez, int generation, int id);  // into `cartRaw`, where there is one
};

}  // namespace box
