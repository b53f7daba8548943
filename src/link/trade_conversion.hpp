// `TradeConversion`: converts a creature that is traded between generations 1 and 2. Each machine has only its own cartridge's data, so
// both use that data for the other generation too.
#pragma once

#include "box/catalog.hpp"

namespace links {

struct TradeConversion {
  Ref<Table> dez;     // as the other generation stores it
  std::string notes;  // what changes about the creature, page by page

  // `packed` also has the national number, `dex`. A failure says in words for the player why the creature cannot be traded.
  static Result<TradeConversion> of(const Value& packed, const box::CatalogData& own, int generation);
};

}  // namespace links
