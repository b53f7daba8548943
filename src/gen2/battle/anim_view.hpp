// `AnimView`: shows battle animations of generation 2. It steps the runner, catches its errors, and combines background, battlers and
// sprites line by line, as the handheld did, into one picture of 160 × 144. Without graphics it keeps the same time.
#pragma once

#include <set>

#include "gen2/battle/anim_runner.hpp"
#include "host/graphics.hpp"
#include "render/palette_fx.hpp"

namespace gen2 {

// What the battle screen provides while an animation runs. Greys of pictures stand for the colours of a palette, lightest first; any other
// colour shows as it is until an effect changes its shade.
struct AnimStage {
  // The battler's picture, or what an animation shows in its place; none: there is no battler.
  std::function<std::optional<host::ImageData>(bool playersSide, const PicOverride& instead)> picture;
  Sides<render::Palette> colors = {render::PaletteFX::GRAYS, render::PaletteFX::GRAYS};
  std::function<std::optional<host::ImageData>(std::string_view path)> sheet;    // a file of the edition
  std::function<std::optional<render::Palette>(std::string_view name)> palette;  // "PAL_BATTLE_OB_GRAY" …; none: greys
  std::function<host::ImageData()> boxes{};  // names, bars and message, 160 × 144; clear in between. Called only when a picture is needed
};

class AnimView {
 public:
  void start(AnimOptions options, AnimStage stage);  // `options.env.animId` says which one
  void strobe();                                     // its sprites flash between two colours
  bool step();                                       // one logic step; false: it is over
  bool running() const { return runner_ && !runner_->stopped; }
  const host::ImageData& compose();  // the picture of this moment
  // The sprites that stay after their animation until the next one starts, on clear ground; null: none.
  const host::ImageData* left();
  void draw(host::Graphics& graphics);  // the running animation, or the sprites that the last one left, over whatever was drawn

 private:
  struct Dot {              // a pixel of a picture or of the background
    uint8_t color = 0;      // 0 to 3
    uint8_t owner = BOXES;  // whose palette it uses
    bool clear = true;
    host::Pixel own{255, 255, 255};  // its colour without any effect
  };
  enum : uint8_t { BOXES, PLAYER, ENEMY };
  struct Place {
    int x, y, size;
  };
  struct Battler {
    PicOverride shown;
    std::vector<Dot> dots;  // size × size pixels of its place
  };
  static Dot dotOf(host::Pixel pixel, uint8_t owner, const render::Palette& colors);
  static Place placeOf(bool player) { return player ? Place{16, 48, 48} : Place{96, 0, 56}; }

  void takePicture(bool player);
  void loadNewSheets();
  void paintBattler(bool player);
  void paintLine(int y);
  void paintSprites();
  const std::optional<host::ImageData>& sheet(const Value& name);
  const render::Palette& spriteColors(const Value& name);

  AnimStage stage_;
  Value gfx_;
  std::unique_ptr<AnimRunner> runner_;
  Sides<Battler> battlers_;
  std::array<std::array<uint8_t, 64>, 256> tiles_{};  // colours; clear is 0
  size_t laid_ = 0;                                   // sheets that are in `tiles_` already
  std::vector<std::pair<Value, std::optional<host::ImageData>>> sheets_;
  std::vector<std::pair<Value, render::Palette>> spriteColors_;
  std::vector<Dot> boxes_, plane_;
  std::vector<uint8_t> behind_;  // colour of the background under each pixel
  host::ImageData picture_{160, 144};
  Ref<host::Image> image_;
  std::set<std::string, std::less<>> failed_;  // animations whose failure is in the log already
};

}  // namespace gen2
