// `FieldView`: the picture of the map: ground, people in their order, what lies over their heads, darkness.
#pragma once

#include "gen3/field/field_actor.hpp"
#include "gen3/session/layout_native.hpp"
#include "gen3/video/display.hpp"

namespace gen3 {

class Field;

class FieldView final : public TileLayer {
 public:
  explicit FieldView(Field& field);
  ~FieldView() override;

  void draw(const FieldPass& pass);
  void invalidate();  // every picture is made anew
  int viewW() const { return viewW_; }
  int viewH() const { return viewH_; }
  void setCameraPanning(float x, float y) { panX_ = x, panY_ = y; }
  float cameraPanX() const { return panX_; }
  float cameraPanY() const { return panY_; }

  void invalidateLayoutCell(const LayoutNative& layout, int x, int y) override;
  void invalidateLayer() override;

  // --- darkness (field_view_flash.cpp)
  void setFlashLevel(int level);  // 0: light
  int getFlashLevel() const { return flashLevel_; }
  int maxFlashLevel() const;
  int radiusForLevel(int level) const;
  void setFlashRadius(std::optional<int> radius) { radius_ = radius; }
  std::optional<int> flashRadius() const;  // none: it is light
  bool animateFlashLevel(int from, int to);
  int setDefaultFlashLevel(std::string_view map);
  bool setBgPaletteOverride(int slot, std::span<const host::Pixel> colours);  // empty: its own again

 private:
  Field& field_;
  int viewW_ = 240, viewH_ = 160;
  float panX_ = 0, panY_ = 0;
  int flashLevel_ = 0;
  std::optional<int> radius_;
  struct Picture;
  std::unique_ptr<Picture> picture_;
};

}  // namespace gen3
