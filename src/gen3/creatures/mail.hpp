// `Mail`: letters that creatures carry. The letters lie in the session's `mail`; a creature keeps the index of its own, from 0.
#pragma once

#include "gen3/creatures/creature.hpp"
#include "gen3/session/gen3_session.hpp"

namespace gen3 {

struct Mail {
  static constexpr int FIRST_ITEM = 121, LAST_ITEM = 132, OF_PARTY = 6, IN_BOX = 10;
  static bool isMailItem(int item) { return item >= FIRST_ITEM && item <= LAST_ITEM; }

  static Value of(const Gen3Session& session, const Creature& dez);  // `words` `playerName` `trainerId` `species` `itemId`; none: no letter
  static bool give(Gen3Session& session, Creature& dez, const Ref<Table>& letter);  // false: no index is free

  static void drop(Gen3Session& session, Creature& dez);        // its words are forgotten
  static bool store(Gen3Session& session, Creature& dez);       // with its paper into the mailbox; false: that is full
  static bool keep(Gen3Session& session, const Value& letter);  // the same for one that nobody carries

  // The day care keeps a letter beside its creature, with the names that it shows.
  static Ref<Table> takeDezMailForDaycare(Gen3Session& session, Creature& dez, std::string_view player, std::string_view nickname);
  static bool giveDaycareMailToDez(Gen3Session& session, Creature& dez, const Value& kept);
};

}  // namespace gen3
