// `EffectSheets`: sprite sheets and animations of the small effects on the map, from the cartridge. Sizes and animations are known without
// graphics too, so that an effect lasts as long with a picture as without.
#pragma once

#include <map>
#include <memory>
#include <vector>

#include "base/table.hpp"
#include "host/graphics.hpp"

namespace gen3 {

struct Game;

struct EffectCommand {
  enum class Op : uint8_t { Frame, Jump, Loop, End, Other };
  Op op = Op::Other;
  int number = 0;  // the frame; the command to jump to; the number of repeats
  int duration = 1;
  bool hflip = false, vflip = false;
};
using EffectCommands = std::vector<EffectCommand>;
using EffectAnimation = std::shared_ptr<const EffectCommands>;  // null: none

// An animation that is playing.
class EffectAnim {
 public:
  EffectAnim() = default;
  explicit EffectAnim(EffectAnimation commands, int seek = 0);
  void tick();
  void restart() { *this = EffectAnim(std::move(commands_)); }

  int frame = 0;
  bool hflip = false, vflip = false;
  bool ended = false;   // its last frame stays visible
  bool paused = false;  // set by its owner

 private:
  void enter();
  const EffectCommand* command() const { return commands_ && at_ < commands_->size() ? &(*commands_)[at_] : nullptr; }

  EffectAnimation commands_;
  size_t at_ = 0, loopStart_ = 0;
  int left_ = 1, loopLeft_ = -1;  // −1: none runs
};

struct EffectSheet {
  static constexpr int FEET = 8;  // px at the bottom of a frame that cover a sprite's feet

  Ref<host::Image> image;  // null without graphics
  int w = 0, h = 0, frames = 0;
  std::vector<EffectAnimation> anims;

  std::optional<host::Quad> quad(int frame) const {
    if (frame < 0 || frame >= frames) return {};
    return host::Quad{0, float(frame * h), float(w), float(h)};
  }
  std::optional<host::Quad> feet(int frame) const {
    if (h < FEET || frame < 0 || frame >= frames) return {};
    return host::Quad{0, float(frame * h + h - FEET), float(w), float(FEET)};
  }
  EffectAnimation anim(int number) const { return number >= 0 && size_t(number) < anims.size() ? anims[size_t(number)] : nullptr; }
};

class EffectSheets {
 public:
  struct Size {
    int w = 0, h = 0, frames = 0;
  };
  explicit EffectSheets(Game& game) : game_(game) {}

  bool known();    // the cache has a list of sheets
  bool dunmere();  // … and it is the second family's
  // Null: there is no such sheet. `usual`: its size where the cartridge does not say.
  const EffectSheet* load(std::string_view name, Size usual);
  const EffectSheet* load(std::string_view name) { return load(name, {}); }
  std::string_view nameAt(int index, std::string_view otherwise);  // the sheet's name, by the cartridge's number
  const Table* personLooks();  // the second family's palettes, reflections and shadows of people; null: none
  void invalidate();           // sheets that were returned are no longer valid

 private:
  const Table* manifest();
  Value entry(std::string_view name);
  std::unique_ptr<EffectSheet> read(const std::string& file, const Size& size) const;

  Game& game_;
  Ref<Table> manifest_, personLooks_;
  bool manifestRead_ = false, personLooksRead_ = false;
  std::map<std::string, Value, std::less<>> entries_;
  std::map<std::string, std::unique_ptr<EffectSheet>, std::less<>> sheets_;  // null: it cannot be read
};

// Draws a part of a picture, mirrored within its own box.
void drawFlipped(host::Graphics& graphics, const Ref<host::Image>& image, const host::Quad& quad, float x, float y, bool hflip,
                 bool vflip = false);

}  // namespace gen3
