// `Migration`: converts creatures of the warehouse to another generation, and restores earlier forms. The player first sees a preview;
// `apply` does exactly what it showed, or nothing.
#pragma once

#include "box/conversion_notes.hpp"
#include "box/store.hpp"

namespace box {

struct Migration {
  using Moves = std::map<double, Ref<Table>>;  // replacement moves by entry id
  struct Row {
    Value entry;  // unchanged
    std::string name;
    Ref<Table> converted;              // null: refused
    std::string refusal;               // the reason
    std::vector<std::string> missing;  // set if only these moves prevent the conversion
    ConversionNotes notes;
    bool recommended = false;  // its moves were replaced
  };
  struct Preview {
    double revision = 0;
    std::string destination;  // the edition
    std::vector<BoxRef> refs;
    Moves moves;
    std::vector<Row> rows;
    bool allowed = true;
  };
  static Result<Preview> preview(const Table& state, Catalog& catalog, const std::vector<BoxRef>& refs, std::string_view edition,
                                 const Moves& moves = {});
  // For entries whose moves prevent the conversion: the last moves that the species learns in that edition. `failed`: names of those that
  // learn none.
  static Moves recommended(const Preview& preview, Catalog& catalog, std::vector<std::string>* failed = nullptr);

  static Result<Store::State> apply(const Table& state, Catalog& catalog, const Preview& agreed);
  static Result<Store::State> restore(const Table& state, Catalog& catalog, BoxRef ref, int form);  // an earlier form, from 1

  struct NatureStep {
    std::string_view nature;
    int add;  // the experience that must be added to get this nature
  };
  static std::vector<NatureStep> natureSteps(int experience);
};

}  // namespace box
