-- Continues the last run's save, and prints its state.
local play = require "gen3_lib"

return function(game)
  play.begin(game)
  play.continue(game)
  play.tell(game)
end
