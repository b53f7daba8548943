// `Letters`: written as one is handed over, read, taken off again, kept in the mailbox of every computer.
#pragma once

#include "gen2/creatures/mail.hpp"
#include "gen2/session/dialogue.hpp"

namespace gen2 {

struct Letters {
  // Asks for the words where the item is a letter. False: there were none, so nobody gets it.
  static bool write(Dialogue& talk, std::string_view item, Value& letter);
  static void hand(Game& game, const Ref<Dez>& dez, const std::optional<std::string>& item, const Value& letter = {});
  static void read(Dialogue& talk, const Value& letter);
  static void takeOff(Dialogue& talk, const Ref<Dez>& dez);
  static void mailbox(Dialogue& talk);
  static Value of(Game& game, const Ref<Dez>& dez);
};

}  // namespace gen2
