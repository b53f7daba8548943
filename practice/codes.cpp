/*
 * Builds one table of fixed codes for manifests, with the event tickets spelled out from a short
 * list, so that another ticket needs just one more row there.
 */
#include "practice/cartridge.hpp"

namespace practice {

namespace {
struct Ticket {  // an event ticket, once given away at fairs; a flag tells that the player had it
  // `item` carries no prefix, since codes() puts ITEM_ and FLAG_HAD_ before it; `name` and `route`
  // go in unchanged.
  std::string_view event, item, name, route;
};
constexpr Ticket TICKETS[] = {{"mixTicket", "MIST_TICKET", "MIST TICKET", "Misty Holm"},
                              {"cardTicketA", "KITE_TICKET", "KITE TICKET", "Kite Rock"},
                              {"cardTicketB", "BELL_TICKET", "BELL TICKET", "Bell Island"},
                              {"cardTicketC", "OLD_CHART", "OLD CHART", "The Far Skerry"}};
}  // namespace

Ref<Table> codes() {
  auto events = table();
  for (const Ticket& ticket : TICKETS) {
    // The flag is made from the item: MIST_TICKET gives FLAG_HAD_MIST_TICKET. It stands under all
    // three keys below, so renaming an item renames its flag for each of them.
    const std::string flag = "FLAG_HAD_" + std::string(ticket.item);
    events->set(ticket.event, table({{"name", ticket.name},
                                     {"route", ticket.route},
                                     {"item", "ITEM_" + std::string(ticket.item)},
                                     {"flag", table({{"kestmar", flag}, {"dunmere", flag}, {"dunlow", flag}})}}));
  }
  return table(
      {{"blankName", "NOT USED"},
       {"giftTrainer", "ODA"},
       {"cardGames", table({{"english", "TWKE"}, {"european", "TWKP"}, {"japanese", "TWKJ"}})},
       {"cardMaker", "TW"},
       {"catchRateItems", table({{"25", "LEFTOVERS"}, {"45", "BERRY"}, {"90", "GREAT_BERRY"}, {"190", "SPELL_TAG"}})},
       {"skinGameTypes", list({"org.tarnwick.practice.game.", "org.tarnwick.rehearsal.game."})},  // the first one is used for writing
       {"events", events}});
}

}  // namespace practice
