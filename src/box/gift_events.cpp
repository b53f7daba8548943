/*
 * Puts event tickets into a save, as a fixed table of editions and languages allows. To receive
 * one, that table is checked first, then the save's state by the edition's own item and flag
 * numbers, and last the relay's offer, which is kept by edition once it has arrived. A ticket from
 * record mixing takes one step, receive; a card takes two, since receive stores the card and
 * collect later puts its item into the bag and sets the flag. Both change a deep copy, so a
 * refusal leaves the caller's save as it was.
 */
#include "box/gift_events.hpp"

#include <algorithm>

#include "box/items.hpp"
#include "gen3/items/bag.hpp"

namespace box {

// --- which tickets were distributed

struct GiftEvents::Row {
  std::string_view id, method;
  struct Given {
    std::string_view edition, languages;  // `languages`: one digit for each language
  };
  // Unused places stay empty; their languages contain no digit, so allowed passes over them.
  std::array<Given, 3> to;
  bool card;
};

// The table is static, so the Row pointers that allowed returns and Ticket holds stay valid for
// the whole run.
auto GiftEvents::rows() -> std::span<const Row> {
  static constexpr Row ROWS[] = {
      {"mixTicket", "Record mixing", {{{"garrith", "123457"}, {"velmar", "123457"}, {"torvane", "123457"}}}, false},
      {"cardTicketA", "Wonder Card", {{{"brakken", "123457"}, {"sollow", "123457"}, {"torvane", "23457"}}}, true},
      {"cardTicketB", "Wonder Card", {{{"brakken", "12"}, {"sollow", "12"}, {"torvane", "12"}}}, true},
      {"cardTicketC", "Wonder Card", {{{"torvane", "1"}, {}, {}}}, true}};
  return ROWS;
}

// The language number becomes a digit that is looked up in the row's string: 2 is found in 123457,
// 6 is not. For cardTicketA, language 1 passes for brakken and sollow but gives null for torvane,
// whose string starts at 2.
auto GiftEvents::allowed(std::string_view id, std::string_view edition, int language) -> const Row* {
  for (const Row& row : rows())
    for (const Row::Given& given : row.to)
      if (row.id == id && given.edition == edition && given.languages.find(char('0' + language)) != given.languages.npos) return &row;
  return nullptr;
}

std::string_view GiftEvents::familyOf(std::string_view edition) {
  static constexpr std::pair<std::string_view, std::string_view> FAMILIES[] = {
      {"brakken", "kestmar"}, {"sollow", "kestmar"}, {"torvane", "dunmere"}, {"garrith", "dunlow"}, {"velmar", "dunlow"}};
  for (const auto& [name, family] : FAMILIES)
    if (name == edition) return family;
  return {};
}

// --- tickets by an edition's numbers

struct GiftEvents::Ticket {
  const Row* row;
  int item, flag;              // `flag` is set once the player has received it
  std::vector<int> completed;  // if any of these flags is set, the ticket is of no use any more
};

static Result<int> numberOf(const gen3::ConstantSet& set, std::string_view kind, const Value& name) {
  const auto number = set.id(kind, name.text());
  return number ? Result<int>(int(*number))
                : fail("game3 constants: " + std::string(set.game) + " has no " + std::string(kind) + " " + std::string(name.text()));
}

// Turns the manifest's names into this edition's numbers. The item's name does not depend on the
// edition, while flag names are picked by family. A name that the constants lack fails the whole
// ticket.
auto GiftEvents::ticket(std::string_view edition, std::string_view id) const -> Result<Ticket> {
  if (!catalog_.get(edition).ready) return fail("Import this game's ROM before receiving an event.");
  const Value code = catalog_.code("events")[id];
  const std::string_view family = familyOf(edition);
  const gen3::ConstantSet& set = names_(edition).of(edition);
  const auto item = numberOf(set, "items", code["item"]), flag = numberOf(set, "flags", code["flag"][family]);
  if (!item || !flag) return fail(item ? flag.error() : item.error());
  Ticket found{std::ranges::find(rows(), id, &Row::id).base(), *item, *flag, {}};
  // The list counts from 1 and ends at its first gap, so a family without one leaves `completed`
  // empty.
  for (int i = 1; !code["completed"][family][i].isNone(); ++i) {
    const auto completed = numberOf(set, "flags", code["completed"][family][i]);
    if (!completed) return fail(completed.error());
    found.completed.push_back(*completed);
  }
  return found;
}

// --- the relay

auto GiftEvents::poll(std::string_view edition) -> Answer {
  // Only an offer that is Here is kept, so Pending and Failed lead to a new request at the next
  // call. Without a fetch function, or for an edition of no family, the default Answer is
  // returned, whose state is Failed.
  if (const auto known = offers_.find(edition); known != offers_.end()) return {Answer::State::Here, known->second};
  Answer answer = fetch_ && !familyOf(edition).empty() ? fetch_(familyOf(edition), edition) : Answer{};
  if (answer.state == Answer::State::Here) offers_.emplace(edition, answer.offer);
  return answer;
}

Result<Value> GiftEvents::offered(std::string_view edition, const Ticket& ticket) {
  const Answer answer = poll(edition);
  if (answer.state == Answer::State::Pending) return fail("Checking the relay for tickets. Try again in a moment.");
  if (answer.state == Answer::State::Failed) return fail("The relay could not be reached, so no tickets can be received.");
  const bool mixes = familyOf(edition) == "dunlow";
  const Value offers = answer.offer[mixes ? "events" : "cards"];
  for (int i = 1; !offers[i].isNone(); ++i) {
    const Value bytes = offers[i]["bytes"], gift = offers[i]["card"]["gift"];  // the item's number follows the byte for the kind of event
    // Bytes count from 1 and the number lies low byte first: item 371 is 1 * 256 + 115, so
    // bytes[2] must be 115 and bytes[3] must be 1. A card must also name its gift's kind, since
    // the number alone does not tell that it is an item.
    if (mixes ? bytes[2] == ticket.item % 256 && bytes[3] == ticket.item / 256 : gift["kind"] == "item" && gift["item"] == ticket.item)
      return offers[i];
  }
  return fail("The relay is not offering this ticket right now.");
}

auto GiftEvents::list(std::string_view edition, int language) -> std::vector<Listed> {
  std::vector<Listed> listed;
  const Value codes = catalog_.code("events");
  for (const Row& row : rows())
    if (const Value code = codes[row.id]; code.isTable() && allowed(row.id, edition, language))
      listed.push_back({row.id, row.method, std::string(code["name"].text()), std::string(code["route"].text()), row.card});
  // The answer is dropped here; an offer that is already Here lands in `offers_`, where receive
  // finds it.
  if (!listed.empty()) poll(edition);
  return listed;
}

// --- the save

static bool has(const CatalogData& data, const Value& save, int item) {
  const Ref<Table> bag = deepCopy(save["bag"]).table();  // a copy, since reading a bag may repair it
  return bag && gen3::Bag::has(Items::rulesOf(data), *bag, item);
}

// Changes the save it is given, even making a bag where there was none, so callers pass their own
// copy.
static bool take(const CatalogData& data, Table& save, int item) {
  if (!save.get("bag").isTable()) save.set("bag", gen3::Bag::make());
  return gen3::Bag::add(Items::rulesOf(data), *save.get("bag").table(), item).ok;
}

Result<std::string> GiftEvents::status(const Value& save, std::string_view edition, std::string_view id) const {
  const auto ticket = this->ticket(edition, id);
  if (!ticket) return fail(ticket.error());
  const gen3::Flags flags(names_(edition));
  // Either sign is enough: the item in the bag without its flag, or the flag after the item has
  // gone.
  if (has(catalog_.get(edition), save, ticket->item) || flags.getFlag(save, ticket->flag)) return "Collected";
  if (!ticket->row->card) return "Available";
  if (std::ranges::any_of(ticket->completed, [&](int flag) { return flags.getFlag(save, flag); })) return "Event already completed";
  const Value held = save["mysteryGift"];
  return held["card"]["gift"]["item"] == ticket->item && !held["claimed"].truthy() ? "Ticket pending" : "Available";
}

Result<Ref<Table>> GiftEvents::receive(const Value& save, std::string_view edition, std::string_view id, int language) {
  if (!allowed(id, edition, language)) return fail("This event was not historically distributed for this game and language.");
  const auto now = status(save, edition, id);
  if (!now) return fail(now.error());
  if (*now != "Available") return fail("This event has already been received.");
  // Needs no check of its own, as status has just resolved the same ticket from the same
  // arguments.
  const auto ticket = this->ticket(edition, id);
  const auto offer = offered(edition, *ticket);
  if (!offer) return fail(offer.error());
  const Ref<Table> next = deepCopy(save).table();
  if (!ticket->row->card) {
    if (!take(catalog_.get(edition), *next, ticket->item)) return fail("Make room in the Key Items pocket before receiving this ticket.");
    gen3::Flags(names_(edition)).setFlag(next, ticket->flag, true);
    return next;
  }
  const Value held = save["mysteryGift"];
  // The save keeps a single card, so storing another would overwrite an unclaimed one, whichever
  // ticket that is for.
  if (held["card"].isTable() && !held["claimed"].truthy())
    return fail("Collect your existing Wonder Card gift before receiving another card.");
  // Copied so that the save shares no tables with the offer kept in `offers_`. The ticket's flag
  // stays unset until collect.
  next->set("mysteryGift", table({{"card", deepCopy((*offer)["card"])}, {"claimed", false}}));
  return next;
}

Result<Ref<Table>> GiftEvents::collect(const Value& save, std::string_view edition, std::string_view id, int language) {
  const Row* row = allowed(id, edition, language);
  if (!row || !row->card) return fail("Choose a pending ticket card.");
  const auto ticket = this->ticket(edition, id);
  if (!ticket) return fail(ticket.error());
  // The card in the save is enough here; the relay is not asked again.
  const Value held = save["mysteryGift"];
  if (!(held["card"]["gift"]["item"] == ticket->item)) return fail("Receive this ticket's card first.");
  const gen3::Flags flags(names_(edition));
  if (held["claimed"].truthy() || flags.getFlag(save, ticket->flag)) return fail("This ticket has already been collected.");
  const Ref<Table> next = deepCopy(save).table();
  if (!take(catalog_.get(edition), *next, ticket->item)) return fail("The Key Items pocket is full.");
  flags.setFlag(next, ticket->flag, true);
  // The card stays in the save, and `claimed` is what lets receive replace it later.
  next->get("mysteryGift").table()->set("claimed", true);
  return next;
}

}  // namespace box
