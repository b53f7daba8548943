// `Downgrade`: converts creatures of generation 3 for a battle in generation 2: only species and moves that it knows, no abilities.
#pragma once

#include "base/table.hpp"

namespace gen3 {

struct Downgrade {
  static constexpr int LAST = 251;  // the highest number of a species, and of a move, in generation 2

  static Value moveToHost(const Value& move);        // a number, or the name of a newer move; none: no move
  static Value speciesToHost(const Value& species);  // none: unknown there
  static Ref<Table> foePayload(const Value& foe);    // null: its species is unknown there

  struct Replaced {  // a move that does not exist there
    int partySlot, moveSlot;
    Value own, instead;
  };
  struct View {
    Ref<Table> party = list();
    std::vector<Replaced> replaced;  // PP used by the replacement have to be written back to the original move
  };
  // `overlay`: the session's replaced moves, by party place and move slot.
  static View playerBattleView(const Value& party, const Value& overlay);

  static Ref<Table> lent();  // these functions for mods, and `writebackPlayerPp`, which writes used PP back
};

}  // namespace gen3
