/*
 * Runs the healing counter, the computer and the creature boxes as chains of text boxes and menus,
 * in which the callback of one step opens the next. Only the healing counter also works by the
 * clock: once its talk has set a step counter, `update` carries the scene on to the farewell.
 * Items and creatures are moved directly in the tables of `game.save`, so lists built from them
 * are closed and built anew after a change.
 */
#include "gen1/screens/town_services.hpp"

#include "core/ids/gen1_lines.hpp"
#include "creatures/boxes.hpp"
#include "gen1/creatures/kivvet.hpp"
#include "gen1/screens/hall_of_fame.hpp"
#include "gen1/screens/small_boxes.hpp"
#include "render/list_menu.hpp"
#include "sound/sound.hpp"

namespace gen1 {

using ::creatures::Bag;
using ::creatures::Boxes;

// Both are counted in calls of `update`: the gap between two balls, and the longest wait for the
// jingle after the last gap.
static constexpr int BALL_STEPS = 24, JINGLE_AT_MOST = 600;

Nurse::Nurse(Game& game, Value done) : Screen(game, "Nurse", std::move(done), false) {}

// Yes and no both end in `farewell`. On yes the party is healed in the save first, and `step_ = 1`
// then lets `update` start; the balls are only for show.
void Nurse::enter(Args) {
  ask(game.romText("_KivvetCenterWelcomeText", "Welcome to our\nhealing house!\fShall we look\nafter your KIVVET?"), [this](bool yes) {
    if (!yes) return farewell();
    say(game.romText("_NeedYourKivvetText", "All right, we'll\ntake them for a\vmoment."), [this] {
      heal();
      step_ = 1;
    });
  });
}

void Nurse::farewell() {
  showBalls({});
  say(game.romText("_KivvetCenterFarewellText", "Take care, and\ncome back soon!"), [this] { close(); });
}

// Puts down one ball after the other, then plays the jingle once and the map's song again.
void Nurse::update(double) {
  // Zero means that no balls are being put down, so the talk before and after passes through here
  // without effect.
  if (step_ == 0) return;
  // With three creatures `all` is 72: balls appear when `at` is 0, 24 and 48, and the jingle
  // starts at 72, one full gap after the last ball. `step_` starts at 1, so `at` starts at 0.
  const int count = int(game.save->child("party").length()), all = count * BALL_STEPS, at = step_++ - 1;
  if (at < all) {
    if (at % BALL_STEPS > 0) return;
    showBalls(at / BALL_STEPS + 1);
    theme->play("Tink");
    return;
  }
  if (at == all && game.music) game.music->playOnce(game.data, "Music_KvvtHealed");
  // Waits while the jingle sounds, but gives up after 600 steps so that the talk can't hang on it.
  // Without music the text comes at once.
  if (game.music && game.music->oneShotPlaying() && at < all + JINGLE_AT_MOST) return;
  // Cleared before the text opens; otherwise the next update would come here again and open it a
  // second time.
  step_ = 0;
  say(game.romText("_KivvetFightingFitText", "There! All of them\nare well rested."), [this] { farewell(); });
}

// The balls belong to the overworld, not to this screen, so they would outlast it. An empty value
// takes them away, which `farewell` and `exit` both do, the latter also when the screen goes
// without a farewell.
void Nurse::showBalls(const Value& count) {
  if (game.overworld) game.overworld->set("healAnim", count);
}

// Goes through the party from place 1 until `Creature::at` finds nobody, then notes where the
// player stands as the last place of healing. `lastOutdoor` is copied deeply, so later changes to
// that table don't reach the note.
void Nurse::heal() {
  Table& party = game.save->child("party");
  for (int i = 1; Ref<Creature> creature = Creature::at(party, i, game.data); ++i) Kivvet::heal(game.data, *creature);
  Value player = game.save->get("player"), outdoor = game.save->get("lastOutdoor");
  game.save->set("lastHeal", table({{"map", player["map"]}, {"x", player["x"]}, {"y", player["y"]}, {"outdoor", deepCopy(outdoor)}}));
}

Computer::Computer(Game& game, Value done) : Screen(game, "Computer", std::move(done), false) {}

void Computer::enter(Args) {
  if (game.sound) game.sound->play(game.data, "Switch");
  say(game.strings("{PLAYER} switched\non the computer."), [this] { menu(); });
}

// Builds its rows from the save on each call, so a row that depends on a flag shows up the next
// time the menu opens. What is opened from here comes back through `again` or by calling `menu`
// itself.
void Computer::menu() {
  auto flag = [&](std::string_view name) { return game.save->get("flags")[name].truthy(); };
  auto again = function(whileAlive(*this, [this](Args) { menu(); }));
  auto off = [this] {
    if (game.sound) game.sound->play(game.data, "Switch");
    close();
  };
  // The flag changes only the label; the row leads to the same boxes either way.
  std::vector<render::MenuItem> rows{{std::string(game.strings.lookup(flag("EVENT_MET_TINKER") ? "TINKER'S PC" : "SOMEONE'S PC")),
                                      [this, again] { game.screens.push(game, "BoxMenu", again); }},
                                     {game.strings("%s'S ITEMS", game.save->get("player")["name"]), [this] { items(Bag::STORED); }}};
  if (flag("EVENT_GOT_KIVDEX"))
    rows.push_back({std::string(game.strings.lookup("MENTOR'S PC")), [this] {
                      Table& book = game.save->child("kivdex");
                      const size_t seen = book.child("seen").size(), owned = book.child("owned").size();
                      say(game.romText(lines::KivdexRatingCounts, "KIVDEX so far:\n%d seen\v%d owned", seen, owned), [this, owned] {
                        // Sixteen ratings, one for each ten species owned: 0 to 9 give number 1,
                        // 37 gives 4, and 150 or more stay at 16.
                        const std::string rating = "_KivdexRating" + std::to_string(std::min<size_t>(15, owned / 10) + 1) + "Text";
                        say(
                            game.romText(rating, "Keep filling your\nKIVDEX!"), [this] { menu(); },
                            render::TextBox::soundOpts(game, "Kivdex_Rating"));
                      });
                    }});
  // The row appears once the hall of fame has a first entry, so the records are not opened while
  // there are none.
  if (game.save->get("hallOfFame")[1].isTable())
    rows.push_back({std::string(game.strings.lookup("LEAGUE")),
                    [this, again] { game.stack->push(base::make<HallOfFame>(game, again, HallOfFame::Show::Records)); }});
  rows.push_back({std::string(game.strings.lookup("LOG OFF")), off});
  // `row_` outlives the menu, so coming back from a list puts the cursor on the row it was left
  // at.
  showMenu(std::move(rows), {.onCancel = off, .remembered = &row_});
}

// Withdrawing and depositing are the same list, in opposite directions.
void Computer::items(Bag::Place from, int row) {
  std::vector<render::ListRow> rows;
  // The order table decides which rows there are and in which sequence; the counts come from a
  // separate table, looked up by item id.
  Ref<Table> order = Bag::order(*game.save, from);
  Value counts = game.save->get(from == Bag::STORED ? "pcItems" : "inventory");
  for (size_t i = 1; i <= order->length(); ++i) {
    std::string id(order->get(double(i)).text());
    const Value entry = game.dataset["items"][id];
    rows.push_back({.label = std::string(entry["name"].text(id)), .value = id});
    // Key items are listed without a number.
    if (!entry["keyItem"].truthy()) rows.back().count = counts[id].whole(1);
  }
  // This row and CANCEL carry no value. `onChoose` tells them from items by the empty text, and
  // from each other by `cancel`.
  rows.push_back({.label = std::string(game.strings.lookup(from == Bag::STORED ? "PUT IN …" : "TAKE OUT …"))});
  rows.push_back({.label = std::string(game.strings.lookup("CANCEL")), .cancel = true});
  Bag::Place to = from == Bag::STORED ? Bag::CARRIED : Bag::STORED;
  render::ListOptions options;
  options.onCancel = kept([this] { menu(); });
  options.onChoose = kept([this, from, to](const render::ListRow& row, render::ListMenu& list) {
    std::string item(row.value.text());
    bool cancel = row.cancel;
    if (!item.empty()) return move(item, from, list);
    list.close();
    if (cancel)
      menu();
    else
      items(to);
  });
  auto list =
      base::make<render::ListMenu>(game, game.strings(from == Bag::STORED ? "TAKE OUT" : "PUT IN"), std::move(rows), std::move(options));
  // `move` passes the row it was on, so several items can be moved in turn without starting again
  // at the top.
  list->moveTo(row);
  game.stack->push(list);
}

// Moves one item at once, or asks how many if there are more. The lambda holds its own reference
// to the list, which is still needed when the answer comes, after this method has returned.
void Computer::move(const std::string& item, Bag::Place from, render::ListMenu& list) {
  auto some = [this, item, from, list = Ref<render::ListMenu>(&list)](int count) {
    // Adding comes before removing: if the other side has no room, nothing has been taken away and
    // the list stays open.
    if (!Bag::add(*game.save, item, count, game.data, from == Bag::STORED ? Bag::CARRIED : Bag::STORED))
      return say(game.strings("There is no room\nfor it."));
    Bag::remove(*game.save, item, count, from);
    theme->play("Withdraw_Deposit");
    list->close();
    // The list is closed but still held, so its index can be read. The new list shows the changed
    // counts.
    items(from, list->index);
  };
  const int owned = game.save->get(from == Bag::STORED ? "pcItems" : "inventory")[item].whole(1);
  if (owned > 1)
    game.stack->push(base::make<AmountBox>(game, owned, kept(some)));
  else
    some(1);
}

BoxMenu::BoxMenu(Game& game, Value done) : Screen(game, "BoxMenu", std::move(done), false) {}

// Returns the table inside the save, not a copy, so callers change the box itself. Old saves are
// converted first because `boxes` is read right after.
Table& BoxMenu::box() const {
  Boxes::convertOldSave(*game.save);
  return *game.save->get("boxes")[current()].table();
}

void BoxMenu::enter(Args) { menu(); }

void BoxMenu::menu() {
  auto word = [&](std::string_view source) { return std::string(game.strings.lookup(source)); };
  auto leave = [this] { close(); };
  std::vector<render::MenuItem> rows{
      {word("WITHDRAW"), [this] { creatures(false, "WITHDRAW", [this](int place) { moveCreature(false, place); }); }},
      {word("DEPOSIT"), [this] { creatures(true, "DEPOSIT", [this](int place) { moveCreature(true, place); }); }},
      {word("RELEASE"),
       [this] {
         // The creature itself is remembered, not just its place, and is looked for again in the
         // box after the answer.
         creatures(false, "RELEASE", [this](int place) {
           Ref<Creature> creature = Creature::at(box(), place, game.data);
           std::string name = Kivvet::displayName(game.data, *creature);
           auto answered = [this, creature, name](bool yes) {
             Table& list = box();
             for (int i = 1; yes && i <= int(list.length()); ++i) {
               if (Creature::at(list, i, game.data) != creature) continue;
               // Closes the gap by moving the later ones down. Releasing place 2 of 3 puts the
               // third into 2, then the empty place 4 into 3, which shortens the list by one.
               for (int k = i; k <= int(list.length()); ++k) list.set(k, list.get(k + 1));
               return say(game.strings("%s\nwas set free.\fBye, %s!", name, name), [this] { menu(); });
             }
             // Reached when the answer is no, or when the creature is not found in the box.
             menu();
           };
           ask(game.strings("%s will be\ngone forever. OK?", name), answered, true);
         });
       }},
      {game.strings("BOX %d …", current()), [this] { changeBox(); }},
      {word("BYE"), leave}};
  showMenu(std::move(rows), {.tw = 14, .onCancel = leave, .remembered = &row_});
}

// Lets the player pick from the party or the current box and hands the place, counted from 1, to
// `chosen`. `verb` is kept as a view until a row is chosen, so callers must pass text that lasts,
// as the literals in `menu` do.
void BoxMenu::creatures(bool fromParty, std::string_view verb, std::function<void(int)> chosen) {
  Table& list = fromParty ? game.save->child("party") : box();
  if (list.length() == 0) return say(game.strings("There is nobody\nhere."), [this] { menu(); });
  std::vector<render::ListRow> rows;
  for (int i = 1; Ref<Creature> creature = Creature::at(list, i, game.data); ++i)
    rows.push_back({.label = Kivvet::displayName(game.data, *creature) + " L" + std::to_string(creature->level), .value = i});
  rows.push_back({.label = std::string(game.strings.lookup("CANCEL")), .cancel = true});
  render::ListOptions options;
  options.onCancel = kept([this] { menu(); });
  options.onChoose = kept([this, fromParty, verb, chosen](const render::ListRow& row, render::ListMenu& menuList) {
    if (row.cancel) {
      menuList.close();
      return menu();
    }
    auto word = [&](std::string_view source) { return std::string(game.strings.lookup(source)); };
    // The list has to go before `chosen` runs, because that changes the table the rows were built
    // from. STATS leaves it open.
    auto take = [chosen, place = row.value.whole(), shown = Ref<render::ListMenu>(&menuList)] {
      shown->close();
      chosen(place);
    };
    Ref<Creature> creature = Creature::at(fromParty ? game.save->child("party") : box(), row.value.whole(), game.data);
    showMenu(
        {{word(verb), take}, {word("STATS"), [this, creature] { game.screens.push(game, "StatsScreen", creature); }}, {word("CANCEL")}},
        {.tx = 9, .ty = 18, .tw = 11});
  });
  game.stack->push(base::make<render::ListMenu>(game, game.strings(verb), std::move(rows), std::move(options)));
}

// All refusals come before the first change, so a refused move leaves both lists as they were. The
// party must keep at least one creature.
void BoxMenu::moveCreature(bool intoBox, int place) {
  Table& party = game.save->child("party");
  Table& stored = box();
  Table &from = intoBox ? party : stored, &to = intoBox ? stored : party;
  size_t room = size_t(intoBox ? Boxes::SIZE : Party::max(game.data));
  auto back = [this] { menu(); };
  if (intoBox && party.length() <= 1) return say(game.romText("_CantDepositLastDezText", "You can't give up\nthe last one!"), back);
  if (to.length() >= room) return say(game.strings(intoBox ? "This box is full." : "Your party is full."), back);
  // This reference holds the creature while it is in neither list.
  Ref<Creature> creature = Creature::at(from, place, game.data);
  for (int k = place; k <= int(from.length()); ++k) from.set(k, from.get(k + 1));
  to.append(creature);
  if (game.sound) game.sound->playCry(game.data, creature->species);
  std::string name = Kivvet::displayName(game.data, *creature);
  say(intoBox ? game.strings("%s\nrests in BOX %d.", name, current()) : game.strings("%s\nis back with you!", name), back);
}

// The conversion must come first, since the loop reads the length of each box's table. The count
// beside a box is the number of creatures in it.
void BoxMenu::changeBox() {
  Boxes::convertOldSave(*game.save);
  std::vector<render::ListRow> rows;
  for (int i = 1; i <= Boxes::COUNT; ++i)
    rows.push_back({.label = game.strings("BOX %d", i), .value = i, .count = int(game.save->get("boxes")[i].table()->length())});
  render::ListOptions options;
  options.onCancel = kept([this] { menu(); });
  options.onChoose = kept([this](const render::ListRow& row, render::ListMenu& list) {
    game.save->set("currentBox", row.value);
    list.close();
    menu();
  });
  auto list = base::make<render::ListMenu>(game, game.strings("CHANGE BOX"), std::move(rows), std::move(options));
  // Rows are in box order from 1, so the box number is also its row.
  list->moveTo(current());
  game.stack->push(list);
}

}  // namespace gen1
