#pragma once

#include "gen2/creatures/dez.hpp"

namespace gen2 {

// Letters {`item`, `text`, `author`, `authorId`}: one for each place in the party, and ten at home.
struct Mail {
  static constexpr int BOX_SIZE = 10;

  static bool isMail(std::string_view item) { return item.ends_with("_MAIL"); }
  static bool dezHoldsMail(const Dez& dez) { return dez.item && isMail(*dez.item); }

  static Ref<Table> held(Table& save);    // by place in the party
  static Ref<Table> stored(Table& save);  // in the order in which they came
  static void swap(Table& save, int one, int other);
};

// A member leaves the party: its letter goes with it, and those behind it move up by one place.
void leaveParty(Table& save, int slot);

}  // namespace gen2
