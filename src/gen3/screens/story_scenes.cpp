// Moments of the story that fill the picture: the clock on the wall, the hall of fame and the names after it, the paper for a full book,
// and journeys that one only watches.
#include <cmath>

#include "base/format.hpp"
#include "gen3/audio/audio.hpp"
#include "gen3/creatures/party.hpp"
#include "gen3/screens/dez_draw.hpp"
#include "gen3/screens/make.hpp"
#include "gen3/screens/talk_page.hpp"

namespace gen3 {
namespace {

void fill(Ui& ui, const host::Color& color) {
  ui.graphics->setColor(color);
  ui.graphics->rectangle(true, {0, 0, 240, 160});
  ui.graphics->setColor({});
}

// The clock inside the cartridge is the device's own: one looks at it, and says that it is right.
struct WallClock final : TalkPage {
  WallClock(Game& game, const Value& options) : TalkPage(game, "wall_clock", options, Kind::Page), sets_(options["mode"] == "set") {}

  void idle() override {
    if (over_) return finish("onDone", true);
    if (sets_) return begin([this](Talk& talk) { over_ = talk.ask(game.strings("Is this the right time?")); });
    if (pressed("a") || pressed("b")) ui.play("SE_SELECT"), finish("onDone", true);
  }

  void paint() override {
    const Rtc::Time now = Rtc::calcLocalTime(game.services.clock);
    const float x = 120, y = 58, radius = 48;
    backdrop(4);
    host::Graphics& g = *ui.graphics;
    g.setColor({.35f, .3f, .35f, 1});
    g.ellipse(true, x, y, radius + 4, radius + 4);
    g.setColor({1, .98f, .9f, 1});
    g.ellipse(true, x, y, radius, radius);
    auto at = [&](float turn, float far) {
      const float angle = (turn - .25f) * 2 * std::numbers::pi_v<float>;
      return std::pair(x + far * std::cos(angle), y + far * std::sin(angle));
    };
    g.setColor({.35f, .3f, .35f, 1});
    for (int hour = 0; hour < 12; ++hour) {
      const auto [px, py] = at(float(hour) / 12, radius - 6);
      g.ellipse(true, px, py, hour % 3 ? 1 : 2.5f, hour % 3 ? 1 : 2.5f);
    }
    auto hand = [&](float turn, float length, float thick) {
      for (float far = 0; far <= length; far += 1) {
        const auto [px, py] = at(turn, far);
        g.ellipse(true, px, py, thick, thick);
      }
    };
    hand(float(now.hours % 12 * 60 + now.minutes) / 720, 26, 2);
    hand(float(now.minutes) / 60, 38, 1.5f);
    g.setColor({.85f, .3f, .25f, 1});
    hand(float(now.seconds) / 60, 40, .7f);
    g.setColor({});
    if (!ui.message.isOpen()) box({10, 15, 10, 4}), ui.window.printMiddle(*format("%02d:%02d", now.hours, now.minutes), 128, {});
  }

 private:
  const bool sets_;
  bool over_ = false;
};

// --- those who won

constexpr int TEAMS = 50;

Ref<Table> teamOf(Game& game) {
  auto team = list();
  Gen3Session& session = *game.session;
  for (int place = 1; session.party && place <= Party::SIZE; ++place) {
    const Ref<Creature> dez = Party::at(session, place, game.kivvet);
    if (!dez || dez->egg()) continue;
    team->append(table({{"species", dez->species},
                        {"nickname", game.kivvet->displayDezName(*dez)},
                        {"level", dez->level},
                        {"personality", double(dez->personality)},
                        {"otId", dez->otId ? Value(double(*dez->otId)) : Value()}}));
  }
  return team;
}

struct HallOfFame final : TalkPage {
  HallOfFame(Game& game, std::string_view id, const Value& options)
      : TalkPage(game, id, options, Kind::Page), shows_(id == "hall_of_fame_pc") {
    isMenu = shows_;
    const Table* teams = game.session->hallOfFame.table();
    number_ = teams ? int(teams->length()) : 0;
    if (!shows_)
      team_ = teamOf(game);
    else if (number_)
      team_ = Ref<Table>(teams->get(number_).table());
    if (!team_) team_ = list();
  }

  void idle() override {
    if (over_) return finish("onDone");
    if (shows_) return look();
    begin([this](Talk& talk) { enter(talk); });
  }

  void look() {
    const std::string_view way = direction.step(*game.input);
    const Table* teams = game.session->hallOfFame.table();
    if (teams && (way == "up" || way == "down")) {
      number_ = std::clamp(number_ + (way == "up" ? 1 : -1), 1, std::max(1, int(teams->length())));
      if (const Value team = teams->get(number_); team.isTable()) team_ = Ref<Table>(team.table());
      ui.play("SE_SELECT");
    }
    if (pressed("a") || pressed("b")) ui.play("SE_SELECT"), finish(options["onDone"].isFunction() ? "onDone" : "onClose");
  }

  void enter(Talk& talk) {
    if (game.audio) game.audio->playSong("MUS_HALL_OF_FAME");
    const int members = int(team_->length());
    for (one_ = 1; one_ <= members; ++one_) {
      if (game.audio) game.audio->playCry(team_->get(one_)["species"].whole());
      talk.pause(150);
    }
    one_ = 0;
    talk.say(game.strings("Well done, %s! Your names belong here from today on.", game.session->name));
    record();
    if (const auto saved = game.saveGame(); !saved) talk.say(game.strings("The game could not be saved: %s", saved.error()));
    talk.open("credits", table({{"session", game.session}}));
    over_ = true;
  }

  // The next start is from the player's home.
  void record() {
    Gen3Session& session = *game.session;
    session.continueWarpDeferred = true;
    Ref<Table> teams = list();
    const Table* before = session.hallOfFame.table();
    const int had = before ? int(before->length()) : 0;
    for (int i = std::max(1, had - TEAMS + 2); i <= had; ++i) teams->append(before->get(i));
    teams->append(team_);
    session.hallOfFame = teams;
  }

  void paint() override {
    const DezDraw draw{game, ui};
    fill(ui, {.16f, .14f, .3f, 1});
    ui.graphics->setColor({.95f, .85f, .5f, .25f});
    for (int beam = 0; beam < 5; ++beam) ui.graphics->rectangle(true, {20 + 48 * float(beam), 0, 12, 160});
    ui.graphics->setColor({});
    const int members = int(team_->length());
    if (one_ && one_ <= members) {
      const Value dez = team_->get(one_);
      draw.front(dez["species"].whole(), 88, 32);
      box({5, 14, 20, 5});
      ui.window.printMiddle(game.strings("%s   Lv%d", std::string(dez["nickname"].text()), dez["level"].whole()), 124, {});
      return;
    }
    for (int i = 1; i <= members; ++i)
      draw.front(team_->get(i)["species"].whole(), 8 + 78 * float((i - 1) % 3), members > 3 ? 2 + 52 * float((i - 1) / 3) : 30);
    if (shows_)
      box({0, 15, 30, 4}), ui.window.printMiddle(number_ ? game.strings("TEAM %d", number_) : game.strings("Nobody yet."), 128, {});
  }

 private:
  const bool shows_;
  Ref<Table> team_;
  int one_ = 0, number_ = 0;
  bool over_ = false;
};

// The edition's own last words, page by page; none: over at once.
struct Credits final : Screen {
  static const Table* pagesOf(Game& game) { return game.ui->pictures.manifest("credits").get("pages").table(); }
  Credits(Game& game, const Value& options) : Screen(game, "credits", options, Kind::Page), pages_(pagesOf(game)) {
    isMenu = false;
    if (game.audio) game.audio->playSong("MUS_CREDITS");
  }
  void step() override {
    constexpr int STAYS = 210;
    const int pages = pages_ ? int(pages_->length()) : 0;
    if (page_ > pages) return finish("onDone");
    if (++steps_ < STAYS && !(steps_ > 30 && pressed("a"))) return;
    steps_ = 0, ++page_;
  }
  void paint() override {
    fill(ui, {.05f, .05f, .1f, 1});
    const int pages = pages_ ? int(pages_->length()) : 0;
    if (page_ > pages) return;
    const Window::Style light{.colors = &render::KestmarFont::WHITE};
    const DezDraw draw{game, ui};
    const std::vector<std::string> lines = draw.broken(pages_->get(page_).text(), 200, false);
    float y = 72 - 8 * float(lines.size());
    for (const std::string& line : lines) ui.window.printMiddle(line, y, light), y += 16;
    draw.icon(1 + page_ * 3, 104, 124, game.logicStep / 16 % 2);
  }

 private:
  const Table* pages_;
  int page_ = 1, steps_ = 0;
};

struct Diploma final : Screen {
  Diploma(Game& game, const Value& options) : Screen(game, "diploma", options, Kind::Page) {}
  void step() override {
    if (pressed("a") || pressed("b")) ui.play("SE_SELECT"), finish("onClose");
  }
  void paint() override {
    backdrop(4);
    box({2, 2, 26, 16});
    ui.window.printMiddle(game.strings("DIPLOMA"), 28, {});
    ui.window.printMiddle(game.session->name, 56, {});
    ui.window.printMiddle(game.strings("has met every single one"), 80, {});
    ui.window.printMiddle(game.strings("of them, and wrote it down."), 96, {});
    DezDraw{game, ui}.icon(1, 104, 114);
  }
};

// --- on the way

struct Journey final : Screen {
  enum class By { Ferry, CableCar };
  Journey(Game& game, std::string_view id, const Value& options)
      : Screen(game, id, options, Kind::Page),
        by_(id == "island_ferry" ? By::Ferry : By::CableCar),
        back_(options["route"]["back"].truthy()) {
    isMenu = false;
  }
  void step() override {
    constexpr int LASTS = 200;
    if (++steps_ >= LASTS) finish("onDone");
  }
  void paint() override {
    host::Graphics& g = *ui.graphics;
    const float gone = float(steps_), x = back_ ? 260 - gone * 1.4f : gone * 1.4f - 40;
    fill(ui, {.55f, .78f, .95f, 1});
    if (by_ == By::Ferry) {
      g.setColor({.2f, .45f, .75f, 1});
      g.rectangle(true, {0, 92, 240, 68});
      g.setColor({.75f, .88f, 1, .8f});
      for (int i = 0; i < 24; ++i) {
        const float at = std::fmod(float(i * 53) + gone * (back_ ? 2.f : -2.f) + 2400, 260) - 10;
        g.rectangle(true, {at, 96 + float(i * 37 % 60), 12, 1});
      }
      const float bob = 2 * std::sin(gone / 12);
      g.setColor({.9f, .3f, .25f, 1});
      g.rectangle(true, {x, 84 + bob, 48, 12});
      g.setColor({1, 1, 1, 1});
      g.rectangle(true, {x + 8, 72 + bob, 30, 12});
      g.setColor({.35f, .35f, .4f, 1});
      g.rectangle(true, {x + 20, 62 + bob, 6, 10});
    } else {
      const float slope = .35f;
      g.setColor({.5f, .62f, .45f, 1});
      for (int i = 0; i < 240; i += 4) g.rectangle(true, {float(i), 130 - float(i) * slope, 4, 160});
      g.setColor({.3f, .3f, .35f, 1});
      for (int i = 0; i < 240; i += 2) g.rectangle(true, {float(i), 70 - float(i) * slope, 2, 1});
      const float y = 70 - x * slope;
      g.rectangle(true, {x + 14, y, 2, 10});
      g.setColor({.95f, .75f, .3f, 1});
      g.rectangle(true, {x, y + 10, 30, 22});
      g.setColor({.6f, .85f, .95f, 1});
      g.rectangle(true, {x + 3, y + 13, 24, 9});
    }
    g.setColor({});
  }

 private:
  const By by_;
  const bool back_;
  int steps_ = 0;
};

// Calls back in the next step: there is nothing to see.
Results nothingToSee(core::Game& g, Args a) {
  const Value done = argument(a, 0)["onDone"];
  static_cast<Game&>(g).tasks.spawn([done] {
    if (done.isFunction()) done.function()->call({});
    return true;
  });
  return Results(true);
}

core::Screens::Operation starter(std::string_view id) {
  return [id](core::Game& g, Args a) {
    const Value how = argument(a, 0);
    return Results(bool(g.screens.push(g, id, how.isTable() ? Ref<Table>(how.table()) : table())));
  };
}

}  // namespace

void addStoryScenes(Game& game) {
  add<WallClock>(game, "wall_clock");
  add<HallOfFame>(game, "hall_of_fame");
  add<HallOfFame>(game, "hall_of_fame_pc");
  add<Credits>(game, "credits", {{"start", starter("credits")}});
  add<Diploma>(game, "diploma");
  add<Journey>(game, "cable_car", {{"start", starter("cable_car")}});
  add<Journey>(game, "island_ferry",
               {{"start",
                 [](core::Game& g, Args a) {
                   return Results(bool(g.screens.push(g, "island_ferry", table({{"route", argument(a, 0)}, {"onDone", argument(a, 1)}}))));
                 }},
                {"isActive",
                 [](core::Game& g, Args) {
                   return Results(std::ranges::any_of(g.stack->states, [](const auto& s) { return s->screenId == "island_ferry"; }));
                 }},
                {"stop", [](core::Game& g, Args) {
                   for (const Ref<core::ScreenState>& state : std::vector(g.stack->states))
                     if (state->screenId == "island_ferry") core::leave(*g.stack, state.get());
                   return Results();
                 }}});
  game.screens.builtIn("sky_titan_scene",
                       {.make = [](core::Game&, Args) { return Ref<core::ScreenState>(); }, .operations = {{"start", nothingToSee}}});
}

}  // namespace gen3
