// Evolution, hatching, trades, the KIVDEX, and the end of the story.
#include "gen2/creatures/evolution.hpp"
#include "gen2/creatures/learn_move.hpp"
#include "gen2/screens/add_screens.hpp"
#include "gen2/screens/page.hpp"
#include "gen2/session/dialogue.hpp"
#include "gen2/session/nests.hpp"
#include "render/list_menu.hpp"
#include "sound/music.hpp"
#include "sound/sound.hpp"

namespace gen2 {
namespace {

// The old form and the new one alternate, faster and faster; B stops it.
struct EvolutionAnim final : Page {
  // Both count updates. For the first 60 the old form stands in its own colours and B does
  // nothing; after that the tinted forms alternate until step 300 applies the evolution.
  static constexpr int LOOK = 60, STEPS = 240;
  EvolutionAnim(core::Game& game, const Value& options)
      : Page(game, "Gen2EvolutionAnim", options), dez_(Dez::from(this->options["dez"])), to_(this->options["entry"]["species"].text()) {}
  void enter(Args) override {
    // A missing creature or an unknown target ends the scene at once with evolved = false, so the
    // caller still gets its answer.
    if (!dez_ || !species(to_).isTable()) return end(false);
    from_ = dez_->species;
    name_ = Dez::displayName(dez_.get());
    render::playSceneMusic(game, "evolution");
    if (game.sound) game.sound->playCry(game.data, from_);
    // update() does nothing while step_ is 0, so the clock starts only when this text has been
    // read.
    say(game.strings("What?\n%s is\vevolving!", name_), [this] { step_ = 1; });
  }
  void update(double) override {
    if (!step_ || finished()) return;
    // With the force option B has no effect. Setting step_ to 0 stops the clock and brings the old
    // form back in colour behind the message.
    if (!options["force"].truthy() && step_ > LOOK && pressed("b")) {
      step_ = 0;
      return say(game.strings("Huh?\n%s\vstopped evolving!", name_), [this] { end(false); });
    }
    if (++step_ < LOOK + STEPS) return;
    // Cleared before the change, so this part runs once. As soon as the species differs from
    // from_, paint() shows the new form in its own colours.
    step_ = 0;
    Evolution::apply(game, *dez_, options["entry"]);
    if (game.sound) game.sound->playCry(game.data, dez_->species);
    // The dialogue goes on after update() has returned and still uses this screen, so the lambda
    // holds a Ref to it and not just the pointer.
    Dialogue::start(game, [this, kept = Ref<core::ScreenState>(this)](Dialogue& talk) {
      talk.say(game.strings("Congratulations!\nYour %s\vevolved into\v%s!", name_, dez_->name), "Sfx_DexFanfare5079");
      // Read after apply(), so these are the moves of the new species. The level must match
      // exactly: at level 20 a row for 20 is taught and one for 18 is passed over. The first index
      // without a table ends the list.
      const Value rows = species(dez_->species)["levelMoves"];
      for (int i = 1; rows[i].isTable(); ++i)
        if (rows[i]["level"] == dez_->level) LearnMove::teach(talk, *dez_, rows[i]["move"].text());
      end(true);
    });
  }
  void paint() override {
    if (!dez_) return;
    const int gone = step_ - LOOK;
    // beat is roughly how many updates a form stays, from 24 down to 2, which it reaches at gone =
    // 220. At gone = 10 it is 23 and 10 / 23 = 0 gives the old form; at gone = 30 it is 21 and 30
    // / 21 = 1 is odd, so the new one shows.
    const int beat = std::max(2, 24 - gone / 10);
    const bool other = step_ > LOOK && gone / beat % 2 == 1;
    const std::string& shown = dez_->species != from_ ? dez_->species : other ? to_ : from_;
    if (step_ > LOOK)
      tinted({render::PaletteFX::GRAYS[0], render::PaletteFX::GRAYS[3], render::PaletteFX::GRAYS[3], render::PaletteFX::GRAYS[3]},
             [&] { standing(species(shown)["spriteFront"].text(), 80, 80); });
    else
      creature(shown, dez_->shiny, 80, 80);
  }

 private:
  void end(bool evolved) { finish("onDone", table({{"evolved", evolved}})); }
  Ref<Dez> dez_;
  std::string from_, to_, name_;
  int step_ = 0;
};

// One counter drives the scene: the egg lies still up to step 60, then rocks and cracks, the
// creature replaces it with a cry at 150, and 240 ends it. No buttons are read, so it can't be
// skipped.
struct HatchAnim final : Page {
  HatchAnim(core::Game& game, const Value& options) : Page(game, "Gen2HatchAnim", options), dez_(Dez::from(this->options["dez"])) {}
  void update(double) override {
    if (!dez_ || !theme->graphics) return finish("onDone");
    if (++step_ == 150 && game.sound) game.sound->playCry(game.data, dez_->species);
    if (step_ >= 240) finish("onDone");
  }
  void paint() override {
    if (step_ >= 150) {
      creature(*dez_, 80, 88);
      return;
    }
    // step_ / 4 % 3 - 1 runs through -1, 0 and 1, so the egg sways two pixels to either side.
    const float x = 80 + (step_ > 60 ? float(step_ / 4 % 3 - 1) * 2 : 0);
    egg(x, 68, 32, 40);
    // The bound is 0 or less before step 90, which draws nothing. One crack comes at 90 and a
    // second, six pixels lower, at 120.
    for (int crack = 0; crack < (step_ - 60) / 30; ++crack) {
      const float y = 60 + float(crack) * 6, points[] = {x - 14, y, x - 6, y + 4, x + 2, y - 2, x + 12, y + 3};
      theme->graphics->line(points);
    }
  }

 private:
  Ref<Dez> dez_;
  int step_ = 0;
};

struct TradeAnim final : Page {
  TradeAnim(core::Game& game, const Value& options)
      : Page(game, "Gen2TradeAnim", options), given_(Dez::from(this->options["given"])), got_(Dez::from(this->options["received"])) {}
  void enter(Args) override {
    if (!given_ || !got_) return finish("onDone");
    say(game.strings("Bye-bye,\n%s!", Dez::displayName(given_.get())), [this] { step_ = 1; });
  }
  void update(double) override {
    if (!step_ || finished()) return;
    // Tests for exactly 200, so cry and text come once even if the counter runs on.
    if (++step_ != 200) return;
    if (game.sound) game.sound->playCry(game.data, got_->species);
    say(game.strings("%s\ncame over!\fTake good care of\nit.", Dez::displayName(got_.get())), [this] { finish("onDone"); });
  }
  void paint() override {
    if (!given_ || !got_) return;
    // Twenty updates of rest, then 160 of movement. In the first 80 the given creature goes from x
    // = 80 to 80 + 80 * 1.6 = 208; in the next 80 the received one comes from 208 back to 80,
    // where it arrives at step 180.
    const float way = float(std::clamp(step_ - 20, 0, 160));
    if (picture(game.data->get("gen2Trade")["image"].text(), 0, 0).w <= 0) {
      ink(1);
      theme->graphics->rectangle(true, {0, 86, 160, 4});
      ink();
    }
    if (way < 80) creature(*given_, 80 + way * 1.6f, 84);
    if (way >= 80) creature(*got_, 208 - (way - 80) * 1.6f, 84);
  }

 private:
  Ref<Dez> given_, got_;
  int step_ = 0;
};

// --- the KIVDEX

// Splits the text of an entry into pages of a few lines.
std::vector<std::string> pagesOf(std::string_view words) {
  constexpr size_t LINES = 5;
  std::vector<std::string> pages{""};
  for (size_t lines = 0; !words.empty();) {
    const size_t end = std::min(words.find_first_of("\n\v\f"), words.size());
    // The page turns only when another line follows: seven plain lines give pages of five and two.
    if (lines++ == LINES) {
      pages.emplace_back();
      lines = 1;
    }
    // Each line gets a newline, the last one too. DexEntry::paint() steps from newline to newline
    // and relies on it.
    pages.back() += std::string(words.substr(0, end)) + "\n";
    // A form feed marks the page as full, and the next line opens a new one. At the very end of
    // the text it therefore adds no empty page.
    if (end < words.size() && words[end] == '\f') lines = LINES;
    words.remove_prefix(std::min(end + 1, words.size()));
  }
  return pages;
}

struct DexEntry final : Page {
  DexEntry(core::Game& game, const Value& options)
      : Page(game, "Gen2DexEntry", options),
        id_(this->options["species"].text()),
        entry_(this->game.data->get("gen2Kivdex")[id_]),
        caught_(this->options["new"].truthy() || this->game.save->get("kivdex")["caught"][id_].truthy()) {
    if (caught_) pages_ = pagesOf(entry_["text"].text());
  }
  void enter(Args) override {
    if (game.sound) game.sound->playCry(game.data, id_);
  }
  void update(double) override {
    if (!pressed("a") && !pressed("b")) return;
    theme->press();
    // Written as page_ + 1 because pages_ may be empty, and size() - 1 would then wrap to a huge
    // number.
    if (pressed("a") && page_ + 1 < pages_.size()) {
      ++page_;
      return;
    }
    finish("onClose");
  }
  void paint() override {
    creature(id_, false, 34, 66);
    theme->graphics->rectangle(true, {0, 72, 160, 1});
    text(species(id_)["name"].text(id_), 9, 2);
    text(entry_["category"].text("???"), 9, 4);
    const int weight = entry_["weight"].whole();
    text(game.strings("HT %s", caught_ ? toText(entry_["height"]) : "???"), 9, 6);
    // The weight is held in tenths: 155 is shown as 15.5.
    text(game.strings("WT %s lb", caught_ ? std::to_string(weight / 10) + "." + std::to_string(weight % 10) : "???"), 9, 7.5f);
    std::string_view words = pages_.empty() ? std::string_view() : pages_[page_];
    for (float y = 10; !words.empty(); y += 1.5f) {
      const size_t end = words.find('\n');
      text(words.substr(0, end), 1, y);
      words.remove_prefix(end + 1);
    }
    char number[8];
    std::snprintf(number, sizeof number, "No.%03d", species(id_)["dex"].whole());
    text(number, 1, 0);
  }

 private:
  // The order of these members matters: they are initialised as declared, and entry_ and caught_
  // are looked up with id_.
  std::string id_;
  Value entry_;
  bool caught_;
  std::vector<std::string> pages_;
  size_t page_ = 0;
};

// all_ holds the species in their order and is filled once; rows_ holds those now listed, and a
// search rebuilds only that. The cursor counts from 1, so its row is rows_[cursor_.index - 1].
struct KivdexMenu final : Page {
  static constexpr int VISIBLE = 7;
  KivdexMenu(core::Game& game, const Value& options) : Page(game, "Gen2KivdexMenu", options) { list({}); }
  void update(double) override {
    cursor_.move(direction.step(*game.input), int(rows_.size()), VISIBLE);
    if (pressed("b")) {
      theme->press();
      return finish("onClose");
    }
    if (pressed("select")) return search();
    // rows_ is empty when nothing has been seen or a search finds nothing, and the index below
    // would then reach outside it.
    if (!pressed("a") || rows_.empty()) return;
    const std::string id = rows_[size_t(cursor_.index - 1)];
    if (!seen(id)) return;
    theme->press();
    showMenu({{game.strings("PAGE"), [this, id] { entry(id); }},
              {game.strings("CRY"),
               [this, id] {
                 if (game.sound) game.sound->playCry(game.data, id);
               }},
              {game.strings("AREA"), [this, id] { area(id); }},
              {game.strings("CANCEL")}},
             {.tx = 11, .ty = 4, .tw = 9});
  }
  void paint() override {
    int seenCount = 0, caughtCount = 0;
    for (const std::string& id : all_) {
      seenCount += seen(id);
      caughtCount += caught(id);
    }
    text(game.strings("SEEN %d", seenCount), 0, 0.5f);
    text(game.strings("OWN %d", caughtCount), 0, 2);
    if (!rows_.empty() && seen(rows_[size_t(cursor_.index - 1)])) creature(rows_[size_t(cursor_.index - 1)], false, 32, 84);
    text(game.strings("SELECT:"), 0, 14);
    text(game.strings("search"), 0, 15.5f);
    theme->graphics->rectangle(true, {68, 0, 1, 144});
    for (int i = 0; i < VISIBLE && cursor_.top + i <= int(rows_.size()); ++i) {
      const std::string& id = rows_[size_t(cursor_.top + i - 1)];
      const float y = 0.5f + 2.5f * float(i);
      char number[8];
      std::snprintf(number, sizeof number, "%03d", species(id)["dex"].whole());
      text(number, 10, y);
      if (caught(id)) theme->graphics->ellipse(true, 116, y * 8 + 4, 3, 3);
      text(seen(id) ? species(id)["name"].text(id) : std::string_view("-----"), 10, y + 1);
    }
    cursor(9, 1.5f + 2.5f * float(cursor_.index - cursor_.top));
  }

 private:
  bool seen(const std::string& id) const { return caught(id) || game.save->get("kivdex")["seen"][id].truthy(); }
  bool caught(const std::string& id) const { return game.save->get("kivdex")["caught"][id].truthy(); }
  void list(const std::string& type) {
    // The order given in gen2Kivdex is preferred; without it, the rows of kivvet that have a name
    // are taken as that table yields them.
    if (all_.empty()) {
      if (const Table* order = game.data->get("gen2Kivdex")["order"].table())
        for (size_t i = 1; i <= order->length(); ++i) all_.emplace_back(order->get(double(i)).text());
      else if (const Table* known = game.data->get("kivvet").table())
        for (const auto& [id, row] : *known)
          if (row["name"].isText()) all_.emplace_back(id.text());
    }
    rows_.clear();
    size_t last = 0;
    for (const std::string& id : all_) {
      const Value types = species(id)["types"];
      // A search leaves out unseen species, so it doesn't give away their types. An empty type
      // lets all of them through.
      if (!type.empty() && !(seen(id) && (types[1] == type || types[2] == type))) continue;
      rows_.push_back(id);
      if (seen(id)) last = rows_.size();
    }
    // With only the first and third species seen, three rows remain and the second shows dashes;
    // with none seen, the list is empty.
    if (type.empty()) rows_.resize(last);  // up to the last one that was seen
    cursor_ = {};
  }
  void search() {
    std::vector<render::ListRow> types{{game.strings("ALL"), ""}};
    if (const Table* known = game.data->get("type_chart")["types"].table())
      for (const auto& [id, row] : *known) types.push_back({std::string(row["name"].text(id.text())), id});
    render::ListOptions given;
    given.onChoose = kept([this](const render::ListRow& row, render::ListMenu& menu) {
      // Copied before the menu closes, because row is only a reference handed in by that menu.
      const std::string type(row.value.text());
      menu.close();
      list(type);
    });
    game.stack->push(make<render::ListMenu>(game, game.strings("TYPE"), std::move(types), std::move(given)));
  }
  void entry(const std::string& id) {
    Dialogue::start(game, [id](Dialogue& talk) {
      if (!talk.open("Gen2DexEntry", table({{"species", id}}), {"onClose"}).event.empty()) talk.close();
    });
  }
  void area(const std::string& id) {
    Dialogue::start(game, [id](Dialogue& talk) {
      if (!talk.open("Gen2TownMap", table({{"species", id}}), {"onDone"}).event.empty()) talk.close();
    });
  }

  std::vector<std::string> all_, rows_;
  render::Cursor cursor_;
};

// --- the end of the story

struct HallOfFame final : Page {
  HallOfFame(core::Game& game, const Value& options) : Page(game, "Gen2HallOfFame", options) {
    for (int i = 1; Ref<Dez> dez = Dez::at(party(), i); ++i)
      if (!dez->isEgg.value_or(false)) team_.push_back(dez);
  }
  void enter(Args) override { render::playSceneMusic(game, "hallOfFame"); }
  void update(double) override {
    // Updates for each creature and for the greeting after them. shown() divides by the same 150,
    // so the two must change together.
    const int each = 150;
    if (step_ % each == 0 && game.sound)
      if (Ref<Dez> dez = shown()) game.sound->playCry(game.data, dez->species);
    // Goes to one step before the next page, because the increment below then lands on its first
    // step: 40 becomes 149, then 150, and the next update plays the cry. Without the - 1 the cry
    // would be skipped.
    if (pressed("a") && step_ % each > 20) step_ = (step_ / each + 1) * each - 1;
    ++step_;
    // The greeting gets a turn of its own: a team of six ends at 7 * 150 = 1050, an empty one at
    // 150.
    if (!shown() && step_ >= (int(team_.size()) + 1) * each) finish("onDone");
  }
  void paint() override {
    if (Ref<Dez> dez = shown()) {
      creature(*dez, 80, 80);
      text(Dez::displayName(dez.get()), 5, 12);
      text(":L" + std::to_string(dez->level), 5, 14);
      return;
    }
    text(game.strings("Welcome to the"), 3, 5);
    text(game.strings("HALL OF FAME!"), 3, 7);
    text(game.save->get("player")["name"].text(), 3, 10);
  }

 private:
  Ref<Dez> shown() const { return size_t(step_ / 150) < team_.size() ? team_[size_t(step_ / 150)] : nullptr; }
  std::vector<Ref<Dez>> team_;
  int step_ = 0;
};

// A page stays for 180 updates, or until A is pressed after more than 30. The first page without
// text ends the screen.
struct Credits final : Page {
  Credits(core::Game& game, const Value& options) : Page(game, "Gen2Credits", options) {}
  void enter(Args) override { render::playSceneMusic(game, "credits"); }
  void update(double) override {
    if (++step_ < 180 && !(pressed("a") && step_ > 30)) return;
    step_ = 0;
    ++page_;
    if (words().empty()) finish("onDone");
  }
  void paint() override {
    // words_ keeps the text alive while rest and line point into it; a view of the bare result
    // would dangle.
    std::string_view rest = words_ = words();
    for (float y = 6; !rest.empty(); y += 2) {
      const size_t end = std::min(rest.find_first_of("\n\v\f"), rest.size());  // nothing scrolls here
      const std::string_view line = rest.substr(0, end);
      // Centres the line on 20 columns by its encoded length: eight codes start at column 6.
      text(line, float(20 - int(theme->font.encode(line).size())) / 2, y);
      rest.remove_prefix(std::min(end + 1, rest.size()));
    }
  }

 private:
  std::string words() const {
    // Pages from the data replace the built-in ones as a whole; the two are not mixed.
    const Value own = game.data->get("gen2Credits")["pages"];
    if (own.isTable()) return std::string(own[page_].text());
    static constexpr const char* PROGRAM[] = {"TARNWICK", "Made with care\nfor those who play", "Thank you!"};
    return page_ <= int(std::size(PROGRAM)) ? game.strings(PROGRAM[page_ - 1]) : "";
  }
  std::string words_;
  int page_ = 1, step_ = 0;
};

struct Diploma final : Page {
  Diploma(core::Game& game, const Value& options) : Page(game, "Gen2Diploma", options) {}
  void update(double) override {
    if (!pressed("a") && !pressed("b")) return;
    theme->press();
    finish("onDone");
  }
  void paint() override {
    if (picture(game.data->get("gen2Diploma")["image"].text(), 0, 0).w <= 0) box(0, 0, 20, 18);
    text(game.strings("DIPLOMA"), 6, 3);
    text(game.save->get("player")["name"].text(), 4, 6);
    text(game.strings("has met them all."), 2, 9);
  }
};

}  // namespace

// Screens are opened by these names, as entry() does with "Gen2DexEntry", so a name has to change
// in both places.
void addCreatureScreens(Game& game) {
  add<EvolutionAnim>(game, "Gen2EvolutionAnim");
  add<HatchAnim>(game, "Gen2HatchAnim");
  add<TradeAnim>(game, "Gen2TradeAnim");
  add<DexEntry>(game, "Gen2DexEntry");
  add<KivdexMenu>(game, "Gen2KivdexMenu");
  add<HallOfFame>(game, "Gen2HallOfFame");
  add<Credits>(game, "Gen2Credits");
  add<Diploma>(game, "Gen2Diploma");
}

}  // namespace gen2
