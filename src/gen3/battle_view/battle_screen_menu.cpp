// The action menu, the bag and the party behind it, and messages before it opens again.
#include "gen3/battle/adapter.hpp"
#include "gen3/battle/catch_tutorial.hpp"
#include "gen3/battle/commands.hpp"
#include "gen3/battle/kinds.hpp"
#include "gen3/battle/positions.hpp"
#include "gen3/battle_view/battle_screen.hpp"
#include "gen3/items/bag.hpp"
#include "gen3/video/ui.hpp"

namespace gen3 {

// Opens the action menu for the battler at `active` and brings the choice to `pendingCommand`,
// where `takeCommand` fetches it. The bag and the party are separate screens; their callbacks end
// in `submitAction` or `restoreMenu`. If a message or question comes first, `selCmd` and
// `returnMode_` keep what follows, and `selectionPump` carries it out once everything is read.
// `chooser` is null without a battle; the code that opens menus and builds actions relies on there
// being one.
Gen3Battler* BattleScreen::chooser() const { return state() ? state()->at(active) : nullptr; }

void BattleScreen::openMenu(int position, const Ref<BattleAction>& partner) {
  Gen3BattleState& st = adapter_->st;
  active = position;
  partner_ = partner;
  // An action left from an earlier choice would otherwise be handed over as this battler's.
  pendingCommand = nullptr;
  target_.reset();
  if (st.spectate) {
    mode = Mode::None;
    return;
  }
  restoreMenu();
  anim_.syncDisplayFromState(st);  // for changes that had no animation
  Remembered& last = entries_[size_t(position)];
  // The row is kept for each position, but counts only for the same battler; another one starts at
  // the top.
  if (last.whose != chooser()) last = {chooser()};
  menuIndex = last.row;
  catchTutorial = st.kinds->get("tutorial") == "catchTutorial";
  tutorialStep_.reset();
  // Nobody watches a headless battle, so the lesson's action is taken without moving a cursor.
  if (catchTutorial && headless_) return submitAction(catch_tutorial::take(st).action);
  // While this is set, `handleInput` ignores the buttons and `stepTutorialMenu` chooses.
  if (catchTutorial || st.oldManTutorial) tutorialStep_ = {0, 0};

  // A battler that is locked into a move, or has to recharge, has no choice.
  const Gen3Battler& who = *chooser();
  // In a double battle the menu stays open even for such a battler.
  if (st.isDouble || (!who.expLockedMove && !who.expMustRecharge)) return;
  Ref<BattleAction> locked = own("move");
  locked->slot = who.expLockedSlot.value_or(1);
  // The slot is set first because the last fallback reads it: the locked move, else the last one
  // used, else the move in that slot.
  locked->move = who.expLockedMove.value_or(who.lastMoveId.value_or(who.move(*locked->slot)));
  submitAction(locked);
}

void BattleScreen::restoreMenu() {
  mode = Mode::Menu;
  closeBox();
}

// Drops the message on the screen, but lines that still wait in `queue_` stay there.
void BattleScreen::closeBox() {
  timedLine_.reset();
  showing_ = linger_ = false;
  game_.messageBox->reset();
}

// --- an action is chosen

Ref<BattleAction> BattleScreen::own(std::string_view kind) const {
  auto action = make<BattleAction>();
  action->kind = kind;
  // Only in a double battle does the action name its battler.
  if (state()->isDouble) action->battler = active;
  return action;
}

void BattleScreen::submitAction(Ref<BattleAction> action) {
  pendingCommand = std::move(action);
  // Without a mode `handleInput` has no handler to call, so no second choice can replace this one
  // before it is fetched.
  mode = Mode::None;
}

Ref<BattleAction> BattleScreen::takeCommand() {
  // Changes nothing until there is an action, so it can be asked in every step.
  if (!pendingCommand) return {};
  endBounces();
  target_.reset();
  // Unlike `resetPreview`, this also puts out the lights at once.
  preview_ = {};
  return std::exchange(pendingCommand, {});
}

// --- messages before a menu opens again

void BattleScreen::showMessageThen(const std::string& text, Mode back, Ref<BattleAction> then) {
  // An empty `then` also removes an older action, which would otherwise follow this message.
  selCmd = std::move(then);
  returnMode_ = back;
  mode = Mode::Message;
  push(text, {});
}

// True if it handled the step, even while messages are still running.
bool BattleScreen::selectionPump() {
  if (mode != Mode::Message || choiceActive()) return false;
  if (!pump()) return true;
  // An action that waits goes before the return to a menu.
  if (selCmd) {
    submitAction(std::exchange(selCmd, {}));
    return true;
  }
  // Closes the box but also sets `Mode::Menu`, so the real mode has to be set after it.
  restoreMenu();
  mode = std::exchange(returnMode_, Mode::Moves);
  return true;
}

void BattleScreen::refuseItems() { showMessageThen(state()->env->texts.get("STRINGID_ITEMSCANTBEUSEDNOW", *state(), {}), Mode::Menu); }

void BattleScreen::askForfeit(Ref<BattleAction> run) {
  if (headless_) return submitAction(std::move(run));
  selCmd = nullptr;
  returnMode_ = Mode::Menu;
  mode = Mode::Message;
  askYesNo(game_.strings("Would you like to forfeit the match\nand quit now?"), [this, run](bool yes) {
    // Yes only stores the action, and `selectionPump` submits it after the question. No leaves
    // `selCmd` null, which leads back to the menu.
    if (yes) selCmd = run;
  });
}

// --- the bag

void BattleScreen::openBag() {
  const Gen3BattleState& st = *state();
  if (st.link) return refuseItems();
  const Gen3Session* session = game_.session.get();
  // The pyramid has a bag screen of its own, so it does not need the session's bag.
  if (!st.pyramid && (!session || !session->bag)) return showMessageThen(game_.strings("The BAG is empty."), Mode::Menu);
  mode = Mode::Bag;
  auto used = whileCurrent([this](int item, std::optional<int> partySlot, std::optional<int> moveSlot, bool inMenu) {
    // Item 0 means that nothing was chosen.
    if (!item) return restoreMenu();
    // The item has already taken effect in the menu without an animation, so the display must
    // catch up.
    if (inMenu) anim_.syncDisplayFromState(*state());
    Ref<BattleAction> action = own("bag");
    action->itemId = item;
    action->partySlot = partySlot;
    action->moveSlot = moveSlot;
    action->usedInMenu = inMenu;
    submitAction(action);
  });
  // Anything but a number counts as no slot.
  auto slot = [](Args a, size_t i) { return argument(a, i).isNumber() ? std::optional(argument(a, i).whole()) : std::nullopt; };
  const Value onUse = function([used, slot, inMenu = bool(st.pyramid)](Args a) {
    used(argument(a, 0).whole(), slot(a, 1), slot(a, 2), inMenu || argument(a, 3).truthy());
    return Results();
  });
  const Value onClose = function([back = whileCurrent([this] { restoreMenu(); })](Args) {
    back();
    return Results();
  });
  const auto options = table({{"battle", true},
                              {"location", "battle"},
                              {"battlerId", active},
                              {"activeSlot", chooser()->partyIndex.value_or(1)},
                              {st.pyramid ? "onUse" : "onBattleUse", onUse},
                              {"onClose", onClose}});
  // If no screen opens, nothing would ever leave `Mode::Bag`.
  if (!game_.screens.push(game_, st.pyramid ? "pyramid_bag" : "bag_menu", options)) restoreMenu();
}

// The teacher of the catching lesson has a bag of his own. He throws the ball from it even when the player skips the lesson.
void BattleScreen::openTutorialBag() {
  static constexpr int BASIC_BALL = 4, POTION = 13;
  mode = Mode::Bag;
  const Ref<Table> bag = Bag::make();
  for (int item : {POTION, BASIC_BALL}) Bag::add(*game_.itemsData, *bag, item);
  const auto take = whileCurrent([this](int item) {
    const Ref<BattleAction> action = own("bag");
    // Item 0 becomes the ball. `take(0)` below relies on this when the bag cannot be opened.
    action->itemId = item ? item : BASIC_BALL;
    submitAction(action);
  });
  const Value taken = function([take](Args a) { take(argument(a, 0).whole()); });
  const Ref<Table> options = table({{"plan", "oldman"}, {"bag", bag}, {"onItem", taken}, {"onCancel", taken}});
  if (!game_.screens.push(game_, "bag_menu", options)) take(0);
}

// --- the party

void BattleScreen::openParty() {
  mode = Mode::Party;
  openPartyMenu(active, {.answer = [this](std::optional<int> slot) {
                  // Choosing the creature that is already fighting is no switch, so it counts as
                  // going back.
                  if (!slot || slot == chooser()->partyIndex) return restoreMenu();
                  Ref<BattleAction> action = own("switch");
                  action->slot = slot;
                  submitAction(action);
                }});
}

void BattleScreen::openPartyMenu(int position, const PartyChoice& choice) {
  Gen3BattleState& st = *state();
  // The page reads the party, not the battlers, so the values of both own battlers are written
  // back first.
  for (int own : {0, 2})
    if (const Gen3Battler* who = st.at(own)) syncBattlerToParty(st, *who);
  // Shared by the page and the fallback below. The page calls it after this method has returned,
  // so the parts of `choice` are copied.
  auto refuse = [this, &st, forced = choice.forced, position, other = choice.refuse](int slot) {
    return other ? other(slot) : switchError(*adapter_, slot, forced, st.isDouble ? position : 0);
  };
  auto options = table({{"party", st.playerParty}, {"mode", choice.forced ? "battle_faint" : "battle_switch"}, {"battle", true}});
  const Gen3Battler* fights = st.at(st.multi ? st.linkOwn.value_or(0) : 0);
  options->set("activeSlot", fights ? fights->partyIndex.value_or(1) : 1);
  if (st.isDouble) {
    const std::vector<int> order = battlePartyOrder(st);
    auto slots = list(), theirs = list();
    for (int slot : order) slots->append(slot);
    for (int place : partnersPlaces(st, order)) theirs->append(place);
    options->set("battleOrder", slots);
    options->set("multi", theirs);
    options->set("layout", "double");
  }
  options->set("validate", function([this, here = std::weak_ptr(battle_), refuse](Args a) {
                 // The check must come first: `refuse` refers to the state of a battle that may be
                 // over.
                 const auto why = here.expired() || !isOn() ? std::nullopt : refuse(argument(a, 0).whole());
                 return why ? Results(*why) : Results();
               }));
  options->set("onSelect", function([answer = whileCurrent(choice.answer)](Args a) {
                 answer(argument(a, 0).isNumber() ? std::optional(argument(a, 0).whole()) : std::nullopt);
                 return Results();
               }));
  if (game_.screens.push(game_, "party_menu", options)) return;
  // Without a party page a forced switch takes the first creature that may enter.
  std::optional<int> first;
  // If the switch is not forced, or nobody may enter, the answer stays empty.
  for (int slot = 1; choice.forced && !first && slot <= int(st.playerParty->length()); ++slot)
    if (!refuse(slot)) first = slot;
  choice.answer(first);
}

std::vector<int> battlePartyOrder(const Gen3BattleState& st) {
  std::vector<int> order;
  auto add = [&](int slot) {
    // Skips slot 0, empty slots and repeats, so the passes below may overlap. With slots 3 and 1
    // fighting in a party of four, the order is 3, 1, 2, 4.
    if (slot && st.playerParty->has(slot) && std::ranges::find(order, slot) == order.end()) order.push_back(slot);
  };
  const int own = st.multi ? st.linkOwn.value_or(0) : 0;
  for (int position : {own, partnerOf(own)})
    if (const Gen3Battler* who = st.at(position)) add(who->partyIndex.value_or(0));
  // In a multi battle the player's own creatures come before the partner's; the last pass adds
  // what is left.
  if (st.multi)
    for (int position : {own, partnerOf(own)})
      for (int slot = 1; slot <= 6; ++slot)
        if (st.partyOwner[0][size_t(slot)] == position) add(slot);
  for (int slot = 1; slot <= 6; ++slot) add(slot);
  return order;
}

std::vector<int> partnersPlaces(const Gen3BattleState& st, const std::vector<int>& order) {
  std::vector<int> places;
  for (size_t i = 0; st.multi && i < order.size(); ++i)
    if (st.partyOwner[0][size_t(order[i])] != st.linkOwn.value_or(0)) places.push_back(int(i) + 1);
  return places;
}

}  // namespace gen3
