-- Goes on with the saved game, and tells where that is.
local play = require "lib"

return function(game)
  game.driverSpeed = 10
  play.await(game, "the title", function() return play.screen(game) == "TitleState" end, "start")
  play.tap(game, "start", 30)
  play.tap(game, "a", 30)  -- CONTINUE
  play.talk(game)
  play.tell(game)
end
