/*
 * Plays the front animation of a creature's picture. `AnimatedSpecies::player` loads the animation
 * tables on first use, `Animation::of` prepares a sprite and its pictures or declines with null,
 * `update` advances the sprite in fixed steps, and `draw` shows the picture for its current frame.
 */
#include "box/animation.hpp"

#include <cmath>

#include "base/save_serializer.hpp"
#include "gen3/creatures/kivvet.hpp"

namespace box {

static constexpr double STEP = 1 / 60.0;

const gen3::DezAnim& AnimatedSpecies::player() {
  if (player_) return *player_;
  SaveSerializer::Limits limits;
  limits.allowArray = true;
  const auto text = read_(std::string(EDITION) + "/data/generated/gba/" + std::string(gen3::DezAnim::FILE));
  const auto read = text ? SaveSerializer::decode(*text, limits) : fail("");
  Ref<Table> tables = read ? *read : nullptr;
  // One missing part discards all the tables. The result is kept either way, so a failed read is
  // not tried again.
  for (const char* part : {"species", "lists", "functions", "animIds", "animDelays"})
    if (tables && !tables->get(part).isTable()) tables = nullptr;
  return player_.emplace(tables);
}

std::unique_ptr<Animation> Animation::of(CreaturePictures& pictures, AnimatedSpecies& moving, const Value& entry) {
  const Value display = entry["display"];
  if (entry["dez"]["isEgg"].truthy() || display["egg"].truthy()) return nullptr;
  const CreaturePictures::Art* art = pictures.of(entry);
  if (!art || art->version != AnimatedSpecies::EDITION || !art->front) return nullptr;
  const gen3::DezAnim& player = moving.player();
  const int species = art->dez->get("species").whole();
  if (!player.hasFrontAnimation(species)) return nullptr;

  auto made = std::make_unique<Animation>();
  made->still_ = art->front;
  made->sprite_ = player.newSprite(species);
  player.summary(*made->sprite_, species, false, {});
  // With a single frame `frames_` stays empty, and `draw` falls back to `still_`.
  if (!player.hasTwoFramesAnimation(species)) return made;
  const int picture = gen3::Kivvet::picSpecies(species, Catalog::personalityOf(art->dez));
  made->frames_ = pictures.frames(art->version, picture, display["shiny"].truthy(), MAX_FRAMES);
  return made;
}

bool Animation::update(double dt) {
  if (gen3::DezAnim::done(*sprite_)) return false;
  // Time short of a step is carried over: 0.04 s runs two steps and keeps about 0.007 s. The clamp
  // limits the catching up after a long pause to about 15 steps.
  elapsed_ += std::clamp(dt, 0.0, 0.25);
  bool moved = false;
  for (; elapsed_ >= STEP && !gen3::DezAnim::done(*sprite_); elapsed_ -= STEP) {
    gen3::DezAnim::step(*sprite_);
    moved = true;
  }
  return moved;
}

bool Animation::draw(host::Graphics& graphics, float x, float y, float size) const {
  const size_t frame = size_t(sprite_->pose.frame);  // frame 0 is the still picture
  const Ref<host::Image>& image = frame >= 1 && frame <= frames_.size() ? frames_[frame - 1] : still_;
  if (!image || !image->alive()) return false;  // lost together with the display
  float scale = size / 64;
  // Enlarging uses whole factors only: size 150 is drawn at 2, while size 48 keeps 0.75.
  if (scale >= 1) scale = std::floor(scale);
  graphics.setColor({});
  gen3::DezAnim::draw(graphics, *sprite_, image, std::floor(x + size / 2), std::floor(y + size / 2), scale);
  return true;
}

}  // namespace box
