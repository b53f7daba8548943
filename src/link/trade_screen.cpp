// The trade screen of generations 1 and 2: two creatures side by side, and a menu.
#include "link/trade.hpp"
#include "link/union_room.hpp"

namespace links {
namespace {

// Each `update` advances the trade, tells its notice, and only then reads keys, either for the
// party list (`picks`) or for the three-row menu. `paint` draws the same state. The differences
// between generations are left to `trade.home`.
struct TradeScreen final : render::Screen {
  TradeScreen(core::Game& game, Online& online, int generation, std::function<void()> done)
      : Screen(game, "TradeScreen"), trade(game, online.client, tradeHomeOf(game, generation, online.catalog)), done(std::move(done)) {
    game.linkSession = true;
  }

  void exit() override { game.linkSession = {}; }  // here, since going back to the title skips `close`
  void update(double) override {
    trade.update();
    // Must come before the notice is taken out below, since that empties it.
    if (!trade.notice.empty() && trade.own.isNone()) row = 0;  // after a trade the player chooses again
    if (!trade.notice.empty())
      return say(std::exchange(trade.notice, {}), [this] {
        if (trade.state == Trade::State::Over) close();
      });
    if (trade.state == Trade::State::Over) return close();
    const std::string_view way = direction.step(*game.input);
    // While the list is open it takes all keys, so B closes the list and not the screen.
    if (picks) return pick(way);
    // Three rows: up from 0 gives 2, and down from 2 gives 3 % 3 = 0.
    if (way == "up" || way == "down") row = (row + (way == "up" ? 2 : 1)) % 3;
    if (pressed("b") && trade.state != Trade::State::Deciding) return close();
    if (!pressed("a") || trade.state != Trade::State::Choosing) return;
    theme->press();
    if (row == 0) {
      picks = true;
      member = 1;
    }
    if (row == 1) agree();
    if (row == 2) close();
  }
  void agree() {
    if (trade.own.isNone() || trade.theirs.isNone()) return trade.agree();  // it says who is missing
    // An error forbids the trade and is told; an empty text agrees at once; any other text is
    // shown first, and only a yes agrees.
    const auto changes = trade.home->changes(trade.own, trade.theirs);
    if (!changes) return say(changes.error());
    if (changes->empty()) return trade.agree();
    ask(*changes + "\f" + game.strings("Is that all right?"), [this](bool yes) {
      if (yes) trade.agree();
    });
  }
  void pick(std::string_view way) {
    // At least 1, so that `member` stays at 1 with an empty party. With six, up from 1 goes to 6
    // and down from 6 to 1.
    const int size = std::max(1, trade.home->size());
    if (way == "up") member = member > 1 ? member - 1 : size;
    if (way == "down") member = member < size ? member + 1 : 1;
    if (pressed("b")) {
      picks = false;
      return;
    }
    if (!pressed("a")) return;
    theme->press();
    // After a refusal the list stays open for another choice.
    if (const std::string no = trade.home->whyNotTradable(member); !no.empty()) return say(no);
    trade.offer(member);
    picks = false;
    row = 1;
  }

  std::string describe(const Value& packed) const {
    return packed.isNone() ? game.strings("…") : trade.home->nameOf(packed) + " :L" + std::to_string(packed["level"].whole());
  }
  void paint() override {
    text(game.strings("YOU GIVE"), 1, 1);
    text(describe(trade.own), 2, 3);
    text(game.strings("YOU GET"), 1, 5);
    text(describe(trade.theirs), 2, 7);
    box(0, 9, 20, 9);
    if (picks) {
      const int step = trade.home->size() > 3 ? 1 : 2;  // six fit with single spacing
      for (int i = 1; i <= trade.home->size(); ++i) text(describe(trade.home->pack(i)), 2, float(9 + step * i));
      return cursor(1, float(9 + step * member));
    }
    // The menu is hidden outside `Choosing`, as `update` ignores A then.
    if (trade.state != Trade::State::Choosing) return text(game.strings("Waiting…"), 2, 12);
    text(game.strings("CHOOSE"), 2, 11);
    text(game.strings("TRADE"), 2, 13);
    text(game.strings("LEAVE"), 2, 15);
    cursor(1, float(11 + 2 * row));
    if (trade.theyAgree) text("OK!", 15, 7);
  }

  void close() {
    // Leaving the stack may release the last other reference, and `done` is still needed after
    // that.
    const Ref<TradeScreen> kept(this);
    core::leave(*game.stack, this);
    // Emptied before the call, so `done` runs once even if `close` is reached again.
    if (auto call = std::exchange(done, nullptr)) call();
  }

  Trade trade;
  std::function<void()> done;
  // `row` is 0 to 2, while `member` counts from 1 like the places of `TradeHome`.
  int row = 0, member = 1;
  bool picks = false;
};

}  // namespace

Ref<core::ScreenState> tradeScreen(core::Game& game, Online& online, int generation, std::function<void()> done) {
  return make<TradeScreen>(game, online, generation, std::move(done));
}

}  // namespace links
