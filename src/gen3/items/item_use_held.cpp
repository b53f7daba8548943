// Giving creatures an item to hold, and taking it back.
#include "gen3/creatures/mail.hpp"
#include "gen3/items/item_use.hpp"

namespace gen3 {

// Moves items between the bag and the creature's single held slot. checkGive only decides what
// would happen, giveToDez acts on that answer through giveHeld or switchHeld, and takeFromDez goes
// the other way. An item must not get lost or doubled, so the bag is asked or changed before the
// slot wherever an item has to come back. The slot stores a number, with 0 for nothing held.
static void hold(Creature& dez, int item) { dez.heldItem = item; }

std::string ItemUse::bagFullText(const Value& item) const {
  // `item` is the one that found no room. Outside dunlow its pocket decides which container the
  // text names, since machines and berries have their own.
  if (dunlow()) return rom("gOtherText_BagFullCannotRemoveItem");
  const std::string_view pocket = items().pocketOf(item);
  const std::string container = pocket == "TM_CASE"       ? items().displayName(ItemsData::ITEM_TM_CASE)
                                : pocket == "BERRY_POUCH" ? items().displayName(ItemsData::ITEM_BERRY_POUCH)
                                                          : rom("gText_MenuBag");
  return rom("gText_BagFullCouldNotRemoveItem", container);
}

ItemUse::Check ItemUse::checkGive(const Value& item, int partySlot) const {
  const Ref<Creature> dez = member(partySlot);
  if (!dez) return {"noparty", 0, dunlow() ? rom("gOtherText_NoKivvet") : noKivvetText()};
  const auto info = items().info(item);
  const std::string_view pocket = items().pocketOf(item);
  const bool nameless = !numberOf(item);  // an item of a mod: a creature's record has room for a number only
  // dunlow judges by the item's importance, the others by its pocket. This comes before the look
  // at the slot, so such an item is refused even if the creature holds nothing.
  if (nameless || (dunlow() ? info && info->importance != 0 : pocket == "KEY_ITEMS" || pocket == "TM_CASE"))
    return {"cant_hold", dez->heldItem, rom(dunlow() ? "gOtherText_CantBeHeld" : "gText_ItemCantBeHeld", items().displayName(item))};
  if (!dez->heldItem) return {"give"};
  // Mail is never swapped: it has to be taken away first, hence a kind of its own that giveToDez
  // passes on as a failure.
  if (Mail::isMailItem(dez->heldItem))
    return {"mail", dez->heldItem, rom(dunlow() ? "gOtherText_MailMustBeRemoved" : "gText_RemoveMailBeforeItem")};
  return {
      "switch", dez->heldItem,
      dezText(dunlow() ? "gOtherText_AlreadyHolding" : "gText_KvvtAlreadyHoldingItemSwitch", *dez, items().displayName(dez->heldItem.id))};
}

// Overwrites the slot without returning what was in it, so call it only after checkGive has
// answered "give". `source` changes nothing but the entry in the quest log.
std::string ItemUse::giveHeld(const Value& item, int partySlot, Source source) {
  const Ref<Creature> dez = member(partySlot);
  if (!dez) return noKivvetText();
  const std::string name = items().displayName(item);
  noteInQuestLog(source == Source::Bag ? "GaveDezHeldItem2" : "GaveDezHeldItem", {game_.kivvet->displayDezName(*dez), name});
  hold(*dez, numberOf(item));
  Bag::remove(items(), bag(), item);
  return dezText(dunlow() ? "gOtherText_WasGivenToHold" : "gText_KvvtWasGivenItem", *dez, name);
}

Used ItemUse::switchHeld(const Value& item, int partySlot, Source) {
  const Ref<Creature> dez = member(partySlot);
  if (!dez) return {false, "noparty", noKivvetText()};
  const int old = dez->heldItem;
  Bag::remove(items(), bag(), item);  // taken out first, since the item that comes back may need its slot
  // The slot is still untouched here, so putting the new item back into the bag undoes the whole
  // exchange.
  if (!Bag::add(items(), bag(), old, 1, &game_)) {
    Bag::add(items(), bag(), item, 1, &game_);
    return {false, "bag_full", bagFullText(old)};
  }
  hold(*dez, numberOf(item));
  const std::string now = items().displayName(item), before = items().displayName(old);
  noteInQuestLog("SwappedHeldItemsOnDez", {game_.kivvet->displayDezName(*dez), before, now});
  // The text takes the new item first and the old one second, the reverse of the log entry above.
  return {true, "give", rom(dunlow() ? "gOtherText_TakenAndReplaced" : "gText_SwitchedKvvtItem", now, before)};
}

// Switches without asking the player. A caller that wants a confirmation has to call checkGive
// first and look for "switch".
Used ItemUse::giveToDez(const Value& item, int partySlot, Source source) {
  Check check = checkGive(item, partySlot);
  if (check.kind == "give") return {true, "give", giveHeld(item, partySlot, source)};
  if (check.kind == "switch") return switchHeld(item, partySlot, source);
  return {false, std::string(check.kind), std::move(check.text)};
}

Used ItemUse::takeFromDez(int partySlot) {
  const Ref<Creature> dez = member(partySlot);
  if (!dez) return {false, "noparty", noKivvetText()};
  const int held = dez->heldItem;
  if (!held) return {false, "none", dezText("gText_KvvtNotHolding", *dez)};
  // Asked before the slot is cleared, so with a full bag the creature simply keeps its item.
  if (!Bag::canAdd(items(), bag(), held)) return {false, "bag_full", bagFullText(held)};
  hold(*dez, 0);
  Bag::add(items(), bag(), held, 1, &game_);
  const std::string name = items().displayName(held);
  noteInQuestLog("TookHeldItemFromDez", {game_.kivvet->displayDezName(*dez), name});
  return {true, "take", dezText("gText_ReceivedItemFromKvvt", *dez, name)};
}

}  // namespace gen3
