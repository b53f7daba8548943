// `Downgrade`: creatures of generation 3 as an engine of generation 2 can take them: its species, its moves, no abilities.
#pragma once

#include "base/table.hpp"

namespace gen3 {

struct Downgrade {
  static constexpr int LAST = 251;  // of both

  static Value moveToHost(const Value& move);        // a number, or a name of its own; none: no move
  static Value speciesToHost(const Value& species);  // none: it can't be shown there
  static Ref<Table> foePayload(const Value& foe);    // null: likewise

  struct Replaced {  // a move that somebody can't have there
    int partySlot, moveSlot;
    Value own, instead;
  };
  struct View {
    Ref<Table> party = list();
    std::vector<Replaced> replaced;  // their PP are to be written back to the own ones
  };
  // `overlay`: moves that the session keeps beside its creatures, by place and slot.
  static View playerBattleView(const Value& party, const Value& overlay);

  static Ref<Table> lent();  // all this for mods, and `writebackPlayerPp`: what was spent there is spent here
};

}  // namespace gen3
