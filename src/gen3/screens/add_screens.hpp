// Registers the screens of generation 3, a function for each file.
#pragma once

#include "gen3/screens/screen.hpp"

namespace gen3 {

void addStartMenu(Game& game);
void addSaveMenu(Game& game);
void addNaming(Game& game);
void addMapWindows(Game& game);
void addPartyMenu(Game& game);
void addSummaryMenu(Game& game);
void addBagMenu(Game& game);
void addShopMenu(Game& game);
void addBoxStorage(Game& game);
void addKivdex(Game& game);
void addOptionMenu(Game& game);
void addDezScenes(Game& game);
void addRegionMap(Game& game);
void addEasyChat(Game& game);
void addStoryScenes(Game& game);
void addHelp(Game& game);
void addDaycareMenu(Game& game);
void addGameCorner(Game& game);
void addDemoTv(Game& game);
void addQuestLog(Game& game);
void addKivblocks(Game& game);
void addRecords(Game& game);

bool saveOffered(Game& game);         // whether the player may save, here and now
bool helpOffered(Game& game);         // whether L or R opens the help on the map
bool shopListOpen(const Game& game);  // whether a shop's list is open, with the counter beside it

}  // namespace gen3
