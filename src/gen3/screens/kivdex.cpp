// The creature book: the species that the player has seen, and what is known of those caught.
#include "base/format.hpp"
#include "base/guard.hpp"
#include "gen3/audio/audio.hpp"
#include "gen3/creatures/dex.hpp"
#include "gen3/screens/add_screens.hpp"
#include "gen3/screens/list_view.hpp"
#include "gen3/screens/talk_page.hpp"
#include "gen3/session/cache_faults.hpp"

namespace gen3 {

// The species' number in the edition's own order; without that list the species' id.
static std::optional<int> placeOf(Game& game, int species) {
  // Only a failed lookup falls back on the species' id. What a successful one yields is passed on
  // as it is, and fill() then leaves out a species with no number or one below 1.
  auto place = guard([&] { return game.dex->regionalNumber(species, game.version()); });
  if (place) return *place;
  reportCacheFault("kivvet", "has no order of its region: " + place.error());
  return species;
}
namespace {

// `number` is the place in the order shown, so it can change with the national switch while
// `species` stays.
struct Species {
  int species, number;
};

// The cartridge broke its lines for a wider page.
std::string entryText(Game& game, int species) {
  std::string text(game.kivvet->dexEntry(species)["text"].text());
  // Breaks become spaces, so that nextLine() can break the text to the width of this page.
  std::ranges::replace(text, '\n', ' ');
  return text;
}

// Draws an entry of the book; a species that was only seen has no text. `letters`: how much of the text is typed already. `dez`: the
// creature whose picture is shown.
void paintEntry(const DezDraw& draw, int species, int number, bool caught, std::string_view text, int letters, float away,
                const Creature* dez = nullptr) {
  Game& game = draw.game;
  const Value entry = game.kivvet->dexEntry(species);
  draw.pedestal(20, 30);
  if (dez)
    draw.front(*dez, 20 - away, 30);
  else
    draw.front(species, 20 - away, 30);
  draw.ui.chrome.userFrame({13, 3, 17, 10});
  draw.small(*format("No. %03d", number), 112, 30);
  draw.fitted(game.kivvet->name(species).value_or("?"), 112, 40, 118);
  draw.ui.chrome.userFrame({0, 13, 30, 7});
  if (!caught) return draw.lines(game.strings.lookup("Seen, but not caught yet. More is not known."), 12, 112, 214, 3);
  draw.small(entry["category"].text(), 112, 57);
  draw.types(species, 112, 70);
  const std::pair<std::string_view, const char*> sizes[] = {{"height", "%.1f m"}, {"weight", "%.1f kg"}};
  float x = 112;
  for (const auto& [key, words] : sizes) {
    // Sizes are kept in tenths: 7 prints as 0.7 m. x moves on even if a size is missing, so the
    // weight keeps its column.
    if (entry[key].isNumber()) draw.small(*format(words, entry[key].number() / 10), x, 86);
    x += 58;
  }
  float y = 110;
  for (; !text.empty() && letters > 0; y += 10) {
    const std::string_view line = draw.nextLine(text, 214, true);
    // `letters` counts bytes, and the loop below adds the rest of a UTF-8 character that the cut
    // would split. With 50 letters and a first line of 40, the second line gets 10.
    size_t written = std::min(line.size(), size_t(letters));
    while (written < line.size() && (line[written] & 0xC0) == 0x80) ++written;
    draw.small(line.substr(0, written), 12, y);
    letters -= int(line.size());
  }
}
constexpr int ALL_LETTERS = 9999;

struct Kivdex final : TalkPage {
  Kivdex(Game& game, const Value& options) : TalkPage(game, "kivdex", options, Kind::Page) {
    // session->dex holds what was seen and caught, session->kivdex how the book was last viewed.
    // Both are made here if missing, and the rest of the page relies on them.
    if (!game.session->dex) game.session->dex = Dex::record();
    Ref<Table>& kept = game.session->kivdex;
    if (!kept) kept = table();
    // A kept national mode counts only while the national book is enabled.
    national_ = game.dex->nationalEnabled(game.session) && kept->get("mode") == "national";
    order_ = kept->get("order").text("number");
    fill();
  }

  void fill() {
    // The species under the cursor is noted, as its row changes with the order; the end of fill()
    // looks for it again. 0 matches no row, since the ids taken in below are greater.
    const int before = rows_.empty() ? 0 : chosen().species;
    rows_.clear();
    const Table& record = *game.session->dex;
    const Ref<Table> numbers = game.cache.loadDataTable(game.cache.paths.CACHE_ROOT + "/kivvet/national.tdat");
    for (const auto& [id, name] : *game.kivvet->tables.names) {
      const int species = id.whole();
      if (!id.isNumber() || species <= 0 || species == Kivvet::SPECIES_EGG) continue;
      // Without the list, or without an entry in it, the id serves as the national number.
      const int world = numbers ? numbers->get("toNational")[species].whole(species) : species;
      const auto own = national_ ? std::optional(world) : placeOf(game, species);
      if (own && *own > 0) rows_.push_back({species, *own});
    }
    if (order_ == "name")
      std::ranges::sort(rows_, {},
                        [&](const Species& s) {  // a species that was never seen shows no name
                          // false sorts before true, so seen species come first. Unseen ones share
                          // an empty name and follow by number, which keeps their place from
                          // giving the name away.
                          const bool seen = game.dex->isSeen(&record, s.species);
                          return std::tuple(!seen, seen ? game.kivvet->name(s.species) : std::nullopt, s.number);
                        });
    else if (order_ == "type")
      std::ranges::sort(rows_, {}, [&](const Species& s) {
        const bool seen = game.dex->isSeen(&record, s.species);
        return std::tuple(!seen, seen ? game.kivvet->types(s.species)[0] : 0, s.number);
      });
    else
      std::ranges::sort(rows_, {}, &Species::number);
    // With 25 as the last number seen, the rows after it are dropped and unseen ones before it
    // stay. One row is kept even when nothing was seen. The other orders keep their whole list.
    if (order_ == "number")  // the list ends with the last species that was ever seen
      while (rows_.size() > 1 && !game.dex->isSeen(&record, rows_.back().species)) rows_.pop_back();
    seen_ = Dex::countSeen(&record, national_ ? "national" : "region1");
    caught_ = Dex::countCaught(&record, national_ ? "national" : "region1");
    list_.resize(int(rows_.size()));
    if (const auto same = std::ranges::find(rows_, before, &Species::species); same != rows_.end()) list_.row = int(same - rows_.begin());
  }

  bool seen(const Species& s) const { return game.dex->isSeen(game.session->dex.get(), s.species); }
  bool caught(const Species& s) const { return game.dex->isCaught(game.session->dex.get(), s.species); }

  void idle() override {
    const std::string_view way = direction.step(*game.input);
    // While an entry is open it takes the buttons, so B closes the entry and not the book.
    if (entry_) return read(way);
    if (list_.moveCursor(ui, way)) chosenAt_ = game.logicStep;
    if (pressed("b")) {
      ui.play("SE_SELECT");
      return finish("onClose");
    }
    if (pressed("select")) {
      static constexpr std::string_view ORDERS[] = {"number", "name", "type"};
      const auto now = std::ranges::find(ORDERS, order_) - std::begin(ORDERS);
      // After "type" comes (2 + 1) % 3 = 0, which is "number" again.
      order_ = ORDERS[(now + 1) % std::ssize(ORDERS)];
      game.session->kivdex->set("order", order_);
      fill();
      ui.play("SE_CARD");
    }
    if (pressed("start") && game.dex->nationalEnabled(game.session)) {
      national_ = !national_;
      game.session->kivdex->set("mode", national_ ? "national" : "regional");
      fill();
      ui.play("SE_CARD");
    }
    if (!pressed("a") || rows_.empty()) return;
    if (!seen(chosen())) return refuse(game.strings("Nothing is known of that one."));
    ui.play("SE_SELECT");
    begin([this](Talk& talk) {
      const Species chosen = this->chosen();
      std::vector<std::string> rows{game.strings("ENTRY"), game.strings("CRY")};
      const bool map = offered(game, "region_map");
      if (map) rows.push_back(game.strings("AREA"));
      rows.push_back(game.strings("CANCEL"));
      const int answer = talk.menu(game.kivvet->name(chosen.species).value_or("?"), std::move(rows));
      if (answer == 0) {
        entry_ = true;
        turnTo(list_.row);
      }
      if (answer == 1) cry();
      // Row 2 is AREA if the map is offered and CANCEL if not, hence the test of both.
      if (answer == 2 && map) talk.open("region_map", table({{"mode", "view"}, {"species", chosen.species}}), "onClose");
    });
  }

  // The entries themselves: up and down lead to the next one that was seen.
  void read(std::string_view way) {
    const int step = way == "up" ? -1 : way == "down" ? 1 : 0;
    // Unseen rows are stepped over; if none that was seen is left on that side, the entry stays.
    for (int to = list_.row + step; step && to >= 0 && to < list_.count; to += step)
      if (seen(rows_[size_t(to)])) {
        ui.play("SE_SELECT");
        turnTo(to);
        break;
      }
    if (pressed("a")) cry();
    if (pressed("b")) {
      ui.play("SE_SELECT");
      entry_ = false;
    }
  }

  // Each change of entry goes through here, so text_ matches the row that paint() shows. chosenAt_
  // starts the picture's slide.
  void turnTo(int row) {
    list_.row = row;
    chosenAt_ = game.logicStep;
    text_ = entryText(game, chosen().species);
    cry();
  }

  const Species& chosen() const { return rows_[size_t(list_.row)]; }
  void cry() {
    if (game.audio) game.audio->playCry(chosen().species);
  }

  void paint() override {
    const DezDraw draw{game, ui};
    // The picture starts 100 pixels away and comes 10 nearer each step, to stand still after 10
    // steps. The list uses a quarter of that, 25 pixels at first.
    const float away = float(std::max(0, 10 - (game.logicStep - chosenAt_)) * 10);
    backdrop(3);
    header(national_ ? game.strings.lookup("THE WORLD") : game.strings.lookup("THIS REGION"),
           game.strings("SEEN %d  CAUGHT %d", seen_, caught_));
    if (entry_) return paintEntry(draw, chosen().species, chosen().number, caught(chosen()), text_, ALL_LETTERS, away);
    box({0, 3, 18, 17});
    list_.paint(draw, {5, 32, 134, 13}, [&](int i, float y) {
      const Species& s = rows_[size_t(i)];
      draw.small(*format("%03d", s.number), 15, y);
      if (caught(s)) {
        draw.disc({.88f, .3f, .28f, 1}, 41, y + 5, 3.5f, 3.5f);
        draw.disc({1, 1, 1, 1}, 41, y + 5, 1, 1);
      }
      draw.smallFitted(seen(s) ? game.kivvet->name(s.species).value_or("?") : std::string("-----"), 49, y, 88);
    });
    box({18, 14, 12, 6});
    draw.small(game.strings.lookup(order_ == "name" ? "BY NAME" : order_ == "type" ? "BY TYPE" : "BY NUMBER"), 152, 133);
    draw.small(game.strings.lookup("SELECT: SORT"), 152, 143);
    draw.pedestal(160, 38);
    // Below this, chosen() would index an empty vector.
    if (rows_.empty()) return;
    if (!seen(chosen())) return ui.window.printPx("?", 188, 62, {});
    draw.front(chosen().species, 160 + away / 4, 38);
    draw.types(chosen().species, 152, 120);
  }

 private:
  std::vector<Species> rows_;
  std::string order_, text_;
  ListView list_{.shown = 9};
  int seen_ = 0, caught_ = 0, chosenAt_ = 0;
  bool national_ = false, entry_ = false;
};

// A new entry, typed in after a catch.
struct Registration final : Screen {
  Registration(Game& game, const Value& options) : Screen(game, "kivdex_entry", options, Kind::Page), species_(options["species"].whole()) {
    if (game.audio) game.audio->playCry(species_);
  }
  void step() override {
    if (letters_ < int(text_.size())) {
      // One byte is typed every second step; A or B adds the whole length, which ends the typing.
      // The return keeps that same press from also closing the page.
      letters_ += pressed("a") || pressed("b") ? int(text_.size()) : game.logicStep % 2;
      return;
    }
    if (pressed("a") || pressed("b")) {
      ui.play("SE_SELECT");
      finish("onDone");
    }
  }
  void paint() override {
    backdrop(3);
    header(game.strings.lookup("A NEW PAGE"));
    paintEntry({game, ui}, species_, placeOf(game, species_).value_or(species_), true, text_, letters_, 0, options["dez"].as<Creature>());
  }

 private:
  const int species_;
  // Must stay declared after species_, since members are initialised in that order and this one
  // reads it.
  const std::string text_ = entryText(game, species_);
  int letters_ = 0;
};

}  // namespace

void addKivdex(Game& game) {
  // Both names open the page of Registration with the caller's first argument as its options; the
  // result says whether it could be opened.
  auto show = [](core::Game& g, Args a) { return Results(g.screens.push(g, "kivdex_entry", argument(a, 0)) != nullptr); };
  add<Kivdex>(game, "kivdex", {{"showRegistration", show}, {"showCaughtDez", show}});
  add<Registration>(game, "kivdex_entry");
}

}  // namespace gen3
