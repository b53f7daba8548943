// `ShaderFX`: filters that make the window look like an old panel. They work on the finished frame, in its real pixels.
#pragma once

#include "host/graphics.hpp"

namespace render {

class ShaderFX {
 public:
  struct Preset {
    std::string_view id, label, light;  // `light`: how bright each px is, as shader code
  };
  static std::span<const Preset> presets();  // the first is "off"

  explicit ShaderFX(host::Graphics* graphics) : graphics_(graphics) {}
  bool active() const { return bool(shader_); }
  void deactivate() { shader_ = {}; }  // until options are applied again
  // True: the stored preset no longer works and was set to "off"; the caller writes the options.
  bool applyOptions(Table& options);
  const std::optional<std::string>& lastError() const { return error_; }

  struct Grid {          // the handheld's pixels, in px of the target
    float scale = 1;     // px per pixel
    float x = 0, y = 0;  // a corner
  };
  // Draws a picture of the target's size. What lies below shows through its holes, so several layers may follow each other.
  void render(const Ref<host::Surface>& frame, const Grid& grid);

 private:
  host::Graphics* graphics_;
  Ref<host::Shader> shader_;
  std::optional<std::string> error_;
};

}  // namespace render
