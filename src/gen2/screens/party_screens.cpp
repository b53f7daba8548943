// The party's list, the summary of a creature, and its moves.
#include "creatures/bag.hpp"
#include "gen2/creatures/learn_move.hpp"
#include "gen2/creatures/mail.hpp"
#include "gen2/screens/add_screens.hpp"
#include "gen2/screens/letters.hpp"
#include "gen2/screens/page.hpp"
#include "gen2/screens/party_result.hpp"
#include "gen2/session/dialogue.hpp"
#include "sound/sound.hpp"

namespace gen2 {
namespace {

// Fainting hides any other status. After that a label from the game data wins over the words built
// in here. An unknown status gives an empty string, for which PartyMenu draws the level and
// Summary draws OK.
std::string statusWord(const Game& game, const Dez& dez) {
  if (dez.hpLeft() <= 0) return game.strings("FNT");
  if (!dez.status) return "";
  const Value label = game.data->get("gen2Statuses")[*dez.status]["label"];
  if (label.isText()) return std::string(label.text());
  static constexpr std::pair<std::string_view, std::string_view> WORDS[] = {{"sleep", "SLP"},    {"poison", "PSN"}, {"toxic", "PSN"},
                                                                            {"paralyze", "PAR"}, {"burn", "BRN"},   {"freeze", "FRZ"}};
  for (const auto& [id, word] : WORDS)
    if (*dez.status == id) return std::string(word);
  return "";
}

// The list is in one of three states. While climb_ is set, an HP bar is moving and no keys are
// read; while moving_ is not zero, A swaps two creatures; otherwise A opens the submenu or reports
// the slot and the creature through onChoose. Choosing does not finish the page, so whoever opened
// it must close it.
struct PartyMenu final : Page, PartyResult {
  // Without a party in the options the list is the saved party itself, not a copy, so a swap here
  // changes the save.
  PartyMenu(core::Game& game, const Value& options)
      : Page(game, "Gen2PartyMenu", options), list_(this->options["party"].isTable() ? this->options["party"].table() : &party()) {
    isMenu = true;
  }
  void update(double) override {
    ++step_;
    if (climb_) return climb();
    const int count = int(list_->length());
    // A forced choice has no CANCEL row: six creatures give rows 1 to 6 instead of 1 to 7, and B
    // can't leave the page.
    const bool cancel = options["prompt"] != "forced";
    cursor_.move(direction.step(*game.input), count + cancel, 7, true);
    if (pressed("b")) {
      theme->press();
      if (moving_) {
        moving_ = 0;
        return;
      }
      if (cancel) finish("onCancel");
      return;
    }
    if (!pressed("a")) return;
    theme->press();
    if (cursor_.index > count) return finish("onCancel");
    if (moving_) return swap();
    if (options["submenu"].truthy()) return openSubmenu();
    tell("onChoose", cursor_.index, at(cursor_.index));
  }
  void paint() override {
    const int count = int(list_->length());
    for (int i = 1; i <= count; ++i) {
      Ref<Dez> dez = at(i);
      if (!dez) continue;
      const float y = float(i) * 2 - 1;
      if (i == moving_) cursor(0, y + 0.5f, true);
      if (dez->isEgg.value_or(false)) {
        egg(16, y * 8 + 8, 10, 13);
        text(game.strings("EGG"), 3, y);
        continue;
      }
      icon(dez->species, 8, y * 8, i == cursor_.index && step_ / 12 % 2 == 1);
      text(Dez::displayName(dez.get()), 3, y);
      const std::string status = statusWord(game, *dez);
      text(status.empty() ? ":L" + std::to_string(dez->level) : status, 15, y);
      // While the bar climbs, both it and the number show the animation's value instead of the
      // creature's stored HP.
      const int shown = climb_ && climb_->slot == i ? climb_->bar.hp : dez->hpLeft();
      hpBar(*dez, 3, int(y) + 1, shown);
      textRight(std::to_string(shown) + "/" + std::to_string(dez->maxHp), 20, y + 1);
    }
    if (options["prompt"] != "forced") text(game.strings("CANCEL"), 3, float(count) * 2 + 1);
    // For creature 1 this is 1.5, between the name and the HP bar. On CANCEL after six creatures
    // it is 7 * 2 - 1 = 13, the line of the word.
    cursor(0, float(cursor_.index) * 2 - (cursor_.index > count ? 1 : 0.5f));
    box(0, 15, 20, 3);
    text(prompt(), 1, 16);
  }
  void showItemResult(int slot, Shown result) override {
    Ref<Dez> dez = at(slot);
    // An empty slot has nothing to animate, so onDone runs at once and the caller's sequence goes
    // on. It must be set.
    if (!dez) return result.onDone();
    cursor_.index = slot;
    // Braces evaluate from left to right, so the HP values are read before result is moved away.
    // Without fromHp the bar starts at its end value and stands still.
    climb_ = Climb{slot, HpBar::newAnim(result.fromHp.value_or(result.toHp), result.toHp, dez->maxHp), std::move(result)};
    if (!climb_->result.sfx.empty()) theme->play(climb_->result.sfx);
  }

 private:
  struct Climb {
    int slot;
    HpBar::Anim bar;
    Shown result;
  };
  Ref<Dez> at(int slot) const { return Dez::at(*list_, slot); }
  std::string prompt() const {
    if (moving_) return game.strings("Move to where?");
    const Value kind = options["prompt"];
    return game.strings(kind == "useItem"                      ? "Use it on which?"
                        : kind == "switch" || kind == "forced" ? "Bring out which?"
                                                               : "Choose a KIVVET.");
  }
  void climb() {
    if (!HpBar::animStep(climb_->bar)) return;
    // The result is moved out before reset destroys it, and climb_ is empty before the text opens,
    // so onDone may start the next result.
    Shown result = std::move(climb_->result);
    climb_.reset();
    say(result.text, std::move(result.onDone));
  }
  void swap() {
    const Value first = list_->get(moving_), second = list_->get(cursor_.index);
    list_->set(moving_, second);
    list_->set(cursor_.index, first);
    // Mail is swapped by the same two slots, but just for the saved party; the slots of a borrowed
    // list would point at the wrong letters.
    if (list_.get() == &party()) Mail::swap(*game.save, moving_, cursor_.index);
    theme->play("Sfx_SwitchKivvet");
    moving_ = 0;
  }
  void openSubmenu() {
    Ref<Dez> dez = at(cursor_.index);
    if (!dez) return;
    std::vector<render::MenuItem> rows;
    static constexpr std::string_view FIELD[] = {"FLASH",     "CUT",      "STRENGTH", "SURF",     "FLY",        "WHIRLPOOL",
                                                 "WATERFALL", "HEADBUTT", "DIG",      "TELEPORT", "SOFTBOILED", "MILK_DRINK"};
    // An egg fails the loop's condition at once and offers none of its moves; below it also gets
    // no ITEM row.
    for (int i = 1; i <= dez->moveCount() && !dez->isEgg.value_or(false); ++i)
      if (const MoveEntry* move = dez->move(i); move && std::find(std::begin(FIELD), std::end(FIELD), move->id) != std::end(FIELD))
        rows.push_back({moveName(game.data, move->id), [this, dez, id = move->id] { fieldMove(id, dez); }});
    rows.push_back({game.strings("STATS"), [this] {
                      open("Gen2Summary", table({{"dez", at(cursor_.index)}, {"party", list_}, {"index", cursor_.index}}), "onClose");
                    }});
    rows.push_back({game.strings("MOVE"), [this] { moving_ = cursor_.index; }});
    if (!dez->isEgg.value_or(false))
      rows.push_back({game.strings(Mail::dezHoldsMail(*dez) ? "MAIL" : "ITEM"), [this, dez] { itemMenu(dez); }});
    rows.push_back({game.strings("CANCEL")});
    showMenu(std::move(rows), {.tx = 5, .ty = 0, .tw = 15});
  }
  void fieldMove(const std::string& move, const Ref<Dez>& dez) {
    if (move == "SOFTBOILED" || move == "MILK_DRINK") return share(dez);
    World* world = worldOf(game);
    if (!world) return;
    // An empty refusal means that the move was carried out, and the pages close so that the map
    // can show it.
    const std::string refusal = world->useFieldMove(move, dez);
    if (refusal.empty())
      closeDownToMap();
    else
      say(refusal);
  }
  // Gives a fifth of its maximum HP to another creature.
  void share(const Ref<Dez>& giver) {
    // A fifth is rounded down: a maximum of 103 gives 20. With 50 HP left the giver drops to 30,
    // even if the other creature at 60 of 70 takes in just 10. Exactly 20 HP left is refused,
    // since the giver would faint.
    const int part = giver->maxHp / 5;
    if (giver->hpLeft() <= part) return say(game.strings("Not enough HP!"));
    Dialogue::start(game, [this, giver, part](Dialogue& talk) {
      auto choice = talk.open("Gen2PartyMenu", table({{"prompt", "useItem"}}), {"onCancel", "onChoose"});
      // The opened page calls back but stays on the stack, so whoever opened it closes it.
      if (!choice.event.empty()) talk.close();
      // onChoose passes the slot first and the creature second, so the creature is taken from the
      // second value.
      Ref<Dez> other = Dez::from(choice.second);
      if (!other || other == giver || other->isEgg.value_or(false) || other->hpLeft() <= 0 || other->hpLeft() >= other->maxHp) return;
      const int healed = std::min(part, other->maxHp - other->hpLeft());
      giver->hp = giver->hpLeft() - part;
      other->hp = other->hpLeft() + healed;
      talk.say(game.strings("%s\nrecovered %d HP!", Dez::displayName(other.get()), healed), "Sfx_Potion");
    });
  }
  void itemMenu(const Ref<Dez>& dez) {
    if (Mail::dezHoldsMail(*dez)) {
      // Wraps a step that needs a Dialogue as a plain menu action. The parameter is a function
      // pointer, so a lambda passed in can't capture anything.
      auto letter = [this, dez](void (*what)(Dialogue&, const Ref<Dez>&)) {
        return [this, dez, what] { Dialogue::start(game, [dez, what](Dialogue& talk) { what(talk, dez); }); };
      };
      return showMenu(
          {{game.strings("READ"), letter([](Dialogue& talk, const Ref<Dez>& d) { Letters::read(talk, Letters::of(talk.game, d)); })},
           {game.strings("TAKE"), letter(Letters::takeOff)},
           {game.strings("CANCEL")}},
          {.tx = 11, .ty = 4, .tw = 9});
    }
    showMenu(
        {{game.strings("GIVE"), [this, dez] { give(dez); }}, {game.strings("TAKE"), [this, dez] { take(dez); }}, {game.strings("CANCEL")}},
        {.tx = 11, .ty = 4, .tw = 9});
  }
  void give(const Ref<Dez>& dez) {
    Dialogue::start(game, [this, dez](Dialogue& talk) {
      auto chosen = talk.open("Gen2PackMenu", table({{"give", true}}), {"onClose", "onChoose"});
      if (!chosen.event.empty()) talk.close();
      const std::string item(chosen.first.text());
      Value letter;
      // The tests stop at the first failure, so the item leaves the bag last, after it was chosen
      // and its letter written.
      if (chosen.event != "onChoose" || !Letters::write(talk, item, letter) || !creatures::Bag::remove(*game.save, item, 1)) return;
      // The old item goes into the bag before the creature gets the new one. If it doesn't fit,
      // the new item is put back and the creature keeps what it held.
      if (dez->item && !creatures::Bag::add(*game.save, *dez->item, 1, game.data)) {
        creatures::Bag::add(*game.save, item, 1, game.data);
        return talk.say(game.strings("Your PACK is full."));
      }
      // The name is taken now, because hand replaces the held item that it comes from.
      const std::string old = dez->item ? itemName(*dez->item) : "";
      Letters::hand(game, dez, item, letter);
      if (old.empty()) return talk.say(game.strings("Made %s\nhold %s.", Dez::displayName(dez.get()), itemName(item)));
      talk.say(game.strings("Took %s's\n%s and\vgave it %s.", Dez::displayName(dez.get()), old, itemName(item)));
    });
  }
  void take(const Ref<Dez>& dez) {
    if (!dez->item) return say(game.strings("%s isn't\nholding anything.", Dez::displayName(dez.get())));
    // The bag must accept the item before the creature loses it; a full bag changes nothing.
    if (!creatures::Bag::add(*game.save, *dez->item, 1, game.data)) return say(game.strings("Your PACK is full."));
    const std::string name = itemName(*std::exchange(dez->item, std::nullopt));
    say(game.strings("Took %s from\n%s.", name, Dez::displayName(dez.get())));
  }
  void open(std::string_view id, const Ref<Table>& given, const char* callback) {
    // The id is copied, as the dialogue may run on after the view's text is gone. The callback
    // stays a bare pointer, so its text has to live at least as long, as a literal does.
    Dialogue::start(game, [id = std::string(id), given, callback](Dialogue& talk) {
      if (!talk.open(id, given, {callback}).event.empty()) talk.close();
    });
  }

  const Ref<Table> list_;
  render::Cursor cursor_;
  std::optional<Climb> climb_;
  // moving_ is the slot picked up for a swap, counted from 1, with 0 for none. step_ counts
  // updates and drives the icon's frames.
  int moving_ = 0, step_ = 0;
};

// Asks for one of a creature's moves, to forget or to restore it.
struct MoveDeleter final : Page {
  // Without a creature known_ stays null, and the first update then finishes with onCancel.
  MoveDeleter(core::Game& game, const Value& options)
      : Page(game, "Gen2MoveDeleter", options, false), dez_(Dez::from(this->options["dez"])) {
    if (dez_) known_ = this->options["known"].isTable() ? this->options["known"].table() : dez_->moves.get();
  }
  void update(double) override {
    if (!known_) return finish("onCancel");
    cursor_.move(direction.step(*game.input), int(known_->length()), 4, true);
    if (pressed("b")) {
      theme->press();
      finish("onCancel");
    } else if (pressed("a")) {
      theme->press();
      // The move is reported by its place in the list, counted from 1, not by its id.
      finish("onChoose", cursor_.index);
    }
  }
  void paint() override {
    if (!known_) return;
    box(0, 0, 20, 9);
    for (int i = 1; const MoveEntry* move = at(i); ++i) text(moveName(game.data, move->id), 2, float(i) * 2 - 1);
    cursor(1, float(cursor_.index) * 2 - 1);
    const MoveEntry* move = at(cursor_.index);
    if (!move) return;
    const Value row = game.data->get("moves")[move->id];
    box(0, 8, 20, 4);
    text(std::string(game.data->get("type_chart")["types"][row["type"].text()]["name"].text(row["type"].text())), 1, 9);
    const int power = row["power"].whole();
    text(game.strings("POWER") + (power > 1 ? " " + std::to_string(power) : " -"), 1, 10);
    textRight("PP " + std::to_string(move->pp) + "/" + std::to_string(move->maxPp), 19, 10);
  }

 private:
  const MoveEntry* at(int place) const { return known_->get(place).as<MoveEntry>(); }
  Ref<Dez> dez_;
  Ref<Table> known_;  // the creature's own list, unless the options bring another one
  render::Cursor cursor_;
};

// Shows one creature on three pages, or a single view for an egg. A goes through the pages and
// closes after the last; up and down change the creature if a party was given.
struct Summary final : Page {
  Summary(core::Game& game, const Value& options)
      : Page(game, "Gen2Summary", options), list_(this->options["party"].table()), index_(std::max(1, this->options["index"].whole(1))) {
    show(Dez::from(this->options["dez"]));
  }
  void update(double) override {
    const std::string_view way = direction.step(*game.input);
    // Adding 2 steps back by one without going below zero: page 0 goes to 2.
    if (way == "left") page_ = (page_ + 2) % 3;
    if (way == "right") page_ = (page_ + 1) % 3;
    if (list_ && (way == "up" || way == "down")) {
      const int next = index_ + (way == "down" ? 1 : -1);
      // Past either end of the party, or at an empty place, other is null and the page stays on
      // its creature.
      if (Ref<Dez> other = next >= 1 && next <= int(list_->length()) ? Dez::at(*list_, next) : nullptr) {
        index_ = next;
        show(other);
      }
    }
    if (pressed("a")) {
      theme->press();
      // The value 3 means done; page_ is not wrapped, and paint draws none of the three pages for
      // it.
      if (++page_ == 3) return finish("onClose");
    }
    if (pressed("b") || !dez_) {
      theme->press();
      finish("onClose");
    }
  }
  void paint() override {
    if (!dez_) return;
    const core::Strings& s = game.strings;
    if (dez_->isEgg.value_or(false)) {
      text(s("EGG"), 8, 1);
      box(0, 10, 20, 8);
      // An egg's happiness tells how far it is from hatching: 11 or more is far, 4 to 10 nearer, 3
      // or less soon.
      const int left = dez_->happiness;
      text(s(left > 10 ? "It needs much more" : left > 3 ? "It moves around" : "It is making"), 1, 12);
      text(s(left > 10 ? "time to hatch." : left > 3 ? "inside sometimes." : "sounds. Soon!"), 1, 14);
      return;
    }
    creature(*dez_, 32, 60);
    text(Dez::displayName(dez_.get()), 8, 0);
    text("/" + dez_->name, 8, 1.5f);
    text(":L" + std::to_string(dez_->level), 8, 3);
    text(dez_->gender == "male" ? "♂" : dez_->gender == "female" ? "♀" : "", 13, 3);
    if (dez_->shiny) text("★", 15, 3);
    for (int i = 0; i < 3; ++i) {
      ink(i == page_ ? 3 : 1);
      theme->graphics->rectangle(i == page_, {float(112 + i * 14), 42, 10, 6});
    }
    ink();
    theme->graphics->rectangle(true, {0, 63, 160, 1});
    if (page_ == 0) paintState();
    if (page_ == 1) paintMoves();
    if (page_ == 2) paintStats();
  }

 private:
  void show(const Ref<Dez>& dez) {
    dez_ = dez;
    if (!dez) return;
    Dez::syncIdentity(game, *dez);
    if (game.sound && !dez->isEgg.value_or(false)) game.sound->playCry(game.data, dez->species);
  }
  void paintState() {
    const core::Strings& s = game.strings;
    hpBar(*dez_, 0, 9);
    text(std::to_string(dez_->hpLeft()) + "/" + std::to_string(dez_->maxHp), 1, 10);
    text(s("STATUS"), 0, 12);
    const std::string status = statusWord(game, *dez_);
    text(status.empty() ? s("OK") : status, 7, 12);
    text(s("TYPE"), 0, 14);
    for (int i = 1; i <= 2; ++i)
      if (Value type = dez_->types[i]; type.isText() && (i == 1 || type != dez_->types[1]))
        text(game.data->get("type_chart")["types"][type.text()]["name"].text(type.text()), 1, float(14 + i));
    const Value curve = Dez::growthFor(game.data, species(dez_->species)["growthRate"].text());
    text(s("EXP"), 11, 9);
    textRight(std::to_string(dez_->experience), 20, 10.25f);
    // Level 100 is the top: there the next level is 100 again, and max keeps the missing
    // experience from going below zero.
    text(s("TO :L%d", std::min(100, dez_->level + 1)), 11, 12);
    textRight(std::to_string(std::max(0, Dez::experienceForLevel(curve, std::min(100, dez_->level + 1)) - dez_->experience)), 20, 13.25f);
    HpBar::drawExp(theme->graphics, game.data->get("gen2Palettes"), HpBar::expFraction(dez_->level, dez_->experience, curve), 88, 124);
    ink();
  }
  void paintMoves() {
    const core::Strings& s = game.strings;
    text(s("ITEM"), 0, 8.125f);
    text(dez_->item ? itemName(*dez_->item) : "---", 6, 8.125f);
    for (int i = 1; i <= 4; ++i) {
      const MoveEntry* move = dez_->move(i);
      const float y = 7.75f + 2 * float(i);
      text(move ? moveName(game.data, move->id) : "-", 1, y);
      if (move) textRight("PP " + std::to_string(move->pp) + "/" + std::to_string(move->maxPp), 20, y + 1);
    }
  }
  void paintStats() {
    const core::Strings& s = game.strings;
    text(s("IDNo"), 0, 9);
    char id[8];
    std::snprintf(id, sizeof id, "%05d", dez_->otId.value_or(0));
    text(id, 1, 10);
    text(s("OT"), 0, 12);
    text(dez_->otName.value_or(dez_->ot.value_or("?")), 1, 13);
    if (dez_->caughtLocation) {
      const Value places = game.data->get("gen2Landmarks")["landmarks"];
      // The landmarks are keyed by id while the creature stores an index, so the rows are searched
      // for it.
      if (const Table* rows = places.table())
        for (const auto& [place, row] : *rows)
          if (row["index"] == *dez_->caughtLocation) text(theme->font.fitting(row["name"].text(), 80), 0, 15);
      if (dez_->caughtLevel.value_or(0) > 0) text(s("MET AT :L%d", *dez_->caughtLevel), 0, 16.5f);  // a gift has no level
    }
    const Stats& stats = *dez_->stats;
    const std::pair<const char*, int> rows[] = {{"ATTACK", stats.attack},
                                                {"DEFENSE", stats.defense},
                                                {"SPCL.ATK", stats.specialAttack},
                                                {"SPCL.DEF", stats.specialDefense},
                                                {"SPEED", stats.speed}};
    float y = 8.125f;  // five times two lines fill the page
    for (const auto& [name, value] : rows) {
      text(s(name), 10, y);
      textRight(std::to_string(value), 20, y + 1);
      y += 2;
    }
  }

  Ref<Table> list_;
  int index_, page_ = 0;
  Ref<Dez> dez_;
};

}  // namespace

// Dialogues open these pages by id alone, so an id changed here must change at each talk.open as
// well.
void addPartyScreens(Game& game) {
  add<PartyMenu>(game, "Gen2PartyMenu");
  add<MoveDeleter>(game, "Gen2MoveDeleter");
  add<Summary>(game, "Gen2Summary");
}

}  // namespace gen2
