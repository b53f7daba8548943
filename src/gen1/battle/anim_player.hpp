// `AnimPlayer`: plays the animations of moves and balls, from the edition's `battle_anims`. Starting one compiles it into steps of tiles
// and a list of timed events; playing only advances through them. Keeps time without graphics, too.
#pragma once

#include <set>

#include "base/function_ref.hpp"
#include "base/result.hpp"
#include "gen1/battle/anim_shapes.hpp"
#include "render/palette_fx.hpp"

namespace render {
struct Theme;
}

namespace gen1 {

struct AnimEvent {
  int frame;
  std::string effect, sound;  // the name of an effect, or the move whose sound starts
};

// The colours of a tile's shades 1 to 3 inside the 8 × 8 cell of the screen at x, y; none: the sheet's greys.
using SpriteColors = std::optional<std::array<render::Rgb, 3>>;
using SpriteColorsAt = FunctionRef<SpriteColors(const AnimSprite& sprite, int x, int y)>;

class AnimPlayer {
 public:
  explicit AnimPlayer(Value data) : data_(std::move(data)) {}

  struct Options {
    std::optional<int> shakes{};  // how often a ball rocks; none: everything plays once
    bool ballFlicker = false;     // a better ball, while it is thrown
  };
  // An id without a record is over at once; a failure says what the tables lack.
  Result<> start(std::string_view id, bool attackerIsPlayer, const Options& options);
  void update();  // one frame
  bool isDone() const { return stepIndex_ >= steps_.steps.size(); }
  std::span<const AnimEvent> pollEffects();  // events due by now, each returned once

  std::span<const AnimSprite> sprites() const;   // of the current step
  std::vector<AnimSprite> finalSprites() const;  // of the last step: these stay on the screen
  const AnimSteps& steps() const { return steps_; }

  void drawSprites(render::Theme& theme, std::span<const AnimSprite> sprites, SpriteColorsAt colors);

 private:
  struct Block;
  struct Run;
  struct Sheet {
    std::string path;  // empty: no sheet
    int tiles = 0, columns = 1;
  };
  void compile(Run& run, const Value& animation);
  void loadTileset(Run& run, int tileset);
  void playEffect(Run& run, std::string_view effect);
  void playSubanimation(Run& run, const Value& row);
  void playBlock(Run& run, const Block& block);
  void afterBlock(Run& run, int left);
  void flash(Run& run);
  void addEvent(std::string_view effect, std::string_view sound = {});
  void warnOnce(const std::string& key, std::string_view format, const Value& a, const Value& b = {});
  const Sheet& sheet(int tileset);

  Value data_;
  AnimSteps steps_;
  std::vector<AnimEvent> events_;
  size_t stepIndex_ = 0, eventCursor_ = 0;
  int stepLeft_ = 0, elapsed_ = 0;
  std::map<int, Sheet> sheets_;
  std::set<std::string> warned_;
};

}  // namespace gen1
