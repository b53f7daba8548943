// `Animation`: the animated front picture of a stored creature, as on the summary screen of the edition that has such animations. Species
// without one stand still.
#pragma once

#include <memory>

#include "box/creature_pictures.hpp"
#include "gen3/creatures/dez_anim.hpp"

namespace box {

// Which species are animated, from that edition's cache. Read on first use.
class AnimatedSpecies {
 public:
  static constexpr const char* EDITION = "torvane";

  explicit AnimatedSpecies(Catalog::Read read) : read_(std::move(read)) {}
  const gen3::DezAnim& player();
  void reset() { player_.reset(); }

 private:
  Catalog::Read read_;
  std::optional<gen3::DezAnim> player_;
};

class Animation {
 public:
  static constexpr size_t MAX_FRAMES = 15;

  static std::unique_ptr<Animation> of(CreaturePictures& pictures, AnimatedSpecies& moving, const Value& entry);  // null: not animated
  bool update(double dt);                                                   // true: the picture has changed
  bool draw(host::Graphics& graphics, float x, float y, float size) const;  // false: there is no picture

 private:
  gen3::DezAnim::SpriteRef sprite_;
  Ref<host::Image> still_;
  std::vector<Ref<host::Image>> frames_;
  double elapsed_ = 0;
};

}  // namespace box
