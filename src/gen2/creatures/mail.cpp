/*
 * Reads and rearranges the save's letters, whose place numbers in the party list match those of
 * its members.
 */
#include "gen2/creatures/mail.hpp"

namespace gen2 {

static Ref<Table> lettersAt(Table& save, std::string_view where) { return Ref<Table>(&save.child("mail").child(where)); }

Ref<Table> Mail::held(Table& save) { return lettersAt(save, "party"); }
Ref<Table> Mail::stored(Table& save) { return lettersAt(save, "box"); }

void Mail::swap(Table& save, int one, int other) {
  const Ref<Table> letters = held(save);
  const Value first = letters->get(one);
  letters->set(one, letters->get(other));
  letters->set(other, first);
}

// With four members and slot 2, places 3 and 4 move up, the leaving letter is swapped down to
// place 4, and that place is cleared.
void leaveParty(Table& save, int slot) {
  Table& party = save.child("party");
  const int last = int(party.length());
  for (int i = slot; i < last; ++i) {
    party.set(i, party.get(i + 1));
    Mail::swap(save, i, i + 1);
  }
  party.set(last, {});
  Mail::held(save)->set(last, {});
}

}  // namespace gen2
