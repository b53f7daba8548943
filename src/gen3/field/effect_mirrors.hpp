// `EffectMirrors`: people upside down in the water and the ice before their feet, and what of the ground lies over such pictures.
#pragma once

#include "gen3/field/effect_stage.hpp"
#include "gen3/video/ow_sprites.hpp"

namespace gen3 {

class EffectMirrors {
 public:
  enum class Kind { None, Ice, Water };

  explicit EffectMirrors(EffectStage& stage) : stage_(stage), field_(stage.field) {}

  void step() { wobble_ = (wobble_ + 1) % 48; }
  void draw(const EffectEye& eye);
  int drawn() const { return drawn_; }  // in the last frame
  // Draws the ground's middle layer again where it lies over a picture.
  void cover(const host::Rect& area, const EffectEye& eye);
  void invalidate() { recoloured_.clear(); }

  Kind near(Cell now, Cell before, int w, int h) const;  // for somebody of that size
  std::optional<int> paletteTag(int graphicsId, int bridge);
  int scale() const;  // across, on water; 256: none

 private:
  struct Who {
    int graphicsId;
    const OwSprite& sprite;
    OwSprites::Pose pose;
    Cell now, before;    // in cells of the current map
    float x, y, x2, y2;  // px of his cell's corner, and how far from there he is drawn
  };
  void addObject(const ObjectEvent& object, Cell corner, const EffectEye& eye);
  void addPlayer(const EffectEye& eye);
  void draw(const Who& who, const EffectEye& eye);
  void drawWater(const Who& who, const Ref<host::Image>& image, const host::Rect& part, float left, float top, const EffectEye& eye);
  Kind kindAt(Cell cell) const;
  bool reflects(Cell cell) const;
  int bridgeUnder(const Who& who) const;
  const Ref<host::Image>& recoloured(const Who& who, int tag);
  void coverTouched(const EffectEye& eye);
  void drawCover(host::Graphics& graphics, const EffectEye& eye);

  EffectStage& stage_;
  Field& field_;
  int wobble_ = 0, drawn_ = 0;
  bool dunmere_ = false;
  std::vector<Cell> touched_;
  std::map<std::pair<int, int>, Ref<host::Image>> recoloured_;  // by picture and palette; null: it cannot be made
  Ref<host::Shader> mask_;
  bool maskMade_ = false;
};

}  // namespace gen3
