/*
 * Gives the screens their shared behaviour: closing with an answer, and drawing greys together
 * with the palette zones that colour them. Each draw starts a fresh zone list, the paint helpers
 * add to it, and sgbPalettes hands out the result, so the zones match what was painted last.
 */
#include "gen1/screens/screen.hpp"

#include "gen1/creatures/sprites.hpp"
#include "render/renderer.hpp"
#include "sound/music.hpp"

namespace gen1 {

Screen::Screen(Game& owner, std::string_view id, Value done, bool opaque)
    : render::Screen(owner, id, opaque), game(owner), done_(std::move(done)) {}

void Screen::draw() {
  zones_.clear();
  if (isOpaque && theme->graphics) colour("GRAYMON", {0, 0, 160, 144});
  render::Screen::draw();
}

void Screen::close(const Value& with) {
  Ref<ScreenState> kept(this);  // it may hold the last reference to itself
  core::leave(*game.stack, this);
  // done_ is emptied as it is taken, so a second close has no callback left to run.
  answer(std::exchange(done_, {}), with);
}

void Screen::creature(std::string_view species, float middle, float ground, bool mirrored) {
  colour(species, standing(Sprites::of(game.data, species, true).path, middle, ground, 1, mirrored));
}

// Without a front picture the player is shown from behind; that picture has half the size, so it is doubled.
void Screen::player(float middle, float ground) {
  const bool front = theme->assets.exists(Sprites::PLAYER_FRONT);
  colour("PLAYER", standing(front ? std::string(Sprites::PLAYER_FRONT) : Sprites::player(), middle, ground, front ? 1 : 2));
}

void Screen::icon(std::string_view species, float x, float y, bool second) {
  std::string path(game.dataset["icons"][species]["image"].text());
  auto both = path.empty() ? nullptr : theme->assets.image(path);
  if (!both) return;
  theme->graphics->setColor({});
  theme->graphics->draw(both, host::Quad{0, second ? 16.f : 0.f, 16, 16}, x, y);
  ink();
  colour(species, {x, y, 16, 16});
}

void Screen::colour(std::string_view palette, const host::Rect& area) {
  const render::PaletteFX& palettes = game.renderer->palettes;
  // The first palette found wins: the creature's or named one, a map sprite's, then PLAINMON. A
  // true-colour creature gets a zone without a palette, which ends the search at once.
  if (palettes.mode().honorsTrueColor && game.dataset["kivvet"][palette]["trueColor"].truthy()) return zones_.push_back({{}, area});
  auto colors = palettes.dezPal(*game.data, palette);
  if (!colors) colors = palettes.pal(*game.data, palette);
  if (!colors && palettes.mode().usesGbcPack)  // the colours of a person's sprite on the map
    if (auto walker = palettes.spriteObp(*game.data, palette)) colors = walker->colors;
  if (!colors) colors = palettes.pal(*game.data, "PLAINMON");
  if (colors) zones_.push_back({colors, area});
}

void Screen::hpBar(float tx, float ty, double hp, double maxHP) {
  host::Saved moved(*theme->graphics);
  theme->graphics->translate(tx * 8, ty * 8);
  theme->hud.drawHPBar(0, 0, {.hp = hp, .maxHP = maxHP, .grayFill = true});
  // Zones are in screen pixels and know nothing of the translation above, so the offset is added
  // again: a bar at tile 9, 3 is coloured from x 88, y 24.
  colour(render::PaletteFX::barPalName(hp, maxHP), {tx * 8 + 16, ty * 8, 48, 8});
}

std::optional<std::span<const render::Zone>> Screen::sgbPalettes() {
  if (zones_.empty() && !isOpaque) return {};
  // A view into zones_, good only until the next draw.
  return zones_;
}

}  // namespace gen1
