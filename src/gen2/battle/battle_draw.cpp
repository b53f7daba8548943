// What a battle looks like between two animations, and what it lends to them.
#include "base/guard.hpp"
#include "gen2/battle/battle_state.hpp"
#include "host/system.hpp"
#include "render/renderer.hpp"
#include "sound/sound.hpp"

namespace gen2 {

static render::Palette colorsOf(const Value& species, bool shiny) {
  const Value two = species["colors"][shiny ? "shiny" : "normal"];
  render::Palette colors = render::PaletteFX::GRAYS;
  for (int i = 1; i <= 2; ++i)
    if (Value c = two[i]; c.isTable()) colors[size_t(i)] = {uint8_t(c[1].whole()), uint8_t(c[2].whole()), uint8_t(c[3].whole())};
  return colors;
}

std::string BattleState::pathOf(std::string_view side) const {
  const bool player = side == sides::PLAYER;
  if (player && !playerOut_) {
    const Value row = game.data->get("kivvet")[shownPlayer->species];
    return std::string(row["spriteBack"].text());
  }
  if (player) {
    const bool girl = game.save->get("player")["gender"] == "girl";
    return girl ? "assets/generated/battle/back/girl.png" : "assets/generated/battle/back/player.png";
  }
  if (trainerOut_) return std::string(game.data->get("gen2Trainers")[battle->trainer["class"].text()]["pic"].text());
  return std::string(game.data->get("kivvet")[shownEnemy->species]["spriteFront"].text());
}

void BattleState::paint() {
  if (anims_.running()) return anims_.draw(*theme->graphics);
  paintBattlers();
  paintBoxes();
  anims_.draw(*theme->graphics);
}

void BattleState::paintBattlers() {
  host::Graphics& g = *theme->graphics;
  for (std::string_view side : {sides::ENEMY, sides::PLAYER}) {
    const bool enemy = side == sides::ENEMY, person = enemy ? trainerOut_ : playerOut_;
    const ShownBattler& s = enemy ? *shownEnemy : *shownPlayer;
    if ((!person && (s.inside || s.vanished)) || flicker_[enemy] / 4 % 2) continue;
    const std::string path = pathOf(side);
    Ref<host::Image> image = path.empty() ? nullptr : theme->assets.image(path);
    if (!image) continue;
    const float w = float(image->width()), h = float(image->height());
    const float offset = float(slide_) * (enemy ? -2.2f : 2.2f);
    const float x = (enemy ? 96 + std::floor((56 - w) / 2) : 16 + std::floor((48 - w) / 2)) + offset;
    const float foot = enemy ? 56 : 96, sunk = float(sunk_[enemy]);
    if (sunk >= h) continue;
    const render::Palette colors = person ? render::PaletteFX::GRAYS : colorsOf(game.data->get("kivvet")[s.species], s.shiny);
    const bool shaded = !person && game.renderer->palettes.useShades(colors);
    g.setColor({});
    g.draw(image, host::Quad{0, 0, w, h - sunk}, x, foot - h + sunk);
    if (shaded) g.setShader(nullptr);
  }
  ink();
}

static std::string labelOf(const Game& game, const ShownBattler& s) {
  if (s.status.empty()) return ":L" + std::to_string(s.level);
  const Value label = game.data->get("gen2Statuses")[s.status]["label"];
  return std::string(label.text(s.status));
}

void BattleState::paintEnemyBox() {
  if (!boxesOut_[1]) return;
  text(shownEnemy->name, 1, 0);
  text(labelOf(game, *shownEnemy), 6, 1);
  HpBar::drawWithLabel(theme->graphics, game.data->get("gen2Palettes"), HpBar::pixels(shownEnemy->hp, shownEnemy->maxHp), 2, 2,
                       &theme->font);
  ink();
  theme->graphics->rectangle(true, {8, 26, 80, 1});
}

void BattleState::paintPlayerBox() {
  if (!boxesOut_[0]) return;
  const Value palettes = game.data->get("gen2Palettes");
  text(shownPlayer->name, 10, 7);
  text(labelOf(game, *shownPlayer), 14, 8);
  HpBar::drawWithLabel(theme->graphics, palettes, HpBar::pixels(shownPlayer->hp, shownPlayer->maxHp), 10, 9, &theme->font);
  ink();
  textRight(std::to_string(shownPlayer->hp) + "/" + std::to_string(shownPlayer->maxHp), 19, 10);
  const Value curve = Dez::growthFor(game.data, game.data->get("kivvet")[shownPlayer->species]["growthRate"].text());
  HpBar::drawExp(theme->graphics, palettes, HpBar::expFraction(shownPlayer->level, shownPlayer->experience, curve), 80, 90);
  ink();
}

void BattleState::paintBoxes() {
  paintEnemyBox();
  paintPlayerBox();
  box(0, 12, 20, 6);
  lines_.draw(theme->font, lines_.waiting() ? std::optional(render::TypedLines::Arrow{}) : std::nullopt);
  ink();
  if (!covered()) paintMenus();
}

void BattleState::paintMenus() {
  static constexpr const char* COMMANDS[] = {"FIGHT", "KIVVET", "PACK", "RUN"};
  if (phase == "menu") {
    box(8, 12, 12, 6);
    for (int i = 0; i < 4; ++i) text(theme->font.fitting(game.strings(COMMANDS[i]), 40), i % 2 ? 15 : 10, i / 2 ? 16 : 14);
    cursor((menuIndex - 1) % 2 ? 14 : 9, (menuIndex - 1) / 2 ? 16 : 14);
  }
  if (phase != "moves" || !battle->player) return;
  box(4, 12, 16, 6);
  const Dez& dez = *battle->player;
  for (int i = 1; i <= dez.moveCount(); ++i) text(moveName(*battle, dez.move(i)->id), 6, float(12 + i));
  if (moveSwapIndex) cursor(5, float(12 + *moveSwapIndex), true);
  cursor(5, float(12 + moveIndex));
  const MoveEntry* move = dez.move(moveIndex);
  if (!move) return;
  box(0, 8, 11, 5);
  if (moveDisabled(dez, move->id)) return text(game.strings("Disabled!"), 1, 10);
  const std::string_view type = battle->moveDef(move->id)["type"].text();
  text(game.strings("TYPE/"), 1, 9);
  text(battle->typeChart()["types"][type]["name"].text(type), 2, 10);
  textRight(std::to_string(move->pp) + "/" + std::to_string(move->maxPp), 10, 11);
}

// --- animations

host::ImageData BattleState::boxesPicture() {
  host::Graphics& g = *theme->graphics;
  Ref<host::Canvas> canvas = g.newCanvas({.width = 160, .height = 144});
  if (!canvas) return {};
  const host::SavedAll saved(g);
  g.setTarget(canvas);
  g.origin();
  g.setScissor({});
  g.setShader(nullptr);
  g.clear({0, 0, 0, 0});
  ink();
  paintEnemyBox();
  paintPlayerBox();
  box(0, 12, 20, 6);
  lines_.draw(theme->font, {});
  return canvas->read();
}

AnimStage BattleState::stage() {
  AnimStage made;
  if (!theme->graphics) return made;
  made.picture = [this](bool player, const PicOverride& instead) -> std::optional<host::ImageData> {
    const ShownBattler& s = player ? *shownPlayer : *shownEnemy;
    const bool person = player ? playerOut_ : trainerOut_;
    if (!person && (s.inside || s.vanished) && instead.kind != PicOverride::Own) return std::nullopt;
    if (instead.kind == PicOverride::Substitute) return theme->assets.imageData("assets/generated/battle/substitute.png");
    return theme->assets.imageData(pathOf(player ? sides::PLAYER : sides::ENEMY));
  };
  auto colors = [&](const ShownBattler& s, bool person) {
    return person ? render::PaletteFX::GRAYS : colorsOf(game.data->get("kivvet")[s.species], s.shiny);
  };
  made.colors = {colors(*shownPlayer, playerOut_), colors(*shownEnemy, trainerOut_)};
  made.sheet = [this](std::string_view path) { return theme->assets.imageData(path); };
  made.palette = [this](std::string_view name) { return render::paletteOf(game.data->get("gen2Palettes")["battle"][name]); };
  made.boxes = boxesPicture();
  return made;
}

void BattleState::animate(std::string_view id, std::string_view side, int param, const Value& ball, std::function<int()> wobble) {
  const Value anims = game.data->get("gen2BattleAnims");
  const bool always = id == "ANIM_SEND_OUT" || id == "ANIM_THROW_BALL" || id == "ANIM_RETURN";
  if ((game.options->get("battleScene").is(false) && !always) || AnimRunner::scriptForMove(anims, id).isNone()) return;
  AnimOptions options;
  options.data = anims;
  options.constants = game.data->get("gen2Constants");
  options.sfxOrder = game.data->get("audio")["sfxOrder"];
  options.param = uint8_t(param);
  options.env.battleTurn = side == sides::PLAYER ? 0 : 1;
  options.env.animId = id;
  options.env.ballPalette = ball;
  options.env.flying = {shownPlayer->vanished, shownEnemy->vanished};
  options.dropped = &game.droppedEffects;
  options.strict = game.services.system && game.services.system->env("VASTREL_DEV") == "1";
  options.hooks.sound = [this](const AnimSound& sound) {
    if (game.sound && !sound.label.empty()) game.sound->playStereo(game.data, sound.label);
  };
  options.hooks.cry = [this](bool players, int, int) { cry(players ? sides::PLAYER : sides::ENEMY); };
  options.hooks.kivballWobble = std::move(wobble);
  anims_.start(std::move(options), stage());
  until([&] { return !anims_.step(); });
}

}  // namespace gen2
