// `CardFile`: the save of a companion game on its memory card, which keeps 25 boxes as well. One is read into an empty warehouse and stays
// its template: the warehouse goes back into it, over the older of its two banks, so that the card still has what it had.
#pragma once

#include "box/catalog.hpp"
#include "box/store.hpp"

namespace box {

struct CardFile {
  static constexpr size_t SIZE = 0x76000, HEADER = 64, BLOCK = 0x2000, BODY = 0x1FF0;

  static uint32_t checksum(std::string_view block);
  struct Card {
    std::string header, data;  // no header: of a bare save
    std::string image;         // what the newer bank says
    int bank = 0;
    uint32_t counter = 0;
    bool recovered = false;  // the other bank is damaged
    bool japanese = false;
  };
  static Result<Card> decode(const Catalog& catalog, std::string_view bytes);

  struct Imported {
    Store::State state;
    std::string notice;  // empty: all was well
  };
  static Result<Imported> import(const Table& state, Catalog& catalog, std::string_view bytes);
  static Result<std::string> write(const Table& state, Catalog& catalog);
};

}  // namespace box
