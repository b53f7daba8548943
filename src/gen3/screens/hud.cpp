#include "gen3/screens/hud.hpp"

#include "render/renderer.hpp"

namespace gen3 {

static constexpr std::string_view LOCK = "hud", MENU = "start_menu";

void GameHud::step() {
  game_.tasks.tick();
  game_.fade->tick();
  if (!game_.stack->states.empty()) layersUntil_ = game_.logicStep;  // START may close the last one: it must not open the next
  game_.stack->update(1 / 60.0);
  update();
  game_.choice->tick();
  game_.messageBox->tick();
}

void GameHud::update() {
  const bool layers = !game_.stack->states.empty();
  if (game_.field && layers != locked_) {
    locked_ = layers;
    layers ? game_.field->lock(LOCK) : game_.field->unlock(LOCK);
  }
  if (game_.phase != "field" || !game_.input->wasPressed("start") || busy() || !startButtonAllowed()) return;
  game_.ui->play("SE_WIN_OPEN");
  game_.screens.push(game_, MENU, table());
}

bool GameHud::busy() {
  return !game_.stack->states.empty() || layersUntil_ == game_.logicStep || game_.messageBox->takesButtons() ||
         game_.choice->takesButtons();
}

bool GameHud::isMenuOpen() {
  return std::ranges::any_of(game_.stack->states, [](const auto& state) { return state->screenId == MENU; });
}

bool GameHud::startButtonAllowed() {
  return !(game_.field && (game_.field->isLocked() || game_.field->warpBusy())) && !game_.player->moving && !game_.fade->isActive();
}

bool GameHud::closeMenus() {
  if (game_.stack->states.empty()) return false;
  game_.stack->clear();
  game_.fade->clear();
  game_.fade->begin(Fade::FROM_BLACK);
  return true;
}

void GameHud::reset() {
  game_.choice->reset();
  game_.messageBox->reset();
  game_.screens.call(game_, MENU, "resetCursor", {});
  if (std::exchange(locked_, false) && game_.field) game_.field->unlock(LOCK);
}

void GameHud::drawUi() {
  game_.stack->draw();
  if (!game_.ui->graphics) return;
  game_.messageBox->draw();
  game_.choice->draw();
  if (game_.renderer) game_.renderer->fade = game_.fade->cover();
}

}  // namespace gen3
