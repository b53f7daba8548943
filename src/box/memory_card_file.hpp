// `MemoryCardFile`: reads and writes the memory card save of a companion game that also stores 25 boxes. It is imported into an empty
// warehouse and kept as a template; exporting writes the warehouse into the older of its two banks, so the previous state stays on the
// card.
#pragma once

#include "box/catalog.hpp"
#include "box/store.hpp"

namespace box {

struct MemoryCardFile {
  static constexpr size_t SIZE = 0x76000, HEADER = 64, BLOCK = 0x2000, BODY = 0x1FF0;

  static uint32_t checksum(std::string_view block);
  struct Card {
    std::string header, data;  // `header` empty: a save without the card's file header
    std::string image;         // the contents of the newer bank
    int bank = 0;
    uint32_t counter = 0;
    bool recovered = false;  // the other bank is damaged
    bool japanese = false;
  };
  static Result<Card> decode(const Catalog& catalog, std::string_view bytes);

  struct Imported {
    Store::State state;
    std::string notice;  // empty: nothing to report
  };
  static Result<Imported> import(const Table& state, Catalog& catalog, std::string_view bytes);
  static Result<std::string> write(const Table& state, Catalog& catalog);
};

}  // namespace box
