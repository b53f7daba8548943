// Moments of the story that fill the picture: the clock on the wall, the hall of fame and the names after it, the paper for a full book,
// and journeys that the player only watches.
#include <cmath>
#include <numbers>

#include "base/format.hpp"
#include "gen3/audio/audio.hpp"
#include "gen3/creatures/party.hpp"
#include "gen3/creatures/ribbons.hpp"
#include "gen3/screens/add_screens.hpp"
#include "gen3/screens/dez_draw.hpp"
#include "gen3/screens/talk_page.hpp"

namespace gen3 {
namespace {

// Shows full-picture scenes, most of them drawn from plain shapes whose places follow from a step
// counter. The clock and the hall of fame are talk pages: their idle starts a talk or reads
// buttons, and paint follows the members it sets. The credits, the diploma and the journeys are
// plain screens that count steps or wait for a button. Winning runs in a fixed order: present the
// team, record it, save, roll the credits, then finish. The hall of fame also serves as a viewer
// for the teams recorded earlier.
void fill(Ui& ui, const host::Color& color) {
  ui.graphics->setColor(color);
  ui.graphics->rectangle(true, {0, 0, 240, 160});
  // Back to the default colour, so that what is drawn next is not tinted.
  ui.graphics->setColor({});
}

// The clock inside the cartridge is the device's own: the player looks at it and confirms it.
struct WallClock final : TalkPage {
  WallClock(Game& game, const Value& options) : TalkPage(game, "wall_clock", options, Kind::Page), sets_(options["mode"] == "set") {}

  void idle() override {
    if (over_) return finish("onDone", true);
    // A no leaves over_ false, so the next idle asks again; when setting the clock, only a yes
    // gets the player out.
    if (sets_) return begin([this](Talk& talk) { over_ = talk.ask(game.strings("Is this the right time?")); });
    if (pressed("a") || pressed("b")) {
      ui.play("SE_SELECT");
      finish("onDone", true);
    }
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
    // Turns a fraction of a full round into a point on the face. Angle 0 points right and y grows
    // downwards, so a quarter is taken off to start at the top: hour 3 gives 3/12 - 1/4 = 0,
    // straight right, and hour 12 gives three quarters, straight up.
    auto at = [&](float turn, float far) {
      const float angle = (turn - .25f) * 2 * std::numbers::pi_v<float>;
      return std::pair(x + far * std::cos(angle), y + far * std::sin(angle));
    };
    g.setColor({.35f, .3f, .35f, 1});
    const DezDraw draw{game, ui};
    for (int hour = 1; hour <= 12; ++hour) {
      const auto [px, py] = at(float(hour) / 12, radius - 7);
      if (hour % 3) {
        draw.disc({.35f, .3f, .35f, 1}, px, py, 1.2f, 1.2f);
        continue;
      }
      const std::string number = std::to_string(hour);
      draw.small(number, std::round(px - float(ui.font.measure(number, true)) / 2), std::round(py) - 6);
    }
    g.setColor({.35f, .3f, .35f, 1});
    // A hand is a row of small discs one pixel apart, from the middle outwards; thick is their
    // radius.
    auto hand = [&](float turn, float length, float thick) {
      for (float far = 0; far <= length; far += 1) {
        const auto [px, py] = at(turn, far);
        g.ellipse(true, px, py, thick, thick);
      }
    };
    // The hour hand creeps on with the minutes: 15:30 gives 3 * 60 + 30 = 210, and 210 / 720 is
    // about .29 of a round, halfway between 3 and 4.
    hand(float(now.hours % 12 * 60 + now.minutes) / 720, 26, 2);
    hand(float(now.minutes) / 60, 38, 1.5f);
    g.setColor({.85f, .3f, .25f, 1});
    hand(float(now.seconds) / 60, 40, .7f);
    g.setColor({});
    // The time in figures gives way to the question while a message is open.
    if (!ui.message.isOpen()) {
      box({10, 15, 10, 4});
      ui.window.printMiddle(*format("%02d:%02d", now.hours, now.minutes), 128, {});
    }
  }

 private:
  const bool sets_;
  bool over_ = false;
};

// --- the hall of fame

constexpr int TEAMS = 50;

// Takes a snapshot of the party, so the record keeps names and levels as they were on the day.
// Eggs and empty places are skipped, which can make the list shorter than the party but leaves no
// gaps. Without a party it is empty.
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
  // The id decides the mode. The PC starts with the newest recorded team, the ceremony with the
  // present party.
  HallOfFame(Game& game, std::string_view id, const Value& options)
      : TalkPage(game, id, options, Kind::Page), shows_(id == "hall_of_fame_pc") {
    isMenu = shows_;
    const Table* teams = game.session->hallOfFame.table();
    number_ = teams ? int(teams->length()) : 0;
    if (!shows_)
      team_ = teamOf(game);
    else if (number_)
      team_ = Ref<Table>(teams->get(number_).table());
    // With no record there is still an empty list, since paint reads team_ without a test for
    // null.
    if (!team_) team_ = list();
  }

  void idle() override {
    if (over_) return finish("onDone");
    if (shows_) return browseTeams();
    begin([this](Talk& talk) { celebrate(talk); });
  }

  void browseTeams() {
    const std::string_view way = direction.step(*game.input);
    const Table* teams = game.session->hallOfFame.table();
    if (teams && (way == "up" || way == "down")) {
      // Up leads to newer teams, down to older ones. The upper bound is kept at 1 or more, because
      // clamp needs bounds in order even when the table is empty.
      number_ = std::clamp(number_ + (way == "up" ? 1 : -1), 1, std::max(1, int(teams->length())));
      if (const Value team = teams->get(number_); team.isTable()) team_ = Ref<Table>(team.table());
      ui.play("SE_SELECT");
    }
    if (pressed("a") || pressed("b")) {
      ui.play("SE_SELECT");
      finish(options["onDone"].isFunction() ? "onDone" : "onClose");
    }
  }

  // paint follows memberShown_: from 1 it shows a single member, and 0 shows the whole team.
  // shownAt_ marks when each one began to slide in. The team is recorded before saving so that the
  // save contains it. If saving fails, the player is told and the credits still run, but no reset
  // is requested.
  void celebrate(Talk& talk) {
    if (game.audio) game.audio->playSong("MUS_HALL_OF_FAME");
    const int members = int(team_->length());
    for (memberShown_ = 1; memberShown_ <= members; ++memberShown_) {
      shownAt_ = game.logicStep;
      if (game.audio) game.audio->playCry(team_->get(memberShown_)["species"].whole());
      talk.pause(150);
    }
    memberShown_ = 0;
    talk.say(game.strings("Well done, %s! Your names belong here from today on.", game.session->name));
    record();
    const auto saved = game.saveGame();
    if (!saved) talk.say(game.strings("The game could not be saved: %s", saved.error()));
    talk.open("credits", table({{"session", game.session}}));
    if (saved) game.set("softResetRequested", true);  // the story has ended: back to the title, and from home with the next start
    over_ = true;
  }

  // The next start is from the player's home.
  void record() {
    Gen3Session& session = *game.session;
    session.continueWarpDeferred = true;
    Ref<Table> teams = list();
    const Table* before = session.hallOfFame.table();
    const int had = before ? int(before->length()) : 0;
    // Leaves room for the new team within the limit: with 50 recorded, i starts at 2, so the
    // oldest is dropped and 49 + 1 make 50 again. With 10, the start is clamped to 1 and all are
    // kept.
    for (int i = std::max(1, had - TEAMS + 2); i <= had; ++i) teams->append(before->get(i));
    teams->append(team_);
    session.hallOfFame = teams;
    // The ribbon goes to the living creatures of the party, not to the snapshot, and passes over
    // eggs just as teamOf does.
    for (int place = 1; session.party && place <= Party::SIZE; ++place)
      if (const Ref<Creature> dez = Party::at(session, place, game.kivvet); dez && !dez->egg()) Ribbons::set(*dez, "champion", 1);
  }

  void paint() override {
    const DezDraw draw{game, ui};
    fill(ui, {.13f, .11f, .28f, 1});
    for (int beam = 0; beam < 3; ++beam) {  // swaying beams of light
      const float foot = 60 + 60 * float(beam), top = foot + 40 * std::sin(float(game.logicStep) / 50 + float(beam * 2));
      ui.graphics->setColor({1, .9f, .6f, .16f});
      ui.graphics->polygon(true, std::array{top - 6, 0.f, top + 6, 0.f, foot + 34, 112.f, foot - 34, 112.f});
    }
    draw.fill({.3f, .24f, .46f, 1}, {0, 100, 240, 60});
    draw.fill({.95f, .8f, .4f, 1}, {0, 99, 240, 2});
    static constexpr host::Color PAPERS[] = {{.95f, .4f, .4f, 1}, {.4f, .75f, .95f, 1}, {.95f, .85f, .4f, 1}, {.55f, .85f, .5f, 1}};
    // The confetti needs no memory: each piece's place comes from its number and the step. Odd
    // pieces fall twice as fast, and all begin again at the top after 170 pixels. A PC without a
    // record shows none.
    for (int piece = 0; piece < 28 && (!shows_ || number_); ++piece)
      draw.fill(PAPERS[piece % 4], {float(piece * 67 % 240) + 4 * std::sin(float(game.logicStep + piece * 9) / 12),
                                    float((game.logicStep / 2 * (1 + piece % 2) + piece * 31) % 170) - 5, 3, 2});
    const int members = int(team_->length());
    if (memberShown_ && memberShown_ <= members) {
      const Value dez = team_->get(memberShown_);
      // Slides in from the right within 14 steps, 10 pixels a step: 140 away at first, 100 after
      // four steps, then 0 from step 14 on.
      const float away = float(std::max(0, 14 - (game.logicStep - shownAt_)) * 10);
      draw.disc(Tints::SHADE, 120, 101, 26, 5);
      draw.front(dez["species"].whole(), 88 + away, 38);
      box({5, 15, 20, 4});
      return ui.window.printMiddle(game.strings("%s   Lv%d", std::string(dez["nickname"].text()), dez["level"].whole()), 128, {});
    }
    for (int i = 0; i < members; ++i) {
      const int row = i / 3;
      // Three to a row. A team of up to three stands in one row at 38; a larger one uses rows at 2
      // and 54, so the fifth member is at x 86, y 54.
      draw.front(team_->get(i + 1)["species"].whole(), 8 + 78 * float(i % 3), members > 3 ? 2 + 52 * float(row) : 38);
    }
    if (!shows_) return;
    box({0, 15, 30, 4});
    ui.window.printMiddle(number_ ? game.strings("TEAM %d", number_) : game.strings("Nobody has won yet."), 128, {});
    // The arrow shows if there is an older team below or a newer one above the current number.
    if (number_ > 1 || (game.session->hallOfFame.isTable() && number_ < int(game.session->hallOfFame.table()->length())))
      ui.window.drawMoreArrow(222, 130, true);
  }

 private:
  const bool shows_;
  Ref<Table> team_;
  int memberShown_ = 0, number_ = 0, shownAt_ = 0;
  bool over_ = false;
};

// The credits: the edition's own pages, or a few of ours.
struct Credits final : Screen {
  Credits(Game& game, const Value& options) : Screen(game, "credits", options, Kind::Page) {
    isMenu = false;
    const Value own = ui.pictures.manifest("credits").get("pages");
    const TextContext names{.playerName = game.session->name, .rivalName = game.session->rivalName};
    // Pages count from 1 and end at the first entry that is not text, so one after a gap is not
    // reached.
    for (int i = 1; own[i].isText(); ++i) pages_.push_back(RomText::fill(own[i].text(), names));
    if (pages_.empty())
      pages_ = {std::string(game.services.versions.active().displayName), game.strings("Played by\n%s", game.session->name),
                game.strings("and by everybody\nwho came along"), game.strings("THE END")};
    if (game.audio) game.audio->playSong("MUS_CREDITS");
  }
  // A page stays 210 steps, or until A is pressed after its first 30, so that one press cannot
  // rush through several pages. Four pages left alone take 840 steps.
  void step() override {
    constexpr int STAYS = 210;
    if (page_ >= pages_.size()) return finish("onDone");
    if (++steps_ < STAYS && !(steps_ > 30 && pressed("a"))) return;
    steps_ = 0;
    ++page_;
  }
  // The party walks along below the text.
  void paint() override {
    const DezDraw draw{game, ui};
    fill(ui, {.05f, .05f, .12f, 1});
    for (int star = 0; star < 40; ++star)
      draw.fill({1, 1, 1, (star + game.logicStep / 20) % 5 ? .6f : .2f}, {float(star * 71 % 240), float(star * 37 % 118), 1, 1});
    draw.fill({.12f, .2f, .22f, 1}, {0, 140, 240, 20});
    const int members = game.session->party ? int(game.session->party->length()) : 0;
    for (int i = 1; i <= members; ++i) {
      // The walkers go round a track of 280 pixels that begins 36 left of the picture, so each
      // jumps back only when out of sight beyond the right edge.
      const float x = std::fmod(float(game.logicStep) / 2 + float(i * 34), 280) - 36;
      if (const Ref<Creature> dez = Party::at(*game.session, i, game.kivvet)) draw.icon(*dez, x, 112);
    }
    if (page_ >= pages_.size()) return;
    const Window::Style light{.colors = &render::KestmarFont::WHITE};
    const std::vector<std::string> lines = draw.wrapped(pages_[page_], 200, false);
    // Lines are 16 high, so 8 less for each line centres the block on 62: two lines start at 46
    // and 62.
    float y = 62 - 8 * float(lines.size());
    for (const std::string& line : lines) {
      ui.window.printMiddle(line, y, light);
      y += 16;
    }
  }

 private:
  std::vector<std::string> pages_;
  size_t page_ = 0;
  int steps_ = 0;
};

// Shows the paper until A or B is pressed. Whether the book is really full is not tested here.
struct Diploma final : Screen {
  Diploma(Game& game, const Value& options) : Screen(game, "diploma", options, Kind::Page) {}
  void step() override {
    if (pressed("a") || pressed("b")) {
      ui.play("SE_SELECT");
      finish("onClose");
    }
  }
  void paint() override {
    const DezDraw draw{game, ui};
    backdrop(4);
    draw.fill({.62f, .44f, .2f, 1}, {10, 8, 220, 144}, 4);
    draw.fill({.95f, .8f, .42f, 1}, {13, 11, 214, 138}, 3);
    draw.fill({1, .98f, .9f, 1}, {18, 16, 204, 128}, 2);
    for (float x = 26; x < 216; x += 8) draw.disc({.95f, .8f, .42f, 1}, x, 22, 2, 2);
    ui.window.printMiddle(game.strings("DIPLOMA"), 30, {});
    ui.window.printMiddle(game.session->name, 54, {});
    draw.fill({.62f, .44f, .2f, 1}, {70, 70, 100, 1});
    ui.window.printMiddle(game.strings("has met every single one"), 76, {});
    ui.window.printMiddle(game.strings("of them, and wrote it down."), 92, {});
    // The two ribbon ends come before the seal, whose disc then covers their upper part.
    draw.fill({.8f, .25f, .28f, 1}, {186, 124, 6, 16});
    draw.fill({.8f, .25f, .28f, 1}, {196, 124, 6, 16});
    draw.disc({.88f, .3f, .3f, 1}, 194, 120, 12, 12);
    draw.disc({.97f, .6f, .55f, 1}, 194, 120, 8, 8);
    for (int i = 0; i < 3; ++i) draw.icon(1 + 3 * i, 60 + 36 * float(i), 106, game.logicStep / 16 % 2);
  }
};

// --- journeys

struct Journey final : Screen {
  enum class By { Ferry, CableCar };
  // Any id but the ferry's gives the cable car. The route's back turns the direction in which the
  // scenery slides.
  Journey(Game& game, std::string_view id, const Value& options)
      : Screen(game, id, options, Kind::Page),
        by_(id == "island_ferry" ? By::Ferry : By::CableCar),
        back_(options["route"]["back"].truthy()) {
    isMenu = false;
  }
  // The journey ends by itself after 200 steps; no button is read, so it cannot be cut short.
  void step() override {
    constexpr int LASTS = 200;
    if (++steps_ >= LASTS) finish("onDone");
  }
  void paint() override {
    const DezDraw draw{game, ui};
    // The bands start 13 pixels apart but are 70 high, each covering the lower part of the one
    // before. The last reaches from 91 to 161, so no strip stays unpainted.
    for (int band = 0; band < 8; ++band)  // lighter towards the horizon
      draw.fill({.38f + .05f * float(band), .62f + .035f * float(band), .95f, 1}, {0, 13 * float(band), 240, 70});
    for (int cloud = 0; cloud < 4; ++cloud) {
      const float x = along(float(cloud * 83), .3f, 320) - 40, y = 12 + float(cloud * 29 % 44);
      draw.disc({1, 1, 1, .85f}, x, y, 18, 5);
      draw.disc({1, 1, 1, .85f}, x + 6, y - 4, 9, 6);
    }
    if (by_ == By::Ferry)
      ferry(draw);
    else
      cableCar(draw);
  }

  // The position of scenery that slides past again and again.
  float along(float start, float speed, float round) const {
    // fmod keeps the sign of its first argument, so a negative rest is lifted by one round: start
    // 60, speed .5 and 200 steps give 60 - 100 = -40, which becomes 320 in a round of 360. Callers
    // subtract a margin from the result, so that the jump happens outside the picture.
    const float at = std::fmod(start + float(steps_) * speed * (back_ ? 1.f : -1.f), round);
    return at < 0 ? at + round : at;
  }

  void ferry(const DezDraw& draw) {
    for (int isle = 0; isle < 3; ++isle) {
      const float x = along(float(isle * 120 + 60), .5f, 360) - 60;
      draw.disc({.42f, .66f, .46f, 1}, x, 92, 34, 10 + float(isle * 4));
      draw.disc({.95f, .88f, .66f, 1}, x, 94, 38, 4);
    }
    // The sea is painted over the lower half of the islands, which makes them rise from the water.
    draw.fill({.2f, .46f, .78f, 1}, {0, 92, 240, 68});
    for (int wave = 0; wave < 34; ++wave) {
      const float y = 96 + float(wave * 37 % 62);
      // Waves further down seem nearer, so they are faster and longer: at y 96 the speed is 1 and
      // the length about 7, at y 157 they are about 4 and 17.
      draw.fill({.78f, .9f, 1, .7f}, {along(float(wave * 53), 1 + (y - 96) / 20, 260) - 14, y, 6 + (y - 92) / 6, 1});
    }
    const float x = 84 + 3 * std::sin(float(steps_) / 30), y = 92 + 2 * std::sin(float(steps_) / 12), side = back_ ? -1.f : 1.f;
    for (int puff = 0; puff < 5; ++puff) {
      // Five puffs, 12 steps apart, share a cycle of 60. Each leaves the funnel at age 0, then
      // rises, grows and fades, with an opacity still just above 0 at age 59. side lets the smoke
      // trail behind the ship on both ways.
      const float age = float((steps_ + puff * 12) % 60);
      draw.disc({.95f, .95f, .95f, .8f - age / 80}, x + 36 - side * age, y - 34 - age / 3, 3 + age / 10, 3 + age / 10);
    }
    draw.fill({.9f, .32f, .28f, 1}, {x + 31, y - 32, 10, 14});
    draw.fill({.25f, .25f, .32f, 1}, {x + 31, y - 32, 10, 3});
    draw.fill({.97f, .97f, .94f, 1}, {x + 12, y - 18, 48, 16}, 2);
    for (int port = 0; port < 5; ++port) draw.fill({.35f, .6f, .85f, 1}, {x + 16 + 9 * float(port), y - 13, 5, 5}, 1);
    ui.graphics->setColor({.88f, .32f, .28f, 1});
    ui.graphics->polygon(true, std::array{x - 4, y - 3, x + 76, y - 3, x + 66, y + 14, x + 6, y + 14});
    draw.fill({1, 1, 1, 1}, {x + 1, y + 2, 70, 2});
    for (int foam = 0; foam < 6; ++foam) draw.disc({1, 1, 1, .9f}, x + 4 + 13 * float(foam), y + 15 + float((steps_ / 8 + foam) % 2), 8, 3);
  }

  void cableCar(const DezDraw& draw) {
    constexpr float SLOPE = .35f;
    for (float x = 0; x < 240; x += 3) {
      // The hills are built from columns 3 wide, the near ones over the far. The near ones climb
      // twice as steeply: waves aside, they start at 138 and 96 on the left and meet at 54 on the
      // right edge.
      const float far = 96 - x * SLOPE / 2 + 6 * std::sin((x + along(0, .4f, 4000)) / 17),
                  near = 138 - x * SLOPE + 3 * std::sin((x + along(0, 1.2f, 4000)) / 9);
      draw.fill({.56f, .7f, .72f, 1}, {x, far, 3, 160});
      draw.fill({.42f, .6f, .4f, 1}, {x, near, 3, 160});
    }
    for (int tree = 0; tree < 7; ++tree) {
      const float x = along(float(tree * 41), 1.2f, 280) - 20, foot = 140 - x * SLOPE;
      ui.graphics->setColor({.22f, .42f, .32f, 1});
      ui.graphics->polygon(true, std::array{x - 7, foot, x + 7, foot, x, foot - 22});
    }
    const float pylon = along(160, 1.2f, 340) - 40;
    // The pylon's top follows the rope's own slope, 3 pixels higher, so that the crossbar meets
    // the rope wherever the pylon has slid to.
    draw.fill({.36f, .36f, .42f, 1}, {pylon, 66 - pylon * SLOPE, 4, 90});
    draw.fill({.36f, .36f, .42f, 1}, {pylon - 8, 66 - pylon * SLOPE, 20, 3});
    ui.graphics->setColor({.22f, .22f, .28f, 1});
    ui.graphics->polygon(true, std::array{0.f, 69.f, 240.f, 69 - 240 * SLOPE, 240.f, 71 - 240 * SLOPE, 0.f, 71.f});
    // The car stays in place and the land moves. Its middle is at 96 + 20 = 116, where the rope's
    // upper edge is at 69 - 116 * .35 = 28.4, so the hanger starts there. Only the cabin sways; a
    // change of x must be made in the 116 as well.
    const float x = 96, y = 69 - 116 * SLOPE, sway = 1.5f * std::sin(float(steps_) / 14);
    draw.fill({.22f, .22f, .28f, 1}, {x + 18, y, 3, 14});
    draw.fill({.6f, .4f, .14f, 1}, {x + sway - 1, y + 12, 42, 32}, 5);
    draw.fill({.97f, .76f, .3f, 1}, {x + sway, y + 13, 40, 30}, 4);
    for (int window = 0; window < 2; ++window) draw.fill({.75f, .92f, 1, 1}, {x + sway + 4 + 18 * float(window), y + 17, 14, 12}, 2);
    draw.fill({.88f, .35f, .3f, 1}, {x + sway, y + 34, 40, 3});
  }

 private:
  const By by_;
  const bool back_;
  int steps_ = 0;
};

}  // namespace

// HallOfFame and Journey each stand under two ids, and their constructors choose the mode by the
// id, so the names here must match those tests.
void addStoryScenes(Game& game) {
  add<WallClock>(game, "wall_clock");
  add<HallOfFame>(game, "hall_of_fame");
  add<HallOfFame>(game, "hall_of_fame_pc");
  add<Credits>(game, "credits");
  add<Diploma>(game, "diploma");
  add<Journey>(game, "cable_car");
  add<Journey>(game, "island_ferry");
}

}  // namespace gen3
