// Shops: the clerk stays in sight. And the PC: creatures, things, letters.
#include "base/format.hpp"
#include "gen3/creatures/storage.hpp"
#include "gen3/items/bag.hpp"
#include "gen3/screens/dez_draw.hpp"
#include "gen3/screens/make.hpp"
#include "gen3/screens/talk_page.hpp"

namespace gen3 {
namespace {

struct Ware {
  Value id;
  std::string name, description;
  int price = 0, have = 0;
};

struct ShopMenu final : TalkPage {
  ShopMenu(Game& game, std::string_view id, const Value& options)
      : TalkPage(game, id, options, Kind::Box), coins_(id == "prize_corner" || options["kind"] == "prize") {
    if (const Table* items = options["items"].table())
      for (size_t i = 1; i <= items->length(); ++i) {
        const Value id = items->get(double(i));
        const auto info = game.itemsData->info(id);
        if (info) wares_.push_back({id, info->name, game.itemsData->description(id), info->price});
      }
  }

  void idle() override {
    if (over_) return finish("onClose");
    begin([this](Talk& talk) {
      std::vector<std::string> rows{game.strings("BUY"), game.strings("SELL"), game.strings("BYE")};
      if (coins_) rows.erase(rows.begin() + 1);  // nobody takes a prize back
      int row = talk.choose(greeted_ ? game.strings("Anything else?") : game.strings("Welcome! What can I do for you?"), std::move(rows));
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
  void browse(Talk& talk) {
    buying_ = true;
    while (true) {
      count();
      bool leaves = false, taken = false;
      talk.pause(1);
      talk.until([&] {
        const std::string_view way = direction.step(*game.input);
        const int rows = int(wares_.size()) + 1;
        if (way == "up" || way == "down") row_ = (row_ + (way == "up" ? rows - 1 : 1)) % rows, ui.play("SE_SELECT");
        taken = pressed("a"), leaves = pressed("b");
        return taken || leaves;
      });
      ui.play("SE_SELECT");
      if (leaves || row_ >= int(wares_.size())) break;
      buy(talk, wares_[size_t(row_)]);
    }
    buying_ = false;
  }

  void buy(Talk& talk, const Ware& ware) {
    Gen3Session& session = *game.session;
    if (ware.price > purse()) return talk.say(game.strings("That costs more than you have."));
    const int most = std::min(99, ware.price ? purse() / ware.price : 99);
    const auto amount = askAmount(talk, most, ware.price);
    if (!amount || !talk.ask(game.strings("%d %s, that will be %d. All right?", *amount, ware.name, *amount * ware.price))) return;
    if (!session.bag) session.bag = Bag::make();
    if (!Bag::canAdd(*game.itemsData, *session.bag, ware.id, *amount)) return talk.say(game.strings("You have no room for it."));
    Bag::add(*game.itemsData, *session.bag, ware.id, *amount, &game);
    purse() -= *amount * ware.price;
    ui.play("SE_SHOP");
    count();
    talk.say(game.strings("Here you are. Thank you!"));
  }

  int& purse() const { return coins_ ? game.session->coins : game.session->money; }

  void count() {
    for (Ware& ware : wares_) ware.have = game.session->bag ? Bag::get(*game.itemsData, *game.session->bag, ware.id) : 0;
  }

  void paint() override {
    const DezDraw draw{game, ui};
    box({0, 0, 11, 3});
    draw.small(coins_ ? game.strings.lookup("COINS") : game.strings.lookup("MONEY"), 8, 8);
    draw.smallRight(std::to_string(purse()), 80, 8);
    if (!buying_) return;
    constexpr int SHOWN = 6;
    box({12, 0, 18, 13});
    const int rows = int(wares_.size()) + 1, first = std::clamp(row_ - SHOWN / 2, 0, std::max(0, rows - SHOWN));
    for (int i = first; i < std::min(rows, first + SHOWN); ++i) {
      const float y = 8 + 14 * float(i - first);
      if (i == row_) ui.window.cursorPx(103, y - 2);
      draw.small(i == rows - 1 ? game.strings.lookup("CANCEL") : std::string_view(wares_[size_t(i)].name), 112, y + 1);
      if (i < rows - 1) draw.smallRight(std::to_string(wares_[size_t(i)].price), 232, y + 1);
    }
    if (first > 0) ui.window.more(160, 2, false);
    if (first + SHOWN < rows) ui.window.more(160, 94, true);
    if (!ui.message.isOpen()) {
      box({0, 14, 30, 6});
      if (row_ < int(wares_.size())) {
        draw.lines(wares_[size_t(row_)].description, 10, 121, 200, 3);
        draw.smallRight(game.strings("HAVE %d", wares_[size_t(row_)].have), 230, 143);
      }
    }
    paintAmount();
  }

 private:
  const bool coins_;
  std::vector<Ware> wares_;
  int row_ = 0;
  bool buying_ = false, greeted_ = false, over_ = false;
};

// --- what lies in the PC

Table& storedItems(Gen3Session& session) { return Storage::ensure(session).child("items"); }

struct ItemPc final : TalkPage {
  ItemPc(Game& game, const Value& options) : TalkPage(game, "item_pc", options, Kind::Box) {}

  void idle() override {
    if (over_) return finish("onClose");
    begin([this](Talk& talk) {
      const int row = talk.choose(game.strings("What about your things?"),
                                  {game.strings("TAKE OUT"), game.strings("PUT IN"), game.strings("THROW AWAY"), game.strings("CANCEL")});
      if (row == 0 || row == 2) return list(talk, row == 2);
      if (row != 1) {
        over_ = true;
        return;
      }
      const Value take = function([this](Args a) { return Results(store(argument(a, 0), argument(a, 1).whole(1))); });
      talk.open("bag_menu", table({{"mode", "deposit"}, {"onPick", take}}), "onClose");
    });
  }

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
      const int rows = int(stored.length()) + 1;
      row_ = std::clamp(row_, 0, rows - 1);
      bool taken = false, leaves = false;
      talk.pause(1);
      talk.until([&] {
        const std::string_view way = direction.step(*game.input);
        if (way == "up" || way == "down") row_ = (row_ + (way == "up" ? rows - 1 : 1)) % rows, ui.play("SE_SELECT");
        taken = pressed("a"), leaves = pressed("b");
        return taken || leaves;
      });
      ui.play("SE_SELECT");
      if (leaves || row_ == rows - 1) break;
      const Value slot = stored.get(row_ + 1);
      const std::string name = game.itemsData->displayName(slot["id"]);
      const int held = slot["qty"].whole(1);
      const auto amount = held > 1 ? askAmount(talk, held) : std::optional(1);
      if (!amount) continue;
      if (away) {
        if (!talk.ask(game.strings("Throw away %d %s?", *amount, name))) continue;
      } else {
        Ref<Table>& bag = game.session->bag;
        if (!bag) bag = Bag::make();
        if (!Bag::canAdd(*game.itemsData, *bag, slot["id"], *amount)) {
          talk.say(game.strings("You have no room for it."));
          continue;
        }
        Bag::add(*game.itemsData, *bag, slot["id"], *amount, &game);
      }
      take(stored, row_ + 1, *amount);
      talk.say(away ? game.strings("Gone.") : game.strings("Took %d %s.", *amount, name));
    }
    shown_ = false;
  }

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
    constexpr int SHOWN = 6;
    const DezDraw draw{game, ui};
    const Table& stored = storedItems(*game.session);
    box({12, 0, 18, 13});
    const int rows = int(stored.length()) + 1, first = std::clamp(row_ - SHOWN / 2, 0, std::max(0, rows - SHOWN));
    for (int i = first; i < std::min(rows, first + SHOWN); ++i) {
      const float y = 8 + 14 * float(i - first);
      if (i == row_) ui.window.cursorPx(103, y - 2);
      if (i == rows - 1) {
        draw.small(game.strings.lookup("CANCEL"), 112, y + 1);
        continue;
      }
      draw.small(game.itemsData->displayName(stored.get(i + 1)["id"]), 112, y + 1);
      draw.smallRight(*format("x%d", stored.get(i + 1)["qty"].whole()), 232, y + 1);
    }
    if (first > 0) ui.window.more(160, 2, false);
    if (first + SHOWN < rows) ui.window.more(160, 94, true);
    paintAmount();
  }

 private:
  int row_ = 0;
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
      std::vector<Row> rows{{"box_storage_ui", game.strings("SOMEBODY'S PC")}, {"item_pc", game.strings("%s'S PC", game.session->name)}};
      if (offered(game, "mailbox")) rows.push_back({"mailbox", game.strings("MAILBOX")});
      if (game.session->hallOfFame.isTable() && offered(game, "hall_of_fame_pc"))
        rows.push_back({"hall_of_fame_pc", game.strings("HALL OF FAME")});
      std::vector<std::string> labels;
      for (const Row& row : rows) labels.push_back(row.label);
      labels.push_back(game.strings("LOG OFF"));
      const int answer = talk.choose(game.strings("Whose PC shall it be?"), std::move(labels));
      if (answer == Choice::CANCEL || answer >= int(rows.size())) {
        over_ = true;
        return;
      }
      const std::string_view screen = rows[size_t(answer)].screen;
      auto how = table();
      if (screen == "box_storage_ui") {
        static constexpr std::string_view MODES[] = {"withdraw", "deposit", "move", "items"};
        const int mode = talk.choose(game.strings("What would you like to do?"),
                                     {game.strings("TAKE WITH YOU"), game.strings("LEAVE HERE"), game.strings("REARRANGE"),
                                      game.strings("MOVE THINGS"), game.strings("CANCEL")});
        if (mode >= int(std::size(MODES))) return;
        how->set("mode", MODES[size_t(mode)]);
      }
      if (!offered(game, screen)) return talk.say(game.strings("That PC is being repaired."));
      talk.open(screen, how, "onClose");
    });
  }
  void paint() override {}

 private:
  bool over_ = false;
};

}  // namespace

void addShopMenu(Game& game) {
  // While the list lies over the map, the view looks at the counter.
  auto browsing = [](core::Game& g, Args) {
    return Results(std::ranges::any_of(g.stack->states, [](const Ref<core::ScreenState>& state) {
      const auto* shop = dynamic_cast<const ShopMenu*>(state.get());
      return shop && shop->browsing();
    }));
  };
  add<ShopMenu>(game, "shop_menu", {{"isShopCamera", browsing}});
  add<ShopMenu>(game, "prize_corner");
  add<ItemPc>(game, "item_pc");
  add<PcMenu>(game, "pc_menu");
}

}  // namespace gen3
