// `Organizer`: sorts the warehouse, or the PC of a save, by an `OrganizerConfig`. It first plans where every creature goes, to show a
// preview. Arguments are never changed.
#pragma once

#include <set>

#include "box/organizer_config.hpp"
#include "box/store.hpp"

namespace box {

class Catalog;

struct Organizer {
  struct Layout {
    int count = 0, capacity = 0;
    bool compact = false;            // its boxes cannot have gaps
    std::vector<Store::Found> rows;  // every creature, box by box
    std::vector<std::string> names;  // of the boxes
  };
  static Layout warehouse(const Table& state);
  static Result<Layout> game(const Value& save, std::string_view version, Catalog& catalog);

  struct Analysis {
    std::vector<int> rules;  // the rule that takes each row, from 1; 0: none
    std::vector<int> ruleCounts;
    int remaining = 0, total = 0;  // `remaining`: creatures that no rule takes
    std::set<int> reserved;        // boxes used by rules
    std::vector<int> freeBoxes;
  };
  static Result<Analysis> analyze(const Layout& layout, const Value& config);

  struct Report {
    int total = 0, moved = 0;
    std::vector<int> ruleCounts;
    struct Box {
      std::string name;
      int before = 0, after = 0, capacity = 0, moved = 0;
    };
    std::vector<Box> boxes;
    struct Assignment {
      BoxRef from, to;
      Value entry;
      bool moved() const { return !(from == to); }
    };
    std::vector<Assignment> assignments;  // every creature, in its new order
  };
  static Result<Report> plan(const Layout& layout, const Value& config);

  struct Arranged {
    Ref<Table> next;  // the warehouse, or the save
    Report report;
  };
  static Result<Arranged> applyWarehouse(const Table& state, const Value& config);
  static Result<Arranged> applyGame(const Value& save, std::string_view version, Catalog& catalog, const Value& config);
};

}  // namespace box
