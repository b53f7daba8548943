// `EffectStage`: what the map effects of both families share: the ground under the avatar, sheets, sounds, and pictures that are sorted
// among people for a frame.
#pragma once

#include <span>

#include "gen3/field/effect_sheets.hpp"
#include "gen3/field/field_actor.hpp"
#include "gen3/session/behaviors.hpp"
#include "gen3/session/cells.hpp"

namespace gen3 {

class Field;

struct EffectCamera {  // the world's pixel in the picture's left top corner
  float x = 0, y = 0;
};

// Kinds of ground that have an effect of their own, such as footprints or reflections.
enum class Floor {
  Reflective,
  KestmarReflective,
  Ice,
  ShortGrass,
  Sand,
  DeepSand,
  Footprints,
  Seaweed,
  TallGrass,
  LongGrass,
  Pond,
  Puddle,
  Shallow,
  ShallowFlowing,
  CityWater,
  LowBridge,
  MiddleBridge,
  HighBridge
};
bool isFloor(Behaviors::Id id, Floor kind);

struct EffectGround {  // the avatar's position at the last step
  std::string mapId;
  bool known = false, moving = false;
  Cell at, from;  // the cell that the avatar stands on or enters; the one that it leaves
  bool jumped = false, landing = false;
  bool shallow = false, hot = false;  // the avatar is staying in such water

  // True once for each stay: when the current and the previous cell are both such ground for the first time.
  static bool beginsStay(bool& flag, bool here, bool before) {
    const bool was = std::exchange(flag, here && before);
    return flag && !was;
  }
};

struct EffectPicture {
  Ref<host::Image> image;
  host::Quad quad;
  float x = 0, y = 0;  // px in the world
  bool hflip = false, vflip = false;
  float alpha = 1;
};

struct EffectStage {
  explicit EffectStage(Field& field);

  Field& field;
  EffectSheets sheets;
  EffectGround ground;

  host::Graphics* graphics() const;  // null: there are none
  void play(std::string_view effect, int otherwise) const;
  void draw(const EffectPicture& picture, const EffectCamera& camera) const;
  void draw(const EffectSheet* sheet, int frame, float x, float y, const EffectCamera& camera, bool hflip = false,
            bool vflip = false) const;

  // Pictures that are sorted among the people of one frame. `add` returns null if the sheet has no image.
  void newFrame() { pictures_.clear(); }
  FieldActor* add(std::vector<FieldActor>& actors, std::string_view kind, EffectPicture picture);

 private:
  std::vector<EffectPicture> pictures_;
};

}  // namespace gen3
