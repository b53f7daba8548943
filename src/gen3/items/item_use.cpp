// Finds the effect of an item and runs it, on the field or on a creature of the party.
#include "gen3/items/item_use.hpp"

#include "base/guard.hpp"
#include "base/logger.hpp"
#include "events/runtime.hpp"
#include "gen3/creatures/compat.hpp"
#include "gen3/creatures/party.hpp"
#include "gen3/session/field_port.hpp"
#include "gen3/video/fade.hpp"

namespace gen3 {

using events::Hook;

// Needs a session. The bag is created on first use and stored there, so later calls get the same
// one.
Table& ItemUse::bag() const {
  Ref<Table>& bag = game_.session->bag;
  if (!bag) bag = Bag::make();
  return *bag;
}

// Places count from 1. Null stands for no session, no party or no creature at that place, and
// callers test for it.
Ref<Creature> ItemUse::member(int partySlot) const {
  return game_.session && game_.session->party ? Party::at(*game_.session, partySlot, game_.kivvet) : nullptr;
}

void ItemUse::noteInQuestLog(std::string_view event, std::initializer_list<Value> words) const {
  if (game_.session) game_.small.questLog->event(*game_.session, event, Args(words.begin(), words.size()));
}

std::vector<int> ItemUse::effect(const Value& item) const {
  std::vector<int> bytes;
  const auto info = items().info(item);
  const Ref<Table> card = isCardBerry(item) ? game_.small.enigma->packet(game_.session.get()) : nullptr;
  // The packet of a card berry goes before the item's own row. If the packet has no effect list,
  // the result is empty and the row is not consulted.
  if (const Table* list = card ? card->get("itemEffect").table() : info ? info->row["effect"].table() : nullptr)
    for (size_t i = 1; i <= list->length(); ++i) bytes.push_back(list->get(double(i)).whole());
  return bytes;
}

std::string ItemUse::fieldUseKind(const Value& item) const {
  // Without a packet even a card berry is treated by its ordinary item data.
  const bool card = isCardBerry(item) && game_.small.enigma->packet(game_.session.get());
  return card ? std::string(cardKind(effect(item), false)) : items().fieldUseKind(item);
}

static constexpr std::string_view ON_MEMBERS[] = {"heal", "status", "revive", "tm", "pp", "level", "evo", "vitamin"};

// --- effects that mods bring

Value ItemUse::modEffect(const Value& item) const {
  const Value effects = game_.data->get("item_effects");
  if (!effects.isTable() || !effects.table()->size()) return {};
  const auto info = items().info(item);
  const Value effect = info ? effects[info->row["modEffect"].text()] : Value();
  // An entry without a function to run counts as no mod effect, so the built-in use of the item
  // still applies.
  return effect["use"].isFunction() ? effect : Value();
}

bool ItemUse::needsPartyTarget(const Value& item) const {
  if (item.isNone() || !items().info(item)) return false;
  // A mod effect decides alone whether a target is needed. The built-in kind is not looked at
  // then.
  if (const Value own = modEffect(item); !own.isNone()) return own["needsTarget"].is(true);
  return std::ranges::find(ON_MEMBERS, fieldUseKind(item)) != std::end(ON_MEMBERS) || items().pocketOf(item) == "TM_CASE";
}

// An empty answer means that the item has no mod effect and the built-in rules go on. A failed use
// is still an answer and ends the search.
std::optional<Used> ItemUse::useModEffect(const Value& item, std::optional<int> partySlot, std::optional<int> moveSlot) {
  const Value own = modEffect(item);
  if (own.isNone()) return {};
  if (own["field"].is(false)) return Used{false, "none", notTheTime()};
  const Ref<Creature> dez = partySlot ? member(*partySlot) : nullptr;
  if (own["needsTarget"].truthy() && !dez) return Used{false, "need_slot", game_.strings("Select a KIVVET.")};
  return runModEffect(item, dez, partySlot, moveSlot);
}

Used ItemUse::runModEffect(const Value& item, const Ref<Creature>& dez, std::optional<int> partySlot, std::optional<int> moveSlot,
                           const Value& battle) {
  const Gen3Compat names(game_);
  const Value known = numberOf(item) ? names.itemName(numberOf(item)) : Value();
  const Value context = table({{"data", game_.data},
                               {"save", names.saveView(*game_.session)},
                               {"game", Ref<Object>(&game_)},
                               {"session", game_.session},
                               {"itemId", known.isNone() ? Value(toText(item)) : known},
                               {"item", items().info(item)->row},
                               {"target", dez ? Value(dez) : Value()},
                               {"partySlot", partySlot ? Value(*partySlot) : Value()},
                               {"battle", battle},
                               {"moveIndex", moveSlot ? Value(*moveSlot) : Value()}});
  // The function answers a word and, if it likes, a list of text pages. A function that fails
  // gives no answer, and the item stays in the bag.
  const auto answer = game_.runtime.run(modEffect(item)["use"], std::array{context});
  if (!answer) return Used{false, "noeffect", wontHaveEffect()};
  std::string text;
  // Pages are joined by form feeds, so the pages A and B become A, form feed, B.
  if (const Table* pages = (*answer)[1].table())
    for (size_t i = 1; i <= pages->length(); ++i) text += (i > 1 ? "\f" : "") + std::string(pages->get(double(i)).text());
  const Value result = (*answer)[0];
  // Only the word "consumed" costs an item, and only after the effect has run. "kept" is a success
  // too, and other words mean no effect.
  if (result == "consumed") Bag::remove(items(), bag(), item);
  if (result == "consumed" || result == "kept") return Used{true, "mod", text};
  return Used{false, "noeffect", text.empty() ? wontHaveEffect() : text};
}

// --- the bag closes first

bool ItemUse::bagOpen() const {
  // Looks through the whole stack, since another screen may lie on top of the bag.
  return std::ranges::any_of(game_.stack->states, [](const auto& state) {
    return state->screenId == "bag_menu" || state->screenId == "tm_case" || state->screenId == "berry_pouch";
  });
}

bool ItemUse::setUpOnFieldCallback(std::function<void()> callback) {
  // With no bag open nothing is stored, and false tells the caller that the callback will not run
  // later.
  if (!bagOpen()) return false;
  onField_ = std::move(callback);
  return true;
}

bool ItemUse::runOnFieldCallback() {
  if (!onField_) return false;
  // The member is emptied before the call. So the callback runs once, and one that it sets itself
  // is not wiped out afterwards.
  std::exchange(onField_, {})();
  return true;
}

bool ItemUse::open(std::string_view screen, const Value& options) {
  return game_.screens.push(game_, std::string(screen), options) != nullptr;
}

// --- the player uses it

Used ItemUse::useField(const Value& item, std::optional<int> partySlot, std::optional<int> moveSlot) {
  Used used;
  if (game_.runtime.wantsHook(Hook::ItemUse)) {
    const Value arguments[] = {Ref<Object>(&game_), {}, item, partySlot ? Value(*partySlot) : Value(), Ref<Table>(&bag())};
    const Results answers = game_.runtime.call(
        Hook::ItemUse,
        [&](Args given) {
          // Item and slot are read from what the hook passes on, so a mod can exchange them. The
          // move slot is not among the arguments and is used as it was given.
          const Value slot = argument(given, 3);
          const Used own = dispatch(argument(given, 2), slot.isNumber() ? std::optional(slot.whole()) : std::nullopt, moveSlot);
          return Results(own.ok, own.kind, own.text.empty() ? Value() : Value(own.text));
        },
        arguments);
    used = {answers[0].truthy(), std::string(answers[1].text()), std::string(answers[2].text())};
  } else {
    used = dispatch(item, partySlot, moveSlot);
  }
  // These kinds return without an entry in the quest log, and so do failed uses.
  static constexpr std::string_view UNRECORDED[] = {"tm", "tm_case", "berry_pouch", "vs_seeker"};
  if (!used.ok || std::ranges::find(UNRECORDED, used.kind) != std::end(UNRECORDED)) return used;
  if (const Ref<Creature> dez = partySlot ? member(*partySlot) : nullptr)
    noteInQuestLog("UsedItemOnDezAtThisLocation", {items().displayName(item), game_.kivvet->displayDezName(*dez)});
  else
    noteInQuestLog("UsedTheItem", {items().displayName(item)});
  return used;
}

// The order of the tests matters. Mod effects come first, then refusals and routines by name, then
// most kinds, and item numbers after that. An item that fits several tests takes the first.
Used ItemUse::dispatch(const Value& item, std::optional<int> partySlot, std::optional<int> moveSlot) {
  const auto info = items().info(item);
  if (!info) return {false, "unknown", game_.strings("Unknown item.")};
  const std::string kind = fieldUseKind(item);
  const int number = numberOf(item);
  if (auto own = useModEffect(item, partySlot, moveSlot)) return *std::move(own);

  const std::string_view routine = info->row["fieldUseName"].text();
  // Under this profile some items are refused by number. Maps, seekers and bikes are refused only
  // if their own routine says that they cannot be used.
  if (game_.profile().dunmere() &&
      (number == ITEM_KIV_FLUTE || number == ItemsData::ITEM_TM_CASE || number == ItemsData::ITEM_BERRY_POUCH ||
       (routine == "ItemUseOutOfBattle_CannotUse" && (kind == "map" || kind == "vs_seeker" || kind == "bike"))))
    return {false, "none", notTheTime()};
  if (routine == "ItemUseOutOfBattle_WateringCan") return useWateringCan();
  if (routine == "ItemUseOutOfBattle_KivblockCase") {
    open("kivblock_case");
    return {true, "kivblock_case"};
  }
  if (kind == "battle") return {false, "battle", notTheTime()};
  if (kind == "map") {
    open("region_map", table({{"mode", "view"}}));
    return {true, "map"};
  }
  if (kind == "bike") return useBike(item);
  if (kind == "coin_case") return {true, "coin_case", rom("gText_CoinCase", std::to_string(Coins::get(*game_.session)))};
  if (kind == "powder_jar") return {true, "powder_jar", rom("gText_PowderQty", std::to_string(std::max(0, game_.session->berryPowder)))};
  if (kind == "escape") return useEscapeRope(item);
  if (kind == "repel") {
    // While an earlier repel lasts, the use is refused before anything is removed, so no item is
    // wasted.
    if (game_.sem.getVar(*game_.session, "repelSteps") > 0) return {false, "repel", rom("gText_RepelEffectsLingered")};
    const auto steps = ItemsData::repelSteps(item);
    // The steps are sought by the item as given, then by its number, and 100 serves if neither is
    // known.
    const int lasting = steps ? *steps : ItemsData::repelSteps(number).value_or(100);
    // The steps are kept in the session and in the script variable. The test above reads the
    // variable, so both must be set together.
    game_.session->repelSteps = lasting;
    game_.sem.setVar(*game_.session, "repelSteps", lasting);
    Bag::remove(items(), bag(), item);
    return {true, "repel", rom("gText_PlayerUsedVar2", {}, items().displayName(item))};
  }
  if (kind == "vs_seeker") {
    if (!game_.gate("vs_seeker")) return {false, "vs_seeker"};
    VsSeeker& seeker = *game_.small.vsSeeker;
    return seeker.canUseHere(*game_.session) ? Used{true, "vs_seeker"} : Used{false, "vs_seeker", seeker.notTimeText()};
  }
  if (kind == "itemfinder") {
    if (!game_.field) return {false, "itemfinder", notTheTime()};
    auto [found, text] = game_.field->listenForItems();
    return {found, "itemfinder", std::move(text)};
  }
  struct Page {
    int item;
    std::string_view screen, gate;
  };
  static constexpr Page PAGES[] = {{ItemsData::ITEM_TM_CASE, "tm_case", ""},
                                   {ItemsData::ITEM_BERRY_POUCH, "berry_pouch", ""},
                                   {ITEM_DEMO_TV, "demo_tv", "demo_tv"},
                                   {ITEM_FAME_CHECKER, "fame_checker", "fame_checker"}};
  for (const Page& page : PAGES) {
    if (page.item != number) continue;
    if (!page.gate.empty() && !game_.gate(page.gate)) return {false, std::string(page.screen)};
    // Read before the new screen opens and copied into the function, because a fade may call it
    // later, when the stack can look different.
    const bool fromBag = bagOpen();
    auto show = [this, screen = page.screen, fromBag] { open(screen, table({{"fromBag", fromBag}})); };
    // Only the demo TV used from outside the bag fades first. The screen then opens when the fade
    // calls back, with input locked until then; if no fade starts, it opens at once.
    const bool fades = number == ITEM_DEMO_TV && !fromBag && game_.fade && game_.fade->begin(Fade::TO_BLACK, 1, show);
    if (fades)
      game_.fade->lockInput = true;
    else
      show();
    return {true, std::string(page.screen)};
  }
  if (number >= 262 && number <= 264) return useRod(item);
  if (number == ITEM_KIV_FLUTE) return useKivFlute();
  if (kind == "black_white_flute") return useBlackWhiteFlute(item);
  // Catches a bicycle whose kind is not "bike", which was handled above. No item is passed on.
  if (number == ITEM_BICYCLE) return useBike({});
  if (std::ranges::find(ON_MEMBERS, kind) != std::end(ON_MEMBERS)) return useOnMember(item, kind, partySlot, moveSlot);
  static constexpr std::string_view NOT_NOW[] = {"key", "rod", "berry", "mail", "flute"};
  // Kinds in the list keep their name in the answer, and the rest become "none". Neither changes
  // the bag.
  return {false, std::ranges::find(NOT_NOW, kind) != std::end(NOT_NOW) ? kind : "none", notTheTime()};
}

// Each branch fills in `done`, and only the common end removes the item, so a use without effect
// costs nothing. Branches that return early skip that end.
Used ItemUse::useOnMember(const Value& item, std::string kind, std::optional<int> partySlot, std::optional<int> moveSlot) {
  static constexpr int MAX_REVIVE = 25, SACRED_ASH = 45;
  const int number = numberOf(item);
  if (!member(1)) return {false, "noparty", noKivvetText()};
  if (!partySlot) return {false, "need_slot", game_.strings("Select a KIVVET.")};
  const Ref<Creature> dez = member(*partySlot);
  if (!dez) return {false, "noparty", noKivvetText()};
  if (dez->egg()) return {false, "noeffect", wontHaveEffect()};
  // Leaves before the common end, so neither the removal nor the friendship change below applies
  // to it.
  if (kind == "tm") return useTm(item, *partySlot);

  Used done{false, "noeffect"};
  // Takes over success and text but not the kind, which the end sets for all branches.
  auto take = [&](const Used& own) {
    done.ok = own.ok;
    done.text = own.text;
  };
  // Stands before the ordinary kinds, because a card berry can have the same kind as a normal item
  // but gets its effect from the card.
  if (isCardBerry(item)) {
    if (kind == "pp" && !moveSlot && ppItemNeedsMove(item)) return {false, "need_move"};
    take(useCard(dez, kind, moveSlot));
  } else if (kind == "evo") {
    take(useEvolutionStone(dez, item));
  } else if (kind == "level") {
    take(useRareCandy(dez));
  } else if (kind == "vitamin") {
    take(useVitamin(*dez, item));
  } else if (number == SACRED_ASH) {
    // Goes through the whole party, whichever member was chosen, and joins the texts with form
    // feeds. One revived member is enough for success. It must come before the general revive
    // branch, which treats only the chosen one.
    for (int place = 1; const Ref<Creature> each = member(place); ++place)
      if (const Healed up = revive(*each, true); up.changed) {
        done.text += (done.ok ? "\f" : "") + hpRestoredText(*each, up.restored);
        done.ok = true;
      }
  } else if (kind == "revive" || number == ITEM_REVIVAL_HERB) {
    // The flag asks for full hp, which the two named items give and other revives do not.
    const Healed up = revive(*dez, number == MAX_REVIVE || number == ITEM_REVIVAL_HERB);
    if (up.changed) done = {true, {}, hpRestoredText(*dez, up.restored)};
  } else if (kind == "status") {
    const std::string cured = clearStatus(*dez, item);
    if (!cured.empty()) done = {true, {}, medicineText(*dez, dez->hpLeft(), cured)};
  } else if (kind == "pp") {
    // Without a chosen move nothing is used yet: "need_move" asks the caller to come back with
    // one. Items that do not need a move go on with slot 1.
    if (!moveSlot && ppItemNeedsMove(item)) return {false, "need_move"};
    const int slot = moveSlot.value_or(1);
    if (applyPpItem(*dez, item, slot)) done = {true, {}, ppItemText(*dez, item, slot)};
  } else {
    const Healed healed = healDez(*dez, item);
    // A change without restored hp can only be described as a cured status, so the text depends on
    // the number.
    if (healed.changed)
      done = {true, {}, healed.restored ? hpRestoredText(*dez, healed.restored) : medicineText(*dez, dez->hpLeft(), "status")};
  }
  if (!done.ok) return {false, "noeffect", done.text.empty() ? wontHaveEffect() : done.text};
  // Reached only after success, so bitter medicine that did nothing leaves the friendship alone.
  if (const Kivvet::Tiers* bitter = bitterMedicine(number)) game_.kivvet->itemFriendship(*dez, *bitter, here());
  // Flutes stay in the bag and can be used again.
  if (!isFlute(number)) Bag::remove(items(), bag(), item);
  done.kind = std::move(kind);
  return done;
}

}  // namespace gen3
