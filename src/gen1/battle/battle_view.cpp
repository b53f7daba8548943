#include "gen1/battle/battle_view.hpp"

#include <cmath>

#include "base/format.hpp"
#include "gen1/battle/battle_fx.hpp"
#include "gen1/battle/battle_rules.hpp"
#include "gen1/battle/status.hpp"
#include "gen1/battle/timing.hpp"
#include "gen1/battle/type_chart.hpp"
#include "render/level_display.hpp"
#include "render/renderer.hpp"

namespace gen1 {

static constexpr int FILLED = render::Font::CURSOR, HOLLOW = render::Font::HOLLOW_CURSOR, ARROW = render::Font::ARROW;
static constexpr int PARTY_LABEL[] = {0xE1, 0xE2};

BattleView::BattleView(BattleState& battle) : b_(battle), theme_(&render::Theme::of(battle.game)), g_(*theme_->graphics) {}

void BattleView::ink() { g_.setColor({0, 0, 0, 1}); }
void BattleView::text(std::string_view words, float x, float y) {
  ink();
  theme_->font.draw(words, x, y);
}

void BattleView::draw() {
  g_.setColor({});
  g_.rectangle(true, {0, 0, 160, 144});
  if (b_.fx->blank) return;
  auto [x, y] = b_.fx->shake();
  host::Saved saved(g_);
  g_.translate(float(x), float(y));
  if (!b_.fx->fieldCleared) {
    drawPictures();
    drawBoxes();
  }
  drawTextArea();
  g_.setColor({});
}

// --- pictures

void BattleView::picture(const std::string& path, float x, float y, float scale, int sunk) {
  auto image = path.empty() ? nullptr : theme_->assets.image(path);
  if (!image) return;
  g_.setColor({});
  float height = std::max(0.f, float(image->height()) - float(sunk) / scale);  // a falling creature sinks behind its lower edge
  g_.draw(image, host::Quad{0, 0, float(image->width()), height}, x, y + float(sunk), {.sx = scale, .sy = scale});
}

void BattleView::drawEnemyPicture() {
  const BattleFx& fx = *b_.fx;
  float slide = float(fx.introSlide * Timing::BATTLE_SLIDE_PX_PER_FRAME);
  bool trainer = fx.showEnemyTrainer;
  const std::string& path = trainer ? fx.trainerPic : b_.enemy->sprite.path;
  auto image = path.empty() ? nullptr : theme_->assets.image(path);
  if (!image) return;
  int columns = std::clamp(image->width() / 8, 1, 7), rows = std::clamp(image->height() / 8, 1, 7);
  float x = 96 + 8 * float((8 - columns) / 2) - slide, y = 8 * float(7 - rows), w = float(image->width()), h = float(image->height());
  if (trainer) return picture(path, x + float(fx.picOffset("foe")), y, 1);
  if (b_.enemyHidden || fx.enemySendingOut || fx.enemyFled || fx.blinksOff(*b_.enemy)) return;
  if (b_.enemy->fainted.value_or(false) && fx.sunk(*b_.enemy) == 0) return;
  float scale = float(fx.growth(*b_.enemy));
  if (scale > 0) picture(path, x + w * (1 - scale) / 2, y + h * (1 - scale), scale, fx.sunk(*b_.enemy));
}

void BattleView::drawPlayerPicture() {
  const BattleFx& fx = *b_.fx;
  float slide = float(fx.introSlide * Timing::BATTLE_SLIDE_PX_PER_FRAME);
  bool trainer = fx.showPlayerBack;
  const std::string& path = trainer ? fx.playerBackPic : b_.player->sprite.path;
  auto image = path.empty() ? nullptr : theme_->assets.image(path);
  if (!image) return;
  float big = image->height() > 40 ? 1 : 2, foot = 96 - float(image->height()) * big;  // backs are drawn small and shown twice as large
  if (trainer) return picture(path, 8 + slide + float(fx.picOffset("back")), foot, big);
  if (b_.safari || b_.demo || fx.sendingOut || fx.blinksOff(*b_.player)) return;
  if (b_.player->fainted.value_or(false) && fx.sunk(*b_.player) == 0) return;
  float scale = float(fx.growth(*b_.player)) * big;
  if (scale > 0)
    picture(path, 8 + float(image->width()) * (big - scale) / 2 + float(fx.picOffset("playerDez")), 96 - float(image->height()) * scale, scale, fx.sunk(*b_.player));
}

void BattleView::drawPictures() {
  host::SavedAll saved(g_);
  float edge = b_.phase == BattlePhase::MimicSelect ? 56 : b_.phase == BattlePhase::MoveSelect ? 64 : 96;
  b_.game.renderer->clip({0, 0, 160, edge});
  drawEnemyPicture();
  drawPlayerPicture();
}

// --- status boxes

static float nameX(int column, const render::Font&, size_t glyphs) { return float(column + (glyphs <= 2 ? 2 : glyphs <= 4 ? 1 : 0)) * 8; }

static std::string levelText(const Creature& creature) { return std::to_string(creature.level); }

void BattleView::drawEnemyBox() {
  const Gen1Battler& enemy = *b_.enemy;
  text(enemy.name, nameX(1, theme_->font, theme_->font.encode(enemy.name).size()), 0);
  if (enemy.shownStatus) {
    text(Status::hudLabelFor(enemy.statuses, enemy.shownStatus), 40, 8);
  } else if (render::LevelDisplay::visible(enemy.dez, "battle.enemy", b_.game)) {
    bool full = enemy.dez->level >= 100;
    if (!full) theme_->hud.tile(0x6E, 32, 8);
    text(levelText(*enemy.dez), full ? 32 : 40, 8);
  }
  theme_->hud.drawHPBar(2, 2, {.hp = enemy.shownHP, .maxHP = double(enemy.maxHP()), .shownPx = enemy.shownPx});
}

void BattleView::drawPlayerBox() {
  const Gen1Battler& player = *b_.player;
  text(player.name, nameX(10, theme_->font, theme_->font.encode(player.name).size()), 56);
  if (player.shownStatus) {
    text(Status::hudLabelFor(player.statuses, player.shownStatus), 120, 64);
  } else if (render::LevelDisplay::visible(player.dez, "battle.player", b_.game)) {
    bool full = player.dez->level >= 100;
    if (!full) theme_->hud.tile(0x6E, 112, 64);
    text(levelText(*player.dez), full ? 112 : 120, 64);
  }
  theme_->hud.drawHPBar(10, 9, {.hp = player.shownHP, .maxHP = double(player.maxHP()), .shownPx = player.shownPx, .battleCap = true});
  text(format("%3d/%3d", int(std::ceil(player.shownHP)), player.maxHP()).value_or(""), 88, 80);
}

void BattleView::drawBalls(Table& party, float x, float y, float step) {
  for (int i = 1; i <= 6; ++i, x += step) {
    Ref<Creature> creature = i <= int(party.length()) ? Creature::at(party, i, b_.data) : nullptr;
    ink();
    g_.ellipse(creature && creature->hp > 0, x + 4, y + 4, 3, 3);
    if (creature && creature->hp <= 0) g_.line(std::array{x + 2, y + 2, x + 6, y + 6});
  }
}

void BattleView::drawBoxes() {
  BattleFx& fx = *b_.fx;
  if (fx.introSlide > 0) return;
  auto enemyFrame = [&] {
    theme_->hud.tile(0x73, 8, 16);
    theme_->hud.tile(0x74, 8, 24);
    for (float x = 16; x <= 72; x += 8) theme_->hud.tile(0x76, x, 24);
    theme_->hud.tile(0x78, 80, 24);
  };
  auto playerFrame = [&] {
    theme_->hud.tile(0x73, 144, 80);
    theme_->hud.tile(0x77, 144, 88);
    for (float x = 80; x <= 136; x += 8) theme_->hud.tile(0x76, x, 88);
    theme_->hud.tile(0x6F, 72, 88);
  };
  bool intro = fx.introBalls == BattleFx::Balls::Shown;
  if (!fx.showEnemyTrainer && !fx.enemySendingOut && !fx.enemyHudPending && fx.introBalls == BattleFx::Balls::None && fx.growth(*b_.enemy) == 1 &&
      !b_.enemy->fainted.value_or(false)) {
    drawEnemyBox();
    enemyFrame();
  }
  if (b_.enemyParty && (fx.showEnemyBalls || (intro && !wild(b_)))) {
    enemyFrame();
    drawBalls(*b_.enemyParty, 64, 16, -8);
  }
  if (intro) {
    playerFrame();
    drawBalls(*b_.playerPartyView(), 88, 80, 8);
  }
  if (b_.player && !b_.safari && !b_.demo && !fx.showPlayerBack && !fx.sendingOut && !b_.player->fainted.value_or(false)) {
    drawPlayerBox();
    playerFrame();
  }
}

// --- the text area

void BattleView::drawCommands() {
  int index = b_.menuIndex, column = (index - 1) % 2, row = (index - 1) / 2;
  auto word = [&](const char* source) { return b_.game.strings.lookup(source, "battle"); };
  if (b_.safari) {
    text(b_.game.strings("BALL×%2d", b_.safari->get("balls").whole()), 16, 112);
    text(b_.game.strings.lookup("BAIT"), 112, 112);
    text(b_.game.strings.lookup("THROW ROCK"), 16, 128);
    text(word("RUN"), 112, 128);
    return theme_->font.drawCode(FILLED, column ? 104 : 8, float(112 + 16 * row));
  }
  theme_->font.drawBox(8, 12, 12, 6);
  text(word("FIGHT"), 80, 112);
  theme_->font.drawCode(PARTY_LABEL[0], 128, 112);
  theme_->font.drawCode(PARTY_LABEL[1], 136, 112);
  text(word("ITEM"), 80, 128);
  text(word("RUN"), 128, 128);
  if (b_.demo) return theme_->font.drawCode(FILLED, 72, b_.demoTimer.value_or(0) <= demoDelays(b_)[0] ? 112 : 128);
  theme_->font.drawCode(FILLED, column ? 120 : 72, float(112 + 16 * row));
}

void BattleView::drawMoves() {
  render::Font& font = theme_->font;
  const Gen1Battler& player = *b_.player;
  font.drawBox(0, 8, 11, 5);
  font.drawBox(4, 12, 16, 6);
  // The border of the upper box runs on into the lower one.
  for (auto [column, code] : {std::pair(4, font.border().h), {10, font.border().br}}) {
    g_.setColor({});
    g_.rectangle(true, {float(column * 8), 96, 8, 8});
    font.drawCode(code, float(column * 8), 96);
  }
  for (int slot = 1; slot <= 4; ++slot) {
    const MoveSlot* move = player.move(slot);
    text(move ? b_.moveData(move->id)["name"].text(move->id) : "-", 48, float(96 + 8 * slot));
  }
  font.drawCode(FILLED, 40, float(96 + 8 * b_.moveIndex));
  if (b_.moveSwapIndex && *b_.moveSwapIndex != b_.moveIndex) font.drawCode(HOLLOW, 40, float(96 + 8 * *b_.moveSwapIndex));
  const MoveSlot* move = player.move(b_.moveIndex);
  if (!move) return;
  if (player.disabledSlot == b_.moveIndex) return text(b_.game.strings("disabled!"), 8, 80);
  Value row = b_.moveData(move->id);
  if (row.isNone()) return;
  text(b_.game.strings.lookup("TYPE/"), 8, 72);
  text(TypeChart::displayName(b_.data, row["type"].text()), 16, 80);
  text(format("%2d/%2d", move->pp, Kivvet::maxPP(b_.data, *move)).value_or(""), 40, 88);
}

void BattleView::drawMimicMoves() {
  theme_->font.drawBox(0, 7, 16, 6);
  for (int slot = 1; slot <= 4; ++slot) {
    const std::string* id = slot <= int(b_.mimicMoves.size()) ? &b_.mimicMoves[size_t(slot - 1)].id : nullptr;
    text(id ? b_.moveData(*id)["name"].text(*id) : "-", 16, float((7 + slot) * 8));
  }
  theme_->font.drawCode(FILLED, 8, float((7 + b_.mimicIndex.value_or(1)) * 8));
  text(b_.game.strings.lookup("WHICH TECHNIQUE?"), 8, 112);
}

void BattleView::drawTextArea() {
  if (!theme_->shows(b_, true)) return;
  theme_->font.drawBox(0, 12, 20, 6);
  if (b_.phase == BattlePhase::Menu) return drawCommands();
  if (b_.phase == BattlePhase::MoveSelect) return drawMoves();
  if (b_.phase == BattlePhase::MimicSelect) return drawMimicMoves();
  bool waits = b_.msgWaiting || b_.msgPrompt;
  if (b_.current || b_.animPlaying || b_.msgHold) {
    for (size_t line = 0; line < b_.shown.size(); ++line) {
      const auto& codes = b_.shown[line];
      for (size_t i = 0; i < codes.size() && !(waits && line == 1 && i == 17); ++i)
        theme_->font.drawCode(codes[i], float(8 + 8 * i), float(112 + 16 * std::min<size_t>(line, 1) + size_t(b_.scrollPx)));
    }
  }
  if (waits && b_.frame % 60 < 30) theme_->font.drawCode(ARROW, 144, 128);
}

// --- a level gained

StatBox::StatBox(Game& game, Ref<Stats> stats) : game_(game), theme_(&render::Theme::of(game)), stats_(std::move(stats)) { screenId = "StatBox"; }

void StatBox::update(double) {
  if (!game_.input->wasPressed("a") && !game_.input->wasPressed("b")) return;
  theme_->press();
  core::leave(*game_.stack, this);
}

void StatBox::draw() {
  if (!theme_->graphics) return;
  theme_->font.drawBox(9, 2, 11, 10);
  theme_->graphics->setColor({0, 0, 0, 1});
  static constexpr std::string_view LABELS[] = {"ATTACK", "DEFENSE", "SPEED", "SPECIAL"};
  for (int i = 0; i < 4; ++i) {
    theme_->font.draw(game_.strings.lookup(LABELS[i]), 80, float(24 + 16 * i));
    theme_->font.draw(format("%3d", stats_->get(Stats::KEYS[i + 1])).value_or(""), 128, float(32 + 16 * i));
  }
  theme_->graphics->setColor({});
}

}  // namespace gen1
