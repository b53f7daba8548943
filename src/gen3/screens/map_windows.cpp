// What shows on the way between maps: the name of a map, its picture, the light at a cave's mouth, the way back to the healer.
#include "gen3/screens/add_screens.hpp"
#include "gen3/screens/dez_draw.hpp"
#include "gen3/screens/field_windows.hpp"
#include "gen3/scripts/space.hpp"

namespace gen3 {
namespace {

// --- the map's name, while the player walks on

std::string titleOf(Game& game, std::string_view map) {
  const auto* def = game.data->get("maps")[map].as<MapDef>();
  std::string name = locationName(game, map);
  if (!def || name.empty() || !def->floorNum) return name;
  constexpr int ROOFTOP = 127, SIGNED = 256;
  if (def->floorNum == ROOFTOP) return name + " " + game.strings("ROOFTOP");
  // Numbers above 127 stand for negative ones, as in a signed byte: 255 - 256 = -1 gives " B1F",
  // while 3 gives " 3F".
  const int floor = def->floorNum > ROOFTOP ? def->floorNum - SIGNED : def->floorNum;
  return name + (floor < 0 ? " B" : " ") + std::to_string(std::abs(floor)) + "F";
}

constexpr BoxPlace NAME_PLACE{0, 0, 14, 3};
// Steps for sliding in or out, steps at rest, and the frame's height in px, which is the 3 rows of
// NAME_PLACE at 8 px each. The picture below uses STAYS too.
constexpr int SLIDES = 12, STAYS = 120, HEIGHT = 24;

// --- pictures between two maps

// The map is hidden before the picture comes and after it has gone.
struct Interlude : Screen {
  Interlude(Game& game, std::string_view id, const Value& options) : Screen(game, id, options, Kind::Box) {
    isOpaque = true;
    isMenu = false;
  }

 protected:
  void fadeAndFinish(Fade::Mode mode) {
    ui.fade.clear();
    // The callback holds a reference to the screen, so this is still valid when the fade ends, and
    // onDone comes only after the fade.
    ui.fade.begin(mode, 1, [this, kept = Ref<core::ScreenState>(this)] { finish("onDone"); });
  }
  void fill(const host::Color& color) const {
    ui.graphics->setColor(color);
    ui.graphics->rectangle(true, {0, 0, 240, 160});
    ui.graphics->setColor({});
  }
};

constexpr host::Color BLACK{0, 0, 0, 1}, WHITE{1, 1, 1, 1};

struct MapPreview final : Interlude {
  static constexpr std::string_view FOLDER = "map_preview";
  static std::string pictureOf(Game& game, std::string_view map) {  // by the number of the map's section
    const auto section = game.catalog.mapSection(map);
    return section ? std::to_string(*section) : std::string();
  }
  // Asked before a screen is made, so it is static; a map whose section has no picture in the
  // folder gets no screen.
  static bool hasPicture(Game& game, const Value& options) {
    return !game.ui->pictures.manifest(FOLDER).get(std::string_view(pictureOf(game, options["map"].text()))).isNone();
  }

  MapPreview(Game& game, const Value& options)
      : Interlude(game, "map_preview_screen", options),
        picture_(pictureOf(game, options["map"].text())),
        title_(titleOf(game, options["map"].text())) {}

  void enter(Args) override {
    // Remembers the colour that covered the screen, so the picture leaves in the colour it came
    // in: after a white cover it fades from white and later to white.
    white_ = ui.fade.cover().r > .5f;
    ui.fade.clear();
    ui.fade.begin(white_ ? Fade::FROM_WHITE : Fade::FROM_BLACK);
  }
  void step() override {
    if (++steps_ >= STAYS || pressed("a") || pressed("b") || pressed("start")) fadeAndFinish(white_ ? Fade::TO_WHITE : Fade::TO_BLACK);
  }
  void paint() override {
    fill(BLACK);
    ui.pictures.draw(FOLDER, picture_, 0, 0);
    box(NAME_PLACE);
    DezDraw{game, ui}.fitted(title_, 8, 4, 96);
  }

 private:
  const std::string picture_, title_;
  bool white_ = false;
  int steps_ = 0;
};

// Darkness closes in on the way into a cave, and light on the way out.
struct CaveTransition final : Interlude {
  CaveTransition(Game& game, const Value& options) : Interlude(game, "cave_transition", options), entering_(options["entering"].truthy()) {}

  void enter(Args) override { ui.fade.clear(); }
  void step() override {
    // Equality rather than >= starts the closing fade on step 16 only, however many steps follow.
    if (++steps_ == GROWS) fadeAndFinish(entering_ ? Fade::TO_BLACK : Fade::TO_WHITE);
  }
  void paint() override {
    // Ground and circle have opposite colours, and the closing fade goes to the circle's colour,
    // so nothing jumps when it has filled the page.
    fill(entering_ ? WHITE : BLACK);
    ui.graphics->setColor(entering_ ? BLACK : WHITE);
    // Ends at 150 px, just beyond the 144 px from the middle to a corner, so the circle covers the
    // whole page; step 8 gives 75.
    const float radius = 150.f * float(steps_) / GROWS;
    ui.graphics->ellipse(true, 120, 80, radius, radius);
    ui.graphics->setColor({});
  }

 private:
  static constexpr int GROWS = 16;
  const bool entering_;
  int steps_ = 0;
};

// --- after a lost battle

struct WhiteoutRush final : Screen {
  WhiteoutRush(Game& game, const Value& options) : Screen(game, "whiteout_rush", options, Kind::Page), home_(options["home"].truthy()) {
    isMenu = false;
  }

  void step() override {
    constexpr int STAYS = 180;
    // A button ends the wait early; otherwise step 180 does.
    if (++steps_ == STAYS || pressed("a") || pressed("b")) finish("onDone");
  }
  void paint() override {
    ui.graphics->setColor(BLACK);
    ui.graphics->rectangle(true, {0, 0, 240, 160});
    ui.graphics->setColor({});
    const Window::Style light{.colors = &render::KestmarFont::WHITE};
    const std::string& name = game.session->name;
    ui.window.printMiddle(game.strings("%s is out of KIVVET.", name), 56, light);
    ui.window.printMiddle(home_ ? game.strings("%s hurries home.", name) : game.strings("%s hurries to a healer.", name), 80, light);
  }

 private:
  const bool home_;
  int steps_ = 0;
};

}  // namespace

void MapName::show(std::string_view map) {
  title = titleOf(game_, map);
  // Step 0 means not yet begun: draw() shows nothing then, and a name already on its way starts
  // over with the new title.
  step_ = 0;
}

// Waits until the map can be seen, and hides while a screen or a script runs.
void MapName::step() {
  const bool dark = game_.fade->cover().a > 0;
  // Darkness before the first step only delays the name; once it has begun, darkness counts as
  // busy and takes it away.
  if (title.empty() || (dark && step_ == 0)) return;
  const bool busy = dark || !game_.stack->states.empty() || (game_.space && game_.space->vm.isRunning());
  if (busy || ++step_ > 2 * SLIDES + STAYS) dismiss();
}

void MapName::draw() const {
  Ui& ui = *game_.ui;
  if (title.empty() || step_ == 0 || !ui.graphics) return;
  // Px of the frame in view: step 3 gives 3 * 24 / 12 = 6, steps 12 to 132 give all 24, and step
  // 141 is back at 6.
  const int out = std::min({step_, SLIDES, 2 * SLIDES + STAYS - step_}) * HEIGHT / SLIDES;
  ui.graphics->push();
  ui.graphics->translate(0, float(out - HEIGHT));
  ui.chrome.userFrame(NAME_PLACE);
  DezDraw{game_, ui}.fitted(title, 8, 4, 96);
  ui.graphics->pop();
}

void addMapWindows(Game& game) {
  game.screens.builtIn("map_preview_screen", {.make = [](core::Game& g, Args a) -> Ref<core::ScreenState> {
                         Game& own = static_cast<Game&>(g);
                         // No picture, no screen: null is returned in place of one.
                         return MapPreview::hasPicture(own, argument(a, 0)) ? make<MapPreview>(own, argument(a, 0)) : nullptr;
                       }});
  add<CaveTransition>(game, "cave_transition");
  add<WhiteoutRush>(game, "whiteout_rush");
}

}  // namespace gen3
