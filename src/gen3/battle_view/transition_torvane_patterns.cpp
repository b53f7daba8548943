// Great pictures over the field: signs that sway into place, titans whose colours run, and eight bars of light.
#include "gen3/battle_view/transition_torvane.hpp"

namespace gen3::torvane {
namespace {

using namespace handheld;

struct Sign {
  std::string_view name, picture;
  bool goesOn, rests;  // its second step follows at once; it rests before all closes
};
constexpr Sign SIGNS[] = {{"BIG_KIVBALL", "ball", true, false},
                          {"SEA_TEAM", "sea_team", false, true},
                          {"LAND_TEAM", "land_team", false, true},
                          {"ICE_GOLEM", "ice_golem", false, false},
                          {"STEEL_GOLEM", "steel_golem", false, false},
                          {"ROCK_GOLEM", "rock_golem", false, false},
                          {"FRONTIER_LOGO_WIGGLE", "frontier_logo", true, false}};

// The sign sways in while own_ rises, then the field beneath it fades while below_ falls, and at
// last a shrinking circle closes over the picture. Both are weights for drawBlended and run
// between 0 and 16.
struct Pattern final : Effect {
  Pattern(const TransitionStage& stage, const Sign& sign) : Effect(stage), sign_(sign) {}

  void tick() override {
    switch (phase) {
      case 0:
        phase = 1;
        return;
      case 1:
        shown_ = true;
        phase = 2;
        if (!sign_.goesOn) return;
        [[fallthrough]];
      case 2:
        if (due()) ++own_;
        if (own_ > 15) phase = 3;
        // Each tick of both blends has to sway: amplitude_ loses 256 a call and needs 64 calls
        // from 0x4000 to 0. The blends take 31 and 32 ticks, which leaves a single call to phase
        // 4.
        return sway();
      case 3:
        if (due()) --below_;
        if (!below_) phase = 4;
        return sway();
      case 4:
        sway();
        if (amplitude_ <= 0) phase = sign_.rests ? 5 : 6;
        return;
      case 5:
        if (!--rest_) phase = 6;
        return;
      default:
        closing_ = true;
        if (speed_ < 1024) speed_ += 128;
        // The radius starts beyond the corners, which are about 144 pixels from the middle, so the
        // first ticks of closing show no black yet.
        radius_ = std::max(0, radius_ - (speed_ >> 8));
        circle(rows_, W / 2, H / 2, radius_);
        if (!radius_) goBlack();
    }
  }

  bool inWindow() const override { return true; }
  Spans window(int row) const override {  // all but the circle
    Spans spans;
    if (!closing_) return spans;
    const auto [from, to] = windowSpan(rows_[size_t(row)]);
    // A row that the circle misses has from == to and is black from edge to edge; the others are
    // black on both sides of it.
    spans.add(0, from == to ? W : from);
    if (from != to) spans.add(to, W);
    return spans;
  }
  void draw(host::Graphics& g, const TransitionView&) const override {
    if (!shown_) return;
    // 132 is four more than half a turn of 256, so neighbouring rows lean opposite ways. The
    // amplitude is in 256ths: 0x4000 makes 64 pixels at first.
    const auto sway = [this](int row) { return closing_ ? 0 : Sin(index_ + 132 * row, amplitude_ >> 8); };
    drawBlended(g, art.image(sign_.picture, {}), own_, below_, 1, sway, still);
  }

 private:
  // True on the first call and then on every second one: delay_ is set to 2, falls to 1, and on
  // reaching 0 is set to 2 again.
  bool due() {
    if (delay_ && --delay_) return false;
    delay_ = 2;
    return true;
  }
  void sway() {
    index_ = s16(index_ + 8);
    amplitude_ = s16(amplitude_ - 256);
  }

  // Refers into SIGNS, which lives as long as the program.
  const Sign& sign_;
  int own_ = 0, below_ = 16, delay_ = 0, index_ = 0, amplitude_ = 0x4000, rest_ = 60, radius_ = 160, speed_ = 256;
  bool shown_ = false, closing_ = false;
  WindowRows rows_{};
};

// A titan fills the picture once the field has gone dark.
struct TitanPicture : Effect {
  using Effect::Effect;
  // post() runs after the palette fade has been painted, so the titan is seen although the field
  // is black. Its light comes from own, a second fade for this picture alone. Without colours
  // nothing is drawn.
  void post(host::Graphics& g, const TransitionView&) const override {
    const float light = lightOf(own, 15);
    if (!colours || light <= 0) return;
    const Ref<host::Image>& picture = art.image(key, colours);
    if (!picture) return;
    g.setColor({light, light, light, 1});
    drawRows(g, picture, still, [this](int) { return down; });
    g.setColor({});
  }

 protected:
  void showNextPalette(int list, int bank) {  // on to the next palette, if there is one
    if (const auto next = art.colours(key, list, bank)) colours = next;
  }
  std::string_view key;
  std::optional<Colours> colours;
  PalFade own;
  int down = 0, timer = 0;
};

struct Titan final : TitanPicture {
  Titan(const TransitionStage& stage, std::string_view which) : TitanPicture(stage) { key = which; }
  void tick() override {
    switch (phase) {
      case 0:
        stage.pal.beginFade(PalFade::ALL, 1, 0, 16, PalFade::BLACK);
        phase = 1;
        break;
      case 1:
        if (!stage.pal.fadeActive()) phase = 2;
        break;
      case 2:
        own = {};
        phase = 3;
        break;
      case 3:
        // A new bank every three ticks, 0 to 9 and round again: timer 27 gives bank 9, timer 30
        // gives bank 0. As timer runs from 0 to 58, that makes two rounds.
        if (timer % 3 == 0) colours = art.colours(key, 1, timer % 30 / 3);
        if (++timer > 58) {
          timer = 0;
          phase = 4;
        }
        break;
      case 4:
        // Timer 0 to 68 asks for banks 0 to 13; a missing one leaves the colours as they are.
        if (timer % 5 == 0) showNextPalette(2, timer / 5);
        if (++timer > 68) {
          timer = 30;
          phase = 5;
        }
        break;
      case 5:
        if (!--timer) phase = 6;
        break;
      case 6:
        own.beginFade(PalFade::ALL, 1, 0, 16, PalFade::BLACK);
        phase = 7;
        break;
      default:
        if (!own.fadeActive()) goBlack();
    }
    // own has to be stepped in every phase, so the cases above break instead of returning.
    own.updateFade();
  }
};

// The picture is shown twice: with banks 5 to 15 until it fades out, then moved by 256 rows with
// banks 0 to 13 over a half dark field. After that a hole trembles, shrinks and bursts open.
struct SkyTitan final : TitanPicture {
  explicit SkyTitan(const TransitionStage& stage) : TitanPicture(stage) { key = "sky_titan"; }
  void tick() override {
    step();
    own.updateFade();
  }
  bool inWindow() const override { return hole_; }
  Spans window(int row) const override {
    Spans spans;
    const auto [from, to] = windowSpan(rows_[size_t(row)]);
    if (hole_) spans.add(from, to);
    return spans;
  }

 private:
  void step() {
    switch (phase) {
      case 0:
        stage.pal.beginFade(PalFade::ALL, 1, 0, 16, PalFade::BLACK);
        phase = 1;
        return;
      case 1:
        if (!stage.pal.fadeActive()) phase = 2;
        return;
      case 2:
        own = {};
        down = 0;
        phase = 3;
        return;
      case 3:
        colours = art.colours(key, 1, 5);
        phase = 4;
        return;
      case 4:
        if (timer % 4 == 0) showNextPalette(1, timer / 4 + 5);
        if (++timer > 40) {
          timer = 0;
          phase = 5;
        }
        return;
      case 5:
        if (++timer <= 20) return;
        timer = 0;
        phase = 6;
        own.beginFade(PalFade::ALL, 2, 0, 16, PalFade::BLACK);
        return;
      case 6:
        if (!own.fadeActive()) {
          // Moved only once own has finished its fade to black, so that the jump is not seen.
          down = 256;
          phase = 7;
        }
        return;
      case 7:
        stage.pal.resetFade();
        // Half of 16, so the field comes back half dark; clearing own gives the picture its full
        // light again.
        stage.pal.blend(PalFade::ALL, 8, PalFade::BLACK);
        own = {};
        phase = 8;
        return;
      case 8:
        if (timer % 3 == 0) showNextPalette(1, timer / 3);
        if (++timer == 40) {
          // post() draws later than the black spans, so the picture has to go before the hole
          // opens.
          colours.reset();
          phase = 9;
        }
        return;
      case 9:
        hole_ = true;
        radius_ += std::exchange(grows_, !grows_) ? 4 : -6;
        circle(rows_, W / 2, H / 2, radius_);
        if (radius_ < 9) phase = 10;
        return;
      default:
        // The black palette set below stands for one tick before the effect ends.
        if (full_) {
          done = true;
          return;
        }
        if (speed_ < 1024) speed_ += 128;
        radius_ = std::min(160, radius_ + (speed_ >> 8));
        circle(rows_, W / 2, H / 2, radius_);
        if (radius_ == 160) {
          full_ = true;
          stage.pal.blend(PalFade::ALL, 16, PalFade::BLACK);
        }
    }
  }

  bool hole_ = false, grows_ = false, full_ = false;
  int radius_ = 48, speed_ = 256;
  WindowRows rows_{};
};

struct TorvaneWhiteBars final : Effect {
  using Effect::Effect;
  void tick() override {
    switch (phase) {
      case 0:
        phase = 1;
        break;
      case 1:
        if (finished_ >= 8) {
          stage.pal.blend(PalFade::ALL, 16, PalFade::WHITE);
          phase = 2;
          break;
        }
        for (Bar& bar : bars_) step(bar);
        break;
      case 2:
        phase = 3;
        break;
      default:
        if (++dark_ > 16) goBlack();
    }
  }
  void post(host::Graphics& g, const TransitionView& view) const override {
    const auto fill = [&](float share, host::Color color, host::Quad where) {
      color.a = share;
      g.setColor(color);
      g.rectangle(true, where);
      g.setColor({});
    };
    // The palette is white by now, and black is laid over it in sixteen steps: dark_ at 4 covers a
    // quarter.
    if (phase == 3) {
      fill(float(std::min(dark_, 16)) / 16, {0, 0, 0, 1},
           {float(view.x0), float(view.y0), float(view.x1 - view.x0), float(view.y1 - view.y0)});
      return;
    }
    for (size_t i = 0; i < bars_.size(); ++i) {
      const Bar& bar = bars_[i];
      const int level = std::min(bar.shownFade >> 8, 16), from = view.left(bar.shownX);
      // Bars are 20 rows high; the first and the last reach on to the edges of the view.
      const int top = i == 0 ? view.y0 : int(i) * 20, bottom = i == 7 ? view.y1 : int(i + 1) * 20;
      if (level > 0 && bar.shownX < W)
        fill(float(level) / 16, {1, 1, 1, 1}, {float(from), float(top), float(view.x1 - from), float(bottom - top)});
    }
  }

 private:
  struct Bar {
    int delay = 0, x = W, fade = 0, shownX = W, shownFade = 0, attempts = 0;
    bool gone = false;
  };
  void step(Bar& bar) {
    if (bar.gone) return;
    if (bar.delay) {
      --bar.delay;
      return;
    }
    // What is shown trails x and fade by a step, so a bar finishes in the tick that first shows
    // its end state. x needs 15 steps of 16 and fade 32 steps of 128, so a bar takes 33 ticks
    // after its delay.
    bar.shownX = bar.x;
    bar.shownFade = bar.fade;
    const bool there = !bar.x && bar.fade == 4096;
    bar.x = std::max(0, bar.x - 16);
    bar.fade = std::min(4096, bar.fade + 128);
    if (!there) return;
    const bool last = &bar == &bars_.back();  // it waits for all others, and a little longer
    // attempts counts only once the other seven are through, because || stops early. Eight tries
    // then return and the ninth finishes the bar. It is stepped after the others and so sees their
    // count from the same tick.
    if (last && (finished_ < 7 || bar.attempts++ <= 7)) return;
    ++finished_;
    bar.gone = true;
  }

  std::array<Bar, 8> bars_{Bar{0}, Bar{20}, Bar{15}, Bar{40}, Bar{10}, Bar{25}, Bar{35}, Bar{5}};
  int finished_ = 0, dark_ = 0;
};

}  // namespace

// Signs are found in the table, the rest by name; an unknown name gives nullptr.
std::unique_ptr<TransitionEffect> patternEffect(std::string_view name, const TransitionStage& stage) {
  for (const Sign& sign : SIGNS)
    if (sign.name == name) return std::make_unique<Pattern>(stage, sign);
  if (name == "SEA_TITAN") return std::make_unique<Titan>(stage, "sea_titan");
  if (name == "LAND_TITAN") return std::make_unique<Titan>(stage, "land_titan");
  if (name == "SKY_TITAN") return std::make_unique<SkyTitan>(stage);
  if (name == "WHITE_BARS_FADE") return std::make_unique<TorvaneWhiteBars>(stage);
  return nullptr;
}

}  // namespace gen3::torvane
