// `Records`: party and boxes of a save, the same way in all three generations. A box of generation 3 keeps its gaps, the others close up; a
// place may stand under 3 or "3". Saves that are given stay as they are.
#pragma once

#include <string>
#include <vector>

#include "base/result.hpp"
#include "box/catalog.hpp"

namespace box {

struct PcRef {
  bool party = false;
  int box = 0, index = 0;  // from 1; the party has no box
  bool operator==(const PcRef&) const = default;
};

struct Records {
  static constexpr int PARTY = 6;
  static constexpr int boxCount(int generation) { return generation == 1 ? 12 : 14; }
  static constexpr int slotCount(int generation) { return generation == 3 ? 30 : 20; }

  static std::string boxName(const Value& save, int generation, int box);
  static Value at(const Value& save, int generation, PcRef place);
  struct Row {
    PcRef place;
    Value dez;
    std::string source;  // "Party", else the box
  };
  static std::vector<Row> candidates(const Value& save, int generation);  // everybody
  static std::string identity(int generation, const Value& dez);          // by which one is known when it comes back; empty: by nothing

  static void enterBox(const CatalogData& data, Table& dez);
  static void leaveBox(const CatalogData& data, Table& dez);
  static void registerReceived(Table& save, int generation, const Value& dez);

  static Result<Ref<Table>> remove(const Value& save, int generation, const std::vector<PcRef>& refs);
  static Result<Ref<Table>> insert(const Value& save, int generation, int box, const std::vector<Value>& creatures);

  // --- of a copy that is being changed
  static Table& party(Table& save) { return save.child("party"); }
  static Table& openBox(Table& save, int generation, int box);  // the places of a box, made where there is none
  static Value inSlot(const Value& places, int slot);
  static void setSlot(Table& places, int slot, const Value& dez);
  static void clearMail(Table& save, int member);  // generation 2
};

}  // namespace box
