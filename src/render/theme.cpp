/*
 * Gives boxes and menus their fonts, places and sounds through one `Theme`, kept under "theme" in
 * the game it belongs to. Font and HUD are loaded by the constructor and again by `load`, while
 * places, text width and cursor are read from the field's theme at each call and not stored here.
 * Sounds go through `played`, which answers with a `SoundHandle`.
 */
#include "render/theme.hpp"

#include "render/renderer.hpp"
#include "sound/sound.hpp"

namespace render {
namespace {

BoxPlace placeOf(const Value& row, const BoxPlace& otherwise) {
  // Held between its least value and 64: a "tw" of 1 becomes 3, a "tx" of -2 becomes 0.
  auto tiles = [&](const char* key, int usual, int least) { return std::clamp(row[key].whole(usual), least, 64); };
  return {tiles("tx", otherwise.tx, 0), tiles("ty", otherwise.ty, 0), tiles("tw", otherwise.tw, 3), tiles("th", otherwise.th, 3)};
}

Value themeOf(const core::Game& game) { return game.data->get("field")["theme"]; }

}  // namespace

// The click of a button goes first: in generation 2 it ranks above most sounds, and would keep out the sound that the press causes.
static SoundHandle played(core::Game& game, std::string_view sound) {
  if (!game.sound) return {};
  game.sound->dropPressSfx();
  return game.sound->play(game.data, sound);
}

SoundHandle::SoundHandle(const Ref<host::Source>& source) {
  if (!source) return;
  isPlaying = [source] { return source->isPlaying(); };
  // The pitch shortens the sound: 3 seconds at pitch 1.5 last 2.
  getDuration = [source] { return source->duration() / source->pitch(); };
  stop = [source] { source->stop(); };
}

FIELDS(Theme)

Theme::Theme(core::Game& game)
    : game(game),
      graphics(game.renderer ? game.renderer->graphics : nullptr),
      assets(game.services, graphics),
      font(assets),
      hud(assets, font, game),
      sheets(assets),
      play([&game](std::string_view sound) { return played(game, sound); }) {
  load();
}

Theme& Theme::of(core::Game& game) {
  if (auto* known = game.get("theme").as<Theme>()) return *known;
  auto made = make<Theme>(game);
  // The game keeps the new theme, so the returned reference outlives `made`.
  game.set("theme", made);
  return *made;
}

void Theme::load() {
  font.load(*game.data);
  hud.load(*game.data);
}

BoxPlace Theme::textBox() const { return placeOf(themeOf(game)["textBox"], {0, 12, 20, 6}); }
int Theme::textColumns() const { return std::max(themeOf(game)["textBox"]["maxCols"].whole(), 0); }
BoxPlace Theme::choiceBox(std::string_view name) const { return placeOf(themeOf(game)[name], {14, 7, 6, 5}); }
int Theme::cursor() const { return std::clamp(themeOf(game)["cursor"].whole(Font::CURSOR), 0, 255); }

void Theme::press() const {
  if (game.sound) game.sound->playPress(game.data);
}

bool Theme::shows(const core::ScreenState& state, bool queryState) const {
  if (!game.renderer) return true;
  const auto& visible = game.renderer->viewport.playfield.links.bottomVisible;
  // Without a hook on the playfield, everything shows.
  return !visible || visible(state, queryState);
}

}  // namespace render
