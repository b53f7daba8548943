// `Storage`: the boxes of the player's PC. The session's `storage` has `currentBox`, `items` and `boxes` with `name`, `wallpaper` and
// `mons`, which may have gaps.
#pragma once

#include "gen3/creatures/kivvet.hpp"

namespace gen3 {

struct Storage {
  static constexpr int BOXES = 14, SLOTS = 30;
  struct Place {
    int box, slot;  // from 1
  };

  static Table& ensure(Gen3Session& session);                  // creates missing boxes
  static std::optional<Place> openSlot(Gen3Session& session);  // the first free one from the current box on; none: full
  static std::optional<Place> deposit(Gen3Session& session, const Ref<Creature>& dez, const Kivvet& kivvet);
  static Ref<Creature> at(Gen3Session& session, Place place, const Kivvet& kivvet);
  static void fullHealDez(Creature& dez, const Kivvet& ofEdition);  // full HP and PP, no status: done to everything that goes into a box
  // The message that says in which box a creature was stored.
  static std::string pcTransferMessage(const core::Strings& strings, std::string_view name, const Gen3Session& session, Place place);

  // Boxes kept in another generation's save. `pc` and `items` come from older versions of that record; each may be missing.
  static Ref<Table> restore(const Value& storage, const Value& pc, const Value& items);
  static Ref<Table> serialize(const Value& storage) { return deepCopy(storage).table(); }
};

}  // namespace gen3
