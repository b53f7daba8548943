// `Storage`: the boxes of the player's PC. They stand in the session: `currentBox`, `boxes` with `name`, `wallpaper` and `mons`, where gaps
// are kept, and `items`.
#pragma once

#include "gen3/creatures/kivvet.hpp"

namespace gen3 {

struct Storage {
  static constexpr int BOXES = 14, SLOTS = 30;
  struct Place {
    int box, slot;  // from 1
  };

  static Table& ensure(Gen3Session& session);                  // every box stands there afterwards
  static std::optional<Place> openSlot(Gen3Session& session);  // from the current box on, then round; none: full
  static std::optional<Place> deposit(Gen3Session& session, const Ref<Creature>& dez, const Kivvet& kivvet);
  static Ref<Creature> at(Gen3Session& session, Place place, const Kivvet& kivvet);
  static void fullHealDez(Creature& dez, const Kivvet& ofEdition);  // as whatever goes into a box
  // Where the creature went: the box that the last deposit found.
  static std::string pcTransferMessage(const core::Strings& strings, std::string_view name, const Gen3Session& session, Place place);

  // Inside another generation's game: its side record keeps the boxes. `pc` and `items` are of older ones; each may be missing.
  static Ref<Table> restore(const Value& storage, const Value& pc, const Value& items);
  static Ref<Table> serialize(const Value& storage) { return deepCopy(storage).table(); }
};

}  // namespace gen3
