-- What the save of the last run has kept.
local play = require "gen2_lib"

return function(real)
  local game = play.open(real)
  game.driverSpeed = play.settings().speed
  play.continue(game)
  play.tell(game)
end
