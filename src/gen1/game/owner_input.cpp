// The order in which a press is offered: to a mod, the screen on top, the owner's hotkeys, the passes of mods, and last to the handheld's
// buttons. Releases reach the button model first, so that no button stays down when a screen took the keys meanwhile.
#include "gen1/game/owner.hpp"
#include "gen1/game/stack_queries.hpp"
#include "owner/options.hpp"
#include "render/key_capture.hpp"
#include "render/manager_state.hpp"
#include "render/text_box.hpp"
#include "save/save_data.hpp"

namespace gen1 {

void Owner::press(std::string_view key) {
  Ref<core::ScreenState> top = stack->top();
  if (top && top->onKeyPressed(key)) return;
  if (render::KeyCapture::isChosen(*options, key)) return input->keypressed(key);
  if (key == "f10") return toggleManager();
  if (hotkey(key)) return;
  if (::owner::passKey(*this, key, top, overworld)) return;
  input->keypressed(key);
}

// The key that opened the list of mods closes it as B does, whatever screens lie on it.
void Owner::toggleManager() {
  const auto states = stack->states;
  auto open = std::find_if(states.begin(), states.end(), [](const auto& state) { return state->screenId == "ManagerState"; });
  if (open == states.end()) {
    screens.push(*this, "ManagerState");
    return;
  }
  while (stack->top() != *open) stack->pop();
  if (auto* manager = dynamic_cast<render::ManagerState*>(open->get()))
    manager->close();
  else
    stack->pop();
}

// True: the key is one of the owner's hotkeys, even if it may not act now.
bool Owner::hotkey(std::string_view key) {
  if (key == "f1") {
    quickSave();
    return true;
  }
  if (key == "f2") {
    if (quickSaveAllowed() && canContinue())
      confirmLoss({core::Strings::source("Go back to your last save?"), core::Strings::source("Go back")}, [this] {
        continueGame({.freshBoot = true});
        notice = strings("Back at your last save");
      });
    return true;
  }
  if (key == "-" || key == "=") {
    zoomStep(key == "=" ? 1 : -1);
    return true;
  }
  std::string digit = input->hotkeyKey(key);
  if (digit == "1" || digit == "0") {
    cycleSpeed(digit == "1" ? 1 : -1);
    return true;
  }
  if (digit != "2" && digit != "3" && digit != "4") return false;
  if (!renderer_) return true;
  const bool onTop = render::worldOnTop(stack->top().get(), overworld.get());
  if (digit == "2" && !worldBusy()) {
    options->set("colors", renderer_->palettes.cycleMode());
    writeOptions();
  }
  if (digit == "3" && onTop) ::owner::cycleTilt(*this);
  if (digit == "4" && onTop) ::owner::cycleZoom(*this);
  return true;
}

void Owner::quickSave() {
  // At the title there is no running game: saving would replace the stored one.
  if (currentMapId().empty() || !quickSaveAllowed()) {
    notice = strings("No saving now");
    return;
  }
  if (auto saved = writeSave(); saved)
    notice = strings("Game saved");
  else
    stack->push(make<render::TextBox>(*this, strings("The game could\nnot be saved.\f%s", saved.error())));
}

// True: something is moving on the map that a change of colours or speed would disturb.
bool Owner::worldBusy() const {
  const Overworld* ow = world();
  if (!ow) return false;
  if (ow->transitioning) return true;
  return stack->top() == overworld &&
         ((ow->runner && ow->runner->isRunning()) || !ow->scriptMoves.empty() || ow->engaging.truthy() || ow->emote);
}

void Owner::cycleSpeed(int direction) {
  if (!speedLock().empty() || worldBusy()) return;
  int level = services.pacing.speed.step(speedOption(), direction);
  for (std::string_view category : core::GameSpeed::CATEGORIES) options->set(Value(core::GameSpeed::optionKey(category)), level);
  notice = strings("Speed %d", level);  // kept for the next start, too
  writeOptions();
}

void Owner::zoomStep(int direction) {
  if (!renderer_ || !render::worldOnTop(stack->top().get(), overworld.get())) return;
  ::owner::stepZoom(*this, direction);
}

}  // namespace gen1
