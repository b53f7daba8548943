/*
 * Runs the generation 3 trade screen. Each `idle` first waits for the link, then advances the
 * `Trade`, refreshes the two shown creatures and handles messages and keys in an order that
 * depends on the trade's state. `paint` only draws from what `idle` left behind. Messages, the
 * party menu and the summary run as talks started with `begin`, and each way out ends in `leave`.
 */
#include "link/trade_page.hpp"

#include "gen3/screens/dez_draw.hpp"
#include "link/link_battle.hpp"
#include "link/packers_gen3.hpp"

namespace links {

// Messages are shared with the older games, whose line breaks do not fit here.
static std::string withoutLineBreaks(std::string text) {
  // "That's your only\nKIVVET that can\vfight!" becomes one line with spaces. A form feed is left
  // in.
  for (char& c : text)
    if (c == '\n' || c == '\v') c = ' ';
  return text;
}

// The order is that of `LABELS` in `paint`, and `ROWS` is their number; a new row must be added in
// both.
enum Row { CHOOSE, LOOK, TRADE, LEAVE, ROWS };

TradePage::TradePage(gen3::Game& game, Client& client, std::function<void()> done)
    : TalkPage(game, "trade_table", table({{"onClose", function([done = std::move(done)](Args) { done(); })}}), Kind::Page),
      link_(client.link),
      trade_(game, client, tradeHomeOfGen3(game)) {}

void TradePage::leave() {
  // Several paths may ask to leave, but "onClose" is finished only once.
  if (!std::exchange(left_, true)) finish("onClose");
}

std::string TradePage::mayTrade() const {
  const Linkup met = tradeLinkupStatus(game, *link_);
  if (met == Linkup::PlayerNotReady) return game.strings("Friends from so far away trade once you have seen all of your own country.");
  if (met == Linkup::PartnerNotReady) return game.strings("The other player has not seen all of that country yet.");
  return "";
}

void TradePage::look(Shown& at, const Value& packed) {
  // Called in each `idle`, so a creature is unpacked only when the value has changed. One that
  // can't be unpacked is remembered too, with a null `dez`, and looks as if nothing were chosen.
  if (at.packed == packed) return;
  const auto dez = packed.isNone() ? fail("") : unpackGen3(packed, *game.kivvet, *game.itemsData, {});
  at = {packed, dez ? *dez : nullptr};
}

void TradePage::idle() {
  if (left_) return;
  // Runs until the link has been ready once. While it is open but not ready, only B works.
  if (!met_ && link_->isOpen()) {
    if (!link_->isReady()) {
      if (pressed("b")) leave();
      return;
    }
    // Set before the check, so `mayTrade` is asked a single time.
    met_ = true;
    if (const std::string why = mayTrade(); !why.empty())
      return begin([this, why](gen3::Talk& talk) {
        talk.say(why);
        leave();
      });
  }
  trade_.update();
  look(own_, trade_.own);
  look(theirs_, trade_.theirs);
  // While the trade settles, no message is told and no key is read; a notice waits until that is
  // over.
  if (trade_.state == Trade::State::Settling) return;
  // The notice is taken out so that it is told once. It comes before the test for `Over`, so the
  // last message is still told before the page closes.
  if (!trade_.notice.empty())
    return begin([told = withoutLineBreaks(std::exchange(trade_.notice, {}))](gen3::Talk& talk) { talk.say(told); });
  if (trade_.state == Trade::State::Over) return leave();
  const bool waits = trade_.state == Trade::State::Agreed;
  // B still leaves after the player has agreed, but not while the trade is being decided.
  if (pressed("b") && trade_.state != Trade::State::Deciding) {
    ui.play("SE_SELECT");
    return leave();
  }
  if (waits || trade_.state == Trade::State::Deciding) return;
  if (const std::string_view way = direction.step(*game.input); way == "up" || way == "down") {
    // Wraps around four rows: up from 0 gives 3 % 4 = 3, down from 3 gives 4 % 4 = 0.
    row_ = (row_ + (way == "up" ? ROWS - 1 : 1)) % ROWS;
    ui.play("SE_SELECT");
  }
  if (!pressed("a")) return;
  ui.play("SE_SELECT");
  if (row_ == CHOOSE) return begin([this](gen3::Talk& talk) { choose(talk); });
  if (row_ == LEAVE) return leave();
  if (row_ == TRADE) return trade_.agree();
  // Only `LOOK` is left here, and it needs a creature to show.
  if (!theirs_.dez) return refuse(game.strings("The other player must still choose."));
  begin([this](gen3::Talk& talk) { talk.open("summary_menu", table({{"party", list({theirs_.dez})}, {"slot", 1}}), "onClose"); });
}

void TradePage::choose(gen3::Talk& talk) {
  // The party menu calls this for the chosen place; no result means that it may be traded.
  const Value why = function([this](Args a) {
    const std::string no = trade_.home->whyNotTradable(argument(a, 0).whole(1));
    return no.empty() ? Results() : Results(Value(withoutLineBreaks(no)));
  });
  const Value place = talk.open(
      "party_menu", table({{"mode", "trade"}, {"prompt", game.strings("Whom do you give away?")}, {"validate", why}}), "onSelect");
  // Closing the menu without a choice gives no number, and the earlier offer then stays.
  if (!place.isNumber() || place.whole() < 1 || place.whole() > trade_.home->size()) return;
  trade_.offer(place.whole());
  row_ = TRADE;
}

void TradePage::paint() {
  const gen3::DezDraw draw{game, ui};
  backdrop(0);
  header(game.strings.lookup("TRADE"));
  const std::pair<const Shown&, std::string_view> sides[] = {{own_, core::Strings::source("YOU GIVE")},
                                                             {theirs_, core::Strings::source("YOU GET")}};
  // The two columns start at 4 and 84.
  float x = 4;
  for (const auto& [shown, title] : sides) {
    draw.small(game.strings.lookup(title), x + 6, 27);
    draw.pedestal(x + 8, 38);
    if (shown.dez) {
      draw.front(*shown.dez, x + 8, 38);
      draw.name(*shown.dez, x + 4, 108, 72);
      draw.level(*shown.dez, x + 4, 119);
    }
    x += 80;
  }
  if (trade_.theyAgree) draw.tag(game.strings("OK!"), 140, 27, gen3::Tints::LIT);
  box({20, 3, 10, 11});
  static constexpr std::string_view LABELS[] = {"CHOOSE", "SUMMARY", "TRADE", "LEAVE"};
  for (int row = 0; row < ROWS; ++row) draw.small(game.strings.lookup(LABELS[row]), 180, 36 + 16 * float(row));
  // Before the link is ready the trade may already be in `Choosing`, but `idle` takes no menu keys
  // then, so no cursor is shown.
  const bool chooses = trade_.state == Trade::State::Choosing && met_;
  if (chooses) ui.window.cursorPx(169, 33 + 16 * float(row_));
  box({0, 16, 30, 4});
  ui.window.print(chooses ? game.strings("What would you like to do?") : game.strings("Please wait…"), 1, 17);
}

}  // namespace links
