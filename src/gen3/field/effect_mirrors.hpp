// `EffectMirrors`: reflections of people in water and ice, and the parts of the ground that cover them.
#pragma once

#include "gen3/field/effect_stage.hpp"
#include "gen3/video/ow_sprites.hpp"

namespace gen3 {

class EffectMirrors {
 public:
  enum class Kind { None, Ice, Water };

  explicit EffectMirrors(EffectStage& stage) : stage_(stage), field_(stage.field) {}

  void step() { wobble_ = (wobble_ + 1) % 48; }
  void draw(const EffectCamera& camera);
  int drawn() const { return drawn_; }  // in the last frame
  // Draws the ground's middle layer again where it covers a reflection.
  void cover(const host::Rect& area, const EffectCamera& camera);
  void invalidate() { recoloured_.clear(); }

  Kind reflectionNear(Cell now, Cell before, int w, int h) const;  // what reflects a sprite of that size
  std::optional<int> paletteTag(int graphicsId, int bridge);
  int scale() const;  // horizontal scale on water, in 256ths; 256: unscaled

 private:
  struct ReflectedSprite {
    int graphicsId;
    const OwSprite& sprite;
    OwSprites::Pose pose;
    Cell now, before;    // in cells of the current map
    float x, y, x2, y2;  // px of the cell's corner; the sprite's offset from there
  };
  void addObject(const ObjectEvent& object, Cell corner, const EffectCamera& camera);
  void addPlayer(const EffectCamera& camera);
  void draw(const ReflectedSprite& who, const EffectCamera& camera);
  void drawWater(const ReflectedSprite& who, const Ref<host::Image>& image, const host::Rect& part, float left, float top,
                 const EffectCamera& camera);
  Kind kindAt(Cell cell) const;
  bool reflects(Cell cell) const;
  int bridgeUnder(const ReflectedSprite& who) const;
  const Ref<host::Image>& recoloured(const ReflectedSprite& who, int tag);
  void coverReflections(const EffectCamera& camera);
  void drawCover(host::Graphics& graphics, const EffectCamera& camera);

  EffectStage& stage_;
  Field& field_;
  int wobble_ = 0, drawn_ = 0;
  bool dunmere_ = false;
  std::vector<Cell> reflectionCells_;
  std::map<std::pair<int, int>, Ref<host::Image>> recoloured_;  // by picture and palette; null: it cannot be made
  Ref<host::Shader> mask_;
  bool maskMade_ = false;
};

}  // namespace gen3
