// Pages to look things up: the help of L and R, the book of famous people, and the navigator.
#include <cmath>

#include "gen3/creatures/dex.hpp"
#include "gen3/creatures/party.hpp"
#include "gen3/creatures/ribbons.hpp"
#include "gen3/creatures/trainers.hpp"
#include "gen3/field/fame_checker.hpp"
#include "gen3/field/rematches.hpp"
#include "gen3/screens/add_screens.hpp"
#include "gen3/screens/help_rules.hpp"
#include "gen3/screens/list_view.hpp"
#include "gen3/screens/talk_page.hpp"
#include "gen3/scripts/space.hpp"
#include "gen3/session/options.hpp"

namespace gen3 {
namespace {

// A list of titles, of which one may be open to be read page by page.
struct Lookup : Screen {
  using Screen::Screen;

 protected:
  // `title` stands in the list and `text` is what open() pages through. `id` is free for the
  // derived page: Help keeps a topic or entry number there, FamePage a person.
  struct Row {
    std::string title;
    std::string text = {};
    int id = 0;
  };
  virtual void chosen(const Row& row) { open(row); }
  virtual void left() { finish("onClose"); }

  // The text is broken into lines once, here; step() and paintList() then count pages in whole
  // lines of lines_. Reading leaves rows_ and the cursor alone, so the list comes back at the same
  // row.
  void open(const Row& row) {
    const DezDraw draw{game, ui};
    lines_ = draw.wrapped(row.text, 216, false);
    page_ = 0;
    reading_ = true;
  }
  // The view gets one row more than rows_ has, and that last one is CANCEL: 5 titles make 6 rows.
  // Code that indexes rows_ with view_.row has to rule it out first.
  void list(std::vector<Row> rows, int at = 0) {
    rows_ = std::move(rows);
    view_.row = at;
    view_.resize(int(rows_.size()) + 1);
  }
  int row() const { return view_.row; }

  void step() override {
    if (reading_) {
      if (!pressed("a") && !pressed("b")) return;
      ui.play("SE_SELECT");
      // page_ goes up before the test, so reading ends when the next page would start past the
      // end: with 15 lines the first press gives 7, the second 14, and the third 21, which closes
      // it. B closes at once, however much is left.
      if (++page_ * LINES >= int(lines_.size()) || pressed("b")) reading_ = false;
      return;
    }
    view_.moveCursor(ui, direction.step(*game.input));
    // A on the CANCEL row takes nothing and leads to left(), just as B, L and R do from any row.
    const bool takes = pressed("a") && !view_.onLast();
    if (!takes && !pressed("a") && !pressed("b") && !pressed("l") && !pressed("r")) return;
    ui.play("SE_SELECT");
    // chosen() gets a copy of the row, because Help::chosen() replaces rows_ through list(), and a
    // reference into the old vector would then dangle.
    if (takes)
      chosen(Row(rows_[size_t(view_.row)]));
    else
      left();
  }

  bool reading() const { return reading_; }
  // `width` of the list, in cells.
  void paintList(std::string_view title, int width = 30) {
    const DezDraw draw{game, ui};
    header(reading_ && !view_.onLast() ? std::string_view(rows_[size_t(view_.row)].title) : title);
    box({0, 3, reading_ ? 30 : width, 17});
    if (!reading_) {
      return view_.paint(draw, {6, 32, float(width * 8 - 12), 13}, [&](int i, float y) {
        draw.small(i == int(rows_.size()) ? game.strings.lookup("CANCEL") : std::string_view(rows_[size_t(i)].title), 18, y);
      });
    }
    float y = 34;
    for (int i = page_ * LINES; i < std::min(int(lines_.size()), (page_ + 1) * LINES); ++i, y += 16)
      ui.window.printPx(lines_[size_t(i)], 12, y, {});
    if ((page_ + 1) * LINES < int(lines_.size())) ui.window.drawMoreArrow(222, 146, true);
  }

 private:
  static constexpr int LINES = 7;
  std::vector<Row> rows_;
  std::vector<std::string> lines_;
  ListView view_{.shown = 9};
  int page_ = 0;
  bool reading_ = false;
};

// Two lists in one page: with topic_ at 0 the rows are topics, otherwise the entries of that
// topic. chosen() and left() go a level down or up by refilling the same list, and showing an
// entry's text is left to Lookup.
struct Help final : Lookup {
  static const Table* topicsOf(Game& game) { return game.ui->pictures.manifest("help").get("topics").table(); }

  Help(Game& game, const Value& options) : Lookup(game, "help", options, Kind::Page) { topics(0); }

  void topics(int at) {
    std::vector<Row> rows;
    const Table* all = topicsOf(game);
    // Topics are numbered from 1, and the first number without a table ends the loop. A topic with
    // nothing readable is skipped, so a row and its topic number may differ, which is why the
    // number goes along in `id`.
    for (int topic = 1; all && all->get(topic).isTable(); ++topic)
      if (!entries(topic).empty()) rows.push_back({std::string(all->get(topic)["name"].text()), {}, topic});
    topic_ = 0;
    list(std::move(rows), at);
  }

  // Needs the table of topics to exist. topics() tests that before it calls here, and chosen()
  // comes here with a topic which that list held.
  std::vector<Row> entries(int topic) const {
    std::vector<Row> rows;
    const Value all = topicsOf(game)->get(topic)["entries"];
    if (!all.isTable()) return rows;
    for (const auto& [id, entry] : *all.table())
      if (HelpRules::enabled(game, topic, id.whole()))
        rows.push_back({std::string(entry["title"].text()), std::string(entry["text"].text()), id.whole()});
    std::ranges::sort(rows, {}, &Row::id);
    return rows;
  }

  void chosen(const Row& row) override {
    if (topic_) return open(row);
    // The cursor's row is noted before list() resets it, so that left() can return to the topic it
    // came from.
    last_ = this->row();
    topic_ = row.id;
    title_ = row.title;
    list(entries(topic_));
  }
  void left() override {
    if (topic_)
      topics(last_);
    else
      finish("onClose");
  }

  void paint() override {
    backdrop(6);
    paintList(topic_ ? std::string_view(title_) : game.strings.lookup("HELP"));
  }

 private:
  int topic_ = 0, last_ = 0;
  std::string title_;
};

// The rows are gathered once, in the constructor. people_ runs parallel to them, so that paint()
// can find the portrait by the cursor's row.
struct FamePage final : Lookup {
  FamePage(Game& game, const Value& options) : Lookup(game, "fame_checker", options, Kind::Page) {
    std::vector<Row> rows;
    for (int person : FameChecker::unlockedPersons(game)) {
      const Value known = about(person);
      const int state = FameChecker::pickState(*game.session, person);
      people_.push_back({portraitOf(known["name"].text()), state == FameChecker::COLORED});
      Row row{state == FameChecker::COLORED ? std::string(known["name"].text("?")) : game.strings("SOMEBODY"), {}, person};
      // What was said is joined in the order of the slots, not in the order heard, with a line
      // break between two texts and none before the first.
      for (int slot = 0; slot < FameChecker::NUM_FLAVOR_TEXTS; ++slot)
        if (FameChecker::hasFlavorText(*game.session, person, slot)) {
          if (!row.text.empty()) row.text += "\n";
          row.text += known["texts"][slot].text();
        }
      if (row.text.empty()) row.text = game.strings("Nobody has said anything yet.");
      rows.push_back(std::move(row));
    }
    list(std::move(rows));
  }
  Value about(int person) const { return game.ui->pictures.manifest("fame_checker").get("people")[person]; }

  // The picture of a trainer, found by his name; −1: none.
  int portraitOf(std::string_view name) const {
    const Value all = game.trainers ? game.trainers->pack().get("trainers") : Value();
    if (!all.isTable()) return -1;
    for (const auto& [id, row] : *all.table())
      if (!name.empty() && row["name"] == name) return row["pic"].whole(-1);
    return -1;
  }

  void paint() override {
    backdrop(3);
    paintList(game.strings.lookup("WHAT PEOPLE SAY"), 18);
    if (reading() || row() >= int(people_.size())) return;
    const DezDraw draw{game, ui};
    const auto& [picture, known] = people_[size_t(row())];
    draw.pedestal(160, 54);
    const UiSheet& sheet = picture < 0 ? ui.pictures.sheet("common", "players")
                                       : ui.pictures.file("trainers/front/" + std::to_string(picture) + ".rgba", 64, 64);
    if (!sheet.image) return;
    // The sheet that stands in for a missing portrait is darkened too, so a known person without
    // one also shows as an outline.
    if (!known || picture < 0) ui.graphics->setColor({.12f, .14f, .22f, 1});  // of unknown people only the outline shows
    ui.graphics->draw(sheet.image, sheet.frame(0), 160, 54);
    // The colour is set back, or what is drawn next would be darkened too.
    ui.graphics->setColor({});
  }

 private:
  struct Person {
    int picture;
    bool known;
  };
  std::vector<Person> people_;
};

// The navigator of the second family: the map, calls for rematches, and ribbons. Other pages come with what they show.
struct Kivnav final : TalkPage {
  // A row is a label and what it opens. CALLS is there if the gate allows it, so there are three
  // or four rows, and SWITCH OFF has nothing to open, which idle() takes as closing the page.
  Kivnav(Game& game, const Value& options) : TalkPage(game, "kivnav", options, Kind::Page) {
    rows_ = {{core::Strings::source("REGION MAP"),
              [](Talk& talk) {
                talk.open("region_map", table({{"mode", "view"}}), "onClose");
              }},
             {core::Strings::source("RIBBONS"), [this](Talk& talk) { showRibbonWinners(talk); }}};
    if (game.gate("match_call")) rows_.push_back({core::Strings::source("CALLS"), [this](Talk& talk) { showRematchCalls(talk); }});
    rows_.push_back({core::Strings::source("SWITCH OFF"), {}});
  }

  void idle() override {
    const std::string_view way = direction.step(*game.input);
    const size_t count = rows_.size();
    if (way == "up" || way == "down") {
      // Going up adds count - 1 instead of subtracting 1, because row_ is unsigned: with 4 rows,
      // up from row 0 gives (0 + 3) % 4 = 3.
      row_ = (row_ + (way == "up" ? count - 1 : 1)) % count;
      ui.play("SE_SELECT");
    }
    const bool takes = pressed("a");
    if (!takes && !pressed("b")) return;
    ui.play("SE_SELECT");
    if (!takes || !rows_[row_].opens) return finish("onClose");
    begin([this](Talk& talk) { rows_[row_].opens(talk); });
  }

  // Trainers who want a rematch, and where they wait.
  void showRematchCalls(Talk& talk) {
    const std::vector<Rematches::Caller> callers = Rematches::callers(game);
    if (callers.empty()) return talk.refuse(game.strings("Nobody has called."));
    for (const Rematches::Caller& who : callers)
      if (const auto known = game.trainers->info(who.trainer, game.session->rivalName))
        talk.say(game.strings("%s: Once more! I am at %s.", known->name, locationName(game, who.map)));
  }

  void showRibbonWinners(Talk& talk) {
    std::vector<std::string> names;
    std::vector<Ref<Creature>> all;
    for (int place = 1; place <= Party::SIZE; ++place) {
      const Ref<Creature> dez = Party::at(*game.session, place, game.kivvet);
      if (!dez || dez->egg()) continue;
      // The total is the value of the champion ribbon plus those of the COUNTED keys; a creature
      // with a total of 0 isn't listed.
      int ribbons = Ribbons::get(*dez, "champion");
      for (std::string_view key : Ribbons::COUNTED) ribbons += Ribbons::get(*dez, key);
      if (ribbons) {
        names.push_back(game.kivvet->displayDezName(*dez) + "  " + std::to_string(ribbons));
        all.push_back(dez);
      }
    }
    if (all.empty()) return talk.refuse(game.strings("Nobody in your party has a ribbon yet."));
    names.push_back(game.strings("CANCEL"));
    const int row = talk.menu(game.strings("Whose ribbons?"), names);
    // `names` has CANCEL one place beyond the last creature in `all`, so a row equal to all.size()
    // is no creature.
    if (row >= int(all.size())) return;
    // The summary gets a party of one, so slot 1 is the chosen creature wherever it stands in the
    // real party.
    talk.open("summary_menu", table({{"party", list({Value(all[size_t(row)])})}, {"slot", 1}, {"mode", "ribbons"}}), "onClose");
  }

  void paint() override {
    // The device itself: a shell, a lit glass, and a wave that runs across it.
    const DezDraw draw{game, ui};
    draw.fill({.16f, .2f, .3f, 1}, {0, 0, 240, 160});
    draw.fill({.85f, .45f, .36f, 1}, {8, 6, 224, 148}, 14);
    draw.fill({.93f, .58f, .46f, 1}, {12, 9, 216, 6}, 3);
    draw.fill({.12f, .2f, .24f, 1}, {20, 20, 200, 112}, 4);
    draw.fill({.5f, .82f, .72f, 1}, {24, 24, 192, 104}, 2);
    // 64 squares of 3 pixels fill the glass from side to side, at heights between 100 and 116.
    // Adding logicStep moves the wave one pixel to the left for each count.
    for (int x = 0; x < 192; x += 3)
      draw.fill({.4f, .72f, .64f, 1}, {24 + float(x), 108 + 8 * std::sin(float(x + game.logicStep) / 14), 3, 3});
    const int count = int(rows_.size());
    // Centres the dots on x = 120: four rows put them from 90 to 150, three rows from 100 to 140.
    const float left = 130 - 10 * float(count);
    for (int i = 0; i < count; ++i) draw.disc({.35f, .18f, .18f, 1}, left + 20 * float(i), 143, 5, 5);
    draw.disc({1, .9f, .4f, 1}, left + 20 * float(row_), 143, 4, 4);
    ui.window.printMiddle(game.strings.lookup("KIVNAV"), 26, {});
    const float top = count > 3 ? 43 : 46, apart = count > 3 ? 17 : 19;
    for (int i = 0; i < count; ++i) {
      const float y = top + apart * float(i);
      draw.fill(size_t(i) == row_ ? Tints::LIT : Tints::GLOW, {56, y, 128, 16}, 4);
      ui.window.printPx(game.strings.lookup(rows_[size_t(i)].label), 72, y, {});
    }
    ui.window.cursorPx(60, top + apart * float(row_));
  }

 private:
  struct Row {
    std::string_view label;
    std::function<void(Talk&)> opens;  // none: this row closes the list
  };
  std::vector<Row> rows_;
  size_t row_ = 0;
};

}  // namespace

// GameHud asks this before it opens the page. Any buttonMode but 0 takes L and R away from the
// help, and without a table of topics there would be nothing to list.
bool helpOffered(Game& game) {
  return game.has("helpSystem") && !Options::block(*game.options).get("buttonMode").whole() && Help::topicsOf(game);
}

void addHelp(Game& game) {
  add<Help>(game, "help");
  add<FamePage>(game, "fame_checker");
  add<Kivnav>(game, "kivnav");
  if (!game.space) return;
  // The person is named by the first special variable, what happened by the second.
  constexpr int PERSON = 0x8004, WHAT = 0x8005;
  // Turns a change of the fame record into a special. The two variables are read when the script
  // calls, not now, and `change` is captured by value because this lambda's parameter is gone by
  // then. The bool it returns becomes 1 or 0.
  auto fame = [&game](bool (*change)(Gen3Session&, int, int)) {
    return [&game, change](ScriptContext&) {
      const Value store = game.session->store;
      return Space::SpecialAnswer{.result = change(*game.session, game.flags.getVar(store, PERSON), game.flags.getVar(store, WHAT))};
    };
  };
  if (game.capabilities.nativeAllowed(game.profile(), "natives_fame")) {
    game.space->specials["FameCheckerMeet"] = fame(FameChecker::updatePickState);
    game.space->specials["FameCheckerHear"] = fame(FameChecker::setFlavorText);
  }
  game.space->specials["OpenNationalIndex"] = [&game](ScriptContext&) {
    if (game.dex && game.session) game.dex->enableNational(*game.session);
    return Space::SpecialAnswer{};
  };
}

}  // namespace gen3
