local play = require "lib"

return function(game)
  local turn = 0
  while not game.isLauncher do  -- the other player may take long: only the test's timeout ends this
    turn = turn + 1
    play.tap(game, play.screen(game) == "PartyMenu" and turn % 3 == 0 and "down" or "a", 2)
  end
end
