// `Screen`: the base of every full screen and box of generation 1. A screen that closes leaves the stack first, then calls its callback:
// exactly once, however it was closed.
#pragma once

#include "gen1/creatures/kivvet.hpp"
#include "gen1/session/screen_look.hpp"
#include "render/screen.hpp"

namespace gen1 {

// The game behind a screen: every owner in this generation is a gen1::Game.
inline Game& gameOf(core::Game& game) { return static_cast<Game&>(game); }

struct Screen : render::Screen, ScreenLook {
  Screen(Game& game, std::string_view id, Value done = {}, bool opaque = true);
  void draw() final;
  std::optional<std::span<const render::Zone>> sgbPalettes() final;  // as painted last; a plain box has none

 protected:
  void close(const Value& answer = {});
  // Positions in pixels. Greys show in the colours that are laid over them: a species' own, or a palette by name.
  void creature(std::string_view species, float middle, float ground, bool mirrored = false);
  void player(float middle, float ground);
  void icon(std::string_view species, float x, float y, bool second);  // `second`: the other of its two pictures
  void colour(std::string_view palette, const host::Rect& area);
  void colour(const render::Palette& colors, const host::Rect& area) { zones_.push_back({colors, area}); }
  void hpBar(float tx, float ty, double hp, double maxHP);

  Game& game;

 private:
  Value done_;
  render::Zones zones_;
};

using render::answer;
using render::Cursor;
using render::playSceneMusic;
using render::roomy;

void registerScreens(Game& game);  // all screens of generation 1, by id

}  // namespace gen1
