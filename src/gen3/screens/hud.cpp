/*
 * Runs and draws what lies over the field. step() moves the open screens first, then lets update()
 * lock the field or answer START, L and R. The choice and the message box act last, so that busy()
 * still sees them waiting for a button they are about to take. Whether the field is locked, and
 * when a screen was last open, is carried from step to step.
 */
#include "gen3/screens/hud.hpp"

#include "gen3/items/item_use.hpp"
#include "gen3/screens/add_screens.hpp"
#include "render/renderer.hpp"

namespace gen3 {

static constexpr std::string_view LOCK = "hud", MENU = "start_menu";

void GameHud::step() {
  game_.tasks.tick();
  mapName.step();
  game_.fade->tick();
  if (!game_.stack->states.empty())
    lastScreenStep_ = game_.logicStep;  // START may have closed the last screen: the same press must not open the next
  game_.stack->update(1 / 60.0);
  update();
  game_.choice->tick();
  game_.messageBox->tick();
}

void GameHud::update() {
  const bool layers = !game_.stack->states.empty();
  // Acts on a change alone, so each lock meets one unlock. Without a field locked_ stays as it
  // was, and the change is made up for later.
  if (game_.field && layers != locked_) {
    locked_ = layers;
    if (layers)
      game_.field->lock(LOCK);
    else
      game_.field->unlock(LOCK);
    if (!layers && game_.itemUse) game_.itemUse->runOnFieldCallback();  // effects of items that waited for the bag to close
  }
  const bool menu = game_.input->wasPressed("start"), help = game_.input->wasPressed("l") || game_.input->wasPressed("r");
  if (game_.phase != "field" || (!menu && !help) || busy() || !startButtonAllowed()) return;
  if (!menu) {
    if (helpOffered(game_)) {
      game_.ui->play("SE_WIN_OPEN");
      game_.screens.push(game_, "help", table());
    }
    return;
  }
  game_.ui->play("SE_WIN_OPEN");
  game_.screens.push(game_, MENU, table());
}

bool GameHud::busy() {
  return !game_.stack->states.empty() || lastScreenStep_ == game_.logicStep || game_.messageBox->takesButtons() ||
         game_.choice->takesButtons();
}

bool GameHud::isMenuOpen() { return game_.shows(MENU); }
bool GameHud::besideShop() { return shopListOpen(game_); }

bool GameHud::startButtonAllowed() {
  return !(game_.field && (game_.field->isLocked() || game_.field->warpBusy())) && !game_.player->moving && !game_.fade->isActive();
}

bool GameHud::closeMenus() {
  if (game_.stack->states.empty()) return false;
  game_.stack->clear();
  // The old fade goes first, so that the new one starts from black whatever was running.
  game_.fade->clear();
  game_.fade->begin(Fade::FROM_BLACK);
  return true;
}

void GameHud::reset() {
  game_.choice->reset();
  game_.messageBox->reset();
  game_.ui->memory.clear();
  mapName.dismiss();
  windows_.hide({});
  if (std::exchange(locked_, false) && game_.field) game_.field->unlock(LOCK);
}

void GameHud::drawUi() {
  game_.stack->draw();
  if (!game_.ui->graphics) return;
  if (std::ranges::none_of(game_.stack->states, [](const auto& state) { return state->isOpaque; })) windows_.draw();
  // The flag is cleared as it is read, so it hides the two windows for one picture.
  if (!std::exchange(game_.ui->battleHidesWindows, false)) {
    game_.messageBox->draw();
    game_.choice->draw();
  }
  mapName.draw();
  if (const host::Color cover = game_.fade->cover(); game_.renderer && cover.a > 0) game_.renderer->fade = cover;
}

}  // namespace gen3
