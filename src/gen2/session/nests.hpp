// `Nests`: the places on the region's map, and where a species lives.
#pragma once

#include "base/table.hpp"

namespace gen2 {

struct Nests {
  static Value landmarkId(const Value& data, const Value& index);                   // a map's byte → id, or none
  static std::vector<std::string> of(const Value& data, std::string_view species);  // places, each once
};

}  // namespace gen2
