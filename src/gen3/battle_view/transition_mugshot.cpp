// The transition into battles against the league: two faces on a banner, then a light between them.
#include "gen3/battle_view/transition_kit.hpp"

namespace gen3 {
namespace {

using namespace handheld;
constexpr int MIDDLE = H / 2, OPEN = 240;

struct Face {
  int x, y, speed, gain, pic;
  float scale;
  bool mirrored;
  enum { Waits, Comes, Brakes, Stands } state = Waits;

  // A face slides at a steady speed until it passes its threshold, then brakes to a stop. `gain`
  // must have the opposite sign of `speed` and divide it evenly, or the speed would miss zero and
  // the face would never stand. With speed 12 and gain -1, a face starting at x -32 passes 103 at
  // 112, then moves 11, 10 and so on down to 0 and rests at 178.
  void step() {
    if (state == Waits || state == Stands) return;
    if (state == Brakes) speed += gain;
    x += speed;
    if (state == Comes && (speed > 0 ? x > 103 : x < W - 107)) state = Brakes;
    if (!speed) state = Stands;
  }
};

struct MugshotEffect final : TransitionEffect {
  explicit MugshotEffect(const TransitionStage& stage)
      : TransitionEffect(stage),
        foe_{stage.mugshot.x - 32, stage.mugshot.y + 42, 12, -1, stage.mugshot.pic, stage.mugshot.scale, false},
        player_{272, 106, -12, 1, stage.mugshot.playerPic, 2, true} {}

  // A phase that starts a face does so before the steps at the end, so the face already moves in
  // that same frame.
  void tick() override {
    ++clock_;
    // The banner's scroll begins with its first visible frame, the third, and from then on runs
    // through every phase.
    if (phase_ > Banner || clock_ > 2) scroll_ = s16(scroll_ + 8);
    switch (phase_) {
      case Banner:
        if (clock_ < 3) break;
        open();
        // `top_` goes 1, 9, 17 up to 233 and is then capped at 240, so this is met by the 30th
        // call of `open`.
        if (top_ == OPEN) {
          phase_ = Foe;
          whole_ = false;
        }
        break;
      case Foe:
        if (foe_.state == Face::Waits) {
          whole_ = true;
          foe_.state = Face::Comes;
          stage.ui.play("SE_MUGSHOT");
        } else if (foe_.state == Face::Stands) {
          phase_ = Player;
          player_.state = Face::Comes;
        }
        break;
      case Player:
        if (player_.state == Face::Stands) phase_ = Light;
        break;
      case Light:
        if (!brighten()) phase_ = White;
        break;
      case White:
        // `dark_` is still 0 only in the first frame of this phase, so the field is blended to
        // white once. The count then raises the black cover in `post` by a sixteenth a frame.
        if (!dark_) stage.pal.blend(PalFade::ALL, 16, PalFade::WHITE);
        if (dark_ == 16) return goBlack();
        ++dark_;
    }
    foe_.step();
    player_.step();
  }

  void draw(host::Graphics& g, const TransitionView& view) const override {
    const std::string name = std::string(stage.mugshot.key) + (stage.mugshot.female ? "F" : "M");
    // Until the third frame `edges_` holds only zeros, so there is no opening to draw through yet.
    if (const UiSheet& banner = stage.ui.pictures.sheet("transitions", name); banner.image && clock_ > 2) {
      // The scroll takes the source columns far outside the picture, which works only if it
      // repeats.
      banner.image->setWrap(host::Wrap::Repeat);
      for (int y = 0; y < H; ++y) {
        const auto [from, to] = phase_ >= Light ? Spans::Span{view.x0, view.x1} : seen(y, view);
        const int by = y < MIDDLE ? -scroll_ : scroll_;  // each half scrolls with its face
        if (to > from) g.draw(banner.image, {float(from + by), float(y), float(to - from), 1}, float(from), float(y));
      }
    }
    // Only the upper 32 rows of the 64 by 64 picture are used. The origin is the centre of that
    // half, so a negative scale mirrors the face in place.
    for (const Face* face : {&foe_, &player_})
      if (const UiSheet& pic = stage.ui.pictures.file("trainers/front/" + std::to_string(face->pic) + ".rgba", 64, 64); pic.image)
        g.draw(pic.image, {0, 0, 64, 32}, float(view.at(face->x)), float(face->y),
               {.sx = face->mirrored ? -face->scale : face->scale, .sy = face->scale, .ox = 32, .oy = 16});
  }
  void post(host::Graphics& g, const TransitionView& view) const override {
    auto lay = [&](host::Color color, int from, int to) {
      g.setColor(color);
      if (color.a > 0) g.rectangle(true, {float(view.x0), float(from), float(view.x1 - view.x0), float(to - from)});
    };
    // The black cover replaces the rows of light, as the field itself is white by then. Before
    // that, the first and last rows of light are stretched to the edges of the view.
    if (dark_)
      lay({0, 0, 0, float(dark_) / 16}, view.y0, view.y1);
    else if (phase_ >= Light)  // up to the last frame before all is white
      for (int y = 0; y < H; ++y) lay({1, 1, 1, float(std::min(light_[size_t(y)], 16)) / 16}, y ? y : view.y0, y + 1 < H ? y + 1 : view.y1);
    g.setColor({});
  }

 private:
  enum Phase { Banner, Foe, Player, Light, White };
  // Sets how far each row is open: the upper half from the left up to its edge, the lower half
  // from its edge to the right. The edges are computed before the limits move on, so they show the
  // limits of the call before.
  void open() {
    for (int y = 0, i = index_; y < H; ++y, i += 16) {
      if (y == MIDDLE) i = u8(i);
      const int wave = Sin(u8(i), 16);
      edges_[size_t(y)] = y < MIDDLE ? std::min(top_ + wave < 0 ? 1 : top_ + wave, W) : std::clamp(bottom_ - wave, 0, W - 1);
    }
    // One row is also 16 steps of the wave, so the ripple travels by one row a frame.
    index_ = u8(index_ + 16);
    top_ = std::min(top_ + 8, OPEN);
    bottom_ = std::max(bottom_ - 8, 0);
  }
  Spans::Span seen(int y, const TransitionView& view) const {
    if (whole_) return {view.x0, view.x1};
    const int edge = edges_[size_t(y)];
    return y < MIDDLE ? Spans::Span{view.x0, view.right(edge)} : Spans::Span{view.left(edge), view.x1};
  }
  bool brighten() {  // every other frame all rows so far get lighter, the middle one twice
    spread_ = std::min(spread_ + 2, MIDDLE);
    if (++pass_ % 2 == 0) return true;
    // The light goes on while it has rows left to reach or has just raised one. It ends with the
    // first working pass that changes nothing.
    bool more = spread_ < MIDDLE;
    for (int i = 0; i <= spread_; ++i)
      for (int row : {MIDDLE - i, MIDDLE + i})
        if (int& level = light_[size_t(row)]; level <= 15) {
          ++level;
          more = true;
        }
    return more;
  }

  Phase phase_ = Banner;
  Face foe_, player_;
  int clock_ = 0, scroll_ = 0, index_ = 0, top_ = 1, bottom_ = 239, spread_ = 0, pass_ = 0, dark_ = 0;
  bool whole_ = false;
  std::array<int, H> edges_{};
  // One more than the rows, because `MIDDLE + i` reaches H when the light has spread fully.
  std::array<int, H + 1> light_{};
};

}  // namespace

// Cartridges of the second family bring pictures and places of their own.
Mugshot mugshotOf(const Game& game, int who, bool female) {
  static constexpr Mugshot FACES[] = {{"eliteFour1", false, 112, 0, -8},
                                      {"eliteFour2", false, 113, 0, -10},
                                      {"eliteFour3", false, 114},
                                      {"eliteFour4", false, 115, 0, -32},
                                      {"champion", false, 125}};
  // `who` indexes the table unchecked, so it must be from 0 to 4.
  Mugshot made = FACES[who];
  made.female = female;
  const std::string_view player = female ? "TRAINER_PIC_PLAYER_FEMALE" : "TRAINER_PIC_PLAYER_MALE";
  made.playerPic = int(game.constantSet().id("trainer_classes", player).value_or(female ? 136 : 135));
  if (!game.profile().dunmere()) return made;
  // The lists of the manifest count from 1, hence `who + 1`.
  auto told = [&](std::string_view what) { return game.ui->pictures.manifest("transitions").get(what)[who + 1]; };
  const Value place = told("mugshotCoords"), scale = told("mugshotRotationScales")[1];
  made.pic = told("mugshotTrainerPics").whole(-1);
  // Further away it would never arrive.
  made.x = std::clamp(place["x"].whole(), -W, W);
  made.y = std::clamp(place["y"].whole(), -H, H);
  // The scale is given in 256ths, so 512 doubles the face. Without a number the scale stays as it
  // was.
  if (scale.isNumber()) made.scale = float(scale.number()) / 256;
  return made;
}

std::unique_ptr<TransitionEffect> mugshotEffect(const TransitionStage& stage) { return std::make_unique<MugshotEffect>(stage); }

}  // namespace gen3
