#pragma once

#include "gen2/creatures/dez.hpp"

namespace gen2 {

// Mail {`item`, `text`, `author`, `authorId`}: one for each place in the party, and ten in the mailbox.
struct Mail {
  static constexpr int BOX_SIZE = 10;

  static bool isMail(std::string_view item) { return item.ends_with("_MAIL"); }
  static bool dezHoldsMail(const Dez& dez) { return dez.item && isMail(*dez.item); }

  static Ref<Table> held(Table& save);    // by place in the party
  static Ref<Table> stored(Table& save);  // in the order in which they came
  static void swap(Table& save, int one, int other);
};

// A member leaves the party: its mail goes with it, and the mail of those behind it moves up by one place.
void leaveParty(Table& save, int slot);

}  // namespace gen2
