// The screens before the game: splashes, movie, title, menu, speech. Without art they show a text of the program, or are over at once.
#include "gen2/screens/add_screens.hpp"
#include "gen2/screens/page.hpp"
#include "gen2/scripts/union_desk.hpp"
#include "gen2/session/clock.hpp"
#include "gen2/session/dialogue.hpp"
#include "gen2/session/save.hpp"
#include "save/save_data.hpp"
#include "save/save_meta.hpp"

namespace gen2 {
namespace {

constexpr int NOTICE_STEPS = 150, SPLASH_STEPS = 120, TITLE_STEPS = 60 * 60;

// Directions do not count, so moving about does not skip a screen.
bool anyButton(const core::Game& game) {
  for (std::string_view button : {"a", "b", "start", "select"})
    if (game.input->wasPressed(button)) return true;
  return false;
}

// Shows a picture of the edition, or a few words, for a while.
struct Splash final : Page {
  Splash(core::Game& game, std::string_view id, const Value& options, int steps, std::string_view words, bool skips)
      : Page(game, id, options), steps_(steps), words_(words), skips_(skips) {}
  void update(double) override {
    const bool skipped = skips_ && anyButton(game);
    // With 120 steps the first 119 updates return here and the 120th finishes. The listener is
    // told whether a button ended the splash or the time ran out.
    if (!skipped && ++step_ < steps_) return;
    finish("onDone", skipped);
  }
  void paint() override {
    // Drawing the picture also tells whether there is one: a width of 0 means that the words are
    // needed.
    if (picture(options["title"]["splash"].text(), 0, 0).w > 0) return;
    float line = 8;
    // Cuts the words at line breaks. For "TARNWICK\npresents" the rows begin at 0 and 9; the next
    // start, 18, lies past the length of 17 and ends the loop.
    for (size_t from = 0; from <= words_.size();) {
      const size_t to = std::min(words_.find('\n', from), words_.size());
      const std::string row = words_.substr(from, to - from);
      // Centred on a screen 20 tiles wide, counted in glyphs of the font and not in bytes. A row
      // of 8 begins at tile 6, a row of 9 at 5.5.
      text(row, float(20 - int(theme->font.encode(row).size())) / 2, line);
      line += 2;
      from = to + 1;
    }
  }

 private:
  int steps_, step_ = 0;
  std::string words_;
  bool skips_;
};

// Shows pictures one after the other. Without any it is over in the first step.
struct Movie final : Page {
  Movie(core::Game& game, std::string_view id, const Value& options) : Page(game, id, options) {}
  void enter(Args) override { render::playSceneMusic(game, "intro"); }
  void update(double) override {
    // Past the last picture there is no table, which ends the movie just as a button does.
    const Value frame = game.data->get("gen2Intro")["frames"][frame_];
    if (!frame.isTable() || anyButton(game)) return finish("onDone");
    // A picture without a length stays for 60 steps, and each stays for at least one.
    if (++step_ < std::max(1, frame["steps"].whole(60))) return;
    step_ = 0;
    ++frame_;
  }
  void paint() override { picture(game.data->get("gen2Intro")["frames"][frame_]["image"].text(), 0, 0); }

 private:
  // Counts from 1, like the lists in the data.
  int frame_ = 1, step_ = 0;
};

struct Title final : Page {
  Title(core::Game& game, const Value& options) : Page(game, "Gen2TitleState", options) {}
  void enter(Args) override { render::playSceneMusic(game, "title"); }
  void update(double) override {
    ++step_;
    if (pressed("a") || pressed("start")) {
      theme->press();
      return finish("onContinue");
    }
    // The title gives up after 3600 steps without A or START. The count does not start over when
    // other buttons are pressed.
    if (step_ > TITLE_STEPS) finish("onTimeout");
  }
  void paint() override {
    const Value title = options["title"];
    const std::string name(title["text"].text(game.services.versions.active().displayName));
    if (picture(title["image"].text(), 0, 0).w <= 0) text(name, float(20 - int(theme->font.encode(name).size())) / 2, 6);
    // Blinks in turns of 32 steps: shown for steps 0 to 31, hidden for 32 to 63, and so on.
    if (step_ / 32 % 2 == 0) text(game.strings("PRESS START"), 6, 15);
  }

 private:
  int step_ = 0;
};

struct MainMenu final : Page {
  MainMenu(core::Game& game, const Value& options) : Page(game, "Gen2MainMenu", options) {}
  void enter(Args) override {
    loaded_ = Save::load(game);
    // This has to happen before the check of the map below, or a save made in that room could be
    // refused for its map.
    if (loaded_) leaveUnionRoom(*loaded_);  // its map exists only once the player has gone in
    // A save whose map this edition lacks cannot be continued.
    if (loaded_ && !game.data->get("gen2Maps")[loaded_->get("position")["map"].text()].isTable()) loaded_ = nullptr;
    std::vector<render::MenuItem> rows;
    // The row exists only with a usable save, and the loaded table goes along with the event, so
    // the listener need not read it again.
    if (loaded_) rows.push_back({game.strings("CONTINUE"), [this] { finish("onContinue", loaded_); }});
    rows.push_back({game.strings("NEW GAME"), [this] { askNewGame(); }, true});
    rows.push_back({game.strings("OPTION"), [this] { finish("onOption"); }});
    // Leaving the program is offered only if whoever opened the menu can handle it.
    if (options["onExit"].isFunction()) rows.push_back({game.strings("EXIT"), [this] { finish("onExit"); }});
    showMenu(std::move(rows), {.tx = 0, .ty = 0, .tw = 15, .onCancel = {}, .keepOnCancel = true});
  }
  void paint() override {
    // `loaded_` is also empty for a save that was refused, so no summary appears without a
    // CONTINUE row.
    if (!loaded_) return;
    auto [name, summary] = game.services.saves->slotSummary(*loaded_);
    box(4, 10, 16, 8);
    text(name, 5, 11.25f);
    text(game.strings("BADGES"), 5, 12.75f);
    textRight(std::to_string(summary.badges), 19, 12.75f);
    text(game.strings("KIVDEX"), 5, 14.25f);
    textRight(std::to_string(summary.dexCount), 19, 14.25f);
    text(game.strings("TIME"), 5, 15.75f);
    textRight(summary.timeText, 19, 15.75f);
  }

 private:
  void askNewGame() { finish("onNewGame"); }
  Ref<Table> loaded_;
};

// Asks for the hour, and for the player's gender and name.
struct IntroSpeech final : Page {
  IntroSpeech(core::Game& game, const Value& options) : Page(game, "Gen2IntroSpeech", options) {}
  void enter(Args) override {
    render::playSceneMusic(game, "speech");
    // The dialogue goes on after `enter` has returned. `kept` holds the screen so that `this`
    // stays valid until the talk is over.
    Dialogue::start(game, [this, kept = Ref<core::ScreenState>(this)](Dialogue& talk) {
      hold(talk);
      finish("onDone");
    });
  }
  void paint() override {
    const Value data = options["data"];
    const bool drawn = picture(data["image"].text(), 0, 0).w > 0;
    // The creature takes the place of the standing figure, which in turn appears only if there is
    // no picture.
    if (std::string demo(data["demoSpecies"].text()); !demo.empty() && showsDemo_)
      creature(demo, false, 80, 88);
    else if (!drawn)
      standing("assets/generated/battle/back/player.png", 80, 88);
  }

 private:
  // The order matters: the gender is stored before the name is asked, because it selects the list
  // of suggested names.
  void hold(Dialogue& talk) {
    const core::Strings& strings = game.strings;
    askHour(talk);
    if (const Table* pages = options["data"]["pages"].table()) {
      for (size_t i = 1; i <= pages->length(); ++i) {
        talk.say(pages->get(double(i)).text());
        // Set after the first page has been read, so the creature is seen during the second page
        // and goes away after it. If there is only one page, the line below the branch clears it.
        showsDemo_ = i == 1;
      }
    } else {
      talk.say(strings("Hello!\fThis world is full\nof creatures. We\vcall them KIVVET."));
      talk.say(strings("Some keep them as\npets, some battle\vwith them."));
    }
    showsDemo_ = false;
    Table& player = game.save->child("player");
    if (game.services.versions.active().engine == "nevrin") player.set("gender", talk.ask(strings("Are you a girl?")) ? "girl" : "boy");
    // With a name already given, both the question and the closing words are left out.
    if (game.save->get("nameGiven").truthy()) return;
    askName(talk, player);
    talk.say(strings("{PLAYER}, are you\nready?\fYour own tale\nbegins now!"));
  }
  void askHour(Dialogue& talk) {
    const core::Strings& strings = game.strings;
    int hour = Clock::now(game).hour;
    talk.say(strings("Zzz…\fWhat? Who are you?\fAnd what time is it?"));
    do {
      // The picker opens at the hour chosen last, so after a "no" the player corrects his answer
      // and does not start over.
      auto chosen = talk.open("Gen2HourPicker", table({{"hour", hour}}), {"onDone"});
      if (!chosen.event.empty()) talk.close();
      // If the picker ends without a number, the hour stays as it was.
      hour = chosen.first.whole(hour);
    } while (!talk.ask(strings("What? %d:00?", hour)));
    // The clock is set only once the hour has been confirmed.
    Clock::setTime(game, hour, 0);
  }
  void askName(Dialogue& talk, Table& player) {
    const core::Strings& strings = game.strings;
    talk.say(strings("Now, what is your\nname?"));
    std::vector<std::string> names{strings("NEW NAME")};
    const Value presets = game.data->get("gen2Field")["presetNames"][player.get("gender").text("boy")];
    if (const Table* list = presets.table())
      for (size_t i = 1; i <= list->length(); ++i) names.emplace_back(list->get(double(i)).text());
    // Rows count from 1 and the first is "NEW NAME", so row 3 is `names[2]`. With no suggestions
    // the menu is left out and the player types a name at once.
    int row = names.size() > 1 ? talk.choose(names) : 1;
    if (row > 1) {
      player.set("name", names[size_t(row - 1)]);
      return;
    }
    auto typed = talk.open("Gen2NamingScreen", table({{"title", strings("YOUR NAME?")}, {"maxLen", 7}}), {"onDone"});
    if (!typed.event.empty()) talk.close();
    // An empty entry never leaves the player nameless: a name he already has is kept, then comes
    // the first suggestion, then a fixed word.
    if (!typed.first.text().empty())
      player.set("name", typed.first);
    else if (player.get("name").text().empty())
      player.set("name", names.size() > 1 ? names[1] : "TILDE");
  }
  bool showsDemo_ = false;
};

struct HourPicker final : Page {
  HourPicker(core::Game& game, const Value& options)
      : Page(game, "Gen2HourPicker", options, false), hour_(this->options["hour"].whole(10)) {}
  void update(double) override {
    const std::string_view way = direction.step(*game.input);
    if (way == "up") hour_ = (hour_ + 1) % 24;
    // Adding 23 is one hour back without going below zero: 0 becomes 23, and 5 becomes 28 % 24 =
    // 4.
    if (way == "down") hour_ = (hour_ + 23) % 24;
    if (!pressed("a") && !pressed("start")) return;
    theme->press();
    finish("onDone", hour_);
  }
  void paint() override {
    box(4, 12, 12, 5);  // below the mentor, who asks
    text(std::string(Clock::daytimeOf(hour_)), 5, 14);
    textRight(std::to_string(hour_) + ":00", 15, 14);
  }

 private:
  int hour_;
};

}  // namespace

void addBootScreens(Game& game) {
  auto splash = [&](const char* id, int steps, const char* words, bool skips) {
    // The inner function is kept after this one returns, so it copies its values. The words are
    // looked up when the screen is made, not when it is registered.
    game.screens.builtIn(id, {.make = [=](core::Game& g, Args a) -> Ref<core::ScreenState> {
                           return make<Splash>(g, id, argument(a, 0), steps, g.strings(words), skips);
                         }});
  };
  splash("Gen2CopyrightSplash", NOTICE_STEPS, "All names and\nplaces in here\nare made up.", true);
  splash("Gen2OrlenbyPresents", SPLASH_STEPS, "TARNWICK\npresents", true);
  splash("Gen2NevrinSplash", SPLASH_STEPS, "TARNWICK\nonce more", true);
  // Both movies share one class and the same frames from the data; only the id differs.
  for (const char* id : {"Gen2PellanIntro", "Gen2NevrinIntro"})
    game.screens.builtIn(id,
                         {.make = [id](core::Game& g, Args a) -> Ref<core::ScreenState> { return make<Movie>(g, id, argument(a, 0)); }});
  add<Title>(game, "Gen2TitleState");
  add<MainMenu>(game, "Gen2MainMenu");
  add<IntroSpeech>(game, "Gen2IntroSpeech");
  add<HourPicker>(game, "Gen2HourPicker");
}

}  // namespace gen2
