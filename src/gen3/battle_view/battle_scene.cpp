/*
 * Draws a battle frame from back to front, so that whatever comes later covers what came before.
 * `draw` either hands the frame to the scene of a catch or draws the field, then the boxes, ball
 * trays, panel, dimming and black bars. The field interleaves trainers and battlers with the bands
 * of particles, in the order that `host_.vm.places` gives. Positions and pictures are read anew
 * from `host_.vm.stage` in each frame; only the ball sheet's description and a path buffer are
 * kept here.
 */
#include "gen3/battle_view/battle_scene.hpp"

#include <charconv>

namespace gen3 {

static constexpr int WIDTH = 240, HEIGHT = 160, SIDE = 64;

// Members are built in the order of their declaration: `effects` and `chrome` must stay ahead of
// the parts that take them, and `backdrop` ahead of `caught`.
BattleScene::BattleScene(Ui& ui, AnimHost& host)
    : effects(ui.graphics),
      chrome(ui),
      backdrop(ui, chrome, host, effects),
      battlers(ui, host.vm, effects),
      boxes(ui, chrome, host.vm, effects),
      menus(ui, chrome),
      caught(ui, chrome, backdrop),
      ui_(ui),
      host_(host) {
  // Without graphics `painter_` stays empty. `drawField` and `drawBattlers` use it unchecked,
  // which holds because `draw` returns before them in that case.
  if (ui.graphics) painter_.emplace(*ui.graphics);
}

// --- trainers

// Frames lie one above the other; a sheet with fewer keeps its last.
void BattleScene::drawTrainer(bool back, int number, int frame, float x, float y, bool mirrored) {
  // Twelve characters hold any 32-bit number, as the longest, -2147483648, has 11.
  std::array<char, 12> digits;
  path_.assign(back ? "trainers/back/" : "trainers/front/");
  path_.append(digits.data(), std::to_chars(digits.begin(), digits.end(), number).ptr).append(".rgba");
  const UiSheet& sheet = ui_.pictures.file(path_, SIDE, SIDE);
  if (sheet.image)
    ui_.graphics->draw(sheet.image, sheet.frame(frame), x, y, {.sx = mirrored ? -1.f : 1.f, .ox = SIDE / 2.f, .oy = SIDE / 2.f});
}

void BattleScene::drawFoeTrainers() {
  const BattleStage::Trainer& foe = host_.vm.stage.enemy;
  constexpr float X = 176, Y = 40;
  if (!foe.visible) return;
  // The second trainer comes first and so lies behind the other. Only the other has a default
  // place: an `x` of 0 counts as not set and becomes 176.
  if (foe.pic2) drawTrainer(false, *foe.pic2, 0, foe.x2 + foe.ox, Y + foe.oy);
  if (foe.picId) drawTrainer(false, *foe.picId, 0, (foe.x != 0 ? foe.x : X) + foe.ox, Y + foe.oy);
}

void BattleScene::drawPlayerTrainers() {
  const BattleStage::Trainer& own = host_.vm.stage.player;
  constexpr float X = 80, Y = 80;
  if (!own.visible) return;
  for (const auto& [picture, x] : own.fronts) drawTrainer(false, picture, 0, x + own.ox, Y + own.oy, true);
  // Front pictures replace the back pictures altogether.
  if (!own.fronts.empty()) return;
  if (own.gender2) drawTrainer(true, *own.gender2, own.frame, own.x2 + own.ox, Y + own.oy);
  drawTrainer(true, own.gender, own.frame, (own.x != 0 ? own.x : X) + own.ox, Y + own.oy);
}

// --- balls

const UiSheet& BattleScene::ballSheet() {
  if (!balls_) {
    const std::string folder = "kivvet/battle/ball_open/";
    const Ref<Table> file = ui_.game.cache.loadDataTable(ui_.game.cache.paths.CACHE_ROOT + "/" + folder + "manifest.tdat");
    // A manifest that can't be loaded is remembered too, as an empty `BallFile`, so it is not
    // asked for again with each ball.
    balls_ = file ? BallFile{folder + std::string(file->get("ballSheet").text()), file->get("ballSheetW").whole(),
                             file->get("ballSheetH").whole()}
                  : BallFile();
  }
  return ui_.pictures.file(balls_->path, balls_->w, balls_->h);
}

void BattleScene::ball(const BattleStage::Ball& ball) {
  constexpr int CELL = 16, KINDS = 12, FRAMES = 3;
  if (!ball.visible || !ui_.graphics) return;
  const UiSheet& sheet = ballSheet();
  if (!sheet.image) return;
  const int kind = ball.ballId >= 0 && ball.ballId < KINDS ? ball.ballId : 0;
  // The flash alternates with the whole part of the counter: at 4 and 2 the ball has its full
  // colour, at 3 and 1 it is darkened as usual.
  const bool flashes = ball.flash > 0 && int(ball.flash) % 2 == 0;
  // Full darkening leaves 8/255 of the colour, not black; a `darken` of 0.5 gives about 0.52.
  const float shade = flashes ? 1 : std::clamp(1 - ball.darken * (1 - 8.f / 255), 0.f, 1.f);
  ui_.graphics->setColor({shade, shade, shade, ball.alpha});
  const bool tinted = ball.blend && effects.blend(*ball.blend);
  // Kinds lie side by side and frames one below the other: kind 3 in frame 1 is cut out at 48, 16.
  ui_.graphics->draw(sheet.image, {float(kind * CELL), float(std::clamp(ball.frame, 0, FRAMES - 1) * CELL), CELL, CELL}, ball.x + ball.ox,
                     ball.y + ball.oy, {.angle = ball.rot, .ox = CELL / 2.f, .oy = CELL / 2.f});
  // The effect and the colour would otherwise carry over to whatever is drawn next.
  if (tinted) effects.clear();
  ui_.graphics->setColor({});
}

// --- the field

// From back to front: each battler, then the particles between it and the next.
void BattleScene::drawBattlers(const Gen3BattleState* st, const ShownScreen& shown) {
  const std::span<const int> drawOrder = host_.vm.places.drawOrder();
  drawFoeTrainers();
  painter_->band(0);
  for (size_t k = 0; k < drawOrder.size(); ++k) {
    const int position = drawOrder[k];
    // The player's trainers go behind their own battlers but in front of the foes before them:
    // with the order 1, 3, 0, 2 they are drawn just before 0.
    if (position % 2 == 0 && (k == 0 || drawOrder[k - 1] % 2)) drawPlayerTrainers();
    const bool stands = st && st->isPresent(position) && !(st->safari && position == 0);
    if (stands) battlers.draw(*st, position, shown.chosen[size_t(position)]);
    painter_->band(k + 1);
  }
}

// The picture for particles that copy a battler.
AnimPainter::Battler BattleScene::copiedPicture(const Gen3BattleState& st, int position, int whose) const {
  BattlerLook look = battlers.pics.lookOf(st, whose == NOBODY ? position : whose);
  if (!look.who) return {};
  if (whose != NOBODY) {
    // A look borrowed from another battler is reduced to its plain form and is not a ghost.
    look.form = 0;
    look.ghost = false;
  }
  const AnimPlaces& places = host_.vm.places;
  const AnimPlaces::Figure& figure = places.figures[size_t(position)];
  // Elevation counts for the foe's side (odd positions) only. With a centre of 48, an offset of 8
  // and an elevation of 4 this is 52 for position 1; a picture centred on 50 then yields -2.
  const int known = places.center(position).y + figure.offset - (position % 2 ? figure.elevation : 0);
  return {battlers.pics.picture(st, position, look), float(battlers.pics.center(position, look).y - known)};
}

void BattleScene::drawField(const Gen3BattleState* st, const ShownScreen& shown) {
  const BattleStage& stage = host_.vm.stage;
  backdrop.draw();
  // Set again in each frame, since it captures this frame's `st`.
  painter_->battler = [this, st](int position, int whose) { return st ? copiedPicture(*st, position, whose) : AnimPainter::Battler(); };
  painter_->begin(host_.vm);
  drawBattlers(st, shown);
  if (stage.entry) chrome.entry(*stage.entry);
  // Calling an empty `std::function` throws, so both hooks are checked first.
  if (streaks) streaks();
  ball(stage.ball);
  for (const auto& one : stage.balls)
    if (one) ball(*one);
  if (sparks) sparks();
}

// --- a frame

void BattleScene::drawBoxes(const Gen3BattleState& st, const ShownScreen& shown) {
  for (int position = st.isDouble ? 3 : 1; position >= 0; --position)
    if (st.isPresent(position)) boxes.draw(st, position, shown.chosen[size_t(position)]);
}

void BattleScene::draw(const Gen3BattleState* st, const ShownScreen& shown) {
  if (!ui_.graphics) return;
  // The catch replaces the whole frame, including the dimming and the bars below.
  if (caught.isOn()) return caught.draw(shown.panel);
  const BattleStage& stage = host_.vm.stage;
  drawField(st, shown);
  if (st && shown.boxes) drawBoxes(*st, shown);
  if (stage.enemyBar.visible) chrome.tray(true, stage.enemyBar);
  if (stage.playerBar.visible) chrome.tray(false, stage.playerBar);
  if (shown.panel) {
    if (st)
      menus.draw(*st, shown.menu);
    else
      chrome.panel(BattleChrome::Panel::Words);
  }

  auto black = [&](float alpha, const host::Rect& place) {
    ui_.graphics->setColor({0, 0, 0, alpha});
    ui_.graphics->rectangle(true, place);
    ui_.graphics->setColor({});
  };
  if (shown.dim > 0) {
    black(shown.dim, {0, 0, WIDTH, HEIGHT});
    // Drawn a second time, above the black, so that it alone stays bright. In a double battle
    // position 0 is not the player's only box, and nothing is lit.
    if (st && !st->isDouble && shown.boxes && shown.litBox) boxes.draw(*st, 0, shown.chosen[0]);
  }
  // Only the rows from `top` to `bottom` stay visible, even of the panel: 40 and 120 leave 40
  // black rows at either end.
  if (!stage.win0) return;
  const auto [top, bottom] = *stage.win0;
  black(1, {0, 0, WIDTH, float(top)});
  black(1, {0, float(bottom), WIDTH, float(HEIGHT - bottom)});
}

}  // namespace gen3
