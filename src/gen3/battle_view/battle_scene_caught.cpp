#include "gen3/battle_view/battle_scene_caught.hpp"

#include "gen3/creatures/kivvet.hpp"

namespace gen3 {

static constexpr int FIRST_PICTURE = 16;  // row of the palette

// In the kestmar family the picture stands still; in the dunmere family it slides to the middle from its place on the creature's page.
void CaughtScene::begin(const PicRequest& who) {
  const bool dunmere = ui_.game.profile().dunmere();
  shown_ = dunmere ? Shown{who, 48, 56} : Shown{who, 120, 64};
  fade_ = {};
  fade_.beginFade(dunmere ? PalFade::BG : PalFade::BG | 1u << FIRST_PICTURE, 0, 16, 0, PalFade::BLACK);
}

bool CaughtScene::update() {
  if (!shown_) return true;
  auto towards = [](int& at, int goal, int step) { at += std::clamp(goal - at, -step, step); };
  towards(shown_->x, 120, 2);
  towards(shown_->y, ui_.game.profile().dunmere() ? 80 : 64, 1);
  fade_.updateFade();
  return !fade_.fadeActive();
}

void CaughtScene::draw(bool panel) {
  if (!shown_ || !ui_.graphics) return;
  fx_.draw(
      [&] {
        chrome_.terrain(backdrop_.pictureName());
        if (panel) chrome_.panel(BattleChrome::Panel::Words);
      },
      fade_.fx(0));
  DezPics* pics = ui_.game.kivvet ? ui_.game.kivvet->pics : nullptr;
  const Ref<host::Image> picture = pics ? pics->frontPic(shown_->who) : nullptr;
  if (!picture) return;
  fx_.draw([&] { ui_.graphics->draw(picture, float(shown_->x), float(shown_->y), {.ox = 32, .oy = 32}); }, fade_.fx(FIRST_PICTURE));
}

}  // namespace gen3
