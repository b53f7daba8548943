// `Fx`: what the handheld did to a whole layer by changing its palette (fade, grey, brighten), and its blend of two layers, for
// anything that is drawn. Without graphics or shaders the drawing itself remains.
#pragma once

#include <optional>

#include "base/function_ref.hpp"
#include "host/graphics.hpp"

namespace gen3 {

struct FxParams {
  using Color = std::array<float, 3>;  // 0 to 31
  struct ObjWin {                      // where this picture is opaque, its own coefficient counts
    Ref<host::Surface> image;
    float x = 0, y = 0, w = 0, h = 0;  // the area over which it is stretched
    float bldy = 0;
  };

  float y = 0;  // sixteenths towards `color`
  Color color{0, 0, 0};
  bool gray = false;
  float bldy = 0;                // sixteenths towards white
  std::optional<int> band = {};  // instead: a bright row of the target, fading above and below
  std::optional<ObjWin> objWin = {};
};

struct BlendParams {  // sixteenths of the layer, and of what lies below it
  float eva = 0, evb = 0;
};

class Fx {
 public:
  static constexpr FxParams::Color WHITE{31, 31, 31}, BLACK{0, 0, 0};

  explicit Fx(host::Graphics* graphics) : graphics(graphics) {}
  host::Graphics* const graphics;  // may be null

  static bool active(const std::optional<FxParams>& fx, const std::optional<BlendParams>& blend);
  // `draw` runs twice for a blend, and paints the same both times.
  void draw(FunctionRef<void()> draw, const std::optional<FxParams>& fx, const std::optional<BlendParams>& blend = {});
  void withClip(const std::optional<host::Rect>& clip, FunctionRef<void()> draw);  // in the target's px

 private:
  const Ref<host::Shader>& shader();
  void send(const FxParams& fx);

  std::optional<Ref<host::Shader>> shader_;
};

}  // namespace gen3
