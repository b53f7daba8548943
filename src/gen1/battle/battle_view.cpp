/*
 * Composes one frame of a battle: palettes are resolved first, then the wide layout takes over or
 * the classic 160 by 144 screen is drawn here. With canvases and shaders, boxes and text go into a
 * grey canvas that is coloured by zones, and pictures and sprites follow on top; otherwise all is
 * drawn directly. In the classic layout a white flash and the mods' drawing come last. The stat
 * box is a screen of its own that waits for A or B.
 */
#include "gen1/battle/battle_view.hpp"

#include "base/format.hpp"
#include "gen1/battle/battle_look.hpp"
#include "gen1/battle/timing.hpp"
#include "gen1/battle/wide_battle.hpp"

namespace gen1 {

static constexpr float TEXT_AREA = 96;
static constexpr host::Rect SCREEN{0, 0, 160, 144};

BattleView::BattleView(BattleState& battle)
    : b(battle), theme(&render::Theme::of(battle.game)), r(*battle.game.renderer), g(*theme->graphics) {}

int BattleView::introOffset() const { return b.fx->introSlide * Timing::BATTLE_SLIDE_PX_PER_FRAME; }

void BattleView::draw() {
  resolvePalettes();
  if (BattleLayout(*b.game.options).wide)
    WideBattle(*this).draw();
  else
    drawClassic();
}

void BattleView::drawClassic() {
  g.setColor({});
  // A blank frame ends here, without flash or mod overlay.
  if (b.fx->blank) return g.rectangle(true, SCREEN);
  auto [sx, sy] = b.fx->shake();
  const auto wave = b.fx->wavePhase();
  auto colors = [this](const AnimSprite& sprite, int x, int y) { return spriteColors(sprite, x, y); };
  auto plain = [](const AnimSprite&, int, int) { return SpriteColors(); };
  if (usesColorPipeline()) {
    {
      // The inner scope ends the drawing into the canvas before its surface is read below.
      auto drawing = greys_->draw();
      g.rectangle(true, SCREEN);
      drawBoxes();
      drawTextArea();
      if (wave) {
        baking_ = true;
        r.clip({0, 0, SCREEN.w, TEXT_AREA});
        // Baked without the shake, because `drawZones` moves the whole canvas by it.
        drawPictures(Sides::Both, 0, 0);
        baking_ = false;
      }
    }
    drawZones(wave ? applyWavy(*wave) : greys_->surface, float(sx), float(sy));
    // With waves the pictures are already in the canvas; drawing them again would show them twice.
    if (!wave) {
      host::SavedAll saved(g);
      r.clip({0, 0, SCREEN.w, TEXT_AREA + float(std::max(0, sy))});  // never over the text box, although that shakes too
      drawPictures(Sides::Both, float(sx), float(sy));
    }
    if (!b.fx->fieldCleared) b.fx->drawSprites(*theme, colors);
  } else {
    host::Saved saved(g);
    g.rectangle(true, SCREEN);
    // The shift applies to all that follows, so the pictures get no shake of their own.
    g.translate(float(sx), float(sy));
    drawPictures(Sides::Both, 0, 0);
    drawBoxes();
    if (!b.fx->fieldCleared) b.fx->drawSprites(*theme, plain);
    drawTextArea();
  }
  if (b.fx->whiteFlash()) {
    g.setColor({1, 1, 1, .85f});
    g.rectangle(true, SCREEN);
  }
  drawModOverlay();
}

void BattleView::drawModOverlay() {
  g.setColor({});
  if (b.game.runtime.wantsHook(events::Hook::BattleOverlay))
    render::askMods(b.game.runtime, &g, events::Hook::BattleOverlay, {Ref<BattleState>(&b)});
}

// --- the new stats after a level

StatBox::StatBox(Game& game, Ref<Stats> stats, std::function<void()> onDone, bool keepOpen)
    : game_(game), theme_(&render::Theme::of(game)), stats_(std::move(stats)), onDone_(std::move(onDone)), keepOpen_(keepOpen) {
  screenId = "StatBox";
}

void StatBox::update(double) {
  if (!game_.input->wasPressed("a") && !game_.input->wasPressed("b")) return;
  // Leaving the stack may drop the last other reference, yet `onDone_` is still needed. It runs
  // after the box has left, so it finds the stack without it.
  Ref<StatBox> kept(this);
  theme_->press();
  if (!keepOpen_) core::leave(*game_.stack, this);
  if (onDone_) onDone_();
}

void StatBox::draw() {
  if (!theme_->graphics) return;
  static constexpr std::string_view LABELS[] = {"ATTACK", "DEFENSE", "SPEED", "SPECIAL"};
  theme_->font.drawBox(9, 2, 11, 10);
  theme_->graphics->setColor({0, 0, 0});
  for (int i = 0; i < 4; ++i) {
    theme_->font.draw(game_.strings.lookup(LABELS[i]), 88, float(24 + 16 * i));
    // The first key is skipped, as it has no label here. Each value stands 8 px below its label,
    // and rows are 16 px apart.
    theme_->font.draw(format("%3d", stats_->get(Stats::KEYS[i + 1])).value_or(""), 128, float(32 + 16 * i));
  }
  theme_->graphics->setColor({});
}

}  // namespace gen1
