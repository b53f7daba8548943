// `Ui`: what all windows and pages of a running game share: letters, frames, pictures, the message box, the choice and the fade. The owner
// makes one; while it lives the game's `ui`, `messageBox`, `choice` and `fade` lead to it.
#pragma once

#include "gen3/video/choice.hpp"
#include "gen3/video/fade.hpp"
#include "gen3/video/message_box.hpp"

namespace gen3 {

struct Ui {
  Ui(Game& game, host::Graphics* graphics);
  ~Ui();
  Ui(const Ui&) = delete;

  void play(std::string_view effect) const {
    if (sound) sound(effect);
  }

  Game& game;
  host::Graphics* const graphics;  // null: everything runs, nothing is drawn
  render::Assets assets;
  render::KestmarFont font;
  UiPictures pictures;
  Gen3Chrome chrome;
  Window window;
  MessageBox message;
  Choice choice;
  Fade fade;
  std::function<void(std::string_view effect)> sound;  // empty: silent
  bool battleHidesWindows = false;                     // true in a frame in which a mod paints the lower part of a battle itself

  // What a page finds again when it is next opened: the row, the pocket. Forgotten when the game ends.
  template <class T>
  std::shared_ptr<T> remembered(std::string_view page) {
    auto& kept = memory[std::string(page)];
    if (!kept) kept = std::make_shared<T>();
    return std::static_pointer_cast<T>(kept);
  }
  std::map<std::string, std::shared_ptr<void>> memory;
};

}  // namespace gen3
