// The bag, pocket by pocket; the machine case and the berry pouch, which are a pocket each; and the bag that is lent in the pyramid, which
// has no pockets.
#include "base/format.hpp"
#include "gen3/battle/battle.hpp"
#include "gen3/battle/battle_items.hpp"
#include "gen3/battle/catching.hpp"
#include "gen3/battle/party_view.hpp"
#include "gen3/creatures/party.hpp"
#include "gen3/screens/add_screens.hpp"
#include "gen3/screens/held_items.hpp"
#include "gen3/screens/list_view.hpp"
#include "gen3/screens/talk_page.hpp"
#include "gen3/session/battle_facilities.hpp"
#include "gen3/session/field_port.hpp"

namespace gen3 {
namespace {

// Kept by the interface between openings, so that a page comes back to the pocket and row it was
// left at. The keys are views, so the names of the pockets must outlive this record.
struct Remembered {
  int pocket = 0;
  std::map<std::string_view, ListView> lists;
};

// A pocket without an entry is labelled with its own id. The result is a source string; list()
// looks it up in the player's language.
std::string_view labelOf(std::string_view pocket) {
  static constexpr std::pair<std::string_view, std::string_view> LABELS[] = {
      {"ITEMS", core::Strings::source("ITEMS")},         {"KEY_ITEMS", core::Strings::source("KEY ITEMS")},
      {"KIV_BALLS", core::Strings::source("KIV BALLS")}, {"TM_CASE", core::Strings::source("MACHINES")},
      {"BERRY_POUCH", core::Strings::source("BERRIES")}, {Bag::PYRAMID, core::Strings::source("LENT BAG")}};
  for (const auto& [id, label] : LABELS)
    if (id == pocket) return label;
  return pocket;
}

// One page for all the bags. idle() moves the cursor and reads the buttons; a chosen row either
// goes straight to the opener through finish(), or starts a talk that asks, acts and says the
// result. A talk that has to end the page leaves the last act in `then_`, and the next idle()
// carries it out.
struct BagMenu final : TalkPage {
  // Works on the table of the bag that was handed in, else on the session's own. The tutorial
  // remembers its place under a key of its own, so its moves do not shift the player's cursor.
  BagMenu(Game& game, std::string_view id, const Value& options)
      : TalkPage(game, id, options, Kind::Page),
        bag_(options["bag"].isTable() ? Ref<Table>(options["bag"].table()) : game.session->bag),
        mode_(options["mode"].text()),
        last_(ui.remembered<Remembered>(options["plan"].isText() ? std::string_view("lesson") : id)) {
    // The new bag goes into the session as well as into this page, so both hold the same table and
    // nothing that is changed here gets lost.
    if (!bag_) bag_ = game.session->bag = Bag::make();
    // Within the pyramid the session's bag shows the lent pocket, under whatever id the page was
    // opened.
    if (id == "pyramid_bag" || (bag_ == game.session->bag && battleFacility(game) == "pyramid"))
      pockets_ = {Bag::PYRAMID};
    else if (id == "tm_case")
      pockets_ = {"TM_CASE"};
    else if (id == "berry_pouch" || mode_ == "berry")
      pockets_ = {"BERRY_POUCH"};
    else
      for (std::string_view pocket : game.itemsData->model().visible) pockets_.push_back(pocket);
    // The same id can have fewer pockets than last time: a remembered pocket 3 becomes 0 when
    // `bag_menu` opens in the pyramid or for berries, where there is one pocket. There must be at
    // least one for the clamp to hold.
    last_->pocket = std::clamp(last_->pocket, 0, int(pockets_.size()) - 1);
  }

  // Gives an empty value on the closing row, which lies one past the last item.
  Value pointsAt() const override {
    const size_t row = size_t(view().row);
    return row < rows().size() ? rows()[row].id : Value();
  }
  std::string_view pocket() const { return pockets_[size_t(last_->pocket)]; }
  const std::vector<BagRow>& rows() const { return Bag::listPocket(*game.itemsData, *bag_, pocket()); }
  // The first visit to a pocket makes its list, with the cursor where a new ListView has it.
  ListView& view() const { return last_->lists[pocket()]; }

  void idle() override {
    // `then_` is emptied before it is called, so the act runs once, and it may end the page
    // without being destroyed in the middle of its own call.
    if (then_) return std::exchange(then_, {})();
    if (options["plan"].isText()) return stepTutorial();
    ListView& list = view();
    list.resize(int(rows().size()) + 1);  // the last row closes the bag
    const std::string_view way = direction.step(*game.input);
    // Restarts the hop of the large picture.
    if (list.moveCursor(ui, way, false)) chosenAt_ = game.logicStep;
    // No change of pocket while a row is lifted, because `held_` is a row number of the open
    // pocket and would point at another item elsewhere.
    if ((way == "left" || way == "right") && pockets_.size() > 1 && held_ < 0) {
      const int pockets = int(pockets_.size());
      // Goes round at both ends: with five pockets, left from 0 gives (0 + 4) % 5 = 4. Adding
      // `pockets - 1` instead of subtracting 1 keeps the sum from going below zero.
      last_->pocket = (last_->pocket + (way == "left" ? pockets - 1 : 1)) % pockets;
      openedAt_ = chosenAt_ = game.logicStep;
      return ui.play("SE_SELECT");
    }
    if (pressed("select")) return pickOrPlaceItem();
    if (pressed("b")) {
      ui.play("SE_SELECT");
      // Nothing has moved yet while a row is held, so forgetting its number is enough to undo the
      // lift.
      if (held_ >= 0)
        held_ = -1;
      else
        leave();
      return;
    }
    if (!pressed("a")) return;
    ui.play("SE_SELECT");
    if (held_ >= 0) return pickOrPlaceItem();
    if (list.onLast()) return leave();
    // A copy, since the talk goes on after this call, and taking items changes the rows it came
    // from.
    const BagRow chosen = rows()[size_t(list.row)];
    // With `onPick` the page is a plain chooser and answers at once. Selling has its own talk, and
    // a deposit calls `onPick` itself, later and with an amount.
    if (options["onPick"].isFunction() && mode_ != "sell" && mode_ != "deposit") return finish("onPick", chosen.id);
    // In battle `onUse` has to wait for the checks of useInBattle(), and reportBattleUse() calls
    // it then.
    if (options["onUse"].isFunction() && !options["battle"].truthy()) return finish("onUse", chosen.id);
    begin([this, chosen](Talk& talk) {
      if (mode_ == "sell") return sell(talk, chosen);
      if (mode_ == "deposit") return deposit(talk, chosen);
      if (options["battle"].truthy()) return useInBattle(talk, chosen);
      actions(talk, chosen);
    });
  }

  // The tutorial chooses the item by itself; B ends it.
  void stepTutorial() {
    constexpr int THINKS = 48, ANTIDOTE = 14, BALL = 4;
    if (pressed("b")) return finish("onCancel");
    // Acts at calls 48, 96, 144 and so on. For an item two pockets to the right, in a row that is
    // not yet pointed at: 48 and 96 turn the pocket, 144 moves the cursor, 192 reports the item.
    if (++tutorialSteps_ % THINKS) return;
    const int wanted = options["plan"] == "status" ? ANTIDOTE : BALL;
    auto rowOf = [&](std::string_view pocket) {
      const std::vector<BagRow>& all = Bag::listPocket(*game.itemsData, *bag_, pocket);
      const auto found = std::ranges::find_if(all, [&](const BagRow& row) { return game.itemsData->toNumericId(row.id) == wanted; });
      return found == all.end() ? -1 : int(found - all.begin());
    };
    // The first shown pocket that has the item. Without one the tutorial ends as if cancelled,
    // instead of searching forever.
    const auto there = std::ranges::find_if(pockets_, [&](std::string_view pocket) { return rowOf(pocket) >= 0; });
    if (there == pockets_.end()) return finish("onCancel");
    ui.play("SE_SELECT");
    const int place = int(there - pockets_.begin()), row = rowOf(*there);
    // One pocket at a time, so that the player can follow the way; the row is then reached in a
    // single jump.
    if (last_->pocket != place) {
      last_->pocket += last_->pocket < place ? 1 : -1;
      openedAt_ = chosenAt_ = game.logicStep;
    } else if (view().row != row) {
      view().row = row;
      chosenAt_ = game.logicStep;
    } else {
      finish("onItem", wanted);
    }
  }

  // A chooser is told through `onPick` without an item that nothing was picked. A deposit must not
  // do this, since there `onPick` means storing.
  void leave() { finish(options["onPick"].isFunction() && mode_ != "deposit" ? "onPick" : "onClose"); }

  // SELECT lifts a row, to put it down elsewhere. Pockets that are always sorted refuse.
  void pickOrPlaceItem() {
    const Profile::Bag::Pocket* rules = game.itemsData->pocket(pocket());
    const int count = int(rows().size()), row = view().row;
    if (!rules || rules->sortById || rules->sortHmsFirst) return refuse(game.strings("These keep an order of their own."));
    // The closing row can neither be lifted nor take an item's place.
    if (row >= count) return ui.play("SE_WALL_HIT");
    ui.play("SE_SELECT");
    if (held_ < 0) {
      held_ = row;
      return;
    }
    // Writes straight into the bag's table, whose slots count from 1, and relies on row i of the
    // list being slot i + 1, as take() does.
    Table& slots = *bag_->child("pockets").get(pocket()).table();
    std::vector<Value> order;
    for (int i = 1; i <= count; ++i) order.push_back(slots.get(i));
    const Value moved = order[size_t(held_)];
    // The row is taken out first and then put in at the cursor, so it ends up exactly there in
    // both directions. With A B C D, moving row 0 to row 2 leaves B C D and then gives B C A D.
    // Putting it back on its own row changes nothing.
    order.erase(order.begin() + held_);
    order.insert(order.begin() + row, moved);
    for (int i = 1; i <= count; ++i) slots.set(i, order[size_t(i - 1)]);
    held_ = -1;
  }

  // --- the menu of an item

  void actions(Talk& talk, const BagRow& chosen) {
    enum class Do { Use, Give, Toss, Register, Cancel };
    // `does` and `labels` grow together in add(), so the number of the answer finds its deed
    // whichever entries were left out.
    std::vector<Do> does;
    std::vector<std::string> labels;
    auto add = [&](Do what, std::string_view label) {
      does.push_back(what);
      labels.emplace_back(game.strings.lookup(label));
    };
    const std::string kind = game.itemUse->fieldUseKind(chosen.id);
    const bool important = chosen.info && chosen.info->importance != 0;
    if (kind != "battle" && kind != "none") add(Do::Use, "USE");
    if (!important && pocket() != "KEY_ITEMS" && pocket() != "TM_CASE") add(Do::Give, "GIVE");
    if (!important) add(Do::Toss, "TOSS");
    if (chosen.info && chosen.info->registrability) add(Do::Register, registered(chosen) ? "DESELECT" : "REGISTER");
    add(Do::Cancel, "CANCEL");
    const int answer = talk.menu(game.strings("%s is selected.", chosen.name), std::move(labels));
    // Has to come before the switch, as this answer is no index into `does`.
    if (answer == Choice::CANCEL) return;
    switch (does[size_t(answer)]) {
      case Do::Use:
        return use(talk, chosen);
      case Do::Give:
        return give(talk, chosen);
      case Do::Toss:
        return toss(talk, chosen);
      case Do::Register:
        // Choosing the registered item again clears the registration; another item replaces the
        // former one.
        game.session->registeredItem = registered(chosen) ? Value() : chosen.id;
        return;
      case Do::Cancel:
        return;
    }
  }

  // Balls and whatever acts on the field are left to the battle; medicine works here.
  void useInBattle(Talk& talk, const BagRow& chosen) {
    // Without a running battle the item counts as unusable, and `st` is not touched after the
    // menu.
    Gen3BattleState* st = game.battle ? game.battle->running() : nullptr;
    const int item = game.itemsData->toNumericId(chosen.id).value_or(0);
    const bool usable = st && battle_items::isBattleUsable(game, *st, item);
    std::vector<std::string> rows{game.strings("CANCEL")};
    if (usable) rows.insert(rows.begin(), game.strings("USE"));
    // Row 0 is USE for a usable item but CANCEL for another, where it is the sole row. So a 0
    // alone does not mean use.
    if (talk.menu(game.strings("%s is selected.", chosen.name), rows) != 0 || !usable) return;
    if (battle_items::needsPartySelect(game, *st, item)) {
      const Value slot = talk.open("party_menu",
                                   table({{"mode", "battle_item"},
                                          {"battle", true},
                                          {"party", party_view::currentParty(game)},
                                          {"activeSlot", options["activeSlot"]},
                                          {"battlerId", options["battlerId"]},
                                          {"item", chosen.id}}),
                                   "onSelect");
      // The party page has already dealt with the item, hence `used`. An answer that is no number
      // leaves the bag open.
      if (slot.isNumber()) reportBattleUse(item, slot, true);
      return;
    }
    Adapter silent(*st);
    const int position = options["battlerId"].whole();
    if (battle_items::isStatBooster(*st, item)) {  // takes effect before the turn
      const battle_items::Used used = battle_items::use(game, silent, item, {}, position);
      // An item that does not cost the turn is not reported, so the player can choose again.
      if (!used.endsTurn) {
        if (!used.texts.empty()) talk.refuse(used.texts.front());
        return;
      }
      ui.play("SE_USE_ITEM");
      if (!used.text.empty()) talk.say(used.text);  // items of mods may have no text
      return reportBattleUse(item, {}, true);
    }
    // Placed after the party items and the boosters, which therefore work from the lent bag too;
    // what remains is refused there.
    if (pocket() == Bag::PYRAMID) return talk.refuse(st->env->texts.get("STRINGID_ITEMSCANTBEUSEDNOW", *st, {}));
    if (catching::isBall(*st, item)) {
      // Room for a catch matters in a wild battle alone; elsewhere the ball is passed on without
      // this check.
      if (st->wild && !catching::hasRoomForCatch(game)) return talk.refuse(st->env->texts.get("STRINGID_BOXISFULL", *st, {}));
    } else if (const auto why = battle_items::whyNotUse(game, silent, item, {}, 1, position)) {
      return talk.refuse(*why);
    }
    // Nothing has happened to the item's target yet: `used` is false, and the battle carries it
    // out.
    reportBattleUse(item, {}, false);
  }

  // The listener gets four arguments: item, party slot, an empty value, and whether the item has
  // already taken effect. They are wrapped in an `onUsed` written into the page's own options, so
  // that finish() can call it by name. The wrapper holds the listener and the values but not the
  // page, so it does not depend on the page living on.
  void reportBattleUse(int item, const Value& partySlot, bool used) {
    then_ = [this, item, partySlot, used] {
      const Value heard = options[pocket() == Bag::PYRAMID ? "onUse" : "onBattleUse"];
      options.table()->set(
          "onUsed", function([heard, item, partySlot, used](Args) {
            return heard.isFunction() ? heard.function()->call(std::array{Value(item), partySlot, Value(), Value(used)}) : Results();
          }));
      finish("onUsed");
    };
  }

  bool registered(const BagRow& chosen) const { return game.session->registeredItem == chosen.id; }

  void use(Talk& talk, const BagRow& chosen) {
    // Kinds that happen on the map: the menus have to be gone before the player sees them.
    static constexpr std::string_view IN_THE_FIELD[] = {"bike", "rod", "escape", "on_field", "vs_seeker", "itemfinder"};
    // A move of 0 means that the item is no machine, and then there is no question.
    if (const int move = game.kivvet->moveFromTmItem(game.itemsData->toNumericId(chosen.id).value_or(0)); move)
      if (!talk.ask(game.strings("It holds %s. Teach it to somebody?", game.kivvet->moveName(move).value_or("")))) return;
    if (game.itemUse->needsPartyTarget(chosen.id)) {
      talk.open("party_menu", table({{"mode", "item"}, {"item", chosen.id}}), "onSelect");
      return;
    }
    const Used used = game.itemUse->useField(chosen.id);
    if (used.ok && std::ranges::find(IN_THE_FIELD, used.kind) != std::end(IN_THE_FIELD)) {
      // Holds the game and not the page, since closeMenus() may end the page while this still
      // runs. The seeker and the finder start after the menus have closed.
      then_ = [&game = this->game, seeker = used.kind == "vs_seeker", finder = used.kind == "itemfinder"] {
        game.hud->closeMenus();
        if (seeker) game.small.vsSeeker->use(*game.session);
        if (finder) game.field->useItemfinder();  // chimes, and digs up what is hidden underfoot
      };
      return;
    }
    if (used.kind == "black_white_flute") {
      talk.pause(ItemUse::BLACK_WHITE_FLUTE_DELAY);
      game.itemUse->playBlackWhiteFlute();
    }
    const Ref<core::ScreenState> self(this);
    // Without the wait, the text below would be said while another page still lies on top.
    talk.until([&] { return game.stack->top() == self; });  // waits for a page that the item opened
    if (!used.text.empty()) {
      if (used.ok)
        talk.say(used.text);
      else
        talk.refuse(used.text);
    }
  }

  void give(Talk& talk, const BagRow& chosen) {
    const Value slot = talk.open("party_menu", table({{"mode", "give"}}), "onSelect");
    if (slot.isNumber()) giveHeldItem(talk, chosen.id, slot.whole(), ItemUse::Source::Bag);
  }

  // Takes from the chosen row itself, since one item may fill several.
  bool take(const BagRow& chosen, int amount) {
    // The lent bag is searched by id; elsewhere the slot under the cursor is reduced, so the
    // cursor must still be on the chosen row.
    if (pocket() == Bag::PYRAMID) return Bag::remove(*game.itemsData, *bag_, chosen.id, amount);
    return Bag::removeSlot(*game.itemsData, *bag_, pocket(), view().row + 1, amount);
  }

  void toss(Talk& talk, const BagRow& chosen) {
    // A single item needs no question about the amount. An empty amount means that the player
    // backed out.
    const auto amount = chosen.qty > 1 ? askAmount(talk, chosen.qty) : std::optional(1);
    if (!amount || !talk.ask(game.strings("Throw away %d %s?", *amount, chosen.name))) return;
    take(chosen, *amount);
    talk.say(game.strings("Gone."));
  }

  void sell(Talk& talk, const BagRow& chosen) {
    // Half the price, rounded down: a price of 1 gives 0 and is refused like a price of 0.
    const int price = chosen.info ? chosen.info->price / 2 : 0;
    if (price <= 0 || (chosen.info && chosen.info->importance))
      return talk.refuse(game.strings("%s? Oh no, I could not take that.", chosen.name));
    // One sale covers 99 pieces at most, however many the slot holds.
    const auto amount = chosen.qty > 1 ? askAmount(talk, std::min(chosen.qty, 99), price) : std::optional(1);
    if (!amount || !talk.ask(game.strings("I can pay %d. All right?", price * *amount))) return;
    // The item goes first: if it cannot be taken, no money is paid.
    if (!take(chosen, *amount)) return;
    // Money stops at 999999. With 999900 in hand, a sale for 300 fills it up, and the other 201
    // are lost.
    game.session->money = std::min(999999, game.session->money + price * *amount);
    ui.play("SE_SHOP");
    talk.say(game.strings("Sold for %d.", price * *amount));
  }

  // Into the PC: `onPick` stores it there and says whether it fits.
  void deposit(Talk& talk, const BagRow& chosen) {
    if (chosen.info && chosen.info->importance) return talk.refuse(game.strings("Better keep that."));
    const auto amount = chosen.qty > 1 ? askAmount(talk, chosen.qty) : std::optional(1);
    if (!amount) return;
    // The listener stores first, and the bag gives up the items after a yes, so a full PC costs
    // nothing. Without a listener the answer is that there is no room.
    const bool fits =
        options["onPick"].isFunction() && options["onPick"].function()->call(std::array{chosen.id, Value(*amount)})[0].truthy();
    if (fits) take(chosen, *amount);
    if (!fits) return talk.refuse(game.strings("There is no room for it."));
    talk.say(game.strings("Stored %d %s.", *amount, chosen.name));
  }

  // --- the picture

  void paint() override {
    const DezDraw draw{game, ui};
    const std::vector<BagRow>& all = rows();
    // Repeated here because a talk can empty a row after idle() last sized the list. The cursor
    // has to be within the rows before it is used as an index.
    view().resize(int(all.size()) + 1);
    const BagRow* chosen = view().onLast() ? nullptr : &all[size_t(view().row)];
    backdrop(2);
    tabs(draw);
    list(draw, all);
    if (chosen) paintChosenItem(draw, *chosen);
    box({0, 14, 30, 6});
    draw.lines(chosen        ? std::string_view(chosen->description)
               : all.empty() ? game.strings.lookup("There is nothing in here.")
                             : game.strings.lookup("Close the bag."),
               10, 119, 220, 3);
    paintAmount();
  }

  // The chosen item: a large picture, and its description.
  void paintChosenItem(const DezDraw& draw, const BagRow& chosen) {
    const int number = game.itemsData->toNumericId(chosen.id).value_or(0);
    // Six pixels up in the step of the choice, five in the next, and at rest from the sixth step
    // on.
    const float hop = float(std::max(0, 6 - (game.logicStep - chosenAt_)));
    draw.disc(Tints::GLOW, 196, 32, 32, 28);
    draw.disc(Tints::SHADE, 196, 54, 18, 4);
    // The doubled scale is meant for the picture alone; pop() takes it back before the boxes and
    // texts.
    ui.graphics->push();
    ui.graphics->translate(172, 8 - hop);
    ui.graphics->scale(2, 2);
    draw.item(number, 0, 0);
    ui.graphics->pop();
    box({19, 8, 11, 6});
    constexpr float LEFT = 159, RIGHT = 232;
    constexpr int ROOM = int(RIGHT - LEFT);
    // A machine shows its move in place of the count, except in a shop, where price and money need
    // these rows.
    if (const int move = game.kivvet->moveFromTmItem(number); move && mode_ != "sell") {
      const Value facts = game.kivvet->battleMove(move);
      // 0 and 1 are shown as a dash, since they are no real figures: 40 gives "40", 1 gives "-".
      auto known = [](const Value& value) { return value.whole() > 1 ? std::to_string(value.whole()) : std::string("-"); };
      draw.type(facts["type"].whole(), RIGHT - 32, 69);
      draw.row("PP", std::to_string(facts["pp"].whole()), LEFT, 196, 70);
      draw.row("POWER", known(facts["power"]), LEFT, RIGHT, 82);
      return draw.row("AIM", known(facts["accuracy"]), LEFT, RIGHT, 93);
    }
    if (pocket() == "KEY_ITEMS")
      draw.smallFitted(game.strings.lookup("ONE OF A KIND"), LEFT, 70, ROOM);
    else
      draw.row("HAVE", std::to_string(chosen.qty), LEFT, RIGHT, 70);
    if (registered(chosen)) draw.tag(game.strings.lookup("SELECT"), LEFT, 90, Tints::LIT);
    if (mode_ != "sell") return;
    // Half of 1 is 0, which sell() refuses, so such an item shows a dash as well.
    draw.row("PRICE", chosen.info && chosen.info->price > 1 ? std::to_string(chosen.info->price / 2) : "-", LEFT, RIGHT, 82);
    draw.row("MONEY", std::to_string(game.session->money), LEFT, RIGHT, 93);
  }

  void tabs(const DezDraw& draw) {
    draw.fill(draw.titleColor(), {0, 0, 24, 112});
    for (int i = 0; i < int(pockets_.size()); ++i) {
      const float y = 1 + 22 * float(i);
      const bool open = i == last_->pocket;
      if (open) draw.fill({1, .98f, .9f, 1}, {1, y, 26, 22}, 4);
      ui.graphics->setColor(open ? host::Color{} : host::Color{.62f, .67f, .78f, 1});
      // The place in Bag::POCKETS is the number of the picture. A pocket that is not found there
      // gets the size of the list, which the remainder turns into picture 0.
      const auto place = std::ranges::find(Bag::POCKETS, pockets_[size_t(i)]) - std::begin(Bag::POCKETS);
      if (!ui.pictures.draw("common", "pockets", 0, y - 1, int(place) % int(std::size(Bag::POCKETS))))
        draw.small(pockets_[size_t(i)].substr(0, 2), 6, y + 5);
      ui.graphics->setColor({});
    }
  }

  void list(const DezDraw& draw, const std::vector<BagRow>& all) {
    box({3, 0, 16, 14});
    draw.fill(draw.titleColor(), {29, 5, 118, 12}, 2);
    draw.small(game.strings.lookup(labelOf(pocket())), 40, 6, DezDraw::LIGHT);
    if (pockets_.size() > 1) draw.pageArrows(129, 7);
    const int unrolled = game.logicStep - openedAt_;  // a pocket that has just been opened
    view().paint(draw, {29, 20, 118, 14}, [&](int i, float y) {
      // One more row appears with each step after a change of pocket: after 3 steps, the first
      // four rows in view.
      if (i - view().first() > unrolled) return;
      if (i == held_) draw.fill(Tints::HELD, {39, y - 1, 108, 13}, 2);
      if (i == int(all.size())) return draw.small(game.strings.lookup("CANCEL"), 40, y);
      const BagRow& row = all[size_t(i)];
      const bool counts = pocket() != "KEY_ITEMS" && !game.itemsData->isHm(row.id);
      if (counts) draw.smallRight(*format("x%d", row.qty), 144, y);
      // `move` stays 0 outside the machine case, and the row falls through to the plain layout
      // below.
      if (const int move = pocket() == "TM_CASE" ? game.kivvet->moveFromTmItem(game.itemsData->toNumericId(row.id).value_or(0)) : 0; move) {
        draw.small(row.name, 40, y);
        // The widths keep the text clear of the count, which ends at 144: 73 + 51 stops at 124,
        // and without a count 73 + 71 uses the whole row.
        return draw.smallFitted(game.kivvet->moveName(move).value_or(""), 73, y, counts ? 51 : 71);
      }
      draw.smallFitted(row.name, 40, y, counts ? 82 : 102);
      // The mark sits where a count would be, so it is left to rows without one.
      if (!counts && registered(row)) draw.disc({.9f, .35f, .3f, 1}, 140, y + 5, 3, 3);
    });
  }

 private:
  // Shared with whoever owns the bag: a change made here is a change there.
  Ref<Table> bag_;
  const std::string mode_;
  // Shared with the interface's memory, so changes outlast the page.
  const std::shared_ptr<Remembered> last_;
  std::vector<std::string_view> pockets_;
  int held_ = -1, openedAt_ = 0, chosenAt_ = 0;  // `held_`: the row that is being moved. The others: steps
  int tutorialSteps_ = 0;                        // steps of the tutorial
  // What the next idle() does in place of reading buttons; empty most of the time.
  std::function<void()> then_;
};

}  // namespace

// Four ids open the same page; the constructor tells them apart by id.
void addBagMenu(Game& game) {
  for (const char* id : {"bag_menu", "tm_case", "berry_pouch", "pyramid_bag"}) add<BagMenu>(game, id);
}

}  // namespace gen3
