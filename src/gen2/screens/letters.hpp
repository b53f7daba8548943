// `Letters`: mail is written as it is given to a creature, read, taken off again, and kept in the mailbox of every computer.
#pragma once

#include "gen2/creatures/mail.hpp"
#include "gen2/session/dialogue.hpp"

namespace gen2 {

struct Letters {
  // Asks for the text if the item is mail. False: none was written, so the item is not given.
  static bool write(Dialogue& talk, std::string_view item, Value& letter);
  static void hand(Game& game, const Ref<Dez>& dez, const std::optional<std::string>& item, const Value& letter = {});
  static void read(Dialogue& talk, const Value& letter);
  static void takeOff(Dialogue& talk, const Ref<Dez>& dez);
  static void mailbox(Dialogue& talk);
  static Value of(Game& game, const Ref<Dez>& dez);
};

}  // namespace gen2
