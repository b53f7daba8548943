/*
 * Shows the bag as a scrolling list and carries an item from the choice to its effect, then
 * handles the learning of a new move. A choice goes through open(), use() and, for items with a
 * target, the party list and useOn(); all of these meet in apply(), which calls ItemEffects::use()
 * and decides when the item is spent. In battle the result goes back through functions of the
 * battle's table, and the bag closes before they are called. Later steps run as callbacks after a
 * text or another screen, so they are guarded against screens that have closed. The learning
 * screen answers true only if the move was learned, and apply() relies on that.
 */
#include "gen1/screens/bag_menu.hpp"

#include "creatures/bag.hpp"
#include "gen1/creatures/evolution.hpp"
#include "gen1/creatures/follower_creature.hpp"
#include "gen1/screens/party_menu.hpp"
#include "gen1/screens/small_boxes.hpp"

namespace gen1 {

using creatures::Bag;

static constexpr int BAG_VISIBLE = 4;

BagMenu::BagMenu(Game& game, const Value& options, Value done)
    : Screen(game, "BagMenu", std::move(done), false), battle_(options["battle"]) {
  cursor_ = {game.bagSavedMenuItem.value_or(1), game.bagListScrollOffset.value_or(1)};
  // The saved position may be out of date: row 6 no longer exists when three items are left, as
  // CANCEL is then the fourth and last row.
  cursor_.clamp(int(rows().size()) + 1, BAG_VISIBLE);
}

std::vector<std::string> BagMenu::rows() const {
  std::vector<std::string> ids;
  Ref<Table> order = Bag::order(*game.save);
  for (size_t i = 1; i <= order->length(); ++i) ids.emplace_back(order->get(double(i)).text());
  return ids;
}

void BagMenu::update(double) {
  std::string_view way = direction.step(*game.input);
  auto items = rows();
  cursor_.move(way, int(items.size()) + 1, BAG_VISIBLE);
  game.bagSavedMenuItem = cursor_.index;
  game.bagListScrollOffset = cursor_.top;
  bool onItem = cursor_.index <= int(items.size());
  if (pressed("select") && onItem) {
    // `moving_` is the row marked by the first SELECT, counted from 1, with 0 for none. The second
    // SELECT swaps the two entries in the saved order; on the marked row itself it merely drops
    // the mark.
    if (moving_) {
      Ref<Table> order = Bag::order(*game.save);
      Value first = order->get(moving_), second = order->get(cursor_.index);
      order->set(moving_, second);
      order->set(cursor_.index, first);
    }
    moving_ = moving_ ? 0 : cursor_.index;
    return;
  }
  if (pressed("b") || (pressed("a") && !onItem)) {
    theme->press();
    return close();
  }
  if (!pressed("a")) return;
  theme->press();
  moving_ = 0;
  open(items[size_t(cursor_.index) - 1]);
}

void BagMenu::open(const std::string& item) {
  if (!battle_.isNone()) return use(item);
  std::vector<render::MenuItem> items{{std::string(game.strings.lookup("USE")), [this, item] { use(item); }},
                                      {std::string(game.strings.lookup("TOSS")), [this, item] { toss(item); }}};
  showMenu(std::move(items), {.tx = 12, .ty = 11, .tw = 8});
}

void BagMenu::toss(const std::string& item) {
  Value row = game.dataset["items"][item];
  if (row["keyItem"].truthy() || item.starts_with("HM_")) return say(game.strings("That's too good\nto throw away!"));
  auto drop = [this, item](int count) {
    ask(game.strings("Throw away %d\n%s?", count, game.dataset["items"][item]["name"].text(item)), [this, item, count](bool yes) {
      if (yes && Bag::remove(*game.save, item, count)) say(game.strings("Gone for good."));
    });
  };
  // `kept` wraps the callback because toss() has long returned when the amount is chosen. Nothing
  // leaves the bag until the question that follows is answered with yes.
  game.stack->push(make<AmountBox>(game, game.save->get("inventory")[item].whole(1), kept(drop)));
}

void BagMenu::use(const std::string& item) {
  if (ItemEffects::isBall(game.data, item) && !battle_.isNone()) {
    Value throwBall = battle_["throwBall"];
    const Value arguments[] = {battle_, item};
    close();  // this screen may be gone now
    if (throwBall.isFunction()) throwBall.function()->call(arguments);
    return;
  }
  // An item that needs no target, or cannot be used at the moment, skips the party list. In the
  // second case apply() has the job of saying why, through the text of the result.
  if (!ItemEffects::needsTarget(game.data, item) || !ItemEffects::usable(game.data, item, !battle_.isNone()))
    return apply(item, {}, nullptr);
  auto menu = make<PartyMenu>(game, Value(table({{"prompt", "Use it on which?"}})));
  // The callback is stored in the menu itself, so it captures a bare pointer; a counted reference
  // there would make the menu keep itself alive. It becomes a reference again only when a creature
  // is picked.
  PartyMenu* raw = menu.get();
  menu->onPick = kept([this, item, raw](const Ref<Creature>& creature) { useOn(item, creature, Ref<core::ScreenState>(raw)); });
  game.stack->push(menu);
}

void BagMenu::useOn(const std::string& item, const Ref<Creature>& creature, const Ref<core::ScreenState>& menu) {
  if (!ItemEffects::needsMove(item)) return apply(item, {.creature = creature}, menu);
  std::vector<render::MenuItem> moves;
  for (int i = 1; const MoveSlot* move = creature->move(i); ++i)
    moves.push_back({std::string(game.dataset["moves"][move->id]["name"].text(move->id)),
                     [this, item, creature, menu, i] { apply(item, {.creature = creature, .move = creature->move(i)}, menu); }});
  showMenu(std::move(moves), {.tx = 4, .ty = 18, .tw = 16});
}

void BagMenu::spend(const std::string& item) { Bag::remove(*game.save, item, 1); }

void BagMenu::apply(const std::string& item, const ItemUse& on, const Ref<core::ScreenState>& menu) {
  ItemUse use = on;
  use.field = game.fieldItems.get();
  use.battle = battle_.isNone() ? nullptr : game.battleItems.get();
  // Taken before the effect changes the creature, so that the party list can move the bar from the
  // old HP to the new.
  int before = on.creature ? on.creature->hp : 0;
  ItemResult result = ItemEffects::use(game, item, use);
  auto* party = dynamic_cast<PartyMenu*>(menu.get());
  // Held weakly, because the party list may have closed by the time this runs. Without a party
  // list the pointer is null and nothing happens.
  auto leaveParty = [party = Weak<PartyMenu>(party)] {
    if (party) party->close();
  };
  if (!result.used) return say(result.text, leaveParty);

  if (!result.teaches.empty()) {
    leaveParty();
    bool kept = result.keep;
    // The item is spent only if the screen answers true, so refusing the move, or knowing it
    // already, costs nothing. A result with `keep` set is not spent even then.
    game.screens.push(game, "MoveLearn", on.creature, result.teaches, function(whileAlive(*this, [this, item, kept](Args a) {
                        if (argument(a, 0).is(true) && !kept) spend(item);
                        return Results();
                      })));
    return;
  }
  // A stone is spent once the creature has evolved, everything else now.
  bool stone = on.creature && !result.evolution.empty() && result.learned.empty() && result.text.empty();
  if (!result.keep && !stone) spend(item);

  // Runs once the result has been shown. In battle the turn ends here; elsewhere the learned moves
  // come first and the evolution is passed on as their continuation, so that the two screens do
  // not overlap.
  auto follow = whileAlive(*this, [this, item, on, result, stone, leaveParty] {
    leaveParty();
    if (!battle_.isNone()) return finishTurn(result);
    auto evolve = whileAlive(*this, [this, item, on, result, stone] {
      if (result.evolution.empty()) return;
      // Gets the answer of the evolution screen. If the player stopped it, the species stays as it
      // was; if not, the creature changes first and then learns what the new species knows at its
      // level.
      auto over = whileAlive(*this, [this, item, on, result, stone](Args a) {
        if (!argument(a, 0).is(true)) return Results();
        if (stone) spend(item);
        Evolution::apply(game, *on.creature, result.evolution);
        const Value species = game.dataset["kivvet"][result.evolution];
        Evolution::learnMoves(game, on.creature, Evolution::movesAtLevel(species, on.creature->level), [] {});
        return Results();
      });
      game.screens.push(game, "EvolutionScreen", on.creature, result.evolution, function(over), stone);
    });
    if (result.learned.empty()) return evolve();
    Evolution::learnMoves(game, on.creature, result.learned, evolve);
  });
  if (party && on.creature && !stone) {
    // Finds the creature's place in the party, counted from 1, since the party list wants a place
    // and not a creature.
    int place = 1;
    while (Creature::at(*party->party, place, game.data) && Creature::at(*party->party, place, game.data) != on.creature) ++place;
    return party->showItemResult(place,
                                 {.fromHp = before, .toHp = on.creature->hp, .text = result.text, .sfx = result.sfx, .onDone = follow});
  }
  if (result.text.empty() && !battle_.isNone())
    return say(
        game.romText("_ItemUseText001", "%s used\n%s!", game.save->get("player")["name"], game.dataset["items"][item]["name"].text(item)),
        follow);
  if (result.text.empty()) {
    if (!on.creature) close();  // an item for the map, such as the rope or the bicycle: the bag makes way
    return follow();
  }
  say(result.text, follow);
}

void BagMenu::finishTurn(const ItemResult& result) {
  Value itemUsed = battle_["itemUsed"];
  // The list of lines still to say is empty because apply() has shown the text already. All is
  // gathered before close(), so that the call below needs no member.
  const Value arguments[] = {battle_, list(), table({{"barShown", result.barShown}, {"anim", result.anim}})};
  close();  // this screen may be gone now
  if (itemUsed.isFunction()) itemUsed.function()->call(arguments);
}

void BagMenu::paint() {
  box(2, 2, 18, 10);
  auto items = rows();
  for (int i = 0; i < BAG_VISIBLE && cursor_.top + i <= int(items.size()) + 1; ++i) {
    int row = cursor_.top + i;
    float y = 3.25f + 1.75f * float(i);
    if (row == cursor_.index || row == moving_) cursor(3, y, row != cursor_.index || covered());
    if (row > int(items.size())) {
      text(game.strings.lookup("CANCEL"), 4, y);
      continue;
    }
    const std::string& id = items[size_t(row) - 1];
    Value entry = game.dataset["items"][id];
    text(entry["name"].text(id), 4, y);
    if (!entry["keyItem"].truthy()) textRight("×" + std::to_string(game.save->get("inventory")[id].whole(1)), 19, y);
  }
  // More rows lie below the window. Six items make seven rows with CANCEL: from top row 3 the
  // window ends at 6 and the arrow shows, from top row 4 it does not.
  if (cursor_.top + BAG_VISIBLE <= int(items.size()) + 1) theme->font.drawCode(render::Font::ARROW, 144, 80);
}

MoveLearn::MoveLearn(Game& game, Ref<Creature> creature, std::string move, Value done, std::string jingle)
    : Screen(game, "MoveLearn", std::move(done), false),
      creature_(std::move(creature)),
      move_(std::move(move)),
      jingle_(jingle.empty() ? "Get_Item1" : std::move(jingle)) {}

void MoveLearn::enter(Args) {
  if (!creature_) return close(false);
  who_ = Kivvet::displayName(game.data, *creature_);
  // learnMove() fills a free place by itself, so Learned needs only the message. With Full nothing
  // has changed yet, and the player has to choose.
  switch (Kivvet::learnMove(game, *creature_, move_)) {
    case Kivvet::Learned::Known:
      return close(false);
    case Kivvet::Learned::Full:
      return askForget();
    case Kivvet::Learned::Learned:
      break;
  }
  say(
      game.romText("_LearnedMove1Text", "%s learned\n%s!", who_, nameOf(move_)), [this] { close(true); },
      render::TextBox::soundOpts(game, jingle_));
}

void MoveLearn::askForget() {
  ask(game.strings("%s is\ntrying to learn\v%s.\fBut %s\ncan't learn more\vthan four moves.\fDelete an older\nmove to make room\vfor %s?",
                   who_, nameOf(move_), who_, nameOf(move_)),
      [this](bool yes) {
        if (yes)
          pick();
        else
          askStop();
      });
}

void MoveLearn::askStop() {
  // No leads back to the first question, so the two alternate until a move is given up or the new
  // one is refused.
  ask(game.strings("Stop learning\n%s?", nameOf(move_)), [this](bool yes) {
    if (!yes) return askForget();
    say(game.romText("_DidNotLearnText", "%s\ndid not learn\v%s.", who_, nameOf(move_)), [this] { close(false); });
  });
}

void MoveLearn::pick() {
  std::vector<render::MenuItem> moves;
  for (int i = 1; const MoveSlot* move = creature_->move(i); ++i) moves.push_back({nameOf(move->id), [this, i] { forget(i); }});
  showMenu(game.strings("Which move should\nbe forgotten?"), std::move(moves),
           {.tx = 4, .ty = 1, .tw = 16, .onCancel = [this] { askStop(); }});
}

void MoveLearn::forget(int place) {
  // Copied, because the slot it comes from is replaced below and the closing text still names the
  // old move.
  std::string old = creature_->move(place)->id;
  bool machine = false;
  // Without such a table no move is protected. A protected one sends the player back to the list
  // with nothing changed.
  Value fixed = game.dataset["constants"]["hmMoves"];
  for (size_t i = 1; fixed.isTable() && i <= fixed.table()->length(); ++i) machine |= fixed.table()->get(double(i)) == old;
  if (machine) return say(game.strings("HM moves can't be\nforgotten now."), [this] { pick(); });
  creature_->moves->set(place, Kivvet::newMove(game.data, move_));
  FollowerCreature(game).onMoveLearned(*creature_, move_);
  if (game.runtime.wants(events::Event::KivvetMoveLearned))
    game.runtime.emit(events::Event::KivvetMoveLearned, table({{"dez", creature_}, {"moveId", move_}}));
  render::TextBoxOptions options;
  options.automatic = render::TextBoxOptions::Auto{.sound = [this] { return theme->play(jingle_); }, .wait = true};
  say(
      game.strings("1, 2 and…\1 Poof!\1\f%s forgot\n%s.\fAnd…\f%s learned\n%s!", who_, nameOf(old), who_, nameOf(move_)),
      [this] { close(true); }, std::move(options));
}

}  // namespace gen1
