/*
 * Runs the effect on a clock of frames: `begin` remembers the creature, `update` advances until it
 * answers true, and `draw` paints the streaks where `update` has moved them. The sound comes at 4,
 * the streaks start at 5, and the end follows at least four frames after the last has left. If the
 * creature is replaced or hidden meanwhile, `isCurrent` fails and everything is dropped.
 */
#include "gen3/battle_view/level_up_streaks.hpp"

#include "base/logger.hpp"
#include "gen3/audio/audio.hpp"

namespace gen3 {

static constexpr int COUNT = 18, SOUND = 4, REST = 4, RISE = 64;  // `SOUND` and `REST` in frames, `RISE` in px

bool LevelUpStreaks::begin(int position, bool onField) {
  reset();
  const Gen3BattleState* st = screen_.state();
  if (!st || !st->at(position) || game_.profile().dunmere() || !middleOf_(position)) return false;
  position_ = position;
  onField_ = onField;
  who_ = st->at(position);
  dez_ = who_->dez;
  return true;
}

void LevelUpStreaks::reset() {
  who_ = nullptr;
  dez_ = nullptr;
  canvas_ = nullptr;
  streaks_.clear();
  clock_ = made_ = gone_ = 0;
}

bool LevelUpStreaks::isCurrent() const {
  const Gen3BattleState* st = screen_.state();
  return who_ && st && st->at(position_) == who_.get() && who_->dez == dez_ && st->isPresent(position_) && middleOf_(position_);
}

bool LevelUpStreaks::update() {
  if (!isCurrent()) {
    reset();
    return true;
  }
  // `far` counts sixteenths: a streak goes once it is past 1024, at a speed of 32 to 95 a frame.
  std::erase_if(streaks_, [](Streak& one) { return (one.far += one.speed()) > 16 * RISE; });
  // The clock stands at 1 until the message is read; after that, only the end waits for the
  // dialog.
  if (clock_ == 1 && screen_.dialogPending()) return false;
  if (++clock_ < SOUND) return false;
  if (clock_ == SOUND) {
    if (game_.audio) game_.audio->playSe("SE_DUNLOW_SHOP");
    from_ = *middleOf_(position_);
    if (!hasArt() && !std::exchange(warned_, true))
      Logger::warn("[game3/level_up_streaks] native KESTMAR streak art missing; reimport battle animations");
    return false;
  }
  if (!gone_) {
    if (onField_ && hasArt() && made_ < COUNT) {
      // One on each odd frame: the first at 5, the eighteenth at 39.
      if (clock_ % 2) streaks_.push_back({.number = ++made_});
    } else if (streaks_.empty()) {
      // Off the field or without art this is reached at frame 5, so there is only the sound.
      gone_ = clock_;
    }
    return false;
  }
  if (clock_ - gone_ < REST || screen_.dialogPending()) return false;
  reset();
  return true;
}

void LevelUpStreaks::draw() {
  constexpr int W = 240, H = 160, LEFT = 4, TOP = 8;
  host::Graphics* g = game_.ui ? game_.ui->graphics : nullptr;
  if (!g || streaks_.empty() || !vm_.pack || !isCurrent()) return;
  const Ref<host::Image>& picture = vm_.pack->streak(*g);
  if (!canvas_ || !canvas_->alive()) canvas_ = g->newCanvas({.width = W, .height = H});
  if (!picture || !canvas_) return;
  // Streaks further down are drawn later, over those above; at the same height the older one lies
  // on top.
  std::ranges::sort(streaks_, [](const Streak& a, const Streak& b) { return std::pair(a.y(), -a.number) < std::pair(b.y(), -b.number); });
  {
    // The streaks are gathered on one canvas first, so that the scene is shaded once where they
    // overlap.
    const host::SavedAll saved(*g);
    g->setTarget(canvas_);
    g->setScissor({});
    g->origin();
    g->clear({0, 0, 0, 0});
    for (const Streak& one : streaks_)
      if (one.far) g->draw(picture, from_.x + float(one.x()), from_.y + float(one.y()), {.ox = LEFT, .oy = TOP});
  }
  // The black pass leaves 6/16 of the scene, the next adds light: an opaque pixel ends as scene *
  // 6/16 + streak * 12/16.
  g->setColor({0, 0, 0, 10.f / 16});
  g->draw(canvas_, 0, 0);
  g->setBlend(host::Blend::Add);
  g->setColor({1, 1, 1, 12.f / 16});
  g->draw(canvas_, 0, 0);
  g->setBlend(host::Blend::Alpha);
  g->setColor({});
}

}  // namespace gen3
