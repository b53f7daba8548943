// `Organizer`: puts the warehouse, or the PC of a save, in order as an `OrganizerConfig` says. It plans first and tells where everybody
// would go; what is given to it stays as it is.
#pragma once

#include <set>

#include "box/organizer_config.hpp"
#include "box/store.hpp"

namespace box {

class Catalog;

struct Organizer {
  struct Layout {
    int count = 0, capacity = 0;
    bool compact = false;            // its boxes have no holes
    std::vector<Store::Found> rows;  // who is there, box by box
    std::vector<std::string> names;  // of its boxes
  };
  static Layout warehouse(const Table& state);
  static Result<Layout> game(const Value& save, std::string_view version, Catalog& catalog);

  struct Analysis {
    std::vector<int> rules;  // of each row, from 1; 0: none takes him
    std::vector<int> ruleCounts;
    int remaining = 0, total = 0;  // whom no rule takes
    std::set<int> reserved;        // boxes of some rule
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
    std::vector<Assignment> assignments;  // everybody, box by box as it will be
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
