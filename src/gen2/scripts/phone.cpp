/*
 * Keeps the player's contacts as a list in the save and handles calls in both directions. For a
 * call by the player, dial only describes what happens in a table and leaves the rest to its
 * caller. For a call to the player, tick counts the minutes and starts the script of a contact in
 * the world's VM. Both respect the hours of the contact and the area the player is in.
 */
#include "gen2/scripts/phone.hpp"

#include "gen2/scripts/script_machine.hpp"
#include "gen2/session/clock.hpp"

namespace gen2 {

static constexpr int MINUTES_BETWEEN_CALLS = 30, ONE_IN = 4;

Ref<Table> Phone::book(Table& save) { return Ref<Table>(&save.child("phone")); }

// Places count from 1, so 0 is free to mean that the contact is absent or that there is no list
// yet.
static size_t placeOf(const Value& book, std::string_view contact) {
  const Table* list = book.table();
  for (size_t i = 1; list && i <= list->length(); ++i)
    if (list->get(double(i)) == contact) return i;
  return 0;
}

bool Phone::knows(const Table& save, std::string_view contact) { return placeOf(save.get("phone"), contact) > 0; }

bool Phone::add(Table& save, std::string_view contact) {
  Ref<Table> list = book(save);
  if (contact.empty() || knows(save, contact) || list->length() >= MOST_NUMBERS) return false;
  list->append(contact);
  return true;
}

// Builds a new list and puts it in the save, so a Ref that book gave out earlier still shows the
// old one.
void Phone::remove(Table& save, std::string_view contact) {
  auto rest = list();
  Ref<Table> old = book(save);
  for (size_t i = 1; i <= old->length(); ++i)
    if (old->get(double(i)) != contact) rest->append(old->get(double(i)));
  save.set("phone", rest);
}

// From `from` until before `to`, also past midnight.
static bool within(const Value& hours, int hour) {
  // A contact without hours can be reached at any time.
  if (!hours.isTable()) return true;
  const int from = hours[1].whole(), to = hours[2].whole(24);
  // Hours 9 to 17 include 9 but not 17. Hours 20 to 4 take the second form, which holds at 23 and
  // at 3 but not at 12.
  return from <= to ? hour >= from && hour < to : hour >= from || hour < to;
}

static bool outOfArea(const World& world) { return world.map->def->get("environment") == "CAVE"; }

Ref<Table> Phone::dial(World& world, std::string_view contact) {
  auto call = table({{"contact", contact}});
  const Value row = world.game.data->get("gen2EventTables")["phone"][contact];
  // The order of the tests matters: a wrong number comes before the area and the hours, and a
  // script is preferred to a plain text.
  if (!knows(*world.game.save, contact) || !row.isTable()) {
    call->set("kind", "chat");
    call->set("wrongNumber", true);
  } else if (outOfArea(world) || !within(row["hours"], Clock::now(world.game).hour)) {
    call->set("kind", "out_of_area");
  } else if (row["script"].isText()) {
    call->set("kind", "call");
    call->set("scriptKey", row["script"]);
  } else {
    call->set("kind", "chat");
    call->set("text", row["text"]);
  }
  return call;
}

void Phone::tick(World& world) {
  Game& game = world.game;
  Table& save = *game.save;
  // The count stops at 30: a stored 45 is cut to 29 and becomes 30. A call that cannot start now
  // is therefore tried again at the next tick.
  const int waited = std::clamp(save.get("phoneMinutes").whole(), 0, MINUTES_BETWEEN_CALLS - 1) + 1;
  save.set("phoneMinutes", waited);
  if (waited < MINUTES_BETWEEN_CALLS || outOfArea(world) || !world.vm || world.vm->running()) return;
  std::vector<std::string> callers;
  Ref<Table> numbers = book(save);
  for (size_t i = 1; i <= numbers->length(); ++i) {
    const std::string_view contact = numbers->get(double(i)).text();
    const Value row = game.data->get("gen2EventTables")["phone"][contact];
    // A contact who belongs to the map the player is on does not call.
    if (row["callScript"].isText() && row["map"] != world.map->id && within(row["hours"], Clock::now(game).hour))
      callers.emplace_back(contact);
  }
  // Once the wait is over, each tick has a chance of one in four. A miss does not reset the count.
  if (callers.empty() || game.random(ONE_IN) != 0) return;
  const std::string& caller = callers[size_t(game.random(int(callers.size())))];
  save.set("phoneMinutes", 0);
  // Set before the start, so that the script can tell who is calling from its first command on.
  world.vm->curPhoneCaller = caller;
  world.vm->start(game.data->get("gen2EventTables")["phone"][caller]["callScript"].text());
}

}  // namespace gen2
