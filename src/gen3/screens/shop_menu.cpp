// Shops, which leave the clerk in sight, and the PC: creatures, items, mail.
#include "base/format.hpp"
#include "gen3/creatures/storage.hpp"
#include "gen3/items/bag.hpp"
#include "gen3/screens/add_screens.hpp"
#include "gen3/screens/list_view.hpp"
#include "gen3/screens/talk_page.hpp"

namespace gen3 {
namespace {

// Runs a shop's buying list and the PC's menus as talks over pages. A page's idle starts a talk,
// which asks, waits for choices and changes the session, while paint draws the list from the
// members that the talk sets. To leave, the talk sets over_, and the next idle finishes the page.
// The shop and the item PC share stepList, paintThing and the row layout, and both keep one row
// behind the last thing for CANCEL. Room in the bag is checked before anything is paid for or
// taken out.
struct Ware {
  Value id;
  std::string name, description;
  int price = 0, have = 0;
};

// Beside the clerk or the PC: a list, and below it the description of the chosen item.
constexpr BoxPlace LIST{12, 0, 18, 13};
constexpr ListView::Look WARES{100, 10, 136, 14};

// The frame is placed in tiles of 8 pixels, the rest in pixels: row 14 and height 6 cover 112 to
// 160, the bottom of the picture. An item without a number is drawn as number 0.
void paintThing(const DezDraw& draw, const Value& item, std::string_view description) {
  draw.ui.chrome.userFrame({0, 14, 30, 6});
  draw.item(draw.game.itemsData->toNumericId(item).value_or(0), 8, 124);
  draw.lines(description, 38, 119, 192, 3);
}

// A step on such a list → whether it was left, or something was taken from it.
enum class Took { Nothing, Row, Leave };
// The cursor moves before the buttons count, so a press in the same step acts on the row just
// reached. B wins over A, and A on the last row leaves too. Callers must therefore size the list
// to one row more than their things; then Row always means a valid index.
Took stepList(Ui& ui, ListView& list, const core::Input& input, render::HeldDirection& direction) {
  list.moveCursor(ui, direction.step(input));
  const bool taken = input.wasPressed("a"), leaves = input.wasPressed("b");
  if (!taken && !leaves) return Took::Nothing;
  ui.play("SE_SELECT");
  return leaves || list.onLast() ? Took::Leave : Took::Row;
}

struct ShopMenu final : TalkPage {
  ShopMenu(Game& game, std::string_view id, const Value& options)
      : TalkPage(game, id, options, Kind::Box), coins_(id == "prize_corner" || options["kind"] == "prize") {
    if (const Table* items = options["items"].table())
      for (size_t i = 1; i <= items->length(); ++i) {
        const Value id = items->get(double(i));
        const auto info = game.itemsData->info(id);
        // An id that the item data does not know gets no row, so an index into wares_ need not
        // match the one in the options.
        if (info) wares_.push_back({id, info->name, game.itemsData->description(id), info->price});
      }
  }

  void idle() override {
    // over_ is set within a talk and acted on at the next idle, so the farewell is said before the
    // page closes.
    if (over_) return finish("onClose");
    begin([this](Talk& talk) {
      std::vector<std::string> rows{game.strings("BUY"), game.strings("SELL"), game.strings("BYE")};
      if (coins_) rows.erase(rows.begin() + 1);  // prizes cannot be sold back
      int row = talk.choose(greeted_ ? game.strings("Anything else?") : game.strings("Welcome! What can I do for you?"), std::move(rows));
      // Without SELL, BYE has moved up to row 1; it becomes 2 again, so that the tests below fit
      // both kinds of shop.
      if (coins_ && row == 1) ++row;
      greeted_ = true;
      if (row == 0) {
        browse(talk);
      } else if (row == 1) {
        talk.open("bag_menu", table({{"mode", "sell"}}), "onClose");
      } else {
        talk.say(game.strings("Come again!"));
        over_ = true;
      }
    });
  }

  bool browsing() const { return buying_; }
  // CANCEL has the index wares_.size() and so points at nothing, as does the page while a message
  // is open.
  Value pointsAt() const override {
    const bool ware = buying_ && !ui.message.isOpen() && size_t(list_.row) < wares_.size();
    return ware ? wares_[size_t(list_.row)].id : Value();
  }
  // Runs until the player leaves; a purchase, a refusal or a no only leads to the next round.
  // buying_ must be cleared at the end, since paint and shopListOpen go by it.
  void browse(Talk& talk) {
    buying_ = true;
    list_.resize(int(wares_.size()) + 1);
    while (true) {
      updateOwned();
      Took took = Took::Nothing;
      talk.pause(1);
      talk.until([&] { return (took = stepList(ui, list_, *game.input, direction)) != Took::Nothing; });
      if (took == Took::Leave) break;
      buy(talk, wares_[size_t(list_.row)]);
    }
    buying_ = false;
  }

  // Price, amount, consent and room come first, and only then do the bag's contents and the purse
  // change, so an early return costs the player nothing.
  void buy(Talk& talk, const Ware& ware) {
    Gen3Session& session = *game.session;
    if (ware.price > purse()) return talk.refuse(game.strings("That costs more than you have."));
    // A free ware is limited by 99 alone, which also avoids dividing by zero. With 1000 in the
    // purse, a price of 300 allows 3, and a price of 5 would allow 200, cut to 99. The refusal
    // above ensures that one can be paid for.
    const int most = std::min(99, ware.price ? purse() / ware.price : 99);
    const auto amount = askAmount(talk, most, ware.price);
    if (!amount || !talk.ask(game.strings("%d %s, that will be %d. All right?", *amount, ware.name, *amount * ware.price))) return;
    if (!session.bag) session.bag = Bag::make();
    if (!Bag::canAdd(*game.itemsData, *session.bag, ware.id, *amount)) return talk.refuse(game.strings("You have no room for it."));
    Bag::add(*game.itemsData, *session.bag, ware.id, *amount, &game);
    purse() -= *amount * ware.price;
    ui.play("SE_SHOP");
    updateOwned();
    talk.say(game.strings("Here you are. Thank you!"));
  }

  // A reference into the session, so that the subtraction in buy reaches the coins or the money
  // itself.
  int& purse() const { return coins_ ? game.session->coins : game.session->money; }

  void updateOwned() {
    for (Ware& ware : wares_) ware.have = game.session->bag ? Bag::get(*game.itemsData, *game.session->bag, ware.id) : 0;
  }

  void paint() override {
    const DezDraw draw{game, ui};
    box({0, 0, 11, 3});
    draw.row(coins_ ? "COINS" : "MONEY", std::to_string(purse()), 7, 80, 7);
    if (!buying_) return;
    box(LIST);
    list_.paint(draw, WARES, [&](int i, float y) {
      // The row behind the last ware; without this test the index below would run past the end of
      // wares_.
      if (i == int(wares_.size())) return draw.small(game.strings.lookup("CANCEL"), WARES.x + 10, y);
      const Ware& ware = wares_[size_t(i)];
      draw.smallFitted(ware.name, WARES.x + 10, y, 88);
      draw.smallRight(std::to_string(ware.price), 233, y);
    });
    if (!ui.message.isOpen() && !list_.onLast()) {
      const Ware& ware = wares_[size_t(list_.row)];
      paintThing(draw, ware.id, ware.description);
      box({0, 10, 11, 3});
      draw.row("HAVE", std::to_string(ware.have), 7, 80, 87);
    }
    paintAmount();
  }

 private:
  const bool coins_;
  std::vector<Ware> wares_;
  ListView list_;
  bool buying_ = false, greeted_ = false, over_ = false;
};

// --- items in the PC

Table& storedItems(Gen3Session& session) { return Storage::ensure(session).child("items"); }

// Moves items between the session's stored list and the bag. Each slot holds an id and a qty, and
// the slots must follow each other without a gap, because length() serves as their count.
struct ItemPc final : TalkPage {
  ItemPc(Game& game, const Value& options) : TalkPage(game, "item_pc", options, Kind::Box) {}

  void idle() override {
    if (over_) return finish("onClose");
    begin([this](Talk& talk) {
      const int row = talk.menu(game.strings("What about your things?"),
                                {game.strings("TAKE OUT"), game.strings("PUT IN"), game.strings("THROW AWAY"), game.strings("CANCEL")});
      if (row == 0 || row == 2) return list(talk, row == 2);
      if (row != 1) {
        over_ = true;
        return;
      }
      // The bag lets the player choose and this page stores: the callback receives the item and
      // the amount, 1 if there is none, and returns the answer of store.
      const Value take = function(whileAlive(*this, [this](Args a) { return Results(store(argument(a, 0), argument(a, 1).whole(1))); }));
      talk.open("bag_menu", table({{"mode", "deposit"}, {"onPick", take}}), "onClose");
    });
  }

  // Stores the whole amount or refuses it. An item already present grows in its slot and never
  // gets a second one: with a limit of 999, adding 15 to 990 would be refused. The limit on slots
  // matters only for a new item, so a PC with every slot in use can still take more of what it
  // holds.
  bool store(const Value& item, int amount) {
    const Profile::Bag& model = game.itemsData->model();
    Table& stored = storedItems(*game.session);
    const int slots = int(stored.length());
    for (int i = 1; i <= slots; ++i) {
      const Value slot = stored.get(i);
      if (game.itemsData->toNumericId(slot["id"]) != game.itemsData->toNumericId(item)) continue;
      if (slot["qty"].whole() + amount > model.pcSlotMax) return false;
      return slot.table()->set("qty", slot["qty"].whole() + amount);
    }
    if (slots >= model.pcItems) return false;
    stored.append(table({{"id", item}, {"qty", amount}}));
    return true;
  }

  void list(Talk& talk, bool away) {
    shown_ = true;
    while (true) {
      Table& stored = storedItems(*game.session);
      list_.resize(int(stored.length()) + 1);
      Took took = Took::Nothing;
      talk.pause(1);
      talk.until([&] { return (took = stepList(ui, list_, *game.input, direction)) != Took::Nothing; });
      if (took == Took::Leave) break;
      const Value slot = stored.get(list_.row + 1);
      const std::string name = game.itemsData->displayName(slot["id"]);
      const int held = slot["qty"].whole(1);
      const auto amount = held > 1 ? askAmount(talk, held) : std::optional(1);
      if (!amount) continue;
      if (away) {
        if (!talk.ask(game.strings("Throw away %d %s?", *amount, name))) continue;
      } else {
        Ref<Table>& bag = game.session->bag;
        if (!bag) bag = Bag::make();
        // The bag is asked first and filled before take empties the slot, so a refusal leaves the
        // stored items as they were.
        if (!Bag::canAdd(*game.itemsData, *bag, slot["id"], *amount)) {
          talk.refuse(game.strings("You have no room for it."));
          continue;
        }
        Bag::add(*game.itemsData, *bag, slot["id"], *amount, &game);
      }
      take(stored, list_.row + 1, *amount);
      // The slot may be gone now. The list gets its new length before the message, because the
      // page is still painted while that is open.
      list_.resize(int(stored.length()) + 1);
      talk.say(away ? game.strings("Gone.") : game.strings("Took %d %s.", *amount, name));
    }
    shown_ = false;
  }

  // Lowers the quantity, or removes the slot when nothing would be left. The later slots then move
  // up: of four with place 2, slot 3 goes to 2 and slot 4 to 3, and the old slot 4 is cleared.
  // This keeps the rows and length() in agreement.
  static void take(Table& stored, int place, int amount) {
    const Value slot = stored.get(place);
    if (slot["qty"].whole() > amount) {
      slot.table()->set("qty", slot["qty"].whole() - amount);
      return;
    }
    const int last = int(stored.length());
    for (int i = place; i < last; ++i) stored.set(i, stored.get(i + 1));
    stored.set(last, Value());
  }

  void paint() override {
    if (!shown_) return;
    const DezDraw draw{game, ui};
    const Table& stored = storedItems(*game.session);
    box(LIST);
    list_.paint(draw, WARES, [&](int i, float y) {
      const Value slot = stored.get(i + 1);
      if (!slot.isTable()) return draw.small(game.strings.lookup("CANCEL"), WARES.x + 10, y);
      draw.smallFitted(game.itemsData->displayName(slot["id"]), WARES.x + 10, y, 92);
      draw.smallRight(*format("x%d", slot["qty"].whole()), 233, y);
    });
    if (const Value slot = stored.get(list_.row + 1); slot.isTable() && !ui.message.isOpen())
      paintThing(draw, slot["id"], game.itemsData->description(slot["id"]));
    paintAmount();
  }

 private:
  ListView list_;
  bool shown_ = false, over_ = false;
};

struct PcMenu final : TalkPage {
  PcMenu(Game& game, const Value& options) : TalkPage(game, "pc_menu", options, Kind::Box) { ui.play("SE_PC_ON"); }

  void idle() override {
    if (over_) {
      ui.play("SE_PC_OFF");
      return finish("onClose");
    }
    begin([this](Talk& talk) {
      struct Row {
        std::string_view screen;
        std::string label;
      };
      // The owner's name is known once the player has the creature book.
      const auto met = game.constantSet().flag("FLAG_SYS_KIVDEX_GET");
      const bool known = met && game.flags.getFlag(Value(game.session), int(*met));
      std::vector<Row> rows{{"box_storage_ui", known ? game.strings("THE MENTOR'S PC") : game.strings("SOMEBODY'S PC")},
                            {"item_pc", game.strings("%s'S PC", game.session->name)}};
      // Optional rows shift those after them, so each row carries its own screen: without a
      // mailbox, the hall of fame is row 2 and LOG OFF row 3.
      if (offered(game, "mailbox")) rows.push_back({"mailbox", game.strings("MAILBOX")});
      if (game.session->hallOfFame.isTable() && offered(game, "hall_of_fame_pc"))
        rows.push_back({"hall_of_fame_pc", game.strings("HALL OF FAME")});
      std::vector<std::string> labels;
      labels.reserve(rows.size() + 1);
      for (const Row& row : rows) labels.push_back(row.label);
      labels.push_back(game.strings("LOG OFF"));
      const int answer = talk.menu(game.strings("Whose PC shall it be?"), std::move(labels));
      if (answer == Choice::CANCEL || answer >= int(rows.size())) {
        over_ = true;
        return;
      }
      const std::string_view screen = rows[size_t(answer)].screen;
      ui.play("SE_PC_LOGIN");
      // The first two rows are listed without asking whether their screens are offered, so that is
      // tested here.
      if (!offered(game, screen)) return talk.refuse(game.strings("That PC is being repaired."));
      if (screen == "box_storage_ui")
        boxes(talk);
      else
        talk.open(screen, table(), "onClose");
    });
  }
  void paint() override {}

 private:
  // The menu opens again after each visit to the boxes.
  void boxes(Talk& talk) {
    static constexpr std::string_view MODES[] = {"withdraw", "deposit", "move", "items"};
    // The last choice goes back into the menu on every round. The rows keep the order of MODES,
    // and CANCEL is the one past its end, row 4.
    for (int mode = 0;;) {
      mode = talk.menu(game.strings("What would you like to do?"),
                       {game.strings("TAKE WITH YOU"), game.strings("LEAVE HERE"), game.strings("REARRANGE"), game.strings("MOVE THINGS"),
                        game.strings("CANCEL")},
                       {}, mode);
      if (mode >= int(std::size(MODES))) return;
      talk.open("box_storage_ui", table({{"mode", MODES[size_t(mode)]}}), "onClose");
    }
  }

  bool over_ = false;
};

}  // namespace

// Searches the whole stack, since another page may lie over the shop. The prize corner counts as
// well, being the same type.
bool shopListOpen(const Game& game) {
  return std::ranges::any_of(game.stack->states, [](const Ref<core::ScreenState>& state) {
    const auto* shop = dynamic_cast<const ShopMenu*>(state.get());
    return shop && shop->browsing();
  });
}

void addShopMenu(Game& game) {
  add<ShopMenu>(game, "shop_menu");
  add<ShopMenu>(game, "prize_corner");
  add<ItemPc>(game, "item_pc");
  add<PcMenu>(game, "pc_menu");
}

}  // namespace gen3
