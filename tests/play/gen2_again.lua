-- Continues the last run's save, and prints its state.
local play = require "gen2_lib"

return function(real)
  local game = play.open(real)
  game.driverSpeed = play.settings().speed
  play.continue(game)
  play.tell(game)
end
