// The boxes of the PC, and a hand that carries creatures between them. Whom it holds is never lost: taken off by anybody, the page puts him
// back where he came from.
#include "base/format.hpp"
#include "gen3/creatures/mail.hpp"
#include "gen3/creatures/party.hpp"
#include "gen3/items/item_use.hpp"
#include "gen3/screens/dez_draw.hpp"
#include "gen3/screens/make.hpp"
#include "gen3/screens/talk_page.hpp"

namespace gen3 {
namespace {

constexpr int COLUMNS = 6, ROWS = 5, CELL_PX = 24, LEFT = 72, TOP = 24;

struct Spot {
  enum Kind { Name, Cell, Party, PartyButton, Close } kind = Cell;
  int slot = 1;  // of the box or the party, from 1
  bool operator==(const Spot&) const = default;
};

struct BoxStorage final : TalkPage {
  BoxStorage(Game& game, const Value& options)
      : TalkPage(game, "box_storage_ui", options, Kind::Page),
        mode_(options["mode"].text("move")),
        storage_(Storage::ensure(*game.session)) {
    if (!game.session->party) game.session->party = list();
    open(storage_.get("currentBox").whole(1));
    if (mode_ == "deposit") at_ = {Spot::Party, 1};
  }

  void exit() override { putBack(); }
  bool holds() const { return held_ != nullptr; }

  // --- whom the hand is over

  Table& party() const { return *game.session->party; }
  void open(int box) {
    box_ = (box - 1 + Storage::BOXES) % Storage::BOXES + 1;
    storage_.set("currentBox", box_);
    mons_ = storage_.get("boxes")[box_]["mons"].table();
  }
  Value boxRow() const { return storage_.get("boxes")[box_]; }
  Ref<Creature> at(const Spot& spot) const {
    if (spot.kind == Spot::Cell) return Creature::at(*mons_, spot.slot, game.kivvet);
    return spot.kind == Spot::Party ? Creature::at(party(), spot.slot, game.kivvet) : nullptr;
  }
  void put(const Spot& spot, const Ref<Creature>& dez) {
    if (spot.kind == Spot::Cell) {
      if (dez) Storage::fullHealDez(*dez, *game.kivvet);
      mons_->set(spot.slot, dez ? Value(dez) : Value());
      return;
    }
    const int count = int(party().length());
    if (dez) {
      party().set(std::min(spot.slot, count + 1), dez);
      return;
    }
    for (int i = spot.slot; i < count; ++i) party().set(i, party().get(i + 1));  // it keeps no holes
    party().set(count, Value());
  }

  // Somebody who can fight must stay with the player.
  bool mayLeaveParty(int slot) const {
    for (int i = 1; i <= int(party().length()); ++i)
      if (i != slot && Creature::at(party(), i, game.kivvet)->able()) return true;
    return false;
  }

  void putBack() {
    if (!held_) return;
    const Ref<Creature> dez = std::exchange(held_, nullptr);
    if (origin_.kind == Spot::Party && party().length() < size_t(Party::SIZE)) {
      party().append(dez);
      return;
    }
    open(originBox_);
    if (origin_.kind == Spot::Cell && !at(origin_)) return put(origin_, dez);
    (void)Storage::deposit(*game.session, dez, *game.kivvet);
  }

  // --- the player's buttons

  void idle() override {
    if (then_) return std::exchange(then_, {})();
    if (const std::string_view way = direction.step(*game.input); !way.empty()) move(way);
    if (pressed("l") || pressed("r")) turnBox(pressed("l") ? -1 : 1);
    if (pressed("b")) return leave();
    if (!pressed("a")) return;
    ui.play("SE_SELECT");
    switch (at_.kind) {
      case Spot::Name:
        return begin([this](Talk& talk) { boxMenu(talk); });
      case Spot::PartyButton:
        at_ = {Spot::Party, 1};
        return;
      case Spot::Close:
        return leave();
      default:
        act();
    }
  }

  void leave() {
    ui.play("SE_SELECT");
    if (held_) return say(game.strings("Put %s down first.", game.kivvet->displayDezName(*held_)));
    if (at_.kind == Spot::Party && mode_ != "deposit") {
      at_ = {Spot::PartyButton};
      return;
    }
    finish("onClose");
  }

  void turnBox(int by) {
    open(box_ + by);
    ui.play("SE_SELECT");
  }

  void move(std::string_view way) {
    const int x = way == "left" ? -1 : way == "right" ? 1 : 0, y = way == "up" ? -1 : way == "down" ? 1 : 0;
    const Spot from = at_;
    switch (at_.kind) {
      case Spot::Name:
        if (x) return turnBox(x);
        at_ = {Spot::Cell, y > 0 ? 3 : (ROWS - 1) * COLUMNS + 3};
        break;
      case Spot::Cell: {
        const int column = (at_.slot - 1) % COLUMNS + x, row = (at_.slot - 1) / COLUMNS + y;
        if (row < 0)
          at_ = {Spot::Name};
        else if (column < 0)
          at_ = {Spot::PartyButton};
        else if (column >= COLUMNS)
          at_.slot -= COLUMNS - 1;
        else if (row >= ROWS)
          at_ = {Spot::Name};
        else
          at_.slot = row * COLUMNS + column + 1;
        break;
      }
      case Spot::Party: {
        const int rows = std::min(Party::SIZE, int(party().length()) + (held_ ? 1 : 0));
        if (x)
          at_ = x > 0 ? Spot{Spot::Cell, 1} : at_;
        else
          at_.slot = (at_.slot - 1 + y + std::max(1, rows)) % std::max(1, rows) + 1;
        break;
      }
      case Spot::PartyButton:
      case Spot::Close:
        if (x > 0)
          at_ = {Spot::Cell, (ROWS - 1) * COLUMNS + 1};
        else if (y)
          at_.kind = at_.kind == Spot::Close ? Spot::PartyButton : Spot::Close;
        break;
    }
    if (!(at_ == from)) ui.play("SE_SELECT");
  }

  // --- carrying

  void act() {
    if (held_) return drop();
    const Ref<Creature> dez = at(at_);
    if (!dez) return;
    if (mode_ == "move") return lift(dez);
    begin([this, dez](Talk& talk) { actions(talk, dez); });
  }

  void lift(const Ref<Creature>& dez) {
    if (at_.kind == Spot::Party && !mayLeaveParty(at_.slot)) return say(game.strings("Somebody has to look after you."));
    held_ = dez, origin_ = at_, originBox_ = box_;
    put(at_, nullptr);
  }

  // Whoever lies there comes into the hand instead; the place that stays free is the one where it began.
  void drop() {
    const Ref<Creature> there = at(at_);
    if (at_.kind == Spot::Cell && held_->heldItem && Mail::isMailItem(held_->heldItem))
      return say(game.strings("It carries a letter. Take that first."));
    if (at_.kind == Spot::Party && there && !held_->able() && !mayLeaveParty(at_.slot))
      return say(game.strings("Somebody has to look after you."));
    put(at_, held_);
    held_ = there;
  }

  // --- what one can do with somebody

  void actions(Talk& talk, const Ref<Creature>& dez) {
    enum class Do { Withdraw, Deposit, Summary, Item, Mark, Release, Cancel };
    std::vector<Do> does;
    std::vector<std::string> labels;
    auto add = [&](Do what, std::string_view label) { does.push_back(what), labels.emplace_back(game.strings.lookup(label)); };
    if (at_.kind == Spot::Party)
      add(Do::Deposit, "STORE");
    else
      add(Do::Withdraw, "WITHDRAW");
    if (mode_ == "items") does.clear(), labels.clear();
    if (!dez->egg()) add(Do::Item, "ITEM");
    add(Do::Summary, "SUMMARY"), add(Do::Mark, "MARK");
    if (mode_ != "items") add(Do::Release, "RELEASE");
    add(Do::Cancel, "CANCEL");
    const int answer = talk.choose(game.strings("%s is selected.", game.kivvet->displayDezName(*dez)), std::move(labels));
    if (answer == Choice::CANCEL) return;
    switch (does[size_t(answer)]) {
      case Do::Withdraw:
        if (party().length() >= size_t(Party::SIZE)) return talk.say(game.strings("Your party is full."));
        put(at_, nullptr);
        party().append(dez);
        return;
      case Do::Deposit: {
        if (!mayLeaveParty(at_.slot)) return talk.say(game.strings("Somebody has to look after you."));
        if (dez->heldItem && Mail::isMailItem(dez->heldItem)) return talk.say(game.strings("It carries a letter. Take that first."));
        const auto place = Storage::openSlot(*game.session);
        if (!place) return talk.say(game.strings("All boxes are full."));
        put(at_, nullptr);
        (void)Storage::deposit(*game.session, dez, *game.kivvet);
        open(place->box);
        at_.slot = std::clamp(at_.slot, 1, std::max(1, int(party().length())));
        return;
      }
      case Do::Summary: {
        const bool inParty = at_.kind == Spot::Party;
        talk.open("summary_menu", table({{"party", inParty ? Ref<Table>(&party()) : list({Value(dez)})}, {"slot", inParty ? at_.slot : 1}}),
                  "onClose");
        return;
      }
      case Do::Item:
        return item(talk, dez);
      case Do::Mark:
        return mark(talk, dez);
      case Do::Release:
        return release(talk, dez);
      case Do::Cancel:
        return;
    }
  }

  void item(Talk& talk, const Ref<Creature>& dez) {
    Ref<Table>& bag = game.session->bag;
    if (!bag) bag = Bag::make();
    if (const int held = dez->heldItem) {
      const std::string name = game.itemsData->displayName(held);
      if (!talk.ask(game.strings("Put the %s into the bag?", name))) return;
      if (!Bag::add(*game.itemsData, *bag, held, 1, &game)) return talk.say(game.strings("There is no room for it."));
      dez->heldItem = 0;
      return talk.say(game.strings("Took the %s.", name));
    }
    const Value given = talk.open("bag_menu", table({{"mode", "give"}}), "onPick");
    const int number = game.itemsData->toNumericId(given).value_or(0);
    if (!number) return;
    const auto info = game.itemsData->info(number);
    if (Mail::isMailItem(number) || !info || info->importance || info->pocket == "TM_CASE")
      return talk.say(game.strings("It can't carry that in here."));
    Bag::remove(*game.itemsData, *bag, number);
    dez->heldItem = number;
    talk.say(game.strings("It now carries the %s.", info->name));
  }

  void mark(Talk& talk, const Ref<Creature>& dez) {
    static constexpr std::string_view SIGNS[] = {"●", "■", "▲", "♥"};
    while (true) {
      std::vector<std::string> labels;
      for (int i = 0; i < 4; ++i) labels.push_back((dez->markings >> i & 1 ? "+ " : "  ") + std::string(SIGNS[i]));
      labels.push_back(game.strings("OK"));
      const int answer = talk.choose(game.strings("Which signs?"), std::move(labels));
      if (answer < 0 || answer > 3) return;
      dez->markings ^= 1 << answer;
    }
  }

  void release(Talk& talk, const Ref<Creature>& dez) {
    const std::string name = game.kivvet->displayDezName(*dez);
    if (dez->egg()) return talk.say(game.strings("You can't set an egg free."));
    if (dez->heldItem && Mail::isMailItem(dez->heldItem)) return talk.say(game.strings("It carries a letter. Take that first."));
    if (at_.kind == Spot::Party && !mayLeaveParty(at_.slot)) return talk.say(game.strings("Somebody has to look after you."));
    if (!talk.ask(game.strings("Set %s free for good?", name))) return;
    ui.play("SE_FLEE");
    for (fade_ = 16; fade_ > 0; --fade_) talk.pause(1);
    put(at_, nullptr);
    talk.say(game.strings("%s was set free.\fBye-bye, %s!", name, name));
  }

  void boxMenu(Talk& talk) {
    const int answer = talk.choose(game.strings("What about this box?"),
                                   {game.strings("JUMP"), game.strings("WALLPAPER"), game.strings("NAME"), game.strings("CANCEL")});
    if (answer == 0) {
      std::vector<std::string> names;
      for (int i = 1; i <= Storage::BOXES; ++i) names.emplace_back(storage_.get("boxes")[i]["name"].text());
      const int box = talk.choose(game.strings("To which box?"), std::move(names), {.rows = 6});
      if (box != Choice::CANCEL) open(box + 1);
    } else if (answer == 1) {
      std::vector<std::string> walls;
      for (int i = 1; i <= 16; ++i) walls.push_back(game.strings("WALL %d", i));
      const int wall = talk.choose(game.strings("Which one?"), std::move(walls), {.rows = 6});
      if (wall != Choice::CANCEL) boxRow().table()->set("wallpaper", wall);
    } else if (answer == 2) {
      const Value name = talk.open("naming", table({{"template", "BOX"}, {"seed", boxRow()["name"]}}));
      if (name.isText() && !name.text().empty()) boxRow().table()->set("name", name);
    }
  }

  // --- the picture

  void paint() override {
    const DezDraw draw{game, ui};
    backdrop(5);
    const Ref<Creature> over = held_ ? held_ : at(at_);
    left(draw, over);
    if (at_.kind == Spot::Party) partyList(draw);
    wall(draw);
    hand(draw);
  }

  void left(const DezDraw& draw, const Ref<Creature>& over) {
    box({0, 0, 9, 20});
    if (over) {
      draw.front(*over, 4, 4);
      draw.small(game.kivvet->displayDezName(*over), 6, 70);
      if (!over->egg()) {
        draw.small(*format("Lv%d", over->level), 6, 81);
        draw.gender(*over, 50, 81);
        if (over->heldItem) draw.lines(game.itemsData->displayName(over->heldItem.id), 6, 92, 60, 2);
      }
    }
    const std::pair<Spot::Kind, std::string_view> buttons[] = {{Spot::PartyButton, "PARTY"}, {Spot::Close, "CLOSE"}};
    float y = 126;
    for (const auto& [kind, label] : buttons) {
      ui.graphics->setColor(at_.kind == kind ? host::Color{1, .92f, .65f, 1} : host::Color{.86f, .9f, .96f, 1});
      ui.graphics->rectangle(true, {6, y - 1, 58, 12});
      ui.graphics->setColor({});
      draw.small(game.strings.lookup(label), 10, y);
      y += 14;
    }
  }

  void partyList(const DezDraw& draw) {
    box({9, 3, 9, 17});
    for (int i = 1; i <= int(party().length()); ++i) {
      const Ref<Creature> dez = Creature::at(party(), i, game.kivvet);
      const bool fades = fade_ && at_ == Spot{Spot::Party, i};
      if (!fades || fade_ % 2) draw.icon(*dez, 92, 24 + 20 * float(i - 1));
    }
  }

  void wall(const DezDraw& draw) {
    const bool hidden = at_.kind == Spot::Party;
    if (!hidden && !ui.pictures.draw("storage", "walls", LEFT, TOP, boxRow()["wallpaper"].whole())) {
      ui.graphics->setColor({.62f, .78f, .66f, 1});
      ui.graphics->rectangle(true, {LEFT, TOP, 168, 136});
      ui.graphics->setColor({});
    }
    box({9, 0, 21, 3});
    if (at_.kind == Spot::Name) ui.window.cursorPx(78, 6);
    ui.window.printPx(boxRow()["name"].text(), 90, 5, {});
    draw.smallRight(*format("%d/%d", box_, Storage::BOXES), 232, 8);
    if (hidden) return;
    for (int slot = 1; slot <= Storage::SLOTS; ++slot) {
      const Ref<Creature> dez = Creature::at(*mons_, slot, game.kivvet);
      if (!dez || (fade_ && at_ == Spot{Spot::Cell, slot} && !(fade_ % 2))) continue;
      if (mode_ == "items" && !dez->heldItem) ui.graphics->setColor({1, 1, 1, .45f});
      const float x = LEFT + 8 + float((slot - 1) % COLUMNS * CELL_PX), y = TOP + 4 + float((slot - 1) / COLUMNS * CELL_PX);
      draw.icon(dez->egg() ? Kivvet::SPECIES_EGG : Kivvet::picSpecies(dez->species, dez->personality), x, y);
      ui.graphics->setColor({});
    }
  }

  void hand(const DezDraw& draw) {
    float x = 0, y = 0;
    if (at_.kind == Spot::Cell)
      x = LEFT + 8 + float((at_.slot - 1) % COLUMNS * CELL_PX), y = TOP - 8 + float((at_.slot - 1) / COLUMNS * CELL_PX);
    else if (at_.kind == Spot::Party)
      x = 96, y = 14 + 20 * float(at_.slot - 1);
    else
      return;
    const float hop = held_ ? 0 : float(game.logicStep / 16 % 2) * 2;
    if (held_) draw.icon(*held_, x, y + 6);
    if (ui.pictures.draw("storage", "hand", x + 10, y - hop, held_ ? 1 : 0)) return;
    ui.window.cursorPx(x - 6, y + 12);
  }

 private:
  const std::string mode_;
  Table& storage_;
  Table* mons_ = nullptr;
  int box_ = 1;
  Spot at_;
  Ref<Creature> held_;
  Spot origin_;
  int originBox_ = 1, fade_ = 0;
  std::function<void()> then_;
};

}  // namespace

void addBoxStorage(Game& game) {
  add<BoxStorage>(game, "box_storage_ui", {{"hasPendingDez", [](core::Game& g, Args) {
                                              for (const auto& state : g.stack->states)
                                                if (auto* page = dynamic_cast<BoxStorage*>(state.get())) return Results(page->holds());
                                              return Results(false);
                                            }}});
}

}  // namespace gen3
