// All text on the battle's screen: names and bars, the message, the menus.
#include "base/format.hpp"
#include "gen2/battle/battle_state.hpp"

namespace gen2 {

// Paints the battle's text layer on a page of 20 by 18 tiles, 8 pixels each. paintBoxes is the
// entry: it paints both sides' data and the message, then lets phase and stats_ decide which boxes
// go on top. Names, HP and status come from the shown battlers, while the balls and the move list
// read the battle itself. boxesPicture sends the same painting to a canvas, so an animation gets
// the boxes that the screen would have.
static constexpr int PARTY_LABEL[] = {0xE1, 0xE2};  // the two letters of the handheld that spell the party's label

// Order matters, as later boxes cover earlier ones: the menus lie over the message box, and the
// stats over whatever is there.
void BattleState::paintBoxes() {
  for (std::string_view side : {sides::ENEMY, sides::PLAYER}) {
    paintBox(side);
    paintBalls(side);
  }
  box(0, 12, 20, 6);
  lines_.draw(theme->font, lines_.waiting() ? std::optional(render::TypedLines::Arrow{}) : std::nullopt);
  ink();
  if (phase == "menu") paintMenu();
  if (phase == "moves") paintMoves();
  if (stats_) paintStats();
}

void BattleState::paintBox(std::string_view side) {
  const bool player = side == sides::PLAYER;
  if (!places_.of(player).box) return;
  const ShownBattler& s = shown->of(side);
  const Value palettes = game.data->get("gen2Palettes"), label = statusRecordFor(game.data, s.status)["label"];
  const int x = player ? 10 : 1, y = player ? 7 : 0;
  text(s.name, float(x), float(y));
  // A status takes the place of the level, so the two never appear together.
  std::string state = s.status.empty() ? ":L" + std::to_string(s.level) : std::string(label.text(s.status));
  text(state + (s.gender == "male" ? "♂" : s.gender == "female" ? "♀" : ""), player ? 14 : 6, float(y + 1));
  HpBar::drawWithLabel(theme->graphics, palettes, HpBar::pixels(s.hp, s.maxHp), player ? 10 : 2, y + 2, &theme->font);
  ink();
  if (!player) return;
  text(format("%3d/%3d", s.hp, s.maxHp).value_or(""), 11, 10);
  // The bar follows the growth curve of the own creature's species if its place holds one, else
  // that of the shown species.
  const Dez* own = places_.player.dez.get();
  const Value curve = Dez::growthFor(game.data, game.data->get("kivvet")[own ? Dez::ownSpecies(*own) : s.species]["growthRate"].text());
  HpBar::drawExp(theme->graphics, palettes, HpBar::expFraction(s.level, s.experience, curve), 96, 90);
  ink();
}

// A ball for each place of the party: healthy, ill, fainted, empty.
void BattleState::paintBalls(std::string_view side) {
  const bool player = side == sides::PLAYER;
  const Ref<host::Image> sheet = places_.of(player).balls ? theme->assets.image("assets/generated/battle/balls.png") : nullptr;
  if (!sheet) return;
  Table& party = player ? *battle->party : *battle->enemyParty;
  theme->graphics->setColor({});
  for (int i = 1; i <= Dez::PARTY_SIZE; ++i) {
    const Ref<Dez> dez = i <= int(party.length()) ? Dez::at(party, i) : nullptr;
    // Fainting is tested before status, so a creature that fainted while poisoned gets the fainted
    // ball at 16, not the ill one at 8.
    const float ball = !dez ? 24 : dez->hpLeft() <= 0 ? 16 : dez->status ? 8 : 0;
    // The row starts at tile 12 for the player and tile 2 for the enemy: ball 1 lies at pixel 96
    // or 16.
    theme->graphics->draw(sheet, host::Quad{ball, 0, 8, 8}, float((player ? 11 + i : 1 + i) * 8), player ? 80.f : 16.f);
  }
  ink();
}

void BattleState::paintMenu() {
  static constexpr const char* COMMANDS[] = {"FIGHT", "", "PACK", "RUN"};
  box(8, 12, 12, 6);
  for (int i = 0; i < 4; ++i) {
    // The four commands fill two columns row by row: i = 2 gives column 10, row 16.
    const float x = i % 2 ? 16 : 10, y = i / 2 ? 16 : 14;
    text(game.strings(COMMANDS[i]), x, y);
    // The second command is drawn straight from font codes, which need pixels: its letters lie at
    // 128 and 136.
    if (i == 1)
      for (int letter = 0; letter < 2; ++letter) theme->font.drawCode(PARTY_LABEL[letter], (x + float(letter)) * 8, y * 8);
  }
  // menuIndex counts from 1, and the cursor stands one tile left of its command: index 3 gives
  // column 9, row 16.
  cursor((menuIndex - 1) % 2 ? 15 : 9, menuIndex > 2 ? 16 : 14);
}

void BattleState::paintMoves() {
  const Dez& dez = *battle->player;
  box(4, 12, 16, 6);
  for (int i = 1; i <= dez.moveCount(); ++i) text(moveName(*battle, dez.move(i)->id), 6, float(12 + i));
  if (moveSwapIndex) cursor(5, float(12 + *moveSwapIndex), true);
  cursor(5, float(12 + moveIndex));
  const MoveEntry* move = dez.move(moveIndex);
  // Without a move at the cursor there is nothing to describe, so the list stands alone.
  if (!move) return;
  box(0, 8, 11, 5);
  ink(0);
  theme->graphics->rectangle(true, {88, 72, 7, 8});  // else half a label would show behind the box
  ink();
  // A disabled move shows this word in place of its type and PP.
  if (moveDisabled(dez, move->id)) return text(game.strings("Disabled!"), 1, 10);
  const std::string_view type = battle->moveDef(move->id)["type"].text();
  text(game.strings("TYPE/"), 1, 9);
  text(battle->typeChart()["types"][type]["name"].text(type), 2, 10);
  textRight(std::to_string(move->pp) + "/" + std::to_string(move->maxPp), 10, 11);
}

void BattleState::paintStats() {
  const std::pair<const char*, int> rows[] = {{"MAX HP", stats_->hp},
                                              {"ATTACK", stats_->attack},
                                              {"DEFENSE", stats_->defense},
                                              {"SPCL.ATK", stats_->specialAttack},
                                              {"SPCL.DEF", stats_->specialDefense},
                                              {"SPEED", stats_->speed}};
  box(6, 4, 14, 8);
  float y = 5;
  for (const auto& [name, value] : rows) {
    text(game.strings(name), 7, y);
    textRight(std::to_string(value), 19, y++);
  }
}

// The boxes as a picture, which covers the battlers while an animation runs.
host::ImageData BattleState::boxesPicture() {
  host::Graphics& g = *theme->graphics;
  Ref<host::Canvas> canvas = g.newCanvas({.width = 160, .height = 144});
  if (!canvas) return {};
  // This must come before the changes below, which would otherwise reach the drawing that asked
  // for the picture.
  const host::SavedAll saved(g);
  g.setTarget(canvas);
  // The window's shift and scale must not apply here, since the canvas has one pixel for each
  // pixel of the page.
  g.origin();
  g.setScissor({});
  g.setShader(nullptr);
  // Starting from transparent pixels keeps the places without a box open, so that the battlers can
  // show there.
  g.clear({0, 0, 0, 0});
  ink();
  paintBoxes();
  return canvas->read();
}

}  // namespace gen2
