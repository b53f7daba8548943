// The bag, shops, the computer, the region's map, the gear on the wrist, the player's card.
#include "creatures/bag.hpp"
#include "gen2/creatures/boxes.hpp"
#include "gen2/creatures/item_effects.hpp"
#include "gen2/creatures/mail.hpp"
#include "gen2/screens/add_screens.hpp"
#include "gen2/screens/letters.hpp"
#include "gen2/screens/page.hpp"
#include "gen2/scripts/decorations.hpp"
#include "gen2/scripts/phone.hpp"
#include "gen2/session/clock.hpp"
#include "gen2/session/dialogue.hpp"
#include "gen2/session/nests.hpp"
#include "gen2/session/save.hpp"
#include "render/gen2_palettes.hpp"
#include "render/sprite_renderer.hpp"
#include "sound/music.hpp"

namespace gen2 {
namespace {

using creatures::Bag;

// Both arrays share one order: pocket_ is the index into each of them, and PackMenu's step modulo
// 4 counts on four entries.
constexpr std::string_view POCKETS[] = {"ITEM", "BALL", "KEY_ITEM", "TM_HM"};
constexpr const char* POCKET_NAMES[] = {"ITEMS", "BALLS", "KEY ITEMS", "TM/HM"};

// The bag's order list sets the sequence and the inventory the counts; an id whose count is 0 is
// skipped even if it remains in the order. An item without a pocket in its data belongs to ITEM.
std::vector<std::string> inPocket(const Game& game, std::string_view pocket) {
  std::vector<std::string> items;
  Ref<Table> order = Bag::order(*game.save);
  for (size_t i = 1; order && i <= order->length(); ++i) {
    const std::string_view id = order->get(double(i)).text();
    if (game.save->get("inventory")[id].whole() > 0 && game.data->get("items")[id]["pocket"].text("ITEM") == pocket) items.emplace_back(id);
  }
  return items;
}

// Shows the player's own bag by pockets, or a fixed list from the items option. With battle or
// give set, A hands the item to onChoose; otherwise it opens a menu with what the item allows.
// sorted_ marks an item picked up for sorting, and A and B then mean put down and let go. The rows
// are read again on each update, as a box opened over the page may have changed the counts.
struct PackMenu final : Page {
  static constexpr int VISIBLE = 5;
  PackMenu(core::Game& game, const Value& options) : Page(game, "Gen2PackMenu", options) { read(); }
  void update(double) override {
    read();
    const std::string_view way = direction.step(*game.input);
    if (!options["items"].isTable() && (way == "left" || way == "right")) {
      // Adding 3 modulo 4 goes one pocket back without taking the unsigned index below zero: 0
      // becomes 3.
      pocket_ = (pocket_ + (way == "left" ? 3 : 1)) % 4;
      cursor_ = {};
      sorted_ = 0;
      read();
    }
    cursor_.move(way, int(rows_.size()) + 1, VISIBLE, true);
    // These two come before the normal keys; otherwise A would open the item's menu instead of
    // putting the held one down.
    if (sorted_ && pressed("a")) return pick();
    if (sorted_ && pressed("b")) {
      theme->press();
      sorted_ = 0;
      return;
    }
    if (pressed("b") || (pressed("a") && cursor_.index > int(rows_.size()))) {
      theme->press();
      return finish("onClose");
    }
    if (pressed("select") && options["battle"].isNone()) return pick();
    if (!pressed("a")) return;
    theme->press();
    // The CANCEL row, one past the last item, has returned above, so the index is inside rows_;
    // row 1 is element 0.
    const std::string item = rows_[size_t(cursor_.index - 1)];
    if (options["battle"].truthy() || options["give"].truthy()) return choose(item);
    std::vector<render::MenuItem> menu{{game.strings("USE"), [this, item] { use(item); }}};
    if (canToss(item)) menu.push_back({game.strings("GIVE"), [this, item] { give(item); }});
    if (canToss(item)) menu.push_back({game.strings("TOSS"), [this, item] { toss(item); }});
    if (ItemEffects::worldUse(item, game.data)) menu.push_back({game.strings("SEL"), [this, item] { registerItem(item); }});
    menu.push_back({game.strings("QUIT")});
    showMenu(std::move(menu), {.tx = 12, .ty = 0, .tw = 8});
  }
  void paint() override {
    text(options["items"].isTable() ? game.strings("PACK") : game.strings(POCKET_NAMES[pocket_]), 1, 1);
    if (!options["items"].isTable()) textRight(std::to_string(pocket_ + 1) + "/4", 19, 1);
    box(0, 2, 20, 12);
    for (int i = 0; i < VISIBLE && cursor_.top + i <= int(rows_.size()) + 1; ++i) {
      const int row = cursor_.top + i;
      const float y = 3 + 2 * float(i);
      if (row > int(rows_.size())) {
        text(game.strings("CANCEL"), 2, y);
        continue;
      }
      const std::string& id = rows_[size_t(row - 1)];
      if (row == sorted_) cursor(1, y, true);
      text(itemName(id), 2, y);
      // A fixed list shows the same count from the options on each row. In the player's own bag a
      // number appears for things that can be tossed, and the empty value hides it for the rest.
      const Value count = options["items"].isTable() ? options["count"] : canToss(id) ? game.save->get("inventory")[id] : Value();
      if (count.isNumber()) textRight("×" + std::to_string(count.whole()), 19, y);  // what is lent may have no number
    }
    cursor(1, 3 + 2 * float(cursor_.index - cursor_.top));
    box(0, 14, 20, 4);
    if (cursor_.index <= int(rows_.size())) {
      const std::string& id = rows_[size_t(cursor_.index - 1)];
      const Value row = game.data->get("items")[id];
      const std::string words =
          row["teaches"].isText() ? moveNameOf(row["teaches"].text()) : std::string(row["description"].text(itemName(id)));
      // A single line is drawn at 15.5, the middle of the box; with a break the lines stand at 15
      // and 16. The end at 17 drops a third line.
      lines(words, 1, words.find('\n') == words.npos ? 15.5f : 15, 1, 17);
    }
  }

 private:
  std::string moveNameOf(std::string_view id) const { return std::string(game.data->get("moves")[id]["name"].text(id)); }
  // A missing canToss counts as yes; just an explicit false, or an id starting with HM_, forbids
  // it.
  bool canToss(const std::string& id) const { return !game.data->get("items")[id]["canToss"].is(false) && !id.starts_with("HM_"); }
  void read() {
    if (const Table* fixed = options["items"].table()) {
      rows_.clear();
      for (size_t i = 1; i <= fixed->length(); ++i) rows_.emplace_back(fixed->get(double(i)).text());
    } else {
      rows_ = inPocket(game, POCKETS[pocket_]);
    }
    cursor_.clamp(int(rows_.size()) + 1, VISIBLE);
  }
  void choose(const std::string& item) {
    // The text speaks of holding, yet Mart::sell brings it up too, because it opens the bag with
    // give.
    if (options["give"].truthy() && !canToss(item)) return say(game.strings("That can't be held."));
    tell("onChoose", item);
  }
  // Sorts the bag by hand: an item is picked up, and put down elsewhere.
  void pick() {
    if (cursor_.index > int(rows_.size()) || options["items"].isTable()) return;
    theme->play("Sfx_SwitchKivvet");
    // The first call stores the row, the second takes it back and swaps. With the cursor on 2,
    // taken is 0 and sorted_ becomes 2; with the cursor on 4 later, taken is 2, sorted_ is 0
    // again, and rows 2 and 4 change places.
    const int taken = std::exchange(sorted_, sorted_ ? 0 : cursor_.index);
    if (!taken || taken > int(rows_.size())) return;
    Ref<Table> order = Bag::order(*game.save);
    const std::string one = rows_[size_t(taken - 1)], other = rows_[size_t(cursor_.index - 1)];
    // The order list covers all pockets while rows_ shows one, so row numbers don't match its
    // places and the two are found by id. Rows 1 and 2 of a pocket may be places 3 and 7.
    for (size_t i = 1; i <= order->length(); ++i) {
      const std::string id(order->get(double(i)).text());
      if (id == one || id == other) order->set(double(i), id == one ? other : one);
    }
  }
  // Things usable on the map are tried first, and their outcome picks the text; an outcome not
  // listed is refused like a wrong moment. Machines and items for a creature go to onChoose, where
  // the owner of this page carries on.
  void use(const std::string& item) {
    if (ItemEffects::worldUse(item, game.data) && worldOf(game)) {
      World& world = *worldOf(game);
      const World::ItemUse done = world.useItem(item);
      if (done.outcome == "done") return closeDownToMap();
      if (done.outcome == "repel_used") return say(game.strings("{PLAYER} used the\n%s.", itemName(item)));
      if (done.outcome == "repel_active") return say(game.strings("The REPEL used\nearlier is still\vin effect."));
      if (done.outcome == "trophy_sent") return say(game.strings("There was a trophy\ninside!\fThe trophy was\nsent home."));
      return say(game.strings("This isn't the\ntime to use that!"));
    }
    const bool machine = game.data->get("items")[item]["teaches"].isText();
    if (machine || ItemEffects::partyAction(item, game.data) != ItemEffects::Kind::None) {
      tell("onChoose", item);
      return;
    }
    say(game.strings("This isn't the\ntime to use that!"));
  }
  void give(const std::string& item) {
    Dialogue::start(game, [this, item](Dialogue& talk) {
      auto choice = talk.open("Gen2PartyMenu", table({{"prompt", "choose"}}), {"onCancel", "onChoose"});
      if (!choice.event.empty()) talk.close();
      Ref<Dez> dez = choice.event == "onChoose" ? Dez::from(choice.second) : nullptr;
      if (!dez) return;
      if (dez->isEgg.value_or(false)) return talk.say(game.strings("An EGG can't hold\nanything."));
      if (dez->item) return talk.say(game.strings("It holds %s\nalready.", itemName(*dez->item)));
      Value letter;
      // The letter is settled before the item leaves the bag, and the creature gets both after
      // that; a failure in either step hands over nothing.
      if (!Letters::write(talk, item, letter) || !Bag::remove(*game.save, item, 1)) return;
      Letters::hand(game, dez, item, letter);
      read();  // the last one may be gone
      talk.say(game.strings("Made %s\nhold %s.", Dez::displayName(dez.get()), itemName(item)));
    });
  }
  void toss(const std::string& item) {
    Dialogue::start(game, [this, item](Dialogue& talk) {
      auto count = talk.open("Gen2Quantity", table({{"most", game.save->get("inventory")[item]}}), {"onDone"});
      if (!count.event.empty()) talk.close();
      const int n = count.first.whole();
      if (n <= 0 || !talk.ask(game.strings("Throw away %d\n%s?", n, itemName(item)))) return;
      Bag::remove(*game.save, item, n);
      read();
      talk.say(game.strings("Threw away\n%s.", itemName(item)));
    });
  }
  void registerItem(const std::string& item) {
    game.save->set("registeredItem", item);
    say(game.strings("Registered the\n%s.", itemName(item)));
  }

  std::vector<std::string> rows_;
  render::Cursor cursor_;
  size_t pocket_ = 0;
  int sorted_ = 0;
};

// Asks for a number of items, and shows their total price.
struct Quantity final : Page {
  // The limit is held between 1 and 99: 250 gives 99, and 0 gives 1, so the starting count fits.
  Quantity(core::Game& game, const Value& options)
      : Page(game, "Gen2Quantity", options, false), most_(std::clamp(this->options["most"].whole(99), 1, 99)) {}
  void update(double) override {
    const std::string_view way = direction.step(*game.input);
    // Up and down wrap around at the ends, left and right stop there. With a limit of 30, up from
    // 30 gives 1, and right from 25 gives 30.
    if (way == "up") count_ = count_ < most_ ? count_ + 1 : 1;
    if (way == "down") count_ = count_ > 1 ? count_ - 1 : most_;
    if (way == "right") count_ = std::min(most_, count_ + 10);
    if (way == "left") count_ = std::max(1, count_ - 10);
    if (!pressed("a") && !pressed("b")) return;
    theme->press();
    finish("onDone", pressed("a") ? count_ : 0);
  }
  void paint() override {
    const int price = options["price"].whole();
    box(price ? 7 : 14, 9, price ? 13 : 6, 3);
    text("×" + std::to_string(count_), price ? 8 : 15, 10);
    if (price) textRight("¥" + std::to_string(price * count_), 19, 10);
  }

 private:
  int most_, count_ = 1;
};

// The page itself draws just the money. The rest is a dialogue started in enter, which opens the
// shelf, the bag and the number box over it and finishes the page when the talk ends.
struct Mart final : Page {
  Mart(core::Game& game, const Value& options) : Page(game, "Gen2Mart", options, false) {}
  void enter(Args) override {
    // kept holds a reference as long as the dialogue's function lives, so this stays valid even if
    // the page is taken off the stack.
    Dialogue::start(game, [this, kept = Ref<core::ScreenState>(this)](Dialogue& talk) {
      talk.say(game.strings("Welcome! How may I\nhelp you?"));
      // Leaving the choice gives 0 and ends the loop like QUIT.
      while (int row = talk.choose({game.strings("BUY"), game.strings("SELL"), game.strings("QUIT")})) {
        if (row == 3) break;
        if (row == 1)
          buy(talk);
        else
          sell(talk);
      }
      talk.say(game.strings("Please come again!"));
      finish("onClose");
    });
  }
  void paint() override {
    box(10, 0, 10, 3);
    textRight("¥" + std::to_string(money()), 19, 1);
  }

 private:
  int money() const { return game.save->get("player")["money"].whole(); }
  // Money stays between 0 and 999999; what a sale brings above that is lost.
  void earn(int amount) { game.save->child("player").set("money", std::clamp(money() + amount, 0, 999999)); }
  int priceOf(const std::string& id) const { return game.data->get("items")[id]["price"].whole(); }
  int howMany(Dialogue& talk, int most, int price) {
    auto count = talk.open("Gen2Quantity", table({{"most", most}, {"price", price}}), {"onDone"});
    if (!count.event.empty()) talk.close();
    return count.first.whole();
  }
  void buy(Dialogue& talk) {
    std::vector<std::string> ids, names, prices;
    if (const Table* shelf = options["items"].table())
      for (size_t i = 1; i <= shelf->length(); ++i) {
        ids.emplace_back(shelf->get(double(i)).text());
        names.push_back(itemName(ids.back()));
        prices.push_back("¥" + std::to_string(priceOf(ids.back())));
      }
    if (ids.empty()) return talk.say(game.strings("We are sold out."));
    auto chosen = talk.open("Gen2Shelf", table({{"rows", rowsOf(names)}, {"prices", rowsOf(prices)}}), {"onDone"});
    while (chosen.first.whole() > 0) {
      const std::string id = ids[size_t(chosen.first.whole() - 1)];
      // Money limits the number: 1000 at a price of 300 allows 3. A price of 0 can't be divided
      // by, so it allows 99 instead.
      const int price = priceOf(id), most = price ? money() / price : 99;
      if (most == 0) {
        talk.say(game.strings("You don't have\nenough money."));
      } else if (const int count = howMany(talk, most, price);
                 count > 0 && talk.ask(game.strings("%s ×%d?\nThat will be ¥%d.", itemName(id), count, price * count))) {
        // Payment follows after the bag has taken the goods, so a full bag costs nothing.
        if (Bag::add(*game.save, id, count, game.data)) {
          earn(-price * count);
          talk.say(game.strings("Here you are.\nThank you!"), "Sfx_Transaction");
        } else {
          talk.say(game.strings("You can't carry\nany more."));
        }
      }
      // The shelf stayed open beneath the texts. It has finished and can't report twice, so a new
      // one replaces it, with the cursor on the row just chosen.
      talk.close();
      chosen = talk.open("Gen2Shelf", table({{"rows", rowsOf(names)}, {"prices", rowsOf(prices)}, {"index", chosen.first}}), {"onDone"});
    }
    if (!chosen.event.empty()) talk.close();
  }
  void sell(Dialogue& talk) {
    while (true) {
      // give makes the bag return one item through onChoose and refuse what can't be tossed, which
      // keeps such things from being sold.
      auto chosen = talk.open("Gen2PackMenu", table({{"give", true}}), {"onClose", "onChoose"});
      if (!chosen.event.empty()) talk.close();
      const std::string id(chosen.first.text());
      if (chosen.event != "onChoose" || id.empty()) return;
      // Half the price, rounded down: 25 pays 12. A price of 0 or 1 comes to 0 and is refused.
      const int price = priceOf(id) / 2;
      if (price == 0) {
        talk.say(game.strings("I can't buy that."));
        continue;
      }
      const int count = howMany(talk, game.save->get("inventory")[id].whole(), price);
      // Removing the goods is the last test, so money is paid just for items that have left the
      // bag.
      if (count <= 0 || !talk.ask(game.strings("I can pay ¥%d.\nIs that OK?", price * count)) || !Bag::remove(*game.save, id, count))
        continue;
      earn(price * count);
      talk.say(game.strings("Got ¥%d for\n%s.", price * count, itemName(id)), "Sfx_Transaction");
    }
  }
  static Ref<Table> rowsOf(const std::vector<std::string>& rows) {
    auto made = list();
    for (const std::string& row : rows) made->append(row);
    return made;
  }
};

// A list of any length to choose from.
struct Shelf final : Page {
  static constexpr int VISIBLE = 5;
  // index puts the cursor back on a row chosen before; clamp then pulls it into the list if it
  // lies past the end.
  Shelf(core::Game& game, const Value& options) : Page(game, "Gen2Shelf", options, false) {
    cursor_.index = std::max(1, this->options["index"].whole(1));
    cursor_.clamp(count(), VISIBLE);
  }
  void update(double) override {
    cursor_.move(direction.step(*game.input), count(), VISIBLE, true);
    if (pressed("b") || (pressed("a") && cursor_.index == count())) {
      theme->press();
      finish("onDone", 0);
    } else if (pressed("a")) {
      theme->press();
      finish("onDone", cursor_.index);
    }
  }
  void paint() override {
    box(0, 3, 20, 12);
    for (int i = 0; i < VISIBLE && cursor_.top + i <= count(); ++i) {
      const Value row = options["rows"][cursor_.top + i], price = options["prices"][cursor_.top + i];
      const float y = 4 + 2 * float(i);
      // The name gets what the price leaves of 17 tiles: ¥300 has four characters, so 136 - 32 =
      // 104 pixels remain. Bytes would count too many, as ¥ takes two in UTF-8.
      const int room = 17 * 8 - int(theme->font.split(price.text()).size()) * 8;
      text(row.isText() ? theme->font.fitting(row.text(), room) : std::string_view(cancel_ = game.strings("CANCEL")), 2, y);
      textRight(price.text(), 19, y);
    }
    cursor(1, 4 + 2 * float(cursor_.index - cursor_.top));
    // The arrow shows while rows remain below: with 8 rows it vanishes once top is 4, when 4 to 8
    // are in view.
    if (cursor_.top + VISIBLE <= count()) theme->font.drawCode(render::Font::ARROW, 18 * 8, 13 * 8);
  }

 private:
  int count() const { return (options["rows"].isTable() ? int(options["rows"].table()->length()) : 0) + 1; }
  render::Cursor cursor_;
  std::string cancel_;
};

// --- the computer

struct Computer final : Page {
  // The whole page is a dialogue: it has no paint of its own, and enter loops over the main menu
  // until LOG OFF or a cancelled choice.
  Computer(core::Game& game, const Value& options) : Page(game, "Gen2Computer", options, false) {}
  void enter(Args) override {
    Dialogue::start(game, [this, kept = Ref<core::ScreenState>(this)](Dialogue& talk) {
      const core::Strings& s = game.strings;
      talk.say(s("{PLAYER} turned on\nthe PC."));
      const bool home = options["home"].truthy();
      while (true) {
        // The computer at home and the others have different rows, so a number means something
        // else in each: MAIL BOX is 4 at home and 5 elsewhere, LOG OFF is 5 and 6. A row added to
        // either list moves the numbers tested below.
        const int row = home ? talk.choose({s("WITHDRAW ITEM"), s("DEPOSIT ITEM"), s("DECORATION"), s("MAIL BOX"), s("LOG OFF")})
                             : talk.choose({s("WITHDRAW"), s("DEPOSIT"), s("CHANGE BOX"), s("ITEMS"), s("MAIL BOX"), s("LOG OFF")});
        if (row == 0 || row == (home ? 5 : 6)) break;
        if (home && row <= 2) items(talk, row == 1);
        if (home && row == 3) decorate(talk);
        if (row == (home ? 4 : 5)) Letters::mailbox(talk);
        if (!home && row <= 2) boxes(talk, row == 1);
        if (!home && row == 3) changeBox(talk);
        if (!home && row == 4) {
          const int way = talk.choose({s("WITHDRAW ITEM"), s("DEPOSIT ITEM")});
          if (way) items(talk, way == 1);
        }
      }
      finish("onClose");
    });
  }

 private:
  // Returns the row counted from 1, or 0 if nothing was chosen. first sets where the cursor
  // starts, so a loop can come back to the same place.
  int choose(Dialogue& talk, const std::vector<std::string>& names, int first = 1) {
    auto rows = list();
    for (const std::string& name : names) rows->append(name);
    auto chosen = talk.open("Gen2Shelf", table({{"rows", rows}, {"index", first}}), {"onDone"});
    if (!chosen.event.empty()) talk.close();
    return chosen.first.whole();
  }
  // Moves items between the bag and the store, in the direction given by out. Each pass reads the
  // counts afresh, because the last move changed them, and the loop ends when the list is empty or
  // nothing is chosen.
  void items(Dialogue& talk, bool out) {
    const core::Strings& s = game.strings;
    const Bag::Place from = out ? Bag::STORED : Bag::CARRIED, to = out ? Bag::CARRIED : Bag::STORED;
    int row = 1;
    while (true) {
      std::vector<std::string> ids, names;
      const Value counts = game.save->get(out ? "pcItems" : "inventory");
      Ref<Table> order = Bag::order(*game.save, from);
      for (size_t i = 1; order && i <= order->length(); ++i) {
        const std::string id(order->get(double(i)).text());
        if (counts[id].whole() <= 0 || (!out && game.data->get("items")[id]["canToss"].is(false))) continue;
        ids.push_back(id);
        names.push_back(itemName(id) + " ×" + std::to_string(counts[id].whole()));
      }
      if (ids.empty()) return talk.say(s("There is nothing."));
      row = choose(talk, names, std::min(row, int(names.size())));
      if (row == 0) return;
      const std::string& id = ids[size_t(row - 1)];
      auto count = talk.open("Gen2Quantity", table({{"most", counts[id]}}), {"onDone"});
      if (!count.event.empty()) talk.close();
      const int n = count.first.whole();
      if (n <= 0) continue;
      // Adding comes first: if the target is full, nothing has been taken from the source.
      if (!Bag::add(*game.save, id, n, game.data, to)) {
        talk.say(s("There is no room."));
        continue;
      }
      Bag::remove(*game.save, id, n, from);
      talk.say(s(out ? "Withdrew %d\n%s." : "Deposited %d\n%s.", n, itemName(id)));
    }
  }
  Table& box(int number) { return *creatures(number); }
  // A box is created as an empty list when it is first asked for, so callers get a table that
  // belongs to the save and their changes are kept.
  Ref<Table> creatures(int number) {
    Table& boxes = game.save->child("boxes");
    if (!boxes.get(number).isTable()) boxes.set(number, list());
    return boxes.get(number).table();
  }
  int current() const { return std::clamp(game.save->get("currentBox").whole(1), 1, Save::BOXES); }
  // Moves creatures between the party and the current box until nobody is chosen or a rule forbids
  // it. The checks for a move come before its first change, so a refusal leaves both lists as they
  // were. dez is a counted reference and keeps the creature alive between leaving one list and
  // joining the other.
  void boxes(Dialogue& talk, bool out) {
    const core::Strings& s = game.strings;
    int slot = 1;
    while (true) {
      Table &inside = box(current()), &team = party();
      Table& from = out ? inside : team;
      std::vector<std::string> names;
      for (int i = 1; i <= int(from.length()); ++i)
        if (Ref<Dez> dez = Dez::at(from, i))
          names.push_back(Dez::displayName(dez.get()) + (dez->isEgg.value_or(false) ? "" : " :L" + std::to_string(dez->level)));
      if (names.empty()) return talk.say(s("There is nobody\nhere."));
      slot = choose(talk, names, std::min(slot, int(names.size())));
      if (slot == 0) return;
      Ref<Dez> dez = Dez::at(from, slot);
      if (out) {
        if (team.length() >= size_t(Dez::PARTY_SIZE)) return talk.say(s("You can't take any\nmore."));
        // Closes the gap by moving the later ones down. With 5 inside and slot 2, places 2 to 4
        // get 3 to 5, and place 5 gets the empty value from beyond the end.
        for (int i = slot, last = int(inside.length()); i <= last; ++i) inside.set(i, inside.get(i + 1));
        team.append(dez);
        talk.say(s("Got %s.", Dez::displayName(dez.get())));
        continue;
      }
      int others = 0;
      for (int i = 1; i <= int(team.length()); ++i)
        if (Ref<Dez> other = Dez::at(team, i); other && i != slot) others += other->able();
      if (others == 0) return talk.say(s("That is the last\none that can\vfight!"));
      if (Mail::dezHoldsMail(*dez)) return talk.say(s("Remove its MAIL\nfirst."));
      if (inside.length() >= size_t(Save::BOX_SIZE)) return talk.say(s("This BOX is full."));
      leaveParty(*game.save, slot);
      Boxes::enterBox(*dez, game.data);
      inside.append(dez);
      talk.say(s("Stored %s\nin box %d.", Dez::displayName(dez.get()), current()));
    }
  }
  void changeBox(Dialogue& talk) {
    std::vector<std::string> names;
    for (int i = 1; i <= Save::BOXES; ++i) {
      const std::string name(game.save->get("boxNames")[i].text());
      const Table* held = game.save->get("boxes")[i].table();
      names.push_back((name.empty() ? game.strings("BOX%d", i) : name) + "  " + std::to_string(held ? held->length() : 0) + "/" +
                      std::to_string(Save::BOX_SIZE));
    }
    if (const int row = choose(talk, names, current())) game.save->set("currentBox", row);
  }
  void decorate(Dialogue& talk) {
    const auto ids = Decorations::owned(game.data, *game.save, "");
    if (ids.empty()) return talk.say(game.strings("You own no\ndecorations yet."));
    std::vector<std::string> names;
    names.reserve(ids.size());
    for (const std::string& id : ids) names.emplace_back(game.data->get("gen2EventTables")["decorations"][id]["name"].text(id));
    const int row = choose(talk, names);
    if (row == 0) return;
    const std::string& id = ids[size_t(row - 1)];
    const std::string kind(game.data->get("gen2EventTables")["decorations"][id]["kind"].text());
    // Each kind has one placed decoration. Choosing the one that stands there puts it away by
    // storing an empty id; choosing another replaces it.
    const bool placed = game.save->get("decorations")["placed"][kind] == id;
    Decorations::set(*game.save, kind, placed ? "" : id);
    if (World* world = worldOf(game); world && world->map) Decorations::apply(*world);
    talk.say(game.strings(placed ? "Put away the\n%s." : "Set up the\n%s.", names[size_t(row - 1)]));
  }
};

// --- the region's map

struct TownMap final : Page {
  // Collects the spots once, when the page is made. With fly, just places with a map to land on
  // are kept; with species, its nests are marked. The landmarks' index decides the order for the
  // keys.
  TownMap(core::Game& game, const Value& options) : Page(game, "Gen2TownMap", options) {
    const Table* places = game.data->get("gen2Landmarks")["landmarks"].table();
    const bool fly = this->options["fly"].truthy();
    const std::string wanted(this->options["species"].text());
    const auto nests = wanted.empty() ? std::vector<std::string>() : Nests::of(game.data, wanted);
    if (places)
      for (const auto& [id, row] : *places) {
        Spot spot{std::string(id.text()), "", float(row["x"].whole()), float(row["y"].whole()),
                  std::find(nests.begin(), nests.end(), id.text()) != nests.end()};
        // The test also fills spot.map, which stays empty without fly.
        if (fly && (spot.map = landing(row["index"])).empty()) continue;
        spots_.push_back(std::move(spot));
      }
    // Sorting must come before index_ is searched below, as it moves the spots to other places.
    std::sort(spots_.begin(), spots_.end(),
              [&](const Spot& a, const Spot& b) { return place(a.id)["index"].whole() < place(b.id)["index"].whole(); });
    // The parameter game hides the member of the same name and has the base type, so the member is
    // named with this->.
    if (World* world = worldOf(this->game); world && world->map)
      here_ = Nests::landmarkId(game.data, world->map->def->get("landmark")).text();
    for (size_t i = 0; i < spots_.size(); ++i)
      if (spots_[i].id == here_) index_ = int(i);
  }
  void update(double) override {
    ++step_;
    const std::string_view way = direction.step(*game.input);
    const int count = int(spots_.size());
    if (count && (way == "up" || way == "right")) index_ = (index_ + 1) % count;
    // Adding count before subtracting keeps the remainder from going negative: of 10 spots, 0 goes
    // to 9.
    if (count && (way == "down" || way == "left")) index_ = (index_ + count - 1) % count;
    // Without fly, A and B both just close the map. With fly, A reports the chosen map and B
    // reports no map, so the opener can tell the two apart.
    if (pressed("b") || (pressed("a") && !options["fly"].truthy())) {
      theme->press();
      finish("onDone");
    } else if (pressed("a") && count) {
      theme->press();
      finish("onDone", spots_[size_t(index_)].map);
    }
  }
  void paint() override {
    host::Graphics& g = *theme->graphics;
    if (picture(game.data->get("gen2Landmarks")["image"].text(), 0, 0).w <= 0) {
      g.setColor({0.62f, 0.80f, 0.94f, 1});
      g.rectangle(true, {0, 16, 160, 128});
      ink();
    }
    for (const Spot& spot : spots_) {
      // Nests turn red for 16 updates out of 32. The dot at the player's place shows in the other
      // 16, so both can be seen on one spot.
      g.setColor(spot.nest && step_ / 16 % 2 ? host::Color{0.9f, 0.2f, 0.2f, 1} : host::Color{0.95f, 0.95f, 0.8f, 1});
      g.rectangle(true, {spot.x - 3, spot.y - 3, 7, 7});
      ink();
      g.rectangle(false, {spot.x - 3, spot.y - 3, 7, 7});
      if (spot.id == here_ && step_ / 16 % 2 == 0) g.ellipse(true, spot.x + 0.5f, spot.y + 0.5f, 2, 2);
    }
    g.setColor({});
    g.rectangle(true, {0, 0, 160, 16});
    ink();
    if (spots_.empty()) return text(game.strings("An unknown land."), 1, 0.5f);
    const Spot& chosen = spots_[size_t(index_)];
    text(place(chosen.id)["name"].text(chosen.id), 1, 0.5f);
    g.rectangle(false, {chosen.x - 6, chosen.y - 6, 13, 13});
  }

 private:
  struct Spot {
    std::string id, map;
    float x, y;
    bool nest;
  };
  Value place(const std::string& id) const { return game.data->get("gen2Landmarks")["landmarks"][id]; }
  // The map on which to land in a town that the player has visited; empty: none.
  std::string landing(const Value& landmark) const {
    // Several maps can share a landmark. The first that has a townFly table and has been visited
    // is taken, in the table's own order.
    if (const Table* maps = game.data->get("gen2Maps").table())
      for (const auto& [id, map] : *maps)
        if (map["landmark"] == landmark && map["townFly"].isTable() && game.save->get("visited")[id.text()].truthy())
          return std::string(id.text());
    return "";
  }
  std::vector<Spot> spots_;
  std::string here_;
  int index_ = 0, step_ = 0;
};

// Clock, map, telephone, radio: a card each, once the player has it.
struct Kivgear final : Page {
  enum Card { CLOCK, MAP, PHONE, RADIO };
  Kivgear(core::Game& game, const Value& options) : Page(game, "Gen2Kivgear", options) {
    const World* world = worldOf(game_());
    auto has = [&](std::string_view event) { return world && world->has(event); };
    // The clock needs no event, so cards_ has at least one entry and cards_[card_] is valid from
    // the start.
    cards_.push_back(CLOCK);
    if (has("EVENT_GOT_MAP_CARD")) cards_.push_back(MAP);
    if (has("EVENT_GOT_PHONE_CARD")) cards_.push_back(PHONE);
    if (has("EVENT_GOT_RADIO_CARD")) cards_.push_back(RADIO);
  }
  void exit() override {
    if (tuned_ && worldOf(game)) worldOf(game)->restoreMapMusic();
  }
  void update(double) override {
    const std::string_view way = direction.step(*game.input);
    const size_t before = card_;
    if (way == "left" && card_ > 0) --card_;
    if (way == "right" && card_ + 1 < cards_.size()) ++card_;
    if (card_ != before) cursor_ = {};
    if (pressed("b")) {
      theme->press();
      return finish("onClose");
    }
    switch (cards_[card_]) {
      case PHONE:
        return phone(way);
      case RADIO:
        return radio(way);
      case MAP:
        if (pressed("a")) showMap();
        return;
      case CLOCK:
        return;
    }
  }
  void paint() override {
    static constexpr const char* NAMES[] = {"CLOCK", "MAP", "PHONE", "RADIO"};
    box(0, 0, 20, 3);
    text(game.strings(NAMES[cards_[card_]]), 2, 1);
    for (size_t i = 0; i < cards_.size(); ++i) {
      ink(i == card_ ? 3 : 1);
      theme->graphics->rectangle(i == card_, {144 - float(cards_.size() - i) * 14, 9, 10, 6});
    }
    ink();
    const core::Strings& s = game.strings;
    if (cards_[card_] == CLOCK) {
      static constexpr const char* DAYS[] = {"SUNDAY", "MONDAY", "TUESDAY", "WEDNESDAY", "THURSDAY", "FRIDAY", "SATURDAY"};
      const Clock::Now now = Clock::now(game);
      char time[8];
      std::snprintf(time, sizeof time, "%2d:%02d", now.hour, now.minute);
      box(3, 6, 14, 6);
      text(s(DAYS[now.day]), 5, 7.5f);
      text(time, 5, 9.5f);
    } else if (cards_[card_] == MAP) {
      const Value here = game.data->get("gen2Landmarks")["landmarks"][options["currentLandmark"].text()];
      text(here["name"].text("?"), 2, 7);
      text(s("A: look at the map"), 1, 15);
    } else if (cards_[card_] == PHONE) {
      Ref<Table> book = Phone::book(*game.save);
      if (book->length() == 0) text(s("No numbers yet."), 2, 6);
      for (int i = 1; i <= int(book->length()); ++i) text(contact(i)["name"].text(book->get(i).text()), 2, 1.75f + 1.5f * float(i));
      if (book->length()) cursor(1, 1.75f + 1.5f * float(cursor_.index));
    } else {
      text(s("TUNE"), 2, 5);
      theme->graphics->rectangle(true, {20, 64, 120, 1});
      // The dial runs from 0 to 80, and 1.5 pixels each span the 120 pixels of the line.
      theme->graphics->rectangle(true, {20 + float(dial_) * 1.5f, 56, 2, 16});
      if (const Value station = onAir(); station.isTable()) {
        text(station["name"].text(), 2, 10);
        lines(station["text"].text(), 1, 12, 1.5f, 18);
      }
    }
  }

 private:
  Game& game_() { return game; }
  Value contact(int place) const { return game.data->get("gen2EventTables")["phone"][Phone::book(*game.save)->get(place).text()]; }
  void showMap() {
    theme->press();
    Dialogue::start(game, [](Dialogue& talk) {
      if (!talk.open("Gen2TownMap", table(), {"onDone"}).event.empty()) talk.close();
    });
  }
  // Calls the person under the cursor. The owner of the page gets the call first through onCall
  // and returns true if a script takes over; otherwise the answer is shown here, with a standard
  // greeting when the call has no text.
  void phone(std::string_view way) {
    Ref<Table> book = Phone::book(*game.save);
    cursor_.move(way, int(book->length()), 10, true);
    World* world = worldOf(game);
    if (!pressed("a") || book->length() == 0 || !world) return;
    theme->press();
    const std::string id(book->get(cursor_.index).text()), name(contact(cursor_.index)["name"].text(id));
    Ref<Table> call = Phone::dial(*world, id);
    if (tell("onCall", call)[0].is(true)) return;  // a script runs, and its boxes lie over this card
    const core::Strings& s = game.strings;
    if (call->get("kind") == "out_of_area") return say(s("Nobody answers…\fThey may be out of\nreach."));
    say(name + ": " + std::string(call->get("text").text(s("Hello! Nothing new\nhere. Take care!"))));
  }
  // A station is heard within one step of its number. The dial moves by 2 and stays even, so one
  // at 7 is heard at 6 and at 8, one at 8 just there. Where two overlap, the first row wins.
  Value onAir() const {
    if (const Table* stations = game.data->get("gen2EventTables")["radio"].table())
      for (const auto& [id, row] : *stations)
        if (std::abs(row["dial"].whole() - dial_) <= 1) return row;
    return {};
  }
  void radio(std::string_view way) {
    if (way == "up") dial_ = std::min(80, dial_ + 2);
    if (way == "down") dial_ = std::max(0, dial_ - 2);
    const std::string song(onAir()["song"].text());
    // This runs on each update of the card, so an unchanged song must not be started again. song_
    // begins empty: until a first song is found, the map's music is left alone, and after that a
    // gap between stations brings silence.
    if (song == song_ || !game.music) return;
    song_ = song;
    tuned_ = true;
    if (song.empty())
      game.music->stop();
    else
      game.music->play(game.data, song);
  }

  std::vector<Card> cards_;
  size_t card_ = 0;
  render::Cursor cursor_;
  int dial_ = 0;
  std::string song_;
  bool tuned_ = false;
};

// Two pages under one head: the playing record first, the badges second. A turns to the badges and
// closes from there, B closes from both, left and right switch between them.
struct TrainerCard final : Page {
  // look() is called while members are still being set up; it reads just game, which the base has
  // already filled.
  TrainerCard(core::Game& game, const Value& options)
      : Page(game, "Gen2TrainerCard", options), person_(theme->assets, theme->sheets, look()) {
    person_.setObjPalette(render::Palettes::spritePalette(game.data, "DAY", {}, look()));
  }
  void update(double) override {
    const std::string_view way = direction.step(*game.input);
    if (way == "left" || way == "right") second_ = !second_;
    if (!pressed("a") && !pressed("b")) return;
    theme->press();
    if (pressed("a") && !second_) {
      second_ = true;
      return;
    }
    finish("onClose");
  }
  void paint() override {
    const core::Strings& s = game.strings;
    const Value player = game.save->get("player"), time = game.save->get("playTime");
    box(0, 0, 20, 9);
    text(s("NAME/"), 1, 1.5f);
    text(player["name"].text(), 6, 1.5f);
    char id[8];
    std::snprintf(id, sizeof id, "%05d", player["id"].whole());
    text(s("IDNo."), 1, 3.5f);
    text(id, 6, 3.5f);
    text(s("MONEY"), 1, 5.5f);
    textRight("¥" + std::to_string(player["money"].whole()), 13, 5.5f);
    const std::string face = player["gender"] == "girl" ? "girl" : "player", portrait = "assets/generated/battle/trainers/" + face + ".png";
    if (theme->assets.exists(portrait)) {
      const Value colors = game.data->get("gen2Palettes")["battle"]["PAL_BATTLE_OB_PLAYER"];
      tinted(render::paletteOf(colors).value_or(render::PaletteFX::GRAYS), [&] { standing(portrait, 130, 64); });
    } else {
      // Without a portrait the map figure is drawn three times as large. The saved state is
      // restored at the end of this block; otherwise the box and texts below would be shifted and
      // enlarged too.
      const host::Saved saved(*theme->graphics);
      theme->graphics->translate(108, 24);
      theme->graphics->scale(3, 3);
      theme->graphics->setColor({});
      person_.draw(*theme->graphics, 0, 0, 0, 0, "down");
    }
    ink();
    box(0, 9, 20, 9);
    if (!second_) {
      int caught = 0;
      if (const Table* known = game.save->get("kivdex")["caught"].table())
        for (const auto& [species, has] : *known) caught += has.truthy();
      char played[12];
      std::snprintf(played, sizeof played, "%d:%02d", time["hours"].whole(), time["minutes"].whole());
      text(s("KIVDEX"), 2, 11);
      textRight(std::to_string(caught), 18, 11);
      text(s("PLAY TIME"), 2, 13);
      textRight(played, 18, 13);
      textRight(s("BADGES"), 18, 15.5f);
      return;
    }
    // Draws eight badges of one region, 18 pixels apart from x 16 to 142. The ids are the prefix
    // with 1 to 8, as R2_BADGE_1; one the player holds is filled, the others are outlines.
    auto row = [&](const char* set, const char* prefix, float y) {
      for (int i = 0; i < 8; ++i) {
        const bool has = Save::holdsBadge(player[set], prefix + std::to_string(i + 1));
        ink(has ? 3 : 1);
        theme->graphics->ellipse(has, 16 + float(i) * 18, y, 6, 6);
      }
      ink();
    };
    row("badges", "R2_BADGE_", 96);
    row("region1Badges", "R1_BADGE_", 122);
  }

 private:
  // The player as on the map, where no larger picture shows the face.
  Value look() const {
    const Value sprites = game.data->get("gen2Sprites"), hers = sprites["PLAYER_GIRL"];
    return game.save->get("player")["gender"] == "girl" && hers.isTable() ? hers : sprites["PLAYER"];
  }

  render::SpriteRenderer person_;
  bool second_ = false;
};

}  // namespace

// The talk.open calls above use these ids, such as Gen2PackMenu for selling and Gen2Shelf for the
// lists of the computer, so both sides must agree.
void addPlaceScreens(Game& game) {
  add<PackMenu>(game, "Gen2PackMenu");
  add<Quantity>(game, "Gen2Quantity");
  add<Mart>(game, "Gen2Mart");
  add<Shelf>(game, "Gen2Shelf");
  add<Computer>(game, "Gen2Computer");
  add<TownMap>(game, "Gen2TownMap");
  add<Kivgear>(game, "Gen2Kivgear");
  add<TrainerCard>(game, "Gen2TrainerCard");
}

}  // namespace gen2
