// All text on the battle's screen: status boxes, the parties' balls, messages and menus.
#include "base/format.hpp"
#include "gen1/battle/battle_look.hpp"
#include "gen1/battle/battle_rules.hpp"
#include "gen1/battle/battle_view.hpp"
#include "gen1/battle/status.hpp"
#include "gen1/battle/type_chart.hpp"
#include "render/level_display.hpp"

namespace gen1 {

using render::Font;

static constexpr std::string_view BALLS_SHEET = "assets/generated/battle/balls.png";
static constexpr int PARTY_LABEL[] = {0xE1, 0xE2};

// Sets black on every call, so the colour that picture drawing sets with `setColor({})` never
// carries over into the words.
void BattleView::text(std::string_view words, float x, float y) {
  g.setColor({0, 0, 0});
  theme->font.draw(words, x, y);
}

// Rounds towards the real HP, so the number reaches its goal only when the moving value does. With
// 20 real HP, a shown 20.4 on the way down reads 21, and a shown 19.6 on the way up reads 19. The
// result is never below 0.
int BattleView::shownHP(const Gen1Battler& who) {
  return std::max(0, int(who.shownHP > who.dez->hp ? std::ceil(who.shownHP) : std::floor(who.shownHP)));
}
std::string BattleView::hpText(const Gen1Battler& who) const { return format("%3d/%3d", shownHP(who), who.maxHP()).value_or(""); }
std::string BattleView::moveName(const std::string& id) const { return std::string(b.moveData(id)["name"].text(id)); }
std::string BattleView::ppText(const MoveSlot& move) const { return format("%2d/%2d", move.pp, Kivvet::maxPP(b.data, move)).value_or(""); }
// A type that is not text, as when the move has no row, gives an empty string.
std::string BattleView::typeName(const MoveSlot& move) const {
  Value type = b.moveData(move.id)["type"];
  return type.isText() ? std::string(TypeChart::displayName(b.data, type.text())) : "";
}

// --- status boxes

bool BattleView::showsEnemyBox() const {
  // The scale is compared with exactly 1, so the box stays away until the picture has its full
  // size. An absent `fainted` counts as not fainted.
  const BattleFx& fx = *b.fx;
  return b.enemy && !fx.showEnemyTrainer && !fx.enemySendingOut && fx.entryScale(*b.enemy) == 1 && fx.introSlide == 0 &&
         fx.introBalls == BattleFx::Balls::None && !b.enemy->fainted.value_or(false) && statusHUDVisible(b);
}

bool BattleView::showsPlayerBox() const {
  return b.player && !b.safari && !b.demo && !b.fx->showPlayerBack && b.fx->introSlide == 0 && !b.player->fainted.value_or(false) &&
         statusHUDVisible(b);
}

// Short names are indented: one or two letters by two tiles, three or four by one.
static float nameX(int column, size_t glyphs) { return float(8 * (column + (glyphs <= 2 ? 2 : glyphs <= 4 ? 1 : 0))); }

// The name takes the row at `y`; the row below holds either the status or the level, never both.
// Name length is counted in encoded glyphs, not bytes, because both the indent and the ball's
// place depend on drawn width: in column 1 a name of two glyphs starts at 24, one of five at 8.
void BattleView::drawStatus(const Gen1Battler& who, int column, float y, float levelX, std::string_view context) {
  const float x = nameX(column, theme->font.encode(who.name).size());
  text(who.name, x, y);
  if (!who.isPlayer && caughtMarkerVisible(b))
    if (auto sheet = theme->assets.image(BALLS_SHEET)) {
      // `text` has just left the colour black, so it is reset before the picture is drawn.
      g.setColor({});
      g.draw(sheet, host::Quad{0, 0, 8, 8}, x + float(8 * theme->font.encode(who.name).size()), y);
    }
  // Reads `shownStatus`, not the creature's own status, so the label follows what the screen has
  // told so far. Returning here leaves the level out.
  if (who.shownStatus) return text(Status::hudLabelFor(who.statuses, who.shownStatus), levelX + 8, y + 8);
  if (!render::LevelDisplay::visible(who.dez, context, b.game)) return;
  const bool digits = who.dez->level < 100;  // a third digit takes the place of the level mark
  if (digits) theme->hud.tile(0x6E, levelX, y + 8);
  text(std::to_string(who.dez->level), digits ? levelX + 8 : levelX, y + 8);
}

// A negative `step` fills the row from right to left: the enemy's runs from 64 down to 24, the
// player's from 88 up to 128.
void BattleView::drawBallRow(Table& party, float x, float y, float step) {
  const auto lit = r.palettes.ogObjLit();
  // The recoloured sheet is preferred; without lit colours, or if it can't be had, the plain one
  // serves.
  const Ref<host::Image> own = lit ? theme->sheets.obpImage(BALLS_SHEET, lit->colors) : nullptr,
                         sheet = own ? own : theme->assets.image(BALLS_SHEET);
  if (!sheet) return;
  g.setColor({});
  // Six places are drawn whatever the party's size; those past its end get the empty picture.
  for (int place = 1; place <= 6; ++place, x += step) {
    const Ref<Creature> creature = place <= int(party.length()) ? Creature::at(party, place, b.data) : nullptr;
    // The order of the tests matters: a creature at 0 HP shows the fainted ball even if it still
    // has a status.
    const host::Quad ball{!creature ? 24.f : creature->hp <= 0 ? 16.f : creature->status ? 8.f : 0.f, 0, 8, 8};
    g.draw(sheet, ball, x, y);
    if (own) r.palettes.markUiSpriteRedraw(own, ball, x, y);
  }
}

void BattleView::drawBoxes() {
  const BattleFx& fx = *b.fx;
  if (fx.fieldCleared || fx.introSlide > 0) return;
  // The frames are separate from the boxes because the ball rows use them too.
  auto enemyFrame = [&] {
    theme->hud.tile(0x73, 8, 16);
    theme->hud.tile(0x74, 8, 24);
    for (float x = 16; x <= 72; x += 8) theme->hud.tile(0x76, x, 24);
    theme->hud.tile(0x78, 80, 24);
  };
  auto playerFrame = [&] {
    theme->hud.tile(0x73, 144, 80);
    theme->hud.tile(0x77, 144, 88);
    for (float x = 80; x <= 136; x += 8) theme->hud.tile(0x76, x, 88);
    theme->hud.tile(0x6F, 72, 88);
  };
  // Takes the rounded HP from `shownHP`, the same number that `hpText` prints, so bar and digits
  // agree.
  auto bar = [&](const Gen1Battler& who, int tx, int ty) {
    theme->hud.drawHPBar(tx, ty,
                         {.hp = double(shownHP(who)),
                          .maxHP = double(who.maxHP()),
                          .shownPx = who.shownPx,
                          .battleCap = who.isPlayer,
                          .grayFill = usesColorPipeline()});
  };
  if (!fx.enemyHudPending && showsEnemyBox()) {
    // The shake's shift lasts only to the end of this block; ball rows and the player's box stay
    // still.
    host::Saved saved(g);
    g.translate(float(fx.hudShake()), 0);
    drawStatus(*b.enemy, 1, 0, 32, "battle.enemy");
    bar(*b.enemy, 2, 2);
    enemyFrame();
  }
  const bool intro = fx.introBalls == BattleFx::Balls::Shown;
  // A wild enemy shows no balls in the intro, while `showEnemyBalls` brings them up at any other
  // time.
  if (b.enemyParty && (fx.showEnemyBalls || (intro && !isWild(b)))) {
    enemyFrame();
    drawBallRow(*b.enemyParty, 64, 16, -8);
  }
  if (intro) {
    playerFrame();
    drawBallRow(*b.playerPartyView(), 88, 80, 8);
  }
  if (!showsPlayerBox()) return;
  drawStatus(*b.player, 10, 56, 112, "battle.player");
  bar(*b.player, 10, 9);
  text(hpText(*b.player), 88, 80);
  playerFrame();
}

// --- the text area

void BattleView::drawMessage(float arrowX, float arrowY) {
  std::optional<render::TypedLines::Arrow> arrow;
  // The arrow is on for 30 frames and off for the next 30, counted by the battle's own frame
  // number.
  if (b.message.waiting() || b.msgPrompt) arrow = {arrowX, arrowY, b.frame % 60 < 30};
  b.message.draw(theme->font, arrow);
}

void BattleView::drawCommands(float left, float right, std::string_view context) {
  // `menuIndex` counts from 1, row by row: 3 gives column 0 and row 1, which is ITEM.
  const int column = (b.menuIndex - 1) % 2, row = (b.menuIndex - 1) / 2;
  text(b.game.strings.lookup("FIGHT", context), left, 112);
  theme->font.drawCode(PARTY_LABEL[0], right, 112);
  theme->font.drawCode(PARTY_LABEL[1], right + 8, 112);
  text(b.game.strings.lookup("ITEM", context), left, 128);
  text(b.game.strings.lookup("RUN", context), right, 128);
  // The demo ignores `menuIndex`: the cursor rests on FIGHT until the timer passes the first
  // delay, then on ITEM.
  if (b.demo) return theme->font.drawCode(Font::CURSOR, left - 8, b.demoTimer.value_or(0) <= demoDelays(b)[0] ? 112 : 128);
  theme->font.drawCode(Font::CURSOR, (column ? right : left) - 8, float(112 + 16 * row));
}

// Same index layout as `drawCommands`, but the labels are wider, so the left column starts at 16
// with its cursor at 8.
void BattleView::drawSafariCommands(float right, std::string_view context) {
  const int column = (b.menuIndex - 1) % 2, row = (b.menuIndex - 1) / 2;
  text(std::string(b.game.strings.lookup("BALL")) + "×", 16, 112);
  text(format("%2d", b.safari->get("balls").whole()).value_or(""), 56, 112);
  text(b.game.strings.lookup("BAIT"), right, 112);
  text(b.game.strings.lookup("THROW ROCK"), 16, 128);
  text(b.game.strings.lookup("RUN", context), right, 128);
  theme->font.drawCode(Font::CURSOR, column ? right - 8 : 8, float(112 + 16 * row));
}

void BattleView::drawMoves() {
  Font& font = theme->font;
  const Gen1Battler& player = *b.player;
  // The order counts: both boxes cover tile row 12, and the large one, drawn second, overwrites
  // the small one's lower border there.
  font.drawBox(0, 8, 11, 5);
  font.drawBox(4, 12, 16, 6);
  // The small box's lower border continues in the large one.
  for (auto [x, code] : {std::pair(32.f, font.border().h), {80.f, font.border().br}}) {
    // 32 is column 4, the large box's corner, and 80 is column 10, the small box's right edge.
    // Each tile is filled first so that the border already there doesn't show through the new
    // piece.
    g.setColor({});
    g.rectangle(true, {x, 96, 8, 8});
    font.drawCode(code, x, 96);
  }
  for (int slot = 1; slot <= 4; ++slot) {
    const MoveSlot* move = player.move(slot);
    text(move ? moveName(move->id) : "-", 48, float(96 + 8 * slot));
  }
  // The hollow cursor marks the move picked for a swap; on the same row the solid one alone is
  // drawn.
  if (b.moveSwapIndex && *b.moveSwapIndex != b.moveIndex) font.drawCode(Font::HOLLOW_CURSOR, 40, float(96 + 8 * *b.moveSwapIndex));
  font.drawCode(Font::CURSOR, 40, float(96 + 8 * b.moveIndex));
  const MoveSlot* move = player.move(b.moveIndex);
  if (!move) return;
  // Takes the place of type and PP. An empty `disabledSlot` equals no index, so nothing is
  // disabled then.
  if (player.disabledSlot == b.moveIndex) return text(b.game.strings.lookup("disabled!"), 8, 80);
  if (b.moveData(move->id).isNone()) return;
  text(b.game.strings.lookup("TYPE/"), 8, 72);
  text(typeName(*move), 16, 80);
  text(ppText(*move), 40, 88);
}

void BattleView::drawMimicMoves() {
  theme->font.drawBox(0, 7, 16, 6);
  for (size_t slot = 0; slot < 4; ++slot)
    text(slot < b.mimicMoves.size() ? moveName(b.mimicMoves[slot].id) : "-", 16, float(64 + 8 * slot));
  // `mimicIndex` counts from 1 but the list from 0, hence 7 and not 8: index 1 lands on 64, the
  // row of slot 0.
  theme->font.drawCode(Font::CURSOR, 8, float((7 + b.mimicIndex.value_or(1)) * 8));
  text(b.game.strings.lookup("WHICH TECHNIQUE?"), 8, 112);
}

void BattleView::drawTextArea() {
  if (!bottomVisible(b.game.runtime, *b.game.stack, b, true)) return;
  // Drawn first in every phase, since the menus lay their own boxes over it; in the intro it stays
  // empty.
  theme->font.drawBox(0, 12, 20, 6);
  switch (b.phase) {
    case BattlePhase::Messages:
      if (b.current || b.animPlaying || b.msgHold)
        drawMessage(144, 128);
      else if (b.awaitsPeer)
        text(b.game.strings("Waiting…"), 8, 112);
      break;
    case BattlePhase::Menu:
      // Leaves before the command box is drawn, because the safari menu needs the full width.
      if (b.safari) return drawSafariCommands(112, "battle");
      theme->font.drawBox(8, 12, 12, 6);
      return drawCommands(80, 128, "battle");
    case BattlePhase::MoveSelect:
      return drawMoves();
    case BattlePhase::MimicSelect:
      return drawMimicMoves();
    case BattlePhase::Intro:
      break;
  }
}

}  // namespace gen1
