// `Animation`: a creature moves as it does on the summary of the edition that has such pictures. Everybody else stands still.
#pragma once

#include <memory>

#include "box/creature_pictures.hpp"
#include "gen3/creatures/dez_anim.hpp"

namespace box {

// Whose pictures move, as that edition's cache says. Read on first use.
class MovingPictures {
 public:
  static constexpr const char* EDITION = "torvane";

  explicit MovingPictures(Catalog::Read read) : read_(std::move(read)) {}
  const gen3::DezAnim& player();
  void reset() { player_.reset(); }

 private:
  Catalog::Read read_;
  std::optional<gen3::DezAnim> player_;
};

class Animation {
 public:
  static constexpr size_t MOST_FRAMES = 15;

  static std::unique_ptr<Animation> of(CreaturePictures& pictures, MovingPictures& moving, const Value& entry);  // null: it stands still
  bool update(double dt);                                                                                        // true: it moved
  bool draw(host::Graphics& graphics, float x, float y, float size) const;  // false: there is nothing to draw

 private:
  gen3::DezAnim::SpriteRef sprite_;
  Ref<host::Image> still_;
  std::vector<Ref<host::Image>> frames_;
  double elapsed_ = 0;
};

}  // namespace box
