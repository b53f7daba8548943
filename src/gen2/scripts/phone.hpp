// `Phone`: the player's telephone numbers, and the calls.
#pragma once

#include "gen2/scripts/world.hpp"

namespace gen2 {

struct Phone {
  static constexpr size_t MOST_NUMBERS = 10;
  static Ref<Table> book(Table& save);  // list of contacts
  static bool knows(const Table& save, std::string_view contact);
  static bool add(Table& save, std::string_view contact);  // false: no room, or there already
  static void remove(Table& save, std::string_view contact);
  // {`kind` "call" `scriptKey` | "out_of_area" | "chat" `text`, `contact`, `wrongNumber`?}
  static Ref<Table> dial(World& world, std::string_view contact);
  static void tick(World& world);  // once a minute, while the player walks about: a contact may call
};

}  // namespace gen2
