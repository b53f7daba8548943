// The boxes of the PC, and a hand that carries creatures between them. A held creature is never lost: when other code closes the page, it
// goes back to where it came from.
#include "base/format.hpp"
#include "gen3/creatures/mail.hpp"
#include "gen3/creatures/party.hpp"
#include "gen3/items/items_data.hpp"
#include "gen3/screens/add_screens.hpp"
#include "gen3/screens/box_actions.hpp"
#include "gen3/screens/dez_draw.hpp"
#include "gen3/screens/talk_page.hpp"

namespace gen3 {
namespace {

constexpr int COLUMNS = 6, ROWS = 5, CELL_PX = 24, LEFT = 72, TOP = 24, WIDTH = 168;
constexpr int PARTY_COLUMNS = 2, PARTY_ROWS = 3, PANEL = 80;  // the board that shows the party, and its width
constexpr int TURNS = 10;                                     // steps in which a box slides away

// A place the hand can point at. The slot has a meaning only for Cell and Party, but the
// comparison takes it in for the other kinds too.
struct Spot {
  enum Kind { Name, Cell, Party, PartyButton, Close } kind = Cell;
  int slot = 1;  // the place in the box or party, from 1
  bool operator==(const Spot&) const = default;
};

// In mode "move" the A button lifts and drops creatures directly; otherwise it opens a menu for
// the creature under the hand. idle() passes the buttons on to move(), act() and leave(), and
// carrying reads and writes box and party through at() and put(). A held creature is in neither
// table: held_, origin_, originBox_ and gap_ together tell where it belongs.
struct BoxStorage final : TalkPage {
  BoxStorage(Game& game, const Value& options)
      : TalkPage(game, "box_storage_ui", options, Kind::Page),
        mode_(options["mode"].text("move")),
        last_(ui.remembered<Spot>("box_storage_ui")),
        storage_(Storage::ensure(*game.session)),
        at_(*last_) {
    if (!game.session->party) game.session->party = list();
    open(storage_.get("currentBox").whole(1));
    if (mode_ == "deposit") at_ = {Spot::Party, 1};
  }

  // A held creature goes back first. Only a cell is remembered for the next visit, not a button or
  // a place in the party.
  void exit() override {
    putBack();
    if (at_.kind == Spot::Cell) *last_ = at_;
  }

  // --- the creature under the hand

  Table& party() const { return *game.session->party; }
  // Box numbers run from 1 and wrap: 0 opens the last box, BOXES + 1 the first. mons_ points into
  // the chosen box, so box_ must change only together with it, or the hand would work on another
  // box than the one shown.
  void open(int box) {
    box_ = (box - 1 + Storage::BOXES) % Storage::BOXES + 1;
    storage_.set("currentBox", box_);
    mons_ = storage_.get("boxes")[box_]["mons"].table();
  }
  Value boxRow() const { return storage_.get("boxes")[box_]; }
  // The party has no gaps, but the place of a creature in the hand is shown empty.
  int seat(int slot) const { return slot - (gap_ && slot > gap_); }
  // Reads what is shown at a spot, not what is stored there: with gap_ 2, the shown place 3 is the
  // party's entry 2, and place 2 is empty.
  Ref<Creature> at(const Spot& spot) const {
    if (spot.kind == Spot::Cell) return Creature::at(*mons_, spot.slot, game.kivvet);
    return spot.kind == Spot::Party && spot.slot != gap_ ? Creature::at(party(), seat(spot.slot), game.kivvet) : nullptr;
  }
  // A creature put into a cell goes through fullHealDez() and replaces the one there. Null empties
  // the spot; in the party the later entries then move down.
  void put(const Spot& spot, const Ref<Creature>& dez) {
    if (spot.kind == Spot::Cell) {
      if (dez) Storage::fullHealDez(*dez, *game.kivvet);
      mons_->set(spot.slot, dez ? Value(dez) : Value());
      return;
    }
    const int count = int(party().length());
    if (dez) {
      // On the gap the creature is inserted, and the others move up from the end so that none is
      // overwritten: for gap 2 and three left, 3 goes to 4 and 2 to 3. On another place it
      // replaces the one there or joins the end.
      if (spot.slot == gap_)
        for (int i = count; i >= gap_; --i) party().set(i + 1, party().get(i));
      party().set(std::min(seat(spot.slot), count + 1), dez);
      return;
    }
    for (int i = spot.slot; i < count; ++i) party().set(i, party().get(i + 1));  // the party has no gaps
    party().set(count, Value());
  }

  // A creature that can fight must stay with the player.
  bool mayLeaveParty(int slot) const {
    // Looks for somebody else who is able(); slot is a stored index, not a shown one. Without such
    // a companion the answer is no, even for a creature that can't fight itself.
    for (int i = 1; i <= int(party().length()); ++i)
      if (i != slot && Creature::at(party(), i, game.kivvet)->able()) return true;
    return false;
  }

  void putBack() {
    if (!held_) return;
    const Ref<Creature> dez = std::exchange(held_, nullptr);
    // A gap means that the lift began in the party. It stays through swaps, so whoever is in the
    // hand now fills it. Otherwise the creature goes to the origin cell in the box of the lift, or
    // where the storage puts it if that cell is taken.
    if (gap_) return put({Spot::Party, gap_}, dez);
    open(originBox_);
    if (origin_.kind == Spot::Cell && !at(origin_)) return put(origin_, dez);
    (void)Storage::deposit(*game.session, dez, *game.kivvet);
  }

  // --- the player's buttons

  void idle() override {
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

  // A full hand blocks leaving. From the party board the way leads to the PARTY button first,
  // except in deposit mode, which begins on the board and closes at once.
  void leave() {
    ui.play("SE_SELECT");
    if (held_) return refuse(game.strings("Put %s down first.", game.kivvet->displayDezName(*held_)));
    if (at_.kind == Spot::Party && mode_ != "deposit") {
      at_ = {Spot::PartyButton};
      return;
    }
    finish("onClose");
  }

  void turnBox(int by) {
    // The old box must be noted before open() replaces its number; paint() needs it for the slide.
    left_ = box_;
    turned_ = game.logicStep;
    way_ = by;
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
        // Both count from 0 and may step outside the grid, which the branches below turn into
        // another spot. Past the right edge the hand returns to the start of the same row: slot 12
        // becomes 7.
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
        // While something is held, one more place counts: the gap it left, or the free one at the
        // end. A full party stays at SIZE.
        const int places = std::clamp(int(party().length()) + (held_ != nullptr), 1, Party::SIZE),
                  column = (at_.slot - 1) % PARTY_COLUMNS + x;
        int row = (at_.slot - 1) / PARTY_COLUMNS;
        auto place = [&] { return row * PARTY_COLUMNS + column + 1; };
        if (column < 0) {
          at_ = {Spot::PartyButton};
        } else if (column == PARTY_COLUMNS || (x && place() > places)) {
          // Party rows lead to every second box row: row 1, counted from 0, gives 1 * 2 * 6 + 1 =
          // 13.
          at_ = {Spot::Cell, row * 2 * COLUMNS + 1};
        } else {
          // Skips rows that have no place in this column. With four places, down from 4 tries 6,
          // which is missing, then wraps to 2. A sideways step has y 0 and keeps its row at the
          // first try.
          for (int tries = 0; tries < PARTY_ROWS; ++tries) {
            row = (row + y + PARTY_ROWS) % PARTY_ROWS;
            if (place() <= places) break;
          }
          at_.slot = std::min(place(), places);
        }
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
    if (at_.kind == Spot::Party && !mayLeaveParty(at_.slot)) return refuse(game.strings("Somebody has to look after you."));
    // The reference in held_ keeps the creature when put() takes it out of its table. A lift from
    // a box leaves gap_ at 0, which is how putBack() tells the two origins apart.
    held_ = dez;
    origin_ = at_;
    originBox_ = box_;
    put(at_, nullptr);
    if (at_.kind == Spot::Party) gap_ = at_.slot;
  }

  // Puts the held creature down. One that is already there is taken into the hand instead; the place that stays free is where the first one
  // came from.
  void drop() {
    // This must be read before put() overwrites the place.
    const Ref<Creature> there = at(at_);
    if (at_.kind == Spot::Cell && held_->heldItem && Mail::isMailItem(held_->heldItem))
      return refuse(game.strings("It carries a letter. Take that first."));
    // Swapping a creature that can't fight for the last one that can would leave the player
    // without help. seat() turns the shown place into the stored index that mayLeaveParty()
    // expects.
    if (at_.kind == Spot::Party && there && !held_->able() && !mayLeaveParty(seat(at_.slot)))
      return refuse(game.strings("Somebody has to look after you."));
    put(at_, held_);
    held_ = there;
    // After a swap the gap stays open for the next one in the hand.
    if (!held_) gap_ = 0;
  }

  // --- the menu of a creature

  void actions(Talk& talk, const Ref<Creature>& dez) {
    enum class Do { Withdraw, Deposit, Summary, Item, Mark, Release, Cancel };
    std::vector<Do> does;
    std::vector<std::string> labels;
    // Fills both lists together, so the answer's row finds its action although the rows depend on
    // the mode and on eggs.
    auto add = [&](Do what, std::string_view label) {
      does.push_back(what);
      labels.emplace_back(game.strings.lookup(label));
    };
    if (at_.kind == Spot::Party)
      add(Do::Deposit, "STORE");
    else
      add(Do::Withdraw, "WITHDRAW");
    // Here creatures stay where they are: the entry just added is dropped again, and RELEASE is
    // left out below.
    if (mode_ == "items") {
      does.clear();
      labels.clear();
    }
    if (!dez->egg()) add(Do::Item, "ITEM");
    add(Do::Summary, "SUMMARY");
    add(Do::Mark, "MARK");
    if (mode_ != "items") add(Do::Release, "RELEASE");
    add(Do::Cancel, "CANCEL");
    const int answer = talk.menu(game.strings("%s is selected.", game.kivvet->displayDezName(*dez)), std::move(labels));
    if (answer == Choice::CANCEL) return;
    switch (does[size_t(answer)]) {
      case Do::Withdraw:
        if (party().length() >= size_t(Party::SIZE)) return talk.refuse(game.strings("Your party is full."));
        put(at_, nullptr);
        party().append(dez);
        return;
      case Do::Deposit: {
        if (!mayLeaveParty(at_.slot)) return talk.refuse(game.strings("Somebody has to look after you."));
        if (dez->heldItem && Mail::isMailItem(dez->heldItem)) return talk.refuse(game.strings("It carries a letter. Take that first."));
        // A place is asked for before the creature leaves the party, so full boxes change nothing.
        // It also tells which box to show afterwards.
        const auto place = Storage::openSlot(*game.session);
        if (!place) return talk.refuse(game.strings("All boxes are full."));
        put(at_, nullptr);
        (void)Storage::deposit(*game.session, dez, *game.kivvet);
        open(place->box);
        // The party is one shorter now: after storing the last of four, the hand goes from 4 to 3.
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
        return swapHeldItem(talk, dez);
      case Do::Mark:
        return editMarkings(talk, dez);
      case Do::Release:
        return release(talk, dez);
      case Do::Cancel:
        return;
    }
  }

  void release(Talk& talk, const Ref<Creature>& dez) {
    const std::string name = game.kivvet->displayDezName(*dez);
    if (dez->egg()) return talk.refuse(game.strings("You can't set an egg free."));
    if (dez->heldItem && Mail::isMailItem(dez->heldItem)) return talk.refuse(game.strings("It carries a letter. Take that first."));
    if (at_.kind == Spot::Party && !mayLeaveParty(at_.slot)) return talk.refuse(game.strings("Somebody has to look after you."));
    constexpr int NO = 1;  // the cursor begins here: a released creature is lost for good
    if (talk.menu(game.strings("Set %s free for good?", name), {game.strings("YES"), game.strings("NO")}, {}, NO) != 0) return;
    ui.play("SE_FLEE");
    // The talk waits one step for each count, and the icon is left out at odd values, so it
    // flickers before the creature is removed.
    for (fade_ = 16; fade_ > 0; --fade_) talk.pause(1);
    put(at_, nullptr);
    talk.say(game.strings("%s was set free.\fBye-bye, %s!", name, name));
  }

  void boxMenu(Talk& talk) {
    const int answer = talk.menu(game.strings("What about this box?"),
                                 {game.strings("JUMP"), game.strings("WALLPAPER"), game.strings("NAME"), game.strings("CANCEL")});
    if (answer == 0) {
      std::vector<std::string> names;
      for (int i = 1; i <= Storage::BOXES; ++i)
        names.push_back(*format("%s  %d", std::string(storage_.get("boxes")[i]["name"].text()), inhabitants(i)));
      const int box = talk.menu(game.strings("To which box?"), std::move(names), {.rows = 6}, box_ - 1);
      // Menu rows count from 0, boxes from 1. From box 3, row 7 turns by 5 to box 8.
      if (box != Choice::CANCEL && box + 1 != box_) turnBox(box + 1 - box_);
    } else if (answer == 1) {
      std::vector<std::string> walls;
      for (int i = 1; i <= 16; ++i) walls.push_back(game.strings("WALL %d", i));
      // wall() takes the cursor's row as the wallpaper only while this is set; the box list is a
      // menu too, and its row would otherwise be drawn as one. Just a confirmed choice is stored,
      // so backing out shows the old wallpaper again.
      previewsWallpaper_ = true;
      const int wall = talk.menu(game.strings("Which one?"), std::move(walls), {.rows = 6}, boxRow()["wallpaper"].whole());
      previewsWallpaper_ = false;
      if (wall != Choice::CANCEL) boxRow().table()->set("wallpaper", wall);
    } else if (answer == 2) {
      const Value name = talk.open("naming", table({{"template", "BOX"}, {"seed", boxRow()["name"]}}));
      if (name.isText() && !name.text().empty()) boxRow().table()->set("name", name);
    }
  }
  int inhabitants(int box) const {
    const Value mons = storage_.get("boxes")[box]["mons"];
    int count = 0;
    // Slots may be empty in between, so each is looked at.
    for (int slot = 1; slot <= Storage::SLOTS; ++slot) count += !mons[slot].isNone();
    return count;
  }

  // --- the picture

  void paint() override {
    const DezDraw draw{game, ui};
    // turned_ begins at -TURNS, so opening the page shows no slide. Three steps into a forward
    // turn, gone is 168 * 3 / 10 = 50: the old box is drawn at -50, the new one at 118.
    const int turn = std::min(game.logicStep - turned_, TURNS);
    const int side = way_ > 0 ? 1 : -1, gone = side * WIDTH * turn / TURNS;
    if (turn < TURNS) wall(draw, left_, float(-gone));
    wall(draw, box_, float(side * WIDTH - gone));
    const float panel = panel_.to(at_.kind == Spot::Party ? 0.f : -float(PANEL), 0, game.logicStep).first;
    if (panel > -PANEL) partyBoard(draw, panel);
    title(draw);
    paintSidePanel(draw, held_ ? held_ : at(at_));
    paintHand(draw);
  }

  void title(const DezDraw& draw) {
    box({9, 0, 21, 3});
    if (at_.kind == Spot::Name) draw.fill(Tints::LIT, {78, 5, 156, 14}, 2);
    draw.pageArrows(80, 8);
    draw.fitted(boxRow()["name"].text(), 102, 4, 90);
    draw.smallRight(*format("%d/%d", box_, Storage::BOXES), 232, 7);
  }

  void paintSidePanel(const DezDraw& draw, const Ref<Creature>& over) {
    box({0, 0, 9, 20});
    draw.disc(Tints::GLOW, 36, 36, 30, 29);
    if (over) {
      draw.front(*over, 4, 4);
      draw.name(*over, 6, 69, 61);
      if (!over->egg()) draw.level(*over, 6, 80);
      if (over->heldItem) draw.lines(game.itemsData->displayName(over->heldItem.id), 6, 91, 60, 2);
      if (over->markings) draw.marks(over->markings, 12, 115);
    }
    const std::pair<Spot::Kind, std::string_view> buttons[] = {{Spot::PartyButton, "PARTY"}, {Spot::Close, "CLOSE"}};
    float y = 126;
    for (const auto& [kind, label] : buttons) {
      draw.fill(at_.kind == kind ? Tints::LIT : Tints::DIM, {6, y - 1, 60, 13}, 3);
      draw.small(game.strings.lookup(label), 11, y);
      y += 14;
    }
  }

  // The party's board slides in from the left.
  void partyBoard(const DezDraw& draw, float x) {
    ui.graphics->push();
    ui.graphics->translate(x, 0);
    box({9, 3, PANEL / 8, 17});
    for (int slot = 1; slot <= Party::SIZE; ++slot) {
      const auto [px, py] = placeOf({Spot::Party, slot});
      draw.disc(Tints::DIM, px + 16, py + 24, 15, 7);
      const Ref<Creature> dez = at({Spot::Party, slot});
      const bool fades = fade_ % 2 && at_ == Spot{Spot::Party, slot};
      if (dez && !fades) draw.icon(*dez, px, py);
    }
    ui.graphics->pop();
  }

  void wall(const DezDraw& draw, int box, float x) {
    const Value row = storage_.get("boxes")[box];
    const int paper = previewsWallpaper_ && ui.choice.active() ? ui.choice.index() : row["wallpaper"].whole();
    if (!ui.pictures.draw("storage", "walls", LEFT + x, TOP, paper)) draw.fill({.62f, .78f, .66f, 1}, {LEFT + x, TOP, WIDTH, 136});
    Table& mons = *row["mons"].table();
    if (at_.kind == Spot::Cell) {  // the hand reaches over the creature above
      const auto [px, py] = placeOf(at_);
      draw.disc({1, 1, 1, .5f}, px + x + 16, py + 24, 14, 7);
    }
    for (int slot = 1; slot <= Storage::SLOTS; ++slot) {
      const Ref<Creature> dez = Creature::at(mons, slot, game.kivvet);
      if (!dez || (fade_ % 2 && at_ == Spot{Spot::Cell, slot})) continue;
      // In item mode the creatures without an item are paler. The colour is reset after each icon,
      // so the next one is not affected.
      if (mode_ == "items" && !dez->heldItem) ui.graphics->setColor({1, 1, 1, .45f});
      const auto [px, py] = placeOf({Spot::Cell, slot});
      draw.icon(dez->egg() ? Kivvet::SPECIES_EGG : Kivvet::picSpecies(dez->species, dez->personality), px + x, py);
      ui.graphics->setColor({});
    }
  }

  static std::pair<float, float> placeOf(const Spot& spot) {  // where the icon of a creature there is drawn
    const int place = spot.slot - 1, row = place / COLUMNS, partyRow = place / PARTY_COLUMNS;
    switch (spot.kind) {
      case Spot::Name:
        return {170, 14};  // between the name and the number
      case Spot::Cell:
        return {float(LEFT + 8 + place % COLUMNS * CELL_PX), float(TOP + 4 + row * CELL_PX)};
      case Spot::Party:
        return {float(LEFT + 6 + place % PARTY_COLUMNS * 36), float(TOP + 6 + partyRow * 40)};
      default:
        return {36, spot.kind == Spot::Close ? 136.f : 122.f};
    }
  }

  void paintHand(const DezDraw& draw) {
    const auto [toX, toY] = placeOf(at_);
    const auto [x, y] = hand_.to(toX, toY - 12, game.logicStep);
    // An empty hand bobs by 2 pixels, changing every 16 steps. A held creature is drawn before the
    // hand, which therefore lies over it.
    const float hop = held_ ? 0 : float(game.logicStep / 16 % 2) * 2;
    if (held_) draw.icon(*held_, x, y + 6);
    if (ui.pictures.draw("storage", "hand", x + 10, y - hop, held_ ? 1 : 0)) return;
    draw.disc({.35f, .28f, .28f, 1}, x + 18, y + 8 - hop, 7, 7);
    draw.disc({.98f, .85f, .72f, 1}, x + 18, y + 8 - hop, 6, 6);
  }

 private:
  const std::string mode_;
  const std::shared_ptr<Spot> last_;
  Table& storage_;
  Table* mons_ = nullptr;
  int box_ = 1;
  Spot at_;
  Ref<Creature> held_;
  // Where the lift began; swaps in the hand don't change it.
  Spot origin_;
  int originBox_ = 1, fade_ = 0;
  int gap_ = 0;                               // the free place on the party's board; 0 while the hand is empty
  int left_ = 1, turned_ = -TURNS, way_ = 1;  // the box shown before this one, when it changed, and in which direction
  bool previewsWallpaper_ = false;            // previews the wallpaper under the cursor
  Glide hand_, panel_;
};

}  // namespace

void addBoxStorage(Game& game) { add<BoxStorage>(game, "box_storage_ui"); }

}  // namespace gen3
