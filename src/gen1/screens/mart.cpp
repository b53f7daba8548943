/*
 * Runs a shop: a greeting menu leads to a list for buying or selling, then to an amount, a
 * question and the deal. open_ tells whether the list is active; while it is false, update() and
 * paint() do nothing and the menu has the screen. buying_ selects the rows, the price and the
 * direction of the deal, so open() sets it before anything else. Leaving the list returns to
 * greet(), and leaving the menu says goodbye before the screen closes.
 */
#include "gen1/screens/small_boxes.hpp"
#include "gen1/screens/town_services.hpp"
#include "sound/sound.hpp"

namespace gen1 {

using ::creatures::Bag;

static constexpr int MART_VISIBLE = 4;

Mart::Mart(Game& game, const Value& stock, Value done) : Screen(game, "Mart", std::move(done), false) {
  for (size_t i = 1; stock.isTable() && i <= stock.table()->length(); ++i) stock_.emplace_back(stock.table()->get(double(i)).text());
}

void Mart::enter(Args) { greet(game.romText("_KivmartGreetingText", "Hello!\fWhat can I do\nfor you?")); }

void Mart::greet(std::string_view words) {
  auto word = [&](std::string_view source) { return std::string(game.strings.lookup(source)); };
  auto leave = [this] { say(game.romText("_KivmartThankYouText", "Thank you!"), [this] { close(); }); };
  std::vector<render::MenuItem> items{
      {word("BUY"), [this] { open(true); }}, {word("SELL"), [this] { open(false); }}, {word("QUIT"), leave}};
  showMenu(words, std::move(items), {.tw = 9, .onCancel = leave}, {.money = [this] { return game.save->get("money").whole(); }});
}

// Selling pays half, rounded down for each single item: three at a price of 25 bring 3 * 12 = 36,
// not 37. A price of 1 gives 0, which update() refuses to buy.
int Mart::priceOf(const std::string& item) const {
  int price = game.dataset["items"][item]["price"].whole();
  return buying_ ? price : price / 2;
}

void Mart::open(bool buying) {
  buying_ = buying;
  cursor_ = {};
  fill();
  if (rows_.empty()) return greet(game.strings("You have nothing\nto sell!\fAnything else?"));
  open_ = true;
}

void Mart::fill() {
  rows_ = stock_;
  if (!buying_) {
    rows_.clear();
    Ref<Table> order = Bag::order(*game.save);
    for (size_t i = 1; i <= order->length(); ++i) rows_.emplace_back(order->get(double(i)).text());
  }
  // The extra row is CANCEL. Clamping matters after a sale, when the list may have become shorter
  // than the cursor's position.
  cursor_.clamp(int(rows_.size()) + 1, MART_VISIBLE);
}

void Mart::update(double) {
  if (!open_) return;
  std::string_view way = direction.step(*game.input);
  cursor_.move(way, int(rows_.size()) + 1, MART_VISIBLE);
  bool onItem = cursor_.index <= int(rows_.size());
  if (pressed("b") || (pressed("a") && !onItem)) {
    theme->press();
    open_ = false;
    return greet(game.strings("Anything else?"));
  }
  if (!pressed("a")) return;
  theme->press();
  // A copy, because the callbacks below run later and fill() may have rebuilt `rows_` by then.
  const std::string item = rows_[size_t(cursor_.index) - 1];
  if (!buying_ && (game.dataset["items"][item]["keyItem"].truthy() || priceOf(item) == 0))
    return say(game.strings("I can't put a\nprice on that."));
  auto confirm = [this, item](int count) {
    const int total = priceOf(item) * count;
    ask(buying_ ? game.strings("%s?\nThat will be\v¥%d. OK?", game.dataset["items"][item]["name"].text(item), total)
                : game.strings("I can pay you\n¥%d for that.", total),
        [this, item, count](bool yes) {
          if (yes) deal(item, count);
        });
  };
  // A sale is limited to the number held, a purchase to 99.
  game.stack->push(
      make<AmountBox>(game, buying_ ? 99 : game.save->get("inventory")[item].whole(1), kept(std::move(confirm)), priceOf(item)));
}

// The order keeps bag and money in step: the money is checked before the bag is touched, and it
// changes only once the bag has accepted the change. Every refusal returns with both as they were.
void Mart::deal(const std::string& item, int count) {
  int money = game.save->get("money").whole(), total = priceOf(item) * count;
  if (buying_ && total > money) return say(game.romText("_KivmartNotEnoughMoneyText", "You don't have\nenough money."));
  if (buying_ && !Bag::add(*game.save, item, count, game.data)) return say(game.romText("_KivmartItemBagFullText", "Your bag is full."));
  if (!buying_ && !Bag::remove(*game.save, item, count)) return;
  // Money above the limit is lost: 999990 + 50 is stored as 999999.
  game.save->set("money", std::clamp(buying_ ? money - total : money + total, 0, 999999));
  if (game.sound) game.sound->play(game.data, "Purchase");
  if (!buying_) fill();
  say(buying_ ? game.romText("_KivmartBoughtItemText", "Here you are!\nThank you!") : game.strings("A pleasure!"));
}

void Mart::paint() {
  if (!open_) return;
  box(11, 0, 9, 3);
  textRight("¥" + std::to_string(game.save->get("money").whole()), 19, 1);
  box(0, 3, 20, 9);
  for (int i = 0; i < MART_VISIBLE && cursor_.top + i <= int(rows_.size()) + 1; ++i) {
    int row = cursor_.top + i;
    float y = 4.125f + 1.625f * float(i);
    if (row == cursor_.index) cursor(1, y, covered());
    if (row > int(rows_.size())) {
      text(game.strings.lookup("CANCEL"), 2, y);
      continue;
    }
    const std::string& item = rows_[size_t(row) - 1];
    const Value entry = game.dataset["items"][item];
    text(entry["name"].text(item), 2, y);
    if (buying_)
      textRight("¥" + std::to_string(priceOf(item)), 19, y);
    else if (!entry["keyItem"].truthy())
      textRight("×" + std::to_string(game.save->get("inventory")[item].whole(1)), 19, y);
  }
  // Five items and CANCEL make six rows: the arrow shows while `top` is 1 or 2 and goes at 3,
  // where row 6 is in view.
  if (cursor_.top + MART_VISIBLE <= int(rows_.size()) + 1) theme->font.drawCode(render::Font::ARROW, 144, 80);
}

}  // namespace gen1
