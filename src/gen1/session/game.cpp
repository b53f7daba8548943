#include "gen1/session/game.hpp"

namespace gen1 {

FIELDS(Game, data, save, options, input, stack, speedOverride, driverSpeed, capturePath, overworld, stringBuffer, startMenuIndex,
       partyMenuSavedIndex, bagSavedMenuItem, bagListScrollOffset, blackoutFaded, linkSession, modStatus, saveReport, logicStep)

}  // namespace gen1
