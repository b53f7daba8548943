// The party: who travels along, what they can do, and for whom a thing is meant.
#include "base/format.hpp"
#include "gen3/creatures/learn_move.hpp"
#include "gen3/creatures/mail.hpp"
#include "gen3/creatures/party.hpp"
#include "gen3/field/field.hpp"
#include "gen3/items/evolution.hpp"
#include "gen3/items/item_use.hpp"
#include "gen3/screens/dez_draw.hpp"
#include "gen3/screens/make.hpp"
#include "gen3/screens/talk_page.hpp"

namespace gen3 {
namespace {

constexpr int W = 15, H = 5, COLUMNS = 2;  // of a plate, in cells

struct PartyMenu final : TalkPage {
  PartyMenu(Game& game, const Value& options, std::shared_ptr<int> remembered)
      : TalkPage(game, "party_menu", options, Kind::Page),
        party_(options["party"].isTable() ? Ref<Table>(options["party"].table()) : game.session->party),
        mode_(options["mode"].text("field")),
        cursor_(std::move(remembered)) {
    if (!party_) party_ = list();
    *cursor_ = std::clamp(*cursor_, 0, std::max(0, count() - 1));
    for (int i = 0; i < Party::SIZE; ++i)
      if (const auto dez = member(i)) shown_[size_t(i)] = dez->hpLeft();
  }

  // --- the player's buttons

  void idle() override {
    if (then_) return std::exchange(then_, {})();
    move();
    if (pressed("b")) return leave();
    if (!pressed("a") || !count()) return;
    ui.play("SE_SELECT");
    const int place = *cursor_;
    if (mode_ == "field") return begin([this, place](Talk& talk) { actions(talk, place); });
    if (mode_ == "item") return begin([this, place](Talk& talk) { useItem(talk, place); });
    if (const Value check = options["validate"]; check.isFunction())
      if (const Value refusal = check.function()->call(std::array{Value(place + 1)})[0]; refusal.isText()) return say(refusal.text());
    if (mode_ == "choose") return choose(place);
    finish("onSelect", place + 1);
  }

  void leave() {
    if (mode_ == "battle_faint") return ui.play("SE_WALL_HIT");
    ui.play("SE_SELECT");
    if (!chosen_.empty()) return chosen_.pop_back();
    finish(options["onSelect"].isFunction() ? "onSelect" : "onClose");
  }

  void choose(int place) {
    const int wanted = options["count"].whole(1);
    if (std::ranges::find(chosen_, place + 1) != chosen_.end() || (member(place)->egg() && !options["allowEgg"].truthy()))
      return ui.play("SE_WALL_HIT");
    chosen_.push_back(place + 1);
    if (int(chosen_.size()) < wanted) return;
    auto answer = list();
    for (int slot : chosen_) answer->append(slot);
    finish("onSelect", answer);
  }

  // --- what one can do with somebody

  void actions(Talk& talk, int place) {
    const Ref<Creature> dez = member(place);
    const bool mail = Mail::isMailItem(dez->heldItem);
    enum class Do { Summary, Move, Order, Item, Cancel };
    std::vector<std::pair<Do, int>> rows{{Do::Summary, 0}};
    std::vector<std::string> labels{game.strings("SUMMARY")};
    for (int move : fieldMoves(*dez)) {
      rows.emplace_back(Do::Move, move);
      labels.push_back(game.kivvet->moveName(move).value_or(""));
    }
    if (count() > 1) rows.emplace_back(Do::Order, 0), labels.push_back(game.strings("ORDER"));
    if (!dez->egg()) rows.emplace_back(Do::Item, 0), labels.push_back(mail ? game.strings("MAIL") : game.strings("ITEM"));
    rows.emplace_back(Do::Cancel, 0), labels.push_back(game.strings("CANCEL"));
    const int row = talk.choose(game.strings("What about %s?", nameOf(*dez)), std::move(labels));
    if (row == Choice::CANCEL) return;
    switch (rows[size_t(row)].first) {
      case Do::Summary: {
        const Value left = talk.open("summary_menu", table({{"party", party_}, {"slot", place + 1}}), "onClose");
        if (left.isNumber()) *cursor_ = std::clamp(left.whole() - 1, 0, count() - 1);
        return;
      }
      case Do::Move:
        return fieldMove(talk, place, rows[size_t(row)].second);
      case Do::Order:
        return order(talk, place);
      case Do::Item:
        return mail ? letter(talk, place) : thing(talk, place);
      case Do::Cancel:
        return;
    }
  }

  std::vector<int> fieldMoves(const Creature& dez) const {
    std::vector<int> known, ordered;
    if (dez.egg() || !game.field) return known;
    for (int slot = 1; slot <= Creature::MOVES; ++slot)
      if (const int move = dez.move(slot); move && FieldMoves::hasMenuHandler(move)) known.push_back(move);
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
    if (!field) return talk.say(game.itemUse->notTheTime());
    FieldMoveResult result = FieldMoves::fromMenu(game, move, field->moveContext(dez));
    if (!result.ok) return talk.say(result.text.empty() ? game.itemUse->notTheTime() : result.text);
    result.slot = place;
    if (result.action == "softboiled") return share(talk, place, result);
    then_ = [&game = this->game, result] {  // the page must have gone first
      game.hud->closeMenus();
      game.field->executeFieldMove(result);
    };
  }

  void share(Talk& talk, int place, const FieldMoveResult& result) {
    const Ref<Creature> user = member(place);
    while (const auto other = pick(talk, game.strings("Whom does it help?"))) {
      const Ref<Creature> friendly = member(*other);
      if (!FieldMoves::softboiledTargetOk(user, friendly)) {
        talk.say(game.itemUse->wontHaveEffect());
        continue;
      }
      const int before = friendly->hpLeft();
      const auto transfer = FieldMoves::softboiledTransfer(user, friendly, result.cost);
      if (!transfer.ok) return talk.say(game.itemUse->wontHaveEffect());
      user->hp = transfer.user, friendly->hp = transfer.recipient;
      ui.play("SE_USE_ITEM");
      settle(talk);
      return talk.say(game.itemUse->hpRestoredText(*friendly, transfer.recipient - before));
    }
  }

  void order(Talk& talk, int from) {
    const auto to = pick(talk, game.strings("Where to?"), from);
    if (!to || *to == from) return;
    constexpr int OUT = 16, STEP = 8;
    sliding_ = {from, *to};
    for (slide_ = 0; slide_ < OUT; ++slide_) talk.pause(1);
    const Value one = party_->get(from + 1), other = party_->get(*to + 1);
    party_->set(from + 1, other), party_->set(*to + 1, one);
    std::swap(shown_[size_t(from)], shown_[size_t(*to)]);
    for (; slide_ > 0; slide_ -= 1) talk.pause(1);
    sliding_.reset();
    (void)STEP;
  }

  // --- what somebody carries

  void thing(Talk& talk, int place) {
    const int row =
        talk.choose(game.strings("What about its things?"), {game.strings("GIVE"), game.strings("TAKE"), game.strings("CANCEL")});
    if (row == 1) return talk.say(game.itemUse->takeFromDez(place + 1).text);
    if (row != 0) return;
    const Value item = talk.open("bag_menu", table({{"mode", "give"}}), "onPick");
    if (item.isNone()) return;
    const ItemUse::Check check = game.itemUse->checkGive(item, place + 1);
    if (check.kind == "switch" && !talk.ask(check.text)) return;
    if (check.kind != "switch" && check.kind != "give") return talk.say(check.text);
    const Used given = game.itemUse->giveToDez(item, place + 1, ItemUse::Source::Party);
    talk.say(given.text);
    if (given.ok && Mail::isMailItem(member(place)->heldItem)) write(talk, place);
  }

  void write(Talk& talk, int place) {
    const Ref<Creature> dez = member(place);
    const Value words = talk.open("mail_composer", table({{"item", int(dez->heldItem)}}));
    if (!words.isTable()) {  // no letter without words: the paper goes back
      game.itemUse->takeFromDez(place + 1);
      return;
    }
    Mail::give(*game.session, *dez,
               table({{"words", words},
                      {"playerName", game.session->name},
                      {"trainerId", game.session->trainerId},
                      {"species", dez->species},
                      {"itemId", int(dez->heldItem)}}));
  }

  void letter(Talk& talk, int place) {
    const Ref<Creature> dez = member(place);
    const int row = talk.choose(game.strings("What about the letter?"),
                                {game.strings("READ"), game.strings("TAKE"), game.strings("INTO THE PC"), game.strings("CANCEL")});
    if (row == 0) talk.open("mail_reader", table({{"message", Mail::of(*game.session, *dez)}}));
    if (row == 1 && talk.ask(game.strings("The words will be lost. Take it all the same?"))) {
      const Used taken = game.itemUse->takeFromDez(place + 1);
      if (taken.ok) Mail::drop(*game.session, *dez);
      talk.say(taken.text);
    }
    if (row == 2)
      talk.say(Mail::store(*game.session, *dez) ? game.strings("The letter lies in the mailbox now.")
                                                : game.strings("The mailbox is full."));
  }

  // --- a thing out of the bag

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
    const int level = dez->level;
    const Ref<Table> before = statsOf(*dez);
    const Used used = game.itemUse->useField(item, place + 1, slot);
    if (used.ok) ui.play("SE_USE_ITEM");
    settle(talk);
    if (!used.text.empty()) talk.say(used.text);
    if (!used.ok) return;
    if (dez->level > level) grown(talk, dez, before);
    then_ = [this, place] { finish("onSelect", place + 1); };
  }

  std::optional<int> whichMove(Talk& talk, const Creature& dez) {
    std::vector<std::string> names;
    std::vector<int> slots;
    for (int slot = 1; slot <= Creature::MOVES; ++slot)
      if (const int move = dez.move(slot)) {
        names.push_back(game.kivvet->moveName(move).value_or(""));
        slots.push_back(slot);
      }
    const int row = talk.choose(game.strings("For which move?"), std::move(names));
    return row == Choice::CANCEL ? std::nullopt : std::optional(slots[size_t(row)]);
  }

  void teach(Talk& talk, int place, const Value& machine) {
    const Ref<Creature> dez = member(place);
    const ItemUse::Preflight check = game.itemUse->checkTmPreflight(dez.get(), machine);
    if (check.status != "ok") return talk.say(check.text);
    const bool learned = learn(talk, [&](LearnMove::Options how) { game.learnMove->begin(dez, check.move, std::move(how)); });
    if (!learned) return;
    game.itemUse->learnedFromMachine(*dez, machine, check.moveName);
    then_ = [this, place] { finish("onSelect", place + 1); };
  }

  // Lends the page's voice to whoever teaches.
  bool learn(Talk& talk, FunctionRef<void(LearnMove::Options)> start) {
    struct Answer {
      bool over = false, learned = false;
    };
    auto answer = std::make_shared<Answer>();
    const Ref<core::ScreenState> kept(this);
    start({.pushMsg = [&game = this->game](std::string_view text,
                                           std::function<void()> read) { game.messageBox->show(text, {.done = std::move(read)}); },
           .askYesNo = [&game = this->game](std::string_view prompt,
                                            std::function<void(bool)> yes) { askPlayer(game, prompt, std::move(yes)); },
           .askForget =
               [this, kept](const std::vector<std::string>&, std::function<void(int)> chosen) {
                 auto how = table({{"party", party_}, {"slot", *cursor_ + 1}, {"mode", "forget"}});
                 how->set("onSelect", function([chosen](Args a) { return chosen(argument(a, 0).whole(0) - 1), Results(); }));
                 if (!game.screens.push(game, "summary_menu", how)) chosen(-1);
               },
           .onDone =
               [answer](bool learned) {
                 *answer = {true, learned};
               }});
    talk.until([&] { return answer->over; });
    return answer->learned;
  }

  Ref<Table> statsOf(const Creature& dez) const {
    return table(
        {{"maxHp", dez.maxHp}, {"atk", dez.attack}, {"def", dez.defense}, {"spa", dez.spAtk}, {"spd", dez.spDef}, {"spe", dez.speed}});
  }

  void grown(Talk& talk, const Ref<Creature>& dez, const Ref<Table>& before) {
    talk.open("stat_growth", table({{"dez", dez}, {"old", before}, {"new", statsOf(*dez)}}), "done");
    learn(talk, [&](LearnMove::Options how) { game.learnMove->beginQueue(dez, std::array{dez->level}, std::move(how)); });
    if (const auto target = Evolution(game).levelTarget(*dez))
      talk.open("evolution_scene", table({{"dez", dez}, {"target", target.species}, {"canStop", true}}));
  }

  // --- the plates

  int count() const { return int(party_->length()); }
  Ref<Creature> member(int place) const { return Creature::at(*party_, place + 1, game.kivvet); }
  std::string nameOf(const Creature& dez) const { return game.kivvet->displayDezName(dez); }

  void move() {
    const std::string_view way = direction.step(*game.input);
    if (way.empty() || !count()) return;
    int to = *cursor_;
    if (way == "left" || way == "right") to ^= 1;
    if (way == "up") to = to >= COLUMNS ? to - COLUMNS : to + (count() - 1 - to) / COLUMNS * COLUMNS;
    if (way == "down") to = to + COLUMNS < count() ? to + COLUMNS : to % COLUMNS;
    if (to >= count() || to == *cursor_) return;
    *cursor_ = to;
    ui.play("SE_SELECT");
  }

  // The player points at somebody else; none: he thought better of it.
  std::optional<int> pick(Talk& talk, std::string prompt, int held = -1) {
    prompt_ = std::move(prompt), held_ = held;
    std::optional<int> picked;
    talk.pause(1);
    talk.until([&] {
      move();
      if (pressed("a")) picked = *cursor_;
      return picked || pressed("b");
    });
    ui.play("SE_SELECT");
    prompt_.clear(), held_ = -1;
    return picked;
  }

  // Bars follow the truth, a pixel a step.
  void settle(Talk& talk) {
    talk.until([&] {
      bool still = true;
      for (int i = 0; i < count(); ++i) {
        int& shown = shown_[size_t(i)];
        const Ref<Creature> dez = member(i);
        const int hp = dez->hpLeft(), step = std::max(1, dez->maxHp / 48);
        shown = shown < hp ? std::min(hp, shown + step) : std::max(hp, shown - step);
        still &= shown == hp;
      }
      return still;
    });
  }

  std::string prompt() const {
    if (!prompt_.empty()) return prompt_;
    if (mode_ == "item") return game.strings("Use the %s on whom?", game.itemsData->displayName(options["item"]));
    if (mode_ == "choose") return game.strings("Who comes along? %d of %d", int(chosen_.size()), options["count"].whole(1));
    if (mode_ == "battle_faint" || mode_ == "battle_switch") return game.strings("Who steps in?");
    return game.strings("Whom do you want to see?");
  }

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
      const float slides = sliding_ && (i == sliding_->first || i == sliding_->second) ? float(8 * slide_) : 0;
      plate(draw, i, i % COLUMNS ? slides : -slides);
    }
    box({0, 16, 30, 4});
    ui.window.print(prompt(), 1, 17);
  }

  void plate(const DezDraw& draw, int i, float slide) {
    const float x = float(i % COLUMNS * W * 8) + slide, y = float(i / COLUMNS * H * 8) + 4;
    const bool there = i < count(), lit = there && i == *cursor_, held = i == held_;
    host::Graphics& g = *ui.graphics;
    g.setColor(!there ? host::Color{1, 1, 1, .25f}
               : held ? host::Color{1, .93f, .7f, 1}
               : lit  ? host::Color{}
                      : host::Color{.82f, .86f, .92f, 1});
    g.push();
    g.translate(x, y);
    box({0, 0, W, H});
    g.setColor({});
    if (there) inside(draw, i, lit);
    g.pop();
  }

  void inside(const DezDraw& draw, int i, bool lit) {
    const Ref<Creature> dez = member(i);
    draw.icon(*dez, 4, 2 - float(lit && game.logicStep / 8 % 2));
    draw.small(nameOf(*dez), 38, 6);
    if (dez->egg()) return;
    draw.gender(*dez, 106, 6);
    if (dez->heldItem) {
      ui.graphics->setColor(Mail::isMailItem(dez->heldItem) ? host::Color{.95f, .95f, .9f, 1} : host::Color{.85f, .6f, .25f, 1});
      ui.graphics->rectangle(true, {28, 27, 6, 6});
      ui.graphics->setColor({});
    }
    const std::string said = verdict(*dez);
    if (!said.empty()) return draw.small(said, 38, 24);
    const int hp = shown_[size_t(i)];
    draw.hpBar(74, 20, 38, hp, dez->maxHp);
    draw.small(*format("Lv%d", dez->level), 38, 16);
    draw.smallRight(*format("%d/%d", hp, dez->maxHp), 112, 25);
    draw.status(*dez, 38, 26);
    if (const auto order = std::ranges::find(chosen_, i + 1); order != chosen_.end())
      draw.small(std::to_string(order - chosen_.begin() + 1), 6, 25);
  }

 private:
  Ref<Table> party_;
  const std::string mode_;
  const std::shared_ptr<int> cursor_;
  std::array<int, Party::SIZE> shown_{};
  std::vector<int> chosen_;
  std::string prompt_;
  int held_ = -1, slide_ = 0;
  std::optional<std::pair<int, int>> sliding_;
  std::function<void()> then_;  // once nobody talks any more
};

}  // namespace

void addPartyMenu(Game& game) {
  auto row = std::make_shared<int>(0);
  game.screens.builtIn("party_menu", {.make = [row](core::Game& g, Args a) -> Ref<core::ScreenState> {
                                        return make<PartyMenu>(static_cast<Game&>(g), argument(a, 0), row);
                                      },
                                      .operations = {{"resetCursor", [row](core::Game&, Args) { return *row = 0, Results(); }},
                                                     {"offered", [](core::Game&, Args) { return Results(true); }}}});
}

}  // namespace gen3
