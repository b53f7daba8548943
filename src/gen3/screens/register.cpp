/*
 * Registers the screens group by group through their add functions, so `registerScreens` has to
 * run before anything opens one of them by id or asks whether it is offered.
 */
#include "gen3/screens/add_screens.hpp"
#include "gen3/screens/hud.hpp"

namespace gen3 {

void registerScreens(Game& game) {
  addStartMenu(game);
  addSaveMenu(game);
  addNaming(game);
  addMapWindows(game);
  addPartyMenu(game);
  addSummaryMenu(game);
  addBagMenu(game);
  addShopMenu(game);
  addBoxStorage(game);
  addKivdex(game);
  addOptionMenu(game);
  addDezScenes(game);
  addRegionMap(game);
  addEasyChat(game);
  addStoryScenes(game);
  addHelp(game);
  addDaycareMenu(game);
  addGameCorner(game);
  addDemoTv(game);
  addQuestLog(game);
  addKivblocks(game);
  addRecords(game);
}

}  // namespace gen3
