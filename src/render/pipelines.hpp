// `Pipelines`: passes over the finished frame that mods bring, as rows of `render_pipelines`: {label, levels = highest one, key = digit,
// world = true when it replaces the look of the world,
//  gate(top, world)?, update(dt)?, present(canvas, info)?}
#pragma once

#include "events/runtime.hpp"
#include "host/graphics.hpp"
#include "render/frame_hooks.hpp"

namespace render {

class Tilt;

class Pipelines {
 public:
  Pipelines(events::Runtime& runtime, Tilt& tilt) : runtime_(runtime), tilt_(tilt) {}

  void install(const Table& data);  // the merged dataset; before the first frame
  void applyOptions(const Value& options);
  void syncOptions(Table& options) const;
  void update(double dt);
  bool hotkey(std::string_view key, const Value& top, const Value& world);  // true: taken

  bool wantsPresent() const;
  // The processed frame, or the same one. A pipeline that fails is off from then on.
  Ref<host::Surface> present(host::Graphics& graphics, Ref<host::Surface> frame, const Ref<FrameViewport>& info);

 private:
  struct Pipeline {
    Value id, record;
    bool broken = false;
  };
  int level(const Pipeline& pipeline) const;
  bool worldTaken() const;
  std::optional<Results> run(Pipeline& pipeline, const char* operation, Args arguments, bool draws = false);

  events::Runtime& runtime_;
  Tilt& tilt_;
  std::vector<Pipeline> pipelines_;
  Ref<Table> levels_ = table();  // by id; levels of mods that are absent now are kept
};

}  // namespace render
