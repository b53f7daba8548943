// The pictures of the titles. Where the edition has none, its name and plain colours.
#include "gen3/screens/boot.hpp"

namespace gen3 {

static constexpr host::Color NIGHT{.11f, .16f, .29f, 1};
static constexpr Window::Style WHITE{&render::KestmarFont::WHITE};

// The options phase paints just the dark ground, over which the opened page lies. Without graphics
// the interface is still drawn.
void Boot::draw() {
  if (host::Graphics* g = ui_.graphics) {
    g->setColor(NIGHT);
    g->rectangle(true, {0, 0, 240, 160});
    g->setColor({});
    // Relies on the order of the phases: the intro and the three title phases come first.
    if (phase <= Phase::TITLE_RESTART) drawTitle();
    if (phase == Phase::MENU) drawMenu();
    if (phase == Phase::NEW_GAME) drawSpeech();
  }
  hud_.drawUi();
}

// The landscape, in layers: each moves half as fast as the one in front of it, and the last lies nearest.
void Boot::drawLayers(float slide, bool nearest) {
  const UiSheet& land = ui_.pictures.sheet("title", "back");
  if (!bg_ || !land.image) return;
  // `nearest` set to false leaves out the front layer, but a picture with a single layer keeps it.
  const int count = std::min(land.frames, Bg::COUNT), drawn = nearest || count < 2 ? count : count - 1;
  // Clears what an earlier call showed, such as a front layer that is not wanted now.
  bg_->reset();
  for (int layer = 0; layer < drawn; ++layer) {
    // Frame 0 is the farthest. With four layers it goes to background 3 and moves by slide / 8,
    // while frame 3 goes to background 0 and moves by the full slide.
    const int bg = count - 1 - layer;  // the first lies in front
    bg_->setImage(bg, land.image, land.frame(layer));
    bg_->setWrap(bg, 240, 0);
    bg_->setScrollPx(bg, slide / float(1 << bg));
    bg_->show(bg);
  }
  bg_->flushAll();
}

void Boot::drawTitle() {
  constexpr int SLIDE = 240;
  drawLayers(float(timer));
  // For the first 240 steps the land passes without a title.
  if (phase == Phase::INTRO && timer <= SLIDE) return;
  // The logo falls three pixels a step: -77 at step 241, and 16 from step 272 on, before the intro
  // ends by itself. Later phases hold it at 16, so skipping the intro puts it in place at once.
  const float drop = phase == Phase::INTRO ? std::min(float(timer - SLIDE) * 3 - 80, 16.f) : 16;
  if (!ui_.pictures.draw("title", "logo", 40, drop)) ui_.window.printMiddle(game_.services.versions.active().displayName, drop + 24, WHITE);
  // Shown for 32 steps and hidden for 32; it goes as soon as the title has been answered.
  if (phase == Phase::TITLE && timer / 32 % 2 == 0) ui_.window.printMiddle(game_.strings.lookup("PRESS START"), 128, WHITE);
}

void Boot::drawMenu() {
  drawLayers(float(timer) / 4);  // the land passes by in the dark
  ui_.graphics->setColor({NIGHT.r, NIGHT.g, NIGHT.b, .72f});
  ui_.graphics->rectangle(true, {0, 0, 240, 160});
  ui_.graphics->setColor({});
  int y = 0;
  for (size_t i = 0; i < rows_.size(); ++i) {
    const bool lit = int(i) == row_, game = rows_[i] == Row::Continue;
    // In tiles of 8 pixels. With all five rows, 8 + 4 * 3 = 20 tiles fill the height of 160.
    const int height = game ? 8 : 3;
    ui_.graphics->setColor(lit ? host::Color{} : host::Color{.7f, .7f, .78f, 1});
    ui_.chrome.userFrame({1, y, 28, height});
    const float top = float(y * 8) + (game ? 8.f : 4.f);
    // Indexed by the value of Row, so the order must follow that enum.
    static constexpr std::string_view LABELS[] = {core::Strings::source("CONTINUE"), core::Strings::source("NEW GAME"),
                                                  core::Strings::source("OPTION"), core::Strings::source("MODS"),
                                                  core::Strings::source("EXIT")};
    ui_.window.printPx(game_.strings.lookup(LABELS[size_t(rows_[i])]), 24, top, {});
    if (lit) ui_.window.cursorPx(15, top);
    if (game) {
      auto right = [&](std::string_view words, float at) { ui_.window.printPx(words, 222 - float(ui_.font.measure(words)), at, {}); };
      // enterMenu() adds the Continue row when there is a summary, so `continueInfo` must stay set
      // while that row is shown.
      ui_.window.printPx(continueInfo->name, 24, top + 16, {});
      right(continueInfo->location, top + 16);
      ui_.window.printPx(continueInfo->time, 24, top + 32, {});
      right(game_.strings("BADGES %d   KIVDEX %d", continueInfo->badges, continueInfo->dexCount), top + 32);
    }
    y += height;
  }
  ui_.graphics->setColor({});
}

void Boot::creature(int species, float x, float y) {
  const UiSheet& front = ui_.pictures.file("kivvet/pics/front/" + std::to_string(species) + ".rgba", 64, 64);
  if (front.image) ui_.graphics->draw(front.image, front.frame(0), x, y);
}

void Boot::drawSpeech() {
  if (!game_.stack->states.empty()) return;  // the naming page covers it
  drawLayers(0, false);
  constexpr float MIDDLE = 88, GROUND = 104, SIDE = 64;
  if (shown_ == Shown::Mentor) ui_.pictures.draw("title", "mentor", MIDDLE, GROUND - SIDE);
  if (shown_ == Shown::Creature) {
    ui_.pictures.draw("title", "mentor", MIDDLE - 36, GROUND - SIDE);
    creature(ui_.pictures.manifest("title").get("species").whole(), MIDDLE + 36, GROUND - SIDE);
  }
  const UiSheet& players = ui_.pictures.sheet("common", "players");
  if (!players.image) return;
  if (shown_ == Shown::Player) {
    // Shrinks towards the middle of the feet: at half scale the size is 32, the left edge moves
    // from 88 to 104 and the top from 40 to 72, so the lower edge stays on the ground.
    const float size = SIDE * scale_;
    ui_.graphics->draw(players.image, players.frame(made_.gender), MIDDLE + (SIDE - size) / 2, GROUND - size, {.sx = scale_, .sy = scale_});
  }
  if (shown_ != Shown::Players) return;
  for (int gender : {0, 1}) {
    // While the question is open the one under the cursor is bright and the other dim; before and
    // after it, both are bright.
    const bool lit = !ui_.choice.active() || ui_.choice.index() == gender;
    ui_.graphics->setColor(lit ? host::Color{} : host::Color{.45f, .45f, .5f, 1});
    ui_.graphics->draw(players.image, players.frame(gender), MIDDLE - 40 + 80 * float(gender), GROUND - SIDE);
  }
  ui_.graphics->setColor({});
}

}  // namespace gen3
