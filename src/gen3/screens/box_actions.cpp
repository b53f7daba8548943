/*
 * Runs two talks about one creature: passing an item between it and the bag, and toggling its four
 * marks. Both change the creature they are given directly and leave early when the player
 * declines. The item talk touches neither creature nor bag until its questions and checks are
 * done, apart from making a missing bag.
 */
#include "gen3/screens/box_actions.hpp"

#include "gen3/creatures/mail.hpp"
#include "gen3/items/bag.hpp"

namespace gen3 {

void swapHeldItem(Talk& talk, const Ref<Creature>& dez) {
  Game& game = talk.game;
  Ref<Table>& bag = game.session->bag;
  if (!bag) bag = Bag::make();
  if (const int held = dez->heldItem) {
    if (Mail::isMailItem(held)) return talk.refuse(game.strings("It carries a letter. Take that first."));
    const std::string name = game.itemsData->displayName(held);
    if (!talk.ask(game.strings("Put the %s into the bag?", name))) return;
    // The item leaves the creature only after the bag has taken it, so a full bag changes nothing.
    if (!Bag::add(*game.itemsData, *bag, held, 1, &game)) return talk.refuse(game.strings("There is no room for it."));
    dez->heldItem = 0;
    return talk.say(game.strings("Took the %s.", name));
  }
  const Value given = talk.open("bag_menu", table({{"mode", "give"}}), "onPick");
  const int number = game.itemsData->toNumericId(given).value_or(0);
  if (!number) return;
  const auto info = game.itemsData->info(number);
  if (Mail::isMailItem(number) || !info || info->importance || info->pocket == "TM_CASE")
    return talk.refuse(game.strings("It can't carry that in here."));
  Bag::remove(*game.itemsData, *bag, number);
  dez->heldItem = number;
  talk.say(game.strings("It now carries the %s.", info->name));
}

void editMarkings(Talk& talk, const Ref<Creature>& dez) {
  static constexpr std::string_view MARKS[] = {core::Strings::source("CIRCLE"), core::Strings::source("SQUARE"),
                                               core::Strings::source("TRIANGLE"), core::Strings::source("HEART")};
  Game& game = talk.game;
  // The last answer is the next cursor row, so the menu reopens where the player was.
  for (int answer = 0;;) {
    std::vector<std::string> labels;
    labels.reserve(std::size(MARKS) + 1);
    for (int i = 0; i < int(std::size(MARKS)); ++i)
      labels.push_back((dez->markings >> i & 1 ? "+ " : "- ") + std::string(game.strings.lookup(MARKS[i])));
    labels.push_back(game.strings("OK"));
    answer = talk.menu(game.strings("Which signs?"), std::move(labels), {}, answer);
    if (answer < 0 || answer >= int(std::size(MARKS))) return;
    // Row and bit number agree: with markings 5, choosing row 2 flips the 4 off and leaves 1.
    dez->markings ^= 1 << answer;
  }
}

}  // namespace gen3
