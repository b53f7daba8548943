// Games for coins: the slot machine, and the roulette.
#include <cmath>
#include <numbers>

#include "gen3/items/bag.hpp"
#include "gen3/screens/add_screens.hpp"
#include "gen3/screens/dez_draw.hpp"
#include "gen3/screens/talk_page.hpp"

namespace gen3 {
namespace {

// Coins are paid before anything turns, and won before the win is shown: leaving in the middle changes nothing.
struct CoinGame : TalkPage {
  CoinGame(Game& game, std::string_view id, const Value& options) : TalkPage(game, id, options, Kind::Page) { isMinigame = true; }

 protected:
  // False leaves the coins as they were, so a game must start only after true.
  bool pay(int coins) { return Coins::get(*game.session) >= coins && Coins::remove(*game.session, coins); }
  void win(int coins) { Coins::set(*game.session, Coins::get(*game.session) + coins); }
  void end() { finish("onClose"); }
  void paintCoins() {
    const DezDraw draw{game, ui};
    box({19, 0, 11, 3});
    draw.small(game.strings.lookup("COINS"), 160, 8);
    draw.smallRight(std::to_string(Coins::get(*game.session)), 232, 8);
  }
};

struct SlotMachine final : CoinGame {
  // `PITCH` is the height of a symbol in pixels, so a strip is 12 * 32 = 384 pixels long, and
  // `SPEED` is in pixels for each step.
  static constexpr int REELS = 3, SYMBOLS = 12, MOST = 3, PITCH = 32, SPEED = 8;
  enum Symbol { SEVEN, BERRY, LEAF, DROP, COIN };
  // Indexed by `Symbol`, so both must keep the same order.
  static constexpr int PAYS[] = {300, 8, 15, 15, 100};
  static constexpr Symbol STRIPS[REELS][SYMBOLS] = {
      {SEVEN, LEAF, DROP, BERRY, COIN, DROP, LEAF, SEVEN, BERRY, DROP, COIN, LEAF},
      {SEVEN, BERRY, LEAF, DROP, BERRY, COIN, LEAF, DROP, BERRY, SEVEN, LEAF, COIN},
      {SEVEN, DROP, LEAF, COIN, DROP, BERRY, LEAF, DROP, COIN, LEAF, BERRY, DROP},
  };

  SlotMachine(Game& game, const Value& options) : CoinGame(game, "slot_machine", options) {
    // Whole multiples of `PITCH`, so the reels start at rest on a symbol.
    for (int reel = 0; reel < REELS; ++reel) at_[size_t(reel)] = game.cosmetic().draw(0, SYMBOLS - 1) * PITCH;
  }

  // `bet_` tells the two states apart. At 0 the player chooses a stake or leaves; otherwise the
  // reels from `stopped_` on turn, and each press of A stops the next one from the left. There is
  // no way out by B while they turn.
  void idle() override {
    for (int reel = stopped_; reel < REELS && bet_; ++reel) at_[size_t(reel)] = (at_[size_t(reel)] + SPEED) % (SYMBOLS * PITCH);
    if (!bet_) {
      if (pressed("b")) {
        ui.play("SE_SELECT");
        return end();
      }
      const std::string_view way = direction.step(*game.input);
      if (way == "up" || way == "down") {
        // The stake goes round from 1 to 3: up turns 3 into 1, and down turns 1 into 3.
        wish_ = (wish_ + (way == "up" ? 0 : 1)) % MOST + 1;
        ui.play("SE_SELECT");
      }
      if (!pressed("a")) return;
      if (!pay(wish_)) return refuse(game.strings("That takes more coins than you have."));
      ui.play("SE_BALL");
      bet_ = wish_;
      stopped_ = 0;
      won_ = 0;
      return;
    }
    if (!pressed("a")) return;
    // The reel comes to rest on the next symbol.
    int& at = at_[size_t(stopped_)];
    // Rounds up to a multiple of 32, in the direction of turning: 40 becomes 64, and 64 stays.
    // From 360 it reaches 384, which the remainder turns into 0, the start of the strip.
    at = (at + PITCH - 1) / PITCH * PITCH % (SYMBOLS * PITCH);
    ui.play("SE_BALL");
    if (++stopped_ < REELS) return;
    // `lines` depends on `bet_`, so the stake may be cleared only after the count. `won_` stays
    // for the message until the next stake is paid.
    for (int line = 0; line < lines(); ++line) won_ += worth(line);
    win(won_);
    if (won_) ui.play("SE_SHOP");
    bet_ = 0;
  }

  // One coin looks at the middle row, two at all rows, three at the diagonals, too.
  int lines() const { return bet_ == 1 ? 1 : bet_ == 2 ? 3 : 5; }
  // `at_` is the position on the strip of the top edge of the window. At 352 the top row shows
  // symbol 11, and the row below wraps round to symbol 0.
  Symbol symbol(int reel, int row) const { return STRIPS[reel][(at_[size_t(reel)] / PITCH + row + SYMBOLS) % SYMBOLS]; }
  // Three equal symbols pay by the table. Otherwise a berry on the first reel alone pays 2 for
  // each line through it: in the top left corner with three coins, that is the top row and a
  // diagonal, 4 in all.
  int worth(int line) const {
    // Middle, top, bottom, then the diagonals: `lines` takes the first 1, 3 or 5, so this order
    // matters.
    static constexpr int ROWS[5][REELS] = {{1, 1, 1}, {0, 0, 0}, {2, 2, 2}, {0, 1, 2}, {2, 1, 0}};
    const Symbol first = symbol(0, ROWS[line][0]);
    const bool same = symbol(1, ROWS[line][1]) == first && symbol(2, ROWS[line][2]) == first;
    return same ? PAYS[first] : first == BERRY ? 2 : 0;
  }

  void paint() override {
    constexpr float TOP = 27, WIDE = 40, APART = 46;
    const DezDraw draw{game, ui};
    backdrop(3);
    draw.fill({.2f, .16f, .3f, 1}, {38, 0, 164, 128});
    for (int reel = 0; reel < REELS; ++reel) {
      const float x = 54 + APART * float(reel);
      draw.fill({1, 1, .95f, 1}, {x, TOP, WIDE, 3 * PITCH});
      // Four rows for a window of three: while a reel turns, the top symbol is partly out and a
      // fourth comes in from below.
      for (int row = 0; row <= 3; ++row)
        paintSymbol(draw, symbol(reel, row), x + 4, TOP + float(row * PITCH - at_[size_t(reel)] % PITCH), bet_ && reel >= stopped_);
      draw.fill(Tints::SHADE, {x, TOP, WIDE, 8});
      draw.fill(Tints::SHADE, {x, TOP + 3 * PITCH - 8, WIDE, 8});
    }
    // The cabinet hides what turns in and out; its lamps show the rows that count.
    draw.fill({.78f, .26f, .3f, 1}, {38, 0, 164, TOP});
    draw.fill({.78f, .26f, .3f, 1}, {38, TOP + 3 * PITCH, 164, 40});
    for (int lamp = 0; lamp < 9; ++lamp)
      draw.disc((lamp + game.logicStep / 8) % 3 ? host::Color{.95f, .8f, .4f, 1} : host::Color{1, 1, .85f, 1}, 48 + 18 * float(lamp), 20, 3,
                3);
    for (int row = 0; row < 3; ++row) {
      // Before the game starts, the lamps follow the stake that is being chosen.
      const bool counts = (bet_ ? bet_ : wish_) > 1 || row == 1;
      for (float x : {45.f, 195.f})
        draw.disc(counts ? Tints::LIT : host::Color{.35f, .3f, .42f, 1}, x, TOP + 16 + float(row * PITCH), 4, 4);
    }
    paintCoins();
    box({0, 16, 30, 4});
    ui.window.printPx(bet_   ? game.strings("A: stop a reel.")
                      : won_ ? game.strings("%d coins! Once more with %d?", won_, wish_)
                             : game.strings("A: play with %d. B: leave.", wish_),
                      12, 136, {});
  }

  void paintSymbol(const DezDraw& draw, Symbol symbol, float x, float y, bool turns) const {
    constexpr int SOMEBODY = 1, SOMEBODY_ELSE = 4, SOME_BERRY = 133;
    switch (symbol) {
      case SEVEN:
        draw.disc({.88f, .24f, .26f, 1}, x + 16, y + 16, 13, 13);
        return ui.window.printPx("7", x + 13, y + 8, {.colors = &render::KestmarFont::WHITE});
      case BERRY:
        return draw.item(SOME_BERRY, x + 4, y + 4);
      case COIN:
        return draw.item(DezDraw::BALL, x + 4, y + 4);
      default:
        // An icon keeps its first frame while its reel turns and changes frames every 16 logic
        // steps at rest.
        draw.icon(symbol == LEAF ? SOMEBODY : SOMEBODY_ELSE, x, y, turns ? 0 : game.logicStep / 16 % 2);
    }
  }

 private:
  std::array<int, REELS> at_{};
  int bet_ = 0, wish_ = 1, stopped_ = REELS, won_ = 0;
};

// Twelve fields, in four colours and three shapes. A field pays twelvefold, a colour fourfold, a shape threefold.
struct Roulette final : CoinGame {
  // A field number holds both properties: the remainder by 4 is the colour, the quotient the
  // shape. Field 6 has colour 2 and shape 1.
  static constexpr int COLORS = 4, SHAPES = 3, FIELDS = COLORS * SHAPES, STAKE = 3, TURNS = 260;

  Roulette(Game& game, const Value& options) : CoinGame(game, "roulette", options) {}

  // The cursor walks over a table of 5 by 4 cells. Column 0 means any colour and row 0 any shape,
  // so the real ones count from 1. While the wheel turns, input is not read.
  void idle() override {
    if (turning_) return turn();
    const std::string_view way = direction.step(*game.input);
    // Adding 4 modulo 5 is a step back without a negative remainder: from 0, left leads to 4.
    if (way == "left" || way == "right") x_ = (x_ + (way == "left" ? COLORS : 1)) % (COLORS + 1);
    if (way == "up" || way == "down") y_ = (y_ + (way == "up" ? SHAPES : 1)) % (SHAPES + 1);
    if (!way.empty()) ui.play("SE_SELECT");
    if (pressed("b")) {
      ui.play("SE_SELECT");
      return end();
    }
    if (!pressed("a")) return;
    if (!x_ && !y_) return refuse(game.strings("Choose a field, a colour or a shape."));
    if (!pay(STAKE)) return refuse(game.strings("That takes more coins than you have."));
    ui.play("SE_BALL");
    // The result is settled here; the 260 steps that follow only show the wheel and delay the
    // payment.
    field_ = game.cosmetic().draw(0, FIELDS - 1);
    turning_ = TURNS;
    won_ = -1;
  }

  void turn() {
    // The gap between clicks grows from 4 steps to nearly 30 as `turning_` falls.
    if (turning_ % std::max(4, 30 - turning_ / 9) == 0) ui.play("SE_BALL");
    if (--turning_) return;
    // An open choice matches every field. With `x_` 3 and `y_` 2, only field 6 wins and pays 3 *
    // 12 = 36; the colour alone pays 12, the shape alone 9.
    const bool color = !x_ || field_ % COLORS == x_ - 1, shape = !y_ || field_ / COLORS == y_ - 1;
    won_ = color && shape ? STAKE * (x_ && y_ ? FIELDS : x_ ? COLORS : SHAPES) : 0;
    win(won_);
    ui.play(won_ ? "SE_SHOP" : "SE_WALL_HIT");
  }

  void paint() override {
    static constexpr host::Color DYES[] = {{.92f, .45f, .35f, 1}, {.95f, .8f, .35f, 1}, {.45f, .75f, .45f, 1}, {.4f, .6f, .92f, 1}};
    host::Graphics& g = *ui.graphics;
    backdrop(2);
    auto shape = [&](int kind, float x, float y, float size) {
      g.setColor({1, 1, 1, 1});
      if (kind == 0) g.ellipse(true, x, y, size, size);
      if (kind == 1) g.rectangle(true, {x - size, y - size, size * 2, size * 2});
      if (kind == 2) {
        g.rectangle(true, {x - size, y - size / 3, size * 2, size * .7f});
        g.rectangle(true, {x - size / 3, y - size, size * .7f, size * 2});
      }
    };
    const DezDraw draw{game, ui};
    draw.disc({.42f, .26f, .2f, 1}, 60, 72, 56, 56);
    draw.disc({.2f, .42f, .36f, 1}, 60, 72, 52, 52);
    draw.disc({.85f, .68f, .35f, 1}, 60, 72, 24, 24);
    draw.disc({.42f, .26f, .2f, 1}, 60, 72, 20, 20);
    draw.fill({.2f, .42f, .36f, 1}, {119, 31, 118, 94}, 4);
    // The square makes the wheel slow down evenly: the first step turns it by about .58 radians,
    // the last by 1/900. It always ends at 0, so the fields come to rest in the same places
    // whatever was drawn, and the ring below has to mark the winner.
    const float spin = float(turning_ * turning_) / 900;
    for (int field = 0; field < FIELDS; ++field) {
      const float angle = (float(field) / FIELDS) * 2 * std::numbers::pi_v<float> + spin, x = 60 + 40 * std::cos(angle),
                  y = 72 + 40 * std::sin(angle);
      g.setColor(DYES[field % COLORS]);
      g.ellipse(true, x, y, 10, 10);
      shape(field / COLORS, x, y, 4);
      // `won_` is -1 until the wheel stands, which keeps the ring from giving the result away.
      if (won_ >= 0 && field == field_) {
        g.setColor({1, 1, 1, 1});
        g.ellipse(false, x, y, 12, 12);
      }
    }
    for (int y = 0; y <= SHAPES; ++y)
      for (int x = 0; x <= COLORS; ++x) {
        const float px = 124 + 22 * float(x), py = 36 + 22 * float(y);
        // The corner would be any colour and any shape, which `idle` refuses as a bet.
        if (!x && !y) continue;
        g.setColor(x ? DYES[x - 1] : host::Color{.5f, .5f, .58f, 1});
        g.rectangle(true, {px, py, 20, 20});
        if (y) shape(y - 1, px + 10, py + 10, 5);
        if (x == x_ && y == y_) {
          g.setColor({.15f, .15f, .2f, 1});
          g.rectangle(false, {px - 1, py - 1, 22, 22});
        }
      }
    g.setColor({});
    paintCoins();
    box({0, 16, 30, 4});
    ui.window.printPx(turning_    ? game.strings("Round and round...")
                      : won_ > 0  ? game.strings("%d coins for you!", won_)
                      : won_ == 0 ? game.strings("Not this time. Again?")
                                  : game.strings("Choose a field. It costs %d.", STAKE),
                      12, 136, {});
  }

 private:
  int x_ = 1, y_ = 1, field_ = 0, turning_ = 0, won_ = -1;
};

}  // namespace

void addGameCorner(Game& game) {
  add<SlotMachine>(game, "slot_machine");
  add<Roulette>(game, "roulette");
}

}  // namespace gen3
