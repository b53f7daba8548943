#include "gen1/screens/screen.hpp"

#include "sound/music.hpp"

namespace gen1 {

void answer(const Value& done, const Value& with) {
  if (!done.isFunction()) return;
  const Value arguments[] = {with};
  done.function()->call(arguments);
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
  if (isOpaque) theme->graphics->rectangle(true, {0, 0, 160, 144});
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

void Screen::text(std::string_view words, float tx, float ty) { theme->font.draw(words, tx * 8, ty * 8); }

void Screen::textRight(std::string_view words, float tx, float ty) {
  theme->font.draw(words, tx * 8 - 8 * float(theme->font.encode(words).size()), ty * 8);
}

void Screen::picture(std::string_view path, float x, float y, float scale, bool mirrored) {
  Ref<host::Image> image = path.empty() ? nullptr : theme->assets.image(path);
  if (!image) return;
  theme->graphics->setColor({});
  theme->graphics->draw(image, x + (mirrored ? float(image->width()) * scale : 0), y, {.sx = mirrored ? -scale : scale, .sy = scale});
  ink();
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
