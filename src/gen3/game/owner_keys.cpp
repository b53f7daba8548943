// Keys that control the program, and the actions of a touch skin.
#include "gen3/game/owner.hpp"
#include "owner/options.hpp"
#include "save/save_data.hpp"

namespace gen3 {

// Coming back to the window is handled apart. Losing focus goes on to presses_ like any other
// event, and only custom events get as far as the audio.
void Owner::handle(const host::Event& event) {
  using Kind = host::Event::Kind;
  const bool back = (event.kind == Kind::Focus || event.kind == Kind::Visible) && event.flag;
  if (back) return onResume();
  presses_.handle(event);
  if (event.kind != Kind::Custom || !audio) return;
  if (event.name == "audiosuspend") audio->setSuspended(true);
  if (event.name == "audioreset") audio->rebuildPlayback();
}

void Owner::onResume() {
  presses_.restoreHeldButtons();
  if (audio) audio->onFocusGained();
}

// A key the player has bound to a button belongs to the game, and while a binding is being
// captured every key does. Otherwise the hotkeys come first, and what they do not claim goes to
// the input.
void Owner::press(std::string_view key) {
  if (!input->captureArmed && !input->keyBindings.contains(key) && hotkey(key)) return;
  input->keypressed(key);
}

// Whether zoom and tilt may be changed now.
bool Owner::worldKeysAllowed() { return phase == "field" && renderer_ && !hud_->busy() && !(field && field->isLocked()); }

// True if the key is one of the owner's, even if it does nothing now.
bool Owner::hotkey(std::string_view key) {
  if (key == "f1") {
    // The key counts as used even when saving is refused, so it does not reach the game.
    if (!quickSaveAllowed()) {
      notice = strings("No saving now");
      return true;
    }
    if (auto saved = saveGame(); saved)
      notice = strings("Game saved");
    else
      messageBox->show(strings("The game could not be saved.\f%s", saved.error()));
    return true;
  }
  if (key == "f2") {
    // Asks only if there is a save to go back to. The boot screens are created before continuing,
    // so that a failed load has a menu in which to appear; continueGame reads the save again.
    if (phase == "field" && canContinue(readSave().record.get()))
      confirmLoss({core::Strings::source("Go back to your last save?"), core::Strings::source("Go back")}, [this] {
        tearDownField();
        showBoot(true);
        continueGame();
        notice = strings("Back at your last save");
      });
    return true;
  }
  const std::string digit = input->hotkeyKey(key);
  // 1 raises the speed and 0 lowers it.
  if (digit == "1" || digit == "0") {
    cycleSpeed(digit == "1" ? 1 : -1);
    return true;
  }
  if (digit == "3" || digit == "4") {
    // Outside the free field the key does nothing but is still claimed.
    if (worldKeysAllowed()) {
      if (digit == "3")
        ::owner::cycleTilt(*this);
      else
        ::owner::cycleZoom(*this);
    }
    return true;
  }
  if (key == "-" || key == "kp-" || key == "=" || key == "kp+") {
    wheel(key == "-" || key == "kp-" ? -1 : 1);
    return true;
  }
  const Value self = Ref<Object>(this);
  const bool world = phase == "field" && !battle->isActive() && !(field && field->isLocked());
  // An empty value tells passKey that the action is not allowed now. The two conditions differ:
  // the first also needs a renderer and a HUD that is not busy, the second rules out an active
  // battle.
  return ::owner::passKey(*this, key, worldKeysAllowed() ? self : Value(), world ? self : Value());
}

// The new level is counted from the category in use now and then stored for all categories, so
// changing it in a menu also changes battles and the overworld. While the speed is locked nothing
// is changed or announced.
void Owner::cycleSpeed(int direction) {
  if (speedLocked()) return;
  const std::string key = core::GameSpeed::optionKey(speedCategory());
  const int level = services.pacing.speed.step(options->get(std::string_view(key)), direction);
  for (std::string_view category : core::GameSpeed::CATEGORIES) options->set(Value(core::GameSpeed::optionKey(category)), level);
  notice = strings("Speed %d", level);
  writeOptions();
}

void Owner::wheel(int direction) {
  if (worldKeysAllowed()) ::owner::stepZoom(*this, direction);
}

void Owner::touchHotkey(std::string_view action, bool pressed) {
  // Keys and the held fast forward need the release as well as the press. The actions after them
  // react to the press alone.
  if (action.starts_with("key:")) return presses_.key(action.substr(4), pressed);
  if (action == "fast_forward_hold") return time_.hold(pressed);
  if (!pressed) return;
  if (action == "fast_forward_toggle") cycleSpeed(1);
  // Not during a battle or a talk, which would also react to the buttons.
  const bool free = phase == "field" && field && !field->uiBusy() && !field->isLocked();
  if (action == "menu" && free && offered(*this, "option_menu")) screens.push(*this, "option_menu", table());
  // An arena cannot be left this way. Elsewhere the input is cleared first, so that nothing held
  // on the skin carries over to the title.
  if (action != "soft_reset" || phase == "arena") return;
  input->reset();
  services.touch->reset();
  returnToTitle();
}

}  // namespace gen3
