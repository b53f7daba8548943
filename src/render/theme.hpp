// `Theme`: what the boxes and menus of generations 1 and 2 are drawn with, where they stand and what they sound like.
#pragma once

#include "host/audio.hpp"
#include "render/hud_tiles.hpp"
#include "render/sprite_renderer.hpp"

namespace render {

// A sound that a screen waits for, or anything else that it can wait for in the same way.
struct SoundHandle {
  std::function<bool()> isPlaying{};      // empty: silent, over from the start
  std::function<double()> getDuration{};  // seconds; may be empty
  std::function<void()> stop{};           // may be empty

  SoundHandle() = default;
  SoundHandle(std::function<bool()> playing, std::function<double()> duration = {})
      : isPlaying(std::move(playing)), getDuration(std::move(duration)) {}
  SoundHandle(const Ref<host::Source>& source);  // of `sound::Sound`; null is silence
};

// In tiles.
struct BoxPlace {
  int tx = 0, ty = 0, tw = 0, th = 0;
};

struct Theme : Object {
  RECORD(Theme)
  explicit Theme(core::Game& game);
  static Theme& of(core::Game& game);  // made on first use, when the game has its renderer; dies with it

  void load();  // after the mods
  void applyOptions(const Value& options) { font.setFrame(options["frame"].whole(1)); }

  BoxPlace textBox() const;
  int textColumns() const;  // where lines of the text box are broken; 0: at its edge
  // Of the field's theme: "trainerSwitchBox", "useNextDezBox"; any other name: above the text box, on the right.
  BoxPlace choiceBox(std::string_view name = {}) const;
  int cursor() const;

  bool shows(const core::ScreenState& state, bool queryState) const;  // a mod may hide a battle's lower boxes
  void press() const;                                                 // the sound of A and B

  core::Game& game;
  host::Graphics* const graphics;  // null: nothing is drawn
  Assets assets;
  Font font;
  HudTiles hud;
  ObjectSheets sheets;
  std::function<SoundHandle(std::string_view sound)> play;  // plays a sound by its name
  std::function<std::optional<host::Color>()> paper{};      // under text boxes; empty or none: white
};

}  // namespace render
