// `Migration`: creatures of the warehouse take the form of another generation, and take back an earlier one. He sees first what becomes of
// each; what he agreed to is what happens, or nothing.
#pragma once

#include "box/conversion_notes.hpp"
#include "box/store.hpp"

namespace box {

struct Migration {
  using Moves = std::map<double, Ref<Table>>;  // by the id of an entry: what it shall know instead of its own
  struct Row {
    Value entry;  // as it stands now
    std::string name;
    Ref<Table> converted;              // null: refused
    std::string refusal;               // why
    std::vector<std::string> missing;  // only these moves stand in its way
    ConversionNotes notes;
    bool recommended = false;  // with other moves than its own
  };
  struct Preview {
    double revision = 0;
    std::string destination;  // an edition
    std::vector<BoxRef> refs;
    Moves moves;
    std::vector<Row> rows;
    bool allowed = true;
  };
  static Result<Preview> preview(const Table& state, Catalog& catalog, const std::vector<BoxRef>& refs, std::string_view edition,
                                 const Moves& moves = {});
  // For whom moves stand in the way: the last ones that its species learns over there. `failed`: names of those who learn none.
  static Moves recommended(const Preview& preview, Catalog& catalog, std::vector<std::string>* failed = nullptr);

  static Result<Store::State> apply(const Table& state, Catalog& catalog, const Preview& agreed);
  static Result<Store::State> restore(const Table& state, Catalog& catalog, BoxRef ref, int form);  // its earlier forms, from 1

  struct NatureStep {
    std::string_view nature;
    int add;  // so much experience more, and it would have this one
  };
  static std::vector<NatureStep> natureSteps(int experience);
};

}  // namespace box
