/*
 * Gives the screens of generation 2 their shared closing and drawing helpers. For a creature, a
 * row of game data becomes a four-shade palette, and the drawing runs under that palette's shader,
 * which is taken off afterwards. Helpers that set a draw colour themselves end with ink(), so the
 * caller's next text needs no reset.
 */
#include "gen2/screens/page.hpp"

#include "render/renderer.hpp"

namespace gen2 {

Page::Page(core::Game& owner, std::string_view id, const Value& given, bool opaque)
    : Screen(owner, id, opaque), game(static_cast<Game&>(owner)), options(given.isTable() ? given : Value(table())) {}

void Page::closeDownToMap() {
  // Leaving the stack may drop the last reference to this page, and game is still read below.
  const Ref<core::ScreenState> kept(this);
  core::leave(*game.stack, this);
  // Loops over a copy, since leave may change the stack's own list.
  for (const auto& state : std::vector(game.stack->states))
    if (state->screenId == "Gen2StartMenu") core::leave(*game.stack, state.get());
}

render::Palette colorsOf(const Value& species, bool shiny) {
  const Value two = species["colors"][shiny ? "shiny" : "normal"];
  auto color = [&](int place, render::Rgb otherwise) {
    // A missing colour keeps its gray; places 1 and 2 fill just the two middle shades.
    const Value c = two[place];
    if (!c.isTable()) return otherwise;
    return render::Rgb{uint8_t(c[1].whole()), uint8_t(c[2].whole()), uint8_t(c[3].whole())};
  };
  const render::Palette& grays = render::PaletteFX::GRAYS;
  return {grays[0], color(1, grays[1]), color(2, grays[2]), grays[3]};
}

void Page::tinted(const render::Palette& colors, FunctionRef<void()> draw) {
  const bool shaded = game.renderer && game.renderer->palettes.useShades(colors);
  draw();
  if (shaded) theme->graphics->setShader(nullptr);
}

void Page::lines(std::string_view words, float tx, float ty, float apart, float end) {
  for (; !words.empty() && ty < end; ty += apart) {
    // Without a break, min takes all that is left; "A\nB" draws A, drops two characters, then
    // draws B.
    const size_t length = std::min(words.find_first_of("\n\v\f"), words.size());
    text(words.substr(0, length), tx, ty);
    words.remove_prefix(std::min(length + 1, words.size()));
  }
}

void Page::creature(std::string_view id, bool shiny, float middle, float ground, std::optional<int> letter) {
  const Value row = species(id);
  tinted(colorsOf(row, shiny), [&] { standing(Dez::pictured(row, letter)["spriteFront"].text(), middle, ground, 1); });
}

void Page::icon(std::string_view id, float x, float y, bool second) {
  const std::string path(game.data->get("gen2Icons")[id]["image"].text());
  auto both = path.empty() ? nullptr : theme->assets.image(path);
  if (!both) return;
  theme->graphics->setColor({});
  // The second frame lies 16 pixels below the first in one image.
  tinted(colorsOf(species(id), false), [&] { theme->graphics->draw(both, host::Quad{0, second ? 16.f : 0.f, 16, 16}, x, y); });
  ink();
}

void Page::egg(float x, float y, float width, float height) {
  ink(1);
  theme->graphics->ellipse(true, x, y, width / 2, height / 2);
  ink();
  theme->graphics->ellipse(false, x, y, width / 2, height / 2);
}

void Page::hpBar(const Dez& dez, int tx, int ty, std::optional<int> shownHp) {
  HpBar::drawWithLabel(theme->graphics, game.data->get("gen2Palettes"), HpBar::pixels(shownHp.value_or(dez.hpLeft()), dez.maxHp), tx, ty,
                       &theme->font);
  ink();
}

}  // namespace gen2
