// `Conversion`: a creature as another generation has it. The one road of the box, of trades between the first two generations, and of those
// who come home from the islands. Nothing that is given to it changes.
#pragma once

#include <string>
#include <vector>

#include "base/result.hpp"
#include "box/catalog.hpp"

namespace box {

struct Conversion {
  static constexpr int OBEYS_BY_FATE = 151;  // a species that follows nobody unless its meeting was fated
  struct Refusal {
    std::string message;
    std::vector<std::string> missing{};  // only these moves stand in the way
  };
  // One of the third generation that looks so: gender "male", "female" or "unknown", and the letter, from 0, of the species that has one.
  // `trainer`: the ids of its trainer, the secret one folded in. None: nothing does.
  static std::optional<uint32_t> personality(int trainer, int ratio, std::string_view gender, bool shiny, std::optional<int> letter,
                                             int nature);

  // `entry`: {`dez`, `archives`?, `markings`?}. Of its earlier forms the newest of that generation gives back what both still agree on.
  // `moves`: taken in place of its own.
  static tl::expected<Ref<Table>, Refusal> convert(const Value& entry, const CatalogData& from, const CatalogData& to,
                                                   const Value& moves = {});
  static Value earlier(const Value& entry, int generation);  // its newest form there; none: it never was
};

}  // namespace box
