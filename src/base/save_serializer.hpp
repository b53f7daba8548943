// `SaveSerializer`: the data-only text form of every file the program keeps: "return ", one value, a line feed. The writer's text depends
// on content alone, never on the order of insertion: equal trees give equal bytes. The reader takes exactly what the writer makes and never
// runs anything.
#pragma once

#include <optional>

#include "base/result.hpp"
#include "base/value.hpp"

namespace base {

struct SaveSerializer {
  struct Limits {
    std::optional<size_t> maxBytes, maxNodes, maxStringBytes, maxTableEntries;
    int maxDepth = 128;          // the root table is depth 1
    bool allowComments = false;  // "--" to the end of the line
    bool allowArray = false;     // entries without a key
    std::string_view rootName = "save";
  };

  // Records that are data are written as tables. Refuses what `decode` could not read back: functions, other
  // records, numbers that are not finite, deep nesting.
  static Result<std::string> encode(const Value& value);
  static Result<Ref<Table>> decode(std::string_view text, const Limits& limits);
  static Result<Ref<Table>> decode(std::string_view text) { return decode(text, Limits()); }
};

}  // namespace base
