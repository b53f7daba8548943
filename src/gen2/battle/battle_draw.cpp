// Draws both battlers, and the animations that move them.
#include "gen2/battle/battle_state.hpp"
#include "host/system.hpp"
#include "render/gen2_chrome.hpp"
#include "sound/sound.hpp"

namespace gen2 {

// Puts the two battlers on the page, either directly or through the animation runner. artOf
// decides which picture a side shows at the moment; paintBattler draws it while nothing runs, and
// pictureOf turns it into pixels for an animation. playAnimation starts the runner with the
// callbacks of stage() and waits until it has finished. Meanwhile paint leaves battlers and boxes
// to the runner, so nothing is drawn twice.
static constexpr host::Rect PLAYERS{16, 48, 48, 48}, ENEMYS{96, 0, 56, 56};  // the places of both pictures, which stand on the lower edge

std::string_view BattleState::bgMode() const { return game.options->get("battleBg").text("white"); }

// Draws the battle in the middle of the window. Around it lie the map or black bands, both drawn elsewhere, or paper.
void BattleState::drawWidescreen(float w, float h) {
  host::Graphics& g = *theme->graphics;
  g.setColor({});
  if (bgMode() != "world") g.rectangle(true, {0, 0, w, h});
  const render::Fit at = render::Gen2Chrome::page(game.renderer->viewport);
  // Saved before the page is placed, so that the shift and scale end with this method. The shift
  // comes first and is thus not scaled: with ox 40 and sx 3, page pixel 10 lands at 70.
  const host::Saved placed(g);
  g.translate(at.ox, at.oy);
  g.scale(at.sx, at.sy);
  draw();
}

// --- whose picture

BattleState::Art BattleState::artOf(std::string_view side, const PicOverride& instead) const {
  const bool player = side == sides::PLAYER;
  const ShownBattler& s = shown->of(side);
  // While a person stands at the place, that picture wins over any creature and any override.
  if (places_.of(player).person) {
    if (!player) return {std::string(game.data->get("gen2Trainers")[battle->trainer["class"].text()]["pic"].text())};
    const bool girl = game.save->get("player")["gender"] == "girl";
    return {girl ? "assets/generated/battle/back/girl.png" : "assets/generated/battle/back/player.png"};
  }
  using Kind = PicOverride::Kind;
  // A creature that is neither inside nor vanished can be seen. Otherwise the empty path means
  // that nothing is drawn, unless an animation asks for a certain picture.
  const bool out = !s.inside && !s.vanished;
  if (!out && instead.kind == Kind::None) return {};
  // The doll appears when asked for, or while a substitute is up and no other picture is asked
  // for. Its part of the sheet starts at 16 for the player's side and at 0 for the enemy's.
  if (instead.kind == Kind::Substitute || (s.substitute && instead.kind == Kind::None))
    return {"assets/generated/sprites/monster.png", {0, player ? 16.f : 0.f, 16, 16}};
  std::string species = s.species;
  // The shown battler still has its old species at this point, so the new one is read from the
  // change that comes next.
  if (const auto* change = nextTransformOf(side); change && instead.kind == Kind::Transform) species = *change->species;
  // The slot names the party member that strikes; if there is none, the battler's own species
  // stays.
  if (instead.kind == Kind::BeatUp)
    if (Ref<Dez> striker = Dez::at(player ? *battle->party : *battle->enemyParty, instead.slot)) species = striker->species;
  const Value pictures = Dez::pictured(game.data->get("kivvet")[species], s.letter);
  return {std::string(pictures[player ? "spriteBack" : "spriteFront"].text()), {}, species};
}

// A palette of white, the two given colours, and black.
static render::Palette withTwo(const Value& two) {
  // Starting from the greys keeps entries 0 and 3, and a colour that the data lacks stays grey
  // instead of failing.
  render::Palette colors = render::PaletteFX::GRAYS;
  for (int i = 1; i <= 2; ++i)
    if (Value c = two[i]; c.isTable()) colors[size_t(i)] = {uint8_t(c[1].whole()), uint8_t(c[2].whole()), uint8_t(c[3].whole())};
  return colors;
}

render::Palette BattleState::colorsOf(std::string_view side) const {
  const bool player = side == sides::PLAYER;
  const ShownBattler& s = shown->of(side);
  if (!places_.of(player).person) return withTwo(game.data->get("kivvet")[s.species]["colors"][s.shiny ? "shiny" : "normal"]);
  if (!player) return withTwo(game.data->get("gen2Trainers")[battle->trainer["class"].text()]["colors"]);
  return render::paletteOf(game.data->get("gen2Palettes")["battle"]["PAL_BATTLE_OB_PLAYER"]).value_or(render::PaletteFX::GRAYS);
}

// --- without a running animation

void BattleState::paint() {
  if (!anims_.running()) {
    paintBattler(sides::ENEMY);
    paintBattler(sides::PLAYER);
    paintBoxes();
  }
  // The boxes leave their ink colour set, which would tint what the runner draws.
  theme->graphics->setColor({});
  anims_.draw(*theme->graphics);
}

void BattleState::paintBattler(std::string_view side) {
  const bool player = side == sides::PLAYER;
  const Place& p = places_.of(player);
  const Art art = artOf(side);
  const Ref<host::Image> image = p.blinks || art.path.empty() ? nullptr : theme->assets.image(art.path);
  if (!image) return;
  // A part without width stands for the whole picture; only the doll brings a part of its own.
  host::Quad part = art.part.w > 0 ? art.part : host::Quad{0, 0, float(image->width()), float(image->height())};
  const host::Rect slot = player ? PLAYERS : ENEMYS;
  // Centres by whole tiles, rounding half a tile to the right: a picture of 5 tiles in the enemy's
  // 7 gives (7 - 5 + 1) / 2 = 1.5, so 1 tile or 8 pixels.
  const float left = std::floor((slot.w / 8 - std::floor(part.w / 8) + 1) / 2) * 8;  // the same place as in an animation
  // A growing away moves both battlers outwards, the player's to the left and the enemy's to the
  // right.
  const float x = slot.x + left + float(player ? -p.away : p.away), y = slot.y + slot.h - part.h + float(p.sunk);
  // What the picture sinks is also cut from its height, so its lower edge stays put: an enemy
  // picture of 56 pixels sunk by 16 starts at 16, is 40 high and still ends at 56.
  part.h -= float(p.sunk);
  if (part.h <= 0) return;
  host::Graphics& g = *theme->graphics;
  g.setColor({});
  const bool shaded = game.renderer->palettes.useShades(colorsOf(side));
  g.draw(image, part, x, y);
  // The shader is removed only if the palette call set one; left on, it would recolour the boxes
  // painted next.
  if (shaded) g.setShader(nullptr);
  ink();
}

// --- animations

std::optional<host::ImageData> BattleState::pictureOf(std::string_view side, const PicOverride& instead) const {
  if (instead.kind == PicOverride::Minimize) {  // a tiny creature
    static constexpr std::string_view ROWS[] = {"..xxxx..", ".xxxxxx.", "xx.xx.xx", "xxxxxxxx", ".xxxxxx.", ".xx..xx."};
    host::ImageData speck(8, 8);
    for (int y = 0; y < int(std::size(ROWS)); ++y)
      for (int x = 0; x < 8; ++x)
        if (ROWS[y][size_t(x)] == 'x') speck.row(y + 2)[x] = {0, 0, 0, 255};
    return speck;
  }
  const Art art = artOf(side, instead);
  auto whole = art.path.empty() ? std::nullopt : theme->assets.imageData(art.path);
  // The stage carries the colours of the shown battlers, which would be wrong for another species.
  // Its two middle greys are therefore replaced here by the normal colours of that species; white,
  // black and transparent pixels stay as they are.
  if (whole && (instead.kind == PicOverride::Transform || instead.kind == PicOverride::BeatUp)) {  // another creature, in its own colours
    const render::Palette colors = withTwo(game.data->get("kivvet")[art.species]["colors"]["normal"]);
    for (host::Pixel& pixel : whole->pixels())
      for (size_t i = 1; i <= 2; ++i)
        if (const render::Rgb grey = render::PaletteFX::GRAYS[i]; pixel.a && pixel.r == grey.r && pixel.g == grey.g && pixel.b == grey.b)
          pixel = {colors[i].r, colors[i].g, colors[i].b, 255};
  }
  if (!whole || art.part.w <= 0) return whole;
  host::ImageData part(int(art.part.w), int(art.part.h));
  for (int y = 0; y < part.height(); ++y)
    for (int x = 0; x < part.width(); ++x) part.row(y)[x] = whole->at(int(art.part.x) + x, int(art.part.y) + y);
  return part;
}

AnimStage BattleState::stage() {
  AnimStage made;
  // Without graphics the stage stays empty, and playAnimation still starts the runner with it.
  if (!theme->graphics) return made;
  // The callbacks hold this state by pointer, so a stage must not outlive it. Pictures are made
  // when asked for, while the colours below are fixed at the start.
  made.picture = [this](bool player, const PicOverride& instead) { return pictureOf(player ? sides::PLAYER : sides::ENEMY, instead); };
  made.colors = {colorsOf(sides::PLAYER), colorsOf(sides::ENEMY)};
  made.sheet = [this](std::string_view path) { return theme->assets.imageData(path); };
  made.palette = [this](std::string_view name) { return render::paletteOf(game.data->get("gen2Palettes")["battle"][name]); };
  made.boxes = [this] { return boxesPicture(); };  // on demand, since most animations of a fast game are never drawn
  return made;
}

AnimOptions BattleState::animOptions(std::string_view id, std::string_view side, int param) {
  AnimOptions options;
  options.data = game.data->get("gen2BattleAnims");
  options.constants = game.data->get("gen2Constants");
  options.sfxOrder = game.data->get("audio")["sfxOrder"];
  // Only the low byte is kept, so 257 would arrive as 1.
  options.param = uint8_t(param);
  options.env.battleTurn = side == sides::PLAYER ? 0 : 1;
  options.env.animId = id;
  // The player's flag comes first, the same order as in the stage's colours.
  options.env.flying = {shown->player->vanished, shown->enemy->vanished};
  options.dropped = &game.droppedEffects;
  options.strict = game.services.system && game.services.system->env("VASTREL_DEV") == "1";
  options.hooks.sound = [this](const AnimSound& sound) {
    if (game.sound && !sound.label.empty()) game.sound->playStereo(game.data, sound.label);
  };
  options.hooks.cry = [this](bool players, int, int longer) { cry(players ? sides::PLAYER : sides::ENEMY, longer); };
  return options;
}

void BattleState::animate(std::string_view id, std::string_view side, int param) {
  // Only an explicit false turns the scenes off; an option that was never set counts as on.
  if (!game.options->get("battleScene").is(false)) playAnimation(animOptions(id, side, param));
}

void BattleState::playAnimation(AnimOptions options, bool strobes) {
  // An id without a script returns here, before anything starts, so the caller does not wait.
  if (AnimRunner::scriptForMove(options.data, options.env.animId).isNone()) return;
  anims_.start(std::move(options), stage());
  if (strobes) anims_.strobe();
  // Each check of the wait also moves the animation one step on, and the battle goes on once step
  // reports that it is over.
  waitUntil([&] { return !anims_.step(); });
}

}  // namespace gen2
