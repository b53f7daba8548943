// `ConversionNotes`: what a creature keeps and what it loses on its way into another generation, told before it goes.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "box/catalog.hpp"

namespace box {

struct ConversionNotes {
  enum class Tone { Plain, New, Kept, Lost };
  struct Fact {
    std::string label, value;
    Tone tone = Tone::Plain;
    bool operator==(const Fact&) const = default;
  };
  std::vector<std::string> lines;
  std::vector<Fact> facts;
  std::optional<int> natureExp;  // its nature came from this experience
  bool operator==(const ConversionNotes&) const = default;

  // `made`: what `Conversion` made of this entry. `replaced`: with other moves than its own.
  static ConversionNotes of(const Value& entry, const Value& made, const CatalogData& from, const CatalogData& to, bool replaced);
};

}  // namespace box
