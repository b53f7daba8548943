#include "gen3/creatures/mail.hpp"

namespace gen3 {

static bool hasMail(const Creature& dez) { return dez.mail && *dez.mail >= 0 && *dez.mail != Creature::NO_MAIL; }

Value Mail::of(const Gen3Session& session, const Creature& dez) {
  const Value letter = session.mail && hasMail(dez) ? session.mail->get(*dez.mail + 1) : Value();
  return letter.isTable() ? letter : Value();
}

bool Mail::give(Gen3Session& session, Creature& dez, const Ref<Table>& letter) {
  if (!session.mail) session.mail = table();
  for (int index = 0; index < OF_PARTY; ++index) {
    if (session.mail->get(index + 1).truthy()) continue;
    session.mail->set(index + 1, letter);
    dez.mail = index;
    if (const int item = letter->get("itemId").whole()) dez.heldItem = item;
    return true;
  }
  return false;
}

void Mail::drop(Gen3Session& session, Creature& dez) {
  if (session.mail && hasMail(dez)) session.mail->set(*dez.mail + 1, {});
  dez.mail.reset();
}

bool Mail::keep(Gen3Session& session, const Value& letter) {
  if (!session.mail) session.mail = table();
  for (int slot = OF_PARTY + 1; letter.isTable() && slot <= OF_PARTY + IN_BOX; ++slot)
    if (!session.mail->get(slot).truthy()) {
      session.mail->set(slot, letter);
      return true;
    }
  return false;
}

bool Mail::store(Gen3Session& session, Creature& dez) {
  if (!keep(session, of(session, dez))) return false;
  drop(session, dez);
  dez.heldItem = 0;
  return true;
}

Ref<Table> Mail::takeDezMailForDaycare(Gen3Session& session, Creature& dez, std::string_view player, std::string_view nickname) {
  const Value letter = of(session, dez);
  if (letter.isNone() || !isMailItem(dez.heldItem)) return nullptr;
  session.mail->set(*dez.mail + 1, {});
  dez.mail.reset();
  dez.heldItem = 0;
  return table({{"message", letter}, {"playerName", player}, {"nickname", nickname}});
}

bool Mail::giveDaycareMailToDez(Gen3Session& session, Creature& dez, const Value& kept) {
  const Ref<Table> letter = kept["message"].table();
  return letter && give(session, dez, letter);
}

}  // namespace gen3
