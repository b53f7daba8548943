// The creature book: whom one has met, and what is known of those one caught.
#include "base/format.hpp"
#include "gen3/audio/audio.hpp"
#include "gen3/creatures/dex.hpp"
#include "gen3/screens/dez_draw.hpp"
#include "gen3/screens/make.hpp"
#include "gen3/screens/talk_page.hpp"

namespace gen3 {
namespace {

struct Species {
  int species, number;
};

// An entry as the book has it; `seen` alone shows no text.
void paintEntry(const DezDraw& draw, int species, int number, bool caught, bool national) {
  Game& game = draw.game;
  const Value entry = game.kivvet->dexEntry(species);
  draw.front(species, 16, 20);
  draw.small(*format(national ? "No. %03d" : "No. %03d", number), 100, 18);
  draw.ui.window.printPx(game.kivvet->name(species).value_or("?"), 100, 28, {});
  const auto types = game.kivvet->types(species);
  if (!caught) return;
  draw.small(entry["category"].text(), 100, 46);
  draw.type(types[0], 100, 60);
  if (types[1] != types[0]) draw.type(types[1], 136, 60);
  if (entry["height"].isNumber()) draw.small(game.strings("HEIGHT %s m", *format("%.1f", entry["height"].number() / 10)), 100, 76);
  if (entry["weight"].isNumber()) draw.small(game.strings("WEIGHT %s kg", *format("%.1f", entry["weight"].number() / 10)), 100, 88);
  draw.lines(entry["text"].text(), 14, 114, 212, 4);
}

struct Kivdex final : TalkPage {
  Kivdex(Game& game, const Value& options) : TalkPage(game, "kivdex", options, Kind::Page) {
    if (!game.session->dex) game.session->dex = Dex::record();
    Ref<Table>& kept = game.session->kivdex;
    if (!kept) kept = table();
    national_ = game.dex->nationalEnabled(game.session) && kept->get("mode") == "national";
    order_ = kept->get("order").text("number");
    fill();
  }

  void fill() {
    rows_.clear();
    const Table& record = *game.session->dex;
    const Ref<Table> numbers = game.cache.loadDataTable(game.cache.paths.CACHE_ROOT + "/kivvet/national.tdat");
    for (const auto& [id, name] : *game.kivvet->tables.names) {
      const int species = id.whole();
      if (!id.isNumber() || species <= 0 || species == Kivvet::SPECIES_EGG) continue;
      const int world = numbers ? numbers->get("toNational")[species].whole(species) : species;
      const auto own = national_ ? std::optional(world) : game.dex->regionalNumber(species, game.version());
      if (own && *own > 0) rows_.push_back({species, *own});
    }
    if (order_ == "name")
      std::ranges::sort(rows_, {},
                        [&](const Species& s) { return std::pair(!game.dex->isSeen(&record, s.species), game.kivvet->name(s.species)); });
    else if (order_ == "type")
      std::ranges::sort(rows_, {}, [&](const Species& s) {
        return std::tuple(!game.dex->isSeen(&record, s.species), game.kivvet->types(s.species)[0], s.number);
      });
    else
      std::ranges::sort(rows_, {}, &Species::number);
    if (order_ == "number")  // it ends with the last one that was ever met
      while (rows_.size() > 1 && !game.dex->isSeen(&record, rows_.back().species)) rows_.pop_back();
    seen_ = Dex::countSeen(&record, national_ ? "national" : "region1");
    caught_ = Dex::countCaught(&record, national_ ? "national" : "region1");
    row_ = std::clamp(row_, 0, std::max(0, int(rows_.size()) - 1));
  }

  bool seen(const Species& s) const { return game.dex->isSeen(game.session->dex.get(), s.species); }
  bool caught(const Species& s) const { return game.dex->isCaught(game.session->dex.get(), s.species); }

  void idle() override {
    const std::string_view way = direction.step(*game.input);
    const int count = int(rows_.size());
    if (entry_) {
      if (way == "up" || way == "down") {
        for (int to = row_ + (way == "up" ? -1 : 1); to >= 0 && to < count; to += way == "up" ? -1 : 1)
          if (seen(rows_[size_t(to)])) {
            row_ = to;
            cry();
            break;
          }
      }
      if (pressed("a")) cry();
      if (pressed("b")) ui.play("SE_SELECT"), entry_ = false;
      return;
    }
    const int step = way == "up" ? -1 : way == "down" ? 1 : way == "left" ? -8 : way == "right" ? 8 : 0;
    if (step && count) {
      row_ = std::abs(step) == 1 ? (row_ + step + count) % count : std::clamp(row_ + step, 0, count - 1);
      ui.play("SE_SELECT");
    }
    if (pressed("b")) return ui.play("SE_SELECT"), finish("onClose");
    if (pressed("select")) {
      static constexpr std::string_view ORDERS[] = {"number", "name", "type"};
      const auto now = std::ranges::find(ORDERS, order_) - std::begin(ORDERS);
      order_ = ORDERS[(now + 1) % std::ssize(ORDERS)];
      game.session->kivdex->set("order", order_);
      fill();
    }
    if (pressed("start") && game.dex->nationalEnabled(game.session)) {
      national_ = !national_;
      game.session->kivdex->set("mode", national_ ? "national" : "regional");
      fill();
    }
    if (!pressed("a") || !count || !seen(rows_[size_t(row_)])) return;
    ui.play("SE_SELECT");
    begin([this](Talk& talk) {
      const Species chosen = rows_[size_t(row_)];
      std::vector<std::string> rows{game.strings("ENTRY"), game.strings("CRY")};
      const bool map = offered(game, "region_map");
      if (map) rows.push_back(game.strings("AREA"));
      rows.push_back(game.strings("CANCEL"));
      const int answer = talk.choose(game.kivvet->name(chosen.species).value_or("?"), std::move(rows));
      if (answer == 0) entry_ = true, cry();
      if (answer == 1) cry();
      if (answer == 2 && map) talk.open("region_map", table({{"mode", "view"}, {"species", chosen.species}}), "onClose");
    });
  }

  void cry() {
    if (game.audio) game.audio->playCry(rows_[size_t(row_)].species);
  }

  void paint() override {
    const DezDraw draw{game, ui};
    backdrop(3);
    if (entry_) {
      box({0, 0, 30, 20});
      const Species& one = rows_[size_t(row_)];
      return paintEntry(draw, one.species, one.number, caught(one), national_);
    }
    box({0, 0, 30, 3});
    draw.small(game.strings("SEEN %d   CAUGHT %d", seen_, caught_), 8, 8);
    draw.smallRight(national_ ? game.strings("THE WORLD") : game.strings("THIS REGION"), 232, 8);
    box({0, 3, 18, 17});
    constexpr int SHOWN = 9;
    const int count = int(rows_.size()), first = std::clamp(row_ - SHOWN / 2, 0, std::max(0, count - SHOWN));
    for (int i = first; i < std::min(count, first + SHOWN); ++i) {
      const Species& s = rows_[size_t(i)];
      const float y = 32 + 13 * float(i - first);
      if (i == row_) ui.window.cursorPx(7, y - 2);
      draw.small(*format("%03d", s.number), 17, y);
      if (caught(s)) {
        ui.graphics->setColor({.88f, .3f, .28f, 1});
        ui.graphics->ellipse(true, 44, y + 6, 3, 3);
        ui.graphics->setColor({});
      }
      draw.small(seen(s) ? game.kivvet->name(s.species).value_or("?") : std::string("-----"), 52, y);
    }
    if (first > 0) ui.window.more(70, 26, false);
    if (first + SHOWN < count) ui.window.more(70, 150, true);
    box({18, 3, 12, 17});
    if (count && seen(rows_[size_t(row_)])) draw.front(rows_[size_t(row_)].species, 160, 54);
    draw.small(game.strings.lookup(order_ == "name" ? "BY NAME" : order_ == "type" ? "BY TYPE" : "BY NUMBER"), 154, 138);
  }

 private:
  std::vector<Species> rows_;
  std::string order_;
  int row_ = 0, seen_ = 0, caught_ = 0;
  bool national_ = false, entry_ = false;
};

// A new entry, typed in after a catch.
struct Registration final : Screen {
  Registration(Game& game, const Value& options) : Screen(game, "kivdex_entry", options, Kind::Page), species_(options["species"].whole()) {
    if (game.audio) game.audio->playCry(species_);
  }
  void step() override {
    if (pressed("a") || pressed("b")) finish("onDone");
  }
  void paint() override {
    backdrop(3);
    box({0, 0, 30, 20});
    paintEntry({game, ui}, species_, game.dex->regionalNumber(species_, game.version()).value_or(species_), true, false);
  }

 private:
  const int species_;
};

}  // namespace

void addKivdex(Game& game) {
  auto show = [](core::Game& g, Args a) { return Results(g.screens.push(g, "kivdex_entry", argument(a, 0)) != nullptr); };
  add<Kivdex>(game, "kivdex", {{"showRegistration", show}, {"showCaughtDez", show}});
  add<Registration>(game, "kivdex_entry");
}

}  // namespace gen3
