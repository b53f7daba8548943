-- Started again after it ended in the middle of a trade, the program completes it.
local play = require "gen3_lib"

return function(game)
  play.begin(game)
  play.continue(game)
  local mine = game.session.party[1].personality
  play.await(game, "the trade", function() return game.session.party[1].personality ~= mine end, "a", math.huge)
  play.await(game, "the map", function() return play.free(game) end, "a", math.huge)
  play.say(("traded %s for %s"):format(mine, game.session.party[1].personality))
end
