// The summary of a creature, in tabs; also the choice of a move to forget.
#include "base/format.hpp"
#include "gen3/audio/audio.hpp"
#include "gen3/creatures/growth.hpp"
#include "gen3/creatures/ribbons.hpp"
#include "gen3/items/items_data.hpp"
#include "gen3/screens/add_screens.hpp"
#include "gen3/screens/dez_draw.hpp"

namespace gen3 {
namespace {

// The place in this table is the number of the nature, so the order must stay: 0 is HARDY, 3
// ADAMANT, 24 QUIRKY. nature() falls back on it where the game's own texts have no name.
constexpr std::string_view NATURES[] = {"HARDY",   "LONELY", "BRAVE", "ADAMANT", "NAUGHTY", "BOLD",    "DOCILE", "RELAXED", "IMPISH",
                                        "LAX",     "TIMID",  "HASTY", "SERIOUS", "JOLLY",   "NAIVE",   "MODEST", "MILD",    "QUIET",
                                        "BASHFUL", "RASH",   "CALM",  "GENTLE",  "SASSY",   "CAREFUL", "QUIRKY"};

// step() changes the tab, the creature and the move cursor, and paint() draws from the same
// fields. dez_ is the creature at place_ in party_; showCreature() must run after place_ changes,
// or the picture and the text about the meeting belong to another one. While inMoves_ is set, the
// buttons go to moves() and the tabs stand still.
struct SummaryMenu final : Screen {
  enum Tab { ABOUT, STRENGTH, MOVES, RIBBONS };

  SummaryMenu(Game& game, const Value& options)
      : Screen(game, "summary_menu", options, Kind::Page),
        party_(options["party"].isTable() ? Ref<Table>(options["party"].table()) : game.session->party),
        place_(std::max(1, options["slot"].whole(1))),
        forgets_(options["mode"] == "forget") {
    if (!party_) party_ = list();
    // Both modes start inside the move list. In swap mode B leads out to the tabs; in forget mode
    // it ends the page.
    if (forgets_ || options["mode"] == "swap") {
      tab_ = MOVES;
      inMoves_ = true;
    }
    if (options["mode"] == "ribbons") tab_ = RIBBONS;
    // Comes after the tab has been chosen, since an egg puts tab_ back to ABOUT.
    showCreature(!forgets_);
  }

  void step() override {
    const std::string_view way = direction.step(*game.input);
    if (!dez_) return finish("onClose");
    if (inMoves_) return moves(way);
    if (way == "left" || way == "right") {
      const int tabs = dez_->egg() ? 1 : game.profile().dunmere() ? 4 : 3;
      // Adding tabs - 1 instead of subtracting 1 keeps the sum from going below 0: left from tab 0
      // of 4 gives 3 % 4 = 3. An egg has one tab, so the result is 0 and no sound is played.
      const int to = (tab_ + (way == "left" ? tabs - 1 : 1)) % tabs;
      if (to != tab_) ui.play("SE_SELECT");
      tab_ = to;
    }
    if (way == "up" || way == "down") turn(way == "up" ? -1 : 1);
    if (pressed("a") && tab_ == MOVES && !dez_->egg()) {
      ui.play("SE_SELECT");
      inMoves_ = true;
      row_ = 0;
      held_ = -1;
    } else if (pressed("b") || (pressed("a") && tab_ != MOVES)) {
      ui.play("SE_SELECT");
      finish("onClose", place_);
    }
  }

  // The four moves, and a fifth that is to be learned.
  void moves(std::string_view way) {
    // At least 1, since the cursor is taken modulo rows and a creature without moves would divide
    // by zero.
    const int rows = forgets_ ? 5 : std::max(1, Kivvet::moveSlotCount(*dez_));
    if (way == "up" || way == "down") {
      row_ = (row_ + (way == "up" ? rows - 1 : 1)) % rows;
      ui.play("SE_SELECT");
    }
    if (pressed("b")) {
      ui.play("SE_SELECT");
      if (forgets_) return finish("onSelect");
      if (held_ >= 0)
        held_ = -1;
      else
        inMoves_ = false;
      return;
    }
    if (!pressed("a")) return;
    ui.play("SE_SELECT");
    // Rows count from 0 and move slots from 1: row 2 answers 3. The fifth row, the new move
    // itself, answers with an empty value.
    if (forgets_) return finish("onSelect", row_ < Creature::MOVES ? Value(row_ + 1) : Value());
    if (held_ < 0) {
      held_ = row_;
    } else {
      // A second A on the same row just puts the move down. Held row 0 and the cursor on row 2
      // swap slots 1 and 3.
      if (held_ != row_) Kivvet::swapMoves(*dez_, held_ + 1, row_ + 1);
      held_ = -1;
    }
  }

  void turn(int by) {
    const int count = int(party_->length());
    const int to = place_ + by;
    if (to < 1 || to > count) return;
    place_ = to;
    ui.play("SE_SELECT");
    showCreature(true);
  }

  void showCreature(bool speaks) {
    dez_ = Creature::at(*party_, place_, game.kivvet);
    if (!dez_) return;
    shownAt_ = game.logicStep;
    // An egg has one tab, so a tab kept from the creature before it must not stay selected.
    if (dez_->egg()) tab_ = ABOUT;
    // Without a level of meeting the present level stands in. A stored 0 marks a creature that
    // hatched, and picks the texts about the egg.
    const int level = dez_->metLevel.value_or(dez_->level);
    const std::string place = dez_->metLocationName ? *dez_->metLocationName
                              : dez_->metLocation   ? sectionName(game, *dez_->metLocation)
                                                    : "";
    if (level)
      met_ = place.empty() ? game.strings("Met at level %d.", level) : game.strings("Met at level %d, %s.", level, place);
    else
      met_ = place.empty() ? game.strings("Came out of its egg.") : game.strings("Came out of its egg, %s.", place);
    if (speaks && !dez_->egg() && game.audio) game.audio->playCry(dez_->species);
  }

  // --- the picture

  void paint() override {
    if (!dez_) return;
    const DezDraw draw{game, ui};
    backdrop(1);
    draw.fill(draw.titleColor(), {0, 0, 240, 16});
    tabs(draw);
    left(draw);
    box({11, 2, 19, 18});
    switch (tab_) {
      case ABOUT:
        return about(draw);
      case STRENGTH:
        return strength(draw);
      case MOVES:
        return moveList(draw);
      default:
        return ribbons(draw);
    }
  }

  void tabs(const DezDraw& draw) {
    static constexpr std::string_view NAMES[] = {core::Strings::source("ABOUT"), core::Strings::source("STRENGTH"),
                                                 core::Strings::source("MOVES"), core::Strings::source("RIBBONS")};
    // Must be the same count as in step(), or the cursor could stand on a tab that is not drawn.
    const int count = dez_->egg() ? 1 : game.profile().dunmere() ? 4 : 3;
    float x = 3;
    for (int i = 0; i < count; ++i) {
      const std::string_view name = game.strings.lookup(NAMES[i]);
      // The width follows the translated name: 20 pixels of text make a tab of 29, and the next
      // begins 31 further right. The chosen tab starts 2 pixels higher and is 4 taller.
      const float w = float(ui.font.measure(name, true)) + 9, up = i == tab_ ? 0.f : 2.f;
      draw.fill(i == tab_ ? host::Color{1, .98f, .9f, 1} : Tints::EDGE, {x, 1 + up, w, i == tab_ ? 17.f : 13.f}, 3);
      draw.small(name, x + 5, 3 + up);
      x += w + 2;
    }
  }

  void left(const DezDraw& draw) {
    constexpr int COMES = 10;
    // The picture slides in from the left within 10 steps, 9 pixels a step: 90 away at first, 45
    // after 5 steps, 0 from the tenth on. The clamp keeps it there.
    const float away = float(std::clamp(COMES - (game.logicStep - shownAt_), 0, COMES) * 9);
    draw.pedestal(12, 24);
    draw.front(*dez_, 12 - away, 24);
    box({0, 12, 11, 8});
    draw.name(*dez_, 7, 101, 74);
    if (dez_->egg()) return;
    draw.smallFitted("/" + game.kivvet->name(dez_->species).value_or(""), 7, 112, 74);
    draw.level(*dez_, 7, 124);
    draw.status(*dez_, 7, 140);
    if (Kivvet::isShiny(*dez_)) draw.star(70, 76);
    if (dez_->markings) draw.marks(dez_->markings, 6, 86);
    draw.item(dez_->kivball.value_or(DezDraw::BALL), 58, 128);
  }

  static void row(const DezDraw& draw, std::string_view label, std::string_view value, float y) { draw.row(label, value, 96, 232, y); }

  std::string nature() const {
    const int id = Kivvet::natureOf(*dez_);
    const std::string own = game.texts.at("natureNames", id);
    return own.empty() ? std::string(game.strings.lookup(NATURES[size_t(std::clamp(id, 0, 24))])) : own;
  }

  void about(const DezDraw& draw) {
    if (dez_->egg()) {
      // An egg without its own counter has the cycles left in friendship. Up to 5 gives the first
      // text, 6 to 10 the second, 11 to 40 the third.
      const int cycles = dez_->eggCycles.value_or(dez_->friendship);
      draw.lines(cycles <= 5    ? game.strings("It rocks and knocks. Any moment now!")
                 : cycles <= 10 ? game.strings("Now and then something stirs inside.")
                 : cycles <= 40 ? game.strings("What might be in there? It will take a while.")
                                : game.strings("It lies quite still. This will take long."),
                 96, 26, 136, 4);
      return;
    }
    row(draw, "NUMBER", *format("%03d", dez_->species), 24);
    const auto types = game.kivvet->types(dez_->species);
    row(draw, "TYPE", "", 37);
    draw.types(dez_->species, types[0] == types[1] ? 200 : 166, 37);
    row(draw, "TRAINER", dez_->otName.value_or(game.session->name), 50);
    // Only the lower 16 bits are shown: 0x12345 becomes 0x2345 and reads 09029.
    row(draw, "ID", *format("%05d", int(dez_->otId.value_or(0) & 0xFFFF)), 62);
    row(draw, "ITEM", dez_->heldItem ? game.itemsData->displayName(dez_->heldItem.id) : std::string("-"), 74);
    row(draw, "NATURE", nature(), 86);
    draw.lines(met_, 96, 104, 136, 3);
  }

  void strength(const DezDraw& draw) {
    row(draw, "HP", *format("%d/%d", dez_->hpLeft(), dez_->maxHp), 24);
    draw.hpBar(122, 28, 62, dez_->hpLeft(), dez_->maxHp);
    const std::pair<std::string_view, int> rows[] = {{"ATTACK", dez_->attack},
                                                     {"DEFENCE", dez_->defense},
                                                     {"SP. ATTACK", dez_->spAtk},
                                                     {"SP. DEFENCE", dez_->spDef},
                                                     {"SPEED", dez_->speed}};
    float y = 36;
    for (const auto& [label, value] : rows) {
      row(draw, label, std::to_string(value), y);
      y += 11;
    }
    const int rate = dez_->growthRate.value_or(game.kivvet->growthRate(dez_->species));
    row(draw, "EXP.", std::to_string(dez_->exp), 96);
    // At the highest level there is no next one to count to. Otherwise 1000 needed and 940 gained
    // leave 60; max hides a negative rest.
    if (dez_->level < Creature::MAX_LEVEL)
      row(draw, "TO NEXT LEVEL", std::to_string(std::max(0, Growth::expForLevel(rate, dez_->level + 1) - dez_->exp)), 107);
    draw.bar(160, 120, 70, Growth::expProgress(*dez_, rate), {.35f, .6f, .95f, 1});
    const int ability = game.kivvet->abilityOf(*dez_);
    draw.small(game.kivvet->abilityName(ability).value_or(""), 96, 127);
    draw.lines(game.texts.at("abilityTexts", ability), 96, 138, 136, 1);
  }

  void moveList(const DezDraw& draw) {
    const int wanted = options["move"].whole();
    for (int i = 0; i < (forgets_ ? 5 : 4); ++i) {
      const float y = 23 + 18 * float(i);
      if (inMoves_ && (i == row_ || i == held_)) draw.fill(i == held_ ? Tints::HELD : Tints::LIT, {93, y - 2, 142, 16}, 2);
      moveRow(draw, i, i < Creature::MOVES ? dez_->move(i + 1) : wanted, y);
    }
    if (!inMoves_) return draw.lines(game.strings.lookup("A: what they do, and in which order."), 96, 130, 136, 2);
    const int chosen = row_ < Creature::MOVES ? dez_->move(row_ + 1) : wanted;
    draw.fill(Tints::EDGE, {94, 112, 140, 1});
    if (!chosen) return;
    const Value move = game.kivvet->battleMove(chosen);
    // Numbers of 0 and 1 become a dash; 2 is the first that is shown.
    auto known = [](const Value& number) { return number.whole() > 1 ? std::to_string(number.whole()) : std::string("-"); };
    draw.row("POWER", known(move["power"]), 96, 150, 115);
    draw.row("AIM", known(move["accuracy"]), 172, 232, 115);
    draw.lines(game.texts.at("moveTexts", chosen), 96, 126, 136, 3);
  }

  void moveRow(const DezDraw& draw, int slot, int move, float y) {
    constexpr float NAME = 130, RIGHT = 232;
    if (!move) return draw.small("-", NAME, y);
    draw.type(game.kivvet->battleMove(move)["type"].whole(), 95, y);
    // The move still to be learned has no bonus and no spent points, so both its numbers are the
    // plain maximum.
    const int maximum = slot < Creature::MOVES ? game.kivvet->maxPpOf(move, dez_->ppBonus(slot + 1)) : game.kivvet->movePp(move);
    // A creature without stored points, or without an entry for this slot, counts as full.
    const int pp = slot < Creature::MOVES && dez_->pp ? dez_->pp->get(slot + 1).whole(maximum) : maximum;
    const std::string left = *format("%d/%d", pp, maximum);
    draw.smallRight(left, RIGHT, y);
    // The name gets what the points leave: with 30 pixels of points, 102 - 30 - 4 = 68.
    draw.smallFitted(game.kivvet->moveName(move).value_or(""), NAME, y, int(RIGHT - NAME) - ui.font.measure(left, true) - 4);
  }

  void ribbons(const DezDraw& draw) {
    float y = 24;
    for (std::string_view key : Ribbons::COUNTED)
      if (const int count = Ribbons::get(*dez_, key)) {
        std::string name(key);
        // toupper needs a value that fits unsigned char; a negative char would be undefined.
        for (char& c : name) c = char(std::toupper(uint8_t(c)));
        row(draw, name, std::to_string(count), y);
        y += 12;
      }
    if (Ribbons::get(*dez_, "champion")) {
      draw.small(game.strings.lookup("CHAMPION"), 96, y);
      y += 12;
    }
    if (y == 24) draw.lines(game.strings("None yet. It does not mind."), 96, y, 136);
  }

 private:
  Ref<Table> party_;
  int place_;
  const bool forgets_;
  Ref<Creature> dez_;
  std::string met_;
  // row_ and held_ count from 0, and -1 means that nothing is held. shownAt_ is the logic step
  // from which left() counts the slide.
  int tab_ = ABOUT, row_ = 0, held_ = -1, shownAt_ = 0;
  bool inMoves_ = false;
};

}  // namespace

void addSummaryMenu(Game& game) { add<SummaryMenu>(game, "summary_menu"); }

}  // namespace gen3
