// Moves items between bags, the locker and creatures in the warehouse.
#include "program.hpp"

namespace box {
namespace {

// Reads the locker's count straight from the state. Counts lie under the family first, so POTION
// can have one count under gen12 and another under gen3, and neither changes the other.
int held(Program& p, const char* family, const char* key) { return p.box.state().get("items")[family][key]["count"].whole(); }

void pack(Program& p, const std::string& path, const char* field, const Value& things) {
  auto save = SaveSerializer::decode(p.disk.files[path]).value();
  save->set(field, things);
  p.disk.files[path] = text(save);
}

}  // namespace

TEST(Items, GoThroughTheLockerFromGameToGame) {
  Program p(shelf());
  pack(p, OLD, "inventory", table({{"POTION", 5}, {"TM_01", 1}, {"ROCKBADGE", 1}, {"BICYCLE", 1}}));
  // Id 13 lies in two stacks of 3 and 4, which the bag lists as one entry of 7. Id 99 is put in
  // the ITEMS pocket here, but the catalog places it in KEY_ITEMS, so it is left out of the list.
  const Value slots = list({table({{"id", 13}, {"qty", 3}}), table({{"id", 13}, {"qty", 4}}), table({{"id", 99}, {"qty", 1}})});
  pack(p, NEW, "bag", table({{"pockets", table({{"ITEMS", slots}})}}));
  ASSERT_TRUE(p.box.open());
  const BoxSource old = source(OLD), now = source(NEW);

  const auto listed = Items::bag(p.catalog.get("torvane"), p.box.read(now)->record);
  ASSERT_EQ(listed.size(), 1u);
  EXPECT_EQ(listed[0].count, 7);

  EXPECT_EQ(p.box.depositItem(old, "POTION", 0).error(), "Choose how many to deposit.");
  EXPECT_EQ(p.box.depositItem(old, "POTION", 6).error(), "The bag does not have that many.");
  // The catalog marks BICYCLE with keyItem but has no such mark for ROCKBADGE, so badges need a
  // rule of their own.
  EXPECT_EQ(p.box.depositItem(old, "ROCKBADGE", 1).error(), "Key items and badges stay in the game.");
  EXPECT_EQ(p.box.depositItem(old, "BICYCLE", 1).error(), "Key items and badges stay in the game.");
  ASSERT_TRUE(p.box.depositItem(old, "POTION", 5));
  ASSERT_TRUE(p.box.depositItem(old, "TM_01", 1));
  EXPECT_EQ(held(p, "gen12", "POTION"), 5);
  EXPECT_EQ(held(p, "gen12", "G1:TM01"), 1);
  EXPECT_EQ(p.box.withdrawItem(now, "POTION", 1).error(), "The locker does not have enough of that item.");
  ASSERT_TRUE(p.box.withdrawItem(old, "POTION", 5));
  EXPECT_EQ(p.box.read(old)->record->get("inventory")["POTION"], 5);
  EXPECT_EQ(Items::locker(p.box.state(), "gen12").size(), 1u);

  // Six potions cannot come from one stack, so the deposit draws on both: 7 - 6 leaves 1, and the
  // 2 withdrawn below bring the bag to 3.
  ASSERT_TRUE(p.box.depositItem(now, 13, 6));
  EXPECT_EQ(held(p, "gen3", "POTION"), 6);
  ASSERT_TRUE(p.box.withdrawItem(now, "POTION", 2));
  EXPECT_EQ(Items::bag(p.catalog.get("torvane"), p.box.read(now)->record)[0].count, 3);
  EXPECT_EQ(p.box.withdrawItem(now, "G1:TM01", 1).error(), "This game has no item by that name.");
}

TEST(Items, AreHeldByCreatures) {
  Program p(shelf());
  pack(p, NEW, "bag",
       table({{"pockets",
               table({{"ITEMS", list({table({{"id", 13}, {"qty", 2}})})}, {"KIV_BALLS", list({table({{"id", 2}, {"qty", 2}})})}})}}));
  auto save = SaveSerializer::decode(p.disk.files[NEW]).value();
  auto pup = table({{"species", 2}, {"personality", 7}, {"otId", 1}, {"heldItem", 121}, {"kivball", 4}});
  save->child("storage").set("boxes", list({table({{"mons", list({pup})}})}));
  p.disk.files[NEW] = text(save);
  ASSERT_TRUE(p.box.open());
  const BoxRef there{1, 1};
  ASSERT_TRUE(p.box.deposit(source(NEW), {{.box = 1, .index = 1}}, 1));
  ASSERT_TRUE(p.box.depositItem(source(NEW), 13, 2));
  ASSERT_TRUE(p.box.depositItem(source(NEW), 2, 1));

  EXPECT_EQ(p.box.give({1, 2}, "POTION").error(), "Choose a Kivvet in Box storage.");
  EXPECT_EQ(p.box.give(there, "POTION").error(), "Mail stays with its Kivvet. Take it off in the game.");
  // give() refuses while mail is held, so the test clears the item in a draft and commits it, past
  // the item methods.
  Draft next(p.box.state());
  next.entry(there, "dez").set("heldItem", 0);
  ASSERT_TRUE(p.box.commit(next.done()));
  EXPECT_EQ(p.box.takeHeld(there).error(), "This Kivvet is not holding anything.");
  // The locker starts with 2 potions: the first give leaves 1, the second puts one back and takes
  // one again, and takeHeld ends at 2.
  ASSERT_TRUE(p.box.give(there, "POTION"));
  ASSERT_TRUE(p.box.give(there, "POTION"));  // the held item returns to the locker first
  EXPECT_EQ(held(p, "gen3", "POTION"), 1);
  EXPECT_EQ(Store::at(p.box.state(), there)["display"]["item"], "POTION");
  ASSERT_TRUE(p.box.takeHeld(there));
  EXPECT_EQ(held(p, "gen3", "POTION"), 2);

  EXPECT_EQ(p.box.swapBall(there, "POTION").error(), "Choose a ball.");
  ASSERT_TRUE(p.box.swapBall(there, "GREATBALL"));
  EXPECT_EQ(Store::at(p.box.state(), there)["dez"]["kivball"], 2);
  // The one GREATBALL is used up by now, yet the answer is about the ball in use, so that check
  // comes before the one for stock.
  EXPECT_EQ(p.box.swapBall(there, "GREATBALL").error(), "It is already in that ball.");
  EXPECT_EQ(Items::balls(p.box.state()).size(), 0u);
}

TEST(GiftEvents, BringTicketsOnceMore) {
  Program p(shelf());
  const gen3::Constants constants;
  const std::string_view flag = constants.of("torvane").raw("flags")->entries()[0].name;
  int asked = 0;
  const Value offer = table({{"cards", list({table({{"card", table({{"gift", table({{"kind", "item"}, {"item", 52}})}})}})})}});
  using State = GiftEvents::Answer::State;
  Catalog catalog(cached, [&](std::string_view name) {
    const Value ticket = table({{"name", "TICKET"}, {"route", "FAR AWAY"}, {"item", "ITEM_034"}, {"flag", table({{"dunmere", flag}})}});
    return name == "events" ? Value(table({{"mixTicket", ticket}, {"cardTicketA", ticket}, {"cardTicketC", ticket}})) : Value();
  });
  // The first request is answered with Pending and later ones with the offer. The count of 2 at
  // the end shows that once the offer is here it is not requested again.
  GiftEvents events(
      catalog, [&](std::string_view) -> const gen3::Constants& { return constants; },
      [&](std::string_view family, std::string_view) {
        EXPECT_EQ(family, "dunmere");
        return ++asked == 1 ? GiftEvents::Answer{State::Pending} : GiftEvents::Answer{State::Here, offer};
      });
  // A second service over the same disk, with its own events. The needs hold a pointer to them, so
  // events is declared first and outlives the service.
  Service::Needs needs = p.needs;
  needs.events = &events;
  Service box(needs);
  ASSERT_TRUE(box.open());
  const BoxSource now = source(NEW);
  const auto listed = events.list("torvane");
  ASSERT_EQ(listed.size(), 2u);  // the last one was distributed only in another language
  EXPECT_EQ(box.event(now, "cardTicketC", false).error(), "This event was not historically distributed for this game and language.");
  EXPECT_EQ(box.event(now, "cardTicketA", true).error(), "Receive this ticket's card first.");
  const auto mixed = events.receive(box.read(now)->record, "torvane", "mixTicket");
  ASSERT_TRUE(mixed) << mixed.error();
  (*mixed)->set("bag", {});
  EXPECT_EQ(*events.status(*mixed, "torvane", "mixTicket"), "Collected");  // the save's flag remembers it
  // With false the card arrives and the ticket is pending; with true the ticket is picked up and
  // item 52 lands in KEY_ITEMS. The second step is refused before the first.
  ASSERT_TRUE(box.event(now, "cardTicketA", false));
  EXPECT_EQ(*events.status(box.read(now)->record, "torvane", "cardTicketA"), "Ticket pending");
  ASSERT_TRUE(box.event(now, "cardTicketA", true));
  EXPECT_EQ(*events.status(box.read(now)->record, "torvane", "cardTicketA"), "Collected");
  EXPECT_EQ(box.read(now)->record->get("bag")["pockets"]["KEY_ITEMS"][1]["id"], 52);
  // mixTicket has not gone through box.event before, but it is given the same ticket table as
  // cardTicketA, so both share one item and one flag.
  EXPECT_EQ(box.event(now, "mixTicket", false).error(), "This event has already been received.");
  EXPECT_EQ(box.event(now, "mixTicket", true).error(), "Choose a pending ticket card.");
  EXPECT_EQ(asked, 2);
}

}  // namespace box
