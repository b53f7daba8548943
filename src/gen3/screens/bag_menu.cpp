// The bag, pocket by pocket; and the two cases, which are a pocket each.
#include "base/format.hpp"
#include "gen3/creatures/party.hpp"
#include "gen3/items/item_use.hpp"
#include "gen3/screens/dez_draw.hpp"
#include "gen3/screens/make.hpp"
#include "gen3/screens/talk_page.hpp"

namespace gen3 {
namespace {

constexpr int SHOWN = 6;  // rows

struct Remembered {
  int pocket = 0;
  std::map<std::string_view, int> rows;
};

std::string_view labelOf(std::string_view pocket) {
  static constexpr std::pair<std::string_view, std::string_view> LABELS[] = {{"ITEMS", core::Strings::source("ITEMS")},
                                                                             {"KEY_ITEMS", core::Strings::source("KEY ITEMS")},
                                                                             {"KIV_BALLS", core::Strings::source("KIV BALLS")},
                                                                             {"TM_CASE", core::Strings::source("MACHINES")},
                                                                             {"BERRY_POUCH", core::Strings::source("BERRIES")}};
  for (const auto& [id, label] : LABELS)
    if (id == pocket) return label;
  return pocket;
}

struct BagMenu final : TalkPage {
  BagMenu(Game& game, std::string_view id, const Value& options, std::string_view only, std::shared_ptr<Remembered> remembered)
      : TalkPage(game, id, options, Kind::Page),
        bag_(options["bag"].isTable() ? Ref<Table>(options["bag"].table()) : game.session->bag),
        mode_(options["mode"].text()),
        last_(std::move(remembered)) {
    if (!bag_) bag_ = game.session->bag = Bag::make();
    if (only.empty())
      for (std::string_view pocket : game.itemsData->model().visible) pockets_.push_back(pocket);
    else
      pockets_ = {only};
    if (mode_ == "berry") pockets_ = {"BERRY_POUCH"};
    last_->pocket = std::clamp(last_->pocket, 0, int(pockets_.size()) - 1);
  }

  std::string_view pocket() const { return pockets_[size_t(last_->pocket)]; }
  const std::vector<BagRow>& rows() const { return Bag::listPocket(*game.itemsData, *bag_, pocket()); }
  int& row() const { return last_->rows[pocket()]; }

  void idle() override {
    if (then_) return std::exchange(then_, {})();
    const int count = int(rows().size()) + 1;  // the last one leaves
    row() = std::clamp(row(), 0, count - 1);
    const std::string_view way = direction.step(*game.input);
    if (way == "up" || way == "down") row() = (row() + (way == "up" ? count - 1 : 1)) % count, ui.play("SE_SELECT");
    if ((way == "left" || way == "right") && pockets_.size() > 1 && held_ < 0) {
      const int pockets = int(pockets_.size());
      last_->pocket = (last_->pocket + (way == "left" ? pockets - 1 : 1)) % pockets;
      ui.play("SE_SELECT");
    }
    if (pressed("select")) return hold();
    if (pressed("b")) {
      ui.play("SE_SELECT");
      if (held_ >= 0)
        held_ = -1;
      else
        leave();
      return;
    }
    if (!pressed("a")) return;
    ui.play("SE_SELECT");
    if (held_ >= 0) return hold();
    if (row() >= int(rows().size())) return leave();
    const BagRow chosen = rows()[size_t(row())];
    if (options["onPick"].isFunction() && mode_ != "sell" && mode_ != "deposit") return finish("onPick", chosen.id);
    begin([this, chosen](Talk& talk) {
      if (mode_ == "sell") return sell(talk, chosen);
      if (mode_ == "deposit") return deposit(talk, chosen);
      actions(talk, chosen);
    });
  }

  void leave() { finish(options["onPick"].isFunction() && mode_ != "deposit" ? "onPick" : "onClose"); }

  // A row is lifted and put down elsewhere, where the pocket has no order of its own.
  void hold() {
    const Profile::Bag::Pocket* rules = game.itemsData->pocket(pocket());
    const int count = int(rows().size());
    if (!rules || rules->sortById || rules->sortHmsFirst || row() >= count) return ui.play("SE_WALL_HIT");
    if (held_ < 0) {
      held_ = row();
      return;
    }
    Table& slots = *bag_->child("pockets").get(pocket()).table();
    std::vector<Value> order;
    for (int i = 1; i <= count; ++i) order.push_back(slots.get(i));
    const Value moved = order[size_t(held_)];
    order.erase(order.begin() + held_);
    order.insert(order.begin() + row(), moved);
    for (int i = 1; i <= count; ++i) slots.set(i, order[size_t(i - 1)]);
    held_ = -1;
  }

  // --- what one can do with a thing

  void actions(Talk& talk, const BagRow& chosen) {
    enum class Do { Use, Give, Toss, Register, Cancel };
    std::vector<Do> does;
    std::vector<std::string> labels;
    auto add = [&](Do what, std::string_view label) { does.push_back(what), labels.emplace_back(game.strings.lookup(label)); };
    const std::string kind = game.itemUse->fieldUseKind(chosen.id);
    const bool important = chosen.info && chosen.info->importance != 0;
    if (kind != "battle" && kind != "none") add(Do::Use, "USE");
    if (!important && pocket() != "KEY_ITEMS" && pocket() != "TM_CASE") add(Do::Give, "GIVE");
    if (!important) add(Do::Toss, "TOSS");
    if (chosen.info && chosen.info->registrability) add(Do::Register, registered(chosen) ? "DESELECT" : "REGISTER");
    add(Do::Cancel, "CANCEL");
    const int answer = talk.choose(game.strings("%s is selected.", chosen.name), std::move(labels));
    if (answer == Choice::CANCEL) return;
    switch (does[size_t(answer)]) {
      case Do::Use:
        return use(talk, chosen);
      case Do::Give:
        return give(talk, chosen);
      case Do::Toss:
        return toss(talk, chosen);
      case Do::Register:
        game.session->registeredItem = registered(chosen) ? Value() : chosen.id;
        return;
      case Do::Cancel:
        return;
    }
  }

  bool registered(const BagRow& chosen) const { return game.session->registeredItem == chosen.id; }

  void use(Talk& talk, const BagRow& chosen) {
    static constexpr std::string_view IN_THE_FIELD[] = {"bike", "rod", "escape", "on_field", "vs_seeker", "itemfinder"};
    if (game.itemUse->needsPartyTarget(chosen.id)) {
      talk.open("party_menu", table({{"mode", "item"}, {"item", chosen.id}}), "onSelect");
      return;
    }
    const Used used = game.itemUse->useField(chosen.id);
    if (used.ok && std::ranges::find(IN_THE_FIELD, used.kind) != std::end(IN_THE_FIELD)) {
      then_ = [&game = this->game, seeker = used.kind == "vs_seeker", finder = used.kind == "itemfinder"] {
        game.hud->closeMenus();
        if (seeker) game.small.vsSeeker->use(*game.session);
        if (finder) game.field->useItemfinder();  // chimes, and digs up what lies underfoot
      };
      return;
    }
    if (used.kind == "black_white_flute") {
      talk.pause(ItemUse::BLACK_WHITE_FLUTE_DELAY);
      game.itemUse->playBlackWhiteFlute();
    }
    const Ref<core::ScreenState> self(this);
    talk.until([&] { return game.stack->top() == self; });  // a page that it opened
    if (!used.text.empty()) talk.say(used.text);
  }

  void give(Talk& talk, const BagRow& chosen) {
    const Value slot = talk.open("party_menu", table({{"mode", "give"}}), "onSelect");
    if (!slot.isNumber()) return;
    const ItemUse::Check check = game.itemUse->checkGive(chosen.id, slot.whole());
    if (check.kind == "switch" && !talk.ask(check.text)) return;
    talk.say(check.kind == "give" || check.kind == "switch" ? game.itemUse->giveToDez(chosen.id, slot.whole()).text : check.text);
  }

  void toss(Talk& talk, const BagRow& chosen) {
    const auto amount = chosen.qty > 1 ? askAmount(talk, chosen.qty) : std::optional(1);
    if (!amount || !talk.ask(game.strings("Throw away %d %s?", *amount, chosen.name))) return;
    Bag::remove(*game.itemsData, *bag_, chosen.id, *amount);
    talk.say(game.strings("Gone."));
  }

  void sell(Talk& talk, const BagRow& chosen) {
    const int price = chosen.info ? chosen.info->price / 2 : 0;
    if (price <= 0 || (chosen.info && chosen.info->importance))
      return talk.say(game.strings("%s? Oh no, I could not take that.", chosen.name));
    const auto amount = chosen.qty > 1 ? askAmount(talk, std::min(chosen.qty, 99), price) : std::optional(1);
    if (!amount || !talk.ask(game.strings("I can pay %d. All right?", price * *amount))) return;
    if (!Bag::remove(*game.itemsData, *bag_, chosen.id, *amount)) return;
    game.session->money = std::min(999999, game.session->money + price * *amount);
    ui.play("SE_SHOP");
    talk.say(game.strings("Sold for %d.", price * *amount));
  }

  // Into the PC: `onPick` takes it there and says whether it fits.
  void deposit(Talk& talk, const BagRow& chosen) {
    if (chosen.info && chosen.info->importance) return talk.say(game.strings("Better keep that."));
    const auto amount = chosen.qty > 1 ? askAmount(talk, chosen.qty) : std::optional(1);
    if (!amount) return;
    const bool fits =
        options["onPick"].isFunction() && options["onPick"].function()->call(std::array{chosen.id, Value(*amount)})[0].truthy();
    if (fits) Bag::remove(*game.itemsData, *bag_, chosen.id, *amount);
    talk.say(fits ? game.strings("Stored %d %s.", *amount, chosen.name) : game.strings("There is no room for it."));
  }

  // --- the picture

  void paint() override {
    const DezDraw draw{game, ui};
    backdrop(2);
    tabs(draw);
    list(draw);
    box({19, 0, 11, 14});
    box({0, 14, 30, 6});
    if (row() < int(rows().size())) {
      const BagRow& chosen = rows()[size_t(row())];
      ui.graphics->push();
      ui.graphics->translate(180, 20);
      ui.graphics->scale(2, 2);
      draw.item(game.itemsData->toNumericId(chosen.id).value_or(0), 0, 0);
      ui.graphics->pop();
      draw.smallRight(game.strings("HAVE %d", chosen.qty), 230, mode_ == "sell" ? 82 : 88);
      if (mode_ == "sell" && chosen.info) draw.smallRight(std::to_string(chosen.info->price / 2), 230, 72);
      draw.lines(chosen.description, 10, 121, 220, 3);
    } else {
      draw.small(game.strings.lookup("Close the bag."), 10, 121);
    }
    if (mode_ == "sell") draw.smallRight(game.strings("MONEY %d", game.session->money), 230, 92);
    paintAmount();
  }

  void tabs(const DezDraw& draw) {
    ui.graphics->setColor({.24f, .3f, .42f, 1});
    ui.graphics->rectangle(true, {0, 0, 24, 112});
    ui.graphics->setColor({});
    for (int i = 0; i < int(pockets_.size()); ++i) {
      const float y = 2 + 22 * float(i);
      const bool open = i == last_->pocket;
      if (open) {
        ui.graphics->setColor({.98f, .97f, .9f, 1});
        ui.graphics->rectangle(true, {0, y - 1, 24, 23});
      }
      ui.graphics->setColor(open ? host::Color{} : host::Color{.6f, .64f, .74f, 1});
      const auto place = std::ranges::find(Bag::POCKETS, pockets_[size_t(i)]) - std::begin(Bag::POCKETS);
      if (!ui.pictures.draw("common", "pockets", 0, y - 1, int(place))) draw.small(pockets_[size_t(i)].substr(0, 2), 5, y + 5);
      ui.graphics->setColor({});
    }
  }

  void list(const DezDraw& draw) {
    box({3, 0, 16, 14});
    draw.small(game.strings.lookup(labelOf(pocket())), 34, 6);
    const std::vector<BagRow>& all = rows();
    const int count = int(all.size()) + 1, first = std::clamp(row() - SHOWN / 2, 0, std::max(0, count - SHOWN));
    for (int i = first; i < std::min(count, first + SHOWN); ++i) {
      const float y = 18 + 14 * float(i - first);
      if (i == held_) {
        ui.graphics->setColor({1, .9f, .6f, 1});
        ui.graphics->rectangle(true, {32, y, 112, 14});
        ui.graphics->setColor({});
      }
      if (i == row()) ui.window.cursorPx(33, y - 2);
      if (i == count - 1) {
        draw.small(game.strings.lookup("CANCEL"), 43, y + 1);
        continue;
      }
      draw.small(all[size_t(i)].name, 43, y + 1);
      if (pocket() != "KEY_ITEMS") draw.smallRight(*format("x%d", all[size_t(i)].qty), 144, y + 1);
    }
    if (first > 0) ui.window.more(130, 6, false);
    if (first + SHOWN < count) ui.window.more(84, 103, true);
  }

 private:
  Ref<Table> bag_;
  const std::string mode_;
  const std::shared_ptr<Remembered> last_;
  std::vector<std::string_view> pockets_;
  int held_ = -1;
  std::function<void()> then_;
};

bool partyAndStorageFull(Game& game) {
  return game.session && game.session->party && game.session->party->length() >= size_t(Party::SIZE) && !Storage::openSlot(*game.session);
}

void addBag(Game& game, const std::string& id, std::string_view only) {
  auto last = std::make_shared<Remembered>();
  game.screens.builtIn(
      id,
      {.make = [id, only, last](core::Game& g, Args a) -> Ref<core::ScreenState> {
         return make<BagMenu>(static_cast<Game&>(g), id, argument(a, 0), only, last);
       },
       .operations = {{"resetCursor", [last](core::Game&, Args) { return *last = {}, Results(); }},
                      {"offered", [](core::Game&, Args) { return Results(true); }},
                      {"partyAndStorageFull", [](core::Game& g, Args) { return Results(partyAndStorageFull(static_cast<Game&>(g))); }}}});
}

}  // namespace

void addBagMenu(Game& game) {
  addBag(game, "bag_menu", {});
  addBag(game, "tm_case", "TM_CASE");
  addBag(game, "berry_pouch", "BERRY_POUCH");
}

}  // namespace gen3
