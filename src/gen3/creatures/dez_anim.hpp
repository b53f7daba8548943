// `DezAnim`: animations of creatures when they appear, in editions whose cache has `front_anims.tdat`. The cartridge only gives a motion's
// name; a word in the name chooses one of a dozen motions written here. For an unknown name the picture stays still.
#pragma once

#include <functional>
#include <memory>

#include "gen3/session/frame_tasks.hpp"
#include "host/graphics.hpp"

namespace gen3 {

class DatasetCache;
class DezPics;

class DezAnim {
 public:
  static constexpr std::string_view FILE = "kivvet/front_anims.tdat";
  static constexpr std::string_view SHEET = "kivvet/pics/front/%d.rgba", SHEET_SHINY = "kivvet/pics/front_shiny/%d.rgba";

  struct Transform {  // applied to the picture about its middle
    double x2 = 0, y2 = 0, sx = 1, sy = 1, rotation = 0;
    bool invisible = false;
    int frame = 0;     // frame of its sheet
    double blend = 0;  // how much of `color` covers it, 0 to 1
    host::Color color{};
  };
  struct Motion {
    std::string_view word;
    int frames;
    void (*at)(double u, Transform& pose);  // 0 to 1
  };

  struct Sprite {
    int species = 0;
    std::array<int, 8> data{};              // for the callback's use
    std::function<void(Sprite&)> callback;  // called once in the first step, to choose the motion
    const Motion* motion = nullptr;
    int delay = 0, clock = 0;
    Ref<Table> cells;  // rows {frame, ticks} of the sheet; null: the first frame stays
    int cell = 1, cellClock = 0;
    std::function<void()> cry;  // called once when the motion begins
    Transform pose;
    int task = 0;
    bool stopped = false;
  };
  using SpriteRef = std::shared_ptr<Sprite>;
  struct Options {
    bool noAnimations = false;
    std::function<void(int species, int pan)> cry;
  };
  struct Handlers {
    std::function<void(Sprite&)> onStep, onDone;
  };

  // Without `tasks` the caller steps sprites itself, as the storage box does with tables of other editions.
  explicit DezAnim(Ref<Table> tables, FrameTasks* tasks = nullptr, DezPics* pics = nullptr)
      : tables_(std::move(tables)), tasks_(tasks), pics_(pics) {}
  static Ref<Table> load(DatasetCache& cache);  // null: this edition has no such animations

  bool enabled() const { return bool(tables_); }
  bool hasFrontAnimation(int species) const;
  bool hasTwoFramesAnimation(int species) const;  // a second frame is shown during the motion

  SpriteRef newSprite(int species) const;
  void battleFront(Sprite& sprite, int species, bool noCry, int panMode, const Options& options) const;
  void battleBack(Sprite& sprite, int species, int nature, const Options& options) const;  // the motion depends on the nature
  void summary(Sprite& sprite, int species, bool noCry, const Options& options) const;
  void startSpriteAnim(Sprite& sprite, int number) const;  // 0: back to the first frame

  void run(const SpriteRef& sprite, Handlers handlers) const;  // once in each logic step
  static void step(Sprite& sprite);
  static bool done(const Sprite& sprite);
  static bool busy(const Sprite& sprite) { return !done(sprite); }
  void stop(Sprite& sprite) const;

  Ref<host::Image> framePic(int species, int frame, bool shiny) const;
  static void draw(host::Graphics& graphics, const Sprite& sprite, const Ref<host::Image>& image, float x, float y, float scale);

 private:
  void begin(Sprite& sprite, int species, const Motion* motion, std::function<void()> cry, bool still) const;

  Ref<Table> tables_;
  FrameTasks* tasks_;
  DezPics* pics_;
};

}  // namespace gen3
