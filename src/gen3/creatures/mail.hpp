// `Mail`: letters that creatures hold. They are stored in the session's `mail`; a creature only has the index of its letter, from 0.
#pragma once

#include "gen3/creatures/creature.hpp"
#include "gen3/session/gen3_session.hpp"

namespace gen3 {

struct Mail {
  static constexpr int FIRST_ITEM = 121, LAST_ITEM = 132, OF_PARTY = 6, IN_BOX = 10;
  static bool isMailItem(int item) { return item >= FIRST_ITEM && item <= LAST_ITEM; }

  static Value of(const Gen3Session& session, const Creature& dez);  // `words` `playerName` `trainerId` `species` `itemId`; none: no letter
  static bool give(Gen3Session& session, Creature& dez, const Ref<Table>& letter);  // false: no index is free

  static void drop(Gen3Session& session, Creature& dez);        // the letter is deleted
  static bool store(Gen3Session& session, Creature& dez);       // moves letter and item into the mailbox; false: it is full
  static bool keep(Gen3Session& session, const Value& letter);  // the same for a letter that no creature holds

  // The daycare keeps a creature's letter separately, with the names shown on it.
  static Ref<Table> takeDezMailForDaycare(Gen3Session& session, Creature& dez, std::string_view player, std::string_view nickname);
  static bool giveDaycareMailToDez(Gen3Session& session, Creature& dez, const Value& kept);
};

}  // namespace gen3
