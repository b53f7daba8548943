// `ScreenLook`: what a screen of generation 2 wants around its page. `drawWidescreen` paints surround AND page, from the area's corner, in
// units of the window; `draw` paints the page alone, in pixels of the handheld.
#pragma once

#include <optional>
#include <string_view>
#include <utility>

#include "core/state_stack.hpp"
#include "host/graphics.hpp"

namespace gen2 {

struct ScreenLook {
  virtual ~ScreenLook() = default;
  virtual bool drawsWidescreen() const { return false; }
  virtual bool hasWidescreen() const { return drawsWidescreen(); }  // it can, even if it does not ask for it now
  virtual void drawWidescreen(float /*w*/, float /*h*/) {}
  virtual std::optional<host::Color> paperColor() const { return {}; }  // of text boxes over it; none: white

  // Only for battles.
  virtual std::string_view bgMode() const { return {}; }  // "white" "black" "world"; empty: no battle
  virtual float worldDim() const { return 0.55f; }
  virtual std::optional<std::pair<int, int>> panelSize() const { return {}; }  // other than the handheld's
  virtual std::optional<float> battlePanelScale(float /*w*/, float /*h*/) const { return {}; }
  virtual bool extendedHUD() const { return false; }
};

// The look of a mod's screen: the same names, as fields of its table.
class ModLook final : public ScreenLook {
 public:
  ModLook() = default;
  ModLook(events::Runtime& runtime, Ref<Table> fields) : runtime_(&runtime), fields_(std::move(fields)) {}
  explicit operator bool() const { return bool(fields_); }

  bool drawsWidescreen() const override { return hasWidescreen() && fields_->get("drawsWidescreen").truthy(); }
  bool hasWidescreen() const override { return fields_->get("drawWidescreen").isFunction(); }
  void drawWidescreen(float w, float h) override {
    runtime_->runDrawing(fields_->get("drawWidescreen"), std::array<Value, 3>{fields_, w, h});
  }
  std::optional<host::Color> paperColor() const override {
    const Value& color = fields_->get("paperColor");
    if (!color.isTable()) return {};
    return host::Color{float(color[1].number()), float(color[2].number()), float(color[3].number())};
  }
  std::string_view bgMode() const override { return fields_->get("bgMode").text(); }
  float worldDim() const override { return float(std::clamp(fields_->get("BG_WORLD_DIM").number(0.55), 0.0, 1.0)); }
  std::optional<std::pair<int, int>> panelSize() const override {
    const Value& size = fields_->get("panelSize");
    return size.isTable() ? std::optional(std::pair(size[1].whole(), size[2].whole())) : std::nullopt;
  }
  std::optional<float> battlePanelScale(float, float) const override {
    const Value& scale = fields_->get("battlePanelScale");
    return scale.isNumber() ? std::optional(float(scale.number())) : std::nullopt;
  }
  bool extendedHUD() const override { return fields_->get("extendedHUD").truthy(); }

 private:
  events::Runtime* runtime_ = nullptr;
  Ref<Table> fields_;
};

// What any state on the stack says about itself, whether the program's or a mod's.
class LookOf {
 public:
  LookOf() = default;
  LookOf(const core::ScreenState* state, events::Runtime& runtime)
      : state(state), own_(dynamic_cast<ScreenLook*>(const_cast<core::ScreenState*>(state))) {
    if (state && !own_ && state->extraFields) mods_ = {runtime, state->extraFields};
  }
  explicit operator bool() const { return own_ || mods_; }
  ScreenLook* operator->() { return own_ ? own_ : &mods_; }

  const core::ScreenState* state = nullptr;

 private:
  ScreenLook* own_ = nullptr;
  ModLook mods_;
};

}  // namespace gen2
