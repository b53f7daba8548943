/*
 * Runs the entry motion of a picture and copies each step into the battler's `BattlerPresent`,
 * from which it is drawn. `start` builds a sprite whose callback picks the motion, and `run` then
 * calls `apply` with each new pose. There is one running sprite per position. The callbacks hold
 * `this`, so `reset` must stop them before the object goes, as the destructor does.
 */
#include "gen3/battle_view/dez_motions.hpp"

#include "gen3/audio/audio.hpp"
#include "gen3/session/options.hpp"
#include "gen3/video/handheld.hpp"

namespace gen3 {

void DezMotions::reset() {
  // The slot is emptied before the stop, so it no longer names a sprite that is being ended.
  for (DezAnim::SpriteRef& sprite : running_)
    if (const auto running = std::exchange(sprite, nullptr)) game_.dezAnim->stop(*running);
  tinted_ = {};
}

void DezMotions::start(const Gen3BattleState& st, int position, bool cries) {
  constexpr int NATURES = 25, PAN_MODE = 1, ASIDE = 25;
  const Gen3Battler* who = st.at(position);
  if (!enabled() || !who || !who->dez) return;
  const DezAnim& anim = *game_.dezAnim;
  const int species = who->species ? who->species : who->dez->species;
  // With battle scenes off the sprite still runs, but without animations, so a foe can still cry.
  const bool still = game_.session && !Options::battleScene(*game_.session);
  const DezAnim::SpriteRef sprite = anim.newSprite(species);
  sprite->data[0] = position;
  sprite->data[2] = species;
  if (position % 2 == 0) {
    // From behind, the nature takes part in the choice of motion: a personality of 52 gives 52 %
    // 25 = 2.
    sprite->callback = [&anim, species, still, nature = int(who->dez->personality % NATURES)](DezAnim::Sprite& own) {
      anim.battleBack(own, species, nature, {.noAnimations = still});
    };
  } else {
    sprite->callback = [this, &anim, species, still, cries](DezAnim::Sprite& own) {
      if (!still && anim.hasTwoFramesAnimation(species)) anim.startSpriteAnim(own, 1);
      auto cry = [this](int whose, int) {
        if (game_.audio) game_.audio->playCry(whose, 0, ASIDE);
      };
      anim.battleFront(own, species, !cries, PAN_MODE, {.noAnimations = still, .cry = cry});
    };
  }
  DezAnim::SpriteRef& running = running_[size_t(position)];
  // An older motion must end first, or both would write to the same battler.
  if (running) anim.stop(*running);
  running = sprite;
  anim.run(sprite, {.onStep = [this, position](DezAnim::Sprite& own) { apply(position, own.pose); }});
}

void DezMotions::apply(int position, const DezAnim::Transform& pose) {
  BattlerPresent& who = vm_.present[size_t(position)];
  who.ox = float(pose.x2);
  who.oy = float(pose.y2);
  who.sx = float(pose.sx);
  who.sy = float(pose.sy);
  who.rotation = float(pose.rotation);
  who.invisible = pose.invisible;
  who.dezFrame = pose.frame;
  const int coeff = int(pose.blend * 16);
  bool& tinted = tinted_[size_t(position)];
  // A tint that this motion did not set belongs to a ball and stays. The pose above is applied all
  // the same.
  if (who.ballTint && !tinted) return;
  const auto channel = [](float share) { return int(share * 31 + .5f); };
  who.ballTint.reset();
  tinted = coeff > 0;
  // Packed in five bits per channel, red lowest: shares of 1, 0.5 and 0 become 31, 16 and 0, which
  // is 0x021F. A blend of 0.5 gives 8 sixteenths.
  if (tinted) who.ballTint = Blend{coeff, uint16_t(channel(pose.color.r) | channel(pose.color.g) << 5 | channel(pose.color.b) << 10)};
}

}  // namespace gen3
