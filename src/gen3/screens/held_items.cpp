/*
 * Runs the conversations in which a party creature gets, gives back or reads what it holds. Each
 * function goes through its questions in order, as `talk` returns every answer, and leaves at the
 * first refusal. The rules and the actual exchange are in `ItemUse`, the words of a letter in
 * `Mail`, so mail needs a change in both.
 */
#include "gen3/screens/held_items.hpp"

#include "gen3/creatures/mail.hpp"
#include "gen3/creatures/party.hpp"

namespace gen3 {

void giveHeldItem(Talk& talk, const Value& item, int place, ItemUse::Source source) {
  Game& game = talk.game;
  const Ref<Creature> dez = Party::at(*game.session, place, game.kivvet);
  if (dez && dez->egg()) return talk.refuse(game.strings("An egg can't carry anything."));
  // Only "give" goes straight on; "switch" needs the player's consent, and a no ends the talk
  // silently. Any other kind is a refusal with its own text.
  const ItemUse::Check check = game.itemUse->checkGive(item, place);
  if (check.kind == "switch" && !talk.ask(check.text)) return;
  if (check.kind != "switch" && check.kind != "give") return talk.refuse(check.text);
  const int number = game.itemsData->toNumericId(item).value_or(0);
  Value words;
  if (Mail::isMailItem(number)) {  // only now, so that no creature holds empty mail when the page is closed in the middle
    words = talk.open("mail_composer", table({{"item", number}}));
    // Anything but a table means that no letter was written, and nothing has changed hands yet.
    if (!words.isTable()) return talk.say(game.strings("The paper stays in the bag."));
  }
  const Used given = game.itemUse->giveToDez(item, place, source);
  if (!given.ok) return talk.refuse(given.text);
  // `words` is a table only for mail. It is attached after the item was given, so a failure above
  // leaves no letter behind.
  if (words.isTable())
    Mail::give(*game.session, *dez,
               table({{"words", words},
                      {"playerName", game.session->name},
                      {"trainerId", game.session->trainerId},
                      {"species", dez->species},
                      {"itemId", number}}));
  talk.say(given.text);
}

void showHeldItemMenu(Talk& talk, int place) {
  Game& game = talk.game;
  const int row = talk.menu(game.strings("What about its things?"), {game.strings("GIVE"), game.strings("TAKE"), game.strings("CANCEL")});
  if (row == 1) {
    const Used taken = game.itemUse->takeFromDez(place);
    if (taken.ok)
      talk.say(taken.text);
    else
      talk.refuse(taken.text);
    return;
  }
  if (row != 0) return;
  const Value item = talk.open("bag_menu", table({{"mode", "give"}}), "onPick");
  // Nothing was picked if the bag returns none.
  if (!item.isNone()) giveHeldItem(talk, item, place, ItemUse::Source::Party);
}

// `place` must hold a creature, as each choice but CANCEL works on it.
void showMailMenu(Talk& talk, int place) {
  Game& game = talk.game;
  const Ref<Creature> dez = Party::at(*game.session, place, game.kivvet);
  const int row = talk.menu(game.strings("What about the letter?"),
                            {game.strings("READ"), game.strings("TAKE"), game.strings("INTO THE PC"), game.strings("CANCEL")});
  if (row == 0) talk.open("mail_reader", table({{"message", Mail::of(*game.session, *dez)}}));
  if (row == 1 && talk.ask(game.strings("The words will be lost. Take it all the same?"))) {
    // The item goes first: if it cannot be taken, the letter keeps its words.
    const Used taken = game.itemUse->takeFromDez(place);
    if (!taken.ok) return talk.refuse(taken.text);
    Mail::drop(*game.session, *dez);
    talk.say(taken.text);
  }
  // READ and TAKE also end here; only the mailbox is left below.
  if (row != 2) return;
  if (!Mail::store(*game.session, *dez)) return talk.refuse(game.strings("The mailbox is full."));
  talk.say(game.strings("The letter lies in the mailbox now."));
}

}  // namespace gen3
