// The owner's hotkeys. They come before any screen, so that the colours can be tried at the title, too.
#include "gen2/game/owner.hpp"
#include "gen2/session/save.hpp"
#include "owner/options.hpp"
#include "render/key_capture.hpp"
#include "save/save_data.hpp"

namespace gen2 {

void Owner::handle(const host::Event& event) {
  using Kind = host::Event::Kind;
  if (event.kind == Kind::GamepadPressed || event.kind == Kind::KeyPressed) byPad_ = event.kind == Kind::GamepadPressed;
  presses_.handle(event);
}

// SELECT acts at once. On a pad it may be held for a chord with another button: there it acts on release, and not after a chord.
bool Owner::selected() {
  const bool held = input->isDown("select");
  bool now = input->wasPressed("select");
  if (now && held && byPad_) {
    padSelect_ = true;
    now = false;
  }
  if (held) return now;
  now |= std::exchange(padSelect_, false) && !chorded_;
  chorded_ = false;
  return now;
}

void Owner::press(std::string_view key) {
  const bool chosen = render::KeyCapture::isChosen(*options, key) && phase != "error";
  if (input->captureArmed || chosen) return input->keypressed(key);  // the player is binding this key, or has bound it
  if (hotkey(key)) return;
  const Value top = stack->top(), here = isMapLoaded() ? Value(world) : Value();
  // The world is no screen. While the stack is empty and the player can walk, it stands in for one.
  const bool roaming = freeRoaming() && overworld()->acceptsMenuInput();
  if (::owner::passKey(*this, key, here.isNone() ? Value() : roaming ? here : top, here)) return;
  input->keypressed(key);
}

// True: the key is one of the owner's hotkeys, even if it may not act now.
bool Owner::hotkey(std::string_view key) {
  if (phase == "error" && key == "escape" && onExit) {
    onExit();
    return true;
  }
  if (key == "f1") {
    quickSave();
    return true;
  }
  if (key == "f2") {
    if (quickSaveAllowed())
      if (Ref<Table> loaded = Save::load(*this))
        confirmLoss({core::Strings::source("Go back to your last save?"), core::Strings::source("Go back")}, [=, this] {
          continueGame(loaded);
          notice = strings("Back at your last save");
        });
    return true;
  }
  const std::string digit = input->hotkeyKey(key);
  if (digit == "1" || digit == "0") {
    cycleSpeed(digit == "1" ? 1 : -1);
    return true;
  }
  if (digit == "2") {
    if (colours_) {
      colours_->setMode(options->get("color").text());
      options->set("color", colours_->cycle(1));
      options->set("palette", "");
      writeOptions();
    }
    return true;
  }
  if (digit == "3") {
    if (renderer_) ::owner::cycleTilt(*this);
    return true;
  }
  if (!isMapLoaded() || !renderer_) return false;
  if (key == "-" || key == "kp-" || key == "=" || key == "kp+")
    ::owner::stepZoom(*this, key == "-" || key == "kp-" ? -1 : 1);
  else if (digit == "4")
    ::owner::cycleZoom(*this);
  else
    return false;
  return true;
}

void Owner::quickSave() {
  // Without a map there is no running game: saving would replace the stored one.
  if (!isMapLoaded() || !quickSaveAllowed()) {
    notice = strings("No saving now");
    return;
  }
  if (auto saved = writeSave(); saved)
    notice = strings("Game saved");
  else
    say(strings("The game could\nnot be saved.\f%s", saved.error()));
}

void Owner::cycleSpeed(int direction) {
  if (!speedLock().empty()) return;
  const int level = services.pacing.speed.step(options->get("speed"), direction);
  options->set("speed", level);
  notice = strings("Speed %d", level);
  writeOptions();
}

void Owner::touchHotkey(std::string_view action, bool pressed) {
  if (action == "fast_forward_hold") return time_.hold(pressed);
  if (!pressed) return;
  if (action == "fast_forward_toggle") return cycleSpeed(1);
  if (action == "menu" && freeRoaming() && overworld()->acceptsMenuInput()) return showOptions([this] { stack->pop(); });
  if (action != "soft_reset") return;
  input->reset();
  services.touch->reset();
  softReset();
}

void Owner::wheel(int direction) {
  if (freeRoaming() && renderer_) ::owner::stepZoom(*this, direction);
}

}  // namespace gen2
