#include "gen3/screens/hud.hpp"

#include "gen3/items/item_use.hpp"
#include "render/renderer.hpp"

namespace gen3 {

static constexpr std::string_view LOCK = "hud", MENU = "start_menu", POPUP = "map_name_popup", WINDOWS = "field_windows", HELP = "help";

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
    if (!layers && game_.itemUse) game_.itemUse->runOnFieldCallback();  // what waited for the bag to close
  }
  const bool menu = game_.input->wasPressed("start"), help = game_.input->wasPressed("l") || game_.input->wasPressed("r");
  if (game_.phase != "field" || (!menu && !help) || busy() || !startButtonAllowed()) return;
  if (!menu) {
    if (game_.screens.call(game_, HELP, "wanted", {})[0].truthy()) game_.ui->play("SE_WIN_OPEN"), game_.screens.push(game_, HELP, table());
    return;
  }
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
  for (std::string_view page : {MENU, std::string_view("party_menu"), std::string_view("bag_menu"), std::string_view("tm_case"),
                                std::string_view("berry_pouch"), std::string_view("box_storage_ui")})
    game_.screens.call(game_, page, "resetCursor", {});
  game_.screens.call(game_, POPUP, "dismiss", {});
  game_.screens.call(game_, WINDOWS, "reset", {});
  if (std::exchange(locked_, false) && game_.field) game_.field->unlock(LOCK);
}

void GameHud::drawUi() {
  game_.stack->draw();
  if (!game_.ui->graphics) return;
  if (std::ranges::none_of(game_.stack->states, [](const auto& state) { return state->isOpaque; }))
    game_.screens.call(game_, WINDOWS, "draw", {});
  game_.messageBox->draw();
  game_.choice->draw();
  game_.screens.call(game_, POPUP, "draw", {});
  if (game_.renderer) game_.renderer->fade = game_.fade->cover();
}

}  // namespace gen3
