// `Crossing`: a creature that is traded to the other one of the first two generations. Neither side has more than its own cartridge, so
// both read that as the other generation would.
#pragma once

#include "box/catalog.hpp"

namespace links {

struct Crossing {
  Ref<Table> dez;     // as the other generation has it
  std::string notes;  // what it keeps and what it loses, page by page

  // `packed` has its national number, `dex`, beside what packers write. A failure says why it cannot go, in words for the players.
  static Result<Crossing> of(const Value& packed, const box::CatalogData& own, int generation);
};

}  // namespace links
