-- What the save of the last run has kept.
local play = require "gen3_lib"

return function(game)
  play.begin(game)
  play.continue(game)
  play.tell(game)
end
