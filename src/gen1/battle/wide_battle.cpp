/*
 * Draws one frame of a battle on the wide surface, back to front: backdrop, pictures and
 * animation, boxes and text, flash. Field content placed for the classic screen is drawn through a
 * clip and an offset, one for each side, while boxes and text have positions of their own.
 * `drawField` stores the shake of the frame, and the boxes and their anchors read it later, so it
 * has to run before them. When the HUD is extended, boxes and text go through a pass of their own
 * and report their rectangles to the renderer.
 */
#include "gen1/battle/wide_battle.hpp"

#include "gen1/battle/battle_look.hpp"
#include "gen1/battle/battle_rules.hpp"
#include "gen1/battle/status.hpp"

namespace gen1 {

// Row 13 in tiles of 8 px, where the text area begins; its 5 rows end at 144, the height of the
// surface.
static constexpr float FIELD_BOTTOM = 104;
static constexpr host::Rect SURFACE{0, 0, WideBattle::WIDTH, WideBattle::HEIGHT};

// `extended_` is settled here and stays fixed for the life of the object, even if another state is
// pushed onto the stack later.
WideBattle::WideBattle(BattleView& view)
    : v_(view),
      b_(view.b),
      font_(view.theme->font),
      extended_(BattleLayout(*view.b.game.options).extendedHUD && view.b.game.stack->top() == &view.b) {}

bool WideBattle::coveredByOpaqueState() const {
  const auto& states = b_.game.stack->states;
  // Goes from the top of the stack down to the battle; what lies below the battle cannot cover it.
  for (size_t i = states.size(); i-- > 0 && states[i] != &b_;)
    if (states[i]->isOpaque) return true;
  return false;
}

void WideBattle::inRegion(const host::Rect& rect, float dx, float dy, FunctionRef<void()> draw) {
  host::SavedAll saved(v_.g);
  // The clip is set before the translation, so `rect` is in surface coordinates and does not move
  // with `dx` and `dy`. `saved` ends the effect of both on return.
  v_.r.clip(rect);
  v_.g.translate(dx, dy);
  draw();
}

void WideBattle::draw() {
  if (!BattleLayout(*b_.game.options).extendedWorldHUD()) {  // else the world shows between the pictures
    v_.g.setColor(v_.r.palettes.mono() ? host::Color() : v_.r.palettes.paperShade().color());
    v_.g.rectangle(true, SURFACE);
    v_.g.setColor({});
  }
  // The backdrop is already painted at this point, so a blank or covered battle leaves a plain
  // surface and no old picture.
  if (b_.fx->blank || coveredByOpaqueState()) return;
  drawField();
  if (extended_) {
    const auto surface = v_.r.beginBattleHUDPass();
    drawBoxesAndText();
    // Within the pass the flash lies over the boxes and text; the call after the pass puts it over
    // the field.
    drawFlash();
    v_.r.endBattleHUDPass(surface);
  } else {
    drawBoxesAndText();
  }
  drawFlash();
  v_.drawModOverlay();
}

void WideBattle::drawFlash() {
  if (!b_.fx->whiteFlash()) return;
  v_.g.setColor({1, 1, 1, .85f});
  v_.g.rectangle(true, SURFACE);
}

// --- the field

void WideBattle::drawField() {
  const auto [sx, sy] = b_.fx->shake();
  sx_ = float(sx);
  sy_ = float(sy);
  // The clips move with the shake, so that they cut nothing off the pictures.
  inRegion({sx_, 32 + sy_, 160, 72}, 20 + sx_, 8 + sy_, [&] { v_.drawPictures(BattleView::Sides::Player, 0, 0); });
  // The offsets 20, 8 for the player's side and 136, 0 for the enemy's are the two ends of the
  // range in `animationOffset`. Change them together, or animations miss the pictures.
  inRegion({160 + sx_, sy_, 144, FIELD_BOTTOM}, 136 + sx_, sy_, [&] { v_.drawPictures(BattleView::Sides::Enemy, 0, 0); });
  if (b_.fx->introBalls == BattleFx::Balls::Shown) drawIntroBalls();
  const auto sprites = b_.fx->sprites();
  if (sprites.empty() || b_.fx->fieldCleared) return;
  const auto [dx, dy] = animationOffset(sprites);
  // One clip across the whole field lets an animation cross from one side to the other. Its offset
  // has no shake in it.
  inRegion({0, 0, SURFACE.w, FIELD_BOTTOM}, float(dx), float(dy),
           [&] { b_.fx->drawSprites(*v_.theme, [](const AnimSprite&, int, int) { return SpriteColors(); }); });
}

void WideBattle::drawIntroBalls() {
  // A wild battle, or one without an enemy party, shows only the player's row.
  if (!isWild(b_) && b_.enemyParty) v_.drawBallRow(*b_.enemyParty, 88, 40, -8);
  v_.drawBallRow(*b_.playerPartyView(), 216, 96, 8);
}

std::pair<int, int> WideBattle::animationOffset(std::span<const AnimSprite> sprites) {
  if (sprites.empty()) return {0, 0};
  const auto [left, right] = std::minmax_element(sprites.begin(), sprites.end(), [](const auto& a, const auto& b) { return a.x < b.x; });
  // Half way between the left edge of the leftmost sprite and the right edge of the rightmost, as
  // `x` is 8 px right of a sprite's left edge. Sprites at 40 and 80 span 32 to 80, so the centre
  // is 56.
  const double centre = (left->x - 8 + right->x) / 2.0;
  const double t = std::clamp((centre - 40) / 80, 0.0, 1.0);  // 0 at the player's picture, 1 at the enemy's
  // Slides evenly between the two pictures' offsets and rounds to whole pixels. Centre 56 gives t
  // = 0.2, and so 43 and 6; a centre up to 40 gives 20 and 8, one from 120 on gives 136 and 0.
  return {int(std::floor(20 + 116 * t + .5)), int(std::floor(8 * (1 - t) + .5))};
}

// --- boxes

// A name that is too long is cut and ends in a full stop.
std::string WideBattle::fitName(std::string_view words, int pixels) {
  const auto spans = font_.split(words);
  const size_t fitting = render::Font::spansFitting(spans, pixels);
  if (fitting == spans.size()) return std::string(words);
  // Gives up the last fitting character to make room for the full stop: if 8 of 10 fit, 7 remain
  // and the stop follows. If one or none fits, only the stop is left.
  return std::string(words.substr(0, fitting > 1 ? spans[fitting - 2].to : 0)) + ".";
}

void WideBattle::anchorHUD(const host::Rect& rect, std::string_view edge) {
  if (!extended_) return;
  // The rectangle is moved by the shake, as the drawing was, and cut to the surface; nothing is
  // reported if no area remains.
  const float x = std::max(0.f, rect.x + sx_), y = std::max(0.f, rect.y + sy_);
  const float right = std::min(SURFACE.w, rect.x + sx_ + rect.w), bottom = std::min(SURFACE.h, rect.y + sy_ + rect.h);
  if (right > x && bottom > y) v_.r.setBattleUIAnchor(x, y, right - x, bottom - y, edge);
}

void WideBattle::drawBoxesAndText() {
  host::Saved saved(v_.g);
  v_.g.translate(sx_, sy_);
  // A cleared field hides the status boxes, but not the text area.
  if (!b_.fx->fieldCleared) {
    if (v_.showsEnemyBox()) drawStatus(*b_.enemy, 0, 0, 16, 4);
    if (v_.showsPlayerBox()) drawStatus(*b_.player, 23, 7, 15, 5);
  }
  if (bottomVisible(b_.game.runtime, *b_.game.stack, b_, true)) drawTextArea();
}

void WideBattle::drawStatus(const Gen1Battler& who, int tx, int ty, int tw, int th) {
  const float x = float(8 * tx), y = float(8 * ty), right = float(8 * (tx + tw));
  font_.drawBox(tx, ty, tw, th);
  // The widths keep the name off the level: the enemy's name runs from 8 to at most 88, where the
  // level begins; the player's ends by 256, with the level at 264.
  v_.text(fitName(who.name, who.isPlayer ? 64 : 80), x + 8, y + 8);
  // The status label takes the place of the level, so only one of them is seen.
  if (who.shownStatus) {
    v_.text(Status::hudLabelFor(who.statuses, who.shownStatus), right - 40, y + 8);
  } else {
    v_.theme->hud.tile(0x6E, right - 40, y + 8);
    v_.text(std::to_string(who.dez->level), right - 32, y + 8);
  }
  v_.theme->hud.drawHPBar(tx + 1, ty + 2,
                          {.hp = double(BattleView::shownHP(who)),
                           .maxHP = double(who.maxHP()),
                           .shownPx = who.shownPx,
                           .grayFill = v_.r.palettes.mono(),
                           .length = tw - 5});
  // Only the player's box has the fifth row that these numbers need.
  if (who.isPlayer) v_.text(v_.hpText(who), right - 64, y + 24);
  anchorHUD({x, y, float(8 * tw), float(8 * th)}, who.isPlayer ? "bottom" : "top");
}

// --- the text area

void WideBattle::drawTextArea() {
  if (b_.phase == BattlePhase::MoveSelect || b_.phase == BattlePhase::MimicSelect) {
    drawMoves();
  } else if (b_.phase == BattlePhase::Menu && !b_.safari) {
    drawCommands();
  } else {
    font_.drawBox(0, 13, 38, 5);
    // The plain box is drawn in all remaining phases and stays empty when there is neither a menu
    // nor a message.
    if (b_.phase == BattlePhase::Menu) v_.drawSafariCommands(168, {});
    if (b_.phase == BattlePhase::Messages && (b_.current || b_.animPlaying)) v_.drawMessage(288, 132);
  }
  anchorHUD({0, FIELD_BOTTOM, SURFACE.w, 40}, "bottom");
}

void WideBattle::drawCommands() {
  font_.drawBox(0, 13, 20, 5);
  font_.drawBox(20, 13, 18, 5);
  if (!b_.demo) {
    v_.text(b_.game.strings.lookup("What will"), 8, 112);
    // 112 px of name from x = 8 end at 120, which leaves 32 px for the rest of the question before
    // the border of the 160 px box.
    v_.text(fitName(b_.player ? b_.player->name : "", 112) + std::string(b_.game.strings.lookup(" do?")), 8, 128);
  }
  v_.drawCommands(176, 240, {});
}

void WideBattle::drawMoves() {
  const bool copying = b_.phase == BattlePhase::MimicSelect;
  // Mimic chooses among the enemy's moves, so the names and PP come from that battler. The battler
  // in question must exist here.
  const Gen1Battler& owner = copying ? *b_.enemy : *b_.player;
  const int count = copying ? int(b_.mimicMoves.size()) : int(owner.curMoves->length()),
            selected = copying ? b_.mimicIndex.value_or(1) : b_.moveIndex;
  // Places count from 1, and one out of range gives null. For Mimic a place is first turned into
  // the slot it stands for, since `mimicMoves` need not list every slot.
  auto move = [&](int place) {
    return place < 1 || place > count ? nullptr : owner.move(copying ? b_.mimicMoves[size_t(place - 1)].slot : place);
  };
  // Places 1 and 2 form the upper row, 3 and 4 the lower: place 3 is at 8, 128. A name starts 8 px
  // further right and has 96 px, so it ends where the next column's cursor begins.
  auto x = [](int place) { return place % 2 ? 8.f : 112.f; };
  auto y = [](int place) { return place > 2 ? 128.f : 112.f; };

  font_.drawBox(0, 13, 28, 5);
  for (int place = 1; place <= 4 && move(place); ++place) v_.text(fitName(v_.moveName(move(place)->id), 96), x(place) + 8, y(place));
  font_.drawCode(render::Font::CURSOR, x(selected), y(selected));
  // The hollow cursor marks the move picked for a swap, and is left out where the full cursor
  // already stands.
  if (!copying && b_.moveSwapIndex && *b_.moveSwapIndex != selected)
    font_.drawCode(render::Font::HOLLOW_CURSOR, x(*b_.moveSwapIndex), y(*b_.moveSwapIndex));

  font_.drawBox(28, 13, 10, 5);
  const MoveSlot* shown = move(selected);
  // Without a slot or a record of the move the right box stays empty.
  if (!shown || b_.moveData(shown->id).isNone()) return;
  v_.text("PP " + v_.ppText(*shown), 232, 112);
  v_.text(fitName(v_.typeName(*shown), 64), 232, 128);
}

}  // namespace gen1
