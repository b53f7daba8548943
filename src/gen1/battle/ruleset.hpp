// `Ruleset`: the switches of one battle, as data. The code that reads a switch decides what an absent key means.
#pragma once

#include "base/object.hpp"

namespace gen1 {

struct Ruleset {
  Ref<Table> record;  // null: a battle without one

  // An absent key counts as on / as off.
  bool onUnlessFalse(std::string_view key) const { return !record || !record->get(key).is(false); }
  bool onOnlyIfTrue(std::string_view key) const { return record && record->get(key).is(true); }
  int number(std::string_view key, int otherwise) const { return record ? record->get(key).whole(otherwise) : otherwise; }

  bool operator==(const Ruleset&) const = default;

  static Ref<Table> builtIns();  // "gen1_faithful", "modern_clean"
};

}  // namespace gen1

namespace base {
template <>
struct As<gen1::Ruleset> {  // mods see the record itself
  static Value get(const gen1::Ruleset& rules) { return rules.record; }
  static bool set(gen1::Ruleset& rules, const Value& value) { return As<Ref<Table>>::set(rules.record, value); }
};
}  // namespace base
