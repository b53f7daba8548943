#include "gen3/battle_view/battle_scene.hpp"

namespace gen3 {

BattleScene::BattleScene(Ui& ui, AnimHost& host) : chrome(ui), menus(ui, chrome), ui_(ui), host_(host) {}

void BattleScene::draw(const Gen3BattleState* st, const ShownScreen& shown) {
  if (!ui_.graphics) return;
  const BattleStage& stage = host_.vm.stage;
  chrome.terrain("grass", stage.enemyBgOx, stage.playerBgOx);
  if (st && shown.panel) menus.draw(*st, shown.menu);
}

}  // namespace gen3
