// `Conversion`: converts a creature to another generation. Used by the box, by trades between generations 1 and 2, and for creatures that
// return from the islands. The original stays unchanged.
#pragma once

#include <string>
#include <vector>

#include "base/result.hpp"
#include "box/catalog.hpp"

namespace box {

struct Conversion {
  static constexpr int OBEYS_BY_FATE = 151;  // the species that obeys only after a fateful encounter
  struct Refusal {
    std::string message;
    std::vector<std::string> missing{};  // set if only these moves prevent the conversion
  };
  // A generation 3 personality with the given looks: gender "male", "female" or "unknown", and the letter, from 0, of the species that has
  // letter forms. `trainer`: id and secret id combined with XOR. None: no personality fits.
  static std::optional<uint32_t> personality(int trainer, int ratio, std::string_view gender, bool shiny, std::optional<int> letter,
                                             int nature);

  // `entry`: {`dez`, `archives`?, `markings`?}. Values of its newest earlier form in that generation are restored where both still agree.
  // `moves`: replace its own.
  static tl::expected<Ref<Table>, Refusal> convert(const Value& entry, const CatalogData& from, const CatalogData& to,
                                                   const Value& moves = {});
  static Value earlier(const Value& entry, int generation);  // its newest form in that generation; none: it never had one
};

}  // namespace box
