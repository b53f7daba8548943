/*
 * Lets a page draw itself between a fixed start and end, and open text boxes and menus above
 * itself on the game's stack. Their answers return through callbacks wrapped by `kept`, which hold
 * the page until they are gone. The drawing helpers use `theme->graphics` unchecked, so they
 * belong in `paint`, which `draw` calls only with graphics. Rows of a `Cursor` count from 1.
 */
#include "render/screen.hpp"

#include "core/screens.hpp"
#include "sound/music.hpp"

namespace render {

void answer(const Value& done, const Value& with) {
  if (!done.isFunction()) return;
  const Value arguments[] = {with};
  done.function()->call(arguments);
}

MenuOptions roomy(MenuOptions place, size_t rows) {
  if (place.th) return place;  // its caller has chosen the size
  constexpr int SCREEN = 18;
  // Seven rows need 17 lines and keep the free line: `itemY` 2, `th` 17. Eight would need 19, so
  // they start at 1 with `th` 18. A menu at `ty` 5 with seven rows moves up to 1.
  place.itemY = 2 * int(rows) + 3 <= SCREEN ? 2 : 1;
  place.th = 2 * int(rows) + 1 + place.itemY;
  place.ty = std::max(0, std::min(place.ty, SCREEN - place.th));
  return place;
}

void playSceneMusic(core::Game& game, std::string_view role) {
  if (!game.music) return;
  // Without a song for the role, the music goes on as it was.
  if (std::string song = game.music->special(game.data, role); !song.empty()) game.music->play(game.data, song);
}

Screen::Screen(core::Game& game, std::string_view id, bool opaque) : game(game), theme(&Theme::of(game)) {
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

void Screen::say(std::string_view text, std::function<void()> then, TextBoxOptions options) {
  // An empty function must stay empty: wrapped, it would look callable and throw when called.
  if (then) then = kept(std::move(then));
  game.stack->push(make<TextBox>(game, text, std::move(then), std::move(options)));
}

void Screen::ask(std::string_view question, std::function<void(bool)> answer, bool careful) {
  // `answer` is wrapped unchecked, so it has to be callable.
  game.stack->push(make<TextBox>(game, question, nullptr, TextBoxOptions{.choice = kept(std::move(answer)), .careful = careful}));
}

void Screen::showMenu(std::vector<MenuItem> items, MenuOptions place) {
  place = roomy(std::move(place), items.size());
  for (MenuItem& item : items)
    if (item.onSelect) item.onSelect = kept(std::move(item.onSelect));
  if (place.onCancel) place.onCancel = kept(std::move(place.onCancel));
  game.stack->push(make<Menu>(game, std::move(items), std::move(place)));
}

void Screen::showMenu(std::string_view question, std::vector<MenuItem> items, MenuOptions place, TextBoxOptions options) {
  // The callbacks are made before the box exists, so they share a slot that is filled below. It is
  // weak because the box holds these callbacks itself, and a strong reference would never let it
  // go.
  auto box = std::make_shared<Weak<TextBox>>();
  auto answered = [this, box](std::function<void()> then) {
    return [this, box, then = std::move(then)] {
      // The question leaves first, so that `then` finds the stack without it. Items without a
      // callback close it too.
      core::leave(*game.stack, box->get());
      if (then) then();
    };
  };
  for (MenuItem& item : items) item.onSelect = answered(std::move(item.onSelect));
  if (!place.keepOnCancel) place.onCancel = answered(std::move(place.onCancel));
  options.stay = true;
  options.onShown = kept([this, items = std::move(items), place = std::move(place)] { showMenu(items, place); });
  auto asked = make<TextBox>(game, question, nullptr, std::move(options));
  *box = asked;
  game.stack->push(asked);
}

void Screen::text(std::string_view words, float tx, float ty) { theme->font.draw(words, tx * 8, ty * 8); }

void Screen::textRight(std::string_view words, float tx, float ty) {
  // Counts font codes, not bytes: three codes before column 19 start at 152 - 24 = 128.
  theme->font.draw(words, tx * 8 - 8 * float(theme->font.encode(words).size()), ty * 8);
}

host::Rect Screen::picture(std::string_view path, float x, float y, float scale, bool mirrored) {
  Ref<host::Image> image = path.empty() ? nullptr : theme->assets.image(path);
  if (!image) return {};
  float w = float(image->width()) * scale, h = float(image->height()) * scale;
  theme->graphics->setColor({});
  // A negative scale draws to the left, so a mirrored picture starts at its right edge and still
  // covers `x` to `x + w`.
  theme->graphics->draw(image, x + (mirrored ? w : 0), y, {.sx = mirrored ? -scale : scale, .sy = scale});
  ink();
  return {x, y, w, h};
}

host::Rect Screen::standing(std::string_view path, float middle, float ground, float scale, bool mirrored) {
  Ref<host::Image> image = path.empty() ? nullptr : theme->assets.image(path);
  if (!image) return {};
  // Half the width is rounded down to stay on whole pixels: 55 wide around 80 starts at 53.
  return picture(path, middle - std::floor(float(image->width()) * scale / 2), ground - float(image->height()) * scale, scale, mirrored);
}

void Cursor::clamp(int rows, int visible) {
  index = std::clamp(index, 1, std::max(1, rows));
  // Scrolls just far enough to show the index: at 7 with four visible rows, `top` lies from 4 to
  // 7. `visible` must be at least 1, or the bounds cross.
  top = std::clamp(top, std::max(1, index - visible + 1), index);
}

void Cursor::move(std::string_view direction, int rows, int visible, bool wrap) {
  if (direction == "up") index = index > 1 ? index - 1 : wrap ? rows : 1;
  if (direction == "down") index = index < rows ? index + 1 : wrap ? 1 : rows;
  // Also brings the index back to 1 when wrapping in an empty list gave 0.
  clamp(rows, visible);
}

}  // namespace render
