// `ConversionNotes`: what a creature would keep and lose in a conversion, shown to the player beforehand.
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
  std::optional<int> natureExp;  // the experience from which its nature was derived
  bool operator==(const ConversionNotes&) const = default;

  // `made`: what `Conversion` returned for this entry. `replaced`: its moves were replaced.
  static ConversionNotes of(const Value& entry, const Value& made, const CatalogData& from, const CatalogData& to, bool replaced);
};

}  // namespace box
