// The party: its creatures, what they can do, and the choice of one for an item.
#include "base/format.hpp"
#include "gen3/battle/advice.hpp"
#include "gen3/battle/battle.hpp"
#include "gen3/battle/battle_items.hpp"
#include "gen3/creatures/mail.hpp"
#include "gen3/creatures/party.hpp"
#include "gen3/field/field.hpp"
#include "gen3/items/evolution.hpp"
#include "gen3/items/item_use.hpp"
#include "gen3/screens/add_screens.hpp"
#include "gen3/screens/dez_draw.hpp"
#include "gen3/screens/held_items.hpp"
#include "gen3/screens/level_up.hpp"
#include "gen3/screens/talk_page.hpp"

namespace gen3 {
namespace {

// A cell is 8 pixels wide and high. Two plates of 15 cells fill the 30 cells of the message box
// below, and three rows of 5 end just above its top at cell 16.
constexpr int W = 15, H = 5, PLATE_COLUMNS = 2;  // the size of a plate, in cells
constexpr host::Color PARTNERS{.74f, .88f, .72f, 1};

// idle() turns a press into a conversation with begin(). The methods taking a Talk run inside it
// and may wait there, and what must follow the conversation is left in then_ for the next idle().
// Two ways of counting meet here: a place is a plate on the screen, from 0, and a slot is a
// position in the party table, from 1. slotOf() and placeOf() translate.
struct PartyMenu final : TalkPage {
  PartyMenu(Game& game, const Value& options)
      : TalkPage(game, "party_menu", options, Kind::Page),
        party_(options["party"].isTable() ? Ref<Table>(options["party"].table()) : game.session->party),
        mode_(options["mode"].text("field")),
        cursor_(ui.remembered<int>("party_menu")) {
    // With no party in the options or the session, an empty list stands in, so count() gives 0 and
    // nothing else has to check for null.
    if (!party_) party_ = list();
    // The list holds slots in the order of the plates. With {3, 1, 2} the first plate shows slot
    // 3, so slotOf(0) is 3 and placeOf(3) is 0.
    if (const Table* order = options["battleOrder"].table())
      for (const auto& [place, slot] : *order) order_.push_back(slot.whole());
    // The places arrive counted from 1 and are kept from 0, as plate() compares them with its own
    // index.
    if (const Table* places = options["multi"].table())
      for (const auto& [n, place] : *places) partners_.insert(place.whole() - 1);
    // A battle gets a cursor of its own, so moving it leaves the remembered position alone.
    // placeOf() reads order_, which must therefore be filled by now.
    if (options["battle"].truthy()) cursor_ = std::make_shared<int>(placeOf(options["activeSlot"].whole(1)));
    *cursor_ = std::clamp(*cursor_, 0, std::max(0, count() - 1));
    // The bars start at the real HP, so nothing runs when the page opens. A later change of HP is
    // the difference that animateHpBars() walks off.
    for (int i = 0; i < Party::SIZE; ++i)
      if (const auto dez = member(i)) shown_[size_t(i)] = dez->hpLeft();
  }

  // --- the player's buttons

  void idle() override {
    // then_ is emptied before the call, so it runs once. The function lives on in the temporary
    // until it returns, even if it closes this page.
    if (then_) return std::exchange(then_, {})();
    // The flag is cleared at the first idle step whether or not there is advice. Without advice
    // the same step goes on to the buttons.
    if (std::exchange(opened_, false) && showMentorAdvice()) return;
    if (options["plan"].isText()) return stepTutorial();
    // The cursor moves before A is read, so a press in the same step acts on the new place.
    move();
    if (pressed("b")) return leave();
    // In an empty party A does nothing. Everything below may rely on the cursor being on a real
    // member.
    if (!pressed("a") || !count()) return;
    ui.play("SE_SELECT");
    const int place = *cursor_;
    if (mode_ == "field") return begin([this, place](Talk& talk) { actions(talk, place); });
    if (mode_ == "item") return begin([this, place](Talk& talk) { useItem(talk, place); });
    // This has to come before the test for "battle_", which "battle_item" would pass as well.
    if (mode_ == "battle_item") return begin([this, place](Talk& talk) { useInBattle(talk, place); });
    if (mode_.starts_with("battle_")) return begin([this, place](Talk& talk) { sendOut(talk, place); });
    // The check gets the number counted from 1. A text is the reason for a refusal, and any other
    // answer lets the choice through. It runs ahead of choose(), so members picked for a group
    // pass it too.
    if (const Value check = options["validate"]; check.isFunction())
      if (const Value refusal = check.function()->call(std::array{Value(place + 1)})[0]; refusal.isText()) return refuse(refusal.text());
    if (mode_ == "choose") return choose(place);
    finish("onSelect", place + 1);
  }

  // In the very first battle the mentor explains this page, once.
  bool showMentorAdvice() {
    Gen3BattleState* st = options["battle"].truthy() && game.battle ? game.battle->running() : nullptr;
    // Without a running battle the list stays empty, and idle() carries on as usual.
    const auto lines = st ? advice::takeScreens(*st, advice::PARTY_MENU, "partyMenu") : std::vector<std::string>();
    if (lines.empty()) return false;
    // The lines are copied into the conversation, which may still be talking after this method has
    // returned.
    begin([lines](Talk& talk) {
      for (const std::string& line : lines) talk.say(line);
    });
    return true;
  }

  // The tutorial chooses by itself; B ends it.
  void stepTutorial() {
    // Steps between two acts. With the cursor on place 0 and place 1 wanted, step 48 moves the
    // cursor and step 96 makes the choice, so the player can follow it.
    constexpr int THINKS = 48;
    if (pressed("b")) return finish("onCancel");
    if (++tutorialSteps_ % THINKS) return;
    // An item goes to the fighter. Otherwise the comparison itself is the place: 1 if the fighter
    // stands at 0, else 0, which is the first plate that is not the fighter's.
    const int fights = placeOf(options["activeSlot"].whole(1)), place = mode_ == "battle_item" ? fights : fights == 0;
    // With a party of one there is no second place to switch to, so the page is cancelled.
    if (place >= count()) return finish("onCancel");
    ui.play("SE_SELECT");
    if (*cursor_ != place) {
      *cursor_ = place;
      return;
    }
    const int slot = slotOf(place);
    if (mode_ != "battle_item") {
      const Value check = options["validate"];
      const bool refused = check.isFunction() && check.function()->call(std::array{Value(slot)})[0].isText();
      if (refused)
        finish("onCancel");
      else
        finish("onSelect", slot);
      return;
    }
    // useInBattle() leaves then_ empty when the item is refused. Setting it afterwards ends the
    // page either way, where a player would stay and choose again.
    begin([this, place, slot](Talk& talk) {
      useInBattle(talk, place);
      then_ = [this, slot] { finish("onSelect", slot); };  // even if the item did nothing
    });
  }

  void leave() {
    // After a faint somebody has to step in, so B makes a sound and the page stays.
    if (mode_ == "battle_faint") return ui.play("SE_WALL_HIT");
    ui.play("SE_SELECT");
    // While a group is being chosen, B takes back the latest member first. The page can be left
    // once none is chosen.
    if (!chosen_.empty()) return chosen_.pop_back();
    // A caller that waits for a choice gets onSelect without a value, which tells it that nobody
    // was chosen.
    finish(options["onSelect"].isFunction() ? "onSelect" : "onClose");
  }

  void choose(int place) {
    // chosen_ grows by one for each accepted press until it has `wanted` entries. With a count of
    // 3, choosing places 4, 0 and 2 hands over {5, 1, 3}, in the order of choice.
    const int wanted = options["count"].whole(1);
    if (std::ranges::find(chosen_, place + 1) != chosen_.end())
      return refuse(game.strings("%s comes along already.", nameOf(*member(place))));
    if (member(place)->egg() && !options["allowEgg"].truthy()) return refuse(game.strings("An egg can't do that."));
    chosen_.push_back(place + 1);
    if (int(chosen_.size()) < wanted) return;
    // This mode answers with a list even for a single creature, unlike the plain finish() in
    // idle(), which gives a number.
    auto answer = list();
    for (int slot : chosen_) answer->append(slot);
    finish("onSelect", answer);
  }

  // --- during a battle

  void sendOut(Talk& talk, int place) {
    const std::string question = game.strings("What about %s?", nameOf(*member(place)));
    const int row = talk.menu(question, {game.strings("SEND OUT"), game.strings("SUMMARY"), game.strings("CANCEL")});
    if (row == 1) return summary(talk, place);
    // This covers the CANCEL row as well as leaving the menu with B.
    if (row != 0) return;
    // Here the check gets the slot in the party, not the place on the screen. A refusal leaves
    // then_ empty, so the page stays open.
    if (const Value check = options["validate"]; check.isFunction())
      if (const Value refusal = check.function()->call(std::array{Value(slotOf(place))})[0]; refusal.isText())
        return talk.refuse(refusal.text());
    then_ = [this, place] { finish("onSelect", slotOf(place)); };
  }

  // The item takes effect here; the battle is only told.
  void useInBattle(Talk& talk, int place) {
    Gen3BattleState* st = game.battle ? game.battle->running() : nullptr;
    if (!st) return;
    const int item = game.itemsData->toNumericId(options["item"]).value_or(0), position = options["battlerId"].whole();
    const Ref<Creature> dez = member(place);
    std::optional<int> move;
    // An item for a single move asks for it first. Eggs skip the question and go straight to
    // whyNotUse().
    if (!dez->egg() && game.itemUse->fieldUseKind(options["item"]) == "pp" && game.itemUse->ppItemNeedsMove(options["item"])) {
      move = whichMove(talk, *dez);
      if (!move) return;
    }
    Adapter silent(*st);
    // The reason is asked for before use() changes anything. Mind the order of the last two
    // arguments: the move comes before the position here and after it in use(), and both are ints,
    // so the compiler would not notice a swap.
    if (const auto why = battle_items::whyNotUse(game, silent, item, slotOf(place), move.value_or(1), position)) return talk.refuse(*why);
    const battle_items::Used used = battle_items::use(game, silent, item, slotOf(place), position, move.value_or(1));
    // Without an effect that ends the turn, the first text is shown and then_ stays empty, so the
    // player can choose again.
    if (!used.endsTurn) {
      if (!used.texts.empty()) talk.refuse(used.texts.front());
      return;
    }
    ui.play("SE_USE_ITEM");
    // The HP has already changed in the creature. The bars catch up before the text is said.
    animateHpBars(talk);
    if (!used.text.empty()) talk.say(used.text);
    then_ = [this, place] { finish("onSelect", slotOf(place)); };
  }

  // --- the menu of a member

  void summary(Talk& talk, int place) {
    // The summary gets the same party table. The player may turn to another member there, and the
    // number that comes back is that slot, so the cursor follows.
    const Value left = talk.open("summary_menu", table({{"party", party_}, {"slot", slotOf(place)}}), "onClose");
    if (left.isNumber()) *cursor_ = std::clamp(placeOf(left.whole()), 0, count() - 1);
  }

  void actions(Talk& talk, int place) {
    const Ref<Creature> dez = member(place);
    const bool mail = Mail::isMailItem(dez->heldItem);
    enum class Do { Summary, Move, Order, Item, Cancel };
    // rows and labels grow in step, because the menu answers with an index that must fit both. For
    // a hatched creature with two field moves in a larger party, 0 is SUMMARY, 1 and 2 are the
    // moves, 3 is ORDER, 4 is ITEM and 5 is CANCEL.
    std::vector<std::pair<Do, int>> rows{{Do::Summary, 0}};
    std::vector<std::string> labels{game.strings("SUMMARY")};
    for (int move : fieldMoves(*dez)) {
      rows.emplace_back(Do::Move, move);
      labels.push_back(game.kivvet->moveName(move).value_or(""));
    }
    if (count() > 1) {
      rows.emplace_back(Do::Order, 0);
      labels.push_back(game.strings("ORDER"));
    }
    if (!dez->egg()) {
      rows.emplace_back(Do::Item, 0);
      labels.push_back(mail ? game.strings("MAIL") : game.strings("ITEM"));
    }
    rows.emplace_back(Do::Cancel, 0);
    labels.push_back(game.strings("CANCEL"));
    const int row = talk.menu(game.strings("What about\n%s?", nameOf(*dez)), std::move(labels));  // the rows may cover the right half
    // B gives a value that is no index into rows, so it has to be caught before the lookup.
    if (row == Choice::CANCEL) return;
    switch (rows[size_t(row)].first) {
      case Do::Summary:
        return summary(talk, place);
      case Do::Move:
        return fieldMove(talk, place, rows[size_t(row)].second);
      case Do::Order:
        return order(talk, place);
      case Do::Item:
        if (mail)
          showMailMenu(talk, place + 1);
        else
          showHeldItemMenu(talk, place + 1);
        return;
      case Do::Cancel:
        return;
    }
  }

  // Gives the moves that can be used from this menu. Eggs have none, and neither has anyone while
  // there is no field.
  std::vector<int> fieldMoves(const Creature& dez) const {
    std::vector<int> known, ordered;
    if (dez.egg() || !game.field) return known;
    for (int slot = 1; slot <= Creature::MOVES; ++slot)
      if (const int move = dez.move(slot); move && FieldMoves::hasMenuHandler(move)) known.push_back(move);
    // An order, where there is one, also decides what is listed: a known move whose key is missing
    // from it is dropped. Without an order the moves stay as their slots have them.
    const auto order = FieldMoves::menuOrder(game);
    if (order.empty()) return known;
    for (std::string_view key : order)
      for (int move : known)
        if (FieldMoves::keyOf(move) == key) ordered.push_back(move);
    return ordered;
  }

  void fieldMove(Talk& talk, int place, int move) {
    const Ref<Creature> dez = member(place);
    Field* field = Field::of(game);
    if (!field) return talk.refuse(game.itemUse->notTheTime());
    FieldMoveResult result = FieldMoves::fromMenu(game, move, field->moveContext(dez));
    // A refusal may come without words, and then the general text is said.
    if (!result.ok) return talk.refuse(result.text.empty() ? game.itemUse->notTheTime() : result.text);
    result.slot = place;
    // This move needs a second creature, so it is carried out on this page instead of in the
    // field.
    if (result.action == "softboiled") return shareHp(talk, place, result);
    // The function captures the game and a copy of the result but not the page, since closing the
    // menus may destroy the page while the function is still running.
    then_ = [&game = this->game, result] {  // the page must have gone first
      game.hud->closeMenus();
      game.field->executeFieldMove(result);
    };
  }

  void shareHp(Talk& talk, int place, const FieldMoveResult& result) {
    const Ref<Creature> user = member(place);
    // An unsuitable target is refused and the question comes again. B ends the loop with nothing
    // changed.
    while (const auto other = pick(talk, game.strings("Whom does it help?"))) {
      const Ref<Creature> friendly = member(*other);
      if (!FieldMoves::softboiledTargetOk(user, friendly)) {
        talk.refuse(game.itemUse->wontHaveEffect());
        continue;
      }
      // The old HP must be read before the transfer is written back, as the text names the
      // difference: from 20 to 45 it says 25.
      const int before = friendly->hpLeft();
      const auto transfer = FieldMoves::softboiledTransfer(user, friendly, result.cost);
      if (!transfer.ok) return talk.refuse(game.itemUse->wontHaveEffect());
      user->hp = transfer.user;
      friendly->hp = transfer.recipient;
      ui.play("SE_USE_ITEM");
      animateHpBars(talk);
      return talk.say(game.itemUse->hpRestoredText(*friendly, transfer.recipient - before));
    }
  }

  void order(Talk& talk, int from) {
    const auto to = pick(talk, game.strings("Where to?"), from);
    // Choosing the held creature itself counts as a cancel.
    if (!to || *to == from) return;
    constexpr int OUT = 16;
    // Both plates move out by 8 pixels a step. After 16 steps that is 128, more than the 120 of a
    // plate, so the swap below happens out of sight, and then they come back.
    sliding_ = {from, *to};
    ui.play("SE_CARD");
    for (slide_ = 0; slide_ < OUT; ++slide_) talk.pause(1);
    // The values are swapped as the table holds them, not through member(), which may give a
    // substitute. Both are read before either is written.
    const Value one = party_->get(from + 1), other = party_->get(*to + 1);
    party_->set(from + 1, other);
    party_->set(*to + 1, one);
    // shown_ goes by place, so it has to move along. Otherwise the bars would run from one
    // creature's HP to the other's.
    std::swap(shown_[size_t(from)], shown_[size_t(*to)]);
    for (; slide_ > 0; --slide_) talk.pause(1);
    sliding_.reset();
  }

  // --- using an item

  void useItem(Talk& talk, int place) {
    const Value item = options["item"];
    const Ref<Creature> dez = member(place);
    const std::string kind = game.itemUse->fieldUseKind(item);
    if (kind == "tm") return teach(talk, place, item);
    std::optional<int> slot;
    if (kind == "pp" && game.itemUse->ppItemNeedsMove(item)) {
      slot = whichMove(talk, *dez);
      if (!slot) return;
    }
    // Level and stats are noted before the item works, since useField() changes this same
    // creature. They show whether it grew and what it had before.
    const int level = dez->level;
    const Ref<Table> before = statsOf(*dez);
    const Used used = game.itemUse->useField(item, place + 1, slot);
    // The page stays open after a refusal, because then_ is not set.
    if (!used.ok) {
      if (!used.text.empty()) talk.refuse(used.text);
      return;
    }
    ui.play("SE_USE_ITEM");
    animateHpBars(talk);
    if (!used.text.empty()) talk.say(used.text);
    if (dez->level > level) handleLevelUp(talk, dez, before);
    animateHpBars(talk);  // evolving may have raised the HP
    then_ = [this, place] { finish("onSelect", place + 1); };
  }

  // Empty move slots are left out, so a row is not a slot. With moves in slots 1 and 3 the rows 0
  // and 1 stand for 1 and 3, which `slots` remembers.
  std::optional<int> whichMove(Talk& talk, const Creature& dez) {
    std::vector<std::string> names;
    std::vector<int> slots;
    for (int slot = 1; slot <= Creature::MOVES; ++slot)
      if (const int move = dez.move(slot)) {
        names.push_back(game.kivvet->moveName(move).value_or(""));
        slots.push_back(slot);
      }
    const int row = talk.menu(game.strings("For which move?"), std::move(names));
    return row == Choice::CANCEL ? std::nullopt : std::optional(slots[size_t(row)]);
  }

  void teach(Talk& talk, int place, const Value& machine) {
    const Ref<Creature> dez = member(place);
    const ItemUse::Preflight check = game.itemUse->checkTmPreflight(dez.get(), machine);
    if (check.status != "ok") return talk.refuse(check.text);
    // The qualified name is needed, as this method hides the free function. The result is false
    // when the move was not learned, and then the machine is not reported as used and the page
    // stays.
    const bool learned = gen3::teach(talk, dez, [&](LearnMove::Options how) { game.learnMove->begin(dez, check.move, std::move(how)); });
    if (!learned) return;
    game.itemUse->learnedFromMachine(*dez, machine, check.moveName);
    then_ = [this, place] { finish("onSelect", place + 1); };
  }

  // --- the plates

  int count() const { return int(party_->length()); }
  // In a battle the active creatures are listed first.
  int slotOf(int place) const { return size_t(place) < order_.size() ? order_[size_t(place)] : place + 1; }
  // The reverse of slotOf(). A slot that order_ does not list falls back to its own position, slot
  // - 1.
  int placeOf(int slot) const {
    const auto found = std::ranges::find(order_, slot);
    return found != order_.end() ? int(found - order_.begin()) : slot - 1;
  }
  // The substitute is made anew from an empty table at each call and is not part of the party, so
  // what is written to it is lost.
  Ref<Creature> member(int place) const {  // never null, even where a mod has put something else into the party
    const Ref<Creature> dez = Creature::at(*party_, slotOf(place), game.kivvet);
    return dez ? dez : Creature::from(table(), game.kivvet);
  }
  std::string nameOf(const Creature& dez) const { return game.kivvet->displayDezName(dez); }

  Value pointsAt() const override { return slotOf(*cursor_); }

  void move() {
    const std::string_view way = direction.step(*game.input);
    if (way.empty() || !count()) return;
    int to = *cursor_;
    // Flips between the two plates of a row: 2 becomes 3, and 3 becomes 2.
    if (way == "left" || way == "right") to ^= 1;
    // From the top row this goes to the lowest plate in the same column. With five members, place
    // 0 leads to 4, and place 1 to 1 + 3 / 2 * 2 = 3.
    if (way == "up") to = to >= PLATE_COLUMNS ? to - PLATE_COLUMNS : to + (count() - 1 - to) / PLATE_COLUMNS * PLATE_COLUMNS;
    // Below the last plate of a column it starts again at the top: with five members, 3 leads to
    // 1.
    if (way == "down") to = to + PLATE_COLUMNS < count() ? to + PLATE_COLUMNS : to % PLATE_COLUMNS;
    // Guards the gap in an odd party. With five members, right from place 4 would give 5, where
    // nobody is.
    if (to >= count() || to == *cursor_) return;
    *cursor_ = to;
    ui.play("SE_SELECT");
  }

  // Lets the player choose another creature; none: cancelled.
  std::optional<int> pick(Talk& talk, std::string prompt, int held = -1) {
    prompt_ = std::move(prompt);
    held_ = held;
    std::optional<int> picked;
    // A step passes first, so that the press that led here is not taken for the choice.
    talk.pause(1);
    // `picked` is tested for holding a value, so place 0 counts. If A and B come in the same step,
    // A wins.
    talk.until([&] {
      move();
      if (pressed("a")) picked = *cursor_;
      return picked || pressed("b");
    });
    ui.play("SE_SELECT");
    // prompt() and plate() look at these two, so both are reset, after a cancel as well.
    prompt_.clear();
    held_ = -1;
    return picked;
  }

  // Waits until the HP bars have reached the real values, a pixel a step.
  void animateHpBars(Talk& talk) {
    talk.until([&] {
      bool still = true;
      for (int i = 0; i < count(); ++i) {
        int& shown = shown_[size_t(i)];
        const Ref<Creature> dez = member(i);
        // The bar is 48 pixels wide, so a 48th of the maximum is about one pixel: 4 HP a step at a
        // maximum of 200. Below 96 it is 1, since 0 would never arrive.
        const int hp = dez->hpLeft(), step = std::max(1, dez->maxHp / 48);
        // The bounds keep it from overshooting. From 10 to 12 with a step of 4 it stops at 12.
        shown = shown < hp ? std::min(hp, shown + step) : std::max(hp, shown - step);
        still &= shown == hp;
      }
      return still;
    });
  }

  // The question of a running pick() comes first, then the caller's own, then the one for the
  // mode.
  std::string prompt() const {
    if (!prompt_.empty()) return prompt_;
    if (const Value own = options["prompt"]; own.isText()) return std::string(own.text());
    if (mode_ == "item" || mode_ == "battle_item") return game.strings("Use the %s on whom?", game.itemsData->displayName(options["item"]));
    if (mode_ == "give") return game.strings("Who shall carry it?");
    if (mode_ == "choose" && options["count"].whole(1) == 1) return game.strings("Who shall it be?");
    if (mode_ == "choose") return game.strings("Who comes along? %d of %d", int(chosen_.size()), options["count"].whole(1));
    if (mode_ == "battle_faint" || mode_ == "battle_switch") return game.strings("Who steps in?");
    return game.strings("Whom do you want to see?");
  }

  // An empty answer means no tag, and paintPlateContents() then shows the HP in its place.
  // Machines and evolution items are the kinds that get a verdict.
  std::string verdict(const Creature& dez) const {
    if (mode_ != "item" || dez.egg()) return {};
    const std::string kind = game.itemUse->fieldUseKind(options["item"]);
    if (kind == "tm") {
      const std::string_view status = game.itemUse->checkTmPreflight(&dez, options["item"]).status;
      return status == "ok" ? game.strings("ABLE") : status == "knows" ? game.strings("KNOWS IT") : game.strings("NOT ABLE");
    }
    if (kind == "evo") return Evolution(game).itemCheck(dez, options["item"]) ? game.strings("ABLE") : game.strings("NOT ABLE");
    return {};
  }

  void paint() override {
    const DezDraw draw{game, ui};
    backdrop(0);
    for (int i = 0; i < Party::SIZE; ++i) {
      const bool slides = sliding_ && (i == sliding_->first || i == sliding_->second);
      const float away = slides ? float(8 * slide_) : 0;
      // The left column moves out to the left and the right column to the right.
      plate(draw, i, i % PLATE_COLUMNS ? away : -away);
    }
    box({0, 16, 30, 4});
    ui.window.print(prompt(), 1, 17);
  }

  void plate(const DezDraw& draw, int i, float slide) {
    const bool there = i < count(), lit = there && i == *cursor_;
    const Ref<Creature> dez = there ? member(i) : nullptr;
    host::Graphics& g = *ui.graphics;
    const int column = i % PLATE_COLUMNS, row = i / PLATE_COLUMNS;
    g.push();
    g.translate(float(column * W * 8) + slide, float(row * H * 8));
    // The order decides. Empty plates come first because dez is null there, and a held creature
    // keeps its colour even under the cursor.
    g.setColor(!there                            ? host::Color{1, 1, 1, .25f}
               : i == held_                      ? Tints::HELD
               : lit                             ? host::Color{}
               : partners_.contains(i)           ? PARTNERS
               : dez->egg() || dez->hpLeft() > 0 ? Tints::DIM
                                                 : Tints::FAINT);
    box({0, 0, W, H});
    g.setColor({});
    if (there) paintPlateContents(draw, i, *dez, lit);
    g.pop();
  }

  void paintPlateContents(const DezDraw& draw, int i, const Creature& dez, bool lit) {
    constexpr float TEXT = 38, RIGHT = 115;
    constexpr int ROOM = int(RIGHT - TEXT);
    // The icon under the cursor hops up by one pixel for 8 steps and rests for the next 8.
    draw.icon(dez, 4, 2 - float(lit && game.logicStep / 8 % 2));
    draw.name(dez, TEXT, 4, ROOM);
    // The tag shows the position in the choice: with {5, 1} chosen, plate 4 gets "1" and plate 0
    // gets "2".
    if (const auto order = std::ranges::find(chosen_, i + 1); order != chosen_.end())
      draw.tag(std::to_string(order - chosen_.begin() + 1), 5, 23, Tints::HELD);
    if (dez.egg()) return;
    const float from = draw.level(dez, TEXT, 14);
    if (dez.heldItem) paintHeldItemIcon(draw, dez);
    if (const std::string said = verdict(dez); !said.empty())
      return draw.tag(said, TEXT, 24, said == game.strings.lookup("ABLE") ? host::Color{.66f, .9f, .6f, 1} : Tints::DIM);
    // The drawn HP, not the real one, so that number and bar run together.
    const int hp = shown_[size_t(i)];
    const std::string left = *format("%d/%d", hp, dez.maxHp);
    // The HP text ends at RIGHT and may reach back to the end of the level. If it is wider than
    // that, it is fitted into the space.
    const float wide = std::min(float(ui.font.measure(left, true)), RIGHT - from);
    draw.smallFitted(left, RIGHT - wide, 14, int(wide));
    draw.hpBar(66, 29, 48, hp, dez.maxHp);
    draw.status(dez, TEXT, 27);
  }

  // The sign of a held item: a letter, or a small parcel.
  void paintHeldItemIcon(const DezDraw& draw, const Creature& dez) {
    const bool mail = Mail::isMailItem(dez.heldItem);
    draw.fill({.35f, .3f, .35f, 1}, {26, 26, 9, 8}, 1);
    draw.fill(mail ? host::Color{1, 1, .95f, 1} : host::Color{.93f, .68f, .32f, 1}, {27, 27, 7, 6});
    draw.fill({.35f, .3f, .35f, .6f}, mail ? host::Rect{29, 29, 3, 1} : host::Rect{30, 27, 1, 6});
  }

 private:
  Ref<Table> party_;
  const std::string mode_;
  // Shared with the remembered position, so the page reopens where it was left. In a battle it is
  // a separate value.
  std::shared_ptr<int> cursor_;
  std::vector<int> order_;  // party slots as they are shown; empty: one after the other
  std::set<int> partners_;  // places of the partner's creatures
  // The HP each plate shows at the moment, by place.
  std::array<int, Party::SIZE> shown_{};
  std::vector<int> chosen_;
  std::string prompt_;
  // -1 in held_ matches no plate. slide_ counts how many steps the two plates of sliding_ are out.
  int held_ = -1, slide_ = 0, tutorialSteps_ = 0;
  bool opened_ = true;
  std::optional<std::pair<int, int>> sliding_;
  std::function<void()> then_;  // runs once the page's conversation has ended
};

}  // namespace

void addPartyMenu(Game& game) { add<PartyMenu>(game, "party_menu"); }

}  // namespace gen3
