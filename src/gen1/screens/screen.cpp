#include "gen1/screens/screen.hpp"

#include "gen1/creatures/sprites.hpp"
#include "render/renderer.hpp"
#include "sound/music.hpp"

namespace gen1 {

void answer(const Value& done, const Value& with) {
  if (!done.isFunction()) return;
  const Value arguments[] = {with};
  done.function()->call(arguments);
}

render::MenuOptions roomy(render::MenuOptions place, size_t rows) {
  place.itemY = 2;
  place.th = 2 * int(rows) + 3;
  place.ty = std::max(0, std::min(place.ty, 18 - place.th));
  return place;
}

void playRole(Game& game, std::string_view role) {
  if (!game.music) return;
  if (std::string song = game.music->special(game.data, role); !song.empty()) game.music->play(game.data, song);
}

Screen::Screen(Game& owner, std::string_view id, Value done, bool opaque)
    : game(owner), theme(&render::Theme::of(owner)), done_(std::move(done)) {
  screenId = id;
  isOpaque = opaque;
  isMenu = true;
}

void Screen::draw() {
  if (!theme->graphics) return;
  zones_.clear();
  if (isOpaque) {
    theme->graphics->rectangle(true, {0, 0, 160, 144});
    colour("GRAYMON", {0, 0, 160, 144});
  }
  ink();
  paint();
  theme->graphics->setColor({});
}

void Screen::close(const Value& with) {
  Ref<ScreenState> kept(this);  // it may hold the last reference to itself
  core::leave(*game.stack, this);
  answer(std::exchange(done_, {}), with);
}

void Screen::say(std::string_view text, std::function<void()> then, render::TextBoxOptions options) {
  game.stack->push(make<render::TextBox>(game, text, std::move(then), std::move(options)));
}

void Screen::ask(std::string_view question, std::function<void(bool)> answer) {
  game.stack->push(make<render::TextBox>(game, question, nullptr, render::TextBoxOptions{.choice = std::move(answer)}));
}

void Screen::offer(std::vector<render::MenuItem> items, render::MenuOptions place) {
  place = roomy(std::move(place), items.size());
  game.stack->push(make<render::Menu>(game, std::move(items), std::move(place)));
}

void Screen::offer(std::string_view question, std::vector<render::MenuItem> items, render::MenuOptions place,
                   render::TextBoxOptions options) {
  auto box = std::make_shared<Ref<render::TextBox>>();
  auto answered = [this, box](std::function<void()> then) {
    return [this, box, then = std::move(then)] {
      core::leave(*game.stack, std::exchange(*box, nullptr).get());
      if (then) then();
    };
  };
  for (render::MenuItem& item : items) item.onSelect = answered(std::move(item.onSelect));
  if (!place.keepOnCancel) place.onCancel = answered(std::move(place.onCancel));
  options.stay = true;
  options.onShown = [this, items = std::move(items), place = std::move(place)] { offer(items, place); };
  *box = make<render::TextBox>(game, question, nullptr, std::move(options));
  game.stack->push(*box);
}

void Screen::text(std::string_view words, float tx, float ty) { theme->font.draw(words, tx * 8, ty * 8); }

void Screen::textRight(std::string_view words, float tx, float ty) {
  theme->font.draw(words, tx * 8 - 8 * float(theme->font.encode(words).size()), ty * 8);
}

host::Rect Screen::picture(std::string_view path, float x, float y, float scale, bool mirrored) {
  Ref<host::Image> image = path.empty() ? nullptr : theme->assets.image(path);
  if (!image) return {};
  float w = float(image->width()) * scale, h = float(image->height()) * scale;
  theme->graphics->setColor({});
  theme->graphics->draw(image, x + (mirrored ? w : 0), y, {.sx = mirrored ? -scale : scale, .sy = scale});
  ink();
  return {x, y, w, h};
}

host::Rect Screen::standing(std::string_view path, float middle, float ground, float scale, bool mirrored) {
  Ref<host::Image> image = path.empty() ? nullptr : theme->assets.image(path);
  if (!image) return {};
  return picture(path, middle - std::floor(float(image->width()) * scale / 2), ground - float(image->height()) * scale, scale, mirrored);
}

void Screen::creature(std::string_view species, float middle, float ground, bool mirrored) {
  colour(species, standing(Sprites::of(game.data, species, true).path, middle, ground, 1, mirrored));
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
  if (palettes.mode().honorsTrueColor && game.dataset["kivvet"][palette]["trueColor"].truthy()) return zones_.push_back({{}, area});
  auto colors = palettes.dezPal(*game.data, palette);
  if (!colors) colors = palettes.pal(*game.data, palette);
  if (!colors && palettes.mode().usesGbcPack)  // somebody who walks about in them
    if (auto walker = palettes.spriteObp(*game.data, palette)) colors = walker->colors;
  if (!colors) colors = palettes.pal(*game.data, "PLAINMON");
  if (colors) zones_.push_back({colors, area});
}

void Screen::hpBar(float tx, float ty, double hp, double maxHP) {
  host::Saved moved(*theme->graphics);
  theme->graphics->translate(tx * 8, ty * 8);
  theme->hud.drawHPBar(0, 0, {.hp = hp, .maxHP = maxHP, .grayFill = true});
  colour(render::PaletteFX::barPalName(hp, maxHP), {tx * 8 + 16, ty * 8, 48, 8});
}

std::optional<std::span<const render::Zone>> Screen::sgbPalettes() {
  if (zones_.empty() && !isOpaque) return {};
  return zones_;
}

void Cursor::clamp(int rows, int visible) {
  index = std::clamp(index, 1, std::max(1, rows));
  top = std::clamp(top, std::max(1, index - visible + 1), index);
}

void Cursor::move(std::string_view direction, int rows, int visible, bool wrap) {
  if (direction == "up") index = index > 1 ? index - 1 : wrap ? rows : 1;
  if (direction == "down") index = index < rows ? index + 1 : wrap ? 1 : rows;
  clamp(rows, visible);
}

}  // namespace gen1
