// `SavedCreatures`: reads and changes party and boxes of a save, with one interface for all three generations. Boxes of generation 3 may
// have gaps, the others have none; a slot's key may be 3 or "3". Arguments are never changed.
#pragma once

#include <string>
#include <vector>

#include "base/result.hpp"
#include "box/catalog.hpp"

namespace box {

struct PcRef {
  bool party = false;
  int box = 0, index = 0;  // from 1; the party has `box` 0
  bool operator==(const PcRef&) const = default;
};

struct SavedCreatures {
  static constexpr int PARTY = 6;
  static constexpr int boxCount(int generation) { return generation == 1 ? 12 : 14; }
  static constexpr int slotCount(int generation) { return generation == 3 ? 30 : 20; }

  static std::string boxName(const Value& save, int generation, int box);
  static Value at(const Value& save, int generation, PcRef place);
  struct Row {
    PcRef place;
    Value dez;
    std::string source;  // "Party", or the box's name
  };
  static std::vector<Row> candidates(const Value& save, int generation);  // all creatures of the save
  static std::string identity(int generation, const Value& dez);  // recognises a creature that returns to the box; empty: impossible

  static void enterBox(const CatalogData& data, Table& dez);
  static void leaveBox(const CatalogData& data, Table& dez);
  static void registerReceived(Table& save, int generation, const Value& dez);

  static Result<Ref<Table>> remove(const Value& save, int generation, const std::vector<PcRef>& refs);
  static Result<Ref<Table>> insert(const Value& save, int generation, int box, const std::vector<Value>& creatures);

  // --- for a copy of the save
  static Table& party(Table& save) { return save.child("party"); }
  static Table& openBox(Table& save, int generation, int box);  // the slots of a box, which is created if missing
  static Value inSlot(const Value& places, int slot);
  static void setSlot(Table& places, int slot, const Value& dez);
  static void clearMail(Table& save, int member);  // generation 2
};

}  // namespace box
